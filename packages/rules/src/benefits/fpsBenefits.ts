/** Which items of the Benefits group the FPS of a payment reports from 2027-28, by HMRC's business rules. */
import type { BenefitGroup, BikSummary, PayrolledCar } from "@quorvex/contracts/benefitInKind";
import type { FpsBenefits, FpsCar, FpsVehicleAmounts } from "@quorvex/contracts/fpsBenefits";
import type { Day } from "@quorvex/contracts/payPeriod";
import { taxYearFromStart } from "../calendar/taxCalendar.ts";
import { isInTaxYear } from "./benefitYear.ts";
import { taxedFuelOf, wholeCo2 } from "./cashEquivalents.ts";
import { fpsMake, MAX_CARS, OLD_CAR_LAST_DAY } from "./vehicleRecords.ts";

/** Pounds: the most that the item of the FPS takes. */
const MOST_CAPITAL_CONTRIBUTION = 5_000;

/** Once reported, a group stays on every later FPS of the year, also when its year to date is 0 again. */
function wasSent({ ytd, reportedInYear }: Pick<BenefitGroup, "ytd" | "reportedInYear">): boolean {
  return ytd > 0 || reportedInYear;
}

function clamped(day: Day | null, startYear: number): Day {
  const { start, end } = taxYearFromStart(startYear);
  if (day === null || day < start) return start;
  return day > end ? end : day;
}

function fpsFuel(car: PayrolledCar, startYear: number): Pick<FpsCar, "freeFuel"> {
  const fuel = taxedFuelOf(car);
  if (!fuel) return {};
  const withdrawn = fuel.withdrawn ?? car.availTo;
  return {
    freeFuel: {
      provided: clamped(fuel.provided, startYear),
      cashEquiv: car.fuelCashEquiv,
      ...(withdrawn && isInTaxYear(withdrawn, startYear) && { withdrawn }),
    },
  };
}

/** The car's own cash equivalent is that of the whole year. */
function fpsCar(car: PayrolledCar, startYear: number): FpsCar {
  const co2 = wholeCo2(car);
  const { id, firstRegd, accessories, capitalContribution, privateUseContribution } = car;
  const { availTo, engineSize } = car;
  const isOld = firstRegd !== null && firstRegd <= OLD_CAR_LAST_DAY;
  return {
    make: fpsMake(car.make),
    firstRegd,
    co2,
    ...(co2 >= 1 && co2 <= 50 && { zeroEmissionsMileage: Math.ceil(car.zeroEmissionsMileage) }),
    fuel: car.fuel,
    ...(id !== "" && { id }),
    amendment: car.amendment ? "yes" : "no",
    price: car.priceForBenefit,
    ...(accessories > 0 && { priceOfAccs: accessories }),
    ...(capitalContribution > 0 && {
      capContribn: Math.min(capitalContribution, MOST_CAPITAL_CONTRIBUTION),
    }),
    ...(privateUseContribution > 0 && { privUseContribn: privateUseContribution }),
    availFrom: clamped(car.availFrom, startYear),
    cashEquiv: car.cashEquiv,
    ...(availTo && isInTaxYear(availTo, startYear) && { availTo }),
    ...(isOld && engineSize && { engineSize: Math.floor(engineSize) }),
    ...fpsFuel(car, startYear),
  };
}

/**
 * The cars behind this payment's amount. If the amount is zero, cars are reported only after an amendment.
 */
function carsToReport({ cars, carFuel }: BikSummary): PayrolledCar[] {
  if (cars.period !== 0 || carFuel.period !== 0) return cars.list;
  if (!cars.list.some(({ amendment }) => amendment)) return [];
  return cars.list.filter((car) => car.cashEquiv > 0 || taxedFuelOf(car) !== null || car.amendment);
}

function fuelAmounts(
  fuel: BenefitGroup,
  hasFuel: boolean,
): Pick<FpsVehicleAmounts, "cashEquivFuel" | "cashEquivFuelYTD"> {
  const isReported = fuel.period !== 0 || hasFuel;
  return {
    ...(isReported && { cashEquivFuel: fuel.period }),
    ...((isReported || wasSent(fuel)) && { cashEquivFuelYTD: fuel.ytd }),
  };
}

/**
 * A listed car must be reported with an amount, and so must its fuel, even if it is 0.00 (rules 7992, 7993).
 */
function fpsCars(summary: BikSummary): FpsBenefits["cars"] {
  const { cars, carFuel, taxYearStart } = summary;
  if (!wasSent(cars) && !wasSent(carFuel)) return undefined;
  const reported = carsToReport(summary).slice(0, MAX_CARS);
  const hasFuel = reported.some((car) => taxedFuelOf(car) !== null);
  return {
    list: reported.map((car) => fpsCar(car, taxYearStart)),
    ...(reported.length > 0 && { cashEquiv: cars.period }),
    cashEquivYTD: cars.ytd,
    ...fuelAmounts(carFuel, hasFuel),
  };
}

function fpsVans({ vans, vanFuel }: BikSummary): FpsBenefits["vans"] {
  if (!wasSent(vans) && !wasSent(vanFuel)) return undefined;
  return {
    ...(vans.period !== 0 && { cashEquiv: vans.period }),
    cashEquivYTD: vans.ytd,
    ...fuelAmounts(vanFuel, false),
  };
}

/** An amount must be reported together with the cost to the employer (rule 8015). */
function fpsMedical({ medical }: BikSummary): FpsBenefits["privateMedical"] {
  if (!wasSent(medical)) return undefined;
  const { period, ytd } = medical;
  const costToEmployer = Math.max(0, medical.costToEmployer);
  return { ...(period !== 0 && { costToEmployer, cashEquiv: period }), cashEquivYTD: ytd };
}

function fpsOther({ other }: BikSummary): FpsBenefits["other"] {
  if (!wasSent(other)) return undefined;
  return { ...(other.period !== 0 && { period: other.period }), ytd: other.ytd };
}

/** Null when the payment has no Benefits group. */
export function fpsBenefitsV2(summary: BikSummary | null | undefined): FpsBenefits | null {
  if (!summary) return null;
  const cars = fpsCars(summary);
  const vans = fpsVans(summary);
  const privateMedical = fpsMedical(summary);
  const other = fpsOther(summary);
  if (!cars && !vans && !privateMedical && !other) return null;

  const ofThisPayment = [
    cars?.cashEquiv,
    cars?.cashEquivFuel,
    vans?.cashEquiv,
    vans?.cashEquivFuel,
    privateMedical?.cashEquiv,
    other?.period,
  ];
  // Any amount for this payment must be reported together with the total and the Class 1A, even if those are
  // 0.00 or negative (rules 7995, 8002, 8017, 8068 to 8079).
  const hasAmount = ofThisPayment.some((amount) => amount !== undefined);
  const { total, class1A } = summary;
  return {
    ...(cars && { cars }),
    ...(vans && { vans }),
    ...(privateMedical && { privateMedical }),
    ...(other && { other }),
    class1A: { ...(hasAmount && { period: class1A.period }), ytd: class1A.ytd },
    ...(hasAmount && { periodTotal: total.period }),
  };
}
