/** The holiday section of an employee's profile: the leave year of a day, whatever runs are being prepared. */
import type { Employee } from "@quorvex/contracts/employee";
import type { HolidaySummary, HolidaySummaryRecord, LeaveYear } from "@quorvex/contracts/holiday";
import type { Day } from "@quorvex/contracts/payPeriod";
import { daysBetween, toYmd } from "../calendar/days.ts";
import { normaliseFreq } from "../calendar/payPeriods.ts";
import { patternOf } from "../calendar/workingDays.ts";
import { poundsOf } from "../money/pounds.ts";
import { firstYearAccrued, statutoryDays } from "./entitlement.ts";
import { daysLeft } from "./holidayPlans.ts";
import type { LiveHoliday } from "./holidayRecords.ts";
import { dayHoursOf, daysOfRecord, isInLeaveYear, sumTwoDecimals } from "./holidayTaken.ts";
import { leaveYearOf } from "./leaveYear.ts";

/** The default entitlement in days, if the employee's record has none. */
const USUAL_ENTITLEMENT = 28;

/**
 * The type check keeps a recorded entitlement of 0 as 0; a missing or null value gives 28.
 */
export function entitlementOf({ holidayDays }: Pick<Employee, "holidayDays">): number {
  return typeof holidayDays === "number" ? holidayDays : USUAL_ENTITLEMENT;
}

/**
 * Not read in this module itself, statutorySickPay goes along with the employee to patternOf.
 */
export type SummaryEmployee = Pick<
  Employee,
  "dateStarted" | "holidayDays" | "payrollType" | "hoursTotal" | "statutorySickPay"
>;

/**
 * Days entered on the record win over its hours. Hours alone become days by way of dayHours: 15
 * hours at 7.5 a day are 2 days.
 */
function summaryRecord(
  { record, payroll }: LiveHoliday,
  dayHours: number | null,
  leaveYear: LeaveYear,
): HolidaySummaryRecord {
  const { salarySharePence } = record;
  // The key planId is left out, not set to null, unless the record has both a first and a last
  // day.
  return {
    ...(record.from && record.to && { planId: record._id }),
    day: record.day,
    from: record.from ?? null,
    to: record.to ?? null,
    plannedTo: record.plannedTo ?? null,
    days: daysOfRecord(record, dayHours),
    hours: record.hours ?? 0,
    amount: poundsOf(record.amountPence),
    method: record.method ?? null,
    salaryShare: typeof salarySharePence === "number" ? poundsOf(salarySharePence) : null,
    leaveYearStart: record.leaveYearStart ?? null,
    inLeaveYear: isInLeaveYear(record.day, leaveYear),
    payrollId: record.payrollId,
    batchId: payroll.multiPayrollId ?? null,
    payDate: toYmd(payroll.payment?.paymentDate),
  };
}

/** `holidays` are the employee's; `onDay` is today unless another leave year is asked for. */
export function summaryFrom({
  company,
  employee,
  holidays,
  onDay,
}: {
  /**
   * Unchecked stored data: leaveYearOf validates it, and a setting that isn't a real month and day
   * falls back to the start of employment.
   */
  company: { holidayYearStart?: unknown };
  employee: SummaryEmployee;
  holidays: readonly LiveHoliday[];
  onDay: Day;
}): HolidaySummary {
  // The pattern lists the weekdays worked, so its length is the number of days a week that the
  // entitlement and the hours per day rest on.
  const pattern = patternOf(employee);
  const daysPerWeek = pattern.length;
  const employmentStart = toYmd(employee.dateStarted);
  // Without a valid setting or start date the basis is "unknown" and the year has no start or end.
  // No record then counts as in the year, so the days and hours taken are 0.
  const leaveYear = leaveYearOf({
    day: onDay,
    setting: company.holidayYearStart,
    employmentStart,
  });
  const annualDays = statutoryDays(daysPerWeek);
  // Null when onDay is outside the first year of employment; both first-year fields of the summary
  // are then null.
  const firstYear = firstYearAccrued({ employmentStart, onDay, annualDays });
  const freq = normaliseFreq(employee.payrollType);
  // No 52-week rate is passed, so the length of a day comes from the employee's hours per period.
  // With 12 periods a year, 160 hours over 5 days a week make about 7.4 hours a day.
  const dayHours = dayHoursOf({ emp: employee, freq, daysPerWeek });
  const records = holidays.map((holiday) => summaryRecord(holiday, dayHours, leaveYear));
  const inYear = records.filter(({ inLeaveYear }) => inLeaveYear);
  // Planned days are filtered by the leave year too. When the year is unknown they are kept, since
  // isInLeaveYear would reject them all.
  const plannedDays = daysLeft(
    holidays.map(({ record }) => record),
    pattern,
  )
    .flatMap(({ days }) => days)
    .filter((day) => leaveYear.basis === "unknown" || isInLeaveYear(day, leaveYear));

  const entitlementDays = entitlementOf(employee);
  const taken = {
    days: sumTwoDecimals(inYear.map(({ days }) => days)),
    hours: sumTwoDecimals(inYear.map(({ hours }) => hours)),
  };
  // The set counts a day once even if two plans hold it.
  const planned = { days: new Set(plannedDays).size };
  // The balance starts from the employee's own entitlement, not the statutory or accrued days, and
  // may go below zero: 28 less 5.5 taken and 3 planned leaves 19.5. The records include those
  // outside the leave year, newest first, because daysBetween is positive when its second day is
  // the later one.
  return {
    leaveYear,
    entitlementDays,
    statutoryDays: annualDays,
    daysPerWeek,
    accruedFirstYear: firstYear?.accruedDays ?? null,
    firstYearEnd: firstYear?.yearEnd ?? null,
    taken,
    planned,
    remaining: sumTwoDecimals([entitlementDays, -taken.days, -planned.days]),
    records: records.toSorted((a, b) => daysBetween(a.day, b.day)),
  };
}
