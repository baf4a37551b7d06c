import type { OpeningYtd } from "@quorvex/contracts/employee";
import type { EmployeeBenefit } from "@quorvex/contracts/employeeBenefit";
import type { PayrollCreateRow } from "@quorvex/contracts/payrollCreateRow";
import type { Day } from "@quorvex/contracts/payPeriod";
import { config } from "@quorvex/rules/taxYear/taxYearConfig";
import { paidBefore, payBenefit, payCar, payFacts } from "@quorvex/rules/test/payFacts";
import { expect, test } from "vitest";
import {
  afterPayday,
  asSent,
  warningTexts,
  workedPayment,
} from "../../../../test/wizardPayments.ts";
import { workedRowsOf } from "../run/newPayRun.ts";
import { allToggled, opened, rowsPrepared } from "../run/runState.ts";
import { texts as wizardTexts } from "../texts.ts";
import { month1Note } from "./openingFigures.ts";
import { isAboutStarter, warningsOf } from "./warnings.ts";

const moved = (change: Partial<PayrollCreateRow> = {}) =>
  payFacts({ starterType: { source: "existing" }, ...change });
const opening = (taxYearStart: number, lastPayDate: Day) =>
  ({ taxYearStart, lastPayDate, taxablePay: 15_600 }) as PayrollCreateRow["openingYtd"];

const QUESTION = /^No pay here since 6 April\. .* figures now: /u;

test.each<[string, PayrollCreateRow, Day, boolean]>([
  ["nothing entered", moved(), "2026-10-30", true],
  ["last year's figures", moved({ openingYtd: opening(2025, "2026-03-27") }), "2026-10-30", true],
  ["figures entered", moved({ openingYtd: opening(2026, "2026-09-30") }), "2026-10-30", false],
  ["the year's first month", moved(), "2026-04-30", false],
  ["the year's second week", moved({ payrollType: "W1" }), "2026-04-17", true],
  ["started in this period", moved({ dateStarted: "2026-10-12" }), "2026-10-30", false],
  ["paid here before", paidBefore(moved(), ["2026-09-30", 3000]), "2026-10-30", false],
  ["a new starter", moved({ starterType: { source: "p45" } }), "2026-10-30", false],
])("the previous software's figures are asked for in time: %s", (_, facts, payday, isAsked) => {
  const texts = warningTexts(workedPayment(facts, payday));
  expect(texts.some((text) => QUESTION.test(text))).toBe(isAsked);
});

const cumulative = (change: Partial<PayrollCreateRow> = {}) =>
  moved({ taxCode: "1257L", basisNonCumulative: false, ...change });

test.each<[string, PayrollCreateRow, Day, boolean]>([
  ["whose pay since April isn't known", cumulative(), "2026-06-30", true],
  ["a record without a source", cumulative({ starterType: {} }), "2026-06-30", true],
  ["nothing was paid", cumulative({ noEarlierPayIn: [2026] }), "2026-06-30", false],
  ["the year's first month", cumulative(), "2026-04-30", false],
  ["paid here last year", paidBefore(cumulative(), ["2026-03-27", 900]), "2026-06-30", false],
  ["started in June", cumulative({ dateStarted: "2026-06-01" }), "2026-08-28", true],
  ["a second job on BR", cumulative({ taxCode: "BR" }), "2026-06-30", true],
])("they are asked for by one sentence, whatever the tax code: %s", (_, facts, payday, isAsked) => {
  const texts = warningTexts(workedPayment(facts, payday));
  expect(texts.filter((text) => QUESTION.test(text))).toHaveLength(isAsked ? 1 : 0);
});

test.each(["existing", undefined] as const)(
  "no pay since April is an answer, too: source %s",
  (source) => {
    const facts = cumulative({ starterType: { source } });
    expect(warningTexts(workedPayment(facts, "2026-06-30")).join(" ")).toMatch(
      /If other software has paid them.* If not, tick that they had no pay/u,
    );
  },
);

test("a director is told that NI needs them, too", () => {
  const director = { code: "AL", appointedOn: "2020-01-06" } as const;
  const textOf = (facts: PayrollCreateRow) =>
    warningTexts(workedPayment(facts, "2026-08-28")).join(" ");
  expect(textOf(cumulative({ jobTitle: "Director", director }))).toContain("A director's NI");
  expect(textOf(cumulative())).not.toContain("A director's NI");
});

test("Month 1 is named only to those who would be taxed on it for want of an answer", () => {
  const textsOf = (facts: PayrollCreateRow) => warningTexts(workedPayment(facts, "2026-08-28"));
  expect(textsOf(cumulative()).join(" ")).toContain("otherwise tax is on Month 1");
  expect(textsOf(cumulative({ dateStarted: "2026-06-01" })).join(" ")).not.toContain("Month 1");
});

test.each([
  ["M1", "Month 1"],
  ["W1", "Week 1"],
  ["W2", "Week 1"],
  ["W4", "Week 1"],
] as const)("%s is taxed on %s until somebody answers", (payrollType, basis) => {
  const facts = cumulative({ payrollType });
  const now = workedPayment(facts, "2026-06-30");
  expect(warningTexts(now)).toContainEqual(expect.stringContaining(`tax is on ${basis} until`));
  const later = workedPayment(paidBefore(facts, ["2026-06-30", 1_950]), "2026-10-30");
  expect(month1Note(later, wizardTexts.en)).toMatch(`Taxed on ${basis}: `);
  expect(month1Note(later, wizardTexts.tr)).toMatch(`${basis} esasıyla`);
});

test("in a run of weekly and monthly staff, one sentence is for both", () => {
  const staff = (["W1", "M1"] as const).map((payrollType) =>
    asSent({ ...cumulative({ payrollType }), _id: payrollType }),
  );
  const state = opened(staff, "2026-06-30");
  const surroundings = { rates: config, today: "2026-06-30", t: wizardTexts.en } as const;
  const worked = workedRowsOf(rowsPrepared(allToggled(state, state.candidates)), surroundings);
  const said = worked.map((one) => warningTexts(one).find((text) => QUESTION.test(text)));
  expect(said).toEqual([said[0], said[0]]);
  expect(said[0]).toContain("on Week 1/Month 1 until");
});

test("a later payment on Month 1 says why, but only to whoever opens it", () => {
  const paidInJune = paidBefore(cumulative(), ["2026-06-30", 1_950]);
  const july = (facts: PayrollCreateRow) => workedPayment(facts, "2026-07-31");
  expect(warningTexts(july(paidInJune))).toEqual([]);
  expect(month1Note(july(paidInJune), wizardTexts.en)).toMatch(/^Taxed on Month 1: /u);
  expect(month1Note(july({ ...paidInJune, noEarlierPayIn: [2026] }), wizardTexts.en)).toBeNull();
  expect(month1Note(july({ ...paidInJune, basisNonCumulative: true }), wizardTexts.en)).toBeNull();
  // The review says it then.
  expect(month1Note(july(cumulative()), wizardTexts.en)).toBeNull();
});

const TAXED_AGAIN = /^The opening figures have no “Payrolled benefits”/u;
const openingWith = (year: number, benefits = 0) =>
  ({ ...opening(year, `${year}-09-30`), benefits }) as PayrollCreateRow["openingYtd"];
const withCover = (change: Partial<EmployeeBenefit> = {}, benefits = 0) =>
  moved({ benefits: [payBenefit(change)], openingYtd: openingWith(2026, benefits) });
const car = payCar({ carAvailFrom: "2026-04-06" });
const withCar = (year: number) => moved({ companyCars: [car], openingYtd: openingWith(year) });

test.each<[string, PayrollCreateRow, boolean, Day?]>([
  ["since April", withCover(), true],
  ["medical cover", withCover({ category: "medical_insurance" }), true],
  ["taxed there", withCover({}, 300), false],
  ["from the first period here on", withCover({ effectiveDate: "2026-10-06" }), false],
  ["a one-off", withCover({ paymentFrequency: "one-time" }), false],
  ["money", withCover({ paidToEmployee: true }), false],
  ["for the P11D", withCover({ includeInPayroll: false }), false],
  ["paid here before", paidBefore(withCover(), ["2026-10-09", 3000]), false],
  ["a car that isn't payrolled yet", withCar(2026), false],
  ["a car", withCar(2027), true, "2027-10-29"],
])("benefits that may have been taxed before are named: %s", (_name, facts, isNamed, payday) => {
  const texts = warningTexts(workedPayment(facts, payday ?? "2026-10-30"));
  expect(texts.some((text) => TAXED_AGAIN.test(text))).toBe(isNamed);
});

const taxed = (tax: number, change: Partial<PayrollCreateRow> = {}) =>
  cumulative({
    fixedSalary: 30_000,
    openingYtd: { ...opening(2026, "2026-09-30"), taxablePay: 15_000, tax } as OpeningYtd,
    ...change,
  });
const october = (facts: PayrollCreateRow) => workedPayment(facts, "2026-10-30");

test("a slip in the tax of the opening figures is named before it takes half of the pay", () => {
  const [asked, ...others] = warningsOf(october(taxed(174.2)), "review", wizardTexts.en);
  const detail =
    "The opening figures have £174.20 of tax for £15,000.00 of taxable pay. By the tax code it would be £1,742.00.";
  const advice = "Check them now: after this pay run they can't be changed.";
  expect(asked).toMatchObject({ text: `${detail} ${advice}`, parts: { detail } });
  expect(asked && isAboutStarter(asked)).toBe(true);
  expect(others).toEqual([]);
  const taxOf = (facts: PayrollCreateRow) => october(facts).summary?.incomeTax;
  expect([taxOf(taxed(174.2)), taxOf(taxed(1_742))]).toEqual([1_250, 290.4]);
});

const ODD = /^The opening figures have .* of tax/u;
const isOdd = (facts: PayrollCreateRow) =>
  warningTexts(october(facts)).some((text) => ODD.test(text));

test.each<[string, PayrollCreateRow, boolean]>([
  ["£10 are missing", taxed(1_732), true],
  ["less is missing", taxed(1_732.01), false],
  ["£250 are too much", taxed(1_992), true],
  ["a month without pay there", taxed(1_951.5), false],
  ["Week 1/Month 1", taxed(174.2, { basisNonCumulative: true }), false],
  ["a job that began this year", taxed(174.2, { dateStarted: "2026-06-01" }), false],
  ["the second payment here", paidBefore(taxed(174.2), ["2026-10-09", 2_500]), false],
])("the opening tax is compared with what is due: %s", (_, facts, isAsked) => {
  expect(isOdd(facts)).toBe(isAsked);
});

test("a slip in the National Insurance of the opening figures is named before HMRC gets it", () => {
  const nic = { grossEarnings: 15_000, atLEL: 3_354, lelToPT: 2_934, ptToUEL: 8_712 };
  const said = (slip: object, change: Partial<PayrollCreateRow> = {}, tax = 1_742) => {
    const typed = { ...nic, letter: "A", employeeNIC: 696.96, employerNIC: 1_874.7, ...slip };
    const openingYtd = { ...opening(2026, "2026-09-30"), taxablePay: 15_000, tax, nic: typed };
    return warningTexts(october(taxed(tax, { openingYtd: openingYtd as OpeningYtd, ...change })));
  };
  const question = "£69.70 of NICs in the opening figures doesn't fit the earnings beside it.";
  const advice = "Check them now: after this pay run they can't be changed.";
  const slip = { employeeNIC: 69.7 };
  expect(said(slip)).toEqual([`${question} ${advice}`]);
  // Both slips are one warning, so the review has one line for the employee.
  const tax = /^The opening figures have £174\.20 of tax .* would be £1,742\.00\. /u;
  const both = said(slip, {}, 174.2);
  expect(both.map((text) => text.replace(tax, ""))).toEqual([`${question} ${advice}`]);
  expect(both[0]).toMatch(tax);

  expect(said({})).toEqual([]);
  // A director's thresholds are the year's, a pension has no National Insurance, and that of several jobs can stand in one record.
  const silent = [
    { director: { code: "AN" } },
    { pensionPayee: true },
    { aggregatedEarnings: true },
  ] as const;
  expect(silent.flatMap((change) => said(slip, change)).join()).not.toMatch(/NICs in the opening/u);
});

const MONTHLY: Day[] = ["2026-04-30", "2026-05-29", "2026-06-30"];
const WEEKLY: Day[] = ["2026-04-10", "2026-04-17", "2026-04-24"];

test.each(
  ["1257L", "BR", "K45", "S1257L", "SK45"].flatMap((code) => [
    ["M1", code, MONTHLY, "2026-07-31"] as const,
    ["W1", code, WEEKLY, "2026-05-01"] as const,
  ]),
)("right figures are silent: %s, %s", (payrollType, taxCode, paydaysThere, payday) => {
  const staff = cumulative({ payrollType, taxCode });
  const there = paydaysThere.reduce(
    (facts, day, index) => afterPayday(facts, day, { bonus: 450 * index }),
    staff,
  );
  const { paymentDate = "", figuresToDate } = there.recentPayrolls.at(-1) ?? {};
  const { taxablePay, totalTax: tax } = figuresToDate ?? {};
  const openingYtd = { ...opening(2026, paymentDate), taxablePay, tax } as OpeningYtd;
  const here = workedPayment({ ...staff, openingYtd }, payday);
  expect(here.refusal).toBeNull();
  expect(warningTexts(here)).toEqual([]);
});
