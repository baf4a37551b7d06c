/** Company cars and vans: from the employee's record to the form in which the calculation takes them. */
import type { CarDetails, CarFuelCode, FuelDays } from "@quorvex/contracts/benefitInKind";
import type { CompanyCar, CompanyVan } from "@quorvex/contracts/employee";
import type { Day } from "@quorvex/contracts/payPeriod";
import { isBlank } from "../employment/starterAnswers.ts";
import { numberIn } from "../money/typedAmounts.ts";
import { fitTo } from "../rti/characterSets.ts";
import { textOf } from "../rti/fieldText.ts";
import { toAscii } from "../rti/rtiText.ts";
import { recordDay } from "./benefitYear.ts";
import type { VanDetails } from "./cashEquivalents.ts";

/** Unvalidated cars and vans, from the database, a form or a request. */
export type CarAnswers = { [Field in keyof CompanyCar]?: unknown };
export type VanAnswers = { [Field in keyof CompanyVan]?: unknown };

/** Applies to the identifier after `normaliseCarId`. */
export const CAR_ID_PATTERN = /^[A-Z0-9 ]{1,10}$/u;
/** A car registered by then has no approved CO2 figure. */
export const OLD_CAR_LAST_DAY: Day = "1997-12-31";
/** Cars of one employee in one tax year that the FPS takes. */
export const MAX_CARS = 15;
export const FUEL_CODES = ["F", "D", "A"] as const satisfies CarFuelCode[];
export const MAX_MAKE_LENGTH = 35;

/** Older records used the codes B (diesel) and E (electric), which the FPS no longer has. */
const OLDER_FUEL_CODES: Readonly<Record<string, CarFuelCode>> = { B: "D", E: "A" };
/**
 * Matches characters outside the set that all text fields of HMRC's RTI schemas allow. Removing them keeps a
 * car's make valid whichever set the 2027-28 schema uses.
 */
const MAKE_SET = /[^A-Za-z0-9 ',.()/&-]/gu;

export function normaliseCarId(id: unknown): string {
  return textOf(id).trim().toUpperCase();
}

/** The make as the FPS carries it; empty when it has no letter or digit that can be sent. */
export function fpsMake(make: unknown): string {
  const text = fitTo(MAKE_SET, toAscii(make)).slice(0, MAX_MAKE_LENGTH).trim();
  return /[A-Za-z0-9]/u.test(text) ? text : "";
}

export function isFuelCode(code: string): code is CarFuelCode {
  return FUEL_CODES.some((known) => known === code);
}

function fuelCodeOf(stored: unknown): CarFuelCode {
  const code = textOf(stored).toUpperCase();
  return isFuelCode(code) ? code : (OLDER_FUEL_CODES[code] ?? "A");
}

function fuelDaysOf(provided: unknown, withdrawn: unknown): FuelDays | null {
  const from = recordDay(provided);
  return from === null ? null : { provided: from, withdrawn: recordDay(withdrawn) };
}

/** A record's car, or the car of a form that isn't saved yet. */
export function carFromRecord(car: CarAnswers): CarDetails {
  return {
    id: normaliseCarId(car.carID),
    make: textOf(car.carMake),
    firstRegd: recordDay(car.carFirstRegd),
    co2: numberIn(car.carCO2),
    zeroEmissionsMileage: numberIn(car.carZeroEmissionsMileage),
    fuel: fuelCodeOf(car.carFuelType),
    price: numberIn(car.carPrice),
    accessories: numberIn(car.carPriceOfAccs),
    capitalContribution: numberIn(car.carCapitalContribution),
    privateUseContribution: numberIn(car.carPrivateUseContribution),
    engineSize: isBlank(car.carEngineSize) ? null : numberIn(car.carEngineSize),
    availFrom: recordDay(car.carAvailFrom),
    availTo: recordDay(car.carAvailTo),
    freeFuel: fuelDaysOf(car.freeFuelProvided, car.freeFuelWithdrawn),
  };
}

export function vanFromRecord(van: VanAnswers): VanDetails {
  return {
    id: textOf(van.vanID),
    zeroEmission: van.zeroEmission === true,
    availFrom: recordDay(van.availFrom),
    availTo: recordDay(van.availTo),
    privateUseContribution: numberIn(van.privateUseContribution),
    fuel: fuelDaysOf(van.fuelProvided, van.fuelWithdrawn),
  };
}
