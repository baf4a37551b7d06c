/*
 * Checks how the import gets from salary columns to the pay of a year: which column is read, when
 * the user is asked what it holds, and how part-time shares and pay periods change the amounts.
 * Most tests write a few lines of CSV, match the columns and build the import rows with the
 * answers that a user could give. The expected amounts are salaries of a year or hourly rates.
 * Others write refused rows to a file and read it again, or check cells that a comma or a
 * spreadsheet mark has changed. Each test builds its own tables, so their order doesn't matter.
 */
import * as xlsx from "@e965/xlsx";
import { expect, test } from "vitest";
import { planIds } from "../payrollIds/idPlan.ts";
import { readCsv } from "../readFile.ts";
import { texts } from "../texts.ts";
import { firstMatches } from "./columnMemory.ts";
import { buildImportRows } from "./importRows.ts";
import { type MatchedTable, saysFrequencies } from "./matchedTable.ts";
import { refusedRowsToCsv } from "./refusedRows.ts";
import { salaryColumnsOf, unclearSalaryColumn } from "./salaryColumns.ts";
import { xlsxSheetToTable } from "./sheetTable.ts";
import type { ImportTable } from "./table.ts";

/**
 * What the user can say of a salary column: how many of its amounts make a year ("own" for each
 * person's pay period), and whether they are full-time salaries.
 */
type Answers = Pick<MatchedTable, "salariesAYear" | "areFullTime">;

/**
 * The map is new for each table, so no test depends on the columns that another one matched.
 */
const matched = (table: ImportTable): MatchedTable => ({
  ...table,
  matches: firstMatches(table, String, new Map()),
});
/**
 * The first line has the headings, unless a group or title stands above them. The text goes
 * through the real CSV reader, so quotes and commas count. Rows are numbered from 0 below the
 * headings, and the keys of corrections in these tests rely on that.
 */
const fileOf = (...lines: string[]) => matched(readCsv(Buffer.from(lines.join("\n"))));

/**
 * Gives one value for each person. A small number such as 13.5 is an hourly rate, and undefined
 * means that neither kind of pay was read.
 */
function payOf(table: MatchedTable, answers: Answers = {}) {
  return buildImportRows({ ...table, ...answers, idColumn: table.matches.payrollId }).map(
    ({ payload: { fixedSalary, hourlyPrice } }) => fixedSalary ?? hourlyPrice,
  );
}

test("what part-timers are paid comes before the salary of a full-time job", () => {
  const file = fileOf(
    "Surname,DOB,Annual salary,FTE,Pro rata salary",
    "Low,1/2/90,30000,0.5,15000",
    "High,1/2/90,40000,1,",
  );
  // High has no pro rata amount, so the annual salary is read instead, with an FTE of 1.
  expect(payOf(file)).toEqual([15_000, 40_000]);
  expect(unclearSalaryColumn(file)).toBeUndefined();

  // The heading says what the amounts are.
  const fullTime = fileOf(
    "Surname,DOB,FTE salary,FTE",
    "Low,1/2/90,£30000 pa,50%",
    "Hay,1/2/90,20000,1",
  );
  // The first salary is halved without asking: 30,000 × 50% = 15,000.
  expect([payOf(fullTime), unclearSalaryColumn(fullTime)]).toEqual([[15_000, 20_000], undefined]);
  // The plain "Salary" is what Low is paid here, because the full-time one has its own column. It
  // must not be halved again to 7,500.
  const both = fileOf("Surname,DOB,Salary,FTE,FTE salary", "Low,1/2/90,15000,0.5,30000");
  expect([payOf(both), unclearSalaryColumn(both)]).toEqual([[15_000], undefined]);
});

// Each case has the headings, Low's cells and the columns that should count as read. An FTE column
// is listed only if it changes somebody's pay: with 0.5 it is, with 1 it isn't. "Actual" is taken
// for pay at 14,900, near half of 30,000, but not at 152.
test.each([
  ["Annual salary,FTE,Pro rata salary", "30000,0.5,15000", ["Pro rata salary"]],
  ["FTE salary,FTE,Actual salary", "30000,0.5,", ["FTE salary", "FTE"]],
  ["Salary,FTE", "30000,0.5", ["Salary", "FTE"]],
  ["Salary,FTE", "30000,1", ["Salary"]],
  // Hours beside their budget.
  ["Salary,Budget,Actual", "30000,160,152", ["Salary"]],
  ["Full time salary,FTE,Actual", "30000,0.5,14900", ["Actual"]],
])("of the columns %s, those that are read for %s are %j", (headings, cells, read) => {
  const file = fileOf(`Surname,DOB,${headings}`, `Low,1/2/90,${cells}`);
  expect(salaryColumnsOf(file)).toEqual(read);
});

test("without such a column, the user says whether part-timers are paid the amounts", () => {
  const file = fileOf(
    "Surname,DOB,Salary,Rate,FTE",
    "Low,1/2/90,30000,,0.6",
    "Mid,1/2/90,2000 pm,,60",
    "High,1/2/90,40000,,",
    "Hay,1/2/90,,13.50,0.5",
  );
  expect(unclearSalaryColumn(file)).toBe("Salary");
  // Until the user answers, no share is applied. "2000 pm" is still turned into a year: 2,000 × 12
  // = 24,000.
  expect(payOf(file)).toEqual([30_000, 24_000, 40_000, 13.5]);
  // 0.6 and 60 are the same share, so 30,000 becomes 18,000 and 24,000 becomes 14,400. An empty
  // FTE leaves the whole salary, and an hourly rate is never cut by the share.
  expect(payOf(file, { areFullTime: true })).toEqual([18_000, 14_400, 40_000, 13.5]);
  expect(
    unclearSalaryColumn(fileOf("Surname,DOB,Salary,FTE", "Low,1/2/90,30000,1")),
  ).toBeUndefined();
});

// Each case has the headings, Low's cells, Hay's cells, whether the question is asked, and Low's
// pay. Hay mostly shows what a full-time job is: 22.5 of 37.5 hours is 0.6, so 30,000 becomes
// 18,000. With a monthly salary both steps apply: 2,500 × 12 × 20 / 40 = 15,000. "SHARE" stands
// for a part that can't be worked out.
test.each<[string, string, string, boolean, number | string]>([
  // The heading says that the salary is a full-time one, and nothing says for certain that long days don't make it up.
  ["Salary FTE,Days/wk", "30000,4", "30000,5", true, 24_000],
  ["Salary FTE,Hours per week", "30000,22.5", "30000,37.5", true, 18_000],
  ["Salary,Weekly hours", "30000,28", "30000,35", true, 24_000],
  ["Salary,Hours per pay period", "30000,97.5", "30000,162.5", true, 18_000],
  ["Salary,Hours per pay period", "30000,30", "30000,75", true, 12_000],
  ["Salary,Monthly hours", "30000,97.5", "30000,162.5", true, 18_000],
  ["Monthly salary,Hours a week", "2500,20", "2500,40", true, 15_000],
  ["Salary,% worked", "30000,60%", "30000,100%", true, 18_000],
  ["Salary,Contracted FTE %", "30000,80", "30000,100", true, 24_000],
  ["Pay rate,Hours per week", "30000,20", "13.50,37.5", true, 16_000],
  ["Salary,Working pattern", "30000,3 days (Mon-Wed)", "30000,Full time", true, 18_000],
  ["Salary,Notes", "30000,0.6 FTE", "30000,", true, 18_000],
  ["Salary,Sick", "30000,3 days", "30000,", false, 30_000],
  // The part isn't known, so the salary must be entered.
  ["Salary,Contract", "30000,Part-time", "30000,Full-time", true, "SHARE"],
  ["Salary,Hours per week", "30000,20", "30000,16", true, "SHARE"],
  // Four long days are a full-time job, and no full-time job is paid so little.
  ["Salary,Days,Hours per week", "30000,4,37.5", "30000,5,37.5", false, 30_000],
  ["Salary,Hours per week", "14000,20", "30000,37.5", false, 14_000],
  ["Actual salary,Hours per week", "30000,20", "30000,37.5", false, 30_000],
  ["Gross monthly pay,FTE", "2400,0.5", "2400,1", true, 14_400],
  ["Basic Monthly Pay,Hours per week", "2000,20", "2000,37.5", false, 24_000],
  // However the hours and the salary are written.
  ["Salary,Hours", "30000,22:30", "30000,37:30", true, 18_000],
  ["Salary,Hours", "30000,22:30", "30000,37:30:00", true, 18_000],
  ["Salary,Hours", '30000,"22,5"', '30000,"37,5"', true, 18_000],
  ["Salary,Hours", "30000,22h30", "30000,37h30", true, 18_000],
  ["Salary,Hours", "30000,22½", "30000,37½", true, 18_000],
  ["Salary,Contracted hours,Days", "30000,22:30,5", "30000,37:30,5", true, 18_000],
  ["Salary,Hours per week", "45k,22.5", "45k,37.5", true, 27_000],
])(
  "%s: of %s beside %s, the user is asked about part-time pay: %s",
  (headings, own, other, asks, paid) => {
    const file = fileOf(`Surname,DOB,${headings}`, `Low,1/2/90,${own}`, `Hay,1/2/90,${other}`);
    expect(unclearSalaryColumn(file) !== undefined).toBe(asks);
    // The answer is yes wherever the question comes up. In the other cases the salary must stay
    // uncut.
    const [row] = buildImportRows({ ...file, areFullTime: asks });
    // The missing share is looked at first, because the salary in the payload isn't what such a
    // person is paid.
    expect(row?.lacksShare ? "SHARE" : row?.payload.fixedSalary).toBe(paid);
  },
);

// The hourly pay shows which reading is possible. Over 52 weeks, 18,000 is about £9.23 an hour for
// 37.5 hours, too little for an adult, but £21.63 for 16 hours, so the column has what is paid.
// 25,200 is possible either way: £12.92 for 37.5 hours or £16.15 for 30. 30,000 for 20 hours would
// be £28.85, above Fox's £23.08.
test.each([
  ["25200,30,1/2/90", "18000,16,1/2/90", false],
  ["25200,30,1/2/90", "25200,30,1/2/90", true],
  // Somebody so young can have such a full-time salary.
  ["25200,30,1/2/90", "18000,16,1/2/2009", true],
  // As what is paid for 20 hours, this would be more than anybody has.
  ["30000,20,1/2/90", "18000,16,1/2/90", true],
])(
  "beside %s, a part-timer with %s leaves in doubt what the column has: %s",
  (own, other, asks) => {
    // Fox gives the file its full week of 37.5 hours, against which the other two are part-timers.
    const people = [`Low,${own}`, `Hay,${other}`, "Fox,45000,37.5,1/2/90"];
    const file = fileOf("Surname,Salary,Hours per week,DOB", ...people);
    expect(unclearSalaryColumn(file) !== undefined).toBe(asks);
  },
);

test("the file of refused rows has what part-timers are paid", () => {
  const file = fileOf(
    "Surname,DOB,Salary FTE,Hours per week",
    "Low,1/2/90,30000,20",
    "Hay,1/2/90,30000,40",
    "Fox,1/2/90,30000,10",
  );
  // The key is Fox's position in the file, counted from 0.
  const corrections = new Map([[2, { fixedSalary: "8,000" }]]);
  const table = { ...file, areFullTime: true, corrections };
  const rows = new Map(buildImportRows(table).map((row) => [row.index, row]));
  // Every row is treated as refused, so that the new file has all three people.
  const failed = [...rows.keys()].map((index) => ({ index, name: "", error: "" }));
  const again = fileOf(refusedRowsToCsv({ table, rows, corrections, failed }, texts.en));
  // Reading the new file must not cut the pay a second time. Low's 15,000 is 30,000 × 20 / 40 and
  // stays so. Fox's typed 8,000 isn't reduced to 10 of 40 hours, which would give 2,000.
  expect([payOf(again), unclearSalaryColumn(again)]).toEqual([[15_000, 30_000, 8000], undefined]);
});

// The other person's cell tells the scale: 60 beside 100 is a percentage, and 22.5 beside 37.5 are
// hours. Each of them gives 0.6 of 30,000. An empty cell means no reduction.
test.each([
  ["0.6", "1", 18_000],
  ["60%", "100%", 18_000],
  ["60", "100", 18_000],
  ["22.5", "37.5", 18_000],
  ["", "1", 30_000],
])("an FTE of %j beside %j pays %d", (own, other, salary) => {
  const file = fileOf(
    "Surname,DOB,Salary,FTE",
    `Low,1/2/90,30000,${own}`,
    `Hay,1/2/90,40000,${other}`,
  );
  expect(payOf(file, { areFullTime: true })).toEqual([salary, 40_000]);
});

// The weeks are in doubt if the pay may be for a whole year although fewer weeks are worked.
// 52.143 is a whole year, so nothing is asked. 10,601.71 is about 24,790 × 0.5 × 44.6 / 52.143, so
// the weeks are in that amount already. For an hourly rate the doubt arises when weekly hours are
// turned into those of a month.
test.each([
  ["FTE salary,FTE,Wks/yr", "24790,0.5,44.6", {}, 44.6],
  ["FTE salary,FTE,Wks/yr", "24790,0.5,52.143", {}, undefined],
  ["Salary,Weeks per year", "15000,39", {}, 39],
  ["Salary,FTE,Paid weeks", "24790,0.5,39", { areFullTime: true }, 39],
  ["Salary,FTE,Paid weeks", "12395,0.5,39", { areFullTime: false }, undefined],
  ["FTE salary,Actual salary,Weeks", "24790,10601.71,44.6", {}, undefined],
  // Less than 0.8 of the full-time salary: it is that of the weeks.
  ["Full-time salary,FTE,Weeks,Monthly gross", "26000,0.8,42,1493.33", {}, undefined],
  ["Rate,Weeks", "13.50,39", {}, undefined],
  ["Rate,Hours pw,Weeks,Paid", "13.50,25,39,monthly", {}, 39],
  ["Rate,Hours pw,Weeks,Paid", "13.50,25,39,weekly", {}, undefined],
  ["Rate,Hours a month,Weeks,Paid", "13.50,81.25,39,monthly", {}, undefined],
  // The weeks of a pay period.
  ["Salary,Weeks", "24790,4", {}, undefined],
])("under %s, %s with %j leaves pay for %s weeks in doubt", (headings, cells, told, weeks) => {
  const [row] = buildImportRows({
    ...fileOf(`Surname,DOB,${headings}`, `Low,1/2/90,${cells}`),
    ...told,
  });
  expect(row?.weeksAYear).toBe(weeks);
});

test("whoever's part of a full-time salary was calculated from the hours is asked about that week", () => {
  const lines = ["Ann,1/2/90,42000,40,", "Bo,1/2/90,30000,30,", "Cy,1/2/90,20000,20,FTE pa"];
  const file = fileOf("Surname,DOB,Salary,Weekly hours,Basis", ...lines);
  const weeksOf = (areFullTime: boolean) =>
    buildImportRows({ ...file, areFullTime }).map(({ fullWeek }) => fullWeek);
  // Ann's 40 hours are the longest week and count as full time. Bo gets 30,000 × 30 / 40 = 22,500,
  // and Cy 20,000 × 20 / 40 = 10,000.
  expect(payOf(file, { areFullTime: true })).toEqual([42_000, 22_500, 10_000]);
  // Ann's salary wasn't cut, so there is no full week to confirm for her.
  expect(weeksOf(true)).toEqual([undefined, 40, 40]);
  // "FTE pa" says it of one person.
  expect(payOf(file, { areFullTime: false })).toEqual([42_000, 30_000, 10_000]);
  expect(weeksOf(false)).toEqual([undefined, undefined, 40]);
});

test("one column can have each person's pay for their own pay period", () => {
  const file = fileOf(
    "Surname,DOB,Pay,Frequency",
    "Week,1/2/90,480,Weekly",
    "Month,1/2/90,2150,Monthly",
    "Odd,1/2/90,900,Irregular",
    "None,1/2/90,2150,",
  );
  const unsaid = fileOf("Surname,DOB,Pay", "Low,1/2/90,480");
  const below = fileOf("Surname,DOB,Pay", "Weekly paid", "Low,1/2/90,480");
  // The frequency may stand in a column of its own or in a line above the people. Without either,
  // "own" would have nothing to go by.
  expect([file, unsaid, below].map(saysFrequencies)).toEqual([true, false, true]);
  // The server refuses text in quotes, and a row without a pay frequency.
  expect(payOf(file, { salariesAYear: "own" })).toEqual([24_960, 25_800, '"900"', 2150]);
  const corrections = new Map([[3, { payrollType: "M1" }]]);
  // A typed frequency counts like one from the file, so the last person's 2,150 is now multiplied
  // by 12.
  expect(payOf({ ...file, corrections }, { salariesAYear: "own" })[3]).toBe(25_800);
  // A rate among them is taken for the pay of a week: the server asks about so low a salary.
  const mixed = fileOf("Surname,DOB,Pay,Frequency", "Low,1/2/90,17.20,Weekly", "Fox,1/2/90,480,W");
  // There are no hours beside 17.20 that could show it to be a rate, so it becomes 17.20 × 52 =
  // 894.40.
  expect(payOf(mixed, { salariesAYear: "own" })).toEqual([894.4, 24_960]);
});

// Each answer is tried on the same people. 13.50 for 40 hours can't be anybody's weekly pay, while
// 650 for 40 hours can, so Tom has no hourly rate under any of the answers.
test.each(["own", 52, 12, 1] as const)(
  "too little for somebody's hours is an hourly rate, whatever the user says of the column: %s",
  (salariesAYear) => {
    const people = [
      "Gary,13.50,40",
      "Kate,12.71,24",
      "Bo,30,2",
      "Tom,650,40",
      "Ann,480,30",
      "Cy,500,35",
    ];
    const lines = people.map((person) => `${person},1/2/90,Weekly`);
    const file = fileOf("Surname,Pay,Hours,DOB,Frequency", ...lines);
    const rows = buildImportRows({ ...file, salariesAYear });
    // £30 for two hours can be the pay of a week, but not that of a year.
    const ofTwoHours = salariesAYear === 1 ? 30 : undefined;
    // Ann and Cy just add ordinary weekly amounts to the column. What they are paid isn't checked.
    expect(rows.slice(0, 4).map(({ payload }) => payload.hourlyPrice)).toEqual([
      13.5,
      12.71,
      ofTwoHours,
      undefined,
    ]);
  },
);

test("what somebody has earned to date is no salary", () => {
  const lines = [
    ["Staff list", "", "", "", "", ""],
    ["", "", "Year to date", "", "", ""],
    ["Surname", "DOB", "Gross pay", "Tax", "Salary", "Tax code"],
    ["Low", "1/2/90", 14_000, 1400, 28_000, "1257L"],
  ];
  const sheet = xlsx.utils.aoa_to_sheet(lines, { dense: true });
  // The first merged range is a title across the sheet. The second is a group above "Gross pay"
  // and "Tax", and its text has to reach both headings.
  sheet["!merges"] = ["A1:F1", "C2:D2"].map((range) => xlsx.utils.decode_range(range));
  const file = matched(xlsxSheetToTable(xlsx, sheet));
  expect(file.headers[2]).toBe("Gross pay (Year to date)");
  expect(payOf(file)).toEqual([28_000]);

  for (const group of ["Year to date", "Since April", "This year so far", "Totals to 30 Sept"]) {
    const headings = [`,,${group},,`, "Surname,DOB,Gross pay,Tax"];
    // With no other column to read, the salary stays empty. 14,000 must not be taken for it.
    expect(payOf(fileOf(...headings, "Low,1/2/90,14000,1400"))).toEqual([undefined]);
    // The join ends with the line of headings, so ",Salary" adds a fifth column there and not to
    // the group's line.
    const salary = fileOf(`${headings.join("\n")},Salary`, "Low,1/2/90,14000,1400,28000");
    expect(payOf(salary)).toEqual([28_000]);
  }
  // The headings may come again, without the group.
  const [groups, headings] = [",,Year to date,", "Surname,DOB,Gross pay,Salary"];
  const again = fileOf(
    groups,
    headings,
    "Low,1/2/90,14000,28000",
    headings,
    "Hay,1/2/90,9000,18000",
  );
  // The repeated headings are neither a person nor new columns. The group still applies below
  // them, so Hay's pay is 18,000 and not 9,000.
  expect([again.headers.length, payOf(again)]).toEqual([4, [28_000, 18_000]]);
  // Any other group changes nothing, and a title isn't a group.
  const pay = fileOf(",,Pay,", "Surname,DOB,Gross pay,Tax code", "Low,1/2/90,28000,1257L");
  const titled = fileOf("Year to date,,", "Surname,DOB,Salary", "Low,1/2/90,28000");
  expect([payOf(pay), payOf(titled)]).toEqual([[28_000], [28_000]]);
});

// The comma splits 28,800.00 into 28 and 800.00. Counting cells isn't enough to notice it: with an
// empty last heading or with notes, the row has as many cells as there are headings.
test.each([
  ["in the last column", "Surname,DOB,Salary", "Low,1/2/90,28,800.00"],
  ["before another column", "Surname,DOB,Salary,Town", "Low,1/2/90,28,800.00,Leeds"],
  ["before an empty column", "Surname,DOB,Salary,Town", "Low,1/2/90,28,800.00,"],
  ["below a separator at the end", "Surname,DOB,Salary,", "Low,1/2/90,28,800.00"],
  ["before notes that are left out", "Surname,DOB,Salary,Notes", "Low,1/2/90,28,800.00"],
])("an amount with a comma and no quotes is refused: %s", (_, headings, line) => {
  const file = fileOf(headings, line, "High,1/2/90,30000");
  const rows = buildImportRows(file);
  const choices = {
    isExisting: () => false,
    numbersMissing: true,
    included: new Map(),
    today: "2026-10-26",
  } as const;
  const plan = planIds(rows, choices, { taken: new Map(), existingNi: new Map() }, texts.en);
  // Low's row has the one issue, and the sound row below it isn't affected.
  expect(plan.map(({ issues }) => issues.length)).toEqual([1, 0]);

  const failed = [{ index: 0, name: "Low", error: "", text: "Too many cells" }];
  const refused = { table: file, rows: new Map(), corrections: new Map(), failed };
  const again = fileOf(refusedRowsToCsv(refused, texts.en));
  // The refused file must keep the split amount recognisable. Otherwise the next import would read
  // a salary of 28.
  expect(buildImportRows(again)[0]?.hasMovedCells).toBe(true);
});

test("a separator at the end of each row moves nothing", () => {
  // The last cell is extra but empty. 12 and 101 belong to two columns of their own, although
  // together they look like an amount with a comma.
  const file = fileOf("Payroll ID,Department,Surname,DOB,Salary", "12,101,Low,1/2/90,28800,");
  expect(buildImportRows(file)[0]?.hasMovedCells).toBeUndefined();
});

// An apostrophe is dropped before digits or a plus sign, but it belongs to the name in "'t Hart".
// An equals sign goes with or without quotes around the value. The last phone number has no mark
// and has lost its zero, which is put back.
test("a mark that keeps zeros in a spreadsheet isn't part of the value", () => {
  const file = fileOf(
    "Payroll ID,Surname,Phone",
    `="0012",'t Hart,'07700900123`,
    `=0013,O'Brien,'+44 7700 900123`,
    `'0014,"=""Low""",7700900123`,
  );
  const rows = buildImportRows({ ...file, idColumn: "Payroll ID" });
  expect(rows.map(({ fileId, payload }) => [fileId, payload.lastName, payload.phone])).toEqual([
    ["0012", "'t Hart", "07700900123"],
    ["0013", "O'Brien", "+44 7700 900123"],
    ["0014", "Low", "07700900123"],
  ]);
});
