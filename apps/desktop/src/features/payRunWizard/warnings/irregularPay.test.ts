import type { PayrollCreateRow } from "@quorvex/contracts/payrollCreateRow";
import type { Day } from "@quorvex/contracts/payPeriod";
import { payFacts } from "@quorvex/rules/test/payFacts";
import { expect, test } from "vitest";
import { afterPayday, warningTexts, workedPayment } from "../../../../test/wizardPayments.ts";
import type { RunRow } from "../payment/runRow.ts";

const CASUAL = payFacts({ payrollType: "IR", fixedSalary: 0, dateStarted: "2020-01-06" });
const MOVED = { ...CASUAL, starterType: { source: "existing" } } as const;
const STARTER = payFacts({ payrollType: "IR", fixedSalary: 0, dateStarted: "2026-04-13" });
const ONE_OFF = payFacts({ payrollType: "IO", fixedSalary: 0, dateStarted: "2026-04-13" });

const paidOn = (facts: PayrollCreateRow, day: Day) => afterPayday(facts, day, { salary: 400 });
const DAYS = "2026-04-30";

test.each<[string, PayrollCreateRow, Partial<RunRow>, string | null]>([
  ["came from earlier software", MOVED, {}, "366 days of work, from 30/04/2025 to 30/04/2026"],
  ["has an older record", CASUAL, {}, "366 days of work, from 30/04/2025 to 30/04/2026"],
  [
    "had a one-off job before",
    paidOn(ONE_OFF, "2026-04-17"),
    {},
    "18 days of work, from 13/04/2026 to 30/04/2026",
  ],
  ["has the days entered", MOVED, { irregularDates: { from: "2026-04-01" } }, null],
  ["was paid before", paidOn(MOVED, "2026-04-10"), {}, null],
  ["gets nothing", MOVED, { salary: 0 }, null],
  ["is new", STARTER, {}, null],
  ["has a first one-off job", ONE_OFF, {}, null],
  ["has a week of a one-off job", { ...ONE_OFF, dateStarted: "2026-04-24" }, {}, null],
  ["is paid monthly", payFacts({ starterType: MOVED.starterType }), {}, null],
])("the days of casual work are asked if only the employer knows them: %s", (...row) => {
  const [, facts, typed, asked] = row;
  const said = warningTexts(workedPayment(facts, DAYS, { salary: 3000, ...typed })).join("\n");
  expect(/worked out for (.+?)\. If/u.exec(said)?.[1] ?? null).toBe(asked);
});

test("entering the days changes the NI as the sentence says", () => {
  const nicOf = (irregularDates?: RunRow["irregularDates"]) => {
    const typed = { salary: 3000, ...(irregularDates && { irregularDates }) };
    const { summary } = workedPayment(MOVED, DAYS, typed);
    return [summary?.nino, summary?.employerNIC];
  };
  expect(nicOf()).toEqual([0, 0]);
  expect(nicOf({ from: "2026-04-01", to: DAYS })).toEqual([156.16, 387.45]);
});

test("a second payment on the same date names the first", () => {
  const said = (facts: PayrollCreateRow, day: Day) =>
    warningTexts(workedPayment(facts, day, { salary: 400 })).join("\n");
  const again = "£400.00 was already paid on this date. If this is the same pay, remove the row.";
  expect(said(paidOn(STARTER, "2026-04-17"), "2026-04-17")).toContain(again);
  expect(said(paidOn(STARTER, "2026-04-17"), "2026-04-18")).toBe("");
});

test("an extra payment names another one of the same date, but not the ordinary pay", () => {
  const extra = { supplementary: true, salary: 0, bonus: 250 };
  const paid = afterPayday(payFacts({}), "2026-10-30");
  const said = (facts: PayrollCreateRow) =>
    warningTexts(workedPayment(facts, "2026-10-30", extra)).join("\n");
  expect(said(paid)).toBe("");
  expect(said(afterPayday(paid, "2026-10-30", extra))).toContain(
    "£250.00 was already paid on this date. If this is the same pay, remove the row.",
  );
});
