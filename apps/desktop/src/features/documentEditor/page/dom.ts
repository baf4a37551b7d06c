/** Small helpers over nodes, ranges and the window's selection. */

/** Elements that are edited as one character. */
export const ATOM = ".variable-highlight, .resizable-img-container";

export function create<Tag extends keyof HTMLElementTagNameMap>(
  tag: Tag,
  attributes: Record<string, string> = {},
  ...children: (Node | string)[]
): HTMLElementTagNameMap[Tag] {
  const element = document.createElement(tag);
  for (const [name, value] of Object.entries(attributes)) element.setAttribute(name, value);
  element.append(...children);
  return element;
}

export function emptyParagraph(): HTMLElement {
  return create("p", {}, create("br"));
}

/** The nearest match at or above the node, below the page's content element. */
export function closest(node: Node | null, selector: string): HTMLElement | null {
  const element = node instanceof Element ? node : node?.parentElement;
  const found = element?.closest<HTMLElement>(selector);
  return found?.parentElement?.closest(".page-content") ? found : null;
}

export function isBlank(node: Node): boolean {
  return /^[\s\u200B]*$/u.test(node.textContent ?? "");
}

export function hasContent(parent: Element | DocumentFragment): boolean {
  return !isBlank(parent) || parent.querySelector("img, table") !== null;
}

export function textNodesIn(root: Node): Text[] {
  if (root instanceof Text) return [root];
  const walker = document.createTreeWalker(root, NodeFilter.SHOW_TEXT);
  const nodes: Text[] = [];
  while (walker.nextNode()) nodes.push(walker.currentNode as Text);
  return nodes;
}

export function selectedRange(): Range | null {
  const selection = getSelection();
  return selection?.rangeCount ? selection.getRangeAt(0).cloneRange() : null;
}

/** Selecting the same place again would drop a format that waits for the next letters, such as bold. */
export function select(range: Range): void {
  const { startContainer, startOffset, endContainer, endOffset } = range;
  const current = selectedRange();
  const hasSameStart =
    current?.startContainer === startContainer && current.startOffset === startOffset;
  if (hasSameStart && current.endContainer === endContainer && current.endOffset === endOffset)
    return;
  getSelection()?.setBaseAndExtent(startContainer, startOffset, endContainer, endOffset);
}

export function rangeAround(first: Node, last = first): Range {
  const range = new Range();
  range.setStartBefore(first);
  range.setEndAfter(last);
  return range;
}

export function rangeAtEnd(node: Node): Range {
  const range = new Range();
  range.selectNodeContents(node);
  // A caret can't stand behind the line break that holds an empty line open.
  if (node.lastChild instanceof HTMLBRElement) range.setEndBefore(node.lastChild);
  range.collapse(false);
  return range;
}

export function caretAtStart(node: Node): void {
  getSelection()?.collapse(node, 0);
}

export function caretAfter(node: Node): void {
  const range = rangeAround(node);
  range.collapse(false);
  select(range);
}

/** The browser's own editing commands. They work on the window's selection. */
export function browserCommand(name: string, value?: string): void {
  // oxlint-disable-next-line typescript/no-deprecated -- nothing has replaced it for editable HTML
  document.execCommand(name, false, value);
}

/** Deletes the range's content and gives the caret. Across blocks, the browser joins the two ends. */
export function deleteRange(range: Range): Range {
  if (range.collapsed) return range;
  const blockAt = (node: Node) => closest(node, "p, div, h1, h2, h3, h4, h5, h6, li, td, th");
  const block = blockAt(range.startContainer);
  if (block && block === blockAt(range.endContainer)) {
    range.deleteContents();
    return range;
  }
  select(range);
  browserCommand("delete");
  return selectedRange() ?? range;
}

/** Runs `change`, which may move nodes, and selects the same text again. */
export function keepingSelection(change: () => void): void {
  const range = selectedRange();
  const ends = range && [
    pin(range.startContainer, range.startOffset),
    pin(range.endContainer, range.endOffset),
  ];
  change();
  const [start, end] = ends?.map((find) => find()) ?? [];
  if (!start || !end) return;
  const found = new Range();
  found.setStart(...start);
  found.setEnd(...end);
  select(found);
}

/** Remembers a position by its neighbour, because an offset into an element doesn't survive a move. */
function pin(node: Node, offset: number): () => [Node, number] | null {
  const next = node.childNodes[offset];
  const neighbour = next ?? node.lastChild;
  return () => {
    if (neighbour?.parentNode && neighbour.isConnected) {
      const index = [...neighbour.parentNode.childNodes].indexOf(neighbour);
      return [neighbour.parentNode, next ? index : index + 1];
    }
    if (!node.isConnected) return null;
    return [node, Math.min(offset, node instanceof Text ? node.length : node.childNodes.length)];
  };
}
