/** Whoever does what the review says pays each working day once, and the review is content. */
import type { PayrollCreateRow } from "@quorvex/contracts/payrollCreateRow";
import { paidBefore, payFacts, recentPayrollOf } from "@quorvex/rules/test/payFacts";
import { expect, test } from "vitest";
import { leaveFrom, sickOn, warningTexts, workedPayment } from "../../../../test/wizardPayments.ts";
import type { RunRow } from "../payment/runRow.ts";
import { hoursNoticeOf, typedHours } from "./hoursNotice.ts";

/**
 * The day counts below fit a period from 6 November to 5 December, 21 working days, with October's
 * running from 6 October to 5 November, 23 working days. A date early in November therefore
 * belongs to the October payment.
 */
const PAYDAY = "2026-11-27";
const HOURLY = { salaryType: "hourly", hourlyPrice: 15, hoursTotal: 160 } as const;
const leftOn = (dateOfLeaving: string) =>
  ({
    leavingDetails: { status: true, dateOfLeaving, reasonForLeaving: "RES" },
  }) as Partial<PayrollCreateRow>;

const november = (facts: PayrollCreateRow, typed: Partial<RunRow> = {}) =>
  workedPayment(facts, PAYDAY, typed);
const reviewOf = (facts: PayrollCreateRow, typed: Partial<RunRow> = {}) =>
  warningTexts(november(facts, typed));
const amountIn = (text: string | undefined, before: RegExp) => {
  // The captured amount must end in a digit, so the full stop of a sentence stays out of it.
  const [, amount = ""] = new RegExp(`${before.source}£?([\\d,.]*\\d)`, "u").exec(text ?? "") ?? [];
  // Number gives NaN for a text such as 1,571.43, so the commas go first.
  return Number(amount.replaceAll(",", ""));
};

/** October's payment was made with these facts and this row. */
function afterOctober(facts: PayrollCreateRow, typed: Partial<RunRow>, change = {}) {
  // The typed row counts for October only. What reaches November is the payment made from it.
  const { payment } = workedPayment(facts, "2026-10-30", typed);
  // The change is spread after the facts, so it can replace what was known in October, and the
  // recent payrolls come last so that neither can override them.
  return { ...facts, ...change, recentPayrolls: payment ? [recentPayrollOf(payment)] : [] };
}

test("typing the advised hours beside maternity leave does what the button does", () => {
  const mother = {
    ...payFacts(HOURLY),
    ...sickOn("2026-11-09", "2026-11-13"),
    statutoryMaternityPay: leaveFrom("2026-11-23", 39),
  };
  const usual = november(mother);
  // The target is 160 × 6 / 21, about 45.7 hours: 11 working days come before the leave on 23
  // November, and 5 of those are sick days.
  const { target = 0 } = hoursNoticeOf(usual) ?? {};
  // 6 of the 21 working days were worked.
  const advised = november(mother, typedHours(usual, target));
  expect(advised.summary?.basicPay).toBeCloseTo((160 * 15 * 6) / 21, 0);
  // 100 hours at £15 make the £1,500.00, against 45.7 hours or about £685.
  expect(reviewOf(mother, typedHours(usual, 100))).toContainEqual(
    expect.stringMatching(/outside the leave alone.* is £685\.\d+, but £1,500\.00 was/u),
  );
  expect(reviewOf(mother, typedHours(usual, 45.7))).toEqual([]);
});

test("a salary for a whole month beside maternity leave and sickness has one advice", () => {
  const mother = {
    ...payFacts(),
    ...sickOn("2026-11-09", "2026-11-13"),
    statutoryMaternityPay: leaveFrom("2026-11-23", 39),
  };
  // The whole list is compared, so a third warning or another order fails. 3000 × 11 / 21 is
  // £1,571.43 for the days before the leave, and the 5 sick days among them are 3000 × 5 / 21, or
  // £714.29.
  expect(reviewOf(mother, { salary: 2800 })).toEqual([
    expect.stringMatching(/ is £1,571\.43, but £2,800\.00 was entered/u),
    expect.stringMatching(/^The sick days take £714\.29 off .* is paid\.$/u),
  ]);
});

test("pay that is added beside maternity leave says what to enter in all", () => {
  const october = paidBefore(payFacts(), ["2026-09-30", 3000]);
  // October is paid while the sickness has no end. Only the November facts close it on 1 November,
  // which turns 2 to 5 November, already paid as sick days, back into working days.
  const sick = paidBefore({ ...october, ...sickOn("2026-10-28", null) }, ["2026-10-30", 3000]);
  const mother = {
    ...sick,
    ...sickOn("2026-10-28", "2026-11-01"),
    statutoryMaternityPay: leaveFrom("2026-11-23", 39),
  };
  const [text] = reviewOf(mother);
  // 11 of the 21 working days, and 4 days of October's 23 less their SSP.
  const salary = amountIn(text, /enter /u);
  // That is 1571.43 + 521.74 - 98.60, about £1,994.57, as one figure to enter and not as an extra
  // on top of the usual pay.
  expect(salary).toBeCloseTo((3000 * 11) / 21 + (3000 * 4) / 23 - 4 * 24.65, 1);
  expect(november(mother, { salary }).summary?.basicPay).toBeCloseTo(salary, 2);
});

test("nobody who left before the period is advised to lower their hours", () => {
  const sick = sickOn("2026-10-19", "2026-10-23");
  // The sickness becomes known only after October was paid, so there is something to correct for
  // someone who left on 4 November, two days before this period starts.
  const leaver = afterOctober(payFacts(HOURLY), {}, { ...sick, ...leftOn("2026-11-04") });
  expect(hoursNoticeOf(november(leaver))).toBeNull();
  expect(reviewOf(leaver)).toContainEqual(expect.stringMatching(/^Left on 04.* to 0 unless/u));
});

test("what a starter was owed from before the first period can be added once", () => {
  const starter = payFacts({
    dateStarted: "2026-11-02",
    starterType: { source: "checklist", declaration: "A" },
  });
  const salaried = { ...starter, ...sickOn("2026-11-23", "2026-11-24") };
  // The advised amount is an addition here, so it goes on top of the full 3000. Entering the sum
  // must leave no warning, or the same days could be added again.
  const salary = 3000 + amountIn(reviewOf(salaried)[0], /enter /u);
  expect(reviewOf(salaried, { salary })).toEqual([]);
  const hourly = { ...salaried, ...HOURLY };
  const owed = amountIn(reviewOf(hourly)[0], /About /u);
  // Hourly pay has no salary box to raise, so the money owed is turned into hours at £15 and added
  // to the target that already allows for the sick days.
  const workingHours = (hoursNoticeOf(november(hourly))?.target ?? 0) + owed / 15;
  expect(reviewOf(hourly, { workingHours })).toEqual([]);
});

test("a typed salary for a part of the period is that much for each of its days", () => {
  const starter = payFacts({ dateStarted: "2026-10-19" });
  // 14 of October's 23 working days.
  const typed = { salary: 1826.09 };
  // 1826.09 over 14 days is £130.43 a day, so the three sick days from 2 to 4 November come to
  // £391.30. Spreading the typed salary over all 23 days would give a lower figure.
  const noted = afterOctober(starter, typed, sickOn("2026-11-02", "2026-11-04"));
  expect(reviewOf(noted)).toContainEqual(expect.stringMatching(/salary was about £391\.3/u));
  const sick = { ...starter, ...sickOn("2026-10-28", null) };
  // The sickness now ends on 1 November, so 2 to 5 November are owed as worked: 521.74 - 98.60 =
  // £423.14.
  const back = afterOctober(sick, { salary: 1408.7 }, sickOn("2026-10-28", "2026-11-01"));
  // 4 days of £130.43, less 4 days of SSP.
  expect(reviewOf(back)).toContainEqual(expect.stringMatching(/£423\.1\d is still owed/u));
});

test("a leaving is named beside a leave that is paid on top", () => {
  const father = { ...payFacts(), statutoryPaternityPay: leaveFrom("2026-11-09", 2) };
  // Joining the warnings lets one pattern demand both, with the leave ahead of the leaving. Two
  // weeks from 9 November are 10 working days, and 3000 × 10 / 21 is £1,428.57.
  const text = reviewOf({ ...father, ...leftOn("2026-11-27") }).join(" ");
  expect(text).toMatch(/take off about £1,428\.57.*Leaves on 27/u);
});
