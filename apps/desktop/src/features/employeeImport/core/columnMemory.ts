/** Keeps the columns that the user chose by hand for the next file. It forgets them when the app closes. */
import { type FieldKey, type Matches, NO_COLUMN } from "./fields.ts";
import { guessColumns } from "./guessColumns.ts";
import { _norm, autoMatchHeaders } from "./headers.ts";
import { withPaidSalary } from "./salaryColumns.ts";
import type { ImportTable } from "./table.ts";
import { meaningOf } from "./words.ts";

/** By normalised header: the field that the column is for, or null for none. */
export type ChosenColumns = Map<string, FieldKey | null>;

const chosenColumns: ChosenColumns = new Map();

/** The matches after the user chose `header` for a field. */
export function chooseColumn(
  matches: Matches,
  key: FieldKey,
  header: string,
  chosen = chosenColumns,
): Matches {
  const previous = _norm(matches[key]);
  // The old column may already have been given to another field.
  if ((chosen.get(previous) ?? key) === key) chosen.set(previous, null);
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

/** The first matches of a new file: the remembered columns, and the usual names for the rest. */
export function firstMatches(
  table: ImportTable,
  labelOf: (key: FieldKey) => string,
  chosen = chosenColumns,
): Matches {
  const { headers } = table;
  const known = headers.filter((header) => chosen.has(_norm(header)));
  const remembered = known.flatMap((header) => {
    const key = chosen.get(_norm(header));
    return key ? [[key, header] as const] : [];
  });
  const others = headers.filter((header) => !known.includes(header));
  const matches = withJobTitle(autoMatchHeaders(others, labelOf), table);
  const found = guessColumns({ ...matches, ...Object.fromEntries(remembered) }, table, others);
  const isChosen = remembered.some(([key]) => key === "fixedSalary");
  return isChosen ? found : withPaidSalary(found, table, others);
}
