import { useT } from "../../../shared/i18n/language.tsx";
import type { EmployeeForm } from "../form/employeeForm.ts";
import { type T, texts } from "../texts.ts";
import { basisText } from "./StarterRuleNote.tsx";
import type { StarterTaxCode } from "./useStarterTaxCode.ts";

export function codeText({ taxCode, basisNonCumulative }: EmployeeForm, t: T): string {
  return `${taxCode} (${basisText(basisNonCumulative, t)})`;
}

/** Says that the starter rule has filled in the tax code, because its field is elsewhere. */
export function CodeSet({ values, code }: { values: EmployeeForm; code: StarterTaxCode }) {
  const t = useT(texts);
  if (!code.isFromRule || code.unapplied) return null;
  return (
    <p className="text-sm text-muted">{t("starterInfo.codeSet", { code: codeText(values, t) })}</p>
  );
}
