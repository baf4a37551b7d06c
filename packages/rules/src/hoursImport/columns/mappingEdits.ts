/** Changes to a column mapping. Each changes one column or one pay code only. */
import type {
  ColumnMapping,
  ImportKind,
  ImportTarget,
  MappedColumn,
  MappedPayCode,
  PayCodeFound,
} from "@quorvex/contracts/hoursImport";
import { haveWeekdays, isDayOfMonth } from "../words/dayHeadings.ts";
import { saysHours } from "../cells/headers.ts";
import { layoutOf } from "../words/guessMapping.ts";
import { isKindUnclear, namedKind, namedMultiplier, namedRate } from "../words/namedKind.ts";
import { isPlainHours, isPricedHours } from "../words/plainHours.ts";
import { KINDS, payCodeKey } from "../cells/vocabulary.ts";
import { isPartUnclear, wholeOf } from "../rows/wholeHours.ts";

export const AMOUNT_KINDS: readonly ImportKind[] = ["bonus", "commission"];

export function columnOf({ columns }: ColumnMapping, source: string): MappedColumn {
  return columns.find((column) => column.source === source) ?? { source, target: "ignore" };
}

/** False for a file that can only be paid at the rates of the records. One of the `emptyColumns` has none. */
export function hasFileRates(
  { columns }: ColumnMapping,
  emptyColumns: readonly string[] = [],
): boolean {
  return columns.some(({ source, target }) => {
    const isPriced = target === "hours" && namedRate(source) !== null;
    return isPriced || (target === "rate" && !emptyColumns.includes(source));
  });
}

/** Pay codes say what the hours of each row are. */
export function hasCodes({ columns, layout }: ColumnMapping): boolean {
  return layout !== "summary" && columns.some(({ target }) => target === "payCode");
}

/** True for "Bank holiday" and "Nights": only the user knows how such hours are paid. */
function isKindUnsaid(mapping: ColumnMapping, source: string): boolean {
  if (hasCodes(mapping)) return isKindUnclear(source);
  const hours = mapping.columns.flatMap((one) => (one.target === "hours" ? one.source : []));
  const isPlain =
    isPlainHours(source, haveWeekdays(hours)) ||
    isDayOfMonth(source, hours) ||
    isPricedHours(source);
  return isKindUnclear(source) || (namedKind(source) === undefined && !isPlain);
}

/** Undefined if several columns have overtime: a sum could be that of all. */
function onlyOvertime({ columns }: ColumnMapping): MappedColumn | undefined {
  const [only, ...others] = columns.filter(
    ({ target, kind, slot }) => target === "hours" && kind === "overtime" && slot === undefined,
  );
  return others.length === 0 ? only : undefined;
}

/** True for hours of overtime whose pay the file has: nobody needs to say how often they count. */
export function hasOwnPay(mapping: ColumnMapping, { source }: Pick<MappedColumn, "source">) {
  return (
    onlyOvertime(mapping)?.source === source &&
    mapping.columns.some(({ target, kind }) => target === "amount" && kind === "overtime")
  );
}

/** The kinds that a column can be given, the default first. Empty if it takes none. */
export function kindsOf(
  mapping: ColumnMapping,
  { target, kind: chosen, source }: MappedColumn,
): readonly ImportKind[] {
  if (target === "amount") {
    // "Extra hours pay", too.
    const mayBeOvertime = (namedKind(source) ?? (saysHours(source) && "overtime")) === "overtime";
    return mayBeOvertime ? ["overtime", ...AMOUNT_KINDS] : AMOUNT_KINDS;
  }
  const isPlain = namedKind(source) === undefined && !isKindUnsaid(mapping, source);
  const hasKind = !hasCodes(mapping) || chosen !== undefined || !isPlain;
  return target === "hours" && hasKind ? KINDS.filter((kind) => !AMOUNT_KINDS.includes(kind)) : [];
}

/** True until the user says what the hours are. */
export function isKindOpen(mapping: ColumnMapping, column: MappedColumn): boolean {
  const hasKinds = column.target === "hours" && kindsOf(mapping, column).length > 0;
  return hasKinds && column.kind === undefined && isKindUnsaid(mapping, column.source);
}

/** A column of overtime that is chosen as hours would else be paid as normal ones, and so would sick days. */
function usualKind(mapping: ColumnMapping, column: MappedColumn): Partial<MappedColumn> {
  const kinds = kindsOf(mapping, column);
  const named = namedKind(column.source);
  const kind = isKindOpen(mapping, { ...column, kind: undefined })
    ? undefined
    : (kinds.find((one) => one === named) ?? kinds[0]);
  const multiplier = kind === "overtime" ? namedMultiplier(column.source) : undefined;
  return { kind, ...(multiplier !== undefined && { multiplier }) };
}

function replacing<Item extends { source: string }>(items: readonly Item[], item: Item): Item[] {
  const index = items.findIndex(({ source }) => source === item.source);
  return index === -1 ? [...items, item] : items.with(index, item);
}

export function withColumn(
  mapping: ColumnMapping,
  source: string,
  patch: Partial<MappedColumn>,
): ColumnMapping {
  const before = columnOf(mapping, source);
  const column = { ...before, ...patch };
  if (column.target !== before.target)
    Object.assign(column, { flag: undefined, ...usualKind(mapping, column) });
  if (column.kind !== before.kind)
    column.multiplier =
      column.kind === "overtime" ? (column.multiplier ?? namedMultiplier(source)) : undefined;
  const columns = replacing(mapping.columns, column);
  // The codes say what the hours are, and one employee has a row for each.
  const hasLines = column.target === "payCode" && columns.every(({ slot }) => slot === undefined);
  const isOther = hasLines && before.target !== "payCode" && mapping.layout === "summary";
  return { ...mapping, columns, ...(isOther && { layout: "lines" }) };
}

interface Inclusion {
  total: string;
  /** Undefined until the user says it, if nothing else does. */
  isIncluded?: boolean;
  isAsked: boolean;
}

/** The column of normal hours that may have the hours of `column`, too, and whether it does. */
export function inclusionOf({ columns }: ColumnMapping, column: MappedColumn): Inclusion | null {
  const { isIncluded: answer, ...unanswered } = column;
  const guessed = wholeOf(unanswered, columns);
  const isNormal = (column.kind ?? "normal") === "normal";
  const whole =
    guessed ?? (isNormal ? undefined : wholeOf({ ...column, isIncluded: true }, columns));
  if (!whole) return null;
  const isAsked = guessed !== undefined && isPartUnclear(column, guessed, columns);
  const isIncluded = answer ?? (isAsked ? undefined : guessed !== undefined);
  return { total: whole.source, isAsked, isIncluded };
}

/**
 * True for overtime of which neither the clerk nor another column says how often it counts: nobody could be paid.
 * In one of the `emptyColumns`, nobody has any.
 */
export function lacksMultiplier(
  mapping: ColumnMapping,
  column: Pick<MappedColumn, "source" | "target" | "kind" | "slot"> &
    Pick<MappedPayCode, "multiplier">,
  emptyColumns: readonly string[] = [],
): boolean {
  const { target, kind, multiplier, slot } = column;
  if (target !== "hours" || kind !== "overtime" || multiplier || slot !== undefined) return false;
  if (emptyColumns.includes(column.source)) return false;
  const { columns } = mapping;
  const rates = columns.filter((other) => other.target === "rate");
  const isSaid =
    hasOwnPay(mapping, column) ||
    rates.length > 1 ||
    rates.some(({ source }) => namedKind(source) === "overtime") ||
    columns.some((other) => other.target === "multiplier");
  return !isSaid;
}

/** True until somebody says whether a total has the hours of the column. In one of the `emptyColumns`, nobody has any. */
export function isInclusionOpen(
  mapping: ColumnMapping,
  column: MappedColumn,
  emptyColumns: readonly string[],
): boolean {
  const inclusion = inclusionOf(mapping, column);
  const isOpen = inclusion !== null && inclusion.isIncluded === undefined;
  return isOpen && !emptyColumns.includes(column.source);
}

/**
 * Columns that leave nothing to ask: nobody has any hours there, or only people with a salary, which has no rate that overtime could
 * multiply.
 */
export function settledColumns(
  { columns }: ColumnMapping,
  { emptyColumns, areSalaried }: { emptyColumns: readonly string[]; areSalaried?: true },
): readonly string[] {
  if (!areSalaried || columns.some(({ target }) => target === "rate")) return emptyColumns;
  const overtime = columns
    .filter(({ kind, source }) => kind === "overtime" && namedRate(source) === null)
    .map(({ source }) => source);
  return [...emptyColumns, ...overtime];
}

/** True while a question about a column has no answer. */
export function lacksAnswer(mapping: ColumnMapping, emptyColumns: readonly string[] = []): boolean {
  return mapping.columns.some((column) => {
    const isOpen = isInclusionOpen(mapping, column, emptyColumns);
    return isOpen || isKindOpen(mapping, column) || lacksMultiplier(mapping, column, emptyColumns);
  });
}

/** One row a shift needs a column with the day, which not every clock writes. */
export function withPossibleLayout(mapping: ColumnMapping): ColumnMapping {
  const { layout, columns } = mapping;
  const isRefused = layout === "shift" && columns.every(({ target }) => target !== "date");
  return isRefused ? { ...mapping, layout: layoutOf(columns) } : mapping;
}

/** Whoever checks the hours has seen these answers beside the columns. */
export function withInclusions(mapping: ColumnMapping): ColumnMapping {
  const columns = mapping.columns.map((column) => {
    const inclusion = inclusionOf(mapping, column);
    return inclusion ? { ...column, isIncluded: inclusion.isIncluded } : column;
  });
  return { ...mapping, columns };
}

export function payCodeOf({ payCodes }: ColumnMapping, source: string): MappedPayCode | undefined {
  return payCodes.find((code) => payCodeKey(code.source) === payCodeKey(source));
}

/** True for a pay code without a kind, and for overtime of which nobody says how often it counts. */
export function isCodeOpen(
  mapping: ColumnMapping,
  { source, areRatesMultiplied }: Omit<PayCodeFound, "rows">,
): boolean {
  const code = payCodeOf(mapping, source);
  if (!code) return true;
  const has = (...wanted: ImportTarget[]) =>
    mapping.columns.some(({ target }) => wanted.includes(target));
  const hasRates = areRatesMultiplied && has("rate");
  // A file of amounts has no hours that could be multiplied.
  return (
    has("hours", "start") && !hasRates && lacksMultiplier(mapping, { ...code, target: "hours" })
  );
}

/** True while hours with one of the file's pay codes couldn't be paid. */
export function lacksCodes(mapping: ColumnMapping, codes: readonly PayCodeFound[]): boolean {
  return hasCodes(mapping) && codes.some((code) => isCodeOpen(mapping, code));
}

export function withPayCode(mapping: ColumnMapping, code: MappedPayCode): ColumnMapping {
  const before = payCodeOf(mapping, code.source);
  const source = before?.source ?? code.source;
  const named = before?.kind === "overtime" ? undefined : namedMultiplier(source);
  const multiplier = code.kind === "overtime" ? (code.multiplier ?? named) : undefined;
  return {
    ...mapping,
    payCodes: replacing(mapping.payCodes, { source, kind: code.kind, multiplier }),
  };
}
