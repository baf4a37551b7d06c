/** The 52-week holiday rates of employees whose pay periods are longer than a week, from their payrolls. */
import type { Employee, RecordId } from "@quorvex/contracts/employee";
import type { RateKind } from "@quorvex/contracts/holiday";
import type { Day, DayRange } from "@quorvex/contracts/payPeriod";
import { addDays, daysBetween, toYmd } from "../calendar/days.ts";
import { IRREGULAR } from "../calendar/payPeriods.ts";
import { isDay, patternOf } from "../calendar/workingDays.ts";
import { centiHours } from "../hours/hourLinesPence.ts";
import { idText } from "../rti/fieldText.ts";
import { type AbsentEmployee, excludedDaysOf } from "./excludedDays.ts";
import { byEmployee, groupBy } from "./groups.ts";
import type { PayHistory } from "./payHistory.ts";
import {
  extrasOverWeeks,
  type PeriodExtras,
  type PeriodHolidayRate,
  rateOverWeeks,
} from "./periodRate.ts";
import type { ExcludedDays, PaidBefore, WorkedPeriod } from "./periodWeeks.ts";
import { referenceWeeks } from "./referenceWeeks.ts";
import {
  type HolidayPayroll,
  hoursRangeOf,
  isPayment,
  periodOf,
  workedHours,
} from "./storedPay.ts";
import { type SpreadEmployee, spreadAgain, spreadHours } from "./spreadHours.ts";

export type PeriodRatedEmployee = { _id: RecordId } & AbsentEmployee &
  SpreadEmployee &
  Pick<Employee, "salaryType" | "includeExtrasInHoliday">;

export type StoredPeriodRate =
  | ({ kind: "hourly" } & PeriodHolidayRate)
  | ({ kind: "fixedAddOn" } & PeriodExtras);

export function rateKindOf({ salaryType }: Pick<Employee, "salaryType">): RateKind {
  return salaryType === "hourly" ? "hourly" : "fixedAddOn";
}

/** Merges two payments of the same period. `segments` is null if either has only a total of hours. */
function addPayment(period: WorkedPeriod, payment: WorkedPeriod): WorkedPeriod {
  return {
    start: period.start,
    end: period.end,
    payPence: period.payPence + payment.payPence,
    hoursCenti: period.hoursCenti + payment.hoursCenti,
    extrasPence: period.extrasPence + payment.extrasPence,
    segments: period.segments && payment.segments && [...period.segments, ...payment.segments],
    holidaySegments: [...period.holidaySegments, ...payment.holidaySegments],
  };
}

function mergePeriods(periods: readonly WorkedPeriod[]): WorkedPeriod[] {
  const groups = groupBy(periods, ({ start, end }) => `${start} ${end}`);
  return Array.from(groups.values(), (same) => same.reduce(addPayment));
}

/** Absences and weekdays can be entered after a payday, so its hours are spread again, unless somebody typed their weeks. */
function withWeeksOfToday(
  payroll: HolidayPayroll,
  employee: PeriodRatedEmployee,
  absences: ExcludedDays,
): HolidayPayroll {
  const { payment, workingHours } = payroll;
  const { period, holiday, hoursByWeek } = payment;
  if (!period || !hoursByWeek?.length) return payroll;
  const hours = { ...period, hoursCenti: centiHours(workingHours) ?? 0, holiday, absences };
  const weeks = spreadAgain(hoursByWeek, employee, hours) ?? hoursByWeek;
  return { ...payroll, payment: { ...payment, hoursByWeek: weeks } };
}

/** The range of hours of which only the total is known. Null if the days or weeks are known, or the payment is for several periods. */
function totalOnlyRange(payroll: HolidayPayroll): DayRange | null {
  const { hoursByDate, hoursByWeek, periodsCovered = 1 } = payroll.payment;
  const isSplit = Boolean(hoursByDate?.length || hoursByWeek?.length);
  const isTotal = !isSplit && periodsCovered === 1 && workedHours(payroll).hoursCenti > 0;
  return isTotal ? hoursRangeOf(payroll) : null;
}

/** The total of an hours file, for example, over the days at work. */
function withTotalSpread(
  payroll: HolidayPayroll,
  employee: PeriodRatedEmployee,
  absences: ExcludedDays,
): HolidayPayroll {
  const range = totalOnlyRange(payroll);
  if (range === null) return payroll;
  const { payment } = payroll;
  const { holiday, payFreq: freq = null } = payment;
  const { hoursCenti } = workedHours(payroll);
  const hoursByWeek = spreadHours(employee, { ...range, freq, hoursCenti, holiday, absences });
  return { ...payroll, payment: { ...payment, hoursByWeek } };
}

/**
 * True if a payment tells how long a usual week is. The total of a longer period doesn't where the record has the usual hours: the
 * job may have begun, or stopped for a while, in the middle of it. Irregular pay reaches back to the payment before.
 */
function tellsUsualWeek(payroll: HolidayPayroll, { hoursTotal }: PeriodRatedEmployee): boolean {
  const range = totalOnlyRange(payroll);
  if (range === null) return true;
  const { payFreq } = payroll.payment;
  if (payFreq && IRREGULAR.includes(payFreq)) return false;
  return !hoursTotal || daysBetween(range.start, range.end) < 7;
}

/** What one employee was paid before a leave, as the averages read it. */
function paidBefore(
  employee: PeriodRatedEmployee,
  leaveStart: Day,
  { payrolls, history }: PayHistory,
  isTotalSpread: (payroll: HolidayPayroll) => boolean = () => true,
): PaidBefore {
  const pattern = patternOf(employee);
  const excluded = excludedDaysOf(employee, payrolls, addDays(leaveStart, -1));
  const periods = payrolls.flatMap((payroll) => {
    const ofToday = withWeeksOfToday(payroll, employee, excluded);
    const spread = isTotalSpread(payroll) ? withTotalSpread(ofToday, employee, excluded) : ofToday;
    return periodOf(spread, pattern) ?? [];
  });
  return { periods: mergePeriods(periods), excluded, history };
}

function periodRateOf(
  employee: PeriodRatedEmployee,
  weeks: readonly DayRange[],
  leaveStart: Day,
  pay: PayHistory,
): StoredPeriodRate {
  const paid = paidBefore(employee, leaveStart, pay);
  if (rateKindOf(employee) === "fixedAddOn") {
    return { kind: "fixedAddOn", ...extrasOverWeeks(weeks, paid) };
  }
  const options = {
    includeExtras: employee.includeExtrasInHoliday === true,
    pattern: patternOf(employee),
    startedOn: toYmd(employee.dateStarted),
  };
  const rate = { kind: "hourly" as const, ...rateOverWeeks(weeks, paid, options) };
  const isUsual = (payroll: HolidayPayroll) => tellsUsualWeek(payroll, employee);
  if (pay.payrolls.every(isUsual)) return rate;
  const usual = rateOverWeeks(weeks, paidBefore(employee, leaveStart, pay, isUsual), options);
  return { ...rate, avgWeekNormalCenti: usual.avgWeekNormalCenti };
}

/**
 * By employee id, whatever their pay frequency and holiday basis: the caller chooses whom to rate this way.
 * `leaveStart` is the first day of the leave, or of the pay period that it is paid in.
 */
export function periodRatesFrom({
  employees,
  leaveStart,
  payrolls,
  history,
}: { employees: readonly PeriodRatedEmployee[]; leaveStart: unknown } & PayHistory): Map<
  string,
  StoredPeriodRate
> {
  if (!isDay(leaveStart)) return new Map();
  const earlier = payrolls.filter(
    (payroll) => isPayment(payroll) && (payroll.payment.period?.start ?? "") < leaveStart,
  );
  const payrollsOf = groupBy(earlier, ({ employee }) => idText(employee));
  const historyOf = byEmployee(history);
  const weeks = referenceWeeks(leaveStart);
  return new Map(
    employees.map((employee) => {
      const id = idText(employee._id);
      const own = { payrolls: payrollsOf.get(id) ?? [], history: historyOf.get(id) ?? [] };
      return [id, periodRateOf(employee, weeks, leaveStart, own)];
    }),
  );
}
