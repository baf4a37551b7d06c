/** Measures a JSON text before it is parsed: a small one can become a hundred times as much in memory. */
import { type BodyLimit, MAX_ITEMS, MAX_TEXT } from "@quorvex/contracts/api/route";
import { BodyFault } from "./bodyFault.ts";

const QUOTE = 0x22;
const COMMA = 0x2c;
const BACKSLASH = 0x5c;
const LETTER_U = 0x75;
const [OPEN_LIST, CLOSE_LIST, OPEN_OBJECT, CLOSE_OBJECT] = [0x5b, 0x5d, 0x7b, 0x7d];
const DEEPEST = 100;

/** An open list or object. */
interface Level {
  isObject: boolean;
  items: number;
  /** Where the name of the current field starts and ends. The items of a list have the list's own name. */
  nameFrom: number;
  nameTo: number;
}

/** The length that a text in UTF-8 will have in JavaScript: "\u0131" is one character, and an emoji is two. */
function lengthOf(text: Uint8Array): number {
  let length = 0;
  for (let at = 0; at < text.length; at += 1) {
    const byte = text[at] ?? 0;
    const isContinued = byte >= 0x80 && byte < 0xc0;
    if (!isContinued) length += byte >= 0xf0 ? 2 : 1;
    if (byte === BACKSLASH) at += text[at + 1] === LETTER_U ? 5 : 1;
  }
  return length;
}

/**
 * Returns the number of values: the fields of all objects and the items of all lists, where an empty one counts as
 * one. Throws at the first place that `limit` doesn't allow. `json` must be UTF-8: no byte of a longer character there
 * looks like a bracket, a comma or a quote.
 */
export function measureJson(json: Uint8Array, limit: Omit<BodyLimit, "maxMb">): number {
  const levels: Level[] = [];
  let level: Level = { isObject: false, items: 0, nameFrom: 0, nameTo: 0 };
  let values = 0;
  /** Whether the next text is the name of a field. */
  let isName = false;

  const fieldName = () => Buffer.from(json.subarray(level.nameFrom, level.nameTo)).toString();
  const checkText = (from: number, to: number): void => {
    if (to - from <= MAX_TEXT) return;
    const field = isName ? "" : fieldName();
    const isLong = !limit.longTexts.includes(field) && lengthOf(json.subarray(from, to)) > MAX_TEXT;
    if (isLong) throw new BodyFault("text.too.long", field);
  };
  const addItem = (): void => {
    level.items += 1;
    if (level.isObject || level.items !== MAX_ITEMS + 1) return;
    const field = fieldName();
    if (!limit.longLists.includes(field)) throw new BodyFault("list.too.long", field);
  };
  const open = (isObject: boolean): void => {
    if (levels.length === DEEPEST) throw new BodyFault("entity.too.deep");
    levels.push(level);
    const { nameFrom, nameTo } = level;
    level = { isObject, items: 1, nameFrom, nameTo };
  };

  for (let at = 0; at < json.length; at += 1) {
    const byte = json[at];
    if (byte === QUOTE) {
      const from = at + 1;
      for (at = from; at < json.length && json[at] !== QUOTE; at += 1) {
        if (json[at] === BACKSLASH) at += 1;
      }
      checkText(from, at);
      if (isName) {
        level.nameFrom = from;
        level.nameTo = at;
      }
      isName = false;
    } else if (byte === COMMA || byte === OPEN_OBJECT || byte === OPEN_LIST) {
      values += 1;
      if (values > limit.maxValues) throw new BodyFault("entity.too.large");
      if (byte === COMMA) addItem();
      else open(byte === OPEN_OBJECT);
      isName = level.isObject;
    } else if (byte === CLOSE_OBJECT || byte === CLOSE_LIST) {
      level = levels.pop() ?? level;
      isName = false;
    }
  }
  return values;
}
