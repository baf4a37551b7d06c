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
import type { AnyId } from "../platform/recordId.ts";
import { payHistoryOf, ratesInParts } from "./storedPayHistory.ts";

/** Of employees paid weekly; the others get the reason why they have none. Pay weeks that end before `calcDate` count. */
export async function holidayRatesFor({
  companyId,
  employees,
  calcDate,
}: {
  companyId: AnyId;
  employees: readonly RatedEmployee[];
  calcDate: unknown;
}): Promise<Map<string, StoredWeeklyRate>> {
  const day = toYmd(calcDate);
  const rated = employees.filter((employee) => whyNoWeeklyRate(employee) === null);
  const ids = rated.map(({ _id }) => idText(_id));
  const pay = await payHistoryOf(companyId, ids, day === null ? [] : [day]);
  return ratesInParts(employees, pay, (part) => holidayRatesFrom({ ...part, calcDate: day }));
}
