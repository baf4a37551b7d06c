import type { PaymentMonthDetail } from "@quorvex/contracts/api/mobile/employerViews";
import { expect, test } from "vitest";
import { TRANSLATORS } from "../../i18n/translate";
import { breakdownLines, breakdownNotes, standingOf } from "./payments";

test.each([
  ["2026-11-22", false],
  ["2026-11-23", true],
])("on %s a payment due on 22 November is past: %s", (today, isPast) => {
  const payment = { state: "final", hmrc: { dueDate: "2026-11-22" } };
  expect(standingOf(payment, today)).toEqual({ isPending: false, isPast });
});

test.each([
  [8, { amount: 0, credit: 400 }, "creditKept", 1],
  [9, { amount: 80, credit: -900 }, "creditUsed", 0],
  [12, { amount: 0, credit: 400 }, "creditKept", 2],
  // The credit of an earlier month is left.
  [12, { amount: 0, credit: 0, carried: -400 }, "levy", 2],
])("the lines of month %d add up to %o", (month, { amount, credit, ...left }, name, notes) => {
  const breakdown = { tax: 300, eeNI: 200, erNI: 460, class1A: 20, studentLoan: 0, pgLoan: 0 };
  const taken = { statutoryRecovered: 980 + credit - amount, employmentAllowance: 0, cis: 0 };
  const payment = {
    month,
    hmrc: { amount },
    credit,
    ...left,
    breakdown: { ...breakdown, ...taken, levy: 0 },
    ea: null,
  } as unknown as PaymentMonthDetail;
  const lines = breakdownLines(payment);
  expect(lines.reduce((sum, [, pounds]) => sum + pounds, 0)).toBe(amount);
  expect(lines.at(-1)?.[0]).toBe(name);
  expect(breakdownNotes(payment, TRANSLATORS.en)).toHaveLength(notes);
});
