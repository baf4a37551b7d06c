/** Small tools for scanning sanitised HTML in one pass. A document can be 10 MB long. */

const ENTITIES: Readonly<Record<string, string>> = {
  "&amp;": "&",
  "&quot;": '"',
  "&#39;": "'",
  "&lt;": "<",
  "&gt;": ">",
  "&nbsp;": "\u00A0",
};

/** Decodes the character references that an HTML serialiser writes, each once. */
export function decodeEntities(text: string): string {
  return text.replaceAll(/&(?:amp|quot|#39|lt|gt|nbsp);/gu, (entity) => ENTITIES[entity] ?? entity);
}

/** The index after the tag that starts at `start`, or -1. A ">" in a quoted value doesn't end the tag. */
export function endOfTag(html: string, start: number): number {
  for (let index = start; index < html.length; index += 1) {
    if (html[index] === ">") return index + 1;
    if (html[index] === '"') index = html.indexOf('"', index + 1);
    if (index < 0) break;
  }
  return -1;
}
