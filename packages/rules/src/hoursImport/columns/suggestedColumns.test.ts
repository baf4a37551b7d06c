import type { ColumnMapping } from "@quorvex/contracts/hoursImport";
import { withNamedCodes } from "./namedCodes.ts";
import { suggest } from "./suggestMapping.ts";
import { expect, test } from "vitest";
import { isCodeOpen, isKindOpen, lacksAnswer, withColumn } from "./mappingEdits.ts";
import { withNamedColumns, withSaidRates, withWholeRates } from "./suggestedColumns.ts";

function suggested(headings: string): ColumnMapping {
  const headers = headings.split(", ");
  return withNamedColumns(suggest(headers).mapping, headers);
}

test.each([
  ["Staff no, Emp name, Total hrs", "payrollId, displayName, hours"],
  ["Works no, Hours, Overtime x1.5, Commission", "payrollId, hours, hours, amount"],
  // The second is the same hours again.
  ["Works no, Hours worked, Basic hours", "payrollId, hours, -"],
  ["Works no, Hours, Holiday hours left, Contracted hours, Bonus YTD", "payrollId, hours, -, -, -"],
  ["Works no, Contracted hours, Actual hours, OT x2", "payrollId, -, hours, hours"],
  ["Works no, Contracted hours, OT x2", "payrollId, -, hours"],
  ["Works no, Hours per week, Bonus", "payrollId, -, amount"],
  // Of pounds, or of hours: without them, only the overtime would be paid.
  ["Works no, Basic, OT x2, Tips", "payrollId, -, -, amount"],
  ["Works no, Hours, Holiday, Sick, Total", "payrollId, hours, hours, hours, -"],
  ["Works no, Total, OT x2", "payrollId, hours, hours"],
  // Pounds.
  ["Works no, Hours, Holiday, Overtime pay", "payrollId, hours, -, -"],
  ["Works no, Hours, Sick, Holiday £", "payrollId, hours, -, -"],
  ["Works no, Hours, Rate, Overtime, Total", "payrollId, hours, rate, -, -"],
  ["Works no, Basic pay, Overtime, Expenses", "payrollId, -, -, -"],
  // The usual pay isn't in the file.
  ["Staff no, Overtime hours, OT rate, Total pay", "payrollId, hours, rate, -"],
  ["Works no, Total, Pay per hour", "payrollId, -, rate"],
  ["Works no, Hours, £/hour", "payrollId, hours, rate"],
  // The first day of somebody's job.
  ["Works no, Start date, Hours", "payrollId, -, hours"],
  ["Works no, Normal, Sunday", "payrollId, -, -"],
  // Days, and what isn't paid now.
  [
    "Works no, Hours to pay, Sick days, Leave allowance, Target bonus, Bonus date, Christmas bonus",
    "payrollId, hours, -, -, -, -, amount",
  ],
  ["Works no, Hours, Commission rate, Commission", "payrollId, hours, -, amount"],
  // The time between them may have the overtime, too.
  ["Works no, Date, Start, Finish, Overtime hours", "payrollId, date, start, end, -"],
  ["Works no, Date, Start, Finish, Contracted hours", "payrollId, date, start, end, -"],
])("%s", (headings, targets) => {
  const { columns } = suggested(headings);
  const found = headings
    .split(", ")
    .map((heading) => columns.find(({ source }) => source === heading)?.target ?? "-");
  expect(found.join(", ")).toBe(targets);
});

test.each([
  ["40", "hours"],
  // The usual hours of part-timers, which can't all be rates.
  ["30, 16, 24", "hours"],
  // A salary, and an hourly rate.
  ["210", undefined],
  ["12.75", undefined],
])("%s below “Basic” in a week: %s", (cells, target) => {
  const headers = ["Works no", "Basic", "OT x2"];
  const rows = cells.split(", ").map((cell) => ["1", cell, "2"]);
  const { columns } = withNamedColumns(suggest(headers).mapping, headers, { rows, days: 7 });
  expect(columns.find(({ source }) => source === "Basic")?.target).toBe(target);
});

test.each([
  ["Day hours, Training hours", true],
  ["Weekly hours, Monthly hours", false],
])("%s: are both paid? %s", (headings, areBoth) => {
  const headers = headings.split(", ");
  const { columns } = withNamedColumns(suggest(headers).mapping, headers, {
    rows: [["37.5", "162.5"]],
    days: 31,
  });
  expect(columns.filter(({ target }) => target === "hours").length).toBe(areBoth ? 2 : 0);
});

test.each([
  ["Sessions", "normal"],
  ["Overtime", "overtime"],
  ["Extra hours", "overtime"],
])("%s that the rate multiplies are paid as %s hours", (source, kind) => {
  const headers = ["Works no", source, "Rate", "To pay"];
  const rows = ["1,4,15,60", "2,6,16,96"].map((row) => row.split(","));
  const { columns } = withNamedColumns(suggest(headers).mapping, headers, { rows, days: 31 });
  expect(columns.find((column) => column.source === source)).toMatchObject({
    target: "hours",
    kind,
  });
});

test.each([
  ["Overtime", ["O/T is time and a half. Nights away £28 each."], 1.5],
  ["Sunday hours", ["Sat time and a half and Sun double"], 2],
  ["Overtime", ["Sundays are double"], undefined],
])(
  "%s below which the file says %j: nobody has to say how often they count",
  (source, remarks, times) => {
    const headers = ["Works no", "Normal hours", source];
    const sample = { rows: [["1", "32", "4"]], days: 7 };
    const named = withNamedColumns(suggest(headers).mapping, headers, sample);
    const mapping = withSaidRates(named, remarks);
    expect(mapping.columns.at(-1)?.multiplier).toBe(times);
    expect(lacksAnswer(mapping)).toBe(times === undefined);
  },
);

test("of overtime without a multiplier, the clerk is asked for it", () => {
  expect(lacksAnswer(suggested("Works no, Hours, Overtime"))).toBe(true);
  expect(lacksAnswer(suggested("Works no, Hours, Overtime, OT rate"))).toBe(false);
  expect(lacksAnswer(suggested("Works no, Hours, O/T, O/T 2"))).toBe(true);
  expect(lacksAnswer(suggested("Works no, Date, In, Out, Normal hours, Overtime hours"))).toBe(
    true,
  );
  const { columns } = suggested("Works no, Hours, O/T 1.5, O/T 2");
  expect(columns.map(({ multiplier }) => multiplier).slice(-2)).toEqual([1.5, 2]);
});

test.each([
  // Behind the days of a week, 2 is double time.
  ["Mon, Tue, Wed, Thu, Fri, Sat, Sun, 2", true],
  ["10, 11, 12, 1.5, 2", true],
  ["28, 29, 30, 31, 1, 2, 3", false],
])("Works no, %s: is anything asked? %s", (headings, isAsked) => {
  const mapping = suggested(`Works no, ${headings}`);
  expect(lacksAnswer(mapping)).toBe(isAsked);
});

test.each(["Overtime 1.5", "Holiday"])(
  "whether the total of the days has those of “%s”, only the clerk knows",
  (source) => {
    const days = "Works no, Mon, Tue, Wed, Thu, Fri, Total";
    expect(lacksAnswer(suggested(days))).toBe(false);
    const mapping = suggested(`${days}, ${source}`);
    expect(lacksAnswer(mapping)).toBe(true);
    expect(lacksAnswer(withColumn(mapping, source, { isIncluded: false }))).toBe(false);
  },
);

test.each([
  ["Normal hrs, Sat hrs, Total hrs", "8", "Sat hrs"],
  ["Basic hours, Night hours", "8", "Night hours"],
  ["Basic hours, Night hours", "0", undefined],
  ["Day hours, Night hours", "8", "Night hours"],
  // These can have them, too.
  ["Hours, Sunday hours", "8", undefined],
  ["Basic hours, Sunday hours left", "8", undefined],
])("%s with %s hours: the clerk is asked how they are paid", (headings, hours, source) => {
  const headers = headings.split(", ");
  const sample = { rows: [["32", hours, "40"]], days: 7 };
  const mapping = withNamedColumns(suggest(headers).mapping, headers, sample);
  expect(mapping.columns.find((column) => isKindOpen(mapping, column))?.source).toBe(source);
});

test("pay codes that name their kind need no choice", () => {
  const names =
    "Basic, Sick, Annual leave, OT x2, Overtime, Bonus, Bank holiday, Unpaid leave, Holiday (unpaid), Nights, Mileage allowance, Parking attendant, Back pay, Night allowance";
  const codes = names.split(", ").map((source) => ({ source, rows: 1 }));
  const mapping = withNamedCodes(suggested("Works no, Pay type, Hours"), codes);
  const { payCodes } = mapping;
  expect(payCodes.map(({ source, kind, multiplier }) => [source, kind, multiplier])).toEqual([
    ["Basic", "normal", undefined],
    ["Sick", "sick", undefined],
    ["Annual leave", "holiday", undefined],
    ["OT x2", "overtime", 2],
    ["Overtime", "overtime", undefined],
    ["Bonus", "bonus", undefined],
    ["Unpaid leave", "ignore", undefined],
    ["Mileage allowance", "ignore", undefined],
  ]);
  // Without the multiplier, nobody could be paid.
  expect(payCodes.filter((code) => isCodeOpen(mapping, code))).toHaveLength(1);
  const overtime = { source: "Overtime", areRatesMultiplied: true } as const;
  const withRate = withColumn(mapping, "Rate", { target: "rate" });
  expect([mapping, withRate].map((one) => isCodeOpen(one, overtime))).toEqual([true, false]);
  const ofAmounts = withNamedCodes(suggested("Works no, Pay type, Amount"), codes);
  expect(isCodeOpen(ofAmounts, { source: "Overtime" })).toBe(false);
});

test("the pay beside a rate of overtime says how often the hours count", () => {
  const headers = ["Works no", "Item", "Quantity", "Rate", "Amount"];
  const columns = (["payrollId", "payCode", "hours", "rate", "amount"] as const).map(
    (target, index) => ({ source: headers[index] ?? "", target }),
  );
  const mapping = {
    ...suggested("Works no"),
    columns,
    payCodes: [{ source: "Overtime", kind: "overtime" as const }],
  };
  const timesOf = (...rows: [string, string, number, number, number][]) =>
    withWholeRates(mapping, { headers, rows }).payCodes[0]?.multiplier;
  expect(timesOf(["E1", "Overtime", 6, 29.54, 177.24], ["E2", "Basic", 9, 10, 0])).toBe(1);
  expect(timesOf(["E1", "Overtime", 6, 20, 180])).toBeUndefined();
});
