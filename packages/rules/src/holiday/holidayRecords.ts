/** Holiday records: how a payroll writes one, and which of them count. */
import type { Employee, RecordId } from "@quorvex/contracts/employee";
import type { HolidayRecord, PaymentHoliday } from "@quorvex/contracts/holiday";
import type { Day, DayRange } from "@quorvex/contracts/payPeriod";
import type { Payroll } from "@quorvex/contracts/payroll";
import { toYmd } from "../calendar/days.ts";
import { penceOf } from "../money/pounds.ts";
import { idText } from "../rti/fieldText.ts";
import { groupBy } from "./groups.ts";
import { holidayDaysBetween } from "./holidayDays.ts";
import { leaveYearOf } from "./leaveYear.ts";

export type NewHolidayRecord = Omit<HolidayRecord, "_id" | "createdAt" | "updatedAt">;

export interface HolidayPaid extends Pick<
  HolidayRecord,
  "companyId" | "employeeId" | "payrollId" | "createdBy"
> {
  holiday: PaymentHoliday;
  /** The pay period of the payroll. */
  period: DayRange;
  /** The company's holiday year, and the start of the employment. */
  holidayYearStart?: unknown;
  dateStarted?: unknown;
}

/** What is recorded of the holiday that a payroll pays. */
export function holidayRecordOf(paid: HolidayPaid): NewHolidayRecord {
  const { holiday, period, holidayYearStart, dateStarted, ...ids } = paid;
  const { from, to, plannedTo = null, days, hours, salaryShare, hourly, weeksUsed } = holiday;
  const day = from ?? period.start;
  const leaveYear = leaveYearOf({
    day,
    setting: holidayYearStart,
    employmentStart: toYmd(dateStarted),
  });
  return {
    ...ids,
    day,
    ...(from && to && { from, to }),
    plannedTo,
    days,
    hours,
    amountPence: penceOf(holiday.amount),
    calculatedPence: holiday.calculated === null ? null : penceOf(holiday.calculated),
    ...(salaryShare !== undefined && { salarySharePence: penceOf(salaryShare) }),
    overridden: holiday.overridden,
    method: holiday.method,
    ...(typeof hourly === "number" && { hourlyPence: penceOf(hourly) }),
    floor: holiday.floor ?? null,
    ...(typeof weeksUsed === "number" && { weeksUsed }),
    ...(leaveYear.start && { leaveYearStart: leaveYear.start }),
    source: holiday.source,
  };
}

interface YearPart {
  from: Day;
  to: Day;
  /** Without sick days. */
  days: number;
}

/** The working days of a holiday in each of its leave years. */
function yearPartsOf(
  { holiday: { from, to }, holidayYearStart: setting, dateStarted }: HolidayPaid,
  employee: Pick<Employee, "statutorySickPay">,
): YearPart[] {
  const { taken, sick } = holidayDaysBetween(from, to, employee);
  const employmentStart = toYmd(dateStarted);
  const yearOf = (day: Day) => leaveYearOf({ day, setting, employmentStart }).start ?? "";
  const years = groupBy([...taken, ...sick].toSorted(), yearOf);
  return Array.from(years.values(), (days) => ({
    from: days[0] ?? "",
    to: days.at(-1) ?? "",
    days: days.filter((day) => taken.includes(day)).length,
  }));
}

/** The share of an amount for the days after `before`, of `all`. The shares of all parts add up to the amount. */
function shareOf(amount: number, before: number, days: number, all: number): number {
  const upTo = (some: number) => Math.round((amount * 100 * some) / all);
  return (upTo(before + days) - upTo(before)) / 100;
}

/**
 * A holiday over the start of a leave year has a record for each year. It stays whole if its days aren't those of its dates, as with
 * half days.
 */
export function holidayRecordsOf(
  paid: HolidayPaid,
  employee: Pick<Employee, "statutorySickPay">,
): NewHolidayRecord[] {
  const { holiday } = paid;
  const years = yearPartsOf(paid, employee);
  // Whoever was ill for all the days of a year has taken none of them.
  const parts = years.filter(({ days }) => days > 0);
  const all = parts.reduce((sum, { days }) => sum + days, 0);
  if (years.length < 2 || all === 0 || all !== holiday.days) return [holidayRecordOf(paid)];
  let before = 0;
  return parts.map(({ from, to, days }, index) => {
    const isLast = index === parts.length - 1;
    const share = (amount: number) => shareOf(amount, before, days, all);
    const { hours, amount, calculated, salaryShare, plannedTo, ...same } = holiday;
    const part: PaymentHoliday = {
      ...same,
      from,
      to: isLast ? holiday.to : to,
      days,
      hours: hours && share(hours),
      amount: share(amount),
      calculated: calculated && share(calculated),
      ...(salaryShare !== undefined && { salaryShare: share(salaryShare) }),
      // The days after the payment's period follow on the last part.
      ...(plannedTo && isLast && { plannedTo }),
    };
    before += days;
    return holidayRecordOf({ ...paid, holiday: part });
  });
}

/** The payroll that paid a holiday. */
export type PayingPayroll = { _id: RecordId } & Pick<Payroll, "multiPayrollId"> & {
    payment?: Partial<Pick<Payroll["payment"], "paymentDate">>;
  };

/** A record that counts, with its payroll. */
export interface LiveHoliday {
  record: HolidayRecord;
  payroll: PayingPayroll;
}

/** A holiday counts only while its payroll is one of `payrolls`, which are those of runs that count. */
export function liveHolidays(
  records: readonly HolidayRecord[],
  payrolls: readonly PayingPayroll[],
): LiveHoliday[] {
  const byId = new Map(payrolls.map((payroll) => [idText(payroll._id), payroll]));
  return records.flatMap((record) => {
    const payroll = byId.get(idText(record.payrollId));
    return payroll ? [{ record, payroll }] : [];
  });
}
