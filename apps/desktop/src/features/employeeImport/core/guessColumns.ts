/** The columns that their headings name in other words, such as "Contracted hrs/wk (£)". Their cells must fit too. */
import { normaliseTaxCode } from "@quorvex/rules/paye/taxCode";
import { isValidNino, normaliseNino } from "@quorvex/rules/rti/nino";
import { normaliseUkPostcode } from "@quorvex/rules/rti/postcode";
import { isTotal } from "./cellDoubts.ts";
import { _coerce, amount, NI_LETTER, STARTER_LETTER } from "./coerce.ts";
import { COMPOSED_NAMES, FULL_NAMES, VAGUE_FULL_NAMES, VAGUE_NAMES } from "./fieldNames.ts";
import { withTellingCells } from "./columnsByCells.ts";
import { EMPLOYEE_IMPORT_FIELDS, type FieldKey, type FieldType, type Matches } from "./fields.ts";
import { _norm, namesOf } from "./headers.ts";
import { readDay } from "./readDay.ts";
import { areHoursOfWeek, MOST_WEEKLY_HOURS } from "./readHours.ts";
import { HIGHEST_RATE } from "./readPay.ts";
import { splitName } from "./splitName.ts";
import type { ImportTable } from "./table.ts";
import { mayBeHoursOfDay, withUnclearColumns } from "./unclearColumns.ts";
import { meaningOf, saysNothing } from "./words.ts";

const ABBREVIATIONS: Readonly<Record<string, string>> = {
  add: "address",
  addr: "address",
  cat: "category",
  contrib: "contribution",
  contributions: "contribution",
  decl: "declaration",
  dt: "date",
  ees: "ee",
  emp: "employee",
  ers: "er",
  freq: "frequency",
  hr: "hour",
  hrly: "hourly",
  hrs: "hours",
  ins: "insurance",
  ltr: "letter",
  nat: "national",
  no: "number",
  num: "number",
  pct: "%",
  pen: "pension",
  pens: "pension",
  percent: "%",
  percentage: "%",
  ref: "reference",
  sal: "salary",
  std: "standard",
  stu: "student",
  stud: "student",
  tbl: "table",
  tel: "telephone",
  wk: "week",
  wkly: "weekly",
};
/** Words that change nothing: "Current salary" is the salary. */
const FILLERS = new Set(
  "£ gbp 000 000s k thousand thousands employee employment staff worker legal agreed contracted contractual current main primary usual normal standard actual gross basic base address home full inits initials any has is and each held used with us".split(
    " ",
  ),
);
/** The words of a form: "What is your date of birth?" and "Your address". "Rate A" isn't the only rate. */
const QUESTION_WORDS =
  /\b(?:a(?= \p{L})|are|do|does|enter|for|have|hmrc|is|please|what|when|which|your?)\b/giu;
const MOST_CELLS = 200;
/**
 * Remarks that don't change what a column holds: "(office use only)", "(hourly staff only)" and "(if known)". Any other may name
 * another column, such as "End date (probation)" and "Rate (charge)".
 */
const PLAIN_REMARK =
  /\((?:[dmy\s/.-]+|h+:m+|y(?:es)?\s*\/\s*no?|a\s*[/,]\s*b(?:(?:\s*[/,]|\s+or)\s*c)?|w\s*\/\s*m|m(?:ale)?\s*\/\s*f(?:emale)?|e\.?g\.?[^)]*|if (?:any|known|applicable|you[^)]*)|latest|current|optional|required|approx[^)]*|average|as (?:on|per|it|shown) [^)]*|in full|home|personal|(?:hourly|salaried) (?:paid )?(?:staff|employees)(?: only)?|(?:for )?(?:hmrc|hr|office|payroll) use(?: only)?)\)|(?<!\p{L})y\s*\/\s*n$/giu;

function wordsIn(heading: string): string[] {
  return heading
    .replaceAll(/([a-z\d])([A-Z])|([A-Z])(?=[A-Z][a-z])/gu, "$1$3 $2")
    .toLowerCase()
    .replaceAll(/(?<=\p{L})['’]s(?!\p{L})/gu, "")
    .replaceAll(/([£%])/gu, " $1 ")
    .split(/[^\p{L}\p{N}£%]+/u)
    .filter(Boolean)
    .map((word) => ABBREVIATIONS[word] ?? word);
}

/** "p/w", "p.h." and "pa". */
const PER_UNIT = { w: "week", h: "hour", a: "annum" } as const;
const CONNECTING = new Set(["of", "per", "the"]);

function composedNames(words: readonly string[]): string[] {
  const said = words
    .join(" ")
    .replaceAll(/(?<!\S)p ?([wha])(?!\S)/gu, (_, unit: keyof typeof PER_UNIT) => PER_UNIT[unit])
    .split(" ")
    .filter((word) => !CONNECTING.has(word));
  return COMPOSED_NAMES.flatMap(({ name, groups, known }) => {
    const isNamed = groups.every((group) => group.some((word) => said.includes(word)));
    return isNamed && said.every((word) => known.has(word) || FILLERS.has(word)) ? name : [];
  });
}

/** The heading as `_norm` would leave its usual form, with and without fillers, and in the usual order. */
function usualForms(heading: string, isPercentage: boolean): string[] {
  // "Do you have a pension?" may mean a private one.
  const isOpen = /\byou\b.*pension/iu.test(heading);
  const all = wordsIn(isOpen ? heading : heading.replaceAll(QUESTION_WORDS, " "));
  // "Pension EE rate %" and, above "7.4%", "Pension EE rate" are "Pension EE %".
  const signed =
    isPercentage || all.includes("%")
      ? [...all.filter((word) => word !== "rate" && word !== "%"), "%"]
      : all;
  const short = signed.filter((word) => !FILLERS.has(word));
  const forms = [signed, short].map((words) => _norm(words.join("")));
  // "Forename 1" is the forename, and "Forename 2" the middle name.
  return [...forms, ...forms.map((form) => form.replace(/(?<=\D)1$/u, "")), ...composedNames(all)];
}

/** "Rate/Salary" and "Sex or gender" have two names. */
const namesIn = (heading: string) => heading.split(/\s*\/\s*|\s+or\s+/iu);

/** "ID No", "No.", "Emp" and "Code" are the payroll ID in some files. */
const IDS = new Set(["id", "idnumber", "employee", "number", "code"]);

/** "Number" may also stand below "NI". */
const isId = (text: string) => /\d/u.test(text) && !isValidNino(normaliseNino(text));
/** "No." may also be that of a telephone. */
const isShortId = (text: string) => isId(text) && text.length <= 8;

const NAME =
  /^(?:(?:full|employee|staff|first|last|family|legal)?names?|surname|forenames?|employee|staff|driver)$/u;

/** "Number" behind "Sort code" is that of an account, and before "Street" that of a house. */
function isBesideName(headers: readonly string[], header: string): boolean {
  const column = headers.indexOf(header);
  const [before, after] = [headers[column - 1], headers[column + 1]].map(_norm);
  const isNamed = NAME.test(before ?? "") || NAME.test(after ?? "");
  return (column === 0 || isNamed) && !/street|road|address/u.test(after ?? "");
}

/** 1, 2, 3 and so on count the lines of a list. */
export const areCounted = (cells: readonly string[]) =>
  cells.every((cell, index) => Number(cell) === index + 1);

/** Beside a column that says who is in the pension, or what the employer pays, these are the employee's. */
const PENSION_RATES =
  "pension% pensionrate pensioncont% pensioncontrate pensioncontribution% pensioncontributionrate contribution% contributionrate".split(
    " ",
  );

const USUAL_RATES = new Set([0, 3, 4, 5, 8]);

/** "5.00" and "3" below "Pension EE" are percents. Any other number may be an amount. */
const areUsualRates = (header: string, cells: readonly string[]) =>
  /\bpen(?:s|sion)?\b|contrib/iu.test(header) &&
  cells.length > 0 &&
  cells.every((cell) => USUAL_RATES.has(Number(cell)));

const FITS: Partial<Record<FieldKey | FieldType, (text: string) => boolean>> = {
  starterLetter: (text) => STARTER_LETTER.test(text),
  payFrequency: (text) => _coerce("payFrequency", text) !== text,
  date: (text) => readDay(text) !== null,
  number: (text) => amount(text) !== undefined,
  // A wage above this is that of a week or a month.
  hourlyPrice: (text) => (amount(text) ?? Infinity) <= HIGHEST_RATE,
  nino: (text) => isValidNino(normaliseNino(text)),
  percent: (text) => text.endsWith("%") || Number(text) <= 100,
  hoursBand: (text) => Number.parseFloat(text) <= MOST_WEEKLY_HOURS || /^[A-E]$/u.test(text),
  niLetter: (text) => NI_LETTER.test(text),
  slPlan: (text) => /plan|^[p0]?\d$/iu.test(text),
  studentLoan: (text) => /^(?:y\S*\s*)?\W*(?:plan|[p0]\d)|^pg|^postgrad/iu.test(text),
  taxCode: (text) => normaliseTaxCode(text).ok,
  postcode: (text) => normaliseUkPostcode(text) !== null,
  payrollId: isId,
  optional: () => true,
};

/** True if most of the cells can be read as the field. */
function fits(cells: readonly string[], key: FieldKey, type: FieldType | undefined): boolean {
  const isText = (text: string) => type === undefined && /\p{L}/u.test(text);
  const reads = FITS[key] ?? (type && FITS[type]) ?? isText;
  // "Annually" beside a salary is the unit of that amount, not how often somebody is paid.
  const isUnit = (text: string) => type === "payFrequency" && meaningOf(type, text) === "MA";
  const isRead = (text: string) =>
    reads(text) || (type && (meaningOf(type, text) !== undefined || saysNothing(type, text)));
  return (
    cells.length > 0 &&
    cells.filter((text) => isRead(text) && !isUnit(text)).length * 2 > cells.length
  );
}

/** True if a cell below the heading can be read as the field, or all are empty. */
export function isReadAs({ headers, rows }: ImportTable, header: string, field: string): boolean {
  const column = headers.indexOf(header);
  const cells = rows.flatMap((row) => row[column]?.trim() || []);
  const { key, type } = EMPLOYEE_IMPORT_FIELDS.find((one) => one.key === field) ?? {};
  return !key || cells.length === 0 || cells.some((cell) => fits([cell], key, type));
}

/** All the hours together are no month's of anybody. */
function withoutTotals({ headers, rows, textRows = rows }: ImportTable): ImportTable {
  const isPerson = (_: unknown, row: number) => !isTotal(rows[row] ?? []);
  return { headers, rows: rows.filter(isPerson), textRows: textRows.filter(isPerson) };
}

/** "Room / role" and "Job title/Department" have the job, too. */
const BESIDE_JOB = "room department dept team section".split(" ");

const allNamesOf = (key: FieldKey) => new Set([...namesOf(key), ...(VAGUE_NAMES.get(key) ?? [])]);

/** Adds matches, from these headers, for the fields that have none. */
export function guessColumns(
  matches: Matches,
  file: ImportTable,
  headers: readonly string[],
): Matches {
  const table = withoutTotals(file);
  const { rows, textRows = rows } = table;
  const used = new Set(Object.values(matches));
  const columns = headers
    .filter((header) => !used.has(header))
    .map((header) => {
      const column = table.headers.indexOf(header);
      const cellsOf = (source: string[][]) =>
        source.slice(0, MOST_CELLS).flatMap((row) => row[column]?.trim() || []);
      const cells = cellsOf(rows);
      const texts = cellsOf(textRows);
      const isPercentage = texts.some((cell) => cell.endsWith("%")) || areUsualRates(header, cells);
      const forms = [
        ...usualForms(header, isPercentage),
        ...usualForms(header.replaceAll(PLAIN_REMARK, ""), isPercentage),
      ];
      const parts = namesIn(header).map((name) => usualForms(name, isPercentage));
      return { header, cells, texts, forms, parts };
    });
  let found: Matches = { ...matches };
  for (const { key, type } of EMPLOYEE_IMPORT_FIELDS) {
    if (found[key] !== undefined) continue;
    const names = allNamesOf(key);
    // Salaries may share their column with hourly rates.
    const sharing = key === "fixedSalary" ? allNamesOf("hourlyPrice") : new Set(names);
    if (key === "jobTitle") for (const name of BESIDE_JOB) sharing.add(name);
    if (key === "employeeRate" && (found.employerRate ?? found.workplacePension)) {
      for (const name of PENSION_RATES) names.add(name);
    }
    const isMeant = (forms: readonly string[]) => forms.some((form) => names.has(form));
    const mayShare = (forms: readonly string[]) => forms.some((form) => sharing.has(form));
    const index = columns.findIndex(({ header, forms, parts, cells, texts }) => {
      // The letter of a tax code may be printed by the format only.
      const read = key === "taxCode" ? texts : cells;
      const areMeant =
        parts.some(isMeant) && parts.every((part) => isMeant(part) || mayShare(part));
      const isNamed = (isMeant(forms) || areMeant) && fits(read, key, type);
      const isOfWeek = key !== "hoursBand" || areHoursOfWeek(header);
      return isNamed && (isOfWeek || !mayBeHoursOfDay(table, cells));
    });
    const [column] = index < 0 ? [] : columns.splice(index, 1);
    if (column) found[key] = column.header;
  }
  const id = columns.find(
    ({ header, forms, cells }) =>
      IDS.has(forms[0] ?? "") &&
      isBesideName(table.headers, header) &&
      cells.every(isShortId) &&
      new Set(cells).size === cells.length &&
      // Below "No" they may only count the lines, but nobody calls that an ID or a code.
      (/^(?:id|code)/u.test(forms[0] ?? "") || !areCounted(cells)),
  )?.header;
  if (id && found.payrollId === undefined) found.payrollId = id;
  // Behind the start date, "To" is the leaving date. A visa may have both, too.
  const from = table.headers.indexOf(found.dateStarted ?? "");
  const to = columns.find(
    ({ header }) => header === table.headers[from + 1] && _norm(header) === "to",
  );
  if (to && from >= 0 && _norm(found.dateStarted) === "from" && !found.leavingDate) {
    found.leavingDate = to.header;
  }
  // Alone it is read like the rate in a column "Pension". The preview asks about the rate of both.
  const isOpen = !found.workplacePension && !found.employeeRate && !found.employerRate;
  const pension = isOpen && columns.find(({ forms }) => forms.includes("pension%"))?.header;
  if (pension) found.workplacePension = pension;
  const firstRows = { headers: table.headers, rows: rows.slice(0, MOST_CELLS) };
  found = withTellingCells(withUnclearColumns(found, firstRows, columns), columns);
  if (found.firstName) return found;
  if (found.lastName) {
    const firstName = columns.find(({ forms }) => forms.includes("name"))?.header;
    return { ...found, ...(firstName && { firstName }) };
  }
  const name = columns.find(
    ({ forms, cells }) =>
      forms.some((form) => FULL_NAMES.has(form)) ||
      (forms.some((form) => VAGUE_FULL_NAMES.has(form)) &&
        cells.filter((cell) => splitName(cell)).length * 2 > cells.length),
  )?.header;
  return { ...found, ...(name && { firstName: name, lastName: name }) };
}
