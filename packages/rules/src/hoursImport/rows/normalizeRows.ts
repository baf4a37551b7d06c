/** Converts the rows of an hours file to records using its mapping. Employees are matched in a later step. */
import { saysSalaryIsDue } from "../words/salaryWords.ts";
import { hoursIn } from "./rowHours.ts";
import type { Employee } from "@quorvex/contracts/employee";
import type {
  ColumnMapping,
  FileCells,
  ImportCell,
  ImportCells,
  ImportedRow,
  ImportFile,
  ImportIssue,
  ImportKind,
  ImportTarget,
  MappedColumn,
  RowEntry,
} from "@quorvex/contracts/hoursImport";
import type { Day, DayRange } from "@quorvex/contracts/payPeriod";
import { daysBetween } from "../../calendar/days.ts";
import { isHoursKind } from "../../hours/hourLines.ts";
import { kindOfAbsence } from "./absenceColumn.ts";
import { type AbsenceList, absenceList, absenceOf } from "./absenceList.ts";
import { meaningOfBasic } from "../words/basicColumn.ts";
import {
  hoursIn as hoursInCell,
  isBlank,
  isNear,
  isWorkday,
  numberOr0,
  sumOf,
} from "../cells/cellValues.ts";
import { columnDoubts, doubtsIn } from "./columnDoubts.ts";
import { guessedTarget } from "../words/guessMapping.ts";
import {
  COVERS,
  hasRemarks,
  NEW_PAY,
  NEW_SALARY,
  PLACE,
  SAYS_WHAT_FOR,
  saysSalary,
} from "../words/harmlessColumns.ts";
import { headerInFull, normHeader, withoutLetter } from "../cells/headers.ts";
import { areHeadingsAgain } from "../words/headingsAgain.ts";
import { marksOf, plainCells } from "../cells/mergedCells.ts";
import { extraPayIn, isTotalPay, leavesOpen } from "../words/namedKind.ts";
import { personKey } from "../people/namedPeople.ts";
import { dayWithoutYear, isFromMonth } from "../words/olderDates.ts";
import { mayBeHours } from "../words/plainHours.ts";
import {
  type BreakColumns,
  type PlacedColumn,
  placeColumns,
  RowCells,
  withEachShift,
  TIME_OFF,
} from "./rowCells.ts";
import { type EntryPlan, planEntries, rowEntries } from "./rowEntries.ts";
import { clockPairs, clockPlaces } from "../beside/shiftColumns.ts";
import { type SickColumns, sickColumns, sicknessIn } from "./sickDates.ts";
import { readSickMark, type SickMarks, sickMarks } from "./sickMarks.ts";
import { grossIn, unreadIssues } from "../beside/unreadCells.ts";
import {
  notImported,
  isOtherUnit,
  remark,
  columnsWithSalary,
  salaryColumn,
  type UnreadColumns,
  shortText,
  unreadColumns,
} from "../beside/unreadColumns.ts";
import { payCodeKey } from "../cells/vocabulary.ts";
import { wordsIn } from "../beside/wordsAbove.ts";

/** A stretch of the rows below the header. */
export interface RowsToRead {
  headers: readonly string[];
  rows: readonly FileCells[];
  /** The number of the first of them; the first row of the file is 1. */
  firstRowNo: number;
  format?: ImportFile["format"];
  /** The work period. */
  period?: DayRange;
  /** In a file without payroll IDs: whom the clerk has chosen, by the `personKey` of the name. */
  people?: ReadonlyMap<string, Pick<Employee, "payrollId">>;
  /** What the file's name or a title says of its amounts, such as "Expenses". */
  purpose?: string | undefined;
  /** The dates of the whole file are one weekday, so that each row can have the hours of a week. */
  areWeeks?: boolean;
}

interface Plan {
  people: RowsToRead["people"];
  period: DayRange | undefined;
  format: ColumnMapping["format"];
  column: (target: ImportTarget) => PlacedColumn | undefined;
  /** In the order of the file. */
  shifts: { start: PlacedColumn; end: PlacedColumn | undefined }[];
  breaks: BreakColumns[];
  names: PlacedColumn[];
  entries: EntryPlan;
  /** An extra comma in a text file shifts the rest of the row: "7,5" hours would be paid as 7. */
  mostCells: number;
  unread: UnreadColumns;
  doubts: ReturnType<typeof columnDoubts>;
  headers: readonly string[];
  mapped: readonly PlacedColumn[];
  salaryAt: number | undefined;
  salaryAgain: readonly number[];
  /** The file is for one week. */
  isOfWeek: boolean;
  /** Where a row can say from when its salary is due. */
  salaryDates: readonly number[];
  /** Where a second table beside the first has its payroll IDs, if its hours were chosen, too. */
  otherIds: number | undefined;
  sickDates: SickColumns | undefined;
  absences: AbsenceList | undefined;
  sickMarks: SickMarks;
  /** Where a row says for whom somebody stood in. */
  covered: readonly number[];
}

/** People write remarks to the right of a sheet's table. */
const MARGIN = ["", "", "", "", ""];

function otherIdsIn(
  columns: readonly PlacedColumn[],
  headers: readonly string[],
): number | undefined {
  const own = columns.find(({ target }) => target === "payrollId");
  const heading = own && withoutLetter(own.source, own.index);
  const second = headers.findIndex((header, index) => {
    return own && index > own.index && withoutLetter(header, index) === heading;
  });
  const isChosen = columns.some(({ target, index }) => target === "hours" && index > second);
  return second !== -1 && isChosen ? second : undefined;
}

function breaksOf(columns: readonly PlacedColumn[], headers: readonly string[]): BreakColumns[] {
  const at = (place: number) => columns.find(({ index }) => index === place);
  const pairs = clockPairs(headers).flatMap(({ start, end }) => {
    const [column, last] = [at(start), at(end)];
    return column && last ? { column, end: last } : [];
  });
  const isPaired = (column: PlacedColumn) =>
    pairs.some((pair) => pair.column === column || pair.end === column);
  return [...pairs, ...columns.filter((column) => !isPaired(column)).map((column) => ({ column }))];
}

/** Some saved mappings have "Total commission" beside what it adds up. */
function withoutSums(columns: readonly MappedColumn[]): MappedColumn[] {
  const paid = columns.filter(({ target, kind }) => target === "amount" && kind !== "ignore");
  const sources = paid.map(({ source }) => source);
  return columns.filter((column) => {
    return !paid.includes(column) || extraPayIn(column.source, sources).length === 0;
  });
}

/** "Amount" below "Bonuses" is read as "Bonuses: Amount". */
function withPurpose(column: PlacedColumn, purpose: string): PlacedColumn {
  const isOpen = column.target === "amount" && leavesOpen(column.source);
  return isOpen ? { ...column, source: `${purpose}: ${column.source}` } : column;
}

function planOf(
  chosen: ColumnMapping,
  { headers, format, period, people, purpose, areWeeks = false }: RowsToRead,
): Plan {
  const mapping = { ...chosen, columns: withoutSums([...withEachShift(chosen.columns, headers)]) };
  const clocks = clockPlaces(headers);
  const columns = placeColumns(mapping.columns, headers)
    .filter((column) => !isOtherUnit(column, mapping.format, headers))
    .map((column) => (clocks.has(column.index) ? { ...column, isClock: true } : column))
    .map((column) => (purpose === undefined ? column : withPurpose(column, purpose)));
  const all = format === "csv" ? headers : [...headers, ...MARGIN];
  const salaryAt = salaryColumn(mapping.columns, headers);
  const byTarget = new Map(columns.toReversed().map((column) => [column.target, column]));
  const ofTarget = (wanted: ImportTarget) =>
    columns.filter(({ target }) => target === wanted).toSorted((a, b) => a.index - b.index);
  return {
    people,
    period,
    format: mapping.format,
    column: (target) => byTarget.get(target),
    shifts: ofTarget("start").map((start, index) => ({ start, end: ofTarget("end")[index] })),
    breaks: breaksOf(ofTarget("breakMinutes"), headers),
    headers,
    mapped: columns,
    otherIds: otherIdsIn(columns, headers),
    sickDates: sickColumns(headers, mapping),
    absences: absenceList(headers, mapping.columns),
    sickMarks: sickMarks(all, columns, mapping.layout === "shift" && !areWeeks),
    covered: headers.flatMap((header, at) => (COVERS.test(normHeader(header)) ? at : [])),
    salaryAt,
    salaryAgain: columnsWithSalary(headers, salaryAt),
    isOfWeek: period !== undefined && daysBetween(period.start, period.end) < 7,
    salaryDates: headers.flatMap((header, at) => (saysFromWhen(header) ? at : [])),
    doubts: columnDoubts(mapping, columns, period),
    names: columns.filter(({ target }) => target === "displayName"),
    entries: planEntries(mapping, columns),
    mostCells: format === "csv" ? headers.length : Infinity,
    unread: unreadColumns(mapping, all, period, purpose),
  };
}

const PAID: ReadonlySet<ImportTarget> = new Set(["hours", "amount", "rate", "date"]);

/** The headings of a second table that aren't those of the first: its bonuses would be paid as hours. */
function otherHeadings(cells: ImportCells, columns: readonly PlacedColumn[]): string[] {
  return columns.flatMap(({ target, source, index }) => {
    const cell = cells[index];
    if (!PAID.has(target) || isBlank(cell)) return [];
    const heading = headerInFull(cell);
    // The reader may have added the line above: "Basic Hours".
    return heading !== "" && headerInFull(source).includes(heading) ? [] : String(cell);
  });
}

/** Amounts that aren't paid by themselves: those of a pay line are what its hours come to, and "Gross pay" is the row's total. */
function unpaidAmounts(
  row: RowCells,
  { mapped, entries: { totalPay }, format }: Plan,
  entries: readonly RowEntry[],
): ImportedRow["gross"] {
  const areOfHours = entries.every(({ kind, code, amountPence }) => {
    return code !== null && amountPence === null && kind !== "sick";
  });
  const isOfHours = entries.length > 0 && areOfHours;
  const amounts = (isOfHours ? mapped : [...totalPay]).flatMap((column) => {
    const isAmount = column.target === "amount" && column.kind !== "ignore";
    const pounds = isAmount ? numberOr0(row.cell(column), format.decimal) : 0;
    return pounds > 0 ? { header: column.source, pounds } : [];
  });
  // Of several totals, the first counts.
  const counted = isOfHours ? amounts : amounts.slice(0, 1);
  const pence = Math.round(sumOf(counted, ({ pounds }) => pounds) * 100);
  const header = counted.map((one) => one.header).join(", ");
  return pence > 0
    ? { header, pence, ...(isOfHours ? { isOfHours } : { isChosen: true }) }
    : undefined;
}

/** The days of a file without a work period. */
const USUAL_DAYS = 31;

/** "Effective date" and "Notes" can say from when a salary is due. */
function saysFromWhen(header: string): boolean {
  const heading = normHeader(header);
  return hasRemarks(heading) || /\b(?:backdated|effective|from)\b/u.test(heading);
}

function salaryIn(
  cells: readonly ImportCell[],
  { salaryAt, salaryAgain, salaryDates, headers, format, period }: Plan,
): ImportedRow["salary"] {
  if (salaryAt === undefined) return undefined;
  // Below "Annual salary", people paid by the hour have nothing.
  const places = [salaryAt, ...salaryAgain];
  const isOwn = (at: number) =>
    saysSalary(normHeader(headers[at])) && numberOr0(cells[at], format.decimal) > 0;
  const own = places.find(isOwn) ?? salaryAt;
  const header = headers[own] ?? "";
  const cell = cells[own] ?? null;
  const pounds = numberOr0(cell, format.decimal);
  const days = period ? daysBetween(period.start, period.end) + 1 : USUAL_DAYS;
  const isSalary = !mayBeHours(header) || meaningOfBasic([cell], days, format.decimal) === "salary";
  if (!isSalary || pounds <= 0) return undefined;
  const others = places.flatMap((at) =>
    at === own ? [] : numberOr0(cells[at], format.decimal) || [],
  );
  const year = Math.max(pounds, ...others);
  const agree = [pounds, ...others].some((one) => isNear(year / 12, one));
  const texts = salaryDates.map((at) => String(cells[at] ?? ""));
  const isFromNow =
    !period || [header, ...texts].every((text) => isFromMonth(text, period, format.dateFormat));
  const yearPence = agree && isFromNow ? Math.round(year * 100) : 0;
  return {
    header,
    pence: Math.round(pounds * 100),
    ...((others.length > 0 || !isFromNow) && { yearPence }),
  };
}

/** "Salary" as a pay code has the salary in the column of the amounts. */
function salaryOfCode(row: RowCells, { column, format }: Plan): ImportedRow["salary"] {
  const code = row.text(column("payCode")) ?? "";
  const pounds = numberOr0(row.cell(column("amount")), format.decimal);
  const isSalary =
    saysSalary(normHeader(code)) || (isTotalPay(code) && isBlank(row.cell(column("hours"))));
  return isSalary && pounds > 0 ? { header: code, pence: Math.round(pounds * 100) } : undefined;
}

/** The commission of a row can stand in a column that nobody has chosen. */
function hasUnreadPay(
  cells: readonly ImportCell[],
  { entries, unread, column, format }: Plan,
): boolean {
  const code = cells[column("payCode")?.index ?? -1];
  const { kind } = entries.payCodes.get(payCodeKey(String(code ?? ""))) ?? {};
  if (column("amount") || (kind !== "bonus" && kind !== "commission")) return false;
  return unread.others.some(
    ({ index, hasPay }) => hasPay && numberOr0(cells[index], format.decimal) !== 0,
  );
}

/** A day without a year is the one nearest to the work period. */
function dayIn(row: RowCells, column: PlacedColumn | undefined, plan: Plan): Day | null {
  const { period, format } = plan;
  const day = period && dayWithoutYear(row.cell(column), period, format.dateFormat);
  return day ?? row.date(column);
}

/** "Overtime: £60", "Commission: £40" and "Hours: 71.5", where the file has one column for what it is and one for the number. */
function asSaid(entry: RowEntry, kind: ImportKind | undefined): RowEntry {
  if (!entry.isUnnamed || entry.kind !== "bonus") return entry;
  if (kind === "commission") return { ...entry, kind };
  if (kind === "normal") {
    const { isUnnamed: _, amountPence, ...hours } = entry;
    return { ...hours, kind, centi: amountPence ?? 0, amountPence: null };
  }
  return kind === "overtime" ? { ...entry, kind: "overtimePay" } : entry;
}

/** "From 1 October" beside a new salary isn't about older hours. */
const TEXT_CODES = new Set(["COLUMN_NOT_IMPORTED", "HOURS_OLDER"]);

const TAKEN_OFF_ALONE = /^(?:deduct(?:ions?)?|less|minus|take off)(?: (?:from )?(?:the )?pay)?$/u;

/** "Unpaid leave: -110.77, 1 day" needs one remark, and not one each for the columns "Change", "Amount" and "Details". */
function withReason(issues: readonly ImportIssue[], pence = 0): ImportIssue[] {
  const texts = issues.filter(
    ({ code, params }) => TEXT_CODES.has(code) && params["text"] !== undefined,
  );
  const reason = texts.find(({ params }) => SAYS_WHAT_FOR.test(normHeader(params["header"])));
  if (!reason) return [...issues];
  const said = texts.map(({ params }) => String(params["text"]));
  // "Amount" and "Take off pay" don't say what for.
  const off = issues.find(({ params }) => {
    const header = String(params["header"]);
    return params["isTakenOff"] && (leavesOpen(header) || TAKEN_OFF_ALONE.test(normHeader(header)));
  });
  const sum = Math.abs(Number(off?.params["number"] ?? pence / 100));
  const pounds = sum > 0 ? [`£${sum.toFixed(2)}`] : [];
  const text = shortText([...said.slice(0, 1), ...pounds, ...said.slice(1)].join(", "));
  const unpaid = said.find((one) => kindOfAbsence(one) === "ignore");
  const time = said.find((one) => TIME_OFF.test(one));
  if (!off && unpaid !== undefined && time !== undefined) {
    const header = shortText([unpaid, ...said.filter((one) => one !== unpaid)].join(", "));
    const params = { header, number: Number.parseFloat(time), isTakenOff: true };
    return [...issues.filter((issue) => !texts.includes(issue)), notImported(params)];
  }
  const told = off
    ? { ...off, params: { ...off.params, header: text } }
    : { ...reason, params: { ...reason.params, text } };
  return issues.flatMap((issue) => {
    if (issue === reason) return told;
    return issue === off || texts.includes(issue) ? [] : issue;
  });
}

/**
 * True for somebody without hours and extras in a file that has these of others: a salary is due all the same. Below "Gross pay",
 * an empty cell says that nothing is.
 */
function isListedAlone(cells: ImportCells, { headers, mapped, unread }: Plan): boolean {
  const paid = mapped.filter(({ target }) => PAID.has(target) || target === "start");
  const places = [...paid, ...unread.others, ...unread.times].map(({ index }) => index);
  return places.every((at) => isBlank(cells[at])) && !headers.some(isTotalPay);
}

/** In hours. Whoever works overtime has a longer day, or one for it alone. */
const USUAL_DAY = 8;

/**
 * Monday to Friday can add up to the total although there is overtime beside it: only the clerk knows whether the total has that,
 * unless a day shows it.
 */
function reportOvertimeBesideDays(row: RowCells, cells: ImportCells, plan: Plan): void {
  const { wholes } = plan.entries;
  if (wholes.size === 0 || plan.unread.times.length === 0) return;
  const hoursAt = ({ index }: { index: number }) => hoursInCell(cells[index]) || 0;
  const days = plan.unread.times.map(hoursAt);
  const areUsual = days.every((hours) => hours <= USUAL_DAY);
  for (const [part, total] of wholes) {
    const overtime = part?.kind === "overtime" && part.isIncluded ? hoursAt(part) : 0;
    const isShown = !areUsual || days.includes(overtime);
    if (overtime > 0 && !isShown && isNear(sumOf(days, Number), hoursAt(total)))
      row.report("HOURS_INCLUDED", { header: part?.source, total: total.source }, "warning");
  }
}

function readRow(read: FileCells, rowNo: number, plan: Plan): ImportedRow {
  const { column } = plan;
  const row = new RowCells(read, plan.format);
  const cells = plainCells(read);
  row.isForOther = plan.covered.some((at) => !isBlank(cells[at]));
  if (!cells.slice(plan.mostCells).every(isBlank)) {
    row.report("ROW_TOO_LONG", { columns: plan.mostCells });
  }
  const written = dayIn(row, column("date"), plan);
  const shifts = plan.shifts.map((columns) => {
    const clock = row.shift(columns.start, columns.end);
    const day = clock.day !== null && isWorkday(clock.day) ? clock.day : written;
    return { ...clock, day, columns };
  });
  // Clocks write the day before the time.
  const days = shifts.flatMap(({ day }) => day ?? []).toSorted();
  const [first = null, last = null] = [days.at(0), days.at(-1)];
  const date = written ?? (first === last ? first : null);
  const times = { shifts, breaks: plan.breaks };
  const found = rowEntries(row, plan.entries, times);
  reportOvertimeBesideDays(row, cells, plan);
  const absence = plan.absences && absenceOf(cells, plan.absences, plan);
  const { sickness, others } = absence ?? sicknessIn(cells, plan.sickDates, plan);
  const besides = readSickMark(row, others, plan.sickMarks, { date, entries: found });
  const unread = unreadIssues(besides, plan.unread, found);
  // Hours beside a deduction are paid.
  const entries = unread.notPaid
    ? found.filter(({ amountPence }) => amountPence === null)
    : found.map((entry) => asSaid(entry, unread.kind));
  const hasHours = row.cell(column("hours")) !== null;
  if (hasHours && entries.some(({ kind }) => isHoursKind(kind))) row.keepTimesAsRemarks();
  if (entries.length === 0 && hasUnreadPay(cells, plan))
    row.report("AMOUNT_MISSING", { payCode: row.text(column("payCode")) });
  const compared = hasHours ? times : { shifts: [], breaks: [] };
  row.issues.push(
    ...(absence?.issue ? [absence.issue] : []),
    ...unread.issues,
    ...doubtsIn(row, entries, plan.doubts, compared),
  );
  const gross = unread.notPaid
    ? undefined
    : (grossIn(cells, plan.unread, entries) ?? unpaidAmounts(row, plan, entries));
  const displayName = row.name(plan.names);
  const chosenPerson = plan.people?.get(personKey(displayName ?? ""));
  const payrollId = row.payrollId(column("payrollId")) ?? chosenPerson?.payrollId ?? null;
  const isHeading = !/\d/u.test(payrollId ?? "") && guessedTarget(payrollId ?? "") === "payrollId";
  const otherTable = isHeading ? otherHeadings(cells, plan.mapped) : [];
  if (otherTable.length > 0) row.report("OTHER_TABLE", { headings: otherTable });
  const other = plan.otherIds === undefined ? null : cells[plan.otherIds];
  if (!isBlank(other)) row.report("OTHER_TABLE", { headings: [String(other)] });
  const nino = row.nino(column("nino"));
  const { reason = "", pence = 0 } = unread.notPaid ?? {};
  const newPay = NEW_PAY.test(reason) ? pence : 0;
  const salary = NEW_SALARY.test(reason)
    ? { header: reason, pence }
    : (salaryOfCode(row, plan) ?? salaryIn(cells, plan));
  // Total rows at the end of an export have no employee, so they don't need a date.
  const isSomebodys = chosenPerson ?? payrollId ?? nino;
  const needsDate = plan.entries.layout === "shift" && entries.length > 0 && isSomebodys;
  if (needsDate && row.cell(column("date")) === null) {
    row.report("DATE_MISSING", { column: column("date")?.source });
  }
  const { isHidden, isCrossedOut, notes = [] } = marksOf(read);
  row.issues.push(...notes.map((note) => remark(note)));
  const words = wordsIn(cells, plan.headers, { payrollId, nino, entries });
  const hasOnlyNumbers =
    payrollId === null && !cells.some((cell) => /\p{L}/u.test(String(cell ?? "")));
  const places = plan.unread.others.flatMap(({ index, heading }) => {
    // Two weeks in the pay of one aren't two places.
    const isOtherWeek = plan.isOfWeek && /^week\b/u.test(heading);
    const isTold = (PLACE.test(heading) && !isOtherWeek) || SAYS_WHAT_FOR.test(heading);
    return isTold && !isBlank(cells[index]) ? String(cells[index]).trim() : [];
  });
  const place = shortText(places.join(", "));
  const asksForSalary = plan.unread.others.some(
    ({ index, heading }) =>
      hasRemarks(heading) && saysSalaryIsDue(String(cells[index] ?? "").replace(/ £[\d,.]+$/u, "")),
  );
  return {
    rowNo,
    payrollId,
    nino,
    displayName,
    date,
    start: shifts.find(({ start }) => start !== null)?.start ?? null,
    end: shifts.findLast(({ end }) => end !== null)?.end ?? null,
    periodStart: dayIn(row, column("periodStart"), plan) ?? first,
    periodEnd: dayIn(row, column("periodEnd"), plan) ?? last,
    entries,
    issues: unread.notPaid || entries.length === 0 ? withReason(row.issues, newPay) : row.issues,
    ...(gross && { gross }),
    ...(salary && { salary }),
    ...(words && { words }),
    ...(place && { place }),
    ...(hasOnlyNumbers && { hasOnlyNumbers }),
    ...(asksForSalary && { asksForSalary }),
    ...(isListedAlone(cells, plan) && { isListedAlone: true as const }),
    ...(row.isSick && { isSick: true }),
    ...(row.saysSick && { saysSick: row.saysSick }),
    ...(sickness && { sickness }),
    ...(isHidden && { isHidden }),
    ...(isCrossedOut && { isCrossedOut }),
  };
}

/** "Total hours", "Grand total:" and, as spreadsheets write it, "Ann Lowe Total". */
const TOTAL = /^totals?\b|\btotals?\s*:?$|\btoplam\b/iu;
/** What belongs to the paper, and not to the people. */
const FORM =
  /^(?:page \d|date\s*:?$|(?:manager|supervisor)\s*:|n(?:o\.?|umber) of\b|(?:(?:employee|manager)(?:['’]s)? )?(?:signature|signed)\b(?! off)|(?:approved|authori[sz]ed|checked|prepared|printed)(?: (?:by|on)\b|\s*:?$))/iu;
/** The others are of days, pay or people. */
const TOTAL_HOURS =
  /^(?:(?:grand|week|weekly) )?totals?(?: (?:hours|hrs|time|worked))*\s*:?$|^toplam$/iu;
/** Not "Total Fitness", where somebody may work. */
const ENDS_WITH_TOTAL = /\btotals?\s*:?$/iu;
const SUBTOTAL = /^sub[ -]?totals?\s*:?$/iu;

/** Such a row has the hours of others again, or is a line such as "Approved by". */
export function isNobodysRow(
  texts: readonly string[],
  row: Pick<ImportedRow, "payrollId" | "nino"> & Partial<ImportedRow>,
): boolean {
  const { payrollId, nino, displayName = null, entries = [] } = row;
  if (texts.some((text) => SUBTOTAL.test(text))) return true;
  // "Approved" can stand in front of somebody's hours, too.
  const hasHours = entries.length > 0 && displayName !== null && displayName !== texts[0];
  const isNobodys = (text: string) => TOTAL.test(text) || (!hasHours && FORM.test(text));
  const isAboutPerson = nino !== null || (payrollId !== null && !isNobodys(payrollId));
  return !isAboutPerson && isNobodys(texts[0] ?? "");
}

/** Somebody can visit a client twice a day for as long. */
const SHORT_SHIFT = 5;

/** Empty rows and totals have no record. */
export function normalizeRows(table: RowsToRead, mapping: ColumnMapping): ImportedRow[] {
  const plan = planOf(mapping, table);
  const records: ImportedRow[] = [];
  const lines = new Set<string>();
  for (const [index, read] of table.rows.entries()) {
    const cells = plainCells(read);
    const isAgain =
      areHeadingsAgain(cells, table.headers) && otherHeadings(cells, plan.mapped).length === 0;
    if (isAgain || cells.every(isBlank)) continue;
    const row = readRow(read, table.firstRowNo + index, plan);
    // Shifts are compared by their times. Without a day, equal rows can be several days.
    if (row.date !== null && row.start === null && row.entries.length > 0) {
      const line = JSON.stringify(cells);
      const params = hoursIn(row) < SHORT_SHIFT ? { isShort: true } : {};
      if (lines.has(line)) row.issues.push({ code: "SHIFT_REPEATED", level: "warning", params });
      lines.add(line);
    }
    const last = records.at(-1);
    const texts = cells.flatMap((cell) => (typeof cell === "string" && cell.trim()) || []);
    if (texts.some((text) => ENDS_WITH_TOTAL.test(text))) row.saysTotal = true;
    if (!isNobodysRow(texts, row)) records.push(row);
    else if (last && TOTAL_HOURS.test(texts[0] ?? "")) last.hoursBelow ??= hoursIn(row);
  }
  return records;
}
