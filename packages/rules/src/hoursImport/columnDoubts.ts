/** Columns that were chosen for one thing, while their headings or the cells beside them say another. */
import type { ColumnMapping, ImportIssue, RowEntry } from "@quorvex/contracts/hoursImport";
import { isHoursKind } from "../hours/hourLines.ts";
import { hoursOf, parseNumber, parseTime } from "./cellValues.ts";
import { namedKind, namesMoney } from "./namedKind.ts";
import { type PlacedColumn, type RowCells, type ShiftClock, shiftLength } from "./rowCells.ts";
import type { RowTimes } from "./rowEntries.ts";

/** "Miles" aren't pounds, and "Uniform deduction" isn't to be added. */
const NOT_ADDED =
  /%|\b(?:advance|breakages?|count|days|deduct\w*|fines?|hours|hrs|km|less|loan|miles|minus|nights|no|number|owed|owes|qty|quantity|recover\w*|repay\w*|sessions|shifts|stoppages?|trips|units|visits)\b/iu;
const MONEY = /£|\b(?:allowance|amount|bonus|fee|pay|payment|value)\b/iu;
const TAKEN_OFF =
  /\b(?:advance|deduct\w*|fines?|less|loan|minus|owed|owes|recover\w*|repay\w*)\b/iu;

interface ColumnDoubt {
  column: PlacedColumn;
  /** The same object for every row. */
  issue: ImportIssue;
}

function codeOf(
  { source, target, kind }: PlacedColumn,
  { defaultKind }: ColumnMapping,
  hasCodes: boolean,
): string | undefined {
  if (target === "amount") {
    const isPounds = MONEY.test(source) && !TAKEN_OFF.test(source);
    return NOT_ADDED.test(source) && !isPounds ? "AMOUNT_UNCLEAR" : undefined;
  }
  if (target !== "hours" || kind === "ignore") return undefined;
  if (namesMoney(source)) return "HOURS_OR_MONEY";
  const named = kind === undefined && !hasCodes ? namedKind(source) : undefined;
  return named !== undefined && named !== defaultKind ? "KIND_UNCLEAR" : undefined;
}

export function columnDoubts(
  mapping: ColumnMapping,
  columns: readonly PlacedColumn[],
): ColumnDoubt[] {
  const hasCodes = columns.some(({ target }) => target === "payCode");
  return columns.flatMap((column) => {
    const code = codeOf(column, mapping, hasCodes);
    const params = { header: column.source };
    return code && column.slot === undefined
      ? { column, issue: { code, level: "warning", params } }
      : [];
  });
}

/** Exports round a shift to the quarter of an hour. */
const ROUNDED = 0.25;

/** A shift of 8.5 hours with half an hour's break, in a row that says 8.5 hours: is the break paid? Fewer hours are usual. */
function clockDoubt(
  entries: readonly RowEntry[],
  shifts: readonly ShiftClock[],
  pauses: readonly ReturnType<RowCells["cell"]>[],
): ImportIssue[] {
  const lengths = shifts.flatMap((shift) => {
    const { start, end } = shift;
    return start === null || end === null ? [] : shiftLength(start, end, shift).minutes;
  });
  if (lengths.length === 0 || shifts.some(({ isHalfUnclear }) => isHalfUnclear)) return [];
  const worked = entries.filter(({ kind }) => isHoursKind(kind) && kind !== "holiday");
  const hours = worked.reduce((sum, entry) => sum + hoursOf(entry), 0);
  const breaks = pauses.map((pause) => {
    const time = parseTime(pause);
    const minutes = typeof time === "number" ? time : parseNumber(pause);
    return typeof minutes === "number" ? -minutes : 0;
  });
  const other = [...lengths, ...breaks].reduce((sum, minutes) => sum + minutes, 0) / 60;
  if (hours - other <= ROUNDED) return [];
  return [{ code: "HOURS_DIFFER", level: "warning", params: { hours, other, isClock: true } }];
}

/** What to ask about the columns of a row that pays something. */
export function doubtsIn(
  row: RowCells,
  entries: readonly RowEntry[],
  { doubts, hours }: { doubts: readonly ColumnDoubt[]; hours: PlacedColumn | undefined },
  { shifts, breaks }: RowTimes,
): ImportIssue[] {
  if (entries.length === 0) return [];
  const filled = doubts.filter(({ column }) => {
    const cell = row.cell(column);
    return cell !== null && parseNumber(cell) !== 0;
  });
  const isGiven = row.cell(hours) !== null;
  return [
    ...filled.map(({ issue }) => issue),
    ...(isGiven
      ? clockDoubt(
          entries,
          shifts,
          breaks.map((column) => row.cell(column)),
        )
      : []),
  ];
}
