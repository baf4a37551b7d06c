/** Whether a payment will be aggregated (known before it is calculated), and the FPS indicator for that. */
import type { LinkedEmployment } from "@quorvex/contracts/niAggregation";
import type { DayRange } from "@quorvex/contracts/payPeriod";
import type { NicConfig } from "@quorvex/contracts/taxYearConfig";
import { toYmd } from "../calendar/days.ts";
import { IRREGULAR, periodRange } from "../calendar/payPeriods.ts";
import { aggregateNic, type AggregationRefused } from "./aggregateNic.ts";
import type { AggregationFacts, AggregationInput } from "./aggregationInput.ts";
import { isPaidIn, linkedPayments } from "./linkedPayments.ts";

/** Placeholder rates: `aggregationState` runs the calculation but ignores its amounts. */
const NO_NIC: NicConfig = {
  employee: { primaryThreshold: 0, upperEarningsLimit: 0 },
  employer: { secondaryThreshold: 0 },
  freeportInvestmentZone: { upperSecondaryThreshold: 0 },
  lowerEarningsLimit: 0,
  nicCategories: {
    A: {
      employee: { belowPT: 0, PTtoUEL: 0, aboveUEL: 0 },
      employer: 0,
      description: "",
      guidance: "",
    },
  },
};

export interface AggregationState extends Omit<AggregationRefused, "error"> {
  error: AggregationRefused["error"] | null;
}

type EarlierPayments = Pick<
  AggregationInput,
  "category" | "own" | "ownEarlier" | "ownEarlierLetter"
>;

/** Whether a payment will be aggregated, with any refusal code. Null if not, or if the check throws. */
export function aggregationState(
  facts: AggregationFacts & Partial<EarlierPayments>,
): AggregationState | null {
  try {
    const { nicCategory: category } = facts.employee;
    const result = aggregateNic({ category, own: [], ...facts, gross: 0, nic: NO_NIC });
    return result?.error ? result : result && { aggregated: true, error: null };
  } catch {
    return null;
  }
}

function isEmployedIn({ start, end }: DayRange): (employment: LinkedEmployment) => boolean {
  return ({ dateStarted, leavingDate, pensionPayee, notPracticable }) => {
    if (pensionPayee || notPracticable) return false;
    const started = toYmd(dateStarted);
    const left = toYmd(leavingDate);
    return (started === null || started <= end) && (left === null || left >= start);
  };
}

/** The FPS aggregated earnings indicator (RTI item 49, NIM11550). The company that pays first sets it too. */
export function linkedActive({ employee, payDay, freq, peers }: AggregationFacts): boolean {
  if (employee.niAggregationOff || !peers) return false;
  const period = periodRange(payDay, IRREGULAR.includes(freq) ? "W1" : freq);
  return peers.records.some(isEmployedIn(period)) || linkedPayments(peers).some(isPaidIn(period));
}
