import * as xlsx from "@e965/xlsx";
import { expect, test } from "vitest";
import { firstMatches } from "./columnMemory.ts";
import { autoMatchHeaders } from "./headers.ts";
import { buildImportRows } from "./importRows.ts";
import { parseCsvText } from "./parseCsvText.ts";
import { readWorkbook } from "./sheetTable.ts";
import { severalCompanies, unusedPay } from "./unreadCells.ts";
import type { ImportTable } from "./table.ts";

const rowsOf = (table: ImportTable) =>
  buildImportRows({ ...table, matches: autoMatchHeaders(table.headers) });

test("what a row says and no field takes is shown beside the person", async () => {
  const staff = xlsx.utils.aoa_to_sheet([
    ["Payroll ID", "Surname", "Forename", "DOB", "Notes", "Car", "Per", "Director"],
    ["A1", "Low", "Ann", "1/2/1990", "new rate from May", "Mini", "hour"],
    ["A2", "Hay (left Aug)", "Bob (Bobby)", "1/2/1990", "", "On maternity leave", "day"],
    ["A3", "Fox", "Cy", "1/2/1990", 12, "", "", "No", "left 30/9"],
    ["A4", "Ray - LEFT", "Di", "1/2/1990", "", "Fiat", "", "Yes"],
  ]);
  staff["A5"].c = [{ a: "Jo", t: "pays cash" }];
  const book = xlsx.utils.book_new();
  xlsx.utils.book_append_sheet(book, staff, "Staff");
  const table = await readWorkbook(xlsx.write(book, { type: "buffer" }) as Buffer);
  const rows = buildImportRows({ ...table, matches: firstMatches(table, String, new Map()) });
  expect(rows.map(({ unread }) => unread)).toEqual([
    ["new rate from May"],
    ["On maternity leave", "day"],
    undefined,
    ["pays cash"],
  ]);
  expect(rows.map(({ leavingText }) => leavingText)).toEqual([
    undefined,
    "left Aug",
    "left 30/9",
    "LEFT",
  ]);
});

test.each([
  ["Nurse (mat. leave from 2 Nov)", ["mat. leave from 2 Nov"]],
  ["Storeman - long term sick", ["long term sick"]],
  ["Clerk (maternity cover)", undefined],
  ["Maternity nurse", undefined],
  ["Hygienist (self-employed)", ["Hygienist (self-employed)"]],
  ["Cook (term time only)", ["term time only"]],
])("whoever is away, or paid otherwise, is named beside the job %s", (job, unread) => {
  const [person] = rowsOf(parseCsvText(`Surname,Job title\nLow,${job}`));
  expect(person?.unread).toEqual(unread);
});

test("what an office also keeps of its people isn't repeated", () => {
  const table = parseCsvText(
    `Surname,Bank details,Last changed by,Medical info,Company car,Changes,Category
Low,Lloyds 20-00-00,Sue Park,Asthma,No,,Director
Hay,HSBC 40-00-00,Sue Park,None,No,new rate,Staff
Fox,HSBC 40-00-00,Sue Park,None,No,,Staff`,
  );
  expect(rowsOf(table).map(({ unread }) => unread)).toEqual([
    ["Category: Director"],
    ["new rate"],
    undefined,
  ]);
});

test("columns that may matter for the pay are named again", () => {
  const named = [
    "New rate",
    "Allowance to May",
    "Night rate",
    "Plastering rate",
    "Uniform deduction",
  ];
  const others = ["Pay date", "Gross pay YTD", "Tax", "NI", "NI rate", "SCP", "Total"];
  const headers = ["Surname", "Rate", ...named, ...others];
  const cells = [
    "Low",
    "13",
    "13.60",
    "£50",
    "14",
    "90",
    "28",
    "9000",
    "412",
    "£318.20",
    "8",
    "12",
    "1600",
  ];
  const table = { headers, rows: [cells] };
  const matched = { ...table, matches: firstMatches(table, String, new Map()) };
  expect(unusedPay(matched)).toEqual(named);
});

test.each([
  ["Previous Taxable Pay", "Previous Tax"],
  ["Prev Emp Gross", "Prev Emp Tax"],
  ["Pay in previous employment", "Tax in previous employment"],
  ["Total pay to date (P45)", "Total tax to date (P45)"],
])("“%s” and “%s” are named together, for whoever had another job this year", (pay, tax) => {
  const read = (cells: string) => {
    const people = `Ann,Low,24000,${cells}\nBen,Hay,24000,0.00,0.00\nCy,Fox,24000,0.00,0.00`;
    const table = parseCsvText(`First name,Surname,Salary,${pay},${tax}\n${people}`);
    const matched = { ...table, matches: firstMatches(table, String, new Map()) };
    return [unusedPay(matched), buildImportRows(matched).map(({ unread }) => unread)];
  };
  const said = [`${pay}: 2400.00`, `${tax}: 44.40`];
  expect(read("2400.00,44.40")).toEqual([
    [pay, tax],
    [said, undefined, undefined],
  ]);
  expect(read("0.00,0.00")).toEqual([[], [undefined, undefined, undefined]]);
});

test("a list of several companies is noticed", () => {
  const companies = (text: string) => severalCompanies(parseCsvText(text));
  expect(companies("ad,soyad,Company\nAnn,Low,Bar Ltd\nBen,Hay,Inn Ltd")).toEqual([
    "Bar Ltd",
    "Inn Ltd",
  ]);
  expect(companies("ad,soyad,Company\nAnn,Low,Bar Ltd\nBen,Hay,Bar Ltd")).toEqual([]);
});
