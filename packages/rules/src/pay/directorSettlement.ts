/** How a payment settles a director's year, and whose year nothing settles any more. */
import type { Day } from "@quorvex/contracts/payPeriod";
import type { CalculatedPayment } from "@quorvex/contracts/paymentResult";
import type { PayrollCreateRow } from "@quorvex/contracts/payrollCreateRow";
import type { TaxYearRates } from "@quorvex/contracts/taxYearConfig";
import { toYmd } from "../calendar/days.ts";
import { taxYearOf } from "../calendar/taxCalendar.ts";
import { palNicFreq } from "../employment/paymentAfterLeaving.ts";
import { type Contributions, nicForPeriods } from "../ni/class1Nic.ts";
import { isWorkedOnYear, settlesYear } from "../ni/directorPeriod.ts";
import { idText } from "../rti/fieldText.ts";
import { getConfig } from "../taxYear/taxYearConfig.ts";
import { coveredPeriods } from "./payment/coveredPeriods.ts";
import { earlierPayUnknownUntil } from "./payment/earlierPayUnknown.ts";
import { incomeTax } from "./payment/incomeTax.ts";
import { nationalInsurance } from "./payment/nationalInsurance.ts";
import { paymentSetup } from "./payment/paymentSetup.ts";
import { paidIn } from "./payment/taxBasisOf.ts";

/** In pounds. A smaller difference from the usual NI isn't worth a sentence. */
const NOTICEABLE = 10;

export type DirectorSettlement =
  /** `alone` is the employee's NI on this payment by itself. */
  | { isSettled: true; nic: number; alone: number }
  /** The year stays open, because it isn't known what was paid before this first payday here. */
  | { isSettled: false; knownFrom: Day; startedBefore: boolean };

/** Null if the payment's NI is as usual. */
export function directorSettlement(
  facts: PayrollCreateRow,
  { payroll: { payment } }: Pick<CalculatedPayment, "payroll">,
  rates: TaxYearRates,
): DirectorSettlement | null {
  const { paymentDate: payDay, payFreq, period, palType, periodsCovered: periods } = payment;
  const { directorYtd, inPeriod, niLiable, niAggregation } = payment;
  const method = directorYtd?.method;
  // With linked companies, the NI is a share of what is due on the pay of all.
  const isLinked = niAggregation !== undefined && !niAggregation.skipped;
  if (!method || !inPeriod || !period || niLiable === false || isLinked) return null;
  if (isWorkedOnYear(payFreq)) return null;
  const freq = palType ? palNicFreq(palType, payFreq) : payFreq;
  if (method === "AL") {
    if (!settlesYear({ employee: facts, payDay, freq })) return null;
    const knownFrom = earlierPayUnknownUntil(facts, payDay, period);
    if (knownFrom) {
      const startedBefore = (toYmd(facts.dateStarted) ?? payDay) < taxYearOf(payDay).start;
      return { isSettled: false, knownFrom, startedBefore };
    }
  }
  const { eeNIC: nic, nicEarnings, letter: category } = inPeriod;
  const { nic: config } = getConfig(taxYearOf(payDay).label, rates);
  const gross = Math.max(0, nicEarnings);
  const alone = nicForPeriods({ gross, freq, category, nic: config, periods }).employee;
  const isExpected = (method === "AN" && nic >= 0) || Math.abs(nic - alone) < NOTICEABLE;
  return isExpected ? null : { isSettled: true, nic, alone };
}

export interface OpenDirectorYear extends Contributions {
  /** What the same payment takes in tax: negative for a refund. */
  tax: number;
}

/**
 * What a payment of £0.00 on the tax year's last day settles for a director on the alternative method. Null if that is little,
 * or if the year's pay isn't known.
 */
export function openDirectorYear(
  facts: PayrollCreateRow,
  startYear: number,
  rates: TaxYearRates,
): OpenDirectorYear | null {
  const paid = paidIn(startYear, facts);
  const last = paid.at(-1);
  const isLinked = paid.some(({ niAggregation }) => niAggregation && !niAggregation.skipped);
  if (!last || facts.director?.code !== "AL" || isLinked) return null;
  const { end } = taxYearOf(last.paymentDate);
  const entry = {
    employeeId: idText(facts._id),
    paymentDate: end,
    ...(facts.leavingDateReported && { paymentAfterLeaving: { type: "regular" } }),
  };
  const setup = paymentSetup(facts, entry, rates);
  if (!setup.isNiLiable || earlierPayUnknownUntil(facts, end, setup.period)) return null;
  const periods = coveredPeriods(setup);
  const { employee, employer, errors } = nationalInsurance(setup, periods, null, 0);
  if (errors.length > 0 || Math.max(Math.abs(employee), Math.abs(employer)) < NOTICEABLE)
    return null;
  return { employee, employer, tax: incomeTax(setup, periods, null, 0, 0).tax };
}
