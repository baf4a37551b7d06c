import type { Day, PayFrequency } from "@quorvex/contracts/payPeriod";
import { paidBefore, payFacts } from "@quorvex/rules/test/payFacts";
import { expect, test } from "vitest";
import { afterPayday, warningTexts, workedPayment } from "../../../../test/wizardPayments.ts";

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

test.each<[paydays: Day[], payday: Day, frequencies: PayFrequency[], asked: string | null]>([
  // "Select all" on a Friday of the weekly staff.
  [["2026-11-30"], "2026-12-18", ["M1", "W1"], "30/11/2026"],
  [["2026-10-30"], "2026-11-27", ["M1", "W1"], "30/10/2026"],
  [["2026-05-29"], "2026-06-26", ["M1", "W2"], "29/05/2026"],
  [["2026-11-30"], "2026-12-18", ["M1"], null],
  // The payday of both.
  [["2026-09-30"], "2026-10-30", ["M1", "W1"], null],
  [["2026-08-28"], "2026-09-28", ["M1", "W1"], null],
  // On the last Friday of each month.
  [["2026-08-28", "2026-09-25", "2026-10-30"], "2026-11-27", ["M1", "W1"], null],
  [["2026-08-28", "2026-09-30", "2026-10-30"], "2026-11-27", ["M1", "W1"], "30/10/2026"],
])("monthly staff last paid on %o are asked about on %s in a run for %o: %s", (...row) => {
  const [paydays, payday, frequencies, asked] = row;
  const facts = paidBefore(payFacts(), ...paydays.map((day) => [day, 3000] as [Day, number]));
  const worked = workedPayment(facts, payday);
  const context = { frequencies, hoursFile: null, leftOut: [], paidTwice: [] };
  const said = warningTexts({ ...worked, basis: { ...worked.basis, context } });
  expect(said).toEqual(
    asked ? [`Last paid on ${asked}: check the payment date, or remove this row.`] : [],
  );
});

test("after a bonus by itself, the last payday is that of the salary that followed", () => {
  const june = afterPayday(payFacts(), "2026-06-16", { salary: 0, bonus: 363 });
  const facts = afterPayday(june, "2026-06-26", { supplementary: true, salary: 3000 });
  const said = (payday: Day) => warningTexts(workedPayment(facts, payday));
  expect(said("2026-07-17")).toEqual([expect.stringMatching(/^Last paid on 26\/06\/2026/u)]);
  expect(said("2026-07-28")).toEqual([]);
});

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
