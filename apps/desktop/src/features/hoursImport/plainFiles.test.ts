/** Hours of ordinary offices: the headings say what a column is, and everybody is paid what the file says without a word. */
import type { ImportIssue, ImportKind, MappedColumn } from "@quorvex/contracts/hoursImport";
import { withNamedCodes } from "@quorvex/rules/hoursImport/columns/namedCodes";
import { lineProblems } from "@quorvex/rules/hours/hourLinesCheck";
import { buildApply, newSalaryIn } from "@quorvex/rules/hoursImport/totals/buildApply";
import type { ImportEmployee } from "@quorvex/rules/hoursImport/people/checkedHours";
import { hasIdColumn, withNameColumn } from "@quorvex/rules/hoursImport/columns/idColumn";
import { chosenPeople, suggestPeople } from "@quorvex/rules/hoursImport/people/namedPeople";
import { normalizeRows } from "@quorvex/rules/hoursImport/rows/normalizeRows";
import { withoutRefuted } from "@quorvex/rules/hoursImport/columns/refutedGuesses";
import { suggest } from "@quorvex/rules/hoursImport/columns/suggestMapping";
import { purposeOfAmounts, withCommissions } from "@quorvex/rules/hoursImport/columns/textsOutside";
import { HoursValidation } from "@quorvex/rules/hoursImport/totals/validateRecords";
import { config, nmwBlocks } from "@quorvex/rules/taxYear/taxYearConfig";
import { expect, test } from "vitest";
import { issueText } from "./importTexts.ts";
import {
  lacksAnswer,
  withColumn,
  withInclusions,
  withPayCode,
} from "@quorvex/rules/hoursImport/columns/mappingEdits";
import { hasRoundedMinutes, type PreviewEmployee } from "./preview.ts";
import { withNamedColumns } from "@quorvex/rules/hoursImport/columns/suggestedColumns";
import { texts } from "./texts.ts";

const period = { start: "2026-10-06", end: "2026-11-05", freq: "M1" } as const;
const hourly = { salaryType: "hourly", hourlyPrice: 15 } as const;
const employees = [
  { firstName: "Ann", ...hourly },
  { firstName: "Tom", ...hourly },
  { firstName: "Sue", ...hourly },
  { firstName: "Raj", salaryType: "fixed", fixedSalary: 30_000 } as const,
].map((person, index) => {
  const payrollId = `E${index + 1}`;
  const others = { lastName: "Lowe", dateOfBirth: "1990-01-01", hoursBand: "D" } as const;
  return { _id: payrollId, payrollId, ...others, ...person };
});

type Chosen = Record<string, Partial<MappedColumn>>;

function read(
  lines: readonly string[],
  chosen: Chosen = {},
  codes: Record<string, ImportKind> = {},
  record: object = {},
  title = "",
) {
  const [headers = [], ...rows] = lines.map((line) => line.split(","));
  const refuted = withoutRefuted(suggest(headers).mapping, headers, rows);
  const guessed = withNameColumn(refuted, headers, rows, employees);
  const namesAt = headers.indexOf(
    guessed.columns.find(({ target }) => target === "displayName")?.source ?? "",
  );
  const names = [...new Set(rows.map((cells) => cells[namesAt] ?? ""))];
  const staff = employees.map((employee) => ({ ...employee, ...record }));
  const people = hasIdColumn(guessed)
    ? undefined
    : chosenPeople(suggestPeople(names, staff), staff);
  let mapping = withNamedColumns(guessed, headers, { rows, days: 31 });
  const codesAt = headers.indexOf(
    mapping.columns.find(({ target }) => target === "payCode")?.source ?? "",
  );
  const found = new Set(rows.flatMap((cells) => cells[codesAt] || []));
  mapping = withNamedCodes(
    mapping,
    Array.from(found, (source) => ({ source, rows: 1 })),
  );
  for (const [source, patch] of Object.entries(chosen))
    mapping = withColumn(mapping, source, patch);
  for (const [source, kind] of Object.entries(codes))
    mapping = withPayCode(mapping, { source, kind });
  const emptyColumns = headers.filter((_, at) =>
    rows.every((cells) => !/[1-9]/u.test(cells[at] ?? "")),
  );
  expect(lacksAnswer(mapping, emptyColumns)).toBe(false);
  mapping = withInclusions(mapping);
  const linesAbove = title ? [title] : [];
  const purpose = purposeOfAmounts(linesAbove, { headers, columns: mapping.columns });
  mapping = withCommissions(mapping, purpose);
  const validation = new HoursValidation({
    period,
    employees: staff,
    people,
    otherCompanyByNino: new Map(),
    nmwBlocks: nmwBlocks(config),
    layout: mapping.layout,
    linesAbove,
    headers,
    columns: mapping.columns,
  });
  const cells = rows.map((row) => row.map((cell) => cell || null));
  validation.validateRecords(
    normalizeRows({ headers, rows: cells, firstRowNo: 2, period, people, purpose }, mapping),
  );
  expect(validation.rowCounts.unmatched).toBe(0);
  return [...validation.employeeTotals()];
}

/** What each person is paid, followed by what the clerk is told. */
function paid(...file: Parameters<typeof read>) {
  return read(...file).map(({ entries, issues }) => {
    const lines = entries.filter(({ dropped }) => !dropped);
    const told = issues.filter(({ level }) => level !== "info");
    return [
      ...lines.map(
        ({ kind, centi, amountPence }) => `${kind} ${(centi ?? amountPence ?? 0) / 100}`,
      ),
      ...told.map(({ code }) => code),
    ];
  });
}

const amount = { target: "amount" } as const;

test.each([
  ["Tips,Call-out (£)", "Tips, Call-out"],
  ["Tips: Amount,Days", "Tips"],
  ["Christmas bonus,Days", undefined],
])("beside the bonus, the payslip says what it is for: %s", (headings, code) => {
  const [raj] = read([`Payroll ID,${headings}`, "E4,50,20"]);
  expect(raj?.entries.map((entry) => entry.code)).toEqual([code]);
});

test("a bonus is paid as it stands, also if it is as much as the hours", () => {
  const sample = [
    "Payroll ID,Name,Normal hours,Overtime hours x1.5,Holiday hours,Bonus",
    "E1,Ann,160,,,2400",
    "E2,Tom,40,4,,600",
    "E3,Sue,80,,8,1200",
    "E4,Raj,160,,,2500",
  ];
  expect(paid(sample)).toEqual([
    ["normal 160", "bonus 2400"],
    ["normal 40", "overtime 4", "bonus 600"],
    ["normal 80", "holiday 8", "bonus 1200"],
    ["bonus 2500"],
  ]);
  const coded = [
    "Payroll ID,Pay type,Hours,Christmas bonus",
    "E1,Basic,160,150",
    "E2,Basic,20,150",
  ];
  expect(paid(coded, { "Christmas bonus": amount }, { Basic: "normal" })).toEqual([
    ["normal 160", "bonus 150"],
    ["normal 20", "bonus 150"],
  ]);
});

test("a total beside what it adds up isn't paid again, also if that was chosen", () => {
  const sheet = ["Payroll ID,Sales commission,Lettings commission,Total commission"];
  const lines = [...sheet, "E4,100,50,150", "E2,100,,150"];
  const pay = [["commission 150"], ["commission 100", "COLUMN_NOT_IMPORTED"]];
  expect(paid(lines)).toEqual(pay);
  expect(paid(lines, { "Total commission": amount })).toEqual(pay);
  const ignored = { target: "ignore" } as const;
  const parts = { "Sales commission": ignored, "Lettings commission": ignored };
  expect(paid(lines, { ...parts, "Total commission": amount })).toEqual([
    ["commission 150"],
    ["commission 150"],
  ]);
});

test("how often overtime counts can stand below the table: that is nobody's row", () => {
  const lines = ["Payroll ID,Basic hrs,Overtime hrs", "E1,40,3", "Overtime at time and a half"];
  const pay = paid(lines, { "Overtime hrs": { multiplier: 1.5 } });
  expect(pay).toEqual([["normal 40", "overtime 3"]]);
});

test.each(["Multiplier", "Overtime multiplier"])("“%s” is that of the overtime only", (heading) => {
  const [ann] = read([`Payroll ID,Hours,Overtime hours,${heading}`, "E1,8,2,1.5"]);
  const entries = ann?.entries.map(({ kind, multiplier }) => `${kind} x${multiplier ?? 1}`);
  expect(entries).toEqual(["normal x1", "overtime x1.5"]);
});

test.each([
  ["Weekend hours", "Weekend rate", true],
  ["Classes taught", "Rate per class", true],
  // The record has this one.
  ["Weekday hours", "Weekday rate", undefined],
])("no record has the price of “%s”, so the file's counts", (hours, rate, isOwnRate) => {
  const [ann] = read([
    `Payroll ID,${hours === "Weekend hours" ? "Normal hours," : ""}${hours},${rate},Pay`,
    ...["E1", "E2"].map((id) => `${id},${hours === "Weekend hours" ? "10," : ""}4,25,100`),
  ]);
  expect(ann?.entries.at(-1)?.isOwnRate).toBe(isOwnRate);
});

test("a row for each payment is paid as its text says", () => {
  const file = [
    "Employee No,Employee Name,Payment,Units,Rate,Amount",
    "E1,Ann,Basic pay,40,15,600",
    "E1,Ann,Overtime 1.5,5,22.50,112.50",
    "E2,Tom,Basic pay,32,15,480",
    "E2,Tom,Holiday pay,8,15,120",
    "E3,Sue,Basic pay,20,15,300",
    "E3,Sue,Bonus,1,50,50",
  ];
  expect(paid(file)).toEqual([
    ["normal 40", "overtime 5"],
    ["normal 32", "holiday 8"],
    ["normal 20", "bonus 50"],
  ]);
});

test("mileage below the pay codes is free of tax: the sentence says where it is entered", () => {
  const file = [
    "Payroll ID,Carer Name,Pay Type,Units,Rate,Amount",
    "E1,Ann,Basic,112,15,1680",
    "E1,Ann,Mileage,186,0.45,83.70",
    "E2,Tom,Basic,140,15,2100",
    "E2,Tom,Overtime,10,22.50,225",
    "E2,Tom,Mileage,0,0.45,0",
  ];
  const told = (codes?: Record<string, ImportKind>) =>
    read(file, {}, codes).map(({ issues }) => issues.map((issue) => issueText(texts.en, issue)));
  const place = "in the pay run's “Adjustments”, under “Payments free of tax and NI”";
  expect(paid(file)).toEqual([
    ["normal 112", "COLUMN_NOT_IMPORTED"],
    ["normal 140", "overtime 10"],
  ]);
  expect(told()).toEqual([[expect.stringContaining(place)], []]);
  expect(told({ Mileage: "bonus" })).toEqual([
    [expect.stringMatching(new RegExp(`taxed like a bonus.*${place}`, "u"))],
    [],
  ]);
  const [raj] = read(["Payroll ID,Description,Amount", "E4,Mileage 84 miles at 45p,£37.80"]);
  expect(raj?.issues.map((issue) => issueText(texts.en, issue))).toEqual([
    expect.stringMatching(new RegExp(`^“Mileage” isn't imported.*${place}`, "u")),
  ]);
});

test.each(["Gross pay", "Total", "Wages"])("%s beside hours is never paid as a bonus", (source) => {
  const rows = ["E1,160,2400", "E2,40,620", "E4,160,100"];
  const chosen = { [source]: amount };
  expect(paid([`Payroll ID,Hours,${source}`, ...rows], chosen)).toEqual([
    ["normal 160"],
    ["normal 40", "PAY_DIFFERS"],
    ["PAY_DIFFERS"],
  ]);
  // A salary has no hours beside it.
  const salaries = ["E4,,40,2540", "E4,,,2500", "E1,,,60"];
  const salaried = salaries.flatMap((row) =>
    paid([`Payroll ID,Hours,Tips,${source}`, row], { ...chosen, Tips: amount }),
  );
  expect(salaried).toEqual([["bonus 40"], [], ["bonus 60"]]);
  const [raise] = read([`Payroll ID,Hours,${source}`, "E4,,2600"], chosen);
  expect(raise?.issues.map((issue) => issueText(texts.en, issue))).toEqual([
    expect.stringContaining("£2,600.00 in the file, but £2,500.00 by the employee's record"),
  ]);
  const coded = rows.map((row) => row.replace(",", ",Basic,"));
  const pay = paid([`Payroll ID,Pay type,Hours,${source}`, ...coded], chosen, { Basic: "normal" });
  expect(pay.map(([line]) => line)).toEqual(["normal 160", "normal 40", "PAY_DIFFERS"]);
});

test("sick hours below “Notes” are paid in full, and the sentence says so", () => {
  const [ann] = read([
    "Payroll ID,Name,Notes,Hours",
    "E1,Ann Lowe,Basic,140",
    "E1,Ann Lowe,Sick,7.5",
  ]);
  expect(ann?.entries).toMatchObject([{ kind: "normal", centi: 14_750 }]);
  const [said = ""] = ann?.issues.map((issue) => issueText(texts.en, issue)) ?? [];
  expect(said).toContain("“Sick” isn't imported (Notes), so the hours beside it are paid as work");
});

test.each<[string, string[], string[][]]>([
  [
    "Payroll ID,Name,Basic Hours,Overtime 1.5,Holiday Hours,Tips,Total",
    ["E1,Ann,120,6,8,45.20,134", "E2,Tom,64,,,22.10,64"],
    [
      ["normal 120", "overtime 6", "holiday 8", "bonus 45.2"],
      ["normal 64", "bonus 22.1"],
    ],
  ],
  [
    "Works No,Basic Hrs,O/T 1.5,Hol Hrs,Total Hrs",
    ["E1,140,4,,144", "E2,132,,8,140"],
    [
      ["normal 140", "overtime 4"],
      ["normal 132", "holiday 8"],
    ],
  ],
  [
    "Staff No,Mon,Tue,Wed,Thu,Fri,Total",
    ["E1,8,8,8,8,10,42", "E2,9-5,9-5,off,9-5,9-5,32"],
    [["normal 42"], ["normal 32"]],
  ],
  [
    "Staff No,Hours,Holiday,Tips",
    ["E1,120,7.5,40", "E2,80,15,"],
    [
      ["normal 120", "holiday 7.5", "bonus 40"],
      ["normal 80", "holiday 15"],
    ],
  ],
  [
    "Staff No,Name,Mon,Tue,Wed,Thu,Fri,Sat,Total",
    ["E1,Ann,7:30,7:30,7:30,7:30,7:30,,37:30", "E2,Tom,,10,,10.25,,,20.25"],
    [["normal 37.5"], ["normal 20.25"]],
  ],
  [
    "Payroll ID,Basic pay,Overtime hours,Overtime rate,Overtime pay,Gross pay",
    ["E4,2500,5,25.40,127.00,2627"],
    [["overtime 5"]],
  ],
  // People paid by the hour can have a fixed rate for overtime.
  [
    "Payroll ID,Basic pay,Overtime hours,Overtime rate,Overtime pay,Bonus",
    ["E1,2250,5,24,120,50"],
    [["overtime 5", "bonus 50", "COLUMN_NOT_IMPORTED"]],
  ],
  // Without its pay, a salary has none for overtime, and the bonus would be left out with it.
  [
    "Payroll ID,Basic pay,Overtime hours,Bonus",
    ["E4,2500,5,50"],
    [["bonus 50", "COLUMN_NOT_IMPORTED"]],
  ],
  // Overtime at the usual rate, or with it.
  [
    "Payroll ID,Hours,Overtime hours,Overtime rate,Overtime pay",
    ["E1,150,5,15,75", "E2,150,4,15,90"],
    [
      ["normal 150", "overtime 5"],
      ["normal 150", "overtime 4"],
    ],
  ],
  [
    "Payroll No,Surname,Forename,Overtime Hours,Overtime Rate,Bonus",
    ["E4,Lowe,Raj,6,12.26,", "E3,Lowe,Sue,,,50.00"],
    [["overtime 6"], ["bonus 50"]],
  ],
  [
    "Payroll ID,Date,Start,End,Tips",
    ["E1,12/10/2026,09:00,17:00,12.50", "E2,12/10/2026,18:00,23:00,"],
    [["normal 8", "bonus 12.5"], ["normal 5"]],
  ],
  [
    "Payroll ID,Contracted hours,Actual hours,Difference,Holiday hours taken,Rate of pay,Gross",
    ["E1,120,122,2,8,15,1950"],
    [["normal 122", "holiday 8"]],
  ],
  [
    "Staff no,Name,Days worked,Hours,Holiday hours,Tips,Notes",
    [
      "E1,Ann,17,120,8,55,hol Monday",
      "E2,Tom,5,40,,,hours as normal",
      "E4,Raj,,,,38,salary as usual",
    ],
    [["normal 120", "holiday 8", "bonus 55"], ["normal 40"], ["bonus 38"]],
  ],
  [
    "Payroll ID,Day hrs @ 15.00,Night hrs @ 16.10",
    ["E1,80,0", "E2,80,20"],
    [["normal 80"], ["normal 80", "normal 20", "RATE_DIFFERS"]],
  ],
  // Our own sample, with a column more.
  [
    "Payroll ID,Name,Normal hours,Overtime hours x1.5,Holiday hours,Tips",
    ["E1,Ann,120,6,8,45.20", "E2,Tom,64,,,"],
    [["normal 120", "overtime 6", "holiday 8", "bonus 45.2"], ["normal 64"]],
  ],
  [
    "Payroll ID,Date,Type,Hours",
    ["E1,12/10/2026,Normal,7.5", "E1,13/10/2026,Holiday,7.5", "E2,12/10/2026,Worked,8"],
    [["normal 7.5", "holiday 7.5"], ["normal 8"]],
  ],
  [
    "Works No,Date,Clock In,Clock Out,Hours,Overtime x1.5,Absence",
    [
      "E1,12/10/2026,08:00,18:00,8,2,",
      "E1,13/10/2026,,,7,,AL",
      "E2,12/10/2026,08:00,16:00,8,,",
      "E2,13/10/2026,,,0.00,,Sick",
      "E2,14/10/2026,,,8,,Unpaid leave",
    ],
    [
      ["normal 8", "overtime 2", "holiday 7"],
      ["normal 8", "SICK_NO_ABSENCE"],
    ],
  ],
  [
    "Works No,Date,Hours,Status",
    ["E1,12/10/2026,8,Present", "E1,13/10/2026,8,Bank holiday", "E1,14/10/2026,,Holiday"],
    [["normal 8", "holiday 8", "COLUMN_NOT_IMPORTED"]],
  ],
  // These hours were worked before somebody went home, or on the other days of the week.
  [
    "Works No,Date,Clock In,Clock Out,Hours,Absence",
    ["E1,12/10/2026,08:00,11:00,3,Sick", "E1,13/10/2026,,,7,Holiday"],
    [["normal 3", "holiday 7", "COLUMN_NOT_IMPORTED"]],
  ],
  [
    "Works No,Date,Clock In,Clock Out,Hours,Absence",
    ["E1,12/10/2026,08:00,14:00,6,Sick", "E1,13/10/2026,08:00,16:00,8,"],
    [["normal 14", "COLUMN_NOT_IMPORTED"]],
  ],
  ["Works No,Hours,Absence", ["E1,8,Holiday"], [["normal 8", "COLUMN_NOT_IMPORTED"]]],
  [
    "Payroll ID,Date,Start,End,Hours,Overtime",
    ["E1,12/10/2026,09:00,17:00,8,N", "E1,13/10/2026,09:00,17:00,8,N"],
    [["normal 16"]],
  ],
  // Clocks write the day before the time.
  [
    "Works No,Name,Clocked in,Clocked out,Unpaid break,Paid time",
    [
      "E1,Ann,12/10/2026 07:28,12/10/2026 16:02,0:30,8:00",
      "E1,Ann,13/10/2026 07:30,13/10/2026 15:45,0:30,7:45",
      "E2,Tom,12/10/2026 22:00,13/10/2026 06:00,0:30,7:30",
    ],
    [["normal 15.75"], ["normal 7.5"]],
  ],
  [
    "Works No,Name,Clocked in,Clocked out,Unpaid break",
    [
      "E1,Ann,12/10/2026 07:30,12/10/2026 16:00,0:30",
      "E1,Ann,13/10/2026 22:00,14/10/2026 06:00,0:30",
    ],
    [["normal 15.5"]],
  ],
  [
    "Works No,Date,Start,End,Unpaid break (mins),Hours",
    ["E1,12/10/2026,16:30,00:00,30,7.00", "E2,12/10/2026,17:00,23:00,0,6.00"],
    [["normal 7"], ["normal 6"]],
  ],
  [
    "Works No,Shift date,Shift start,Shift end,Break (hours),Total hours",
    ["E1,12/10/2026,09:00,17:00,0.5,7.5"],
    [["normal 7.5"]],
  ],
  // A rota's export has the planned times, too.
  ...["Start,End", "Scheduled start,Scheduled finish"].map(
    (planned): [string, string[], string[][]] => [
      `Works No,Date,${planned},Actual start,Actual finish,Unpaid break (mins)`,
      ["E1,12/10/2026,08:00,16:00,08:00,14:00,30", "E2,12/10/2026,08:00,16:00,08:00,16:00,0"],
      [["normal 5.5"], ["normal 8"]],
    ],
  ),
  // Only the paid time is without the break.
  [
    "Works No,Clocked in,Clocked out,Total time,Paid time",
    ["E1,12/10/2026 08:00,12/10/2026 16:30,8:30,8:00"],
    [["normal 8"]],
  ],
  [
    "Works No,Hours,Holiday hours,Paid hours",
    ["E1,152,8,160", "E2,96,,96"],
    [["normal 152", "holiday 8"], ["normal 96"]],
  ],
  // The clock shows whether the hours have the overtime, too.
  [
    "Works No,Date,Start,End,Hours,Overtime x1.5",
    ["E1,12/10/2026,08:00,18:00,10,2", "E1,13/10/2026,08:00,16:00,8,"],
    [["normal 16", "overtime 2"]],
  ],
  [
    "Works No,Date,Start,End,Hours,Overtime x1.5",
    ["E1,12/10/2026,08:00,18:00,8,2", "E1,13/10/2026,08:00,16:00,8,"],
    [["normal 16", "overtime 2"]],
  ],
  [
    "Works No,Date,Time worked,Hours",
    ["E1,12/10/2026,09:00-17:00,8", "E1,13/10/2026,9am-3pm,6"],
    [["normal 14"]],
  ],
  [
    "Staff no,Name,Basic,Basic pay,OT x1.5,OT pay,Gross pay",
    ["E1,Ann,150,2250,4,90,2340", "E2,Tom,96,1440,,,1440"],
    [["normal 150", "overtime 4"], ["normal 96"]],
  ],
  [
    "Staff no,Name,Basic,Sat (x1.5),Sun (x2),Hols (hrs)",
    ["E1,Ann,150,5,,", "E2,Tom,96,,4,8"],
    [
      ["normal 150", "overtime 5"],
      ["normal 96", "overtime 4", "holiday 8"],
    ],
  ],
  // "Basic" can be hours, a salary or a rate: the numbers tell.
  [
    "Emp No,Name,Basic,O/T x1.5,Hols,Total",
    ["E1,Ann,37.5,2,,39.5", "E2,Tom,16,,,16", "E3,Sue,24,,8,32", "Total,,77.5,2,8,87.5"],
    [["normal 37.5", "overtime 2"], ["normal 16"], ["normal 24", "holiday 8"]],
  ],
  [
    "Emp No,Name,Basic,Hols,Total",
    ["E1,Ann,16,,16", "E2,Tom,12,4,16"],
    [["normal 16"], ["normal 12", "holiday 4"]],
  ],
  [
    "Works No,Name,Basic,O/T 1.5,Holiday,Total Hours",
    ["E1,Ann,39:00,4:30,0:00,43:30", "E2,Tom,31:12,0:00,7:48,39:00"],
    [
      ["normal 39", "overtime 4.5"],
      ["normal 31.2", "holiday 7.8"],
    ],
  ],
  // The days, or the contracted hours, show what the total has.
  [
    "Works No,Mon,Tue,Wed,Thu,Fri,Holiday,Total",
    ["E1,,8,8,8,8,8,40", "E2,8,8,8,8,8,,40"],
    [["normal 32", "holiday 8"], ["normal 40"]],
  ],
  [
    "Payroll ID,Contracted hours,Overtime x1.5,Hours worked",
    ["E1,150,2,152", "E2,120,,120"],
    [["normal 150", "overtime 2"], ["normal 120"]],
  ],
  [
    "Works No,Weekdays,Sunday,Holiday,Total",
    ["E1,32,,8,40", "E2,38,,,38"],
    [
      ["normal 32", "holiday 8", "COLUMN_NOT_IMPORTED"],
      ["normal 38", "COLUMN_NOT_IMPORTED"],
    ],
  ],
  // Nobody had a holiday.
  ["Works No,Total hours,Holiday hours", ["E1,140,", "E2,96,"], [["normal 140"], ["normal 96"]]],
  // Agreed ones, beside those that were worked.
  [
    "Works No,Name,Basic,Holiday,Total Hours",
    ["E1,Ann,39,,32"],
    [["normal 32", "COLUMN_NOT_IMPORTED"]],
  ],
  [
    "Emp No,Name,Normal,Hols",
    ["E1,Ann,37.5,", "E2,Tom,16,8"],
    [["normal 37.5"], ["normal 16", "holiday 8"]],
  ],
  ["Payroll ID,Employee,Basic,Commission,Bonus,Total", ["E4,Raj,2500,-,-,2500"], [[]]],
  ["Payroll ID,Employee,Monthly pay,Commission", ["E4,Raj,2500,120"], [["commission 120"]]],
  [
    "Payroll No,Normal hours,Rate,Time and a half hours,Double time hours (Sundays),Gross pay",
    ["E1,150,15,6,4,2505"],
    [["normal 150", "overtime 6", "overtime 4"]],
  ],
  [
    "Pay ID,Name,Regular hours,Holiday hours,Salary,Service charge",
    ["E1,Ann,128,16,,95.50", "E4,Raj,,,2500,180"],
    [["normal 128", "holiday 16", "bonus 95.5"], ["bonus 180"]],
  ],
  [
    "Payroll No,Name,Hours,Overtime (x1.5),Holiday hours,Night allowance,Comments",
    ["E1,Ann,40,5,,£50.00,", "E2,Tom,24,,8,,holiday Thursday", "E3,Sue,38.5,,,£30.00,"],
    [
      ["normal 40", "overtime 5", "bonus 50"],
      ["normal 24", "holiday 8"],
      ["normal 38.5", "bonus 30"],
    ],
  ],
  [
    "Works no,Name,Monthly salary,Overtime pay,Bonus payment,Call out fees,Gross pay",
    ["E4,Raj,2500.00,112.50,50.00,80.00,2742.50"],
    [["overtimePay 112.5", "bonus 130"]],
  ],
  ["Works no,Salary,O/T,O/T payment", ["E4,2500.00,9.5,188.10"], [["overtime 9.5"]]],
  [
    "Works no,Hours,Overtime,Overtime £",
    ["E1,160,6,135", "E2,140,,"],
    [["normal 160", "overtime 6"], ["normal 140"]],
  ],
  // What both come to isn't paid on top of them.
  [
    "Works no,Hours,Overtime 1.5,Overtime 2,Overtime pay",
    ["E1,160,4,2,150"],
    [["normal 160", "overtime 4", "overtime 2"]],
  ],
  ["Works no,Salary,Overtime,Gross pay", ["E4,2500.00,112.50,2612.50"], [["overtimePay 112.5"]]],
  // The gross pay shows that these are pounds.
  [
    "Works no,Name,Monthly salary,On call,Overtime hours,Overtime rate,Overtime pay,Gross pay",
    ["E4,Raj,2500.00,240.00,,,,2740.00"],
    [["bonus 240"]],
  ],
  [
    "Works no,Name,Monthly salary,Extra hours,Extra hours pay,Total",
    ["E4,Raj,2500,7,86.10,2586.10"],
    [["overtime 7"]],
  ],
  [
    "Payroll No,Hours,Standby,Call-out,First aid allowance,Back pay,Long service award,Shift premium",
    ["E1,40,£20.00,£30.00,5,12,100,£15.00"],
    [["normal 40", "bonus 182"]],
  ],
  [
    "Payroll Number,Name,Hours,Sleep-ins,Sleep-in pay",
    ["E1,Ann,120,1,55", "E2,Tom,96,,"],
    [["normal 120", "bonus 55"], ["normal 96"]],
  ],
  [
    "Staff no,Staff name,Hours worked,Transactions,Sales,Card tips",
    ["E1,Ann,120:30,212,£4806.20,£14.60"],
    [["normal 120.5", "bonus 14.6"]],
  ],
  ["Payroll ID,Shift type,Hours", ["E1,Early,8", "E1,Late,8"], [["normal 16"]]],
  [
    "Site,Works No,Hours",
    ["North Road,E1,24", "North Road,E2,16", "Yard,E1,18", "Yard,E2,23", "Yard,E2,4"],
    [["normal 42"], ["normal 43", "ROWS_ADDED"]],
  ],
  // The overtime's rate isn't that of the hours behind it, and nobody is asked whether "OT" has pounds.
  [
    "Payroll ID,Rate,OT,OT rate,Hours,Gross",
    ["E1,15,6,22.50,150,2385"],
    [["normal 150", "overtime 6"]],
  ],
  // Each row multiplies them.
  [
    "Payroll ID,Team,Sessions,Rate,To pay",
    ["E1,Under 9s,6,15,90", "E2,Under 11s,4,15,60"],
    [
      ["normal 6", "HOURS_OR_MONEY"],
      ["normal 4", "HOURS_OR_MONEY"],
    ],
  ],
  // Each row multiplies these, too.
  [
    "Payroll ID,Name,O/T hours,O/T rate,O/T pay,Call out",
    ["E4,Raj,6.5,£28.49,£185.19,£40", "E1,Ann,4,£22.50,£90,"],
    [["overtime 6.5", "bonus 40"], ["overtime 4"]],
  ],
  // Here, the heading says that these are pounds.
  [
    "Payroll ID,Name,Basic hrs,Time & half,Double time,Call outs £",
    ["E1,Ann,32,4,5,50", "E2,Tom,32,2.5,,25", "E3,Sue,24,,,"],
    [
      ["normal 32", "overtime 4", "overtime 5", "bonus 50"],
      ["normal 32", "overtime 2.5", "bonus 25"],
      ["normal 24"],
    ],
  ],
  // A clock's hours are without the unpaid lunch.
  [
    "Date,Payroll ID,In,Out,Normal hours,Overtime hours x1.5",
    ["12/10/2026,E1,08:00,17:30,8:00,1:00", "17/10/2026,E1,08:30,12:30,,4:00"],
    [["normal 8", "overtime 5"]],
  ],
  [
    "Payroll ID,Takings (ex VAT),Commission on takings 10%,Product sales,Commission on products 5%,Card tips,Total to pay on top of basic",
    ["E4,£4820,£482,£212.40,£10.62,£38.50,£531.12"],
    [["commission 492.62", "bonus 38.5"]],
  ],
  ["Payroll ID,Tips,Total commission", ["E4,20,150"], [["bonus 20", "commission 150"]]],
  [
    "Payroll ID,Total hours worked,Holiday taken (hrs)",
    ["E1,148,7.5", "E2,155.25,"],
    [["normal 148", "holiday 7.5"], ["normal 155.25"]],
  ],
  [
    "Payroll ID,Day hrs,Training hrs,Annual leave hrs",
    ["E1,96,4,12", "E2,120,,"],
    [["normal 100", "holiday 12"], ["normal 120"]],
  ],
  // What was done in the hours is paid with them.
  [
    "Payroll ID,Visits,Days worked,Std hrs,O/Time 1.5,Tot hrs,Nett pay",
    ["E1,12,5,37.5,2,39.5,480.20", "E2,9,4,30,,30,355"],
    [["normal 37.5", "overtime 2"], ["normal 30"]],
  ],
  // The notes have no heading.
  ["Payroll ID,Holiday hours,", ["E1,8,thanks"], [["holiday 8", "COLUMN_NOT_IMPORTED"]]],
  [
    "Payroll ID,Standard hours,Overtime hours,Overtime multiplier",
    ["E1,37.5,2,1.5", "E2,37.5,0,"],
    [["normal 37.5", "overtime 2"], ["normal 37.5"]],
  ],
  [
    "Payroll ID,Hours,Miles,Parking",
    ["E1,150,120,12"],
    [["normal 150", "COLUMN_NOT_IMPORTED", "COLUMN_NOT_IMPORTED"]],
  ],
  [
    "Payroll ID,Visits,Care hours,Travel time (hrs),Total,Miles",
    ["E1,32,26.5,4.5,31,84", "E2,28,22,4,26,61"],
    [
      ["normal 31", "COLUMN_NOT_IMPORTED"],
      ["normal 26", "COLUMN_NOT_IMPORTED"],
    ],
  ],
  [
    "Payroll ID,Weekday hours,Weekday rate,Weekend hours,Weekend rate",
    ["E1,28,15,7,16", "E2,,15,16,16"],
    [["normal 28", "normal 7"], ["normal 16"]],
  ],
  [
    "Payroll ID,Lessons,Lesson rate,Lesson pay",
    ["E1,30,15,450", "E2,22,15,330"],
    [["normal 30"], ["normal 22"]],
  ],
  [
    "Payroll ID,Normal hours,Early starts (hrs at time and a quarter),Notes",
    ["E1,30,10,", "E4,,,usual wage"],
    [["normal 30", "overtime 10"], []],
  ],
  [
    "Payroll ID,Hours,Rate,Basic pay,Overtime,Nights away,Less sub,To pay",
    ["E1,40,15,600,45,28,,673", "E2,40,15,600,,,50,550"],
    [
      ["normal 40", "overtimePay 45", "COLUMN_NOT_IMPORTED"],
      ["normal 40", "COLUMN_NOT_IMPORTED"],
    ],
  ],
  ["Payroll ID,Salary,Keyholder allowance,Extras,Gross", ["E4,2500,75,100,2675"], [["bonus 175"]]],
  [
    "Payroll ID,Basic hours,Sub,Notes",
    ["E1,38,40,sub paid cash Weds", "E2,40,,"],
    [["normal 38", "COLUMN_NOT_IMPORTED"], ["normal 40"]],
  ],
  [
    "Payroll ID,Salary,Classes,Exam day,Expenses,Total",
    ["E4,2500,,120,34.6,2654.6", "E1,,616,60,,676"],
    [["bonus 120", "COLUMN_NOT_IMPORTED"], ["bonus 676"]],
  ],
  [
    "Payroll ID,Hours,O/T at time and a half,Rate,Gross,To pay before tax",
    ["E1,40,3,15,667.50,667.50", "E2,40,,15,600,600"],
    [["normal 40", "overtime 3"], ["normal 40"]],
  ],
  [
    "Payroll ID,Hours,Minutes",
    ["E1,38,30", "E2,40,0"],
    [["normal 38", "COLUMN_NOT_IMPORTED"], ["normal 40"]],
  ],
  [
    "Payroll ID,Basic,Lets,Commission per let,Commission %,Commission",
    ["E4,2500,4,50,10,200"],
    [["commission 200"]],
  ],
  [
    "Payroll ID,Change,Amount",
    ["E4,Unpaid leave 1 day,-110.77", "E1,Commission,75"],
    [["COLUMN_NOT_IMPORTED"], ["commission 75"]],
  ],
  [
    "Payroll ID,Change,Amount,Details",
    ["E1,New salary,17160,from 1 October", "E4,Unpaid leave,-96.92,1 day", "E4,Bonus,250,"],
    [["COLUMN_NOT_IMPORTED"], ["bonus 250", "COLUMN_NOT_IMPORTED"]],
  ],
  [
    "Payroll ID,Type,Amount,Details",
    ["E4,Back pay,125,Pay rise in October", "E1,Bonus,60,New salary from November"],
    [
      ["bonus 125", "COLUMN_NOT_IMPORTED"],
      ["bonus 60", "COLUMN_NOT_IMPORTED"],
    ],
  ],
  // Hours of August may have been paid.
  ["Payroll ID,Item,Month,Hours", ["E1,Stocktake,August,8"], [["normal 8", "HOURS_OLDER"]]],
  [
    "Payroll ID,What for,Amount",
    ["E4,October,100", "E4,October corrected,120"],
    [["bonus 220", "ROWS_ADDED"]],
  ],
  [
    "Payroll ID,Description,Amount",
    ["E4,Commission,100", "E4,Bonus,50", "E4,Total,150", "E1,Bonus,30", "E1,Total,30"],
    [["commission 100", "bonus 50"], ["bonus 30"]],
  ],
  // Two payments that the file explains are no correction.
  [
    "Payroll ID,What for,Amount",
    ["E4,On call 10 October,60", "E4,On call 24 October,60"],
    [["bonus 120"]],
  ],
  [
    "Payroll ID,Item,Amount",
    ["E1,Christmas bonus,50", "E2,Uniform deduction,15", "E4,Holiday owed,120"],
    [["bonus 50"], ["COLUMN_NOT_IMPORTED"], ["bonus 120"]],
  ],
  [
    "Payroll ID,Hours,BH x2,Holiday hours,Bank holiday hours taken",
    ["E1,32,8,,", "E2,24,,8,8"],
    [
      ["normal 32", "overtime 8"],
      ["normal 24", "holiday 16"],
    ],
  ],
  [
    "Payroll ID,Hours worked,Training hours,Total hours",
    ["E1,32,8,40", "E2,40,,40"],
    [["normal 40"], ["normal 40"]],
  ],
  [
    "Payroll ID,Sleep-ins,Sleep-in rate,Sleep-in pay",
    ["E1,2,55,110", "E2,1,55,55"],
    [["bonus 110"], ["bonus 55"]],
  ],
  ["Payroll ID,Change,Amount", ["E4,Commission,350", "E2,No change,"], [["commission 350"], []]],
  [
    "Payroll ID,On-call weekends,On-call pay",
    ["E4,1,75", "E1,2,150"],
    [["bonus 75"], ["bonus 150"]],
  ],
  [
    "Payroll ID,Bonus,On-call",
    ["E4,100,50", "E1,200,100"],
    [
      ["bonus 100", "COLUMN_NOT_IMPORTED"],
      ["bonus 200", "COLUMN_NOT_IMPORTED"],
    ],
  ],
  ["Payroll ID,Bonus (gross),Student loan", ["E4,500,Plan 1"], [["bonus 500"]]],
  // The total has no salary.
  [
    "Payroll ID,Overtime (hrs),Rate,Total",
    ["E4,4,22.50,90", "E1,2,18,36"],
    [["overtime 4"], ["overtime 2", "RATE_DIFFERS"]],
  ],
  [
    "Payroll ID,Mon 19 Oct,Tue 20 Oct,Wed 21 Oct,Thu 22 Oct,Fri 23 Oct,Holiday hours",
    ["E1,8,off,8,HOL,8,8", "E2,8,8,8,Holiday,Sick,"],
    [
      ["normal 24", "holiday 8"],
      ["normal 24", "COLUMN_NOT_IMPORTED", "SICK_NO_ABSENCE"],
    ],
  ],
  // Four hours may have been worked.
  [
    "Payroll ID,Mon,Tue,Wed,Thu,Fri",
    ["E1,8,8,8,4 sick,8", "E2,8,8,8,8,8"],
    [["normal 32", "COLUMN_NOT_IMPORTED"], ["normal 40"]],
  ],
  [
    "Payroll ID,Mon,Tue,Wed,Thu,Fri,Total",
    ["E1,8,8,8,4 sick,8,36", "E2,8,8,8,8,8,40"],
    [["normal 36", "COLUMN_NOT_IMPORTED"], ["normal 40"]],
  ],
  [
    "Payroll ID,Salary,New salary,Effective from",
    ["E4,30000,31500,1 September 2026"],
    [["PAY_DIFFERS"]],
  ],
  // One bonus is due in December.
  [
    "Payroll ID,Bonus,Effective date",
    ["E4,100,", "E1,200,01/12/2026"],
    [["bonus 100"], ["bonus 200", "COLUMN_NOT_IMPORTED"]],
  ],
  // One column has hours, pounds and days.
  [
    "Payroll ID,Change,Amount,Details",
    ["E1,Hours,71.5,", "E2,Overtime hours,4,", "E4,Unpaid leave,1 day,Friday 16 October"],
    [["normal 71.5"], ["COLUMN_NOT_IMPORTED"], ["COLUMN_NOT_IMPORTED"]],
  ],
  ["Payroll ID,Change,Amount", ["E1,Overtime hours,£36.00"], [["overtimePay 36"]]],
  [
    "Payroll ID,Amount,Details",
    ["E1,75,5 hours", "E2,60,Hours on Friday"],
    [["bonus 75"], ["bonus 60"]],
  ],
  [
    "Payroll ID,Title,Net sales,Commission",
    ["E4,Canal Winter,2260,113", "E4,Northern Kitchens,5150,154.50"],
    [["commission 267.5"]],
  ],
  [
    "Payroll ID,Annual salary,Monthly salary,New Year bonus,Gross pay",
    ["E4,30000,2500,300,2800", "E1,,1035,100,1135"],
    [["bonus 300"], ["bonus 100", "normal 69"]],
  ],
  [
    "Payroll ID,Hours,Rate,Basic pay,O/T hours,O/T pay,Tool money,Gross",
    ["E1,40,15,600,2,45,15,660", "E1,30,15,450,,0,15,465"],
    [["normal 70", "overtime 2", "bonus 30", "ROWS_ADDED"]],
  ],
  // The salary belongs to somebody paid by the hour.
  [
    "Payroll ID,Current salary,New salary",
    ["E1,24000,25000", "E2,2250,2400", "E4,30000,31000"],
    [["COLUMN_NOT_IMPORTED"], ["COLUMN_NOT_IMPORTED"], ["PAY_DIFFERS"]],
  ],
  [
    "Payroll ID,Hours,Overtime,OT rate,Notes",
    ["E1,40,4,30,time and a half"],
    [["normal 40", "overtime 4"]],
  ],
  [
    "Payroll ID,Amount,Reason",
    ["E1,30,Sub for Omar on Friday", "E2,30,Sub for Friday", "E4,100,Sub for holiday"],
    [["bonus 30"], ["COLUMN_NOT_IMPORTED"], ["COLUMN_NOT_IMPORTED"]],
  ],
  [
    "Payroll ID,Billable hours,Non-billable hours,Total hours",
    ["E1,32,8,40", "E2,30,0,30"],
    [["normal 40"], ["normal 30"]],
  ],
  ["Payroll ID,Hours,Billable hours", ["E1,40,30"], [["normal 40"]]],
  // These only sound like deductions, and the last stands beside hours.
  [
    "Payroll ID,Item,Amount",
    ["E1,Recovery call-out,45", "E2,Staff shortage bonus,50", "E4,Holiday pay in advance,300"],
    [["bonus 45"], ["bonus 50"], ["bonus 300"]],
  ],
  [
    "Payroll ID,Hours,Amount,Reason",
    ["E1,40,50,Bonus", "E2,40,15,Loan repayment"],
    [
      ["normal 40", "bonus 50"],
      ["normal 40", "COLUMN_NOT_IMPORTED"],
    ],
  ],
  [
    "Payroll ID,Bonus,Details",
    ["E4,250,New salary from 1 November", "E1,100,Less than last year"],
    [["bonus 250", "COLUMN_NOT_IMPORTED"], ["bonus 100"]],
  ],
  // By chance, two people have the same of both.
  [
    "Payroll ID,Commission,Car allowance",
    ["E4,150,300", "E1,150,300"],
    [
      ["commission 150", "COLUMN_NOT_IMPORTED"],
      ["commission 150", "COLUMN_NOT_IMPORTED"],
    ],
  ],
  [
    "Payroll ID,Let fee,Commission",
    ["E1,540,54", "E4,520,52"],
    [["commission 54"], ["commission 52"]],
  ],
  [
    "Payroll ID,Salary,Extra hours,Gross pay",
    ["E4,£2500.00,£54.00,£2554.00"],
    [["overtimePay 54"]],
  ],
  ["Payroll ID,Worked,Holiday,Total", ["E1,80,8,88"], [["normal 80", "holiday 8"]]],
  [
    "Payroll ID,New business,Renewals,Commission due",
    ["E4,418.20,266.35,684.55", "E1,,201.45,201.45"],
    [["commission 684.55"], ["commission 201.45"]],
  ],
  // An advance and a loan can come to somebody's commission by chance.
  [
    "Payroll ID,Commission,Advance,Loan",
    ["E4,100,60,40"],
    [["commission 100", "COLUMN_NOT_IMPORTED", "COLUMN_NOT_IMPORTED"]],
  ],
  ["Payroll ID,Salary,Car allowance,Phone,Gross pay", ["E4,2500,300,,2800"], [["bonus 300"]]],
  [
    "Payroll ID,Mon-Fri,Sat x1.5,Sun x2",
    ["E1,38,4,", "E2,30,,5"],
    [
      ["normal 38", "overtime 4"],
      ["normal 30", "overtime 5"],
    ],
  ],
  ["Payroll ID,Total hours,Of which overtime (1.5)", ["E1,44,4"], [["normal 40", "overtime 4"]]],
  [
    "Payroll ID,Week hrs,Hol hrs,Total hrs",
    ["E1,32,8,40", "E2,,35,35"],
    [["normal 32", "holiday 8"], ["holiday 35"]],
  ],
  [
    "Payroll ID,Hours taught,Prep hours,Rate,Total,Tips share,Bonus to pay",
    ["E1,40,10,15,750,5,20"],
    [["normal 50", "bonus 25"]],
  ],
  [
    "Payroll ID,Sales,Commission rate,Commission,Pension %",
    ["E4,2500,2%,50,5%"],
    [["commission 50"]],
  ],
  [
    "Payroll ID,Pay element,Hours,Amount",
    ["E1,Basic,120,1800", "E1,Bonus,,50", "E4,Salary,,2500"],
    [["normal 120", "bonus 50"], []],
  ],
  ["Payroll ID,Wages", ["E1,600"], [["normal 40"]]],
  [
    "Payroll ID,Pay element,Hours,Amount",
    ["E1,Basic,40,600", "E1,Bonus - passed exams,,50"],
    [["normal 40", "bonus 50"]],
  ],
  [
    "Payroll ID,Hours,Total to pay",
    ["E1,40,600", "E2,40,650"],
    [["normal 40"], ["normal 40", "PAY_DIFFERS"]],
  ],
  ["Payroll ID,Mon,Tue,Total to pay", ["E1,8,8,16"], [["normal 16"]]],
  ["Payroll ID,Yard hours,Lesson pay", ["E1,30,"], [["normal 30"]]],
  ["Payroll ID,Total hours worked,Less breaks,Hours payable", ["E1,42.5,2.5,40"], [["normal 40"]]],
  [
    "Payroll ID,Hours,Rate,Overtime,Rate (E),Total",
    ["E1,40,15,2,22.5,645"],
    [["normal 40", "overtime 2"]],
  ],
  // The holiday hours are what it pays for.
  [
    "Payroll ID,Hours,Holiday hours,Basic pay,Other pay,Total",
    ["E1,32,8,480,120,600"],
    [["normal 32", "holiday 8", "COLUMN_NOT_IMPORTED"]],
  ],
  [
    "Payroll ID,Hours,Reason",
    ["E1,37.5,Normal", "E2,30,Sick"],
    [["normal 37.5"], ["normal 30", "COLUMN_NOT_IMPORTED"]],
  ],
  [
    "Payroll ID,Description,Hours",
    ["E1,Basic,38", "E1,Time and a half,4", "E2,Basic,38", "E2,Hols,8"],
    [
      ["normal 38", "overtime 4"],
      ["normal 38", "holiday 8"],
    ],
  ],
  [
    "Payroll ID,Salary this month,Additional hours,Rate,Other pay,Total to pay",
    ["E4,2500,–,–,150,2650", "E1,–,62.5,15,–,937.5", "E2,–,40,15,–,600"],
    [["bonus 150"], ["overtime 62.5"], ["overtime 40"]],
  ],
  // Those of a year.
  ["Payroll ID,Salary,Car allowance,Gross pay", ["E4,30000,3600,33600"], [["COLUMN_NOT_IMPORTED"]]],
  [
    "Payroll ID,Overtime hours,Rate,Amount",
    ["E4,6,23.08,138.48", "E1,4,15,60"],
    [["overtime 6"], ["overtime 4"]],
  ],
  ["Payroll ID,Hours,Breaks,Net hours", ["E1,40,2.5,37.5"], [["normal 37.5"]]],
  [
    "Payroll ID,Library,Surgery,School,Total hours,Bonus",
    ["E1,12,10,8,30,", "E2,20,,,20,25"],
    [["normal 30"], ["normal 20", "bonus 25"]],
  ],
  [
    "Payroll ID,Monthly salary,Extra hours,Hourly rate,Extra hours pay,Gross pay",
    ["E4,2500,6,15.66,93.96,2593.96"],
    [["overtime 6"]],
  ],
  [
    "Payroll ID,What,Amount",
    ["E4,Overtime - 8 hours at £13.52,108.16", "E1,Holiday pay,85.08"],
    [["overtimePay 108.16"], ["bonus 85.08"]],
  ],
  [
    "Payroll ID,Hours,Miles,Mileage @ 45p",
    ["E1,150,120,54"],
    [["normal 150", "COLUMN_NOT_IMPORTED"]],
  ],
  [
    "Payroll ID,Property,Fee (ex VAT),Rate,Commission",
    ["E4,14 Grove Road,£4200.00,5%,£210", "E4,The Barn,£5600.00,5%,£280"],
    [["commission 490"]],
  ],
  ["Payroll ID,Tips this week", ["E4,24.50"], [["bonus 24.5"]]],
  ["Payroll ID,Hours worked,Wage", ["E1,38,570", "E2,40,600"], [["normal 38"], ["normal 40"]]],
  [
    "Payroll ID,Day,Start time,Finish time,Break,Hours",
    [
      "E1,Monday,8:30,17:00,30 mins,8",
      "E1,Tuesday,8:30,17:00,30 mins,8",
      "E2,Monday,9:00,15:00,,6",
    ],
    [["normal 16"], ["normal 6"]],
  ],
  [
    "Payroll ID,Hours @ plain,Hours @ 1.5,Hours @ 2",
    ["E1,39,2,0", "E2,39,0,3"],
    [
      ["normal 39", "overtime 2"],
      ["normal 39", "overtime 3"],
    ],
  ],
  [
    "Employee,Reg,OT1.5,OT2",
    ["Ann Lowe,140,3,2", "Tom Lowe,132,,"],
    [["normal 140", "overtime 3", "overtime 2"], ["normal 132"]],
  ],
  [
    "Employee,Total hours,Hours at basic,Hours at 1.5",
    ["Ann Lowe,144,140,4"],
    [["normal 140", "overtime 4"]],
  ],
  [
    "Employee,Single time,Time & half,Double time",
    ["Ann Lowe,140,3,2", "Tom Lowe,132,,"],
    [["normal 140", "overtime 3", "overtime 2"], ["normal 132"]],
  ],
  // Each week of a month has its own row.
  [
    "Week,Employee,Hours",
    ["1,Ann Lowe,38", "2,Ann Lowe,36", "1,Tom Lowe,20"],
    [["normal 74"], ["normal 20"]],
  ],
  // It can be the pay for the overtime beside it.
  [
    "Employee,Hours,Overtime x1.5,Extra pay",
    ["Ann Lowe,140,3,67.50"],
    [["normal 140", "overtime 3", "COLUMN_NOT_IMPORTED"]],
  ],
  // A holiday of £8 would be less than an hour's pay, and "£/hr" has no hours.
  [
    "Employee,£/hr,Actual hours,Saturday time and a half,Holiday,Gross pay",
    ["Ann Lowe,15,140,3,,2167.50", "Tom Lowe,15,132,,8,2100"],
    [
      ["normal 140", "overtime 3"],
      ["normal 132", "holiday 8"],
    ],
  ],
  ["Employee,Standard,Tips (card)", ["Ann Lowe,140,25"], [["normal 140", "bonus 25"]]],
  [
    "Employee,1.5 hours,Plain time,Leave hours",
    ["Ann Lowe,3,140,8"],
    [["normal 140", "overtime 3", "holiday 8"]],
  ],
  ["Employee,Item,£", ["Ann Lowe,Referral bonus,250"], [["bonus 250"]]],
  // "Reason" is that of the bonus, and not of the hours. 2p isn't double time.
  [
    "Employee,Hours,Hourly pay,Bonus @ 2p a word,Reason",
    ["Ann Lowe,140,15,50,Christmas bonus"],
    [["normal 140", "bonus 50"]],
  ],
  [
    "Employee,Hours,Hours at 2 Oak Street,Bonus Sep,Bonus Oct",
    ["Ann Lowe,140,6,30,40"],
    [["normal 140", "COLUMN_NOT_IMPORTED", "COLUMN_NOT_IMPORTED", "COLUMN_NOT_IMPORTED"]],
  ],
  // One remark for the holiday. The sub is as much as the hours, but it isn't where they were worked.
  [
    "Employee,Mon,Tue,Wed,Thu,Fri,Hrs,Hol (days),Less sub",
    ["Ann Lowe,8,8,8,8,H,32,1,", "Tom Lowe,8,8,8,8,8,40,,40"],
    [
      ["normal 32", "COLUMN_NOT_IMPORTED"],
      ["normal 40", "COLUMN_NOT_IMPORTED"],
    ],
  ],
  [
    "Employee,Hours worked,Less breaks,Hours to pay",
    ["Ann Lowe,150,10,140"],
    [["normal 140", "COLUMN_NOT_IMPORTED"]],
  ],
  ["Employee,Duration (h),Duration (decimal)", ["Ann Lowe,139:30,139.5"], [["normal 139.5"]]],
  [
    "Employee,Units,Rate,Amount,Description",
    ["Ann Lowe,130,15,1950,Hours", "Raj Lowe,1,200,200,Bonus"],
    [["normal 130"], ["bonus 200"]],
  ],
  // What the pay comes to is said beside it.
  ["Employee,Salary this month,Notes", ["Ann Lowe,£360.00,24 hours"], [["normal 24"]]],
  // Nobody asks who was away, and a title is no part of a name.
  [
    "Date,Staff,Start,Finish,Break (mins),Hours,Covering",
    [
      "12/10/2026,Ann Lowe,08:00,16:30,30,8,Tom",
      "13/10/2026,Ann Lowe,08:00,16:30,30,8,Sue",
      "14/10/2026,Mr T Lowe,08:00,13:00,0,5,Raj",
    ],
    [["normal 16"], ["normal 5"]],
  ],
  // The guests may have paid it to the house.
  [
    "Staff no,Hours,Net sales,Service charge",
    ["E1,120,4806.20,480.62"],
    [["normal 120", "COLUMN_NOT_IMPORTED"]],
  ],
])("%s: nothing has to be chosen", (headings, rows, pay) => {
  expect(paid([headings, ...rows])).toEqual(pay);
});

test.each([
  "Mon, Tue, Wed, Thu, Fri, Sat, Sun",
  "19/10/2026, 20/10/2026, 21/10/2026, 22/10/2026, 23/10/2026, 24/10/2026, 25/10/2026",
  "Mon 19/10, Tue 20/10, Wed 21/10, Thu 22/10, Fri 23/10, Sat 24/10, Sun 25/10",
  "19 Oct, 20 Oct, 21 Oct, 22 Oct, 23 Oct, 24 Oct, 25 Oct",
  "19-Oct-26, 20-Oct-26, 21-Oct-26, 22-Oct-26, 23-Oct-26, 24-Oct-26, 25-Oct-26",
  "Mon 19 Oct, Tue 20 Oct, Wed 21 Oct, Thu 22 Oct, Fri 23 Oct, Sat 24 Oct, Sun 25 Oct",
  "Monday 19th October, Tuesday 20th October, Wednesday 21st October, Thursday 22nd October, Friday 23rd October, Saturday 24th October, Sunday 25th October",
  "6, 7, 8, 9, 10, 11, 12",
  "Thu 22 Oct, Fri 23 Oct, Sat 24 Oct, Sun 25 Oct, Tue 27 Oct, Wed 28 Oct, Thu 29 Oct",
])("the hours of %s are paid without a question, with a total and without", (days) => {
  const headings = `Payroll No,Name,${days.replaceAll(", ", ",")}`;
  const rows = ["E1,Ann,8,8,8,8,8,,", "E2,Tom,,,7.5,7.5,,8,8"];
  expect(paid([headings, ...rows])).toEqual([["normal 40"], ["normal 31"]]);
  const withTotals = rows.map((row, at) => `${row},${[40, 31][at]}`);
  expect(paid([`${headings},Total`, ...withTotals])).toEqual([["normal 40"], ["normal 31"]]);
});

test("“BH” is a day of the holiday hours beside it, unless it says more or they aren't in the file", () => {
  const told = (cell: string, holiday: string) =>
    paid(["Payroll No,6,7,8,9,10,Hours worked,Holiday hours", `E1,8,8,8,H,${cell},24,${holiday}`]);
  for (const cell of ["BH", "B/H", "Bank holiday"])
    expect(told(cell, "16")).toEqual([["normal 24", "holiday 16"]]);
  expect(told("BH 8", "8")).toEqual([["normal 24", "holiday 8", "COLUMN_NOT_IMPORTED"]]);
  expect(told("BH double", "8")).toEqual([["normal 24", "holiday 8", "COLUMN_NOT_IMPORTED"]]);
  expect(told("BH", "")).toEqual([["normal 24", "COLUMN_NOT_IMPORTED", "COLUMN_NOT_IMPORTED"]]);
});

test("start and end belong to the day above them, however it is written", () => {
  const shifts = (days: readonly string[]) =>
    paid([
      `Payroll No,${days.flatMap((day) => [`${day} start`, `${day} end`]).join()}`,
      "E1,09:00,17:00,09:00,13:00",
    ]);
  expect(shifts(["Mon 19/10", "Tue 20/10"])).toEqual([["normal 12"]]);
  expect(shifts(["Mon 19 Oct", "Tue 20 Oct"])).toEqual([["normal 12"]]);
  expect(shifts(["19 Oct", "20 Oct"])).toEqual([["normal 12"]]);
});

test.each([
  ["Sick days", "2", "For sick pay, add the absence"],
  ["SSP days", "2", "For sick pay, add the absence"],
  ["Staff meals", "18", "or a deduction, is entered in the pay run"],
  ["Mileage @ 45p", "120", "under “Payments free of tax and NI”"],
  ["Overnight allowance", "£30.00", "under “Payments free of tax and NI”"],
  ["Nights out,Night out allowance", "3,90", "“Night out allowance” isn't imported"],
  ["On call", "2", "“On call” has numbers, but isn't imported"],
  ["Call-outs", "3", "“Call-outs” has numbers, but isn't imported"],
  ["Shift premium", "8", "“Shift premium” has numbers, but isn't imported"],
  ["Car allowance", "£25.00", "“Car allowance” has numbers, but isn't imported"],
  // £55 may be the price of each.
  ["Sleep-ins,Sleep-in pay", "4,55", "“Sleep-in pay” is paid once"],
  ["Call-outs,Call-out pay", "£30,£90", "“Call-out pay” is paid once"],
])("%s: %s is asked about, and the sentence names the way", (headings, cells, expected) => {
  for (const employee of ["E1", "E4"]) {
    const [person] = read([`Payroll ID,Hours,${headings}`, `${employee},40,${cells}`]);
    const told = person?.issues.filter(({ level }) => level === "warning") ?? [];
    expect(told.map((issue) => issueText(texts.en, issue))).toEqual([
      expect.stringContaining(expected),
    ]);
  }
});

test("the nights behind an allowance need no word, unless it can be the price of each", () => {
  const told = (heading: string) =>
    paid([`Payroll ID,Hours,Nights out,${heading}`, "E1,40,3,90"], { [heading]: amount })[0];
  const pay = ["normal 40", "bonus 90"];
  expect(told("Night out allowance @ £30")).toEqual([...pay, "AMOUNT_UNCLEAR"]);
  expect(told("Night out allowance")).toEqual([...pay, "COLUMN_NOT_IMPORTED", "AMOUNT_UNCLEAR"]);
});

test("basic pay in pounds is a salary or, at the hourly rate, what whole hours come to", () => {
  const headings = "Payroll ID,Basic pay,Overtime,Gross pay";
  const rows = ["E1,£840.00,,£840.00", "E2,£700.00,£63.00,£763.00", "E4,£2500.00,,£2500.00"];
  const needsHours =
    "“Basic pay” isn't paid to people with an hourly rate. Enter their hours in the pay run";
  expect(toldOf([headings, ...rows])).toEqual([[], [needsHours], []]);
  expect(paid([headings, ...rows])[0]).toEqual(["normal 56"]);
  // A year's pay comes to hours that nobody works in a month, and 150 can be hours.
  for (const pay of [7800, 150])
    expect(paid(["Payroll ID,Basic pay", `E1,${pay}`])).toEqual([["COLUMN_NOT_IMPORTED"]]);
});

test("days aren't paid as sick hours, also if that is chosen", () => {
  const chosen = { "Sick days": { target: "hours", kind: "sick" } } as const;
  const lines = ["Payroll ID,Hours,Sick days", "E1,18,2"];
  expect(paid(lines, chosen)).toEqual([["normal 18", "SICK_NO_DATES"]]);
  expect(paid(lines, { "Sick days": { target: "ignore" } })).toEqual([["normal 18"]]);
});

test("hours of sick days below “Type” aren't paid as worked", () => {
  const rows = ["E1,12/10/2026,Normal,7.5", "E1,13/10/2026,Sick,7.5"];
  const [ann] = paid(["Payroll ID,Date,Type,Hours", ...rows]);
  // The absence pays them.
  expect(ann).toEqual(["normal 7.5", "sick 7.5", "SICK_NO_ABSENCE"]);
  const unpaid = ["Payroll ID,Type,Hours", "E1,Normal,32", "E1,Unpaid leave,8", "E2,Normal,40"];
  expect(paid(unpaid)).toEqual([["normal 32"], ["normal 40"]]);
  // The hours of a month beside "Sick" were worked.
  const month = paid(["Payroll ID,Hours,Absence type", "E1,150,Sick", "E2,160,"]);
  expect(month).toEqual([["normal 150", "COLUMN_NOT_IMPORTED"], ["normal 160"]]);
});

test.each([
  ["days", "2", "1"],
  ["pounds", "112.50", "96"],
])("holidays that may be %s are asked about", (_unit, ...cells) => {
  const found = paid(["Staff No,Hours,Holiday", `E1,120,${cells[0]}`, `E2,140,${cells[1]}`]);
  expect(found).toMatchObject([{ 2: "HOURS_OR_MONEY" }, { 2: "HOURS_OR_MONEY" }]);
});

test("beside a salary, 1.5 below “Overtime rate” isn't a price", () => {
  const lines = (rate: string) => ["Payroll ID,Overtime hours,Overtime rate", `E4,4,${rate}`];
  expect(paid(lines("22.50"))).toEqual([["overtime 4"]]);
  expect(paid(lines("1.5"))).toEqual([["overtime 4", "MULTIPLIER_MISSING"]]);
});

test("overtime of which the file has only the pay is paid, unless that is the pay for the hours", () => {
  const column = ["Payroll ID,Pay type,Hours,Overtime pay", "E1,Basic,100,60"];
  const basic = ["normal 100", "overtimePay 60"];
  expect(paid(column, { "Overtime pay": amount }, { Basic: "normal" })).toEqual([basic]);
  const codes = ["Payroll ID,Pay type,Hours,Amount", "E1,Basic,100,1500", "E1,Overtime,,60"];
  expect(paid(codes)).toEqual([basic]);
  const sheet = ["Payroll ID,Hours,Overtime pay", "E1,10,150"];
  expect(paid(sheet, { "Overtime pay": amount })).toEqual([["normal 10", "BONUS_EQUALS_PAY"]]);
  // Beside two kinds of overtime, it is only compared with what they come to.
  const times = [
    "Payroll ID,Hours,OT x1.5,OT x2,Overtime pay",
    "E1,150,10,2,285",
    "E2,150,10,2,500",
  ];
  const hours = ["normal 150", "overtime 10", "overtime 2"];
  expect(paid(times, { "Overtime pay": amount })).toEqual([
    hours,
    [...hours, "COLUMN_NOT_IMPORTED"],
  ]);
});

test("overtime beside its pay is paid as the file says, to the penny", () => {
  const additionsIn = (lines: readonly string[], person: string) => {
    const [found] = read(lines).slice(-1);
    const built = buildApply({
      agg: found ?? null,
      emp: employees.find(({ _id }) => _id === person) as ImportEmployee,
      period,
    });
    expect(found?.issues).toEqual([]);
    const row = built.ok ? built.row : undefined;
    expect(row?.hourLines.flatMap(lineProblems)).toEqual([]);
    return row?.additions;
  };
  const sheet = ["Payroll ID,Monthly Salary,Overtime Hours,Overtime Pay,On Call Allowance"];
  const pay = (person: string, ...cells: string[]) =>
    additionsIn([...sheet, "E2,,8,180,", `${person},,${cells.join()}`], person);
  const nothing = { holidayPay: 0, bonus: 0, commission: 0 };
  for (const [person, hours, sum] of [
    ["E4", "9.5", "188.10"],
    ["E4", "7", "100"],
    ["E4", "7:20", "145.47"],
    ["E4", "0.25", "5.01"],
    ["E1", "6", "135"],
    ["E1", "7:20", "165"],
    // Their rate is newer in the file.
    ["E1", "6", "141.75"],
  ] as const)
    expect(pay(person, hours, sum, "")).toEqual({ ...nothing, overtimePay: Number(sum) });
  expect(pay("E4", "9.5", "188.10", "100")).toMatchObject({ overtimePay: 188.1, bonus: 100 });
  // 40 minutes are 0.67 hours.
  expect(pay("E1", "0:40", "10", "")).toMatchObject({ overtimePay: 10.05 });
  // Without hours, and in a sheet that says how often they count.
  expect(pay("E4", "", "60", "")).toMatchObject({ overtimePay: 60, bonus: 0 });
  const times = ["Payroll ID,Hours,Overtime x1.5,Overtime pay", "E1,160,6,135", "E4,,6,112.50"];
  expect(paid([...times, "E2,160,6,141.75"])).toEqual([
    ["normal 160", "overtime 6"],
    ["overtime 6"],
    // The second is shown only if the file's rates are paid.
    ["normal 160", "overtime 6", "RATE_DIFFERS", "OVERTIME_RATE"],
  ]);
  // Beside a salary, the rate is the whole one, perhaps rounded, or it says how often the overtime counts.
  const priced = ["Payroll ID,Overtime hours,Overtime rate,Overtime pay"];
  for (const [rate, sum] of [
    ["28.49", "185.19"],
    ["28.49", "185.15"],
    ["1.5", "185.15"],
  ])
    expect(additionsIn([...priced, `E4,6.5,${rate},${sum}`], "E4")).toEqual({
      ...nothing,
      overtimePay: Number(sum),
    });
  expect(paid([...priced, "E4,6,28.50,200"])).toEqual([["overtime 6", "COLUMN_NOT_IMPORTED"]]);
  // Another sum than the record and the sheet's own rate give is named.
  for (const [overtime, sum] of [
    ["Overtime x1.5", "180"],
    ["Overtime hours", "84"],
  ]) {
    const [ann] = paid([`Payroll ID,Hours,Rate,${overtime},Overtime pay`, `E1,160,15,6,${sum}`]);
    expect(ann?.slice(0, 3)).toEqual(["normal 160", "overtime 6", "RATE_DIFFERS"]);
  }
  // A salary has no rate for hours without their pay, and is paid all the same.
  const unpaid = ["Payroll ID,Hours,Overtime hours,Overtime pay", "E1,160,6,135", "E4,,6,"];
  expect(paid(unpaid)[1]).toEqual(["COLUMN_NOT_IMPORTED"]);
  expect(read(unpaid)[1]).toMatchObject({ hasOnlySalary: true });
});

test("somebody with a salary needs no hours: a word in their place keeps no bonus out", () => {
  const sheets = [
    ["Payroll ID,Basic hours,Bonus", "E2,40,", "CELL,150"],
    ["Payroll ID,Rate,Hours,Bonus", "E2,15,40,", "CELL,160,150"],
    ["Payroll ID,Date,Start,End,Bonus", "E2,12/10/2026,08:00,16:00,", "12/10/2026,CELL,,150"],
  ];
  const told = (person: string, cell: string) =>
    sheets.map(([headings = "", other = "", row = ""]) => {
      const lines = [headings, other, `${person},${row.replace("CELL", cell)}`];
      return paid(lines)[1];
    });
  for (const cell of ["Salary", "Salaried", "Fixed salary", "as normal", "n/a"])
    expect(told("E4", cell)).toEqual([["bonus 150"], ["bonus 150"], ["bonus 150"]]);
  const withRemark = ["bonus 150", "COLUMN_NOT_IMPORTED"];
  for (const cell of ["see note", "4o"])
    expect(told("E4", cell)).toEqual([withRemark, withRemark, withRemark]);
  const [raj] = read(["Payroll ID,Hours,Bonus", "E4,Salary,", "E2,40,"]);
  expect(raj).toMatchObject({ hasOnlySalary: true, issues: [] });
  // A rise in another row is named all the same.
  const twoRows = ["Payroll ID,Hours,Salary,Bonus", "E4,Salary,2600,", "E4,Salary,,150"];
  expect(paid(twoRows)).toEqual([["bonus 150", "PAY_DIFFERS"]]);
  // Their bonus can't be read, and whoever is paid by the hour needs the hours.
  expect(paid(["Payroll ID,Hours,Bonus", "E2,40,20", "E4,,see note"])).toHaveLength(1);
  expect(told("E1", "Salary")).toEqual([undefined, undefined, undefined]);
});

test("a sheet of pay never pays a salary twice", () => {
  const lines = ["Payroll ID,Monthly salary,Basic Pay,Bonus,Total Pay", "E4,2500,2500,150,2650"];
  expect(paid(lines)).toEqual([["bonus 150"]]);
  expect(paid(lines, { "Basic Pay": amount })).toEqual([["bonus 150"]]);
  expect(paid(lines, { "Total Pay": amount })).toEqual([["bonus 150"]]);
  const commissions = ["Payroll ID,March,April,Total", "E4,300,200,500"];
  expect(paid(commissions, { Total: amount })).toEqual([["PAY_DIFFERS"]]);
  // A salary has no hours that the total could come to.
  const [raj] = read(["Payroll ID,Commission,Total", "E4,150,2750"], { Total: amount });
  expect(raj?.issues.map((issue) => issueText(texts.en, issue))).toEqual([
    expect.stringContaining("£2,750.00 in the file, but £2,650.00"),
  ]);
  // Nobody has to choose anything for "Amount".
  const salaries = ["E4,Raj,2500", "E4,Raj,2700", "E4,Raj,200"].flatMap((row) =>
    paid(["Works No,Name,Amount", row]),
  );
  expect(salaries).toEqual([[], ["PAY_DIFFERS"], ["bonus 200"]]);
  const withExpenses = ["Works No,Name,Expenses,Total", "E4,Raj,46.80,2546.80"];
  expect(paid(withExpenses, { Total: amount, Expenses: { target: "ignore" } })).toEqual([
    ["PAY_DIFFERS"],
  ]);
});

test.each<[string, string, boolean]>([
  ["Monthly salary,Hours,Commission,Bonus,Total pay", "2500,,,,2500", true],
  ["Regular hours,Overtime 1.5,Salary,Gross pay", ",,2500,2500", true],
  ["Hours", "160", true],
  ["Amount", "2500", true],
  ["Hours,Holiday hours", "152,8", true],
  ["Hours,Gross pay", ",2500", true],
  // Whoever has a payment of their own joins the run for it.
  ["Monthly salary,Hours,Commission,Bonus,Total pay", "2500,,185.50,,2685.50", false],
  ["Hours,Salary", ",", false],
  ["Hours,Salary", "0,0", false],
])("%s: %s is a salary and nothing else: %s", (headings, cells, expected) => {
  const people = ["E4,Raj", "E1,Ann"].map((person) => `${person},${cells}`);
  const found = read([`Payroll ID,Name,${headings}`, ...people]);
  expect(found.map(({ hasOnlySalary = false }) => hasOnlySalary)).toEqual([expected, false]);
});

test("a salary beside somebody else's name is left to the clerk", () => {
  const [raj] = read(["Payroll ID,Name,Salary", "E4,Peter Smith,2500"]);
  expect(raj).toMatchObject({ issues: [{ code: "NAME_DIFFERS" }] });
  expect(raj).toMatchObject({ hasOnlySalary: false });
});

test.each(["Gross pay October", "Salary this month", "Wages"])(
  "%s is compared with a salary, whether it is chosen as an amount or not",
  (source) => {
    const told = (pay: string, chosen?: Chosen) =>
      paid([`Payroll ID,Name,${source}`, `E4,Raj,${pay}`], chosen);
    for (const chosen of [{}, { [source]: amount }]) {
      const pays = ["2500", "2272.73", "2800", "60"].flatMap((pay) => told(pay, chosen));
      expect(pays).toEqual([[], ["PAY_DIFFERS"], ["PAY_DIFFERS"], ["PAY_DIFFERS"]]);
    }
    expect(told("2800", { [source]: { target: "ignore" } })).toEqual([[]]);
    // Somebody paid by the hour has no salary to compare.
    expect(paid([`Payroll ID,${source}`, "E1,910"])).toEqual([["COLUMN_NOT_IMPORTED"]]);
  },
);

/** Everybody has £2,500.00 a month. */
const office = { salaryType: "fixed", fixedSalary: 30_000 };

test.each(["Amount", "Pay this month", "Monthly", "This month", "Gross pay", "Total"])(
  "“%s” has the salaries if most people have their own there, and nothing is paid on top",
  (source) => {
    // A day unpaid, and a rise.
    const file = [`Payroll ID,${source}`, "E1,2500", "E2,2500", "E3,2384.62", "E4,2600"];
    for (const chosen of [{}, { [source]: amount }]) {
      const told = [[], [], ["PAY_DIFFERS"], ["PAY_DIFFERS"]];
      expect(paid(file, chosen, {}, office)).toEqual(told);
      const people = read(file, chosen, {}, office);
      expect(people.every(({ hasOnlySalary }) => hasOnlySalary)).toBe(true);
    }
  },
);

test.each<[string, string[], string[][]]>([
  ["Bonus,Gross pay", [",2500", "350,2850", ",2384.62"], [[], ["bonus 350"], ["PAY_DIFFERS"]]],
  [
    "Annual salary,Monthly,Bonus,Gross",
    ["30000,2500,,2500", "30000,2500,500,3000"],
    [[], ["bonus 500"]],
  ],
  [
    "Pay this month,Mileage,Tips",
    ["2500,£20,", "2520,£20,5"],
    [["COLUMN_NOT_IMPORTED"], ["bonus 5", "COLUMN_NOT_IMPORTED"]],
  ],
  [
    "Status,Usual salary,Commission (Oct),Extra pay this month,What for",
    ["Active,2500,200,120,Open day", "Active,2500,,,"],
    [["commission 200", "bonus 120"], []],
  ],
  ["Hours,Amount", ["160,2500", "150,2384.62"], [[], ["PAY_DIFFERS"]]],
  ["Salary,Sick,Holiday,Holiday £", ["2500,0,2,", "2500,,,90"], [[], ["COLUMN_NOT_IMPORTED"]]],
  // The month's pay is that of the new salary.
  ["Old salary,New salary,October pay", ["30000,30900,2575"], [["PAY_DIFFERS"]]],
  [
    "Description,Amount",
    ["Client referral bonus,£250", "Mileage 84 miles at 45p,£37.80", "Bonus already paid,£50"],
    [["bonus 250"], ["COLUMN_NOT_IMPORTED"], ["COLUMN_NOT_IMPORTED"]],
  ],
  // £400.00 would be missing without a word.
  ["Salary,Gross pay", ["2500,2900"], [["PAY_DIFFERS"]]],
  // A month's pay as a bonus.
  ["Bonus", ["2500", "2500"], [["bonus 2500"], ["bonus 2500"]]],
  ["Amount", ["200", "900"], [["bonus 200"], ["bonus 900"]]],
  // Nobody else shows what the column is.
  ["Amount", ["2384.62"], [["bonus 2384.62", "BONUS_EQUALS_PAY"]]],
])("salaried people below “%s”: %j", (headings, rows, pay) => {
  const people = rows.map((row, index) => `E${index + 1},${row}`);
  expect(paid([`Payroll ID,${headings}`, ...people], {}, {}, office)).toEqual(pay);
});

test("in a column of salaries, whoever is paid by the hour needs hours", () => {
  const [, ann] = read(["Payroll ID,This month", "E4,2500", "E1,900"]);
  expect(ann?.issues.map((issue) => issueText(texts.en, issue))).toEqual([
    "“This month” isn't paid to people with an hourly rate. Enter their hours in the pay run",
  ]);
  const amounts = ["Payroll ID,Hours,Amount", "E4,,2500", "E1,60,900", "E2,60,840", "E3,,900"];
  expect(paid(amounts)).toEqual([[], ["normal 60"], ["normal 60", "PAY_DIFFERS"], ["bonus 900"]]);
  const halves = ["Payroll ID,Amount", "E4,1250", "E4,1250", "E1,900"];
  expect(paid(halves)).toEqual([["ROWS_ADDED"], ["bonus 900"]]);
});

test("beside commissions, a basic pay as on record needs no word, and days of holiday only a note", () => {
  const shop = ["Emp No,Name,Basic,Commission,Holidays taken (days),Unpaid holiday (days)"];
  expect(paid([...shop, "E4,Raj,2500,345.60,5,"])).toEqual([["commission 345.6"]]);
  expect(paid([...shop, "E4,Raj,2500,0,2,"])).toEqual([[]]);
  const [away] = read([...shop, "E4,Raj,2500,0,2,"]);
  expect(away?.issues.map((issue) => issueText(texts.en, issue))).toEqual([
    "Note in the file: “Holidays taken (days): 2” — to count these days, choose “Holiday” in the payment",
  ]);
  expect(paid([...shop, "E4,Raj,2500,0,,2"])).toEqual([["COLUMN_NOT_IMPORTED"]]);
  const [raj] = read([...shop, "E4,Raj,2600,50,,"], { Basic: amount });
  expect(raj?.issues.map((issue) => issueText(texts.en, issue))).toEqual([
    expect.stringContaining("£2,600.00 in the file, but £2,500.00 by the employee's record"),
  ]);
});

test.each([
  ["Salary", "2500", "2600"],
  ["Monthly salary", "2500", "2600"],
  ["Annual salary", "30000", "31200"],
  ["Basic", "2500", "2600"],
  ["Basic pay", "2500", "2600"],
  ["Monthly pay", "2500", "2600"],
])("a rise below “%s” is named, whatever else the file has", (source, usual, raised) => {
  const sheets = [
    [source, ""],
    [`${source},Bonus,Gross pay`, ",50,2550"],
    [`${source},Bonus,Gross pay`, ",,2500"],
    [`Hours,${source}`, ""],
  ];
  const told = (salary: string, chosen: Chosen = {}) =>
    sheets.map(([headings = "", others = ""]) => {
      const row = headings.startsWith("Hours") ? `160,${salary}` : `${salary}${others}`;
      const [raj] = read([`Payroll ID,${headings}`, `E4,${row}`], chosen);
      return raj?.issues.map(({ code }) => code).join();
    });
  expect(told(usual)).toEqual(["", "", "", ""]);
  expect(told(raised)).toEqual(["PAY_DIFFERS", "PAY_DIFFERS", "PAY_DIFFERS", "PAY_DIFFERS"]);
  expect(told(raised, { [source]: { target: "ignore" } })).toEqual(["", "", "", ""]);
  const total = [`Payroll ID,${source},Gross pay`, `E4,${raised},2600`];
  expect(paid(total, { "Gross pay": amount })).toEqual([["PAY_DIFFERS"]]);
  const withNew = (salary: string) =>
    paid([`Payroll ID,${source},New salary`, `E4,${usual},${salary}`]);
  expect([withNew(usual), withNew(raised)]).toEqual([[[]], [["PAY_DIFFERS"]]]);
  const inRows = (...salaries: string[]) =>
    paid([`Payroll ID,${source}`, ...salaries.map((salary) => `E4,${salary}`)]);
  const half = String(Number(usual) / 2);
  expect([inRows(usual, usual), inRows(half, half)]).toEqual([[[]], [[]]]);
  expect(inRows(raised, raised)).toEqual([["PAY_DIFFERS"]]);
  // The record has an hourly rate.
  expect(paid([`Payroll ID,${source},Bonus`, `E1,${usual},50`])).toEqual([
    ["bonus 50", "COLUMN_NOT_IMPORTED"],
  ]);
});

test.each([
  ["Pay rise from 1 January (was £30000)", "31200,2600", true],
  ["New salary £2600 a month from January", "31200,2600", true],
  // The file has the old salary, or the note says more.
  ["Pay rise from 1 January", "30000,2500", false],
  ["Pay rise to £33000 from 1 January", "31200,2600", false],
  ["Pay rise backdated to October", "31200,2600", false],
  ["Pay rise and £200 bonus", "31200,2600", false],
])(
  "“%s” beside %s is only quoted, as the salary has a remark of its own: %s",
  (note, pay, isQuoted) => {
    const cells = ["Payroll ID,Annual salary,Monthly salary,Comments", `E4,${pay},NOTE`];
    const [raj] = read(cells.map((line) => line.replace("NOTE", note)));
    const codes = raj?.issues.map(({ code }) => code) ?? [];
    expect(codes.includes("COLUMN_NOT_IMPORTED")).toBe(!isQuoted);
    expect(codes.includes("NOTES")).toBe(isQuoted);
  },
);

test.each<[string, string, number | undefined]>([
  ["Annual salary", "31200", 31_200],
  ["Salary", "31200", 31_200],
  ["New salary", "2600", 31_200],
  ["New salary", "2666.67", 32_000],
  ["Annual salary,Monthly salary", "31200,2600", 31_200],
  ["Monthly salary,Annual salary", "2600,31200", 31_200],
  ["Old salary,New salary", "30000,31200", 31_200],
  // These can be pay for this month alone, or for part of it.
  ["Monthly salary", "2600", undefined],
  ["Salary", "1300", undefined],
  ["New salary", "1300", undefined],
  ["Gross pay", "2600", undefined],
  ["Annual salary,Monthly salary", "31200,1300", undefined],
  // Somebody works less than full time.
  ["Annual salary,Monthly salary", "37500,2500", undefined],
  ["Annual salary,FTE", "37500,0.8", undefined],
  ["Annual salary (FTE)", "37500", undefined],
  ["Salary,Days per week", "37500,4", undefined],
  ["Annual salary,Contracted hours", "37500,30", undefined],
  ["Annual salary,Monthly salary,Hours", "31200,2600,162.5", 31_200],
  // It is due from another month, or for a part of this one.
  ["New salary,Effective from", "31200,1 October 2026", 31_200],
  ["New salary,Effective from", "31200,01/11/2026", undefined],
  ["Salary,Effective date", "31200,16/10/2026", undefined],
  ["New salary,Notes", "31200,From 1 August", undefined],
  ["New salary from January", "31200", undefined],
  ["Name,Annual salary", "Peter Smith,31200", undefined],
])("%s: %s is a new salary of %s a year", (headings, cells, expected) => {
  const [raj] = read([`Payroll ID,${headings}`, `E4,${cells}`]);
  expect(newSalaryIn(raj?.issues ?? [])).toBe(expected);
});

test("a new salary or a day off in a list of changes doesn't keep the salary out of the run", () => {
  for (const row of ["New salary,31200", "Unpaid leave,1 day"]) {
    const [raj] = read(["Payroll ID,Change,Amount", `E4,${row}`]);
    expect(raj).toMatchObject({ entries: [], hasOnlySalary: true });
  }
});

test("a part of the month's salary is named, also for starters and leavers: the run has all of it. A total isn't", () => {
  const told = (salary: string, record: object) =>
    paid(["Payroll ID,Salary", `E4,${salary}`], {}, {}, record)[0]?.join();
  const leavingDetails = { status: true, dateOfLeaving: "2026-10-16" };
  const records = [{}, { dateStarted: "2026-10-12" }, { leavingDetails }];
  expect(records.map((record) => told("1300", record))).toEqual(records.map(() => "PAY_DIFFERS"));
  expect(paid(["Payroll ID,Bonus,Gross salary", "E4,100,2600"])).toEqual([["bonus 100"]]);
  expect(paid(["Payroll ID,Bonus,Gross salary", "E4,100,2700"])).toEqual([
    ["bonus 100", "PAY_DIFFERS"],
  ]);
});

test("a row of sums below the pay is nobody's, also without the word “Total”", () => {
  const hotel = [
    "Emp No,Name,Basic Pay,Bonus,Gross Pay",
    "E4,Raj,2500,100,2600",
    "E1,Ann,1040,,1040",
  ];
  expect(paid([...hotel, ",,3540,100,3640"])).toEqual([["bonus 100"], ["COLUMN_NOT_IMPORTED"]]);
  const salaries = ["Payroll ID,Name,Salary,Bonus", "E4,Raj,2500,50", "E4,Raj,2500,", ",,5000,50"];
  expect(paid(salaries)).toEqual([["bonus 50"]]);
});

test("a list of changes can have a column for what is added, and one for what is taken off", () => {
  const file = [
    "Payroll ID,Reason,Add to pay,Take off pay",
    "E4,Unpaid leave 13 October,,96.00",
    "E1,Completions,87.36,",
  ];
  expect(paid(file)).toEqual([["COLUMN_NOT_IMPORTED"], ["bonus 87.36"]]);
  expect(toldOf(file)[0]).toEqual([
    expect.stringMatching(/^“Unpaid leave 13 October, £96.00” isn't taken off the pay/u),
  ]);
});

test("what explains a new salary needs no word", () => {
  const review = "Payroll ID,Old salary,Increase,Increase %,New salary,New monthly";
  expect(paid([review, "E4,30000,900,0.03,30900,2575"])).toEqual([["PAY_DIFFERS"]]);
});

test.each([
  // The days have no overtime, so it may come on top of the total.
  ["8,8,8,8,8,,40,3", ["normal 37", "overtime 3", "HOURS_INCLUDED"]],
  ["8,8,8,8,11,,43,3", ["normal 40", "overtime 3"]],
  ["8,8,8,8,8,4,44,4", ["normal 40", "overtime 4"]],
  ["8,8,8,8,8,,40,", ["normal 40"]],
])("whether the total has the overtime beside these days: %s", (cells, expected) => {
  const headings = "Payroll ID,Mon,Tue,Wed,Thu,Fri,Sat,Total hours worked,O/T x1.5";
  expect(paid([headings, `E1,${cells}`])).toEqual([expected]);
});

test("a note with the salary asks for it", () => {
  const [raj] = read(["Payroll ID,Hours,Notes", "E4,,Salary £2500", "E1,40,"]);
  expect(raj).toMatchObject({ hasOnlySalary: true });
});

test("whoever has no extras in a list of them still has a salary", () => {
  const file = ["Payroll ID,Name,On-call £,Mileage £", "E4,Raj,,", "E2,Tom,20,"];
  expect(read(file)[0]).toMatchObject({ hasOnlySalary: true, issues: [] });
  const pay = ["Payroll ID,Name,Bonus,Gross pay", "E4,Raj,,", "E2,Tom,20,620"];
  expect(read(pay)[0]).toMatchObject({ hasOnlySalary: false });
});

test.each([
  ["Everyone else as January", true],
  ["No changes for anyone else", true],
  ["All other staff: same as last month", true],
  ["Everyone else: pay rise of 3%", false],
  ["No changes to rest breaks", false],
  ["Thanks everyone", false],
])("“%s” below a list of changes: the other salaries are due: %s", (line, areDue) => {
  const file = ["Payroll ID,Change,Amount", "E1,Bonus,50", `${line},,`];
  const monthly = read(file, {}, {}, { payrollType: "M1" });
  // Raj is the only one with a salary.
  expect(monthly.slice(1).map(({ name }) => name)).toEqual(areDue ? ["Raj Lowe"] : []);
  expect(monthly.slice(1).every(({ hasOnlySalary }) => hasOnlySalary)).toBe(true);
  expect(read(file, {}, {}, { payrollType: "W1" })).toHaveLength(1);
});

test("a holiday beside a salary needs no answer", () => {
  const notes = [
    "On holiday 10-14 Oct",
    "Annual leave",
    "Unpaid leave 10-14 Oct",
    "Leaves 30 Oct",
    "Holiday pay owed",
  ];
  const told = (id: string) =>
    notes.map((note) => paid(["Payroll ID,Bonus,Notes", `${id},50,${note}`])[0]?.length === 2);
  expect(told("E4")).toEqual([false, false, true, true, true]);
  expect(told("E1")).toEqual([true, true, true, true, true]);
});

test.each([
  [
    "E4,,180,500,38.70",
    ["Sat 8th", "Bonus for Q2 fees", "86 miles", "6 hrs extra", "£500 for June"],
    [],
  ],
  [
    "E1,40,,,",
    ["Covered for Jan", "40 hrs", "swap with Ann", "Left early on Friday", "Tax return season"],
    ["3 hrs extra", "£500 bonus", "sick on Friday", "2 extra hours", "86 miles", "2 sleep-ins"],
  ],
])("a note that explains “%s” is only quoted", (pay, notes, more) => {
  const told = (note: string) => {
    const [person] = read(["Payroll ID,Hours,Overtime £,Bonus,Mileage,Notes", `${pay},${note}`]);
    const issues = person?.issues.filter(({ params }) => JSON.stringify(params).includes(note));
    return issues?.map((issue) => `${issue.level}: ${issueText(texts.en, issue)}`);
  };
  for (const note of notes) expect(told(note)).toEqual([`info: Note in the file: “${note}”`]);
  const ofPay = ["unpaid day off 14th", "do not pay", "£20 sub", "from last week"];
  const others = [...ofPay, "left 14 Aug", "started Weds", "SMP from 7 Sep", "new bank account"];
  for (const note of [...others, ...more, "new salary from 1 August", "hol Friday?"])
    expect(told(note)).toEqual([expect.stringMatching(/^warning: “.*” isn't imported/u)]);
});

test.each([
  ["Salary", true],
  ["Salary as usual", true],
  ["As usual", true],
  ["Salaried", true],
  ["Normal pay", true],
  ["Weekly wage", true],
  ["Same as last week", true],
  ["No change", true],
  ["", false],
  ["See me", false],
  ["Full time", false],
  ["Salary?", false],
  ["No salary", false],
  ["Salary from last week", false],
])("“%s” in the notes of an empty row asks for the salary: %s", (note, expected) => {
  const rows = ["Office,E4,,,,NOTE", "Kitchen,E1,40,,8,", "Kitchen,E2,,,,NOTE"];
  const sheet = ["Dept,Payroll ID,Hours,Sick days,Tips,Notes", ...rows];
  const [raj, ann, tom] = read(sheet.map((line) => line.replace("NOTE", note)));
  expect(raj).toMatchObject({ hasOnlySalary: expected, ...(expected && { issues: [] }) });
  expect([ann?.issues, tom?.entries]).toEqual([[], []]);
});

test.each([
  ["includes", 156],
  ["leaves out", 148],
])("beside basic hours, a total that %s the holiday needs no question", (_case, total) => {
  const lines = ["Payroll ID,Basic Hrs,Training,A/L Hrs,Total Hrs", `E1,144,4,8,${total}`];
  const hours = { target: "hours" } as const;
  const chosen = { "Basic Hrs": hours, Training: hours, "A/L Hrs": hours, "Total Hrs": hours };
  expect(paid(lines, chosen)).toEqual([["normal 148", "holiday 8"]]);
});

test("holiday pay that is rolled up is paid by the record, which the sentence says", () => {
  const lines = ["Payroll ID,Hours,Holiday pay (12.07%),Total to pay", "E1,40,72.42,672.42"];
  expect(paid(lines, {}, {}, { holidayBasis: "rolledUp" })).toEqual([["normal 40"]]);
  const [ann] = read(lines);
  expect(ann?.issues.map((issue) => issueText(texts.en, issue))).toEqual([
    expect.stringContaining("choose “Rolled up” as the holiday pay in the employee's record"),
  ]);
});

test("a share of the service charge isn't a sum, and the hours are paid", () => {
  const lines = ["Payroll ID,Hours,Service charge,Bonus", "E1,40,10%,Y", "E2,30,5%,N"];
  const shares = ["10%", "5%"].map((text) => expect.objectContaining({ text }));
  const people = read(lines);
  expect(people.map(({ issues: [first] }) => first?.params)).toEqual(shares);
  expect(people.every(({ applicable }) => applicable)).toBe(true);
});

test("tax codes and NI letters need no word", () => {
  const lines = ["Payroll ID,Tax,NI Cat,Hours", "E1,1257L,A,173.33", "E2,BR,B,40"];
  expect(paid(lines)).toEqual([["normal 173.33"], ["normal 40"]]);
});

test.each([
  ["173.33", false],
  ["7:20", true],
  ["7:30", false],
])("hours of %s are rounded: %s", (hours, isRounded) => {
  const found = read(["Payroll ID,Hours", `E1,${hours}`]) as unknown as PreviewEmployee[];
  expect(hasRoundedMinutes(found)).toBe(isRounded);
});

test("each shift of a day is paid, and a break is taken off by its times", () => {
  const split = [
    "Payroll ID,Date,Lunch start,Lunch finish,Evening start,Evening finish",
    "E1,12/10/2026,10:00,15:00,18:00,22:00",
    "E1,13/10/2026,10:00,15:00,,",
    "E2,12/10/2026,,,17:00,23:30",
  ];
  expect(paid(split)).toEqual([["normal 14"], ["normal 6.5"]]);
  const breaks = [
    "Payroll ID,Date,Start,Lunch out,Lunch in,Finish",
    "E1,12/10/2026,09:00,12:30,13:00,17:00",
    "E1,13/10/2026,09:00,,,13:00",
    "E2,12/10/2026,09:00,12:30,13:15,17:00",
  ];
  expect(paid(breaks)).toEqual([["normal 11.5"], ["normal 7.25"]]);
});

const clinics = [
  "Clinic date,Payroll ID,Hours,Rate per hour,Amount due",
  "10/10/2026,E1,4,£45.00,£180.00",
  "10/10/2026,E2,4.5,£18.00,£81.00",
  "24/10/2026,E2,4,£18.00,£72.00",
  ",Total,12.5,,£333.00",
];

test("an amount for extra work is paid on top of a salary once it is chosen, and “Clinic date” is the day", () => {
  const chosen = { "Amount due": amount };
  expect(paid(clinics, {}, {}, office)).toEqual([["COLUMN_NOT_IMPORTED"], ["COLUMN_NOT_IMPORTED"]]);
  expect(paid(clinics, chosen, {}, office)).toEqual([["bonus 180"], ["bonus 153"]]);
  // "Amount" alone was chosen by nobody: it could be what the salary pays.
  const named = clinics.map((line) => line.replace("Amount due", "Amount"));
  expect(paid(named, {}, {}, office)).toEqual([["COLUMN_NOT_IMPORTED"], ["COLUMN_NOT_IMPORTED"]]);
});

test.each(["Gross", "Amount due", "Amount"])(
  "beside everybody's hours and rates, the salary below “%s” isn't paid on top, also if it is chosen",
  (source) => {
    const wages = [`Payroll ID,Hours,Rate,${source}`, "E1,150,15,2250", "E4,160,15.63,2500"];
    for (const chosen of [{}, { [source]: amount }]) {
      const [ann, raj] = read(wages, chosen);
      expect(ann?.entries[0]).toMatchObject({ kind: "normal", centi: 15_000 });
      expect(raj).toMatchObject({ applicable: false, hasOnlySalary: true });
    }
    expect(paid(wages)).toEqual([["normal 150"], []]);
  },
);

test("extra hours beside a salary are named, unless the file has their price", () => {
  const shifts = [
    "Date,Payroll ID,Start,Finish,Break (mins),Hours",
    "12/10/2026,E1,08:00,16:30,30,8",
    "22/10/2026,E4,09:00,15:00,30,5.5",
    "23/10/2026,E4,09:00,13:00,0,4",
  ];
  const told = (...file: Parameters<typeof read>) =>
    read(...file)
      .at(-1)
      ?.issues.map((issue) => issueText(texts.en, issue));
  const sentence = expect.stringMatching(/^These 9.5 extra hours aren't paid/u);
  for (const title of ["Extra hours January", "Overtime w/e 1 Nov", "Additional hours claim form"])
    expect(told(shifts, {}, {}, {}, title)).toContainEqual(sentence);
  for (const title of ["", "Timesheets October", "Hours and overtime", "Hours incl. overtime"])
    expect(told(shifts, {}, {}, {}, title)).not.toContainEqual(sentence);
  const normal = { target: "hours", kind: "normal" } as const;
  const sheet = ["Payroll ID,Basic hours,Extra hours,Bonus", "E1,150,4,", "E4,160,9.5,50"];
  expect(told(sheet, { "Extra hours": normal })).toEqual([sentence]);
  expect(paid(sheet, { "Extra hours": normal })).toEqual([
    ["normal 154"],
    ["bonus 50", "COLUMN_NOT_IMPORTED"],
  ]);
  const priced = ["Payroll ID,Hours,Rate", "E4,9.5,12.75"];
  expect(paid(priced, {}, {}, {}, "Extra hours")).toEqual([["overtime 9.5"]]);
  expect(paid(priced)).toEqual([[]]);
});

test.each(["Annual leave", "No show", "Unpaid leave"])(
  "“%s” is said of that person, whatever the column is called",
  (text) => {
    const rows = ["E1", "E2", "E3"].map((id) => `${id},12/10/2026,Mill St,8`);
    const rota = (heading: string) => [
      `Payroll ID,Date,${heading},Hours`,
      ...rows,
      `E1,13/10/2026,${text},8`,
    ];
    expect(toldOf(rota("Client"))).toEqual([[expect.stringContaining(text)], [], []]);
  },
);

test("sick days without dates need no word once an absence covers as many", () => {
  const sheet = ["Payroll ID,Hours,Sick (days)", "E1,8,2"];
  const told = (start: string, end: string) => {
    const record = { statutorySickPay: { absences: [{ start, end }] } };
    return paid(sheet, {}, {}, record)[0];
  };
  expect(told("2026-10-14", "2026-10-15")).toEqual(["normal 8"]);
  expect(told("2026-10-14", "2026-10-14")).toEqual(["normal 8", "SICK_NO_DATES"]);
  expect(told("2026-09-14", "2026-09-15")).toEqual(["normal 8", "SICK_NO_DATES"]);
});

test.each([
  ["Days sick,Sick from,Sick to,Reason", "5,12/10/2026,16/10/2026,Flu"],
  ["First day sick,Last day of sickness", "12/10/2026,16/10/2026"],
  ["Sick days,From,To", "5,2026-10-12,2026-10-16"],
  ["Days sick,First day off,Back at work", "5,12/10/2026,17/10/2026"],
  ["Absence type,Absence start,Absence end date", "Sick,12/10/2026,16/10/2026"],
])("“%s” are the days of the absence to add", (headings, cells) => {
  const sheet = [`Payroll ID,Hours,${headings}`, "E1,150", `E2,0,${cells}`];
  const missing = "Sick on 12/10/2026 – 16/10/2026, but no absence is recorded";
  expect(toldOf(sheet)).toEqual([[], [missing]]);
  const absences = [{ start: "2026-10-12", end: "2026-10-16" }];
  expect(toldOf(sheet, {}, {}, { statutorySickPay: { absences } })).toEqual([[], []]);
});

test.each<[string, Chosen]>([
  ["Shift type", {}],
  // Nobody was sick when it was chosen.
  ["Shift type", { "Shift type": { target: "ignore" } }],
  ["Client", {}],
  ["Category", {}],
  ["Notes", {}],
])("planned hours beside “Sick” aren't paid without a word: below “%s”", (heading, chosen) => {
  const rota = (hours: number) => [
    `Payroll ID,Date,${heading},Hours`,
    "E1,12/10/2026,Care,8",
    ...["E1,13/10/2026,Sick", "E1,14/10/2026,Off sick"].map((row) => `${row},${hours}`),
    "E1,15/10/2026,Care,8",
  ];
  const told = (hours: number, record = {}) => toldOf(rota(hours), chosen, {}, record)[0]?.join();
  const days = "Sick on 13/10/2026 – 14/10/2026, but";
  expect(told(8)).toContain(`${days} 16 hours of that time are paid as work. If they weren't`);
  expect(told(0)).toContain(`${days} no absence is recorded`);
  const recorded = (payMode: string) => {
    const absences = [{ start: "2026-10-13", end: "2026-10-14", payMode }];
    return { statutorySickPay: { absences } };
  };
  const hoursOf = (payMode: string) => paid(rota(8), chosen, {}, recorded(payMode)).join();
  expect(hoursOf("deduct")).toMatch(/^normal 16,sick 16/u);
  expect(hoursOf("company")).toMatch(/^normal 32/u);
  // These were worked before somebody went home, or are a week's.
  for (const hours of [3, 24]) {
    expect(told(hours)).toContain("isn't imported");
    expect(paid(rota(hours), chosen, {}, recorded("deduct"))[0]?.[0]).toBe(
      `normal ${16 + 2 * hours}`,
    );
  }
});

const PAID_VISIT = "“Sick” isn't imported (Visit type), so the hours beside it are paid as work";

test.each<[string, readonly string[], string, string?]>([
  ["two visits", ["Sickness,4", "Off sick,4"], "normal 8,sick 8"],
  ["three visits", ["Sick,2.5", "Sick,2.5", "Sick,2.5"], "normal 8,sick 7.5"],
  ["work before it", ["Care,4", "Sick,4"], "normal 16", PAID_VISIT],
  ["work after a long visit", ["Sick,8", "Care,2"], "normal 18", PAID_VISIT],
  ["a short visit alone", ["Sick,4"], "normal 12", PAID_VISIT],
  ["more than a day", ["Sick,8", "Sick,7"], "normal 23", PAID_VISIT],
])("all visits of a day show whether it was a sick day: %s", (_, visits, pay, sentence) => {
  const [first = "", ...others] = visits.map((visit) => `E1,13/10/2026,${visit}`);
  const usual = ["E1,12/10/2026,Care,8", "E2,13/10/2026,Care,8"];
  const rota = ["Payroll ID,Date,Visit type,Hours", first, ...usual, ...others];
  const absences = [{ start: "2026-10-13", end: "2026-10-13" }];
  const recorded = { statutorySickPay: { absences } };
  const told = [toldOf(rota), toldOf(rota, {}, {}, recorded)].map(([ann]) => ann?.join());
  expect(told).toEqual([
    expect.stringContaining(sentence ?? "Sick on 13/10/2026, but"),
    expect.stringMatching(sentence ? /^“Sick”/u : /^$/u),
  ]);
  expect(paid(rota, {}, {}, recorded)[0]?.join()).toMatch(new RegExp(`^${pay}(?:,[A-Z_]+)*$`, "u"));
});

test("the days of a file that are outside the work period are named, without those in between", () => {
  const days = ["01/10/2026", "02/10/2026", "13/10/2026", "10/11/2026"];
  const told = toldOf(["Payroll ID,Date,Hours", ...days.map((day) => `E1,${day},8`)]);
  const others = "01/10/2026 – 02/10/2026, 10/11/2026";
  expect(told).toEqual([[expect.stringContaining(`hours for ${others} are outside the work`)]]);
});

test("who is sick in two columns is told once", () => {
  const rows = ["E1,12/10/2026,Early,8,", "E1,13/10/2026,Sick,8,Off sick"];
  const told = toldOf(["Payroll ID,Date,Shift,Hours,Notes", ...rows]);
  expect(told).toEqual([[expect.stringContaining("Sick on 13/10/2026, but 8 hours")]]);
});

test.each([
  "Clinic,Flu",
  "Clinic,Covid",
  "Location,Sick bay",
  "Reason for cover,Sickness",
  "Covering,Sick",
  "Replacing,Reason,Mrs Hill,Sickness",
  "Cover for,Pay type,Mrs Hill,Sickness",
  "Replacing,Pay type,Mrs Hill,No show",
  "Clock in,Clock out,Notes,08:58,17:02,Sick",
  "Shift 1,Shift 2,Early,Sick",
])("hours that somebody has worked are paid, also if an absence has that day: %s", (row) => {
  const cells = row.split(",");
  const headings = cells.splice(0, cells.length / 2);
  const rota = [`Payroll ID,Date,Hours,${headings.join()}`, `E1,13/10/2026,8,${cells.join()}`];
  const absences = [{ start: "2026-10-12", end: "2026-10-14" }];
  expect(paid(rota, {}, {}, { statutorySickPay: { absences } })[0]?.[0]).toBe("normal 8");
  expect(toldOf(rota).join()).not.toContain("Sick on");
});

test.each(["Amount", "Gross pay", "Pay", "Shift cost", "Total"])(
  "what the file pays for a recorded sick day isn't missed: below “%s”",
  (heading) => {
    const days = ["12/10/2026,Care", "13/10/2026,Sick", "15/10/2026,Care"];
    const rota = [
      `Payroll ID,Date,Client,Hours,Rate,${heading}`,
      ...days.map((day) => `E1,${day},8,15,120`),
    ];
    const absences = [{ start: "2026-10-13", end: "2026-10-13" }];
    const sick = { statutorySickPay: { absences } };
    expect(paid(rota, {}, {}, sick)).toEqual([["normal 16", "sick 8"]]);
    // Whoever was off for the whole time joins the pay run for the sick pay.
    expect(paid(rota.toSpliced(3, 1).toSpliced(1, 1), {}, {}, sick)).toEqual([
      ["sick 8", "normal 0"],
    ]);
  },
);

test.each([
  ["1,Off sick Tuesday 13th", "Sick on 13/10/2026, but no absence is recorded"],
  ["1,Sick on Weds the 14th.", "Sick on 14/10/2026, but no absence is recorded"],
  ["1,Off sick Monday 13th", null],
  ["2,Off sick Tuesday 13th", null],
  ["1,Back from sick Tuesday 13th", null],
])("“%s” tells the day of the absence only if it is certain", (cells, missing) => {
  const [told = []] = toldOf(["Payroll ID,Hours,Sick days,Notes", `E1,150,${cells}`]);
  const undated = "Sick, but the dates aren't imported. For sick pay, add the absence";
  expect(told.at(-1)).toBe(missing ?? undated);
});

test.each([
  ["Type,From,To,Days", "{what},{from},{to},{days}"],
  ["Absence type,Start date,End date,Days,Status", "{what},{from},{to},{days},Approved"],
  ["Reason,Date from,Date to,No of days", "{what},{from},{to},{days}"],
  ["Type of leave,Start,End,Days", "{what},{from},{to},{days}"],
  ["Reason,First day,Last day,Working days", "{what},{from},{to},{days}"],
  ["Type of absence,From,To,Days,Pay", "{what},{from},{to},{days},"],
])("a list of absences says whose salary may be lower, and who was ill: %s", (headings, row) => {
  const list = (...rows: [id: string, what: string, from: number, to: number][]) => [
    `Payroll ID,${headings}`,
    ...rows.map(([id, what, from, to]) => {
      const cells = row.replace("{what}", what).replace("{days}", String(to - from + 1));
      return `${id},${cells.replace("{from}", `${from}/10/2026`).replace("{to}", `${to}/10/2026`)}`;
    }),
  ];
  const month = list(
    ["E1", "Annual leave", 12, 16],
    ["E2", "Unpaid leave", 20, 21],
    ["E3", "Sick", 13, 15],
    ["E4", "Paid holiday", 22, 22],
  );
  const counted = (days: number) =>
    `Note in the file: “Holiday (days): ${days}” — to count these days, choose “Holiday” in the payment`;
  expect(toldOf(month, {}, {}, office)).toEqual([
    [counted(5)],
    [
      "“Unpaid leave, 20/10/2026 – 21/10/2026” isn't taken off the pay. If the pay includes that time, enter a lower one in the pay run",
    ],
    ["Sick on 13/10/2026 – 15/10/2026, but no absence is recorded"],
    [counted(1)],
  ]);
  expect(read(month, {}, {}, office).every(({ hasOnlySalary }) => hasOnlySalary)).toBe(true);
  // Only the clerk knows whether that is paid.
  const others = list(
    ["E1", "Jury service", 12, 13],
    ["E2", "Holiday", 12, 13],
    ["E3", "AL", 9, 9],
  );
  expect(paid(others, {}, {}, office)).toEqual([["COLUMN_NOT_IMPORTED"], [], []]);
  // Only the last needs a word: sick pay can be lower.
  const withPay = ["Holiday,Full pay", "Unpaid leave,No pay", "Sick,Full pay"].map((cells, at) =>
    [`E${at + 1}`, "12/10/2026", "13/10/2026", cells].join(","),
  );
  expect(paid(["Payroll ID,From,To,Reason,Pay", ...withPay], {}, {}, office)).toEqual([
    [],
    ["COLUMN_NOT_IMPORTED"],
    ["COLUMN_NOT_IMPORTED", "SICK_NO_ABSENCE"],
  ]);
  // The list doesn't say that somebody has worked no hours.
  const hourlyPeople = list(["E1", "Annual leave", 12, 12], ["E2", "Sick", 13, 13]);
  expect(paid(hourlyPeople)).toEqual([["COLUMN_NOT_IMPORTED"], ["SICK_NO_ABSENCE"]]);
});

test("absences can have a column for each kind, or for sickness alone", () => {
  const told = (...file: string[]) => paid(file, {}, {}, office);
  expect(
    told("Payroll ID,Holiday (days),Sick (days),Unpaid (days)", "E1,2,,", "E2,,3,", "E3,,,1"),
  ).toEqual([[], ["SICK_NO_DATES"], ["COLUMN_NOT_IMPORTED"]]);
  expect(told("Payroll ID,Sick from,Sick to,Days", "E1,12/10/2026,13/10/2026,2")).toEqual([
    ["SICK_NO_ABSENCE"],
  ]);
});

test("dates of a holiday and of the pay period aren't those of sickness", () => {
  const holiday = [
    "Payroll ID,Hours,Holiday hours,Absent from,Absent to",
    "E1,150,8,12/10/2026,12/10/2026",
  ];
  expect(paid(holiday)[0]).not.toContain("SICK_NO_ABSENCE");
  const weeks = ["Payroll ID,From,To,Hours,Days sick", "E1,12/10/2026,18/10/2026,30,1"];
  expect(paid([...weeks, "E2,12/10/2026,18/10/2026,40,"])).toEqual([
    ["normal 30", "SICK_NO_DATES"],
    ["normal 40"],
  ]);
});

test.each([
  ["Session date", "date"],
  ["Approval date", "ignore"],
  ["Payment date", "ignore"],
  ["Review date", "ignore"],
])("“%s” is taken as: %s", (source, target) => {
  const headers = [source, "Payroll ID", "DOB", "Hours"];
  const rows = [
    ["12/10/2026", "E1", "01/02/1990", "4"],
    ["19/10/2026", "E2", "03/04/1985", "4"],
    ["Signed: Ann"],
  ];
  const { columns } = withoutRefuted(suggest(headers).mapping, headers, rows);
  expect(columns.find((column) => column.source === source)?.target ?? "ignore").toBe(target);
});

/** What the file says and the clerk is told, in words. */
function toldOf(...file: Parameters<typeof read>) {
  return read(...file).map(({ issues }) => issues.map((issue) => issueText(texts.en, issue)));
}

test("in a file called “Expenses”, “Amount” is paid back without tax, whenever the money was spent", () => {
  const file = [
    "Date,Payroll ID,What for,Miles,Amount",
    "15/09/2026,E1,Diesel for the van,,42.60",
    "17/10/2026,E1,Parking,,4.50",
    "21/10/2026,E4,Leeds and back at 45p a mile,64,28.80",
    ",Total to pay back,,,75.90",
  ];
  for (const title of ["Expenses 31.10.2026", "Mileage claims Oct", "Staff claims", "Petrol"]) {
    const people = read(file, {}, {}, {}, title);
    expect(people.map(({ entries }) => entries)).toEqual([[], []]);
    expect(people.map(({ unreadNumbers }) => unreadNumbers?.[0]?.number)).toEqual([47.1, 28.8]);
    const sentence = /isn't imported. Enter repaid expenses in the pay run's “Adjustments”/u;
    expect(toldOf(file, {}, {}, {}, title)).toEqual([
      [expect.stringMatching(sentence)],
      [expect.stringMatching(sentence)],
    ]);
  }
  // Whoever wants it paid is told that it is taxed.
  const chosen = { Amount: { ...amount, kind: "commission" } } as const;
  expect(paid(["Payroll ID,Amount", "E1,20"], chosen, {}, {}, "Expenses")).toEqual([
    ["commission 20", "AMOUNT_UNCLEAR"],
  ]);
});

test.each<[title: string, lines: string[], pay: string[][]]>([
  ["Bonuses", ["Payroll ID,Amount", "E1,500", "E4,2500"], [["bonus 500"], ["bonus 2500"]]],
  ["Commission for October", ["Payroll ID,Amount", "E1,50"], [["commission 50"]]],
  ["Tips October", ["Payroll ID,Hours,Tips", "E1,40,21.40"], [["normal 40", "bonus 21.4"]]],
  [
    "Bonuses",
    ["Payroll ID,Bonus,For", "E1,500,CQC inspection", "E2,250,Passed the exam", "E3,20,Mileage"],
    [["bonus 500"], ["bonus 250"], ["bonus 20", "COLUMN_NOT_IMPORTED"]],
  ],
  // These are about more than the amounts, or about other ones.
  ["Wages and bonuses", ["Payroll ID,Hours,Amount", "E1,40,600"], [["normal 40"]]],
  ["Wages and expenses", ["Payroll ID,Amount", "E1,20"], [["bonus 20"]]],
  ["Petrol station October", ["Payroll ID,Amount", "E1,20"], [["bonus 20"]]],
  ["Bonuses", ["Payroll ID,Hours", "E1,40"], [["normal 40", "REMARK"]]],
  [
    "Sundays are time and a half",
    ["Payroll ID,Hours,Overtime x1.5", "E1,40,2"],
    [["normal 40", "overtime 2", "REMARK"]],
  ],
  [
    "Overtime Mon-Sat time and a half; Sunday double time",
    ["Payroll ID,Hours,OT x1.5,OT x2", "E1,40,2,3"],
    [["normal 40", "overtime 2", "overtime 3"]],
  ],
  [
    "Saturday time and a half / Sunday double time",
    ["Payroll ID,Weekday hours,Saturday hours x1.5,Sunday hours x2", "E1,40,2,3"],
    [["normal 40", "overtime 2", "overtime 3"]],
  ],
])(
  "the title “%s” says what the amounts are for, if it says nothing else: %j",
  (title, lines, pay) => {
    expect(paid(lines, {}, {}, {}, title)).toEqual(pay);
  },
);

test("what is taken off is named, and the pay after it isn't", () => {
  const sheet = [
    "Payroll ID,Hours worked,Rate,Gross pay,Less staff meals,Pay after meals",
    "E1,40,15,600,12,588",
    "E2,30,15,450,,450",
  ];
  expect(paid(sheet)).toEqual([["normal 40", "COLUMN_NOT_IMPORTED"], ["normal 30"]]);
  const wrong = [sheet[0] ?? "", "E1,40,15,600,12,650"];
  expect(paid(wrong)).toEqual([["normal 40", "COLUMN_NOT_IMPORTED", "COLUMN_NOT_IMPORTED"]]);
  const fees = ["Payroll ID,Nursery fees to take off,First aid allowance", "E4,180,20"];
  const title = "October deductions and claims";
  expect(toldOf(fees, {}, {}, {}, title)).toEqual([
    [expect.stringMatching(/^“Nursery fees to take off” takes something off the pay/u)],
  ]);
  expect(toldOf(fees, { "Nursery fees to take off": amount }, {}, {}, title)).toEqual([
    [expect.stringMatching(/is paid like a bonus, though it should be taken off/u)],
  ]);
});

test.each([
  ["Left on Friday - needs a P45", true],
  ["Left at the end of October", true],
  ["Left at 2pm on Friday", false],
  ["3 days left of the holiday", false],
])("“%s” in the notes is about a leaver: %s", (note, isLeaver) => {
  const [told] = toldOf(["Payroll ID,Hours,Notes", `E1,40,${note}`]);
  expect(told?.some((text) => text.includes("marked as a leaver"))).toBe(isLeaver);
});

test.each<[heading: string, isTakenOff: boolean]>([
  ["Uniform deduction", true],
  ["Uniform owed", true],
  ["Unpaid leave (days)", true],
  ["Till shortages", true],
  // The employer owes these.
  ["Holiday owed", false],
  ["Amount owed", false],
  ["Days taken off", false],
])("“%s” is taken off: %s", (heading, isTakenOff) => {
  const [person] = read([`Payroll ID,Bonus,${heading}`, "E1,50,5"]);
  expect(person?.issues.some(({ params }) => params["isTakenOff"] === true)).toBe(isTakenOff);
});

test("extra hours are all that is paid, unless the record has usual ones", () => {
  const file = ["Payroll ID,Hours,Covering", "E1,5,Sue"];
  const told = (hoursTotal: number) => paid(file, {}, {}, { hoursTotal }, "Extra hours October");
  expect(told(0)).toEqual([["normal 5"]]);
  expect(told(87)).toEqual([["normal 5", "NORMAL_HOURS_MISSING"]]);
});

test.each([
  ["Payroll ID,Hours,Sick days", "E1,,8", false],
  ["Payroll ID,Hours,Bonus,Sick days", "E1,,20,8", false],
  // These lists don't say what was worked on the other days.
  ["Payroll ID,Tips,Sick days", "E1,20,8", true],
  ["Payroll ID,Hours,Overtime (x1.5),Sick days", "E1,,4,8", true],
])("%s: %s lacks the usual hours: %s", (headings, row, isTold) => {
  const colleague = headings.includes("Hours") ? "E2,87,," : "E2,20,";
  const [ann] = read([headings, row, colleague], {}, {}, { hoursTotal: 87 });
  expect(ann?.issues.some(({ code }) => code === "NORMAL_HOURS_MISSING")).toBe(isTold);
});

test("“Care” beside everybody's hours needs no word, unlike what may be paid otherwise", () => {
  const told = (text: string) => {
    const rows = ["E1", "E2", "E3"].map((id) => `${id},12/10/2026,${text},8`);
    return toldOf(["Payroll ID,Date,Visit type,Hours", ...rows]).flat().length > 0;
  };
  const words = [
    "Care",
    "Personal care",
    "Waking night",
    "Sleep-in",
    "TOIL",
    "Training",
    "Cancelled",
  ];
  expect(words.filter((text) => !told(text))).toEqual(["Care", "Personal care"]);
});

test("who was away is said of that person, also in a column that has a word in each row", () => {
  const shifts = ["Ann,E1", "Tom,E2", "Sue,E3"].flatMap((who) => [
    `${who},12/10/2026,Weekday,8`,
    `${who},17/10/2026,Sick cover,5`,
  ]);
  const rows = [...shifts, "Ann,E1,14/10/2026,Sick,", "Tom,E2,14/10/2026,Annual leave,8"];
  const textOf = ({ params }: ImportIssue) => params["text"] ?? params["words"] ?? params["days"];
  const told = read(["Name,Payroll ID,Date,Shift,Hours", ...rows]).map(({ issues }) =>
    issues.map(textOf),
  );
  const ofAll = ["Weekday", "Sick cover"];
  expect(told).toEqual([[ofAll, ["2026-10-14"]], ["Annual leave", ofAll], [ofAll]]);
  const answers = ["Ann,E1,SSP,80", "Tom,E2,No sickness,80", "Sue,E3,Not sick,80"];
  const ofOthers = ["No sickness", "Not sick"];
  expect(
    read(["Name,Payroll ID,Sickness,Hours", ...answers]).map(({ issues }) => issues.map(textOf)),
  ).toEqual([["SSP", ofOthers], [ofOthers], [ofOthers]]);
});
