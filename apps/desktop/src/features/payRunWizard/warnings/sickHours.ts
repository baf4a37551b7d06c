/** The usual hours that fall on sick days. SSP is paid beside the hours, so they would pay those days twice. */
import type { Day } from "@quorvex/contracts/payPeriod";
import { IRREGULAR } from "@quorvex/rules/calendar/payPeriods";
import { weekdayOf } from "@quorvex/rules/calendar/weeks";
import { patternOf } from "@quorvex/rules/calendar/workingDays";
import { toPenny } from "@quorvex/rules/money/pounds";
import { dayPayOf, payrollOf } from "@quorvex/rules/statutory/paidPeriods";
import {
  employedDays,
  isOnLeave,
  isSickWithoutPay,
  replacingLeaves,
} from "../payment/employedDays.ts";
import { ordinaryPayrolls } from "../payment/runRow.ts";
import type { CalculatedRow } from "./warning.ts";

export interface SickHours {
  all: number;
  /** Those of them that an earlier payment has paid as worked. */
  paidBefore: number;
  daysPaidBefore: readonly Day[];
}

const NONE: SickHours = { all: 0, paidBefore: 0, daysPaidBefore: [] };

/** What an earlier payment paid for a day with the usual hours, as hours at today's rate. */
function hoursPaidFor(day: Day, { row, facts }: CalculatedRow): number {
  const isSalary = payrollOf(day, facts.recentPayrolls)?.dayPay !== undefined;
  const pence = isSalary ? 0 : (dayPayOf(day, facts.recentPayrolls, patternOf(facts)) ?? 0);
  return row.hourlyPrice ? pence / 100 / row.hourlyPrice : 0;
}

/**
 * The hours of the sick days without company pay: those of the period, and earlier ones that this payment settles and whose
 * payment had the usual hours.
 */
export function sickHoursOf(worked: CalculatedRow): SickHours {
  const { row, facts, payment } = worked;
  const { sickPay: sick, payFreq } = payment.payroll.payment;
  if (!facts.hoursTotal || !sick || sick.skipped || IRREGULAR.includes(payFreq)) return NONE;
  const weekdays = patternOf(facts);
  const { all, employed } = employedDays(facts, sick.period);
  // The pay of a leave ends the sick pay, and takes its days off the hours itself.
  const own = employed.filter(
    (day) =>
      weekdays.includes(weekdayOf(day)) &&
      !isOnLeave(day, facts, replacingLeaves(worked)) &&
      isSickWithoutPay(day, facts),
  );
  const byCompany = sick.segments.filter(({ payMode }) => payMode === "company");
  const companyDays = new Set(byCompany.flatMap(({ days }) => days));
  const earlier = sick.paidDays.filter((day) => day < sick.period.start && !companyDays.has(day));
  const hoursOf = (days: readonly Day[]) =>
    days.reduce((sum, day) => sum + hoursPaidFor(day, worked), 0);
  // Where the company pays the sick days as usual, the SSP is a part of that pay.
  const companyPence = byCompany.reduce((sum, { amountPence }) => sum + amountPence, 0);
  const companyHours = row.hourlyPrice ? companyPence / 100 / row.hourlyPrice : 0;
  const ownHours = all.length > 0 ? (facts.hoursTotal * own.length) / all.length : 0;
  const lastPayday = ordinaryPayrolls(facts).at(-1)?.paymentDate ?? "";
  const daysPaidBefore = earlier.filter(
    (day) => day <= lastPayday && hoursPaidFor(day, worked) > 0,
  );
  return {
    all: toPenny(ownHours + hoursOf(earlier) + companyHours),
    paidBefore: toPenny(hoursOf(daysPaidBefore)),
    daysPaidBefore,
  };
}
