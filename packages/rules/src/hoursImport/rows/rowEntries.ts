/** The hours and amounts that one row of an hours file pays. */
import type {
  ColumnMapping,
  ImportKind,
  ImportLayout,
  ImportMultiplier,
  MappedPayCode,
  RowEntry,
} from "@quorvex/contracts/hoursImport";
import { MINUTES_IN_DAY } from "../../calendar/clockChange.ts";
import { pence } from "../../hours/hourLinesPence.ts";
import { poundsOf } from "../../money/pounds.ts";
import { kindOfAbsence, saysAbsence, SHORTEST_DAY } from "./absenceColumn.ts";
import {
  type CellHours,
  hoursOf,
  numberOr0,
  parseYesNo,
  roundedHours,
  sumOf,
  UNSOLVED,
} from "../cells/cellValues.ts";
import { isTimeHeading } from "../words/dayHeadings.ts";
import { areExtraHours } from "../words/extraHours.ts";
import { dayOfShift, guessedTarget } from "../words/guessMapping.ts";
import { saysMore } from "../words/harmlessColumns.ts";
import { normHeader, saysHours } from "../cells/headers.ts";
import {
  type BreakColumns,
  type PlacedColumn,
  type RowCells,
  type ShiftClock,
  shiftLength,
} from "./rowCells.ts";
import {
  EXPENSES,
  isDutyPay,
  isExtraPay,
  isSurelyExtraPay,
  isTotalPay,
  mayBeExtraPay,
  namedKind,
  namedMultiplier,
  namedRate,
} from "../words/namedKind.ts";
import { timesOf } from "../people/overtimeRates.ts";
import {
  areSpecial,
  CLOCKED,
  isRate,
  payOfCounted,
  placeRates,
  pricedIn,
  type PricedHours,
} from "./rateColumns.ts";
import { absenceIn } from "../beside/unreadCells.ts";
import { notImported } from "../beside/unreadColumns.ts";
import { isAmountKind, MAX_PAY_CODE, payCodeKey } from "../cells/vocabulary.ts";
import { countedOnce, type Wholes, wholesAmong, sumOfDays } from "./wholeHours.ts";

/** The columns of one payment: a wide file has several payments side by side, any other file one a row. */
interface PaymentColumns {
  slot: string | undefined;
  hours: PlacedColumn[];
  amounts: PlacedColumn[];
  rates: PlacedColumn[];
  multiplier?: PlacedColumn;
  payCode?: PlacedColumn;
  flags: PlacedColumn[];
}

export interface EntryPlan {
  layout: ImportLayout;
  defaultKind: ImportKind;
  payments: PaymentColumns[];
  wholes: Wholes;
  payCodes: ReadonlyMap<string, MappedPayCode>;
  /** Their column is one such as "Absence". */
  areAbsences: boolean;
  /** "Nights +25%" can have been chosen as normal hours. */
  doubtfulCodes: ReadonlySet<MappedPayCode | undefined>;
  /** The columns with the price of each column of hours, and of each pay code, in a file with one payment a row. */
  rates: ReadonlyMap<PricedHours, readonly PlacedColumn[]>;
  /** The columns and pay codes whose price isn't what somebody usually has. */
  special: ReadonlySet<PricedHours>;
  /** Those that come on top of a salary, such as "Extra hours". */
  extraHours: ReadonlySet<PricedHours>;
  /** Columns of amounts that are paid as they stand, and those that are the pay for the hours beside them. */
  extraPay: ReadonlySet<PlacedColumn>;
  totalPay: ReadonlySet<PlacedColumn>;
  /** Where a payment without a rate of its own finds one. */
  fallbackRates: PlacedColumn[];
}

const FIELD_OF = { hours: "hours", amount: "amounts", rate: "rates", flag: "flags" } as const;
const ONLY_ONE = ["multiplier", "payCode"] as const;

export function planEntries(mapping: ColumnMapping, columns: readonly PlacedColumn[]): EntryPlan {
  const payments = new Map<string | undefined, PaymentColumns>();
  for (const column of columns) {
    const { slot, target } = column;
    const payment = payments.get(slot) ?? { slot, hours: [], amounts: [], rates: [], flags: [] };
    payments.set(slot, payment);
    if (target in FIELD_OF) payment[FIELD_OF[target as keyof typeof FIELD_OF]].push(column);
    const single = ONLY_ONE.find((one) => one === target);
    if (single) payment[single] ??= column;
  }
  const fallback = mapping.slotRateFallback?.slot;
  // Of several payments side by side, each has a rate for all its hours.
  const rates = payments.get(undefined)?.rates ?? [];
  const placed = placeRates(pricedIn(columns.filter(({ slot }) => slot === undefined)), rates);
  const amounts = columns.filter(({ target }) => target === "amount");
  const ofCodes = mapping.payCodes.flatMap((code) => [...placeRates([code], rates).of]);
  return {
    rates: new Map([...placed.of, ...ofCodes]),
    special: new Set([...mapping.payCodes.filter(areSpecial), ...placed.special]),
    extraHours: new Set(
      [...mapping.payCodes, ...columns].filter(({ source }) => areExtraHours(source)),
    ),
    layout: mapping.layout,
    defaultKind: mapping.defaultKind,
    payments: [...payments.values()],
    wholes: wholesAmong(columns),
    areAbsences: columns.some(({ source, target }) => target === "payCode" && saysAbsence(source)),
    payCodes: new Map(mapping.payCodes.map((payCode) => [payCodeKey(payCode.source), payCode])),
    doubtfulCodes: new Set(
      mapping.payCodes.filter(({ source }) => timesOf(namedMultiplier(source)) !== 1),
    ),
    extraPay: new Set(amounts.filter(({ source }) => isExtraPay(source) || mayBeExtraPay(source))),
    totalPay: new Set(amounts.filter(({ source }) => isTotalPay(source))),
    fallbackRates: (fallback && payments.get(fallback)?.rates) || [],
  };
}

/** A shift's clock times, as far as they could be parsed, and the columns they came from. */
export interface ShiftTimes extends ShiftClock {
  columns: Partial<Record<"start" | "end", PlacedColumn>>;
}

export interface RowTimes {
  shifts: readonly ShiftTimes[];
  breaks: readonly BreakColumns[];
}

/** A longer one has more often its start and end the wrong way round. */
const LONGEST_NIGHT = 14 * 60;
/** No period is longer than a leap year. */
const HOURS_IN_YEAR = 366 * 24;

/** A missing start or end is reported, because the shift's hours would otherwise be lost silently. */
function shiftMinutes(shift: ShiftTimes, row: RowCells): number | null {
  const { start, end, nights, isHalfUnclear, columns } = shift;
  if (!columns.start || !columns.end || row.isDayOff(columns.start, columns.end)) return null;
  if (start === null || end === null) {
    // A word in place of the other time is reported already.
    if (start !== end) row.reportMissing(columns.start, columns.end);
    return null;
  }
  if (isHalfUnclear) {
    const [from, to] = [row.text(columns.start), row.text(columns.end)];
    row.report("TIME_HALF_UNCLEAR", { column: columns.end.source, start: from, end: to });
    return null;
  }
  const { minutes: length, change } = shiftLength(start, end, shift);
  // Rotas write a day off as 00:00 to 00:00. Any other such shift was never ended, or lasted the whole day.
  if (length === 0 && start !== 0) {
    row.report("HOURS_IMPOSSIBLE", { hours: 0 });
    return null;
  }
  if (change !== 0) row.report("CLOCKS_CHANGED", {}, "warning");
  if (nights === 0 && end < start && length > LONGEST_NIGHT)
    row.report("SHIFT_LONG", {}, "warning");
  return length;
}

/** Planned times beside the real ones would be paid as a second shift. */
function areAtOnce(shifts: readonly ShiftTimes[]): boolean {
  const spans = shifts.flatMap(({ start, end, day: date, columns }) => {
    const day = dayOfShift(columns.start?.source ?? "") ?? date;
    return start === null || end === null
      ? []
      : { day, start, end: end < start ? end + MINUTES_IN_DAY : end };
  });
  return spans.some((one, index) =>
    spans
      .slice(index + 1)
      .some((other) => one.day === other.day && one.start < other.end && other.start < one.end),
  );
}

function clockedHours({ shifts, breaks }: RowTimes, row: RowCells): CellHours | null {
  if (shifts.length > 1 && areAtOnce(shifts)) {
    row.report("SHIFTS_AT_ONCE", {});
    return null;
  }
  const lengths = shifts.flatMap((shift) => shiftMinutes(shift, row) ?? []);
  if (lengths.length === 0) return null;
  const pauses = breaks.map((columns) => row.break(columns) ?? 0);
  return { minutes: sumOf(lengths) - sumOf(pauses) };
}

function areWorked(hours: CellHours, row: RowCells): boolean {
  const length = hoursOf(hours);
  if (length >= 0 && length <= HOURS_IN_YEAR) return length > 0;
  row.report("HOURS_IMPOSSIBLE", { hours: roundedHours(length) });
  return false;
}

/** The columns of one payment in one row, and what its pay code means. */
interface PaymentInRow {
  columns: PaymentColumns;
  row: RowCells;
  plan: EntryPlan;
  /** The clock times, for the payment that they belong to. */
  times: RowTimes | null;
  code: string | null;
  meaning?: MappedPayCode;
}

/** Null if the row has a pay code that isn't mapped. */
function payCodeOf(
  { slot, payCode }: PaymentColumns,
  row: RowCells,
  plan: EntryPlan,
): Pick<PaymentInRow, "code" | "meaning"> | null {
  const code = row.text(payCode)?.slice(0, MAX_PAY_CODE) ?? null;
  // In a wide file it only describes the payment: the columns say what the hours are.
  if (code === null || slot !== undefined || plan.layout === "summary") return { code };
  const meaning = plan.payCodes.get(payCodeKey(code));
  if (meaning && row.isForOther && kindOfAbsence(code) === meaning.kind) {
    row.issues.push(notImported({ header: payCode?.source ?? "", text: code }));
    return { code: null, meaning: { source: code, kind: "normal" } };
  }
  if (meaning) return { code, meaning };
  row.report("PAY_CODE_UNKNOWN", { column: payCode?.source, payCode: code });
  return null;
}

interface FoundHours {
  kind: Exclude<ImportKind, "ignore">;
  hours: CellHours;
  column?: PlacedColumn;
  /** The row's cell of hours is empty. */
  isFromClock?: boolean;
}

function findHours({ columns, row, plan, times, meaning }: PaymentInRow): FoundHours[] {
  const kindOf = (column?: PlacedColumn) => meaning?.kind ?? column?.kind ?? plan.defaultKind;
  const found: FoundHours[] = [];
  const add = (hours: CellHours | null, column?: PlacedColumn, isFromClock = false): void => {
    const kind = kindOf(column);
    if (hours && kind !== "ignore") found.push({ kind, hours, column, isFromClock });
  };
  const isClocked = times?.shifts.some(({ start, end }) => start !== null && end !== null);
  // `unreadIssues` names the "Holiday" below "Thu".
  const isAway = (column: PlacedColumn) => {
    const cell = row.cell(column);
    const isAbsence = typeof cell === "string" && absenceIn(cell) !== undefined;
    return row.hasNoHours(column) || (isAbsence && isTimeHeading(column.source));
  };
  for (const column of columns.hours) {
    const isRead = isClocked ? row.cell(column) !== UNSOLVED : !isAway(column);
    if (kindOf(column) !== "ignore" && isRead) add(row.hours(column), column);
  }
  const areEmpty =
    columns.hours.length > 0 && columns.hours.every((column) => row.cell(column) === null);
  if (found.length === 0 && times) add(clockedHours(times, row), undefined, areEmpty);
  const worked = countedOnce(found, plan.wholes, row).filter(({ hours }) => areWorked(hours, row));
  row.daySum = sumOfDays(worked);
  if (row.daySum)
    row.report("HOURS_OR_MONEY", { header: row.daySum.source, isSum: true }, "warning");
  return worked;
}

function ratePenceOf(columns: readonly PlacedColumn[], row: RowCells): number | null {
  for (const column of columns) {
    // Exports write 0 where there is no rate.
    const ratePence = pence(row.number(column, "rate"));
    if (ratePence) return ratePence;
  }
  return null;
}

/** What all entries of a payment have in common. */
type Common = Pick<RowEntry, "nmwExcluded" | "isOwnRate" | "isFromClock" | "isExtra"> & {
  code: string | null;
};

/** Normal hours with a multiplier above 1 count as overtime, whatever the file calls them. */
function hoursEntry(
  { kind, hours }: FoundHours,
  ratePence: number | null,
  multiplier: ImportMultiplier | null,
  common: Common,
): RowEntry {
  const paidKind = kind === "normal" && timesOf(multiplier) !== 1 ? "overtime" : kind;
  const own = paidKind === "overtime" ? multiplier : null;
  const paid = { kind: paidKind, ratePence, multiplier: own, amountPence: null };
  return Object.assign(paid, hours, common);
}

function priceHours(
  found: readonly FoundHours[],
  { columns, row, plan, meaning }: PaymentInRow,
  common: Common,
): RowEntry[] {
  if (found.length === 0) return [];
  const fallback = () => ratePenceOf(plan.fallbackRates, row);
  const inCell = row.multiplier(columns.multiplier);
  const hasOvertime = found.some(({ kind }) => kind === "overtime");
  return found.map((one) => {
    const given = meaning?.multiplier ?? one.column?.multiplier ?? null;
    const source = one.column?.source ?? "";
    const priced = meaning ?? one.column ?? CLOCKED;
    const rates = plan.rates.get(priced) ?? columns.rates;
    const ratePence = namedRate(source) ?? ratePenceOf(rates, row) ?? fallback();
    // No record has a "Rate per class".
    const areUnits =
      source !== "" && !saysHours(source) && rates.some((rate) => !isRate(rate.source));
    const isOfOvertime = rates.some((rate) => namedKind(rate.source) === "overtime");
    const isOwnRate = ratePence !== null && (plan.special.has(priced) || isOfOvertime || areUnits);
    // Beside overtime, the row's multiplier is that of the overtime alone.
    const times = hasOvertime && one.kind !== "overtime" ? null : inCell;
    return hoursEntry(one, ratePence, times ?? row.multiplier(one.column, given), {
      ...common,
      ...(isOwnRate && { isOwnRate }),
      ...(one.isFromClock && { isFromClock: true }),
      ...(one.kind === "normal" && plan.extraHours.has(priced) && { isExtra: true }),
    });
  });
}

interface FoundAmount {
  kind: RowEntry["kind"];
  amountPence: number;
  column: PlacedColumn;
  isUnnamed: boolean;
  isExtra: boolean;
  isTotal: boolean;
}

/** In pence an hour. Whoever works gets more, so "Lodge: 35" beside 11 hours isn't the pay for them. */
const LOWEST_PAY = 700;

function amountPenceOf(column: PlacedColumn, row: RowCells): number {
  const number = row.number(column, "amount") ?? 0;
  const isInPounds = String(row.cell(column)).includes("£");
  return pence(isInPounds ? number : payOfCounted(column.source, number)) ?? 0;
}

function findAmounts(
  { columns, row, plan, meaning }: PaymentInRow,
  worked: readonly FoundHours[],
): FoundAmount[] {
  const hours = sumOf(worked, (one) => hoursOf(one.hours));
  return columns.amounts.flatMap((column) => {
    const amountPence = amountPenceOf(column, row);
    const isTotal = !meaning && plan.totalPay.has(column);
    const isPaidByHours = worked.length > 0 && plan.totalPay.has(column);
    const isExtra = plan.extraPay.has(column);
    const isOwn = column.kind !== undefined && (isExtra || amountPence < hours * LOWEST_PAY);
    const areHours = meaning !== undefined && !isAmountKind(meaning.kind);
    const named = isOwn && areHours ? column.kind : (meaning?.kind ?? column.kind);
    const kind = named ?? "bonus";
    const isUnnamed = named === undefined && guessedTarget(column.source) === "amount";
    const isPaid = amountPence > 0 && kind !== "ignore" && !isPaidByHours;
    return isPaid ? [{ kind, amountPence, column, isUnnamed, isExtra, isTotal }] : [];
  });
}

/** "Overtime pay" in a row without overtime is paid all the same. */
function withoutHours(amount: FoundAmount): FoundAmount {
  return amount.kind === "overtime" ? { ...amount, kind: "overtimePay" } : amount;
}

/** Beside its hours, "Overtime pay" is what they come to. The preview names it if something else is paid. */
function withGivenPay(
  entries: RowEntry[],
  amounts: readonly FoundAmount[],
  row: RowCells,
): RowEntry[] {
  const given = amounts.find(({ kind, column }) => kind === "overtime" && column.kind === kind);
  const [overtime, ...others] = entries.filter(({ kind }) => kind === "overtime");
  if (!given || !overtime) return entries;
  const { amountPence, column } = given;
  const number = poundsOf(amountPence);
  row.issues.push(notImported({ header: column.source, number, saysPay: true }));
  const isPay = others.length === 0 && amountPence >= hoursOf(overtime) * LOWEST_PAY;
  return isPay ? entries.with(entries.indexOf(overtime), { ...overtime, amountPence }) : entries;
}

function entriesOf(payment: PaymentInRow): RowEntry[] {
  const { columns, row, code, plan, meaning } = payment;
  const hours = findHours(payment);
  const worked = hours.filter(({ kind }) => !isAmountKind(kind));
  const found = findAmounts(payment, worked);
  const hasOvertime = worked.some(({ kind }) => kind === "overtime");
  const amounts = hasOvertime ? found : found.map(withoutHours);
  const paid = amounts.filter(({ kind }) => isAmountKind(kind));
  // Hours are priced here, so an amount next to them is only their total and isn't paid.
  const unpriced = amounts.find(({ kind }) => !isAmountKind(kind));
  if (unpriced && worked.length === 0) {
    row.report("HOURS_MISSING", { column: unpriced.column.source, payCode: code });
  }
  if (hours.length > worked.length && paid.length === 0) {
    row.report("AMOUNT_MISSING", { payCode: code });
  }

  // A sleep-in has a fixed amount, and its start and end beside it.
  const mayBeAll = ({ column: { source } }: FoundAmount) =>
    isDutyPay(source) || !isSurelyExtraPay(source);
  if (worked.some(({ isFromClock }) => isFromClock) && paid.some(mayBeAll))
    row.report("HOURS_FROM_CLOCK", {}, "warning");

  const refused = columns.flags.filter((column) => parseYesNo(row.cell(column)) === false);
  const isExcluded = refused.some(({ flag }) => flag === "nmw");
  const common: Common = isExcluded ? { code, nmwExcluded: true } : { code };
  const entries = withGivenPay(priceHours(worked, payment, common), amounts, row);
  const hasUsualRate = entries.some(({ kind, ratePence }) => kind === "normal" && !ratePence);
  if (hasUsualRate && plan.doubtfulCodes.has(meaning))
    row.report("KIND_UNCLEAR", { header: code }, "warning");
  for (const { kind, amountPence, column, isUnnamed, isExtra, isTotal } of paid) {
    const entry: RowEntry = { kind, ratePence: null, multiplier: null, amountPence, ...common };
    if (!isUnnamed && !isTotal) entry.paidFor = column.source;
    if (kind === "bonus" && !isExtra) entry.column = column.source;
    if (isUnnamed) entry.isUnnamed = true;
    if (isExtra) entry.isExtra = true;
    if (isTotal) entry.isTotal = true;
    entries.push(entry);
  }
  const untaxed = refused.find(({ flag }) => flag !== "nmw");
  if (untaxed && entries.length > 0) row.report("PAYMENT_NOT_TAXED", { column: untaxed.source });
  return entries;
}

/** Says of "Mileage" as a pay code what is said of such a column. */
function reportExpenses(
  { amounts, hours }: PaymentColumns,
  row: RowCells,
  { code, meaning }: Pick<PaymentInRow, "code" | "meaning">,
): void {
  if (code === null || !meaning || !EXPENSES.test(code)) return;
  const hasFigure = [...amounts, ...hours].some((column) => numberOr0(row.cell(column)) > 0);
  const isPaid = isAmountKind(meaning.kind);
  const issue = isPaid ? "AMOUNT_UNCLEAR" : "COLUMN_NOT_IMPORTED";
  if (hasFigure && (isPaid || meaning.kind === "ignore"))
    row.report(issue, { header: code, areExpenses: true }, "warning");
}

/**
 * Names an absence that pays nothing, and a remark below "Absence". Whoever went home has worked the hours between two times:
 * those of a whole day can be planned ones.
 */
function besideAbsence(payment: PaymentInRow, entries: RowEntry[]): RowEntry[] {
  const { columns, row, plan, times, code, meaning } = payment;
  const { areAbsences, layout } = plan;
  // Pay lines have a 0 for each kind of pay.
  if (code === null || !meaning || !(areAbsences || layout === "shift")) return entries;
  const header = columns.payCode?.source ?? "";
  const said = notImported({ header, text: code });
  const absence = kindOfAbsence(code);
  if (absence !== meaning.kind) {
    const isRemark = areAbsences && meaning.kind === "normal" && saysMore(code, normHeader(header));
    if (isRemark) row.issues.push(said);
    return entries;
  }
  const start = times?.shifts.find((shift) => (shift.start ?? 0) > 0)?.columns.start;
  const isClocked = areAbsences && start !== undefined && entries.length > 0;
  if (isClocked && sumOf(entries, hoursOf) < SHORTEST_DAY) {
    row.issues.push(said);
    return entries.map((entry) =>
      entry.kind === absence ? { ...entry, kind: "normal", code: null } : entry,
    );
  }
  if (absence === "sick") row.isSick = true;
  else if (entries.length === 0) row.issues.push(said);
  if (absence === "sick" && isClocked)
    row.issues.push(notImported({ header: start.source, text: row.text(start) ?? "" }));
  return entries;
}

export function rowEntries(row: RowCells, plan: EntryPlan, times: RowTimes): RowEntry[] {
  return plan.payments.flatMap((columns) => {
    const payCode = payCodeOf(columns, row, plan);
    if (payCode === null) return [];
    reportExpenses(columns, row, payCode);
    const own = columns.slot === undefined ? times : null;
    const payment = { columns, row, plan, times: own, ...payCode };
    const kind = payCode.meaning?.kind;
    // "Present" and "Dentist" aren't what the payslip calls the hours.
    const code = plan.areAbsences && kind === "normal" ? null : payCode.code;
    return besideAbsence(payment, kind === "ignore" ? [] : entriesOf({ ...payment, code }));
  });
}
