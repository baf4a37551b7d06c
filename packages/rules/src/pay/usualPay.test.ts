import type { TypedPay } from "@quorvex/contracts/payroll";
import type { PayrollCreateRow } from "@quorvex/contracts/payrollCreateRow";
import type { PayRunEntry } from "@quorvex/contracts/payRunEntry";
import { expect, test } from "vitest";
import { paid, payEntry, payFacts, recentPayrollOf } from "../../test/payFacts.ts";

const hourly = { salaryType: "hourly", hourlyPrice: 12.8205, hoursTotal: 160 } as const;
const hours = (workingHours: number, hourlyPrice = 12.82, more = {}) => ({
  salaryDetails: { salaryType: "hourly", workingHours, hourlyPrice, ...more },
});
const lines = [{ kind: "normal", hours: 160, rate: 12.82, amount: 2_051.2 }];

type Case = [what: string, facts: Partial<PayrollCreateRow>, entry: Partial<PayRunEntry>, TypedPay];
test.each<Case>([
  ["the usual salary", {}, {}, {}],
  ["another salary", { fixedSalary: 40_000 }, {}, { salary: 3_000 }],
  ["the salary of an extra payment", {}, { supplementary: true }, { salary: 3_000 }],
  ["the usual hours, at a stored rate of more decimals", hourly, hours(160), {}],
  ["other hours", hourly, hours(150), { workingHours: 150 }],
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
    { workingHours: 170 },
  ],
  ["no hours", hourly, hours(0), { workingHours: 0 }],
  ["another rate", hourly, hours(160, 15), { hourlyPrice: 15 }],
  [
    "imported hours, even if they are the usual ones",
    hourly,
    { ...hours(160), hourLines: lines },
    { workingHours: 160, hourlyPrice: 12.82 },
  ],
])("a payment says what was typed: %s", (_what, facts, entry, typed) => {
  let employee = payFacts(facts);
  if (entry.supplementary) {
    const payroll = recentPayrollOf(paid(employee, payEntry("2026-10-23", 3_000)));
    employee = { ...employee, recentPayrolls: [payroll] };
  }
  const { payment } = paid(employee, payEntry("2026-10-30", 3_000, entry)).payroll;
  expect(payment.typedPay).toEqual(typed);
});
