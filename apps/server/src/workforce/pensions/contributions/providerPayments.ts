/** What an employer has paid over to the pension provider. It changes no payroll and nothing that HMRC is told. */
import type { BatchPaymentResult } from "@quorvex/contracts/pensionContribution";
import {
  afterPayment,
  type PaidSoFar,
  unpaidAmount,
} from "@quorvex/rules/pensions/contributionPayments";
import { isCastError, isValidationError } from "../../../platform/requests/answers.ts";
import { logFor } from "../../../platform/log.ts";
import type { AnyId } from "../../../platform/database/recordId.ts";
import { TaskLimit } from "../../../platform/limits/accountTaskLimit.ts";
import {
  type PensionContributionRecord,
  PensionContributions,
} from "../../../records/workforce/pensionContributions.ts";
import {
  type AskedPeriod,
  countedIn,
  type PaydayBounds,
  stillToPay,
} from "./countedContributions.ts";

const log = logFor("pension payments");
/** An attempt fails only when a concurrent payment succeeds. */
const MOST_ATTEMPTS = 10;
const AT_ONCE = 10;

/** The amount is not a positive number, or is more than is outstanding. */
export class AmountRefused extends Error {}

/** The record is gone, or another payroll has replaced its own. */
export class ContributionGone extends Error {}

/** Unvalidated request values; the schema validates them on write. */
export interface PaymentDetails {
  /** By default a bank transfer. */
  paymentMethod?: unknown;
  paymentReference?: unknown;
  notes?: unknown;
  /** By default now. */
  paymentDate?: unknown;
}

interface Payment {
  /** Computes the amount from what is owed and paid at the time of the attempt. */
  amountOf: (soFar: PaidSoFar) => unknown;
  details: PaymentDetails;
  userId: string;
}

/** The fields that one more payment changes; a detail that isn't given stays as it was. */
function changesOf(soFar: PaidSoFar, { amountOf, details, userId }: Payment) {
  const amount = amountOf(soFar);
  const state = afterPayment(soFar, amount);
  if (!state.ok) {
    const { totalContribution, paidAmount } = soFar;
    const owed = `${totalContribution} owed, ${paidAmount} paid`;
    throw new AmountRefused(
      state.reason === "notPositive"
        ? `a payment must be a positive number, not ${JSON.stringify(amount)}`
        : `a payment of ${String(amount)} is above the ${state.outstanding} outstanding (${owed})`,
    );
  }
  const { paymentDate, paymentMethod = "bank_transfer", ...texts } = details;
  const given = Object.entries({ paymentMethod, ...texts }).filter(([, value]) => Boolean(value));
  return {
    ...Object.fromEntries(given.map(([name, value]) => [`paymentDetails.${name}`, value])),
    "paymentDetails.paidAmount": state.paidAmount,
    "paymentDetails.paidDate": paymentDate || new Date(),
    "paymentDetails.paidBy": userId,
    paymentStatus: state.paymentStatus,
    updatedBy: userId,
  };
}

/** One compare-and-set attempt. Null if a concurrent payment changed the record. */
async function payOnce(id: AnyId, payment: Payment): Promise<PensionContributionRecord | null> {
  const stored = await PensionContributions.findOne({ _id: id, status: "active" }).lean();
  if (!stored) throw new ContributionGone(`${String(id)} is no longer to be paid`);
  const { totalContribution } = stored;
  const paidAmount = stored.paymentDetails?.paidAmount ?? null;
  const changes = changesOf({ totalContribution, paidAmount: paidAmount ?? 0 }, payment);
  return PensionContributions.findOneAndUpdate(
    { _id: id, status: "active", totalContribution, "paymentDetails.paidAmount": paidAmount },
    { $set: changes },
    { returnDocument: "after", runValidators: true },
  ).exec();
}

/** Payments of one contribution never add up to more than is owed, however many are made at once. */
async function pay(id: AnyId, payment: Payment): Promise<PensionContributionRecord> {
  for (let count = 1; count <= MOST_ATTEMPTS; count += 1) {
    // Retries are sequential.
    const paid = await payOnce(id, payment);
    if (paid) return paid;
  }
  throw new Error("overtaken by other payments too often");
}

/** Throws for a replaced payroll's contribution: its replacement has its own, and both would be paid. */
async function ensureCounted(_id: AnyId): Promise<void> {
  const stored = await PensionContributions.findById(_id).select("company").lean();
  const counted = stored && { _id, ...(await countedIn(stored.company)) };
  if (!counted || !(await PensionContributions.exists(counted)))
    throw new ContributionGone(`${String(_id)} is no longer to be paid`);
}

/** One payment of an amount, which must not be above what is outstanding. */
export async function markPaymentAsPaid(
  contributionId: AnyId,
  { paidAmount, ...details }: PaymentDetails & { paidAmount?: unknown },
  userId: string,
): Promise<PensionContributionRecord> {
  await ensureCounted(contributionId);
  return pay(contributionId, { amountOf: () => paidAmount, details, userId });
}

export interface BatchPayment extends PaymentDetails, AskedPeriod, PaydayBounds {
  /** Only these; without a list, all that are still to be paid in the period. */
  contributionIds?: unknown;
}

async function idsToPay(companyId: AnyId, batch: BatchPayment): Promise<string[]> {
  const unpaid = await PensionContributions.find(await stillToPay(companyId, batch))
    .select("_id")
    .lean();
  const ids = unpaid.map(({ _id }) => String(_id));
  const { contributionIds } = batch;
  if (contributionIds === undefined) return ids;
  const chosen = new Set(Array.isArray(contributionIds) ? contributionIds.map(String) : []);
  return ids.filter((id) => chosen.has(id));
}

/** Pays what is outstanding of each contribution. One that fails doesn't stop the others. */
export async function batchPayment(
  companyId: AnyId,
  batch: BatchPayment,
  userId: string,
): Promise<BatchPaymentResult> {
  const { paymentMethod, paymentReference, notes, paymentDate } = batch;
  const details = { paymentMethod, paymentReference, notes, paymentDate };
  const ids = await idsToPay(companyId, batch);
  const limit = new TaskLimit({ atOnce: AT_ONCE, maxWaiting: ids.length });
  const payOne = async (id: string): Promise<boolean> => {
    try {
      await pay(id, { amountOf: unpaidAmount, details, userId });
      return true;
    } catch (error) {
      // The details are shared by the whole batch, so invalid ones fail it entirely.
      if (isCastError(error) || isValidationError(error)) throw error;
      log.error(`${id} not paid:`, error);
      return false;
    }
  };
  const results = await Promise.all(
    ids.map(async (contributionId) => ({
      contributionId,
      success: await limit.run(() => payOne(contributionId)),
    })),
  );
  const successful = results.filter(({ success }) => success).length;
  return { total: ids.length, successful, failed: ids.length - successful, results };
}
