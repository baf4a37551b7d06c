/** Guesses by the headings that the cells below them refute: "Rate" can have "Weekday" and "Weekend". */
import type {
  ColumnMapping,
  ImportCells,
  ImportTarget,
  MappedColumn,
} from "@quorvex/contracts/hoursImport";
import { isBlank, parseTime } from "./cellValues.ts";
import { layoutOf } from "./guessMapping.ts";

/** "From" and "To" can be days or times. */
const OF_TIMES: Partial<Record<ImportTarget, ImportTarget>> = {
  periodStart: "start",
  periodEnd: "end",
};

/** `rows` are some of those below the headings. */
export function withoutRefuted(
  mapping: ColumnMapping,
  headers: readonly string[],
  rows: readonly ImportCells[],
): ColumnMapping {
  function areMost({ source }: MappedColumn, holds: (text: string) => boolean): boolean {
    const index = headers.indexOf(source);
    const filled = rows.flatMap((cells) => (isBlank(cells[index]) ? [] : String(cells[index])));
    return filled.filter(holds).length * 2 > filled.length;
  }
  const isWord = (text: string) => /\p{L}/u.test(text) && !/\d/u.test(text);
  const isTime = (text: string) => typeof parseTime(text) === "number" && !/\d{4}/u.test(text);
  const isRefuted = (column: MappedColumn) => column.target === "rate" && areMost(column, isWord);
  const columns = mapping.columns
    .filter((column) => !isRefuted(column))
    .map((column) => {
      const target = OF_TIMES[column.target];
      return target && areMost(column, isTime) ? { ...column, target } : column;
    });
  const rate = mapping.columns.find(isRefuted);
  const isSaid = columns.some(({ target }) => target === "rate" || target === "payCode");
  // "Basic" and "Time & half" say how hours are paid, as pay codes do.
  if (rate && !isSaid) columns.push({ source: rate.source, target: "payCode" });
  return { ...mapping, layout: layoutOf(columns), columns };
}
