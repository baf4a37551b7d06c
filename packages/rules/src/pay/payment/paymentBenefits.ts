/**
 * A payment's payrolled benefits: benefit records, vouchers and, where mandatory, cars, vans and medical
 * cover.
 */
import type { BikSummary } from "@quorvex/contracts/benefitInKind";
import type { CalculationError } from "@quorvex/contracts/paymentResult";
import type { BenefitLine, Class1Line } from "@quorvex/contracts/payroll";
import type { BikProblem } from "../../benefits/bikChecks.ts";
import { bikForPayroll } from "../../benefits/bikForPayroll.ts";
import {
  benefitsBesideVehicles,
  benefitsForPayroll,
  type BenefitPayment,
  type BenefitProblem,
  type BenefitTotals,
} from "../../benefits/benefitsForPayroll.ts";
import { oneOffsTaken } from "../../benefits/oneOffs.ts";
import { openingBenefitsFor, type WithEstimate } from "../../benefits/openingBenefits.ts";
import { payrolledByRecord } from "../../benefits/payrolledByRecord.ts";
import { toYmd } from "../../calendar/days.ts";
import { addPounds } from "../../money/pounds.ts";
import { class1OnlyItems } from "../adjustments/class1Only.ts";
import type { CoveredPeriods } from "./coveredPeriods.ts";
import type { PaymentSetup } from "./paymentSetup.ts";
import { NO_ERRORS, refused } from "./refused.ts";

export interface PaymentBenefits {
  /** The totals of the benefit records. */
  totals: BenefitTotals;
  lines: BenefitLine[];
  /** Vouchers that are taxed through the P11D: earnings for Class 1 NICs alone. */
  class1Only: number;
  class1Lines: Class1Line[];
  /** Only in the years in which cars, vans and medical cover must go through the payroll. */
  bik: BikSummary | null;
  /** All benefits taxed in this payment, including cash benefits. */
  taxable: number;
  /** Benefits in kind, which are taxed but never paid out. */
  inKind: number;
  oneTimeBenefitIds: string[];
  errors: readonly CalculationError[];
}

const NOTHING: BenefitTotals = { all: 0, cash: 0, nonCash: 0, class1: 0 };
const NO_BENEFITS: PaymentBenefits = {
  totals: NOTHING,
  lines: [],
  class1Only: 0,
  class1Lines: [],
  bik: null,
  taxable: 0,
  inKind: 0,
  oneTimeBenefitIds: [],
  errors: NO_ERRORS,
};

function benefitPayment(
  setup: PaymentSetup,
  { count }: CoveredPeriods,
): BenefitPayment & WithEstimate {
  const { facts, config, payDay, freq, period, leavingDay } = setup;
  const { byId, lastPayDay } = payrolledByRecord(facts.recentPayrolls, period.taxYearStart, payDay);
  return {
    records: facts.benefits,
    startYear: period.taxYearStart,
    payDay,
    periodEnd: period.end,
    freq,
    periodNumber: period.number,
    periodsCovered: count,
    final: setup.isFinal,
    pal: setup.pal !== null,
    extraRow: setup.isExtra,
    leavingDay,
    employmentStart: toYmd(facts.dateStarted),
    payrolledById: byId,
    lastPayDay,
    excludeMedical: config.bik?.mandatory === true,
    opening: openingBenefitsFor(facts, payDay),
  };
}

function benefitError({ error, field, ...details }: BenefitProblem): CalculationError {
  return refused("benefitRecord", error, { ...details, ...(field && { recordField: field }) })[0];
}

function bikError({ error, ...details }: BikProblem): CalculationError {
  return refused("bik", error, details)[0];
}

/**
 * Benefits that nobody can untick. A pension isn't taxed on them, so its payments only carry on the totals of earlier pay in the
 * tax year.
 */
function mandatoryRecords({ facts, isPensionPayee }: PaymentSetup) {
  if (isPensionPayee) return {};
  return {
    carRecords: facts.companyCars,
    vanRecords: facts.companyVans,
    medicalRecords: facts.benefits,
  };
}

export function paymentBenefits(setup: PaymentSetup, periods: CoveredPeriods): PaymentBenefits {
  const { facts, config, payDay, freq, period, leavingDay, prior, isPensionPayee } = setup;
  const isMandatory = config.bik?.mandatory === true;
  if (facts.benefits.length === 0 && !isMandatory) return NO_BENEFITS;

  const takesNone = setup.isExtra || setup.pal !== null;
  const payment = benefitPayment(setup, periods);
  const records = benefitsForPayroll(payment);
  const vouchers = class1OnlyItems(isPensionPayee ? { ...payment, records: [] } : payment);
  const { lines, period: totals } = "error" in records ? { lines: [], period: NOTHING } : records;
  const { lines: class1Lines, total: class1Only } =
    "error" in vouchers ? { lines: [], total: 0 } : vouchers;
  const vehicles = bikForPayroll({
    ...mandatoryRecords(setup),
    payDay,
    freq,
    periodNumber: period.number,
    periodsCovered: periods.count,
    final: setup.isFinal,
    leavingDay,
    employmentStart: facts.rulesOf === 66 ? null : payment.employmentStart,
    lastPayDay: payment.lastPayDay,
    ...benefitsBesideVehicles(totals),
    prior,
    opening: payment.opening,
    bik: config.bik,
    extraRow: takesNone || isPensionPayee,
  });
  const bik = vehicles && "error" in vehicles ? null : vehicles;
  const bikTaxable = bik?.taxablePeriod ?? 0;
  return {
    totals,
    lines,
    class1Only,
    class1Lines,
    bik,
    taxable: addPounds(totals.all, bikTaxable),
    inKind: addPounds(totals.nonCash, bikTaxable),
    oneTimeBenefitIds: oneOffsTaken(facts.benefits, lines, takesNone ? {} : payment.payrolledById),
    errors: [
      ...[records, vouchers].flatMap((result) => ("error" in result ? [benefitError(result)] : [])),
      ...(vehicles && "error" in vehicles ? [bikError(vehicles)] : []),
    ],
  };
}
