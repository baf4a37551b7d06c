/*
 * Pays one employee month after month and checks how a later payment corrects leave that was paid
 * for days the changed record no longer has. `after` makes one payment and returns facts with that
 * payroll added, so each call builds on the one before and the order of paydays matters. Between
 * two payments `withLeave` changes the leave record, as a user would. The tests then compare the
 * salary, the named corrections and the year's total of maternity pay.
 */
import type { PayrollCreateRow } from "@quorvex/contracts/payrollCreateRow";
import type { Day } from "@quorvex/contracts/payPeriod";
import { expect, test } from "vitest";
import { paid, payEntry, payFacts, recentPayrollOf } from "../../test/payFacts.ts";
import { usualPayOn } from "../pay/payment/usualPayOn.ts";

const mother = payFacts({
  fixedSalary: 30_000,
  statutoryMaternityPay: {
    status: true,
    startDate: "2026-08-03",
    relevantDate: "2026-08-16",
    totalWeeks: 39,
    awe: { num: 57_692, den: 1, eligible: true },
  },
} as Partial<PayrollCreateRow>);

const withLeave = (facts: PayrollCreateRow, change: object) => ({
  ...facts,
  statutoryMaternityPay: { ...facts.statutoryMaternityPay, ...change },
});

/**
 * Pays the usual salary for the payday unless `change` replaces it. The facts are copied, not
 * changed, so several tests can continue from the same October.
 */
function after(facts: PayrollCreateRow, payday: Day, change: Parameters<typeof payEntry>[2] = {}) {
  const { salary } = usualPayOn(facts, payday, 1);
  const result = paid(facts, payEntry(payday, salary, { namesOverpaidLeave: true, ...change }));
  const recentPayrolls = [...facts.recentPayrolls, recentPayrollOf(result)];
  return { salary, payroll: result.payroll, facts: { ...facts, recentPayrolls } };
}
const october = after(mother, "2026-10-30");
const smpOf = ({ payroll }: ReturnType<typeof after>) => payroll.figuresToDate?.smpYTD;

test("a leave that had ended before its last paid days gives them their usual pay, and takes them off the year", () => {
  const back = withLeave(october.facts, { endDate: "2026-11-01" });
  const november = after(back, "2026-11-30");
  expect(november.salary).toBe(2_500);
  // The October payday had paid the leave up to 5 November. With the end moved to 1 November four
  // days are too many: 4 × £27.76 = £111.04.
  const days = ["2026-11-02", "2026-11-03", "2026-11-04", "2026-11-05"];
  expect(november.payroll.payment.overpaidLeave).toEqual([
    { type: "smp", payday: "2026-10-30", days, pence: 11_104 },
  ]);
  expect(smpOf(november)).toBeCloseTo((smpOf(october) ?? 0) - 111.04, 2);

  // Once is enough, also if the leave is ended in the record.
  const december = after(november.facts, "2026-12-31");
  // The November payroll carries its correction, which is subtracted from what is still overpaid.
  // That leaves 0 pence, so December names nothing.
  expect(december.payroll.payment.overpaidLeave).toBeUndefined();
  expect(smpOf(december)).toBe(smpOf(november));
  const ended = after({ ...november.facts, statutoryMaternityPay: undefined }, "2026-12-31");
  expect(smpOf(ended)).toBe(smpOf(november));
  // An earlier day adds the days that are new. A later one gives them back.
  const earlier = after(withLeave(november.facts, { endDate: "2026-10-31" }), "2026-12-31");
  expect(earlier.payroll.payment.overpaidLeave).toMatchObject([{ days: ["2026-11-01"] }]);
  // The leave covers all paid days again, so the balance is minus £111.04 and the year's total
  // returns to its October value.
  const later = after(withLeave(november.facts, { endDate: "2026-11-05" }), "2026-12-31");
  expect(smpOf(later)).toBe(smpOf(october));
});

// An explicit `undefined` overrides the default of `after`. In both cases November leaves the
// year's total alone, and the correction isn't lost: December finds it still open.
test.each([
  ["an older desktop, which doesn't name it", { namesOverpaidLeave: undefined }],
  ["a payment without basic pay", { salaryDetails: { salaryType: "fixed", fixedSalary: 0 } }],
])("the correction waits for the next payment after %s", (_what, change) => {
  const back = withLeave(october.facts, { endDate: "2026-11-01" });
  const november = after(back, "2026-11-30", change);
  expect(smpOf(november)).toBe(smpOf(october));
  expect(after(november.facts, "2026-12-31").payroll.payment.overpaidLeave).toHaveLength(1);
});

test("whoever is ill on such a day has sick pay for it", () => {
  const awe = { num: 57_692, den: 1, eligible: true };
  const absences = [{ start: "2026-11-03", end: "2026-11-04", awe }];
  const statutorySickPay = { qualifyingDays: [1, 2, 3, 4, 5], absences };
  // 3 and 4 November are sick days in both calls. Only the end of the leave decides: after it they
  // get sick pay, within it they are refused.
  const outcomesOf = (change: object) => {
    const facts = { ...withLeave(october.facts, change), statutorySickPay } as never;
    return after(facts, "2026-11-30").payroll.payment.sickDays?.map(({ outcome }) => outcome);
  };
  expect(outcomesOf({ endDate: "2026-11-01" })).toEqual(["paid", "paid"]);
  expect(outcomesOf({ endDate: "2026-11-05" })).toEqual(["refused", "refused"]);
});

test("nobody knows the days of a leave that was ended, so they stay paid as leave", () => {
  const november = after({ ...october.facts, statutoryMaternityPay: undefined }, "2026-11-30");
  // Without a record the four paid weekdays stay leave, so the salary covers 17 of November's 21
  // weekdays: £2,500 × 17 / 21 = £2,023.81.
  expect(november.salary).toBe(2_023.81);
  expect(smpOf(november)).toBe(smpOf(october));
});

test("a year of which nothing is left is reported as 0", () => {
  const leave = withLeave(mother, { startDate: "2026-12-01" });
  const november = after(leave, "2026-11-30");
  expect(smpOf(november)).toBeGreaterThan(0);
  // The November payday had paid the first days of December ahead. Moving the start to January
  // takes all of them back, and the total has to be sent as 0, not left out.
  const december = after(withLeave(november.facts, { startDate: "2027-01-11" }), "2026-12-31");
  expect(december.payroll).toMatchObject({ salary: 2_500, payment: { smpYTD: 0 } });
});

test("a leave that begins later than planned leaves the days before it to the salary", () => {
  const november = after(withLeave(mother, { startDate: "2026-12-01" }), "2026-11-30");
  const moved = withLeave(november.facts, { startDate: "2026-12-08" });
  // 1 to 7 December holds 5 of the month's 23 weekdays: £2,500 × 5 / 23 = £543.48.
  expect(usualPayOn(moved, "2026-12-31", 1).salary).toBe(543.48);
  const { salary } = usualPayOn(moved, "2026-12-31", 1);
  const salaryDetails = { salaryType: "fixed", fixedSalary: 2_500, salaryPart: salary };
  const december = after(moved, "2026-12-31", { salaryDetails });
  const { statutoryPaid, smpPeriod } = december.payroll.payment;
  expect(statutoryPaid?.smp).toMatchObject({ from: "2026-12-08", leaveStart: "2026-12-08" });
  expect(december.payroll.salary).toBe(543.48);
  // What November paid ahead is taken off completely, so the year holds only December's own
  // amount.
  expect(smpOf(december)).toBe(smpPeriod);
});
