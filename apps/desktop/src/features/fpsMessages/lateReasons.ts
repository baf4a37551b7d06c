import type { Day } from "@quorvex/contracts/payPeriod";
import { taxYearOf } from "@quorvex/rules/calendar/taxCalendar";
import { lateReasonCodesFor, lateReasonLabelKey } from "@quorvex/rules/rti/lateReason";
import type { Language } from "../../shared/i18n/dictionary.ts";
import { texts } from "./texts.ts";

/** HMRC's reasons for reporting late, after an empty option for no reason. */
export function lateReasonOptionsFor(
  language: Language,
  paymentDate: Day,
): { value: string; label: string }[] {
  const t = texts[language];
  const { startYear } = taxYearOf(paymentDate);
  const reasons = lateReasonCodesFor(startYear).map((code) => ({
    value: code,
    label: t(`lateReasons.${lateReasonLabelKey(code, startYear)}`),
  }));
  return [{ value: "", label: t("lateReasons.none") }, ...reasons];
}
