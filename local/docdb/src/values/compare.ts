import type { Binary, BSONRegExp, ObjectId, Timestamp } from "bson";
import { compareNumbers, type NumberValue } from "./numbers.ts";
import { type Document, Kind, kindOf, type Value } from "./value.ts";

/**
 * A total order over all values: negative if `a` sorts before `b`, zero if equal, positive if after. A
 * missing value counts as null.
 */
export function compare(a: Value, b: Value): number {
  if (a === b) return 0;
  const kind = kindOf(a);
  const otherKind = kindOf(b);
  if (kind !== otherKind) return kind - otherKind;
  switch (kind) {
    case Kind.number:
      return compareNumbers(a as NumberValue, b as NumberValue);
    case Kind.text:
      return compareTexts(a as string, b as string);
    case Kind.boolean:
      return a === true ? 1 : -1;
    case Kind.date:
      return (a as Date).getTime() - (b as Date).getTime();
    case Kind.objectId:
      return Buffer.compare((a as ObjectId).id, (b as ObjectId).id);
    case Kind.array:
      return compareArrays(a as Value[], b as Value[]);
    case Kind.document:
      return compareDocuments(a as Document, b as Document);
    case Kind.binary:
      return compareBinaries(a as Binary, b as Binary);
    case Kind.timestamp:
      return (a as Timestamp).compare(b as Timestamp);
    case Kind.regularExpression:
      return compareExpressions(a as BSONRegExp, b as BSONRegExp);
    case Kind.null:
    case Kind.minKey:
    case Kind.maxKey:
      return 0;
    default:
      return kind satisfies never;
  }
}

export function equal(a: Value, b: Value): boolean {
  return compare(a, b) === 0;
}

/** Like `compare`, but a missing value sorts before null, as it does in expressions. */
export function compareWithMissing(a: Value, b: Value): number {
  if (a !== undefined && b !== undefined) return compare(a, b);
  if (a === b) return 0;
  const other = kindOf(a ?? b) === Kind.minKey ? 1 : -1;
  return a === undefined ? other : -other;
}

/** The order of the UTF-8 bytes, which differs from JavaScript's where surrogates are involved. */
function compareTexts(a: string, b: string): number {
  const length = Math.min(a.length, b.length);
  for (let i = 0; i < length; i++) {
    const x = a.charCodeAt(i);
    const y = b.charCodeAt(i);
    if (x !== y) return x < 0xd800 || y < 0xd800 ? x - y : codePointRank(x) - codePointRank(y);
  }
  return a.length - b.length;
}

/** Puts surrogates, which stand for code points above U+FFFF, behind U+E000 to U+FFFF. */
function codePointRank(codeUnit: number): number {
  return codeUnit >= 0xe000 ? codeUnit - 0x800 : codeUnit + 0x2000;
}

function compareArrays(a: Value[], b: Value[]): number {
  const length = Math.min(a.length, b.length);
  for (let i = 0; i < length; i++) {
    const order = compare(a[i], b[i]);
    if (order !== 0) return order;
  }
  return a.length - b.length;
}

/** Field by field, in the order they are written: the kind first, then the name, then the value. */
function compareDocuments(a: Document, b: Document): number {
  const names = Object.keys(a);
  const otherNames = Object.keys(b);
  for (const [i, name] of names.entries()) {
    const otherName = otherNames[i];
    if (otherName === undefined) return 1;
    const order =
      kindOf(a[name]) - kindOf(b[otherName]) ||
      compareTexts(name, otherName) ||
      compare(a[name], b[otherName]);
    if (order !== 0) return order;
  }
  return names.length - otherNames.length;
}

function compareBinaries(a: Binary, b: Binary): number {
  return (
    a.position - b.position || a.sub_type - b.sub_type || Buffer.compare(bytesOf(a), bytesOf(b))
  );
}

export function bytesOf(binary: Binary): Uint8Array {
  return binary.buffer.subarray(0, binary.position);
}

function compareExpressions(a: BSONRegExp, b: BSONRegExp): number {
  return compareTexts(a.pattern, b.pattern) || compareTexts(a.options, b.options);
}
