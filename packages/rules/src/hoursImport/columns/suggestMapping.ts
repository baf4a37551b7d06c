/** Where the header row of a file is, and how its columns are to be read until the user says otherwise. */
import type { ColumnMapping, ImportCells, MappedColumn } from "@quorvex/contracts/hoursImport";
import { mappedColumn } from "./cleanMapping.ts";
import { isTimeHeading } from "../words/dayHeadings.ts";
import { GUESSED_NAMES, guessMapping } from "../words/guessMapping.ts";
import { headerInFull, normHeader } from "../cells/headers.ts";
import { COUNTS } from "./idColumn.ts";
import { isTotalPay, namesExtraPay } from "../words/namedKind.ts";
import type { ImportTemplate } from "../cells/template.ts";
import { TEMPLATES } from "./templates.ts";

const ROWS_LOOKED_AT = 10;
/** A title may hold one known word by chance. */
const FEWEST_KNOWN_NAMES = 2;

const KNOWN_NAMES: ReadonlySet<string> = new Set(
  [
    ...GUESSED_NAMES,
    ...TEMPLATES.flatMap(({ columns }) => columns.map(({ header }) => header)),
  ].map(headerInFull),
);

function knownNamesIn(cells: ImportCells): number {
  return cells.filter((cell) => KNOWN_NAMES.has(headerInFull(cell))).length;
}

/** "Basic pay" and "Bonus" are headings, too. But "salary" can stand in place of each week's hours, so it counts once. */
function namesWithPayIn(cells: ImportCells): number {
  const isKnown = (name: string) =>
    KNOWN_NAMES.has(name) || isTotalPay(name) || namesExtraPay(name);
  return [...new Set(cells.map(headerInFull))].filter(isKnown).length;
}

/** True for rows that begin with the headings of hours, or with most of `others`, and go on below them. */
export function looksLikeHours(
  rows: readonly ImportCells[],
  others: readonly string[] = [],
): boolean {
  const wanted = new Set(others.map(normHeader).filter(Boolean));
  const header = rows.findIndex((cells) => {
    const shared = cells.filter((cell) => wanted.has(normHeader(cell)));
    const isSame = shared.length * 2 > wanted.size;
    // Every list of staff has numbers and names.
    const isOfWork = cells.map(String).some((cell) => COUNTS.test(cell) || isTimeHeading(cell));
    return isOfWork && (isSame || knownNamesIn(cells) >= FEWEST_KNOWN_NAMES);
  });
  return (
    header !== -1 && rows.slice(header + 1).some((cells) => cells.some((cell) => cell !== null))
  );
}

/** Exports often begin with a title and the dates that they cover. The first row is 1. */
export function detectHeaderRow(rows: readonly ImportCells[]): number {
  const first = rows.slice(0, ROWS_LOOKED_AT);
  for (const namesIn of [knownNamesIn, namesWithPayIn]) {
    const counts = first.map(namesIn);
    const most = Math.max(...counts);
    if (most >= FEWEST_KNOWN_NAMES) return counts.indexOf(most) + 1;
  }
  // A title has one filled cell, and a line such as "Week commencing" and its date two of many columns.
  const filled = first.map((cells) => cells.filter((cell) => cell !== null).length);
  const widest = Math.max(...filled);
  const found = filled.findIndex((count) => count > 1 && count * 2 > widest);
  return Math.max(found, 0) + 1;
}

export function detectTemplate(headers: readonly string[]): ImportTemplate | null {
  const names = new Set(headers.map(normHeader));
  const qualifying = TEMPLATES.filter(({ detect }) =>
    detect.every((header) => names.has(normHeader(header))),
  );
  return qualifying.toSorted((a, b) => b.detect.length - a.detect.length)[0] ?? null;
}

function withHeader(
  source: string | undefined,
  column: Omit<MappedColumn, "source"> | null,
): MappedColumn[] {
  return source === undefined || column === null ? [] : [mappedColumn({ ...column, source })];
}

export function templateMapping(
  template: ImportTemplate,
  headers: readonly string[],
): ColumnMapping {
  const { key, layout, dateFormat, hoursFormat, payCodes = [], slotRateFallback } = template;
  const byName = new Map(headers.map((header) => [normHeader(header), header]));
  const listed = template.columns.flatMap((column) =>
    withHeader(byName.get(normHeader(column.header)), column),
  );
  const read = headers.flatMap((header) =>
    withHeader(header, template.readHeader?.(header) ?? null),
  );
  return {
    template: key,
    layout,
    format: { dateFormat, hoursFormat, decimal: "dot", headerRow: 1 },
    columns: [...listed, ...read],
    payCodes: payCodes.map((payCode) => ({ ...payCode })),
    defaultKind: "normal",
    ...(slotRateFallback && { slotRateFallback: { ...slotRateFallback } }),
  };
}

export interface SuggestedMapping {
  template: string | null;
  beta: boolean;
  mapping: ColumnMapping;
}

export function suggest(headers: readonly string[], headerRow = 1): SuggestedMapping {
  const template = detectTemplate(headers);
  const mapping = template ? templateMapping(template, headers) : guessMapping(headers);
  return {
    template: template?.key ?? null,
    beta: template?.beta === true,
    mapping: { ...mapping, format: { ...mapping.format, headerRow } },
  };
}
