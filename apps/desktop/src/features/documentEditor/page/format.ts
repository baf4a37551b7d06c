/** Character and paragraph formats. A format goes on a span around a variable, never on it or in it. */
import { inlineFamily } from "../fonts.ts";
import { BLOCK } from "./blocks.ts";
import {
  ATOM,
  browserCommand,
  closest,
  create,
  isBlank,
  rangeAround,
  select,
  selectedRange,
  textNodesIn,
} from "./dom.ts";
import { VARIABLE } from "./variables.ts";

/** Each size with its class for list numbers, written out so that the style sheet's build finds it. */
export const MARKER_OF_SIZE = new Map([
  [8, "[&>li::marker]:text-[8px]"],
  [10, "[&>li::marker]:text-[10px]"],
  [11, "[&>li::marker]:text-[11px]"],
  [12, "[&>li::marker]:text-[12px]"],
  [14, "[&>li::marker]:text-[14px]"],
  [16, "[&>li::marker]:text-[16px]"],
  [18, "[&>li::marker]:text-[18px]"],
  [20, "[&>li::marker]:text-[20px]"],
  [24, "[&>li::marker]:text-[24px]"],
  [28, "[&>li::marker]:text-[28px]"],
  [32, "[&>li::marker]:text-[32px]"],
  [48, "[&>li::marker]:text-[48px]"],
]);
export const BOLD_MARKER = "[&>li::marker]:font-bold";

/** A Unicode noncharacter: no text holds one. */
const STAND_IN = "\uFDD0";

/**
 * The browser's toggles skip or drop what isn't editable. So each variable and image is one ordinary
 * character while the toggle runs, and then takes that character's place again.
 */
export function toggle(name: string, range: Range, page: HTMLElement): void {
  for (const text of textNodesIn(page)) {
    if (text.data.includes(STAND_IN)) text.data = text.data.replaceAll(STAND_IN, "");
  }
  const atoms = [...page.querySelectorAll(ATOM)];
  const isTouched = name.endsWith("List") || !range.collapsed;
  // A toggle at a caret only sets the style of the next typed letters, and selecting again would reset it.
  if (!isTouched || atoms.length === 0) return browserCommand(name);
  for (const atom of atoms) {
    atom.before(STAND_IN);
    atom.remove();
  }
  select(range);
  browserCommand(name);
  const result = selectedRange() ?? range;
  for (let text of textNodesIn(page)) {
    for (let at = text.data.indexOf(STAND_IN); at >= 0; at = text.data.indexOf(STAND_IN)) {
      const standIn = text.splitText(at);
      text = standIn.splitText(1);
      standIn.before(atoms.shift() ?? "");
      standIn.remove();
    }
  }
  page.normalize();
  select(result);
}

/** The selected text, cut at the range's ends, and the variables in it. */
function selectedPieces(range: Range): ChildNode[] {
  const touched = textNodesIn(range.commonAncestorContainer).filter((text) =>
    range.intersectsNode(text),
  );
  const { startContainer, startOffset, endContainer, endOffset } = range;
  return touched.flatMap((text): ChildNode[] => {
    const variable = closest(text, VARIABLE);
    if (variable) return [variable];
    const isBetweenBlocks =
      text.parentElement?.matches("table, thead, tbody, tr, ul, ol") ||
      text.nextElementSibling?.matches(BLOCK);
    if (isBlank(text) && isBetweenBlocks) return [];
    const from = text === startContainer ? startOffset : 0;
    const to = text === endContainer ? endOffset : text.length;
    if (from >= to) return [];
    if (to < text.length) text.splitText(to);
    return [from > 0 ? text.splitText(from) : text];
  });
}

/** Wraps each piece in a new span. The new span is the innermost, so its format shows. */
function wrapSelection(range: Range, spanFor: (piece: ChildNode) => HTMLElement | null): void {
  const pieces = selectedPieces(range).map((piece) => {
    const span = spanFor(piece);
    if (!span) return piece;
    piece.before(span);
    span.append(piece);
    return span;
  });
  if (pieces[0]) select(rangeAround(pieces[0], pieces.at(-1)));
}

function numberedListAt(node: Node): HTMLElement | null {
  const list = closest(node, "li, ol, ul")?.closest<HTMLElement>("ol, ul");
  return list?.matches("ol") ? list : null;
}

export function handleFontSizeSelect(range: Range, size: number): void {
  if (!range.toString().trim()) return;
  const list = numberedListAt(range.commonAncestorContainer);
  wrapSelection(range, () => create("span", { style: `font-size: ${size}px;` }));
  const marker = MARKER_OF_SIZE.get(size);
  if (!list || !marker) return;
  const sizes = [...list.classList].filter((name) => name.startsWith("[&>li::marker]:text-["));
  list.classList.remove(...sizes);
  list.classList.add(marker);
}

export function applyFontFamily(range: Range, fontClass: string): void {
  const attributes = { class: fontClass, style: `font-family: ${inlineFamily(fontClass)};` };
  wrapSelection(range, (piece) => (isBlank(piece) ? null : create("span", attributes)));
}

export function applyColor(range: Range, color: string): void {
  if (range.collapsed) browserCommand("foreColor", color);
  else wrapSelection(range, () => create("span", { style: `color: ${color};` }));
}

export const isBold = (element: Element): boolean =>
  Number(getComputedStyle(element).fontWeight) >= 600;

/** The numbers of a list are bold while the selected item starts in bold. */
export function handleBoldSelect(range: Range, page: HTMLElement): void {
  toggle("bold", range, page);
  const { startContainer, startOffset } = selectedRange() ?? range;
  const item = closest(startContainer.childNodes[startOffset] ?? startContainer, "li");
  const start = item && textNodesIn(item).find((text) => !isBlank(text))?.parentElement;
  if (start) numberedListAt(item)?.classList.toggle(BOLD_MARKER, isBold(start));
}

export function handleItalicSelect(range: Range, page: HTMLElement): void {
  toggle("italic", range, page);
}

export function handleUnderlineSelect(range: Range, page: HTMLElement): void {
  toggle("underline", range, page);
}

export type Alignment = "left" | "center" | "right" | "justify";
const ALIGNED = "p, div, h1, h2, h3, h4, h5, h6, li, blockquote, td, th";

/** The innermost block of every line that the range covers. */
function selectedBlocks(range: Range, page: HTMLElement): Set<HTMLElement> {
  const { startContainer, startOffset, endContainer, endOffset } = range;
  // A triple click ends its selection at the very start of the next block.
  const isOnlyReached = (node: Node) => endOffset === 0 && endContainer.contains(node);
  const covered = [...textNodesIn(page), ...page.querySelectorAll("br, img")].filter(
    (node) => !range.collapsed && range.intersectsNode(node) && !isOnlyReached(node),
  );
  const nodes = [startContainer.childNodes[startOffset] ?? startContainer, ...covered];
  return new Set(nodes.flatMap((node) => closest(node, ALIGNED) ?? []));
}

export function handleAlignSelect(range: Range, page: HTMLElement, alignment: Alignment): void {
  for (const block of selectedBlocks(range, page)) {
    const subItems = block.querySelectorAll<HTMLElement>(".sublist-container li");
    for (const element of [block, ...subItems]) {
      element.style.textAlign = alignment;
      if (!element.matches("li")) continue;
      // A marker outside its item would stay at the left edge.
      element.style.listStylePosition = ["center", "right"].includes(alignment) ? "inside" : "";
    }
  }
}
