/** The days of long holidays that their own payroll didn't pay, and that are left for later runs. */
import type { Employee, RecordId } from "@quorvex/contracts/employee";
import type { HolidayRecord, PlannedHoliday } from "@quorvex/contracts/holiday";
import type { Day, DayRange } from "@quorvex/contracts/payPeriod";
import { nextDay, toYmd } from "../calendar/days.ts";
import { normaliseFreq, periodRange } from "../calendar/payPeriods.ts";
import { patternOf, type WorkingPattern, workingDaysBetween } from "../calendar/workingDays.ts";
import { idText } from "../rti/fieldText.ts";
import { byEmployee } from "./groups.ts";
import { holidayDaysBetween } from "./holidayDays.ts";
import type { LiveHoliday } from "./holidayRecords.ts";

interface PlannedDates {
  from?: Day | null;
  to?: Day | null;
  plannedTo?: Day | null;
}

/** The working days that the records themselves paid. */
function coveredDays(records: readonly PlannedDates[], pattern: WorkingPattern): Set<Day> {
  return new Set(records.flatMap(({ from, to }) => workingDaysBetween(from, to, pattern)));
}

/** The planned working days of each record that no record has paid yet. */
export function daysLeft<Record extends PlannedDates>(
  records: readonly Record[],
  pattern: WorkingPattern,
): { record: Record; days: Day[] }[] {
  const covered = coveredDays(records, pattern);
  return records.map((record) => {
    const { to, plannedTo } = record;
    const planned = to ? workingDaysBetween(nextDay(to), plannedTo, pattern) : [];
    return { record, days: planned.filter((day) => !covered.has(day)) };
  });
}

/** A day that two records planned counts once in the period, but once for each of them after it. */
function plannedIn(
  period: DayRange,
  records: readonly HolidayRecord[],
  pattern: WorkingPattern,
): PlannedHoliday | null {
  const left = daysLeft(records, pattern).map(({ record, days }) => ({
    record,
    days: days.filter((day) => day >= period.start),
  }));
  const plans = left.flatMap(({ record, days: [from, ...others] }) =>
    from && record.plannedTo
      ? [{ recordId: record._id, from, to: record.plannedTo, days: others.length + 1 }]
      : [],
  );
  if (plans.length === 0) return null;
  const allDays = left.flatMap(({ days }) => days);
  const inPeriod = [...new Set(allDays.filter((day) => day <= period.end))].toSorted();
  const [from, to] = [inPeriod.at(0), inPeriod.at(-1)];
  return {
    period,
    inPeriod: from && to ? { from, to, days: inPeriod.length } : null,
    later: allDays.filter((day) => day > period.end).length,
    plans,
  };
}

/** The plan for a payment. An employee who has been sick on all its days has none. */
export function planWithoutSickDays(
  plan: PlannedHoliday,
  employee: Pick<Employee, "statutorySickPay">,
): PlannedHoliday {
  const { inPeriod } = plan;
  if (!inPeriod) return plan;
  const { sick } = holidayDaysBetween(inPeriod.from, inPeriod.to, employee);
  const days = inPeriod.days - sick.length;
  return { ...plan, inPeriod: days > 0 ? { ...inPeriod, days } : null };
}

export type PlanningEmployee = { _id: RecordId } & Pick<
  Employee,
  "payrollType" | "statutorySickPay"
>;

/** By employee id; only of employees who have days left. */
export function plannedFrom({
  employees,
  payDate,
  holidays,
}: {
  employees: readonly PlanningEmployee[];
  payDate: unknown;
  holidays: readonly LiveHoliday[];
}): Map<string, PlannedHoliday> {
  const planned = new Map<string, PlannedHoliday>();
  const day = toYmd(payDate);
  if (day === null) return planned;
  const recordsOf = byEmployee(holidays.map(({ record }) => record));
  for (const employee of employees) {
    const id = idText(employee._id);
    const records = recordsOf.get(id);
    const freq = normaliseFreq(employee.payrollType);
    if (!records || freq === null) continue;
    const found = plannedIn(periodRange(day, freq), records, patternOf(employee));
    if (found) planned.set(id, found);
  }
  return planned;
}
