/** What a file that no template knows has beside the hours, and what the payment makes of it. */
import type { ImportCell } from "@quorvex/contracts/hoursImport";
import { expect, test } from "vitest";
import { config, nmwBlocks } from "../taxYear/taxYearConfig.ts";
import { buildApply } from "./totals/buildApply.ts";
import type { ImportEmployee } from "./people/checkedHours.ts";
import { guessMapping } from "./words/guessMapping.ts";
import { normalizeRows } from "./rows/normalizeRows.ts";
import { HoursValidation } from "./totals/validateRecords.ts";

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
  const facts = { nmwBlocks: nmwBlocks(config) };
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
  return { bonus: additions.bonus, leftOut: leftOut.map(({ params }) => params) };
}

test.each<[string, Record<string, ImportCell>, string[]]>([
  ["overtime that no column is mapped to", { Overtime: 7.8 }, ["Overtime"]],
  ["two such columns", { Overtime: "7.80", Tips: 20 }, ["Overtime", "Tips"]],
  ["text, nothing, 0 and dates", { Team: "Blue", Overtime: null, Tips: 0, Sent: "01/10/2026" }, []],
  [
    "numbers that pay nothing",
    {
      "Shift ID": 12,
      "Badge no.": 7,
      "Week no": 44,
      Total: 100,
      "Total hours": 100,
      "Gross pay": 1_500,
      "Holiday balance": 12,
      "Cost centre": 40,
      Mobile: 447_700_900_123,
    },
    [],
  ],
  ...[
    "Boxing Day",
    "Xmas Day hrs",
    "Day off worked",
    "Total overtime",
    "Week 5",
    "Phone allowance",
    "Sleep-ins (no.)",
    "Year end award",
    "Sat",
    "Sunday premium",
  ].map((header): [string, Record<string, ImportCell>, string[]] => [
    header,
    { [header]: 8 },
    [header],
  ]),
  ["an amount to take off", { Advance: -50 }, ["Advance"]],
  ["a number with its unit", { "Boxing Day": "8 hrs" }, ["Boxing Day"]],
  ["weeks that the hours are the total of", { "Wk 1": 40, "Wk 2": 40, "Wk 3": 20 }, []],
  ["overtime in a week's name", { "Week 1 OT": 8, "Week 1 hrs": 92 }, ["Week 1 OT", "Week 1 hrs"]],
  ["a week that isn't in them", { "Wk 1": 60, "Wk 2": 40, "Wk 3": 8 }, ["Wk 1", "Wk 2", "Wk 3"]],
])("columns of numbers that aren't imported are named: %s", (_case, others, named) => {
  expect(applied(others).leftOut.map(({ header }) => header)).toEqual(named);
  expect(applied(others, named).leftOut).toEqual([]);
});

test("the review can say what such a column has for somebody", () => {
  const { leftOut } = applied({ Sub: "£1,050.50", Expenses: 12.1 });
  expect(leftOut).toEqual([
    { header: "Sub", number: 1050.5, isTakenOff: true },
    { header: "Expenses", areExpenses: true, number: 12.1 },
  ]);
});

test.each<[string, string[], ImportCell[], string[]]>([
  ["hours", ["Hours", "Hours"], [40, 38], ["Hours"]],
  ["half a second shift", ["In", "Out", "In"], ["11:00", "15:00", "17:30"], ["In"]],
  ["empty cells", ["Hours", "Hours"], [40, null], []],
  ["names", ["Name", "Name"], ["Joan", "Baker"], []],
])("a second column with the same heading is named: %s", (_case, repeated, cells, named) => {
  const headers = ["Payroll ID", ...repeated];
  const table = { headers, rows: [["E12", ...cells]], firstRowNo: 2 };
  const [record] = normalizeRows(table, guessMapping(headers));
  const unread = record?.issues.filter(({ code }) => code === "COLUMN_NOT_IMPORTED") ?? [];
  expect(unread.map(({ params }) => params?.header)).toEqual(named);
});

test.each<[string, ImportCell[], string[]]>([
  ["in its total", [20, 20, 20, 20, 20], []],
  ["with breaks", ["21", "20.5", 20, 20, 20], []],
  ["worked by the clock, or not at all", ["9am-5pm", "09:00-17:00", "Late", "OFF", "Day off"], []],
  ["with an absence", ["HOL 4", "HOL 4", 50, 50, "sick"], ["HOL 4 on Mon, Tues", "sick on Fri"]],
  ["beyond its total", [40, 40, 40, 0, null], ["Mon", "Tues", "Weds 28/10"]],
])("the days of a rota %s", (_case, cells, named) => {
  const days = ["Mon", "Tues", "Weds 28/10", "Thursday", "Fri"];
  const { leftOut } = applied(Object.fromEntries(days.map((day, index) => [day, cells[index]!])));
  const found = leftOut.map(({ header, text }) => [text, header].filter(Boolean).join(" on "));
  expect(found).toEqual(named);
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
