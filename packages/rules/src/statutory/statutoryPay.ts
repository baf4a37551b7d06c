/** The statutory leave pay of one payroll: all six types together. */
import type { StatutoryLeaveRecord, StatutoryLeaveType } from "@quorvex/contracts/employee";
import type { Day } from "@quorvex/contracts/payPeriod";
import type { StatutoryPaid, StatutoryRates } from "@quorvex/contracts/statutoryPay";
import { childKey } from "./appropriateDate.ts";
import type { PaidElsewhere, PaidLeave } from "./leaveDays.ts";
import { notPaid, type NotPaidReason, type StatutoryDue, statutoryDue } from "./leavePay.ts";
import {
  LEAVE_TYPES,
  type LeavePeriodField,
  type LeaveRecords,
  type LeaveType,
} from "./leaveTypes.ts";

/**
 * Apart from `supplementary` and `offPayrollWorker`, which are decided here, the fields are handed
 * on unchanged to the calculation of each leave type.
 */
export interface StatutoryPayInput {
  employee: LeaveRecords & PaidElsewhere & { offPayrollWorker?: boolean };
  payDay: unknown;
  freq: unknown;
  recentPayrolls?: readonly PaidLeave[];
  rates: StatutoryRates;
  /** An extra payment in a period that was paid already. */
  supplementary?: boolean;
  historyFrom?: Day | null;
}

export interface StatutoryProblem {
  type: StatutoryLeaveType;
  code: "STATUTORY_AWE_PENDING" | "STATUTORY_NO_RATE";
}

/**
 * Every leave type has an entry in `types` and `periods`, also when nothing is due, whereas `paid`
 * holds only those with an amount.
 */
export interface StatutoryPay {
  types: Record<StatutoryLeaveType, StatutoryDue>;
  /** Pounds, as the payroll keeps them. */
  periods: Record<LeavePeriodField, number>;
  totalPence: number;
  replacesSalary: boolean;
  paid: StatutoryPaid;
  /** Problems that block the payroll. */
  problems: StatutoryProblem[];
}

/** The intermediary pays an off-payroll worker's statutory pay, so leave on older records is ignored. */
function exclusionOf({ employee, supplementary }: StatutoryPayInput): NotPaidReason | null {
  // Checked first, so an extra payment to an off-payroll worker gives OFF_PAYROLL, not
  // SUPPLEMENTARY.
  if (employee.offPayrollWorker === true) return "OFF_PAYROLL";
  return supplementary === true ? "SUPPLEMENTARY" : null;
}

interface TypeDue {
  type: LeaveType;
  due: StatutoryDue;
  record: StatutoryLeaveRecord | undefined;
}

function paidSpans(dues: readonly TypeDue[]): StatutoryPaid {
  const paid: StatutoryPaid = {};
  for (const { type, due, record } of dues) {
    // A type can be due without a reason against it and still come to 0 pence; it then leaves no
    // span in `paid`.
    if (due.reason !== null || due.pence === 0) continue;
    const { leaveStart, from, to, pence } = due;
    paid[type.key] = { leaveStart, from, to, pence, childKey: childKey(record) };
  }
  return paid;
}

/**
 * Reasons not listed here, such as OFF or SUPPLEMENTARY, are ordinary outcomes and don't block the
 * payroll.
 */
const PROBLEMS: Partial<Record<NotPaidReason, StatutoryProblem["code"]>> = {
  AWE_PENDING: "STATUTORY_AWE_PENDING",
  NO_RATE: "STATUTORY_NO_RATE",
};

function problemsOf(dues: readonly TypeDue[]): StatutoryProblem[] {
  return dues.flatMap(({ type, due }) => {
    const code = due.reason && PROBLEMS[due.reason];
    return code ? [{ type: type.key, code }] : [];
  });
}

/**
 * Works out each leave type on its own, then builds all totals and lists from that one set of
 * results, so they can't disagree.
 */
export function statutoryForPayroll(payroll: StatutoryPayInput): StatutoryPay {
  const exclusion = exclusionOf(payroll);
  const dues = LEAVE_TYPES.map((type): TypeDue => {
    const record = payroll.employee[type.record];
    // An exclusion of the whole payroll outranks the state of the single record. A record counts
    // only if its status is exactly true; a missing one is OFF.
    const barred = exclusion ?? (record?.status === true ? null : "OFF");
    // `type` and `record` come after the spread so that they win over any field of the same name
    // in the payroll.
    const due = barred ? notPaid(barred) : statutoryDue({ ...payroll, type: type.key, record });
    return { type, due, record };
  });
  // The total adds up pence, not the pounds in `periods`. One type that replaces salary is enough
  // to set `replacesSalary`, but only if it pays something: with 0 pence due the salary stays.
  return {
    types: Object.fromEntries(
      dues.map(({ type, due }) => [type.key, due]),
    ) as StatutoryPay["types"],
    periods: Object.fromEntries(
      dues.map(({ type, due }) => [type.period, due.pounds]),
    ) as StatutoryPay["periods"],
    totalPence: dues.reduce((sum, { due }) => sum + due.pence, 0),
    replacesSalary: dues.some(({ type, due }) => type.replacesSalary && due.pence > 0),
    paid: paidSpans(dues),
    problems: problemsOf(dues),
  };
}
