import { toFailure } from "../../shared/api/failure.ts";
import { fullName, type Named } from "../../shared/formats/names.ts";
import { linkFailureText } from "../sharing/linkErrors.ts";
import { texts as sharingTexts } from "../sharing/texts.ts";
import type { en } from "./en.ts";
import type { T } from "./texts.ts";

/** The server gives its reasons in Turkish only. */
const REASON_KEYS = new Map<string, keyof typeof en.employees.p45.reasons>([
  ["Çalışan yok", "noEmployee"],
  ["Çalışan leaver olarak işaretli değil", "notLeaver"],
  ["Ayrılış tarihi yok", "noLeavingDate"],
  ["Şirket yok", "noCompany"],
  ["Şirket PAYE referansı eksik", "noPayeReference"],
  ["Final payroll bulunamadı", "noFinalPayroll"],
  ["Tax code yok", "noTaxCode"],
]);

export function p45ErrorText(error: unknown, t: T): string {
  const { code, reasons = [] } = toFailure<{ reasons: string[] }>(error);
  if (code !== "P45_NOT_READY") {
    return linkFailureText(error, sharingTexts[t.language], t("employees.p45.error"));
  }
  const worded = reasons.map((reason) => {
    const key = REASON_KEYS.get(reason);
    return key ? t(`employees.p45.reasons.${key}`) : reason;
  });
  return [t("employees.p45.notReady"), worded.join(", ")].filter(Boolean).join(": ");
}

export function p45Title(employee: Named): string {
  return `P45 — ${fullName(employee)}`;
}

export function p45FileName({ firstName, lastName }: Named): string {
  return `${firstName ?? ""}_${lastName ?? ""}_P45.pdf`.replaceAll(/\s/gu, "");
}
