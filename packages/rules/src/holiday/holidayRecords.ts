/** Holiday records: how a payroll writes one, and which of them count. */
import type { RecordId } from "@quorvex/contracts/employee";
import type { HolidayRecord, PaymentHoliday } from "@quorvex/contracts/holiday";
import type { DayRange } from "@quorvex/contracts/payPeriod";
import type { Payroll } from "@quorvex/contracts/payroll";
import { toYmd } from "../calendar/days.ts";
import { penceOf } from "../money/pounds.ts";
import { idText } from "../rti/fieldText.ts";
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
