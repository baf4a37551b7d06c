/** The cars and vans that a payment payrolls, with their values in the tax year. */
import type {
  BikSummary,
  CarDetails,
  CarValue,
  FuelDays,
  PayrolledCar,
} from "@quorvex/contracts/benefitInKind";
import type { CompanyCar, CompanyVan } from "@quorvex/contracts/employee";
import type { Day } from "@quorvex/contracts/payPeriod";
import type { BenefitInKindConfig } from "@quorvex/contracts/taxYearConfig";
import { daysAvailable, earlierDay, laterDay, type ValuedDays } from "./benefitYear.ts";
import {
  carCashEquivalent,
  fuelSpan,
  taxedFuelOf,
  vanCashEquivalent,
  type VanDetails,
} from "./cashEquivalents.ts";
import { carFromRecord, vanFromRecord } from "./vehicleRecords.ts";

/**
 * The fields split in two: employmentStart and leavingDay limit each vehicle to the job, and the
 * rest place the payment in its year. Both functions that take this type gather the job days with
 * a rest pattern, so a new field lands there unless it is named.
 */
export interface VehiclePayment {
  payDay: Day;
  startYear: number;
  leavingDay?: Day | null;
  /** Set if the job begins in the tax year. */
  employmentStart?: Day | null;
  bik: BenefitInKindConfig;
  /** The summary of the previous payment in this tax year. */
  before: BikSummary | null;
}

interface Availability {
  availFrom: Day | null;
  availTo: Day | null;
}

function isInYear({ availFrom, availTo }: Availability, startYear: number): boolean {
  return daysAvailable(availFrom, availTo, startYear) > 0;
}

/**
 * A vehicle with no first day counts as begun. The days compare as text, which gives date order
 * only because they are written year first. A vehicle that starts on the payday itself has begun.
 */
function hasBegun({ availFrom }: Availability, payDay: Day): boolean {
  return availFrom === null || availFrom <= payDay;
}

type JobDays = Pick<VehiclePayment, "employmentStart" | "leavingDay">;

/**
 * Limits the fuel days to the job. A null withdrawn day means that the fuel runs as long as the
 * vehicle does, and it stays null unless there is a leaving day.
 */
function fuelWithin(
  fuel: FuelDays | null,
  vehicleEnd: Day | null,
  { employmentStart, leavingDay }: JobDays,
): FuelDays | null {
  if (!fuel) return null;
  const provided = laterDay(fuel.provided, employmentStart) ?? fuel.provided;
  // The vehicle's own end stands in for a missing withdrawn day before the leaving day is applied.
  // With a car that ends on 2026-09-30 and a leaving day of 2026-12-31, the fuel ends on
  // 2026-09-30, not in December.
  const withdrawn = leavingDay
    ? earlierDay(fuel.withdrawn ?? vehicleEnd, leavingDay)
    : fuel.withdrawn;
  return { provided, withdrawn };
}

function availableWithin({ availFrom, availTo }: Availability, job: JobDays): Availability {
  return {
    availFrom: laterDay(availFrom, job.employmentStart),
    availTo: earlierDay(availTo, job.leavingDay),
  };
}

function carWithin(car: CarDetails, job: JobDays): CarDetails {
  // Takes the car's end from the record, before the job limits it, because fuelWithin applies the
  // leaving day itself.
  const freeFuel = fuelWithin(car.freeFuel, car.availTo, job);
  return { ...car, ...availableWithin(car, job), freeFuel };
}

function vanWithin(van: VanDetails, job: JobDays): VanDetails {
  return { ...van, ...availableWithin(van, job), fuel: fuelWithin(van.fuel, van.availTo, job) };
}

/** A car's FPS details as one string, for detecting changes. Missing details count as empty. */
function reportedDetails(car: CarDetails): string {
  const fuel = taxedFuelOf(car);
  // Values are compared as text, so 45000 and "45000" are the same, but 0 differs from a missing
  // value. A field left out of this list can change without the car being marked as amended.
  const details = [
    car.make,
    car.firstRegd,
    car.co2,
    car.zeroEmissionsMileage,
    car.fuel,
    car.price,
    car.accessories,
    car.capitalContribution,
    car.privateUseContribution,
    car.availFrom,
    car.availTo,
    car.engineSize,
    fuel?.provided,
    fuel?.withdrawn,
  ];
  // JSON keeps the items apart: joined without separators, "ab" and "" would look the same as "a"
  // and "b".
  return JSON.stringify(details.map((detail) => String(detail ?? "")));
}

/**
 * Compares the car with the entry of the same id in the previous payment's list. A car that is not
 * in that list is new, not amended, and an empty id matches nothing.
 */
function isAmended(car: CarDetails, reported: readonly PayrolledCar[]): boolean {
  const last = reported.find(({ id }) => id !== "" && id === car.id);
  return last !== undefined && reportedDetails(last) !== reportedDetails(car);
}

/**
 * While the amounts of removed cars are being reversed, the FPS still needs a car listed with them: one that
 * starts later in the year, or else the cars reported last.
 */
function carsBesideBalance(
  carsOfYear: readonly PayrolledCar[],
  before: BikSummary | null,
): PayrolledCar[] {
  // With no car or fuel amount taken so far there is nothing to reverse, so the list stays empty.
  // Either total alone is enough to need a car.
  if (!before || (before.cars.ytd === 0 && before.carFuel.ytd === 0)) return [];
  if (carsOfYear.length > 0) return [...carsOfYear];
  // These cars repeat what was last reported, so an amendment mark carried over from then must be
  // cleared.
  return before.cars.list.map((car) => ({ ...car, amendment: false }));
}

type Valued = Availability & Pick<CarValue, "cashEquiv" | "fuelCashEquiv">;

function valuedVehicle({ cashEquiv, availFrom, availTo }: Valued): ValuedDays {
  return { value: cashEquiv, from: availFrom, to: availTo };
}

function valuedFuel(vehicle: Valued & { fuel: FuelDays | null }): ValuedDays[] {
  const { fuel, fuelCashEquiv } = vehicle;
  // No fuel gives an empty list rather than a zero value, so flatMap adds nothing for that
  // vehicle.
  return fuel ? [{ value: fuelCashEquiv, ...fuelSpan(fuel, vehicle) }] : [];
}

export interface PayrolledCars {
  cars: ValuedDays[];
  fuel: ValuedDays[];
  list: PayrolledCar[];
}

/**
 * Limits each car to the job, drops those with no days in the tax year, values the others and then
 * keeps those begun by the payday. Only begun cars give values to spread, while the list may also
 * hold later or earlier cars when amounts need reversing.
 */
export function payrolledCars(
  records: readonly CompanyCar[],
  { payDay, startYear, bik, before, ...job }: VehiclePayment,
): PayrolledCars {
  // The job limits come first, so the year check, the value and the comparison all use the same
  // days. A leaving day that gives an open-ended car its end therefore marks it as amended if the
  // last report had no end.
  const carsOfYear = records
    .map((record) => carWithin(carFromRecord(record), job))
    .filter((car) => isInYear(car, startYear))
    .map((car) => ({
      ...car,
      ...carCashEquivalent(car, bik, startYear),
      amendment: isAmended(car, before?.cars.list ?? []),
    }));
  const begun = carsOfYear.filter((car) => hasBegun(car, payDay));
  return {
    cars: begun.map(valuedVehicle),
    fuel: begun.flatMap((car) => valuedFuel({ ...car, fuel: taxedFuelOf(car) })),
    list: begun.length > 0 ? begun : carsBesideBalance(carsOfYear, before),
  };
}

export interface PayrolledVans {
  vans: ValuedDays[];
  fuel: ValuedDays[];
  count: number;
}

/**
 * Follows the same steps as for cars, but returns a count in place of a list, so there is no
 * amendment check and no entry to keep while amounts are reversed.
 */
export function payrolledVans(
  records: readonly CompanyVan[],
  { payDay, startYear, bik, ...job }: VehiclePayment,
): PayrolledVans {
  const begun = records
    .map((record) => vanWithin(vanFromRecord(record), job))
    .filter((van) => isInYear(van, startYear) && hasBegun(van, payDay))
    .map((van) => ({ ...van, ...vanCashEquivalent(van, bik, startYear) }));
  return {
    vans: begun.map(valuedVehicle),
    fuel: begun.flatMap(valuedFuel),
    count: begun.length,
  };
}
