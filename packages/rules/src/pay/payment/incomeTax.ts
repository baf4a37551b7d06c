/** The income tax of a payment: on which code and basis, and on which pay. */
import { toYmd } from "../../calendar/days.ts";
import { IRREGULAR } from "../../calendar/payPeriods.ts";
import { taxWeek } from "../../calendar/taxCalendar.ts";
import { hasEarlierJob, previousPayFor, type PreviousPay } from "../../employment/newStarter.ts";
import { palTaxCode } from "../../employment/paymentAfterLeaving.ts";
import { addPounds } from "../../money/pounds.ts";
import { sumOverPeriodsWith } from "../../ni/severalPeriods.ts";
import { appIncomeTax, type IncomeTaxInput, irregularWeeks } from "../../paye/incomeTax.ts";
import { normaliseTaxCode } from "../../paye/taxCode.ts";
import { taxDayForTables } from "../irregularPay.ts";
import { dueNow } from "../samePeriod.ts";
import type { CoveredPeriods } from "./coveredPeriods.ts";
import type { ExtraPayment } from "./extraPayment.ts";
import type { PaymentSetup } from "./paymentSetup.ts";
import { taxBasisOf } from "./taxBasisOf.ts";

export interface TaxOnPayment {
  code: string;
  /** The Week1/Month1 basis. */
  basisNonCumulative: boolean;
  /** The pay and tax of an earlier job of this tax year, such as those of a P45. */
  previousPay: PreviousPay;
  /** Negative for a refund. */
  tax: number;
}

type CodeAndBasis = Pick<TaxOnPayment, "code" | "basisNonCumulative">;

/** After a death in an earlier tax year the code is 0T, non-cumulative, as for any payment after leaving. */
function diedBeforeThisYear({ isAfterDeath, leavingDay, period }: PaymentSetup): boolean {
  return isAfterDeath && leavingDay !== null && leavingDay < `${period.taxYearStart}-04-06`;
}

function codeAndBasis(setup: PaymentSetup, extra: ExtraPayment | null): CodeAndBasis {
  const { facts, payDay, freq, prior, pal } = setup;
  if (pal) return { code: pal.taxCode, basisNonCumulative: true };
  if (diedBeforeThisYear(setup)) {
    return { code: palTaxCode(facts.taxCode), basisNonCumulative: true };
  }
  const read = normaliseTaxCode(facts.taxCode);
  const code = read.ok ? read.code : (facts.taxCode ?? "");
  const isMarked = read.ok && read.basisNonCumulative;
  const basisNonCumulative =
    isMarked || (extra?.tax.basis ?? taxBasisOf(facts, payDay, freq, prior !== null));
  return { code, basisNonCumulative };
}

/** The weeks since the last payment of this tax year, or since the start of the job in it. */
function weeksCovered({ facts, payDay, freq, irregular, prior, period }: PaymentSetup): number {
  const startedOn = toYmd(facts.dateStarted);
  const startedInYear = startedOn !== null && startedOn >= `${period.taxYearStart}-04-06`;
  return irregularWeeks(
    taxWeek(taxDayForTables(freq, payDay, irregular)),
    prior && taxWeek(prior.paymentDate),
    // Pay before the job begins covers one week.
    startedInYear ? taxWeek(startedOn <= payDay ? startedOn : payDay) : null,
  );
}

/** `pbik` is the part of `taxable` that is payrolled benefits in kind. Tax is capped at 50% of the rest. */
export function incomeTax(
  setup: PaymentSetup,
  periods: CoveredPeriods,
  extra: ExtraPayment | null,
  taxable: number,
  pbik: number,
): TaxOnPayment {
  const { facts, config, payDay, freq, period, prior } = setup;
  const { code, basisNonCumulative } = codeAndBasis(setup, extra);
  const isFirst = facts.recentPayrolls.length === 0;
  const previousPay = previousPayFor(facts, payDay, { firstPayroll: isFirst });
  const isLeftOut = (facts.rulesOf ?? 69) < 68 && hasEarlierJob(facts);
  const earlier = isLeftOut ? { pay: 0, tax: 0 } : previousPay;
  const taxOn = (salary: number, benefits: number, isOnItsOwn: boolean): number => {
    const input: IncomeTaxInput = {
      salary,
      freq,
      code,
      basisNonCumulative: isOnItsOwn,
      grossPayYTD: addPounds(prior?.figuresToDate.taxablePay, earlier.pay),
      taxPaidYTD: addPounds(prior?.figuresToDate.totalTax, earlier.tax),
      periodNumber: period.number,
      pbik: benefits,
      weeksSinceLastPayment: IRREGULAR.includes(freq) ? weeksCovered(setup) : null,
      taxBands: config.taxBands,
    };
    return appIncomeTax(input);
  };
  const result = { code, basisNonCumulative, previousPay };
  if (extra?.tax.extraNonCum) {
    const { earlierTaxable, earlierPbik, earlierTax } = extra.tax;
    const onTotal = taxOn(addPounds(earlierTaxable, taxable), addPounds(earlierPbik, pbik), true);
    return { ...result, tax: dueNow(onTotal, earlierTax) };
  }
  const tax = basisNonCumulative
    ? sumOverPeriodsWith(taxable, pbik, periods.count, (pay, share) => taxOn(pay, share, true))
    : taxOn(taxable, pbik, false);
  return { ...result, tax };
}
