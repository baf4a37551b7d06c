import { normaliseTaxCode } from "@quorvex/rules/paye/taxCode";
import { withoutSpaces } from "@quorvex/rules/rti/fieldText";
import type { T } from "./texts.ts";

/** What is wrong with a typed tax code, or how it will be stored if that isn't as typed. */
export function taxCodeMessage(text: string, t: T): { error?: string; savedAs?: string } {
  const read = normaliseTaxCode(text);
  if (!read.ok) {
    if (read.reason === "EMPTY") return {};
    const key = read.reason === "D_RATE" ? "dRate" : "invalid";
    return { error: t(`createEmployeeModal.form.taxCodeInput.${key}`) };
  }
  if (read.code === withoutSpaces(text).toUpperCase()) return {};
  const key = read.basisNonCumulative ? "savedAsW1M1" : "savedAs";
  return { savedAs: t(`createEmployeeModal.form.taxCodeInput.${key}`, { code: read.code }) };
}
