/*
 * Checks the plain functions behind the payslip screens with small made-up figures.
 */
import { expect, test } from "vitest";
import { deductionsOf, payslipsOfYear, statusOf } from "./payslipLines";

// The first case covers three rules: zero lines go, the order is not that of the input, and 0.1 +
// 0.2 makes exactly 0.3.
test.each([
  [{ otherDeductions: 0.2, tax: 0.1, eeNI: 0, gross: 9 }, ["tax", "otherDeductions"], 0.3],
  [{ tax: -50, eeNI: 12.34 }, ["taxRefund", "eeNI"], -37.66],
  [{}, [], 0],
])("the deductions of %j", (figures, keys, total) => {
  const deductions = deductionsOf(figures);
  expect([deductions.lines.map(({ key }) => key), deductions.total]).toEqual([keys, total]);
});

test("an open question is shown in preference to a correction", () => {
  expect(statusOf({ hasOpenQuery: true, corrected: true })?.label).toBe("payslips.queryOpen");
});

// A chosen year without payslips gives an empty list, not the newest year.
test.each([
  [undefined, ["26-27"]],
  ["25-26", ["25-26", "25-26"]],
  ["24-25", []],
])("with %s chosen, the list shows %j", (chosen, years) => {
  const items = ["26-27", "25-26", "25-26"].map((taxYear) => ({ period: { taxYear } }));
  const { rows } = payslipsOfYear({ taxYears: ["26-27", "25-26"], items }, chosen);
  expect(rows.map(({ period }) => period.taxYear)).toEqual(years);
});
