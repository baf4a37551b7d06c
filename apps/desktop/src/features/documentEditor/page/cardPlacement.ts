import { topBlockOf } from "./blocks.ts";
import { caretAtStart, closest, emptyParagraph, rangeAtEnd, select } from "./dom.ts";

const CARD = "[data-company-card]";

/** Replaces the first card, or adds one at the range. Further cards stay as they are. */
export function placeCard(range: Range, page: HTMLElement, card: Element): void {
  const first = page.querySelector(CARD);
  if (first) {
    first.replaceWith(card);
    return select(
      rangeAtEnd(card.nextElementSibling?.matches("p") ? card.nextElementSibling : card),
    );
  }
  range.collapse(false);
  // A card is a block of its own: it goes below a table or a list, not into it.
  const outer = closest(range.endContainer, "td, th, li") && topBlockOf(range.endContainer, page);
  if (outer) outer.after(card);
  else range.insertNode(card);
  const next = emptyParagraph();
  card.after(next);
  caretAtStart(next);
}

/** True if the first card was drawn from another template. Each template has its own class list. */
export function hasCardOfOtherType(page: HTMLElement, card: Element): boolean {
  const first = page.querySelector(CARD);
  return first !== null && first.className !== card.className;
}

export function removeCard(deleteButton: Element): void {
  const card = deleteButton.closest(`${CARD}, [data-product-card]`);
  if (card?.nextElementSibling instanceof HTMLBRElement) card.nextElementSibling.remove();
  card?.remove();
}
