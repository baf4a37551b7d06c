/*
 * Collects, per employee, the rejected payments that still need attention, and marks what limits
 * sending them again. Rejected payrolls are read from the start of the history and stripped of
 * replaced ones and corrections. Their runs are then compared with later payments before each
 * remaining payroll becomes an entry.
 */
import type { Day } from "@quorvex/contracts/payPeriod";
import type { RejectedPayment } from "@quorvex/contracts/payrollCreateRow";
import { taxYearOf } from "@quorvex/rules/calendar/taxCalendar";
import { groupBy } from "../../../platform/groupBy.ts";
import { LOCKED } from "../../../records/payRuns/payrollBatches.ts";
import {
  findPayrollsWithBatch,
  type PayrollWithBatch,
} from "../../payrollHistory/payrollOccupancy.ts";
import { historyStart } from "../../payrollHistory/recentPayrolls.ts";
import { needsSameDay, rejectedPayments } from "../../payrollHistory/replacedPayrolls.ts";
import { rangeOfPayroll } from "../../payrollHistory/samePeriodGuard.ts";
import { owedToHmrc } from "../../payrollHistory/yearToDateChain.ts";
import type { AnyId } from "../../../platform/database/recordId.ts";

/** Finds those whose run can't be sent any more, because HMRC has a later payment of somebody in it that doesn't count it. */
async function overtakenPayments<P extends PayrollWithBatch>(
  companyId: AnyId,
  payments: readonly P[],
): Promise<ReadonlySet<P>> {
  // Days are year-first text, so a plain sort puts the earliest first. Without payments there is
  // none, and no query is made.
  const [firstPayday] = payments.map(({ payroll }) => payroll.payment.paymentDate).toSorted();
  if (!firstPayday) return new Set();
  // One query from the earliest payday serves all payments; the exact comparison for each follows
  // below.
  const later = await findPayrollsWithBatch({
    companyId,
    employeeIds: payments.map(({ payroll }) => payroll.employee),
    statuses: LOCKED,
    filter: { "payment.paymentDate": { $gt: firstPayday }, "payment.leaverOnly": { $ne: true } },
  });
  const ofEmployee = groupBy(later, ({ payroll }) => String(payroll.employee));
  const passed = payments.filter(({ payroll: { employee, payment } }) => {
    // A later payment counts within the same tax year alone: for 18 December 2026, one on 15
    // January 2027 does, one on 9 April 2027 doesn't.
    const { end } = taxYearOf(payment.paymentDate);
    const paydays = ofEmployee.get(String(employee))?.map((one) => one.payroll.payment.paymentDate);
    return paydays?.some((day) => day > payment.paymentDate && day <= end);
  });
  // One overtaken person marks the whole run, unless `owedToHmrc` returns that run.
  const keys = new Set(passed.map(({ batch }) => batch.batchId));
  const owed = await owedToHmrc(companyId, [...keys]);
  return new Set(
    payments.filter(({ batch: { batchId } }) => keys.has(batchId) && !owed.has(batchId)),
  );
}

/** By employee id: the payments that HMRC has rejected and that nobody has corrected or replaced yet. */
export async function openRejectedPayments(
  companyId: AnyId,
  today: Day,
): Promise<Map<string, RejectedPayment[]>> {
  const runs = { payDate: { $gte: historyStart(today) } };
  const all = await rejectedPayments(companyId, runs);
  const unsettled = all.filter(
    ({ payroll, isReplaced }) => !isReplaced && !payroll.payment.ytdCorrection,
  );
  // Taken from `all`, because `unsettled` has lost the replaced payments that reveal such a run.
  const partlyReplaced = new Set(
    all.flatMap(({ batch, isReplaced }) => (isReplaced ? batch.batchId : [])),
  );
  const overtaken = await overtakenPayments(companyId, unsettled);
  const open = new Map<string, RejectedPayment[]>();
  for (const rejected of unsettled) {
    const { payroll, batch } = rejected;
    const id = String(payroll.employee);
    const { paymentDate } = payroll.payment;
    const range = rangeOfPayroll(payroll);
    const payment: RejectedPayment = { paymentDate, range, netSalary: payroll.netSalary };
    if (needsSameDay(rejected)) payment.needsSameDay = true;
    // Works by object identity: the set holds the very objects of `unsettled`, so copying them in
    // between would lose the mark.
    if (overtaken.has(rejected)) payment.isOvertaken = true;
    if (partlyReplaced.has(batch.batchId)) payment.isPartlyReplaced = true;
    open.set(id, [...(open.get(id) ?? []), payment]);
  }
  return open;
}
