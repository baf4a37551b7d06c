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
}

interface Lists<Row> {
  /** As both people had loaded it. */
  loaded: readonly Row[];
  /** With the user's changes. */
  mine: readonly Row[];
  /** With the changes of the colleague, who saved first. */
  stored: readonly Row[];
}

function changesOf<Row extends KeyedRow>(row: Row, opening: Row): Partial<Row> {
  return changedValues(row, { ...opening, key: row.key });
}

function isUnchanged<Row extends KeyedRow>(row: Row, opening: Row): boolean {
  return Object.keys(changesOf(row, opening)).length === 0;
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
  { nameOf, blank }: RowKind<Row>,
): Row[] {
  const [loadedNames, storedNames] = [loaded, stored].map((rows) => uniqueNames(rows, nameOf)) as [
    string[],
    string[],
  ];
  const theirsOf = (row: Row) => {
    const name = loadedNames[row.key];
    if (name !== undefined) return stored[storedNames.indexOf(name)];
    return stored.find(
      (other, index) =>
        nameOf(other) === nameOf(row) && !loadedNames.includes(storedNames[index] ?? ""),
    );
  };
  const kept = mine.flatMap((row, index): Row[] => {
    const theirs = theirsOf(row);
    const opening = loaded[row.key] ?? blank;
    if (theirs) return [{ ...theirs, ...changesOf(row, opening), key: theirs.key }];
    // Either the colleague has removed it, or nothing was typed in it.
    if (isUnchanged(row, opening)) return [];
    return [{ ...row, key: stored.length + index }];
  });
  const isRemovedByUser = (row: Row) => loaded.some((opening) => isUnchanged(row, opening));
  const others = stored.filter(({ key }) => !kept.some((row) => row.key === key));
  return [...kept, ...others.filter((row) => !isRemovedByUser(row))];
}
