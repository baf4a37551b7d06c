/**
 * Money that was paid to the provider for a payroll that another one replaces: its run was rejected by HMRC, made again or
 * discarded. The new record starts with that amount paid, so that the employer doesn't pay twice. It names the first record of
 * the payment in `adjustment.adjustedFrom`.
 */
import type { PayrollPayment } from "@quorvex/contracts/payroll";
import { periodRange } from "@quorvex/rules/calendar/payPeriods";
import { stateWhenPaid } from "@quorvex/rules/pensions/contributionPayments";
import { idText } from "@quorvex/rules/rti/fieldText";
import type { AnyId } from "../../../platform/database/recordId.ts";
import {
  type PensionContribution,
  PensionContributions,
} from "../../../records/workforce/pensionContributions.ts";
import { replacedPayrollIds } from "./countedContributions.ts";

/** The `adjustmentReason` of a record with a payment whose payroll was removed. */
const RUN_REMOVED = "RUN_REMOVED";
/** The same in earlier releases, which forgot the payments of runs that HMRC hadn't rejected. */
const RUN_REJECTED = "RUN_REJECTED";
/** "Auto-Paid" marks a record as paid whatever happened, so its sum is no payment that could be carried. */
const RECORDED = {
  "paymentDetails.paidAmount": { $gt: 0 },
  "paymentDetails.paymentMethod": { $ne: "auto_paid" },
} as const;

type OfPeriod = Pick<PensionContribution, "employee" | "payrollType" | "payrollDate">;
type CarriedPayment = Pick<PensionContribution, "paymentStatus" | "paymentDetails"> & {
  adjustment: Pick<PensionContribution["adjustment"], "adjustedFrom">;
};
type Replacing = { payment: Pick<PayrollPayment, "replaces"> };

function periodKey({ employee, payrollType, payrollDate }: OfPeriod): string {
  return [idText(employee), payrollType, periodRange(payrollDate, payrollType).start].join(" ");
}

/** A replacement can be replaced too; all records that hold the same payment have the same origin. */
function originOf({ _id, adjustment }: PensionContribution): PensionContribution["_id"] {
  return adjustment?.adjustedFrom ?? _id;
}

/** Payments that no counted record has taken over yet, the largest first. */
async function unclaimedPayments(
  company: AnyId,
  replaced: readonly AnyId[],
): Promise<PensionContribution[]> {
  const paid = await PensionContributions.find({
    company,
    ...RECORDED,
    $or: [
      { payroll: { $in: replaced } },
      {
        status: "cancelled",
        "adjustment.adjustmentReason": { $in: [RUN_REMOVED, RUN_REJECTED] },
      },
    ],
  })
    .sort({ "paymentDetails.paidAmount": -1, _id: -1 })
    .lean();
  if (paid.length === 0) return [];
  const claimed = await PensionContributions.distinct("adjustment.adjustedFrom", {
    company,
    status: "active",
    payroll: { $nin: [...replaced, ...(await replacedPayrollIds(company))] },
    "adjustment.adjustedFrom": { $in: paid.map(originOf) },
  });
  const claimedIds = new Set(claimed.map((id) => idText(id)));
  return paid.filter((record) => !claimedIds.has(idText(originOf(record))));
}

/** Returns the payment fields that the new record of a payroll inherits, or null. */
export type PaymentToCarry = (
  record: OfPeriod & Pick<PensionContribution, "totalContribution">,
  payroll: Replacing,
) => CarriedPayment | null;

/** For new payrolls, which name those that they replace. A discarded payroll of the same period counts, too. */
export async function paymentsToCarry(
  company: AnyId,
  payrolls: readonly Replacing[],
): Promise<PaymentToCarry> {
  const replaced = payrolls
    .flatMap(({ payment }) => payment.replaces ?? [])
    .map((id) => idText(id));
  const unclaimed = await unclaimedPayments(company, replaced);
  return (record, { payment }) => {
    if (unclaimed.length === 0) return null;
    const ids = new Set(payment.replaces?.map((id) => idText(id)));
    const key = periodKey(record);
    const earlier =
      unclaimed.find(({ payroll }) => ids.has(idText(payroll))) ??
      unclaimed.find((one) => one.status === "cancelled" && periodKey(one) === key);
    const total = record.totalContribution;
    const state =
      earlier && stateWhenPaid(total, Math.min(total, earlier.paymentDetails.paidAmount));
    if (!earlier || !state) return null;
    return {
      paymentStatus: state.paymentStatus,
      paymentDetails: { ...earlier.paymentDetails, paidAmount: state.paidAmount },
      adjustment: { adjustedFrom: originOf(earlier) },
    };
  };
}

/** Call before the records of removed payrolls are cancelled. */
export async function keepPayments(payrollIds: readonly AnyId[]): Promise<void> {
  await PensionContributions.updateMany(
    { payroll: { $in: payrollIds }, status: "active", ...RECORDED },
    { "adjustment.adjustmentReason": RUN_REMOVED },
  );
}
