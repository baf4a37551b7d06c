import type { LeaveEarnings, StatutoryLeaveRecord } from "@quorvex/contracts/employee";
import type { PayrollCreateRow } from "@quorvex/contracts/payrollCreateRow";
import type { Day } from "@quorvex/contracts/payPeriod";
import type { PayRunEntry } from "@quorvex/contracts/payRunEntry";
import { expect, test } from "vitest";
import { paid, paidBefore, payEntry, payFacts } from "../../test/payFacts.ts";
import { changedTerms } from "./payTerms.ts";

const HOURLY = { salaryType: "hourly", hourlyPrice: 15, hoursTotal: 160 } as const;
const IN_PENSION = {
  workplacePension: "opt-in",
  employeeRate: 5,
  employerRate: 3,
  pensionReliefEffective: "net_pay",
} as const;
const AWE = { num: 57_700, den: 1, eligible: true } as LeaveEarnings;
const maternityFrom = (startDate: Day, change: Partial<StatutoryLeaveRecord> = {}) => ({
  statutoryMaternityPay: { status: true, startDate, totalWeeks: 39, awe: AWE, ...change },
});
const hours = (workingHours: number, hourlyPrice = 15): Partial<PayRunEntry> => ({
  salaryDetails: { salaryType: "hourly", workingHours, hourlyPrice },
});

type Case = [
  what: string,
  record: Partial<PayrollCreateRow>,
  entry: Partial<PayRunEntry>,
  change: Partial<PayrollCreateRow>,
  changed: string[],
];
test.each<Case>([
  ["nothing", IN_PENSION, {}, { taxCode: "1257L", nicCategory: "J" }, []],
  ["the salary", {}, {}, { fixedSalary: 42_000 }, ["salary"]],
  [
    "the salary, but another was typed",
    {},
    { salaryDetails: { salaryType: "fixed", fixedSalary: 2800 } },
    { fixedSalary: 42_000 },
    [],
  ],
  ["the rate", HOURLY, hours(160), { hourlyPrice: 16 }, ["hourlyRate"]],
  [
    "the rate, beside typed hours",
    HOURLY,
    hours(120),
    { hourlyPrice: 16, hoursTotal: 150 },
    ["hourlyRate"],
  ],
  ["the rate, but another was typed", HOURLY, hours(160, 17), { hourlyPrice: 16 }, []],
  ["the usual hours", HOURLY, hours(160), { hoursTotal: 150 }, ["usualHours"]],
  ["pay by the hour", {}, {}, HOURLY, ["salary", "hourlyRate", "usualHours"]],
  ["a pension rate", IN_PENSION, {}, { employeeRate: 50 }, ["employeeRate"]],
  [
    "the company's relief method",
    IN_PENSION,
    {},
    { pensionReliefEffective: "relief_at_source" },
    ["pensionRelief"],
  ],
  [
    "the rate of a pension that they have left",
    { ...IN_PENSION, workplacePension: "opt-out" },
    {},
    { employeeRate: 50 },
    [],
  ],
  ["a loan", {}, {}, { studentLoan: "yes", studentLoanPlan: "02" }, ["loans"]],
  [
    "“Pension payee” ticked by mistake",
    { pensionPayee: true },
    {},
    { pensionPayee: false },
    ["isPension"],
  ],
  ["a leave", {}, {}, maternityFrom("2026-10-26"), ["leaves"]],
  ["a leave from the next month on", {}, {}, maternityFrom("2026-11-02"), []],
  [
    "a leave in the first of two months that are paid together",
    paidBefore(payFacts(), ["2026-08-28", 3000]),
    { periodsCovered: 2 },
    maternityFrom("2026-09-14", { totalWeeks: 2 }),
    ["leaves"],
  ],
  [
    "the leave for an earlier child, which was paid",
    maternityFrom("2025-11-03"),
    {},
    maternityFrom("2027-01-04"),
    [],
  ],
  [
    "a leave without pay",
    {},
    {},
    maternityFrom("2026-10-26", { awe: { ...AWE, eligible: false } }),
    [],
  ],
  [
    "the last day of a leave, in a later period",
    maternityFrom("2026-10-05"),
    {},
    maternityFrom("2026-10-05", { endDate: "2026-12-06" }),
    [],
  ],
  [
    "its plan",
    { studentLoan: "yes", studentLoanPlan: "01" },
    {},
    { studentLoanPlan: "02" },
    ["loans"],
  ],
  [
    "the pay frequency, with the hours",
    HOURLY,
    hours(160),
    { payrollType: "W1", hoursTotal: 40 },
    [],
  ],
])("changed on the record since a payment: %s", (_what, record, entry, change, changed) => {
  const facts = payFacts(record);
  const { payment } = paid(facts, payEntry("2026-10-30", 3000, entry)).payroll;
  expect(changedTerms(payment, facts)).toEqual([]);
  expect(changedTerms(payment, { ...facts, ...change })).toEqual(changed);
  // Of an earlier release.
  expect(changedTerms({ ...payment, payTerms: undefined }, { ...facts, ...change })).toEqual([]);
});

test("an extra payment has no usual pay, but deductions", () => {
  const facts = paidBefore(payFacts(IN_PENSION), ["2026-10-23", 3000]);
  const entry = payEntry("2026-10-30", 0, {
    supplementary: true,
    additionalFields: { bonus: 300 },
  });
  const { payment } = paid(facts, entry).payroll;
  const change = { fixedSalary: 42_000, employerRate: 4 };
  expect(changedTerms(payment, { ...facts, ...change })).toEqual(["employerRate"]);
});
