import * as xlsx from "@e965/xlsx";
import { describe, expect, test, vi } from "vitest";
import { ApiError } from "../../../shared/api/failure.ts";
import { employeesAPI } from "../../../shared/api/services/employees.ts";
import { knownIds, planIds } from "../payrollIds/idPlan.ts";
import { formatOf, readCsv } from "../readFile.ts";
import { texts } from "../texts.ts";
import { _coerce } from "./coerce.ts";
import { tableToCsv } from "./csvWriter.ts";
import { employeesToExportTable } from "./exportTable.ts";
import { type ChosenColumns, chooseColumn, firstMatches } from "./columnMemory.ts";
import { type FieldKey, NO_COLUMN } from "./fields.ts";
import { autoMatchHeaders } from "./headers.ts";
import { buildImportRows } from "./importRows.ts";
import { type Corrections, fullNames } from "./matchedTable.ts";
import { refusedRowsToCsv } from "./refusedRows.ts";
import { parseCsvText } from "./parseCsvText.ts";
import { isPeriodUnclear } from "./readPay.ts";
import { assumedIn, readingsOf } from "./readings.ts";
import { errorLines, resultsToCsv } from "./results.ts";
import { runBulkImport } from "./runBulkImport.ts";
import { readWorkbook, xlsxSheetToTable } from "./sheetTable.ts";
import { type NameOrder, orderOfNames } from "./splitName.ts";
import type { ImportTable } from "./table.ts";

const today = "2026-10-26";

function rowsOf(table: ImportTable, corrections?: Corrections) {
  const matches = autoMatchHeaders(table.headers);
  return buildImportRows({ ...table, matches, idColumn: matches.payrollId, corrections });
}

describe("reading", () => {
  test.each([
    ['\uFEFFa,b\r\n"1,5","say ""hi""\nthere"\r\n\r\n', ["a", "b"], [["1,5", 'say "hi"\nthere']]],
    ["a;b;c\n1;2,5;3", ["a", "b", "c"], [["1", "2,5", "3"]]],
    ['"x,y,z"\t\r001', ["x,y,z", "#2"], [["001"]]],
    ['a,b\n"",x"1,2"y,""""\n"open,\nend', ["a", "b"], [["", "x1,2y", '"'], ["open,\nend"]]],
    ["", [], []],
    // Two title lines with other separators, a blank row, and a heading that occurs twice.
    [
      "Acme, Leeds, 2026\n\nName;DOB;Rate;Rate\nAnn;1/2/90;12,5;13",
      ["Name", "DOB", "Rate", "Rate (2)"],
      [["Ann", "1/2/90", "12,5", "13"]],
    ],
  ])("CSV %j", (text, headers, rows) => {
    expect(parseCsvText(text)).toMatchObject({ headers, rows });
  });

  test("a row has the number that a spreadsheet shows", () => {
    const lines = [["Acme"], [], ["Surname", "DOB", "Salary"], ["Low"], [], ["", "", "£1"]];
    const csv = 'Acme\n\nSurname,DOB,Salary\n"Low\nLowe",,\n\n,,£1';
    const sheet = xlsx.utils.aoa_to_sheet(lines, { dense: true });
    for (const table of [parseCsvText(csv), xlsxSheetToTable(xlsx, sheet)]) {
      expect(table.rowNumbers).toEqual([4, 6]);
      expect(rowsOf(table)[1]).toMatchObject({ index: 1, rowNumber: 6, name: "#6" });
    }
  });

  test("whoever stands where the headings should be is a person of the list", () => {
    const lines = [
      ["Low", "AB123456C", "12.71"],
      ["Hay", "AB123457C", "13"],
    ];
    const sheet = xlsx.utils.aoa_to_sheet(lines, { dense: true });
    for (const table of [readCsv(Buffer.from(lines.join("\n"))), xlsxSheetToTable(xlsx, sheet)]) {
      const expected = { headers: ["#1", "#2", "#3"], rows: lines, rowNumbers: [1, 2] };
      expect(table).toMatchObject(expected);
    }
  });

  test("a line that names groups of columns isn't taken for the headings", () => {
    const lines = [
      ["Staff in October"],
      ["Employee", "", "Address", "", "Salary", "", "Pension"],
      ["Surname", "D.O.B.", "Street", "Town", "Per month", "Start date", "Member?"],
      ["Low", "1/2/90", "1 Mill Lane", "Leeds", "£2,450", "1/6/21", "Y"],
    ];
    const sheet = xlsx.utils.aoa_to_sheet(lines, { dense: true });
    for (const table of [
      parseCsvText(tableToCsv({ headers: [], rows: lines })),
      xlsxSheetToTable(xlsx, sheet),
    ]) {
      expect(table).toMatchObject({ headers: lines[2], rows: [lines[3]] });
    }
    // The names of these groups are headings of other files.
    const groups = "Name,,NI,,Pension,,Tax\nInitials,Last,Number,Letter,EE,ER,Mark";
    expect(parseCsvText(`${groups}\nA,Low,AB123456C,A,5,3,X`).headers[0]).toBe("Initials");
  });

  test("a CSV in the Windows code page keeps its letters", () => {
    expect(readCsv(Buffer.from("a,b\nSi\u00E2n,O\u0092Brien", "latin1")).rows).toEqual([
      ["Siân", "O’Brien"],
    ]);
  });

  test("a header serves one field", () => {
    const headers = ["SİCİL NO", "Clock #", "NI Number", "Surname", "Surname", "__proto__"];
    const more = ["Forename(s)", "Town", "Pay Freq", "Date left", "Unvan", "Hitap"];
    expect(autoMatchHeaders([...headers, ...more])).toEqual({
      payrollId: "SİCİL NO",
      nicNumber: "NI Number",
      lastName: "Surname",
      firstName: "Forename(s)",
      city: "Town",
      payrollType: "Pay Freq",
      leavingDate: "Date left",
      jobTitle: "Unvan",
      title: "Hitap",
    });
  });

  test.each([
    ["SMITH, John", { firstName: "John", lastName: "SMITH" }],
    ["Ann Price", { firstName: "Ann", lastName: "Price" }],
    ["SMITH, John (Mr)", { firstName: "John", lastName: "SMITH", title: "Mr", gender: "male" }],
    ["Mrs. Ann Price", { firstName: "Ann", lastName: "Price", title: "Mrs", gender: "female" }],
    ["Kim Sir", { firstName: "Kim", lastName: "Sir" }],
    ["AHMED Sara", { firstName: "Sara", lastName: "AHMED" }],
    ["Sara VAN DYKE", { firstName: "Sara", lastName: "VAN DYKE" }],
    ["Booth K.", { firstName: "K.", lastName: "Booth" }],
    ["J. P. Booth", { firstName: "J. P.", lastName: "Booth" }],
    ["Booth John", { firstName: "John", lastName: "Booth" }],
    ["Price (left 30/9), Ann", { firstName: "Ann", lastName: "Price" }],
    ["Ann (Annie) Price", { firstName: "Ann", lastName: "Price" }],
    ["Marsden, Robert (Bob)", { firstName: "Robert", lastName: "Marsden" }],
    ["Maria van der Berg", { firstName: "Maria", lastName: "van der Berg" }],
    [
      "Mrs Ann Marie Price",
      { firstName: "Ann Marie", lastName: "Price", title: "Mrs", gender: "female" },
    ],
    ["Dr Ann Price", { firstName: "Ann", lastName: "Price", title: "Dr" }],
    ["Dr Ann Price BVSc (Hons), MRCVS", { firstName: "Ann", lastName: "Price", title: "Dr" }],
    ["Price, Ann RVN", { firstName: "Ann", lastName: "Price" }],
    ["Price, Ann, Leeds", {}],
  ])("a title above the headings is skipped, and the name %j is split", (name, names) => {
    const lines = [
      ["Acme Ltd: staff"],
      [],
      ["Name", "DOB", "Salary"],
      [name, "7 Mar 1979", "£28,500 pa"],
    ];
    const expected = { ...names, dateOfBirth: "1979-03-07", fixedSalary: 28_500 };
    const sheet = xlsx.utils.aoa_to_sheet(lines, { dense: true });
    for (const table of [
      parseCsvText(tableToCsv({ headers: [], rows: lines })),
      xlsxSheetToTable(xlsx, sheet),
    ]) {
      expect(rowsOf(table).map(({ payload }) => payload)).toEqual([expected]);
    }
  });

  test.each([
    [{ Salary: "12.71/hr" }, { hourlyPrice: 12.71 }],
    [{ Rate: "£28,500 p.a." }, { fixedSalary: 28_500 }],
    [{ Salary: "2,375 pm" }, { fixedSalary: 28_500 }],
    [{ "Monthly salary": "£1,234.57" }, { fixedSalary: 14_814.84, payrollType: "M1" }],
    [{ "Pay per week": "412.50" }, { fixedSalary: 21_450, payrollType: "W1" }],
    [{ Pay: "412.50" }, { fixedSalary: 412.5 }],
    [{ Salary: "2,375 or so" }, { fixedSalary: "2,375 or so" }],
    [{ Salary: "2.450,00 £" }, { fixedSalary: 2450 }],
    [{ Salary: "28.500 £" }, { fixedSalary: '"28.500 £"' }],
    [
      { "Pay type": "S", Salary: "28500" },
      { salaryType: "fixed", fixedSalary: 28_500 },
    ],
    [
      { "Pay type": "H", Rate: "12,50 £" },
      { salaryType: "hourly", hourlyPrice: 12.5 },
    ],
    [
      // "Saatlik" or "sabit": the check asks for the salary.
      { "Ücret türü": "S", "Saat ücreti": "13" },
      { salaryType: "fixed", hourlyPrice: 13 },
    ],
    [{ Salary: "28.500" }, { fixedSalary: '"28.500"' }],
    [
      { "Salary/Rate": "14.25", "Pay type": "Hourly", Freq: "M", "Hours/week": "30" },
      {
        hourlyPrice: 14.25,
        salaryType: "hourly",
        payrollType: "M1",
        hoursBand: "D",
        hoursTotal: 130,
      },
    ],
    [
      // The hours of a month, whatever the heading says.
      { Rate: "12", Freq: "M", "Weekly hours": "150" },
      { hourlyPrice: 12, payrollType: "M1", hoursBand: "D", hoursTotal: 150 },
    ],
    [
      { Rate: "26000", "Pay type": "Salaried" },
      { fixedSalary: 26_000, salaryType: "fixed" },
    ],
    [
      // A week's pay is no hourly rate.
      { Salary: "38610", Rate: "742.50", "Pay type": "Salaried" },
      { fixedSalary: 38_610, salaryType: "fixed" },
    ],
    [
      { Salary: "9 ph", Rate: "12" },
      { fixedSalary: "9 ph", hourlyPrice: 12 },
    ],
    [
      { Rate: "12", Freq: "M", "Hrs a week": "15" },
      { hourlyPrice: 12, payrollType: "M1", hoursBand: "A", hoursTotal: 65 },
    ],
  ])("the pay %j gives %j", (cells, pay) => {
    const table = { headers: Object.keys(cells), rows: [Object.values(cells)] };
    const matches = firstMatches(table, String, new Map());
    expect(buildImportRows({ ...table, matches })[0]?.payload).toEqual(pay);
  });

  test.each([
    ["Hours a week", "M", "15", 65],
    ["Hrs/wk", "W", "15", 15],
    ["Weekly hours", "M", "150", 150],
    ["Hours per 4 weeks", "4 weekly", "60", 60],
    ["Hours", "M", "15", 15],
  ])(
    "%j, chosen as the hours of a pay period (%s), makes %s into %d",
    (heading, freq, cell, hours) => {
      const table = { headers: ["Rate", "Freq", heading], rows: [["12", freq, cell]] };
      const matches = { hourlyPrice: "Rate", payrollType: "Freq", hoursTotal: heading };
      expect(buildImportRows({ ...table, matches })[0]?.payload.hoursTotal).toBe(hours);
    },
  );

  test.each([
    [{ "Address 1": "2 Canal Road", "Address 2": "Leeds" }, { fullAddress: "2 Canal Road\nLeeds" }],
    [
      { "House No": "12", Street: "Mill Lane", Village: "Scalby", Town: "Whitby" },
      { fullAddress: "12 Mill Lane, Scalby", city: "Whitby" },
    ],
    [{ Address: "2 Canal Road", "Address 2": "Leeds" }, { fullAddress: "2 Canal Road\nLeeds" }],
    [
      { Address: "2 Canal Road, Leeds ls12ab" },
      { fullAddress: "2 Canal Road\nLeeds", postcode: "LS1 2AB" },
    ],
    [
      { Address: "2 Canal Road, Leeds, LS1 2AB, United Kingdom" },
      { fullAddress: "2 Canal Road\nLeeds", postcode: "LS1 2AB" },
    ],
    [
      { Address: "2 Canal Road, LS1 2AB", Town: "Leeds" },
      { fullAddress: "2 Canal Road", city: "Leeds", postcode: "LS1 2AB" },
    ],
    [
      { Address: "2 Canal Road, LS1 2AB", Postcode: "LS1 2AB" },
      { fullAddress: "2 Canal Road", postcode: "LS1 2AB" },
    ],
    [{ Address: "3 Quay, St Helier, JE2 3AB" }, { fullAddress: "3 Quay, St Helier\nJE2 3AB" }],
    [
      { Address: "2 Rue Haute, LS1 2AB", "Foreign country": "France" },
      { fullAddress: "2 Rue Haute\nLS1 2AB", foreignCountry: "France", addressAbroad: true },
    ],
  ])("the address %j gives %j", (cells, address) => {
    const table = { headers: Object.keys(cells), rows: [Object.values(cells)] };
    expect(rowsOf(table)[0]?.payload).toEqual(address);
  });

  test.each<[string[], NameOrder, string?]>([
    [["Price, Ann", "Lee Grace"], "firstName", "Lee Grace"],
    // In "Suresh Prakash" and "Anil Vijay", the common first names are the surnames.
    [["Lee Grace", "Smith John"], "lastName", "Lee Grace"],
    [["Lee Grace", "Booth K.", "van der Berg J"], "firstName", "Lee Grace"],
    [["Grace Lee", "Mrs Ann Price"], "firstName"],
    [["Van der Berg Piet", "Lee Grace"], "lastName"],
    // Nothing else tells the order. Behind another name, a usual first name may be the surname.
    [["Barry Housley", "Wes Gilliver", "Kian Rudge"], "firstName"],
    [["James Wood", "Ray Hoyle"], "firstName"],
    [["Iolo Thomas", "Aneurin James"], "firstName", "Iolo Thomas"],
    [["Wood James", "Hoyle Ray", "Thomas Iolo"], "firstName", "Wood James"],
    [["Wang Xiu", "Lee Jun"], "firstName", "Wang Xiu"],
    // The others don't agree.
    [["Lee Grace", "John Smith", "Van der Berg Piet", "Low Ann"], "lastName", "Lee Grace"],
    [["Prince", "Price, Ann"], "firstName"],
  ])("the names %j begin with the %s; only the user knows it of %s", (names, order, example) => {
    const rows = names.map((name) => [name, "1/2/1990", "Leeds"]);
    const matches = { firstName: "Name", lastName: "Name" };
    const column = fullNames({ headers: ["Name", "DOB", "Town"], rows, matches });
    expect(orderOfNames(column)).toMatchObject({ order, example });
  });

  test("the user's answer counts where a name doesn't show its order", () => {
    const table = { headers: ["Name"], rows: [["Lee Grace"], ["Booth John"], ["K. Low"]] };
    const matches = { firstName: "Name", lastName: "Name" };
    const surnames = (nameOrder?: NameOrder) =>
      buildImportRows({ ...table, matches, nameOrder }).map(({ payload }) => payload.lastName);
    expect(surnames()).toEqual(["Grace", "Booth", "Low"]);
    expect(surnames("lastName")).toEqual(["Lee", "Booth", "Low"]);
  });

  test("a surname that is a common first name stays one, and the user is asked", () => {
    const names = ["Kate Smith", "Ryan Paul", "Tom Evans", "AHMED Sara", "Li Wei"];
    const rows = names.map((name) => [name, "1/2/1990", "Leeds"]);
    const table = { headers: ["Name", "DOB", "Town"], rows };
    const people = buildImportRows({ ...table, matches: { firstName: "Name", lastName: "Name" } });
    expect(people.map(({ payload, nameDoubt }) => [payload.lastName, nameDoubt])).toEqual([
      ["Smith", undefined],
      ["Paul", "order"],
      ["Evans", undefined],
      ["AHMED", undefined],
      ["Wei", undefined],
    ]);
  });

  test.each([
    ["1257L W1/M1", { taxCode: "1257L W1/M1" }],
    ["s1257l cumulative", { taxCode: "S1257L", basisNonCumulative: false }],
    ["BR M1", { taxCode: "BR M1" }],
    ["12S7L W1/M1", { taxCode: "12S7L W1/M1" }],
    ["1257LY", { taxCode: "1257LY" }],
  ])("the tax code %j gives %j", (code, payload) => {
    expect(rowsOf({ headers: ["Tax code"], rows: [[code]] })[0]?.payload).toEqual(payload);
  });

  test.each([
    [["Mrs", "Store manager"], undefined, "title"],
    [["Driver", "Store manager"], undefined, "jobTitle"],
    [["Driver", ""], "Role", "title"],
    [["", ""], undefined, "title"],
  ] as const)("a column Title with %j beside %s is the %s", (cells, other, field) => {
    const headers = ["Surname", "Title", ...(other ? [other] : [])];
    const table = { headers, rows: cells.map((cell) => ["Low", cell, "Cook"]) };
    expect(firstMatches(table, String, new Map())).toMatchObject({ [field]: "Title" });
  });

  test.each([
    ["Weekly Contract Hrs", "37.5", "hoursBand"],
    ["CompensationType", "Salary", "salaryType"],
    ["EEContributionPct", "5", "employeeRate"],
    ["Employee contribution rate", "7.4%", "employeeRate"],
    ["Pension ER rate %", "28.68", "employerRate"],
    ["Employer contribution", "3%", "employerRate"],
    ["Paid", "Calendar monthly", "payrollType"],
    ["Nat. Ins. No", "AB123456C", "nicNumber"],
    ["Date of Birth (DD/MM/YYYY)", "1/2/1990", "dateOfBirth"],
    ["Employee", "SMITH, John", "lastName"],
    ["Employee full name", "Omar Aziz MBE", "lastName"],
    ["Sex (M/F)", "F", "gender"],
    ["Basis", "Hourly", "salaryType"],
    ["Forename 1", "Ann", "firstName"],
    ["Forename 2", "Marie", "middleName"],
    ["Second name", "Low", "lastName"],
    ["House/Street", "2 Canal Road", "fullAddress"],
    ["W/M", "W", "payrollType"],
    ["Std Hours", "37.50", "hoursBand"],
    ["Contract start date", "1/2/2020", "dateStarted"],
    ["Salary (monthly)", "£6,500", "fixedSalary"],
    ["Wage", "£240", "fixedSalary"],
    ["Pay", "13.50", "hourlyPrice"],
    // The cells say that these are something else.
    ["Employer contribution", "125.00", undefined],
    ["Employee NI", "163.20", undefined],
    ["Paid", "£2,400", undefined],
    ["Contracted hours", "150", undefined],
    ["Std Hours", "43.33", undefined],
    ["Pay week", "28", undefined],
    ["Weekly/monthly pay", "412.50", undefined],
    ["Period", "Annually", undefined],
    ["Employee", "0012", "payrollId"],
    ["Worker", "Zorbin Quell", "lastName"],
    ["Contract end date", "31/12/2025", undefined],
    ["Partner's date of birth", "1/2/1990", undefined],
    ["Surname (maiden)", "Low", undefined],
  ])("the heading %j above %j is the field %s", (heading, cell, field) => {
    const matches = firstMatches({ headers: [heading], rows: [[cell]] }, String, new Map());
    expect(Object.keys(matches).at(-1)).toBe(field);
  });

  const hours = (freq: string, ...cells: string[]) => cells.map((Hours) => ({ Freq: freq, Hours }));
  test.each([
    ["Hours", "hoursBand", hours("W", "16", "8")],
    ["Hours", "hoursBand", hours("M", "16", "37.50")],
    ["Hours", undefined, hours("M", "16", "43.33")],
    // The hours of each person's own pay period, or of some people's.
    ["Hours", "hoursBand", [...hours("W", "37.5", "20"), ...hours("M", "162.5")]],
    ["Hours", undefined, [...hours("W", "37.5"), ...hours("M", "162.5", "37.5")]],
    ["Hours", undefined, hours("", "37.5", "37.5", "162.5")],
    [
      "Pay",
      "fixedSalary",
      [
        { Pay: "£412.50", Rate: "" },
        { Pay: "", Rate: "13.10" },
      ],
    ],
    // What the hours and the rate have earned.
    ["Pay", undefined, [{ Pay: "£524", Rate: "13.10" }]],
  ] as const)("the column %s is the field %s beside %j", (heading, field, people) => {
    const headers = Object.keys(people[0]);
    const table = { headers, rows: people.map((one) => Object.values<string>(one)) };
    const matches = Object.entries(firstMatches(table, String, new Map()));
    expect(matches.find(([, header]) => header === heading)?.[0]).toBe(field);
  });

  test("a pension percentage is the employee's if the employer has a column too", () => {
    const matchesOf = (...headers: string[]) =>
      firstMatches({ headers, rows: [["6", "3"]] }, String, new Map());
    expect(matchesOf("Pension %", "Er Pension %")).toMatchObject({ employeeRate: "Pension %" });
    expect(matchesOf("Pension %")).toEqual({ workplacePension: "Pension %" });
  });

  test("a column that was chosen by hand keeps its field in the next file", () => {
    const chosen: ChosenColumns = new Map();
    const labelOf = (key: FieldKey) => texts.en(`employeeImport.fields.${key}`);
    const headers = ["Employee", "Rate", "Known as", "Rate 2"];
    let matches = firstMatches({ headers, rows: [] }, labelOf, chosen);
    expect(matches).toEqual({ hourlyPrice: "Rate" });
    matches = chooseColumn(matches, "lastName", "Employee", chosen);
    matches = chooseColumn(matches, "hourlyPrice", "Rate 2", chosen);
    matches = chooseColumn(matches, "firstName", "Known as", chosen);
    matches = chooseColumn(matches, "firstName", NO_COLUMN, chosen);
    const next = { headers: ["RATE", "rate 2", "employee", "Forename"], rows: [] };
    expect(firstMatches(next, labelOf, chosen)).toEqual({
      lastName: "employee",
      hourlyPrice: "rate 2",
      firstName: "Forename",
    });
  });

  test("an address in several columns is one address, and the user's text replaces a cell", () => {
    const table = parseCsvText(
      "Address 1,Address 2,Town,Address 3,Works No,Freq\nFlat 4,1 High St,Leeds,Headingley,7,M1",
    );
    const corrections = new Map([[0, { payrollId: "007", payrollType: "", nicNumber: "AB1" }]]);
    expect(rowsOf(table, corrections)).toMatchObject([
      {
        fileId: "007",
        nicNumber: "AB1",
        payload: { fullAddress: "Flat 4, 1 High St, Headingley", city: "Leeds", nicNumber: "AB1" },
      },
    ]);
    expect(rowsOf(table, corrections)[0]?.payload.payrollType).toBeUndefined();
  });

  test.each([
    ["12,50", 12.5],
    ["£32,000", 32_000],
    ["15.000", '"15.000"'],
    ["£2,000 pm", 24_000],
    ["", undefined],
  ])("an amount that is typed in place of a cell is read as in a form: %j", (typed, value) => {
    const table = parseCsvText("First name,Salary\nAnn,abc");
    const [row] = rowsOf(table, new Map([[0, { fixedSalary: typed }]]));
    expect(row?.payload.fixedSalary).toBe(value);
  });

  test.each([
    ["number", "£32,000.50", 32_000.5],
    ["number", "12,50", 12.5],
    ["number", "1,2345", "1,2345"],
    ["percent", "4,5 %", 4.5],
    ["percent", "0", 0],
    ["percent", "abc", "abc"],
    ["percent", " ", undefined],
    ["boolean", "maybe", false],
    ["taxBasis", "Wk1/Mth1", true],
    ["taxBasis", "Cumulative", false],
    ["taxBasis", "odd", "odd"],
    ["flag", "N", false],
    ["flag", "Plan 3", "Plan 3"],
    ["slPlan", "Plan 2", "02"],
    ["reliefMethod", "Company_setting", ""],
    ["date", "12/04/1990", "1990-04-12"],
    ["date", "7 Mar 1979", "1979-03-07"],
    ["date", "03.02.88", "1988-02-03"],
    ["date", "1-Sept-24", "2024-09-01"],
    ["date", "21st Ağustos 1990", "1990-08-21"],
    ["date", "07/03/1979 00:00:00", "1979-03-07"],
    ["date", "1979/3/7 12:30 PM", "1979-03-07"],
    ["date", "00/00/0000", undefined],
    ["date", "No", undefined],
    ["date", "31 Feb 1990", "31 Feb 1990"],
    ["date", "03/02-88", "03/02-88"],
    ["date", "19700512", "1970-05-12"],
    ["date", "19701305", "19701305"],
    ["gender", "K", "female"],
    ["gender", "E", "male"],
    ["yesNo", "Y", "yes"],
    ["yesNo", "n", "no"],
    ["yesNo", "Plan 2", "Plan 2"],
    ["pension", "N", "opt-out"],
    ["pension", "Opted in", "opt-in"],
    ["pension", "Enrolled", "opt-in"],
    ["pension", "Postponed", "Postponed"],
    ["salaryType", "Salaried", "fixed"],
    ["payFrequency", "M", "M1"],
    ["payFrequency", "W", "W1"],
    ["payFrequency", "Wkly", "W1"],
    ["payFrequency", "4-weekly", "W4"],
    ["payFrequency", "Calendar monthly", "M1"],
    ["payFrequency", "sometimes", "sometimes"],
    ["niLetter", "Table a", "A"],
    ["niLetter", "C - Over state pension age", "C"],
    ["nino", "Applied for", ""],
    ["number", "N/A", undefined],
    [undefined, "Na", "Na"],
    [undefined, "--", undefined],
  ] as const)("a %s cell %j gives %j", (type, cell, value) => {
    expect(_coerce(type, cell)).toBe(value);
  });

  test("the user says how often the amounts under a bare heading are paid", () => {
    const unclear = (heading: string, ...cells: string[]) => isPeriodUnclear(heading, cells);
    expect(unclear("Pay", "6,500")).toBe(true);
    expect(unclear("Pay", "28,500", "2,375")).toBe(true);
    // Part-timers, among salaries of a year.
    expect(unclear("Pay", "28,500", "12,570", "9,100")).toBe(false);
    expect(unclear("Pay", "28,500", "13.50", "", "2,375 pm")).toBe(false);
    const said = ["Monthly pay", "Annual salary", "Annual"].map((heading) =>
      unclear(heading, "6,500"),
    );
    expect(said).toEqual([false, false, false]);

    const headers = ["Surname", "Pay", "Pay type"];
    const rows = [
      ["Baker", "6500", "Salaried"],
      ["Carter", "13.50", "Hourly"],
      ["Doyle", "£80,000 pa", "Salaried"],
    ];
    const matches = { lastName: "Surname", fixedSalary: "Pay", salaryType: "Pay type" };
    const built = buildImportRows({ headers, rows, matches, salariesAYear: 12 });
    expect(built.map(({ payload }) => payload.fixedSalary ?? payload.hourlyPrice)).toEqual([
      78_000, 13.5, 80_000,
    ]);
    const years = rowsOf(parseCsvText("Surname,Forename,Salary\nLow,Ann,28500\nHigh,Bob,13.50"));
    expect(years.map(({ payload }) => [payload.fixedSalary, payload.hourlyPrice])).toEqual([
      [28_500, undefined],
      [undefined, 13.5],
    ]);
  });

  test("a merged cell counts for each of its rows, and other visible lists of the workbook are named", async () => {
    const staff = xlsx.utils.aoa_to_sheet([
      ["Staff of March"],
      ["Surname", "Forename", "Department", "Employee rate", "Employer rate"],
      ["Baker", "Joan", "Kitchen", "5%", "3%"],
      ["Carter", "Sam"],
      ["Doyle", "Ann", "Office"],
      [],
      ["Evans", "Tom", null, "4%"],
    ]);
    const ranges = ["A1:E1", "C3:C4", "D3:D6", "E3:E7"];
    staff["!merges"] = ranges.map((range) => xlsx.utils.decode_range(range));
    const book = xlsx.utils.book_new();
    const weekly = [
      ["Surname", "Forename", "DOB"],
      ["Frost", "Eve", "1/2/1990"],
    ];
    xlsx.utils.book_append_sheet(book, xlsx.utils.aoa_to_sheet(weekly), "Last year");
    xlsx.utils.book_append_sheet(book, staff, "Monthly");
    book.Workbook = { Sheets: [{ Hidden: 1 }] };
    xlsx.utils.book_append_sheet(book, xlsx.utils.aoa_to_sheet(weekly), "Weekly");
    xlsx.utils.book_append_sheet(book, xlsx.utils.aoa_to_sheet([["Notes"], ["None"]]), "Notes");

    const table = await readWorkbook(xlsx.write(book, { type: "buffer" }) as Buffer);
    expect(table.rows).toEqual([
      ["Baker", "Joan", "Kitchen", "5%", "3%"],
      ["Carter", "Sam", "Kitchen", "5%", "3%"],
      ["Doyle", "Ann", "Office", "5%", "3%"],
      ["Evans", "Tom", "", "4%", "3%"],
    ]);
    expect(table.otherSheets).toEqual([{ name: "Weekly", rows: 1 }]);
  });

  test("whoever stands in a hidden row is named, as a filter often hides those who have left", async () => {
    const staff = xlsx.utils.aoa_to_sheet([
      ["Payroll ID", "Surname", "DOB"],
      ["A1", "Baker", "1/2/1990"],
      ["A2", "Carter", "1/2/1991"],
    ]);
    staff["!rows"] = [{}, { hidden: true }];
    const book = xlsx.utils.book_new();
    xlsx.utils.book_append_sheet(book, staff, "Staff");
    const table = await readWorkbook(xlsx.write(book, { type: "buffer" }) as Buffer);
    const matches = firstMatches(table, String, new Map());
    const rows = buildImportRows({ ...table, matches, idColumn: "Payroll ID" });
    const choices = { isExisting: () => true, numbersMissing: false, included: new Map(), today };
    const plan = planIds(rows, choices, knownIds([]), texts.en);
    expect(plan.map(({ warnings }) => warnings)).toEqual([
      [texts.en("idStep.warnings.hidden")],
      [],
    ]);
  });

  test.each([
    [false, 32_975],
    [true, 31_513],
  ])(
    "a workbook with a cover page gives exact rates, shown IDs and days (1904 dates: %s)",
    async (date1904, serial) => {
      const cell = (v: number, z: string) => ({ t: "n", v, z });
      const book = xlsx.utils.book_new();
      const cover = [["People"], ["Name of report", "Staff"], ["Printed", "14/10/2026"]];
      xlsx.utils.book_append_sheet(book, xlsx.utils.aoa_to_sheet(cover), "About");
      const cells = [
        cell(1, "000"),
        cell(0.045, "0%"),
        cell(0.07, "0%"),
        cell(serial, "dd/mm/yyyy"),
        cell(0.045, "0%"),
      ];
      xlsx.utils.book_append_sheet(
        book,
        xlsx.utils.aoa_to_sheet([
          ["Staff ID", "employeeRate", "employerRate", "DOB", "Pension"],
          [],
          cells,
        ]),
      );
      book.Workbook = { WBProps: { date1904 } };
      const rows = rowsOf(await readWorkbook(xlsx.write(book, { type: "buffer" }) as Buffer));
      expect(rows).toMatchObject([{ fileId: "001", numericCell: true }]);
      expect(rows[0]?.payload).toEqual({
        employeeRate: 4.5,
        employerRate: 7,
        dateOfBirth: "1990-04-12",
        workplacePension: "4.5%",
      });
    },
  );

  test("an export reads back as the same values", () => {
    const values = {
      firstName: "Siân",
      fullAddress: "1 Mill Lane,\nOtley",
      phone: "+44 113 496 0000",
      fixedSalary: 32_000.5,
      pgLoan: false,
      workplacePension: "opt-out",
      employeeRate: 5,
      pensionReliefMethod: "net_pay",
    } as const;
    const table = employeesToExportTable([
      {
        ...values,
        // A record without an answer isn't in the pension, whatever its rates are.
        workplacePension: "",
        payrollId: "007",
        dateStarted: "2021-06-01T00:00:00.000Z",
      },
    ]);
    const [row] = rowsOf(parseCsvText(tableToCsv(table)));
    expect([row?.fileId, row?.payload]).toEqual(["007", { ...values, dateStarted: "2021-06-01" }]);
  });
});

test.each([
  // The check shows £2,450 a month, too.
  ["Monthly salary", "£2,450", undefined],
  ["Salary", "£110 pw", ["fixedSalary", 5_720]],
  ["Salary", "14.50", ["hourlyPrice", 14.5]],
  ["Weekly hours", "37.5", ["hoursTotal", 162.5]],
  ["Irregular", "sometimes", ["irregularPayment", false]],
  ["Salary", "£28,500.00 pa", undefined],
  ["Salary", "14.50 ph", undefined],
  ["Rate", "12.715", undefined],
  ["Weekly hours", "162.5", undefined],
  ["Irregular", "no", undefined],
])("%s: the import tells what it makes of %j", (heading, cell, change) => {
  const isHours = heading === "Weekly hours";
  const headers = ["Surname", "Freq", heading, ...(isHours ? ["Rate"] : [])];
  const row = ["Low", "M", cell, ...(isHours ? ["13"] : [])];
  const table = { headers, rows: [row, row, ["Hay", "M", "", ""]] };
  const matched = { ...table, matches: firstMatches(table, String, new Map()) };
  const [key, value] = change ?? [];
  expect(readingsOf(matched, buildImportRows(matched))).toEqual(
    change ? [{ header: heading, cell, key, value, others: 1 }] : [],
  );
});

test.each<[string, string, string[]]>([
  ["Pension", "Yes", ["pensionRates"]],
  ["Pension", "5", ["pensionRates", "qualifyingEarnings"]],
  ["Pension", "No", []],
  ["", "", ["pension"]],
  ["employeeRate,employerRate", "5,3", ["qualifyingEarnings"]],
  ["employeeRate,employerRate", "0,0", []],
  ["employeeRate,employerRate,Pension", "5,3,No", []],
  ["employeeRate,employerRate", "5,\nBen,,5,3", ["letterA", "pensionRates", "qualifyingEarnings"]],
  // By law, most people with this pay must be in a pension.
  ["DOB,Salary", "1/2/1990,10001", ["pension", "enrolment"]],
  ["DOB,Salary", "1/2/1990,10000", ["pension"]],
  ["DOB,Rate,Weekly hours,Freq", "1/2/1990,13,25,M", ["pension", "enrolment"]],
  ["DOB,Salary,Leaving date", "1/2/1990,28000,1/5/2026", ["pension"]],
])("of %j with %j the import tells what it takes as usual: %j", (headings, cells, assumed) => {
  const table = parseCsvText(`ad,NI letter,${headings}\nAnn,A,${cells}`);
  expect(assumedIn(rowsOf(table))).toEqual(assumed);
});

test("a scheme that may count the whole pay is asked about, and the basis is told", () => {
  const scheme = (name: string) => parseCsvText(`ad,NI letter,Pension\nAnn,A,${name}`);
  for (const name of ["LGPS", "Teachers' Pension", "NHS", "USS"]) {
    expect(rowsOf(scheme(name))[0]?.payload.workplacePension).toBe(name);
  }
  for (const name of ["NEST", "NOW: Pensions"]) {
    expect(rowsOf(scheme(name))[0]?.payload.workplacePension).toBe("opt-in");
  }
  const told = ["pensionRates", "qualifyingEarnings"];
  expect(assumedIn(rowsOf(scheme("LGPS")))).toEqual(told);
  const chosen: Corrections = new Map([[0, { workplacePension: "opt-in" }]]);
  expect(assumedIn(rowsOf(scheme("LGPS"), chosen), chosen)).toEqual(told);
});

test("a second list in the same sheet has its own headings", async () => {
  const lines = [
    ["Payroll ID", "Surname", "Forename", "DOB", "Salary"],
    ["1", "Low", "Ann", "1/2/1990", "28000"],
    ["Weekly staff"],
    ["Payroll ID", "Forename", "Surname", "DOB", "Rate"],
    ["2", "Bob", "Hay", "1/2/1991", "13.10"],
    ["Payroll ID", "Surname", "Forename", "DOB", "Salary"],
    ["3", "Fox", "Cy", "1/2/1992", "28,000.50"],
  ];
  const book = xlsx.utils.book_new();
  xlsx.utils.book_append_sheet(book, xlsx.utils.aoa_to_sheet(lines), "Staff");
  const tables = [
    readCsv(Buffer.from(tableToCsv({ headers: lines[0] ?? [], rows: lines.slice(1) }))),
    await readWorkbook(xlsx.write(book, { type: "buffer" }) as Buffer),
  ];
  for (const table of tables) {
    const people = rowsOf(table).filter(({ payload }) => payload.dateOfBirth);
    expect(
      people.map(({ rowNumber, payload }) => [
        rowNumber,
        payload.lastName,
        payload.fixedSalary ?? payload.hourlyPrice,
      ]),
    ).toEqual([
      [2, "Low", 28_000],
      [5, "Hay", 13.1],
      [7, "Fox", 28_000.5],
    ]);
  }
});

test("hours that a spreadsheet shows as 37:30 are 37.5", () => {
  const sheet = xlsx.utils.aoa_to_sheet([
    ["Surname", "DOB", "Weekly hours"],
    ["Low", "1/2/1990", 1.5625],
  ]);
  sheet["C2"].z = "[h]:mm";
  const book = xlsx.utils.book_new();
  xlsx.utils.book_append_sheet(book, sheet, "Staff");
  const read = xlsx.read(xlsx.write(book, { type: "buffer" }) as Buffer, { dense: true });
  const table = xlsxSheetToTable(xlsx, read.Sheets["Staff"] ?? {});
  expect(table.rows[0]?.[2]).toBe("37.5");
});

test("crossed-out rows of a workbook are found", async () => {
  const staff = xlsx.utils.aoa_to_sheet([
    ["Surname", "DOB"],
    ["Low", "1/2/90"],
    ["Hay", "1/2/90"],
  ]);
  // The library can't write fonts, so the style of text cells gets one afterwards.
  staff["A3"].z = "@";
  const book = xlsx.utils.book_new();
  xlsx.utils.book_append_sheet(book, staff, "Staff");
  const zip = xlsx.CFB.read(xlsx.write(book, { type: "buffer" }) as Buffer, { type: "buffer" });
  const styles = xlsx.CFB.find(zip, "/xl/styles.xml");
  if (!styles) throw new Error("no styles");
  const text = Buffer.from(styles.content as Uint8Array)
    .toString()
    .replace("</fonts>", "<font><strike/></font></fonts>")
    .replace('numFmtId="49" fontId="0"', 'numFmtId="49" fontId="1"');
  styles.content = Buffer.from(text);
  const file = xlsx.CFB.write(zip, { fileType: "zip", type: "buffer" }) as Buffer;
  expect((await readWorkbook(file)).crossedOutRows).toEqual([false, true]);
});

test("a year's salary that was typed for a monthly one comes back as it was typed", () => {
  const table = parseCsvText("First name,Last name,DOB,Monthly salary\nAnn,Low,1/2/1990,45");
  const read = (one: ImportTable, corrections?: Corrections) => {
    const matches = firstMatches(one, String, new Map());
    const matched = { ...one, matches, corrections };
    return { matched, rows: buildImportRows(matched) };
  };
  const corrections = new Map([[0, { fixedSalary: "5,400" }]]);
  const { matched, rows } = read(table, corrections);
  const failed = [{ index: 0, name: "", error: "" }];
  const byIndex = new Map(rows.map((row) => [row.index, row]));
  const file = refusedRowsToCsv({ table: matched, rows: byIndex, corrections, failed }, texts.en);
  const again = read(parseCsvText(file)).rows;
  expect([rows, again].map(([row]) => row?.payload.fixedSalary)).toEqual([5400, 5400]);
});

test.each([
  [{ statusCode: 0, code: "TIMEOUT", message: "", unconfirmed: "lookFirst" } as const, 50, 20],
  [{ statusCode: 403, message: "Yasak / Forbidden" }, 0, 70],
])("the second of three chunks fails with %j", async (failure, unknown, failed) => {
  const send = vi
    .spyOn(employeesAPI, "bulkImport")
    .mockImplementationOnce(({ rows }) =>
      Promise.resolve({
        success: true,
        data: {
          results: rows.map(({ key }) => ({
            key,
            status: "created",
            payrollId: "1",
            errors: [],
          })),
        },
      }),
    )
    .mockRejectedValue(new ApiError(failure));
  const prepared = Array.from({ length: 120 }, (_, key) => ({
    key,
    payload: { payrollIdMode: key === 0 ? "auto" : "manual" } as const,
  }));
  const result = await runBulkImport({
    companyId: "c",
    prepared,
    names: new Map(),
    rowNumbers: new Map(),
    saveAsCompanySetting: true,
  });
  expect([result.success, result.unknown, result.failed.length]).toEqual([50, unknown, failed]);
  // The automatic row comes first in the file, but is sent last.
  expect(result.rows[0]?.status).toBe("failed");
  expect(send.mock.calls.map(([body]) => body.saveAsCompanySetting)).toEqual([true, false]);
});

test("the result file guards formulas and says when another ID was given", () => {
  const row = {
    key: 0,
    rowNumber: 9,
    name: '\t=A1,"x"',
    status: "created",
    payrollId: "D16",
    changed: true,
    previewed: "D15",
    toEnter: "Leaves in May",
  } as const;
  expect(resultsToCsv([row], "en")).toBe(
    '\uFEFF#,Name,Status,Payroll ID,Message\r\n9,"\'\t=A1,""x""",created,D16,"previewed D15 was taken; got D16; Leaves in May"',
  );
});

test("the result names what stops the first pay run, in the same words for everybody who lacks the same", () => {
  const error = (code: string, field?: string) => ({ code, field, message: `Türkçe / ${code}` });
  const [relief, hours, taxCode, director] = [
    error("pension-relief-missing"),
    error("hours-band-missing", "hoursBand"),
    error("tax-code-missing", "taxCode"),
    error("director-method-missing"),
  ] as const;
  const rows = [[relief, hours, taxCode], [relief, hours, taxCode, director], [director], []].map(
    (errors, key) =>
      ({ key, rowNumber: key, name: "ABCD".charAt(key), status: "created", errors }) as const,
  );
  const missing = "can't be paid without “Hours band”, “Tax code”.";
  expect(errorLines(rows, texts.en)).toEqual([
    "pension-relief-missing",
    `2 people (A, B): ${missing}`,
    "2 people (B, C): director-method-missing",
  ]);
  expect(resultsToCsv(rows, "en")).toContain(`B,created,,"${missing}; director-method-missing"`);
});

test.each([
  ["STAFF.CSV", "CSV"],
  ["staff.2026.xls", "Excel"],
  ["staff.xml", "XML"],
  ["staff.txt", undefined],
  ["csv", undefined],
])("the name %s tells the format %s", (name, format) => {
  expect(formatOf(name)).toBe(format);
});
