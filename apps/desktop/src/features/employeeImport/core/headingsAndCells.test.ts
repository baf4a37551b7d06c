/*
 * Checks how staff lists from payroll files become import rows: which column is read as which
 * field, how pay and hours are converted to the stored period, and what the user is told about
 * cells that aren't imported. Most cases write a tiny CSV, guess its columns with firstMatches,
 * let a case replace guesses or add corrections, and compare what buildImportRows makes of it. A
 * few build spreadsheets with xlsx instead, because hidden columns, number formats and merged
 * cells don't exist in CSV. The column memory is shared module state, so the helper passes an
 * empty map in its place, and only the test of that memory opens it.
 */
import * as xlsx from "@e965/xlsx";
import { expect, test } from "vitest";
import { readCsv } from "../readFile.ts";
import { chooseColumn, firstMatches, openColumnMemory } from "./columnMemory.ts";
import { deductionsOf } from "./deductionsOf.ts";
import type { FieldKey } from "./fields.ts";
import { buildImportRows } from "./importRows.ts";
import type { MatchedTable } from "./matchedTable.ts";
import { unclearHours } from "./hoursWithMinutes.ts";
import { isPeriodUnclear, payCellAt } from "./readPay.ts";
import { readingsOf } from "./readings.ts";
import { refusedRowsToCsv } from "./refusedRows.ts";
import { readWorkbook, xlsxSheetToTable } from "./sheetTable.ts";
import { paidOtherwise } from "./agreeingPay.ts";
import { textsOutside } from "./textsOutside.ts";
import { fewHave, otherHeadings, unusedPay } from "./unreadCells.ts";
import { texts } from "../texts.ts";

/**
 * What the user may decide on top of the guesses, such as the matched columns, corrections by row
 * index, or whether decimals are minutes. Partial, since most cases decide nothing.
 */
type Choices = Partial<MatchedTable>;

/**
 * Parses the text as a real file would be, guesses the columns, then lays the choices over the
 * result. The spread is shallow: a case that gives matches replaces all the guessed ones, so it
 * has to name every column it wants read.
 */
function tableOf(text: string, choices: Choices = {}): MatchedTable {
  const table = readCsv(Buffer.from(text));
  // The empty map stands where the remembered columns would otherwise be used, so no choice made
  // in another test can change these guesses. The choices come last because later keys win.
  return { ...table, matches: firstMatches(table, String, new Map()), ...choices };
}

/**
 * Drops everything but the payload. Tests that need the warnings, the leaving date or the shown
 * pay call buildImportRows themselves.
 */
const payloadsOf = (text: string, choices?: Choices) =>
  buildImportRows(tableOf(text, choices)).map(({ payload }) => payload);

/**
 * Corrections are keyed by the row's index among the rows below the headings, so 0 is the first
 * person.
 */
const frequency = (payrollType: string) => ({ corrections: new Map([[0, { payrollType }]]) });
/**
 * With this choice an amount follows the period beside it: 2500 with Month becomes 2500 × 12 =
 * 30,000 a year, and the same cell also gives the payroll type M1.
 */
const own = { salariesAYear: "own" } as const;

// Pay is stored by the year or by the hour: 450 a week is 450 × 52 = 23,400, and 2056.31 every
// four weeks is × 13 = 26,732.03. Hours are stored for the pay period, so 37.5 a week paid monthly
// is 37.5 × 52 / 12 = 162.5, and 195 a year is 195 / 12 = 16.25. The band follows the weekly
// figure, not the stored one: 10 a week gives A, 16 and 22.5 give B, and 37.5 gives D. With 5 in
// Days, 7.5 is left out, while 37.5 is taken as the week's hours.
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
  ["Pension", "NEST 5%", { workplacePension: "5%" }],
  ["Pension", "Joined on 1 Feb 2026", { workplacePension: "opt-in" }],
  // The server refuses it, so the user says what holds today.
  ["Pension", "Joined 01/02/2099", { workplacePension: "Joined 01/02/2099" }],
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
  [
    "Hourly rate,Weekly hours,Freq",
    "14,37h 30m,M",
    { hourlyPrice: 14, payrollType: "M1", hoursBand: "D", hoursTotal: 162.5 },
  ],
  [
    "Hourly rate,Weekly hours,Freq",
    "14,22.30,M",
    { hourlyPrice: 14, payrollType: "M1", hoursBand: "B", hoursTotal: 97.5 },
    { areMinutes: true },
  ],
  [
    "Hourly rate,Monthly hours,Freq",
    "14,52,M",
    { hourlyPrice: 14, payrollType: "M1", hoursBand: "A", hoursTotal: 52 },
    {
      matches: { hourlyPrice: "Hourly rate", hoursBand: "Monthly hours", payrollType: "Freq" },
    },
  ],
  ["Salary (£000)", "28.5", { fixedSalary: 28_500 }],
  ["Salary", "£28.0k", { fixedSalary: 28_000 }],
  ["Salary", "28k pa", { fixedSalary: 28_000 }],
  ["Wage,Per", "1980,month", { fixedSalary: 23_760 }],
  ["Pay,Pay basis,Freq", "450,Weekly,M", { fixedSalary: 23_400, payrollType: "M1" }],
  ["Pay,Pay basis,Freq", "13.50,Hourly,M", { hourlyPrice: 13.5, payrollType: "M1" }],
  ["Salary,", "28000,Monthly", { fixedSalary: 28_000 }],
  [
    "Name,DOB",
    "John Leaves,1/2/1990",
    { firstName: "John", lastName: "Leaves", dateOfBirth: "1990-02-01" },
  ],
  ["Wage,Per", "13.50,hour", { hourlyPrice: 13.5 }],
  ["Salary,", "640,week", { fixedSalary: 33_280 }],
  [
    "Hourly rate,Weekly hours,Freq",
    "14,37½,W",
    { hourlyPrice: 14, payrollType: "W1", hoursBand: "D", hoursTotal: 37.5 },
  ],
  [
    "Hourly rate,Weekly hours,Freq",
    "14,16 (Sat + Sun),W",
    { hourlyPrice: 14, payrollType: "W1", hoursBand: "B", hoursTotal: 16 },
  ],
  [
    "Hourly rate,Weekly hours,Freq",
    "14,40 (fortnight),M",
    { hourlyPrice: 14, payrollType: "M1", hoursBand: "B", hoursTotal: 86.67 },
  ],
  [
    "Hourly rate,Weekly hours,Freq",
    "14,20 (alternate weeks),M",
    { hourlyPrice: 14, payrollType: "M1", hoursBand: "A", hoursTotal: 43.33 },
  ],
  ...["40 fortnightly", "40 hrs/fortnight (Mon-Thu)", "20 pw", "20h", "20 hours a week"].map(
    (cell): [string, string, object] => [
      "Hourly rate,Weekly hours,Freq",
      `14,${cell},M`,
      { hourlyPrice: 14, payrollType: "M1", hoursBand: "B", hoursTotal: 86.67 },
    ],
  ),
  [
    "Hourly rate,Annual hours,Freq",
    "14,195,M",
    { hourlyPrice: 14, payrollType: "M1", hoursBand: "A", hoursTotal: 16.25 },
    { matches: { hourlyPrice: "Hourly rate", hoursTotal: "Annual hours", payrollType: "Freq" } },
  ],
  ["Pay,Currency,Per", "450,GBP,week", { fixedSalary: 23_400 }],
  ["Pension", "£6.71", { workplacePension: "£6.71" }],
  ["Pen EE,Pen ER", "5.00,3.00", { employeeRate: 5, employerRate: 3 }],
  ["Pension %", "6.71", { workplacePension: "6.71" }],
  ["Surname,First name", '"BAXTER, D.R.",Derek', { lastName: "BAXTER", firstName: "Derek" }],
  [
    "Surname & initials,DOB",
    '"BAXTER, D.R.",1/2/1990',
    { lastName: "BAXTER", firstName: "D.R.", dateOfBirth: "1990-02-01" },
  ],
  ["NI,Nat Ins", "C,AB123456C", { nicCategory: "C", nicNumber: "AB123456C" }],
  ["NI,Town,NI", "AB123456C,Leeds,C", { nicNumber: "AB123456C", city: "Leeds", nicCategory: "C" }],
  ["NI,Town,NI", "C,Leeds,AB123456C", { nicCategory: "C", city: "Leeds", nicNumber: "AB123456C" }],
  [
    "Hourly rate,Weekly hours,Freq",
    "14,20 (a month),M",
    { hourlyPrice: 14, payrollType: "M1", hoursBand: "A", hoursTotal: 20 },
  ],
  [
    "Hourly rate,Contracted hours (fortnight),Freq",
    "14,75,M",
    { hourlyPrice: 14, payrollType: "M1", hoursBand: "D", hoursTotal: 162.5 },
    {
      matches: {
        hourlyPrice: "Hourly rate",
        hoursTotal: "Contracted hours (fortnight)",
        payrollType: "Freq",
      },
    },
  ],
  // No week has so many hours.
  [
    "Rate,Hrs pm,Freq",
    "14,162.5,W",
    { hourlyPrice: 14, payrollType: "W1", hoursBand: "D", hoursTotal: 37.5 },
  ],
  // A salary needs the band, too.
  [
    "Salary,Hours per pay period,Freq",
    "30000,40,F",
    { fixedSalary: 30_000, payrollType: "W2", hoursBand: "B", hoursTotal: 40 },
  ],
  [
    "Salary,Hours per pay period,Freq",
    "30000,37.5,M",
    { fixedSalary: 30_000, payrollType: "M1", hoursTotal: 37.5 },
  ],
  ["Salary", "£2056.31 4-weekly", { fixedSalary: 26_732.03 }],
  ["Compensation,Compensation unit", "2056.31,4 weeks", { fixedSalary: 26_732.03 }],
  // What has been deducted so far.
  ["NI,Nat. Ins. No", "918.75,AB123456C", { nicNumber: "AB123456C" }],
  ["First name*,Surname:", "Ann,Low", { firstName: "Ann", lastName: "Low" }],
  ["House,Street,Town", "14a,Mill Lane,Thirsk", { fullAddress: "14a Mill Lane", city: "Thirsk" }],
  ["No student loan,Plan", "N,2", { studentLoan: "yes", studentLoanPlan: "02" }],
  ["Surname,First name", "Hall *,Ann", { lastName: "Hall", firstName: "Ann" }],
  ["Cumulative Y/N", "N", { basisNonCumulative: true }],
  ["Name,DOB", "Hannah,1/2/1990", { firstName: "Hannah", dateOfBirth: "1990-02-01" }],
])("%s: %s", (headings, cells, payload, choices) => {
  // Comparing with a list of one also proves that the line made exactly one row. toEqual ignores
  // keys that are undefined but fails on any other extra key, so an expected payload has to list
  // all that is read. That is how the cases about next of kin and emergency contacts show that the
  // other person's details go nowhere.
  expect(payloadsOf(`${headings}\n${cells}`, choices)).toEqual([payload]);
});

test.each([
  ["Contract hours", "37.5,M", true],
  ["Contract hours", "150,M", undefined],
  ["Contract hours", "37.5,W", undefined],
  ["Monthly hours", "37.5,M", undefined],
  ["Hours per pay period", "37.5,M", undefined],
  ["Hours per day", "7.5,W", true],
  // Nobody works more than a week.
  ["Hours", "20,M", true],
  ["Hours", "487.5,M", true],
  ["Annual hours", "195,M", undefined],
])("%s: %s, chosen as the hours of a pay period, are asked about: %s", (heading, cells, asked) => {
  // The heading is put in hoursTotal by hand, as a user would do it, because the guess might have
  // chosen another field and then no doubt would arise.
  const matches = { hourlyPrice: "Rate", hoursTotal: heading, payrollType: "Freq" };
  const [row] = buildImportRows(tableOf(`Rate,${heading},Freq\n14,${cells}`, { matches }));
  // toBe tells undefined from false, so a row without doubt must leave the flag unset and not set
  // it to false.
  expect(row?.hasDoubtfulHours).toBe(asked);
});

// The doubt belongs to the row and not to the column: 162.5 for somebody paid weekly is asked
// about, while 37.5 below the same heading isn't.
test("hours that no week has are asked about if nothing says of which period they are", () => {
  const matches = { hourlyPrice: "Rate", hoursBand: "Hours", payrollType: "Freq" };
  const rows = buildImportRows(tableOf("Rate,Hours,Freq\n14,162.5,W\n14,37.5,W", { matches }));
  expect(rows.map(({ hasDoubtfulHours }) => hasDoubtfulHours)).toEqual([true, undefined]);
});

// One unit column stands beside both pay and hours, and the pay has the first claim on it. 2375 a
// month is 28,500 a year, so the pay takes the unit and 37.5 stays weekly. 28500 a week would be
// absurd, so there the week goes to the hours. 15.20 can't be the pay of a fortnight, so it is an
// hourly rate, and 50 hours a fortnight are 25 a week, which is band C. The order of the columns
// doesn't matter.
test.each([
  ["Pay,Hours,Per", "2375,37.5,month", { fixedSalary: 28_500 }, "D"],
  ["Pay,Hours,Per", "500,37.5,week", { fixedSalary: 26_000 }, "D"],
  ["Pay,Hours,Per", "13,20,hour", { hourlyPrice: 13 }, "B"],
  ["Per,Pay,Hours", "month,2375,37.5", { fixedSalary: 28_500 }, "D"],
  ["Hours,Per,Pay", "162.5,week,500", { fixedSalary: 26_000 }, "D"],
  // The pay can't have this unit, so it is that of the hours.
  ["Pay,Hours,Per", "15.20,50,fortnight", { hourlyPrice: 15.2 }, "C"],
  ["Pay,Hours,Per", "28500,37,week", { fixedSalary: 28_500 }, "D"],
  ["Pay,Hours,Per", "24000,80,month", { fixedSalary: 24_000 }, "B"],
])("%s: of %s, the unit is that of the pay if it can be", (headings, cells, pay, hoursBand) => {
  // Only a salary column is matched, yet an amount by the hour still has to end up as hourlyPrice.
  const matches = { fixedSalary: "Pay", hoursBand: "Hours" };
  const [row] = buildImportRows(tableOf(`${headings}\n${cells}`, { matches }));
  expect(row?.payload).toMatchObject({ ...pay, hoursBand });
  // The unit has been used, for the pay or for the hours, so it mustn't also be reported as a cell
  // that nobody read.
  expect(row?.unread).toBeUndefined();
});

// Only a real period in the heading counts. 37 a week is 37 × 52 / 12 = 160.33 a month, and 37 a
// year is 37 / 12 = 3.08. "All year round", the tax year "26/27 year" and the letters "pa" in
// "Spa" must not turn weekly hours into yearly ones, which would make them 52 times too small.
test.each([
  ["Hours per week (all year round)", 160.33],
  ["Weekly hours 26/27 year", 160.33],
  ["Hours at Spa", 160.33],
  ["Hours per year", 3.08],
  ["Hours p.a.", 3.08],
])("37 below %s are %d a month", (heading, hours) => {
  const matches = { hourlyPrice: "Rate", hoursBand: heading, payrollType: "Freq" };
  const [person] = payloadsOf(`Rate,${heading},Freq\n14,37,M`, { matches });
  expect(person?.hoursTotal).toBe(hours);
});

// The cells of the whole column decide between pounds and per cent. An 8 could well be a rate, but
// beside a 95 it is an amount. Amounts come back as text with a pound sign and their decimals as
// written, rates as numbers. 28.68 is high, but is a rate because both people have it.
test.each([
  [
    ["6.71", "10.50"],
    ["£6.71", "£10.50"],
  ],
  [
    ["95", "8"],
    ["£95", "£8"],
  ],
  // A rate that everybody has, and one that somebody has chosen.
  [
    ["28.68", "28.68"],
    [28.68, 28.68],
  ],
  [
    ["3.13", "3"],
    [3.13, 3],
  ],
])("contributions of %j are read as %j", (cells, rates) => {
  // The column is matched by hand, since the guess may leave such a heading alone: in the test of
  // single columns below, 9.50 under "Employee pension" gets no field.
  const matches = { lastName: "Surname", employeeRate: "Employee pension" };
  // The join puts the second surname between the cells, which makes the two lines "Low,6.71" and
  // "Hay,10.50".
  const people = payloadsOf(`Surname,Employee pension\nLow,${cells.join("\nHay,")}`, { matches });
  expect(people.map(({ employeeRate }) => employeeRate)).toEqual(rates);
});

// The heading and the cell are judged together. "PG" is a loan with Y but nothing with 4, "Post"
// is a postcode or a job title, and a day rate of 13.05 is taken as hourly while £120 isn't. If
// the cell is telling enough, as a National Insurance number is, the heading may say anything.
test.each([
  ["PG", "4", undefined],
  ["PG", "Y", "pgLoan"],
  ["Post", "LS1 4AP", "postcode"],
  ["Post", "Teacher", "jobTitle"],
  ["Trade", "Joiner", "jobTitle"],
  ["Employee pension", "9.50", undefined],
  ["Employer pension", "28.68", undefined],
  ["Employee reference", "LOWEANN001", "payrollId"],
  ["ID", "27", "payrollId"],
  ["ID", "1", "payrollId"],
  // The first line of a list that is only counted.
  ["No", "1", undefined],
  ["Appointed", "1/5/2014", "dateStarted"],
  ["hrly rate", "12.71", "hourlyPrice"],
  ["Contracted hrs/month", "162.5", "hoursBand"],
  ["Pay type", "Monthly", "payrollType"],
  ["What is your date of birth?", "1/2/1990", "dateOfBirth"],
  ["Pay group", "Monthly staff", "payrollType"],
  // The cells alone tell it.
  ["SSN", "AB 12 34 56 C", "nicNumber"],
  ["Number", "AB123456C", "nicNumber"],
  ["#2", "Mrs", "title"],
  ["Day rate (£)", "13.05", "hourlyPrice"],
  ["Day rate", "£120", undefined],
])("the column %s with %s is the field %s", (heading, cell, field) => {
  const matches = firstMatches({ headers: [heading], rows: [[cell]] }, String, new Map());
  // Comparing all the keys also fails if a second field claims the same column.
  expect(Object.keys(matches)).toEqual(field ? [field] : []);
});

// Such a line holds for the people below it until the next one. 585 is thus weekly, 585 × 52 =
// 30,420, and 2450 is monthly, 2450 × 12 = 29,400.
test("a line above people can say how often they are paid", () => {
  const lines = ["Weekly paid drivers", "Low,1/2/1990,585", "MONTHLY PAID", "Hay,1/2/1990,2450"];
  const people = payloadsOf(["Surname,DOB,Pay", ...lines].join("\n"), own);
  // The lines between the people are rows of the file too, so they are filtered out by their
  // missing date of birth.
  expect(people.filter(({ dateOfBirth }) => dateOfBirth)).toMatchObject([
    { payrollType: "W1", fixedSalary: 30_420 },
    { payrollType: "M1", fixedSalary: 29_400 },
  ]);
});

// Dittos have to be resolved from the top down: Fox's mark points at Hay's cell, which is itself a
// ditto for Low's M. A cell with its own content, such as Fox's "No", ends the chain.
test("a ditto mark is the cell above it", () => {
  const people = payloadsOf("Surname,NI letter,Student loan\nLow,M,Plan 2\nHay,ditto,″\nFox,″,No");
  expect(people).toMatchObject([
    { nicCategory: "M", studentLoan: "Plan 2" },
    { nicCategory: "M", studentLoan: "Plan 2" },
    { nicCategory: "M", studentLoan: "no" },
  ]);
});

// The group's name stands only above its first column, so the empty cells after it have to count
// as the same group. Otherwise Bob's phone number and address would be stored as Ann's.
test("a group of headings for the next of kin isn't about the employee", () => {
  const [payload] = payloadsOf(
    "Employee,,,Next of kin,,\nSurname,Forename,DOB,Name,Phone,Address\nLow,Ann,1/2/1990,Bob,0113 496 0000,9 Far Road",
  );
  expect(payload).toEqual({ lastName: "Low", firstName: "Ann", dateOfBirth: "1990-02-01" });
});

// A heading holds until the next one replaces it, so Hay and Fox are both on maternity leave, but
// Ray isn't. "Leavers" goes to leaversHeading and not to unread, because it changes what is
// imported. The last line has nobody below it and affects no one.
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
  // null means that somebody has left on an unknown day, undefined that nothing says they have
  // left. Spreading Array(4) gives four undefined values.
  expect(people.map(({ leavingDate }) => leavingDate)).toEqual([...Array(4), null]);
  // Only a heading without a known meaning is left to be named. Those that were told of each
  // person aren't repeated here.
  expect(otherHeadings(table)).toEqual(["Kitchen"]);
});

// 162.5 shows that the column holds monthly hours, so the 52 below it is monthly as well: 52 × 12
// / 52 = 12 a week, band A. Read as weekly hours, it would have become 225.33 a month and band D.
// The person paid weekly keeps 30, which is band D too.
test("hours of one column are all those of a month if somebody's can't be those of a week", () => {
  const people = payloadsOf("Rate,Hours,Freq\n14,162.5,M\n14,52,M\n14,30,W", {
    matches: { hourlyPrice: "Rate", hoursBand: "Hours", payrollType: "Freq" },
  });
  expect(people).toMatchObject([
    { hoursBand: "D", hoursTotal: 162.5 },
    { hoursBand: "A", hoursTotal: 52 },
    { hoursBand: "D", hoursTotal: 30 },
  ]);
});

test.each([
  [["22.30", "37.30"], "22.30"],
  [["20", "37.45"], "37.45"],
  [['"22,30"', "37"], "22,30"],
  [["22.30", "37.5"], undefined],
  [["20.00", "16"], undefined],
])("the decimals of the hours %j may be minutes: %s", (hours, cell) => {
  const table = tableOf(
    `Surname,DOB,Weekly hours\n${hours.map((one) => `Low,1/2/1990,${one}`).join("\n")}`,
  );
  expect(unclearHours(table)?.cell).toBe(cell);
});

// leavingDate has three states: a day if the file gives a full one, null if somebody has left but
// the day is unknown or lacks its year, as in "LEFT 30/9", and undefined if nothing says so.
// "Left" alone proves little: it can be the heading of the holidays that remain, or the start of
// "left-handed".
test.each<[string, string, object]>([
  ["Surname,Still employed", "Cole,N", { leavingText: "Still employed: N", leavingDate: null }],
  ["Surname,Active?", "Cole,No", { leavingText: "Active?: No", leavingDate: null }],
  ["Surname,Active", "Cole,Yes", {}],
  ["Surname,Status", "Cole,Active", { unread: undefined }],
  ["Surname,Status", "Cole,On leave", { unread: ["On leave"] }],
  ["Surname,Status", "Cole,Former", { leavingDate: null }],
  ["Surname,Status", "Cole,Left 30/09/2026", { leavingDate: "2026-09-30" }],
  ["Surname,Leaver,Notes", "Cole,Y,", { leavingDate: null }],
  ["Surname", "Cole LEFT 30/9", { leavingText: "LEFT 30/9", leavingDate: null }],
  [
    "Surname",
    "Cole (left 30/9/2026)",
    { leavingText: "left 30/9/2026", leavingDate: "2026-09-30" },
  ],
  ["Surname,Notes", "Cole,Left the company in Aug", { leavingDate: null }],
  ["Surname,Notes", 'Cole,"Left 12/09/26, P45 sent"', { leavingDate: "2026-09-12" }],
  ["Surname,Notes", "Cole,left-handed", { unread: ["left-handed"] }],
  ["Surname,Pay,Basis", "Cole,120,per day", { unread: ["per day"] }],
  ["Surname,Hols,Taken,Left", "Cole,28,20,8", { unread: undefined }],
  ["Surname,Left", "Cole - LEFT,30/09/2026", { leavingDate: "2026-09-30" }],
  ["Surname", "Cole on maternity leave", { unread: ["on maternity leave"] }],
  ["Surname,Pension type", "Cole,Salary sacrifice", { unread: ["Pension type: Salary sacrifice"] }],
  ["Surname,CISRS card", "Cole,A0034418", { unread: undefined }],
  ["Surname,Contract", "Cole,TTO", { unread: ["Contract: TTO"] }],
  ["Surname,Contract,Weeks", "Cole,TTO,39", { unread: undefined }],
  // The rest of a cell that is read.
  [
    "Surname,Pension relief method",
    "Cole,Salary sacrifice",
    { unread: ["Pension relief method: Salary sacrifice"] },
  ],
  ["Surname,NI letter", "Cole,A (director)", { unread: ["NI letter: director"] }],
  ["Surname,NI letter", "Cole,A - C from 12 May", { unread: ["NI letter: C from 12 May"] }],
  ["Surname,NI letter", "Cole,M - Under 21", { unread: undefined }],
  ["Surname,Starter declaration", "Cole,C (until the P45 comes)", { unread: undefined }],
  ["Surname,Weekly hours", "Cole,20 (term time)", { unread: ["Weekly hours: term time"] }],
  ["Surname,Weekly hours", "Cole,20 (Mon-Wed)", { unread: undefined }],
  ["Surname,Weekly hours", "Cole,D (30 hours or more)", { unread: undefined }],
])("%s: %s says whether somebody has left, or more than is imported", (headings, cells, said) => {
  const [row] = buildImportRows(tableOf(`First name,DOB,${headings}\nBo,1/2/1990,${cells}`));
  expect(row?.payload).toMatchObject({ firstName: "Bo", lastName: "Cole" });
  // The three keys are written out because toMatchObject wants an expected key to exist even where
  // its value is undefined, and a row may lack them.
  expect({
    leavingText: row?.leavingText,
    leavingDate: row?.leavingDate,
    unread: row?.unread,
  }).toMatchObject(said);
  // toMatchObject passes over keys that a case doesn't mention, so this catches a leaving date
  // that appears where none is expected, as for "Active: Yes".
  expect(row?.leavingDate !== undefined).toBe("leavingDate" in said);
});

// Pay is shown for the pay period: 30,000 / 12 = 2500, and £450 a week is 450 × 52 / 12 = 1950.
// The cell's own text goes with it in inFile where the two could confuse the user, but not for
// £2,400 pm, which is the same amount. Hourly pay stays hourly and brings the hours of the month
// if they are known.
test.each([
  ["Annual salary,Freq", "30000,Monthly", { pounds: 2500 }],
  ["Salary,Freq", "£2,400 pm,Monthly", { pounds: 2400 }],
  ["Salary,Freq", "£450 pw,Monthly", { pounds: 1950, inFile: "£450 pw" }],
  ["Salary (£000),Freq", "30,Monthly", { pounds: 2500, inFile: "30" }],
  ["Rate,Weekly hours,Freq", "14,37.5,Monthly", { pounds: 14, isHourly: true, hours: 162.5 }],
  ["Rate,Freq", "14,Monthly", { pounds: 14, isHourly: true }],
])(
  "the pay of %s: %s is shown beside the file's, unless they are the same",
  (headings, cells, pay) => {
    // The comma in £2,400 would split the cell in two, so it is quoted here and the titles of the
    // tests stay readable.
    const quoted = cells.replace("£2,400 pm", '"£2,400 pm"');
    const [row] = buildImportRows(tableOf(`Surname,DOB,${headings}\nLow,1/2/1990,${quoted}`));
    expect(row?.pay).toEqual({ freq: "M1", isHourly: false, ...pay });
  },
);

// Works on the finished payload, so what is shown can't differ from what is sent. A pension
// without a rate of its own is shown as 5, null means opted out, and undefined marks a value such
// as "Postponed" that has to be corrected first.
test.each([
  [
    "Tax code,Week 1,Student loan,Pension",
    "br,Y,Plan 2 + PG,Yes (4.5%)",
    { taxCode: "BR W1/M1", studentLoan: "Plan 2", hasPgLoan: true, pensionRate: 4.5 },
  ],
  [
    "Tax code,NI letter,Student loan,EE rate",
    "1257L M1,M,Yes,Opted out",
    { taxCode: "1257L W1/M1", niLetter: "M", studentLoan: "", pensionRate: null },
  ],
  ["Tax code,Pension opt out", "K12,N", { taxCode: "K12", pensionRate: 5 }],
  // These have to be corrected first.
  ["Tax code,Pension", "12S7L,Postponed", { taxCode: undefined, pensionRate: undefined }],
])("the deductions of %s: %s are shown as they will be stored", (headings, cells, deductions) => {
  const [row] = buildImportRows(tableOf(`Surname,${headings}\nLow,${cells}`));
  const usual = { niLetter: "A", studentLoan: undefined, hasPgLoan: false };
  expect(deductionsOf(row?.payload ?? {})).toEqual({ ...usual, ...deductions });
});

test("of two salary columns, the visible one is read", () => {
  const lines = [
    ["Surname", "DOB", "Salary", "Salary"],
    ["Low", "1/2/1990", 26_000, 28_000],
  ];
  const sheet = xlsx.utils.aoa_to_sheet(lines, { dense: true });
  // The entries go by column, so the third hides the first of the two salaries. Taking simply the
  // first match would give 26,000.
  sheet["!cols"] = [{}, {}, { hidden: true }];
  const table = xlsxSheetToTable(xlsx, sheet);
  const matched = { ...table, matches: firstMatches(table, String, new Map()) };
  expect(buildImportRows(matched)[0]?.payload.fixedSalary).toBe(28_000);
  // The hidden column is still named, so that the user learns of an amount that wasn't imported.
  expect(unusedPay(matched)).toEqual(["Salary (hidden)"]);
});

// With two equal candidates no salary is guessed. Two columns called "Wage" are told apart by
// adding the group above them in brackets, and the chosen one must take the "Per" to its right:
// 500 × 52 = 26,000. With the other year's "month" it would be 6,000.
test("of the wages of two years, the user chooses one, with the unit beside it", () => {
  const text =
    "Staff,,Wages 2025/26,,Wages 2026/27,\nSurname,DOB,Wage,Per,Wage,Per\nLow,1/2/1990,1900,month,500,week";
  const table = tableOf(text);
  expect(table.matches.fixedSalary).toBeUndefined();
  const fixedSalary = "Wage (Wages 2026/27)";
  const [person] = payloadsOf(text, { matches: { ...table.matches, fixedSalary } });
  expect(person?.fixedSalary).toBe(26_000);
});

// The unit is joined to the amount only if it fits the whole column. 28000 a month would be
// 336,000 a year, so "Monthly" must be how often people are paid, and then 9600 below the same
// heading isn't monthly either. "Per" always speaks of the amount, so even 13000 a month is
// accepted.
test.each([
  ["the heading has its own period", "Annual salary,Pay basis", ["12000,Monthly"], ["12000"]],
  [
    "one would be too much",
    "Salary,Pay basis",
    ["9600,Monthly", "28000,Monthly"],
    ["9600", "28000"],
  ],
  ["none is too much", "Salary,Pay basis", ["2300,Monthly"], ["2300 Monthly"]],
  ["“Per” leaves no doubt", "Pay,Per", ["13000,month"], ["13000 month"]],
])(
  "a unit beside the amounts is theirs, or how often people are paid: %s",
  (_, headings, rows, cells) => {
    const table = tableOf([headings, ...rows].join("\n"));
    expect(rows.map((_row, index) => payCellAt(table, index, 0))).toEqual(cells);
  },
);

// The shown text gives the scale and period, and the stored number the exact value: 30.4 shown as
// "30K pa" is 30,400 and not 30,000. 24,000 shown as "24k" is already in pounds and must not be
// multiplied again.
test.each([
  [2400, "£2,400 pm", 28_800],
  [24, "24k", 24_000],
  [30.4, "30K pa", 30_400],
  [24_000, "24k", 24_000],
])("the number format of %d can say what it means: %s", (pay, shown, salary) => {
  const sheet = xlsx.utils.aoa_to_sheet(
    [
      ["Surname", "DOB", "Pay"],
      ["Low", "1/2/1990", pay],
    ],
    { dense: true },
  );
  const cell = sheet["!data"]?.[1]?.[2];
  // In xlsx, w is the text as displayed and v the raw value, so this changes what is seen and
  // leaves the number alone. The first index of the cell is the row, with the headings at 0.
  Object.assign(cell ?? {}, { z: "0", w: shown });
  const table = xlsxSheetToTable(xlsx, sheet);
  const matches = firstMatches(table, String, new Map());
  expect(buildImportRows({ ...table, matches })[0]?.payload.fixedSalary).toBe(salary);
  // The displayed text has settled the period, so the user needn't be asked for it.
  expect(isPeriodUnclear("Pay", [payCellAt(table, 0, 2)])).toBe(false);
});

// After "Visa" the two columns are the visa's days and say nothing about the job. Without it, "To"
// is when the job ended.
test.each([
  ["From,To", "To"],
  ["Start date,Visa,From,To", undefined],
])("below %s, the leaving date stands in the column %s", (headings, header) => {
  const days = "1/5/2019,1/5/2025,30/4/2026,30/4/2026"
    .split(",")
    .slice(0, headings.split(",").length);
  expect(tableOf(`Surname,${headings}\nLow,${days.join()}`).matches.leavingDate).toBe(header);
});

test.each([
  ["No.,Name", "17,Ann Low", "No."],
  // That of a bank account.
  ["Name,Sort code,Number", "Ann Low,12-12-12,53340137", undefined],
])("below %s, the payroll ID stands in the column %s", (headings, cells, header) => {
  expect(tableOf(`${headings}\n${cells}`).matches.payrollId).toBe(header);
});

// Both readers are tried because they see the lines differently: in the CSV the comma in the title
// makes two cells, in the sheet it stays one. Only sentences that may matter for the pay are
// expected, not the title or the remark on required fields.
test("sentences above and below the list are named, and titles aren't", () => {
  const lines = [
    ["Salon staff list, 1 October 2026"],
    ["All rates go up 40p from January"],
    ["Fields marked * are required"],
    ["Surname", "DOB", "Rate", "Town"],
    ["Low", "1/2/1990", "13", "Leeds"],
    ["Kim is paid in cash"],
  ];
  const sheet = xlsx.utils.aoa_to_sheet(lines, { dense: true });
  for (const table of [readCsv(Buffer.from(lines.join("\n"))), xlsxSheetToTable(xlsx, sheet)]) {
    expect(textsOutside(table)).toEqual([lines[1]?.[0], lines[5]?.[0]]);
  }
});

// Excel can store 1257 as a number and add the L by its format, so the raw cell alone would lose
// the letter. The text as displayed is kept in textRows, at the same row and column.
test("the letter of a tax code may stand only in the cell's format", () => {
  const table = {
    headers: ["Tax code"],
    rows: [["1257"]],
    textRows: [["1257L"]],
    cellTypes: [["n"]],
  };
  const [person] = buildImportRows({ ...table, matches: { taxCode: "Tax code" } });
  expect(person?.payload.taxCode).toBe("1257L");
});

test("a column that nobody has thought of is named, and what offices usually keep isn't", () => {
  const headings =
    "Surname,DOB,Salary,Tronc points,Pension ee/er,Contract end date,Bank,Shoe size,Department,Known as,Next of kin,Days per week";
  const table = tableOf(
    `${headings}\nLow,1/2/1990,30000,4,5%/3%,31/08/2026,Lloyds,5,Bar,Annie,Bob,5`,
  );
  expect(unusedPay(table)).toEqual(["Tronc points", "Pension ee/er", "Contract end date"]);
});

// The monthly pay is recomputed from rate and hours over 52 weeks: 14 × 37.5 × 52 / 12 = 2275, and
// 13 × 20 × 52 / 12 = 1126.67. The third person has 845, which is 39 weeks, so only that cell is
// reported.
test("a column that only repeats the pay isn't named, but whoever has another amount there is", () => {
  const people = ["14,37.5,52,2275", "13,20,52,1126.67", "13,20,39,845"];
  const table = tableOf(
    `Surname,DOB,Rate,Hours pw,Weeks,Monthly pay,Freq\n${people.map((one) => `Low,1/2/1990,${one},M`).join("\n")}`,
  );
  const rows = buildImportRows(table);
  expect(rows.map(({ unread }) => unread)).toEqual([undefined, undefined, ["Monthly pay: 845"]]);
  expect(paidOtherwise(table, rows, "Monthly pay")).toEqual([rows[2]]);
  // undefined says that the column isn't a repetition of the pay at all, whereas an empty list
  // says that it is and everybody agrees.
  expect(paidOtherwise(table, rows, "Weeks")).toBeUndefined();

  // 15.38 is 30,000 spread over 37.5 × 52 = 1950 hours, so it repeats the salary. 2500 happens to
  // be a twelfth of it, but below "Retention" it must not be taken for the monthly pay.
  const salaries = tableOf("Surname,DOB,Salary,Per hour,Retention\nLow,1/2/1990,30000,15.38,2500");
  const [hourly, bonus] = ["Per hour", "Retention"].map((header) =>
    paidOtherwise(salaries, buildImportRows(salaries), header),
  );
  expect([hourly, bonus]).toEqual([[], undefined]);
});

// One person of three has something below "Union", so it is told beside that person. "Points" is
// filled for everybody and is left to be named as a column. For "Include in payroll" only the "No"
// is worth telling.
test("what few people have in an unknown column stands beside them, and needs no other word", () => {
  const rows = ["Low,1/2/1990,Yes,,4", "Hay,1/2/1990,Yes,12.50,5", "Fox,1/2/1990,No,,6"];
  const table = tableOf(["Surname,DOB,Include in payroll,Union,Points", ...rows].join("\n"));
  expect(buildImportRows(table).map(({ unread }) => unread)).toEqual([
    undefined,
    ["Union: 12.50"],
    ["Include in payroll: No"],
  ]);
  expect(["Union", "Points"].map((header) => fewHave(table, header))).toEqual([true, false]);
});

test("a second tax code is named, and an old one isn't", () => {
  const text = "Surname,Tax code,New tax code,Previous tax code\nLow,1257L,1100L,BR";
  expect(unusedPay(tableOf(text))).toEqual(["New tax code"]);
});

// A column without a heading is called by its position, here "#2". The names themselves have to
// show which is the first name. If both fields get "Name", the columns couldn't be told apart, or
// the second holds something else, such as a department.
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

// firstMatches is called without its third argument here, so it uses the memory that was opened
// last. The company has to be opened before the choice is made. Going back to "one" at the end
// shows that opening another company doesn't erase the first one's choices.
test("a column that was chosen by hand is remembered for the same company only", () => {
  const table = { headers: ["Name", "#2", "DOB"], rows: [["Kim", "Low", "1/2/1990"]] };
  const lastNameIn = (companyId: string) => {
    openColumnMemory(companyId);
    return firstMatches(table, String).lastName;
  };
  openColumnMemory("one");
  chooseColumn(firstMatches(table, String), "lastName", "#2");
  expect(["one", "two", "one"].map(lastNameIn)).toEqual(["#2", "Name", "#2"]);
});

// £742.50 a week is read as 742.50 × 52 = 38,610, and the user is told so. Once the pay itself has
// been typed, as a salary or as an hourly rate, nothing was made of the cell any more and the
// reading disappears. A corrected job title has nothing to do with it.
test("what the import makes of an amount is still told after another field was corrected", () => {
  const changed = (key: FieldKey) => {
    const corrections = new Map([[0, { [key]: "13" }]]);
    const table = tableOf("Surname,Weekly salary,Paid\nLow,£742.50,Monthly", { corrections });
    return readingsOf(table, buildImportRows(table)).map(({ value }) => value);
  };
  expect([changed("jobTitle"), changed("hourlyPrice"), changed("fixedSalary")]).toEqual([
    [38_610],
    [],
    [],
  ]);
});

// The corrections say "non-cumulative" while the column says "Cumulative", so true has to be
// written there as a no. Likewise, the typed M1 mustn't replace the meaning of "Annual" or "hour",
// or the amounts would be read for another period the next time.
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
  // The file is read again like any other, with the same choice about salaries, which is given
  // anew. Both rounds must lead to the same pay and tax basis.
  expect(payloadsOf(file, own)).toMatchObject([
    { fixedSalary: 30_000, basisNonCumulative: true },
    { hourlyPrice: 26.5, basisNonCumulative: false },
  ]);
});

// "Address" above three columns is a group, while "Ref" and "Name" are merged downwards and are
// headings themselves. The second "Name" and the "Mobile" belong to the next of kin and must not
// reach the payload.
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
  // The book is written out and read back, so the merged ranges pass through the real file format
  // as they would in an import.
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
