/** The facts needed before calculating any amount: payday, period, prior payroll and kind of payment. */
import type { EarningsPeriod } from "@quorvex/contracts/earningsPeriod";
import type { Day, PayFrequency, PeriodIdentity } from "@quorvex/contracts/payPeriod";
import type { CalculationError } from "@quorvex/contracts/paymentResult";
import type { PayrollCreateRow } from "@quorvex/contracts/payrollCreateRow";
import type { PayRunEntry } from "@quorvex/contracts/payRunEntry";
import type { RecentPayroll } from "@quorvex/contracts/recentPayroll";
import type { TaxYearConfig, TaxYearRates } from "@quorvex/contracts/taxYearConfig";
import { requiredDay } from "../../calendar/days.ts";
import { buildPeriodIdentity, IRREGULAR, reqFreq } from "../../calendar/payPeriods.ts";
import { pickPriorPayroll } from "../../calendar/priorPayroll.ts";
import { taxYearOf } from "../../calendar/taxCalendar.ts";
import { isDeceased } from "../../employment/leavingDate.ts";
import { leavingDayOf } from "../../calendar/leavingDay.ts";
import { isOffPayroll } from "../../employment/offPayroll.ts";
import { derivedAtFirstPayroll } from "../../employment/newStarter.ts";
import { type OpeningPrior, openingAsPrior } from "../../employment/openingPrior.ts";
import { type PalSetup, palSetup } from "../../employment/paymentAfterLeaving.ts";
import { effectiveLetter, niLiableOn } from "../../ni/niLetters.ts";
import { isPensionPayee } from "../../pensions/pensionPayments.ts";
import { getConfig } from "../../taxYear/taxYearConfig.ts";
import { type IrregularPeriod, irregularPeriod, previousPaymentFor } from "../irregularPay.ts";
import { NO_ERRORS, refused } from "./refused.ts";

/** The payroll whose year-to-date figures the payment continues, or those of earlier payroll software. */
export type PriorPayroll = RecentPayroll | OpeningPrior;

export interface PaymentSetup {
  facts: PayrollCreateRow;
  entry: PayRunEntry;
  /** The rates of the payday's tax year. */
  config: TaxYearConfig;
  payDay: Day;
  freq: PayFrequency;
  period: PeriodIdentity;
  /** Set only for an irregular or one-off payment. */
  irregular: IrregularPeriod | null;
  earningsPeriod: EarningsPeriod | null;
  prior: PriorPayroll | null;

  /** Starter values derived at a new starter's first payroll. Null for every other payroll. */
  starterDecision: ReturnType<typeof derivedAtFirstPayroll>;

  /** An extra payment in a period that was paid already. */
  isExtra: boolean;
  /** A payment after leaving. */
  pal: PalSetup | null;
  leavingDay: Day | null;
  /** True if this payment reports the leaving date. */
  isFinal: boolean;
  /** True if the sick days of the payment's period are left to the next payment. None comes after a final one. */
  sickDaysWait: boolean;
  /** Wages paid after a death have no NICs, loan deductions or pension contributions. */
  isAfterDeath: boolean;
  isPensionPayee: boolean;
  isOffPayroll: boolean;

  /** The NI letter on the payday, and whether Class 1 NICs are due. */
  letter: string;
  isNiLiable: boolean;
  errors: readonly CalculationError[];
}

function irregularPeriodOf(
  facts: PayrollCreateRow,
  entry: PayRunEntry,
  payDay: Day,
  freq: PayFrequency,
): IrregularPeriod | null {
  if (!IRREGULAR.includes(freq)) return null;
  const previous = previousPaymentFor(facts.recentPayrolls, facts, payDay);
  const entered = entry.irregularPeriod;
  return irregularPeriod({ freq, payDay, employee: facts, entered, ...previous });
}

/** True for a leaver's final payment. Never true for a one-off job or a payment after leaving. */
function reportsLeaving(
  { entry, pal, freq }: Pick<PaymentSetup, "entry" | "pal" | "freq">,
  payDay: Day,
  leavingDay: Day | null,
): boolean {
  if (leavingDay === null || pal !== null || freq === "IO") return false;
  return payDay >= leavingDay || entry.finalPayment === true;
}

export function paymentSetup(
  facts: PayrollCreateRow,
  entry: PayRunEntry,
  rates: TaxYearRates,
): PaymentSetup {
  const payDay = requiredDay(entry.paymentDate);
  const freq = reqFreq(facts.payrollType);
  const irregular = irregularPeriodOf(facts, entry, payDay, freq);
  const prior = pickPriorPayroll(facts.recentPayrolls, payDay) ?? openingAsPrior(facts, payDay);
  const pal = entry.paymentAfterLeaving
    ? palSetup({ employee: facts, payDay, freq, type: entry.paymentAfterLeaving.type })
    : null;
  const leavingDay = leavingDayOf(facts);
  const isAfterDeath = leavingDay !== null && payDay > leavingDay && isDeceased(facts);
  const isPayee = isPensionPayee(facts);
  const isFirst = facts.recentPayrolls.length === 0;
  const { nicCategory, dateOfBirth, niLiable } = facts;
  const isExtra = entry.supplementary === true;
  const isFinal = reportsLeaving({ entry, pal, freq }, payDay, leavingDay);
  const bearsNic = !isAfterDeath && !isPayee;
  return {
    facts,
    entry,
    config: getConfig(taxYearOf(payDay).label, rates),
    payDay,
    freq,
    period: buildPeriodIdentity(payDay, freq, irregular?.periodOpts),
    irregular,
    earningsPeriod: irregular?.earningsPeriod ?? null,
    prior,
    starterDecision: isFirst ? derivedAtFirstPayroll(facts, payDay) : null,
    isExtra,
    pal,
    leavingDay,
    isFinal,
    sickDaysWait: entry.sickDaysWait === true && !isExtra && !pal && !isFinal,
    isAfterDeath,
    isPensionPayee: isPayee,
    isOffPayroll: isOffPayroll(facts),
    letter: effectiveLetter({ letter: nicCategory, dateOfBirth, payDate: payDay }),
    isNiLiable: bearsNic && niLiableOn({ niLiable, dateOfBirth, payDate: payDay }),
    errors: setupErrors(irregular, prior),
  };
}

function setupErrors(
  irregular: IrregularPeriod | null,
  prior: PriorPayroll | null,
): readonly CalculationError[] {
  const badPeriod = irregular?.problem ?? "";
  const hasConflict = prior !== null && "openingLetterConflict" in prior;
  if (badPeriod === "" && !hasConflict) return NO_ERRORS;
  return [
    ...(badPeriod
      ? refused("irregularPeriod", "IRREGULAR_PERIOD_INVALID", { reason: badPeriod })
      : []),
    ...(hasConflict ? refused("nicCategory", "OPENING_LETTER_CONFLICT") : []),
  ];
}
