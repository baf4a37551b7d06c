/** The editor writes each template variable as a span: `data-value` is its value, the content its placeholder. */
import { decodeEntities, endOfTag } from "../htmlText.ts";

const ESCAPES: Readonly<Record<string, string>> = { "&": "&amp;", "<": "&lt;", ">": "&gt;" };

function isHighlight(openingTag: string): boolean {
  const classes = /\sclass="([^"]*)"/i.exec(openingTag)?.[1] ?? "";
  return classes.split(/\s/u).includes("variable-highlight");
}

/** A span without a value stays, so that its placeholder remains visible. */
function valueOrSpan(span: string): string {
  const value = decodeEntities(/\sdata-value="([^"]*)"/i.exec(span)?.[1] ?? "");
  return value ? value.replaceAll(/[&<>]/gu, (character) => ESCAPES[character] ?? "") : span;
}

/** Replaces each variable's span by its value as text. One linear pass, whatever the input. */
export function resolveDocumentHighlights(html: unknown): string {
  if (typeof html !== "string") return "";
  const [opening, closing] = [/<span\s/giu, /<\/span>/giu];
  let result = "";
  let copiedUpTo = 0;
  for (let start = opening.exec(html); start; start = opening.exec(html)) {
    const contentStart = endOfTag(html, start.index);
    if (contentStart < 0) break;
    opening.lastIndex = contentStart;
    if (!isHighlight(html.slice(start.index, contentStart))) continue;
    closing.lastIndex = contentStart;
    if (!closing.test(html)) break;
    const span = html.slice(start.index, closing.lastIndex);
    result += html.slice(copiedUpTo, start.index) + valueOrSpan(span);
    copiedUpTo = closing.lastIndex;
    opening.lastIndex = copiedUpTo;
  }
  return result + html.slice(copiedUpTo);
}
