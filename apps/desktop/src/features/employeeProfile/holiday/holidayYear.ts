/** What the tab shows of an employee's holiday. The days are those of the holiday window of a pay run. */
import type {
  HolidayFacts,
  HolidaySummary,
  HolidaySummaryRecord,
} from "@quorvex/contracts/holiday";
import type { Day } from "@quorvex/contracts/payPeriod";
import { leavingDayOf } from "@quorvex/rules/calendar/leavingDay";
import { groupBy } from "@quorvex/rules/holiday/groups";
import { daysFromHours } from "@quorvex/rules/holiday/holidayAmount";
import { daysLeft } from "@quorvex/rules/holiday/holidayPlans";
import { isInLeaveYear, sumTwoDecimals } from "@quorvex/rules/holiday/holidayTaken";
import { sumPounds } from "@quorvex/rules/money/pounds";
import { idText } from "@quorvex/rules/rti/fieldText";
import { daysDue, type EmploymentFacts } from "../../../shared/holiday/daysDue.ts";

/**
 * Set on a payment only when planOf finds planned days that are still unpaid.
 */
export interface HolidayPlan {
  recordId: string;
  /** The last day that was paid. */
  paidTo: Day;
  plannedTo: Day;
  /** Days that no payroll has paid yet. */
  days: number;
}

/** The holiday of one payment, also if it lies in two holiday years. */
export interface PaidHoliday {
  key: string;
  from: Day | null;
  to: Day | null;
  days: number;
  hours: number;
  payDate: Day | null;
  amount: number;
  salaryShare: number;
  plan: HolidayPlan | null;
}

/** Holiday in hours alone counts as days of the length that the window knows. */
function daysOf(record: HolidaySummaryRecord, { takenEver, dayHours }: HolidayFacts): number {
  // A record counts as hours alone when takenEver has an entry without days for the same day and
  // the same hours. Its hours are then turned into days with dayHours; where that gives null, the
  // record counts as 0 days.
  const { day, hours } = record;
  const isInHours = takenEver.some(
    (one) => one.days === null && one.day === day && one.hours === hours,
  );
  return isInHours ? (daysFromHours(hours, dayHours) ?? 0) : record.days;
}

/**
 * Needs a plan id, both dates and at least one day left. A record that lacks one of these gives
 * null, which holidayYearOf drops.
 */
function planOf({ record, days }: { record: HolidaySummaryRecord; days: Day[] }) {
  const { planId, to, plannedTo } = record;
  return planId && to && plannedTo && days.length > 0
    ? { recordId: idText(planId), paidTo: to, plannedTo, days: days.length }
    : null;
}

/**
 * Puts the year's figures together with the list of payments. The planned days and the payments
 * both come from what daysLeft returns for the records, while the days taken come ready from the
 * facts.
 */
export function holidayYearOf(
  info: HolidayFacts,
  { records }: Pick<HolidaySummary, "records">,
  employee: EmploymentFacts,
) {
  const { leaveYear, taken, pattern } = info;
  const leavingDay = leavingDayOf(employee);
  const left = daysLeft(records, pattern);
  // With an unknown basis no day can be tested against the leave year, so all of them stay. The
  // leaving day itself still counts, later days don't. The Set below counts a day that two plans
  // share once.
  const plannedDays = left
    .flatMap(({ days }) => days)
    .filter((day) => leaveYear.basis === "unknown" || isInLeaveYear(day, leaveYear))
    .filter((day) => leavingDay === null || day <= leavingDay);
  const planned = new Set(plannedDays).size;
  const due = daysDue(info, employee);
  // Records with the same payroll id become one entry, so a payment split over two holiday years
  // shows as one holiday.
  const byPayment = groupBy(left, ({ record }) => idText(record.payrollId));
  const holidays = Array.from(byPayment, ([key, parts]): PaidHoliday => {
    const ofPayment = parts.map(({ record }) => record);
    // flatMap drops the records without a date. The sort compares as text, so the first start and
    // the last end bound the holiday, and both are null if no record has a date.
    const starts = ofPayment.flatMap(({ from }) => from ?? []);
    const ends = ofPayment.flatMap(({ to }) => to ?? []);
    return {
      key,
      from: starts.toSorted()[0] ?? null,
      to: ends.toSorted().at(-1) ?? null,
      days: sumTwoDecimals(ofPayment.map((record) => daysOf(record, info))),
      hours: sumTwoDecimals(ofPayment.map(({ hours }) => hours)),
      payDate: ofPayment[0]?.payDate ?? null,
      amount: sumPounds(ofPayment.map(({ amount }) => amount)),
      salaryShare: sumPounds(ofPayment.map(({ salaryShare }) => salaryShare)),
      plan: parts.flatMap((part) => planOf(part) ?? [])[0] ?? null,
    };
  });
  // With 28 days due, 10.5 taken and 3 planned, left is 14.5. Nothing here stops it at zero, so it
  // is negative when more is taken and planned than is due.
  return {
    due,
    taken: taken.days,
    planned,
    left: sumTwoDecimals([due, -taken.days, -planned]),
    holidays,
  };
}
