/** The data for pricing a new holiday of a pay run's employees, and the holiday they have taken so far. */
import type { HolidayFacts } from "@quorvex/contracts/holiday";
import type { TaxYearRates } from "@quorvex/contracts/taxYearConfig";
import { toYmd } from "@quorvex/rules/calendar/days";
import { type HolidayEmployee, infoFrom, leaveStartOf } from "@quorvex/rules/holiday/holidayFacts";
import { type TakenHolidays, takenFrom } from "@quorvex/rules/holiday/holidayTaken";
import { idText } from "@quorvex/rules/rti/fieldText";
import { LEAVE_TYPES } from "@quorvex/rules/statutory/leaveTypes";
import { nmwBlocks } from "@quorvex/rules/taxYear/taxYearConfig";
import type { AnyId } from "../../platform/database/recordId.ts";
import type { Company } from "../../records/workforce/companies.ts";
import { withEndedSickness } from "../payrollHistory/endedSickness.ts";
import { findPayrollsWithBatch } from "../payrollHistory/payrollOccupancy.ts";
import { liveHolidaysOf } from "./liveHolidays.ts";
import { payHistoryOf } from "./payHistory.ts";

/** Must be a plain object: the rules can't read Mongoose subdocuments. */
export type HolidayCompany = { _id: AnyId } & Pick<Company, "holidayYearStart">;

/** The fields that `infoFor` reads of an employee. */
export const INFO_FIELDS = [
  "payrollType",
  "salaryType",
  "hourlyPrice",
  "hoursTotal",
  "fixedSalary",
  "holidayBasis",
  "includeExtrasInHoliday",
  "holidayDays",
  "dateStarted",
  "leavingDetails",
  "dateOfBirth",
  "apprenticeStart",
  "statutorySickPay",
  "offPayrollWorker",
  "pensionPayee",
  "director",
  "jobTitle",
  "nmwContract",
  ...LEAVE_TYPES.map(({ record }) => record),
];

/** The payments whose holiday pay isn't for the days of a holiday, of the runs that count. */
async function undatedPayOf(companyId: AnyId, employeeIds: readonly AnyId[]) {
  const filter = {
    "additions.holidayPay": { $gt: 0 },
    // Rolled-up pay is paid with a holiday too, and isn't for its days.
    "payment.holiday.method": { $in: [null, "rolledUp"] },
  };
  const pairs = await findPayrollsWithBatch({ companyId, employeeIds, filter });
  return pairs.map(({ payroll }) => payroll);
}

/** By employee id; an employee without a pay frequency has no facts. */
export async function infoFor({
  company,
  employees,
  payDate,
  rates,
}: {
  company: HolidayCompany;
  employees: readonly HolidayEmployee[];
  payDate: unknown;
  rates: TaxYearRates;
}): Promise<Map<string, HolidayFacts>> {
  const payDay = toYmd(payDate);
  if (payDay === null) return new Map();
  const ids = employees.map(({ _id }) => idText(_id));
  const leaveStarts = employees.flatMap((employee) => leaveStartOf(employee, payDay) ?? []);
  const [pay, holidays, current, undatedPay] = await Promise.all([
    payHistoryOf(company._id, ids, leaveStarts),
    liveHolidaysOf(company._id, ids),
    withEndedSickness(company._id, employees),
    undatedPayOf(company._id, ids),
  ]);
  return infoFrom({
    company,
    employees: current,
    payDate,
    holidays,
    undatedPay,
    blocks: nmwBlocks(rates),
    ...pay,
  });
}

/** The result, and the leave years and day lengths passed in, are keyed by employee id. */
export async function takenFor({
  companyId,
  employeeIds,
  ...years
}: {
  companyId: AnyId;
  employeeIds: readonly AnyId[];
} & Omit<Parameters<typeof takenFrom>[0], "holidays">): Promise<TakenHolidays> {
  return takenFrom({ holidays: await liveHolidaysOf(companyId, employeeIds), ...years });
}
