/**
 * The tax years in which a job paid nothing before its first payday here. Then the whole year's pay is known, and its tax
 * is cumulative from the first payment on.
 */
import type { Employee } from "@quorvex/contracts/employee";
import type { Day, DayRange, PayFrequency } from "@quorvex/contracts/payPeriod";
import type { RecentPayroll } from "@quorvex/contracts/recentPayroll";
import { addDays, toYmd } from "@quorvex/rules/calendar/days";
import { IRREGULAR, normaliseFreq, periodRange } from "@quorvex/rules/calendar/payPeriods";
import { taxYearFromStart, taxYearOf } from "@quorvex/rules/calendar/taxCalendar";
import { dayOfInstant } from "@quorvex/rules/paye/basisMark";
import { idText } from "@quorvex/rules/rti/fieldText";
import type { Types } from "mongoose";
import { findPayrollsWithBatch } from "../../payrollHistory/payrollOccupancy.ts";
import type { ClientEmployee } from "../employeeToClient.ts";

interface FirstPeriod {
  year: number;
  freq: PayFrequency;
}

/** `freq` is the employee's in the year's first period. */
interface OpenYear extends FirstPeriod {
  employee: ClientEmployee;
}

function freqAtStart({ payrollType, payrollTypeHistory = [] }: Employee, yearStart: Day) {
  const change = payrollTypeHistory.find(
    ({ effectiveFrom, changedAt }) => (effectiveFrom ?? dayOfInstant(changedAt) ?? "") > yearStart,
  );
  return normaliseFreq(change ? change.from : payrollType);
}

/** The first period of the year. Irregular payments have none, and count by the week. */
function firstPeriodOf({ year, freq }: FirstPeriod): DayRange {
  const { start } = taxYearFromStart(year);
  return IRREGULAR.includes(freq) ? { start, end: addDays(start, 6) } : periodRange(start, freq);
}

/** Years that began during the job, and whose first period wasn't paid here. Most employees have none. */
function openYears(
  employee: ClientEmployee,
  recent: readonly RecentPayroll[],
  years: readonly number[],
): OpenYear[] {
  const startedOn = toYmd(employee.dateStarted);
  if (startedOn === null) return [];
  return years.flatMap((year) => {
    const yearStart = taxYearFromStart(year).start;
    const freq = freqAtStart(employee, yearStart);
    if (freq === null || startedOn >= yearStart) return [];
    const { start, end } = firstPeriodOf({ year, freq });
    const isPaid = recent.some(({ paymentDate: day }) => day >= start && day <= end);
    return isPaid ? [] : [{ employee, year, freq }];
  });
}

/** When the company's first accepted run was made that paid the first period of a year. Null without one. */
async function readFirstRun(companyId: Types.ObjectId, period: FirstPeriod): Promise<Date | null> {
  const { start, end } = firstPeriodOf(period);
  const paid = await findPayrollsWithBatch({
    companyId,
    statuses: ["accepted"],
    filter: {
      "payment.paymentDate": { $gte: start, $lte: end },
      "payment.payFreq": period.freq,
      // These pay nobody's period.
      "payment.leaverOnly": { $ne: true },
      "payment.ytdCorrection": { $exists: false },
    },
  });
  const made = paid.map(({ batch }) => Number(new Date(batch.createdAt)));
  return made.length > 0 ? new Date(Math.min(...made)) : null;
}

export type FirstRunOf = (period: FirstPeriod) => Promise<Date | null>;

/** Reads each period once, however many parts the company's rows are built in. */
export function firstRunsOf(companyId: Types.ObjectId): FirstRunOf {
  const runs = new Map<string, Promise<Date | null>>();
  return ({ year, freq }) => {
    const key = `${year} ${freq}`;
    const run = runs.get(key) ?? readFirstRun(companyId, { year, freq });
    runs.set(key, run);
    return run;
  };
}

/**
 * Who was paid here in the year before last. Their jobs go on, so last year's pay is known too: a run for March that is made in April
 * has to see that, and payrolls from so long ago aren't in `recent`.
 */
async function paidYearBefore(open: readonly OpenYear[], lastYear: number): Promise<Set<string>> {
  const employees = open.flatMap(({ employee, year }) => (year === lastYear ? employee : []));
  const [first] = employees;
  if (!first) return new Set();
  const { start, end } = taxYearFromStart(lastYear - 1);
  const paid = await findPayrollsWithBatch({
    companyId: idText(first.companyId),
    employeeIds: employees.map(({ _id }) => _id),
    filter: { "payment.paymentDate": { $gte: start, $lte: end } },
  });
  return new Set(paid.map(({ payroll }) => String(payroll.employee)));
}

/**
 * By employee id. The company's payroll was here from the start of the year, and so was the record: nobody else paid this
 * job. Of all others, only the clerk can know.
 */
export async function noEarlierPay(
  firstRunOf: FirstRunOf,
  employees: readonly ClientEmployee[],
  recent: ReadonlyMap<string, readonly RecentPayroll[]>,
  today: Day,
): Promise<Map<string, number[]>> {
  const { startYear } = taxYearOf(today);
  const years = [startYear - 1, startYear];
  const open = employees.flatMap((one) => openYears(one, recent.get(String(one._id)) ?? [], years));
  const [paidBefore, ...firstRuns] = await Promise.all([
    paidYearBefore(open, startYear - 1),
    ...open.map(firstRunOf),
  ]);
  const known = new Map<string, number[]>();
  for (const [index, { employee, year }] of open.entries()) {
    const { _id, createdAt, starterType } = employee;
    const firstRun = firstRuns[index];
    const isOlder = firstRun ? new Date(createdAt) < firstRun : false;
    const isKept = year < startYear && paidBefore.has(String(_id));
    if (!isOlder && !isKept && starterType?.noEarlierPayIn !== year) continue;
    known.set(String(_id), [...(known.get(String(_id)) ?? []), year]);
  }
  return known;
}
