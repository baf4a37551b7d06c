/*
 * Reads the text format at the start of the selection and keeps it in React state. Selection
 * changes and input on the page restart one shared timer, and the styles are read only when it
 * runs out. Until the first read, the default format stands.
 */
import { useEffect, useState } from "react";
import { closest } from "../page/dom.ts";
import { isBold } from "../page/format.ts";
import type { PageEditor } from "../page/pageEditor.ts";

/** Reading styles on every keystroke would slow down typing. */
const READ_DELAY_MS = 120;

const DEFAULT_FORMAT = {
  font: "Arial",
  size: 14,
  color: "#111827",
  bold: false,
  italic: false,
  underline: false,
};
type Format = typeof DEFAULT_FORMAT;

/**
 * Takes the first three numbers and ignores an alpha value: "rgb(185, 28, 28)" becomes "#b91c1c".
 * Padding keeps a channel below 16 at two digits.
 */
function toHex(rgb: string): string {
  const channels = (rgb.match(/\d+/gu) ?? []).slice(0, 3);
  return `#${channels.map((channel) => Number(channel).toString(16).padStart(2, "0")).join("")}`;
}

function formatAt({ startContainer, startOffset, collapsed }: Range): Format {
  // If the range starts in an element, the offset counts child nodes, and the child there is the
  // first one selected. A text node has no children, so the container itself is used.
  let node = (collapsed ? null : startContainer.childNodes[startOffset]) ?? startContainer;
  // Goes down to the first leaf, so that formatting nested inside the selected node is seen.
  if (!collapsed) while (node.firstChild) node = node.firstChild;
  const element = closest(node, "*");
  if (!element) return DEFAULT_FORMAT;
  const style = getComputedStyle(element);
  return {
    font: style.fontFamily.split(",", 1)[0]?.replaceAll('"', "") ?? "",
    size: Math.round(Number.parseFloat(style.fontSize)),
    color: toHex(style.color),
    bold: isBold(element),
    italic: style.fontStyle === "italic",
    underline: closest(element, "u, [style*=underline]") !== null,
  };
}

/** The format at the start of the selection, for the toolbar to show. */
export function useCaretFormat(editor: PageEditor): Format {
  const [format, setFormat] = useState(DEFAULT_FORMAT);
  useEffect(() => {
    const listening = new AbortController();
    let timer: number | undefined;
    const readSoon = () => {
      clearTimeout(timer);
      timer = window.setTimeout(() => setFormat(formatAt(editor.range())), READ_DELAY_MS);
    };
    // The controller itself serves as the options object, because its `signal` property is the
    // option that ties the listener to `abort`.
    document.addEventListener("selectionchange", readSoon, listening);
    editor.page.addEventListener("input", readSoon, listening);
    // Aborting removes both listeners but not a pending timer, which would still read from the old
    // editor.
    return () => {
      listening.abort();
      clearTimeout(timer);
    };
  }, [editor]);
  return format;
}
