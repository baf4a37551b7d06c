/** Holidays whose payroll belongs to a run that occupies its pay period. */
import { type LiveHoliday, liveHolidays } from "@quorvex/rules/holiday/holidayRecords";
import type { QueryFilter } from "mongoose";
import { findPayrollsWithBatch } from "../payrollHistory/payrollOccupancy.ts";
import type { AnyId } from "../../platform/database/recordId.ts";
import { type HolidayRecord, HolidayRecords } from "../../records/workforce/holidayRecords.ts";

/**
 * Reads the holiday records first, then just the payrolls they name, and lets the rules match the
 * two.
 */
export async function liveHolidaysOf(
  companyId: AnyId,
  employeeIds: readonly AnyId[],
  filter: QueryFilter<HolidayRecord> = {},
): Promise<LiveHoliday[]> {
  // The company and employees come after the caller's filter, so that it can't replace them and
  // widen the search.
  const records = await HolidayRecords.find({
    ...filter,
    companyId,
    employeeId: { $in: employeeIds },
  }).lean();
  // An employee with several holidays is repeated in this list, which `$in` allows.
  const paying = await findPayrollsWithBatch({
    companyId,
    employeeIds: records.map(({ employeeId }) => employeeId),
    filter: { _id: { $in: records.map(({ payrollId }) => payrollId) } },
  });
  return liveHolidays(
    records,
    paying.map(({ payroll }) => payroll),
  );
}
