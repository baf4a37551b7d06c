/** Removes the empty blocks, wide margins and repeated line breaks that word processors leave. */
import { isBlank } from "./dom.ts";

const MAX_MARGIN_PX = 16;
/**
 * Relative units count as 0 and so are never too wide; `px` has no entry and counts as 1. 12pt
 * gives 15.996 and stays, 13pt gives 17.329 and is narrowed.
 */
const PX_PER_UNIT: Record<string, number> = { pt: 1.333, em: 0, rem: 0, "%": 0 };
const BLOCKS = "p, div, section, article, blockquote";

function isEmptyBlock(node: Node): boolean {
  if (!(node instanceof Element) || !node.matches(BLOCKS)) return false;
  // A block without text still matters when it holds a picture, table or rule.
  return isBlank(node) && !node.querySelector("img, svg, table, hr");
}

const isBlankText = (node: Node): boolean => node instanceof Text && isBlank(node);

function narrowMargins({ style }: HTMLElement): void {
  for (const side of ["top", "bottom", "left", "right"]) {
    // The browser splits the `margin` shorthand into its sides, so `margin: 36pt` is found here
    // four times, as 48 px each.
    const margin = style.getPropertyValue(`margin-${side}`);
    const [, amount, unit = "px"] = /(\d*\.?\d+)(px|pt|em|rem|%)?/u.exec(margin) ?? [];
    const px = Number(amount) * (PX_PER_UNIT[unit] ?? 1);
    // A margin without a number, such as `auto` or none at all, gives NaN, which fails the
    // comparison and is left alone.
    if (px > MAX_MARGIN_PX) style.setProperty(`margin-${side}`, "0.4em");
  }
}

function removeRepeatedBreaks(container: HTMLElement): void {
  for (const lineBreak of container.querySelectorAll("br")) {
    let next = lineBreak.nextSibling;
    // Blank text between two breaks is skipped, so `a<br> <br>b` loses its second break.
    while (next && isBlankText(next)) next = next.nextSibling;
    if (next instanceof HTMLBRElement) next.remove();
  }
}

export function cleanupPastedFragment(container: HTMLElement): void {
  // Removed with their content, whereas the filter would keep the text. The raw string preserves
  // the backslash, without which the colon would start a pseudo-class.
  for (const mark of container.querySelectorAll(String.raw`o\:p, [tagname="o:p"]`)) mark.remove();
  for (const block of container.querySelectorAll(BLOCKS)) if (isEmptyBlock(block)) block.remove();
  for (const element of container.querySelectorAll<HTMLElement>("[style*=margin]")) {
    narrowMargins(element);
  }
  removeRepeatedBreaks(container);
  const isFiller = (node: Node | null) =>
    node && (isBlankText(node) || node instanceof HTMLBRElement);
  // Trims just the container's own ends, after the empty blocks are gone, as these may have hidden
  // further breaks. An empty container ends both loops.
  while (isFiller(container.firstChild)) container.firstChild?.remove();
  while (isFiller(container.lastChild)) container.lastChild?.remove();
}

/** A `div` that only groups other blocks gives way to them. */
export function splitNestedDivs(container: HTMLElement): void {
  // A div qualifies with at least two divs below it at any depth. Outer ones come first.
  const groups = [...container.querySelectorAll("div")].filter(
    (div) => div.getElementsByTagName("div").length > 1,
  );
  const replaced: Element[] = [];
  for (const group of groups) {
    // Blocks that have just been lifted out stay whole, with the groups inside them, so one level
    // is dissolved.
    if (replaced.some((child) => child.contains(group))) continue;
    // A blank text node has no `childElementCount`; the comparison with undefined is false, and it
    // is dropped.
    const isFilled = (node: Node) => !isBlank(node) || (node as Element).childElementCount > 0;
    const children = [...group.children].filter(isFilled);
    if (children.length < 2) continue;
    replaced.push(...children);
    // Takes all filled nodes, not just elements: `<div>intro<div>a</div><div>b</div></div>` keeps
    // its loose "intro" before the two blocks.
    group.replaceWith(...[...group.childNodes].filter(isFilled));
  }
}

/** Some word processors put each item of a numbered list in a list of its own: the numbers become text. */
export function processLists(container: HTMLElement): void {
  // Kept across lists, as the items of one numbering are spread over several. A first-level list
  // that starts at 3 gives "3.", two lower-level items in later lists "3.1." and "3.2.", and the
  // next first-level item starts again at 1 below it.
  let [number, subNumber] = [1, 1];
  const lists = container.querySelectorAll<HTMLOListElement>(
    ".ListContainerWrapper ol.NumberListStyle1",
  );
  for (const list of lists) {
    let nextNumber = list.start;
    // The list's own numbers are switched off, or they would show beside the text labels.
    Object.assign(list.style, {
      margin: "0",
      paddingLeft: "15px",
      listStylePosition: "outside",
      listStyleType: "none",
    });
    for (const item of list.querySelectorAll<HTMLElement>(":scope > li")) {
      const isFirstLevel = item.dataset["leveltext"] === "%1.";
      if (isFirstLevel) [number, subNumber] = [nextNumber++, 1];
      const label = container.ownerDocument.createElement("span");
      label.textContent = isFirstLevel ? `${number}.` : `${number}.${subNumber++}.`;
      label.style.marginRight = "6px";
      const content = container.ownerDocument.createElement("span");
      content.append(...item.childNodes);
      // Side by side, also when the content is a paragraph that fills several lines.
      Object.assign(item.style, { margin: "0", padding: "0", display: "flex", lineHeight: "1.3" });
      item.append(label, content);
    }
  }
}
