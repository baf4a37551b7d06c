/** What an employer has paid over to the pension provider. It changes no payroll and nothing that HMRC is told. */
import type { BatchPaymentResult } from "@quorvex/contracts/pensionContribution";
import { afterPayment, unpaidAmount } from "@quorvex/rules/pensions/contributionPayments";
import type { UpdateQuery } from "mongoose";
import { isCastError, isValidationError } from "../../platform/answers.ts";
import { logFor } from "../../platform/log.ts";
import type { AnyId } from "../../platform/recordId.ts";
import { TaskLimit } from "../../platform/taskLimit.ts";
import {
  type PensionContribution,
  type PensionContributionRecord,
  PensionContributions,
} from "../../records/pensionContributions.ts";
import { type AskedPeriod, type PaydayBounds, stillToPay } from "./countedContributions.ts";

const log = logFor("pension payments");
/** Each attempt that fails is a payment of somebody else. */
const MOST_ATTEMPTS = 10;
const AT_ONCE = 10;

/** As it was sent: the record refuses what it can't hold. */
export interface PaymentDetails {
  paymentMethod?: unknown;
  paymentReference?: unknown;
  notes?: unknown;
  paymentDate?: unknown;
}

type Owed = Pick<PensionContribution, "totalContribution" | "paymentDetails">;

function paidSoFar({ totalContribution, paymentDetails }: Owed) {
  return { totalContribution, paidAmount: paymentDetails?.paidAmount ?? 0 };
}

/** The fields of one more payment; a detail that wasn't given stays as it is. */
function paymentOf(stored: Owed, amount: unknown, details: PaymentDetails, userId: string) {
  const state = afterPayment(paidSoFar(stored), amount);
  if (!state.ok) {
    const { totalContribution, paidAmount } = paidSoFar(stored);
    throw new Error(
      state.reason === "notPositive"
        ? `a payment must be a positive number: ${String(amount)}`
        : `${String(amount)} is more than is owed: of ${totalContribution}, ${paidAmount} is paid and ${state.outstanding} is outstanding`,
    );
  }
  const { paymentDate, paymentMethod, paymentReference, notes } = details;
  return {
    paymentStatus: state.paymentStatus,
    "paymentDetails.paidAmount": state.paidAmount,
    "paymentDetails.paidDate": paymentDate || new Date(),
    "paymentDetails.paidBy": userId,
    ...(paymentMethod ? { "paymentDetails.paymentMethod": paymentMethod } : {}),
    ...(paymentReference ? { "paymentDetails.paymentReference": paymentReference } : {}),
    ...(notes ? { "paymentDetails.notes": notes } : {}),
    updatedBy: userId,
  } as UpdateQuery<PensionContribution>;
}
