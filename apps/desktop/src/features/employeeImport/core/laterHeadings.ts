/** Some files have a second list below the first one, with headings of its own and often in another order. */
import { _norm, type CountFields, hasFigures } from "./headers.ts";
import { headerNames, type ImportTable, withoutCopyNumber } from "./table.ts";

const FEWEST_FIELDS = 3;

/** The first headings may have the names of groups: "NI Number" and "Gross pay (Year to date)". */
function isSame(first: string, later: string): boolean {
  const name = withoutCopyNumber(later);
  return first === later || first.endsWith(` ${name}`) || first.startsWith(`${name} (`);
}

/** Moves the cells of the later lists below the headings of the first, and adds the columns that only they have. */
export function withLaterHeadings(table: ImportTable, fieldsIn: CountFields): ImportTable {
  const { headers, rows } = table;
  const isHeadings = (cells: readonly string[]) =>
    !hasFigures(cells) && fieldsIn(cells) >= FEWEST_FIELDS;
  const lines = rows.map(isHeadings);
  if (!lines.includes(true)) return table;

  const all = [...headers];
  const placeOf = (name: string): number => {
    const known = all.findIndex((header) => _norm(header) === _norm(name));
    return known < 0 ? all.push(name) - 1 : known;
  };
  const firstPlaces = headers.map((_, column) => column);
  let places = firstPlaces;
  const placesOfRow = rows.map((cells, row) => {
    if (lines[row]) {
      const names = headerNames(cells.slice(0, cells.findLastIndex(Boolean) + 1));
      const isRepeated = names.every((name, column) => isSame(headers[column] ?? "", name));
      places = isRepeated ? firstPlaces : names.map(placeOf);
    }
    return places;
  });

  const people = rows.flatMap((_, row) => (lines[row] ? [] : [row]));
  const peopleOf = <Value>(values: Value[] | undefined) =>
    values && people.flatMap((row) => values.slice(row, row + 1));
  function arranged<Value>(grid: Value[][] | undefined, empty: Value): Value[][] | undefined {
    return (
      grid &&
      people.map((row) => {
        const [cells = [], own = []] = [grid[row], placesOfRow[row]];
        const next = all.map(() => empty);
        for (const [column, place] of own.entries()) next[place] = cells[column] ?? empty;
        const beyond = cells.slice(own.length);
        // An amount with a comma has moved the cells. They stay beyond the headings.
        return beyond.some(Boolean) ? [...next, ...beyond] : next;
      })
    );
  }
  return {
    ...table,
    headers: all,
    rows: arranged(rows, "") ?? [],
    textRows: arranged(table.textRows, ""),
    cellTypes: arranged(table.cellTypes, null),
    percentCells: arranged(table.percentCells, false),
    rowNumbers: peopleOf(table.rowNumbers),
    hiddenRows: peopleOf(table.hiddenRows),
    crossedOutRows: peopleOf(table.crossedOutRows),
    remarks: peopleOf(table.remarks),
  };
}
