/** The usual hours that fall on sick days. SSP is paid beside the hours, so they would pay those days twice. */
import type { SickPayment } from "@quorvex/contracts/statutoryPay";
import { IRREGULAR, normaliseFreq } from "@quorvex/rules/calendar/payPeriods";
import { patternOf, workingDaysBetween } from "@quorvex/rules/holiday/workingDays";
import { toPenny } from "@quorvex/rules/money/pounds";
import { absencesFromRecord, isSickIn } from "@quorvex/rules/statutory/sickAbsences";
import type { Facts } from "../run/runRow.ts";
import type { WorkedRow } from "../run/workRow.ts";

/** Sick days without company pay: those of the period, and earlier ones that only this payment pays. */
function unworkedDays(facts: Facts, { period, segments, paidDays }: SickPayment) {
  const absences = absencesFromRecord(facts.statutorySickPay).filter(
    ({ payMode }) => payMode !== "company",
  );
  const all = workingDaysBetween(period.start, period.end, patternOf(facts));
  const sick = all.filter((day) =>
    absences.some((absence) => isSickIn({ start: day, end: day }, absence)),
  );
  const byCompany = new Set(
    segments.flatMap(({ payMode, days }) => (payMode === "company" ? days : [])),
  );
  const earlier = paidDays.filter((day) => day < period.start && !byCompany.has(day));
  return { unworked: sick.length + earlier.length, all: all.length };
}

export function sickHoursOf({ row, facts, payment }: WorkedRow): number {
  const sick = payment?.payroll.payment.sickPay;
  const freq = normaliseFreq(facts?.payrollType);
  if (!facts?.hoursTotal || !sick || sick.skipped || !freq || IRREGULAR.includes(freq)) return 0;
  const { unworked, all } = unworkedDays(facts, sick);
  const share = all > 0 ? Math.min(1, unworked / all) : 0;
  // Where the company pays the sick days as usual, the SSP is a part of that pay.
  const companyPence = sick.segments
    .filter(({ payMode }) => payMode === "company")
    .reduce((sum, { amountPence }) => sum + amountPence, 0);
  const companyHours = row.hourlyPrice ? companyPence / 100 / row.hourlyPrice : 0;
  return toPenny(facts.hoursTotal * share + companyHours);
}
