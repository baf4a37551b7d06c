/** Changes to a column mapping. Each changes one column or one pay code only. */
import type {
  ColumnMapping,
  ImportKind,
  MappedColumn,
  MappedPayCode,
} from "@quorvex/contracts/hoursImport";
import { guessedTarget } from "@quorvex/rules/hoursImport/guessMapping";
import { normHeader } from "@quorvex/rules/hoursImport/headers";
import { KINDS, payCodeKey } from "@quorvex/rules/hoursImport/vocabulary";

export const AMOUNT_KINDS: readonly ImportKind[] = ["bonus", "commission"];

export function columnOf({ columns }: ColumnMapping, source: string): MappedColumn {
  return columns.find((column) => column.source === source) ?? { source, target: "ignore" };
}

/** The kinds that a column can be given, the default first. Empty if it takes none. */
export function kindsOf(
  { layout }: ColumnMapping,
  { target }: MappedColumn,
): readonly ImportKind[] {
  if (target === "amount") return AMOUNT_KINDS;
  return target === "hours" && layout === "summary"
    ? KINDS.filter((kind) => !AMOUNT_KINDS.includes(kind))
    : [];
}

/** A column of overtime that is chosen as hours would else be paid as normal ones, and so would sick days. */
const KIND_HEADINGS: readonly (readonly [ImportKind, RegExp])[] = [
  ["overtime", /\bo[/.]?t\b|\bover-?\s?time\b|\bfazla mesai/iu],
  ["holiday", /\bhols?\b|\bholidays?\b|\bannual leave\b|\bizin\b/iu],
  ["sick", /\bsick(?:ness)?\b|\bhastal/iu],
  ["commission", /\bcommissions?\b|\bkomisyon/iu],
];

function usualKind(mapping: ColumnMapping, column: MappedColumn): ImportKind | undefined {
  const kinds = kindsOf(mapping, column);
  const [named] = KIND_HEADINGS.find(([, heading]) => heading.test(column.source)) ?? [];
  return kinds.find((kind) => kind === named) ?? kinds[0];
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
    Object.assign(column, { kind: usualKind(mapping, column), flag: undefined });
  if (column.kind !== "overtime" && column.kind !== before.kind) column.multiplier = undefined;
  return { ...mapping, columns: replacing(mapping.columns, column) };
}

const ABBREVIATIONS: Readonly<Record<string, string>> = {
  emp: "employee",
  hrs: "hours",
  no: "number",
  num: "number",
};

/** Adds columns such as "Staff no" and "Total hrs": the server's suggestion knows only the names in full. */
export function withShortNames(mapping: ColumnMapping, headers: readonly string[]): ColumnMapping {
  let found = mapping;
  for (const source of headers) {
    const words = normHeader(source).split(" ");
    const target = guessedTarget(words.map((word) => ABBREVIATIONS[word] ?? word).join(" "));
    const isTaken = found.columns.some((one) => one.target === target || one.source === source);
    if (target && !isTaken) found = withColumn(found, source, { target });
  }
  return found;
}

export function payCodeOf({ payCodes }: ColumnMapping, source: string): MappedPayCode | undefined {
  return payCodes.find((code) => payCodeKey(code.source) === payCodeKey(source));
}

export function withPayCode(mapping: ColumnMapping, code: MappedPayCode): ColumnMapping {
  const source = payCodeOf(mapping, code.source)?.source ?? code.source;
  const multiplier = code.kind === "overtime" ? code.multiplier : undefined;
  return {
    ...mapping,
    payCodes: replacing(mapping.payCodes, { source, kind: code.kind, multiplier }),
  };
}
