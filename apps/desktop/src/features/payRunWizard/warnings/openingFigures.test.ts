import type { PayrollCreateRow } from "@quorvex/contracts/payrollCreateRow";
import type { Day } from "@quorvex/contracts/payPeriod";
import { paidBefore, payFacts } from "@quorvex/rules/test/payFacts";
import { expect, test } from "vitest";
import { warningTexts, workedPayment } from "../../../../test/wizardPayments.ts";

const moved = (change: Partial<PayrollCreateRow> = {}) =>
  payFacts({ starterType: { source: "existing" }, ...change });
const opening = (taxYearStart: number, lastPayDate: Day) =>
  ({ taxYearStart, lastPayDate, taxablePay: 15_600 }) as PayrollCreateRow["openingYtd"];

const QUESTION = /^Hasn't been paid here before\. .* enter those figures first/u;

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
