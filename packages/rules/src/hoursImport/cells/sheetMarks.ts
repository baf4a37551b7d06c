/** What a spreadsheet shows of its rows beside their values: crossed-out cells, and notes on cells. */

/** As the spreadsheet library gives it. It reads the fonts, but doesn't say which cell has which. */
interface StyledBook {
  Styles?: { Fonts?: { strike?: unknown }[]; CellXf?: { fontId?: number }[] };
  Workbook?: { Sheets?: object[] };
}

/** Gives a part of the file, or an empty text. */
type TextOf = (path: string) => string;

const RELATIONS = "xl/_rels/workbook.xml.rels";
const CELL_WITH_VALUE = /<(?:\w+:)?c\s([^>]*[^>/])>/gu;
const STYLE = /(?:^|\s)s="(\d+)"/u;
const ROW = /(?:^|\s)r="[A-Z]+(\d+)"/u;

const attribute = (tag: string, name: string) =>
  new RegExp(`(?:^|\\s)${name}="([^"]*)"`, "u").exec(tag)?.[1] ?? "";

function sheetPath({ Workbook }: StyledBook, sheet: number, textOf: TextOf): string {
  const { id } = (Workbook?.Sheets?.[sheet] ?? {}) as { id?: string };
  const relations = textOf(RELATIONS).match(/<Relationship\s[^>]*>/gu) ?? [];
  const relation = relations.find((tag) => attribute(tag, "Id") === id) ?? "";
  const target = attribute(relation, "Target");
  return target.startsWith("/") ? target.slice(1) : `xl/${target}`;
}

/** The rows with crossed-out cells, numbered as the spreadsheet does: many offices keep whoever has left in this way. */
export function crossedOutRows(workbook: object, sheet: number, textOf: TextOf): Set<number> {
  const book: StyledBook = workbook;
  const { Fonts = [], CellXf = [] } = book.Styles ?? {};
  const struck = new Set(
    CellXf.flatMap(({ fontId = -1 }, style) => (Fonts[fontId]?.strike ? String(style) : [])),
  );
  const rows = new Set<number>();
  // Only then is the sheet worth a second reading.
  if (struck.size === 0) return rows;
  for (const [, tag = ""] of textOf(sheetPath(book, sheet, textOf)).matchAll(CELL_WITH_VALUE)) {
    if (struck.has(STYLE.exec(tag)?.[1] ?? "")) rows.add(Number(ROW.exec(tag)?.[1]));
  }
  return rows;
}

/** The texts of the notes on a row's cells. */
export function notesOn(row: readonly ({ c?: readonly { t?: string }[] } | undefined)[]): string[] {
  return row.flatMap((cell) => cell?.c ?? []).flatMap(({ t }) => t?.trim() || []);
}

/** Of two columns with one heading, the visible one is meant: people hide last year's salaries, and not this year's. */
export function withHiddenNamed(
  headings: readonly string[],
  isHidden: (column: number) => boolean,
): string[] {
  const visible = new Set(headings.filter((_, column) => !isHidden(column)));
  return headings.map((heading, column) =>
    heading && isHidden(column) && visible.has(heading) ? `${heading} (hidden)` : heading,
  );
}
