import { topBlockOf } from "./blocks.ts";
import { caretAtStart, closest, emptyParagraph, rangeAtEnd, select } from "./dom.ts";

const CARD = "[data-company-card]";

export function firstCard(page: HTMLElement): Element | null {
  return page.querySelector(CARD);
}

/** Replaces the first card, or adds one at the range. Further cards stay as they are. */
export function placeCard(range: Range, page: HTMLElement, card: Element): void {
  const first = firstCard(page);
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

export function removeCard(deleteButton: Element): void {
  const card = deleteButton.closest(`${CARD}, [data-product-card]`);
  if (card?.nextElementSibling instanceof HTMLBRElement) card.nextElementSibling.remove();
  card?.remove();
}
