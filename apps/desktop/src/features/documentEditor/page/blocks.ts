/** Keeps the page in a shape that an HTML parser reads back unchanged. */
import { create, emptyParagraph, hasContent } from "./dom.ts";

const TEXT_BLOCK = "p, h1, h2, h3, h4, h5, h6";
export const BLOCK = `${TEXT_BLOCK}, div, blockquote, ul, ol, table, hr, pre, section, article`;
const INHERITED = ["font-family", "font-size", "color", "text-align"];

/** A parser moves a block out of a paragraph, so the paragraph is split around it here. */
function liftBlocks(root: HTMLElement): void {
  for (const block of root.querySelectorAll<HTMLElement>(`:is(${TEXT_BLOCK}) :is(${BLOCK})`)) {
    const host = block.parentElement?.closest<HTMLElement>(TEXT_BLOCK);
    if (!host || !root.contains(host)) continue;
    const rest = new Range();
    rest.selectNodeContents(host);
    rest.setStartAfter(block);
    const tail = host.cloneNode() as HTMLElement;
    tail.append(rest.extractContents());
    host.after(block, tail);
    if (block.matches("ul, ol")) {
      for (const name of INHERITED.filter((one) => !block.style.getPropertyValue(one))) {
        block.style.setProperty(name, host.style.getPropertyValue(name));
      }
    }
    for (const half of [host, tail]) {
      if (!hasContent(half) && !half.querySelector(BLOCK)) half.remove();
    }
  }
}

/** Gives every line of text that lies directly in the page its own paragraph. */
function wrapLooseText(root: HTMLElement): void {
  let paragraph: HTMLElement | null = null;
  for (const node of Array.from(root.childNodes)) {
    if (node instanceof Element && (node.matches(BLOCK) || node.querySelector(BLOCK))) {
      paragraph = null;
    } else if (node instanceof HTMLBRElement) {
      if (paragraph) node.remove();
      else wrap(node);
      paragraph = null;
    } else if (paragraph) paragraph.append(node);
    else if (node instanceof Element || /[^ \t\r\n]/u.test(node.textContent ?? "")) {
      paragraph = wrap(node);
    } else node.remove();
  }
}

function wrap(node: ChildNode): HTMLElement {
  const paragraph = create("p");
  node.before(paragraph);
  paragraph.append(node);
  return paragraph;
}

export function tidyBlocks(root: HTMLElement): void {
  liftBlocks(root);
  wrapLooseText(root);
  // Without a paragraph at the end, there is nowhere to type below a table or a card.
  if (root.lastElementChild?.matches("table, .company-card") ?? true) root.append(emptyParagraph());
}

/** The ancestor that lies directly in the page. */
export function topBlockOf(node: Node, page: HTMLElement): Element | undefined {
  return [...page.children].find((child) => child.contains(node));
}
