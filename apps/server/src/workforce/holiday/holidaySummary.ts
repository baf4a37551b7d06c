/** The holiday section of an employee's profile. */
import type { RecordId } from "@quorvex/contracts/employee";
import type { HolidaySummary } from "@quorvex/contracts/holiday";
import type { Day } from "@quorvex/contracts/payPeriod";
import { type SummaryEmployee, summaryFrom } from "@quorvex/rules/holiday/holidaySummary";
import { idText } from "@quorvex/rules/rti/fieldText";
import { clock } from "../../platform/clock.ts";
import type { HolidayCompany } from "./holidayInfo.ts";
import { liveHolidaysOf } from "./liveHolidays.ts";

/** The fields that `summaryFor` reads of an employee. */
export const SUMMARY_FIELDS = [
  "dateStarted",
  "holidayDays",
  "payrollType",
  "hoursTotal",
  "statutorySickPay.qualifyingDays",
];

/** In the leave year of a day: today, unless another one is asked for. */
export async function summaryFor({
  company,
  employee,
  onDay = clock.today(),
}: {
  company: HolidayCompany;
  employee: { _id: RecordId } & SummaryEmployee;
  onDay?: Day;
}): Promise<HolidaySummary> {
  const holidays = await liveHolidaysOf(company._id, [idText(employee._id)]);
  return summaryFrom({ company, employee, holidays, onDay });
}
