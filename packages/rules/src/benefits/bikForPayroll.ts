/** Cars, vans and private medical cover of one payment, in the years in which they must go through the payroll. */
import type {
  BenefitGroup,
  BikGroup,
  BikSummary,
  OpeningBik,
  PeriodAndYear,
} from "@quorvex/contracts/benefitInKind";
import type { CompanyCar, CompanyVan } from "@quorvex/contracts/employee";
import type { Day, PayFrequency } from "@quorvex/contracts/payPeriod";
import type { FiguresToDate, PayrollPayment } from "@quorvex/contracts/payroll";
import type { BenefitInKindConfig } from "@quorvex/contracts/taxYearConfig";
import { IRREGULAR } from "../calendar/payPeriods.ts";
import { taxYearOf } from "../calendar/taxCalendar.ts";
import { addPounds, subtractPounds, sumPounds } from "../money/pounds.ts";
import { roundNic } from "../ni/class1Nic.ts";
import { laterDay, type ValuedDays } from "./benefitYear.ts";
import { type BikProblem, carProblem, vanProblem } from "./bikChecks.ts";
import { medicalCostOf, medicalInYear, type MedicalRecord } from "./medicalCover.ts";
import { type OpeningBenefits, taxedBefore, type WithEstimate } from "./openingBenefits.ts";
import { payrolledCars, payrolledVans } from "./payrolledVehicles.ts";
import { irregularValueOf, shareFor } from "./spreading.ts";

/** The payroll that the payment continues from, or the opening figures from previous software. */
export interface BikPrior {
  opening?: boolean;
  figuresToDate?: Pick<FiguresToDate, "benefitsTaxedViaPayrollYTD"> | null;
  payment?: Partial<Pick<PayrollPayment, "bik" | "paymentDate">> | null;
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
  /** The first day of the job. */
  employmentStart?: Day | null;
  /** The previous payday in this tax year. */
  lastPayDay?: Day | null;
  /** The payment's other payrolled benefits in kind, and its payrolled vouchers (not liable to Class 1A). */
  otherPeriod?: number;
  voucherPeriod?: number;
  prior?: BikPrior | null;
  opening?: OpeningBenefits | null;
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

type YearValues = Record<BikGroup, readonly ValuedDays[]>;

/** The totals to date before the first payment here: what isn't part of a group is in `other`. */
function openingBik(
  values: YearValues,
  opening: OpeningBenefits,
  bik: BenefitInKindConfig,
): OpeningBik {
  const groups = {
    cars: taxedBefore(values.cars, opening),
    carFuel: taxedBefore(values.carFuel, opening),
    vans: taxedBefore(values.vans, opening),
    vanFuel: taxedBefore(values.vanFuel, opening),
    medical: taxedBefore(values.medical, opening),
  };
  const inGroups = sumPounds(Object.values(groups));
  const other = Math.max(0, subtractPounds(opening.taxed, inGroups));
  const total = addPounds(inGroups, other);
  return { ...groups, other, total, class1A: class1A(total, bik) };
}

/** The totals to date that a payment adds to. */
type ToDate = Record<BikGroup | "other", Pick<BenefitGroup, "ytd" | "reportedInYear">> &
  Record<"total" | "class1A", Pick<PeriodAndYear, "ytd">> &
  Pick<BikSummary, "opening">;

function toDateFrom(opening: OpeningBik): ToDate {
  const toDate = Object.entries(opening).map(([name, ytd]) => [
    name,
    { ytd, reportedInYear: ytd > 0 },
  ]);
  return { ...(Object.fromEntries(toDate) as ToDate), opening };
}

function otherBenefits(
  { otherPeriod, voucherPeriod, extraRow }: BikPayment,
  before: ToDate["other"] | undefined,
): BikSummary["other"] {
  const vouchers = extraRow ? 0 : (voucherPeriod ?? 0);
  const period = extraRow ? 0 : addPounds(otherPeriod, vouchers);
  const ytd = addPounds(before?.ytd, period);
  return { period, ytd, vouchers, reportedInYear: before?.reportedInYear === true || ytd > 0 };
}

/** Limits a refund so that the year-to-date contributions never fall below zero. */
function class1AOf(due: number, before: ToDate["class1A"] | undefined): PeriodAndYear {
  const period = Math.max(due, 0 - (before?.ytd ?? 0));
  return { period, ytd: addPounds(before?.ytd, period) };
}

/**
 * An irregular payment taxes the value of the days it covers, or the whole balance once all benefits have
 * ended.
 */
function irregularSpread(
  benefits: readonly ValuedDays[],
  { lastPayDay, payDay, final, opening }: BikPayment,
) {
  const paidUntil = laterDay(lastPayDay, opening?.until);
  return {
    irregularValue: irregularValueOf(benefits, paidUntil, payDay),
    final: final === true || benefits.every(({ to }) => to !== null && to <= payDay),
  };
}

/** Spreads the yearly value of each group. */
function groupsOf(payment: BikPayment, values: YearValues, toDate: ToDate | null) {
  const { payDay, freq, periodNumber, periodsCovered, final, extraRow, opening } = payment;
  const isIrregular = IRREGULAR.includes(freq);
  const { startYear } = taxYearOf(payDay);
  const spread = { freq, periodNumber, periodsCovered, final, payDay, startYear };
  return (name: BikGroup): BenefitGroup => {
    const benefits = values[name];
    const before = toDate?.[name];
    const annual = sumPounds(benefits.map(({ value }) => value));
    const toDateHere = subtractPounds(before?.ytd, toDate?.opening?.[name]);
    const done = opening
      ? addPounds(toDateHere, taxedBefore(benefits, opening))
      : (before?.ytd ?? 0);
    const isSettled = extraRow === true || annual === done;
    const share = {
      annual,
      done,
      ...spread,
      ...(isIrregular && irregularSpread(benefits, payment)),
    };
    const period = isSettled ? 0 : shareFor(share);
    const ytd = addPounds(before?.ytd, period);
    return { annual, period, ytd, reportedInYear: before?.reportedInYear === true || ytd > 0 };
  };
}

export interface BikOpeningProblem {
  error: "BIK_OPENING_UNKNOWN";
}

function isOpeningUnknown({ prior, opening }: BikPayment): boolean {
  const taxed = prior?.figuresToDate?.benefitsTaxedViaPayrollYTD ?? 0;
  return opening === undefined && prior?.opening === true && taxed > 0;
}

/** Null in a year without mandatory payrolling. */
export function bikForPayroll(payment: BikPayment & WithEstimate): BikSummary | BikProblem | null;
export function bikForPayroll(
  payment: BikPayment,
): BikSummary | BikProblem | BikOpeningProblem | null;
export function bikForPayroll(
  payment: BikPayment,
): BikSummary | BikProblem | BikOpeningProblem | null {
  const { bik, prior, payDay, leavingDay, opening } = payment;
  if (!bik?.mandatory) return null;
  if (isOpeningUnknown(payment)) return { error: "BIK_OPENING_UNKNOWN" };
  const { startYear, start } = taxYearOf(payDay);
  const employmentStart =
    payment.employmentStart && payment.employmentStart > start ? payment.employmentStart : null;
  const carRecords = payment.carRecords ?? [];
  const vanRecords = payment.vanRecords ?? [];
  const medicalRecords = payment.medicalRecords ?? [];
  const problem = carProblem(carRecords, startYear) ?? vanProblem(vanRecords, startYear);
  if (problem) return problem;

  const last = prior?.payment?.bik;
  const before = last?.taxYearStart === startYear ? last : null;
  const vehicles = { payDay, startYear, leavingDay, employmentStart, bik, before };
  const carValues = payrolledCars(carRecords, vehicles);
  const vanValues = payrolledVans(vanRecords, vehicles);
  const isMoved = Boolean(opening);
  const values = {
    cars: carValues.cars,
    carFuel: carValues.fuel,
    vans: vanValues.vans,
    vanFuel: vanValues.fuel,
    medical: medicalInYear(medicalRecords, startYear, {
      leavingDay,
      employmentStart,
      payDay,
      isMoved,
    }),
  };
  const costToEmployer = medicalCostOf(medicalRecords, { payDay, startYear });

  const toDate = before ?? (opening ? toDateFrom(openingBik(values, opening, bik)) : null);
  const groupOf = groupsOf(payment, values, toDate);
  const cars = groupOf("cars");
  const carFuel = groupOf("carFuel");
  const vans = groupOf("vans");
  const vanFuel = groupOf("vanFuel");
  const medical = groupOf("medical");
  const other = otherBenefits(payment, toDate?.other);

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
    total: { period: total, ytd: addPounds(toDate?.total.ytd, total) },
    class1A: class1AOf(class1A(subtractPounds(total, other.vouchers), bik), toDate?.class1A),
    ...(toDate?.opening && { opening: toDate.opening }),
  };
}
