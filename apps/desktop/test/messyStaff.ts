/** Thirty people as a new client's old software writes them: usual headings, and the usual mistakes. */
const HEADINGS = [
  "Works No",
  "Forename(s)",
  "Surname",
  "Sex",
  "DOB",
  "NI Number",
  "Address 1",
  "Address 2",
  "Town",
  "Post Code",
  "Start Date",
  "Date Left",
  "Pay Freq",
  "Salary",
  "Rate",
  "Weekly Hours",
  "Tax Code",
  "NI Table",
  "Student Loan",
  "Loan Plan",
  "Pension",
  "Email",
  "Shoe Size",
] as const;

/**
 * A heading that a person lacks is written as an empty cell.
 */
type Person = Partial<Record<(typeof HEADINGS)[number], string>>;

/**
 * Takes 0 to 29, one character of the string for each, so 0 is Anna with works number 100 and 26
 * is Ann0 with 126. The names, works numbers and NI numbers are all different until ODD changes
 * them.
 */
const usual = (number: number): Person => ({
  "Works No": String(100 + number),
  "Forename(s)": `Ann${"abcdefghijklmnopqrstuvwxyz0123".charAt(number)}`,
  Surname: "Price",
  Sex: number % 2 ? "F" : "M",
  DOB: "7 Mar 1979",
  "NI Number": `AB ${String(800_001 + number)} A`,
  "Address 1": "Flat 4",
  "Address 2": "8 Moor Road",
  Town: "Leeds",
  "Post Code": "ls6 4bj",
  "Start Date": "03.02.20",
  "Pay Freq": "Monthly",
  Salary: "£32,000",
  "Weekly Hours": "37.5",
  "Tax Code": "1257L",
  "NI Table": "a",
  "Student Loan": "N",
  Pension: "N",
  "Shoe Size": "8",
});

/**
 * Used for positions 17 and 18. With no works number or NI number to tell them apart, the two
 * lines differ only in Sex, which follows the position.
 */
const TWIN = {
  "Works No": "",
  "Forename(s)": "Tom",
  Surname: "Hale",
  "NI Number": "",
  DOB: "1/5/88",
};

/** What is wrong or odd with some of the thirty, by their position. */
const ODD: Record<number, Person> = {
  1: { Salary: "", Rate: "12.75" },
  2: { Salary: "", Rate: "£13.10" },
  3: { "Date Left": "30/09/2026" },
  4: { "Date Left": "12 Sep 2026" },
  5: { "Date Left": "tbc" },
  6: { "Forename(s)": "Bea", DOB: "" },
  7: { "Forename(s)": "Cal", Sex: "" },
  8: { "Forename(s)": "Dee", "NI Number": "QQ 123456 C" },
  9: { "Forename(s)": "Eve", "Post Code": "LS6" },
  10: { "Forename(s)": "Fay", "Pay Freq": "as agreed" },
  11: { "Forename(s)": "Gus", "Tax Code": "12S7L" },
  12: { "Forename(s)": "Hal", "Student Loan": "Y", "Loan Plan": "Plan 9" },
  13: { "Forename(s)": "Ivy", "Weekly Hours": "" },
  14: { "Forename(s)": "Jan", Salary: "" },
  15: { "Forename(s)": "Kit", Surname: "Featherstonehaugh-Cholmondeley-Smythe" },
  16: { "Forename(s)": "Lou", "Works No": "115" },
  17: TWIN,
  18: TWIN,
  19: { Pension: "Y", "Student Loan": "Y", "Loan Plan": "Plan 2" },
  20: { "Works No": "" },
};

/**
 * A closing line that looks like a person called Grand Total. The amount is fixed text and isn't
 * worked out from the lines above.
 */
const TOTALS = { "Forename(s)": "Grand", Surname: "Total", Salary: "£892,000" };

/**
 * Quotes are needed because values such as "£32,000" contain a comma. Quotes inside a value aren't
 * escaped, so none may contain one.
 */
const lineOf = (person: Person) =>
  HEADINGS.map((heading) => `"${person[heading] ?? ""}"`).join(",");

/**
 * ODD is spread last so that it wins: position 1 loses its salary and gets the rate 12.75, and a
 * position without an entry stays usual. Position 16 takes works number 115, which position 15
 * already has. The result is 32 lines, headings and total included, with no line break at the end.
 */
export const MESSY_STAFF = [
  HEADINGS.join(","),
  ...Array.from({ length: 30 }, (_, number) => lineOf({ ...usual(number), ...ODD[number] })),
  lineOf(TOTALS),
].join("\r\n");
