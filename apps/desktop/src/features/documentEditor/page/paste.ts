/*
 * Replaces a selection in the page with what the clipboard holds and puts the caret behind it. The
 * content is parsed into a body outside the page and cleaned there, so the page changes in one
 * step at the end. Cleaning depends on its order: the editor's own tables and images are noted and
 * its variables become text, then the filter strips the markup, and at last tables, images and
 * variables are built again from what was noted and from the variable source.
 */
import { parseBody } from "../printHtml.ts";
import { BLOCK } from "./blocks.ts";
import { ATOM, caretAfter, create, deleteRange, rangeAtEnd, select, textNodesIn } from "./dom.ts";
import { copyOfOwnImage } from "./images.ts";
import { cleanupPastedFragment, processLists, splitNestedDivs } from "./pasteCleanup.ts";
import { sanitizeHtml } from "./pasteFilter.ts";
import { applyTableStyle, buildTable, tableStyleOf } from "./tables.ts";
import { highlightVariables, VARIABLE, type VariableSource } from "./variables.ts";

/** The header of the Windows clipboard's HTML format, and comments. */
const CLIPBOARD_MARKS =
  /^(?:Version:[\d.]+|(?:Start|End)(?:HTML|Fragment|Selection):\d+|SourceURL:.*)\r?$|<!--[^]*?-->|(?:Start|End)Fragment/gimu;

function parseClipboard(clipboard: DataTransfer): HTMLElement {
  const html = clipboard.getData("text/html");
  const body = parseBody(html.replaceAll(CLIPBOARD_MARKS, ""));
  if (html) return body;
  const lines = clipboard.getData("text/plain").split(/\r?\n/u);
  // A break goes between lines, not after them: two lines give text, `br`, text. Strings are
  // appended as text nodes, so tags in plain text stay visible characters.
  body.append(...lines.flatMap((line, index) => (index > 0 ? [create("br"), line] : [line])));
  return body;
}

function removeComments(body: HTMLElement): void {
  // The parser also makes comments of markup such as `<![if ...]>`, which CLIPBOARD_MARKS doesn't
  // match. A node iterator keeps its place when its current node is removed.
  const comments = document.createNodeIterator(body, NodeFilter.SHOW_COMMENT);
  for (let node = comments.nextNode(); node; node = comments.nextNode()) (node as Comment).remove();
}

function strongToSpan(strong: HTMLElement): void {
  const span = strong.ownerDocument.createElement("span");
  for (const { name, value } of strong.attributes) {
    // The parser accepts attribute names that `setAttribute` may refuse with an exception, so odd
    // names are left out.
    if (/^[a-z][a-z-]*$/u.test(name)) span.setAttribute(name, value);
  }
  const style = span.getAttribute("style") ?? "";
  // A weight that the element sets itself wins, even `font-weight: normal`.
  if (!style.includes("font-weight")) span.setAttribute("style", `${style}; font-weight: bold;`);
  span.append(...strong.childNodes);
  strong.replaceWith(span);
}

function cleanPaste(body: HTMLElement, source: VariableSource): void {
  // These go with their content, because the filter replaces a forbidden element by its text and
  // would leave their code in the letter.
  for (const element of body.querySelectorAll("style, script, title, button")) element.remove();
  removeComments(body);
  for (const variable of body.querySelectorAll(VARIABLE))
    variable.replaceWith(variable.textContent);
  // The filter takes a table's id and classes, and all images. The editor's own are built anew afterwards.
  const ownTables = [...body.querySelectorAll<HTMLTableElement>("table[data-table-id]")].map(
    (table) => ({ table, style: tableStyleOf(table) }),
  );
  const ownImages = [...body.querySelectorAll(".resizable-img-container")].map(
    (container) => [container, copyOfOwnImage(container)] as const,
  );
  // Must run before the filter takes the images: a paragraph that holds just a picture would then
  // count as empty and be removed.
  cleanupPastedFragment(body);
  for (const strong of body.querySelectorAll("strong")) strongToSpan(strong);
  // Must run before processLists, whose `display` and list styles aren't on the filter's list.
  sanitizeHtml(body);
  processLists(body);
  splitNestedDivs(body);
  for (const { table, style } of ownTables) {
    // The cells' nodes are moved, not copied, so image containers inside them can still be
    // replaced below.
    const rows = [...table.rows].map(({ cells }) => [...cells].map((cell) => [...cell.childNodes]));
    const rebuilt = buildTable(rows);
    applyTableStyle(rebuilt, style);
    table.replaceWith(rebuilt);
  }
  for (const [container, image] of ownImages) if (image) container.replaceWith(image);
  // Last, since the filter would strip the attributes of the new spans. Their values come from
  // `source`, not from the pasted markup.
  highlightVariables(body, source);
}

/** The place after everything that can be seen in a block. */
function selectEnd(block: Element): void {
  const atom = [...block.querySelectorAll(ATOM)].at(-1);
  const text = textNodesIn(block).findLast(({ data }) => data.trim());
  // Text inside the atom doesn't count as following it. Without an atom this is false too, and the
  // caret goes to the end of the text or, without text, of the block.
  const isTextLast =
    text &&
    !atom?.contains(text) &&
    atom?.compareDocumentPosition(text) === Node.DOCUMENT_POSITION_FOLLOWING;
  if (atom && !isTextLast) caretAfter(atom);
  else select(rangeAtEnd(text ?? block));
}

export function handlePaste(range: Range, clipboard: DataTransfer, source: VariableSource): void {
  const body = parseClipboard(clipboard);
  cleanPaste(body, source);
  const fragment = new DocumentFragment();
  fragment.append(...body.childNodes);
  // Noted now, because inserting the fragment empties it.
  const last = fragment.lastChild;
  // Returns before the deletion, so a paste that leaves nothing keeps the selected text.
  if (!last) return;
  deleteRange(range).insertNode(fragment);
  if (last instanceof Element && last.matches(BLOCK)) selectEnd(last);
  else caretAfter(last);
}
