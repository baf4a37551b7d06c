/**
 * Money that was paid to the provider for a run that HMRC then rejected. The run that replaces it starts with that
 * amount paid, so that the employer doesn't pay twice. The new record names the first one in `adjustment.adjustedFrom`.
 */
import { periodRange } from "@quorvex/rules/calendar/payPeriods";
import { stateWhenPaid } from "@quorvex/rules/pensions/contributionPayments";
import { idText } from "@quorvex/rules/rti/fieldText";
import { groupBy } from "../../../platform/groupBy.ts";
import type { AnyId } from "../../../platform/database/recordId.ts";
import {
  type PensionContribution,
  PensionContributions,
} from "../../../records/workforce/pensionContributions.ts";
import { rejectedPayrollIds } from "../../payrollHistory/rejectedPayrolls.ts";

/** The `adjustmentReason` of a paid record whose rejected run was discarded. */
const RUN_REJECTED = "RUN_REJECTED";
const SOME_PAID = { "paymentDetails.paidAmount": { $gt: 0 } };

type OfPeriod = Pick<PensionContribution, "employee" | "payrollType" | "payrollDate">;
type CarriedPayment = Pick<PensionContribution, "paymentStatus" | "paymentDetails"> & {
  adjustment: Pick<PensionContribution["adjustment"], "adjustedFrom">;
};

function periodKey({ employee, payrollType, payrollDate }: OfPeriod): string {
  return [idText(employee), payrollType, periodRange(payrollDate, payrollType).start].join(" ");
}

/** A replacement can be rejected too; all records that hold the same payment have the same origin. */
function originOf({ _id, adjustment }: PensionContribution): PensionContribution["_id"] {
  return adjustment?.adjustedFrom ?? _id;
}

/** Paid records of rejected runs that no counted record has taken over yet, the largest payment first. */
async function unclaimedPayments(company: AnyId): Promise<PensionContribution[]> {
  const rejected = await rejectedPayrollIds(company);
  const paid = await PensionContributions.find({
    company,
    ...SOME_PAID,
    $or: [
      { status: "active", payroll: { $in: rejected } },
      { status: "cancelled", "adjustment.adjustmentReason": RUN_REJECTED },
    ],
  })
    .sort({ "paymentDetails.paidAmount": -1, _id: -1 })
    .lean();
  if (paid.length === 0) return [];
  const claimed = await PensionContributions.distinct("adjustment.adjustedFrom", {
    company,
    status: "active",
    payroll: { $nin: rejected },
    "adjustment.adjustedFrom": { $in: paid.map(originOf) },
  });
  const claimedIds = new Set(claimed.map((id) => idText(id)));
  return paid.filter((record) => !claimedIds.has(idText(originOf(record))));
}

/** Returns the payment fields that a new record with this total inherits, or null. */
export type PaymentToCarry = (record: OfPeriod, total: number) => CarriedPayment | null;

export async function paymentsToCarry(company: AnyId): Promise<PaymentToCarry> {
  const byPeriod = groupBy(await unclaimedPayments(company), periodKey);
  return (record, total) => {
    if (byPeriod.size === 0) return null;
    const earlier = byPeriod.get(periodKey(record))?.[0];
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

/** Call before payrolls are discarded: afterwards nothing else shows that their run was rejected. */
export async function keepRejectedPayments(payrollIds: readonly AnyId[]): Promise<void> {
  const paid = { payroll: { $in: payrollIds }, status: "active", ...SOME_PAID } as const;
  const first = await PensionContributions.findOne(paid).select("company").lean();
  if (!first) return;
  await PensionContributions.updateMany(
    { $and: [paid, { payroll: { $in: await rejectedPayrollIds(first.company) } }] },
    { "adjustment.adjustmentReason": RUN_REJECTED },
  );
}
