import type { PayrollCreateRow } from "@quorvex/contracts/payrollCreateRow";
import { payFacts } from "@quorvex/rules/test/payFacts";
import { expect, test } from "vitest";
import { asSent, workedPayment } from "../../../../test/wizardPayments.ts";
import { changedRow, newRow, type RunRow, withLines } from "./runRow.ts";

const PAYDAY = "2026-10-30";
const HOURLY = { salaryType: "hourly", hourlyPrice: 14, hoursTotal: 160 } as const;
/** 12 of October's 22 working days are before the leave, and 9 of the 23 of HMRC's month, by which hours go. */
const LEAVE = {
  statutoryMaternityPay: {
    status: true,
    startDate: "2026-10-19",
    totalWeeks: 39,
    relevantDate: "2026-11-20",
    awe: { num: 60_000, den: 1, eligible: true },
  },
} as unknown as Partial<PayrollCreateRow>;

test.each<[string, Partial<PayrollCreateRow>, (row: RunRow) => Partial<RunRow>, number]>([
  ["the usual salary for the days before it", LEAVE, () => ({}), 1636.36],
  ["a typed salary", LEAVE, () => ({ salary: 1500 }), 1500],
  ["the full salary, typed", LEAVE, () => ({ salary: 3000 }), 3000],
  ["a typed salary above the usual one", LEAVE, () => ({ salary: 3200 }), 3200],
  ["an emptied salary", LEAVE, () => ({ salary: null }), 0],
  ["a typed salary without a leave", {}, () => ({ salary: 1500 }), 1500],
  ["the usual hours for those days", { ...LEAVE, ...HOURLY }, () => ({}), 876.54],
  ["typed hours", { ...LEAVE, ...HOURLY }, () => ({ workingHours: 98 }), 1372],
  ["another rate alone", { ...LEAVE, ...HOURLY }, () => ({ hourlyPrice: 15 }), 939.15],
  [
    "hours that were reduced for days off",
    { ...LEAVE, ...HOURLY },
    () => ({ workingHours: 46.61, hoursBeforeReduce: 62.61 }),
    652.54,
  ],
  [
    "imported hours",
    { ...LEAVE, ...HOURLY },
    (row) => withLines(row, [{ kind: "normal", hours: 90, rate: 14, amount: 1260 }]),
    1260,
  ],
  [
    "a typed salary beside an imported bonus",
    LEAVE,
    (row) => ({ ...withLines(row, [{ kind: "bonus", amount: 50 }]), salary: 1500 }),
    1500,
  ],
])("in a month in which maternity leave begins: %s", (_case, change, edit, basicPay) => {
  const facts = asSent(payFacts({ fixedSalary: 36_000, ...change }));
  const row = newRow(facts, PAYDAY);
  const payment = workedPayment(facts, PAYDAY, changedRow(row, edit(row)));
  expect(payment.refusal).toBeNull();
  expect(payment.summary?.basicPay).toBe(basicPay);
});

test("hours that are typed after they were reduced for days off are the typed ones", () => {
  const facts = asSent(payFacts(HOURLY));
  const reduced = changedRow(newRow(facts, PAYDAY), { workingHours: 144, hoursBeforeReduce: 160 });
  expect(reduced.hoursBeforeReduce).toBe(160);
  expect(changedRow(reduced, { workingHours: 98 }).hoursBeforeReduce).toBeNull();
});
