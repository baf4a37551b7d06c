/** Why the dates of an irregular or one-off payment are refused. */
import type { Refusal } from "@quorvex/contracts/refusal";
import { naming, type Texts } from "../rti/fieldText.ts";

const REASONS: Readonly<Partial<Record<string, Texts>>> = {
  BAD_DATE: { tr: "tarih geçersiz", en: "a date is not valid" },
  END_BEFORE_START: {
    tr: "bitiş tarihi başlangıçtan önce",
    en: "the end date is before the start date",
  },
  TOO_LONG: { tr: "dönem bir yıldan uzun", en: "the period is longer than a year" },
  IO_ENDS_AFTER_PAYDAY: {
    tr: "tek seferlik işin bitişi ödeme gününden sonra",
    en: "the one-off job ends after the payday",
  },
  HISTORY_UNAVAILABLE: {
    tr: "bordro geçmişi okunamadı, tekrar deneyin",
    en: "the payroll history could not be read, try again",
  },
};
const NOT_VALID: Texts = { tr: "geçersiz", en: "not valid" };

export function irregularPeriodRefusal(employeeName: string, reason = ""): Refusal {
  const { tr, en } = REASONS[reason] ?? NOT_VALID;
  return naming(employeeName, {
    code: "IRREGULAR_PERIOD_INVALID",
    tr: `ödemenin dönem tarihleri — ${tr}.`,
    en: `the payment's period dates — ${en}.`,
  });
}
