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

/** What is named of the cells below the heading: for two people with the first one, and one with the second. */
function namedOf(column: string): string[] {
  const [heading = "", cells = ""] = column.split(": ");
  const [most = "", other = ""] = cells.split(/ \| ?/u);
  const people = [most, most, other].map((cell) => `Ann,Low,1/2/1990,30000,${cell}`);
  const table = parseCsvText(
    ["First name,Surname,DOB,Salary", people.join("\n")].join(`,${heading}\n`),
  );
  const matched = { ...table, matches: firstMatches(table, String, new Map()) };
  const texts = buildImportRows(matched).flatMap(({ unread = [] }) => unread);
  return [...unusedPay(matched), ...texts.map((text) => text.split(":")[0] ?? "")];
}

const KEPT_BY_OFFICES = `Line manager: Sue Park | Tom Reid; Reports to: Sue Park | Tom Reid; Approver: Sue | Tom
  Last login: 26/08/2026 17:52 |; Last updated: 26/08/2026 |; Modified by: Sue | Tom; Generated: 26/08/2026 |
  Access Level: Manager | Staff; User role: Admin | User; Permissions: Employee | Manager; Login: slow | thay
  Role: Cook | Waiter; Location: Leeds | York; Site: Bar | Shop; Cost centre: 4010 | 4020; Rota group: A | B
  Shift pattern: Earlies | Lates; Working hours: 9-5 | 8-4; Probation end: 30/09/2026 |; Notice period: 4 weeks |
  Contract type: Permanent | Fixed term; Employment type: Full time | Zero hours; FT/PT: FT | PT; FTE: 1.00 | 0.80
  Length of service: 4.25 | 2.50; Preferred name: Annie |; Pronouns: she/her |; Right to work: Yes | No
  Visa expiry: 30/09/2027 |; DBS number: 001234 |; Locker: 12 | 104; PIN: 4521 | 4522; Extension: 204 | 205
  Payslip delivery: Email | Post; Payment method: BACS | Cash; SORTCODE: 121212 | 121213; ACCOUNTNO: 53340137 |
  Pay date: 28 |; Pay point: 12 | 14; Payroll group: Office | Kitchen; Salary band: 3 | 4; Rate code: R1 | R2
  Job level: L3 | L4; First aider: No | Yes; Fire warden: No | Yes; Training completed: Yes | No; Tags: bar |
  Holiday allowance (days): 28.00 | 25.50; Hol Taken (hrs): 8.50 | 3; Leave balance: 12.50 | 3; TOIL: 7.50 | 0
  Sickness days: 1.50 | 3; Bradford factor: 12 | 0; Next pay review: 01/04/2027 |; Last salary change: 01/04/2026 |
  Previous salary: 28000 | 27000; Out of hours contact: 07700 900100 |; Invite status: Accepted | Pending
  Total: 1600.00 | 1500.00; Overtime eligible: Yes | No; NHS Pension: No | No; Include in payroll: Yes | Yes; Net pay to date: 7000.00 |`;

const CHANGES_PAY = `Attachment of earnings: 80; AEO: 80; Court order: 60; Council tax arrears: £45
  Child maintenance: 45; NEST: 45; NHS Pension: Yes | No; LGPS: Yes | No; EE Cont: 45; On call: 50; Subs: 50; Plan 2: X
  Student loan balance: 4000; Director since: 01/02/2020; Apprentice: Yes; Salary sacrifice: 50; Company car: Yes
  Pension EE to date: 794.00; Cycle to work: 41; Childcare vouchers: 124; Union subs: 12.50; Private medical: 45.20; London weighting: 2000
  Car allowance: 400; Shift premium: 15%; Night rate: 14.50; O/T @ 1.5: 20; Commission rate: 2%; Retainer: 250
  First aid: £20; OTE: 34000; New tax code: BR; M1: Y; Advance: 100; Loan repayment: 50; Back pay: 50; CIS: Yes
  Employment type: Umbrella; Contract end date: 30/09/2026; Include in payroll: Yes | No; Exclude from payroll: Yes
  Holiday pay rate: 13.50; Holiday allowance: £500; P11D value: 1200; BASICPAY: 1200.00; Gross pay 2026 to 2027: 30000; STDHOURS: 40; Meals: 12.50`;

const columnsIn = (text: string) => text.split(/[;\n]\s*/u);

test("a column is named for what it says of the pay, and not because nobody knows it", () => {
  expect(columnsIn(KEPT_BY_OFFICES).filter((column) => namedOf(column).length > 0)).toEqual([]);
  expect(columnsIn(CHANGES_PAY).filter((column) => namedOf(column).length === 0)).toEqual([]);
});

test("whoever isn't in a pension that the others have loses nothing", () => {
  expect(namedOf("NHS Pension: Yes | No")).toEqual(["NHS Pension"]);
  expect(namedOf("NHS Pension: No | Yes")).toEqual(["NHS Pension", "NHS Pension"]);
  expect(namedOf("Include in payroll: Yes | No")).toEqual(["Include in payroll"]);
  // The rates are read.
  expect(namedOf("Pension %,Pension provider: 5,Aviva | 3,NEST")).toEqual([]);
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
