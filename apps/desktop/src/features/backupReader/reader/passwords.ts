/**
 * A stored GovTalk message holds the Government Gateway password. It is masked in the bytes before
 * anything else reads them, so that no dump, sample or search result can show it.
 */
import { printableText } from "./bytes.ts";

const MASK = 0x2a;
const LONGEST_CUT_OFF_VALUE = 256;

/** Between any two characters a backup may have its "~~~03" marker, and 16-bit text has a zero byte. */
const NOISE = String.raw`(?:\n|~\n?~\n?~\n?0\n?3){0,8}`;
const noisy = (word: string) => Array.from(word, (letter) => letter + NOISE).join("");

const TAG = new RegExp(
  String.raw`<${NOISE}(?<closes>/${NOISE})?(?:[\w~\n]{1,40}:${NOISE})?` +
    String.raw`(?:(?<block>${noisy("IDAuthentication")})|${noisy("Value")})(?: [^<>]{0,400})?>`,
  "gu",
);

/** A value without its closing tag ends where the next tag begins. */
function cutOffEnd(text: string, start: number): number {
  const rest = text.slice(start, start + LONGEST_CUT_OFF_VALUE);
  return start + (rest.includes("<") ? rest.indexOf("<") : rest.length);
}

/** A copy in which the content of each `Value` inside `IDAuthentication` is asterisks. */
export function maskPasswords(bytes: Uint8Array): Uint8Array {
  const text = printableText(bytes, 0x0a);
  const masked = bytes.slice();
  let inBlock = false;
  let valueStart: number | null = null;

  for (const { 0: tag, index, groups: { closes, block } = {} } of text.matchAll(TAG)) {
    if (valueStart !== null) {
      masked.fill(MASK, valueStart, closes && !block ? index : cutOffEnd(text, valueStart));
    }
    if (block) inBlock = !closes;
    const opensValue = inBlock && !block && !closes && !tag.endsWith("/>");
    valueStart = opensValue ? index + tag.length : null;
  }
  if (valueStart !== null) masked.fill(MASK, valueStart, cutOffEnd(text, valueStart));
  return masked;
}
