/** The 52-week holiday rates of many employees, from what the company really paid them. */
import { toYmd } from "@quorvex/rules/calendar/days";
import {
  type PeriodRatedEmployee,
  periodRatesFrom,
  type StoredPeriodRate,
} from "@quorvex/rules/holiday/storedPeriodRate";
import {
  holidayRatesFrom,
  isOfOtherFrequency,
  type RatedEmployee,
  type StoredWeeklyRate,
  whyNoWeeklyRate,
} from "@quorvex/rules/holiday/storedWeeklyRate";
import type { HolidayPayroll } from "@quorvex/rules/holiday/storedPay";
import { idText } from "@quorvex/rules/rti/fieldText";
import type { Day } from "@quorvex/contracts/payPeriod";
import type { HolidayEmployee } from "@quorvex/rules/holiday/holidayFacts";
import type { AnyId } from "../../platform/database/recordId.ts";
import { withEndedSickness } from "../payrollHistory/endedSickness.ts";
import { Employees } from "../../records/workforce/employees.ts";
import { INFO_FIELDS } from "./holidayInfo.ts";
import { payHistoryOf } from "./payHistory.ts";

/**
 * Two years of weekly pay for 100 employees are about 10,000 payrolls. Loading a large company at once would
 * exhaust memory and block other requests.
 */
const EMPLOYEES_AT_ONCE = 100;

async function ratesInParts<E, Rate>(
  employees: readonly E[],
  ratesOf: (part: E[]) => Promise<Map<string, Rate>>,
): Promise<Map<string, Rate>> {
  const rates = new Map<string, Rate>();
  for (let from = 0; from < employees.length; from += EMPLOYEES_AT_ONCE) {
    const part = await ratesOf(employees.slice(from, from + EMPLOYEES_AT_ONCE));
    for (const [id, rate] of part) rates.set(id, rate);
  }
  return rates;
}

/** Adds the days and absences of people who were paid less often before: the weeks of that pay depend on them. */
async function withOwnDays(
  companyId: AnyId,
  employees: RatedEmployee[],
  payrolls: readonly HolidayPayroll[],
  day: Day | null,
): Promise<RatedEmployee[]> {
  const others = day === null ? [] : payrolls.filter((one) => isOfOtherFrequency(one, day));
  if (others.length === 0) return employees;
  const ids = new Set(others.map(({ employee }) => idText(employee)));
  const records = await Employees.find({ companyId, _id: { $in: [...ids] } })
    .select(INFO_FIELDS)
    .lean<HolidayEmployee[]>();
  const current = await withEndedSickness(companyId, records);
  const recordOf = new Map(current.map((record) => [idText(record._id), record]));
  return employees.map((employee) => recordOf.get(idText(employee._id)) ?? employee);
}

/**
 * For weekly-paid employees; the others get a reason instead of a rate. Counts pay weeks ending before
 * `calcDate`.
 */
export function holidayRatesFor({
  companyId,
  employees,
  calcDate,
}: {
  companyId: AnyId;
  employees: readonly RatedEmployee[];
  calcDate: unknown;
}): Promise<Map<string, StoredWeeklyRate>> {
  const day = toYmd(calcDate);
  return ratesInParts(employees, async (part) => {
    const rated = part.filter((employee) => whyNoWeeklyRate(employee) === null);
    const ids = rated.map(({ _id }) => idText(_id));
    const pay = await payHistoryOf(companyId, ids, day === null ? [] : [day]);
    const known = await withOwnDays(companyId, part, pay.payrolls, day);
    return holidayRatesFrom({ employees: known, calcDate: day, ...pay });
  });
}

/**
 * For pay periods longer than a week. Doesn't check frequency or holiday basis: the caller selects the
 * employees. `leaveStart` is the first day of the leave, or of the pay period that it is paid in.
 */
export function periodRatesFor({
  companyId,
  employees,
  leaveStart,
}: {
  companyId: AnyId;
  employees: readonly PeriodRatedEmployee[];
  leaveStart: unknown;
}): Promise<Map<string, StoredPeriodRate>> {
  const day = toYmd(leaveStart);
  return ratesInParts(employees, async (part) => {
    const ids = part.map(({ _id }) => idText(_id));
    const [pay, current] = await Promise.all([
      payHistoryOf(companyId, ids, day === null ? [] : [day]),
      withEndedSickness(companyId, part),
    ]);
    return periodRatesFrom({ employees: current, leaveStart: day, ...pay });
  });
}
