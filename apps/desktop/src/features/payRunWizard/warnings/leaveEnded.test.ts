import type { PayrollCreateRow } from "@quorvex/contracts/payrollCreateRow";
import { paidBefore, payFacts } from "@quorvex/rules/test/payFacts";
import { expect, test } from "vitest";
import { leaveFrom, warningTexts, workedPayment } from "../../../../test/wizardPayments.ts";

/** 39 weeks from 19 January end on 18 October 2026, and 52 on 17 January 2027. */
const onLeave = (weeks = 39, ...paid: [string, number][]) =>
  paidBefore(payFacts({ statutoryMaternityPay: leaveFrom("2026-01-19", weeks) }), ...paid);
const isNamed = (facts: PayrollCreateRow, payday: string, salary?: number) =>
  warningTexts(workedPayment(facts, payday, salary === undefined ? {} : { salary }))
    .join("\n")
    .includes("Maternity Pay ended on 18/10/2026");

test("who may still be on leave after the last week of maternity pay is named while a salary is paid", () => {
  const september: [string, number] = ["2026-09-30", 3000];
  expect(isNamed(onLeave(39, september), "2026-09-30")).toBe(false);
  expect(isNamed(onLeave(39, september), "2026-10-30")).toBe(true);
  expect(isNamed(onLeave(39, september), "2026-10-30", 0)).toBe(false);
  // Back after 30 weeks, as the record says.
  expect(isNamed(onLeave(30, september), "2026-10-30")).toBe(false);

  expect(isNamed(onLeave(39, september, ["2026-10-30", 3000]), "2026-11-27")).toBe(false);
  const unpaid = onLeave(39, september, ["2026-10-30", 0]);
  expect(isNamed(unpaid, "2026-11-27")).toBe(true);
  expect(isNamed(unpaid, "2027-02-26")).toBe(false);
});
