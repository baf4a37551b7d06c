import { decodeEntities, endOfTag } from "../htmlText.ts";

const PREVIEW_LENGTH = 200;
const INLINE_TAG = /^<\/?(?:a|b|code|em|i|mark|s|small|span|strong|sub|sup|u)[\s>]/u;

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
      const end = html.indexOf("<", index);
      piece = decodeEntities(html.slice(index, end < 0 ? undefined : end));
      index = end;
    }
    text = (text + piece).replaceAll(/\s+/gu, " ").trimStart();
  }
  // The cut may fall between the two halves of an emoji.
  return text
    .slice(0, PREVIEW_LENGTH)
    .replace(/\p{Surrogate}$/u, "")
    .trimEnd();
}
