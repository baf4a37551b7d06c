import type { ColumnMapping, MappedColumn } from "@quorvex/contracts/hoursImport";
import { describe, expect, test } from "vitest";
import { namedMultiplier } from "../words/namedKind.ts";
import { checkMapping } from "./checkMapping.ts";
import { headerFingerprint } from "../cells/headers.ts";
import { withIdColumn, withNameColumn, withoutOtherNumbers } from "./idColumn.ts";
import { headerRowAbove, linesAbove, withMissingHeadings } from "./missingHeadings.ts";
import { withoutRefuted } from "./refutedGuesses.ts";
import { clearHeadings, distinctHeadings } from "./repeatedHeadings.ts";
import { detectHeaderRow, suggest } from "./suggestMapping.ts";

function targetsOf(headers: string[]): string[] {
  return suggest(headers).mapping.columns.map(({ source, target }) => `${source}: ${target}`);
}

test("files of one layout share a fingerprint, whatever the order, case and punctuation", () => {
  const fingerprint = headerFingerprint(["Payroll ID", "Total Hours", ""]);
  expect(fingerprint).toBe("payroll id\ntotal hours");
  expect(headerFingerprint(["TOTAL HOURS", "payroll_id"])).toBe(fingerprint);
  expect(headerFingerprint(["totalHours", "PayrollId"])).toBe(fingerprint);
  expect(headerFingerprint(["total hours", "payrollid"])).not.toBe(fingerprint);
  // Locale-independent: "I" always becomes "i", and non-ASCII letters act as word separators.
  expect(headerFingerprint(["ID", "İş günü"])).toBe("g n\nid");
});

test("the header row is the one with most known names, below a title too", () => {
  const header = ["Payroll ID", "Date", "Hours"];
  expect(detectHeaderRow([["Timesheets – week 30"], [], header, ["E1", "26/10/2026", 8]])).toBe(3);
  expect(detectHeaderRow([["Date"], ["Hours"], ["x"]])).toBe(1);
  // Without any known name, a title alone in its row still isn't the header.
  const unknown = ["Emp", "Std hrs"];
  expect(detectHeaderRow([["Timesheets", null], [], unknown, ["E1", 8]])).toBe(3);
  expect(detectHeaderRow([unknown, ["E1", 8]])).toBe(1);
  const rota = ["Who", "Mon", "Tue", "Wed", "Hrs"];
  expect(detectHeaderRow([["Week commencing", "2026-11-02"], rota, ["E1", 8, 8, 8, 24]])).toBe(2);
  const groups = [null, "Basic", "Overtime"];
  expect(detectHeaderRow([groups, ["Works No", "Hrs", "Hrs"], ["E1", 8, 8]])).toBe(2);
  expect(
    detectHeaderRow([
      ["Who", "Mon"],
      ["Ann", "off", "back Monday"],
    ]),
  ).toBe(1);
  expect(detectHeaderRow([...Array.from({ length: 10 }, () => ["x"]), header])).toBe(1);
  // A title can fill most of the columns.
  const title = ["Elm Surgery", "Payroll January 2027", "Pay day 29/01/2027"];
  const pay = ["Staff member", "Basic pay", "Bonus", "Gross pay"];
  expect(detectHeaderRow([title, pay, ["Ann", 3850, 250, 4100]])).toBe(2);
  expect(detectHeaderRow([title, ["Name", "Salary", "Extra"], ["Ann", 3850, 250]])).toBe(2);
  const weeks = ["Staff", "Part 1", "Part 2"];
  expect(detectHeaderRow([weeks, ["Raj", "salary", "salary"]])).toBe(1);
});

test("a long text above the headings ends with a whole word, and a line of many short ones stays", () => {
  const days = Array.from({ length: 31 }, (_, day) => `Day ${day + 1} of May`);
  const remark = `${"Ring Sue. ".repeat(19)}Paid on 27/12/2026`;
  const above = [
    [remark, "-".repeat(1_000), 5],
    [...days, "Overtime"],
  ];
  expect(linesAbove([...above, ["Payroll ID", "Hours"]], 3)).toEqual([
    [remark.slice(0, -" 27/12/2026".length), null, 5],
    above[1],
  ]);
});

describe("an unknown file is guessed from its headers", () => {
  test.each([
    [
      ["Employee", "Works No", "Shift Date", "Clock In", "Clock Out", "Unpaid Break"],
      ["displayName", "payrollId", "date", "start", "end", "breakMinutes"],
      "shift",
    ],
    [["First name", "Surname", "Full name"], ["displayName", "displayName"], "summary"],
    [["Surname", "Initial", "Hours"], ["displayName", "displayName", "hours"], "summary"],
    // Those of whoever signed.
    [["Name", "Hours", "Initials"], ["displayName", "hours"], "summary"],
    [["Payroll ID", "Payroll ID", "Code"], ["payrollId", "payCode"], "lines"],
    [["Code", "Date"], ["payCode", "date"], "shift"],
    [["W/C", "Week ending (Sunday)", "Weekend"], ["periodStart", "periodEnd"], "summary"],
    [["Start date", "Day", "Date"], ["date"], "shift"],
    [
      ["ID", "Mon 19/10 Start", "Mon 19/10 Finish", "Tuesday in", "Tuesday out", "Month start"],
      ["start", "end", "start", "end", "periodStart"],
      "summary",
    ],
    [["Start date", "End date", "Day"], ["periodStart", "periodEnd", "date"], "shift"],
    [["Week commencing", "Pay period end date"], ["periodStart", "periodEnd"], "summary"],
    [["Date", "Hours", "Total hours", "Amount", "Value"], ["date", "hours", "amount"], "shift"],
  ])("%j", (headers, targets, layout) => {
    const { template, mapping } = suggest(headers);
    expect(template).toBeNull();
    expect(mapping.columns.map(({ target }) => target)).toEqual(targets);
    expect(mapping.layout).toBe(layout);
  });
});

test.each<[string, string, string, string]>([
  ["below one title", ",Wages", "Name,Hours,Rate,Hours,Rate", "Name,Hours,Rate,Hours (D),Rate (E)"],
  [
    "below groups",
    ",Basic,,Overtime",
    "Name,Hours,Rate,Hours,Rate",
    "Name,Basic Hours,Basic Rate,Overtime Hours,Overtime Rate",
  ],
  [
    "below groups, of which one has a rate",
    ",Basic,Overtime,,Nights",
    "Name,Hrs,Hrs,Rate,Hrs",
    "Name,Basic Hrs,Overtime Hrs,Rate,Nights Hrs",
  ],
  ["in two lines of one cell", "", "Staff\nno,Basic  hrs", "Staff no,Basic hrs"],
  [
    "below dates",
    "From,01/10/2026,To,31/10/2026",
    "ID,Name,Hours,Rate,Hours",
    "ID,Name,Hours,Rate,Hours (E)",
  ],
  ["shifts of one day", ",Shift 1,,Shift 2", "ID,In,Out,In,Out", "ID,In,Out,In,Out"],
  ["no names", "", "8,8,", "8,8,"],
  [
    "days, and headings in two lines",
    "No,Mon,,Tue,,Total",
    ",In,Out,In,Out,",
    "No,Mon In,Mon Out,Tue In,Tue Out,Total",
  ],
  ["a title above nothing", "Sheet,,Week ending:,27/09/2026", "ID,Hours,,", "ID,Hours,,"],
  ["letters for days", "", "No,M,T,W,Th,F,S,S,Hrs", "No,Mon,Tue,Wed,Thu,Fri,Sat,Sun,Hrs"],
  ["weeks from Sunday", "", "S,M,T,W,T,F,S", "Sun,Mon,Tue,Wed,Thu,Fri,Sat"],
])("columns with one heading get names of their own: %s", (_case, above, headings, names) => {
  const filled = headings
    .split(",")
    .map((_, column) => (above.startsWith("Sheet") && column > 1 ? null : 8));
  const found = distinctHeadings(headings.split(","), above.split(","), [filled]);
  expect(clearHeadings(found)).toEqual(names.split(","));
});

test("a second column with the same heading is guessed as before", () => {
  const { mapping } = suggest(["ID", "Name", "Name (C)", "Hours", "Hours (E)", "Rate", "Rate (G)"]);
  const sources = mapping.columns.map(({ source }) => source);
  expect(sources).toEqual(["Name", "Name (C)", "Hours", "Rate", "Rate (G)"]);
});

test.each([
  ["Unpaid break (mins)", "breakMinutes"],
  ["Less lunch", "breakMinutes"],
  ["Break taken (hh:mm)", "breakMinutes"],
  ["Mon break (hrs)", "breakMinutes"],
  // Paid, and when it was.
  ["Paid break (mins)", undefined],
  ["Break start", undefined],
  ["Unpaid hours", undefined],
])("the break that is taken off: %s", (heading, target) => {
  expect(suggest([heading]).mapping.columns[0]?.target).toBe(target);
});

test.each([
  ["Hours,Rate", ["8,Basic", "4,Time & half"], "Hours hours, Rate payCode"],
  ["Hours,Rate,Pay rate", ["8,Weekday,13.10", "4,Weekend,14"], "Hours hours, Pay rate rate"],
  ["Hours,Rate", ["8,£13.10/hr", "4,"], "Hours hours, Rate rate"],
  ["Date,From,To", ["01/10/2026,17:00,18:30"], "Date date, From start, To end"],
  ["Start,End,Lunch", ["09:00,17:00,12:30", "09:00,17:00,Yes"], "Start start, End end"],
  ["Start,End,Lunch", ["09:00,17:00,0:30"], "Start start, End end, Lunch breakMinutes"],
  ["From,To,Hours", ["01/10/2026,31/10/2026,8"], "From periodStart, To periodEnd, Hours hours"],
  ["Payroll ID,NINO,Name,Hours", [",,Ann Lowe,8"], "Name displayName, Hours hours"],
  [
    "Payroll ID,NINO,Name,Hours",
    ["1,,Ann Lowe,8"],
    "Payroll ID payrollId, NINO nino, Name displayName, Hours hours",
  ],
])("the cells can refute what a heading means: %s, %j", (line, rows, expected) => {
  const headers = line.split(",");
  const cells = rows.map((row) => row.split(","));
  const { columns } = withoutRefuted(suggest(headers).mapping, headers, cells);
  expect(columns.map(({ source, target }) => `${source} ${target}`).join(", ")).toBe(expected);
});

test.each([
  [["37,5", "40"], "comma"],
  [["37,5", "40.25"], "dot"],
  [["1,250", "900"], "dot"],
  [["£1,250", "3,4"], "dot"],
])("the decimal mark of %j is a %s", (hours, expected) => {
  const { format } = withoutRefuted(
    suggest(["Hours"]).mapping,
    ["Hours"],
    hours.map((cell) => [cell]),
  );
  expect(format.decimal).toBe(expected);
});

test.each([
  [
    "shifts of one day, whatever they are called",
    "Lunch start,Lunch finish,Evening start,Evening finish",
    ["10:00,15:00,18:00,22:00", "07:00,09:30,,", ",,17:00,23:00"],
    "start end start end",
  ],
  [
    "nobody worked both",
    "Bar in,Bar out,Kitchen in,Kitchen out",
    ["10:00,15:00,,", ",,18:00,02:00"],
    "start end start end",
  ],
  [
    "a break between start and end",
    "Start,Lunch out,Lunch in,Finish",
    ["09:00,12:30,13:00,17:00", "09:00,,,13:00"],
    "start breakMinutes breakMinutes end",
  ],
  [
    "a break in a shift with other words",
    "Clock in,Lunch start,Lunch end,Finish",
    ["09:00,12:30,13:00,17:00"],
    "start breakMinutes breakMinutes end",
  ],
  [
    "a break in a shift that has a name of its own",
    "Work start,Lunch start,Lunch end,Work end",
    ["09:00,12:30,13:00,17:00"],
    "start breakMinutes breakMinutes end",
  ],
  [
    "a break at night, behind the shift",
    "Start time,End time,Break start,Break end",
    ["22:00,06:00,01:00,01:30"],
    "start end breakMinutes breakMinutes",
  ],
  [
    "work between start and end",
    "Start,End,Training start,Training end",
    ["09:00,17:00,10:00,11:30"],
    "start end - -",
  ],
  [
    "a break that has its length, too",
    "Start,End,Break,Lunch out,Lunch in",
    ["09:00,17:00,30,12:30,13:00"],
    "start end breakMinutes - -",
  ],
  [
    "the same times again",
    "Start,End,Rota start,Rota end",
    ["09:00,17:00,09:00,17:00", ",,09:00,17:00", ",,09:00,17:00"],
    "start end - -",
  ],
  [
    "the plan, and what was worked",
    "Shift start,Shift end,Clock in,Clock out",
    ["09:00,17:00,09:05,17:10"],
    "- - start end",
  ],
  [
    "the plan of a day, and what was worked",
    "Mon start,Mon end,Mon actual start,Mon actual end",
    ["09:00,17:00,09:05,17:10"],
    "- - start end",
  ],
  [
    "times with a price of their own",
    "Start,End,Sleep-in start,Sleep-in end,Overtime from,Overtime to",
    ["09:00,17:00,22:00,06:00,18:00,20:00"],
    "start end - - - -",
  ],
  [
    "days",
    "Start,End,Contract start,Contract end",
    ["09:00,17:00,2024-01-01 00:00:00,2027-01-01 00:00:00"],
    "start end - -",
  ],
  ["no times", "Start,End,Stock in,Stock out", ["09:00,17:00,5,3"], "start end - -"],
  ["lengths", "Start,End,Call out,Mon,Tue", ["09:00,17:00,02:30,07:30,07:30"], "start end - - -"],
  ["times of hours that are paid", "Hours,Signed in,Signed out", ["8,09:00,17:00"], "hours - -"],
])("the cells say what clock times are: %s", (_case, line, rows, expected) => {
  const headers = line.split(",");
  const cells = rows.map((row) => row.split(",").map((cell) => cell || null));
  const mapping = withoutRefuted(suggest(headers).mapping, headers, cells);
  const targetOf = (header: string) =>
    mapping.columns.find(({ source }) => source === header)?.target ?? "-";
  expect(headers.map(targetOf).join(" ")).toBe(expected);
  const withId = {
    ...mapping,
    columns: [...mapping.columns, { source: "ID", target: "payrollId" }],
  };
  expect(checkMapping(withId, ["ID", ...headers])).toEqual([]);
});

test.each([
  ["Payroll ID,Staff,Hours", ["102,Ann Lowe,8", "101,Tom Lowe,7"], "Staff"],
  ["Payroll ID,Boss,Hours", ["102,Ann Lowe,8", "101,Ann Lowe,7"], undefined],
  ["Payroll ID,Agreed by,Hours", ["101,Tom Lowe,8"], undefined],
  ["Driver,Hours", ["Ann Lowe,8", "Total,8"], "Driver"],
  ["Driver,Hours", ["Ann Lowe,8", "Ann Lowe,8", "T Lowe,8", "T Lowe,8", "Total,32"], "Driver"],
  ["Payroll ID,Cleaner,Hours", ["101,Ann Lowe,8", "101,Ann Lowe,7", "Total,,15"], "Cleaner"],
  ["Contact,Carer,Hours", ["Tom Lowe,Tom Lowe,8", "Tom Lowe,Ann Lowe,7"], "Carer"],
  // Each has more people than the column of those who worked.
  ...["Covering", "Instead of", "Buddy", "Client name", "Covering for", "Off sick", "Manager"].map(
    (other): [string, string[], string] => [
      `${other},Worker,Hours`,
      ["Tom,Ann Lowe,8", "Ann,Ann Lowe,8", "Tom,Tom Lowe,8"],
      "Worker",
    ],
  ),
  ["Staff,Hours", ["Ann Lowe,8", "Tommy,8", "Zoe New,7"], "Staff"],
  ["Site,Hours", ["Ann Lowe,8", "Tommy,8", "Zoe New,7"], undefined],
  ...["Covered by", "Replacement", "Childminder", "Client adviser"].map(
    (worker): [string, string[], string] => [
      `Absent,${worker},Hours`,
      ["Tom,Ann Lowe,8", "Ann,Tom Lowe,8"],
      worker,
    ],
  ),
  ["Away,Hours", ["Tom,8", "Ann,8"], undefined],
  ["Second,First,Hours", ["Tom,Ann Lowe,8", "Ann,Tom Lowe,8"], "First"],
  ["First,Second,Hours", ["Ann Lowe,Tom Lowe,8", "Tom Lowe,Ann Lowe,8"], "First"],
  // Nothing says that these hours are his.
  ["Contact,Hours", ["Tom Lowe,8", "Tom Lowe,7"], undefined],
])("names are known by the people who have them: %s, %j", (line, rows, expected) => {
  const headers = line.split(",");
  const people = ["Ann", "Tom"].map((firstName, index) => {
    return { _id: firstName, payrollId: `10${index + 1}`, firstName, lastName: "Lowe" };
  });
  const cells = rows.map((row) => row.split(","));
  const { columns } = withNameColumn(suggest(headers).mapping, headers, cells, people);
  expect(columns.find(({ target }) => target === "displayName")?.source).toBe(expected);
});

test.each<[string, string[], number]>([
  ["a title above the people", ["December hours", "Ann,8,tips", "Tom,7"], 1],
  ["a heading above the hours", ["Shop", "", ",Hours", "Ann Lowe,8", "Tom,7"], 3],
  ["nothing", ["Ann,8", "Tom,7"], 0],
  ["nothing above somebody with a namesake", ["A Lowe,8", "Tom,7"], 0],
  ["headings below a line about somebody", ["Manager,Ann,Week,2", "Payroll ID,Hours", "1,8"], 2],
  ["headings with names", ["Day,Ann,Tom", "Mon,8,7"], 1],
  ["a month above somebody of that name", ["May 2026,1,2", "Tom,8,7", "May,8,7"], 1],
])("a person with a number is no header row: %s", (_case, lines, expected) => {
  const people = ["Ann Lowe", "Amy Lowe", "Tom Reid", "May Hill"].map((name) => {
    const [firstName = "", lastName = ""] = name.split(" ");
    return { _id: name, payrollId: "", firstName, lastName };
  });
  const rows = lines.map((line) => line.split(",").map((cell) => cell || null));
  expect(headerRowAbove(detectHeaderRow(rows), rows, people)).toBe(expected);
});

test.each([
  [",Mon,Tue", "Ann Lowe,8,8", "Column A,Mon,Tue"],
  [",,Mon,Tue,", "Kitchen,Ann Lowe,8,8,late", "Column A,Column B,Mon,Tue,"],
  // Numbers of the rows, nothing at all, and names beside headings that say who it is.
  [",Driver,Mon", "1,Ann Lowe,8", ",Driver,Mon"],
  [",Driver,Mon", ",Ann Lowe,8", ",Driver,Mon"],
  [",Payroll ID,Mon", "Ann Lowe,101,8", ",Payroll ID,Mon"],
  // With one heading or none, every other column can be chosen, too.
  [",Hours", "Ann Lowe,8h,late", "Column A,Hours,Column C"],
  ["December hours", "Ann Lowe,8,late", "Column A,December hours,Column C"],
  ["", "Ann Lowe,8", "Column A,Column B"],
  ["December hours", "Lowe,Ann,8", "Column A,Column B,December hours"],
  // Either can be the hours.
  ["December hours", "1,Ann,8", "Column A,Column B,Column C"],
  ["Lowe & Co", "Ann,8", "Lowe & Co,Column B"],
])("an empty corner above names gets a heading: %s, %s", (headings, row, expected) => {
  expect(withMissingHeadings(headings.split(","), [row.split(",")])).toEqual(expected.split(","));
});

test.each<[string, string, string[], MappedColumn[]]>([
  ["Badge,Name,Hours", "101,Ann Lowe,8", [], [{ source: "Badge", target: "payrollId" }]],
  ["ID,Surname,Initials,Hours", "101,Lowe,AJ,8", [], [{ source: "ID", target: "payrollId" }]],
  ["Employee,Mon,Hours", "101,102,8", [], [{ source: "Employee", target: "payrollId" }]],
  ["Code,Hours", "102,8", [], [{ source: "Code", target: "payrollId" }]],
  ["Wage ref,Name,Hours", "101,Ann Lowe,8", [], [{ source: "Wage ref", target: "payrollId" }]],
  // The number of the week, and then the payroll ID.
  [
    "Pay no,Staff no,Name,Hours",
    "30,101,Ann Lowe,8",
    [],
    [{ source: "Staff no", target: "payrollId" }],
  ],
  ["Who,Nat Ins,Hours", "Ann,AB123456C,8", [], [{ source: "Nat Ins", target: "nino" }]],
  // Row numbers, hours and somebody else's numbers.
  ["Manager ID,Manager,Who,Hours", "101,Ann Lowe,Tom L,8", [], []],
  // "Carer" has the names.
  ["Carer ID,Carer,Client,Hours", "101,Ann Lowe,Mrs Jones,8", [], []],
  ["No,Name,Hours", "102,Ann Lowe,8", [], []],
  ["Who,Total hrs,Hours", "Ann,101,8", [], []],
  ["Line,Hours", "7,8", ["7"], []],
  ["Name,Hours,Holiday", "Tom Lowe,150,1", ["1"], []],
  ["Job no,Hours", "102,8", [], []],
  ["Person,Job no,Hours", "Zoe Hart,101,8", [], []],
  ["Person,Site,Manager,Hours", "Zoe Hart,101,Ann Lowe,8", [], []],
])("payroll IDs are known by the people who have them: %s, %s", (headers, row, ids, expected) => {
  const people = ["101", "102", ...ids].map((payrollId, index) => {
    return { _id: payrollId, payrollId, firstName: index === 0 ? "Ann" : "Tom", lastName: "Lowe" };
  });
  const { mapping } = suggest(headers.split(","));
  const { columns } = withIdColumn(mapping, headers.split(","), [row.split(",")], people);
  const found = columns.filter(({ target }) => target === "payrollId" || target === "nino");
  expect(found).toEqual(expected);
});

test.each<[string, string, string[], boolean]>([
  ["somebody else's", "Staff no", ["1,Ann Lowe", "2,Tom Reid", "3,Sue Hall"], false],
  ["nobody's", "Employee no", ["71,Ann Lowe", "72,Zoe New"], false],
  ["somebody else's beside first names", "Staff no", ["1,Tom", "2,Ann"], false],
  ["partly the same by chance", "Staff no", ["1,Sue Hall", "3,Tom Reid", "2,Ann Lowe"], false],
  ["somebody else's beside an unclear name", "Staff no", ["2,Ann Lowe", "3,Tom", "4,Hill"], false],
  ["right but for one slip", "Staff no", ["1,Sue Hall", "2,Tom Reid", "3,Susan Hill"], true],
  ["right, but one has married", "Staff no", ["1,Sue Lee", "4,Ann Lowe"], true],
  ["right", "Staff no", ["1,Sue Hall", "2,T Reid", "3,Annie"], true],
  // She may be the Susan with this payroll ID.
  ["right, but one has the first name of a colleague", "Staff no", ["2,Tom", "4,Sue"], true],
  ["needed to know who is meant", "Staff no", ["3,Tom Reid", "4,Hill"], true],
  ["two for one name", "Staff no", ["1,Sue Hall", "2,Sue Hall"], true],
  ["called payroll IDs", "Payroll no", ["1,Tom Reid", "2,Sue Hall"], true],
  ["called payroll IDs, but nobody's", "Payroll no", ["71,Tom Reid", "72,Sue Hall"], false],
])("beside names, numbers that are %s: %s, %j", (_case, heading, lines, arePayrollIds) => {
  const people = ["Sue Hall", "Tom Reid", "Ann Lowe", "Susan Hill"].map((name, index) => {
    const [firstName = "", lastName = ""] = name.split(" ");
    return { _id: name, payrollId: String(index + 1), firstName, lastName };
  });
  const headers = [heading, "Name", "Hours"];
  const rows = lines.map((line) => [...line.split(","), 8]);
  const { mapping } = suggest(headers);
  const { columns } = withoutOtherNumbers(mapping, headers, rows, people);
  expect(columns.some(({ target }) => target === "payrollId")).toBe(arePayrollIds);
});

test.each([
  ["O/T @ 1½", 1.5],
  ["O/T x 1 1/2", 1.5],
  ["T+½", 1.5],
  ["Overtime 1.5x", 1.5],
  ["Overtime hours (1.5)", 1.5],
  ["Time and a third", "4/3"],
  ["OT x 2", 2],
  ["Nights @ 15.50", undefined],
  ["Of which nights (+25%)", 1.25],
  ["Late shift 33% extra", 1.33],
  ["Overtime @ 150%", 1.5],
  ["T 1/2", 1.5],
  ["Time+half", 1.5],
  ["O/T 1.5", 1.5],
  ["OT 2", undefined],
  ["Nights 25%", undefined],
])("the heading %j multiplies by %s", (heading, multiplier) => {
  expect(namedMultiplier(heading)).toBe(multiplier);
});

test("BrightPay's payments are read by number, and their hours by the multiplier in the header", () => {
  const headers = [
    "Employee surname",
    "Employee works number",
    "Number of hours at an hourly rate set up within the Employer utility",
    "Payment 1 - Description",
    "Payment 1 - Number of hours at 1.0 x rate",
    "Payment 10 - Number of hours at 1.333 x rate",
    "Payment 2 - Number of hours at time and a half",
    "Payment 11 - Number of hours",
    "Payment 1 - Rate per hour (if different from standard rate)",
  ];
  const { template, beta, mapping } = suggest(headers, 2);
  expect({ template, beta, row: mapping.format.headerRow }).toEqual({
    template: "brightpay",
    beta: true,
    row: 2,
  });
  expect(checkMapping(mapping, headers)).toEqual([]);
  const hours = mapping.columns.filter(({ target }) => target === "hours");
  expect(hours.map(({ slot, kind, multiplier }) => [slot, kind, multiplier])).toEqual([
    ["std", "normal", undefined],
    ["p1", "normal", 1],
    ["p10", "overtime", 1.333],
    ["p2", "overtime", 1.5],
  ]);
  expect(targetsOf(headers)).toContain(
    "Payment 1 - Rate per hour (if different from standard rate): rate",
  );
});

describe("a mapping is checked against the file", () => {
  const headers = ["ID", "NI", "Date", "Hours", "Start", "End", "Pay code"];
  const mapping = {
    template: null,
    layout: "summary",
    format: { dateFormat: "DD/MM/YYYY", hoursFormat: "decimal" },
    columns: [
      { source: "ID", target: "payrollId" },
      { source: "Hours", target: "hours", kind: "overtime", multiplier: "3/2" },
    ],
    payCodes: [{ source: "OT", kind: "overtime", multiplier: null }],
    defaultKind: "normal",
  } satisfies ColumnMapping;
  const [id, hours] = mapping.columns;
  const withHours = (changes: object) => ({ columns: [id, { ...hours, ...changes }] });

  test.each<[string, object, string[]]>([
    ["it fits", {}, []],
    ["slot of two characters", withHours({ slot: "p1" }), []],
    ["another case", withHours({ source: "hours" }), ["MAPPING_SOURCE"]],
    ["too high a multiplier", withHours({ multiplier: 6 }), ["MAPPING_MULTIPLIER"]],
    ["a multiplier of nothing", withHours({ multiplier: null }), ["MAPPING_MULTIPLIER"]],
    ["a slot in capitals", withHours({ slot: "P1" }), ["MAPPING_SLOT"]],
    ["no list of columns", { columns: "all" }, ["MAPPING_COLUMNS"]],
    ["nobody and nothing", { columns: [] }, ["MAPPING_NO_KEY", "MAPPING_NO_HOURS"]],
    [
      "a start without an end",
      { columns: [id, { source: "Start", target: "start" }] },
      ["MAPPING_NO_HOURS"],
    ],
    ["a shift without a day", { layout: "shift" }, ["MAPPING_NO_DATE"]],
    [
      "slots outside a summary",
      { layout: "lines", ...withHours({ slot: "p1" }) },
      ["MAPPING_LAYOUT"],
    ],
    [
      "two columns for one ID",
      { columns: [id, { source: "NI", target: "payrollId" }, hours] },
      ["MAPPING_DUPLICATE_TARGET"],
    ],
    [
      "a cleared multiplier",
      { payCodes: [{ source: "OT", kind: "overtime", multiplier: "" }] },
      ["MAPPING_MULTIPLIER"],
    ],
    [
      "two starts with one end",
      {
        columns: [
          ...mapping.columns,
          { source: "Start", target: "start" },
          { source: "Date", target: "start" },
          { source: "End", target: "end" },
        ],
      },
      ["MAPPING_DUPLICATE_TARGET"],
    ],
    ["a format of nothing", { format: null }, ["MAPPING_DATE_FORMAT", "MAPPING_HOURS_FORMAT"]],
  ])("%s", (_name, changes, problems) => {
    expect(checkMapping({ ...mapping, ...changes }, headers)).toEqual(problems);
  });

  test("a sheet of salaries needs no other column, unless they aren't to be read", () => {
    const problemsOf = (...columns: object[]) =>
      checkMapping({ ...mapping, columns: [id, ...columns] }, ["ID", "Monthly salary"]);
    expect(problemsOf()).toEqual([]);
    const ignored = { source: "Monthly salary", target: "ignore" };
    expect(problemsOf(ignored)).toEqual(["MAPPING_NO_HOURS"]);
    // That can be the hours, which the clerk has to say.
    expect(checkMapping({ ...mapping, columns: [id] }, ["ID", "Basic"])).toEqual([
      "MAPPING_NO_HOURS",
    ]);
  });

  test.each<[headings: string, problems: string[]]>([
    ["Type,From,To,Days", []],
    ["Sick (days)", []],
    ["Days", ["MAPPING_NO_HOURS"]],
    ["Type,From,To,Nights", ["MAPPING_NO_HOURS"]],
    ["Worked,Sick (days)", ["MAPPING_NO_HOURS"]],
  ])("a list of absences needs no hours, if it has nothing else: %s", (headings, problems) => {
    const found = checkMapping({ ...mapping, columns: [id] }, ["ID", ...headings.split(",")]);
    expect(found).toEqual(problems);
  });

  test("a mapping that isn't an object is invalid", () => {
    expect(checkMapping([mapping], headers)).toEqual(["MAPPING_INVALID"]);
  });
});
