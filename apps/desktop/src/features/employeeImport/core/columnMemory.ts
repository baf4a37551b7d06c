/** Keeps the columns that the user chose by hand for the company's next file. It forgets them when the app closes. */
import { isColumnOfCounts } from "./cellDoubts.ts";
import { type FieldKey, type Matches, NO_COLUMN } from "./fields.ts";
import { guessColumns, isReadAs } from "./guessColumns.ts";
import { _norm, autoMatchHeaders, columnsOfOthers } from "./headers.ts";
import { withPaidSalary } from "./salaryColumns.ts";
import { orderOfNames } from "./splitName.ts";
import type { ImportTable } from "./table.ts";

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

/** "Title" may stand above "Store manager", "NI" above letters, "Pay type" above "Monthly" and "Pay period" above "Per hour". */
const SHARED_NAMES = new Set(["title", "nicNumber", "salaryType", "payrollType"]);

/** A column whose cells can't be read as the field of its name may be that of another one. */
function withOtherNames(named: Matches, remembered: Matches, table: ImportTable, free: string[]) {
  const read = Object.entries(named).filter(
    ([key, header]) => !SHARED_NAMES.has(key) || isReadAs(table, header, key),
  );
  const found = guessColumns({ ...Object.fromEntries(read), ...remembered }, table, free);
  const used = new Set(Object.values(found));
  const unread = Object.entries(named).filter(([, header]) => !used.has(header));
  return { ...Object.fromEntries(unread), ...found };
}

/** "Left" above 8 and 12.5 is what is left of the holidays, and "NI" above 318.20 what has been deducted so far. */
const withoutCounts = (matches: Matches, { headers, rows }: ImportTable): Matches =>
  Object.fromEntries(
    Object.entries(matches).filter(
      ([key, header]) =>
        !["leavingDate", "nicNumber"].includes(key) ||
        !isColumnOfCounts(rows, headers.indexOf(header)),
    ),
  );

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
  const remembered: Matches = Object.fromEntries(
    known.flatMap((header) => {
      const key = chosen.get(_norm(header));
      return key ? [[key, header]] : [];
    }),
  );
  const others = own.filter((header) => !known.includes(header));
  const named = withoutCounts(autoMatchHeaders(others, labelOf), table);
  const found = withOtherNames(named, remembered, table, others);
  return withSecondName(
    remembered.fixedSalary ? found : withPaidSalary(found, table, others),
    table,
  );
}
