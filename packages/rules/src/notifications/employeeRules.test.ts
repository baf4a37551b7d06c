/*
 * Checks `employeeRules` for one made-up employee on a fixed day, 20 November 2026. The base
 * employee and payment facts raise no item, so what a row of `CASES` expects comes from the few
 * fields it changes. `itemsOf` merges those changes in and the test compares full keys, codes and
 * urgencies. Separate tests cover missing input, the values passed to the texts, and
 * `anniversary`, which works out birthdays.
 */
import { expect, test } from "vitest";
import {
  anniversary,
  type CheckedEmployee,
  employeeRules,
  type PaymentFacts,
} from "./employeeRules.ts";

/**
 * Chosen to stay silent: aged 36, so far from the ages that the rules watch, with a NINO, a
 * cumulative code and no leave. A change here can add items to many rows at once.
 */
const ADA: CheckedEmployee = {
  _id: "E",
  name: "Ada Lee",
  dob: "1990-01-01",
  nicCategory: "A",
  nino: "AB123456C",
  taxCode: "1257L",
  basisNonCumulative: false,
  lacksPapers: false,
  payrollType: "M1",
  irregularPayment: false,
  paymentToANonIndividual: false,
  pensionPayee: false,
  workplacePension: undefined,
  leaver: null,
  statutory: [],
};
/**
 * Keeps the rules that depend on pay quiet: no last payday to count from, no payrolls on an
 * emergency code, and no pay here that would call for a P45.
 */
const NEVER_PAID: PaymentFacts = {
  paidHere: false,
  lastPaid: undefined,
  payrollCount: 0,
  hasP45: false,
};

/**
 * The day is fixed, so the dates in the rows count from it: 4 December is 14 days ahead, 13
 * November is 7 days back. The merge is shallow, so `leaver` and `statutory` are replaced whole.
 */
const itemsOf = (emp: Partial<CheckedEmployee>, facts: Partial<PaymentFacts>) =>
  employeeRules({
    today: "2026-11-20",
    companyId: "C",
    companyName: "Acme",
    emp: { ...ADA, ...emp },
    facts: { ...NEVER_PAID, ...facts },
  });

/**
 * `active` stays true even for an end date in the past. The row with an end on 1 October still
 * expects `notPaidRecently`, so the date decides whether somebody is on leave. A null end means
 * that the leave is still open.
 */
const leave = (
  end: string | null,
  type: "statutoryMaternityPay" | "statutorySickPay" = "statutoryMaternityPay",
) => ({
  statutory: [{ type, active: true, end }],
});
/**
 * Also removes the date of birth, so the leaver rows show that `missingDob` isn't raised for
 * somebody who has left.
 */
const left = (date: string, reason?: string) => ({ leaver: { date, reason }, dob: null });
/**
 * The P45 reminder needs pay from this employment; without this flag, the same leaver gives
 * nothing.
 */
const PAID = { paidHere: true };
/**
 * 61 days before the fixed day, the first count that is reported; a row with 21 September, 60
 * days, expects nothing.
 */
const UNPAID = { lastPaid: "2026-09-20" };
/**
 * With these facts one payroll is enough for the `0T` item, instead of three. Its key ends in the
 * month of the last payday, as in `0T:2026-10`, so a new month makes a new item.
 */
const NO_PAPERS = { taxCode: "0T", basisNonCumulative: true, lacksPapers: true };

// prettier-ignore
const CASES: [string, Partial<CheckedEmployee>, Partial<PaymentFacts>, string[]][] = [
  ["nothing to report", {}, {}, []],
  ["21 in 15 days", { nicCategory: "M", dob: "2005-12-05" }, {}, []],
  ["21 in 14 days", { nicCategory: "m", dob: "2005-12-04" }, {}, ["emp.age:C:E:M ageCategoryUpcoming info1"]],
  ["21 today", { nicCategory: "Z", dob: "2005-11-20" }, {}, ["emp.age:C:E:Z ageCategoryChange warning2"]],
  ["an apprentice at 21", { nicCategory: "H", dob: "2005-11-20" }, {}, []],
  ["an apprentice past 25", { nicCategory: "H", dob: "2000-01-01" }, {}, ["emp.age:C:E:H ageCategoryChange warning2"]],
  ["over pension age on A", { dob: "1960-05-01" }, {}, ["emp.spa:C:E statePensionCheck info1"]],
  ["a pensioner without pay", { dob: "1960-05-01", pensionPayee: true }, {}, []],
  ["over pension age on C", { dob: "1960-05-01", nicCategory: "C" }, {}, []],
  ["leave ends in 14 days", leave("2026-12-04"), {}, ["emp.stat:C:E:statutoryMaternityPay:2026-12-04 statutoryEnding info1"]],
  ["leave ends in 15 days", leave("2026-12-05"), {}, []],
  ["sickness ends", leave("2026-11-25", "statutorySickPay"), {}, []],
  ["left 7 days ago", left("2026-11-13"), PAID, ["emp.p45:C:E leaverNoP45 warning1"]],
  ["left 6 days ago", left("2026-11-14"), PAID, []],
  ["died", left("2026-11-01", "DTH"), PAID, []],
  ["left with a P45", left("2026-11-01"), { ...PAID, hasP45: true }, []],
  ["left, never paid here", left("2026-11-01"), {}, []],
  ["unpaid for 61 days", {}, UNPAID, ["emp.unpaid:C:E notPaidRecently info1"]],
  ["unpaid for 60 days", {}, { lastPaid: "2026-09-21" }, []],
  ["unpaid, but quarterly", { payrollType: "M3" }, UNPAID, []],
  ["unpaid, but irregular", { irregularPayment: true }, UNPAID, []],
  ["unpaid, but on leave", leave(null), UNPAID, []],
  ["unpaid after a leave ended", leave("2026-10-01"), UNPAID, ["emp.unpaid:C:E notPaidRecently info1"]],
  ["0T twice", { taxCode: "0T" }, { payrollCount: 2 }, []],
  ["0T three times", { taxCode: "c0t" }, { payrollCount: 3 }, ["emp.code:C:E:C0T emergencyCode info1"]],
  ["0T without papers, before the first payday", NO_PAPERS, {}, []],
  ["0T without papers", NO_PAPERS, { lastPaid: "2026-10-30", payrollCount: 1 }, ["emp.code:C:E:0T:2026-10 emergencyCode info1"]],
  ["0T without papers, a month later", NO_PAPERS, { lastPaid: "2026-11-13", payrollCount: 5 }, ["emp.code:C:E:0T:2026-11 emergencyCode info1"]],
  ["HMRC's code after that", { ...NO_PAPERS, taxCode: "1100L", basisNonCumulative: false }, { lastPaid: "2026-10-30" }, []],
  ["another emergency code after that", { ...NO_PAPERS, taxCode: "1257L" }, { lastPaid: "2026-11-13", payrollCount: 2 }, []],
  ["1257L cumulative", {}, { payrollCount: 3 }, []],
  ["missing data", { dob: null, nino: "" }, {}, ["emp.data:C:E:dob missingDob warning1", "emp.data:C:E:nino missingNino info1"]],
  ["a body has no birthday", { dob: null, paymentToANonIndividual: true }, {}, []],
  ["22 thirty days ago", { dob: "2004-10-21" }, {}, ["emp.ae22:C:E aeAssess info1"]],
  ["22 thirty-one days ago", { dob: "2004-10-20" }, {}, []],
  ["22 and already in the scheme", { dob: "2004-11-20", workplacePension: "opt-in" }, {}, []],
];

test.each(CASES)("%s", (_name, emp, facts, expected) => {
  const lines = itemsOf(emp, facts).map(
    (item) => `${item.key} ${item.code} ${item.severity}${item.stage}`,
  );
  // The whole list is compared, so a row also fails when an unrelated rule starts to fire.
  expect(lines).toEqual(expected);
});

// `0T` would be reported after three payrolls, but without `facts` the count is unknown and
// nothing may be raised.
test("whatever a caller leaves out counts as unknown", () => {
  const emp = { _id: "E", name: "", nino: "AB123456C", taxCode: "0T", dob: "1990-01-01" };
  expect(employeeRules({ today: "2026-11-20", companyId: "C", emp })).toEqual([]);
});

test("items carry the values that their texts need", () => {
  // Sets off two rules at once: the 21st birthday on category Z, and a non-cumulative code in its
  // third payroll.
  const emp = { nicCategory: "Z", dob: "2005-11-20", taxCode: "S1257L", basisNonCumulative: true };
  const names = { employee: "Ada Lee", company: "Acme" };
  // Category Z turns into J at 21, and the text shows the code with `W1/M1` because its basis is
  // non-cumulative.
  expect(itemsOf(emp, { payrollCount: 3 })).toMatchObject([
    { link: "/employee/E", params: { ...names, from: "Z", to: "J", age: 21, date: "2026-11-20" } },
    { channel: "employee.taxcode", params: { ...names, taxCode: "S1257L W1/M1" } },
  ]);
});

// Somebody born on 29 February has the anniversary on 1 March in a common year such as 2025, and
// on the day itself in 2028. A time after the date is ignored, and a date in another notation
// gives null.
test.each([
  ["2004-02-29", 21, "2025-03-01"],
  ["2004-02-29T00:00:00Z", 24, "2028-02-29"],
  ["20/11/2005", 21, null],
])("the anniversary of %s after %i years is %s", (dob, years, expected) => {
  expect(anniversary(dob, years)).toBe(expected);
});
