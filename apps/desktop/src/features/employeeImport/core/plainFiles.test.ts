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

test("figures to date and days of holiday don't matter for the pay", () => {
  const { people } = read([
    "First name,Surname,Salary,Student loan YTD,Tax YTD,Holiday Allowance,Starter declaration (A/B/C)",
    "Ann,Lowe,30000,120,800,28,A",
    "Tom,Reid,28000,0,900,25,B",
  ]);
  expect(people.map(({ payload }) => payload.starterType)).toEqual(["A", "B"]);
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
