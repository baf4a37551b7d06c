/** What the cells say of the guesses by the headings: "Rate" can have "Weekday" and "Weekend", and "Type" says "Sick". */
import type {
  ColumnMapping,
  ImportCells,
  ImportTarget,
  MappedColumn,
} from "@quorvex/contracts/hoursImport";
import { hoursOf, isBlank, parseHours, parseTime, UNREADABLE } from "./cellValues.ts";
import { layoutOf } from "./guessMapping.ts";
import { normHeader } from "./headers.ts";
import { hasIdColumn, hasNameColumn } from "./idColumn.ts";
import { namedKind } from "./namedKind.ts";
import { isPlainHours } from "./plainHours.ts";
import { withClockPairs } from "./shiftColumns.ts";

/** "From" and "To" can be days or times. */
const OF_TIMES: Partial<Record<ImportTarget, ImportTarget>> = {
  periodStart: "start",
  periodEnd: "end",
};

/** "Type", "Hours type" and "Payment". Below "Leave type", "Sick" may say only that somebody was ill, too. */
const SAYS_KIND =
  /^(?:(?:day|hours?|rate|shift|time|work) )?(?:kind|type)$|^payment$|^(?:pay )?element$/u;

/** In hours. */
const LONGEST_BREAK = 5;

/** `rows` are some of those below the headings. */
export function withoutRefuted(
  mapping: ColumnMapping,
  headers: readonly string[],
  rows: readonly ImportCells[],
): ColumnMapping {
  function textsOf(source: string): string[] {
    const index = headers.indexOf(source);
    return rows.flatMap((cells) => (isBlank(cells[index]) ? [] : String(cells[index])));
  }
  function areMost({ source }: Pick<MappedColumn, "source">, holds: (text: string) => boolean) {
    const filled = textsOf(source);
    return filled.filter(holds).length * 2 > filled.length;
  }
  const isWord = (text: string) => /\p{L}/u.test(text) && !/\d/u.test(text);
  const isTime = (text: string) => typeof parseTime(text) === "number" && !/\d{4}/u.test(text);
  const isRefuted = (column: MappedColumn) => column.target === "rate" && areMost(column, isWord);
  // "Lunch" can have "Yes", "12:30" or "12:30-13:00".
  function isNoBreak({ source, target }: MappedColumn): boolean {
    const texts = target === "breakMinutes" ? textsOf(source) : [];
    const isPause = (text: string) => {
      const length = parseHours(text, "decimal");
      if (length === null || length === UNREADABLE) return false;
      return !text.includes(":") || hoursOf(length) < LONGEST_BREAK;
    };
    return texts.length > 0 && !texts.some(isPause);
  }
  // People leave "Payroll ID" empty. The clerk can then say whose names they are.
  const isId = (column: MappedColumn) => hasIdColumn({ columns: [column] });
  const hasOnlyNames =
    hasNameColumn(mapping) &&
    rows.length > 0 &&
    mapping.columns.filter(isId).every(({ source }) => textsOf(source).length === 0);
  const columns = mapping.columns
    .filter((column) => !isRefuted(column) && !isNoBreak(column))
    .filter((column) => !hasOnlyNames || !isId(column))
    .map((column) => {
      const target = OF_TIMES[column.target];
      return target && areMost(column, isTime) ? { ...column, target } : column;
    });
  const rate = mapping.columns.find(isRefuted);
  const isSaid = columns.some(({ target }) => target === "rate" || target === "payCode");
  // "Basic" and "Time & half" say how hours are paid, as pay codes do.
  if (rate && !isSaid) columns.push({ source: rate.source, target: "payCode" });
  const hasKind = (text: string) => namedKind(text) !== undefined;
  const kind = headers.find(
    (source) =>
      SAYS_KIND.test(normHeader(source)) &&
      textsOf(source).some(hasKind) &&
      areMost({ source }, (text) => hasKind(text) || isPlainHours(text)),
  );
  if (kind !== undefined && columns.every(({ target }) => target !== "payCode"))
    columns.push({ source: kind, target: "payCode" });
  const found = withClockPairs({ ...mapping, columns }, headers, rows);
  return { ...found, layout: layoutOf(found.columns) };
}
