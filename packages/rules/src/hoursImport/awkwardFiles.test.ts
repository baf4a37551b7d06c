/** Sheets as offices keep them: what is paid, and what the clerk is told. Ann and Tom have £15 an hour. */
import type { ImportIssue, ImportKind, MappedColumn } from "@quorvex/contracts/hoursImport";
import { expect, test } from "vitest";
import { config, nmwBlocks } from "../taxYear/taxYearConfig.ts";
import type { ImportEmployee } from "./people/checkedHours.ts";
import { normalizeRows } from "./rows/normalizeRows.ts";
import { suggest } from "./columns/suggestMapping.ts";
import { HoursValidation, type ValidationFacts } from "./totals/validateRecords.ts";

const employees = ["Ann", "Tom"].map((firstName, index): ImportEmployee => {
  const payrollId = String(index + 1);
  return {
    _id: payrollId,
    firstName,
    lastName: "Lowe",
    payrollId,
    dateOfBirth: "1990-01-01",
    salaryType: "hourly",
    hourlyPrice: 15,
    hoursBand: "D",
  };
});

const period = { start: "2026-10-06", end: "2026-11-05", freq: "M1" } as const;

const payCodes = [
  { source: "Basic", kind: "normal" } as const,
  { source: "Commission", kind: "commission" } as const,
];

type Chosen = Record<string, ImportKind | Partial<MappedColumn>>;

/** Comma-separated lines. The first column is the payroll ID. */
function read(lines: readonly string[], chosen: Chosen = {}, facts: Partial<ValidationFacts> = {}) {
  const [headers = [], ...rows] = [`ID,${lines[0]}`, ...lines.slice(1)].map((line) =>
    line.split(","),
  );
  const { mapping } = suggest(["Payroll ID", ...headers.slice(1)]);
  const columns = Object.entries(chosen).map(([source, choice]): MappedColumn => {
    const column = { source, target: "hours", kind: "normal" } as const;
    return typeof choice === "string" ? { ...column, kind: choice } : { ...column, ...choice };
  });
  const guessed = mapping.columns.filter(({ source }) => !(source in chosen));
  const validation = new HoursValidation({
    period,
    employees,
    otherCompanyByNino: new Map(),
    nmwBlocks: nmwBlocks(config),
    layout: mapping.layout,
    ...facts,
  });
  const table = {
    headers: ["Payroll ID", ...headers.slice(1)],
    rows: rows.map((cells) => cells.map((cell) => cell || null)),
    firstRowNo: 2,
    period,
  };
  validation.validateRecords(
    normalizeRows(table, { ...mapping, columns: [...guessed, ...columns], payCodes }),
  );
  return [...validation.employeeTotals()].map(({ entries, issues }) => {
    const paid = entries
      .filter(({ dropped }) => !dropped)
      .map(({ kind, centi, amountPence }) => `${kind} ${(centi ?? amountPence ?? 0) / 100}`);
    const told = issues
      .filter(isTold)
      .map(({ code, params }) => `${code}: ${Object.values(params).flat().join(", ")}`);
    return [paid.join(" + "), ...told];
  });
}

/** Other tests have the rest. */
const ELSEWHERE = new Set(["MULTIPLIER_MISSING", "ROWS_ADDED"]);

function isTold({ code, level }: ImportIssue): boolean {
  return level !== "info" && !ELSEWHERE.has(code);
}

const included = { kind: "overtime", isIncluded: true } as const;

const WEEKDAYS = ["Mon", "Tue", "Wed", "Thu", "Fri"];

test.each<[string, string, Chosen, string[]]>([
  [
    "Total hours,of which OT",
    "48,8",
    { "of which OT": "overtime" },
    ["normal 40 + overtime 8", "HOURS_INCLUDED: of which OT, Total hours"],
  ],
  ["Hours,OT", "48,8", { OT: "overtime" }, ["normal 48 + overtime 8"]],
  [
    "Hours,Hours over 40",
    "48,8",
    { "Hours over 40": "overtime" },
    ["normal 40 + overtime 8", "HOURS_INCLUDED: Hours over 40, Hours"],
  ],
  ["Hours,OT", "48,8", { OT: included }, ["normal 40 + overtime 8"]],
  [
    "Total hours,OT",
    "48,8",
    { OT: { ...included, isIncluded: false } },
    ["normal 48 + overtime 8"],
  ],
  [
    "Hours incl. OT,OT,Holiday",
    "48,8,7",
    { "Hours incl. OT": "normal", OT: included, Holiday: "holiday" },
    ["normal 40 + overtime 8 + holiday 7"],
  ],
  [
    "Total worked hrs,Holiday",
    "40,8",
    { "Total worked hrs": "normal", Holiday: "holiday" },
    ["normal 40 + holiday 8"],
  ],
  ["Total hours,Bank holiday", "40,8", { "Bank holiday": { isIncluded: true } }, ["normal 40"]],
  [
    "Total hours,Basic,Extra",
    "48,40,8",
    { Basic: { isIncluded: true }, Extra: { isIncluded: true } },
    ["normal 48"],
  ],
  [
    "Total hours,Basic",
    "48,40",
    { Basic: { isIncluded: true } },
    ["normal 40", "HOURS_DIFFER: 40, 48, Total hours"],
  ],
  [
    "Hours,Mon,Tue,Wed,Thu,Fri",
    "38,8,8,8,8,6",
    Object.fromEntries(WEEKDAYS.map((day) => [day, "normal"])),
    ["normal 38", ...WEEKDAYS.map((day) => `HOURS_INCLUDED: ${day}, Hours`)],
  ],
  ["Hours,Sunday", "38,8", { Sunday: "normal" }, ["normal 46"]],
  [
    "Total hours,Of which nights",
    "38,10",
    { "Of which nights": { isIncluded: true } },
    ["normal 38"],
  ],
  [
    "Total hours,Days,Nights",
    "38,20,10",
    { Days: { isIncluded: true }, Nights: { isIncluded: true } },
    ["normal 30", "HOURS_DIFFER: 30, 38, Total hours"],
  ],
  [
    "Total hours,Sat hrs,Sun hrs",
    "150,4,2",
    { "Sat hrs": { isIncluded: true }, "Sun hrs": { isIncluded: true } },
    ["normal 150"],
  ],
])("hours in two columns are paid once: %s, %s", (headers, row, chosen, expected) => {
  expect(read([headers, `1,${row}`], chosen)).toEqual([expected]);
});

test("a part that is more than its total is refused until somebody says that it comes on top", () => {
  const lines = ["Total hours,Holiday", "1,8,32"];
  expect(read(lines, { Holiday: "holiday" })).toEqual([]);
  const holiday = { kind: "holiday", isIncluded: false } as const;
  expect(read(lines, { Holiday: holiday })).toEqual([["normal 8 + holiday 32"]]);
});

test.each<[string, string, Chosen, string[]]>([
  // Other units than hours.
  [
    "Holiday (days)",
    "2",
    { "Holiday (days)": "holiday" },
    ["", "COLUMN_NOT_IMPORTED: Holiday (days), true"],
  ],
  [
    "Overtime mins",
    "90",
    { "Overtime mins": "overtime" },
    ["", "COLUMN_NOT_IMPORTED: Overtime mins, true"],
  ],
  ["Hours (hh.mm)", "7.3", { "Hours (hh.mm)": "normal" }, ["normal 7.5"]],
  ["Days,Nights", "80,40", { Days: "normal", Nights: "normal" }, ["normal 120"]],
  ["Rest days worked", "8", { "Rest days worked": "normal" }, ["normal 8"]],
  [
    "Holiday pay",
    "120",
    { "Holiday pay": "holiday" },
    ["holiday 120", "HOURS_OR_MONEY: Holiday pay"],
  ],
  // What a heading says of its hours.
  ["OT hrs", "8", { "OT hrs": { kind: undefined } }, ["normal 8", "KIND_UNCLEAR: OT hrs"]],
  ["Nights @ 18.50", "8", { "Nights @ 18.50": "normal" }, ["normal 8", "RATE_DIFFERS: 18.5, 15"]],
  [
    "Hours to date",
    "400",
    { "Hours to date": "normal" },
    ["normal 400", "HOURS_OLDER: Hours to date"],
  ],
  [
    "W/E 27/09,W/E 11/10",
    "40,38",
    { "W/E 27/09": "normal", "W/E 11/10": "normal" },
    ["normal 78", "HOURS_OLDER: W/E 27/09"],
  ],
  [
    "Hours,Miles",
    "40,120",
    { Miles: { target: "amount", kind: "bonus" } },
    ["normal 40 + bonus 120", "AMOUNT_UNCLEAR: Miles"],
  ],
  [
    "Hours,Mileage",
    "40,45",
    { Mileage: { target: "amount", kind: "bonus" } },
    ["normal 40 + bonus 45", "AMOUNT_UNCLEAR: Mileage, true"],
  ],
  [
    "Hours,Travel",
    "40,45",
    { Travel: { target: "amount", kind: "bonus" } },
    ["normal 40 + bonus 45", "AMOUNT_UNCLEAR: Travel, true"],
  ],
  [
    "Hours,Expenses",
    "40,12.50",
    { Expenses: { target: "amount", kind: "bonus" } },
    ["normal 40 + bonus 12.5", "AMOUNT_UNCLEAR: Expenses, true"],
  ],
  [
    "Hours,Nights (+£2)",
    "80,16",
    { "Nights (+£2)": "normal" },
    ["normal 96", "HOURS_OR_MONEY: Nights (+£2), true"],
  ],
  [
    "Hours,Nights 25%",
    "80,16",
    { "Nights 25%": "normal" },
    ["normal 96", "HOURS_OR_MONEY: Nights 25%, true"],
  ],
  [
    "Hours,Training hrs (unpaid)",
    "80,16",
    { "Training hrs (unpaid)": "normal" },
    ["normal 96", "KIND_UNCLEAR: Training hrs (unpaid)"],
  ],
  [
    "Hours,Unpaid holiday",
    "80,16",
    { "Unpaid holiday": "holiday" },
    ["normal 80 + holiday 16", "HOURS_OR_MONEY: Unpaid holiday, true"],
  ],
  ["Hours excl. unpaid breaks", "80", { "Hours excl. unpaid breaks": "normal" }, ["normal 80"]],
  [
    "Hours,Sleep-ins",
    "80,2",
    { "Sleep-ins": "normal" },
    ["normal 82", "HOURS_OR_MONEY: Sleep-ins, true"],
  ],
  [
    "OT hrs,OT x1.5",
    "4,6",
    { "OT x1.5": { kind: "overtime", multiplier: 1.5 } },
    ["overtime 6", "COLUMN_NOT_IMPORTED: OT hrs"],
  ],
  [
    "Hours,Less early finish",
    "64,1.5",
    { "Less early finish": "normal" },
    ["normal 65.5", "HOURS_OR_MONEY: Less early finish, true"],
  ],
  ["Nights", "2", { Nights: "normal" }, ["normal 2", "HOURS_OR_MONEY: Nights, true"]],
  ["Nights", "16", { Nights: "normal" }, ["normal 16"]],
  [
    "Hours,Holiday hours,Holiday pay",
    "80,8,120",
    { "Holiday hours": "holiday", "Holiday pay": { target: "amount", kind: "bonus" } },
    ["normal 80 + holiday 8 + bonus 120", "AMOUNT_UNCLEAR: Holiday pay, true"],
  ],
  [
    "Hours,Date left",
    "20,23/10/2026",
    {},
    ["normal 20", "COLUMN_NOT_IMPORTED: Date left, 23/10/2026"],
  ],
  ["Hours,Pay status", "20,Final", {}, ["normal 20", "COLUMN_NOT_IMPORTED: Pay status, Final"]],
  ["Hours,Status", "20,Final", {}, ["normal 20"]],
  [
    "Hours,Notes for office",
    "40,do not pay",
    {},
    ["normal 40", "COLUMN_NOT_IMPORTED: Notes for office, do not pay"],
  ],
  [
    "Hours,Uniform deduction £",
    "40,20",
    { "Uniform deduction £": { target: "amount", kind: "bonus" } },
    ["normal 40 + bonus 20", "AMOUNT_UNCLEAR: Uniform deduction £, true"],
  ],
  [
    "Hours,Sub taken £",
    "40,50",
    { "Sub taken £": { target: "amount", kind: "bonus" } },
    ["normal 40 + bonus 50", "AMOUNT_UNCLEAR: Sub taken £"],
  ],
  [
    "Weekly hours",
    "37.5",
    { "Weekly hours": "normal" },
    ["normal 37.5", "HOURS_OR_MONEY: Weekly hours, true"],
  ],
  [
    "Annual hours",
    "195",
    { "Annual hours": "normal" },
    ["normal 195", "HOURS_OR_MONEY: Annual hours, true"],
  ],
  ["Monthly hours", "160", { "Monthly hours": "normal" }, ["normal 160"]],
  [
    "Hours,Cash tips (already taken)",
    "40,25",
    { "Cash tips (already taken)": { target: "amount", kind: "bonus" } },
    ["normal 40 + bonus 25", "AMOUNT_UNCLEAR: Cash tips (already taken)"],
  ],
  [
    "Hours,Commission last month",
    "40,25",
    { "Commission last month": { target: "amount", kind: "commission" } },
    ["normal 40 + commission 25"],
  ],
  [
    "Hours,Bonus YTD",
    "40,60",
    { "Bonus YTD": { target: "amount", kind: "bonus" } },
    ["normal 40 + bonus 60", "AMOUNT_UNCLEAR: Bonus YTD"],
  ],
  [
    "Hours,Till £",
    "40,50",
    { "Till £": { target: "amount", kind: "bonus" } },
    ["normal 40 + bonus 50"],
  ],
  [
    "Hours,Tips £,Call-outs £",
    "40,50,30",
    {
      "Tips £": { target: "amount", kind: "bonus" },
      "Call-outs £": { target: "amount", kind: "bonus" },
    },
    ["normal 40 + bonus 80"],
  ],
  [
    "Hours,Mileage £",
    "40,54",
    { "Mileage £": { target: "amount", kind: "bonus" } },
    ["normal 40 + bonus 54", "AMOUNT_UNCLEAR: Mileage £, true"],
  ],
  // Sums that don't agree.
  ["Mon,Tue,Wed,Thu,Fri,Hours", "8,8,8,8,8,48", {}, ["normal 48", "HOURS_DIFFER: 48, 40"]],
  [
    "Sat,Sun,Weekday hrs,Total hrs",
    "6,4,8.5,18.5",
    { "Weekday hrs": "normal" },
    ["normal 18.5", "HOURS_INCLUDED: Weekday hrs, Total hrs"],
  ],
  ["Sat,Sun,Hours,OT", "4,4,40,8", { OT: "overtime" }, ["normal 40 + overtime 8"]],
  ["Hours worked,Paid hrs", "40,37.5", {}, ["normal 40", "HOURS_DIFFER: 40, 37.5, Paid hrs"]],
  ["Hours,Total hrs", ",40", {}, ["", "COLUMN_NOT_IMPORTED: Total hrs"]],
  ["Hours,Total hrs", "40,unpaid", {}, ["normal 40", "COLUMN_NOT_IMPORTED: Total hrs, unpaid"]],
  ["Hours,Payable hrs", "40,0", {}, ["normal 40", "HOURS_DIFFER: 40, 0, Payable hrs"]],
  ["Hours,Approved", "40,1", {}, ["normal 40"]],
  ["Hours,Approved", "40,0", {}, ["normal 40", "COLUMN_NOT_IMPORTED: Approved, 0"]],
  ["Hours,Unit", "5,days", {}, ["normal 5", "COLUMN_NOT_IMPORTED: Unit, days"]],
  ["Hours,Total", "40,48", {}, ["normal 40", "HOURS_DIFFER: 40, 48, Total"]],
  [
    "Hours,Sat,Total",
    "40,8,48",
    {},
    ["normal 40", "COLUMN_NOT_IMPORTED: Sat", "HOURS_DIFFER: 40, 48, Total"],
  ],
  // An advance, and February.
  ["Hours,Sub,Şub", "40,50,60", {}, ["normal 40", "COLUMN_NOT_IMPORTED: Sub, true"]],
  ["Hours,Total", "40,660", {}, ["normal 40", "PAY_DIFFERS: Total, 660, 600"]],
  ["Hours,Rate,Total £", "40,15,660", {}, ["normal 40", "PAY_DIFFERS: Total £, 660, 600"]],
  [
    "Hours,Bonus,Tips,Total",
    "40,50,10,60",
    { Bonus: { target: "amount", kind: "bonus" }, Tips: { target: "amount", kind: "bonus" } },
    ["normal 40 + bonus 60"],
  ],
  [
    "Hours,OT,Total",
    "40,4,46",
    { OT: { kind: "overtime", multiplier: 1.5 } },
    ["normal 40 + overtime 4"],
  ],
  ["Hours,Hours (C)", "40,40", {}, ["normal 40", "COLUMN_NOT_IMPORTED: Hours (C)"]],
  ["Hours,Type", "8,Day", {}, ["normal 8"]],
  [
    "Week 1 Hours,Week 2 Hours",
    "40,40",
    { "Week 1 Hours": "normal" },
    ["normal 40", "COLUMN_NOT_IMPORTED: Week 2 Hours"],
  ],
  [
    "Hours,OT,Bonus",
    "100,nil,n/a",
    { OT: "overtime", Bonus: { target: "amount", kind: "bonus" } },
    ["normal 100"],
  ],
  ["Hours,Gross pay", "100,1600", {}, ["normal 100", "PAY_DIFFERS: Gross pay, 1600, 1500"]],
  // Numbers that say again what is paid need no word, whatever they are called.
  ["Hours,To pay", "100,1500", {}, ["normal 100"]],
  ["Hours,To pay", "100,1600", {}, ["normal 100", "COLUMN_NOT_IMPORTED: To pay"]],
  [
    "Days,Days £,Nights,Nights £",
    "60,900,40,600",
    { Days: "normal", Nights: "normal" },
    ["normal 100"],
  ],
  ["Hours,Rate,Gross pay", "100,16,1600", {}, ["normal 100", "RATE_DIFFERS: 16, 15"]],
  ["Hours,Total", "100,1500", {}, ["normal 100"]],
  [
    "Date,Start,End,Break,Hours",
    "12/10/2026,09:00,17:30,30,8.5",
    {},
    ["normal 8.5", "HOURS_DIFFER: 8.5, 8, true"],
  ],
  ["Date,Start,End,Break,Hours", "12/10/2026,09:00,17:30,,8", {}, ["normal 8"]],
  // Only the office knows whether the hours include the breaks.
  ["Hours,Unpaid break", "8.5,30", {}, ["normal 8.5", "COLUMN_NOT_IMPORTED: Unpaid break, true"]],
  ["Hours,Unpaid break", "8.5,0:00", {}, ["normal 8.5"]],
  ["Net hours,Break", "8,30", { "Net hours": "normal" }, ["normal 8"]],
  [
    "Hours,Break,Gross",
    "8.5,30,140",
    {},
    ["normal 8.5", "COLUMN_NOT_IMPORTED: Break, true", "PAY_DIFFERS: Gross, 140, 127.5"],
  ],
  // 10:00 is never ten hours there, whatever was chosen.
  [
    "Date,Lunch start,Lunch finish,Evening start,Evening finish",
    "12/10/2026,10:00,15:00,18:00,22:00",
    { "Lunch start": "normal" },
    [
      "normal 4",
      "COLUMN_NOT_IMPORTED: Lunch start, true",
      "COLUMN_NOT_IMPORTED: Lunch finish, true",
    ],
  ],
  // These aren't the two times of a call.
  [
    "Hours,On call hours,Call out hours",
    "100,12:00,2:30",
    { "On call hours": "normal", "Call out hours": "normal" },
    ["normal 114.5"],
  ],
  // The clocks went back.
  ["Date,Start,End,Hours", "24/10/2026,22:00,06:00,9", {}, ["normal 9"]],
  ["Aug,Sept,Oct", "90,95,100", { Oct: "normal" }, ["normal 100"]],
  // Texts beside the hours.
  ["Hours,Status", "40,Rejected", {}, ["normal 40", "COLUMN_NOT_IMPORTED: Status, Rejected"]],
  [
    "Hours,Agreed by,Site,Signed",
    "40,not agreed,cancelled,already paid",
    {},
    [
      "normal 40",
      "COLUMN_NOT_IMPORTED: Agreed by, not agreed",
      "COLUMN_NOT_IMPORTED: Site, cancelled",
      "COLUMN_NOT_IMPORTED: Signed, already paid",
    ],
  ],
  ["Hours,Authorised by", "40,no", {}, ["normal 40", "COLUMN_NOT_IMPORTED: Authorised by, no"]],
  ["Hours,Shift,Night shift", "40,N,N", {}, ["normal 40", "COLUMN_NOT_IMPORTED: Shift, N"]],
  ["Hours,Bölüm,Soyadı", "40,Mutfak,Kaya", {}, ["normal 40"]],
  ["Hours,Status,Approved", "40,Approved,yes", {}, ["normal 40"]],
  [
    "Hours,Approved,Bank holiday",
    "40,No,Yes",
    {},
    ["normal 40", "COLUMN_NOT_IMPORTED: Approved, No", "COLUMN_NOT_IMPORTED: Bank holiday, Yes"],
  ],
  ["Hours,", "40,sick on Friday", {}, ["normal 40", "COLUMN_NOT_IMPORTED: C, sick on Friday"]],
  ["Hours,", "40,50", {}, ["normal 40", "COLUMN_NOT_IMPORTED: C"]],
  // An absence whose hours are imported.
  [
    "Mon,Tue,Wed,Thu,Fri,Hours,Holiday",
    "H,8,8,8,8,32,8",
    { Holiday: "holiday" },
    ["normal 32 + holiday 8"],
  ],
  [
    "Mon,Tue,Wed,Thu,Fri,Hours,Holiday",
    "H,8,8,8,8,32,",
    { Holiday: "holiday" },
    ["normal 32", "COLUMN_NOT_IMPORTED: Mon, H"],
  ],
])("what may change the pay is named: %s, %s", (headers, row, chosen, expected) => {
  expect(read([headers, `1,${row}`], chosen)).toEqual([expected]);
});

test.each([
  ["Hours,Job title,Site,Line manager,Entered by", "8,Chef,Leeds,Sue,Raj"],
  ["Hours,Site,Category,Agreed by", "8,Notting Hill,Not set,Priya Reddy"],
  ["Hours,Rate,Amount", "8,15,120"],
  ["Timestamp,Hours worked,Carer", "2026-11-01 10:22,8,A Lowe"],
  ["Total hours,Signed,Date signed", "8,S Park,02/11/2026"],
  ["Contracted hours,Hours,Holiday remaining", "7.5,8,12"],
  ["Hours per week,Hours", "7.5,8"],
  [
    "Date,Shift,Scheduled start,Scheduled hours,Start,End,Hours,Variance,Billable",
    "12/10/2026,Early,06:00,7.5,06:02,14:05,8,0.5,Yes",
  ],
])("an ordinary sheet has no question: %s", (headers, row) => {
  expect(read([headers, `1,${row}`])).toEqual([["normal 8"]]);
});

test("much fewer hours than the contracted ones may be extra, and “Contracted” may be due", () => {
  const extra = read(["Contracted hours,Extra hours", "1,150,8"], { "Extra hours": "normal" });
  expect(extra).toEqual([["normal 8", "COLUMN_NOT_IMPORTED: Contracted hours"]]);
  const due = read(["Contracted,Extra hours", "1,10,8"], { "Extra hours": "normal" });
  expect(due).toEqual([["normal 8", "COLUMN_NOT_IMPORTED: Contracted"]]);
});

test.each<[string, string[]]>([
  ["Basic,Basic rate,OT,OT rate", ["100", "15", "8", "24"]],
  ["Basic,OT,Basic rate,Overtime rate", ["100", "8", "15", "24"]],
  ["Rate,Basic,Rate for OT,OT", ["15", "100", "24", "8"]],
])("each column of hours has its own rate: %s", (headers, cells) => {
  const rates = headers.split(",").filter((header) => header.toLowerCase().includes("rate"));
  const chosen = Object.fromEntries(rates.map((source) => [source, { target: "rate" } as const]));
  const hours = { Basic: "normal", OT: "overtime" } as const;
  const [ann = []] = read([headers, `1,${cells.join(",")}`], { ...hours, ...chosen });
  expect(ann).toContain("RATE_DIFFERS: 24, 15, overtime");
});

test("a rate that names other hours isn't that of the overtime, but a basic one is", () => {
  const salaried = employees.map((one) => {
    return { ...one, salaryType: "fixed" as const, fixedSalary: 26_000 };
  });
  const overtime = { kind: "overtime", multiplier: 1.5 } as const;
  const toldOf = (rate: string) => {
    const chosen = { "On-call": "normal", OT: overtime, [rate]: { target: "rate" } } as const;
    const [, ...told] = read([`On-call,${rate},OT`, "1,8,16,4"], chosen, {
      employees: salaried,
    })[0]!;
    return told;
  };
  expect(toldOf("On-call rate")).toEqual(["COLUMN_NOT_IMPORTED: overtime, overtime, 4, true"]);
  expect(toldOf("Basic rate")).toEqual([]);
});

test("of several payments side by side, each has one rate for all its hours", () => {
  const slot = "p2";
  const rate = "Rate (if other than standard)";
  const columns = {
    "Standard hours": { slot },
    "Hours at 1.5x": { slot, kind: "overtime", multiplier: 1.5 },
    [rate]: { slot, target: "rate" },
  } as const;
  const found = read([`Standard hours,Hours at 1.5x,${rate}`, "1,,4,20"], columns);
  expect(found[0]).toContain("RATE_DIFFERS: 20, 15, overtime");
});

test("a commission isn't lost if nobody has chosen its column", () => {
  const lines = ["Pay code,Hours,Total", "1,Basic,40,600", "1,Commission,,35", "1,Commission,,0"];
  expect(read(lines)).toEqual([["normal 40", "ROWS_LEFT_OUT: 1"]]);
  const headers = ["Payroll ID", "Pay code", "Hours", "Total"];
  const { mapping } = suggest(headers);
  const format = { ...mapping.format, decimal: "comma" } as const;
  const table = { headers, rows: [["1", "Commission", null, "35,50"]], firstRowNo: 2 };
  expect(normalizeRows(table, { ...mapping, payCodes, format })).toMatchObject([
    { issues: [{ code: "AMOUNT_MISSING" }] },
  ]);
});

test("the hours of people in a second table beside the first aren't paid to others", () => {
  const lines = ["Hours,Payroll ID,Hours (D)", "1,8,2,5"];
  expect(read(lines, { "Hours (D)": "normal" })).toEqual([]);
  expect(read(lines)).toEqual([["normal 8", "COLUMN_NOT_IMPORTED: Hours (D)"]]);
});

test("a start without an end beside the hours of the other days is named", () => {
  const days = ["1,12/10/2026,09:00,17:00,8", "1,13/10/2026,13:00,,"];
  expect(read(["Date,Logged in,Logged out,Total hours", ...days])).toEqual([
    ["normal 8", "COLUMN_NOT_IMPORTED: Logged in, 13:00"],
  ]);
  expect(read(["Date,Clocked in,Clocked out,Total hours", ...days])).toEqual([
    ["normal 8", "ROWS_LEFT_OUT: 1"],
  ]);
});

test("beside hours, a time that can't be read is a remark", () => {
  expect(read(["Date,Start,End,Hours", "1,12/10/2026,manual,17:00,8"])).toEqual([
    ["normal 8", "COLUMN_NOT_IMPORTED: Start, manual"],
  ]);
  expect(read(["Date,Start,End", "1,12/10/2026,manual,17:00"])).toEqual([]);
  // Nobody has counted these hours.
  expect(read(["Date,Start,End,Hours,Bonus", "1,12/10/2026,manual,17:00,-,50"])).toEqual([]);
});

test("older days in a column that isn't imported take one sentence", () => {
  const days = ["01/09/2026 07:30", "02/09/2026 07:30", "03/09/2026 07:30"];
  expect(read(["Hours,Logged", ...days.map((day) => `1,8,${day}`)])).toEqual([
    ["normal 24", "HOURS_OLDER: 01/09/2026 07:30 … 03/09/2026 07:30"],
  ]);
});

test("a row that the file has twice is asked about, also without times", () => {
  const days = ["1,12/10/2026,Leeds,8", "1,12/10/2026,York,8", "1,12/10/2026,Leeds,8"];
  expect(read(["Date,Site,Hours", ...days.slice(0, 2)])).toEqual([["normal 16"]]);
  expect(read(["Date,Site,Hours", ...days])).toEqual([["normal 24", "SHIFT_REPEATED: 2026-10-12"]]);
  const visits = ["1,12/10/2026,Leeds,1", "1,12/10/2026,Leeds,1"];
  expect(read(["Date,Site,Hours", ...visits])).toEqual([["normal 2"]]);
  const others = Array.from({ length: 8 }, (_, index) => `1,${index + 13}/10/2026,Leeds,1`);
  const rare = read(["Date,Site,Hours", ...visits, ...others]);
  expect(rare).toEqual([["normal 10", "SHIFT_REPEATED: 2026-10-12"]]);
});

test("two columns of overtime have each the rate that is named like them", () => {
  const overtime = { OT1: "overtime", OT2: "overtime" } as const;
  const rates = { "OT1 rate": { target: "rate" }, "OT2 rate": { target: "rate" } } as const;
  const lines = ["OT1,OT2,OT1 rate,OT2 rate", "1,8,4,22.50,30"];
  expect(read(lines, { ...overtime, ...rates })).toEqual([["overtime 8 + overtime 4"]]);
});

test("an amount beside basic hours is their pay, unless it is called a bonus or nobody works for so little", () => {
  const amount = (source: string) => ({ [source]: { target: "amount", kind: "bonus" } }) as const;
  const told = (source: string, ...rows: string[]) =>
    read([`Pay code,Hours,${source}`, ...rows], amount(source))[0];
  expect(told("Payment", "1,Basic,40,600")).toEqual(["normal 40"]);
  const differs = ["normal 40", "PAY_DIFFERS: Payment, 640, 600, true"];
  expect(told("Payment", "1,Basic,40,640")).toEqual(differs);
  expect(told("Bonus £", "1,Basic,20,250")).toEqual(["normal 20 + bonus 250"]);
  const lodging = told("Lodge", "1,Basic,9,", "1,Basic,11,35");
  expect(lodging).toEqual(["normal 20 + bonus 35"]);
});

test.each([
  [
    "Sleep-ins",
    ["3", "4"],
    [
      ["bonus 3", "AMOUNT_UNCLEAR: Sleep-ins"],
      ["bonus 4", "AMOUNT_UNCLEAR: Sleep-ins"],
    ],
  ],
  ["Sleep-ins £60", ["3", "60"], [["bonus 3", "AMOUNT_UNCLEAR: Sleep-ins £60"], ["bonus 60"]]],
  ["On call", ["60", "£5"], [["bonus 60"], ["bonus 5"]]],
  ["Bonus", ["20", "5"], [["bonus 20"], ["bonus 5"]]],
  ["On call weeknights @ £45", ["2", "7"], [["bonus 90"], ["bonus 315"]]],
  ["On call @ £45", ["45", "£10.00"], [["bonus 45"], ["bonus 10"]]],
  // 20 can be two at £10.
  ["Call-outs @ £10", ["3", "20"], [["bonus 30"], ["bonus 20", "AMOUNT_UNCLEAR: Call-outs @ £10"]]],
])("counts aren't paid as pounds without a word: %s %j", (heading, [ann, tom], expected) => {
  const chosen = { [heading]: { target: "amount", kind: "bonus" } } as const;
  expect(read([heading, `1,${ann}`, `2,${tom}`], chosen)).toEqual(expected);
});

test("few and whole hours of absence may be days", () => {
  const hoursOf = (source: string, days: number) => {
    const chosen = { [source]: "holiday" } as const;
    const columns = [{ source, target: "hours", kind: "holiday" } as const];
    return read([`Hours,${source}`, `1,30,${days}`], chosen, { columns })[0]?.slice(1);
  };
  expect(hoursOf("Hols", 2)).toEqual(["HOURS_OR_MONEY: Hols, true"]);
  expect([hoursOf("Hols", 7.5), hoursOf("Hols", 2.25), hoursOf("Hol hrs", 2)]).toEqual([
    [],
    [],
    [],
  ]);
});

test("extras alone replace the usual hours, which is said", () => {
  const staff = employees.map((employee) => ({ ...employee, hoursTotal: 86.67 }));
  const told = read(["Extra,Hours", "1,4,", "2,4,80"], { Extra: "overtime" }, { employees: staff });
  expect(told).toEqual([["overtime 4", "NORMAL_HOURS_MISSING: 86.67"], ["normal 80 + overtime 4"]]);
  const away = read(["Holiday,Hours", "1,86.67,"], { Holiday: "holiday" }, { employees: staff });
  expect(away).toEqual([["holiday 86.67"]]);
});

test("a word for a day off is no hours, unless the clock has some", () => {
  const days = { Mon: "normal", Tue: "normal" } as const;
  const rota = read(["Mon,Tue", "1,8,OFF", "2,8,x"], days);
  expect(rota).toEqual([["normal 8"]]);
  expect(read(["Start,End,Hours", "1,09:00,17:00,OFF"])).toEqual([]);
});

test("the shifts of a row can be on several days, and a clock's day counts as the row's", () => {
  const grid = ["Mon start,Mon finish,Tue start,Tue finish", "1,09:00,17:00,09:00,13:00"];
  expect(read([...grid, "2,OFF,,09:00,13:00"])).toEqual([["normal 12"], ["normal 4"]]);
  const clock = (day: string) => `1,${day} 18:00,${day} 23:00`;
  const days = ["12/09/2026", "17/10/2026", "18/10/2026"].map(clock);
  expect(read(["Clock in,Clock out", ...days])).toEqual([
    ["normal 10", "ROWS_LEFT_OUT: 1, 2026-09-12"],
  ]);
  expect(read(["Clock in,Clock out", clock("01/01/2000")])).toEqual([["normal 5"]]);
});

test("hours of an earlier period are left out, or asked about where only a text has the date", () => {
  const weeks = ["W/E,Hours", "1,27/09/2026,40", "1,11/10/2026,38"];
  expect(read(weeks)).toEqual([["normal 38", "ROWS_LEFT_OUT: 1, 2026-09-27"]]);
  const dayOf = (day: string) => read(["Date,Hours", `1,${day},8`])[0]?.[0];
  const days = ["12 Oct", "12-Oct", "Mon 12/10", "12/10", "12 Ekim"].map(dayOf);
  expect(days).toEqual(days.map(() => "normal 8"));
  expect(["12 Sept", "Tue 12/10", "12", "October"].map(dayOf)).toEqual(Array(4).fill(undefined));
  const titled = (title: string) => read(["Hours", "1,40"], {}, { titles: ["Kitchen", title] });
  for (const title of ["September 2026", "Week ending 27th Sept", "Wages w/c 28/09/2026"]) {
    expect(titled(title)).toEqual([["normal 40", `HOURS_OLDER: ${title}`]]);
  }
  for (const title of ["w/c 05/10/2026", "Week to 11 October", "Rota wk 42"]) {
    expect(titled(title)).toEqual([
      ["normal 40", `HOURS_OLDER: ${title}, ${period.start}, ${period.end}`],
    ]);
  }
  const whole = read(["Hours", "1,160"], {}, { titles: ["Wk 41"] });
  expect(whole).toEqual([["normal 160"]]);
  for (const title of [
    "October",
    "Weeks 41-44",
    "5 weeks to w/e 30/10/2026",
    "October (w/e 11/10 to w/e 01/11)",
    "Printed 06/11/2026",
    "April Smith Ltd",
    "sub",
  ]) {
    expect(titled(title)).toEqual([["normal 40"]]);
  }
  const groups = read(["Hours", "1,40"], {}, { titles: ["Week 1", "Week 2"] });
  expect(groups).toEqual([["normal 40"]]);
  const month = (name: string) => read(["Month,Hours", `1,${name},40`]);
  expect(month("Sept")).toEqual([["normal 40", "HOURS_OLDER: Sept"]]);
  expect(month("Sept 26")).toEqual([["normal 40", "HOURS_OLDER: Sept 26"]]);
  expect(month("October")).toEqual([["normal 40"]]);
});

test.each([
  ["2250", ["bonus 10", "PAY_DIFFERS: Salary, 2250, 2150, true"]],
  ["2150", ["bonus 10"]],
  ["25800", ["bonus 10"]],
  ["27000", ["bonus 10", "PAY_DIFFERS: Salary, 27000, 25800, true, 27000"]],
])("a salary of %s is compared with £25,800 a year", (salary, expected) => {
  const salaried = employees.map((employee) => {
    return { ...employee, salaryType: "fixed" as const, fixedSalary: 25_800 };
  });
  const bonus = { Bonus: { target: "amount", kind: "bonus" } } as const;
  const found = read(["Salary,Bonus", `1,${salary},10`], bonus, { employees: salaried });
  expect(found).toEqual([expected]);
  expect(read(["Salary,Hours", `1,${salary},10`])).toEqual([["normal 10"]]);
});

test("a week's run asks about another week, and about a month's hours", () => {
  const week = { start: "2026-10-12", end: "2026-10-18", freq: "W1" } as const;
  const staff = employees.map((employee) => ({ ...employee, payrollType: "W1" as const }));
  const titled = (title: string, hours: number) =>
    read(["Hours", `1,${hours}`], {}, { titles: [title], period: week, employees: staff });
  expect(titled("Week ending 18/10/2026", 40)).toEqual([["normal 40"]]);
  expect(titled("Week ending 25/10/2026", 40)).toEqual([
    ["normal 40", "HOURS_OLDER: Week ending 25/10/2026, 2026-10-12, 2026-10-18"],
  ]);
  expect(titled("October", 150)).toEqual([["normal 150", "HOURS_IMPOSSIBLE: 150, 7"]]);
  const afternoon = read(
    ["PM hours", "1,20"],
    { "PM hours": "normal" },
    { period: week, employees: staff },
  );
  expect(afternoon).toEqual([["normal 20"]]);
});

test("rows without a payroll ID are counted beside the person above them, unless they name somebody", () => {
  const rows = [
    "1,,12/10/2026,8",
    ",,13/10/2026,5",
    ",,,13",
    "2,,12/10/2026,8",
    ",Pat,13/10/2026,5",
  ];
  const counted = [["normal 8", "ROWS_LEFT_OUT: 1"], ["normal 8"]];
  expect(read(["Name,Date,Hours", ...rows])).toEqual(counted);
  const named = ["1,Ann Lowe,8", ",Ann Lowe,5", "2,Tom Lowe,8"];
  expect(read(["Name,Hours", ...named])).toEqual(counted);
});

test.each<[string, string[], string[][]]>([
  [
    "that agree",
    [",,13", "2,13/10/2026,5", ",Total,5", ",Total,18"],
    [["normal 13"], ["normal 5"]],
  ],
  [
    "that don't",
    [",Total,13", "2,13/10/2026,5", ",Total,8", ",Total,18"],
    [["normal 13"], ["normal 5", "HOURS_DIFFER: 5, 8, true"]],
  ],
  ["of several people", ["2,13/10/2026,5", ",Total,17"], [["normal 13"], ["normal 5"]]],
  ["of somebody from elsewhere, too", ["999,13/10/2026,5", ",Total,17"], [["normal 13"]]],
  ["of days", [",Total days,2"], [["normal 13"]]],
])("people's hours are compared with totals below them: %s", (_case, rows, expected) => {
  expect(read(["Date,Hours", "1,12/10/2026,8", "1,13/10/2026,5", ...rows])).toEqual(expected);
});

test("a person's total isn't paid again, though it has their payroll ID", () => {
  const rows = (last: string) => ["Name,Site,Hours", "1,Ann,Leeds,8", "1,Ann,York,5", last];
  const paid = (last: string) => read(rows(last))[0]?.[0];
  expect(["1,Ann Total,,13", "1,Ann,Total,13"].map(paid)).toEqual(["normal 13", "normal 13"]);
  expect(["1,Ann,Total Fitness,13", "1,Ann Total,,6"].map(paid)).toEqual([
    "normal 26",
    "normal 19",
  ]);
});

test("a second table below the first isn't paid as hours", () => {
  const bonuses = ["Payroll ID,Bonus", "1,50", "2,60"];
  expect(read(["Hours", "1,40", "", ...bonuses])).toEqual([["normal 40", "ROWS_LEFT_OUT: 1"]]);
  expect(read(["Hours", "1,40", "Payroll ID,Hours", "2,38"])).toEqual([
    ["normal 40"],
    ["normal 38"],
  ]);
});

const above = (text: string) => ["normal 40", `REMARK: ${text}`];

test.each<[string, string[], string[][]]>([
  ["one below it", ["1,40", "Sick", "2,40"], [["normal 40"], above("Sick")]],
  [
    "all below it",
    ["Do not pay - left", "1,40", "2,40"],
    [above("Do not pay - left"), above("Do not pay - left")],
  ],
  [
    "the words last read",
    ["Overtime", "1,40", "Normal hours", "2,40"],
    [above("Overtime"), ["normal 40"]],
  ],
  [
    "a text in two cells",
    ["Do not pay, paid by cheque", "1,40"],
    [above("Do not pay paid by cheque")],
  ],
  [
    "all of several rows that can change the pay",
    ["Do not pay", "Leeds", "1,40", "Page 2 of 2", "2,40"],
    [above("Do not pay"), above("Do not pay")],
  ],
  ["a text in other letters", ["Больничный", "1,40"], [above("Больничный")]],
  ["what has an earlier date", ["Sick since 27/09/2026", "1,40"], [above("Sick since 27/09/2026")]],
  ["an earlier week", ["W/E 27/09/2026", "1,40"], [["normal 40", "HOURS_OLDER: W/E 27/09/2026"]]],
  [
    "nobody for places and days",
    ["Kitchen & bar staff", "1,10", "Leeds", "1,10", "Week 2", "1,20"],
    [["normal 40"]],
  ],
  [
    "nobody for a person's name",
    ["Employee: Ann Lowe", "1,40", "Lowe, Tom", "2,40"],
    [["normal 40"], ["normal 40"]],
  ],
  [
    "nobody for the headings of the next page",
    ["1,40", "Payroll ID,Hours", "2,40"],
    [["normal 40"], ["normal 40"]],
  ],
  ["nobody for somebody without hours", ["T9,Pat", "1,40"], [["normal 40"]]],
])("a row of words is named with %s", (_case, rows, expected) => {
  expect(read(["Hours", ...rows])).toEqual(expected);
});

test.each<[string, string[], string[], string[]]>([
  ["Hours", ["Acme Ltd", "Overtime October"], [], ["Overtime October"]],
  ["Hours,OT", ["Hours, overtime and unpaid breaks"], [], []],
  ["Hours,OT", ["NB Sunday is paid double"], [], ["NB Sunday is paid double"]],
  ["Hours", ["Holiday Lodge, October"], ["Do not pay Tom"], ["Do not pay Tom"]],
  ["Hours", ["ACME PLUS hours are paid on Friday", "Night staff"], [], []],
  [
    "Hours",
    ["October"],
    ["Thanks, Sue", "Ann: 8 of them are holiday"],
    ["Ann: 8 of them are holiday"],
  ],
  [
    "Hours",
    [],
    ["New starter: Ben Hill", "Tom has left", "Please ring Tom with questions", "Rates as usual"],
    ["New starter: Ben Hill", "Tom has left"],
  ],
  ["Hours,Holiday", ["Week 3 inc holidays"], [], []],
  ["Hours,Holiday", [], ["Hours include holiday"], ["Hours include holiday"]],
  ["Hours", [], ["Tom did 10 hours on Saturday"], ["Tom did 10 hours on Saturday"]],
  // "1" is Ann. Her hours have no overtime.
  [
    "Hours,OT",
    [],
    ["Ann - hours for the stocktake", "Ann - overtime on Sunday"],
    ["Ann - overtime on Sunday"],
  ],
  [
    "Hours,OT,Holiday",
    [],
    ["OT to be paid next month", "Holiday already paid"],
    ["OT to be paid next month", "Holiday already paid"],
  ],
])("what stands outside the table is named if it can change the pay: %s, %j, %j", (...row) => {
  const [line, linesAbove, below, words] = row;
  const headers = line.split(",");
  const companyName = "Acme Plus Ltd";
  const found = read(
    [line, "1,8", ...below],
    { OT: "overtime" },
    { linesAbove, headers, companyName },
  );
  const remark =
    words.length > 0 ? [`REMARK: ${words.map((text) => `“${text}”`).join(", ")}, true`] : [];
  expect(found).toEqual([["normal 8", ...remark]]);
});

test("a week that goes on after the period is paid whole, and named", () => {
  const weeks = ["Week start,Week end,Hours", "1,02/11/2026,08/11/2026,40"];
  expect(read(weeks)).toEqual([["normal 40", "OUTSIDE_PERIOD: 2026-11-02, 2026-11-08, true"]]);
});

test("a column that says something of most people takes one sentence, and dates take none", () => {
  const rows = ["A1", "B2", "C3", "D4"].map(
    (run, index) => `${(index % 2) + 1},8,${run},01/11/2026`,
  );
  const sentence = "COLUMN_NOT_IMPORTED: Run, A1, C3, B2, …";
  expect(read(["Hours,Run,Sent", ...rows])).toEqual([
    ["normal 16", sentence],
    ["normal 16", sentence],
  ]);
  const roles = read(["Hours,Job title", "1,8,Chef", "2,8,Waiter", "2,8,Manager"]);
  expect(roles).toEqual([
    ["normal 8"],
    ["normal 16", "COLUMN_NOT_IMPORTED: Job title, Waiter, Manager"],
  ]);
  const companies = (...names: string[]) =>
    read(["Hours,Company", ...names.map((name, index) => `${(index % 2) + 1},8,${name}`)]);
  expect(companies("Green Ltd", "Green Ltd")).toEqual([["normal 8"], ["normal 8"]]);
  const both = "COLUMN_NOT_IMPORTED: Company, Green Ltd, Blue Ltd";
  expect(companies("Green Ltd", "Green Ltd", "Blue Ltd")).toEqual([
    ["normal 16", both],
    ["normal 8", both],
  ]);
  const notes = ["1,8,Rate goes up", "2,8,£50 bonus"];
  expect(read(["Hours,Comments", ...notes])).toEqual([
    ["normal 8", "COLUMN_NOT_IMPORTED: Comments, Rate goes up"],
    ["normal 8", "COLUMN_NOT_IMPORTED: Comments, £50 bonus"],
  ]);
  const leave = read(["Hours,Comments", "1,8,New rate from 7 Sep"]);
  expect(leave).toEqual([["normal 8", "COLUMN_NOT_IMPORTED: Comments, New rate from 7 Sep"]]);
  const leaver = read(["Hours,Last day", "1,8,12/10/2026", "2,8,"]);
  expect(leaver).toEqual([["normal 8", "COLUMN_NOT_IMPORTED: Last day, 12/10/2026"], ["normal 8"]]);
});

test("hours from the clock are named if other rows have theirs in a column", () => {
  const shifts = (day: string, sleepIn: string) =>
    read([
      "Date,Start,Finish,Paid hours",
      `1,12/10/2026,07:30,15:30,${day}`,
      `2,12/10/2026,07:30,15:30,${day}`,
      `2,13/10/2026,22:00,07:00,${sleepIn}`,
    ]);
  expect(shifts("7.5", "")).toEqual([["normal 7.5"], ["normal 16.5", "HOURS_FROM_CLOCK: 9, 0"]]);
  expect(shifts("7.5", "0")).toEqual([["normal 7.5"], ["normal 7.5"]]);
  expect(shifts("", "")).toEqual([["normal 8"], ["normal 17"]]);
  const holiday = read(
    ["Date,Start,Finish,Holiday hours", "1,12/10/2026,07:30,15:30,", "1,13/10/2026,,,8"],
    { "Holiday hours": "holiday" },
  );
  expect(holiday).toEqual([["normal 8 + holiday 8"]]);
});

test("the sum of the days needs no word, and is asked about if it is paid, too", () => {
  const register = (heading: string, ...sums: number[]) => [
    `Tue 6 Oct,Thu 8 Oct,Tue 13 Oct,${heading}`,
    `1,1,1,1,${sums[0]}`,
    `2,1,,1,${sums[1]}`,
  ];
  const days = { "Tue 6 Oct": "normal", "Thu 8 Oct": "normal", "Tue 13 Oct": "normal" } as const;
  const columns = Object.keys(days).map((source) => ({ source, target: "hours" as const }));
  const readDays = (lines: readonly string[], chosen: Chosen = {}) =>
    read(lines, { ...days, ...chosen }, { columns });
  expect(readDays(register("Sessions", 3, 2))).toEqual([["normal 3"], ["normal 2"]]);
  for (const lines of [register("Sessions", 3, 1), register("Bonus", 3, 2)])
    expect(readDays(lines).map(([, told]) => told)).toContainEqual(
      expect.stringMatching(/^COLUMN_NOT_IMPORTED/u),
    );
  const paid = readDays(register("Sessions", 3, 2), { Sessions: "normal" });
  expect(paid).toEqual([
    ["normal 6", "HOURS_OR_MONEY: Sessions, true"],
    ["normal 4", "HOURS_OR_MONEY: Sessions, true"],
  ]);
});

test.each([
  ["Pay date 2026-11-06", ["REMARK: 2026-11-06, 2026-10-30"]],
  ["Pay day: Fri 30 October 2026, w/c 05/10/2026", []],
  ["Pay date October 2026", []],
])("%s above the table is named if the payment is on another day", (line, told) => {
  const facts = { linesAbove: ["Wages", line], payDate: "2026-10-30" } as const;
  expect(read(["Hours", "1,8"], {}, facts)).toEqual([["normal 8", ...told]]);
});

test("an amount to take off is left out by itself", () => {
  const amount = { target: "amount", kind: "bonus" } as const;
  const chosen = { Bonus: amount, "Unpaid leave": amount };
  expect(read(["Bonus,Unpaid leave", "1,100,-103.38"], chosen)).toEqual([
    ["bonus 100", "COLUMN_NOT_IMPORTED: Unpaid leave, true"],
  ]);
});

test("a day on which everything was closed needs no word, and nor does where somebody worked", () => {
  const rota = ["Thu,Fri,Total", "1,8,closed,8"];
  expect(read(rota, { Total: "normal" })).toEqual([["normal 8"]]);
  expect(read(rota, { Thu: "normal", Fri: "normal" })).toEqual([["normal 8"]]);
  const jobs = ["Hours,Job", "1,8,Lane End kitchen", "1,8,Workshop", "1,8,Sick", "1,8,Do not pay"];
  expect(read(jobs)).toEqual([
    ["normal 32", "COLUMN_NOT_IMPORTED: Job, Sick, true", "COLUMN_NOT_IMPORTED: Job, Do not pay"],
  ]);
});
