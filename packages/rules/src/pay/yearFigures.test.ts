import type { PayrollCreateRow } from "@quorvex/contracts/payrollCreateRow";
import { expect, test } from "vitest";
import { paid, payEntry, payFacts } from "../../test/payFacts.ts";
import { config } from "../taxYear/taxYearConfig.ts";
import { changedYearOf } from "./yearFigures.ts";

const year = config["27-28"]!;
const withLoan: Partial<PayrollCreateRow> = { studentLoan: "yes", studentLoanPlan: "02" };
const plan2 = { studentLoan: { ...year.studentLoan, plan2: 30_000 } };
const england = { ...year.taxBands.england, personalAllowance: 12_600 };

test.each([
  ["nothing", {}, {}, null],
  ["its tax bands", {}, { taxBands: { ...year.taxBands, england } }, "27-28"],
  ["another country's", { taxCode: "SBR" }, { taxBands: { ...year.taxBands, england } }, null],
  ["an NI threshold", {}, { nic: { ...year.nic, lowerEarningsLimit: 7_000 } }, "27-28"],
  [
    "the same, without NICs",
    { niLiable: false },
    { nic: { ...year.nic, lowerEarningsLimit: 7_000 } },
    null,
  ],
  ["its loan plan", withLoan, plan2, "27-28"],
  ["a loan plan of others", { ...withLoan, studentLoanPlan: "01" as const }, plan2, null],
  ["the rate of leave pay, without leave", {}, { statutory: { weeklyStandardRate: 200 } }, null],
])("figures that have changed since a payment: %s", (_, facts, change, changed) => {
  const { payroll } = paid(payFacts(facts), payEntry("2027-04-28", 3_000));
  // As the database gives it back.
  const payment = JSON.parse(JSON.stringify(payroll.payment)) as typeof payroll.payment;
  expect(changedYearOf(payment, { ...config, "27-28": { ...year, ...change } })).toBe(changed);
});
