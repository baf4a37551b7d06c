/** The two payment requests that both pension slices make. */
import type {
  ContributionPeriod,
  pensionContributionsApi,
} from "@quorvex/contracts/api/pensionContributions";
import type { InputOf } from "../../api/service.ts";
import { pensionContributionsAPI } from "../../api/services/benefits.ts";

export type PensionApi = typeof pensionContributionsApi;

interface OnePayment {
  contributionId: string;
  paymentData: InputOf<PensionApi["markPaid"]>;
}

/** The period may stand beside `paymentData` or inside it. */
interface BatchPayment extends ContributionPeriod {
  companyId: string;
  paymentData: InputOf<PensionApi["batchPayment"]>;
}

export function payOne({ contributionId, paymentData }: OnePayment) {
  return pensionContributionsAPI.markAsPaid(contributionId, paymentData);
}

export function payBatch({ companyId, paymentData, ...period }: BatchPayment) {
  return pensionContributionsAPI.batchPayment(companyId, { ...period, ...paymentData });
}
