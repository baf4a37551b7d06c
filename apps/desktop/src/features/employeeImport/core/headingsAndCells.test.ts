import * as xlsx from "@e965/xlsx";
import { expect, test } from "vitest";
import { readCsv } from "../readFile.ts";
import {
  type ChosenColumns,
  chooseColumn,
  firstMatches,
  forgetUnnamedColumns,
} from "./columnMemory.ts";
import type { FieldKey } from "./fields.ts";
import { buildImportRows, type MatchedTable } from "./importRows.ts";
import { readingsOf } from "./readings.ts";
import { refusedRowsToCsv } from "./refusedRows.ts";
import { readWorkbook } from "./sheetTable.ts";
import { otherHeadings, unusedPay } from "./unreadCells.ts";
import { texts } from "../texts.ts";

type Choices = Partial<MatchedTable>;

function tableOf(text: string, choices: Choices = {}): MatchedTable {
  const table = readCsv(Buffer.from(text));
  return { ...table, matches: firstMatches(table, String, new Map()), ...choices };
}

const payloadsOf = (text: string, choices?: Choices) =>
  buildImportRows(tableOf(text, choices)).map(({ payload }) => payload);

const frequency = (payrollType: string) => ({ corrections: new Map([[0, { payrollType }]]) });
const own = { salariesAYear: "own" } as const;

test.each<[string, string, object, Choices?]>([
  ["Salary,Frequency", "30000,Annual", { fixedSalary: 30_000 }],
  ["Salary,Frequency", "30000,MA", { fixedSalary: 30_000, payrollType: "MA" }],
  ["Pay,Pay period,Surname", "30000,Per annum,Low", { fixedSalary: 30_000, lastName: "Low" }],
  // The typed frequency doesn't change what the amount is for.
  [
    "Salary,Frequency",
    "30000,Year",
    { fixedSalary: 30_000, payrollType: "M1" },
    { ...own, ...frequency("M1") },
  ],
  [
    "Salary,Frequency",
    "26.50,hour",
    { hourlyPrice: 26.5, salaryType: "hourly", payrollType: "M1" },
    { ...own, ...frequency("M1") },
  ],
  ["Salary,Frequency", "2500,Month", { fixedSalary: 30_000, payrollType: "M1" }, own],
  [
    "Salary,Frequency",
    "26.50,hour",
    { fixedSalary: 30_000 },
    { ...own, corrections: new Map([[0, { fixedSalary: "30,000" }]]) },
  ],
  ["Pension opt out", "N", { workplacePension: "opt-in" }],
  ["Pension opt out", "Yes", { workplacePension: "opt-out" }],
  ["Opted out?", "opted out", { workplacePension: "opt-out" }],
  ["Pension", "Opted out 01/02/2026", { workplacePension: "opt-out" }],
  ["Pension", "Joined on 1 Feb 2026", { workplacePension: "opt-in" }],
  [
    "Opt in / opt out",
    "Y",
    { workplacePension: "opt-in" },
    { matches: { workplacePension: "Opt in / opt out" } },
  ],
  [
    "Student loan finished",
    "Yes",
    { studentLoan: "no" },
    { matches: { studentLoan: "Student loan finished" } },
  ],
  ["Pension", "✓", { workplacePension: "opt-in" }],
  ["Cumulative", "Y", { basisNonCumulative: false }],
  ["Cumulative", "N", { basisNonCumulative: true }],
  ["Non-cumulative", "Y", { basisNonCumulative: true }],
  ["Tax basis", "C", { basisNonCumulative: false }],
  ["Tax code", "OT", { taxCode: "0T" }],
  ["Tax code", "SDO", { taxCode: "SD0" }],
  [
    "Address,Town,Next of kin,Address,Town",
    "1 Mill Lane,Leeds,Bob,9 Far Road,York",
    { fullAddress: "1 Mill Lane", city: "Leeds" },
  ],
  [
    "Surname,Forename,DOB,Emergency contact:,Forename,Tel no.,Mobile,Start date,Email",
    "Ash,Ann,1/2/1990,Sister,Bob,0113 496 0000,07700 900000,1/6/2021,ann@example.com",
    {
      lastName: "Ash",
      firstName: "Ann",
      dateOfBirth: "1990-02-01",
      dateStarted: "2021-06-01",
      email: "ann@example.com",
    },
  ],
  [
    "Emergency contact,Address,Home address,Phone",
    'Bob,9 Far Road,"1 Mill Lane, Leeds",0113 496 0000',
    { fullAddress: "1 Mill Lane\nLeeds", phone: "0113 496 0000" },
  ],
  ["NOK phone,Phone", "07700 900000,0113 496 0000", { phone: "0113 496 0000" }],
  // The lines of one address.
  [
    "Address,Address,Postcode",
    "1 Mill Lane,Leeds,LS1 2AB",
    { fullAddress: "1 Mill Lane\nLeeds", postcode: "LS1 2AB" },
  ],
  ["Hourly rate,Hours,Days,Freq", "14,7.5,5,W", { hourlyPrice: 14, payrollType: "W1" }],
  ["Hourly rate,Contracted hours,Days,Freq", "14,7.5,5,W", { hourlyPrice: 14, payrollType: "W1" }],
  [
    "Hourly rate,Hours,Days,Freq",
    "14,37.5,5,W",
    { hourlyPrice: 14, payrollType: "W1", hoursBand: "D", hoursTotal: 37.5 },
  ],
  ["Name,DOB", "Hannah,1/2/1990", { firstName: "Hannah", dateOfBirth: "1990-02-01" }],
])("%s: %s", (headings, cells, payload, choices) => {
  expect(payloadsOf(`${headings}\n${cells}`, choices)).toEqual([payload]);
});

test("a ditto mark is the cell above it", () => {
  const people = payloadsOf("Surname,NI letter,Student loan\nLow,M,Plan 2\nHay,ditto,″\nFox,″,No");
  expect(people).toMatchObject([
    { nicCategory: "M", studentLoan: "Plan 2" },
    { nicCategory: "M", studentLoan: "Plan 2" },
    { nicCategory: "M", studentLoan: "no" },
  ]);
});

test("a group of headings for the next of kin isn't about the employee", () => {
  const [payload] = payloadsOf(
    "Employee,,,Next of kin,,\nSurname,Forename,DOB,Name,Phone,Address\nLow,Ann,1/2/1990,Bob,0113 496 0000,9 Far Road",
  );
  expect(payload).toEqual({ lastName: "Low", firstName: "Ann", dateOfBirth: "1990-02-01" });
});

test("a heading row above people says something about each of them", () => {
  const text = [
    "Payroll ID,Surname,Forename,DOB",
    "Kitchen",
    "1,Low,Ann,1/2/1990",
    "On maternity leave",
    "2,Hay,Bea,1/2/1990",
    "3,Fox,Cy,1/2/1990",
    "SELF-EMPLOYED",
    "4,Ray,Di,1/2/1990",
    "Leavers",
    "5,Elm,Ed,1/2/1990",
    "Checked by Sue",
  ].join("\n");
  const table = tableOf(text);
  const people = buildImportRows(table).filter(({ payload }) => payload.dateOfBirth);
  expect(people.map(({ unread, leaversHeading }) => unread ?? leaversHeading)).toEqual([
    undefined,
    ["On maternity leave"],
    ["On maternity leave"],
    ["SELF-EMPLOYED"],
    "Leavers",
  ]);
  expect(otherHeadings(table)).toEqual(["Kitchen"]);
});

test("a second tax code is named, and an old one isn't", () => {
  const text = "Surname,Tax code,New tax code,Previous tax code\nLow,1257L,1100L,BR";
  expect(unusedPay(tableOf(text))).toEqual(["New tax code"]);
});

test.each([
  [["Ann,Low", "Kelly,Hay"], "Name", "#2"],
  [["Low,Ann", "Hay,Kelly"], "#2", "Name"],
  // Only the user knows, or the second column is something else.
  [["Lee,Grace", "Low,Hay"], "Name", "Name"],
  [["Ann Low,Kitchen", "Bea Hay,Bar"], "Name", "Name"],
  [["Ann,Kitchen", "Bea,Kitchen"], "Name", "Name"],
])("of the names %j, the first is in the column %s", (rows, firstName, lastName) => {
  const { matches } = tableOf(`Name,,DOB\n${rows.map((row) => `${row},1/2/1990`).join("\n")}`);
  expect(matches).toMatchObject({ firstName, lastName });
});

test("a column without a heading isn't remembered for another company", () => {
  const chosen: ChosenColumns = new Map();
  const table = { headers: ["Name", "#2", "DOB"], rows: [["Kim", "Low", "1/2/1990"]] };
  const lastName = () => firstMatches(table, String, chosen).lastName;
  forgetUnnamedColumns("one", chosen);
  chooseColumn(firstMatches(table, String, chosen), "lastName", "#2", chosen);
  forgetUnnamedColumns("one", chosen);
  expect(lastName()).toBe("#2");
  forgetUnnamedColumns("two", chosen);
  expect(lastName()).toBe("Name");
});

test("what the import makes of an amount is still told after another field was corrected", () => {
  const changed = (key: FieldKey) => {
    const corrections = new Map([[0, { [key]: "13" }]]);
    const table = tableOf("Surname,Weekly salary\nLow,£742.50", { corrections });
    return readingsOf(table, buildImportRows(table)).map(({ value }) => value);
  };
  expect([changed("jobTitle"), changed("hourlyPrice"), changed("fixedSalary")]).toEqual([
    [38_610],
    [],
    [],
  ]);
});

test("the file of refused rows keeps the meaning of what was typed below an opposite heading", () => {
  const corrections = new Map([
    [0, { basisNonCumulative: "true", payrollType: "M1" }],
    [1, { basisNonCumulative: "false", payrollType: "M1" }],
  ]);
  const text = "Surname,Salary,Frequency,Cumulative\nLow,30000,Annual,Y\nHay,26.50,hour,N";
  const table = tableOf(text, { ...own, corrections });
  const rows = buildImportRows(table);
  const failed = rows.map(({ index }) => ({ index, name: "", error: "" }));
  const byIndex = new Map(rows.map((row) => [row.index, row]));
  const file = refusedRowsToCsv({ table, rows: byIndex, corrections, failed }, texts.en);
  const payloads = rows.map(({ payload }) => payload);
  expect(payloads).toMatchObject([
    { fixedSalary: 30_000, basisNonCumulative: true },
    { hourlyPrice: 26.5, basisNonCumulative: false },
  ]);
  expect(payloadsOf(file, own)).toMatchObject([
    { fixedSalary: 30_000, basisNonCumulative: true },
    { hourlyPrice: 26.5, basisNonCumulative: false },
  ]);
});

test("a merged heading above others only names their group", async () => {
  const lines = [
    ["Ref", "Name", "Personal", null, "Address", null, null, "HMRC", null, "Next of kin", null],
    [
      null,
      null,
      "D.O.B.",
      "NI No.",
      "Line 1",
      "Line 2",
      "Town",
      "Tax code",
      "NI letter",
      "Name",
      "Mobile",
    ],
    [
      "1",
      "Low, Ann",
      "1/2/1990",
      "AB123456C",
      "Flat 2",
      "1 Mill Lane",
      "Leeds",
      "BR",
      "A",
      "Bob",
      "07700 900000",
    ],
  ];
  const sheet = xlsx.utils.aoa_to_sheet(lines);
  const ranges = ["A1:A2", "B1:B2", "C1:D1", "E1:G1", "H1:I1", "J1:K1"];
  sheet["!merges"] = ranges.map((range) => xlsx.utils.decode_range(range));
  const book = xlsx.utils.book_new();
  xlsx.utils.book_append_sheet(book, sheet, "Staff");
  const table = await readWorkbook(xlsx.write(book, { type: "buffer" }) as Buffer);
  const matches = firstMatches(table, String, new Map());
  expect(buildImportRows({ ...table, matches })[0]?.payload).toEqual({
    firstName: "Ann",
    lastName: "Low",
    dateOfBirth: "1990-02-01",
    nicNumber: "AB123456C",
    fullAddress: "Flat 2, 1 Mill Lane",
    city: "Leeds",
    taxCode: "BR",
    nicCategory: "A",
  });
});
