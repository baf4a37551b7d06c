/** Validation of a company car record. */
import type { Day } from "@quorvex/contracts/payPeriod";
import { taxYearOf } from "../calendar/taxCalendar.ts";
import { isBlank } from "../employment/starterAnswers.ts";
import { numberIn, poundsTyped } from "../money/typedAmounts.ts";
import { textOf } from "../rti/fieldText.ts";
import { daysAvailable, recordDay } from "./benefitYear.ts";
import {
  firstBroken,
  isBefore,
  isNoDay,
  isOutside,
  isWholeBetween,
  type RecordError,
  type RecordRule,
  vehicleDay,
  type VehicleDays,
} from "./recordErrors.ts";
import {
  CAR_ID_PATTERN,
  type CarAnswers,
  fpsMake,
  isFuelCode,
  MAX_CARS,
  MAX_MAKE_LENGTH,
  normaliseCarId,
  OLD_CAR_LAST_DAY,
} from "./vehicleRecords.ts";

/**
 * CARS_TOO_MANY is the one code that no entry of CAR_RULES gives: it comes from the check by tax
 * year that follows the rules.
 */
export type CarErrorCode =
  | "CAR_ID_INVALID"
  | "CAR_ID_DUPLICATE"
  | "CAR_FIELD_INVALID"
  | "CAR_DATES_INVALID"
  | "CAR_FUEL_OUTSIDE_CAR"
  | "CAR_ZEM_REQUIRED"
  | "CAR_ENGINE_REQUIRED"
  | "CAR_END_DATE_REQUIRED"
  | "CARS_TOO_MANY";

/**
 * What the rules read, worked out once per check. The answers as typed stay beside the days
 * derived from them, since the format, range and blank tests need the raw values.
 */
interface CarFacts extends VehicleDays {
  car: CarAnswers;
  id: string;
  make: string;
  registered: Day | null;
  /**
   * False while the registration day is null. It swaps two requirements: an old car needs an
   * engine size and may leave out the CO2 figure, any other car the reverse.
   */
  isOld: boolean;
  otherIds: readonly string[];
  today: Day;
}

/**
 * A blank passes, so that a field can be optional and still have a range; whether it must be
 * filled in is a rule of its own. For CO2 from 0 to 999, a blank gives false and 1000 gives true.
 */
function isGivenOutside(value: unknown, least: number, most: number): boolean {
  return !isBlank(value) && !isWholeBetween(value, least, most);
}

function isNoAmount(value: unknown): boolean {
  const pounds = poundsTyped(value);
  // Written as a negation so that NaN is refused too: NaN >= 0 is false, whereas a plain test for
  // pounds < 0 would let it through. Zero is a valid amount.
  return !(pounds >= 0 && Number.isFinite(pounds));
}

/**
 * The order counts: each field becomes a format rule in this order, so of two malformed dates the
 * earlier one here is reported.
 */
const CAR_DATES = [
  "carFirstRegd",
  "carAvailFrom",
  "carAvailTo",
  "freeFuelProvided",
  "freeFuelWithdrawn",
] as const;
const CAR_AMOUNTS = [
  "carPriceOfAccs",
  "carCapitalContribution",
  "carPrivateUseContribution",
] as const;

/**
 * The error code, the field, the reason and a test that returns true when the rule is broken.
 */
type CarRule = RecordRule<CarFacts, CarErrorCode>;

/**
 * In priority order: the first broken rule is reported. The reasons 7937 to 7939 are the numbers of HMRC's
 * business rules for the FPS of 2027-28.
 */
const CAR_RULES: readonly CarRule[] = [
  ["CAR_ID_INVALID", "carID", "pattern", ({ id }) => !CAR_ID_PATTERN.test(id)],
  ["CAR_ID_DUPLICATE", "carID", "duplicate", ({ id, otherIds }) => otherIds.includes(id)],
  ["CAR_FIELD_INVALID", "carMake", "required", ({ make }) => make.trim() === ""],
  ["CAR_FIELD_INVALID", "carMake", "length", ({ make }) => make.length > MAX_MAKE_LENGTH],
  ["CAR_FIELD_INVALID", "carMake", "letters", ({ make }) => fpsMake(make) === ""],
  ...CAR_DATES.map((field): CarRule => [
    "CAR_DATES_INVALID",
    field,
    "FORMAT",
    ({ car }) => isNoDay(car[field]),
  ]),
  ["CAR_FIELD_INVALID", "carFirstRegd", "required", ({ registered }) => registered === null],
  ["CAR_FIELD_INVALID", "carAvailFrom", "required", ({ from }) => from === null],
  ["CAR_DATES_INVALID", "carAvailTo", "7937", ({ from, to }) => isBefore(to, from)],
  [
    "CAR_DATES_INVALID",
    "freeFuelWithdrawn",
    "7938",
    ({ fuelFrom, fuelTo }) => isBefore(fuelTo, fuelFrom),
  ],
  ["CAR_DATES_INVALID", "carFirstRegd", "7939", (car) => isBefore(car.today, car.registered)],
  [
    "CAR_DATES_INVALID",
    "carFirstRegd",
    "REGD_AFTER_AVAIL",
    ({ from, registered }) => isBefore(from, registered),
  ],
  [
    "CAR_FIELD_INVALID",
    "freeFuelWithdrawn",
    "withoutProvided",
    ({ fuelFrom, fuelTo }) => fuelFrom === null && fuelTo !== null,
  ],
  ["CAR_FUEL_OUTSIDE_CAR", "freeFuelProvided", "outside", (car) => isOutside(car.fuelFrom, car)],
  ["CAR_FUEL_OUTSIDE_CAR", "freeFuelWithdrawn", "outside", (car) => isOutside(car.fuelTo, car)],
  ["CAR_FIELD_INVALID", "carCO2", "required", ({ car, isOld }) => !isOld && isBlank(car.carCO2)],
  ["CAR_FIELD_INVALID", "carCO2", "range", ({ car }) => isGivenOutside(car.carCO2, 0, 999)],
  [
    "CAR_ZEM_REQUIRED",
    "carZeroEmissionsMileage",
    "required",
    ({ car }) => isWholeBetween(car.carCO2, 1, 50) && isBlank(car.carZeroEmissionsMileage),
  ],
  [
    "CAR_FIELD_INVALID",
    "carZeroEmissionsMileage",
    "range",
    ({ car }) => isGivenOutside(car.carZeroEmissionsMileage, 0, 9999),
  ],
  [
    "CAR_FIELD_INVALID",
    "carFuelType",
    "code",
    ({ car }) => !isFuelCode(textOf(car.carFuelType).toUpperCase()),
  ],
  ["CAR_FIELD_INVALID", "carPrice", "range", ({ car }) => numberIn(car.carPrice) <= 0],
  ...CAR_AMOUNTS.map((field): CarRule => [
    "CAR_FIELD_INVALID",
    field,
    "range",
    ({ car }) => isNoAmount(car[field]),
  ]),
  [
    "CAR_ENGINE_REQUIRED",
    "carEngineSize",
    "required",
    ({ car, isOld }) => isOld && isBlank(car.carEngineSize),
  ],
  [
    "CAR_FIELD_INVALID",
    "carEngineSize",
    "range",
    ({ car }) => isGivenOutside(car.carEngineSize, 1, 9999),
  ],
  [
    "CAR_END_DATE_REQUIRED",
    "carAvailTo",
    "required",
    ({ car, to }) => car.status === false && to === null,
  ],
];

export interface CarContext {
  /**
   * Registration may not be later than this day, and it gives the default for startYear.
   */
  today: Day;
  /** The employee's other cars: every one but that which is edited. */
  otherCars?: readonly CarAnswers[];
  /** The start year of today's tax year. */
  startYear?: number;
}

/**
 * The maximum number of tax years checked. A car without an end date is checked up to the current tax year.
 */
const MOST_YEARS = 60;

/** The first tax year in which the employee would have more cars than the FPS takes. */
function crowdedYear(
  { from, to }: { from: Day; to: Day | null },
  otherCars: readonly CarAnswers[],
  currentYear: number,
): number | null {
  // With fewer others than the maximum, this car brings the number to MAX_CARS at most, whatever
  // the dates.
  if (otherCars.length < MAX_CARS) return null;
  const first = taxYearOf(from).startYear;
  // The later of the two years, so that an open-ended car that starts in the future is still
  // checked in its first year: from 2029 with a current year of 2027, the last year is 2029.
  const last = to === null ? Math.max(first, currentYear) : taxYearOf(to).startYear;
  const others = otherCars.map((car) => [recordDay(car.carAvailFrom), recordDay(car.carAvailTo)]);
  for (let year = first; year <= Math.min(last, first + MOST_YEARS); year += 1) {
    // A car counts with a single available day in the year, so cars that replaced each other
    // within it count separately.
    const count = others.filter(([start, end]) => daysAvailable(start, end, year) > 0).length;
    // The car being checked isn't in the count, so MAX_CARS others already make one too many.
    // Years run upwards, so this is the earliest.
    if (count >= MAX_CARS) return year;
  }
  return null;
}

/**
 * Returns one error at most, or null for a valid record. The caller must leave the edited car
 * itself out of otherCars: its own ID would be found there as a duplicate, and it would count
 * twice towards the maximum.
 */
export function carRecordErrors(
  car: CarAnswers,
  { today, otherCars = [], startYear = taxYearOf(today).startYear }: CarContext,
): RecordError<CarErrorCode> | null {
  const registered = vehicleDay(car.carFirstRegd);
  const from = vehicleDay(car.carAvailFrom);
  const to = vehicleDay(car.carAvailTo);
  const broken = firstBroken(CAR_RULES, {
    car,
    id: normaliseCarId(car.carID),
    make: textOf(car.carMake),
    registered,
    isOld: registered !== null && registered <= OLD_CAR_LAST_DAY,
    from,
    to,
    fuelFrom: vehicleDay(car.freeFuelProvided),
    fuelTo: vehicleDay(car.freeFuelWithdrawn),
    otherIds: otherCars.map((other) => normaliseCarId(other.carID)),
    today,
  });
  // The years are counted only for a record that passes every rule, so an end date can't lie
  // before the start here. A missing start day has already broken a rule; testing it again narrows
  // the type for the call below.
  if (broken || from === null) return broken;
  const year = crowdedYear({ from, to }, otherCars, startYear);
  // The reason carries the start year of the crowded tax year as text, such as "2027", and no
  // field is named.
  return year === null ? null : { code: "CARS_TOO_MANY", reason: String(year) };
}
