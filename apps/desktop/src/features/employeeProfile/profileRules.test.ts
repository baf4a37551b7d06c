/*
 * Checks the rules behind the employee page's forms and cards: which statutory cards open, what a
 * leave pays, how vehicles and benefits are validated, and what a save sends. The rules are called
 * directly with plain objects, without rendering anything. Where a rule takes the current day, it
 * gets the fixed `TODAY`, so the results do not move with the clock.
 */
import { expect, test } from "vitest";
import {
  benefitErrors,
  benefitFormOf,
  withCategoryDefaults,
  withFrequency,
} from "./benefits/benefitForm.ts";
import { leaveChanges } from "../statutoryForms/leaveChanges.ts";
import { carError, carFormOf, nextCarId } from "./benefits/carForm.ts";
import { vanFormOf, vansError } from "./benefits/vanForm.ts";
import { paymentProblem, roundedAsTyped } from "./pension/contributions.ts";
import { isStatutoryPayCardEnabled, leaveFigures, MENU_ORDER } from "./statutory/statutoryState.ts";
import { texts } from "./texts.ts";

const t = texts.en;
const TODAY = "2026-11-10";
const leave = (startDate: string, endDate: string) => ({ status: true, startDate, endDate });
/**
 * The leave runs to 30 June 2027 and `to` is the day up to which it has been paid. Paid to 5
 * November, the card stays open for the rest; paid to the last day, nothing opens.
 */
const leaverPaidTo = (to: string) => ({
  status: "inactive" as const,
  leavingDetails: { status: true },
  statutoryMaternityPay: leave("2026-10-01", "2027-06-30"),
  statutoryPaidTo: { smp: { leaveStart: "2026-10-01", to } },
});

// The dates sit right at the edges of `TODAY`: a leave that ends on that day still counts as
// running and leaves only its own card, while one that ended the day before opens the whole menu
// again.
test.each([
  ["a running leave", { statutoryMaternityPay: leave("2026-10-01", TODAY) }, ["smp"]],
  ["a leave to come", { statutoryMaternityPay: leave("2026-11-11", "2027-08-11") }, ["smp", "ssp"]],
  ["a finished leave", { statutoryMaternityPay: leave("2026-10-01", "2026-11-09") }, MENU_ORDER],
  [
    "past sickness",
    { statutorySickPay: { status: true, absences: [{ start: "2026-11-02", end: "2026-11-06" }] } },
    MENU_ORDER,
  ],
  [
    "open sickness",
    { statutorySickPay: { status: false, absences: [{ start: "2026-11-02", end: null }] } },
    MENU_ORDER,
  ],
  [
    "open sickness that a finished leave has ended",
    {
      statutorySickPay: { absences: [{ start: "2026-09-01", end: null }] },
      statutoryMaternityPay: leave("2026-10-01", "2026-11-09"),
    },
    MENU_ORDER,
  ],
  [
    "a running leave that is paid on top of the salary",
    { statutoryPaternityPay: leave("2026-11-02", "2026-11-15") },
    ["ssp", "spp"],
  ],
  ["an off-payroll worker", { offPayrollWorker: true }, []],
  ["a leaver's leave pay", leaverPaidTo("2026-11-05"), ["smp"]],
  ["a leaver's leave pay that was all paid", leaverPaidTo("2027-06-30"), []],
])("the statutory cards that open with %s", (_, employee, open) => {
  // Filtering `MENU_ORDER` keeps its order, so the expected lists must follow it too, as in `ssp`
  // before `spp`.
  expect(MENU_ORDER.filter((kind) => isStatutoryPayCardEnabled(employee, kind, TODAY))).toEqual(
    open,
  );
});

// The pay is the lower of the standard rate and 90% of earnings. 90% of 50,000 is 45,000, so the
// rate of 19,432 applies; 90% of 15,001 is 13,500.9, which becomes 13,501.
test.each([
  [50_000, 19_432],
  [15_001, 13_501],
])("shared parental pay on %i pence a week is %i", (num, weeklyPence) => {
  const awe = {
    num,
    den: 1,
    pounds: num / 100,
    method: null,
    relevantStart: null,
    relevantEnd: null,
    earningsPence: null,
  };
  // 1 to 10 November is ten days, and 10 / 7 gives 1.4 weeks. The paid-to record belongs to a
  // leave that began on 1 May, so it adds no paid weeks to this one.
  const employee = {
    sharedParentalPay: { ...leave("2026-11-01", "2026-11-10"), awe },
    statutoryPaidTo: { shpp: { leaveStart: "2026-05-01", to: "2026-05-14" } },
  };
  const rates = { "26-27": { standardWeeklyPence: 19_432, lelWeeklyPence: 12_900 } };
  expect(leaveFigures(employee, "shpp", rates)).toMatchObject({
    totalWeeks: 1.4,
    paidWeeks: 0,
    weeklyPence,
  });
});

// The number after the highest one is taken, compared as numbers and padded to two digits: 1 and 9
// lead to `CAR10`. The lower-case `car50` does not count, or the answer would be `CAR51`.
test.each([
  [[], "CAR01"],
  [["CAR01", "CAR9", "car50"], "CAR10"],
  [["CAR99"], "CAR100"],
])("the car after %j is %s", (ids, next) => {
  expect(nextCarId(ids.map((carID) => ({ carID })))).toBe(next);
});

test("a vehicle's error names its field or its van", () => {
  const car = carFormOf({
    _id: "1",
    status: false,
    carID: "A",
    carMake: "Kia",
    carPrice: 1,
    carFirstRegd: "2025-01-01",
    carAvailFrom: "2025-01-01",
  });
  // A car that is no longer available needs its last day, which this record lacks.
  expect(carError(car, [], TODAY, t)?.field).toBe("carAvailTo");
  expect(carError({ ...car, carMake: "" }, [], TODAY, t)?.text).toBe(
    "Make and model: this is required",
  );
  const hybrid = { ...car, status: true, carFuelType: "A", carCO2: 30 };
  // Only this one value differs between the failing check and the passing one below. A mileage
  // missing from the record with an `_id` is accepted, but the blank taken from a bare `carID` is
  // an error.
  const { carZeroEmissionsMileage } = carFormOf({ carID: "A" });
  expect(carError({ ...hybrid, carZeroEmissionsMileage }, [], TODAY, t)?.field).toBe(
    "carZeroEmissionsMileage",
  );
  expect(carError(hybrid, [], TODAY, t)).toBeUndefined();
  // The first van has its date and the second does not; the number in the message counts from one.
  expect(vansError([vanFormOf({ availFrom: TODAY }), vanFormOf()], t)).toBe(
    "#2: enter the first available day",
  );
});

test("a benefit's duration follows its category and frequency", () => {
  // The end date is filled in beforehand to show that the change of category clears it.
  const vouchers = withCategoryDefaults(
    { ...benefitFormOf(), amount: 1e6, effectiveDate: TODAY, endDate: TODAY },
    "vouchers",
  );
  expect(vouchers).toMatchObject({
    recurrenceType: "ongoing",
    paymentFrequency: "annual",
    paidToEmployee: false,
    endDate: "",
  });
  // A detour through "one-time" must not leave its recurrence behind once a repeating frequency is
  // chosen.
  expect(withFrequency(withFrequency(vouchers, "one-time"), "weekly").recurrenceType).toBe(
    "ongoing",
  );
  // The exact match also proves that an ongoing benefit gets no error for its empty end date.
  expect(benefitErrors(vouchers, t)).toEqual({ amount: t("benefits.errors.amountRange") });
});

test("a leave that is on is saved with its changes, and with all dates if one has changed", () => {
  const opening = {
    status: true,
    startDate: "2026-05-04",
    endDate: "2026-08-02",
    totalWeeks: 13,
    relevantDate: "2026-06-01",
    paidBefore: null,
  };
  // The stored start date carries a time and the form's does not. The first expectation below
  // shows that this difference alone is not sent as a change.
  const stored = { ...opening, startDate: "2026-05-04T00:00:00.000Z", status: true };
  const save = (changes: object, record?: typeof stored) =>
    leaveChanges({ ...opening, ...changes }, opening, record);
  expect(save({ paidBefore: "2026-05-10" }, stored)).toEqual({ paidBefore: "2026-05-10" });
  // Moving the start by a week leaves 84 days, so 12 weeks. The unchanged end date goes along with
  // the new start, but `relevantDate` does not.
  expect(save({ startDate: "2026-05-11", totalWeeks: 12 }, stored)).toEqual({
    startDate: "2026-05-11",
    endDate: "2026-08-02",
    totalWeeks: 12,
  });
  // With no stored record there is nothing to compare with, so the whole form is sent, unchanged
  // and null values included.
  expect(save({})).toEqual(opening);
});

test("a paid amount is rounded as it is typed and checked against what is unpaid", () => {
  // Unfinished input such as "12." has to survive, or the user could not type on. "15.000" is also
  // left as typed, and the check below then refuses it.
  expect(["12.", "12.0", "12.05", "12.345", "15.000"].map(roundedAsTyped)).toEqual([
    "12.",
    "12.0",
    "12.05",
    "12.35",
    "15.000",
  ]);
  // 100 less 40 leaves 60 unpaid: 60.01 is too much, while exactly 60 passes, even with a pound
  // sign. A decimal comma is accepted as well.
  const row = { totalContribution: 100, paidAmount: 40 };
  expect(
    ["", "60.01", "15.000", "£60", "37,5"].map((amount) => paymentProblem(row, amount, TODAY)),
  ).toEqual(["amountRequired", "amountExceeds", "amountRequired", undefined, undefined]);
});
