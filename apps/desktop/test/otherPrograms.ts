/** Staff lists as three other payroll programs export them, with the mistakes that such lists have. */
import * as xlsx from "@e965/xlsx";
import type { FileFormat } from "../src/features/employeeImport/readFile.ts";

/**
 * Pairs an input file with the results expected from it. The keys of `pay` and `correction.name`
 * are forename then surname in the file's own spelling, so "PETTY, Sam (Mx)" is "Sam PETTY" and
 * the title is dropped. The lists of deductions hold surnames in alphabetical order, also in the
 * file's capitals.
 */
export interface StaffFile {
  title: string;
  /**
   * Has to agree with `content`: "CSV" goes with delimited text, whether string or bytes, and
   * "Excel" with a workbook.
   */
  format: FileFormat;
  /**
   * A string serves where the text alone matters. A Buffer is needed for the workbook, which is
   * binary, and for the weekly list, where latin1 stores "é" and "£" as one byte each; read as
   * UTF-8, those bytes would be invalid.
   */
  content: string | Buffer;
  /** Each file has one real mistake. `typed` is what the clerk finds in the person's papers. */
  correction: { name: string; field: string; typed: string };
  /** The gross pay of one period, as the file says it. */
  pay: Record<string, string>;
  /** Who has which deduction, by surname. */
  pension: string[];
  /**
   * People who repay a numbered plan. Somebody with both kinds of loan stands in both lists: Idris
   * Khan's "Plan 2 + PG" puts him here and in `postgraduateLoan`.
   */
  studentLoan: string[];
  /**
   * Ella Marsh's "Postgraduate" puts her here only, as it names no numbered plan. Empty when the
   * file has no such loan.
   */
  postgraduateLoan: string[];
}

/** A report of an old desktop program: titles above, a count below, the address in several columns. */
const DESKTOP_REPORT: StaffFile = {
  title: "Report of a desktop program",
  format: "CSV",
  content: `"Harbour & Finch Ltd","","Employee Details Report"
"Printed 14/10/2026 09:12"

Emp Ref,Title,Forename(s),Surname,Address 1,Address 2,Address 3,Post Code,Sex,Birth Date,NI No.,NI Cat,Tax Code,Wk1/Mth1,Start Date,Leave Date,Freq,Annual Salary,Hourly Rate,Hrs/Week,Student Loan,Pension EE %,Pension ER %
0012,Mrs,Margaret Ann,Okafor,2 Canal Road,Leeds,,LS1 4AP,F,07/03/1979 00:00:00,AB 10 20 01 A,A,1257L,N,01/04/2015 00:00:00,,M,"32,400.00",0.00,37.50,N,5.00,3.00
0015,Mr,Declan,Byrne,Flat 3,18 Moor View,Otley,LS21 3AB,M,21/11/1988 00:00:00,AB 10 20 02 B,A,1257L,N,09/09/2019 00:00:00,00/00/0000,M,"28,500.00",0.00,37.50,Y - Plan 2,5.00,3.00
0021,Miss,Priya,Nair,77 Kirkgate,Wakefield,,WF1 1EX,F,30/06/1996 00:00:00,AB 10 20 03 C,A,1257L,Y,15/01/2024 00:00:00,,M,"25,200.00",0.00,30.00,Plan 5,0.00,0.00
0022,Mr,Tomasz,Zielinski,5 Ferry Lane,Leeds,,LS10 1JW,M,12/02/1971 00:00:00,AB 10 20 04 D,A,K120,N,03/03/2008 00:00:00,,M,"45,000.00",0.00,37.50,N,4.50,4.50
0026,Ms,Ruth,Adeyemi,9 Park Row,Leeds,,LS1 5HD,F,19/08/1990 00:00:00,QQ 12 34 56 C,A,1257L,N,11/05/2020 00:00:00,,M,0.00,13.20,20.00,N,0.00,0.00
0030,Mr,Colin,Whitworth,1 Mill Lane,Batley,,WF17 5SS,M,02/12/1958 00:00:00,AB 10 20 06 A,C,BR,N,01/10/2001 00:00:00,,M,"18,000.00",0.00,16.00,N,0.00,0.00
0031,Mrs,Gillian,Frost,6 Mill Lane,Batley,,WF17 5SS,F,02/05/1962 00:00:00,AB 10 20 07 A,A,1257L,N,01/10/2001 00:00:00,31/07/2026 00:00:00,M,"18,000.00",0.00,16.00,N,0.00,0.00
Employees: 7
`,
  correction: { name: "Ruth Adeyemi", field: "NI number", typed: "AB102005C" },
  pay: {
    "Margaret Ann Okafor": "£2,700.00",
    "Declan Byrne": "£2,375.00",
    "Priya Nair": "£2,100.00",
    "Tomasz Zielinski": "£3,750.00",
    // 20 hours a week are 86.67 a month.
    "Ruth Adeyemi": "£1,144.04",
    "Colin Whitworth": "£1,500.00",
  },
  pension: ["Byrne", "Okafor", "Zielinski"],
  studentLoan: ["Byrne", "Nair"],
  postgraduateLoan: [],
};

/** A workbook of an online HR system: real dates and percentages, job titles, the address in one cell. */
function onlineWorkbook(): Buffer {
  // Makes a numeric cell with Excel's day count, in which 1970-01-01 is 25,569. "2018-02-05" is
  // 17,567 days later, so its value is 43,136. `Date.parse` reads a date without a time as UTC,
  // which keeps the result a whole number in every time zone. The format `z` is all that marks the
  // number as a date.
  const day = (text: string) => ({
    t: "n",
    v: Date.parse(text) / 86_400_000 + 25_569,
    z: "dd/mm/yyyy",
  });
  // Stores the fraction, as Excel does: 4.5 becomes 0.045. The format shows no decimals, so only
  // the cell's value, not its displayed text, still holds the half percent.
  const percent = (v: number) => ({ t: "n", v: v / 100, z: "0%" });
  // Cells belong to headings by position, so each row needs all 21 values, with "" where there is
  // nothing to say. "Title" holds the job here, while "Mr" sits in Idris Khan's first name.
  const rows = [
    [
      "First Name",
      "Last Name",
      "Title",
      "Work Email",
      "Date Of Birth",
      "Legal Sex",
      "Home Address",
      "National Insurance Number",
      "Employment Start Date",
      "Pay Schedule",
      "Pay Type",
      "Annual Salary",
      "Hourly Rate",
      "Contracted Weekly Hours",
      "Tax Code",
      "Tax Basis",
      "NI Category",
      "Student Loan Plan",
      "Pension Status",
      "Employee Contribution",
      "Employer Contribution",
    ],
    [
      "Hannah",
      "Sørensen",
      "Head of Design",
      "hannah@example.org",
      day("1985-09-03"),
      "Female",
      "14 High Street, York, YO1 8AA",
      "AB102011A",
      day("2018-02-05"),
      "Calendar monthly",
      "Salaried",
      54_000,
      "",
      37.5,
      "1257L",
      "Cumulative",
      "A",
      "None",
      "Enrolled",
      percent(5),
      percent(3),
    ],
    [
      "Mr Idris",
      "Khan",
      "Developer",
      "idris@example.org",
      day("1994-01-21"),
      "Male",
      "Flat 2, 31 Bishopthorpe Road, York YO23 1NA",
      "AB102012B",
      day("2022-07-11"),
      "Calendar monthly",
      "Salaried",
      42_000,
      "",
      37.5,
      "1257L W1/M1",
      "",
      "A",
      "Plan 2 + PG",
      "Enrolled",
      percent(4.5),
      percent(3),
    ],
    [
      "Ella",
      "Marsh",
      "Researcher",
      "N/A",
      day("1998-04-30"),
      "Female",
      "8 Gillygate, York, YO31 7EQ",
      "Applied for",
      day("2025-09-01"),
      "Calendar monthly",
      "Salaried",
      36_000,
      "",
      37.5,
      "1257L",
      "Cumulative",
      "A",
      "Postgraduate",
      "Opted out",
      "",
      "",
    ],
    [
      "Joseph",
      "Bell",
      "Studio assistant",
      "joe@example.org",
      day("2001-12-12"),
      "Male",
      "22 Heslington Road YO10 5AT",
      "AB102014D",
      day("2024-03-18"),
      "Calendar monthly",
      "Hourly",
      "",
      12.75,
      24,
      "1257L",
      "Cumulative",
      "A",
      "Plan 1",
      "Not eligible",
      "",
      "",
    ],
  ];
  const book = xlsx.utils.book_new();
  // `aoa_to_sheet` turns plain strings and numbers into cells and takes the objects from `day` and
  // `percent` as finished cells, so their formats survive.
  xlsx.utils.book_append_sheet(book, xlsx.utils.aoa_to_sheet(rows), "People");
  return xlsx.write(book, { type: "buffer" }) as Buffer;
}

/**
 * The workbook is built once, when the module loads. A salary is divided by 12, so 54,000 gives
 * £4,500.00, and Joseph Bell's hourly pay is 12.75 × 104 = £1,326.00. Marsh opted out and Bell
 * isn't eligible, so `pension` leaves both out.
 */
const ONLINE_SYSTEM: StaffFile = {
  title: "Workbook of an online HR system",
  format: "Excel",
  content: onlineWorkbook(),
  // The address has no town.
  correction: { name: "Joseph Bell", field: "Town or city", typed: "York" },
  // 24 hours a week are 104 a month.
  pay: {
    "Hannah Sørensen": "£4,500.00",
    "Idris Khan": "£3,500.00",
    "Ella Marsh": "£3,000.00",
    "Joseph Bell": "£1,326.00",
  },
  pension: ["Khan", "Sørensen"],
  studentLoan: ["Bell", "Khan"],
  postgraduateLoan: ["Khan", "Marsh"],
};

/** A list of a weekly payroll, in the code page of Windows, with a heading that occurs twice. */
const WEEKLY_LIST: StaffFile = {
  title: "List of a weekly payroll",
  format: "CSV",
  content: Buffer.from(
    `Wages, Brook Street Café, week 28, 2026
Name;D.O.B.;M/F;N.I. Number;Address;Address 2;Postcode;Started;Paid;Rate;Rate;Hours/wk;Tax code;NI letter;Loan;Pension
ACHESON, Neil (Mr);3/2/88;M;AB102021A;41 Quay Street;Whitby;YO21 1QJ;1-Sep-19;Wkly;£13.10;£19.65;40;1257L;A;No;Yes
D'SOUZA, Renée (Mrs);17 Oct 1975;F;AB102022B;2 Church Lane;Whitby;YO22 4DE;12/6/2011;W;£12.71;£19.07;16;BR W1;A;No;No
PETTY, Sam (Mx);9.5.2004;F;AB102023C;7 Flowergate;Whitby;YO21 3BA;4 March 2025;Weekly;£12.21;£18.32;35;12S7L;A;Plan 5;Yes
UNWIN, George (Mr);28/7/1962;M;;Cliff Cottage;Sandsend;YO21 3SU;1/4/2016;4-weekly;£15.00;£22.50;37.5;1257L;A;No;No`,
    "latin1",
  ),
  correction: { name: "Sam PETTY", field: "Tax code", typed: "1257L" },
  pay: {
    "Neil ACHESON": "£524.00",
    "Renée D'SOUZA": "£203.36",
    "Sam PETTY": "£427.35",
    "George UNWIN": "£2,250.00",
  },
  pension: ["ACHESON", "PETTY"],
  studentLoan: ["PETTY"],
  postgraduateLoan: [],
};

/**
 * Between them the files cover monthly, weekly and four-weekly pay. George Unwin's is 15.00 × 37.5
 * × 4 = £2,250.00, from the first of the two "Rate" columns. Gillian Frost left before her report
 * was printed and has no entry in `pay`, while Declan Byrne's leave date of 00/00/0000 keeps him
 * in.
 */
export const STAFF_FILES = [DESKTOP_REPORT, ONLINE_SYSTEM, WEEKLY_LIST];
