/** A payment whose NICs are worked out together with the person's pay at linked companies. */
import type { NiBands, NiLetterBlock } from "@quorvex/contracts/niFigures";
import type { NiRefundDue } from "@quorvex/contracts/niAggregation";
import {
  aggregateNic,
  type AggregationRefused,
  type CountedPeers,
  countedPeers,
} from "../../ni/aggregateNic.ts";
import type { LoanBasis } from "../../ni/aggregatedLoan.ts";
import { linkedActive } from "../../ni/aggregationState.ts";
import type { Contributions } from "../../ni/class1Nic.ts";
import { capToOwnYtd } from "../../ni/refundCap.ts";
import { openingForTaxYear } from "../../employment/openingYtd.ts";
import { sumInPeriod } from "../samePeriod.ts";
import type { CoveredPeriods } from "./coveredPeriods.ts";
import { earlierWithNic, type ExtraPayment } from "./extraPayment.ts";
import type { PaymentSetup } from "./paymentSetup.ts";

export interface AggregatedPayment extends Contributions, NiBands {
  error?: undefined;
  linkedPayrollIds: string[];
  /** The part of a refund that exceeds this employment's NICs to date. */
  refundDue: NiRefundDue | null;
  loan: LoanBasis | null;
}

export interface LinkedNic extends CountedPeers {
  /** Null where the ordinary calculation applies. */
  aggregated: AggregatedPayment | AggregationRefused | null;
}

export const NOT_LINKED: LinkedNic & { aggregated: null } = {
  aggregated: null,
  peers: null,
  isOtherRecordLeftOut: false,
};

export function aggregatedPayment(
  setup: PaymentSetup,
  { count }: CoveredPeriods,
  extra: ExtraPayment | null,
  gross: number,
  blocks: readonly NiLetterBlock[],
): LinkedNic {
  const { facts, config, payDay, freq, pal, letter } = setup;
  if (!facts.niLinked || pal !== null) return NOT_LINKED;
  const input = {
    employee: facts,
    payDay,
    freq,
    gross,
    category: letter,
    periods: count,
    nic: config.nic,
    own: facts.recentPayrolls,
    ownEarlier: extra && sumInPeriod(earlierWithNic(extra)),
    ownEarlierLetter: letter,
    peers: facts.niLinked,
    openingYtd: openingForTaxYear(facts, payDay) !== null,
  };
  const counted = countedPeers(input);
  const result = aggregateNic(input);
  if (result === null || result.error) return { aggregated: result, ...counted };
  const { employee, employer, remainder } = capToOwnYtd(result, blocks, letter);
  const aggregated = {
    employee,
    employer,
    ...result.slices,
    linkedPayrollIds: result.basis.payrollIds,
    refundDue: remainder,
    loan: result.loan,
  };
  return { aggregated, ...counted };
}

/** The FPS aggregated earnings indicator. The employee's own flag is for several jobs at this employer. */
export function hasAggregatedEarnings(
  { facts, payDay, freq }: PaymentSetup,
  { aggregated, peers }: Pick<LinkedNic, "aggregated" | "peers">,
): boolean {
  if (facts.aggregatedEarnings === true || aggregated !== null) return true;
  return linkedActive({ employee: facts, payDay, freq, peers });
}
