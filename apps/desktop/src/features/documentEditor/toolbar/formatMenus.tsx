/** The contents of the toolbar's formatting menus. */
import { cn } from "@quorvex/ui/cn.ts";
import {
  List,
  ListOrdered,
  ListTree,
  Square,
  TextAlignCenter,
  TextAlignEnd,
  TextAlignJustify,
  TextAlignStart,
} from "lucide-react";
import { useState } from "react";
import { useT } from "../../../shared/i18n/language.tsx";
import { fontFamilies, inlineFamily } from "../fonts.ts";
import { type Alignment, MARKER_OF_SIZE } from "../page/format.ts";
import type { ListKind } from "../page/lists.ts";
import { MAX_COLS, MAX_ROWS } from "../page/tables.ts";
import { texts } from "../texts.ts";
import { Choice, Swatch } from "./ToolMenu.tsx";

/**
 * `selected` may be left out by a menu that has no current value to mark.
 */
interface MenuProps<Value> {
  selected?: Value;
  onSelect: (value: Value) => void;
}

/** `selected` is the font's name; `onSelect` gets its class. */
export function FontMenu({ selected, onSelect }: MenuProps<string>) {
  // The label is compared as text with the font name read from the page, so a font outside
  // `fontFamilies` leaves each row unmarked.
  return fontFamilies.map(({ label, value, preview }) => (
    <Choice key={value} selected={label === selected} onClick={() => onSelect(value)}>
      <span style={{ fontFamily: inlineFamily(value) }}>{preview}</span>
    </Choice>
  ));
}

/**
 * The sizes are the keys of MARKER_OF_SIZE in insertion order, so the menu can't offer a size that
 * the map lacks. A size at the caret that isn't a key marks nothing.
 */
export function FontSizeSelector({ selected, onSelect }: MenuProps<number>) {
  return (
    <div className="grid w-44 grid-cols-2 gap-0.5">
      {[...MARKER_OF_SIZE.keys()].map((size) => (
        <Choice key={size} selected={size === selected} onClick={() => onSelect(size)}>
          {size}pt
        </Choice>
      ))}
    </div>
  );
}

/** Dark enough to read on paper. The first is the document's default. */
const TEXT_COLORS = [
  "#111827",
  "#4b5563",
  "#6b7280",
  "#78350f",
  "#b91c1c",
  "#c2410c",
  "#a16207",
  "#15803d",
  "#0f766e",
  "#1d4ed8",
  "#6d28d9",
  "#be185d",
];

/**
 * Colours are compared as strings, so `selected` has to be written like the entries of
 * TEXT_COLORS, in lowercase with six digits: "#B91C1C" would not match "#b91c1c".
 */
export function ColorPicker({ selected, onSelect }: MenuProps<string>) {
  return (
    <div className="grid grid-cols-4 gap-2 p-1.5">
      {TEXT_COLORS.map((color) => (
        <Swatch
          key={color}
          color={color}
          label={color}
          selected={color === selected}
          onClick={() => onSelect(color)}
        />
      ))}
    </div>
  );
}

/**
 * The first item of a pair is both the value given to `onSelect` and the last part of its text
 * key. The order here is the order in the menu.
 */
const ALIGNMENTS = [
  ["left", TextAlignStart],
  ["center", TextAlignCenter],
  ["right", TextAlignEnd],
  ["justify", TextAlignJustify],
] as const;

export function AlignMenu({ onSelect }: MenuProps<Alignment>) {
  const t = useT(texts);
  return ALIGNMENTS.map(([value, icon]) => (
    <Choice key={value} icon={icon} onClick={() => onSelect(value)}>
      {t(`documentEditor.align.${value}`)}
    </Choice>
  ));
}

/**
 * The two kinds of list share one callback, while the sub-list has its own, as it takes no kind.
 */
export function ListMenu(props: {
  onListSelect: (kind: ListKind) => void;
  onSubListSelect: () => void;
}) {
  const t = useT(texts);
  // The line's negative margin offsets the `p-1.5` that ToolMenu puts around its content, so it
  // runs from edge to edge. The two have to change together.
  return (
    <>
      <Choice icon={List} onClick={() => props.onListSelect("bullet")}>
        {t("documentEditor.list.bullet")}
      </Choice>
      <Choice icon={ListOrdered} onClick={() => props.onListSelect("number")}>
        {t("documentEditor.list.numbered")}
      </Choice>
      <hr className="-mx-1.5 my-1.5" />
      <Choice icon={ListTree} onClick={props.onSubListSelect}>
        {t("documentEditor.list.addSubList")}
      </Choice>
    </>
  );
}

/**
 * Each possible table size, row by row. With 10 columns, index 23 gives floor(23 / 10) + 1 = 3
 * rows and 23 % 10 + 1 = 4 columns. The arrow keys rely on this order.
 */
const SIZES = Array.from({ length: MAX_ROWS * MAX_COLS }, (_, index) => ({
  rows: Math.floor(index / MAX_COLS) + 1,
  cols: (index % MAX_COLS) + 1,
}));
/**
 * How far a key moves within SIZES: one cell sideways, or a whole row up or down.
 */
const ARROW_STEPS: Partial<Record<string, number>> = {
  ArrowLeft: -1,
  ArrowRight: 1,
  ArrowUp: -MAX_COLS,
  ArrowDown: MAX_COLS,
};

/**
 * The cell last pointed at or focused is marked, and the cells up to its row and column light up
 * to show the table's size. Only the marked cell is in the tab order, so Tab stops at the grid
 * once and the arrow keys move inside it. The grid is laid out with a fixed `grid-cols-10`, which
 * must agree with MAX_COLS for ArrowUp and ArrowDown to move straight.
 */
export function TablePicker({ onSelect }: { onSelect: (rows: number, cols: number) => void }) {
  const t = useT(texts);
  const [marked, mark] = useState({ rows: 1, cols: 1 });
  return (
    <div className="flex flex-col gap-2 p-1.5">
      <p className="text-sm font-semibold">{t("documentEditor.table.pickerTitle", marked)}</p>
      <div className="grid grid-cols-10 gap-0.5">
        {SIZES.map(({ rows, cols }, index) => (
          <button
            key={index}
            type="button"
            aria-label={t("documentEditor.table.pickerTitle", { rows, cols })}
            tabIndex={rows === marked.rows && cols === marked.cols ? 0 : -1}
            onPointerEnter={() => mark({ rows, cols })}
            onFocus={() => mark({ rows, cols })}
            onClick={() => onSelect(rows, cols)}
            onKeyDown={({ key, currentTarget }) => {
              // The buttons are siblings in the order of SIZES, so `index` plus a step finds the
              // target: with 10 columns, ArrowDown goes from 23 to 33. Other keys have step 0 and
              // stay on the cell. A step before the first or past the last cell finds no button,
              // and the focus stays. Moving the focus fires `onFocus`, which updates the mark.
              const cells = currentTarget.parentElement?.querySelectorAll("button");
              cells?.[index + (ARROW_STEPS[key] ?? 0)]?.focus();
            }}
            className={cn(
              "size-6 rounded-xs border border-line-strong outline-offset-0",
              rows <= marked.rows && cols <= marked.cols && "border-accent bg-accent-soft",
            )}
          />
        ))}
      </div>
      <p className="flex items-center gap-1.5 text-xs text-muted">
        <Square className="size-3" />
        {t("documentEditor.table.pickerHint")}
      </p>
    </div>
  );
}
