/** The 52-week holiday rates of employees whose pay periods are longer than a week, from their payrolls. */
import type { Employee, RecordId } from "@quorvex/contracts/employee";
import type { Day, DayRange } from "@quorvex/contracts/payPeriod";
import { addDays, toYmd } from "../calendar/days.ts";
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
import { type HolidayPayroll, isPayment, periodOf } from "./storedPay.ts";
import { type SpreadEmployee, spreadAgain } from "./spreadHours.ts";
import { rateKindOf } from "./storedWeeklyRate.ts";

export type PeriodRatedEmployee = { _id: RecordId } & AbsentEmployee &
  SpreadEmployee &
  Pick<Employee, "salaryType" | "includeExtrasInHoliday">;

export type StoredPeriodRate =
  | ({ kind: "hourly" } & PeriodHolidayRate)
  | ({ kind: "fixedAddOn" } & PeriodExtras);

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

/** What one employee was paid before a leave, as the averages read it. */
function paidBefore(
  employee: PeriodRatedEmployee,
  leaveStart: Day,
  { payrolls, history }: PayHistory,
): PaidBefore {
  const pattern = patternOf(employee);
  const excluded = excludedDaysOf(employee, payrolls, addDays(leaveStart, -1));
  const periods = payrolls.flatMap(
    (payroll) => periodOf(withWeeksOfToday(payroll, employee, excluded), pattern) ?? [],
  );
  return { periods: mergePeriods(periods), excluded, history };
}

function periodRateOf(
  employee: PeriodRatedEmployee,
  weeks: readonly DayRange[],
  paid: PaidBefore,
): StoredPeriodRate {
  if (rateKindOf(employee) === "fixedAddOn") {
    return { kind: "fixedAddOn", ...extrasOverWeeks(weeks, paid) };
  }
  const rate = rateOverWeeks(weeks, paid, {
    includeExtras: employee.includeExtrasInHoliday === true,
    pattern: patternOf(employee),
    startedOn: toYmd(employee.dateStarted),
  });
  return { kind: "hourly", ...rate };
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
      return [id, periodRateOf(employee, weeks, paidBefore(employee, leaveStart, own))];
    }),
  );
}
