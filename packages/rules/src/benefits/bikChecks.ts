/** Checks that the employee's cars and vans have all the details that the FPS needs. */
import type { CompanyCar, CompanyVan } from "@quorvex/contracts/employee";
import { numberIn } from "../money/typedAmounts.ts";
import { daysAvailable, recordDay } from "./benefitYear.ts";
import { isWholeBetween } from "./recordErrors.ts";
import {
  CAR_ID_PATTERN,
  fpsMake,
  MAX_CARS,
  normaliseCarId,
  OLD_CAR_LAST_DAY,
} from "./vehicleRecords.ts";

/**
 * The car or van is named so that the user can find the record; the name can be empty when the
 * record has neither an ID nor, for a car, a make.
 */
export type BikProblem =
  | { error: "BIK_CAR_INCOMPLETE"; reason: MissingCarItem; car: string }
  | { error: "BIK_CAR_UNSUPPORTED"; car: string }
  | { error: "BIK_CARS_TOO_MANY"; count: number }
  | { error: "BIK_VAN_INCOMPLETE"; reason: "availTo"; car: string };

export type MissingCarItem =
  | "make"
  | "firstRegd"
  | "id"
  | "availFrom"
  | "price"
  | "co2"
  | "availTo";

/**
 * An unknown registration date doesn't count as old, so such a car still has its CO2 figure
 * checked.
 */
function isOldCar(car: CompanyCar): boolean {
  const registered = recordDay(car.carFirstRegd);
  return registered !== null && registered <= OLD_CAR_LAST_DAY;
}

/** In priority order: the first missing item is reported. */
const CAR_ITEMS: readonly [MissingCarItem, isMissing: (car: CompanyCar) => boolean][] = [
  ["make", (car) => fpsMake(car.carMake) === ""],
  ["firstRegd", (car) => recordDay(car.carFirstRegd) === null],
  ["id", (car) => !CAR_ID_PATTERN.test(normaliseCarId(car.carID))],
  ["availFrom", (car) => recordDay(car.carAvailFrom) === null],
  ["price", (car) => numberIn(car.carPrice) <= 0],
  ["co2", (car) => !isOldCar(car) && !isWholeBetween(car.carCO2, 0, 999)],
  ["availTo", (car) => car.status === false && recordDay(car.carAvailTo) === null],
];

/**
 * An ID that is blank once normalised falls back to the make as entered, because a missing ID is
 * itself one of the reported items.
 */
function nameOf(car: CompanyCar): string {
  return normaliseCarId(car.carID) || (car.carMake ?? "");
}

/** Cars that are not available in the tax year are not looked at, however incomplete. */
export function carProblem(cars: readonly CompanyCar[], startYear: number): BikProblem | null {
  // A car without a start date has to stay in here, or its missing availFrom would go unreported.
  const inYear = cars.filter(
    (car) => daysAvailable(recordDay(car.carAvailFrom), recordDay(car.carAvailTo), startYear) > 0,
  );
  // The order of the cars comes before the order of the items: a later car's missing make waits
  // until the first car is complete.
  for (const car of inYear) {
    const missing = CAR_ITEMS.find(([, isMissing]) => isMissing(car));
    if (missing) return { error: "BIK_CAR_INCOMPLETE", reason: missing[0], car: nameOf(car) };
  }
  // Old cars get this far because the co2 item lets them pass; a missing price or ID is still
  // reported first.
  const old = inYear.find(isOldCar);
  if (old) return { error: "BIK_CAR_UNSUPPORTED", car: nameOf(old) };
  const count = inYear.length;
  return count > MAX_CARS ? { error: "BIK_CARS_TOO_MANY", count } : null;
}

export function vanProblem(vans: readonly CompanyVan[], startYear: number): BikProblem | null {
  // An undefined status isn't treated as ended, hence the comparison with false.
  const open = vans.find(
    (van) =>
      van.status === false &&
      recordDay(van.availTo) === null &&
      daysAvailable(recordDay(van.availFrom), null, startYear) > 0,
  );
  return open ? { error: "BIK_VAN_INCOMPLETE", reason: "availTo", car: open.vanID ?? "" } : null;
}
