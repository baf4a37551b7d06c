/** Keeps the columns that the user chose by hand for the company's next file. It forgets them when the app closes. */
import { amount } from "./coerce.ts";
import { isColumnOfCounts } from "./cellDoubts.ts";
import { type FieldKey, type Matches, NO_COLUMN } from "./fields.ts";
import { guessColumns } from "./guessColumns.ts";
import { _norm, autoMatchHeaders, columnsOfOthers } from "./headers.ts";
import { saysPer } from "./readPay.ts";
import { withPaidSalary } from "./salaryColumns.ts";
import { orderOfNames } from "./splitName.ts";
import type { ImportTable } from "./table.ts";
import { meaningOf } from "./words.ts";

/** By normalised header: the field that the column is for, or null for none. */
export type ChosenColumns = Map<string, FieldKey | null>;

const columnsByCompany = new Map<string, ChosenColumns>();
let chosenColumns: ChosenColumns = new Map();

/** Another client's list may mean something else by "Hours" or "NI". */
export function openColumnMemory(companyId: string): void {
  chosenColumns = columnsByCompany.get(companyId) ?? new Map();
  columnsByCompany.set(companyId, chosenColumns);
}

/** The matches after the user chose `header` for a field. */
export function chooseColumn(
  matches: Matches,
  key: FieldKey,
  header: string,
  chosen = chosenColumns,
): Matches {
  const previous = _norm(matches[key]);
  const isShared = Object.entries(matches).some(
    ([other, column]) => other !== key && column === matches[key],
  );
  // The old column may already have been given to another field.
  if (!isShared && (chosen.get(previous) ?? key) === key) chosen.set(previous, null);
  if (header !== NO_COLUMN) chosen.set(_norm(header), key);
  return { ...matches, [key]: header };
}

/** "Title" is the heading of "Mrs" in some files, and of "Store manager" in others. */
function withJobTitle(matches: Matches, { headers, rows }: ImportTable): Matches {
  const { title, jobTitle, ...others } = matches;
  if (!title || jobTitle) return matches;
  const column = headers.indexOf(title);
  const cells = rows.map((row) => row[column] ?? "").filter(Boolean);
  const isUsual = (cell: string) => meaningOf("title", cell) !== undefined;
  return cells.length === 0 || cells.some(isUsual) ? matches : { ...others, jobTitle: title };
}

/** "NI" is the heading of the numbers in some files, of the letters in others, and of what has been deducted so far. */
function withNiLetters(matches: Matches, { headers, rows }: ImportTable): Matches {
  const { nicNumber, nicCategory, ...others } = matches;
  if (!nicNumber) return matches;
  const column = headers.indexOf(nicNumber);
  const cells = rows.flatMap((row) => row[column]?.trim() || []);
  const areLetters = cells.length > 0 && cells.every((cell) => /^[A-Z]$/iu.test(cell));
  if (areLetters && !nicCategory) return { ...others, nicCategory: nicNumber };
  const areAmounts = cells.length > 0 && cells.every((cell) => amount(cell) !== undefined);
  return areAmounts ? { ...others, ...(nicCategory && { nicCategory }) } : matches;
}

/** "Pay type" is the heading of "Hourly" in some files, and of "Monthly" in others. */
function withPayFrequency(matches: Matches, { headers, rows }: ImportTable): Matches {
  const { salaryType, payrollType, ...others } = matches;
  if (!salaryType || payrollType) return matches;
  const column = headers.indexOf(salaryType);
  const cells = rows.flatMap((row) => row[column]?.trim() || []);
  const isFrequency = (cell: string) =>
    meaningOf("salaryType", cell) === undefined && meaningOf("payFrequency", cell) !== undefined;
  return cells.length > 0 && cells.every(isFrequency)
    ? { ...others, payrollType: salaryType }
    : matches;
}

/** "Pay period" is the heading of "Per hour" in some files, and "Pay schedule" then has the pay frequency. */
function withPaySchedule(matches: Matches, table: ImportTable): Matches {
  const { headers } = table;
  if (!matches.payrollType || !saysPer(table, headers.indexOf(matches.payrollType))) return matches;
  const used = new Set(Object.values(matches));
  const { payrollType } = autoMatchHeaders(headers.filter((header) => !used.has(header)));
  return { ...matches, ...(payrollType && { payrollType }) };
}

/** "Left" above 8 and 12.5 is what is left of the holidays. */
function withoutCounts(matches: Matches, { headers, rows }: ImportTable): Matches {
  const { leavingDate, ...others } = matches;
  if (!leavingDate) return matches;
  const column = headers.indexOf(leavingDate);
  return isColumnOfCounts(rows, column) ? others : matches;
}

/** "Name" above two columns: the heading of the second is blank, and the names must show which of them is the surname. */
function withSecondName(matches: Matches, { headers, rows }: ImportTable): Matches {
  const { firstName: first = "", lastName } = matches;
  const column = headers.indexOf(first);
  const second = `#${column + 2}`;
  if (column < 0 || first !== lastName || headers[column + 1] !== second) return matches;
  const names = rows
    .map((row) => row.slice(column, column + 2))
    .filter((pair) => pair.every((cell) => /\p{L}/u.test(cell)));
  const isOneWord = names.every(([cell = ""]) => !/\s/u.test(cell.trim()));
  // Few people share a surname, and many a department.
  const isVaried = new Set(names.map(([, cell]) => cell)).size * 2 > names.length;
  const { order, isClear } = orderOfNames(names.map((pair) => pair.join(" ")));
  if (!isOneWord || !isVaried || !isClear) return matches;
  return order === "firstName"
    ? { ...matches, lastName: second }
    : { ...matches, firstName: second };
}

/** "First name" and "Second name": without a surname, the second name is it. */
function withSurname({ middleName, ...others }: Matches): Matches {
  const isSurname = others.firstName && !others.lastName && _norm(middleName) === "secondname";
  return { ...others, ...(middleName && { [isSurname ? "lastName" : "middleName"]: middleName }) };
}

/** The first matches of a new file: the remembered columns, and the usual names for the rest. */
export function firstMatches(
  table: ImportTable,
  labelOf: (key: FieldKey) => string,
  chosen = chosenColumns,
): Matches {
  const { headers } = table;
  const ofOthers = columnsOfOthers(headers);
  const own = headers.filter((header) => !ofOthers.has(header));
  const known = own.filter((header) => chosen.has(_norm(header)));
  const remembered = known.flatMap((header) => {
    const key = chosen.get(_norm(header));
    return key ? [[key, header] as const] : [];
  });
  const others = own.filter((header) => !known.includes(header));
  const matches = [
    withJobTitle,
    withNiLetters,
    withPayFrequency,
    withPaySchedule,
    withoutCounts,
  ].reduce((found, adjust) => adjust(found, table), autoMatchHeaders(others, labelOf));
  const found = withSurname(
    guessColumns({ ...matches, ...Object.fromEntries(remembered) }, table, others),
  );
  const isChosen = remembered.some(([key]) => key === "fixedSalary");
  return withSecondName(isChosen ? found : withPaidSalary(found, table, others), table);
}
