/** Keeps the columns that the user chose by hand for the next file. It forgets them when the app closes. */
import { type FieldKey, type Matches, NO_COLUMN } from "./fields.ts";
import { _norm, autoMatchHeaders } from "./headers.ts";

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

/** The first matches of a new file: the remembered columns, and the usual names for the rest. */
export function firstMatches(
  headers: readonly string[],
  labelOf: (key: FieldKey) => string,
  chosen = chosenColumns,
): Matches {
  const known = headers.filter((header) => chosen.has(_norm(header)));
  const remembered = known.flatMap((header) => {
    const key = chosen.get(_norm(header));
    return key ? [[key, header] as const] : [];
  });
  const others = headers.filter((header) => !known.includes(header));
  return { ...autoMatchHeaders(others, labelOf), ...Object.fromEntries(remembered) };
}
