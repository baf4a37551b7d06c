import { deserialize, serialize } from "bson";
import { DatabaseError } from "../errors.ts";
import type { Document } from "./value.ts";

/** Documents travel and are kept as BSON: a length, then for each field its type, name and value. */
export const MAX_DOCUMENT_BYTES = 16 * 1024 * 1024;

/**
 * Don't promote 64-bit integers, binaries or regular expressions to JavaScript types: they wouldn't
 * round-trip.
 */
const decoding = { promoteLongs: false, promoteBuffers: false, bsonRegExp: true };

export function decode(bytes: Uint8Array): Document {
  return deserialize(bytes, decoding);
}

export function encode(document: Document): Buffer {
  let bytes: Uint8Array;
  try {
    bytes = serialize(document, { ignoreUndefined: false });
  } catch (error) {
    if (!(error instanceof RangeError)) throw error;
    throw new DatabaseError("BSONObjectTooLarge", `BSONObj size is invalid: over 16 MB`);
  }
  return Buffer.from(bytes.buffer, bytes.byteOffset, bytes.byteLength);
}

/** How long the values of a type are, where that is fixed. */
const fixedLengths = new Map([
  [0x01, 8], // double
  [0x07, 12], // object id
  [0x08, 1], // boolean
  [0x09, 8], // date
  [0x0a, 0], // null
  [0x10, 4], // 32-bit integer
  [0x11, 8], // timestamp
  [0x12, 8], // 64-bit integer
  [0x13, 16], // decimal
  [0x7f, 0], // MaxKey
  [0xff, 0], // MinKey
]);

const LONG_TEXT = 0x02;
const DOCUMENT = 0x03;
const ARRAY = 0x04;
const BINARY = 0x05;

/**
 * The end offset of the value that starts at `at`. Undefined if the type must be decoded to find its length.
 */
function endOfValue(bytes: Buffer, type: number, at: number): number | undefined {
  const length = fixedLengths.get(type);
  if (length !== undefined) return at + length;
  if (type === LONG_TEXT) return at + 4 + bytes.readInt32LE(at);
  if (type === DOCUMENT || type === ARRAY) return at + bytes.readInt32LE(at);
  if (type === BINARY) return at + 5 + bytes.readInt32LE(at);
  return undefined;
}

const ZERO = Buffer.alloc(1);

/**
 * Only the named top-level fields of an encoded document. To read two fields of a hundred thousand
 * documents this way takes a fifth of the time that decoding them would.
 */
export function decodeFields(bytes: Buffer, names: ReadonlySet<string>): Document {
  const wanted: Buffer[] = [];
  const last = bytes.length - 1;
  for (let at = 4; at < last;) {
    const nameEnd = bytes.indexOf(0, at + 1);
    const end = endOfValue(bytes, bytes.readUInt8(at), nameEnd + 1);
    if (end === undefined) return decode(bytes);
    if (names.has(bytes.toString("utf8", at + 1, nameEnd))) wanted.push(bytes.subarray(at, end));
    at = end;
  }
  const document = Buffer.concat([Buffer.allocUnsafe(4), ...wanted, ZERO]);
  document.writeInt32LE(document.length);
  return decode(document);
}
