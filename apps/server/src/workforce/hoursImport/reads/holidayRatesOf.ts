/** The 52-week holiday rates of employees paid weekly, for the payday of a run. */
import type { WeeklyRateView } from "@quorvex/contracts/api/timesheetImports";
import type { Day } from "@quorvex/contracts/payPeriod";
import { isDay } from "@quorvex/rules/calendar/workingDays";
import type { StoredWeeklyRate } from "@quorvex/rules/holiday/storedWeeklyRate";
import { poundsOf } from "@quorvex/rules/money/pounds";
import { textOf } from "@quorvex/rules/rti/fieldText";
import type { Types } from "mongoose";
import { holidayRatesFor } from "../../holiday/holidayRates.ts";
import { isRecordId } from "../../../platform/database/recordId.ts";
import { Employees } from "../../../records/workforce/employees.ts";
import type { ImportContext } from "../importContext.ts";
import { holidayRateDay } from "../mapping/holidayRates.ts";
import { TimesheetError } from "../refusals.ts";

const MOST_EMPLOYEES = 2_000;

function pounds(pence: number | null): number | null {
  return pence === null ? null : poundsOf(pence);
}

function toClient(rate: StoredWeeklyRate): WeeklyRateView {
  if (!rate.eligible) return rate;
  const { kind, includeExtras, weeksUsed, complete, skipped } = rate;
  return {
    eligible: true,
    kind,
    includeExtras,
    weeksUsed,
    complete,
    skipped,
    holidayHourly: pounds(rate.holidayHourlyPence),
    basicHourly: pounds(rate.basicHourlyPence),
    extrasWeekly: pounds(rate.extrasWeeklyPence),
    averageWeek: pounds(rate.averageWeekPence),
  };
}

type RatedEmployee = Parameters<typeof holidayRatesFor>[0]["employees"][number];

export async function holidayRatesOf(
  { company }: ImportContext,
  { payDate, employeeIds }: { payDate?: unknown; employeeIds?: unknown },
): Promise<{ calcDate: Day; rates: Record<string, WeeklyRateView> }> {
  if (!isDay(payDate)) throw new TimesheetError("TIMESHEET_PAYDATE_INVALID");
  const ids = textOf(employeeIds)
    .split(",")
    .map((id) => id.trim())
    .filter(isRecordId)
    .slice(0, MOST_EMPLOYEES);
  const employees = await Employees.find({ _id: { $in: ids }, companyId: company._id })
    .select("payrollType salaryType holidayBasis includeExtrasInHoliday")
    .lean<(RatedEmployee & { _id: Types.ObjectId })[]>();
  const calcDate = holidayRateDay(payDate);
  const rates = await holidayRatesFor({ companyId: company._id, employees, calcDate });
  return {
    calcDate,
    rates: Object.fromEntries(Array.from(rates, ([id, rate]) => [id, toClient(rate)])),
  };
}
