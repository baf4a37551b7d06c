/** Average weekly earnings from earlier payments: one engine for sick pay and all leave payments. */
import type { AverageWeeklyEarnings, EarningsMethod } from "@quorvex/contracts/employee";
import type { Day } from "@quorvex/contracts/payPeriod";
import type { PaymentInHistory } from "./paymentHistory.ts";
import { type RelevantPeriod, relevantPeriod } from "./relevantPeriod.ts";

export interface EarningsInput {
  payments: readonly PaymentInHistory[];
  /** Of payments that don't carry their own. */
  freq: unknown;
  /** Only paydays before this day count. */
  criticalDate: Day;
  employmentStart?: unknown;
  /** Stands in where nothing was paid yet. */
  contractualWeeklyPence?: number | null;
}

/** As a leave or an absence keeps them, but for what belongs to it alone. */
export type EarningsFigure = Required<Omit<AverageWeeklyEarnings, "computedAt">> & {
  num: number;
  den: number;
  pounds: number;
};

function greatestDivisor(a: number, b: number): number {
  return b === 0 ? Math.abs(a) : greatestDivisor(b, a % b);
}

/** The average is never rounded: `pounds` only shows it. */
function averageOf(pence: number, divisor: number) {
  const common = greatestDivisor(pence, divisor);
  return {
    num: pence / common,
    den: divisor / common,
    pounds: Math.round(pence / divisor) / 100,
  };
}

/** A weekly figure that comes from no payments: the user's own, or the contract's. */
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

/** The division as the user reads it. */
function divisorOf({ time: { months, days }, method }: RelevantPeriod) {
  if (days === 0) return { divisorKind: "months", divisorN: months } as const;
  if (method === "new-starter-days") return { divisorKind: "days", divisorN: days } as const;
  const weeks = (months * 52) / 12 + days / 7;
  return { divisorKind: "weeks", divisorN: Math.round(weeks * 100) / 100 } as const;
}

/** Earnings divided by weeks, of which a month has 52/12 and a day 1/7: in 21sts of a week, 91 and 3. */
function perWeek(earningsPence: number, { months, days }: RelevantPeriod["time"]) {
  return averageOf(earningsPence * 21, months * 91 + days * 3);
}

/** The average over the relevant period before the critical date; null when nothing tells it. */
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
