/** What a file that no template knows has beside the hours, and what the payment makes of it. */
import type { ImportCell } from "@quorvex/contracts/hoursImport";
import { expect, test } from "vitest";
import { config, nmwBlocks } from "../taxYear/taxYearConfig.ts";
import { buildApply } from "./buildApply.ts";
import type { ImportEmployee } from "./employeeIssues.ts";
import { guessMapping } from "./guessMapping.ts";
import { normalizeRows } from "./normalizeRows.ts";
import { HoursValidation } from "./validateRecords.ts";

const joan: ImportEmployee = {
  _id: "joan",
  firstName: "Joan",
  lastName: "Baker",
  payrollId: "E12",
  nicNumber: "AB123456C",
  dateOfBirth: "1990-01-01",
  salaryType: "hourly",
  hourlyPrice: 15,
  hoursBand: "D",
};

/** Joan's row of a file with her payroll ID and 100 hours, at £15 an hour. */
function applied(
  others: Record<string, ImportCell>,
  ignored: readonly string[] = [],
  employee = joan,
) {
  const period = { start: "2026-10-06", end: "2026-11-05", freq: "M1" } as const;
  const facts = { openPayrollIds: new Set<string>(), nmwBlocks: nmwBlocks(config) };
  const employees = [employee];
  const validation = new HoursValidation({
    ...facts,
    period,
    employees,
    otherCompanyByNino: new Map(),
  });
  const cells = { "Payroll ID": "E12", Hours: 100, ...others };
  const headers = Object.keys(cells);
  const guessed = guessMapping(headers);
  const ignoring = ignored.map((source) => ({ source, target: "ignore" as const }));
  const mapping = { ...guessed, columns: [...guessed.columns, ...ignoring] };
  const table = { headers, rows: [Object.values(cells)], firstRowNo: 2 };
  validation.validateRecords(normalizeRows(table, mapping));
  const [agg = null] = validation.employeeTotals();
  const built = buildApply({ agg, emp: employee, period });
  if (!built.ok) throw new Error(built.code);
  const { additions, leftOut = [] } = built.row;
  return { bonus: additions.bonus, leftOut: leftOut.map(({ params }) => params), issues: leftOut };
}

test.each<[string, Record<string, ImportCell>, string[]]>([
  ["overtime that no column is mapped to", { Overtime: 7.8 }, ["Overtime"]],
  ["two such columns", { Overtime: "7.80", Tips: 20 }, ["Overtime", "Tips"]],
  ["text, nothing, 0 and dates", { Team: "Blue", Overtime: null, Tips: 0, Sent: "01/10/2026" }, []],
  [
    "numbers that pay nothing",
    { "Shift ID": 12, "Total hours": 100, "Cost centre": 40, Mobile: 447_700_900_123 },
    [],
  ],
])("columns of numbers that aren't imported are named: %s", (_case, others, named) => {
  expect(applied(others).leftOut).toEqual(named.map((header) => ({ header })));
  expect(applied(others, named).leftOut).toEqual([]);
});

test.each<[string, Record<string, ImportCell>, number, object[]]>([
  ["the pay for the hours", { Amount: 1500 }, 0, []],
  [
    "more than that",
    { Amount: 1725 },
    0,
    [{ amount: 1725, dropped: true, pay: 1500, difference: 225 }],
  ],
  ["less than that", { "Pay amount": 100 }, 100, []],
])(
  "an amount that may be the total isn't added as a bonus: %s",
  (_case, others, bonus, leftOut) => {
    expect(applied(others)).toMatchObject({ bonus, leftOut });
  },
);

test("a bonus beside the hours of somebody on a salary is paid, whatever the file's rate", () => {
  const salaried = { ...joan, salaryType: "fixed" as const, fixedSalary: 36_000 };
  const others = { Amount: 1800, "Hourly rate": 12 };
  expect(applied(others, [], salaried)).toMatchObject({ bonus: 1800, leftOut: [] });
});

test("the review repeats that a month's hours are in a week's payment", () => {
  const codes = (payrollType: "W1" | "M1") =>
    applied({}, [], { ...joan, payrollType }).issues.map(({ code }) => code);
  expect([codes("W1"), codes("M1")]).toEqual([["OTHER_FREQUENCY"], []]);
});
