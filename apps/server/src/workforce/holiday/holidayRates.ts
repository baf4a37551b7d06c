/** The 52-week holiday rates of many employees, from what the company really paid them. */
import { toYmd } from "@quorvex/rules/calendar/days";
import {
  type PeriodRatedEmployee,
  periodRatesFrom,
  type StoredPeriodRate,
} from "@quorvex/rules/holiday/storedPeriodRate";
import {
  holidayRatesFrom,
  type RatedEmployee,
  type StoredWeeklyRate,
  whyNoWeeklyRate,
} from "@quorvex/rules/holiday/storedWeeklyRate";
import { idText } from "@quorvex/rules/rti/fieldText";
import type { AnyId } from "../../platform/database/recordId.ts";
import { withEndedSickness } from "../payrollHistory/endedSickness.ts";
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
    return holidayRatesFrom({ employees: part, calcDate: day, ...pay });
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
