/*
 * Reads the link at a selection for the dialog, and later writes the typed address to it. Both
 * steps look for the link in the same way, so an existing one is changed as a whole and keeps its
 * text. Otherwise the selected text becomes a new link.
 */
import { RICH } from "@quorvex/rules/html/profiles";
import { caretAfter, closest, create, deleteRange } from "./dom.ts";

const LINK_CLASSES = "font-medium no-underline hover:underline";

/** The server drops an address without a scheme that it knows. */
export function linkAddress(typed: string): string {
  const address = typed.trim();
  return RICH.href(address) || address === "{{documentLink}}" ? address : `https://${address}`;
}

function anchorAt({ startContainer, startOffset, collapsed }: Range): HTMLElement | null {
  // A selection can start in the parent, just before the link, so the node after its start is
  // tried first. In a text node there is none, and the container itself is used.
  const first = collapsed ? undefined : startContainer.childNodes[startOffset];
  return closest(first ?? startContainer, "a");
}

/** What the link dialog starts with. Inside a link, it is about that whole link. */
export function linkAt(range: Range): { selectedText: string; initialUrl: string } {
  const anchor = anchorAt(range);
  return {
    selectedText: (anchor?.textContent ?? range.toString()).trim(),
    initialUrl: anchor?.getAttribute("href") ?? "",
  };
}

export function insertLinkAtSelection(range: Range, typed: string): void {
  let anchor = anchorAt(range);
  if (!anchor) {
    if (range.collapsed) return;
    // The text must be read before the range is deleted. It is plain text, so formatting inside
    // the selection is lost.
    anchor = create("a", {}, range.toString());
    deleteRange(range).insertNode(anchor);
  }
  anchor.className = LINK_CLASSES;
  anchor.setAttribute("href", linkAddress(typed));
  anchor.setAttribute("target", "_blank");
  anchor.setAttribute("rel", "noopener noreferrer");
  caretAfter(anchor);
}
