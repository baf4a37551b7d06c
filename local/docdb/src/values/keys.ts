import type { Binary, BSONRegExp, ObjectId, Timestamp } from "bson";
import { bytesOf } from "./compare.ts";
import { type NumberValue, remainderOf, toDouble } from "./numbers.ts";
import { type Document, Kind, kindOf, type Value } from "./value.ts";

/**
 * Encodes a value as a string that sorts in the same order as the value, so an index can be a sorted list of
 * strings. A key starts with the kind of its value. No key is a prefix of another, so compound keys are
 * simply concatenated. Every character is one byte, which keeps keys small and fast to compare.
 */
export function keyOf(value: Value): string {
  const kind = kindOf(value);
  const tag = String.fromCharCode(kind);
  switch (kind) {
    case Kind.text:
      return tag + textKey(value as string);
    case Kind.objectId:
      return tag + latin1((value as ObjectId).id);
    case Kind.number:
      return tag + numberKey(value as NumberValue);
    case Kind.date:
      return tag + doubleKey((value as Date).getTime());
    case Kind.boolean:
      return tag + (value === true ? "1" : "0");
    case Kind.array:
      return tag + (value as Value[]).map(keyOf).join("") + END;
    case Kind.document:
      return tag + documentKey(value as Document) + END;
    case Kind.binary:
      return tag + binaryKey(value as Binary);
    case Kind.timestamp: {
      const timestamp = value as Timestamp;
      return tag + doubleKey(timestamp.t) + doubleKey(timestamp.i);
    }
    case Kind.regularExpression: {
      const { pattern, options } = value as BSONRegExp;
      return tag + textKey(pattern) + textKey(options);
    }
    case Kind.null:
    case Kind.minKey:
    case Kind.maxKey:
      return tag;
    default:
      return kind satisfies never;
  }
}

/** The index key of an empty array. It sorts just before the key of null. */
export const EMPTY_ARRAY_KEY = "\u0003";

/** Comes after every key: no key holds a character above 255. */
export const AFTER_ALL_KEYS = "\uffff";

const END = "\0";

function latin1(bytes: Uint8Array): string {
  return Buffer.from(bytes.buffer, bytes.byteOffset, bytes.byteLength).toString("latin1");
}

/** The UTF-8 bytes, terminated by 0x00. Inside the text, 0x00 is escaped as 01 01 and 0x01 as 01 02. */
function textKey(text: string): string {
  if (PLAIN_ASCII.test(text)) return text + END;
  const bytes = Buffer.from(text, "utf8").toString("latin1");
  return bytes.replaceAll("\u0001", "\u0001\u0002").replaceAll("\0", "\u0001\u0001") + END;
}
const PLAIN_ASCII = /^[ -~]*$/;

function documentKey(document: Document): string {
  let key = "";
  for (const name of Object.keys(document)) {
    const value = keyOf(document[name]);
    key += value.charAt(0) + textKey(name) + value;
  }
  return key;
}

function binaryKey(binary: Binary): string {
  const head = Buffer.alloc(5);
  head.writeUInt32BE(binary.position);
  head.writeUInt8(binary.sub_type, 4);
  return latin1(head) + latin1(bytesOf(binary));
}

const double = new Float64Array(1);
const bytes = new Uint8Array(double.buffer);

/** The eight bytes of a double, changed so that their order is the order of the numbers. */
function doubleKey(value: number): string {
  if (Number.isNaN(value)) return "\0\0\0\0\0\0\0\0";
  double[0] = value === 0 ? 0 : value; // 0 and -0 are equal
  const [b0 = 0, b1 = 0, b2 = 0, b3 = 0, b4 = 0, b5 = 0, b6 = 0, b7 = 0] = bytes;
  return b7 < 128
    ? String.fromCharCode(b7 + 128, b6, b5, b4, b3, b2, b1, b0)
    : String.fromCharCode(
        255 - b7,
        255 - b6,
        255 - b5,
        255 - b4,
        255 - b3,
        255 - b2,
        255 - b1,
        255 - b0,
      );
}

/**
 * The key of the nearest double, then a character that says whether the number is less than, equal to or more
 * than that double. Only 64-bit integers and decimals can differ from it; their remainder follows.
 */
function numberKey(value: NumberValue): string {
  if (typeof value === "number") return doubleKey(value) + EQUAL;
  const remainder = remainderOf(value);
  const [first = 0] = remainder;
  const side = first < 0 ? LESS : first > 0 ? MORE : EQUAL;
  return doubleKey(toDouble(value)) + side + remainder.map(doubleKey).join("");
}
const LESS = "\u0001";
const EQUAL = "\u0002";
const MORE = "\u0003";
