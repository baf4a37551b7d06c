/** How many pay periods a payment covers: its own, or its own with every missed one. */
import type { Day, DayRange, PayFrequency } from "@quorvex/contracts/payPeriod";
import type { NoMultiReason, PeriodCoverage } from "@quorvex/contracts/payment";
import type { CalculationError } from "@quorvex/contracts/paymentResult";
import type { PayrollCreateRow } from "@quorvex/contracts/payrollCreateRow";
import type { Refusal } from "@quorvex/contracts/refusal";
import { isOffPayroll } from "../../employment/offPayroll.ts";
import { lastPaidWithOpening } from "../../employment/openingYtd.ts";
import { directorForPayment } from "../../ni/directorPeriod.ts";
import { isPensionPayee } from "../../pensions/pensionPayments.ts";
import { leaveTouchesPeriod } from "../../statutory/leaveDays.ts";
import { sspTouchesPeriod } from "../../statutory/sickAbsences.ts";
import {
  coverageFor,
  isAllowedPeriodsCovered,
  lastPaymentBefore,
  type PaidPayment,
} from "../periodCoverage.ts";
import { leavePayOf } from "./leavePayOf.ts";
import type { PaymentSetup } from "./paymentSetup.ts";
import { NO_ERRORS, refused } from "./refused.ts";

export const periodsCoveredRefusal: Refusal = {
  code: "INVALID_PERIODS_COVERED",
  tr: "bu ödeme seçilen sayıda dönemi kapsayamaz; yalnız kendi dönemini ya da ödenmemiş bütün dönemleri kapsayabilir.",
  en: "this payment cannot cover the number of periods chosen; it covers its own period alone or every missed one.",
};

export interface CoveredPeriods {
  count: number;
  /** From the first missed period to the payment's own, where it covers several. */
  range?: DayRange;
  /** The periods that the payment may cover. Set if the requested coverage isn't allowed. */
  coverage?: PeriodCoverage;
  errors: readonly CalculationError[];
}

const OWN_PERIOD: CoveredPeriods = { count: 1, errors: NO_ERRORS };

/** True if statutory leave pay is due in the payment, or an absence overlaps its period. */
export function hasStatutoryPay(
  facts: PayrollCreateRow,
  payDay: Day,
  freq: PayFrequency,
  isExtra = false,
): boolean {
  const leave = leavePayOf(facts, payDay, freq, isExtra);
  return (leave?.totalPence ?? 0) > 0 || leaveTouchesPeriod(facts, payDay, freq);
}

function whyOnlyOne(
  facts: PayrollCreateRow,
  payDay: Day,
  freq: PayFrequency,
): NoMultiReason | null {
  if (isPensionPayee(facts)) return "pensionPayee";
  if (directorForPayment(facts, payDay) !== null) return "director";
  const isSick = !isOffPayroll(facts) && sspTouchesPeriod(facts.statutorySickPay, payDay, freq);
  return isSick || hasStatutoryPay(facts, payDay, freq) ? "statutory" : null;
}

/** Which missed periods an employee's payment may cover with its own; the wizard offers them. */
export function coverageOf(
  facts: PayrollCreateRow,
  payDay: Day,
  freq: PayFrequency,
): PeriodCoverage {
  const lastPaid = lastPaymentBefore(facts.recentPayrolls, payDay);
  const prior = lastPaidWithOpening<PaidPayment>(lastPaid, facts, payDay);
  return coverageFor({ prior, payDay, freq, noMulti: whyOnlyOne(facts, payDay, freq) });
}

export function coveredPeriods(setup: PaymentSetup): CoveredPeriods {
  const { facts, entry, payDay, freq, pal, isExtra } = setup;
  const asked = entry.periodsCovered || 1;
  if (asked === 1) return OWN_PERIOD;
  const coverage = coverageOf(facts, payDay, freq);
  const { current, missed } = coverage;
  const first = missed[0];
  const isOrdinary = pal === null && !isExtra;
  const isAllowed =
    isOrdinary && typeof asked === "number" && isAllowedPeriodsCovered(coverage, asked);
  if (!isAllowed || !current || !first) {
    const errors = refused("periodsCovered", "INVALID_PERIODS_COVERED");
    return { ...OWN_PERIOD, coverage, errors };
  }
  return { count: asked, range: { start: first.start, end: current.end }, errors: NO_ERRORS };
}
