/** Staff lists of ordinary offices: each column is taken as it is meant, and nothing else needs a word. */
import * as xlsx from "@e965/xlsx";
import { addDays, ukToday } from "@quorvex/rules/calendar/days";
import { addYearsMonths } from "@quorvex/rules/calendar/monthSteps";
import { expect, test } from "vitest";
import { readCsv } from "../readFile.ts";
import { paidOtherwise } from "./agreeingPay.ts";
import { firstMatches } from "./columnMemory.ts";
import { buildImportRows } from "./importRows.ts";
import { withOnePayColumn } from "./matchedTable.ts";
import { assumedIn, readingsOf } from "./readings.ts";
import { readWorkbook } from "./sheetTable.ts";
import { toldOrigin } from "./toldOrigin.ts";
import { countedColumn, unusedPay } from "./unreadCells.ts";

/**
 * Carries a check of its own: the call fails if a pay column stays unexplained or a cell stays
 * unread. A test that expects such leftovers has to build its people without this helper, as the
 * one with Di Fox's row does.
 */
function read(lines: readonly string[]) {
  const table = readCsv(Buffer.from(lines.join("\n")));
  // `firstMatches` gets an empty map here, so no test depends on columns remembered from another
  // file.
  const matched = { ...table, matches: firstMatches(table, String, new Map()) };
  const people = buildImportRows({ ...matched, idColumn: matched.matches.payrollId });
  // The negation asks whether `paidOtherwise` returned anything, not whether it found anybody. An
  // empty array is truthy, so it too takes the heading off the list of unused pay.
  const unused = unusedPay(matched).filter((header) => !paidOtherwise(matched, people, header));
  // Both lists are compared in one assertion, so a failure shows the unused headings and the
  // unread cells together. People without `unread` add nothing to the second list.
  expect([unused, people.flatMap(({ unread = [] }) => unread)]).toEqual([[], []]);
  return { matched, people, readings: readingsOf(matched, people) };
}

// Ann has only a wage and Tom only a rate, so nothing in Tom's own row says how often he is paid.
// His "W1" can come only from the heading of the column that is empty for him.
test("beside a weekly wage, people paid by the hour are paid weekly, too", () => {
  const rows = ["Ann Lowe,,780.00", "Tom Ford,13.00,"];
  const frequencies = (heading: string) =>
    read([`Name,Hourly rate,${heading}`, ...rows]).people.map(({ payload }) => payload.payrollType);
  expect(frequencies("Weekly wage")).toEqual(["W1", "W1"]);
  // A monthly salary says nothing about hourly staff, who may well be paid weekly in the same
  // company. Tom's frequency has to stay undefined here, so that it isn't guessed.
  expect(frequencies("Monthly salary")).toEqual(["M1", undefined]);
});

// Weekly hours become monthly ones by 52 / 12: 24 × 52 / 12 = 104, and 16 × 52 / 12 = 69.33 after
// rounding. No row reaches a full-time week, so the largest number, 30, must not make the column
// look like hours of a month.
test("the weekly hours of part-timers become those of their month, and the check names it", () => {
  const hours = [24, 16, 20, 12, 30];
  const rows = hours.map((own, index) => `Person ${"ABCDE"[index]},12.50,${own},Monthly`);
  const { people, readings } = read(["Name,Rate,Hours,Frequency", ...rows]);
  expect(people.map(({ payload }) => payload.hoursTotal)).toEqual([104, 69.33, 86.67, 52, 130]);
  // One reading speaks for the whole column: it shows the first cell with its new value and counts
  // the four other people whose hours changed in the same way.
  expect(readings).toMatchObject([{ cell: "24", value: 104, others: 4 }]);
});

// Only the bare “No.” is in doubt, and only for 1, 2, 3 in that order. A gap, another order or
// another first number is enough to make them IDs, and so is “ID” in the heading.
test.each([
  ["ID", ["1", "2", "3"], true],
  ["ID No", ["1", "2", "3"], true],
  // Here they may only count the lines. The check asks people who are moving.
  ["No.", ["1", "2", "3"], false],
  ["No.", ["1", "2", "4"], true],
  ["No.", ["3", "1", "2"], true],
  ["No.", ["104", "105", "106"], true],
])("below “%s”, %j are payroll IDs: %s", (heading, ids, areIds) => {
  const rows = ids.map((id) => `${id},Ann,Lowe,30000`);
  const { matched } = read([`${heading},First name,Surname,Salary`, ...rows]);
  // Exactly one of the two is set. With `areIds`, the array has a single element, so `asked` is
  // undefined; otherwise the heading is left unmatched and is returned by `countedColumn` instead.
  const [taken, asked] = areIds ? [heading] : [undefined, heading];
  expect([matched.matches.payrollId, countedColumn(matched)]).toEqual([taken, asked]);
});

// Each row gives a heading, a cell and the fields that must come of it. An amount for a shorter
// period is stored as that of a year: 560.00 a week is 560 × 52 = 29,120, and 2140.00 a month is
// 2140 × 12 = 25,680. The heading sets the frequency at the same time. Dates are read day first,
// so 01/02/2020 is 1 February.
test.each([
  ["Payroll #", "204", { payrollId: "204" }],
  ["Started with us", "1st Sept 2021", { dateStarted: "2021-09-01" }],
  ["Starting", "28/12/2026", { dateStarted: "2026-12-28" }],
  ["Starts", "28/12/2026", { dateStarted: "2026-12-28" }],
  ["Hired", "28/12/2026", { dateStarted: "2026-12-28" }],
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
  ["Starter form", "A", { starterType: "A" }],
  ["Mobile phone number", "07700 900201", { mobilePhone: "07700 900201" }],
  ["STUDLOAN", "Plan 2", { studentLoan: "Plan 2" }],
  ["Your NI number (if known)", "AB123456A", { nicNumber: "AB123456A" }],
  ["Which statement applies to you? (A, B or C)", "C", { starterType: "C" }],
  ["Paid weekly or monthly (office use)", "Monthly", { payrollType: "M1" }],
  ["Sex or gender", "F", { gender: "female" }],
  ["Position/Job title", "Cook", { jobTitle: "Cook" }],
  ["Department / Job title", "Kitchen", { jobTitle: "Kitchen" }],
  ["Code", "T01", { payrollId: "T01" }],
  ["What is your employee number?", "T01", { payrollId: "T01" }],
  ["Your home address", "12 High Street", { fullAddress: "12 High Street" }],
  ["Tel (mobile)", "07700 900201", { mobilePhone: "07700 900201" }],
  // Known words in another order.
  ["Contract hrs (per week)", "30", { hoursBand: "D" }],
  ["Contract hours per week", "30", { hoursBand: "D" }],
  ["Weekly working hours", "30", { hoursBand: "D" }],
  ["Rate of pay per hour", "12.50", { hourlyPrice: 12.5 }],
  ["Contract rate p/h", "12.50", { hourlyPrice: 12.5 }],
  ["Annual contract salary", "30000", { fixedSalary: 30_000 }],
  ["Date of employment", "01/02/2020", { dateStarted: "2020-02-01" }],
  ["Date joined company", "01/02/2020", { dateStarted: "2020-02-01" }],
  ["Date of birth (DOB)", "01/02/1990", { dateOfBirth: "1990-02-01" }],
  ["Frequency of pay", "Monthly", { payrollType: "M1" }],
  ["Salaried/Hourly", "Hourly", { salaryType: "hourly" }],
  ["Hourly paid or salaried?", "Salaried", { salaryType: "fixed" }],
])("%s needs no question", (heading, cell, payload) => {
  // “Starter statement (A, B or C)” has a comma, which would split the heading into two columns if
  // it weren't quoted.
  const column = heading.includes(",") ? `"${heading}"` : heading;
  const { people } = read([`First name,Surname,${column}`, `Ann,Lowe,${cell}`]);
  // The default object turns an empty list of people into a failed comparison instead of an error
  // while destructuring.
  const [{ fileId, payload: found } = {}] = people;
  // The ID from the file is kept in `fileId`, beside the payload, so it is put under `payrollId`
  // to let one table cover both. `toMatchObject` ignores further fields that the import fills in.
  expect({ payrollId: fileId, ...found }).toMatchObject(payload);
});

// The words in brackets decide. Those about who fills in the form, or that only confirm the
// column, leave the field as it is; those that name another rate, period or event must leave the
// heading without a field.
test.each([
  ["Hourly rate (office use)", "14.50", "hourlyPrice"],
  ["Hours per week (for office use only)", "30", "hoursBand"],
  ["Hours (hourly staff only)", "30", "hoursBand"],
  ["Salary (agreed)", "30000", "fixedSalary"],
  ["Address (home)", "12 High Street", "fullAddress"],
  // These are other columns. Taken for the salary, the rate or the leaving date, they would change the pay without a word.
  ["Rate (charge)", "14.50", undefined],
  ["Rate (Sunday)", "14.50", undefined],
  ["Rate A", "14.50", undefined],
  ["Salary (previous)", "30000", undefined],
  ["Salary (next year)", "30000", undefined],
  ["End date (probation)", "31/03/2026", undefined],
  ["Contract end date", "31/03/2026", undefined],
  ["Holiday hours per week", "3", undefined],
  ["Contract hours per day", "7.5", undefined],
  ["Rate per hour (overtime)", "14.50", undefined],
  ["Student loan (paid off)", "Yes", undefined],
])("“%s” above %s is the field %s", (heading, cell, field) => {
  // Only the matching of headings is tested, so no people are built and the checks in `read` don't
  // apply.
  const table = readCsv(Buffer.from(`First name,Surname,${heading}\nAnn,Lowe,${cell}`));
  const matches = Object.entries(firstMatches(table, String, new Map()));
  // Looks the field up by its heading. The result is undefined if no field took the column, which
  // is what the lower half of the table expects.
  expect(matches.find(([, header]) => header === heading)?.[0]).toBe(field);
});

// “Pay Basis” tells the two kinds of amount apart by row, so 27300.00 may not turn up as a rate,
// nor 16.40 as a salary.
test("salaries and hourly rates share a column, also if it is chosen for both", () => {
  const { matched, people, readings } = read([
    "Code,Surname,Forename,Pay Basis,Rate/Salary,Pay Freq",
    "T01,Lowe,Ann,Salary,27300.00,M",
    "T02,Reid,Tom,Hourly,16.40,M",
  ]);
  const payOf = ({ payload }: (typeof people)[number]) => [
    payload.fixedSalary,
    payload.hourlyPrice,
  ];
  const pay = [
    [27_300, undefined],
    [undefined, 16.4],
  ];
  expect([people.map(payOf), readings]).toEqual([pay, []]);
  // Points the hourly rate at the shared heading by hand. After `withOnePayColumn`, the people
  // must have the same pay as with the automatic match.
  const both = { ...matched.matches, hourlyPrice: "Rate/Salary" };
  expect(buildImportRows({ ...matched, matches: withOnePayColumn(both) }).map(payOf)).toEqual(pay);
});

// Two columns here look like a frequency, but only “Pay schedule” is one. The other says what the
// amount is for: 9600.00 a year gives 9600 / 12 = 800 a month, while 13.25 stays the rate of an
// hour.
test.each([
  ["Pay amount,Pay rate per,Pay schedule", "Year", "Hour"],
  ["Pay rate,Pay period,Pay schedule", "Per year", "Per hour"],
])("the columns %s are the pay, its unit and how often people are paid", (headings, year, hour) => {
  // Hassan's 24 hours a week are 24 × 52 / 12 = 104 in his monthly pay period. Aoife's 16 don't
  // affect her salary.
  const { matched, people, readings } = read([
    `Surname,First name,${headings},Hours per week`,
    // Without its unit, this would be the pay of a month.
    `Keane,Aoife,9600.00,${year},Monthly,16`,
    `Osman,Hassan,13.25,${hour},Monthly,24`,
  ]);
  // The unit may also be chosen as the pay type.
  const matches = { ...matched.matches, salaryType: headings.split(",")[1] };
  // The automatic matches and those with the unit chosen as `salaryType` must give the same pay.
  for (const found of [people, buildImportRows({ ...matched, matches })]) {
    expect(found.map(({ pay }) => pay)).toMatchObject([
      { freq: "M1", pounds: 800, isHourly: false },
      { freq: "M1", pounds: 13.25, isHourly: true, hours: 104 },
    ]);
    // A missing salary type is accepted as well as "fixed". What must not happen is that the word
    // for the unit makes Aoife hourly.
    expect(found[0]?.payload.salaryType ?? "fixed").toBe("fixed");
  }
  expect(readings.map(({ header }) => header)).toEqual(["Hours per week"]);
});

/**
 * These dates are meant relative to 30 December 2026, the day passed to `toldOrigin` below.
 * Changing that day changes which of them lie in the current week or after the last payday.
 */
const [LONG_AGO, JUNE, DECEMBER, THIS_WEEK] = [
  "01/09/2019",
  "01/06/2026",
  "07/12/2026",
  "28/12/2026",
];

// Each row has the reason, the headings after “Salary”, the cells of Ann and Tom, and the expected
// origin. A pair of cells can fill several columns, so "30,800.00" needs its own quotes. Many rows
// differ from another in one detail: figures to November explain the nil of somebody who started
// on 7 December, but a weekly wage would have been paid since then, so the same start date gives
// no answer.
test.each<[string, string, string[], string | undefined]>([
  ["everybody has been paid", "Gross Pay To Date", ["17000.00", "9000"], "existing"],
  ["everybody has been paid", "Taxable TD", ["17000.00", "9000"], "existing"],
  ["everybody has been paid", "Start,Pay to date", [`${LONG_AGO},900`, `${JUNE},900`], "existing"],
  [
    "Tom started after the last payday there",
    "Start,Total pay 26/27 to Nov",
    [`${LONG_AGO},"30,800.00"`, `${DECEMBER},nil`],
    "mixed",
  ],
  ["everybody starts this week", "Start", [THIS_WEEK, "04/01/2027"], "new"],
  // The check step asks about all others.
  ["nobody knows when Tom started", "Gross pay YTD", ["17000.00", ""], undefined],
  ["Tom may be away", "Start,Gross YTD", [`${JUNE},900`, `${LONG_AGO},`], undefined],
  [
    "the figures may be old",
    "Start,Total pay to Sep",
    [`${LONG_AGO},900`, "12/10/2026,"],
    undefined,
  ],
  [
    "a weekly wage would have come by now",
    "Start,Paid,Gross YTD",
    [`${LONG_AGO},Weekly,900`, `${DECEMBER},Weekly,`],
    undefined,
  ],
  ["Tom's is a P45's", "Start,Pay to date", [`${LONG_AGO},900`, `${THIS_WEEK},900`], undefined],
  ["a P45's", "Total pay to date,Total tax to date", ["17000,2460", "9000,0"], undefined],
  ["a P45's", "Previous employment gross YTD", ["17000.00", "9000"], undefined],
  ["a P45's", "Gross YTD,P45 received", ["17000.00,Yes", "9000,Yes"], undefined],
  ["a café that opened in June", "Start,Starter form", [`${JUNE},A`, `${JUNE},B`], undefined],
  ["days", "Start,Holiday earned to date", [`${LONG_AGO},14`, `${DECEMBER},1.5`], undefined],
  ["Tom started last week", "Start", [THIS_WEEK, "23/12/2026"], undefined],
  ["no start date", "Start", [THIS_WEEK, ""], undefined],
])("%s: “%s” above %j means %s", (_, headings, [ann, tom], origin) => {
  // The answer has to hold with a totals line at the end. Below “Start”, its 9 is no start date,
  // yet the two people above it must still give "new".
  const text = `Name,Salary,${headings}\nAnn Lowe,30000,${ann}\nTom Reid,28000,${tom}\nTotal,58000,9`;
  const table = readCsv(Buffer.from(text));
  const matches = firstMatches(table, String, new Map());
  // The day is fixed, so the results don't depend on when the tests run.
  const told = toldOrigin({ ...table, matches }, "2026-12-30");
  expect(told?.origin).toBe(origin);
});

// A positive number of hours wins over the words, so Jo's 20 give band B. A 0 counts like an empty
// cell beside “Zero hours”. “Part time” alone doesn't say how many hours, so Di's band stays open.
test("whoever has zero hours has no regular ones, unless the file says how many", () => {
  const { people } = read([
    "Name,Employment type,Contracted hours,Rate,Frequency",
    "Ann Lowe,Zero hours,,12.71,Monthly",
    "Tom Reid,Zero hours contract,0,12.71,Monthly",
    "Jo Hay,Zero-hours,20,12.71,Monthly",
    "Di Fox,Part time,,12.71,Monthly",
  ]);
  expect(people.map(({ payload }) => payload.hoursBand)).toEqual(["E", "E", "B", undefined]);
});

// The corrections are keyed by the index of the row, which `typed.entries()` supplies: 0 for Keane
// and 1 for Osman. The typed "31200" has to equal the file's 31200.00 as an amount, not as text,
// and one column may agree with a salary in one row and a rate in the next.
test("a column of pay that wasn't chosen needs no word once the same pay was typed", () => {
  const table = readCsv(Buffer.from("Surname,Pay amount\nKeane,31200.00\nOsman,13.25"));
  const matches = { lastName: "Surname" };
  const typed = [{ fixedSalary: "31200" }, { hourlyPrice: "13.25" }];
  const people = buildImportRows({ ...table, matches, corrections: new Map(typed.entries()) });
  expect(paidOtherwise({ ...table, matches }, people, "Pay amount")).toEqual([]);
});

// “Y” replaces the job title, a title that is already “DIRECTOR” only changes its case, and “N”
// leaves “Managing director” alone although the word is in it.
test("“Director: Yes” marks a director as the employee's form does, and the check names the lost job title", () => {
  const { people, readings } = read([
    "Name,Job title,Company director (Y/N),Salary",
    "Ann Lowe,Office manager,Y,12570",
    "Tom Reid,DIRECTOR,,12570",
    "Eve Hall,Managing director,N,30000",
  ]);
  expect(people.map(({ payload }) => payload.jobTitle)).toEqual([
    "Director",
    "Director",
    "Managing director",
  ]);
  // Only Ann loses something by this. Tom's title meant the same before, so he isn't counted among
  // the others.
  expect(readings).toMatchObject([{ cell: "Office manager", value: "Director", others: 0 }]);
});

// The column is recognised by its amounts: 33600 / 12 = 2800, and 25000 / 12 = 2083.33 once
// rounded to the penny. `read` also checks that it doesn't remain as unused pay.
test("“Monthly pay” beside the salary of a year says that people are paid monthly", () => {
  const frequencies = (heading: string, ...lines: string[]) =>
    read([`Name,Annual salary,${heading}`, ...lines]).people.map(
      ({ payload }) => payload.payrollType,
    );
  expect(frequencies("Monthly pay", "Ann Lowe,33600,2800", "Tom Reid,25000,2083.33")).toEqual([
    "M1",
    "M1",
  ]);
  // These only compare the pay.
  expect(frequencies("Weekly pay,Monthly pay", "Ann Lowe,31200,600,2600")).toEqual([undefined]);
});

test.each(["Pay status", "Terms"])(
  "“%s” only repeats how people are paid; whoever differs is named",
  (heading) => {
    const headings = `Name,Paid,${heading},Salary/Rate,Hours`;
    const ann = "Ann Lowe,Monthly,Salaried,36000,40";
    const others = ["Tom Reid,Weekly,Hourly,17.25,40", "Jo Hay,Monthly,Monthly,24000,40"];
    // The result isn't needed: the assertions inside `read` are the test that these three rows
    // leave nothing unread.
    read([headings, ann, ...others]);
    // Di's “Salaried” stands beside 12.95, an amount like Tom's hourly 17.25. Her cell is expected
    // to stay unread, which `read` would refuse, so the table is built by hand.
    const table = readCsv(
      Buffer.from([headings, ann, ...others, "Di Fox,Weekly,Salaried,12.95,40"].join("\n")),
    );
    const people = buildImportRows({ ...table, matches: firstMatches(table, String, new Map()) });
    expect(people.map(({ unread }) => unread)).toEqual([
      undefined,
      undefined,
      undefined,
      [`${heading}: Salaried`],
    ]);
  },
);

// Most of this is tested inside `read`: the loan, tax and holiday columns must be reported neither
// as unused pay nor as unread cells. The last line makes sure that the declaration is still found
// beside them.
test("figures to date and days of holiday don't matter for the pay", () => {
  const { people } = read([
    "First name,Surname,Salary,Student loan YTD,Tax YTD,Holiday Allowance,Starter declaration (A/B/C)",
    "Ann,Lowe,30000,120,800,28,A",
    "Tom,Reid,28000,0,900,25,B",
  ]);
  expect(people.map(({ payload }) => payload.starterType)).toEqual(["A", "B"]);
});

// The multiplier comes from each row: 612.50 × 52 = 31,850 for Ann and 2500 × 12 = 30,000 for Tom.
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
  // A “Pay Period” of 5 is no frequency, so the salary must stay 30,000 and not be multiplied.
  const numbers = read(["Surname,Forename,Pay Period,Salary", "Lowe,Ann,5,30000"]);
  expect(numbers.people[0]?.payload.fixedSalary).toBe(30_000);
});

test("without a column of NI letters, people under 21 have M, and the check names only the letters that are used", () => {
  // The birthday is worked out from today's date in the UK, so the test stays on the age limit
  // whenever it runs. The first person turns 21 today and gets no letter; the second, born a day
  // later, is still 20 and gets M.
  const adult = addYearsMonths(ukToday(), -21, 0);
  // Turns the ISO dates into the day-first form that the file would have.
  const days = [adult, addDays(adult, 1)].map((day) => day.split("-").toReversed().join("/"));
  const { people } = read(["Name,DOB,Salary", ...days.map((day) => `Ann Lowe,${day},30000`)]);
  expect(people.map(({ payload }) => payload.nicCategory)).toEqual([undefined, "M"]);
  // The same people are checked together and one by one, because the wording depends on which of
  // the two cases occur in the list.
  const named = [people, people.slice(0, 1), people.slice(1)].map((some) => assumedIn(some)[0]);
  expect(named).toEqual(["bothLetters", "letterA", "letterM"]);
});

// Hours follow each person's own frequency: 40 × 52 / 12 = 173.33 for the manager, but Tom is paid
// weekly and keeps his 8. “(Mon-Wed)” belongs to the job here and must not be taken for working
// days, so the holiday of that row stays unknown.
test("a nursery's list: hours beside a salary, and the job beside the room", () => {
  const { people, readings } = read([
    "Name,Room / role,Hours per week,Annual salary,Hourly rate,Paid",
    'Mrs Ann Lowe,Manager,40,"£36,600.00",,Monthly',
    'Mrs Eve Hall,Toddler room (Mon-Wed),24,"£15,912.00",,Monthly',
    'Miss Di Fox,Baby room,20,"£13,260.00",,Monthly',
    "Mrs Jo Hay,Cook,20,,£13.10,Monthly",
    "Tom Reid,Saturday lad,8,,£10.85,Weekly",
    "Miss Una Moss,Bank staff,,,£12.80,Monthly",
  ]);
  // `lacksDays` replaces the holiday in this list, so that “not known” can be told from an
  // undefined holiday that needs no question, as for the manager and the bank staff.
  const found = people.map(({ payload, lacksDays }) => [
    payload.jobTitle,
    payload.hoursTotal,
    payload.hoursBand,
    lacksDays ? "not known" : payload.holidayDays,
  ]);
  expect(found).toEqual([
    ["Manager", 173.33, "D", undefined],
    ["Toddler room (Mon-Wed)", 104, "C", "not known"],
    ["Baby room", 86.67, "B", "not known"],
    ["Cook", 86.67, "B", "not known"],
    ["Saturday lad", 8, "A", "not known"],
    ["Bank staff", undefined, "E", undefined],
  ]);
  // A salary is paid for any hours, so only the cook's are named.
  expect(readings).toMatchObject([{ cell: "20", value: 86.67, others: 0 }]);
});

// The holiday is 5.6 times the days worked in a week: 3 × 5.6 = 16.8 and 2.5 × 5.6 = 14. In the
// last row, 37.5 hours can't fit into one day, so the file's days aren't used and no holiday is
// given.
test.each([
  ["Days per week", "3", 22.5, 16.8],
  ["Days", "2.5", 20, 14],
  ["Working pattern", "3 days (Mon-Wed)", 24, 16.8],
  // These hours need more days.
  ["Days per week", "1", 37.5, undefined],
])("“%s: %s” and %d hours a week give %s days of holiday", (heading, cell, hours, days) => {
  const text = `Name,Salary,Weekly hours,Freq,${heading}\nAnn Lowe,19000,${hours},M,"${cell}"`;
  const table = readCsv(Buffer.from(text));
  const [person] = buildImportRows({ ...table, matches: firstMatches(table, String, new Map()) });
  expect(person?.payload.holidayDays).toBe(days);
});

test("without weekly hours, the chosen band tells who may need another holiday", () => {
  const [columns, cells] = ["Name,Salary,Freq", "Ann Lowe,12000,M"];
  const lacksDays = (heading: string, cell: string, hoursBand?: string) => {
    const table = readCsv(Buffer.from(`${columns},${heading}\n${cells},${cell}`));
    // An empty or missing band adds no correction at all, so "" stands for somebody whose band
    // wasn't chosen.
    const corrections = new Map([[0, { ...(hoursBand && { hoursBand }) }]]);
    const matches = firstMatches(table, String, new Map());
    return buildImportRows({ ...table, matches, corrections })[0]?.lacksDays ?? false;
  };
  // “Team” has neither hours nor days, which leaves the band as the only hint. A to C mean
  // part-time work and raise the question; D, E and no band don't.
  const ofBands = ["A", "B", "C", "D", "E", ""].map((band) => lacksDays("Team", "Shop", band));
  expect(ofBands).toEqual([true, true, true, false, false, false]);
  // The clerk corrects the hours of the file.
  expect(lacksDays("Weekly hours", "37.5", "A")).toBe(true);
  // The two days in the file already settle the holiday, so even band A leaves nothing to ask.
  expect(lacksDays("Days per week", "2", "A")).toBe(false);
});

test("a workbook's dates are shown day first, as on every computer in the UK", async () => {
  const book = xlsx.utils.book_new();
  // 35,927 is Excel's serial number for 12 May 1998. Its format puts the month first, so showing
  // the cell as formatted would give 5/12/98, which a UK reader takes for 5 December.
  const birthday = { t: "n", v: 35_927, z: "m/d/yy" };
  const rows = [
    ["Surname", "DOB", "Salary"],
    ["Lowe", birthday, 30_000],
  ];
  xlsx.utils.book_append_sheet(book, xlsx.utils.aoa_to_sheet(rows));
  // The book is written to bytes and read back, so the test covers the way a real file takes,
  // including how the number format is stored.
  const table = await readWorkbook(xlsx.write(book, { type: "buffer" }) as Buffer);
  expect(table.textRows?.[0]?.[1]).toBe("12/05/1998");
});

test("whoever has no pay frequency is paid as often as everybody at the company", () => {
  const { matched } = read([
    "Name,Rate,Hours,Frequency",
    "Ann Lowe,12.80,30,",
    "Tom Reid,12.80,30,M",
  ]);
  // The company's frequency only fills gaps. Ann becomes weekly and her 30 hours stay 30, while
  // Tom keeps his own M and gets 30 × 52 / 12 = 130.
  const people = buildImportRows({ ...matched, usualFrequency: "W1" });
  expect(people.map(({ payload }) => [payload.payrollType, payload.hoursTotal])).toEqual([
    ["W1", 30],
    ["M1", 130],
  ]);
  // The field is set only where the company's frequency was used, which tells an assumed frequency
  // from one in the file.
  expect(people.map(({ usualFrequency }) => usualFrequency)).toEqual(["W1", undefined]);

  // Then an amount for each pay period isn't that of a year.
  const pay = read(["Name,Pay,Frequency", "Ann Lowe,2100,", "Tom Reid,500,W"]).matched;
  // With "own", each amount is multiplied by the frequency of its row, and the filled-in one
  // counts too: 2100 × 12 = 25,200 for Ann and 500 × 52 = 26,000 for Tom. The frequency therefore
  // has to be known before the salary is worked out.
  const paid = buildImportRows({ ...pay, salariesAYear: "own", usualFrequency: "M1" });
  expect(paid.map(({ payload }) => payload.fixedSalary)).toEqual([25_200, 26_000]);
});
