/** Refusals of a holiday, of hours by week and of holiday settings. */
import type { Refusal } from "@quorvex/contracts/refusal";

/**
 * The key of an entry is the code of its refusal, so the entries leave the code out. With "as
 * const satisfies" the keys stay literal types, while an entry that lacks a field or has an extra
 * one fails to compile. The three HOURS_BY_WEEK keys are the strings that hoursByWeekProblem
 * returns. Their limits of 6 weeks and 168 hours repeat MOST_WEEKS and WHOLE_WEEK_CENTI (16,800
 * hundredths), so a change there needs a change of both languages here.
 */
const TEXTS = {
  HOLIDAY_INVALID: {
    field: "holiday",
    tr: "İzin kaydı geçersiz",
    en: "The holiday is not valid",
  },
  HOLIDAY_DATES: {
    field: "holiday",
    tr: "İznin tarihleri geçersiz: ilk ve son gün birlikte verilmeli, son gün ilk günden önce ya da 366 günden geç olamaz",
    en: "The holiday's dates are not valid: give the first and the last day, the last neither before the first nor more than 366 days after it",
  },
  HOLIDAY_NUMBERS: {
    field: "holiday",
    tr: "İznin gün, saat ya da tutarlarından biri geçersiz",
    en: "One of the holiday's days, hours or amounts is not valid",
  },
  HOLIDAY_EMPTY: {
    field: "holiday",
    tr: "İznin gün ya da saat sayısı girilmemiş",
    en: "The holiday has neither days nor hours",
  },
  HOURS_BY_WEEK_INVALID: {
    field: "hoursByWeek",
    tr: "Haftalara göre saatler geçersiz: en çok 6 hafta, haftada en çok 168 saat olabilir",
    en: "The hours by week are not valid: there can be 6 weeks at most, of 168 hours at most",
  },
  HOURS_BY_WEEK_WEEKS: {
    field: "hoursByWeek",
    tr: "Haftalara göre saatler ödeme döneminin haftalarıyla uyuşmuyor",
    en: "The hours by week are not for the weeks of the pay period",
  },
  HOURS_BY_WEEK_SUM: {
    field: "hoursByWeek",
    tr: "Haftalara göre saatlerin toplamı dönemin saatlerine eşit değil",
    en: "The hours by week do not add up to the hours of the pay period",
  },
  HOLIDAY_YEAR_INVALID: {
    field: "yearStart",
    tr: "Tatil yılının başladığı ay ve gün geçersiz",
    en: "The month and day the holiday year starts are not valid",
  },
  HOLIDAY_PLAN_INVALID: {
    field: "plannedTo",
    tr: "Son gün, ödenmiş günlerden sonra ve bir yıl içinde olmalı",
    en: "The last day must be after the days already paid and within a year",
  },
} as const satisfies Record<string, Omit<Refusal, "code">>;

/**
 * Derived from the keys, so a renamed or removed entry shows up as a type error wherever its code
 * is still passed.
 */
export type HolidayRefusalCode = keyof typeof TEXTS;

/**
 * The spread makes a new object on each call, so a caller that changes its refusal leaves the
 * texts as they are.
 */
export function holidayRefusal(code: HolidayRefusalCode): Refusal {
  return { code, ...TEXTS[code] };
}
