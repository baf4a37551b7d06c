/** A payroll's period as people read it, in English or Turkish, and as file names carry it. */
import type { Day, PeriodIdentity } from "@quorvex/contracts/payPeriod";
import { taxYearLabel } from "./companyTaxYear.ts";
import { toYmd } from "./days.ts";
import { buildPeriodIdentity, normaliseFreq } from "./payPeriods.ts";

interface Words {
  months: readonly string[];
  week: (n: number) => string;
  month: (n: number) => string;
  extra: string;
}

const EN: Words = {
  months: ["Jan", "Feb", "Mar", "Apr", "May", "Jun", "Jul", "Aug", "Sep", "Oct", "Nov", "Dec"],
  week: (n) => `Week ${n}`,
  month: (n) => `Month ${n}`,
  extra: "Extra",
};
const TR: Words = {
  months: ["Oca", "Şub", "Mar", "Nis", "May", "Haz", "Tem", "Ağu", "Eyl", "Eki", "Kas", "Ara"],
  week: (n) => `${n}. Hafta`,
  month: (n) => `${n}. Ay`,
  extra: "Ek ödeme",
};

/** The fields of a period identity that labels read; older records may lack some. */
export type LabelledPeriod = Partial<
  Pick<PeriodIdentity, "basis" | "number" | "start" | "end" | "taxYearStart">
>;

export interface PayrollWithPeriod {
  payment?: {
    period?: LabelledPeriod | null;
    paymentDate?: unknown;
    payFreq?: unknown;
    /** An extra payment in a period that was already paid. */
    supplementary?: boolean | null;
  } | null;
}

type MaybePeriod = LabelledPeriod | null | undefined;

function wordsOf(language: string): Words {
  return language === "tr" ? TR : EN;
}

function dayAndMonth(day: Day, { months }: Words): string {
  return `${Number(day.slice(8, 10))} ${months[Number(day.slice(5, 7)) - 1]}`;
}

/** "20 Nov" */
export const formatDayAndMonth = (day: Day, language = "en"): string =>
  dayAndMonth(day, wordsOf(language));

function periodName({ basis, number = 0 }: LabelledPeriod, words: Words): string {
  return basis === "month" ? words.month(number) : words.week(number);
}

/** "6 Oct – 5 Nov 2026". The start year is shown only if it differs from the end year. */
export function formatPeriodRange(period: MaybePeriod, language = "en"): string {
  if (!period?.start || !period.end) return "";
  const words = wordsOf(language);
  const [startYear, endYear] = [period.start.slice(0, 4), period.end.slice(0, 4)];
  const start = dayAndMonth(period.start, words);
  const end = `${dayAndMonth(period.end, words)} ${endYear}`;
  return startYear === endYear ? `${start} – ${end}` : `${start} ${startYear} – ${end}`;
}

function joinParts(parts: readonly string[]): string {
  return parts.filter((part) => part !== "").join(" · ");
}

/** "Month 7 · 6 Oct – 5 Nov 2026". */
export function formatPeriodLabel(period: MaybePeriod, language = "en"): string {
  if (!period?.number) return "";
  return joinParts([periodName(period, wordsOf(language)), formatPeriodRange(period, language)]);
}

/** The stored period. Older payrolls have none, so theirs is derived from payday and frequency. */
export function periodOfPayroll(
  payroll: PayrollWithPeriod | null | undefined,
): LabelledPeriod | null {
  const payment = payroll?.payment;
  if (payment?.period?.number && payment.period.start) return payment.period;
  const payday = toYmd(payment?.paymentDate);
  const freq = normaliseFreq(payment?.payFreq);
  if (payday === null || freq === null) return null;
  return buildPeriodIdentity(payday, freq, { source: "derived" });
}

/** "2026/27" for the tax year that starts in 2026. */
export function taxYearText(startYear: number | string | null | undefined): string {
  const year = Number(startYear ?? 0);
  return year > 0 ? taxYearLabel(year).replace("-", "/") : "";
}

export function payrollPeriodLabel(
  payroll: PayrollWithPeriod | null | undefined,
  language = "en",
): string {
  return formatPeriodLabel(periodOfPayroll(payroll), language);
}

/** The payday of an extra payment, which tells it from the first payment of its period. */
function extraPayday(payroll: PayrollWithPeriod | null | undefined): Day | null {
  const payment = payroll?.payment;
  return payment?.supplementary === true ? toYmd(payment.paymentDate) : null;
}

/** "Month 8 · 2026/27", and "Month 8 · 2026/27 · Extra 3 Dec" for an extra payment. */
export function payrollPeriodShort(
  payroll: PayrollWithPeriod | null | undefined,
  language = "en",
): string {
  const period = periodOfPayroll(payroll);
  if (!period) return "";
  const words = wordsOf(language);
  const extra = extraPayday(payroll);
  return joinParts([
    periodName(period, words),
    taxYearText(period.taxYearStart),
    extra ? `${words.extra} ${dayAndMonth(extra, words)}` : "",
  ]);
}

/** "2026-27_M08" for file names, and "2026-27_M08_EXTRA-20261203" for an extra payment. */
export function payrollPeriodTag(payroll: PayrollWithPeriod | null | undefined): string {
  const period = periodOfPayroll(payroll);
  if (!period?.taxYearStart) return "";
  const number = String(period.number).padStart(2, "0");
  const tag = `${taxYearLabel(period.taxYearStart)}_${period.basis === "month" ? "M" : "W"}${number}`;
  const extra = extraPayday(payroll);
  return extra ? `${tag}_EXTRA-${extra.replaceAll("-", "")}` : tag;
}
