/** The hours and amounts that one row of an hours file pays. */
import type {
  ColumnMapping,
  ImportKind,
  ImportLayout,
  ImportMultiplier,
  MappedPayCode,
  RowEntry,
} from "@quorvex/contracts/hoursImport";
import { multiplierFraction, pence } from "../hours/hourLinesPence.ts";
import { type CellHours, parseYesNo, UNSOLVED } from "./cellValues.ts";
import { guessedTarget } from "./guessMapping.ts";
import type { PlacedColumn, RowCells, ShiftClock } from "./rowCells.ts";
import { MAX_PAY_CODE, payCodeKey } from "./vocabulary.ts";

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
  payCodes: ReadonlyMap<string, MappedPayCode>;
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
  return {
    layout: mapping.layout,
    defaultKind: mapping.defaultKind,
    payments: [...payments.values()],
    payCodes: new Map(mapping.payCodes.map((payCode) => [payCodeKey(payCode.source), payCode])),
    fallbackRates: (fallback && payments.get(fallback)?.rates) || [],
  };
}

/** A shift's clock times, as far as they could be parsed, and the columns they came from. */
export interface ShiftTimes extends ShiftClock {
  columns: Partial<Record<"start" | "end" | "breakMinutes", PlacedColumn>>;
}

const MINUTES_IN_DAY = 1_440;
/** No period is longer than a leap year. */
const HOURS_IN_YEAR = 366 * 24;

/**
 * A shift that ends before it starts ends on the next day. A missing start or end is reported, because the
 * shift's hours would otherwise be lost silently.
 */
function clockedHours(
  { start, end, nights, columns }: ShiftTimes,
  row: RowCells,
): CellHours | null {
  if (!columns.start || !columns.end) return null;
  if (start === null || end === null) {
    const blank = [columns.start, columns.end].filter((column) => row.cell(column) === null);
    if (blank.length === 1) row.report("TIME_MISSING", { column: blank[0]?.source });
    return null;
  }
  const length = end - start + Math.max(nights, end < start ? 1 : 0) * MINUTES_IN_DAY;
  // Rotas write a day off as 00:00 to 00:00. Any other such shift was never ended, or lasted the whole day.
  if (length === 0 && start !== 0) {
    row.report("HOURS_IMPOSSIBLE", { hours: 0 });
    return null;
  }
  return { minutes: length - (row.break(columns.breakMinutes) ?? 0) };
}

function areWorked(hours: CellHours, row: RowCells): boolean {
  const length = "centi" in hours ? hours.centi / 100 : hours.minutes / 60;
  if (length >= 0 && length <= HOURS_IN_YEAR) return length > 0;
  row.report("HOURS_IMPOSSIBLE", { hours: Math.round(length * 100) / 100 });
  return false;
}

function isAmountKind(kind: ImportKind): kind is "bonus" | "commission" {
  return kind === "bonus" || kind === "commission";
}

/** The columns of one payment in one row, and what its pay code means. */
interface PaymentInRow {
  columns: PaymentColumns;
  row: RowCells;
  plan: EntryPlan;
  /** The clock times, for the payment that they belong to. */
  shift: ShiftTimes | null;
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

function findHours({ columns, row, plan, shift, meaning }: PaymentInRow): FoundHours[] {
  const kindOf = (column?: PlacedColumn) => meaning?.kind ?? column?.kind ?? plan.defaultKind;
  const found: FoundHours[] = [];
  const add = (hours: CellHours | null, column?: PlacedColumn, isFromClock = false): void => {
    const kind = kindOf(column);
    if (hours && kind !== "ignore") found.push({ kind, hours, column, isFromClock });
  };
  const isClocked = shift !== null && shift.start !== null && shift.end !== null;
  for (const column of columns.hours) {
    const isLeftToClock = isClocked && row.cell(column) === UNSOLVED;
    if (kindOf(column) !== "ignore" && !isLeftToClock) add(row.hours(column), column);
  }
  const areEmpty =
    columns.hours.length > 0 && columns.hours.every((column) => row.cell(column) === null);
  if (found.length === 0 && shift) add(clockedHours(shift, row), undefined, areEmpty);
  return found.filter(({ hours }) => areWorked(hours, row));
}

function ratePenceOf(columns: readonly PlacedColumn[], row: RowCells): number | null {
  for (const column of columns) {
    // Exports write 0 where there is no rate.
    const ratePence = pence(row.number(column, "rate"));
    if (ratePence) return ratePence;
  }
  return null;
}

function isMultiplied(multiplier: ImportMultiplier | null): boolean {
  const times = multiplierFraction(multiplier);
  return times !== null && times.n !== times.d;
}

/** What all entries of a payment have in common. */
type Common = Pick<RowEntry, "nmwExcluded"> & { code: string | null };

/** Normal hours with a multiplier above 1 count as overtime, whatever the file calls them. */
function hoursEntry(
  { kind, hours }: FoundHours,
  ratePence: number | null,
  multiplier: ImportMultiplier | null,
  common: Common,
): RowEntry {
  const paidKind = kind === "normal" && isMultiplied(multiplier) ? "overtime" : kind;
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
  const ratePence = ratePenceOf(columns.rates, row) ?? ratePenceOf(plan.fallbackRates, row);
  const inCell = row.multiplier(columns.multiplier);
  return found.map((one) => {
    const given = meaning?.multiplier ?? one.column?.multiplier ?? null;
    return hoursEntry(one, ratePence, inCell ?? row.multiplier(one.column, given), common);
  });
}

interface FoundAmount {
  kind: Exclude<ImportKind, "ignore">;
  amountPence: number;
  column: PlacedColumn;
  isUnnamed: boolean;
}

function findAmounts({ columns, row, meaning }: PaymentInRow): FoundAmount[] {
  return columns.amounts.flatMap((column) => {
    const named = meaning?.kind ?? column.kind;
    const kind = named ?? "bonus";
    const isUnnamed = named === undefined && guessedTarget(column.source) === "amount";
    if (kind === "ignore") return [];
    const amountPence = pence(row.number(column, "amount")) ?? 0;
    return amountPence > 0 ? [{ kind, amountPence, column, isUnnamed }] : [];
  });
}

function entriesOf(payment: PaymentInRow): RowEntry[] {
  const { columns, row, code } = payment;
  const hours = findHours(payment);
  const worked = hours.filter(({ kind }) => !isAmountKind(kind));
  const amounts = findAmounts(payment);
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
  if (paid.length > 0 && worked.some(({ isFromClock }) => isFromClock)) {
    row.report("HOURS_FROM_CLOCK", {}, "warning");
  }

  const refused = columns.flags.filter((column) => parseYesNo(row.cell(column)) === false);
  const isExcluded = refused.some(({ flag }) => flag === "nmw");
  const common: Common = isExcluded ? { code, nmwExcluded: true } : { code };
  const entries = priceHours(worked, payment, common);
  for (const { kind, amountPence, isUnnamed } of paid) {
    const entry: RowEntry = { kind, ratePence: null, multiplier: null, amountPence, ...common };
    if (isUnnamed) entry.isUnnamed = true;
    entries.push(entry);
  }
  const untaxed = refused.find(({ flag }) => flag !== "nmw");
  if (untaxed && entries.length > 0) row.report("PAYMENT_NOT_TAXED", { column: untaxed.source });
  return entries;
}

export function rowEntries(row: RowCells, plan: EntryPlan, times: ShiftTimes): RowEntry[] {
  return plan.payments.flatMap((columns) => {
    const payCode = payCodeOf(columns, row, plan);
    if (payCode === null || payCode.meaning?.kind === "ignore") return [];
    const shift = columns.slot === undefined ? times : null;
    return entriesOf({ columns, row, plan, shift, ...payCode });
  });
}
