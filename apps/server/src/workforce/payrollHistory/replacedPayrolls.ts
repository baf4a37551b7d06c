/**
 * A rejected run stays stored after other runs have paid its people again. These payments must not be counted
 * or sent a second time.
 */
import type { PayrollBatch } from "@quorvex/contracts/payRun";
import { IRREGULAR, normaliseFreq, overlaps } from "@quorvex/rules/calendar/payPeriods";
import type { QueryFilter } from "mongoose";
import { groupBy } from "../../platform/groupBy.ts";
import type { AnyId } from "../../platform/recordId.ts";
import { OCCUPYING, PayrollBatches, RESURRECTABLE } from "../../records/payRuns/payrollBatches.ts";
import { findPayrollsWithBatch, type PayrollWithBatch } from "./payrollOccupancy.ts";
import { rangeOfPayroll } from "./samePeriodGuard.ts";

export interface RejectedPayment extends PayrollWithBatch {
  /** Another run has paid the period since. */
  isReplaced: boolean;
}

const KIND = "payment.supplementary payment.coveredRange payment.ytdCorrection";

/** Several irregular or extra payments may be made in one period, so only the same payday replaces them. */
function needsSameDay({ payroll: { payment } }: PayrollWithBatch): boolean {
  const freq = normaliseFreq(payment.payFreq);
  return payment.supplementary === true || freq === null || IRREGULAR.includes(freq);
}

function replaces(later: PayrollWithBatch, one: PayrollWithBatch): boolean {
  const [a, b] = [later.payroll, one.payroll];
  if (later.batch.batchId === one.batch.batchId || later.batch.unfinished) return false;
  // Ids increase, so they order payrolls of the same millisecond.
  const isEarlier =
    a.createdAt < b.createdAt || (Number(a.createdAt) === Number(b.createdAt) && a._id < b._id);
  if (isEarlier || a.payment.ytdCorrection) return false;
  if ((a.payment.supplementary === true) !== (b.payment.supplementary === true)) return false;
  return needsSameDay(one)
    ? a.payment.paymentDate === b.payment.paymentDate
    : overlaps(rangeOfPayroll(a), rangeOfPayroll(b));
}

interface RejectedQuery {
  /** Conditions on the runs. */
  runs?: QueryFilter<PayrollBatch>;
  /** Extra payroll fields, separated by spaces. */
  select?: string;
}

/** The payments of a company's rejected runs. */
export async function rejectedPayments(
  companyId: AnyId,
  { runs = {}, select = "" }: RejectedQuery = {},
): Promise<RejectedPayment[]> {
  const keys = await PayrollBatches.distinct("batchId", {
    ...runs,
    company: companyId,
    submissionStatus: { $in: RESURRECTABLE },
  });
  if (keys.length === 0) return [];
  const rejected = await findPayrollsWithBatch({
    companyId,
    statuses: RESURRECTABLE,
    select: `${KIND} ${select}`,
    filter: { multiPayrollId: { $in: keys }, "payment.leaverOnly": { $ne: true } },
  });
  if (rejected.length === 0) return [];
  const madeAt = rejected.map(({ payroll }) => payroll.createdAt.getTime());
  const later = await findPayrollsWithBatch({
    companyId,
    employeeIds: rejected.map(({ payroll }) => payroll.employee),
    statuses: [...OCCUPYING, ...RESURRECTABLE],
    select: KIND,
    filter: {
      createdAt: { $gte: new Date(Math.min(...madeAt)) },
      "payment.leaverOnly": { $ne: true },
    },
  });
  const ofEmployee = groupBy(later, ({ payroll }) => String(payroll.employee));
  return rejected.map((one) => {
    const others = ofEmployee.get(String(one.payroll.employee)) ?? [];
    return { ...one, isReplaced: others.some((other) => replaces(other, one)) };
  });
}

/** True if other runs have paid everybody in this rejected run again. */
export async function isRunReplaced(companyId: AnyId, runId: AnyId): Promise<boolean> {
  const payments = await rejectedPayments(companyId, { runs: { _id: runId } });
  return payments.length > 0 && payments.every(({ isReplaced }) => isReplaced);
}
