import type { Day } from "@quorvex/contracts/payPeriod";
import { paidBefore, payFacts, recentPayrollOf } from "@quorvex/rules/test/payFacts";
import { expect, test } from "vitest";
import { warningTexts, workedPayment } from "../../../../test/wizardPayments.ts";

const EARLY = ["New tax code 1100L, before 1257L: is its notice for this tax year?"];

test.each<[last: Day, payday: Day, code: string, expected: string[]]>([
  ["2027-02-26", "2027-03-26", "1100L", EARLY],
  ["2027-02-26", "2027-03-26", "1257L", []],
  // The first payday for which a P9 notice is meant, and a change in the middle of a year.
  ["2027-03-26", "2027-04-28", "1100L", []],
  ["2026-09-28", "2026-10-28", "1100L", []],
])("a code that may be next year's is named: paid on %s, then on %s with %s", (...row) => {
  const [last, payday, taxCode, expected] = row;
  const facts = payFacts({ taxCode: "1257L" });
  const { payment } = workedPayment(facts, last);
  const recentPayrolls = payment ? [recentPayrollOf(payment)] : [];
  const now = workedPayment({ ...facts, taxCode, recentPayrolls }, payday);
  expect(warningTexts(now)).toEqual(expected);
});

const line = (label: string, amount: number) => ({ key: 1, label, amount });

test("deductions of the last payment are named until they are entered again, or were left out once", () => {
  const facts = paidBefore(payFacts(), ["2026-08-28", 3000]);
  const adjustments = {
    nonTaxOrNIC: [line("Mileage", 45)],
    fromNetPay: [line("Court order", 120.5)],
    payrollGiving: 10,
  };
  const september = workedPayment(facts, "2026-09-30", { adjustments }).payment;
  const recentPayrolls = september ? [...facts.recentPayrolls, recentPayrollOf(september)] : [];
  const paid = { ...facts, recentPayrolls };
  expect(warningTexts(workedPayment(paid, "2026-10-30"))).toEqual([
    expect.stringMatching(/took off £130\.50 \(Court order, Payroll giving\)/u),
  ]);
  expect(warningTexts(workedPayment(paid, "2026-10-30", { adjustments }))).toEqual([]);
  const withoutGiving = { ...adjustments, payrollGiving: null };
  expect(warningTexts(workedPayment(paid, "2026-10-30", { adjustments: withoutGiving }))).toEqual([
    expect.stringMatching(/took off £10\.00 \(Payroll giving\)/u),
  ]);
  const ended = paidBefore(paid, ["2026-10-30", 3000]);
  expect(warningTexts(workedPayment(ended, "2026-11-27"))).toEqual([]);
});
