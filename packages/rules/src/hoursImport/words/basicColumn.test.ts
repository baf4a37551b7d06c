import { expect, test } from "vitest";
import { meaningOfBasic } from "./basicColumn.ts";
import { normalizeRows } from "../rows/normalizeRows.ts";
import { suggest } from "../columns/suggestMapping.ts";

test.each([
  ["40, 37:30, 0", 7, "hours"],
  ["162.5", 31, "hours"],
  ["162.5", 7, "salary"],
  ["40, £40", 7, "salary"],
  // The hours of part-timers differ more than hourly rates.
  ["30, 16, 24", 7, "hours"],
  ["16, 18, 20", 7, "rate"],
  ["12.75, 13.40, 24", 31, "rate"],
])("%s below “Basic” in %i days: %s", (cells, days, meaning) => {
  expect(meaningOfBasic(cells.split(", "), days)).toBe(meaning);
});

test("the weekly wage of a part-timer is a salary, as that of the others is", () => {
  const headers = ["Payroll ID", "Basic"];
  const rows = [480, 240, 40].map((basic, index) => [String(index + 1), basic]);
  const period = { start: "2026-10-12", end: "2026-10-18" };
  const found = normalizeRows({ headers, rows, firstRowNo: 2, period }, suggest(headers).mapping);
  expect(found.map(({ salary }) => salary?.pence)).toEqual([48_000, 24_000, undefined]);
});
