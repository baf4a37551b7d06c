/*
 * Checks the opening year-to-date figures from typed input to the first payment that continues
 * from them. Form-like strings go through validateOpeningYtd, and the stored result is then put on
 * a partial employee for the later groups. These ask on which paydays the figures count, which
 * paydays they block, and what openingAsPrior turns them into as a prior payroll. The last test
 * feeds that prior into appIncomeTax to show that the tax comes out cumulative. Fixtures are built
 * anew by each call, and the validator's notion of today comes from a fixed context.
 */
import type { Employee, OpeningYtd } from "@quorvex/contracts/employee";
import { describe, expect, test } from "vitest";
import { appIncomeTax } from "../paye/incomeTax.ts";
import { config, getConfig } from "../taxYear/taxYearConfig.ts";
import { type OpeningContext, sameOpening, validateOpeningYtd } from "./openingInput.ts";
import { openingAsPrior } from "./openingPrior.ts";
import {
  openingBlocksPayday,
  openingForTaxYear,
  openingPension,
  openingYtdFor,
  lastPaidWithOpening,
} from "./openingYtd.ts";

/**
 * The three bands add up to the gross earnings exactly: 3,354 + 2,934 + 11,712 = 18,000. Cases
 * that change one of them rely on this to break a single rule.
 */
const bands = { grossEarnings: "18000", atLEL: "3354", lelToPT: "2934", ptToUEL: "11712" };
/**
 * Letter B differs on purpose from the A in the context, so the tests can tell which of the two
 * wins. The employee's contributions are 8% of the top band: 11,712 × 0.08 = 936.96.
 */
const nic = { letter: "B", ...bands, employeeNIC: "936.96", employerNIC: "2324.70" };
const typed = {
  lastPayDate: "2026-09-28",
  taxablePay: "18000",
  tax: "2342",
  pensionPaid: "540.50",
  spp: "300",
  smp: "",
  nic,
};
const context: OpeningContext = {
  nicCategory: "A",
  dateStarted: "2019-05-01",
  today: "2026-10-28",
  gender: "female",
};

/**
 * Goes through the real validator, so later tests work on figures in the form that is stored. It
 * throws the reason and field if a fixture is invalid. A change replaces whole top-level keys:
 * passing nic with only grossEarnings drops the bands and contributions of the default block.
 */
function stored(change: object = {}, by: OpeningContext = context): OpeningYtd {
  const check = validateOpeningYtd({ ...typed, ...change }, by);
  if (!check.ok) throw new Error(`${check.reason} ${check.field}`);
  return check.value;
}

describe("entered figures", () => {
  test("are kept as numbers, under the employee's own letter", () => {
    const value = stored();
    expect(value).toMatchObject({ taxYearStart: 2026, taxablePay: 18_000, pensionPaid: 540.5 });
    expect(value).toMatchObject({ studentLoan: 0, smp: 0, lastPayDate: "2026-09-28" });
    // Without earlier letters the key is absent, not an empty list.
    expect(value).not.toHaveProperty("nicEarlier");
    expect(value.nic).toEqual({
      letter: "A",
      grossEarnings: 18_000,
      atLEL: 3354,
      lelToPT: 2934,
      ptToUEL: 11_712,
      employeeNIC: 936.96,
      employerNIC: 2324.7,
    });
  });

  // Empties the earnings and bands but leaves both contributions, which is the case of
  // contributions without earnings.
  const noNic = { grossEarnings: "", atLEL: "", lelToPT: "", ptToUEL: "" };
  // Each row breaks one rule of otherwise valid input, and the outcome is the reason followed by
  // the field path. Limits are tested on both sides: a last payday equal to today passes, and so
  // do earnings of 17,999.99 against bands of 18,000, because one penny of excess is tolerated. An
  // empty nic block is refused only while there is taxable pay.
  test.each<[object | null, string]>([
    [null, "missing undefined"],
    [{ lastPayDate: "" }, "lastPayDate lastPayDate"],
    [{ lastPayDate: "09/28/2026" }, "lastPayDate lastPayDate"],
    [{ lastPayDate: "2026-10-28" }, "ok"],
    [{ lastPayDate: "2026-11-01" }, "lastPayDateFuture lastPayDate"],
    [{ lastPayDate: "2019-04-30" }, "lastPayDateBeforeStart lastPayDate"],
    [{ taxablePay: "abc" }, "money taxablePay"],
    [{ taxablePay: "10.123" }, "money taxablePay"],
    [{ studentLoan: "-1" }, "negative studentLoan"],
    [{ tax: "-120.50" }, "ok"],
    [{ studentLoan: "123.45" }, "loanWhole studentLoan"],
    [{ postgradLoan: "10.50" }, "loanWhole postgradLoan"],
    [{ nic: { ...nic, employeeNIC: "-5" } }, "negative nic.employeeNIC"],
    [{ nic: { ...nic, atLEL: "3354.50" } }, "atLELWhole nic.atLEL"],
    [{ nic: { ...nic, ptToUEL: "100000" } }, "bandTooLarge nic.atLEL"],
    [{ nic: { ...nic, grossEarnings: "10000" } }, "bandsOverEarnings nic.grossEarnings"],
    [{ nic: { ...nic, grossEarnings: "17999.99" } }, "ok"],
    [{ nic: { ...nic, ...noNic } }, "nicEarningsMissing nic.grossEarnings"],
    [{ nic: {} }, "nicEarningsMissing nic.grossEarnings"],
    [{ nic: {}, taxablePay: "" }, "ok"],
  ])("%j: %s", (change, outcome) => {
    // A null change has to reach the validator as null, so it is not spread over the valid input.
    const check = validateOpeningYtd(change && { ...typed, ...change }, context);
    expect(check.ok ? "ok" : `${check.reason} ${check.field}`).toBe(outcome);
  });

  // The letter comes from the employee record here, not from the typed B. Under C the 936.96 of
  // employee contributions is refused, and a lower-case b is accepted because letters are
  // upper-cased first.
  test.each<[string, string, string]>([
    ["C", "female", "nicLetterNoEmployeeNic nic.employeeNIC"],
    ["B", "male", "nicLetterGender nic.letter"],
    ["b", "female", "ok"],
  ])("under letter %s of a %s employee: %s", (nicCategory, gender, outcome) => {
    const check = validateOpeningYtd(typed, { ...context, nicCategory, gender });
    expect(check.ok ? "ok" : `${check.reason} ${check.field}`).toBe(outcome);
  });

  const row = { letter: "m", grossEarnings: 5000 };
  // The index in the path is that of the row as sent: after an empty first row, the second is
  // still nicEarlier.1. Four equal rows give earlierTooMany and not a duplicate, because the count
  // is checked before any row is read.
  test.each<[unknown, string]>([
    ["M", "earlierLetter nicEarlier"],
    [[{ ...row, letter: "" }], "earlierLetter nicEarlier.0.letter"],
    [[{}, { ...row, letter: "Q" }], "earlierLetter nicEarlier.1.letter"],
    [[{ ...row, letter: "A" }], "earlierLetterDuplicate nicEarlier.0.letter"],
    [[row, row], "earlierLetterDuplicate nicEarlier.1.letter"],
    [[row, row, row, row], "earlierTooMany nicEarlier"],
    [[{ letter: "M" }], "nicEarningsMissing nicEarlier.0.grossEarnings"],
    [[{ ...row, atLEL: 2236.5 }], "atLELWhole nicEarlier.0.atLEL"],
  ])("earlier letters %j: %s", (nicEarlier, outcome) => {
    const check = validateOpeningYtd({ ...typed, nicEarlier }, context);
    expect(check.ok ? "ok" : `${check.reason} ${check.field}`).toBe(outcome);
  });

  // A blank letter with zero amounts counts as empty, so an untouched form row causes no error.
  test("empty rows of earlier letters are dropped", () => {
    const nicEarlier = [null, {}, { letter: " ", atLEL: "0" }];
    expect(stored({ nicEarlier })).not.toHaveProperty("nicEarlier");
  });

  // The second entry is validated under H instead of A and still compares as equal. A penny of
  // tax, a pound in a band or a missing earlier block makes a difference.
  test("compare as equal when entered again, even if the employee's letter has changed", () => {
    const first = stored({ nicEarlier: [row] });
    expect(
      sameOpening(first, stored({ nicEarlier: [row] }, { ...context, nicCategory: "H" })),
    ).toBe(true);
    expect(sameOpening(first, stored())).toBe(false);
    expect(sameOpening(stored(), stored({ tax: "2342.01" }))).toBe(false);
    expect(sameOpening(stored(), stored({ nic: { ...nic, atLEL: 3353 } }))).toBe(false);
    expect([sameOpening(null, undefined), sameOpening(null, first)]).toEqual([true, false]);
  });
});

/**
 * Valid defaults for which the figures count; each test changes only the property it is about.
 */
const employee = (change: Partial<Employee> = {}): Partial<Employee> => ({
  openingYtd: stored(),
  starterType: { source: "existing" },
  payrollType: "M1",
  nicCategory: "A",
  ...change,
});

describe("when the figures count", () => {
  // The first flag needs a payday after the last one of 2026-09-28, in the same tax year, and a
  // starter who did not come with a P45. The second drops the condition on order, so paydays on or
  // before that day still pass. No starter type is treated like an existing employee.
  test.each<[string, Partial<Employee>, boolean, boolean]>([
    ["2026-10-28", {}, true, true],
    ["2026-09-28", {}, false, true],
    ["2026-09-01", {}, false, true],
    ["2027-04-28", {}, false, false],
    ["2026-10-28", { starterType: { source: "p45" } }, false, false],
    ["2026-10-28", { starterType: undefined }, true, true],
    ["2026-10-28", { openingYtd: null }, false, false],
  ])("a payday on %s with %j", (payDay, change, continues, isOfTheYear) => {
    expect(openingYtdFor(employee(change), payDay) !== null).toBe(continues);
    expect(openingForTaxYear(employee(change), payDay) !== null).toBe(isOfTheYear);
  });

  // The rest of the tax period of the last payday is blocked too. For monthly pay 28 September
  // lies in the tax month to 5 October, so 6 October is the first free day. For weekly pay it
  // opens the tax week to 4 October. Irregular pay has no such period and is free from the next
  // day.
  test.each<[Employee["payrollType"], string, string | null]>([
    ["M1", "2026-09-28", "2026-09-28"],
    ["M1", "2026-10-05", "2026-09-28"],
    ["M1", "2026-10-06", null],
    ["M1", "2027-04-28", null],
    ["W1", "2026-10-04", "2026-09-28"],
    ["W1", "2026-10-05", null],
    ["IR", "2026-09-29", null],
    ["IR", "2026-09-20", "2026-09-28"],
  ])("paid %s, a payday on %s is blocked by %s", (payrollType, payDay, lastPaid) => {
    expect(openingBlocksPayday(employee({ payrollType }), payDay)).toBe(lastPaid);
  });

  test("the pension to date is added in their year only", () => {
    expect(openingPension(employee(), "2026-11-27")).toEqual({ paid: 540.5, notPaid: 0 });
    expect(openingPension(employee(), "2027-05-27")).toEqual({ paid: 0, notPaid: 0 });
  });

  // The 27 March payment belongs to the previous tax year and is older than the opening figures,
  // so these win. Once October has been paid, that payroll itself is returned, which toBe checks
  // by identity.
  test("the last payment is the later one", () => {
    const march = { paymentDate: "2026-03-27" };
    const october = { paymentDate: "2026-10-28" };
    const opening = { opening: true, paymentDate: "2026-09-28" };
    expect(lastPaidWithOpening(null, employee(), "2026-10-28")).toMatchObject(opening);
    expect(lastPaidWithOpening(march, employee(), "2026-10-28")).toMatchObject(opening);
    expect(lastPaidWithOpening(october, employee(), "2026-11-27")).toBe(october);
    expect(lastPaidWithOpening(march, employee({ openingYtd: null }), "2026-10-28")).toBe(march);
  });
});

describe("the figures as a prior payroll", () => {
  // The period is the whole tax month around 28 September. The combined contributions are the sum
  // of both sides: 936.96 + 2,324.70 = 3,261.66.
  test("include everything that the first payment continues from", () => {
    const prior = openingAsPrior(employee(), "2026-10-28");
    expect(prior).toMatchObject({
      _id: null,
      opening: true,
      payment: { paymentDate: "2026-09-28" },
      period: { taxYearStart: 2026, start: "2026-09-06", end: "2026-10-05", freq: "M1" },
      figuresToDate: {
        taxablePay: 18_000,
        totalTax: 2342,
        sppYTD: 300,
        empeePenContribnsPaidYTD: 540.5,
      },
      NIlettersAndValues: {
        niLetter: "A",
        grossEarningsForNICsYTD: 18_000,
        atLELYTD: 3354,
        empeeContribnsYTD: 936.96,
        totalEmpNICYTD: 2324.7,
        grossNicsYTD: 3261.66,
      },
    });
    // With one letter there is no list of blocks, and a pension figure of zero is left out. A
    // payday on the last payday itself has nothing to continue from.
    expect(prior).not.toHaveProperty("niLetterBlocks");
    expect(prior?.figuresToDate).not.toHaveProperty("empeePenContribnsNotPaidYTD");
    expect(openingAsPrior(employee(), "2026-09-28")).toBeNull();
  });

  // Earlier letters come first and the current one last, while the main values carry the earnings
  // of all blocks: 10,000 + 5,000 = 15,000. If the employee's letter is then changed to M, the
  // current block follows it and meets the earlier M block, which is reported as a conflict.
  test("keep each letter of the year, and flag two blocks with the same letter", () => {
    const openingYtd = stored({
      nic: { grossEarnings: 5000 },
      nicEarlier: [{ letter: "M", grossEarnings: 10_000 }],
    });
    const prior = openingAsPrior(employee({ openingYtd }), "2026-10-28");
    expect(prior?.niLetterBlocks?.map((block) => block.niLetter)).toEqual(["M", "A"]);
    expect(prior?.NIlettersAndValues).toMatchObject({
      niLetter: "A",
      grossEarningsForNICsYTD: 15_000,
    });
    expect(prior).not.toHaveProperty("openingLetterConflict");
    const corrected = employee({ openingYtd, nicCategory: "M" });
    expect(openingAsPrior(corrected, "2026-10-28")?.openingLetterConflict).toBe("M");
  });

  // The last payday decides the tax year. February 2026 falls in 2025-26, where both amounts are
  // reported as one: 100 + 250 = 350.
  test("report Northern Ireland bereavement pay separately from 2026-27 on", () => {
    const figures = { spbp: 100, spbpNIRE: 250 };
    const before = employee({ openingYtd: stored({ ...figures, lastPayDate: "2026-02-27" }) });
    const after = employee({ openingYtd: stored(figures) });
    const toDate = [
      openingAsPrior(before, "2026-03-27")?.figuresToDate,
      openingAsPrior(after, "2026-10-28")?.figuresToDate,
    ].map((one) => [one?.spbpYTD, one?.spbpNIREYTD]);
    expect(toDate).toEqual([
      [350, undefined],
      [100, 250],
    ]);
  });

  // Pay to date becomes 15,000 + 3,000 = 18,000. Six months of allowance leave 11,710 taxable in
  // whole pounds, and 20% of that is 2,342.00. Less the 1,951.60 already paid, 390.40 is due.
  // Taxing the month alone would give 390.20, so the result shows that the opening figures were
  // used.
  test("tax the first payment here on the whole year", () => {
    const openingYtd = stored({
      lastPayDate: "2026-08-31",
      taxablePay: 15_000,
      tax: 1951.6,
      nic: { grossEarnings: 15_000 },
    });
    const toDate = openingAsPrior(employee({ openingYtd }), "2026-09-30")?.figuresToDate;
    const tax = appIncomeTax({
      salary: 3000,
      code: "1257L",
      basisNonCumulative: false,
      grossPayYTD: toDate?.taxablePay,
      taxPaidYTD: toDate?.totalTax,
      periodNumber: 6,
      taxBands: getConfig("26-27", config).taxBands,
    });
    expect(tax).toBe(390.4);
  });
});
