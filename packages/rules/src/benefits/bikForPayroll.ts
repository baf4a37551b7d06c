/** Cars, vans and private medical cover of one payment, in the years in which they must go through the payroll. */
import type { BenefitGroup, BikSummary, PeriodAndYear } from "@quorvex/contracts/benefitInKind";
import type { CompanyCar, CompanyVan } from "@quorvex/contracts/employee";
import type { Day, PayFrequency } from "@quorvex/contracts/payPeriod";
import type { FiguresToDate, PayrollPayment } from "@quorvex/contracts/payroll";
import type { BenefitInKindConfig } from "@quorvex/contracts/taxYearConfig";
import { IRREGULAR } from "../calendar/payPeriods.ts";
import { taxYearOf } from "../calendar/taxCalendar.ts";
import { addPounds, subtractPounds, sumPounds } from "../money/pounds.ts";
import { roundNic } from "../ni/class1Nic.ts";
import type { ValuedDays } from "./benefitYear.ts";
import { type BikProblem, carProblem, vanProblem } from "./bikChecks.ts";
import { medicalCostOf, medicalInYear, type MedicalRecord } from "./medicalCover.ts";
import { payrolledCars, payrolledVans } from "./payrolledVehicles.ts";
import { irregularValueOf, shareFor } from "./spreading.ts";

/** What the payment continues from: the prior payroll, or the figures of earlier payroll software. */
export interface BikPrior {
  opening?: boolean;
  payment?: Partial<Pick<PayrollPayment, "bik" | "paymentDate">> | null;
  figuresToDate?: Pick<FiguresToDate, "benefitsTaxedViaPayrollYTD"> | null;
}

export interface BikPayment {
  carRecords?: readonly CompanyCar[] | null;
  vanRecords?: readonly CompanyVan[] | null;
  /** The employee's benefit records; only payrolled private medical cover counts. */
  medicalRecords?: readonly MedicalRecord[] | null;
  payDay: Day;
  freq: PayFrequency;
  periodNumber?: number | null;
  periodsCovered?: number | null;
  /** A leaver's final payroll. */
  final?: boolean;
  leavingDay?: Day | null;
  /** The previous payday in this tax year. */
  lastPayDay?: Day | null;
  /** The payment's other payrolled benefits in kind, and its payrolled vouchers (not liable to Class 1A). */
  otherPeriod?: number;
  voucherPeriod?: number;
  prior?: BikPrior | null;
  /** Of the payday's tax year. */
  bik?: BenefitInKindConfig | null;
  /** A second payment in a period that is paid already. */
  extraRow?: boolean;
}

/** The employer's Class 1A NICs on an amount. Rounding is symmetric, so a reversal refunds the same pence. */
export function class1A(amount: number, { class1ARate }: BenefitInKindConfig): number {
  const contribution = roundNic(Math.abs(amount) * class1ARate);
  return amount < 0 ? 0 - contribution : contribution;
}

function openingProblem(prior: BikPrior | null | undefined): BikProblem | null {
  const benefits = prior?.figuresToDate?.benefitsTaxedViaPayrollYTD ?? 0;
  // Opening figures have one total for all benefits, so spreading would start from zero and tax them twice.
  return prior?.opening === true && benefits > 0 ? { error: "BIK_OPENING_UNKNOWN" } : null;
}

function otherBenefits(
  { otherPeriod, voucherPeriod, extraRow }: BikPayment,
  before: BikSummary["other"] | undefined,
): BikSummary["other"] {
  const vouchers = extraRow ? 0 : (voucherPeriod ?? 0);
  const period = extraRow ? 0 : addPounds(otherPeriod, vouchers);
  const ytd = addPounds(before?.ytd, period);
  return { period, ytd, vouchers, reportedInYear: before?.reportedInYear === true || ytd > 0 };
}

/** Limits a refund so that the year-to-date contributions never fall below zero. */
function class1AOf(due: number, before: PeriodAndYear | undefined): PeriodAndYear {
  const period = Math.max(due, 0 - (before?.ytd ?? 0));
  return { period, ytd: addPounds(before?.ytd, period) };
}

/**
 * An irregular payment taxes the value of the days it covers, or the whole balance once all benefits have
 * ended.
 */
function irregularSpread(
  benefits: readonly ValuedDays[],
  { lastPayDay, payDay, final }: BikPayment,
) {
  return {
    irregularValue: irregularValueOf(benefits, lastPayDay, payDay),
    final: final === true || benefits.every(({ to }) => to !== null && to <= payDay),
  };
}

/** Spreads the yearly value of each group. */
function groupsOf(payment: BikPayment, startYear: number) {
  const { payDay, freq, periodNumber, periodsCovered, final, extraRow } = payment;
  const isIrregular = IRREGULAR.includes(freq);
  const spread = { freq, periodNumber, periodsCovered, final, payDay, startYear };
  return (benefits: readonly ValuedDays[], before: BenefitGroup | undefined): BenefitGroup => {
    const annual = sumPounds(benefits.map(({ value }) => value));
    const done = before?.ytd ?? 0;
    const isSettled = extraRow === true || annual === done;
    const share = {
      annual,
      done,
      ...spread,
      ...(isIrregular && irregularSpread(benefits, payment)),
    };
    const period = isSettled ? 0 : shareFor(share);
    const ytd = addPounds(done, period);
    return { annual, period, ytd, reportedInYear: before?.reportedInYear === true || ytd > 0 };
  };
}

/** Null in a year without mandatory payrolling. */
export function bikForPayroll(payment: BikPayment): BikSummary | BikProblem | null {
  const { bik, prior, payDay, leavingDay } = payment;
  if (!bik?.mandatory) return null;
  const { startYear } = taxYearOf(payDay);
  const carRecords = payment.carRecords ?? [];
  const vanRecords = payment.vanRecords ?? [];
  const medicalRecords = payment.medicalRecords ?? [];
  const problem =
    openingProblem(prior) ?? carProblem(carRecords, startYear) ?? vanProblem(vanRecords, startYear);
  if (problem) return problem;

  const last = prior?.payment?.bik;
  const before = last?.taxYearStart === startYear ? last : null;
  const vehicles = { payDay, startYear, leavingDay, bik, before };
  const carValues = payrolledCars(carRecords, vehicles);
  const vanValues = payrolledVans(vanRecords, vehicles);
  const policies = medicalInYear(medicalRecords, startYear, { leavingDay, payDay });
  const costToEmployer = medicalCostOf(medicalRecords, { payDay, startYear });

  const groupOf = groupsOf(payment, startYear);
  const cars = groupOf(carValues.cars, before?.cars);
  const carFuel = groupOf(carValues.fuel, before?.carFuel);
  const vans = groupOf(vanValues.vans, before?.vans);
  const vanFuel = groupOf(vanValues.fuel, before?.vanFuel);
  const medical = groupOf(policies, before?.medical);
  const other = otherBenefits(payment, before?.other);

  const carsVansPeriod = sumPounds([cars.period, carFuel.period, vans.period, vanFuel.period]);
  const taxablePeriod = addPounds(carsVansPeriod, medical.period);
  const total = addPounds(taxablePeriod, other.period);
  return {
    taxYearStart: startYear,
    cars: { ...cars, list: carValues.list },
    carFuel,
    vans: { ...vans, count: vanValues.count },
    vanFuel,
    medical: { ...medical, costToEmployer },
    other,
    carsVansPeriod,
    taxablePeriod,
    total: { period: total, ytd: addPounds(before?.total.ytd, total) },
    class1A: class1AOf(class1A(subtractPounds(total, other.vouchers), bik), before?.class1A),
  };
}
