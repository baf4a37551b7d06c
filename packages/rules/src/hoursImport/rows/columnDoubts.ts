/** Columns that were chosen for one thing, while their headings or the cells beside them say another. */
import { hoursIn } from "./rowHours.ts";
import type {
  ColumnMapping,
  ImportCell,
  ImportIssue,
  RowEntry,
} from "@quorvex/contracts/hoursImport";
import type { DayRange } from "@quorvex/contracts/payPeriod";
import { daysBetween } from "../../calendar/days.ts";
import { foldText } from "../../text/search.ts";
import { numberOr0, parseNumber, parseTime, sumOf } from "../cells/cellValues.ts";
import {
  EXPENSES,
  EXTRA_PAY,
  LESS,
  namedKind,
  namesMoney,
  NOT_NOW,
  TAKEN_OFF,
} from "../words/namedKind.ts";
import { MOST_COUNTED, placeRates, pricedIn, priceOfEach } from "./rateColumns.ts";
import {
  type BreakColumns,
  type PlacedColumn,
  type RowCells,
  type ShiftClock,
  shiftLength,
} from "./rowCells.ts";
import type { RowTimes } from "./rowEntries.ts";
import { pauseBetween } from "../beside/shiftColumns.ts";
import { WHEN } from "../cells/vocabulary.ts";

/** "Miles" aren't pounds, but "Miles £" are. */
const UNITS =
  /(?<!\d\s?)%|\b(?:count|days|hours|hrs|km|miles|nights|no|number|qty|quantity|sessions|shifts|trips|units|visits)\b/iu;
const MONEY = new RegExp(`£|\\b(?:${EXTRA_PAY}|amount|fee|pay|payment|value)\\b`, "u");
/** These have rules of their own. */
const STATUTORY = /\b(?:adoption|maternity|paternity|parental|redundancy|statutory)\b/iu;

/** Repaid fares are free of tax, unless they are for the usual way to work. */
const TRAVEL = /\b(?:fares?|hotels?|taxis?|trains?|travel)\b/iu;

/** "Training (unpaid)", but not "Hours without unpaid breaks". */
const UNPAID =
  /\b(?:no pay|not paid|(?<!\b(?:breaks?|lunch\w*) )unpaid(?! (?:breaks?|lunch\w*|meals?)))\b/iu;
const NOT_WORKED =
  /(?<!\b(?:ex|excl|excluding|less|minus|not|without) )\b(?:absen\w*|banked|cancelled|lateness|lieu|toil)\b/iu;

/** Each has a price of its own. */
const NOT_HOURS =
  /\b(?:call-? ?outs?|jobs|mileage|miles|sessions|sleep-? ?ins?|trips|units|visits)\b(?!.*\bh(?:ou)?rs?\b)/iu;

const UNIT = /\bunits?\b/iu;

/** "Nights (+£2)" is more than the usual rate, and no file says to what it is added. */
const ENHANCED = /\+\s?£|(?<!\b100\s?)%|\b(?:enhance\w*|premium|supplement|uplift)\b/iu;

interface Counts {
  above: number;
  most: number;
}

interface ColumnDoubt {
  column: PlacedColumn;
  /** The same object for every row. */
  issue: ImportIssue;
  /** If given, only whole numbers in this range are in doubt. */
  counts?: Counts;
}

/** "Hours per week", "Daily hrs" and "Annual hours", with the least and the most days of that time. */
const TIMES: readonly (readonly [RegExp, least: number, most: number])[] = [
  [/(?:\b(?:a|each|per) |\/)day\b|\bdaily\b/iu, 1, 1],
  [/(?:\b(?:a|each|per) |\/)(?:week|wk)\b|\bweekly\b|\bp\/?w\b/iu, 7, 7],
  [/\bfortnight/iu, 14, 14],
  [/(?:\b(?:a|each|per) |\/)month\b|\bmonthly\b|\bp\/m\b|\bpcm\b/iu, 28, 31],
  [/\bannual (?!leave)|\bannum\b|\bp\/a\b|(?:\b(?:a|each|per) |\/)year\b|\byearly\b/iu, 365, 366],
];

/** True if the hours aren't those of the period. A row with a date of its own says itself when they were worked. */
function areOfOtherTime(
  source: string,
  columns: readonly PlacedColumn[],
  period?: DayRange,
): boolean {
  if (!period || columns.some(({ target }) => WHEN.has(target))) return false;
  const days = daysBetween(period.start, period.end) + 1;
  const [, least = days, most = days] = TIMES.find(([words]) => words.test(source)) ?? [];
  return days < least || days > most;
}

/** "Holiday pay" beside "Holiday hours" is what these come to, or comes on top. */
function areOfHours(
  { source, target, kind: chosen }: PlacedColumn,
  columns: readonly PlacedColumn[],
): boolean {
  const isOnTop = target === "amount" && chosen !== "overtime";
  const named = isOnTop ? namedKind(source) : undefined;
  return columns.some((column) => column.target === "hours" && column.kind === named && named);
}

/** "Nights: 2" aren't two hours, but "Nights: 16" are sixteen. */
const NIGHTS = /\bnights?\b(?!.*\bh(?:ou)?rs?\b)/iu;
const MOST_NIGHTS = 7;

/** Few amounts are this small, so "Sleep-ins: 4" is rather a count than £4. */
const SMALL_AMOUNT = 9;

/** "Net hours" and "Hours excl. breaks". */
const WITHOUT_BREAKS = /\b(?:after|excl\w*|less|minus|net|paid|payable|without)\b/iu;

/** Breaks are taken off the time between start and end. Other hours may include them, and only the office knows. */
function areBreaksUnused(columns: readonly PlacedColumn[]): boolean {
  return !columns.some(({ source, target, kind = "normal" }) => {
    return (
      target === "start" || (target === "hours" && kind === "normal" && WITHOUT_BREAKS.test(source))
    );
  });
}

type Doubt = [
  code: string,
  reason?:
    | "areBreaks"
    | "areExpenses"
    | "areOfHours"
    | "hasExtra"
    | "isOther"
    | "isOtherTime"
    | "isRate"
    | "isTakenOff"
    | "isTronc",
];

function doubtAbout(
  { source, target, kind, multiplier }: PlacedColumn,
  { defaultKind }: ColumnMapping,
  hasCodes: boolean,
): Doubt | undefined {
  if (target === "amount") {
    if (LESS.test(source) && !EXPENSES.test(source)) return ["AMOUNT_UNCLEAR", "isTakenOff"];
    const areOthers = [TAKEN_OFF, NOT_NOW, STATUTORY].some((words) => words.test(source));
    if (areOthers) return ["AMOUNT_UNCLEAR"];
    if (/\btronc\b/iu.test(source)) return ["AMOUNT_UNCLEAR", "isTronc"];
    const areUnits = UNITS.test(source) && !MONEY.test(foldText(source));
    const areExpenses = !areUnits && (EXPENSES.test(source) || TRAVEL.test(source));
    return areExpenses ? ["AMOUNT_UNCLEAR", "areExpenses"] : undefined;
  }
  if (target !== "hours" || kind === "ignore") return undefined;
  if (namesMoney(source)) return ["HOURS_OR_MONEY"];
  // The pay codes say what the units are.
  if (NOT_HOURS.test(source) && !(hasCodes && UNIT.test(source)))
    return ["HOURS_OR_MONEY", "isOther"];
  const isNormal = (kind ?? defaultKind) === "normal";
  if (isNormal && (UNPAID.test(source) || NOT_WORKED.test(source))) return ["KIND_UNCLEAR"];
  const isUnpaid = kind !== "sick" && UNPAID.test(source);
  if (isUnpaid || LESS.test(source)) return ["HOURS_OR_MONEY", "isOther"];
  const hasOwnRate = kind === "overtime" || Boolean(multiplier);
  if (ENHANCED.test(source) && !hasOwnRate) return ["HOURS_OR_MONEY", "hasExtra"];
  const named = kind === undefined && !hasCodes ? namedKind(source) : undefined;
  return named !== undefined && named !== defaultKind ? ["KIND_UNCLEAR"] : undefined;
}

/** Columns whose small whole numbers may say how often something was done. */
function countDoubt(
  { source, target, kind }: PlacedColumn,
  hasCodes: boolean,
): { doubt: Doubt; counts: Counts } | undefined {
  if (kind === "ignore") return undefined;
  if (target === "hours" && NIGHTS.test(source))
    return { doubt: ["HOURS_OR_MONEY", "isOther"], counts: { above: 0, most: MOST_NIGHTS } };
  // The pay codes say what the amounts are.
  if (target !== "amount" || hasCodes) return undefined;
  const price = priceOfEach(source);
  if (price > 0) return { doubt: ["AMOUNT_UNCLEAR"], counts: { above: price, most: MOST_COUNTED } };
  // "Sleep-ins £60" has the price of one.
  if (MONEY.test(foldText(source.replace(/£\s?\d+/u, "")))) return undefined;
  const most = UNITS.test(source) ? Infinity : SMALL_AMOUNT;
  return { doubt: ["AMOUNT_UNCLEAR"], counts: { above: 0, most } };
}

export function columnDoubts(
  mapping: ColumnMapping,
  columns: readonly PlacedColumn[],
  period?: DayRange,
): ColumnDoubt[] {
  const hasCodes = columns.some(({ target }) => target === "payCode");
  const rates = columns.filter(({ target }) => target === "rate");
  const unplaced = hasCodes ? [] : placeRates(pricedIn(columns), rates).unplaced;
  const hasBreaksUnused = areBreaksUnused(columns);
  function doubtBeside(column: PlacedColumn): Doubt | undefined {
    const { source, target } = column;
    if (target === "hours" && areOfOtherTime(source, columns, period))
      return ["HOURS_OR_MONEY", "isOtherTime"];
    if (areOfHours(column, columns)) return ["AMOUNT_UNCLEAR", "areOfHours"];
    if (unplaced.includes(column)) return ["AMOUNT_UNCLEAR", "isRate"];
    const areBreaks = target === "breakMinutes" && hasBreaksUnused;
    return areBreaks ? ["COLUMN_NOT_IMPORTED", "areBreaks"] : undefined;
  }
  return columns.flatMap((column) => {
    const doubt = doubtBeside(column) ?? doubtAbout(column, mapping, hasCodes);
    const count = doubt ? undefined : countDoubt(column, hasCodes);
    const [code, reason] = doubt ?? count?.doubt ?? [];
    if (!code || column.slot !== undefined) return [];
    const params = { header: column.source, ...(reason && { [reason]: true }) };
    const issue: ImportIssue = { code, level: "warning", params };
    return { column, issue, ...(count && { counts: count.counts }) };
  });
}

/** Exports round a shift to the quarter of an hour. */
const ROUNDED = 0.25;

/** In minutes. What can't be read counts as no break. */
function pauseIn(row: RowCells, { column, end }: BreakColumns): number {
  const [from, to] = [parseTime(row.cell(column)), end && parseTime(row.cell(end))];
  if (end) return typeof from === "number" && typeof to === "number" ? pauseBetween(from, to) : 0;
  return typeof from === "number" ? from : numberOr0(row.cell(column));
}

/** A shift of 8.5 hours with half an hour's break, in a row that says 8.5 hours: is the break paid? Fewer hours are usual. */
function clockDoubt(
  entries: readonly RowEntry[],
  shifts: readonly ShiftClock[],
  pauses: readonly number[],
): ImportIssue[] {
  const clocked = shifts.flatMap((shift) => {
    const { start, end } = shift;
    return start === null || end === null ? [] : shiftLength(start, end, shift);
  });
  const lengths = clocked.map(({ minutes }) => minutes);
  if (lengths.length === 0 || shifts.some(({ isHalfUnclear }) => isHalfUnclear)) return [];
  const worked = entries.filter(({ kind }) => kind !== "holiday");
  const hours = hoursIn({ entries: worked });
  const other = (sumOf(lengths) - sumOf(pauses)) / 60;
  // A formula doesn't know the night in which the clocks change.
  const change = sumOf(clocked, (one) => one.change) / 60;
  const isForgotten = change !== 0 && Math.abs(other - hours - change) <= ROUNDED;
  if (hours - other <= ROUNDED && !isForgotten) return [];
  return [{ code: "HOURS_DIFFER", level: "warning", params: { hours, other, isClock: true } }];
}

/** "£4" is no count. */
function isCountIn({ above, most }: Counts, cell: ImportCell): boolean {
  const number = numberOr0(cell);
  const isInRange = number > above && number <= most;
  return isInRange && Number.isInteger(number) && !String(cell).includes("£");
}

/** What to ask about the columns of a row that pays something. The times are those that its hours are compared with. */
export function doubtsIn(
  row: RowCells,
  entries: readonly RowEntry[],
  doubts: readonly ColumnDoubt[],
  { shifts, breaks }: RowTimes,
): ImportIssue[] {
  if (entries.length === 0) return [];
  // Beside hours with a pay code, an amount isn't added.
  const hasAmounts = entries.some(({ amountPence }) => amountPence !== null);
  const filled = doubts.filter(({ column, counts }) => {
    if (column === row.daySum || (column.target === "amount" && !hasAmounts)) return false;
    const cell = row.cell(column);
    if (counts) return isCountIn(counts, cell);
    const number = parseNumber(cell);
    // What is taken off isn't imported.
    const isPaid = typeof number !== "number" || number > 0;
    return cell !== null && isPaid && parseTime(cell) !== 0;
  });
  const pauses = breaks.map((columns) => pauseIn(row, columns));
  return [...filled.map(({ issue }) => issue), ...clockDoubt(entries, shifts, pauses)];
}
