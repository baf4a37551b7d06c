/** Who can be paid on a payday. The pay-run wizard asks this first, so that the server has nothing to refuse. */
import type { NiRefundDue } from "@quorvex/contracts/niAggregation";
import type { Day, PayFrequency } from "@quorvex/contracts/payPeriod";
import type { PayrollCreateRow } from "@quorvex/contracts/payrollCreateRow";
import type { RecentPayroll } from "@quorvex/contracts/recentPayroll";
import { leavingDayOf } from "../../calendar/leavingDay.ts";
import { taxYearOf } from "../../calendar/taxCalendar.ts";
import {
  IRREGULAR,
  normaliseFreq,
  PERIODS_PER_YEAR,
  periodRange,
} from "../../calendar/payPeriods.ts";
import { isDeceased } from "../../employment/leavingDate.ts";
import { missingForPay } from "../../employment/missingForPay.ts";
import { openingBlocksPayday, openingForTaxYear } from "../../employment/openingYtd.ts";
import { firstPeriodBlock } from "../../employment/payFrequencyChange.ts";
import type { AggregationRefusalCode } from "../../ni/aggregationRefusals.ts";
import { type AggregationState, aggregationState } from "../../ni/aggregationState.ts";
import { effectiveLetter, letterAllowed, niLiableOn } from "../../ni/niLetters.ts";
import { isPensionPayee } from "../../pensions/pensionPayments.ts";
import {
  earlierWithNic,
  type ExtraPayment,
  extraPaymentFor,
  type ExtraPaymentProblem,
  letterPaidUnder,
} from "../payment/extraPayment.ts";
import { earlierInSamePeriod, sumInPeriod } from "../samePeriod.ts";
import { laterPaymentDate } from "./rowGuards.ts";
import { takenBy } from "./takenPeriod.ts";

export interface RunFlags {
  /** True if the employee can't have an ordinary payment on the payday. The other fields say why. */
  hasOpenPayrollThisPeriod: boolean;
  payFrequencyMissing?: true;
  taxCodeMissing?: true;
  /** The NI letter of the payday, if this person may not have it. */
  niLetterNotAllowed?: string;
  laterPaymentDate?: Day | null;
  /** The start of the first period at a new pay frequency. */
  firstPeriodFrom?: Day | null;
  /** The last payday of the previous payroll software. */
  openingUntil?: Day | null;
  aggBlock?: AggregationRefusalCode | null;
  /** What the text of `aggBlock` also depends on. */
  aggReason?: string;
  /** The run that has paid the period. */
  openPayrollBatch?: Pick<RecentPayroll, "batchId" | "submissionStatus"> & { _id: string };

  /** These two are information only. */
  niAggregated?: boolean;
  niRefundDue?: NiRefundDue | null;
}

/** True once an FPS has reported the leaving date: only a payment after leaving is possible. */
export function palOnly({ palInfo }: Pick<PayrollCreateRow, "palInfo">): boolean {
  return palInfo?.leavingDateReported === true;
}

function letterOn({ nicCategory, dateOfBirth }: PayrollCreateRow, payDay: Day): string {
  return effectiveLetter({ letter: nicCategory, dateOfBirth, payDate: payDay });
}

/**
 * Null if the payment's NICs aren't aggregated with pay at associated companies. `extra`: an extra payment, beside earlier ones
 * of its period.
 */
export function aggState(
  facts: PayrollCreateRow,
  payDay: Day,
  freq: PayFrequency,
  extra: ExtraPayment | null = null,
): AggregationState | null {
  const { niLinked: peers, niLiable, dateOfBirth } = facts;
  if (!peers || palOnly(facts) || isPensionPayee(facts)) return null;
  const leftOn = leavingDayOf(facts);
  const isAfterDeath = leftOn !== null && payDay > leftOn && isDeceased(facts);
  if (isAfterDeath || !niLiableOn({ niLiable, dateOfBirth, payDate: payDay })) return null;
  const openingYtd = openingForTaxYear(facts, payDay) !== null;
  const letter = letterOn(facts, payDay);
  return aggregationState({
    employee: facts,
    payDay,
    freq,
    peers,
    openingYtd,
    category: letter,
    own: facts.recentPayrolls,
    ownEarlier: extra && sumInPeriod(earlierWithNic(extra)),
    ownEarlierLetter: letter,
  });
}

/** What linked payments of the tax year couldn't refund. Each of them restates its period's refund, so the last one holds. */
function openRefunds({ niLinked }: PayrollCreateRow, payDay: Day): NiRefundDue[] {
  const { start, end } = taxYearOf(payDay);
  const byPeriod = new Map<Day, NiRefundDue>();
  for (const { refundDue, submissionStatus, paymentDate } of niLinked?.rows ?? []) {
    const isOfYear = paymentDate >= start && paymentDate <= end;
    if (refundDue && submissionStatus === "accepted" && isOfYear) {
      byPeriod.set(refundDue.to, refundDue);
    }
  }
  return [...byPeriod.values()].filter(({ employee, employer }) => employee > 0 || employer > 0);
}

function canRefundOn(facts: PayrollCreateRow, day: Day, freq: PayFrequency): boolean {
  const letter = letterOn(facts, day);
  const earlier = earlierInSamePeriod(facts.recentPayrolls, day, freq);
  return (
    extraPaymentInfo(facts, day).ok &&
    // A payment that is worked out alone refunds nothing.
    aggState(facts, day, freq)?.error === null &&
    earlier.every((paid) => letterPaidUnder(paid) === letter)
  );
}

/**
 * The first refund that an extra payment can still make, and the days for it: after the next salary it isn't possible any more.
 */
function niRefundDue(facts: PayrollCreateRow, payDay: Day, freq: PayFrequency): NiRefundDue | null {
  if (palOnly(facts)) return null;
  const lastPaid = facts.recentPayrolls.at(-1)?.paymentDate ?? "";
  const payable = openRefunds(facts, payDay)
    .map((refund) => {
      const from = lastPaid > refund.from ? lastPaid : refund.from;
      // The shared week can go beyond the pay period here, where an extra payment isn't possible yet.
      const { end } = periodRange(from, freq);
      return { ...refund, from, to: end < refund.to ? end : refund.to };
    })
    .filter(({ from, to }) => from <= to && canRefundOn(facts, from, freq));
  return payable.toSorted((a, b) => (a.to < b.to ? -1 : 1))[0] ?? null;
}

function recordGap(facts: PayrollCreateRow, payDay: Day): Partial<RunFlags> | null {
  if (palOnly(facts)) return null;
  if (missingForPay(facts, {}) === "TAX_CODE_REQUIRED") return { taxCodeMissing: true };
  const letter = letterOn(facts, payDay);
  const { gender, dateOfBirth } = facts;
  return letterAllowed({ letter, gender, dateOfBirth }) ? null : { niLetterNotAllowed: letter };
}

function flagsOf(facts: PayrollCreateRow, payDay: Day): RunFlags {
  const freq = normaliseFreq(facts.payrollType);
  if (freq === null) return { hasOpenPayrollThisPeriod: true, payFrequencyMissing: true };
  const gap = recordGap(facts, payDay);
  if (gap) return { hasOpenPayrollThisPeriod: true, ...gap };

  const aggregation = aggState(facts, payDay, freq);
  const taken = takenBy(facts, payDay);
  const blocks = {
    laterPaymentDate: laterPaymentDate(facts, payDay),
    // Somebody may have changed the frequency back to the one of the period's payment.
    firstPeriodFrom: taken?.period?.freq === freq ? null : firstPeriodBlock(facts, payDay),
    openingUntil: openingBlocksPayday(facts, payDay),
    aggBlock: aggregation?.error ?? null,
    ...(taken && {
      openPayrollBatch: {
        _id: taken.batchObjectId,
        batchId: taken.batchId,
        submissionStatus: taken.submissionStatus,
      },
    }),
  };
  return {
    hasOpenPayrollThisPeriod: Object.values(blocks).some(Boolean),
    ...blocks,
    ...(aggregation?.reason && { aggReason: aggregation.reason }),
    niAggregated: aggregation?.error === null,
    niRefundDue: IRREGULAR.includes(freq) ? null : niRefundDue(facts, payDay, freq),
  };
}

/** Never throws: if the checks fail with an exception, the calculation refuses the record later. */
export function openRunFlags(facts: PayrollCreateRow, payDay: Day): RunFlags {
  try {
    return flagsOf(facts, payDay);
  } catch {
    return { hasOpenPayrollThisPeriod: false };
  }
}

const REASON_OF_PROBLEM = {
  EXTRA_PAYMENT_NOT_NEEDED: "notNeeded",
  EXTRA_PAYMENT_FREQUENCY_CHANGED: "freqChanged",
  EXTRA_PAYMENT_SEVERAL_PERIODS: "multiPeriod",
  EXTRA_PAYMENT_NO_BASIS: "noBasis",
  EXTRA_PAYMENT_STATUTORY: "statutory",
  EXTRA_PAYMENT_DIRECTOR: "director",
  EXTRA_PAYMENT_BASIS_CHANGED: "basisChanged",
  EXTRA_PAYMENT_LETTERS: "letters",
} as const satisfies Record<ExtraPaymentProblem, string>;

export type NoExtraPayment =
  | "none"
  | "laterPayroll"
  | "beforeEarlier"
  | "openRun"
  /** Before the new frequency starts, a payment is possible at the earlier one. */
  | "changeBack"
  /** The same after a one-off payment. Nobody can have a second one in a tax year, but irregular pay instead. */
  | "wasOneOff"
  /** The NICs are aggregated, and the period's earlier payment has another letter. */
  | "linkedLetter"
  | (typeof REASON_OF_PROBLEM)[ExtraPaymentProblem];

export type ExtraPaymentInfo = { ok: true; reason: "ok" } | { ok: false; reason: NoExtraPayment };

const paymentsPerYear = (freq: PayFrequency) => PERIODS_PER_YEAR[freq] ?? Infinity;

/**
 * Whoever changes the frequency back can have an extra payment in the last period that was paid. After it, an ordinary payment
 * doesn't put the new frequency off if the old one paid more often.
 */
function beforeNewFrequency(
  facts: PayrollCreateRow,
  payDay: Day,
  freq: PayFrequency,
): NoExtraPayment {
  const { freq: before = freq, end = "" } = facts.recentPayrolls.at(-1)?.period ?? {};
  if (before === freq) return "freqChanged";
  if (before === "IO") return "wasOneOff";
  if (payDay <= end && before !== "IR")
    return whyNoExtraPayment({ ...facts, payrollType: before }, payDay) ?? "changeBack";
  return paymentsPerYear(before) > paymentsPerYear(freq) ? "changeBack" : "freqChanged";
}

function whyNoExtraPayment(facts: PayrollCreateRow, payDay: Day): NoExtraPayment | null {
  const freq = normaliseFreq(facts.payrollType);
  if (freq === null) return "none";
  if (laterPaymentDate(facts, payDay) !== null) return "laterPayroll";
  const earlier = earlierInSamePeriod(facts.recentPayrolls, payDay, freq);
  // Irregular pay has no periods that could overlap with the last one.
  if (IRREGULAR.includes(freq) && firstPeriodBlock(facts, payDay))
    return beforeNewFrequency(facts, payDay, freq);
  if (earlier.length === 0) {
    const isPaidLater = (takenBy(facts, payDay)?.paymentDate ?? "") > payDay;
    return isPaidLater ? "beforeEarlier" : "notNeeded";
  }
  if (earlier.some(({ submissionStatus }) => submissionStatus !== "accepted")) return "openRun";
  const found = extraPaymentFor(facts, payDay, freq, letterOn(facts, payDay));
  if (typeof found !== "string") {
    const isRefused = aggState(facts, payDay, freq, found)?.error === "AGG_SUPPLEMENTARY_PERIOD";
    return isRefused ? "linkedLetter" : null;
  }
  return found === "EXTRA_PAYMENT_FREQUENCY_CHANGED"
    ? beforeNewFrequency(facts, payDay, freq)
    : REASON_OF_PROBLEM[found];
}

/** Whether an extra payment can be added to a pay period that was already paid. Never throws. */
export function extraPaymentInfo(facts: PayrollCreateRow, payDay: Day): ExtraPaymentInfo {
  try {
    const reason = whyNoExtraPayment(facts, payDay);
    return reason === null ? { ok: true, reason: "ok" } : { ok: false, reason };
  } catch {
    return { ok: false, reason: "none" };
  }
}
