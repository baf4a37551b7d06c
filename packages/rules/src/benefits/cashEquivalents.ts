/** The yearly taxable values of company cars, vans and their fuel (ITEPA 2003 ss. 120 to 164, booklet 480). */
import type { CarDetails, CarValue, FuelDays } from "@quorvex/contracts/benefitInKind";
import type { Day } from "@quorvex/contracts/payPeriod";
import type { BenefitInKindConfig } from "@quorvex/contracts/taxYearConfig";
import { penceOf, poundsOf } from "../money/pounds.ts";
import {
  daysAvailable,
  daysInTaxYear,
  earlierDay,
  laterDay,
  type ValuedDays,
} from "./benefitYear.ts";

/** A van as the calculation takes it. */
export interface VanDetails {
  id: string;
  zeroEmission: boolean;
  availFrom: Day | null;
  availTo: Day | null;
  privateUseContribution: number;
  fuel: FuelDays | null;
}

export interface VanValue {
  days: number;
  cashEquiv: number;
  fuelCashEquiv: number;
}

type Emissions = Pick<CarDetails, "co2" | "zeroEmissionsMileage" | "fuel">;
type CarRates = BenefitInKindConfig["car"];

export function wholeCo2({ co2 }: Pick<CarDetails, "co2">): number {
  return Math.max(0, Math.floor(co2));
}

function percentBeforeDiesel(co2: number, zeroEmissionsMileage: number, rates: CarRates): number {
  if (co2 === 0) return rates.zero;
  if (co2 <= 50) {
    const miles = Math.ceil(zeroEmissionsMileage);
    const band = rates.lowEmission.find(({ minMiles }) => minMiles <= miles);
    return (band ?? rates.lowEmission.at(-1))?.pct ?? rates.base75;
  }
  if (co2 < 75) {
    return rates.midBands.find(({ from, to }) => from <= co2 && co2 <= to)?.pct ?? rates.base75;
  }
  return rates.base75 + Math.floor(co2 / 5) - 15;
}

/** The appropriate percentage of a car. */
export function carAppropriatePercent(car: Emissions, { car: rates }: BenefitInKindConfig): number {
  const co2 = wholeCo2(car);
  const paysSupplement = car.fuel === "D" && co2 > 0;
  const percent = percentBeforeDiesel(co2, car.zeroEmissionsMileage, rates);
  return Math.min(rates.max, percent + (paysSupplement ? rates.dieselSupplement : 0));
}

/** The fuel that is a benefit: electricity is no fuel, so a car without emissions has none (EIM25560). */
export function taxedFuelOf(car: Pick<CarDetails, "co2" | "freeFuel">): FuelDays | null {
  return wholeCo2(car) > 0 ? car.freeFuel : null;
}

/**
 * A yearly value pro rata for the days available, minus what the employee paid, rounded down to whole pounds.
 * `value` is in hundredths of a penny, so that a percentage of pence is an integer.
 */
function poundsForDays(value: number, days: number, startYear: number, paidPence = 0): number {
  const yearDays = daysInTaxYear(startYear);
  const penceTimesYear = value * days - paidPence * 100 * yearDays;
  return Math.max(0, Math.floor(penceTimesYear / (10_000 * yearDays)));
}

type Span = Pick<ValuedDays, "from" | "to">;

/** Fuel counts on the days on which the vehicle itself is available. */
export function fuelSpan(
  fuel: FuelDays,
  vehicle: { availFrom: Day | null; availTo: Day | null },
): Span {
  return {
    from: laterDay(fuel.provided, vehicle.availFrom),
    to: earlierDay(fuel.withdrawn, vehicle.availTo),
  };
}

function poundsForSpan(value: number, { from, to }: Span, startYear: number): number {
  return poundsForDays(value, daysAvailable(from, to, startYear), startYear);
}

export function carCashEquivalent(
  car: CarDetails,
  bik: BenefitInKindConfig,
  startYear: number,
): CarValue {
  const percent = carAppropriatePercent(car, bik);
  const capital = Math.min(car.capitalContribution, bik.car.capitalContributionCap);
  const price = Math.max(0, penceOf(car.price) + penceOf(car.accessories) - penceOf(capital));
  const days = daysAvailable(car.availFrom, car.availTo, startYear);
  const paid = penceOf(car.privateUseContribution);
  const fuel = taxedFuelOf(car);
  const fuelValue = penceOf(bik.carFuelMultiplier) * percent;
  return {
    percent,
    priceForBenefit: poundsOf(price),
    days,
    cashEquiv: poundsForDays(price * percent, days, startYear, paid),
    fuelCashEquiv: fuel ? poundsForSpan(fuelValue, fuelSpan(fuel, car), startYear) : 0,
  };
}

export function vanCashEquivalent(
  van: VanDetails,
  bik: BenefitInKindConfig,
  startYear: number,
): VanValue {
  const days = daysAvailable(van.availFrom, van.availTo, startYear);
  if (van.zeroEmission) return { days, cashEquiv: 0, fuelCashEquiv: 0 };
  const paid = penceOf(van.privateUseContribution);
  const fuelValue = penceOf(bik.vanFuelCharge) * 100;
  return {
    days,
    cashEquiv: poundsForDays(penceOf(bik.vanCharge) * 100, days, startYear, paid),
    fuelCashEquiv: van.fuel ? poundsForSpan(fuelValue, fuelSpan(van.fuel, van), startYear) : 0,
  };
}
