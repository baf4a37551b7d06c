import { changedValues } from "@quorvex/ui/changedValues.ts";

/** An entry of a list in a form. A stored one has its position as its key, and a new one a higher key. */
export interface KeyedRow {
  key: number;
}

export interface RowKind<Row> {
  /** What recognises an entry in both lists. */
  nameOf: (row: Row) => string;
  /** A new entry before anything is typed. */
  blank: Row;
  /** Fields that nobody types: the server works them out again at every save. */
  workedOut?: readonly (keyof Row)[];
  /** Fields that are changed together, as `changedValues` has them. */
  wholes?: readonly (readonly (keyof Row)[])[];
}

interface Lists<Row> {
  /** As both people had loaded it. */
  loaded: readonly Row[];
  /** With the user's changes. */
  mine: readonly Row[];
  /** With the changes of the colleague, who saved first. */
  stored: readonly Row[];
}

/** Numbers the entries that share a name, so that each has its own. */
function uniqueNames<Row>(rows: readonly Row[], nameOf: RowKind<Row>["nameOf"]): string[] {
  const names = rows.map(nameOf);
  return names.map((name, index) => {
    const earlier = names.slice(0, index).filter((other) => other === name).length;
    return `${name}#${earlier}`;
  });
}

/** The stored list with the user's changes laid over it, for the user to check and save again. */
export function mergeRows<Row extends KeyedRow>(
  { loaded, mine, stored }: Lists<Row>,
  { nameOf, blank, workedOut = [], wholes }: RowKind<Row>,
): Row[] {
  function changesOf(row: Row, opening: Row): Partial<Row> {
    const before = { ...opening, key: row.key };
    for (const field of workedOut) before[field] = row[field];
    return changedValues(row, before, wholes);
  }
  const countChanges = (row: Row, opening: Row) => Object.keys(changesOf(row, opening)).length;
  const [loadedNames, storedNames] = [loaded, stored].map((rows) => uniqueNames(rows, nameOf)) as [
    string[],
    string[],
  ];
  const added = new Set(
    stored.filter((_row, index) => !loadedNames.includes(storedNames[index] ?? "")),
  );
  /** Each of the colleague's new entries is found once. */
  function findAdded(isSame: (other: Row) => boolean): Row | undefined {
    const found = [...added].find(isSame);
    if (found) added.delete(found);
    return found;
  }
  function theirsOf(row: Row): Row | undefined {
    const opening = loaded[row.key];
    if (!opening) return findAdded((other) => nameOf(other) === nameOf(row));
    return (
      stored[storedNames.indexOf(loadedNames[row.key] ?? "")] ??
      // If only the name differs, the colleague has corrected it.
      findAdded((other) => countChanges(other, opening) === 1)
    );
  }
  const kept = mine.flatMap((row, index): Row[] => {
    const theirs = theirsOf(row);
    const opening = loaded[row.key] ?? blank;
    if (theirs) return [{ ...theirs, ...changesOf(row, opening), key: theirs.key }];
    // Either the colleague has removed it, or nothing was typed in it.
    if (countChanges(row, opening) === 0) return [];
    return [{ ...row, key: stored.length + index }];
  });
  const isRemovedByUser = (row: Row) => loaded.some((opening) => countChanges(row, opening) === 0);
  const others = stored.filter(({ key }) => !kept.some((row) => row.key === key));
  return [...kept, ...others.filter((row) => !isRemovedByUser(row))];
}
