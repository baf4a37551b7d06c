/*
 * Checks the way of a vehicle record from raw answers to an error or to the values that the
 * calculation takes. Most cases spread one change over a valid base car or van, so the expected
 * error comes from that change alone. The validators get the raw record and return null or one
 * error, even where several rules are broken. The remaining tests cover the conversion of stored
 * cars, the make as it is sent, and the wording of a refusal.
 */
import { describe, expect, test } from "vitest";
import { carRecordErrors } from "./carErrors.ts";
import { vehicleRefusal } from "./recordRefusals.ts";
import { vanRecordErrors } from "./vanErrors.ts";
import { type CarAnswers, carFromRecord, fpsMake, type VanAnswers } from "./vehicleRecords.ts";

/**
 * Valid as it stands, though untidy on purpose: the ID has outer blanks and small letters, the
 * price is text and the fuel code is lower case. A row that changes nothing therefore still tests
 * the normalising.
 */
const car: CarAnswers = {
  status: true,
  carID: " ab12 cde ",
  carMake: "Ford Focus",
  carFirstRegd: "2025-03-01",
  carCO2: 120,
  carFuelType: "a",
  carPrice: "30000",
  carAvailFrom: "2026-04-06",
};
/**
 * Registered before the end of 1997, so a blank CO2 is allowed but an engine size is needed. The
 * rows below use it with and without one.
 */
const oldCar = { carFirstRegd: "1990-05-01", carAvailFrom: "1990-05-01", carCO2: "" };
/**
 * Fixed, so that the rule against a future registration doesn't depend on the clock: 2027-06-16 is
 * one day too late.
 */
const today = "2027-06-15";

// Values on the edge of what is allowed, such as a make of 35 characters or fuel withdrawn on the
// car's last day. A CO2 of 0 or 120 passes without a mileage, whereas 50 is refused below; a
// mileage of 0 counts as an answer.
test.each<[string, CarAnswers]>([
  ["a car as forms send it", {}],
  ["the largest CO2", { carCO2: 999 }],
  ["the largest mileage", { carCO2: 30, carZeroEmissionsMileage: 9999 }],
  ["no mileage of electricity", { carCO2: 30, carZeroEmissionsMileage: 0 }],
  ["an electric car", { carCO2: 0 }],
  ["an old car with its engine", { ...oldCar, carEngineSize: 9999 }],
  ["the longest make", { carMake: "M".repeat(35) }],
  [
    "fuel to the car's last day",
    {
      carAvailTo: "2026-09-30",
      freeFuelProvided: "2026-04-06",
      freeFuelWithdrawn: "2026-09-30",
    },
  ],
])("%s is accepted", (_name, change) => {
  // No otherCars are passed here, so the validator has to work without them.
  expect(carRecordErrors({ ...car, ...change }, { today })).toBeNull();
});

// Some rows break two rules to fix which one is reported. In the 7937 row both the car and its
// fuel end before they start, and the car's error wins. A registration on 2027-06-16 is after
// today and also after availFrom, and 7939 wins. A CO2 of "" is missing, but " " is out of range.
test.each<[code: string, field: string, reason: string, CarAnswers]>([
  ["CAR_ID_INVALID", "carID", "pattern", { carID: "AB-12" }],
  ["CAR_ID_INVALID", "carID", "pattern", { carID: undefined }],
  ["CAR_ID_DUPLICATE", "carID", "duplicate", { carID: "car07" }],
  ["CAR_FIELD_INVALID", "carMake", "required", { carMake: "  " }],
  ["CAR_FIELD_INVALID", "carMake", "length", { carMake: "M".repeat(36) }],
  ["CAR_FIELD_INVALID", "carMake", "letters", { carMake: "福特" }],
  ["CAR_DATES_INVALID", "carFirstRegd", "FORMAT", { carFirstRegd: "01/04/2026" }],
  ["CAR_DATES_INVALID", "carAvailTo", "FORMAT", { carAvailTo: "2026-02-30" }],
  ["CAR_DATES_INVALID", "carAvailFrom", "FORMAT", { carAvailFrom: "2026-04-06T00:00:00Z" }],
  ["CAR_FIELD_INVALID", "carFirstRegd", "required", { carFirstRegd: null }],
  ["CAR_FIELD_INVALID", "carAvailFrom", "required", { carAvailFrom: "" }],
  [
    "CAR_DATES_INVALID",
    "carAvailTo",
    "7937",
    {
      carAvailTo: "2026-04-05",
      freeFuelProvided: "2026-06-01",
      freeFuelWithdrawn: "2026-05-01",
    },
  ],
  [
    "CAR_DATES_INVALID",
    "freeFuelWithdrawn",
    "7938",
    {
      freeFuelProvided: "2026-06-01",
      freeFuelWithdrawn: "2026-05-01",
    },
  ],
  ["CAR_DATES_INVALID", "carFirstRegd", "7939", { carFirstRegd: "2027-06-16" }],
  ["CAR_DATES_INVALID", "carFirstRegd", "REGD_AFTER_AVAIL", { carFirstRegd: "2026-04-07" }],
  [
    "CAR_FIELD_INVALID",
    "freeFuelWithdrawn",
    "withoutProvided",
    { freeFuelWithdrawn: "2026-05-01" },
  ],
  ["CAR_FUEL_OUTSIDE_CAR", "freeFuelProvided", "outside", { freeFuelProvided: "2026-04-05" }],
  [
    "CAR_FUEL_OUTSIDE_CAR",
    "freeFuelWithdrawn",
    "outside",
    {
      carAvailTo: "2026-09-30",
      freeFuelProvided: "2026-04-06",
      freeFuelWithdrawn: "2026-10-01",
    },
  ],
  ["CAR_FIELD_INVALID", "carCO2", "required", { carCO2: "" }],
  ["CAR_FIELD_INVALID", "carCO2", "range", { carCO2: " " }],
  ["CAR_FIELD_INVALID", "carCO2", "range", { carCO2: 120.5 }],
  ["CAR_FIELD_INVALID", "carCO2", "range", { ...oldCar, carCO2: 1000 }],
  ["CAR_ZEM_REQUIRED", "carZeroEmissionsMileage", "required", { carCO2: 50 }],
  ["CAR_FIELD_INVALID", "carZeroEmissionsMileage", "range", { carZeroEmissionsMileage: "many" }],
  ["CAR_FIELD_INVALID", "carFuelType", "code", { carFuelType: "E" }],
  ["CAR_FIELD_INVALID", "carPrice", "range", { carPrice: 0 }],
  ["CAR_FIELD_INVALID", "carCapitalContribution", "range", { carCapitalContribution: -1 }],
  ["CAR_ENGINE_REQUIRED", "carEngineSize", "required", oldCar],
  ["CAR_FIELD_INVALID", "carEngineSize", "range", { carEngineSize: 0 }],
  ["CAR_END_DATE_REQUIRED", "carAvailTo", "required", { status: false }],
])("%s of %s: %s", (code, field, reason, change) => {
  // Differs from the row's "car07" in case and a leading blank, so the duplicate is found only if
  // both IDs are normalised. The other rows get this car too, and it must not disturb them.
  const context = { today, otherCars: [{ carID: " CAR07" }] };
  expect(carRecordErrors({ ...car, ...change }, context)).toEqual({ code, field, reason });
});

test("an employee has at most 15 cars in a tax year", () => {
  // The IDs C0 to C14 differ from one another and from the base car's, so no duplicate error can
  // hide the limit.
  const others = Array.from({ length: 15 }, (_, index) => ({ ...car, carID: `C${index}` }));
  const check = (otherCars: CarAnswers[]) => carRecordErrors(car, { today, otherCars });
  // Fourteen others and the car itself make 15, which is still allowed; all 15 others make 16.
  expect(check(others.slice(1))).toBeNull();
  expect(check(others)).toEqual({ code: "CARS_TOO_MANY", reason: "2026" });
  const [first, ...rest] = others;
  // An end on 5 April takes the first car out of the 2026 tax year, which leaves 15 in it.
  expect(check([{ ...first, carAvailTo: "2026-04-05" }, ...rest])).toBeNull();
  // In 2026 the car is now alone, but it has no end date and so runs on into 2027, where it meets
  // the 15 others. The reason names the year that is too full, not the one in which the car
  // starts.
  const crowdedLater = others.map((other) => ({ ...other, carAvailFrom: "2027-04-06" }));
  expect(check(crowdedLater)).toMatchObject({ reason: "2027" });
});

/**
 * The end date is set so that a fuel date can fall outside on either side: 2026-04-05 is a day too
 * early and 2026-10-01 a day too late.
 */
const van: VanAnswers = { availFrom: "2026-04-06", availTo: "2026-09-30" };
// A null code marks an accepted van. Unlike a car, a van may have a fuel withdrawal without a
// start. In the fuel order row both dates lie within the van's days, so nothing but their order is
// wrong.
test.each<[string | null, string, string, VanAnswers]>([
  [null, "", "", {}],
  [null, "", "", { fuelWithdrawn: "2026-09-30" }],
  ["VANS_BAD_DATE", "fuelProvided", "FORMAT", { fuelProvided: "April" }],
  ["VANS_BAD_DATE", "availFrom", "required", { availFrom: null }],
  ["VANS_END_BEFORE_START", "availTo", "order", { availTo: "2026-04-05" }],
  [
    "VANS_END_BEFORE_START",
    "fuelWithdrawn",
    "order",
    { fuelProvided: "2026-06-01", fuelWithdrawn: "2026-05-31" },
  ],
  ["VANS_FUEL_OUTSIDE_VAN", "fuelProvided", "outside", { fuelProvided: "2026-04-05" }],
  ["VANS_FUEL_OUTSIDE_VAN", "fuelWithdrawn", "outside", { fuelWithdrawn: "2026-10-01" }],
  ["VANS_END_DATE_REQUIRED", "availTo", "required", { status: false, availTo: "" }],
])("a van: %s %s %s", (code, field, reason, change) => {
  const error = code === null ? null : { code, field, reason };
  expect(vanRecordErrors({ ...van, ...change })).toEqual(error);
});

describe("records of the older car form", () => {
  // Reading a stored record is more lenient than validating one: E becomes A here, while the
  // validator refuses a car with E. A missing code falls back to A.
  test.each([
    ["B", "D"],
    ["E", "A"],
    ["f", "F"],
    [undefined, "A"],
  ])("fuel code %s is read as %s", (carFuelType, fuel) => {
    expect(carFromRecord({ carFuelType }).fuel).toBe(fuel);
  });

  // A price with a comma isn't parsed and becomes 0 rather than 12000. A blank engine size stays
  // null, so that it can be told from a typed 0, which the validator refuses.
  test("missing values default to zero or empty", () => {
    expect(
      carFromRecord({ carID: " ab1 ", carPrice: "12,000", carAvailFrom: new Date("2026-04-06") }),
    ).toEqual({
      id: "AB1",
      make: "",
      firstRegd: null,
      co2: 0,
      zeroEmissionsMileage: 0,
      fuel: "A",
      price: 0,
      accessories: 0,
      capitalContribution: 0,
      privateUseContribution: 0,
      engineSize: null,
      availFrom: "2026-04-06",
      availTo: null,
      freeFuel: null,
    });
  });
});

// Accents are reduced to plain letters and the plus sign is dropped. A lone dash leaves no letter
// or digit, so the result is empty.
test("a make is reduced to the characters that HMRC accepts", () => {
  expect(["Škoda Octavia", "VW ID.3 Pro+", "  Lynk & Co 01 ", "—"].map(fpsMake)).toEqual([
    "Skoda Octavia",
    "VW ID.3 Pro",
    "Lynk & Co 01",
    "",
  ]);
});

test("a refusal names the field and the reason in both languages", () => {
  // The literal types are needed because code, field and reason are unions, which a plain string
  // wouldn't fit.
  const range = { code: "CAR_FIELD_INVALID", field: "carPrice", reason: "range" } as const;
  expect(vehicleRefusal(range)).toEqual({
    ...range,
    tr: "Araç: liste fiyatı geçersiz (izin verilen aralığın dışında).",
    en: "Car: list price is not valid (out of range).",
  });
});
