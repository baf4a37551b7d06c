/** The six statutory leave payments: their record and payroll fields, maximum length and rate rules. */
import type { Employee, StatutoryLeaveType } from "@quorvex/contracts/employee";
import type { FiguresToDate, PayrollPayment } from "@quorvex/contracts/payroll";

export type LeaveRecordField = keyof Pick<
  Employee,
  | "statutoryMaternityPay"
  | "statutoryAdoptionPay"
  | "statutoryPaternityPay"
  | "sharedParentalPay"
  | "statutoryParentalBereavementPay"
  | "statutoryNeonatalCarePay"
>;

/** An employee's leave records. */
export type LeaveRecords = Pick<Employee, LeaveRecordField>;

export type LeavePeriodField = keyof Pick<
  PayrollPayment,
  "smpPeriod" | "sapPeriod" | "sppPeriod" | "shPPPeriod" | "spbpPeriod" | "sncpPeriod"
>;

export interface LeaveType {
  key: StatutoryLeaveType;
  record: LeaveRecordField;
  /** The payroll's amount of this payment, and of the tax year to date. */
  period: LeavePeriodField;
  ytd: keyof FiguresToDate;
  maxWeeks: number;
  /** The first pay weeks, which are paid at 90 % of the average earnings even above the standard rate. */
  earningsWeeks: number;
  /** True if it is paid instead of the salary, not in addition to it. */
  replacesSalary: boolean;
}

export const STAT_TYPES: Readonly<Record<StatutoryLeaveType, Readonly<LeaveType>>> = {
  smp: {
    key: "smp",
    record: "statutoryMaternityPay",
    period: "smpPeriod",
    ytd: "smpYTD",
    maxWeeks: 39,
    earningsWeeks: 6,
    replacesSalary: true,
  },
  sap: {
    key: "sap",
    record: "statutoryAdoptionPay",
    period: "sapPeriod",
    ytd: "sapYTD",
    maxWeeks: 39,
    earningsWeeks: 6,
    replacesSalary: true,
  },
  spp: {
    key: "spp",
    record: "statutoryPaternityPay",
    period: "sppPeriod",
    ytd: "sppYTD",
    maxWeeks: 2,
    earningsWeeks: 0,
    replacesSalary: false,
  },
  shpp: {
    key: "shpp",
    record: "sharedParentalPay",
    period: "shPPPeriod",
    ytd: "shPPYTD",
    maxWeeks: 37,
    earningsWeeks: 0,
    replacesSalary: false,
  },
  spbp: {
    key: "spbp",
    record: "statutoryParentalBereavementPay",
    period: "spbpPeriod",
    ytd: "spbpYTD",
    maxWeeks: 2,
    earningsWeeks: 0,
    replacesSalary: false,
  },
  sncp: {
    key: "sncp",
    record: "statutoryNeonatalCarePay",
    period: "sncpPeriod",
    ytd: "sncpYTD",
    maxWeeks: 12,
    earningsWeeks: 0,
    replacesSalary: true,
  },
};

export const LEAVE_TYPES: readonly LeaveType[] = Object.values(STAT_TYPES);
export const STAT_KEYS: readonly StatutoryLeaveType[] = LEAVE_TYPES.map((type) => type.key);
export const PERIOD_FIELDS: readonly LeavePeriodField[] = LEAVE_TYPES.map((type) => type.period);
