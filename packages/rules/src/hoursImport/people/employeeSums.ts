/** Sums one employee's rows into payable lines, and keeps the hours per day. */
import type {
  EmployeeEntry,
  ImportedRow,
  ImportIssue,
  RowEntry,
} from "@quorvex/contracts/hoursImport";
import type { Day, DayRange } from "@quorvex/contracts/payPeriod";
import { MINUTES_IN_DAY } from "../../calendar/clockChange.ts";
import { addDays, daysBetween } from "../../calendar/days.ts";
import { MAX_LINES } from "../../hours/hourLines.ts";
import { hoursOf, sumOf } from "../cells/cellValues.ts";
import { normHeader } from "../cells/headers.ts";
import { timesOf } from "./overtimeRates.ts";
import { isAmountKind, MAX_PAY_CODE, payCodeKey } from "../cells/vocabulary.ts";
import { saysAway } from "../words/namedKind.ts";

/** Hundredths of an hour and seconds are added up apart: three shifts of 7:20 are 22.00 hours, not 21.99. */
interface Hours {
  centi: number;
  seconds: number;
}

const NO_HOURS: Hours = { centi: 0, seconds: 0 };

/**
 * The limit on row numbers stored per line. More aren't useful, and a malicious file could bloat the record.
 */
const MOST_ROWS_NAMED = 2_000;

function addRow(rows: number[], rowNo: number): void {
  if (rows.length < MOST_ROWS_NAMED && rows.at(-1) !== rowNo) rows.push(rowNo);
}

/** Those of sick days are added last. */
export function inOrder(rows: readonly number[]): number[] {
  return rows.toSorted((a, b) => a - b);
}

function addHours(sum: Hours, { centi = 0, minutes = 0 }: Partial<RowEntry>): Hours {
  return { centi: sum.centi + centi, seconds: sum.seconds + Math.round(minutes * 60) };
}

const SECONDS_IN_HUNDREDTH = 36;

/** Converts to hundredths of an hour, with halves rounded up. */
function centiOf({ centi, seconds }: Hours): number {
  return centi + Math.floor(seconds / SECONDS_IN_HUNDREDTH + 0.5);
}

/** Rounds cumulatively, so that the rounded days add up to the rounded total. */
function roundedDays(byDay: ReadonlyMap<Day, Hours>): { date: Day; centi: number }[] {
  let sum = NO_HOURS;
  return [...byDay]
    .toSorted(([a], [b]) => (a < b ? -1 : 1))
    .map(([date, hours]) => {
      const before = centiOf(sum);
      sum = { centi: sum.centi + hours.centi, seconds: sum.seconds + hours.seconds };
      return { date, centi: centiOf(sum) - before };
    });
}

const NOTES = new Set([
  "AMOUNT_UNCLEAR",
  "HOURS_INCLUDED",
  "HOURS_OLDER",
  "HOURS_OR_MONEY",
  "KIND_UNCLEAR",
  "REMARK",
]);
/** Somebody can have a remark in each of thousands of rows. */
const MOST_TEXTS = 50;
const SHIFT_DOUBTS = new Set(["CLOCKS_CHANGED", "SHIFT_LONG"]);

interface Sum {
  entry: RowEntry;
  hours: Hours;
  amountPence: number;
  rows: number[];
  byDay: Map<Day, Hours>;
  /** What columns that may have salaries have added to the amount. */
  ofColumns: Map<unknown, number>;
  /** The headings of its amounts. */
  paidFor: Set<string | undefined>;
}

/** What the rows of one column come to, in pence. Each can have the whole salary, or a part of it. */
interface Figure {
  pence: number;
  rows: number;
}

function addFigure(figures: Map<unknown, Figure>, header: unknown, pence: number): void {
  const sum = figures.get(header) ?? { pence: 0, rows: 0 };
  figures.set(header, sum);
  sum.pence += pence;
  sum.rows += 1;
}

interface Shift {
  date: Day;
  /** In minutes since `FIRST_DAY`. The end is that of the paid hours, so an unpaid break makes it earlier. */
  from: number;
  to: number;
}

const FIRST_DAY: Day = "2000-01-01";
/** Hours are rounded in many files. */
const ROUNDED = 15;

interface WorkedDay {
  worked: Hours;
  isSick: boolean;
  isHoliday: boolean;
}

function lineKey(entry: RowEntry): string {
  const { kind, code, ratePence, multiplier, nmwExcluded, dropped } = entry;
  const label = code === null ? "" : payCodeKey(code);
  const isExtra = kind === "normal" && entry.isExtra;
  // 1.5, "1.50" and "3/2" are one multiplier.
  const times = multiplier && timesOf(multiplier);
  return [kind, ratePence, times, nmwExcluded, dropped, isExtra, label].join(" ");
}

/**
 * "Tips, Call-out" of a bonus, and "Tips" of the column "Amount" below that title. None for "Christmas bonus", nor if an amount has
 * no heading of its own.
 */
function namesOf(headings: ReadonlySet<string | undefined>, kind: string): string | null {
  const names = Array.from(headings, (heading = "") =>
    heading.replaceAll(/\(?£\)?|: .*/gu, "").trim(),
  );
  const isSaid = names.length === 1 && normHeader(names[0]).includes(kind.replace("Pay", ""));
  return isSaid || names.includes("") ? null : names.join(", ").slice(0, MAX_PAY_CODE);
}

/** What the rows with one rate, multiplier and pay code add up to. */
export interface SummedEntry extends EmployeeEntry {
  /** Normal hours that come on top of a salary. */
  isExtra?: true;
}

export class EmployeeSums {
  readonly rowNos: number[] = [];
  hiddenRows = 0;
  crossedOutRows = 0;
  /** The day of each row that is left out only for its day. */
  readonly otherDays: Day[] = [];
  /** The file has more different lines than a payment can hold. */
  hasTooManyLines = false;
  hasSicknessWithoutDate = false;
  /** What rows pay as work although they say "Sick". */
  readonly hoursWhileSick = new Map<Day, number>();
  /** The days of columns such as "Sick from" and "Sick to". */
  readonly datedSickness = new Set<Day>();
  /** The days of shifts whose length is in doubt, by the code of the doubt. */
  readonly doubtfulShifts = new Map<string, Set<Day>>();
  /** What rows pay for the time between their start and end, and beside it. */
  readonly clocked = { hours: 0, amountPence: 0 };
  /** Hours from the clock without an amount beside them, and whether rows have normal hours in a column. */
  hoursFromClock = 0;
  hasGivenHours = false;
  /** Columns with numbers in the employee's rows that aren't imported, and what is said of them. */
  readonly unreadColumns = new Map<unknown, ImportIssue["params"]>();
  /** What their numbers add up to. */
  readonly unreadNumbers = new Map<unknown, number>();
  /** Those of them that may have the pay for the hours again. */
  readonly payColumns = new Set<unknown>();
  /** What unmapped columns say, such as "HOL 4" or "Rejected", and the columns that say it. */
  readonly unreadTexts = new Map<unknown, Set<unknown>>();
  /** Those of these texts that say "Sick" beside hours that are paid as work. */
  readonly sickTextsPaid = new Set<unknown>();
  /** Notes that need no answer, such as "Sat 8th" beside overtime, and the columns that have them. */
  readonly plainNotes = new Map<string, string>();
  /** Those of these columns that have dates, employers, or what somebody works as. */
  readonly usualTexts = new Map<unknown, unknown>();
  /** Columns and days whose hours aren't those that are imported, with both sums. */
  readonly differences = new Map<string, ImportIssue["params"]>();
  /** What rows have in common with those of others, such as a column that contains another one. */
  readonly notes = new Map<string, ImportIssue>();
  /** The total pay that the file has, and its column. */
  gross: ImportedRow["gross"];
  /** By the heading of their column. */
  readonly salaries = new Map<unknown, Figure>();
  /** What the file has for a whole year: see `ImportedRow.salary`. */
  yearPence: number | undefined;
  /** Those of columns that may turn out to have salaries. */
  readonly figures = new Map<unknown, Figure>();
  /** All hours of the file are extra ones, as its title says. */
  areExtraHours = false;
  /** A row says "Salary" in place of the hours. */
  isSalaryNamed = false;
  isListedAlone = false;
  /** An amount that was recognised as the total stands in a column with another name than "Amount", such as "Bonus". */
  hasNamedTotal = false;
  /** Bonuses in rows with hours, unless an amount of the row was recognised as the total, or the heading says "Bonus". */
  bonusBesideHoursPence = 0;
  /** Amounts that were recognised as the total. Those of a salary's hours can be paid all the same. */
  totalOfHoursPence = 0;
  /** Bonuses whose heading leaves no doubt. */
  extraBonusPence = 0;
  /** The first hours of the file with a fraction. */
  hoursWithFraction: number | undefined;
  readonly #sums = new Map<string, Sum>();
  readonly #days = new Map<Day, WorkedDay>();
  /** The days of rows that the file has twice, and of those that may be two visits. */
  readonly #repeatedDays = new Set<Day>();
  readonly #shortRepeats = new Set<Day>();
  /** By the kind of work. */
  readonly #shifts = new Map<string, Shift[]>();

  add(row: Pick<ImportedRow, "rowNo" | "date" | "entries"> & Partial<ImportedRow>): void {
    const { date, entries, issues = [], isSick, sickness, start = null, gross, salary } = row;
    if (sickness) this.#addSickness(sickness);
    const isIll = isSick || entries.some(({ kind }) => kind === "sick");
    if (isIll && date === null && !sickness) this.hasSicknessWithoutDate = true;
    if (isSick && date !== null) {
      this.#addDay(date, { kind: "sick" });
      const worked = entries.filter(({ kind }) => kind === "normal" || kind === "overtime");
      const hours = sumOf(worked, hoursOf) + (this.hoursWhileSick.get(date) ?? 0);
      if (hours > 0) this.hoursWhileSick.set(date, hours);
    }
    if (salary) addFigure(this.salaries, salary.header, salary.pence);
    this.yearPence ??= salary?.yearPence;
    if (gross) this.gross = { ...gross, pence: gross.pence + (this.gross?.pence ?? 0) };
    for (const issue of issues) this.#addIssue(issue, date);
    if (gross && !gross.isOfHours && !this.unreadNumbers.has(gross.header))
      addFigure(this.figures, gross.header, gross.pence);
    if (entries.length > 0) addRow(this.rowNos, row.rowNo);
    if (entries.length > 0 && row.isHidden) this.hiddenRows += 1;
    if (entries.length > 0 && row.isCrossedOut) this.crossedOutRows += 1;
    const [first] = entries;
    if (first && date !== null && start !== null) {
      const from = daysBetween(FIRST_DAY, date) * MINUTES_IN_DAY + start;
      const minutes = sumOf(entries, hoursOf) * 60;
      const shifts = this.#shifts.get(lineKey(first)) ?? [];
      shifts.push({ date, from, to: from + minutes });
      this.#shifts.set(lineKey(first), shifts);
    }
    const isTotal = entries.some(({ dropped }) => dropped);
    const isBesideHours = !isTotal && entries.some(({ kind }) => !isAmountKind(kind));
    const isClockNamed = issues.some(({ code }) => code === "HOURS_FROM_CLOCK");
    for (const entry of entries) {
      const pence = entry.amountPence ?? 0;
      if (isClockNamed && !isTotal) {
        this.clocked.hours += hoursOf(entry);
        this.clocked.amountPence += pence;
      }
      if (entry.isFromClock && !isClockNamed) this.hoursFromClock += hoursOf(entry);
      if (entry.kind === "normal" && !entry.isFromClock) this.hasGivenHours = true;
      if (entry.kind === "bonus" && entry.isExtra) this.extraBonusPence += pence;
      else if (entry.kind === "bonus" && isBesideHours) this.bonusBesideHoursPence += pence;
      if (entry.column !== undefined) addFigure(this.figures, entry.column, pence);
      if (entry.dropped) this.totalOfHoursPence += pence;
      if (entry.dropped && !entry.isUnnamed) this.hasNamedTotal = true;
      if ((entry.centi ?? 0) % 100 > 0) this.hoursWithFraction ??= entry.centi;
      this.#addLine(entry, row.rowNo, date);
      if (date !== null) this.#addDay(date, entry);
    }
  }

  addNormalHours(hours: number): void {
    const entry = { kind: "normal", centi: hours * 100, code: null, ratePence: null } as const;
    this.#addLine({ ...entry, multiplier: null, amountPence: null }, this.rowNos[0] ?? 0, null);
  }

  note(issue: ImportIssue): void {
    if (this.notes.size < MOST_TEXTS) this.notes.set(JSON.stringify(issue), issue);
  }

  /** True if a text of a column says that the employee was sick or away. Those of employers and roles never do. */
  saysAway(text: unknown, header: unknown): boolean {
    return saysAway(String(text)) && !this.usualTexts.has(header);
  }

  /**
   * What unmapped columns say of the employee. The columns in `told` have a sentence for everybody, which leaves out only who
   * was away.
   */
  textsBeside(told: ReadonlyMap<unknown, unknown>): { header: string; text: unknown }[] {
    return [...this.unreadTexts].flatMap(([text, headers]) => {
      const untold = [...headers].filter((one) => !told.has(one) || this.saysAway(text, one));
      const header = untold.join(", ");
      return header ? { header, text } : [];
    });
  }

  /** What is paid explains the numbers of a column that isn't imported: nobody has to know of it. */
  settle(header: unknown): void {
    this.unreadColumns.delete(header);
    this.unreadNumbers.delete(header);
  }

  /** What a column has is compared with the pay, and isn't paid on top of it. */
  takeAsPay(header: unknown): void {
    const figure = this.figures.get(header);
    if (!figure) return;
    this.salaries.set(header, figure);
    this.payColumns.add(header);
    this.gross ??= { header: String(header), pence: figure.pence };
    for (const [key, sum] of this.#sums) {
      const pence = sum.ofColumns.get(header) ?? 0;
      sum.amountPence -= pence;
      if (pence > 0 && sum.amountPence === 0) this.#sums.delete(key);
    }
    for (const [key, { params }] of this.notes)
      if (params["header"] === header) this.notes.delete(key);
  }

  /** True if a column's amounts are paid. */
  pays(header: unknown): boolean {
    return [...this.#sums.values()].some(({ ofColumns }) => ofColumns.has(header));
  }

  entries(): SummedEntry[] {
    return Array.from(this.#sums.values(), ({ entry, hours, amountPence, rows, paidFor }) => {
      const code = entry.code ?? namesOf(paidFor, entry.kind);
      const { kind, ratePence, multiplier, nmwExcluded, isOwnRate } = entry;
      const { dropped, isExtra } = entry;
      const paid = isAmountKind(kind) ? { amountPence } : { centi: centiOf(hours), ratePence };
      return {
        kind,
        ...(code !== null && { code }),
        ...paid,
        ...(multiplier !== null && { multiplier }),
        ...(nmwExcluded && { nmwExcluded }),
        ...(isOwnRate && { isOwnRate }),
        ...(dropped && { dropped }),
        ...(kind === "normal" && isExtra && { isExtra }),
        ...(hours.seconds % SECONDS_IN_HUNDREDTH > 0 && { isRounded: true }),
        rows: inOrder(rows),
      };
    });
  }

  /** For a file in which hardly any other row is repeated. */
  countShortRepeats(): void {
    for (const day of this.#shortRepeats) this.#repeatedDays.add(day);
  }

  /** The days with rows for the same work at the same time: the same shift again, or shifts that overlap. */
  daysPaidTwice(): Day[] {
    const days = new Set(this.#repeatedDays);
    for (const shifts of this.#shifts.values()) {
      let last: Shift | undefined;
      for (const shift of shifts.toSorted((a, b) => a.from - b.from)) {
        if (last && (shift.from === last.from || shift.from + ROUNDED < last.to))
          days.add(shift.date);
        if (!last || shift.to > last.to) last = shift;
      }
    }
    return [...days];
  }

  hasWorkOn(day: Day): boolean {
    return centiOf(this.#days.get(day)?.worked ?? NO_HOURS) > 0;
  }

  sickDays(): Day[] {
    const days = this.#daysWith(({ isSick }) => isSick);
    return [...new Set([...days, ...this.datedSickness])].toSorted();
  }

  holidayDays(): Day[] {
    return this.#daysWith(({ isHoliday }) => isHoliday);
  }

  /** Normal hours per day. Rounded line by line, so that the days add up to the hours that the lines pay. */
  normalDays(): { date: Day; centi: number }[] {
    const lines = [...this.#sums.values()].filter(({ entry }) => entry.kind === "normal");
    const centi = new Map<Day, number>();
    for (const day of lines.flatMap(({ byDay }) => roundedDays(byDay))) {
      centi.set(day.date, (centi.get(day.date) ?? 0) + day.centi);
    }
    return Array.from(centi, ([date, sum]) => ({ date, centi: sum }))
      .filter((day) => day.centi > 0)
      .toSorted((a, b) => (a.date < b.date ? -1 : 1));
  }

  /** The last day with hours; undefined in a file without days. */
  lastDay(): Day | undefined {
    return this.#daysWith(() => true).at(-1);
  }

  daysOver24Hours(): Day[] {
    return this.#daysWith(({ worked }) => centiOf(worked) > 2_400);
  }

  #addSickness({ start, end }: DayRange): void {
    for (let day = start; day <= end; day = addDays(day, 1)) this.datedSickness.add(day);
  }

  #addIssue({ code, params }: ImportIssue, date: Day | null): void {
    if (date !== null && SHIFT_DOUBTS.has(code))
      this.doubtfulShifts.set(code, (this.doubtfulShifts.get(code) ?? new Set()).add(date));
    if (date !== null && code === "SHIFT_REPEATED")
      (params["isShort"] ? this.#shortRepeats : this.#repeatedDays).add(date);
    if (code === "HOURS_DIFFER") this.#addDifference(params);
    if (code === "COLUMN_NOT_IMPORTED") this.#addUnread(params);
    if (NOTES.has(code)) this.note({ code, level: "warning", params });
  }

  #addUnread({ header, text, usual, number, saysPay, ...more }: ImportIssue["params"]): void {
    if (more["areHoursPaid"] && this.sickTextsPaid.size < MOST_TEXTS) this.sickTextsPaid.add(text);
    if (usual !== undefined) this.usualTexts.set(header, usual);
    if (typeof number === "number") {
      this.unreadNumbers.set(header, (this.unreadNumbers.get(header) ?? 0) + number);
      addFigure(this.figures, header, Math.round(number * 100));
      if (saysPay) this.payColumns.add(header);
    }
    if (text === undefined) this.unreadColumns.set(header, { header, ...more });
    else if (this.unreadTexts.size < MOST_TEXTS || this.unreadTexts.has(text))
      this.unreadTexts.set(text, (this.unreadTexts.get(text) ?? new Set()).add(header));
  }

  /** `where` is the column, or the clock. */
  #addDifference({ hours, other, ...where }: ImportIssue["params"]): void {
    const key = JSON.stringify(where);
    const sums = this.differences.get(key) ?? { hours: 0, other: 0 };
    this.differences.set(key, {
      hours: Number(sums["hours"]) + Number(hours),
      other: Number(sums["other"]) + Number(other),
      ...where,
    });
  }

  #addLine(entry: RowEntry, rowNo: number, date: Day | null): void {
    const key = lineKey(entry);
    let sum = this.#sums.get(key);
    if (!sum) {
      if (this.#sums.size >= MAX_LINES) {
        this.hasTooManyLines = true;
        return;
      }
      sum = {
        entry,
        hours: NO_HOURS,
        amountPence: 0,
        rows: [],
        byDay: new Map(),
        ofColumns: new Map(),
        paidFor: new Set(),
      };
      this.#sums.set(key, sum);
    }
    // Basic hours at the same rate are in the same line.
    if (sum.entry.isOwnRate && !entry.isOwnRate) sum.entry = { ...sum.entry, isOwnRate: undefined };
    sum.hours = addHours(sum.hours, entry);
    sum.amountPence += entry.amountPence ?? 0;
    sum.paidFor.add(entry.paidFor);
    const { column, amountPence } = entry;
    if (column !== undefined && amountPence !== null)
      sum.ofColumns.set(column, (sum.ofColumns.get(column) ?? 0) + amountPence);
    addRow(sum.rows, rowNo);
    if (date !== null) sum.byDay.set(date, addHours(sum.byDay.get(date) ?? NO_HOURS, entry));
  }

  #addDay(date: Day, entry: Pick<RowEntry, "kind"> & Partial<RowEntry>): void {
    const { kind } = entry;
    if (isAmountKind(kind)) return;
    const day = this.#days.get(date) ?? { worked: NO_HOURS, isSick: false, isHoliday: false };
    this.#days.set(date, {
      worked: kind === "normal" || kind === "overtime" ? addHours(day.worked, entry) : day.worked,
      isSick: day.isSick || kind === "sick",
      isHoliday: day.isHoliday || kind === "holiday",
    });
  }

  #daysWith(holds: (day: WorkedDay) => boolean): Day[] {
    return Array.from(this.#days)
      .filter(([, day]) => holds(day))
      .map(([date]) => date)
      .toSorted();
  }
}
