import { caretAtStart, closest, create, isBlank, rangeAtEnd, select } from "./dom.ts";
import { toggle } from "./format.ts";

export type ListKind = "bullet" | "number";

const ITEM_STYLE = { paddingLeft: "5px", verticalAlign: "top", lineHeight: "1.5" };
const ZERO_WIDTH_SPACE = "\u200B";

function styleItem(item: HTMLElement): void {
  item.classList.add("mb-2");
  Object.assign(item.style, ITEM_STYLE);
}

export function handleListSelect(range: Range, page: HTMLElement, kind: ListKind): void {
  toggle(kind === "bullet" ? "insertUnorderedList" : "insertOrderedList", range, page);
  // A pasted list that carries its numbers as text must not get a second set.
  for (const list of page.querySelectorAll<HTMLElement>("ol:not(.NumberListStyle1), ul")) {
    const isNumbered = list.matches("ol");
    list.classList.toggle("list-decimal", isNumbered);
    list.classList.toggle("list-disc", !isNumbered);
    list.classList.add("ml-6");
    const listStyleType = isNumbered ? "decimal" : "disc";
    Object.assign(list.style, { marginLeft: "20px", paddingLeft: "20px", listStyleType });
    for (const item of list.querySelectorAll("li")) styleItem(item);
  }
}

/** Moves the selected text, if any, into a new sub-list. Only a numbered list takes one. */
export function handleSubList(range: Range): void {
  const item = closest(range.startContainer, "li");
  if (!item?.parentElement?.matches("ol")) return;
  // Only this item's text moves, even if the selection goes on.
  if (!item.contains(range.endContainer)) range.setEnd(item, item.childNodes.length);
  const text = range.toString().trim();
  if (text) range.deleteContents();
  const subItem = create("li", { class: "mb-2" }, text || ZERO_WIDTH_SPACE);
  const existing = item.querySelector(":scope > .sublist-container > ol");
  if (existing) existing.append(subItem);
  else {
    // An item without a line of its own would show two numbers side by side.
    if (isBlank(item) && !item.querySelector("br, img")) item.append(create("br"));
    const list = create("ol", { class: "list-decimal ml-6" }, subItem);
    const style = "display: block; width: 100%;";
    item.append(create("span", { class: "sublist-container", style }, list));
  }
  caretAtStart(subItem.firstChild ?? subItem);
}

/** Enter in an empty item of a sub-list. Typing goes on in the list around it. */
export function leaveSubList(item: HTMLElement, outerItem: HTMLElement): void {
  const list = item.parentElement;
  const container = closest(item, ".sublist-container");
  item.remove();
  if (list?.childElementCount === 0) (container ?? list).remove();
  if (!container) return select(rangeAtEnd(outerItem));
  const next = create("li", {}, create("br"));
  styleItem(next);
  outerItem.after(next);
  caretAtStart(next);
}
