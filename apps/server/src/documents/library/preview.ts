import { decodeEntities, endOfTag } from "../htmlText.ts";

const PREVIEW_LENGTH = 200;
/** How much of a text is decoded at once: it can have several megabytes. */
const PIECE_LENGTH = 1_000;
const CUT_ENTITY = /&[^;]{0,5}$/u;
const INLINE_TAG = /^<\/?(?:a|b|code|em|i|mark|s|small|span|strong|sub|sup|u)[\s>]/u;

/** The text at `start`, up to the next tag or to the greatest length. An entity is never cut. */
function textAt(html: string, start: number): string {
  const piece = html.slice(start, start + PIECE_LENGTH);
  const end = piece.indexOf("<");
  if (end >= 0) return piece.slice(0, end);
  return piece.length < PIECE_LENGTH ? piece : piece.replace(CUT_ENTITY, "");
}

/** The first 200 characters of sanitised HTML as plain text. Reads no further than it must. */
export function buildPreview(html: string): string {
  let text = "";
  let index = 0;
  while (index >= 0 && index < html.length && text.length <= PREVIEW_LENGTH) {
    let piece = "";
    if (html.startsWith("<style", index)) {
      index = html.indexOf("</style", index);
    } else if (html[index] === "<") {
      piece = INLINE_TAG.test(html.slice(index, index + 10)) ? "" : " ";
      index = endOfTag(html, index);
    } else {
      const written = textAt(html, index);
      piece = decodeEntities(written);
      index += written.length;
    }
    text = (text + piece).replaceAll(/\s+/gu, " ").trimStart();
  }
  // The cut may fall between the two halves of an emoji.
  return text
    .slice(0, PREVIEW_LENGTH)
    .replace(/\p{Surrogate}$/u, "")
    .trimEnd();
}
