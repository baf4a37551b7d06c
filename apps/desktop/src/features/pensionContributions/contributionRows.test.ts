import { expect, test } from "vitest";
import { periodLabel } from "./contributionRows.ts";

const january = { year: 2027, taxYearStart: 2026, month: 1, week: 40 };

test.each<[Parameters<typeof periodLabel>[0], string]>([
  [{ ...january, payrollType: "M1" }, "2027/01"],
  [{ ...january, payrollType: "W1" }, "2026 W40"],
  [{ ...january, payrollType: "W2" }, "2026 W40"],
  // Records of earlier releases.
  [{ ...january, payrollType: "W1", taxYearStart: undefined }, "2027 W40"],
  [{ ...january, payrollType: "W1", week: undefined }, "2027/01"],
  [{ ...january, payrollType: "M1", month: undefined, week: undefined }, "—"],
])("%j is called %s", (contribution, label) => {
  expect(periodLabel(contribution)).toBe(label);
});
