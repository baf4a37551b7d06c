/** Average weekly earnings from earlier payments: one engine for sick pay and all leave payments. */
import type { AverageWeeklyEarnings, EarningsMethod } from "@quorvex/contracts/employee";
import type { Day } from "@quorvex/contracts/payPeriod";
import type { PaymentInHistory } from "./paymentHistory.ts";
import { type RelevantPeriod, relevantPeriod } from "./relevantPeriod.ts";

export interface EarningsInput {
  payments: readonly PaymentInHistory[];
  /** The default frequency, for payments that don't have their own. */
  freq: unknown;
  /** Only paydays before this day count. */
  criticalDate: Day;
  employmentStart?: unknown;
  /** The fallback if there are no earlier payments. */
  contractualWeeklyPence?: number | null;
}

/** The stored earnings fields that are common to leaves and sickness absences. */
export type EarningsFigure = Required<Omit<AverageWeeklyEarnings, "computedAt">> & {
  num: number;
  den: number;
  pounds: number;
};

function greatestDivisor(a: number, b: number): number {
  return b === 0 ? Math.abs(a) : greatestDivisor(b, a % b);
}

/** The average as an exact fraction of pence. `pounds` is rounded and for display only. */
function averageOf(pence: number, divisor: number) {
  const common = greatestDivisor(pence, divisor);
  return {
    num: pence / common,
    den: divisor / common,
    pounds: Math.round(pence / divisor) / 100,
  };
}

/** Weekly earnings that aren't calculated from payments: entered by the user, or taken from the contract. */
export function statedEarnings(weeklyPence: number, method: EarningsMethod): EarningsFigure {
  return {
    ...averageOf(weeklyPence, 1),
    method,
    relevantStart: null,
    relevantEnd: null,
    earningsPence: null,
    divisor: "",
    divisorKind: null,
    divisorN: null,
  };
}

/** The divisor in a form for display: a number of months, weeks or days. */
function divisorOf({ time: { months, days }, method }: RelevantPeriod) {
  if (days === 0) return { divisorKind: "months", divisorN: months } as const;
  if (method === "new-starter-days") return { divisorKind: "days", divisorN: days } as const;
  const weeks = (months * 52) / 12 + days / 7;
  return { divisorKind: "weeks", divisorN: Math.round(weeks * 100) / 100 } as const;
}

/** Earnings per week. A month is 52/12 weeks and a day is 1/7, which is 91/21 and 3/21: integers in 21sts. */
function perWeek(earningsPence: number, { months, days }: RelevantPeriod["time"]) {
  return averageOf(earningsPence * 21, months * 91 + days * 3);
}

/**
 * The average over the relevant period before the critical date. Null without payments or contractual pay.
 */
export function aweFromPayments(input: EarningsInput): EarningsFigure | null {
  const { criticalDate, contractualWeeklyPence } = input;
  const earlier = input.payments.filter(({ payday }) => payday < criticalDate);
  const period = relevantPeriod(earlier, input.freq, input.employmentStart);
  if (period === null) {
    return contractualWeeklyPence ? statedEarnings(contractualWeeklyPence, "contractual") : null;
  }
  const earningsPence = earlier
    .filter(({ payday }) => payday >= period.start && payday <= period.end)
    .reduce((sum, { niablePence }) => sum + niablePence, 0);
  const { divisorKind, divisorN } = divisorOf(period);
  return {
    ...perWeek(earningsPence, period.time),
    method: period.method,
    relevantStart: period.start,
    relevantEnd: period.end,
    earningsPence,
    divisor: `${divisorN} ${divisorKind}`,
    divisorKind,
    divisorN,
  };
}
