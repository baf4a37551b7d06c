/** Staff lists of ordinary offices: each column is taken as it is meant, and nothing else needs a word. */
import * as xlsx from "@e965/xlsx";
import { addDays, ukToday } from "@quorvex/rules/calendar/days";
import { addYearsMonths } from "@quorvex/rules/calendar/monthSteps";
import { expect, test } from "vitest";
import { readCsv } from "../readFile.ts";
import { firstMatches } from "./columnMemory.ts";
import { buildImportRows } from "./importRows.ts";
import { readingsOf } from "./readings.ts";
import { readWorkbook } from "./sheetTable.ts";
import { unusedPay } from "./unreadCells.ts";

function read(lines: readonly string[]) {
  const table = readCsv(Buffer.from(lines.join("\n")));
  const matched = { ...table, matches: firstMatches(table, String, new Map()) };
  const people = buildImportRows({ ...matched, idColumn: matched.matches.payrollId });
  expect([unusedPay(matched), people.flatMap(({ unread = [] }) => unread)]).toEqual([[], []]);
  return { matched, people, readings: readingsOf(matched, people) };
}

test("the weekly hours of part-timers become those of their month, and the check names it", () => {
  const hours = [24, 16, 20, 12, 30];
  const rows = hours.map((own, index) => `Person ${"ABCDE"[index]},12.50,${own},Monthly`);
  const { people, readings } = read(["Name,Rate,Hours,Frequency", ...rows]);
  expect(people.map(({ payload }) => payload.hoursTotal)).toEqual([104, 69.33, 86.67, 52, 130]);
  expect(readings).toMatchObject([{ cell: "24", value: 104, others: 4 }]);
});

test("1, 2, 3 are payroll IDs below “ID”, and only count the lines below “No”", () => {
  const idColumn = (heading: string) =>
    read([`${heading},First name,Surname,Salary`, "1,Ann,Lowe,30000", "2,Tom,Reid,28000"]).matched
      .matches.payrollId;
  expect(["ID", "ID No", "No"].map(idColumn)).toEqual(["ID", "ID No", undefined]);
});

test.each([
  ["Payroll #", "204", { payrollId: "204" }],
  ["Started with us", "1st Sept 2021", { dateStarted: "2021-09-01" }],
  ["Weekly wage", "560.00", { fixedSalary: 29_120, payrollType: "W1" }],
  ["Monthly pay", "2140.00", { fixedSalary: 25_680, payrollType: "M1" }],
  ["Start date of employment", "01/02/2020", { dateStarted: "2020-02-01" }],
  ["Hourly rate of pay", "12.50", { hourlyPrice: 12.5 }],
  ["Contractual salary", "30000", { fixedSalary: 30_000 }],
  ["Weekly or monthly", "Monthly", { payrollType: "M1" }],
  ["Pay frequency (W/M)", "M", { payrollType: "M1" }],
  ["National Insurance category", "B", { nicCategory: "B" }],
  ["Starter statement (A, B or C)", "B", { starterType: "B" }],
  ["HMRC starter checklist", "C", { starterType: "C" }],
  ["Mobile phone number", "07700 900201", { phone: "07700 900201" }],
  ["STUDLOAN", "Plan 2", { studentLoan: "Plan 2" }],
])("%s needs no question", (heading, cell, payload) => {
  const column = heading.includes(",") ? `"${heading}"` : heading;
  const { people } = read([`First name,Surname,${column}`, `Ann,Lowe,${cell}`]);
  const [{ fileId, payload: found } = {}] = people;
  expect({ payrollId: fileId, ...found }).toMatchObject(payload);
});

test("figures to date and days of holiday don't matter for the pay", () => {
  const { people } = read([
    "First name,Surname,Salary,Student loan YTD,Tax YTD,Holiday Allowance,Starter declaration (A/B/C)",
    "Ann,Lowe,30000,120,800,28,A",
    "Tom,Reid,28000,0,900,25,B",
  ]);
  expect(people.map(({ payload }) => payload.starterType)).toEqual(["A", "B"]);
});

test("“Period pay” is that of each person's pay period, and the starter checklist has the declaration", () => {
  const { people } = read([
    "Surname,Forename,Pay Period,Period Pay,Starter checklist (A/B/C)",
    "Lowe,Ann,Weekly,612.50,B",
    "Reid,Tom,Monthly,2500,A",
  ]);
  const found = people.map(({ payload }) => [payload.fixedSalary, payload.starterType]);
  expect(found).toEqual([
    [31_850, "B"],
    [30_000, "A"],
  ]);
  const numbers = read(["Surname,Forename,Pay Period,Salary", "Lowe,Ann,5,30000"]);
  expect(numbers.people[0]?.payload.fixedSalary).toBe(30_000);
});

test("without a column of NI letters, people under 21 have M", () => {
  const adult = addYearsMonths(ukToday(), -21, 0);
  const days = [adult, addDays(adult, 1)].map((day) => day.split("-").toReversed().join("/"));
  const { people } = read(["Name,DOB,Salary", ...days.map((day) => `Ann Lowe,${day},30000`)]);
  expect(people.map(({ payload }) => payload.nicCategory)).toEqual([undefined, "M"]);
});

test("a workbook's dates are shown day first, as on every computer in the UK", async () => {
  const book = xlsx.utils.book_new();
  const birthday = { t: "n", v: 35_927, z: "m/d/yy" };
  const rows = [
    ["Surname", "DOB", "Salary"],
    ["Lowe", birthday, 30_000],
  ];
  xlsx.utils.book_append_sheet(book, xlsx.utils.aoa_to_sheet(rows));
  const table = await readWorkbook(xlsx.write(book, { type: "buffer" }) as Buffer);
  expect(table.textRows?.[0]?.[1]).toBe("12/05/1998");
});
