/** Employees whose benefits previous software has taxed until October. */
import type { EmployeeBenefit } from "@quorvex/contracts/employeeBenefit";
import type { OpeningYtd } from "@quorvex/contracts/employee";
import type { PayrollCreateRow } from "@quorvex/contracts/payrollCreateRow";
import { describe, expect, test } from "vitest";
import {
  paid,
  payBenefit,
  payCar,
  payEntry,
  payFacts,
  recentPayrollOf,
} from "../../test/payFacts.ts";

/**
 * The opening figures that play no part in these tests.
 */
const nothing = {
  studentLoan: 0,
  postgradLoan: 0,
  pensionPaid: 0,
  pensionNotPaid: 0,
  smp: 0,
  spp: 0,
  sap: 0,
  shpp: 0,
  spbp: 0,
  spbpNIRE: 0,
  sncp: 0,
  ssp: 0,
};
/**
 * Six months of 3,000. The three bands add up to the gross: 3,354 + 2,934 + 11,712 = 18,000, and
 * the employee's 936.96 is 8% of the last one.
 */
const nic = {
  letter: "A",
  grossEarnings: 18_000,
  atLEL: 3_354,
  lelToPT: 2_934,
  ptToUEL: 11_712,
  employeeNIC: 936.96,
  employerNIC: 2_324.7,
};

/** Paid by the previous software up to September, with 600 of taxed benefits. */
function movedFacts(
  benefits: EmployeeBenefit[],
  {
    year = 2026,
    taxed = 600,
    ...change
  }: Partial<PayrollCreateRow> & {
    year?: number;
    /**
     * Changes only the opening benefits figure. Taxable pay and tax stay as they are for 600 of
     * benefits: 18,000 + 600 = 18,600, and 20% of that is 3,720.
     */
    taxed?: number;
  } = {},
): PayrollCreateRow {
  const openingYtd: OpeningYtd = {
    ...nothing,
    taxYearStart: year,
    lastPayDate: `${year}-09-30`,
    taxablePay: 18_600,
    tax: 3_720,
    benefits: taxed,
    nic,
  };
  // The changes are spread last, so a case can replace any of the facts, such as the payroll type.
  return payFacts({ benefits, openingYtd, starterType: { source: "existing" }, ...change });
}

const medical = payBenefit({ _id: "medical", category: "medical_insurance", amount: 100 });
/**
 * Worth the same per year as 100 a month, so both forms of cover should give the same result.
 */
const yearly = { amount: 1_200, paymentFrequency: "annual" } as const;

const OCTOBER = payEntry("2026-10-30", 3_000);

/**
 * Each change is applied to the medical record. What is left of the year's value is spread over
 * the six paydays from October to March, rounded down: 1,200 - 601.64 = 598.36, and a sixth is
 * 99.72; for the premium from July, 1,200 - 417.20 = 782.80 gives 130.46.
 */
const changes: [string, Partial<EmployeeBenefit>, expected: number][] = [
  // 6 April to 5 October are 183 of 365 days: 601.64 of 1,200.
  ["medical cover", {}, 99.72],
  ["a yearly premium", yearly, 99.72],
  ["a premium that falls due later in the year", { ...yearly, effectiveDate: "2025-12-01" }, 99.72],
  // 1 July to 5 October are 97 of 279 days: 417.20 of 1,200.
  ["a premium that began in the year", { ...yearly, effectiveDate: "2026-07-01" }, 130.46],
  ["cover that ended before", { endDate: "2026-08-31" }, 0],
  ["cover that began here", { effectiveDate: "2026-10-06" }, 99.72],
  ["a one-off from before", { amount: 120, paymentFrequency: "one-time" }, 0],
  [
    "a one-off of this month",
    { amount: 120, paymentFrequency: "one-time", effectiveDate: "2026-10-10" },
    120,
  ],
  ["vouchers in the payroll", { category: "vouchers" }, 99.72],
  // Spread as if nothing had been taxed before.
  ["vouchers for the P11D", { category: "vouchers", includeInPayroll: false }, 200],
  ["money", { category: "tool_allowances", paidToEmployee: true }, 200],
];

test.each(changes)("%s, in October 2026", (_name, change, expected) => {
  const benefits = [{ ...medical, ...change }];
  const { benefitLines = [], class1Lines = [] } = paid(movedFacts(benefits), OCTOBER).payroll
    .payment;
  // Both kinds of line are pooled, so a case needn't say where its benefit ends up. Exactly one
  // line is expected, and for an expected 0 no line at all, not a line of 0.
  expect([...benefitLines, ...class1Lines].map(({ period }) => period)).toEqual(
    expected === 0 ? [] : [expected],
  );
});

/** Pays every month from October to March, with a change of the record before one of them. */
function payToMarch(start: PayrollCreateRow, changed: Partial<PayrollCreateRow> = {}, from = "") {
  const year = start.openingYtd?.taxYearStart ?? 0;
  const paydays = ["10-30", "11-30", "12-31"].map((day) => `${year}-${day}`);
  let facts = start;
  return [...paydays, ...["01-29", "02-26", "03-31"].map((day) => `${year + 1}-${day}`)].map(
    (payDay) => {
      // The change stays in force for the payments after it. The date must be one of the paydays
      // above, or the change is never applied.
      if (payDay === from) facts = { ...facts, ...changed };
      const payment = paid(facts, payEntry(payDay, 3_000));
      // Each payment must see the ones before it, or it would work out its share as if nothing had
      // been paid here. This makes the order of the paydays matter.
      facts = { ...facts, recentPayrolls: [...facts.recentPayrolls, recentPayrollOf(payment)] };
      return payment.payroll;
    },
  );
}

/**
 * Whole pence, so that sums of fractions compare exactly. Expected totals are written with the
 * separator between pounds and pence: 598_36 is 598.36.
 */
const totalOf = (pounds: readonly number[]) => Math.round(pounds.reduce((a, b) => a + b) * 100);

describe("through the rest of the year", () => {
  test("what was taxed before and here makes the year's value", () => {
    const months = payToMarch(movedFacts([medical]));
    const shares = months.map(({ payment }) => payment.benefitsTaxedViaPayroll ?? 0);
    // Six shares of 99.72 make only 598.32, so later months pick up the remaining 4 pence; that is
    // why just the first two are fixed here.
    expect(shares.slice(0, 2)).toEqual([99.72, 99.72]);
    // 1,200 without the 601.64 of the days until 5 October.
    expect(totalOf(shares)).toBe(598_36);
    // The opening 600 plus the 598.36 taxed here. It isn't 1,200, because the previous software's
    // figure is kept as given and not replaced by the computed 601.64.
    expect(months.at(-1)?.figuresToDate?.benefitsTaxedViaPayrollYTD).toBe(1_198.36);
  });

  // The record starts in April but is added only before the December payment, which then catches
  // up from 6 October and no further back.
  test.each([2026, 2027])("cover ticked in December %i isn't taxed again from April", (year) => {
    const covered = { ...medical, effectiveDate: `${year}-04-06` };
    const ticked = { benefits: [covered] };
    const months = payToMarch(movedFacts([], { year }), ticked, `${year}-12-31`);
    const shares = months.map(({ payment }) => payment.benefitsTaxedViaPayroll ?? 0);
    expect(shares.slice(0, 2)).toEqual([0, 0]);
    // The tax year 2027-28 has 366 days, of which 183 fall before 6 October, so exactly half of
    // 1,200 is left; in 2026-27 it is 182 of 365 days.
    expect(totalOf(shares)).toBe(year === 2026 ? 598_36 : 600_00);
  });

  test("a new pay frequency doesn't change which days were taxed before", () => {
    const change = { from: "M1", to: "MA", effectiveFrom: "2026-11-06" } as const;
    const facts = movedFacts([medical], {
      payrollType: "MA",
      payrollTypeHistory: [{ ...change, gapDays: 0, changedAt: "2026-11-06" }],
    });
    // The only payment made here, in the last month of the tax year, so it takes the whole
    // remainder at once.
    const { payment } = paid(facts, payEntry("2027-03-31", 3_000, { periodsCovered: 1 })).payroll;
    expect(payment.benefitsTaxedViaPayroll).toBe(598.36);
  });

  test("an irregular payment takes the days since the previous software's last payday", () => {
    // The opening figures end with a payday on 30 September, which leaves 30 days: 1,200 * 30 /
    // 365 = 98.63.
    const { payment } = paid(movedFacts([medical], { payrollType: "IR" }), OCTOBER).payroll;
    // 1 to 30 October.
    expect(payment.benefitsTaxedViaPayroll).toBe(98.63);
  });
});

// The opening figure is divided by what each group was worth until 5 October, and the rest goes to
// the other group. Of 5,400, cars take 4,500 and medical 600, which leaves 300; October then adds
// 750, 100 and 50. Class 1A is 15% of the total: 945 of 6,300. An opening figure of 500 doesn't
// cut the 600 of medical cover, and leaves other at 0.
describe("in 2027-28, the totals to date begin with what was taxed before", () => {
  const cover = { ...medical, effectiveDate: "2027-04-06" };
  const gym = payBenefit({ effectiveDate: "2027-04-06" });
  const bikIn = (facts: PayrollCreateRow) =>
    paid(facts, payEntry("2027-10-29", 3_000)).payroll.payment.bik;

  // 6 April to 5 October are half of the year's 366 days.
  test.each<[string, PayrollCreateRow, object]>([
    [
      "by group, and the rest in another",
      movedFacts([cover, gym], { year: 2027, taxed: 5_400, companyCars: [payCar()] }),
      {
        cars: { annual: 9_000, period: 750, ytd: 5_250 },
        medical: { period: 100, ytd: 700 },
        other: { period: 50, ytd: 350 },
        total: { period: 900, ytd: 6_300 },
        class1A: { period: 135, ytd: 945 },
      },
    ],
    [
      "also if the groups make more than the opening figure",
      movedFacts([cover], { year: 2027, taxed: 500 }),
      { medical: { ytd: 700 }, other: { ytd: 0 }, total: { ytd: 700 }, class1A: { ytd: 105 } },
    ],
    [
      "and without any benefit here",
      movedFacts([], { year: 2027 }),
      { other: { period: 0, ytd: 600 }, total: { period: 0, ytd: 600 }, class1A: { ytd: 90 } },
    ],
  ])("%s", (_name, facts, expected) => {
    // Compares only the fields that a case lists.
    expect(bikIn(facts)).toMatchObject(expected);
  });

  // Of the opening 900, medical takes 600 and other 300. Six payments add 600 and 300, which makes
  // 1,200 and 600, and 15% of the 1,800 is 270.
  test("and later payments add to them", () => {
    const months = payToMarch(movedFacts([cover, gym], { year: 2027, taxed: 900 }));
    expect(months.at(-1)?.payment.bik).toMatchObject({
      medical: { period: 100, ytd: 1_200 },
      other: { period: 50, ytd: 600 },
      total: { ytd: 1_800 },
      class1A: { ytd: 270 },
    });
  });

  test("a premium that is due later is spread over the year, as before", () => {
    // The date comes last to replace the one of the cover. The premium next falls due on 1
    // December 2027, yet October and November must already carry their 100.
    const premium = { ...cover, ...yearly, effectiveDate: "2026-12-01" };
    const months = payToMarch(movedFacts([premium], { year: 2027 }));
    expect(months.map(({ payment }) => payment.bik?.medical.period)).toEqual(Array(6).fill(100));
  });
});
