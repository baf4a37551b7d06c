/** What the columns of an unknown file probably mean, by the names of their headers. */
import type {
  ColumnMapping,
  ImportLayout,
  ImportTarget,
  MappedColumn,
} from "@quorvex/contracts/hoursImport";
import { DAY_WORDS } from "./dayHeadings.ts";
import { headerInFull, normHeader, withoutLetter } from "../cells/headers.ts";
import { namedKind } from "./namedKind.ts";
import { SHIFT_TARGETS, SINGLE_TARGETS } from "../cells/vocabulary.ts";

/** Normalised names; where two targets share one, the first has it. */
const GUESSES: readonly (readonly [ImportTarget, string])[] = [
  [
    "payrollId",
    "payroll id, payroll number, payroll no, works number, works no, employee number, employee no, employee id, employee reference, employee ref, staff id, staff number, employee export code, export code, salary identifier, payroll code, employee code, pay id",
  ],
  [
    "nino",
    "nino, ni number, ni no, national insurance number, national insurance no, nic number, employee nino",
  ],
  [
    "displayName",
    "name, employee name, full name, employee, first name, first, surname, last name, last, lastname, forename",
  ],
  ["date", "date, shift date, work date, date worked, timesheet date, day"],
  ["periodStart", "period start, from, start date, week start, period from"],
  ["periodEnd", "period end, to, end date, week end, period to"],
  ["start", "start, start time, clock in, clocked in, time in, in, on, started"],
  [
    "end",
    "end, end time, finish, finish time, clock out, clocked out, time out, out, off, finished",
  ],
  ["breakMinutes", "break, breaks, lunch, lunch break, lunch breaks, meal break, meal breaks"],
  [
    "hours",
    "hours, total hours, total time, paid hours, paid time, net hours, worked hours, hours worked, hours to pay, hours payable, payable hours, duration",
  ],
  [
    "payCode",
    "pay code, payment reference, pay element, pay rule, pay type, salary code, rate name, payment code, code",
  ],
  ["rate", "rate, hourly rate, pay rate, wage, rate per hour"],
  ["multiplier", "multiplier, rate multiplier, overtime multiplier, factor"],
  ["amount", "amount, value, pay amount"],
];

const TARGET_OF: ReadonlyMap<string, ImportTarget> = new Map(
  GUESSES.flatMap(([target, names]) => names.split(", ").map((name) => [name, target] as const)),
);

/** "Unpaid break (mins)", "Less lunch" and "Break taken (hh:mm)" say no more than "Break". */
const OF_BREAK =
  /^(?:(?:less|total|unpaid) )*(.+?)(?: (?:deducted|duration|length|taken|unpaid))*(?: (?:h|hours?|hrs?|hh ?mm|m|(?:in )?min(?:ute)?s?))?$/u;

/** "Shift start" and "Actual finish" say no more than "Start" and "Finish". */
const OF_CLOCK = /^(?:actual|shift) (.+)$/u;

function targetNamed(heading: string): ImportTarget | undefined {
  const isBreak = TARGET_OF.get(OF_BREAK.exec(heading)?.[1] ?? "") === "breakMinutes";
  if (isBreak) return "breakMinutes";
  const clocked = TARGET_OF.get(OF_CLOCK.exec(heading)?.[1] ?? "");
  return clocked === "start" || clocked === "end" ? clocked : TARGET_OF.get(heading);
}

const WEEKDAY = "(?: (?:date|day|mon|tue|wed|thu|fri|sat|sun)[a-z]*)*";
/** "Week ending (Sunday)", "W/E" and "Pay period end date". */
const PERIOD_END = new RegExp(
  `^(?:we|w e|(?:pay )?(?:week|wk|period|month) (?:end|ended|ending|ends))${WEEKDAY}$`,
  "u",
);
/** "Week commencing" and "W/C". */
const PERIOD_START = new RegExp(
  `^(?:w[bc]|w [bc]|(?:pay )?(?:week|wk|period|month) (?:begin|beginning|begins|comm|commencing|commences|start|starting|starts))${WEEKDAY}$`,
  "u",
);

/** "Start 2", "Time in (1)", "PM out" and "Mon start": a row can have several shifts. */
const PART_OF_DAY = "(?:am|pm|morning|afternoon|evening)";
const OF_SHIFT = new RegExp(
  `^(?:(${DAY_WORDS}) )?(?:${PART_OF_DAY} )?(.+?)(?: (?:${PART_OF_DAY}|\\d))?$`,
  "u",
);

/** "mon 19 10" of "Mon 19/10 start". */
export function dayOfShift(header: string): string | undefined {
  return OF_SHIFT.exec(normHeader(header))?.[1];
}

function targetOfShift(heading: string): ImportTarget | undefined {
  const target = targetNamed(OF_SHIFT.exec(heading)?.[2] ?? "");
  return target && SHIFT_TARGETS.includes(target) ? target : undefined;
}

export function guessedTarget(header: string): ImportTarget | undefined {
  const heading = normHeader(header);
  const named = targetNamed(heading) ?? targetOfShift(heading);
  if (named !== undefined) return named;
  if (PERIOD_END.test(heading)) return "periodEnd";
  return PERIOD_START.test(heading) ? "periodStart" : undefined;
}

export const GUESSED_NAMES: readonly string[] = [...TARGET_OF.keys()];

/**
 * True for "Paid hours" and "Hours to pay": "Total time" and "Hours" beside them can have unpaid breaks. Beside overtime or holidays, they may be the
 * sum of all.
 */
export function arePaidHours(header: string, others: readonly string[]): boolean {
  const isPaid = /^(?:(?:net|paid|payable) (?:hours|time)|hours (?:payable|to pay))$/u.test(
    normHeader(header),
  );
  return isPaid && others.every((other) => namedKind(other) === undefined);
}

const MOST_NAME_COLUMNS = 2;
/** Targets whose header names all mean a total. Mapping a second such column would pay it twice. */
const WHOLES: readonly ImportTarget[] = ["hours", "amount"];

function mayAdd(
  columns: readonly MappedColumn[],
  { source, target }: MappedColumn,
  headers: readonly string[],
): boolean {
  const taken = columns.filter((column) => column.target === target).length;
  if (taken > 0 && SHIFT_TARGETS.includes(target)) {
    // "Clock in" beside "Start" is the same shift again.
    const isOther = targetNamed(normHeader(source)) === undefined;
    const countOf = (wanted: ImportTarget) =>
      headers.filter((header) => guessedTarget(header) === wanted).length;
    return isOther && countOf("start") === countOf("end") && taken < countOf("start");
  }
  if (target === "displayName") return taken < MOST_NAME_COLUMNS;
  const arePaid = (header: string) => arePaidHours(header, headers);
  if (target === "hours" && !arePaid(source) && headers.some(arePaid)) return false;
  return taken === 0 || !(SINGLE_TARGETS.includes(target) || WHOLES.includes(target));
}

/** Beside these, "Hours to pay" is the sum of them and the overtime. */
const BASIC_HOURS = /^(?:basic|normal|ordinary|regular|standard)\b/u;
/** Alone, "Started" is the first day of somebody's job, and "Off" the days without work. */
const ONE_OF_TWO = /^(?:finished|off|on|started)$/u;

/**
 * Without the end of a period, "Start date" is the first day of somebody's job, and beside a date "Day" is the day of the week.
 */
function hasOtherMeaning(source: string, headers: readonly string[]): boolean {
  const targets = headers.filter((header) => header !== source).map(guessedTarget);
  const heading = normHeader(source);
  return (
    (heading === "start date" && !targets.includes("periodEnd")) ||
    (heading === "day" && targets.includes("date")) ||
    (ONE_OF_TWO.test(heading) && !SHIFT_TARGETS.some((target) => targets.includes(target))) ||
    (heading === "hours to pay" && headers.some((one) => BASIC_HOURS.test(normHeader(one))))
  );
}

/** From the plan to what was worked: "Shift start", "Start" or "Clock in", and "Actual start". */
function certaintyOf(header: string): number {
  const words = normHeader(header).split(" ");
  if (words.includes("actual")) return 2;
  return words.includes("shift") ? 0 : 1;
}

/** True for "Start" beside "Actual start", and for "Shift start" beside "Clock in". */
export function isPlannedTime(source: string, others: readonly string[]): boolean {
  const target = guessedTarget(source);
  if (target !== "start" && target !== "end") return false;
  return others.some(
    (other) =>
      certaintyOf(other) > certaintyOf(source) &&
      guessedTarget(other) === target &&
      dayOfShift(other) === dayOfShift(source),
  );
}

const SURNAME = /^(?:last|last ?name|surname)$/u;
const INITIALS = /^(?:first )?initials?$/u;

/** True for "Initial" and "Initials". */
export function saysInitials(header: string): boolean {
  return INITIALS.test(normHeader(header));
}

/** Two people can have one surname. Beside a whole name, the initials can be those of whoever signed. */
function isPartOfName(source: string, headers: readonly string[]): boolean {
  const [name = "", ...others] = headers.filter((one) => guessedTarget(one) === "displayName");
  return saysInitials(source) && others.length === 0 && SURNAME.test(normHeader(name));
}

export function layoutOf(columns: readonly MappedColumn[]): ImportLayout {
  const has = (target: ImportTarget) => columns.some((column) => column.target === target);
  if (has("date")) return "shift";
  return has("payCode") ? "lines" : "summary";
}

export function guessMapping(headers: readonly string[]): ColumnMapping {
  const columns: MappedColumn[] = [];
  // Of "Time worked" and "Hours", the second leaves no doubt. "Staff no" and "Total hrs" have to be written out.
  for (const written of [normHeader, headerInFull]) {
    for (const [index, source] of headers.entries()) {
      const target = isPartOfName(source, headers)
        ? "displayName"
        : guessedTarget(written(withoutLetter(source, index)));
      if (!target || hasOtherMeaning(source, headers) || isPlannedTime(source, headers)) continue;
      const isFree = columns.every((column) => column.source !== source);
      if (isFree && mayAdd(columns, { source, target }, headers)) columns.push({ source, target });
    }
  }
  return {
    template: null,
    layout: layoutOf(columns),
    format: { dateFormat: "DD/MM/YYYY", hoursFormat: "decimal", decimal: "dot", headerRow: 1 },
    columns,
    payCodes: [],
    defaultKind: "normal",
  };
}
