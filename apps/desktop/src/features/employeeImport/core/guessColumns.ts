/** The columns that their headings name in other words, such as "Contracted hrs/wk (£)". Their cells must fit too. */
import { normaliseTaxCode } from "@quorvex/rules/paye/taxCode";
import { isValidNino, normaliseNino } from "@quorvex/rules/rti/nino";
import { normaliseUkPostcode } from "@quorvex/rules/rti/postcode";
import { amount } from "./coerce.ts";
import { EMPLOYEE_IMPORT_FIELDS, type FieldKey, type FieldType, type Matches } from "./fields.ts";
import { _norm, FULL_NAMES, namesOf } from "./headers.ts";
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
  dt: "date",
  ees: "ee",
  emp: "employee",
  ers: "er",
  freq: "frequency",
  hr: "hour",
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
  std: "standard",
  stud: "student",
  tbl: "table",
  tel: "telephone",
  wk: "week",
  wkly: "weekly",
};
/** Words that change nothing: "Current salary" is the salary. */
const FILLERS = new Set(
  "£ gbp 000 000s k thousand thousands employee employment staff worker legal contracted current main primary usual normal standard actual gross basic base address home full inits initials any has is and".split(
    " ",
  ),
);
/** Names for which only the cells can tell what the column is. */
const VAGUE: Partial<Record<FieldKey, string>> = {
  dateStarted:
    "start begin began from since joining hired employed employedfrom employedsince dateemployed contractstart contractstartdate servicestartdate continuousservice engagementstart engaged",
  dateOfBirth: "birth",
  postcode: "post",
  jobTitle: "post trade",
  pgLoan: "pg",
  leavingDate: "leaving leave leaver end ended finish finished until",
  payrollType:
    "paid howoften pay period paymentperiod schedule payroll paygroup payrollgroup wm mw weeklymonthly monthlyweekly weekmth weekmonth wklymthly weeklymthly",
  fullAddress:
    "housestreet housenamestreet housenumberstreet numberstreet buildingstreet flatstreet road",
  hourlyPrice: "hourly wage wages pay basic",
  hoursBand: "contractedhours contracthours contractedhoursweekly contracthoursweekly",
  basisNonCumulative:
    "basis wk1 week1 w1 cumulative cumulativebasis cumulativetax taxbasiscumulative",
  salaryType: "type basis compensationtype remunerationtype remuneration",
  taxCode: "code codenumber tax",
  nicCategory: "table letter ni nic category",
  studentLoan: "loan loans sloan slc",
  studentLoanPlan: "plan",
  workplacePension:
    "enrolled enrolment pensionenrolled pensionenrolment pensionenrolmentstatus enrolledinpension autoenrolment optout optedout pensionoptout pensionoptedout optedoutofpension",
};
const VAGUE_FULL_NAMES = new Set([
  "employee",
  "staff",
  "staffmember",
  "worker",
  "person",
  "displayname",
  "operative",
  "colleague",
  "teammember",
]);
const MOST_CELLS = 200;
/** Remarks that don't change what a column holds. "Surname (maiden)" is another column. */
const PLAIN_REMARK =
  /\((?:[dmy\s/.-]+|y(?:es)?\s*\/\s*no?|m(?:ale)?\s*\/\s*f(?:emale)?|e\.?g\.?[^)]*|if (?:any|known|applicable)|latest|current|optional|required|as (?:on|per) [^)]*)\)|\by\s*\/\s*n$/giu;

function wordsIn(heading: string): string[] {
  return heading
    .replaceAll(/([a-z\d])([A-Z])|([A-Z])(?=[A-Z][a-z])/gu, "$1$3 $2")
    .toLowerCase()
    .replaceAll(/([£%])/gu, " $1 ")
    .split(/[^\p{L}\p{N}£%]+/u)
    .filter(Boolean)
    .map((word) => ABBREVIATIONS[word] ?? word);
}

/** The heading as `_norm` would leave its usual form, with and without plain remarks and fillers. */
function usualForms(heading: string, isPercentage: boolean): string[] {
  const all = [heading, heading.replaceAll(PLAIN_REMARK, "")].map(wordsIn);
  const signed = all.map((words) =>
    isPercentage && !words.includes("%") ? [...words, "%"] : words,
  );
  const short = signed.map((words) => words.filter((word) => !FILLERS.has(word)));
  const forms = [...signed, ...short].map((words) => _norm(words.join("")));
  // "Forename 1" is the forename, and "Forename 2" the middle name.
  return [...forms, ...forms.map((form) => form.replace(/(?<=\D)1$/u, ""))];
}

const USUAL_RATES = new Set([0, 3, 4, 5, 8]);

/** "5.00" and "3" below "Pension EE" are percents. Any other number may be an amount. */
const areUsualRates = (header: string, cells: readonly string[]) =>
  /\bpen(?:s|sion)?\b|contrib/iu.test(header) &&
  cells.length > 0 &&
  cells.every((cell) => USUAL_RATES.has(Number(cell)));

const FITS: Partial<Record<FieldKey | FieldType, (text: string) => boolean>> = {
  date: (text) => readDay(text) !== null,
  number: (text) => amount(text) !== undefined,
  // A wage above this is that of a week or a month.
  hourlyPrice: (text) => (amount(text) ?? Infinity) <= HIGHEST_RATE,
  nino: (text) => isValidNino(normaliseNino(text)),
  percent: (text) => text.endsWith("%") || Number(text) <= 100,
  hoursBand: (text) => Number.parseFloat(text) <= MOST_WEEKLY_HOURS || /^[A-E]$/u.test(text),
  niLetter: (text) => /^[A-Z]$/iu.test(text),
  slPlan: (text) => /plan|^0?\d$/iu.test(text),
  studentLoan: (text) => /^(?:y\S*\s*)?\W*plan|^pg|^postgrad/iu.test(text),
  taxCode: (text) => normaliseTaxCode(text).ok,
  postcode: (text) => normaliseUkPostcode(text) !== null,
  payrollId: (text) => /\d/u.test(text),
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

/** Adds matches, from these headers, for the fields that have none. */
export function guessColumns(
  matches: Matches,
  table: ImportTable,
  headers: readonly string[],
): Matches {
  const { rows, textRows = rows } = table;
  const used = new Set(Object.values(matches));
  const columns = headers
    .filter((header) => !used.has(header))
    .map((header) => {
      const column = table.headers.indexOf(header);
      const cellsOf = (source: string[][]) =>
        source.slice(0, MOST_CELLS).flatMap((row) => row[column]?.trim() || []);
      const cells = cellsOf(rows);
      const isPercentage =
        cellsOf(textRows).some((cell) => cell.endsWith("%")) || areUsualRates(header, cells);
      return { header, cells, forms: usualForms(header, isPercentage) };
    });
  let found: Matches = { ...matches };
  for (const { key, type } of EMPLOYEE_IMPORT_FIELDS) {
    if (found[key] !== undefined) continue;
    const names = new Set([...namesOf(key), ...(VAGUE[key]?.split(" ") ?? [])]);
    if (key === "employeeRate" && found.employerRate) names.add("pension%");
    const index = columns.findIndex(({ header, forms, cells }) => {
      const isNamed = forms.some((form) => names.has(form)) && fits(cells, key, type);
      const isOfWeek = key !== "hoursBand" || areHoursOfWeek(header);
      return isNamed && (isOfWeek || !mayBeHoursOfDay(table, cells));
    });
    const [column] = index < 0 ? [] : columns.splice(index, 1);
    if (column) found[key] = column.header;
  }
  // Alone it is read like the rate in a column "Pension". The preview asks about the rate of both.
  const isOpen = !found.workplacePension && !found.employeeRate && !found.employerRate;
  const pension = isOpen && columns.find(({ forms }) => forms.includes("pension%"))?.header;
  if (pension) found.workplacePension = pension;
  const firstRows = { headers: table.headers, rows: rows.slice(0, MOST_CELLS) };
  found = withUnclearColumns(found, firstRows, columns);
  if (found.lastName && !found.firstName) {
    const name = columns.find(({ forms }) => forms.includes("name"))?.header;
    return name ? { ...found, firstName: name } : found;
  }
  if (found.firstName || found.lastName) return found;
  const fullName = columns.find(
    ({ forms, cells }) =>
      forms.some((form) => FULL_NAMES.has(form)) ||
      (forms.some((form) => VAGUE_FULL_NAMES.has(form)) &&
        cells.filter((cell) => splitName(cell)).length * 2 > cells.length),
  )?.header;
  return fullName ? { ...found, firstName: fullName, lastName: fullName } : found;
}
