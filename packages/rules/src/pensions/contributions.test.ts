/*
 * Checks how a request's year is read and how payments to the pension provider add up. The first
 * two tables feed raw input to parseTaxYearStart and contributionPeriod, malformed values
 * included. The rest follows one contribution through part payments, refusals and what is left to
 * pay. The functions under test return new values, so the cases share their sample data without
 * affecting each other.
 */
import { describe, expect, test } from "vitest";
import {
  afterPayment,
  paymentPercentage,
  stateWhenPaid,
  totalContribution,
  unpaidAmount,
} from "./contributionPayments.ts";
import { contributionPeriod, parseTaxYearStart } from "./contributionPeriod.ts";

// The second year must follow the first: "2099-00" passes because 2100 ends in 00, while "26-2026"
// fails because a full second year would have to be 2027.
test.each([
  [" 2026 ", 2026],
  [2026, 2026],
  [26, 2026],
  ["26-27", 2026],
  ["2026/2027", 2026],
  ["2099-00", 2099],
  ["2026-28", Number.NaN],
  ["26-2026", Number.NaN],
  ["abc", Number.NaN],
  ["", null],
  [null, null],
])("%j starts in %s", (value, start) => {
  // toBe compares with Object.is, so an expected NaN matches NaN.
  expect(parseTaxYearStart(value)).toBe(start);
});

const taxYear2026 = { kind: "taxYear", startYear: 2026, start: "2026-04-06", end: "2027-04-05" };
// A tax year that is given but invalid selects nothing and doesn't fall back to the year beside
// it. "0000" parses as 0 but lies outside 2000 to 2100.
test.each<[object, object]>([
  [{}, { kind: "all" }],
  [{ year: 26 }, { kind: "calendarYear", year: 2026 }],
  [{ year: "2027", taxYear: "26-27" }, taxYear2026],
  [{ year: 2026, taxYear: "abc" }, { kind: "none" }],
  [{ year: 2026, taxYear: "0000" }, { kind: "none" }],
  [{ year: "x" }, { kind: "none" }],
  [{ year: 2026.5 }, { kind: "none" }],
  [{ year: { $gt: 0 } }, { kind: "none" }],
])("%j selects %j", (asked, period) => {
  expect(contributionPeriod(asked)).toEqual(period);
});

describe("payments to the provider", () => {
  const owed = { totalContribution: 158.4, paidAmount: 0 };

  test("add up to the amount owed and never exceed it", () => {
    expect(afterPayment(owed, 158.4)).toMatchObject({ ok: true, paymentStatus: "paid" });
    const partial = afterPayment(owed, 100);
    expect(partial).toEqual({ ok: true, paidAmount: 100, paymentStatus: "partial" });
    const left = { ...owed, paidAmount: 100 };
    expect(afterPayment(left, 58.4)).toEqual({
      ok: true,
      paidAmount: 158.4,
      paymentStatus: "paid",
    });
    // 60 is above the 58.40 still owed, so it is refused whole and not cut down to fit.
    expect(afterPayment(left, 60)).toEqual({ ok: false, reason: "aboveTotal", outstanding: 58.4 });
    expect(afterPayment({ ...owed, paidAmount: 158.4 }, 0.01)).toMatchObject({ outstanding: 0 });
  });

  test("are compared in pence, also against totals that were stored as floating sums", () => {
    // The sum is left unrounded on purpose, as floating addition may miss 47.6 by a tiny fraction.
    const stored = { totalContribution: 27.2 + 20.4, paidAmount: 0 };
    expect(afterPayment(stored, 47.6)).toMatchObject({ ok: true, paymentStatus: "paid" });
    const nearly = { totalContribution: 138.6, paidAmount: 10.3 };
    // In pence, 1030 + 12830 is exactly 13860.
    expect(afterPayment(nearly, 128.3)).toMatchObject({ ok: true, paidAmount: 138.6 });
    expect(totalContribution({ employeeContribution: 27.2, employerContribution: 20.4 })).toBe(
      47.6,
    );
  });

  // 0.001 is above zero but rounds to 0 pence, and "10" is refused because texts are not
  // converted.
  test.each([0, -5, "10", Number.NaN, 0.001, null])("%j is not a valid payment", (amount) => {
    expect(afterPayment(owed, amount)).toEqual({ ok: false, reason: "notPositive" });
  });

  test("a total that is no number leaves the record as it is", () => {
    expect(stateWhenPaid(158.4, "158.4")).toBeNull();
    expect(stateWhenPaid(158.4, 100)).toEqual({ paidAmount: 100, paymentStatus: "partial" });
  });

  test("what is left to pay", () => {
    // 15840 - 5830 = 10010 pence, so an exact comparison holds.
    expect(unpaidAmount({ ...owed, paidAmount: 58.3 })).toBe(100.1);
    expect(unpaidAmount({ ...owed, paidAmount: 200 })).toBe(0);
    // A total of 0 counts as fully paid, which avoids dividing 0 by 0.
    expect(paymentPercentage({ totalContribution: 0, paidAmount: 0 })).toBe(100);
    expect(paymentPercentage({ totalContribution: 200, paidAmount: 50 })).toBe(25);
  });
});
