/*
 * Titles a pay run by its month, or generally without one.
 */
import type { Translator } from "../../i18n/translate";

export function runTitle(month: number | null | undefined, t: Translator): string {
  return month ? t("employer.month", { n: month }) : t("employer.payruns");
}
