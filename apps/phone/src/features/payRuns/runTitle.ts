import type { Translator } from "../../i18n/translate";

export function runTitle(month: number | null | undefined, t: Translator): string {
  return month ? t("employer.month", { n: month }) : t("employer.payruns");
}

/** A draft may not have been paid yet. */
export const payDateKey = (hmrc: string) =>
  hmrc === "draft" ? "employer.payDateOn" : "employer.paidOn";
