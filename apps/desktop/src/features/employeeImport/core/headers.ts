import { isValidNino, normaliseNino } from "@quorvex/rules/rti/nino";
import { FULL_NAMES, SYNONYMS } from "./fieldNames.ts";
import { EMPLOYEE_IMPORT_FIELDS, type FieldKey, type Matches } from "./fields.ts";
import { bareHeading, withoutCopyNumber } from "./table.ts";

const TURKISH_LETTERS = "ışçğöü";
const PLAIN_LETTERS = "iscgou";

/** "SİCİL NO" gives "sicilno". In lower case, İ is an i followed by the combining dot U+0307. */
export function _norm(header: string | number | null | undefined): string {
  return String(header ?? "")
    .toLowerCase()
    .replaceAll("\u0307", "")
    .replaceAll(/[\s._\-#/()]/gu, "")
    .replaceAll(/[ışçğöü]/gu, (letter) => PLAIN_LETTERS.charAt(TURKISH_LETTERS.indexOf(letter)));
}

const BEFORE_STREET =
  "house housename houseno housenumber housenameno housenamenumber housenameornumber housenumberorname flat".split(
    " ",
  );
const AFTER_STREET = ["locality", "village", "district"];

const SOMEBODY_ELSE = /nextofkin|^nok|emergency(?!tax)|^spouse|^partner|acildurum/u;
/** "Emergency contact" begins the columns of that person. "Emergency contact's phone" is the only one, or the last. */
const BEGINS_SOMEBODY =
  /^(?:nextofkin|nok|emergency|spouse|partner|contact|person|name|details|['’]s|[^\p{L}])+$/u;
const DETAIL =
  /^(?!work|payslip|employee|staff|home(?!phone|tel|mob))(?:.*(?:name|relation|contact|phone|tel|mob|mail|addr|street|town|city|county|country|post|zip|adres|sehir)|(?:title|number|soyad|ad)$)/u;

/** True for "Next of kin" and "Emergency contact's phone". */
export const isOfSomebodyElse = (heading: string) => SOMEBODY_ELSE.test(_norm(heading));

/**
 * The columns of somebody else: the details to the right of "Next of kin", and a heading that comes again further on. Two
 * columns "Address" side by side are the lines of one address.
 */
export function columnsOfOthers(headers: readonly string[]): Set<string> {
  let isSomebodyElse = false;
  return new Set(
    headers.filter((header, index) => {
      const norm = _norm(header);
      const isNamed = isOfSomebodyElse(header);
      isSomebodyElse = isNamed ? BEGINS_SOMEBODY.test(norm) : isSomebodyElse && DETAIL.test(norm);
      const first = withoutCopyNumber(header);
      // A second "NI" has the letters, or the numbers.
      const isCopy = first !== header && headers.includes(first) && _norm(first) !== "ni";
      const isBeside = withoutCopyNumber(headers[index - 1] ?? "") === first;
      return isNamed || isSomebodyElse || (isCopy && !isBeside);
    }),
  );
}

/**
 * All the columns of an address that the file splits, in the order of its lines: "Address 1" or "Address" and then
 * "Address 2", or the house, the street and the locality.
 */
export function addressColumns(header: string | undefined, headers: readonly string[]): string[] {
  if (header === undefined || !headers.includes(header)) return [];
  const stem = _norm(header).replace(/1$/u, "");
  const lines = /\d$/u.test(stem) ? [] : [2, 3, 4, 5].map((line) => `${stem}${line}`);
  const others = columnsOfOthers(headers);
  const isOwn = (other: string) => other !== header && others.has(other) === others.has(header);
  const named = (names: readonly string[]) =>
    names.flatMap((name) => headers.filter((other) => _norm(other) === name && isOwn(other)));
  return [...named(BEFORE_STREET), header, ...named(lines), ...named(AFTER_STREET)];
}

/** Every heading of a field, as `_norm` leaves it. */
export function namesOf(key: FieldKey, labelOf?: (key: FieldKey) => string): Set<string> {
  return new Set([_norm(key), _norm(labelOf?.(key) ?? key), ...(SYNONYMS.get(key) ?? [])]);
}

export function autoMatchHeaders(
  headers: readonly string[],
  labelOf?: (key: FieldKey) => string,
): Matches {
  const free = new Map(headers.map((header) => [header, _norm(bareHeading(header))]));
  const matches: Matches = {};
  for (const { key } of EMPLOYEE_IMPORT_FIELDS) {
    const names = namesOf(key, labelOf);
    const header = [...free].find(([, normalised]) => names.has(normalised))?.[0];
    if (header === undefined) continue;
    matches[key] = header;
    free.delete(header);
  }
  const fullName = [...free].find(([, normalised]) => FULL_NAMES.has(normalised))?.[0];
  if (matches.firstName || matches.lastName || !fullName) return matches;
  return { ...matches, firstName: fullName, lastName: fullName };
}

/** True for the first person of a list without headings. */
export const isPerson = (cells: readonly string[]) =>
  cells.some((cell) => isValidNino(normaliseNino(cell)));

/** True for a person's row, which has a date, a number or an amount, and not for headings. */
export const hasFigures = (cells: readonly string[]) => cells.some((cell) => /^\W*\d/u.test(cell));

export const MOST_LINES_ABOVE = 10;

/** How many fields a line names, if it is the line of headings. */
export type CountFields = (cells: readonly string[]) => number;

export const employeeFieldsIn: CountFields = (cells) => Object.keys(autoMatchHeaders(cells)).length;

/** The position of the headings: some files have a title and other lines above them. */
export function headingsAt(rows: readonly (readonly string[])[], fieldsIn: CountFields): number {
  const [first = []] = rows;
  if (fieldsIn(first) > 1) return 0;
  return Math.max(
    0,
    rows.slice(0, MOST_LINES_ABOVE).findIndex((cells) => fieldsIn(cells) > 2),
  );
}

/**
 * The line below `top` if that one only names groups, with gaps: "Employee", "Address" and "Pay" above "Surname", "DOB",
 * "Street", "Town" and "Salary".
 */
export function belowGroups(
  rows: readonly (readonly string[])[],
  top: number,
  fieldsIn: CountFields,
): number {
  const [groups = [], below = []] = rows.slice(top, top + 2);
  // "Name", "NI" and "Pension" may head groups, too.
  const areHeadings =
    fieldsIn(below) > 0 &&
    below.filter(Boolean).length > groups.filter(Boolean).length &&
    !hasFigures(below);
  return groups.includes("") && (areHeadings || fieldsIn(below) > fieldsIn(groups))
    ? belowGroups(rows, top + 1, fieldsIn)
    : top;
}
