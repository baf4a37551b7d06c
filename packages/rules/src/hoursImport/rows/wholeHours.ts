/** Columns of hours that contain others, such as "Total hours" beside "of which overtime": such hours are paid once. */
import type { ImportKind, MappedColumn } from "@quorvex/contracts/hoursImport";
import { type CellHours, hoursOf, isNear, roundedHours, sumOf } from "../cells/cellValues.ts";
import { isTimeHeading, WORKING_DAYS } from "../words/dayHeadings.ts";
import { normHeader } from "../cells/headers.ts";
import { isKindUnclear, names } from "../words/namedKind.ts";
import { mayBePaidMore } from "../words/plainHours.ts";
import type { PlacedColumn, RowCells } from "./rowCells.ts";

const SAYS_PART =
  /^(?:of which|thereof|incl|included)\b|\b(?:incl|included)(?: (?:above|in .*))?$|\bhours (?:above|over) \d+$/u;
export const TOTAL = /\b(?:all|overall|toplam|tot|total|totals)\b/u;
/** "Total basic hours" is the total of one kind. */
export const BASIC =
  /\b(?:basic|contract|contracted|core|normal|ordinary|plain|reg|regular|single|standard|std)\b|^worked$/u;
const CONTAINS = /\b(?:inc|incl|includes|including|inclusive of|plus|with)\b(.*)$/u;
const LACKS = /\b(?:before|ex|excl|excludes|excluding|except|less|minus|not|without)\b(.*)$/u;
const ABSENCE: readonly (ImportKind | undefined)[] = ["holiday", "sick"];

const saysPart = ({ source }: MappedColumn) => SAYS_PART.test(normHeader(source));
const namesPart = ({ source }: MappedColumn, { kind }: MappedColumn) =>
  names(CONTAINS.exec(normHeader(source))?.[1] ?? "", kind);

function contains(whole: MappedColumn, part: MappedColumn): boolean {
  const heading = normHeader(whole.source);
  if (names(LACKS.exec(heading)?.[1] ?? "", part.kind)) return false;
  if (namesPart(whole, part)) return true;
  // Nobody works on holiday.
  const isWorked = heading.includes("work") && ABSENCE.includes(part.kind);
  return TOTAL.test(heading) && !BASIC.test(heading) && !isWorked;
}

const HOURS = /^(?:hours|hrs)(?: worked)?$/u;

/** "Hours" beside Monday to Friday is their total. Beside "Sunday" alone, it may be the rest. */
function isOfWeek(whole: MappedColumn, part: MappedColumn, columns: readonly MappedColumn[]) {
  if (!HOURS.test(normHeader(whole.source)) || !isTimeHeading(part.source)) return false;
  const days = columns.filter(({ source, target }) => target === "hours" && isTimeHeading(source));
  return days.length >= WORKING_DAYS;
}

/** The column of normal hours that has the hours of `part`, too. The user's answer counts before the headings. */
export function wholeOf<Column extends MappedColumn>(
  part: Column,
  columns: readonly Column[],
): Column | undefined {
  if (part.target !== "hours" || part.kind === "ignore" || part.isIncluded === false)
    return undefined;
  const others = columns.filter(({ source, target, slot, kind = "normal" }) => {
    return target === "hours" && kind === "normal" && slot === part.slot && source !== part.source;
  });
  // Of two totals, one would contain the other, and neither be paid.
  const isWhole = (part.kind ?? "normal") === "normal" && TOTAL.test(normHeader(part.source));
  if (isWhole && !part.isIncluded) return undefined;
  const whole = others.find((other) => contains(other, part) || isOfWeek(other, part, columns));
  const isPart = part.isIncluded ?? saysPart(part);
  return whole ?? (isPart ? others[0] : undefined);
}

/**
 * Offices count a holiday among the total hours, or beside them. Only the user knows, unless a heading says it. Beside "Basic",
 * it doesn't matter: these are the normal hours, whatever the total has.
 */
export function isPartUnclear(
  part: MappedColumn,
  whole: MappedColumn,
  columns: readonly MappedColumn[],
): boolean {
  const isBasic = (column: MappedColumn) =>
    column !== part &&
    (column.kind ?? "normal") === "normal" &&
    BASIC.test(normHeader(column.source)) &&
    wholeOf(column, columns) === whole;
  if (columns.some(isBasic)) return false;
  const mayBeAbsence = ABSENCE.includes(part.kind) || isKindUnclear(part.source);
  // Behind Monday to Friday, "Total" may have only these days.
  const mayBeApart = mayBeAbsence || normHeader(whole.source) === "total";
  return mayBeApart && !saysPart(part) && !namesPart(whole, part);
}

export interface FoundHours {
  kind: ImportKind;
  hours: CellHours;
  column?: PlacedColumn;
}

function without(whole: CellHours, part: CellHours): CellHours {
  if ("centi" in whole && "centi" in part) return { centi: whole.centi - part.centi };
  return { minutes: (hoursOf(whole) - hoursOf(part)) * 60 };
}

const rounded = (hours: CellHours) => roundedHours(hoursOf(hours));

/**
 * "Basic" is all of the normal hours, as "Days" and "Nights" are together. "Of which nights" is only some of them, and so are "Sat
 * hrs" and "Sun hrs".
 */
function areAllNormal(parts: readonly FoundHours[]): boolean {
  const normal = parts.flatMap(({ kind, column }) => {
    // Those that were worked on a bank holiday are only some of them, too.
    return kind === "normal" && column && !isKindUnclear(column.source) ? column : [];
  });
  const hasBasic = normal.some(({ source }) => BASIC.test(normHeader(source)));
  const isSome = (column: PlacedColumn) => saysPart(column) || mayBePaidMore(column.source);
  return hasBasic || (normal.length > 1 && !normal.every(isSome));
}

/** Unless its parts have all normal hours, the rest of a total is normal hours. */
function restOf(whole: FoundHours, parts: readonly FoundHours[], row: RowCells): CellHours {
  const none = { minutes: 0 };
  const total = whole.column?.source;
  const rest = parts.reduce((hours, part) => without(hours, part.hours), whole.hours);
  if (areAllNormal(parts)) {
    const hoursIn = (some: readonly FoundHours[]) => sumOf(some, ({ hours }) => rounded(hours));
    const worked = parts.filter(({ kind }) => !ABSENCE.includes(kind));
    const other = rounded(whole.hours);
    const isTotal = [parts, worked].some((some) => isNear(hoursIn(some), other));
    const params = { hours: hoursIn(parts), other, header: total };
    if (!isTotal) row.report("HOURS_DIFFER", params, "warning");
    return none;
  }
  if (isNear(rounded(rest), 0)) return none;
  if (rounded(rest) < 0) {
    row.report("HOURS_NOT_INCLUDED", { column: parts[0]?.column?.source, total });
    return none;
  }
  return rest;
}

/** Each column with the one that has its hours, too. */
export type Wholes = ReadonlyMap<PlacedColumn | undefined, PlacedColumn>;

export function wholesAmong(columns: readonly PlacedColumn[]): Wholes {
  return new Map(
    columns.flatMap((part) => {
      const whole = wholeOf(part, columns);
      return whole ? [[part, whole] as const] : [];
    }),
  );
}

/** The hours of one row without those that stand in two columns. */
export function countedOnce<Found extends FoundHours>(
  found: readonly Found[],
  wholes: Wholes,
  row: RowCells,
): Found[] {
  if (wholes.size === 0) return [...found];
  return found.map((whole) => {
    const parts = found.filter(({ column }) => {
      return column !== undefined && wholes.get(column) === whole.column;
    });
    if (whole.column === undefined || parts.length === 0) return whole;
    for (const { column } of parts) {
      const params = { header: column?.source, total: whole.column.source };
      if (column?.isIncluded === undefined) row.report("HOURS_INCLUDED", params, "warning");
    }
    return { ...whole, hours: restOf(whole, parts, row) };
  });
}

/** The column of a row that would pay its days again. */
export function sumOfDays(found: readonly FoundHours[]): MappedColumn | undefined {
  const normal = found.filter(({ kind, column }) => kind === "normal" && column);
  const days = normal.filter(({ column }) => isTimeHeading(column?.source ?? ""));
  const sum = sumOf(days, ({ hours }) => hoursOf(hours));
  const again = normal.find((one) => !days.includes(one) && isNear(hoursOf(one.hours), sum));
  return days.length > 1 ? again?.column : undefined;
}
