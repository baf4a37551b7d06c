/** Removes script elements from text, including those that are formed by removing another one. */

const HAS_OPENING = /<script\b/iu;
const HAS_CLOSING = /<\/script>/iu;
const OPENING = "<script";
const CLOSING = "</script>";

function lowerUnit(unit: number): number {
  return unit >= 65 && unit <= 90 ? unit + 32 : unit;
}

function isWordUnit(unit: number): boolean {
  const lower = lowerUnit(unit);
  return (lower >= 97 && lower <= 122) || (unit >= 48 && unit <= 57) || unit === 95;
}

function endsWith(units: Uint16Array, length: number, word: string): boolean {
  if (length < word.length) return false;
  for (let at = 0; at < word.length; at += 1) {
    if (lowerUnit(units[length - word.length + at] ?? 0) !== word.charCodeAt(at)) return false;
  }
  return true;
}

/**
 * Removes everything from "<script" to the next "</script>", repeatedly, in linear time: characters are
 * copied to a buffer, and each closing tag truncates the buffer to its first opening tag.
 */
export function withoutScripts(text: string): string {
  if (!HAS_CLOSING.test(text) || !HAS_OPENING.test(text)) return text;
  const kept = new Uint16Array(text.length);
  let length = 0;
  let firstOpening = -1;
  for (let at = 0; at < text.length; at += 1) {
    const unit = text.charCodeAt(at);
    if (firstOpening < 0 && !isWordUnit(unit) && endsWith(kept, length, OPENING)) {
      firstOpening = length - OPENING.length;
    }
    kept[length] = unit;
    length += 1;
    if (unit === 62 && firstOpening >= 0 && endsWith(kept, length, CLOSING)) {
      length = firstOpening;
      firstOpening = -1;
    }
  }
  return Buffer.from(kept.buffer, 0, length * 2).toString("utf16le");
}
