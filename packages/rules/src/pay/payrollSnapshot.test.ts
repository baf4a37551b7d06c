/*
 * Checks which employee values are frozen with a payroll and when a later edit to the employee
 * counts as a change. One record, one payment and one director are shared by the tests, and the
 * payment's copy is made by `recordInputs` itself, so `employeeChanges` compares two results of
 * the same function. The last table checks which paydays fall in the first pay period of a tax
 * year.
 */
import { expect, test } from "vitest";
import { employeeChanges, firstPeriodOfYear, recordInputs } from "./payrollSnapshot.ts";

/**
 * This is the 21st birthday of the record below, so the under-21 letter M already gives way to A
 * on this day.
 */
const paymentDate = "2026-10-30";
const record = {
  taxCode: " 1257l ",
  nicCategory: "M",
  dateOfBirth: new Date("2005-10-30"),
  irregularPayment: false,
};
/**
 * `directorYtd` is an object even with an empty method, so the director input counts as reported
 * and is compared.
 */
const payment = {
  paymentDate,
  taxCode: "1257L",
  basisNonCumulative: false,
  niLiable: true,
  directorYtd: { method: "" as const },
  recordInputs: recordInputs(record, paymentDate),
};
const director = {
  code: "AN" as const,
  appointedOn: new Date("2020-01-01"),
  ceasedOn: "2026-12-01T00:00:00.000Z",
};

test("the copy holds the values of the payday", () => {
  expect(recordInputs(record, paymentDate)).toEqual({
    taxCode: "1257L",
    basisNonCumulative: false,
    nicCategory: "A",
    niLiable: true,
    director: "|||",
  });
  // One day before the birthday the stored letter still holds.
  expect(recordInputs({ ...record, nicCategory: "M" }, "2026-10-29").nicCategory).toBe("M");
  expect(recordInputs({ jobTitle: "Director", director }, paymentDate).director).toBe(
    "D|AN|2020-01-01|2026-12-01",
  );
  expect(recordInputs(null, paymentDate)).toMatchObject({ taxCode: "", nicCategory: "A" });
});

// Changes are merged over the record and read for the payment's own payday. Letter A equals the
// copy, because M had already become A by then, and the irregular flag is not one of the compared
// inputs.
test.each([
  ["nothing", {}, []],
  ["the letter that the birthday brought anyway", { nicCategory: "A" }, []],
  ["the irregular flag", { irregularPayment: true }, []],
  [
    "tax code and basis",
    { taxCode: "K475", basisNonCumulative: true },
    ["taxCode", "basisNonCumulative"],
  ],
  ["no NICs any more", { niLiable: false }, ["niLiable"]],
  ["a directorship", { jobTitle: "Director", director }, ["director"]],
])("changed since: %s", (_, change, fields) => {
  expect(employeeChanges({ payment }, { ...record, ...change })).toEqual(fields);
});

// An input is compared only if the payment field that reports it is filled. The NI letter has no
// field of its own and depends on `niLiable`, so J goes unnoticed here. The basis is still
// compared, but is false on both sides.
test("a value that the FPS takes from the record isn't compared", () => {
  const changed = { taxCode: "BR", nicCategory: "J", niLiable: false, director };
  const followed = { ...payment, taxCode: undefined, niLiable: undefined, directorYtd: undefined };
  expect(employeeChanges({ payment: followed }, changed)).toEqual([]);
  expect(employeeChanges({ payment: { ...payment, recordInputs: undefined } }, changed)).toEqual(
    [],
  );
  expect(employeeChanges({ payment }, null)).toEqual([]);
});

// The year starts on 6 April, so tax month 1 runs to 5 May and week 1 to 12 April. Irregular pay
// is held to that same week.
test.each([
  ["2026-04-30", "M1", true],
  ["2026-05-06", "M1", false],
  ["2026-04-12", "W1", true],
  ["2026-04-13", "W1", false],
  ["2026-04-12", "IR", true],
  ["2026-04-13", "IO", false],
  ["2026-04-30", "", false],
  ["soon", "M1", false],
])("%s, paid %s, is in the year's first period: %s", (day, freq, isFirst) => {
  expect(firstPeriodOfYear(day, freq)).toBe(isFirst);
});
