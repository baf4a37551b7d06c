/** The days of earlier long holidays that are left for a run. */
import type { PlannedHoliday } from "@quorvex/contracts/holiday";
import { toYmd } from "@quorvex/rules/calendar/days";
import { taxYearOf } from "@quorvex/rules/calendar/taxCalendar";
import { plannedFrom, type PlanningEmployee } from "@quorvex/rules/holiday/holidayPlans";
import { idText } from "@quorvex/rules/rti/fieldText";
import type { AnyId } from "../../platform/database/recordId.ts";
import { liveHolidaysOf } from "./liveHolidays.ts";

/** By employee id; only of employees who have days left. */
export async function plannedFor({
  companyId,
  employees,
  payDate,
}: {
  companyId: AnyId;
  employees: readonly PlanningEmployee[];
  payDate: unknown;
}): Promise<Map<string, PlannedHoliday>> {
  const payDay = toYmd(payDate);
  if (payDay === null) return new Map();
  // No pay period begins before its tax year, so that earlier holidays have no day in it.
  const { start } = taxYearOf(payDay);
  const ids = employees.map(({ _id }) => idText(_id));
  const reaching = { $or: [{ to: { $gte: start } }, { plannedTo: { $gte: start } }] };
  const holidays = await liveHolidaysOf(companyId, ids, reaching);
  return plannedFrom({ employees, payDate, holidays });
}
