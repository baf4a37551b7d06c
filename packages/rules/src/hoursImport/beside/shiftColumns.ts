/** Columns with the start and the end of a shift or of a break, whatever they are called: "Lunch start" and "Lunch finish". */
import type {
  ColumnMapping,
  ImportCell,
  ImportCells,
  ImportTarget,
} from "@quorvex/contracts/hoursImport";
import { MINUTES_IN_DAY } from "../../calendar/clockChange.ts";
import { isBlank, parseTime } from "../cells/cellValues.ts";
import { dayOfShift } from "../words/guessMapping.ts";
import { paysNothing } from "../words/harmlessColumns.ts";
import { normHeader, withoutLetter } from "../cells/headers.ts";
import { isDutyPay, isKindUnclear, namedKind } from "../words/namedKind.ts";

/** Each end with its start: "On call" and "Call out" aren't two times of a call. */
const START_OF: ReadonlyMap<string, string> = new Map([
  ["end", "start"],
  ["finish", "start"],
  ["off", "on"],
  ["out", "in"],
  ["to", "from"],
]);
const STARTS: ReadonlySet<string> = new Set(START_OF.values());

/** Training within a shift is paid, and so is the way between two clients. */
const UNPAID = /\b(?:breaks?|dinner|lunch|meals?|rest|tea)\b/u;

interface ClockPair {
  /** Places in the headings. */
  start: number;
  end: number;
  /** "lunch" */
  name: string;
}

/** Headings that differ only in their "start" and "end". "Call out" and "Sleep in" can be hours, because neither has another one. */
export function clockPairs(headers: readonly string[]): ClockPair[] {
  const open = new Map<string, number>();
  return headers.flatMap((header, index) => {
    const words = normHeader(withoutLetter(header, index))
      .split(" ")
      .filter((word) => word !== "time");
    const at = words.findLastIndex((word) => STARTS.has(word) || START_OF.has(word));
    const word = words[at];
    if (word === undefined) return [];
    const isStart = STARTS.has(word);
    const name = words.toSpliced(at, 1).join(" ");
    const pair = `${name} ${START_OF.get(word) ?? word}`;
    const other = open.get(`${pair} ${!isStart}`);
    if (other === undefined) {
      open.set(`${pair} ${isStart}`, index);
      return [];
    }
    open.delete(`${pair} ${!isStart}`);
    return isStart ? { start: index, end: other, name } : { start: other, end: index, name };
  });
}

/** Where the headings of all pairs are. */
export function clockPlaces(headers: readonly string[]): ReadonlySet<number> {
  return new Set(clockPairs(headers).flatMap(({ start, end }) => [start, end]));
}

/** "2026-10-26 00:00" is a day. */
export function isClockTime(cell: ImportCell | undefined): boolean {
  const time = parseTime(cell);
  return typeof time === "number" && (time > 0 || !/\d{4}/u.test(String(cell)));
}

/** Whoever leaves for lunch goes "out" first, so a break is the shorter way between its two times. */
export function pauseBetween(one: number, other: number): number {
  const minutes = Math.abs(one - other);
  return Math.min(minutes, MINUTES_IN_DAY - minutes);
}

/** Minutes after midnight; the end can be on the next day. */
interface Span {
  from: number;
  to: number;
}

const lengthOf = ({ from, to }: Span) => to - from;

/** Null unless the row has both times. */
function spanIn(cells: ImportCells, { start, end }: ClockPair): Span | null {
  const [from, to] = [parseTime(cells[start]), parseTime(cells[end])];
  if (typeof from !== "number" || typeof to !== "number") return null;
  return { from, to: to < from ? to + MINUTES_IN_DAY : to };
}

/** Planned times can lie within the real ones, too, but they aren't so much shorter. */
function isBreakOf(shift: Span, span: Span): boolean {
  const isTurned = lengthOf(span) * 2 > MINUTES_IN_DAY;
  const pause = isTurned ? { from: span.to - MINUTES_IN_DAY, to: span.from } : span;
  const isWithin = [0, MINUTES_IN_DAY].some(
    (night) => pause.from + night >= shift.from && pause.to + night <= shift.to,
  );
  return isWithin && lengthOf(pause) * 2 < lengthOf(shift);
}

type Meaning = "shift" | "break" | "again";

function meaningIn(span: Span, shifts: readonly Span[]): Meaning {
  if (shifts.some((shift) => isBreakOf(shift, span))) return "break";
  const isApart = shifts.every((shift) => span.to <= shift.from || shift.to <= span.from);
  return isApart ? "shift" : "again";
}

/** What a pair is in most of the rows. Those with another shift show it best: whoever didn't come has planned times alone. */
function meaningOf(
  pair: ClockPair,
  shifts: readonly ClockPair[],
  rows: readonly ImportCells[],
): Meaning {
  const found = rows.flatMap((cells) => {
    const span = spanIn(cells, pair);
    const others = shifts.flatMap((shift) => spanIn(cells, shift) ?? []);
    return span ? { meaning: meaningIn(span, others), isBeside: others.length > 0 } : [];
  });
  const beside = found.filter(({ isBeside }) => isBeside);
  const counted = beside.length > 0 ? beside : found;
  const areMost = (wanted: Meaning) =>
    counted.filter(({ meaning }) => meaning === wanted).length * 2 > counted.length;
  return (["shift", "break"] as const).find(areMost) ?? "again";
}

/** Overtime and sleep-ins have a price of their own, and "Scheduled start" pays nothing. */
function isUsualWork(header: string, { name }: ClockPair): boolean {
  const hasOwnPrice =
    namedKind(header) !== undefined || isKindUnclear(header) || isDutyPay(`${name} pay`);
  return !hasOwnPrice && !paysNothing(normHeader(header));
}

/** The shifts whose headings say so. "Clock in" can end with "Finish". */
function namedShifts({ columns }: ColumnMapping, headers: readonly string[]): ClockPair[] {
  const placesOf = (wanted: ImportTarget) =>
    headers.flatMap((header, index) =>
      columns.some(({ source, target }) => source === header && target === wanted) ? index : [],
    );
  const ends = placesOf("end");
  return placesOf("start").flatMap((start, at) => {
    const end = ends[at];
    return end === undefined ? [] : { start, end, name: "" };
  });
}

/** Two free columns with the times of something, the longest first: a break is shorter than its shift. */
function otherPairs(
  { columns }: ColumnMapping,
  headers: readonly string[],
  rows: readonly ImportCells[],
): ClockPair[] {
  const hasTimes = (index: number) => {
    const filled = rows.filter((cells) => !isBlank(cells[index]));
    const times = filled.filter((cells) => isClockTime(cells[index]));
    const isFree = columns.every(({ source }) => source !== headers[index]);
    return isFree && times.length * 2 > filled.length;
  };
  const longest = (pair: ClockPair) =>
    Math.max(...rows.map((cells) => lengthOf(spanIn(cells, pair) ?? { from: 0, to: 0 })));
  return clockPairs(headers)
    .filter((pair) => hasTimes(pair.start) && hasTimes(pair.end))
    .filter((pair) => isUsualWork(headers[pair.start] ?? "", pair))
    .toSorted((a, b) => longest(b) - longest(a));
}

/**
 * Adds the shifts and breaks whose headings nothing else knows. "Lunch" between the start and the end of a shift is its break, times
 * apart from it are a shift of their own, and any others say again when somebody worked.
 */
export function withClockPairs(
  mapping: ColumnMapping,
  headers: readonly string[],
  rows: readonly ImportCells[],
): ColumnMapping {
  const has = (wanted: ImportTarget) => mapping.columns.some(({ target }) => target === wanted);
  // The hours are paid, and nobody needs their times.
  if (has("hours") && !has("start")) return mapping;
  const headingOf = (index: number) => headers[index] ?? "";
  const dayOf = ({ start }: ClockPair) => dayOfShift(headingOf(start));
  const columns = [...mapping.columns];
  const shifts = namedShifts(mapping, headers);
  for (const pair of otherPairs(mapping, headers, rows)) {
    const sameDay = shifts.filter((shift) => dayOf(shift) === dayOf(pair));
    const meaning = meaningOf(pair, sameDay, rows);
    const isBreak = meaning === "break" && UNPAID.test(pair.name) && !has("breakMinutes");
    const isShift = meaning === "shift" && !/\bbreaks?\b/u.test(pair.name);
    if (!isBreak && !isShift) continue;
    if (isShift) shifts.push(pair);
    columns.push(
      { source: headingOf(pair.start), target: isBreak ? "breakMinutes" : "start" },
      { source: headingOf(pair.end), target: isBreak ? "breakMinutes" : "end" },
    );
  }
  return { ...mapping, columns };
}
