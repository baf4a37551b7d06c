/**
 * A rejected run stays stored after other runs have paid its people again. These payments must not be counted
 * or sent a second time.
 */
import type { PayrollBatch } from "@quorvex/contracts/payRun";
import { IRREGULAR, normaliseFreq, overlaps } from "@quorvex/rules/calendar/payPeriods";
import { PAID_ON_TOP } from "@quorvex/rules/pay/salaryInputs";
import { idText } from "@quorvex/rules/rti/fieldText";
import type { QueryFilter, Types } from "mongoose";
import { groupBy } from "../../platform/groupBy.ts";
import type { AnyId } from "../../platform/database/recordId.ts";
import { OCCUPYING, PayrollBatches, RESURRECTABLE } from "../../records/payRuns/payrollBatches.ts";
import {
  type Companies,
  findPayrollsWithBatch,
  type PayrollWithBatch,
  type StoredPayroll,
} from "./payrollOccupancy.ts";
import { rangeOfPayroll } from "./samePeriodGuard.ts";
import { isRejected } from "./yearToDateChain.ts";

const KIND = [
  "payment.supplementary",
  "payment.coveredRange",
  "payment.ytdCorrection",
  "payment.replaces",
  "payment.statutoryPaid",
  "salary",
  "workingHours",
  "additions",
] as const;

type KindPayroll = StoredPayroll<(typeof KIND)[number]>;
type Payment = PayrollWithBatch<KindPayroll>;

/** For the totals of those who take these payments out of them. */
const FIGURES = [
  "grossSalary",
  "netSalary",
  "deductions",
  "employerNIC",
  "employerPension",
  "totalEmployerCost",
  "payment.inPeriod.eePension",
  "payment.bik.class1A",
] as const;

export interface RejectedPayment extends PayrollWithBatch<
  KindPayroll & StoredPayroll<(typeof FIGURES)[number]>
> {
  /** Another run has paid the period since. */
  isReplaced: boolean;
}

/** A bonus or the like that was paid by itself. The basic pay of its period comes with another payment. */
function isOnTopOnly({ payment, salary, workingHours, additions }: KindPayroll): boolean {
  return (
    !salary &&
    !workingHours &&
    !payment.statutoryPaid &&
    PAID_ON_TOP.some((field) => (additions?.[field] ?? 0) > 0)
  );
}

/** Several of these may be made in one period, so only a payment on the same payday replaces one of them. */
export function needsSameDay({ payroll }: Payment): boolean {
  const { supplementary, payFreq } = payroll.payment;
  const freq = normaliseFreq(payFreq);
  return (
    supplementary === true || freq === null || IRREGULAR.includes(freq) || isOnTopOnly(payroll)
  );
}

type PaidAgain = Pick<KindPayroll, "payment">;

export interface NewPayment extends PaidAgain {
  employee: AnyId;
}

/** True if the new payment is for the days of the rejected one. */
function isForSameDays({ payment }: PaidAgain, rejected: Payment): boolean {
  const { payroll } = rejected;
  if (payment.ytdCorrection) return false;
  if ((payment.supplementary === true) !== (payroll.payment.supplementary === true)) return false;
  return needsSameDay(rejected)
    ? payment.paymentDate === payroll.payment.paymentDate
    : overlaps(rangeOfPayroll({ payment }), rangeOfPayroll(payroll));
}

/** For payrolls of earlier releases, which don't name those that they replace. */
function olderReplaces(later: Payment, one: Payment): boolean {
  const [a, b] = [later.payroll, one.payroll];
  // Ids increase, so they order payrolls of the same millisecond.
  const isEarlier =
    a.createdAt < b.createdAt || (Number(a.createdAt) === Number(b.createdAt) && a._id < b._id);
  return !isEarlier && isForSameDays(a, one);
}

/** Whether `replaces` has the rejected payment. Null without that list: in payrolls of earlier releases, and until it is stored. */
function isNamedBy({ payment: { replaces: named } }: PaidAgain, one: Payment): boolean | null {
  return named ? named.some((id) => idText(id) === idText(one.payroll._id)) : null;
}

function replaces(later: Payment, one: Payment): boolean {
  if (later.batch.batchId === one.batch.batchId || later.batch.unfinished) return false;
  return isNamedBy(later.payroll, one) ?? olderReplaces(later, one);
}

const rejectedRuns = (companyId: Companies) => ({
  company: companyId,
  submissionStatus: { $in: RESURRECTABLE },
});

/** The rejected payrolls that each of these new payments pays again, in the same order. */
export async function rejectedOfSameDays(
  companyId: AnyId,
  payments: readonly NewPayment[],
): Promise<Types.ObjectId[][]> {
  const keys = await PayrollBatches.distinct("batchId", rejectedRuns(companyId));
  const rejected =
    keys.length === 0
      ? []
      : await findPayrollsWithBatch({
          companyId,
          employeeIds: payments.map(({ employee }) => employee),
          statuses: RESURRECTABLE,
          select: KIND,
          filter: { multiPayrollId: { $in: keys }, "payment.leaverOnly": { $ne: true } },
        });
  const ofEmployee = groupBy(rejected, ({ payroll }) => String(payroll.employee));
  return payments.map((payment) =>
    (ofEmployee.get(String(payment.employee)) ?? [])
      .filter((one) => isForSameDays(payment, one))
      .map(({ payroll }) => payroll._id),
  );
}

/** The payments of a company's rejected runs, or of those that match `runs`. */
export async function rejectedPayments(
  companyId: Companies,
  runs: QueryFilter<PayrollBatch> = {},
): Promise<RejectedPayment[]> {
  const keys = await PayrollBatches.distinct("batchId", {
    ...runs,
    ...rejectedRuns(companyId),
  });
  if (keys.length === 0) return [];
  const rejected = await findPayrollsWithBatch({
    companyId,
    statuses: RESURRECTABLE,
    select: [...KIND, ...FIGURES],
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

/** Leaves out the rejected payrolls that other runs have paid again. They stop nothing. */
export async function withoutReplaced<P extends PayrollWithBatch>(
  companyId: AnyId,
  pairs: readonly P[],
): Promise<P[]> {
  const rejected = pairs.filter(isRejected).map(({ batch }) => batch._id);
  if (rejected.length === 0) return [...pairs];
  const payments = await rejectedPayments(companyId, { _id: { $in: rejected } });
  const replaced = new Set(
    payments.filter(({ isReplaced }) => isReplaced).map(({ payroll }) => String(payroll._id)),
  );
  return pairs.filter(({ payroll }) => !replaced.has(String(payroll._id)));
}

/** The ids of those of these rejected runs whose people are all paid again, by other runs or by the one that is being made. */
export async function replacedRuns(
  companyId: Companies,
  runIds: readonly AnyId[],
  beingMade: readonly NewPayment[] = [],
): Promise<Set<string>> {
  if (runIds.length === 0) return new Set();
  const payments = await rejectedPayments(companyId, { _id: { $in: runIds } });
  const ofEmployee = groupBy(beingMade, ({ employee }) => idText(employee));
  const isPaidAgain = ({ isReplaced, ...one }: RejectedPayment) =>
    isReplaced ||
    (ofEmployee.get(idText(one.payroll.employee)) ?? []).some(
      (payment) => isNamedBy(payment, one) ?? isForSameDays(payment, one),
    );
  const ofRun = groupBy(payments, ({ batch }) => idText(batch._id));
  const replaced = [...ofRun].filter(([, some]) => some.every(isPaidAgain));
  return new Set(replaced.map(([id]) => id));
}

/** True if other runs have paid everybody in this rejected run again. */
export async function isRunReplaced(companyId: AnyId, runId: AnyId): Promise<boolean> {
  return (await replacedRuns(companyId, [runId])).size > 0;
}
