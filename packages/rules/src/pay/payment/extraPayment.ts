/**
 * An extra payment in a pay period that was already paid: the period's earlier payments, and the refusals.
 */
import type { Day, PayFrequency } from "@quorvex/contracts/payPeriod";
import type { CalculationError } from "@quorvex/contracts/paymentResult";
import type { PayrollCreateRow } from "@quorvex/contracts/payrollCreateRow";
import type { RecentPayroll } from "@quorvex/contracts/recentPayroll";
import type { Refusal } from "@quorvex/contracts/refusal";
import { directorForPayment, isFinalDirectorPayment } from "../../ni/directorPeriod.ts";
import { canBeOrdered } from "../../ni/letterOrder.ts";
import { niLetterOf } from "../../ni/niLetters.ts";
import {
  earlierInSamePeriod,
  type ExtraTaxBasis,
  extraTaxBasis,
  type InPeriodTotals,
  sumInPeriod,
} from "../samePeriod.ts";
import { hasStatutoryPay } from "./coveredPeriods.ts";
import type { PaymentSetup } from "./paymentSetup.ts";
import { NO_ERRORS, refused } from "./refused.ts";
import { taxBasisOf } from "./taxBasisOf.ts";

export interface ExtraPayment {
  earlier: readonly RecentPayroll[];
  /** The totals of the period's earlier payments. */
  totals: InPeriodTotals;
  tax: ExtraTaxBasis;
}

export const EXTRA_PAYMENT_TEXTS = {
  EXTRA_PAYMENT_NOT_NEEDED: {
    tr: "bu ödeme döneminde daha önce ödeme yok; ek ödeme yerine normal ödeme yapın.",
    en: "nothing was paid in this pay period yet; make an ordinary payment instead of an extra one.",
  },
  EXTRA_PAYMENT_FREQUENCY_CHANGED: {
    tr: "bu dönemdeki önceki ödeme başka bir ödeme sıklığıyla yapıldı; ek ödemeyi bir sonraki dönemde yapın.",
    en: "the earlier payment of this period was made at another pay frequency; pay this in the next period.",
  },
  EXTRA_PAYMENT_SEVERAL_PERIODS: {
    tr: "bu dönemdeki önceki ödeme birden çok dönemi kapsıyor; ek ödemeyi bir sonraki dönemde yapın.",
    en: "the earlier payment of this period covers several periods; pay this in the next period.",
  },
  EXTRA_PAYMENT_NO_BASIS: {
    tr: "bu dönemdeki önceki ödemenin rakamları saklanmamış; ek ödemeyi bir sonraki dönemde yapın.",
    en: "the earlier payment of this period kept no figures to add to; pay this in the next period.",
  },
  EXTRA_PAYMENT_STATUTORY: {
    tr: "bu dönemde yasal izin var; ek ödemeyi bir sonraki dönemde yapın.",
    en: "there is statutory leave in this period; pay this in the next period.",
  },
  EXTRA_PAYMENT_DIRECTOR: {
    tr: "direktörlere aynı dönemde ek ödeme yapılamaz; bir sonraki dönemde ödeyin.",
    en: "a director cannot have an extra payment in a paid period; pay this in the next period.",
  },
  EXTRA_PAYMENT_BASIS_CHANGED: {
    tr: "vergi esası bu dönemdeki önceki ödemeden sonra değişti; ek ödemeyi bir sonraki dönemde yapın.",
    en: "the tax basis has changed since the earlier payment of this period; pay this in the next period.",
  },
  EXTRA_PAYMENT_LETTERS: {
    tr: "bu dönemdeki ödemeler, HMRC'nin sıra yayımlamadığı farklı NI harfleri taşıyor; ek ödemeyi bir sonraki dönemde yapın.",
    en: "the payments of this period carry different NI letters for which HMRC publishes no order; pay this in the next period.",
  },
} as const satisfies Record<string, Pick<Refusal, "tr" | "en">>;

export type ExtraPaymentProblem = keyof typeof EXTRA_PAYMENT_TEXTS;

/** The earlier payments liable to Class 1 NICs. The others don't count towards the period's thresholds. */
export function earlierWithNic({ earlier }: ExtraPayment): RecentPayroll[] {
  return earlier.filter(({ payment }) => payment.niLiable !== false);
}

export function letterPaidUnder({ inPeriod, NIlettersAndValues }: RecentPayroll): string {
  return niLetterOf(inPeriod?.letter || NIlettersAndValues?.niLetter);
}

function taxBasis(
  facts: PayrollCreateRow,
  payDay: Day,
  freq: PayFrequency,
  earlier: readonly RecentPayroll[],
): ExtraTaxBasis {
  return extraTaxBasis(earlier, {
    basisNonCumulative: taxBasisOf(facts, payDay, freq, true),
    payDay,
    freq,
    flag: facts.basisNonCumulative,
    flagSetAt: facts.basisNonCumulativeSetAt,
  });
}

/** Why the whole period has no extra payment, whatever its first payment is. */
export function noExtraPaymentIn(
  facts: PayrollCreateRow,
  payDay: Day,
  freq: PayFrequency,
): ExtraPaymentProblem | null {
  if (hasStatutoryPay(facts, payDay, freq, true)) return "EXTRA_PAYMENT_STATUTORY";
  // A later payday of the tax year can pay a director. Without one, nothing else can.
  const canWait = !isFinalDirectorPayment({ payDay, freq });
  return canWait && directorForPayment(facts, payDay) !== null ? "EXTRA_PAYMENT_DIRECTOR" : null;
}

/** The period's earlier payments and their totals, or the reason why an extra payment isn't allowed. */
export function extraPaymentFor(
  facts: PayrollCreateRow,
  payDay: Day,
  freq: PayFrequency,
  letter: string,
): ExtraPayment | ExtraPaymentProblem {
  const earlier = earlierInSamePeriod(facts.recentPayrolls, payDay, freq);
  if (earlier.length === 0) return "EXTRA_PAYMENT_NOT_NEEDED";
  if (earlier.some(({ period }) => period?.freq !== freq)) return "EXTRA_PAYMENT_FREQUENCY_CHANGED";
  if (earlier.some(({ periodsCovered }) => periodsCovered > 1)) {
    return "EXTRA_PAYMENT_SEVERAL_PERIODS";
  }
  const totals = sumInPeriod(earlier);
  if (totals === null) return "EXTRA_PAYMENT_NO_BASIS";
  const problem = noExtraPaymentIn(facts, payDay, freq);
  if (problem) return problem;
  const tax = taxBasis(facts, payDay, freq, earlier);
  if (tax.error === "basisChanged") return "EXTRA_PAYMENT_BASIS_CHANGED";
  if (tax.error !== null) return "EXTRA_PAYMENT_NO_BASIS";
  const letters = new Set([letter, ...earlier.map(letterPaidUnder)]);
  return canBeOrdered(letters) ? { earlier, totals, tax } : "EXTRA_PAYMENT_LETTERS";
}

/** Null for an ordinary payment, and for an extra one that is refused. */
export function extraPayment(setup: PaymentSetup): {
  extra: ExtraPayment | null;
  errors: readonly CalculationError[];
} {
  if (!setup.isExtra) return { extra: null, errors: NO_ERRORS };
  const { facts, payDay, freq, letter } = setup;
  const found = extraPaymentFor(facts, payDay, freq, letter);
  return typeof found === "string"
    ? { extra: null, errors: refused("supplementary", found) }
    : { extra: found, errors: NO_ERRORS };
}
