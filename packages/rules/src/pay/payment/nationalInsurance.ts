/** The Class 1 NICs of a payment, by the rules for its kind, and the year's letter blocks after it. */
import type { NiBands, NiLetterBlock, StoredDirectorYtd } from "@quorvex/contracts/niFigures";
import type { CalculationError } from "@quorvex/contracts/paymentResult";
import { addPounds, sumPounds } from "../../money/pounds.ts";
import { type Contributions, nicForPeriods } from "../../ni/class1Nic.ts";
import { directorNicForPayroll, type DirectorPayrollNic } from "../../ni/directorPayroll.ts";
import { directorPeriodOf } from "../../ni/directorPeriod.ts";
import { blocksOf, nextBlocks, zeroPeriod } from "../../ni/letterBlocks.ts";
import { nicOnSegments } from "../../ni/letterOrder.ts";
import { bandsBetween } from "../../ni/nicSegments.ts";
import { periodThresholds } from "../../ni/niThresholds.ts";
import { dueNow } from "../samePeriod.ts";
import {
  type AggregatedPayment,
  aggregatedPayment,
  type LinkedNic,
  NOT_LINKED,
} from "./aggregatedPayment.ts";
import type { CoveredPeriods } from "./coveredPeriods.ts";
import { directorPrior } from "./directorYear.ts";
import { earlierPayUnknownUntil } from "./earlierPayUnknown.ts";
import { earlierWithNic, type ExtraPayment, letterPaidUnder } from "./extraPayment.ts";
import type { PaymentSetup } from "./paymentSetup.ts";
import { NO_ERRORS, refused } from "./refused.ts";

export interface PaymentNic extends Contributions, Omit<LinkedNic, "aggregated"> {
  blocks: NiLetterBlock[];
  directorYtd: StoredDirectorYtd;
  /** The payment was worked out together with the person's pay at linked companies. */
  aggregated: AggregatedPayment | null;
  errors: readonly CalculationError[];
}

interface WorkedNic extends Contributions, NiBands {}

const NO_DIRECTOR: StoredDirectorYtd = { method: "" };

function ordinaryNic(setup: PaymentSetup, { count }: CoveredPeriods, gross: number): WorkedNic {
  const { config, freq, pal, letter, earningsPeriod } = setup;
  return nicForPeriods({
    gross,
    freq: pal?.nicFreq ?? freq,
    category: letter,
    nic: config.nic,
    periods: count,
    earningsPeriod,
  });
}

/**
 * Thresholds apply once per period: an extra payment is charged NICs on the total, minus those already paid.
 */
function nicOnPeriodTotal(setup: PaymentSetup, extra: ExtraPayment, gross: number): WorkedNic {
  const { config, freq, letter } = setup;
  const thresholds = periodThresholds(config.nic, freq);
  const liable = earlierWithNic(extra);
  const sumOf = (field: "nicEarnings" | "eeNIC" | "erNIC") =>
    sumPounds(liable.map(({ inPeriod }) => inPeriod?.[field]));
  const paid = liable.map((payroll) => ({
    letter: letterPaidUnder(payroll),
    gross: payroll.inPeriod?.nicEarnings ?? 0,
  }));
  const due = nicOnSegments([...paid, { letter, gross }], thresholds, config.nic);
  const earned = sumOf("nicEarnings");
  return {
    employee: dueNow(due.employee, sumOf("eeNIC")),
    employer: dueNow(due.employer, sumOf("erNIC")),
    ...bandsBetween(earned, addPounds(earned, gross), thresholds),
  };
}

function directorNic(setup: PaymentSetup, { count }: CoveredPeriods, gross: number) {
  const { facts, config, payDay, freq, period, pal, letter } = setup;
  const directorPeriod = directorPeriodOf(facts, payDay);
  if (directorPeriod === null) return null;
  const prior = directorPrior(setup, directorPeriod);
  if (prior && "error" in prior) return prior;
  return directorNicForPayroll({
    employee: facts,
    payDay,
    freq: pal?.nicFreq ?? freq,
    gross,
    periods: count,
    category: letter,
    nic: config.nic,
    prior,
    isYearKnown: facts.rulesOf === 66 || earlierPayUnknownUntil(facts, payDay, period) === null,
  });
}

/** Carries `directorYtd` forward, because the FPS still reports a director in a payment without NICs. */
function directorYtdBefore({ prior, period }: PaymentSetup): StoredDirectorYtd {
  const copy = prior && "directorYtd" in prior.payment ? prior.payment.directorYtd : null;
  return copy?.method && copy.taxYearStart === period.taxYearStart ? copy : NO_DIRECTOR;
}

function notLiable(setup: PaymentSetup): PaymentNic {
  return {
    employee: 0,
    employer: 0,
    blocks: zeroPeriod(blocksOf(setup.prior)),
    directorYtd: directorYtdBefore(setup),
    ...NOT_LINKED,
    errors: NO_ERRORS,
  };
}

/**
 * Adjusts the director's year to date to the NICs actually charged (`carried`) instead of those calculated.
 */
function directorYtdWith(
  { employee, employer, directorYtd }: DirectorPayrollNic,
  carried: Contributions,
): StoredDirectorYtd {
  return {
    ...directorYtd,
    employee: sumPounds([directorYtd.employee, -employee, carried.employee]),
    employer: sumPounds([directorYtd.employer, -employer, carried.employer]),
  };
}

export function nationalInsurance(
  setup: PaymentSetup,
  periods: CoveredPeriods,
  extra: ExtraPayment | null,
  earnings: number,
): PaymentNic {
  if (!setup.isNiLiable) return notLiable(setup);
  const gross = Math.max(0, earnings);
  const prior = blocksOf(setup.prior);
  const found = directorNic(setup, periods, gross);
  if (found?.error) return { ...notLiable(setup), errors: refused("director", found.error) };
  const { aggregated: linked, ...counted } = aggregatedPayment(setup, periods, extra, gross, prior);
  if (linked?.error) {
    const { error, reason } = linked;
    return { ...notLiable(setup), errors: refused("niAggregation", error, reason && { reason }) };
  }

  const director = found?.annual && !linked ? found : null;
  const worked: Contributions & Partial<NiBands> =
    linked ??
    director ??
    (extra ? nicOnPeriodTotal(setup, extra, gross) : ordinaryNic(setup, periods, gross));
  const { employee, employer, atLEL = 0, lelToPT = 0, ptToUEL = 0 } = worked;
  const next = nextBlocks({
    prior,
    letter: setup.letter,
    period: { gross, employee, employer, atLEL, lelToPT, ptToUEL },
    directorByLetter: director?.byLetterYTD,
  });
  return {
    employee,
    employer,
    blocks: next.error ? [] : next.blocks,
    directorYtd: found ? directorYtdWith(found, worked) : NO_DIRECTOR,
    aggregated: linked,
    ...counted,
    errors: next.error ? refused("nicCategory", next.error) : NO_ERRORS,
  };
}
