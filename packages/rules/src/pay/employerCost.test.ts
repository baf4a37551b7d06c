import { expect, test } from "vitest";
import { batchTotals, employerCost } from "./employerCost.ts";

test("the employer's cost is summed in whole pence, and numeric strings are accepted", () => {
  expect(employerCost({ gross: 3_000, employerNIC: 387.45, employerPension: 59.4 })).toBe(3_446.85);
  const parts = { gross: "0.1", prevYearArrears: 0.2, employerNIC: "none", class1A: 1.005 };
  expect(employerCost(parts)).toBe(1.31);
});

test("a run's totals are those of its payrolls", () => {
  const payrolls = [
    { grossSalary: 0.1, netSalary: 5 },
    { grossSalary: 0.2, totalEmployerCost: null },
  ];
  const nothing = { totalEmployerNIC: 0, totalEmployerPension: 0, totalEmployerCost: 0 };
  const expected = { totalGrossAmount: 0.3, totalNetAmount: 5, ...nothing };
  expect(batchTotals(payrolls)).toEqual(expected);
  expect(batchTotals(undefined)).toMatchObject({ totalGrossAmount: 0, totalNetAmount: 0 });
});
