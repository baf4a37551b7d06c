/*
 * Checks what a record's usual pay is and which differences from it a payment stores as typed. The
 * first table runs whole payments and compares their `typedPay`, which stays empty when nothing
 * departs from the record. The later tests put a maternity leave beside the salary and expect the
 * usual pay to shrink to the share of working days outside the leave. The last test joins the two:
 * the reduced salary counts as usual, and the full one as typed.
 */
import type { TypedPay } from "@quorvex/contracts/payroll";
import type { PayrollCreateRow } from "@quorvex/contracts/payrollCreateRow";
import type { PayRunEntry } from "@quorvex/contracts/payRunEntry";
import { expect, test } from "vitest";
import { paid, payEntry, payFacts, recentPayrollOf } from "../../test/payFacts.ts";
import { daysBesideLeave, usualPayOn } from "./payment/usualPayOn.ts";

/**
 * The stored rate has four decimals on purpose: it rounds to 12.82, so a payment at 12.82 counts
 * as the usual rate.
 */
const hourly = { salaryType: "hourly", hourlyPrice: 12.8205, hoursTotal: 160 } as const;
const hours = (workingHours: number, hourlyPrice = 12.82, more = {}) => ({
  salaryDetails: { salaryType: "hourly", workingHours, hourlyPrice, ...more },
});
const lines = [{ kind: "normal", hours: 160, rate: 12.82, amount: 2_051.2 }];

type Case = [what: string, facts: Partial<PayrollCreateRow>, entry: Partial<PayRunEntry>, TypedPay];
// Hours are compared before any reduction: 144 with 160 before it is usual, while 144 with 170
// before it is reported as 170. An extra payment has a usual salary of 0, so its 3,000 is typed
// although the record gives the same amount. Imported lines always report both hours and rate.
test.each<Case>([
  ["the usual salary", {}, {}, {}],
  ["another salary", { fixedSalary: 40_000 }, {}, { salary: 3_000, usualSalary: 3_333.33 }],
  [
    "the salary of an extra payment",
    {},
    { supplementary: true },
    { salary: 3_000, usualSalary: 3_000 },
  ],
  ["the usual hours, at a stored rate of more decimals", hourly, hours(160), {}],
  ["other hours", hourly, hours(150), { workingHours: 150, usualRate: 12.82 }],
  [
    "the usual hours, reduced for sick days",
    hourly,
    hours(144, 12.82, { hoursBeforeReduce: 160 }),
    {},
  ],
  [
    "other hours, reduced for a holiday",
    hourly,
    hours(144, 12.82, { hoursBeforeReduce: 170 }),
    { workingHours: 170, usualRate: 12.82 },
  ],
  ["no hours", hourly, hours(0), { workingHours: 0, usualRate: 12.82 }],
  ["another rate", hourly, hours(160, 15), { hourlyPrice: 15, usualRate: 12.82 }],
  [
    "imported hours, even if they are the usual ones",
    hourly,
    { ...hours(160), hourLines: lines },
    { workingHours: 160, hourlyPrice: 12.82, usualRate: 12.82 },
  ],
])("a payment says what was typed: %s", (_what, facts, entry, typed) => {
  let employee = payFacts(facts);
  if (entry.supplementary) {
    // An extra payment needs one before it in the same pay period. 23 and 30 October are both in
    // the tax month that ends on 5 November.
    const payroll = recentPayrollOf(paid(employee, payEntry("2026-10-23", 3_000)));
    employee = { ...employee, recentPayrolls: [payroll] };
  }
  // The hourly rows bring their own `salaryDetails`, which replace the fixed 3,000 given here.
  const { payment } = paid(employee, payEntry("2026-10-30", 3_000, entry)).payroll;
  expect(payment.typedPay).toEqual(typed);
});

const awe = { num: 60_000, den: 1, eligible: true };
/**
 * The yearly 30,000 makes the usual month 2,500, the base of the shares below. `change` comes
 * last, so it can replace the salary or the frequency.
 */
const motherFrom = (startDate: string, change: Partial<PayrollCreateRow> = {}, totalWeeks = 39) =>
  payFacts({
    fixedSalary: 30_000,
    statutoryMaternityPay: { status: true, startDate, relevantDate: startDate, totalWeeks, awe },
    ...change,
  } as Partial<PayrollCreateRow>);

// The salary is shared over the working days of the calendar month. October 2026 has 22, and a
// leave from the 19th leaves 12 of them: 2,500 × 12 / 22 = 1,363.64. With 7 days it is 795.45, and
// 3 days of a five-day week at 1,000 give 600.
test.each([
  ["begins within the month", motherFrom("2026-10-19"), "2026-10-30", 12, 1_363.64],
  // HMRC's month has begun, so this payment already has some maternity pay.
  ["begins in the days after the month", motherFrom("2026-11-03"), "2026-10-30", null, 2_500],
  ["began before the month", motherFrom("2026-09-21"), "2026-10-30", 0, 0],
  ["ends within the month", motherFrom("2026-10-05", {}, 2), "2026-10-30", 12, 1_363.64],
  // Two days before the leave, and five after it with the last day worked.
  [
    "ends within the month in which the mother leaves",
    motherFrom("2026-10-05", { leavingDetails: { status: true, dateOfLeaving: "2026-10-23" } }, 2),
    "2026-10-30",
    7,
    795.45,
  ],
  // HMRC's week from Monday 19 October.
  [
    "begins within the week of weekly pay",
    motherFrom("2026-10-22", { payrollType: "W1", fixedSalary: 52_000 }),
    "2026-10-23",
    3,
    600,
  ],
])("the usual pay beside a leave that %s", (_when, facts, payDay, worked, salary) => {
  // `worked` is null when no leave touches the days of the salary, which then stays whole. A
  // worked count of 0 means that leave fills them, and the salary is 0.
  expect(daysBesideLeave(facts, payDay)?.worked ?? null).toBe(worked);
  expect(usualPayOn(facts, payDay, 1).salary).toBe(salary);
});

test("a month whose first days an earlier payment paid as leave has the usual pay for the others", () => {
  // Two weeks, up to Monday 2 November.
  const facts = motherFrom("2026-10-20", {}, 2);
  // The October payment has to be in the history, because it already paid the leave days of 1 and
  // 2 November.
  const payroll = recentPayrollOf(paid(facts, payEntry("2026-10-30", 2_500)));
  const inNovember = { ...facts, recentPayrolls: [payroll] };
  // 20 of November's 21 working days.
  expect(usualPayOn(inNovember, "2026-11-30", 1).salary).toBe(2_380.95);
});

test("a payment that covers a missed month leaves out the leave of both months", () => {
  // Up to 18 October, which has 12 of the 43 working days beside it, and November 21.
  const facts = motherFrom("2026-10-05", {}, 2);
  // Two months' salary is shared over the days of both: 5,000 × 33 / 43 = 3,837.21.
  expect(usualPayOn(facts, "2026-11-30", 2).salary).toBe(3_837.21);
});

test("a leave that other software has paid to its end takes the place of the salary too", () => {
  const facts = motherFrom("2026-10-05", {}, 2);
  const { statutoryMaternityPay: leave } = facts;
  // `paidBefore` is the last day of the two weeks, so no statutory pay is left for this record to
  // pay. October still drops to 12 of its 22 days, and November is whole again.
  const moved = { ...facts, statutoryMaternityPay: { ...leave, paidBefore: "2026-10-18" } };
  expect(usualPayOn(moved as PayrollCreateRow, "2026-10-30", 1).salary).toBe(1_363.64);
  expect(usualPayOn(moved as PayrollCreateRow, "2026-11-30", 1).salary).toBe(2_500);
});

test.each([
  ["the usual part", 1_363.64, {}],
  ["the full salary", 2_500, { salary: 2_500, usualSalary: 2_500 }],
])("beside a leave, a payment says what was typed: %s", (_what, salaryPart, typed) => {
  // The entry holds the full salary and the part to pay beside the leave. It replaces the 0 passed
  // to `payEntry`.
  const salaryDetails = { salaryType: "fixed", fixedSalary: 2_500, salaryPart };
  const entry = payEntry("2026-10-30", 0, { salaryDetails });
  const { payroll } = paid(motherFrom("2026-10-19"), entry);
  // The payment takes the part, not the 2,500 of `fixedSalary`.
  expect(payroll.salary).toBe(salaryPart);
  // 1,363.64 is what the record gives for 12 of 22 days, so nothing counts as typed. The full
  // 2,500 does, and `usualSalary` then shows the whole month's salary, not the reduced one.
  expect(payroll.payment.typedPay).toEqual(typed);
});
