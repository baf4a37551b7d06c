import { ATOM, caretAtStart, closest, create, rangeAtEnd } from "./dom.ts";

export const MAX_ROWS = 8;
export const MAX_COLS = 10;

export const BORDER_STYLES = [
  { value: "border-solid", labelKey: "solid" },
  { value: "border-dashed", labelKey: "dashed" },
  { value: "border-dotted", labelKey: "dotted" },
  { value: "border-double", labelKey: "double" },
  { value: "border-none", labelKey: "none" },
] as const;

export const BORDER_WIDTHS = [
  { value: "border", label: "1 px" },
  { value: "border-2", label: "2 px" },
  { value: "border-4", label: "4 px" },
] as const;

/** The app's theme has no stock palette, so `BORDER_CSS` gives these classes their stock colours. */
export const BORDER_COLORS = [
  { value: "border-blue-500", color: "oklch(62.3% 0.214 259.815)", labelKey: "blue" },
  { value: "border-green-500", color: "oklch(72.3% 0.219 149.579)", labelKey: "green" },
  { value: "border-red-500", color: "oklch(63.7% 0.237 25.331)", labelKey: "red" },
  { value: "border-yellow-400", color: "oklch(85.2% 0.199 91.936)", labelKey: "yellow" },
  { value: "border-orange-400", color: "oklch(75% 0.183 55.934)", labelKey: "orange" },
  { value: "border-purple-400", color: "oklch(71.4% 0.203 305.504)", labelKey: "purple" },
  { value: "border-gray-400", color: "oklch(70.7% 0.022 261.325)", labelKey: "gray" },
  { value: "border-slate-700", color: "oklch(37.2% 0.044 257.287)", labelKey: "slate" },
  { value: "border-sky-400", color: "oklch(74.6% 0.16 232.661)", labelKey: "sky" },
] as const;

export const BORDER_CSS = BORDER_COLORS.map(
  ({ value, color }) => `.page-content .${value} { border-color: ${color}; }`,
).join("\n");

export interface TableStyle {
  borderStyle: string;
  borderWidth: string;
  borderColor: string;
}

const STYLE_CLASSES = [
  "border-hidden",
  ...[...BORDER_STYLES, ...BORDER_WIDTHS, ...BORDER_COLORS].map(({ value }) => value),
];
const FIRST_BORDER = "border-solid border border-gray-400";
const TABLE_CLASSES = "relative my-2 w-full table-fixed border-collapse bg-white text-[11pt]";
const CELL_CLASSES = "h-8 min-w-10 bg-white px-2 py-1 align-top";

export function tableStyleOf(table: Element): TableStyle {
  const find = (options: readonly { value: string }[]) =>
    options.find(({ value }) => table.classList.contains(value))?.value;
  return {
    borderStyle: find(BORDER_STYLES) ?? "border-solid",
    borderWidth: find(BORDER_WIDTHS) ?? "border",
    borderColor: find(BORDER_COLORS) ?? "border-blue-500",
  };
}

export function applyTableStyle(table: HTMLTableElement, style: Partial<TableStyle>): void {
  const chosen = [style.borderStyle, style.borderWidth, style.borderColor];
  for (const element of [table, ...[...table.rows].flatMap(({ cells }) => [...cells])]) {
    element.classList.remove(...STYLE_CLASSES);
    element.classList.add(...chosen.filter((name) => name !== undefined));
  }
}

function newTableId(): string {
  const digits = Array.from({ length: 9 }, () => Math.floor(Math.random() * 36).toString(36));
  return `tbl-${digits.join("")}`;
}

/** A table with a cell for each entry. A cell without content gets an empty line. */
export function buildTable(contents: Node[][][]): HTMLTableElement {
  const cellOf = (content: Node[]) =>
    create(
      "td",
      { class: `${CELL_CLASSES} ${FIRST_BORDER}`, contenteditable: "true" },
      ...(content.length > 0 ? content : [create("span", {}, create("br"))]),
    );
  const rows = contents.map((cells) => create("tr", {}, ...cells.map(cellOf)));
  const attributes = { class: `${TABLE_CLASSES} ${FIRST_BORDER}`, "data-table-id": newTableId() };
  return create("table", attributes, create("tbody", {}, ...rows));
}

export function insertTableAtCaret(range: Range, rows: number, columns: number): void {
  const emptyRow = () => Array.from({ length: columns }, () => []);
  const table = buildTable(Array.from({ length: rows }, emptyRow));
  // A card is redrawn when the company changes, which would take the table with it.
  const card = closest(range.endContainer, ".company-card");
  range.collapse(false);
  if (card) card.after(table);
  else range.insertNode(table);
  caretAtStart(table.querySelector("span") ?? table);
}

/**
 * Where Tab takes the caret from a table's cell: to the next cell, and from the last one to what
 * follows the table. Null elsewhere: there Tab leaves the page, as the keyboard needs a way out.
 */
export function tabTarget(range: Range, isBackwards: boolean): Range | null {
  const cell = closest(range.startContainer, "td, th") as HTMLTableCellElement | null;
  const table = cell?.closest("table");
  if (!cell || !table) return null;
  const cells = [...table.rows].flatMap((row) => [...row.cells]);
  const next = cells[cells.indexOf(cell) + (isBackwards ? -1 : 1)];
  if (next || isBackwards) return next ? rangeAtEnd(lastLineOf(next)) : null;
  const below = table.nextElementSibling;
  const target = below?.querySelector(":scope > * > tr > :is(td, th)") ?? below;
  return target ? rangeAtEnd(lastLineOf(target)) : null;
}

/** The innermost element at the end, because a new cell holds its empty line in a span. */
function lastLineOf(element: Element): Element {
  const last = element.lastChild;
  const isLine = last instanceof Element && last.firstChild && !last.matches(ATOM);
  return isLine ? lastLineOf(last) : element;
}
