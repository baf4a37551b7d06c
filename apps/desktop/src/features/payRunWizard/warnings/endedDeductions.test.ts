import { paidBefore, payFacts, recentPayrollOf } from "@quorvex/rules/test/payFacts";
import { expect, test } from "vitest";
import { warningTexts, workedPayment } from "../../../../test/wizardPayments.ts";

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
