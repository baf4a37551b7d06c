import {
  browserCommand,
  caretAtStart,
  closest,
  create,
  deleteRange,
  emptyParagraph,
  hasContent,
  isBlank,
  select,
  textNodesIn,
} from "./dom.ts";
import { leaveSubList } from "./lists.ts";
import type { Command } from "./pageEditor.ts";

const SPLITTABLE = "p, h1, h2, h3, h4, h5, h6, div, blockquote";
const KEPT_ATTRIBUTES = ["class", "style", "dir", "align"];

/** The browser adds the second `br` that a line break at the end of a block needs. */
const breakLine: Command = (range) => {
  range.collapse(true);
  select(range);
  browserCommand("insertLineBreak");
};

const replaceWithLineBreak: Command = (range, page) => breakLine(deleteRange(range), page);

const addFirstParagraph: Command = (_range, page) => {
  const paragraph = emptyParagraph();
  page.prepend(paragraph);
  caretAtStart(paragraph);
};

/** True at the very start of a table or a card that has no line above it to put the caret in. */
function isAtStartOfLeadingBox(range: Range): boolean {
  const box = closest(range.startContainer, ".page-content > :is(table, .company-card)");
  if (!box || box.previousElementSibling || !range.collapsed) return false;
  const before = range.cloneRange();
  before.setStart(box, 0);
  const content = before.cloneContents();
  return isBlank(content) && !content.querySelector("br, .resizable-img-container");
}

const splitBlock: Command = (selected, page) => {
  const range = deleteRange(selected);
  const block = closest(range.startContainer, SPLITTABLE);
  if (!block) return caretAtStart(page.appendChild(emptyParagraph()));
  range.setEnd(block, block.childNodes.length);
  const rest = range.extractContents();
  const next = hasContent(rest) ? document.createElement(block.tagName) : emptyParagraph();
  for (const name of KEPT_ATTRIBUTES) {
    const value = block.getAttribute(name);
    if (value !== null) next.setAttribute(name, value);
  }
  if (hasContent(rest)) {
    rest.normalize();
    const [first] = textNodesIn(rest);
    if (first) first.data = first.data.trimStart();
    next.append(rest);
  }
  if (!hasContent(block) && !block.querySelector("br")) block.replaceChildren(create("br"));
  block.after(next);
  caretAtStart(next);
};

/** What Enter does at the range; null where the browser's own action is right. */
export function enterCommand(range: Range, withShift: boolean): Command | null {
  const item = closest(range.startContainer, "li");
  const outerItem = closest(item?.parentElement ?? null, "li");
  if (item && outerItem && !hasContent(item)) return () => leaveSubList(item, outerItem);
  if (withShift) return breakLine;
  if (item) return null;
  if (isAtStartOfLeadingBox(range)) return addFirstParagraph;
  const block = closest(range.startContainer, `${SPLITTABLE}, td, th`);
  // Splitting here would cut a table or a card in two.
  if (block?.matches("td, th, .company-card, .company-card *")) return replaceWithLineBreak;
  return block ? splitBlock : null;
}
