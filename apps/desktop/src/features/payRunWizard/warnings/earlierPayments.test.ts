import { paidBefore, payFacts } from "@quorvex/rules/test/payFacts";
import { expect, test } from "vitest";
import { warningTexts, workedPayment } from "../../../../test/wizardPayments.ts";

test.each([
  ["M1", "2026-09-28", "2026-10-09", true],
  ["M1", "2026-09-28", "2026-10-16", true],
  ["M1", "2026-09-28", "2026-10-23", true],
  // The payday before a weekend or a bank holiday, and the last Friday of a shorter month.
  ["M1", "2026-09-28", "2026-10-26", false],
  ["M1", "2026-07-31", "2026-08-28", false],
  ["M1", "2026-11-30", "2026-12-11", true],
  ["M1", "2026-11-30", "2026-12-18", false],
  ["M3", "2026-06-30", "2026-08-31", true],
  ["M3", "2026-06-30", "2026-09-30", false],
  ["W2", "2026-10-02", "2026-10-09", true],
  ["W2", "2026-12-11", "2026-12-18", true],
  ["W1", "2026-10-02", "2026-10-06", true],
  ["W1", "2026-10-02", "2026-10-08", false],
] as const)(
  "%s pay, last paid on %s and now on %s: warns of a payday that isn't theirs: %s",
  (payrollType, last, payday, warns) => {
    const facts = paidBefore(payFacts({ payrollType }), [last, 1000]);
    const payment = workedPayment(facts, payday);
    expect(payment.refusal).toBeNull();
    const warned = warningTexts(payment).some((text) => text.startsWith("Last paid on"));
    expect(warned).toBe(warns);
  },
);

test("a salary that was missed is named, until the payment covers the periods", () => {
  const facts = paidBefore(payFacts(), ["2026-08-28", 3000]);
  const october = (typed = {}) => warningTexts(workedPayment(facts, "2026-10-30", typed));
  expect(october()).toEqual([expect.stringMatching(/^No payment in 06\/09–05\/10\./u)]);
  expect(october({ periodsCovered: 2, salary: 6000 })).toEqual([]);
  expect(october({ periodsCovered: 2 })).toEqual([
    expect.stringMatching(/it would be £6,000\.00/u),
  ]);
});

test("the last payday at another frequency says nothing about the next one", () => {
  const weekly = paidBefore(payFacts({ payrollType: "W1" }), ["2026-10-23", 700]);
  const monthly = { ...weekly, payrollType: "M1" } as const;
  expect(warningTexts(workedPayment(monthly, "2026-11-10")).join()).not.toMatch(/Last paid on/u);
});
