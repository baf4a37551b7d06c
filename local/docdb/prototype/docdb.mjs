/**
 * Serves a document database over TCP in the MongoDB wire protocol. `start` opens a store, lets
 * `Db` rebuild its collections from it, and listens; each message is cut from the socket and
 * decoded, `Db.exec` runs it, and the answer is framed and written back. A query goes through
 * `Coll.find`, which takes candidate records from an index or a full scan and tests them with the
 * predicate that `compile` made of the filter. A write changes the maps in memory and queues an
 * entry in the store, and the `commit` after the command makes its entries one unit. `cmp` orders
 * values and `key` turns them into strings for maps and indexes, so the two have to agree.
 */
var __require = /* @__PURE__ */ ((x) => typeof require !== "undefined" ? require : typeof Proxy !== "undefined" ? new Proxy(x, {
  get: (a, b) => (typeof require !== "undefined" ? require : a)[b]
}) : x)(function(x) {
  if (typeof require !== "undefined") return require.apply(this, arguments);
  throw Error('Dynamic require of "' + x + '" is not supported');
});

// server.ts
import * as net from "net";

// commands.ts
import { ObjectId as ObjectId2 } from "bson";

// value.ts
import { Long, Decimal128, ObjectId, Binary, Timestamp, BSONRegExp } from "bson";
/**
 * The numbers are the sort order across types: null (5) comes before numbers (10), which come
 * before strings (15). `key` starts its strings with the character of the same number, such as "#"
 * (35) for an ObjectId and "-" (45) for a date, so a change here needs the same change there.
 */
var T = { MIN: 1, EMPTY: 2, NULL: 5, NUM: 10, STR: 15, OBJ: 20, ARR: 25, BIN: 30, OID: 35, BOOL: 40, DATE: 45, TS: 47, RE: 50, REF: 55, CODE: 60, MAX: 127 };
/**
 * Sorts a value into one of the groups of T. JavaScript's own types are settled by `typeof`, BSON
 * classes by their `_bsontype` rather than `instanceof`. Undefined shares the tag of null; callers
 * that must tell a missing field apart test for it first.
 */
function tagOf(v) {
  switch (typeof v) {
    case "number":
    case "bigint":
      return T.NUM;
    case "string":
      return T.STR;
    case "boolean":
      return T.BOOL;
    case "undefined":
      return T.NULL;
  }
  if (v === null) return T.NULL;
  if (Array.isArray(v)) return T.ARR;
  if (v instanceof Date) return T.DATE;
  switch (v._bsontype) {
    case void 0:
      // Values without a BSON type: a Buffer is a Uint8Array and counts as binary, and what is
      // left is a plain document.
      return v instanceof RegExp ? T.RE : v instanceof Uint8Array ? T.BIN : T.OBJ;
    case "ObjectId":
      return T.OID;
    case "Long":
    case "Int32":
    case "Double":
    case "Decimal128":
      return T.NUM;
    case "Binary":
      return T.BIN;
    case "Timestamp":
      return T.TS;
    case "BSONRegExp":
      return T.RE;
    case "MinKey":
      return T.MIN;
    case "MaxKey":
      return T.MAX;
    case "DBRef":
      return T.REF;
    case "Code":
      return T.CODE;
    case "BSONSymbol":
      return T.STR;
  }
  return T.OBJ;
}
/**
 * True for plain documents alone. Dates, ObjectIds, binaries and other BSON values are objects in
 * JavaScript too, and walking into them as if they had fields would be wrong.
 */
var isObj = (v) => typeof v === "object" && v !== null && !Array.isArray(v) && v._bsontype === void 0 && !(v instanceof Date) && !(v instanceof RegExp) && !(v instanceof Uint8Array);
/**
 * Gives a number as `{ c, e }`, meaning c * 10^e with a BigInt c, so that decimals can be computed
 * exactly. "12.50" becomes c 1250, e -2, and "1.5e3" becomes c 15, e 2. Infinities and NaN have no
 * such form and come back as plain numbers, so callers check the type first.
 */
function toDec(v) {
  if (typeof v === "object" && v._bsontype === "Decimal128" || typeof v === "number") {
    const s = String(v);
    const m = /^(-?)(\d*)\.?(\d*)(?:[eE]([+-]?\d+))?$/.exec(s);
    if (!m || m[2] === "" && m[3] === "") return /^-inf/i.test(s) ? -Infinity : /^\+?inf/i.test(s) ? Infinity : NaN;
    return { c: BigInt(m[1] + (m[2] + m[3])), e: (m[4] ? +m[4] : 0) - m[3].length };
  }
  return { c: BigInt(v.toString()), e: 0 };
}
/**
 * The way back from `toDec`. Decimal128 holds 34 significant digits; a longer coefficient is cut
 * to 34 and its exponent raised by the number of digits cut.
 */
function fromDec(d) {
  if (typeof d === "number") return Decimal128.fromString(Number.isNaN(d) ? "NaN" : d > 0 ? "Infinity" : "-Infinity");
  let { c, e } = d;
  let s = (c < 0n ? -c : c).toString();
  if (s.length > 34) {
    const cut = s.length - 34;
    const p = 10n ** BigInt(cut);
    let q = c / p, r = c % p;
    // A BigInt remainder takes the sign of the dividend, so it is made positive before the
    // rounding test. An exact half goes to the even neighbour: 25 cut by one digit gives 2, and 35
    // gives 4.
    if (r < 0n) r = -r;
    if (r * 2n > p || r * 2n === p && q % 2n !== 0n) q += c < 0n ? -1n : 1n;
    c = q;
    e += cut;
    s = (c < 0n ? -c : c).toString();
  }
  return Decimal128.fromString((c < 0n ? "-" : "") + s + (e ? "E" + e : ""));
}
/**
 * Brings two decimals to the smaller exponent so that their coefficients can be compared or added:
 * 1.5 and 2 become 15 and 20 with exponent -1.
 */
function alignDec(a, b) {
  const e = Math.min(a.e, b.e);
  return [a.c * 10n ** BigInt(a.e - e), b.c * 10n ** BigInt(b.e - e), e];
}
/**
 * Compares numbers of different types. Int32 and Double objects become plain numbers first; Long
 * and Decimal128 are compared through BigInt, because a double can't hold each of their digits.
 */
function cmpNum(a, b) {
  if (typeof a === "object" && a._bsontype !== "Decimal128" && a._bsontype !== "Long") a = Number(a);
  if (typeof b === "object" && b._bsontype !== "Decimal128" && b._bsontype !== "Long") b = Number(b);
  if (typeof a === "number" && typeof b === "number") {
    if (a < b) return -1;
    if (a > b) return 1;
    if (a === b) return 0;
    // Reached when at least one side is NaN. NaN equals itself and sorts below the other numbers,
    // which gives sorting a consistent order.
    return Number.isNaN(a) ? Number.isNaN(b) ? 0 : -1 : 1;
  }
  const x = toDec(a), y = toDec(b);
  // One side is infinite or NaN here, so a finite partner can be replaced by 0: Infinity is above
  // it and -Infinity or NaN below it whatever its size.
  if (typeof x === "number" || typeof y === "number") return cmpNum(typeof x === "number" ? x : 0, typeof y === "number" ? y : 0) || 0;
  const [p, q] = alignDec(x, y);
  return p < q ? -1 : p > q ? 1 : 0;
}
var cmpStr = (a, b) => a === b ? 0 : asciiOr(a, b);
/**
 * Compares strings by code point, where JavaScript's own order goes by UTF-16 unit. The two differ
 * for characters beyond U+FFFF, whose surrogates start at 55296 and would sort below units from
 * 57344 up.
 */
function asciiOr(a, b) {
  const n = Math.min(a.length, b.length);
  for (let i = 0; i < n; i++) {
    let x = a.charCodeAt(i), y = b.charCodeAt(i);
    if (x !== y) {
      if (x >= 55296 && y >= 55296) {
        // Swaps the two ranges. U+FFFD (65533) becomes 63485 and the surrogate 55357 of an emoji
        // becomes 63549, so the emoji sorts last, as its code point asks.
        x = x >= 57344 ? x - 2048 : x + 8192;
        y = y >= 57344 ? y - 2048 : y + 8192;
      }
      return x < y ? -1 : 1;
    }
  }
  return a.length < b.length ? -1 : a.length > b.length ? 1 : 0;
}
/**
 * A Binary may own a larger buffer than it uses; `position` marks the end of its content.
 */
var bytesOf = (v) => v instanceof Uint8Array ? v : v.buffer.subarray(0, v.position);
var reStr = (v) => v instanceof RegExp ? [v.source, v.flags] : [v.pattern, v.options];
/**
 * The order of values used by sorting, ranges and equality. Different types are settled by tag
 * alone, so the string "1" comes after the number 9. A missing value equals null here; `cmpX` is
 * the variant that tells them apart.
 */
function cmp(a, b) {
  if (a === b) return 0;
  const ta = tagOf(a), tb = tagOf(b);
  if (ta !== tb) return ta < tb ? -1 : 1;
  switch (ta) {
    case T.NUM:
      return cmpNum(a, b);
    case T.STR:
      return cmpStr(String(a), String(b));
    case T.BOOL:
      // Identical values have returned already, so the two booleans differ and a true `a` is the
      // larger.
      return a ? 1 : -1;
    case T.DATE: {
      const d = a.getTime() - b.getTime();
      return d < 0 ? -1 : d > 0 ? 1 : 0;
    }
    case T.OID:
      return Buffer.compare(a.id, b.id);
    case T.ARR: {
      const n = Math.min(a.length, b.length);
      for (let i = 0; i < n; i++) {
        const c = cmp(a[i], b[i]);
        if (c) return c;
      }
      // The shared elements are equal, so the shorter array comes first: [1, 2] before [1, 2, 0].
      return a.length - b.length;
    }
    case T.OBJ: {
      const ka = Object.keys(a), kb = Object.keys(b), n = Math.min(ka.length, kb.length);
      for (let i = 0; i < n; i++) {
        const x = a[ka[i]], y = b[kb[i]], tx = tagOf(x), ty = tagOf(y);
        // Fields are compared in stored order, by value type first, then name, then value. So { b:
        // 1 } comes before { a: "x" }, because a number sorts before a string. `key` writes the
        // three in the same order.
        if (tx !== ty) return tx < ty ? -1 : 1;
        const c = cmpStr(ka[i], kb[i]) || cmp(x, y);
        if (c) return c;
      }
      return ka.length - kb.length;
    }
    case T.BIN: {
      const x = bytesOf(a), y = bytesOf(b);
      // Length counts first, then subtype, then the bytes. `key` puts the length in front for the
      // same reason.
      return x.length - y.length || (a.sub_type ?? 0) - (b.sub_type ?? 0) || Buffer.compare(x, y);
    }
    case T.TS: {
      const c = a.toUnsigned().compare(b.toUnsigned());
      return c;
    }
    case T.RE: {
      const x = reStr(a), y = reStr(b);
      return cmpStr(x[0], y[0]) || cmpStr(x[1], y[1]);
    }
  }
  // Two values with the same tag and nothing further to compare, such as null and undefined, are
  // equal.
  return 0;
}
var eq = (a, b) => cmp(a, b) === 0;
/**
 * One shared scratch number and a byte view of it. `num8` writes and reads it without a pause, so
 * calls can't disturb each other.
 */
var f64 = new Float64Array(1);
var u8 = new Uint8Array(f64.buffer);
/**
 * Turns a number into eight characters whose string order is the numeric order. The sign and
 * exponent sit in byte 7, so the bytes are written from 7 down to 0.
 */
function num8(n) {
  // Replaces -0 by 0, since the two are equal and need the same key.
  if (n === 0) n = 0;
  f64[0] = n;
  // A negative number has its bits inverted, so that a larger magnitude sorts lower; a positive
  // one gets its top bit set, which puts it above. The leading byte of 1 goes from 3F to BF and
  // that of -1 from BF to 40.
  if (u8[7] & 128) return String.fromCharCode(~u8[7] & 255, ~u8[6] & 255, ~u8[5] & 255, ~u8[4] & 255, ~u8[3] & 255, ~u8[2] & 255, ~u8[1] & 255, ~u8[0] & 255);
  return String.fromCharCode(u8[7] | 128, u8[6], u8[5], u8[4], u8[3], u8[2], u8[1], u8[0]);
}
/**
 * Writes a string for use inside a key, closed by a zero character so that "ab" sorts before "abc"
 * and the next part of the key can't run into it.
 */
function str0(s) {
  if (/[^\x02-\x7f]/.test(s)) {
    // One character per UTF-8 byte. Comparing such strings with `<` follows code point order,
    // which is what `asciiOr` computes.
    s = Buffer.from(s, "utf8").toString("latin1");
    s = s.replace(/[\x00\x01]/g, (c) => c === "\0" ? "" : "");
  }
  return s + "\0";
}
/**
 * Turns a value into a string that serves as map key and index key: values that are equal get the
 * same string, and string order is meant to follow `cmp`. The first character tells the type, and
 * a range scan uses it to stay within one type.
 */
function key(v) {
  const t = tagOf(v);
  switch (t) {
    case T.NUM:
      // The number types share one form, so 5 as an int, a Long or a decimal finds the same
      // record. NaN gets eight zeros, which sort below the form of -Infinity.
      return "\n" + (Number.isNaN(Number(v)) ? "\0\0\0\0\0\0\0\0" : num8(Number(v)));
    case T.STR:
      return "" + str0(String(v));
    case T.BOOL:
      return v ? "(1" : "(0";
    case T.DATE:
      return "-" + num8(v.getTime());
    case T.OID:
      // An ObjectId is 12 bytes long in each case, so it needs no closing character.
      return "#" + Buffer.from(v.id).toString("latin1", 0, 12);
    case T.NULL:
      return "";
    case T.ARR: {
      let s = "";
      for (const e of v) s += key(e);
      return s + "\0";
    }
    case T.OBJ: {
      let s = "";
      for (const k of Object.keys(v)) {
        const e = key(v[k]);
        // The type character goes before the name and the whole value after it, which matches the
        // order of comparison in `cmp`.
        s += e[0] + str0(k) + e;
      }
      return s + "\0";
    }
    case T.BIN: {
      const b = bytesOf(v);
      const l = Buffer.alloc(5);
      // Big-endian, so that comparing the characters compares the lengths.
      l.writeUInt32BE(b.length);
      l[4] = v.sub_type ?? 0;
      return "" + l.toString("latin1") + Buffer.from(b).toString("latin1");
    }
    case T.TS:
      return "/" + num8(v.getHighBitsUnsigned()) + num8(v.getLowBitsUnsigned());
    case T.RE: {
      const r = reStr(v);
      return "2" + str0(r[0]) + str0(r[1]);
    }
  }
  return String.fromCharCode(t) + str0(JSON.stringify(v));
}
/**
 * Copies arrays and plain documents in depth. Dates, ObjectIds and other BSON values are handed on
 * as they are.
 */
function clone(v) {
  if (Array.isArray(v)) return v.map(clone);
  if (isObj(v)) {
    const o = {};
    for (const k of Object.keys(v)) o[k] = clone(v[k]);
    return o;
  }
  return v;
}
/**
 * An error that the client is meant to see. `handle` sends its code, name and message and spreads
 * `extra` into the reply; for a failed write `writeErr` does the same inside the list of write
 * errors. Other exceptions are answered as code 8, UnknownError.
 */
var DbError = class extends Error {
  constructor(code, codeName, message, extra = {}) {
    super(message);
    this.code = code;
    this.codeName = codeName;
    this.extra = extra;
  }
  code;
  codeName;
  extra;
};
var badValue = (m) => new DbError(2, "BadValue", m);
/**
 * Type names and numeric codes that `$type` accepts. "number" isn't listed, since it stands for
 * several types and is handled in `typeTest`.
 */
var typeNames = { double: 1, string: 2, object: 3, array: 4, binData: 5, undefined: 6, objectId: 7, bool: 8, date: 9, null: 10, regex: 11, dbPointer: 12, javascript: 13, symbol: 14, int: 16, timestamp: 17, long: 18, decimal: 19, minKey: -1, maxKey: 127 };
var numToName = Object.fromEntries(Object.entries(typeNames).map(([a, b]) => [b, a]));
function typeName(v) {
  if (v === void 0) return "missing";
  switch (tagOf(v)) {
    case T.NULL:
      return "null";
    case T.STR:
      return "string";
    case T.OBJ:
      return "object";
    case T.ARR:
      return "array";
    case T.BIN:
      return "binData";
    case T.OID:
      return "objectId";
    case T.BOOL:
      return "bool";
    case T.DATE:
      return "date";
    case T.RE:
      return "regex";
    case T.TS:
      return "timestamp";
    case T.MIN:
      return "minKey";
    case T.MAX:
      return "maxKey";
    case T.CODE:
      return "javascript";
    case T.REF:
      return "dbPointer";
    case T.NUM:
      // A plain number doesn't say which BSON type it came from, so it is judged by value: a whole
      // number within 32 bits is "int". 5 is an int, while 2147483648, 1.5 and -0 are doubles.
      return typeof v === "number" ? Number.isInteger(v) && !Object.is(v, -0) && v >= -2147483648 && v <= 2147483647 ? "int" : "double" : v._bsontype === "Long" || typeof v === "bigint" ? "long" : v._bsontype === "Decimal128" ? "decimal" : v._bsontype === "Int32" ? "int" : "double";
  }
  return "object";
}
/**
 * Takes a name, a code or a list of them and checks it at once, so a wrong type fails before a
 * document is looked at. The predicate it returns is false for a missing field.
 */
function typeTest(spec) {
  const names = (Array.isArray(spec) ? spec : [spec]).map((s) => {
    if (s === "number") return "number";
    const n = typeof s === "number" ? numToName[s] : s in typeNames ? s : void 0;
    if (!n) throw badValue(typeof s === "number" ? "Invalid numerical type code: " + s : "Unknown type name alias: " + s);
    return n;
  });
  return (v) => {
    if (v === void 0) return false;
    const n = typeName(v);
    return names.includes(n) || names.includes("number") && tagOf(v) === T.NUM;
  };
}

// coll.ts
import { serialize, deserialize } from "bson";

// expr.ts
import { calculateObjectSize } from "bson";
var err = (code, m) => new DbError(code, "Location" + code, m);
/**
 * The truth rule of expressions: missing, null, false and zero of any number type are false. An
 * empty string and an empty array are true.
 */
var truthy = (v) => !(v === void 0 || v === null || v === false || (typeof v === "number" ? v === 0 : tagOf(v) === T.NUM && Number(v) === 0));
var nil = (v) => v === void 0 || v === null;
/**
 * Reads a path the way expressions do. An array on the way is mapped over its elements and those
 * without the path are left out: "a.b" on { a: [{ b: 1 }, 3, { b: 2 }] } gives [1, 2]. A number in
 * the path isn't taken as an array position, unlike in filters, which use `anyAt`.
 */
function pathOf(v, parts, i = 0) {
  for (; i < parts.length; i++) {
    if (Array.isArray(v)) {
      const out = [];
      for (const e of v) {
        const r = isObj(e) || Array.isArray(e) ? pathOf(e, parts, i) : void 0;
        if (r !== void 0) out.push(r);
      }
      return out;
    }
    if (!isObj(v)) return void 0;
    v = Object.hasOwn(v, parts[i]) ? v[parts[i]] : void 0;
  }
  return v;
}
/**
 * `cmp` for expressions, where a missing value differs from null: MinKey comes first, then
 * missing, then null and the rest.
 */
var cmpX = (a, b) => a === void 0 || b === void 0 ? a === b ? 0 : a === void 0 ? tagOf(b) === T.MIN ? 1 : -1 : tagOf(a) === T.MIN ? -1 : 1 : cmp(a, b);
var isDec = (v) => v?._bsontype === "Decimal128";
/**
 * Adds, subtracts or multiplies two numbers and picks the result type: two plain numbers stay
 * plain, a decimal on either side makes the result a decimal, and whole numbers with a Long among
 * them stay exact.
 */
function arith(op, a, b) {
  if (typeof a === "number" && typeof b === "number") return op === "+" ? a + b : op === "-" ? a - b : a * b;
  if (isDec(a) || isDec(b)) {
    const x = toDec(a), y = toDec(b);
    if (typeof x === "number" || typeof y === "number") {
      // One side is infinite or NaN, so the finite side matters by its sign or by being zero. Its
      // exponent can be dropped.
      const n = (d) => typeof d === "number" ? d : Number(d.c);
      return fromDec(arith(op, n(x), n(y)));
    }
    if (op === "*") return fromDec({ c: x.c * y.c, e: x.e + y.e });
    const [p, q, e] = alignDec(x, y);
    return fromDec({ c: op === "+" ? p + q : p - q, e });
  }
  if ((a._bsontype === "Long" || Number.isInteger(Number(a))) && (b._bsontype === "Long" || Number.isInteger(Number(b)))) {
    const x = BigInt(a.toString()), y = BigInt(b.toString());
    const r = op === "+" ? x + y : op === "-" ? x - y : x * y;
    // A result that leaves the signed 64-bit range becomes a double instead of wrapping around.
    return r >= -(2n ** 63n) && r < 2n ** 63n ? Long.fromBigInt(r) : Number(r);
  }
  return arith(op, Number(a), Number(b));
}
var add = (a, b) => arith("+", a, b);
var mul = (a, b) => arith("*", a, b);
var needNum = (op, v) => {
  if (tagOf(v) !== T.NUM || v === void 0) throw err(16554, `${op} only supports numeric types, not ${typeName(v)}`);
  return v;
};
/**
 * Division on BigInts drops the remainder, so the numerator gets 40 more digits first, beyond the
 * 34 that are kept. 1 / 4 gives 25 followed by 38 zeros with exponent -40, which `trim` shortens
 * to 25 and -2.
 */
function decDiv(a, b) {
  const x = toDec(a), y = toDec(b);
  if (typeof x === "number" || typeof y === "number") return fromDec(Number(String(a)) / Number(String(b)));
  const s = 40;
  return fromDec(trim({ c: x.c * 10n ** BigInt(s) / y.c, e: x.e - y.e - s }));
}
/**
 * Drops trailing zeros behind the decimal point. It changes `d` itself and stops at exponent 0, so
 * that 100 stays 100.
 */
function trim(d) {
  while (d.c !== 0n && d.c % 10n === 0n && d.e < 0) {
    d.c /= 10n;
    d.e++;
  }
  return d;
}
/**
 * Rounds or truncates at a decimal place; a negative place is left of the point. 2.345 at place 2
 * has c 2345 and e -3, so one digit is cut; that is an exact half, and the even 234 stays, giving
 * 2.34. 1250 at place -2 gives 1200 in the same way.
 */
function roundTo(v, place, mode) {
  if (typeof v === "number" && !Number.isFinite(v)) return v;
  const d = toDec(v);
  if (typeof d === "number") return v;
  let c = d.c, e = d.e;
  const cut = -place - e;
  if (cut > 0) {
    const p = 10n ** BigInt(cut);
    let q = c / p;
    const r = c % p;
    const r2 = (r < 0n ? -r : r) * 2n;
    if (mode === "round" && (r2 > p || r2 === p && q % 2n !== 0n)) q += c < 0n ? -1n : 1n;
    c = q;
    e = -place;
  }
  // The result keeps the type of the input for decimals and Longs; the others become plain
  // numbers.
  return isDec(v) ? fromDec({ c, e }) : v?._bsontype === "Long" ? Long.fromBigInt(c * 10n ** BigInt(Math.max(e, 0))) : Number(c + "e" + e);
}
/**
 * Formatters by time zone, kept because building one for each date would be slow. A name that
 * isn't recognised throws before it is stored.
 */
var fmts = /* @__PURE__ */ new Map();
/**
 * Returns how far a zone is ahead of UTC at the given instant, in milliseconds. "+05:30" gives (5
 * * 60 + 30) * 60,000 = 19,800,000.
 */
function offsetMs(d, tz) {
  if (!tz || tz === "UTC" || tz === "GMT" || tz === "Z") return 0;
  const m = /^([+-])(\d\d):?(\d\d)?$/.exec(tz);
  if (m) return (m[1] === "-" ? -1 : 1) * (+m[2] * 60 + +(m[3] ?? 0)) * 6e4;
  let f = fmts.get(tz);
  if (!f) {
    try {
      f = new Intl.DateTimeFormat("en-GB", { timeZone: tz, hourCycle: "h23", year: "numeric", month: "numeric", day: "numeric", hour: "numeric", minute: "numeric", second: "numeric" });
    } catch {
      throw err(40485, `unrecognized time zone identifier: "${tz}"`);
    }
    fmts.set(tz, f);
  }
  const p = {};
  for (const x of f.formatToParts(d)) p[x.type] = +x.value;
  // The wall time is read as if it were UTC, and its distance from the instant is the offset. The
  // formatted parts stop at seconds, so the instant is cut to whole seconds as well.
  return Date.UTC(p.year, p.month - 1, p.day, p.hour, p.minute, p.second) - Math.floor(d.getTime() / 1e3) * 1e3;
}
/**
 * Shifts a date so that its UTC getters show the wall time of the zone. The result is for reading
 * and calendar arithmetic; `fromLocal` turns it back into an instant.
 */
var local = (d, tz) => new Date(d.getTime() + offsetMs(d, tz));
/**
 * The offset depends on the instant, which isn't known yet, so it is looked up twice. For 03:30 in
 * New York on the morning the clocks go forward, the first pass uses -5 hours and gives 08:30 UTC;
 * the second sees -4 hours there and gives 07:30 UTC.
 */
function fromLocal(ms, tz) {
  if (!tz) return new Date(ms);
  let u = ms - offsetMs(new Date(ms), tz);
  u = ms - offsetMs(new Date(u), tz);
  return new Date(u);
}
/**
 * An ObjectId holds the second it was made, and the high half of a Timestamp counts seconds, so
 * both can be read as dates.
 */
var toDateX = (op, v) => {
  if (v instanceof Date) return v;
  if (v?._bsontype === "ObjectId") return v.getTimestamp();
  if (v?._bsontype === "Timestamp") return new Date(v.getHighBitsUnsigned() * 1e3);
  throw err(16006, `can't convert from BSON type ${typeName(v)} to Date`);
};
var doy = (d) => Math.floor((Date.UTC(d.getUTCFullYear(), d.getUTCMonth(), d.getUTCDate()) - Date.UTC(d.getUTCFullYear(), 0, 1)) / 864e5) + 1;
var isoDow = (d) => d.getUTCDay() || 7;
/**
 * Moves to the Thursday of the same Monday-to-Sunday week, because the year of that Thursday is
 * the ISO year. Friday 1 January 2021 moves to 31 December 2020, day 366, which is week 53 of
 * 2020.
 */
function isoWeek(d) {
  const t = new Date(Date.UTC(d.getUTCFullYear(), d.getUTCMonth(), d.getUTCDate() + 4 - isoDow(d)));
  return [t.getUTCFullYear(), Math.ceil(doy(t) / 7)];
}
var p2 = (n, w = 2) => String(n).padStart(w, "0");
/**
 * These read UTC getters, so they expect a date that `local` has shifted. A loop further down
 * makes an expression operator of each entry.
 */
var datePart = {
  $year: (d) => d.getUTCFullYear(),
  $month: (d) => d.getUTCMonth() + 1,
  $dayOfMonth: (d) => d.getUTCDate(),
  $hour: (d) => d.getUTCHours(),
  $minute: (d) => d.getUTCMinutes(),
  $second: (d) => d.getUTCSeconds(),
  $millisecond: (d) => d.getUTCMilliseconds(),
  $dayOfYear: doy,
  $dayOfWeek: (d) => d.getUTCDay() + 1,
  $isoDayOfWeek: isoDow,
  $isoWeek: (d) => isoWeek(d)[1],
  $isoWeekYear: (d) => isoWeek(d)[0],
  // Weeks start on Sunday, and the days before the first Sunday are week 0. Friday 1 January gives
  // (1 + 6 - 5) / 7, rounded down to 0, and the Sunday two days later gives 1.
  $week: (d) => Math.floor((doy(d) + 6 - d.getUTCDay()) / 7)
};
/**
 * `l` supplies the calendar fields and `off` the offset in minutes. For -330 minutes, %z writes
 * "-0530" and %Z writes "-330".
 */
function dateFmt(f, d, tz) {
  const l = local(d, tz), off = offsetMs(d, tz) / 6e4, a = Math.abs(off);
  return f.replace(/%([YmdHMSLjuUVGwzZ%bB])/g, (_, c) => c === "Y" ? p2(l.getUTCFullYear(), 4) : c === "m" ? p2(l.getUTCMonth() + 1) : c === "d" ? p2(l.getUTCDate()) : c === "H" ? p2(l.getUTCHours()) : c === "M" ? p2(l.getUTCMinutes()) : c === "S" ? p2(l.getUTCSeconds()) : c === "L" ? p2(l.getUTCMilliseconds(), 3) : c === "j" ? p2(doy(l), 3) : c === "u" ? "" + isoDow(l) : c === "w" ? "" + (l.getUTCDay() + 1) : c === "U" ? p2(datePart.$week(l)) : c === "V" ? p2(isoWeek(l)[1]) : c === "G" ? p2(isoWeek(l)[0], 4) : c === "z" ? (off < 0 ? "-" : "+") + p2(Math.floor(a / 60)) + p2(a % 60) : c === "Z" ? (off < 0 ? "-" : "+") + a : c === "b" ? l.toLocaleString("en-US", { month: "short", timeZone: "UTC" }) : c === "B" ? l.toLocaleString("en-US", { month: "long", timeZone: "UTC" }) : "%");
}
/**
 * Units of fixed length. Month, quarter and year are left out on purpose of their varying length,
 * and `dateAdd` uses their absence to choose its calendar branch.
 */
var unitMs = { millisecond: 1, second: 1e3, minute: 6e4, hour: 36e5, day: 864e5, week: 6048e5 };
/**
 * Hours and shorter units add elapsed time. Days and weeks are added to the wall time, so 09:00
 * stays 09:00 when the clocks change in between. Months, quarters and years move the month and
 * then limit the day.
 */
function dateAdd(d, unit, n, tz) {
  if (unit === "hour" || unit === "minute" || unit === "second" || unit === "millisecond") return new Date(d.getTime() + n * unitMs[unit]);
  const l = local(d, tz);
  if (unitMs[unit]) return fromLocal(l.getTime() + n * unitMs[unit], tz);
  const months = n * (unit === "year" ? 12 : unit === "quarter" ? 3 : 1);
  const day = l.getUTCDate();
  // The day goes to 1 before the month changes, because the 31st moved into a shorter month would
  // spill over into the one after it.
  l.setUTCDate(1);
  l.setUTCMonth(l.getUTCMonth() + months);
  // Day 0 of the following month is the last day of this one, so 31 January plus one month gives
  // 28 or 29 February.
  l.setUTCDate(Math.min(day, new Date(Date.UTC(l.getUTCFullYear(), l.getUTCMonth() + 1, 0)).getUTCDate()));
  return fromLocal(l.getTime(), tz);
}
/**
 * Rounds a date down to the start of its bin. Bins are counted from 1 January 2000, so bins of
 * several units fall in the same places for each date.
 */
function dateTrunc(d, unit, bin2, tz, startOfWeek = "sunday") {
  const l = local(d, tz);
  const ref = Date.UTC(2e3, 0, 1);
  if (unit === "year" || unit === "quarter" || unit === "month") {
    const w2 = bin2 * (unit === "year" ? 12 : unit === "quarter" ? 3 : 1);
    // Months since January 2000. May 2024 is 292; for quarters, 292 rounded down to a multiple of
    // 3 is 291, which is April 2024.
    const m = (l.getUTCFullYear() - 2e3) * 12 + l.getUTCMonth();
    return fromLocal(Date.UTC(2e3, Math.floor(m / w2) * w2, 1), tz);
  }
  let r = ref;
  if (unit === "week") {
    const want = ["sunday", "monday", "tuesday", "wednesday", "thursday", "friday", "saturday"].findIndex((x) => x.startsWith(startOfWeek.toLowerCase().slice(0, 3)));
    // 1 January 2000 was a Saturday, index 6, so the count starts at the first wanted weekday
    // after it. For Monday, (1 - 6 + 7) % 7 = 2 days, which is 3 January.
    r = ref + (want - 6 + 7) % 7 * 864e5;
  }
  const w = unitMs[unit] * bin2;
  return fromLocal(r + Math.floor((l.getTime() - r) / w) * w, tz);
}
/**
 * Counts the unit boundaries between two dates rather than elapsed time: 31 December to 1 January
 * is one year.
 */
function dateDiff(a, b, unit, tz, sow) {
  const x = local(a, tz), y = local(b, tz);
  if (unit === "year") return y.getUTCFullYear() - x.getUTCFullYear();
  const m = (d) => d.getUTCFullYear() * 12 + d.getUTCMonth();
  if (unit === "month") return m(y) - m(x);
  if (unit === "quarter") return Math.floor(m(y) / 3) - Math.floor(m(x) / 3);
  // Both dates hold wall time already, so they are truncated without a zone. A day is then 24
  // hours long even across a clock change.
  return Math.round((dateTrunc(y, unit, 1, void 0, sow).getTime() - dateTrunc(x, unit, 1, void 0, sow).getTime()) / unitMs[unit]);
}
/**
 * One conversion for `$convert`, the `$to...` operators and date strings. Callers deal with null
 * before they come here. What can't be converted throws code 241, which `$convert` can turn into
 * its `onError` value.
 */
function convert(v, to) {
  const bad = (m) => new DbError(241, "ConversionFailure", m ?? `Unsupported conversion from ${typeName(v)} to ${to} in $convert with no onError value`);
  const t = tagOf(v);
  switch (to) {
    case "string":
      if (t === T.OID) return v.toHexString();
      if (t === T.DATE) return v.toISOString();
      if (t === T.NUM || t === T.STR || t === T.BOOL) return String(v);
      throw bad();
    case "bool":
      // Zero is false and booleans stay as they are; values of the other types are true, the
      // string "false" among them.
      return t === T.NUM ? Number(v) !== 0 : t === T.BOOL ? v : true;
    case "objectId":
      if (t === T.OID) return v;
      if (t === T.STR && /^[0-9a-f]{24}$/i.test(v)) return new ObjectId(v);
      throw bad(t === T.STR ? `Failed to parse objectId '${v}' in $convert with no onError value: Invalid string length for parsing to OID, expected 24 but found ${v.length}` : void 0);
    case "date":
      if (t === T.DATE) return v;
      if (t === T.OID) return v.getTimestamp();
      if (t === T.NUM) return new Date(Math.trunc(Number(v)));
      if (t === T.STR) {
        // A text with a time but no zone is read as UTC, and a bare day as its midnight in UTC, so
        // the result doesn't depend on the machine's zone.
        const d = new Date(/T.*(Z|[+-]\d\d:?\d\d)$/.test(v) ? v : /T/.test(v) ? v + "Z" : v + "T00:00:00Z");
        if (!isNaN(+d)) return d;
        throw bad(`Error parsing date string '${v}'`);
      }
      throw bad();
    case "int":
    case "long":
    case "double":
    case "decimal": {
      // Picks the number to convert, or undefined if there is none. Text must be a whole number
      // for int and long: "12.5" converts to double but not to int. A date gives its milliseconds,
      // except for int.
      let n = t === T.BOOL ? +v : t === T.DATE && to !== "int" ? v.getTime() : t === T.NUM ? v : t === T.STR && /^[+-]?(\d+\.?\d*|\.\d+)(e[+-]?\d+)?$/i.test(v) && (to === "double" || to === "decimal" || /^[+-]?\d+$/.test(v)) ? to === "decimal" ? Decimal128.fromString(v) : to === "long" ? Long.fromString(v) : Number(v) : void 0;
      if (n === void 0) throw bad(t === T.STR ? `Failed to parse number '${v}' in $convert with no onError value` : void 0);
      if (to === "decimal") return isDec(n) ? n : Decimal128.fromString(String(n));
      if (to === "double") return Number(n.toString());
      if (to === "long") return n._bsontype === "Long" ? n : Long.fromBigInt(BigInt(Math.trunc(Number(n.toString()))));
      n = Math.trunc(Number(n.toString()));
      // Checked after the fraction is cut, so 2147483647.9 still fits.
      if (n > 2147483647 || n < -2147483648) throw bad(`Conversion would overflow target type in $convert with no onError value: ${v}`);
      return n;
    }
  }
  throw bad();
}
var arr = (op, v) => {
  if (!Array.isArray(v)) throw err(17124, `The argument to ${op} must be an array, but was of type: ${typeName(v)}`);
  return v;
};
/**
 * Keeps the first of equal values. Comparing by `key` makes 1 and a Long of 1 duplicates.
 */
function uniq(a) {
  const s = /* @__PURE__ */ new Set();
  return a.filter((v) => {
    const k = key(v);
    if (s.has(k)) return false;
    s.add(k);
    return true;
  });
}
var numArg = (f, name) => (v) => nil(v) ? null : f(Number(needNum(name, v)));
var strOf = (v) => nil(v) ? "" : typeof v === "string" ? v : convert(v, "string");
/**
 * Accumulators over the list of values that a group produced, where undefined stands for a missing
 * field. `$group` and window functions use them, and some double as ordinary expressions.
 */
var accum = {
  // Skips what isn't a number, so a group without numbers sums to 0, while its average below is
  // null.
  $sum: (vs) => vs.reduce((a, v) => tagOf(v) === T.NUM && v !== void 0 ? add(a, v) : a, 0),
  $avg: (vs) => {
    const n = vs.filter((v) => tagOf(v) === T.NUM);
    if (!n.length) return null;
    const s = accum.$sum(n);
    return isDec(s) ? decDiv(s, n.length) : Number(s) / n.length;
  },
  $min: (vs) => vs.reduce((a, v) => nil(v) ? a : a === null || cmp(v, a) < 0 ? v : a, null),
  $max: (vs) => vs.reduce((a, v) => nil(v) ? a : a === null || cmp(v, a) > 0 ? v : a, null),
  $first: (vs) => vs.length ? vs[0] ?? null : null,
  $last: (vs) => vs.length ? vs[vs.length - 1] ?? null : null,
  // A missing field is left out of the list, but a stored null is kept.
  $push: (vs) => vs.filter((v) => v !== void 0),
  $addToSet: (vs) => uniq(vs.filter((v) => v !== void 0)),
  $count: (vs) => vs.length,
  $mergeObjects: (vs) => Object.assign({}, ...vs.filter((v) => !nil(v))),
  $stdDevPop: (vs) => {
    const n = vs.filter((v) => tagOf(v) === T.NUM).map(Number);
    if (!n.length) return null;
    const m = n.reduce((a, b) => a + b, 0) / n.length;
    return Math.sqrt(n.reduce((a, b) => a + (b - m) ** 2, 0) / n.length);
  },
  // The sample form divides by n - 1, so it needs two values. For 2 and 4 it gives the square root
  // of 2, where the population form gives 1.
  $stdDevSamp: (vs) => {
    const n = vs.filter((v) => tagOf(v) === T.NUM).map(Number);
    if (n.length < 2) return null;
    const m = n.reduce((a, b) => a + b, 0) / n.length;
    return Math.sqrt(n.reduce((a, b) => a + (b - m) ** 2, 0) / (n.length - 1));
  }
};
/**
 * Operators that take their arguments already evaluated, as an array in order. Many return null
 * when an argument is null or missing. Operators that must decide whether to evaluate an argument
 * are in `compileExpr` instead.
 */
var plain = {
  $eq: (a) => cmpX(a[0], a[1]) === 0,
  $ne: (a) => cmpX(a[0], a[1]) !== 0,
  $gt: (a) => cmpX(a[0], a[1]) > 0,
  $gte: (a) => cmpX(a[0], a[1]) >= 0,
  $lt: (a) => cmpX(a[0], a[1]) < 0,
  $lte: (a) => cmpX(a[0], a[1]) <= 0,
  $cmp: (a) => Math.sign(cmpX(a[0], a[1])),
  $not: (a) => !truthy(a[0]),
  // A date among the terms makes the result a date, and the numbers then count as milliseconds.
  $add: (a) => {
    let d, s = 0;
    for (const v of a) {
      if (nil(v)) return null;
      if (v instanceof Date) d = v;
      else s = add(s, needNum("$add", v));
    }
    return d ? new Date(d.getTime() + Number(s)) : s;
  },
  // Date minus date gives milliseconds, date minus number gives a date, and numbers keep the type
  // rules of `arith`.
  $subtract: ([a, b]) => nil(a) || nil(b) ? null : a instanceof Date ? b instanceof Date ? a.getTime() - b.getTime() : new Date(a.getTime() - Number(b)) : arith("-", needNum("$subtract", a), needNum("$subtract", b)),
  $multiply: (a) => {
    let s = 1;
    for (const v of a) {
      if (nil(v)) return null;
      s = mul(s, needNum("$multiply", v));
    }
    return s;
  },
  $divide: ([a, b]) => {
    if (nil(a) || nil(b)) return null;
    needNum("$divide", a);
    needNum("$divide", b);
    if (Number(b.toString()) === 0) throw badDiv();
    return isDec(a) || isDec(b) ? decDiv(a, b) : Number(a) / Number(b);
  },
  $mod: ([a, b]) => {
    if (nil(a) || nil(b)) return null;
    if (Number(b.toString()) === 0) throw err(16610, "can't $mod by zero");
    return Number(needNum("$mod", a)) % Number(needNum("$mod", b));
  },
  $abs: ([v]) => nil(v) ? null : isDec(v) ? Decimal128.fromString(v.toString().replace(/^-/, "")) : Math.abs(Number(needNum("$abs", v))),
  $ceil: ([v]) => numArg(Math.ceil, "$ceil")(v),
  $floor: ([v]) => numArg(Math.floor, "$floor")(v),
  $sqrt: ([v]) => numArg(Math.sqrt, "$sqrt")(v),
  $exp: ([v]) => numArg(Math.exp, "$exp")(v),
  $ln: ([v]) => numArg(Math.log, "$ln")(v),
  $log10: ([v]) => numArg(Math.log10, "$log10")(v),
  $pow: ([a, b]) => nil(a) || nil(b) ? null : Number(needNum("$pow", a)) ** Number(needNum("$pow", b)),
  $round: ([v, p]) => nil(v) ? null : roundTo(needNum("$round", v), Number(p ?? 0), "round"),
  $trunc: ([v, p]) => nil(v) ? null : roundTo(needNum("$trunc", v), Number(p ?? 0), "trunc"),
  $concat: (a) => a.some(nil) ? null : a.map((v) => {
    if (typeof v !== "string") throw err(16702, `$concat only supports strings, not ${typeName(v)}`);
    return v;
  }).join(""),
  $toLower: ([v]) => strOf(v).toLowerCase(),
  $toUpper: ([v]) => strOf(v).toUpperCase(),
  $strcasecmp: ([a, b]) => Math.sign(cmp(strOf(a).toUpperCase(), strOf(b).toUpperCase())),
  // Spreading the string counts code points, so an emoji is one character. A negative count means
  // up to the end.
  $substrCP: ([s, i, n]) => [...strOf(s)].slice(i, Number(n) < 0 ? void 0 : i + n).join(""),
  $substrBytes: ([s, i, n]) => Buffer.from(strOf(s)).subarray(i, Number(n) < 0 ? void 0 : i + n).toString(),
  $substr: (a, o) => plain.$substrBytes(a, o),
  $strLenCP: ([s]) => {
    if (typeof s !== "string") throw err(34471, `$strLenCP requires a string argument, found: ${typeName(s)}`);
    return [...s].length;
  },
  $strLenBytes: ([s]) => Buffer.byteLength(s),
  $split: ([s, d]) => nil(s) || nil(d) ? null : s.split(d),
  $indexOfCP: ([s, t, a, b]) => nil(s) ? null : [...s].slice(0, b).join("").indexOf(t, a ?? 0),
  $in: ([v, a]) => {
    if (!Array.isArray(a)) throw err(40081, `$in requires an array as a second argument, found: ${typeName(a)}`);
    return a.some((e) => cmpX(e, v) === 0);
  },
  $size: ([a]) => {
    if (!Array.isArray(a)) throw err(17124, `The argument to $size must be an array, but was of type: ${typeName(a)}`);
    return a.length;
  },
  $isArray: ([a]) => Array.isArray(a),
  // A negative position counts from the end. A position outside the array gives undefined, so the
  // field is left out of the result.
  $arrayElemAt: ([a, i]) => nil(a) ? null : arr("$arrayElemAt", a).at(Number(i)),
  // With two arguments the second is a count, from the end if negative. With three they are
  // position and count: [1, 2, 3, 4] with -3 and 2 starts at index 1 and gives [2, 3].
  $slice: ([a, x, n]) => nil(a) ? null : n === void 0 ? x < 0 ? arr("$slice", a).slice(x) : a.slice(0, x) : a.slice(x < 0 ? Math.max(0, a.length + x) : x).slice(0, n),
  $concatArrays: (a) => a.some(nil) ? null : a.flatMap((x) => arr("$concatArrays", x)),
  $reverseArray: ([a]) => nil(a) ? null : [...arr("$reverseArray", a)].reverse(),
  $indexOfArray: ([a, v, s, e]) => {
    if (nil(a)) return null;
    for (let i = s ?? 0; i < (e ?? a.length); i++) if (cmp(a[i], v) === 0) return i;
    return -1;
  },
  // The end isn't included, and a negative step counts down: 5, 0, -2 gives 5, 3, 1.
  $range: ([a, b, s]) => {
    const o = [];
    s = s ?? 1;
    if (!s) throw err(34449, "$range requires a non-zero step value");
    for (let i = a; s > 0 ? i < b : i > b; i += s) o.push(i);
    return o;
  },
  $arrayToObject: ([a]) => nil(a) ? null : Object.fromEntries(arr("$arrayToObject", a).map((e) => Array.isArray(e) ? [e[0], e[1]] : [e.k, e.v])),
  $objectToArray: ([o]) => nil(o) ? null : Object.entries(o).map(([k, v]) => ({ k, v })),
  // Sorted, so that the result doesn't depend on the order of the input arrays.
  $setUnion: (a) => a.some(nil) ? null : uniq(a.flat()).sort(cmp),
  $setIntersection: (a) => a.some(nil) ? null : uniq(a[0].filter((v) => a.every((s) => s.some((e) => eq(e, v))))).sort(cmp),
  $setDifference: ([a, b]) => nil(a) || nil(b) ? null : uniq(a.filter((v) => !b.some((e) => eq(e, v)))),
  // Order and repeats don't matter: both sides lose their duplicates and are sorted before the
  // comparison.
  $setEquals: (a) => a.every((s) => {
    const x = uniq(a[0]).sort(cmp), y = uniq(s).sort(cmp);
    return eq(x, y);
  }),
  $setIsSubset: ([a, b]) => a.every((v) => b.some((e) => eq(e, v))),
  $anyElementTrue: ([a]) => a.some(truthy),
  $allElementsTrue: ([a]) => a.every(truthy),
  $mergeObjects: (a) => accum.$mergeObjects(a.length === 1 && Array.isArray(a[0]) ? a[0] : a),
  $type: ([v]) => typeName(v),
  $isNumber: ([v]) => v !== void 0 && tagOf(v) === T.NUM,
  $toString: ([v]) => nil(v) ? null : convert(v, "string"),
  $toInt: ([v]) => nil(v) ? null : convert(v, "int"),
  $toLong: ([v]) => nil(v) ? null : convert(v, "long"),
  $toDouble: ([v]) => nil(v) ? null : convert(v, "double"),
  $toDecimal: ([v]) => nil(v) ? null : convert(v, "decimal"),
  $toBool: ([v]) => nil(v) ? null : convert(v, "bool"),
  $toDate: ([v]) => nil(v) ? null : convert(v, "date"),
  $toObjectId: ([v]) => nil(v) ? null : convert(v, "objectId"),
  $bsonSize: ([v]) => nil(v) ? null : calculateObjectSize(v),
  $rand: () => Math.random(),
  $binarySize: ([v]) => nil(v) ? null : typeof v === "string" ? Buffer.byteLength(v) : v.length()
};
var badDiv = () => new DbError(2, "BadValue", "can't $divide by zero");
// These accumulators also work as expressions. A single array argument is worked through by
// element, as in { $max: "$scores" }; several arguments are themselves the values. `$first` and
// `$last` take an end of their array instead.
for (const k of ["$sum", "$avg", "$min", "$max", "$first", "$last", "$stdDevPop", "$stdDevSamp"]) plain[k] = (a) => k === "$first" || k === "$last" ? nil(a[0]) ? null : k === "$first" ? arr(k, a[0])[0] : arr(k, a[0]).at(-1) : accum[k](a.length === 1 && Array.isArray(a[0]) ? a[0] : a);
for (const k of Object.keys(datePart)) plain[k] = (a) => {
  const v = a[0];
  // Accepts a date or a document with `date` and `timezone`. A Date itself isn't a plain document
  // for `isObj`, so it takes the second form.
  const [d, tz] = isObj(v) && "date" in v ? [v.date, v.timezone] : [v, void 0];
  return nil(d) ? null : datePart[k](local(toDateX(k, d), tz));
};
/**
 * Operators whose argument is a document of named fields. `compileExpr` evaluates the fields first
 * and passes them as `o`; a field that evaluates to nothing is still present as undefined.
 */
var named = {
  $dateToString: (o) => nil(o.date) ? o.onNull ?? null : dateFmt(o.format ?? (o.timezone && o.timezone !== "UTC" ? "%Y-%m-%dT%H:%M:%S.%L" : "%Y-%m-%dT%H:%M:%S.%LZ"), toDateX("", o.date), o.timezone),
  $dateFromString: (o) => {
    if (nil(o.dateString)) return o.onNull ?? null;
    try {
      const d = convert(o.dateString, "date");
      // `convert` read the text as UTC, so its clock time is now taken as wall time of the zone:
      // 09:00 at "+01:00" becomes 08:00 UTC.
      return o.timezone ? fromLocal(d.getTime(), o.timezone) : d;
    } catch (e) {
      if ("onError" in o) return o.onError;
      throw e;
    }
  },
  $dateAdd: (o) => nil(o.startDate) || nil(o.amount) ? null : dateAdd(toDateX("", o.startDate), o.unit, Number(o.amount), o.timezone),
  $dateSubtract: (o) => nil(o.startDate) || nil(o.amount) ? null : dateAdd(toDateX("", o.startDate), o.unit, -Number(o.amount), o.timezone),
  $dateDiff: (o) => nil(o.startDate) || nil(o.endDate) ? null : dateDiff(toDateX("", o.startDate), toDateX("", o.endDate), o.unit, o.timezone, o.startOfWeek),
  $dateTrunc: (o) => nil(o.date) ? null : dateTrunc(toDateX("", o.date), o.unit, o.binSize ?? 1, o.timezone, o.startOfWeek),
  $dateFromParts: (o) => fromLocal(Date.UTC(o.year, (o.month ?? 1) - 1, o.day ?? 1, o.hour ?? 0, o.minute ?? 0, o.second ?? 0, o.millisecond ?? 0), o.timezone),
  $dateToParts: (o) => {
    if (nil(o.date)) return null;
    const l = local(toDateX("", o.date), o.timezone);
    return { year: l.getUTCFullYear(), month: l.getUTCMonth() + 1, day: l.getUTCDate(), hour: l.getUTCHours(), minute: l.getUTCMinutes(), second: l.getUTCSeconds(), millisecond: l.getUTCMilliseconds() };
  },
  $convert: (o) => {
    if (nil(o.input)) return "onNull" in o ? o.onNull : null;
    try {
      return convert(o.input, typeof o.to === "object" ? o.to.type : o.to);
    } catch (e) {
      if ("onError" in o) return o.onError;
      throw e;
    }
  },
  $trim: (o) => trimX(o, 3),
  $ltrim: (o) => trimX(o, 1),
  $rtrim: (o) => trimX(o, 2),
  $regexMatch: (o) => nil(o.input) ? false : toRegex(o.regex, o.options).test(o.input),
  $regexFind: (o) => {
    if (nil(o.input)) return null;
    const m = toRegex(o.regex, o.options).exec(o.input);
    // The position is counted in code points, hence the spread; the regular expression itself
    // counts UTF-16 units.
    return m ? { match: m[0], idx: [...o.input.slice(0, m.index)].length, captures: m.slice(1).map((x) => x ?? null) } : null;
  },
  $regexFindAll: (o) => {
    if (nil(o.input)) return [];
    const r = toRegex(o.regex, o.options);
    // `matchAll` demands the g flag, which `toRegex` doesn't set.
    return [...o.input.matchAll(new RegExp(r.source, r.flags + "g"))].map((m) => ({ match: m[0], idx: m.index, captures: m.slice(1).map((x) => x ?? null) }));
  },
  // The replacement is given as a function, so that "$&" or "$1" in it is inserted as plain text.
  $replaceOne: (o) => nil(o.input) || nil(o.find) || nil(o.replacement) ? null : o.input.replace(o.find, () => o.replacement),
  $replaceAll: (o) => nil(o.input) || nil(o.find) || nil(o.replacement) ? null : o.input.replaceAll(o.find, () => o.replacement),
  $setField: (o) => {
    const r = { ...o.input };
    if (o.value === void 0) delete r[o.field];
    else r[o.field] = o.value;
    return r;
  },
  // Stops at the shortest input unless `useLongestLength` is set; then gaps are filled from
  // `defaults`, or with null.
  $zip: (o) => {
    const n = o.useLongestLength ? Math.max(...o.inputs.map((a) => a.length)) : Math.min(...o.inputs.map((a) => a.length));
    return Array.from({ length: n }, (_, i) => o.inputs.map((a, j) => a[i] ?? o.defaults?.[j] ?? null));
  }
};
/**
 * `side` is a pair of bits: 1 trims the left end, 2 the right end and 3 both. Without `chars`,
 * white space and the zero character are trimmed.
 */
function trimX(o, side) {
  if (nil(o.input)) return null;
  const cs = o.chars ? /* @__PURE__ */ new Set([...o.chars]) : null;
  const w = (c) => cs ? cs.has(c) : /[\s\0]/.test(c);
  const s = [...o.input];
  let a = 0, b = s.length;
  if (side & 1) while (a < b && w(s[a])) a++;
  if (side & 2) while (b > a && w(s[b - 1])) b--;
  return s.slice(a, b).join("");
}
/**
 * Turns an expression into a function once, so that running it on many documents doesn't parse it
 * again and an unknown operator fails early. The function takes a context: `root` is the whole
 * document, `cur` the one that "$field" reads, and `vars` holds the "$$name" variables.
 */
function compileExpr(x) {
  if (typeof x === "string" && x[0] === "$") {
    if (x[1] === "$") {
      const [name, ...rest] = x.slice(2).split(".");
      const base = name === "ROOT" ? (c) => c.root : name === "CURRENT" ? (c) => c.cur : name === "REMOVE" ? () => void 0 : name === "NOW" ? (c) => c.vars.NOW ?? /* @__PURE__ */ new Date() : (c) => {
        if (!(name in c.vars)) throw err(17276, `Use of undefined variable: ${name}`);
        return c.vars[name];
      };
      return rest.length ? (c) => pathOf(base(c), rest) : base;
    }
    const parts = x.slice(1).split(".");
    // The common case of one plain name reads the property directly. Names that objects inherit,
    // such as "constructor", take `pathOf`, which looks at own properties.
    if (parts.length === 1 && !(x.slice(1) in Object.prototype)) {
      const k = parts[0];
      return (c) => isObj(c.cur) ? c.cur[k] : pathOf(c.cur, parts);
    }
    return (c) => pathOf(c.cur, parts);
  }
  if (Array.isArray(x)) {
    const es2 = x.map(compileExpr);
    // An array keeps its positions, so a missing value becomes null here; in a document below, the
    // field is left out.
    return (c) => es2.map((e) => e(c) ?? null);
  }
  if (!isObj(x)) return () => x;
  const ks = Object.keys(x);
  if (!ks.length || ks[0][0] !== "$") {
    const es2 = ks.map((k) => [k, compileExpr(x[k])]);
    return (c) => {
      const o = {};
      for (const [k, e] of es2) {
        const v = e(c);
        if (v !== void 0) o[k] = v;
      }
      return o;
    };
  }
  if (ks.length > 1) throw err(15983, `An object representing an expression must have exactly one field: ${JSON.stringify(x)}`);
  const op = ks[0], a = x[op];
  const list = () => (Array.isArray(a) ? a : [a]).map(compileExpr);
  // Makes a new context for inner variables, so that they end with the expression that defined
  // them and the outer context stays unchanged.
  const bind = (c, v) => ({ ...c, vars: { ...c.vars, ...v } });
  switch (op) {
    case "$literal":
      return () => a;
    case "$and": {
      const es2 = list();
      return (c) => es2.every((e) => truthy(e(c)));
    }
    case "$or": {
      const es2 = list();
      return (c) => es2.some((e) => truthy(e(c)));
    }
    case "$cond": {
      const [i, t, e] = (Array.isArray(a) ? a : [a.if, a.then, a.else]).map(compileExpr);
      // Evaluates the chosen branch alone, so an error such as a division by zero in the other
      // branch doesn't occur.
      return (c) => truthy(i(c)) ? t(c) : e(c);
    }
    case "$ifNull": {
      const es2 = list();
      return (c) => {
        let v;
        for (const e of es2) {
          v = e(c);
          if (!nil(v)) return v;
        }
        return v;
      };
    }
    case "$switch": {
      const bs = a.branches.map((b) => [compileExpr(b.case), compileExpr(b.then)]);
      const d = "default" in a ? compileExpr(a.default) : null;
      return (c) => {
        for (const [i, t] of bs) if (truthy(i(c))) return t(c);
        if (!d) throw err(40066, "$switch could not find a matching branch for an input, and no default was specified.");
        return d(c);
      };
    }
    case "$let": {
      const vs = Object.keys(a.vars).map((k) => [k, compileExpr(a.vars[k])]), e = compileExpr(a.in);
      return (c) => {
        const v = {};
        // The variables are computed in the outer context, so they can't refer to one another.
        for (const [k, f2] of vs) v[k] = f2(c);
        return e(bind(c, v));
      };
    }
    case "$map": {
      const i = compileExpr(a.input), e = compileExpr(a.in), n = a.as ?? "this";
      return (c) => {
        const v = i(c);
        return nil(v) ? null : arr(op, v).map((x2) => e(bind(c, { [n]: x2 })) ?? null);
      };
    }
    case "$filter": {
      const i = compileExpr(a.input), e = compileExpr(a.cond), n = a.as ?? "this", l = a.limit !== void 0 ? compileExpr(a.limit) : null;
      return (c) => {
        const v = i(c);
        if (nil(v)) return null;
        const r = arr(op, v).filter((x2) => truthy(e(bind(c, { [n]: x2 }))));
        return l ? r.slice(0, l(c) ?? void 0) : r;
      };
    }
    case "$reduce": {
      const i = compileExpr(a.input), z = compileExpr(a.initialValue), e = compileExpr(a.in);
      return (c) => {
        const v = i(c);
        // `initialValue` is computed in the outer context, and the body sees the result so far as
        // "$$value" and the element as "$$this".
        return nil(v) ? null : arr(op, v).reduce((acc, x2) => e(bind(c, { value: acc, this: x2 })), z(c));
      };
    }
    case "$sortArray": {
      const i = compileExpr(a.input);
      const s = isObj(a.sortBy) ? sorter(a.sortBy) : (p, q) => cmp(p, q) * a.sortBy;
      return (c) => {
        const v = i(c);
        // Sorts a copy, because the array may belong to a stored document.
        return nil(v) ? null : [...v].sort(s);
      };
    }
    case "$getField": {
      const f2 = isObj(a) && "field" in a ? compileExpr(a.field) : () => a, i = isObj(a) && "input" in a ? compileExpr(a.input) : (c) => c.cur;
      return (c) => i(c)?.[f2(c)];
    }
  }
  if (named[op]) {
    // An operator with named arguments: each one is compiled once and gathered into one document
    // for each call.
    const es2 = Object.keys(a).map((k) => [k, compileExpr(a[k])]);
    return (c) => {
      const o = {};
      for (const [k, e] of es2) {
        const v = e(c);
        o[k] = v;
      }
      return named[op](o);
    };
  }
  const f = plain[op];
  if (!f) throw new DbError(168, "InvalidPipelineOperator", `Unrecognized expression '${op}'`);
  const es = list();
  if (es.length === 1) {
    const e = es[0];
    return (c) => f([e(c)], op);
  }
  return (c) => f(es.map((e) => e(c)), op);
}
/**
 * Finds the one value that a document sorts by. An array is represented by its smallest element
 * when ascending and its largest when descending: [3, 9] sorts as 3 or as 9. A missing field
 * counts as null.
 */
function sortKey(doc, parts, dir) {
  let best = NONE;
  const take = (v) => {
    if (best === NONE || cmp(v, best) * dir < 0) best = v;
  };
  const leaf = (v) => {
    if (Array.isArray(v)) {
      if (!v.length) take(EMPTY);
      else v.forEach(take);
    } else take(v ?? null);
  };
  (function go(v, i) {
    for (; i < parts.length; i++) {
      if (Array.isArray(v)) {
        const p = parts[i];
        // A number in the path picks that element if the array is long enough; otherwise the path
        // goes on into each element.
        if (/^\d+$/.test(p) && +p < v.length) {
          go(v[+p], i + 1);
          return;
        }
        if (!v.length) take(EMPTY);
        for (const e of v) go(isObj(e) ? e : void 0, i);
        return;
      }
      if (!isObj(v)) {
        take(null);
        return;
      }
      v = v[parts[i]];
    }
    leaf(v);
  })(doc, 0);
  return best;
}
/**
 * Marks that no value has been seen yet. Null can't do that, since it is a value to sort by.
 */
var NONE = /* @__PURE__ */ Symbol("none");
/**
 * Stands for an empty array. Looking like MinKey, it sorts before null.
 */
var EMPTY = { _bsontype: "MinKey" };
/**
 * A comparator for `$push` with `$sort` and for `$sortArray`. It finds the sort values again at
 * each comparison, which suits short arrays; `sortDocs` finds them once for each document.
 */
function sorter(spec) {
  const ks = Object.keys(spec).map((k) => ({ p: k.split("."), k, d: Number(spec[k]) < 0 ? -1 : 1 }));
  return (a, b) => {
    for (const { p, d } of ks) {
      const c = cmp(sortKey(a, p, d), sortKey(b, p, d));
      if (c) return c * d;
    }
    return 0;
  };
}
/**
 * Sorts items by the document that `get` finds for them, so `Coll.find` can sort its records.
 * `top` is the number of results needed.
 */
function sortDocs(docs, spec, get = (v) => v, top = Infinity) {
  const ks = Object.keys(spec).map((k) => ({ p: k.split("."), d: Number(spec[k]) < 0 ? -1 : 1 }));
  const row = (v) => ({ v, s: ks.map(({ p, d }) => {
    const o = get(v);
    if (p.length === 1) {
      const x = o[p[0]];
      if (!Array.isArray(x)) return x ?? null;
    }
    return sortKey(o, p, d);
  }) });
  const by = (a, b) => {
    for (let i = 0; i < ks.length; i++) {
      const c = cmp(a.s[i], b.s[i]);
      if (c) return c * ks[i].d;
    }
    return 0;
  };
  // For a few results out of many, a short sorted list is kept instead of sorting the lot: 30 out
  // of 90,000 holds at most 31 rows.
  if (top < docs.length / 4 && top <= 1e3) {
    const best = [];
    for (const v of docs) {
      const r = row(v);
      // A row equal to the last one kept is dropped too, so that of equal rows the earlier stays,
      // as in a full sort.
      if (best.length === top && by(r, best[top - 1]) >= 0) continue;
      let lo = 0, hi = best.length;
      while (lo < hi) {
        const m = lo + hi >> 1;
        if (by(best[m], r) <= 0) lo = m + 1;
        else hi = m;
      }
      best.splice(lo, 0, r);
      if (best.length > top) best.pop();
    }
    return best.map((r) => r.v);
  }
  const rows = docs.map(row);
  rows.sort(by);
  return rows.map((r) => r.v);
}

// match.ts
var protoKeys = new Set(Object.getOwnPropertyNames(Object.prototype));
var isIdx = (s) => /^(0|[1-9]\d*)$/.test(s);
/**
 * Walks a filter path and asks `leaf` about the values it leads to; one yes is enough. For an
 * array it tries a numeric part as a position and then goes into the documents inside. A missing
 * field asks `leaf` about undefined, but an array with no documents gives false, so { a: [1] }
 * doesn't match { "a.b": null }.
 */
function anyAt(v, parts, i, leaf) {
  for (; i < parts.length; i++) {
    const p = parts[i];
    if (Array.isArray(v)) {
      if (isIdx(p) && +p < v.length && anyAt(v[+p], parts, i + 1, leaf)) return true;
      for (const e of v) if (isObj(e) && anyAt(e, parts, i, leaf)) return true;
      return false;
    }
    if (!isObj(v)) return leaf(void 0);
    // A name that objects inherit counts only if the document has it as a field of its own.
    v = protoKeys.has(p) && !Object.hasOwn(v, p) ? void 0 : v[p];
    if (v === void 0) return leaf(void 0);
  }
  return leaf(v);
}
/**
 * A test passes for the value itself or for one of its elements. The whole array is tried first,
 * so a filter can equal an array as well as something in it.
 */
var orElem = (t) => (v) => t(v) || Array.isArray(v) && v.some(t);
function toRegex(r, options) {
  // The g and y flags make a RegExp remember where it stopped, and repeated tests would then
  // depend on the one before.
  if (r instanceof RegExp) return new RegExp(r.source, r.flags.replace(/[gy]/g, ""));
  let src = typeof r === "string" ? r : r.pattern, f = options ?? (typeof r === "string" ? "" : r.options);
  // Flags may be written at the front of the pattern, as in "(?i)smith". They are moved to the
  // flag list.
  const inl = /^\(\?([imsx]+)\)/.exec(src);
  if (inl) {
    src = src.slice(inl[0].length);
    f += inl[1];
  }
  // The x flag allows white space and comments in a pattern. They are removed, while escaped
  // characters and character classes match first and are kept.
  if (f.includes("x")) src = src.replace(/\\.|\[(?:\\.|[^\]])*\]|\s+|#.*$/gm, (m) => /^[\s#]/.test(m) ? "" : m);
  const flags = [...new Set([...f].filter((c) => "ims".includes(c)))].join("");
  try {
    // Unicode mode is tried first. It rejects some patterns that are valid without it, so those
    // get a second try.
    return new RegExp(src, flags + "u");
  } catch {
    try {
      return new RegExp(src, flags);
    } catch (e) {
      throw new DbError(51091, "Location51091", "Regular expression is invalid: " + e.message);
    }
  }
}
var isRe = (v) => tagOf(v) === T.RE;
var reTest = (r) => {
  const re = toRegex(r);
  return (v) => typeof v === "string" ? re.test(v) : isRe(v) && eq(v, r);
};
/**
 * The equality test of filters. Null matches a missing field as well, and a regular expression
 * matches the strings it fits. Strings and booleans have a quicker test without `cmp`.
 */
function eqLeaf(x) {
  if (x === null || x === void 0) return orElem((v) => v === void 0 || v === null);
  if (isRe(x)) return orElem(reTest(x));
  const t = typeof x;
  if (t === "string" || t === "boolean") return (v) => v === x || Array.isArray(v) && v.includes(x);
  return orElem((v) => v !== void 0 && eq(v, x));
}
/**
 * Ranges stay within one type: { $gt: 5 } doesn't match "9". MinKey and MaxKey are the exception
 * and compare with the other types.
 */
function rangeLeaf(op, x) {
  const t = tagOf(x);
  const ok = op === "$gt" ? (c) => c > 0 : op === "$gte" ? (c) => c >= 0 : op === "$lt" ? (c) => c < 0 : (c) => c <= 0;
  // `$gte` and `$lte` null match null and missing fields through their equality part; `$gt` and
  // `$lt` null match nothing.
  if (t === T.NULL) return op === "$gte" || op === "$lte" ? orElem((v) => v === void 0 || v === null) : () => false;
  if (t === T.MIN || t === T.MAX) return orElem((v) => v !== void 0 && ok(cmp(v, x)));
  const nan = typeof x === "number" && Number.isNaN(x);
  // NaN is compared with NaN alone. `cmp` sorts it below the other numbers, so without this test
  // `$lt: 5` would match it.
  return orElem((v) => v !== void 0 && tagOf(v) === t && (t !== T.NUM || Number.isNaN(Number(v)) === nan) && ok(cmp(v, x)));
}
/**
 * Tells operators from a value to compare with, by the first field name. A database reference also
 * starts with "$" but is a value.
 */
var isOps = (v) => isObj(v) && Object.keys(v).length > 0 && Object.keys(v)[0][0] === "$" && !("$ref" in v || "$id" in v);
/**
 * Compiles one operator. `leaf` means that one value on the path must pass, `not` that none may,
 * `every` that each test in a list needs some value, and `notOps` that a group of operators must
 * fail. `compileOps` reads these forms.
 */
function opLeaf(op, x, all) {
  switch (op) {
    case "$eq":
      return { leaf: eqLeaf(x) };
    case "$ne":
      // The negation covers the whole path, so { $ne: 1 } doesn't match [1, 2] although 2 differs
      // from 1.
      return { not: eqLeaf(x) };
    case "$gt":
    case "$gte":
    case "$lt":
    case "$lte":
      return { leaf: rangeLeaf(op, x) };
    case "$in":
    case "$nin": {
      if (!Array.isArray(x)) throw badValue(op + " needs an array");
      // Strings go into a set, so a long list costs one lookup; other values need the full
      // equality test.
      const strs = /* @__PURE__ */ new Set(), rest = [];
      for (const e of x) {
        if (typeof e === "string") strs.add(e);
        else if (isOps(e)) throw badValue("cannot nest $ under " + op);
        else rest.push(eqLeaf(e));
      }
      const leaf = (v) => typeof v === "string" && strs.has(v) || Array.isArray(v) && strs.size > 0 && v.some((e) => strs.has(e)) || rest.some((r) => r(v));
      return op === "$in" ? { leaf } : { not: leaf };
    }
    case "$exists": {
      const want = x !== false && x !== 0 && x !== null;
      return want ? { leaf: (v) => v !== void 0 } : { not: (v) => v !== void 0 };
    }
    case "$type": {
      const t = typeTest(x);
      return { leaf: orElem(t) };
    }
    case "$size":
      return { leaf: (v) => Array.isArray(v) && v.length === Number(x) };
    case "$mod": {
      if (!Array.isArray(x) || x.length !== 2) throw badValue("malformed mod, not enough elements");
      const d = Math.trunc(Number(x[0])), r = Math.trunc(Number(x[1]));
      if (!d) throw badValue("divisor cannot be 0");
      return { leaf: orElem((v) => tagOf(v) === T.NUM && Math.trunc(Number(v)) % d === r) };
    }
    case "$regex": {
      // `$options` sits beside `$regex`, so it is read from the whole operator document, and its
      // own case is skipped.
      const re = toRegex(x, all.$options);
      return { leaf: orElem((v) => typeof v === "string" && re.test(v)) };
    }
    case "$options":
      return { skip: true };
    case "$not": {
      if (isRe(x)) return { not: orElem(reTest(x)) };
      if (!isOps(x)) throw badValue("$not needs a regex or a document");
      const t = compileOps(x);
      return { not: void 0, leaf: void 0, skip: true, ...{ notOps: t } };
    }
    case "$all": {
      if (!Array.isArray(x)) throw badValue("$all needs an array");
      // An empty `$all` matches nothing, whereas running an empty list of tests would match each
      // document.
      if (!x.length) return { leaf: () => false };
      return { ...{ every: x.map((e) => isObj(e) && "$elemMatch" in e ? opLeaf("$elemMatch", e.$elemMatch, {}).leaf : eqLeaf(e)) }, skip: true };
    }
    case "$elemMatch": {
      if (!isObj(x)) throw badValue("$elemMatch needs an Object");
      const k = Object.keys(x)[0];
      // Operators such as { $gt: 1, $lt: 5 } test the elements themselves; a document of fields,
      // or a logical operator, is a filter for elements that are documents or arrays.
      if (k && k[0] === "$" && !["$and", "$or", "$nor", "$expr"].includes(k)) {
        const t = compileOps(x);
        // The element is wrapped as a field `v`, so that the same path-based tests can run on it.
        return { leaf: (v) => Array.isArray(v) && v.some((e) => t({ v: e }, ["v"])) };
      }
      const p = compile(x);
      return { leaf: (v) => Array.isArray(v) && v.some((e) => (isObj(e) || Array.isArray(e)) && p(e)) };
    }
    case "$bitsAllSet":
    case "$bitsAnySet":
    case "$bitsAllClear":
    case "$bitsAnyClear": {
      // The mask is a number or a list of bit positions: [0, 2] gives 1 + 4 = 5. BigInt lets
      // positions go beyond 32.
      const m = Array.isArray(x) ? x.reduce((a, b) => a | 1n << BigInt(b), 0n) : BigInt(x.toString());
      return { leaf: orElem((v) => {
        if (tagOf(v) !== T.NUM || !Number.isInteger(Number(v))) return false;
        const r = BigInt(v.toString()) & m;
        return op === "$bitsAllSet" ? r === m : op === "$bitsAnySet" ? r !== 0n : op === "$bitsAllClear" ? r === 0n : r !== m;
      }) };
    }
  }
  throw badValue("unknown operator: " + op);
}
/**
 * Joins the operators of one field so that each must pass. Each walks the path by itself, so {
 * $gt: 5, $lt: 3 } matches [1, 10]: one element satisfies each side.
 */
function compileOps(ops) {
  const tests = [];
  for (const op of Object.keys(ops)) {
    const r = opLeaf(op, ops[op], ops);
    // `$not` sets `skip` as well, so this has to be tested before it.
    if (r.notOps) {
      const t = r.notOps;
      tests.push((d, p) => !t(d, p));
    } else if (r.every) {
      const ls = r.every;
      tests.push((d, p) => ls.every((l) => anyAt(d, p, 0, l)));
    } else if (r.skip) continue;
    else if (r.not) {
      const l = r.not;
      tests.push((d, p) => !anyAt(d, p, 0, l));
    } else {
      const l = r.leaf;
      tests.push((d, p) => anyAt(d, p, 0, l));
    }
  }
  return tests.length === 1 ? tests[0] : (d, p) => {
    for (const t of tests) if (!t(d, p)) return false;
    return true;
  };
}
/**
 * Turns a filter into a predicate on documents. An empty or absent filter accepts each document.
 * `vars` reach `$expr`, which is how the variables of a `$lookup` get into its inner `$match`.
 */
function compile(filter, vars) {
  const tests = [];
  for (const k of Object.keys(filter ?? {})) {
    const x = filter[k];
    if (k[0] === "$") {
      if (k === "$comment") continue;
      if (k === "$expr") {
        const e = compileExpr(x);
        tests.push((d) => truthy(e({ root: d, cur: d, vars: vars ?? {} })));
        continue;
      }
      if (k === "$and" || k === "$or" || k === "$nor") {
        if (!Array.isArray(x) || !x.length) throw badValue(`${k} argument must be a non-empty array`);
        const ps = x.map((f) => {
          if (!isObj(f)) throw badValue("$or/$and/$nor entries need to be full objects");
          return compile(f, vars);
        });
        tests.push(k === "$and" ? (d) => ps.every((p) => p(d)) : k === "$or" ? (d) => ps.some((p) => p(d)) : (d) => !ps.some((p) => p(d)));
        continue;
      }
      throw badValue("unknown top level operator: " + k + ". If you have a field name that starts with a '$' symbol, consider using $getField or $setField.");
    }
    const parts = k.split(".");
    if (isOps(x)) {
      const t = compileOps(x);
      tests.push((d) => t(d, parts));
    } else {
      const l = eqLeaf(x);
      // A single plain field is read directly, which avoids the path walk for the commonest
      // filters.
      if (parts.length === 1 && !protoKeys.has(k)) tests.push((d) => l(d[k]));
      else tests.push((d) => anyAt(d, parts, 0, l));
    }
  }
  if (tests.length === 1) return tests[0];
  if (tests.length === 2) {
    const [a, b] = tests;
    return (d) => a(d) && b(d);
  }
  return (d) => {
    for (const t of tests) if (!t(d)) return false;
    return true;
  };
}
/**
 * Collects what a filter demands of single fields, for the choice of an index. { age: { $gt: 18,
 * $lte: 30 } } gives lo 18 and hi 30. It may ask for less than the filter does, as with `$or`,
 * which it ignores, because `find` tests the whole filter again.
 */
function bounds(filter, out = /* @__PURE__ */ new Map()) {
  for (const k of Object.keys(filter ?? {})) {
    const x = filter[k];
    if (k === "$and") {
      for (const f of x) bounds(f, out);
      continue;
    }
    if (k[0] === "$") continue;
    const b = out.get(k) ?? {};
    // An array can equal a field or an element in it, and a regular expression matches many
    // strings, so neither gives one key to look up.
    const usable = (v) => !Array.isArray(v) && !isRe(v);
    if (!isOps(x)) {
      if (usable(x)) b.eq = [x ?? null];
    } else {
      if ("$eq" in x && usable(x.$eq)) b.eq = [x.$eq ?? null];
      else if ("$in" in x && Array.isArray(x.$in) && x.$in.every(usable)) b.eq = b.eq && b.eq.length <= x.$in.length ? b.eq : x.$in.map((v) => v ?? null);
      // Whether a limit is included isn't recorded; the predicate removes records that sit on an
      // excluded edge.
      for (const [op, f] of [["$gt", "lo"], ["$gte", "lo"], ["$lt", "hi"], ["$lte", "hi"]]) if (op in x && usable(x[op]) && x[op] !== null) b[f] = x[op];
      if (x.$exists === true) b.exists = true;
    }
    if (b.eq || "lo" in b || "hi" in b || b.exists) out.set(k, b);
  }
  return out;
}

// index.ts
var Rec = class {
  /**
   * A record is `k`, the key of its _id, with the decoded document `d` and its BSON bytes `raw`.
   * Either of the last two may be absent; `Coll.doc` and `Coll.raw` supply them, so other code
   * should ask there.
   */
  constructor(k, d, raw) {
    this.k = k;
    this.d = d;
    this.raw = raw;
  }
  k;
  d;
  raw;
};
var EMPTY2 = "";
/**
 * Produces the rows of key parts that a document has in an index, with one entry of `st` for each
 * field: value so far, path and position. It walks each path to the first array, then calls itself
 * for each element. For the fields a and b, { a: [1, 2], b: 5 } gives (1, 5) and (2, 5).
 */
function entries(st) {
  let arr2 = null;
  const out = [];
  const s = st.map((x) => {
    let { v, p, i, leaf } = x;
    while (i < p.length && !Array.isArray(v)) {
      v = isObj(v) && Object.hasOwn(v, p[i]) ? v[p[i]] : void 0;
      i++;
      if (v === void 0) {
        // A missing field ends the walk, and its undefined value gets the key of null.
        i = p.length;
        break;
      }
    }
    while (i < p.length && Array.isArray(v) && /^\d+$/.test(p[i])) {
      v = v[+p[i]];
      i++;
      while (i < p.length && !Array.isArray(v)) {
        v = isObj(v) ? v[p[i]] : void 0;
        i++;
      }
    }
    if (Array.isArray(v) && !leaf) {
      // Two separate arrays in one index would need a row for each pair of elements, so that is
      // refused. Fields below the same array are fine.
      if (arr2 && arr2 !== v) throw new DbError(171, "CannotIndexParallelArrays", "cannot index parallel arrays");
      arr2 = v;
    }
    return { v, p, i, leaf };
  });
  if (!arr2) return [s.map((x) => key(x.v))];
  const a = arr2;
  // An empty array has no element to index, but the record must stay findable: it gets a marker if
  // the path ends there, and null if the path goes on.
  if (!a.length) return [s.map((x) => x.v === a ? x.i >= x.p.length ? EMPTY2 : key(null) : key(x.v))];
  // Fields that share the array move to the same element together. `leaf` stops an array inside
  // the array from being expanded again.
  return a.flatMap((e) => entries(s.map((x) => x.v === a ? { v: e, p: x.p, i: x.i, leaf: x.i >= x.p.length } : x)));
}
/**
 * An index maps a key string to one record, or to a Set once several share it. The sorted list of
 * keys is built when a range is first asked for and kept up to date from then on.
 */
var Index = class {
  constructor(spec) {
    this.spec = spec;
    this.fields = Object.keys(spec.key);
    this.parts = this.fields.map((f) => f.split("."));
    this.partial = spec.partialFilterExpression ? compile(spec.partialFilterExpression) : null;
    this.single = this.fields.length === 1 && this.parts[0].length === 1 ? this.fields[0] : null;
  }
  spec;
  fields;
  parts;
  map = /* @__PURE__ */ new Map();
  /**
   * True once a document with an array was indexed, and it stays true. `candidates` then has to
   * expect a record under several keys.
   */
  multi = false;
  sorted = null;
  partial;
  single;
  get name() {
    return this.spec.name;
  }
  get unique() {
    return !!this.spec.unique || this.spec.name === "_id_";
  }
  /**
   * Lists the keys of a document. An empty list means that it isn't in this index, because of a
   * partial filter or because a sparse index lacks the field.
   */
  keysOf(d) {
    if (this.partial && !this.partial(d)) return [];
    if (this.single !== null) {
      const v = d[this.single];
      if (!Array.isArray(v)) return v === void 0 && this.spec.sparse ? [] : [key(v)];
    }
    if (this.spec.sparse && !this.parts.some((p) => has(d, p, 0))) return [];
    const es = entries(this.parts.map((p) => ({ v: d, p, i: 0 })));
    if (es.length === 1) {
      // An array of one element gives one key but can still change how ranges and sorting work, so
      // the flag is set here too.
      if (!this.multi && this.parts.some((p) => Array.isArray(d[p[0]]))) this.multi = true;
      return [es[0].join("")];
    }
    this.multi = true;
    // Repeated elements give one key: [1, 1] is indexed once.
    return [...new Set(es.map((e) => e.join("")))];
  }
  /**
   * Returns a key that another record holds, or null. `self` is passed when a record is replaced,
   * since it may keep its own key.
   */
  clash(ks, self) {
    for (const k of ks) {
      const r = this.map.get(k);
      if (r !== void 0 && r !== self && !(r instanceof Set && r.size === 1 && r.has(self))) return k;
    }
    return null;
  }
  add(ks, r) {
    for (const k of ks) {
      const x = this.map.get(k);
      if (x === void 0) {
        this.map.set(k, r);
        this.sorted?.add(k);
      } else if (x instanceof Set) x.add(r);
      else if (x !== r) this.map.set(k, /* @__PURE__ */ new Set([x, r]));
    }
  }
  /**
   * `ks` must be the keys the record was added with, so callers compute them from the document as
   * it was before the change.
   */
  del(ks, r) {
    for (const k of ks) {
      const x = this.map.get(k);
      if (x === r) {
        this.map.delete(k);
        this.sorted?.del(k);
      } else if (x instanceof Set) {
        x.delete(r);
        if (!x.size) {
          this.map.delete(k);
          this.sorted?.del(k);
        }
      }
    }
  }
  order() {
    // Sorts the keys once, on first use. An index that serves exact lookups alone doesn't pay for
    // it.
    return this.sorted ??= new Sorted([...this.map.keys()]);
  }
  *range(lo, hi, back) {
    for (const k of this.order().range(lo, hi, back)) {
      const x = this.map.get(k);
      if (x instanceof Set) yield* x;
      else if (x) yield x;
    }
  }
};
/**
 * Whether a path exists, for sparse indexes. A stored null counts as present.
 */
function has(v, p, i) {
  for (; i < p.length; i++) {
    if (Array.isArray(v)) return v.some((e) => has(e, p, i));
    if (!isObj(v) || !(p[i] in v)) return false;
    v = v[p[i]];
  }
  return true;
}
/**
 * A sorted list of strings in blocks, so that an insert moves the items of one block and not of
 * the whole list. Blocks start at up to 512 strings and are split when they pass 1024.
 */
var Sorted = class _Sorted {
  b = [];
  constructor(ks) {
    ks.sort((a, b) => a < b ? -1 : a > b ? 1 : 0);
    for (let i = 0; i < ks.length; i += 512) this.b.push(ks.slice(i, i + 512));
  }
  /**
   * Finds the first block whose last string isn't below `k`. For a `k` beyond the end it gives the
   * last block, which is where `add` then appends.
   */
  blk(k) {
    let lo = 0, hi = this.b.length - 1;
    while (lo < hi) {
      const m = lo + hi >> 1;
      const x = this.b[m];
      if (x[x.length - 1] < k) lo = m + 1;
      else hi = m;
    }
    return lo;
  }
  static at(a, k) {
    let lo = 0, hi = a.length;
    while (lo < hi) {
      const m = lo + hi >> 1;
      if (a[m] < k) lo = m + 1;
      else hi = m;
    }
    return lo;
  }
  add(k) {
    if (!this.b.length) {
      this.b.push([k]);
      return;
    }
    const i = this.blk(k), a = this.b[i];
    a.splice(_Sorted.at(a, k), 0, k);
    if (a.length > 1024) this.b.splice(i, 1, a.slice(0, 512), a.slice(512));
  }
  del(k) {
    const i = this.blk(k), a = this.b[i];
    // There is no block when the list is empty.
    if (!a) return;
    const j = _Sorted.at(a, k);
    if (a[j] === k) {
      a.splice(j, 1);
      // An emptied block is removed, because `blk` reads the last string of a block and needs one
      // to be there.
      if (!a.length) this.b.splice(i, 1);
    }
  }
  /**
   * Yields the strings from `lo` up to but not including `hi`, in either direction.
   */
  *range(lo, hi, back) {
    if (!this.b.length) return;
    if (!back) {
      let i = this.blk(lo), j = _Sorted.at(this.b[i], lo);
      for (; i < this.b.length; i++, j = 0) {
        const a = this.b[i];
        for (; j < a.length; j++) {
          if (a[j] >= hi) return;
          yield a[j];
        }
      }
    } else {
      // `at` gives the first position not below `hi`, so the one before it is the largest string
      // inside the range.
      let i = this.blk(hi), j = _Sorted.at(this.b[i], hi) - 1;
      for (; i >= 0; i--, j = i >= 0 ? this.b[i].length - 1 : 0) {
        const a = this.b[i];
        for (; j >= 0; j--) {
          if (a[j] < lo) return;
          yield a[j];
        }
      }
    }
  }
};

// coll.ts
var decodeOpts = { promoteLongs: false, bsonRegExp: true, promoteBuffers: false };
/**
 * With these options 64-bit integers stay Long objects, since a double would lose digits beyond
 * 2^53, and binaries and regular expressions stay BSON objects with their subtype and options.
 */
var decode = (b) => deserialize(b, decodeOpts);
var encode = (d) => {
  const u = serialize(d, { ignoreUndefined: false });
  // A Buffer over the same memory, without a copy. Undefined fields are written as null.
  return Buffer.from(u.buffer, u.byteOffset, u.byteLength);
};
/**
 * The top-level fields needed to index a document: "address.city" needs "address", and a partial
 * filter needs the fields it names, also inside `$and` and the like. They are Buffers because
 * `pick` compares bytes.
 */
function wanted(s) {
  const n = new Set(Object.keys(s.key).map((k) => k.split(".")[0]));
  (function f(p) {
    for (const k of Object.keys(p ?? {})) if (k[0] === "$") (Array.isArray(p[k]) ? p[k] : []).forEach(f);
    else n.add(k.split(".")[0]);
  })(s.partialFilterExpression);
  return [...n].map((x) => Buffer.from(x));
}
/**
 * Payload sizes in bytes by BSON type code, for the types of fixed size: an ObjectId, code 7,
 * takes 12 and a bool, code 8, takes 1.
 */
var fixed = { 1: 8, 6: 0, 7: 12, 8: 1, 9: 8, 10: 0, 16: 4, 17: 8, 18: 8, 19: 16, 255: 0, 127: 0 };
/**
 * Decodes just the named fields, by stepping over the bytes and copying the wanted elements into a
 * small document. This spares `buildIndex` from decoding whole documents.
 */
function pick(b, names) {
  const parts = [];
  // An empty document takes 5 bytes, four for its length and one closing zero, and the first
  // element starts at byte 4.
  let n = 5, o = 4;
  const end = b.length - 1;
  while (o < end) {
    const at = o, t = b[o++], k = o;
    while (b[o] !== 0) o++;
    const kl = o - k;
    o++;
    const f = fixed[t];
    if (f !== void 0) o += f;
    else if (t === 2 || t === 13 || t === 14) o += 4 + b.readInt32LE(o);
    else if (t === 3 || t === 4 || t === 15) o += b.readInt32LE(o);
    else if (t === 5) o += 5 + b.readInt32LE(o);
    else if (t === 11) {
      // A regular expression is two strings closed by zeros, the pattern and its options, with no
      // length in front.
      while (b[o] !== 0) o++;
      o++;
      while (b[o] !== 0) o++;
      o++;
    } else return decode(b);
    for (const w of names) if (w.length === kl && w[0] === b[k] && b.compare(w, 0, kl, k, k + kl) === 0) {
      parts.push(b.subarray(at, o));
      n += o - at;
      break;
    }
  }
  const r = Buffer.allocUnsafe(n);
  r.writeInt32LE(n, 0);
  let i = 4;
  for (const p of parts) i += p.copy(r, i);
  r[i] = 0;
  return decode(r);
}
/**
 * One collection: `recs` holds the records by the key of their _id, in insertion order, and `idx`
 * the indexes. The store gets each change as well, but reads are answered from here unless the
 * store is cold.
 */
var Coll = class {
  // the ordered _id index is filled when first asked for
  constructor(ns, store, options = {}) {
    this.ns = ns;
    this.store = store;
    this.options = options;
  }
  ns;
  store;
  options;
  recs = /* @__PURE__ */ new Map();
  /**
   * The _id index stays at position 0. Loops over the other indexes start at 1, and `dropIndexes`
   * refuses to remove it.
   */
  idx = [new Index({ v: 2, key: { _id: 1 }, name: "_id_" })];
  /**
   * The number of records the last `find` looked at and the plan it chose, which `explain` reads
   * right after it.
   */
  examined = 0;
  plan = "";
  /**
   * Whether the _id index has been filled. Until then lookups by _id use `recs`, and `insert` and
   * `remove` needn't maintain it.
   */
  byId = false;
  doc(r) {
    return r.d ?? this.load(r);
  }
  load(r) {
    // With a cold store the document is read and decoded on each call and not kept, which saves
    // memory; otherwise the decoded form stays on the record.
    if (this.store.cold) return decode(this.store.read(this.ns, r.k));
    return r.d = decode(r.raw);
  }
  raw(r) {
    return r.raw ?? (this.store.cold ? this.store.read(this.ns, r.k) : r.raw = encode(r.d));
  }
  /**
   * Builds the duplicate key error, with the index and the values in its message and as
   * `keyPattern` and `keyValue` in the reply.
   */
  dup(ix, d) {
    const kv = {};
    for (const f of ix.fields) {
      let v = d;
      for (const p of f.split(".")) v = v?.[p];
      kv[f] = v ?? null;
    }
    const show = (v) => typeof v === "string" ? JSON.stringify(v) : v?._bsontype === "ObjectId" ? `ObjectId('${v.toHexString()}')` : v instanceof Date ? `new Date(${v.getTime()})` : JSON.stringify(v);
    return new DbError(11e3, "DuplicateKey", `E11000 duplicate key error collection: ${this.ns} index: ${ix.name} dup key: { ${ix.fields.map((f) => `${f}: ${show(kv[f])}`).join(", ")} }`, { keyPattern: ix.spec.key, keyValue: kv });
  }
  /**
   * Adds a document whose _id is set. The checks on the _id and on the unique indexes come before
   * the first change, so a refused document leaves nothing behind. `raw` must be the encoding of
   * exactly this `d`.
   */
  insert(d, raw, log = true) {
    if (tagOf(d._id) === T.ARR || tagOf(d._id) === T.RE) throw new DbError(53, "InvalidIdField", "The '_id' value cannot be of type " + (tagOf(d._id) === T.ARR ? "array" : "regex"));
    const k = key(d._id);
    if (this.recs.has(k)) throw this.dup(this.idx[0], d);
    const ks = [];
    for (let i = 1; i < this.idx.length; i++) {
      const ix = this.idx[i], x = ix.keysOf(d);
      if (ix.unique && ix.clash(x) !== null) throw this.dup(ix, d);
      // The keys are kept for the second loop; as that starts at index 1 too, the keys of index i
      // are at i - 1.
      ks.push(x);
    }
    const r = new Rec(k, this.store.cold ? void 0 : d, void 0);
    raw ??= encode(d);
    if (!this.store.cold) r.raw = raw;
    this.recs.set(k, r);
    if (this.byId) this.idx[0].add([k], r);
    for (let i = 1; i < this.idx.length; i++) this.idx[i].add(ks[i - 1], r);
    if (log) this.store.put(this.ns, k, raw);
    return r;
  }
  replace(r, d) {
    // The old document gives the keys to remove, so an update must not have changed it in place.
    // The functions made by `compileUpdate` return a new document for that reason.
    const old = this.doc(r);
    const ch = [];
    for (let i = 1; i < this.idx.length; i++) {
      const ix = this.idx[i], a = ix.keysOf(old), b = ix.keysOf(d);
      // An index whose keys stay the same is left alone, so a change to a field that isn't indexed
      // costs no index work.
      if (a.length === b.length && a.every((x, j) => x === b[j])) continue;
      if (ix.unique && ix.clash(b, r) !== null) throw this.dup(ix, d);
      ch.push([ix, a, b]);
    }
    const raw = encode(d);
    // 16,793,600 is the 16 MiB named in the message plus 16 KiB. It is tested before the indexes
    // change.
    if (raw.length > 16793600) throw new DbError(17419, "Location17419", `Resulting document after update is larger than 16777216`);
    for (const [ix, a, b] of ch) {
      ix.del(a, r);
      ix.add(b, r);
    }
    if (!this.store.cold) {
      r.d = d;
      r.raw = raw;
    }
    this.store.put(this.ns, r.k, raw);
  }
  remove(r) {
    // The document is needed for its keys in the other indexes. Without such indexes it needn't be
    // decoded.
    const d = this.idx.length > 1 ? this.doc(r) : null;
    for (let i = 1; i < this.idx.length; i++) this.idx[i].del(this.idx[i].keysOf(d), r);
    this.recs.delete(r.k);
    if (this.byId) this.idx[0].del([r.k], r);
    this.store.del(this.ns, r.k);
  }
  /**
   * Returns false if the same index exists, so that creating it again does no harm. A name is
   * derived if none is given: { companyId: 1, lastName: 1 } becomes "companyId_1_lastName_1".
   */
  createIndex(spec) {
    const name = spec.name ?? Object.entries(spec.key).map(([k, v]) => `${k}_${v}`).join("_");
    const s = { v: 2, key: spec.key, name };
    // Options set to false are dropped, so `unique: false` equals leaving it out when two specs
    // are compared.
    for (const o of ["unique", "sparse", "partialFilterExpression", "expireAfterSeconds", "hidden", "collation"]) if (spec[o] !== void 0 && spec[o] !== false) s[o] = spec[o];
    const same2 = (a) => eq(a.key, s.key) && eq(a.partialFilterExpression, s.partialFilterExpression) && eq(a.collation, s.collation);
    for (const ix of this.idx) {
      if (ix.name === name) {
        if (same2(ix.spec) && !!ix.spec.unique === !!s.unique && !!ix.spec.sparse === !!s.sparse && ix.spec.expireAfterSeconds === s.expireAfterSeconds || name === "_id_") return false;
        if (eq(ix.spec.key, s.key)) throw new DbError(86, "IndexKeySpecsConflict", `An existing index has the same name as the requested index. When index names are not specified, they are auto generated and can cause conflicts. Please refer to our documentation. Requested index: ${JSON.stringify(s)}, existing index: ${JSON.stringify(ix.spec)}`);
        throw new DbError(86, "IndexKeySpecsConflict", `An existing index has the same name as the requested index. Requested index: ${JSON.stringify(s)}, existing index: ${JSON.stringify(ix.spec)}`);
      }
      // The same fields under another name are refused.
      if (same2(ix.spec)) throw new DbError(85, "IndexOptionsConflict", `Index already exists with a different name: ${ix.name}`);
    }
    if (s.sparse && s.partialFilterExpression) throw new DbError(67, "CannotCreateIndex", 'cannot mix "partialFilterExpression" and "sparse" options');
    this.buildIndex(s);
    return true;
  }
  buildIndex(s) {
    const ix = new Index(s);
    const names = wanted(s);
    for (const r of this.recs.values()) {
      // A record that isn't decoded yet has just the needed fields read. The small document isn't
      // stored on the record.
      const d = r.d ?? pick(this.raw(r), names), ks = ix.keysOf(d);
      if (ix.unique && ix.clash(ks) !== null) throw this.dup(ix, d);
      ix.add(ks, r);
    }
    // The index joins the list after the last record went in, so a duplicate found on the way
    // leaves the collection as it was.
    this.idx.push(ix);
  }
  /** A partial index serves a query when the query's own equalities satisfy its filter; a sparse one when no missing value is asked for. */
  usable(ix, b) {
    if (ix.spec.hidden) return false;
    // A sparse index lacks the documents without its fields. It can serve if the query demands a
    // value in at least one of them; asking for null could also mean the missing ones.
    if (ix.spec.sparse && !ix.fields.some((f) => {
      const x = b.get(f);
      return x && (x.eq ? x.eq.every((v) => v !== null) : x.lo !== void 0 || x.hi !== void 0 || x.exists);
    })) return false;
    if (!ix.partial) return true;
    const put = (o, f, v) => {
      const ps = f.split(".");
      let x = o;
      for (const p of ps.slice(0, -1)) {
        x = x[p] ??= {};
        if (!isObj(x)) return;
      }
      x[ps[ps.length - 1]] = v;
    };
    // Builds a sample document from the equalities of the query. If it passes the partial filter,
    // the documents sought are in the index: a filter on { status: "active" } serves a query with
    // status "active" and a city, but not one with the city alone.
    const build = (f0, v0) => {
      const o = {};
      for (const [f, x] of b) if (x.eq) put(o, f, f === f0 ? v0 : x.eq[0]);
      return o;
    };
    // With several values from `$in`, each must pass, or some matches would be outside the index.
    for (const [f, x] of b) if (x.eq && x.eq.length > 1) {
      for (const v of x.eq) if (!ix.partial(build(f, v))) return false;
    }
    return ix.partial(build());
  }
  /** Records that may match: through the index with the longest run of equalities, then a range, then the order asked for. */
  candidates(filter, sort) {
    const b = bounds(filter);
    // An _id, or a list of them, is looked up in `recs` directly. The Set removes repeated ids,
    // which would return a record twice.
    const id = b.get("_id")?.eq;
    if (id) {
      this.plan = "IDHACK";
      const out = [];
      for (const k of new Set(id.map(key))) {
        const r = this.recs.get(k);
        if (r) out.push(r);
      }
      return { it: out, sorted: false };
    }
    let best = null;
    const sk = sort ? Object.keys(sort) : [];
    for (const ix2 of this.idx) {
      if (!this.usable(ix2, b)) continue;
      let n2 = 0, many = 1;
      while (n2 < ix2.fields.length) {
        const e = b.get(ix2.fields[n2])?.eq;
        // Several `$in` lists multiply: 20 values by 30 make 600 lookups. Beyond 1000 the
        // remaining fields are left to the predicate.
        if (!e || many * e.length > 1e3) break;
        many *= e.length;
        n2++;
      }
      const nx = b.get(ix2.fields[n2]), range2 = nx && !nx.eq && (nx.lo !== void 0 || nx.hi !== void 0) ? nx : null;
      let sorted2 = false, back2 = false;
      // The index can replace the sort if its fields after the equalities are the sort fields, one
      // prefix is read, a record has one key, and no document is missing from it.
      if (sk.length && many === 1 && !ix2.multi && sk.every((k, i) => ix2.fields[n2 + i] === k) && !ix2.spec.sparse) {
        const d = sk.map((k) => Number(sort[k]));
        // One scan goes in one direction, so the sort directions have to agree. The direction in
        // the index's own spec plays no part; a descending sort reads it backwards.
        if (d.every((x) => x === d[0])) {
          sorted2 = true;
          back2 = d[0] < 0;
        }
      }
      // An equality counts 4, a range 2, a usable order 1, and a complete unique key 2 more.
      // Company equal and last name sorted, on an index of both, scores 4 + 1 = 5.
      const score = n2 * 4 + (range2 ? 2 : 0) + (sorted2 ? 1 : 0) + (n2 === ix2.fields.length && ix2.unique ? 2 : 0);
      if (score > 0 && (!best || score > best.score)) best = { ix: ix2, n: n2, range: range2, score, sorted: sorted2, back: back2 };
    }
    if (!best) {
      if (Array.isArray(filter.$or) && filter.$or.length < 50) {
        // Each branch of `$or` looks for its own index. If one needs a full scan, the whole query
        // does, since that scan would cover the others. The plan is read right after the call that
        // set it.
        const subs = filter.$or.map((f) => {
          const { it } = this.candidates(f);
          return this.plan === "COLLSCAN" ? null : it;
        });
        if (subs.every(Boolean)) {
          // A record may match several branches, so they are gathered in a Set.
          const s = /* @__PURE__ */ new Set();
          for (const it of subs) for (const r of it) s.add(r);
          this.plan = "OR";
          return { it: s, sorted: false };
        }
      }
      this.plan = "COLLSCAN";
      return { it: this.recs.values(), sorted: false };
    }
    const { ix, n, range, sorted, back } = best;
    // First use of the _id index for a range or an order: it is filled now, and from here on
    // `insert` and `remove` maintain it.
    if (ix === this.idx[0] && !this.byId) {
      this.byId = true;
      for (const r of this.recs.values()) ix.add([r.k], r);
    }
    this.plan = "IXSCAN " + ix.name;
    let pre = [""];
    for (let i = 0; i < n; i++) {
      const vs = b.get(ix.fields[i]).eq.map(key);
      // One prefix for each combination of equal values: two companies and three states give six.
      pre = pre.flatMap((p) => vs.map((v) => p + v));
    }
    if (n === ix.fields.length) {
      if (pre.length === 1) {
        // The whole key is known, so the map answers without the sorted list.
        const x = ix.map.get(pre[0]);
        return { it: x === void 0 ? [] : x instanceof Set ? x : [x], sorted };
      }
      const s = /* @__PURE__ */ new Set();
      for (const p of pre) {
        const x = ix.map.get(p);
        if (x instanceof Set) x.forEach((r) => s.add(r));
        else if (x) s.add(x);
      }
      return { it: s, sorted: false };
    }
    const self = this;
    // A record can turn up twice if it has several keys or if several prefixes are read.
    const dedupe = ix.multi || pre.length > 1;
    return { sorted, it: (function* () {
      const seen = dedupe ? /* @__PURE__ */ new Set() : null;
      for (const p of pre) {
        // The keys with this prefix end below it, as the next character is a type character, and
        // those in T go no higher than 127.
        let lo = p, hi = p + "\xFF";
        if (range) {
          const l = range.lo !== void 0 ? key(range.lo) : null, h = range.hi !== void 0 ? key(range.hi) : null;
          // A limit on one side still has to stay within its type, so the other side is set by the
          // type character: `$gt: 5` runs from the key of 5 to the end of the numbers.
          const t = (l ?? h)[0];
          if (l !== null) lo = p + l;
          else lo = p + t;
          // With arrays, two elements can satisfy the two limits: [1, 10] matches { $gt: 5, $lt: 3
          // }. Using both would miss it, so the upper one is left to the predicate.
          if (h !== null && !(ix.multi && l !== null)) hi = p + h + "\xFF";
          else hi = p + t + "\xFF";
        }
        for (const r of ix.range(lo, hi, sorted && back)) {
          if (seen) {
            if (seen.has(r)) continue;
            seen.add(r);
          }
          yield r;
        }
      }
    })() };
  }
  /**
   * Returns records, not documents. The candidates may include records that don't match, so each
   * is tested with the full filter. The list is complete before the caller changes anything.
   */
  find(filter, o = {}) {
    const p = compile(filter);
    const sort = o.sort && Object.keys(o.sort).length && !("$natural" in o.sort) ? o.sort : void 0;
    const c = this.candidates(filter, sort);
    // The loop can stop after skip + limit matches, unless they still have to be sorted: then the
    // first ones found needn't be the first in order.
    const want = sort && !c.sorted || !o.limit ? Infinity : (o.skip ?? 0) + o.limit;
    let out = [];
    let n = 0;
    if (want > 0) for (const r of c.it) {
      // Checks the time limit once in 256 records, which keeps the clock out of the inner loop.
      if ((++n & 255) === 0) o.tick?.();
      if (p(this.doc(r))) {
        out.push(r);
        if (out.length >= want) break;
      }
    }
    this.examined = n;
    if (sort && !c.sorted) out = sortDocs(out, sort, (r) => this.doc(r), o.limit ? (o.skip ?? 0) + o.limit : void 0);
    // `$natural` is no field but the order of storage; -1 reverses it.
    if (o.sort && Number(o.sort.$natural) < 0) out.reverse();
    return o.skip || o.limit ? out.slice(o.skip ?? 0, o.limit ? (o.skip ?? 0) + o.limit : void 0) : out;
  }
};

// project.ts
var isFlag = (v) => typeof v === "number" || typeof v === "boolean" || v?._bsontype === "Long" || v?._bsontype === "Double" || v?._bsontype === "Int32";
var on = (v) => typeof v === "boolean" ? v : Number(v) !== 0;
/**
 * Compiles a projection into a function. Paths become a tree whose leaves are true or a compiled
 * expression, and `mode` records whether the named fields are kept or removed. `find` allows the
 * forms of the find command, such as "items.$"; a `$project` stage passes false.
 */
function compileProjection(spec, find, filter) {
  const tree = {};
  let mode = null, id = null;
  let computed = false;
  // Steps that run on the finished output, for operators that need the source document or the
  // whole array.
  const post = [];
  const put = (path2, v) => {
    const ps = path2.split(".");
    let n = tree;
    for (let i = 0; i < ps.length - 1; i++) {
      // A path can't lead through a field that is already projected as a whole, such as "a.b"
      // after "a".
      if (n[ps[i]] === true || typeof n[ps[i]] === "function") throw new DbError(31249, "Location31249", `Path collision at ${path2} remaining portion ${ps.slice(i + 1).join(".")}`);
      n = n[ps[i]] ??= {};
    }
    const l = ps[ps.length - 1];
    if (l in n) throw new DbError(31250, "Location31250", `Path collision at ${path2}`);
    n[l] = v;
  };
  const walk = (o, pre) => {
    for (const k of Object.keys(o)) {
      const v = o[k], path2 = pre + k;
      // The _id flag is kept apart, because it may be combined with either mode.
      if (path2 === "_id" && isFlag(v)) {
        id = on(v);
        continue;
      }
      if (isFlag(v)) {
        const m = on(v) ? "in" : "ex";
        if (mode && mode !== m) throw new DbError(m === "ex" ? 31254 : 31253, m === "ex" ? "Location31254" : "Location31253", m === "ex" ? `Cannot do exclusion on field ${path2} in inclusion projection` : `Cannot do inclusion on field ${path2} in exclusion projection`);
        mode = m;
        // "items.$" keeps the field `items` and then cuts it to the element that matched the
        // filter.
        if (find && path2.endsWith(".$")) {
          const p = path2.slice(0, -2);
          put(p, true);
          post.push(positional(p, filter ?? {}));
        } else put(path2, true);
      } else if (isObj(v) && !isOps(v) && Object.keys(v).length) walk(v, path2 + ".");
      else if (find && isObj(v) && "$slice" in v) {
        const a = v.$slice;
        post.push((_, out) => each(out, path2.split("."), (x) => Array.isArray(x) ? Array.isArray(a) ? x.slice(a[0] < 0 ? Math.max(0, x.length + a[0]) : a[0]).slice(0, a[1]) : a < 0 ? x.slice(a) : x.slice(0, a) : x));
        if (mode === "in") put(path2, true);
        else sliceOnly = true;
      } else if (find && isObj(v) && "$elemMatch" in v) {
        const p = compile({ v: { $elemMatch: v.$elemMatch } });
        mode ??= "in";
        post.push((src, out) => {
          const a = src[path2];
          // `$elemMatch` tests arrays, so each element is tried in an array of its own; the first
          // match becomes a list of one.
          const h = Array.isArray(a) ? a.find((e) => p({ v: [e] })) : void 0;
          if (h === void 0) delete out[path2];
          else out[path2] = [h];
        });
      } else if (find && isObj(v) && "$meta" in v) continue;
      else {
        if (mode === "ex") throw new DbError(31252, "Location31252", `Cannot use an expression ${path2} in an exclusion projection`);
        mode = "in";
        computed = true;
        put(path2, compileExpr(v));
      }
    }
  };
  let sliceOnly = false;
  walk(spec, "");
  // A projection of nothing but { _id: 1 } counts as inclusion, although no other field has set
  // the mode.
  const inclusive = mode === "in" || mode === null && id === true && !sliceOnly;
  const exclId = id === false;
  const inc = (src, n, c) => {
    // Keeps the documents and arrays inside an array, and drops plain elements, which can't hold
    // the asked field.
    if (Array.isArray(src)) return src.map((e) => Array.isArray(e) || isObj(e) ? inc(e, n, c) : void 0).filter((e) => e !== void 0);
    const o = {};
    if (isObj(src)) for (const k of Object.keys(src)) {
      const t = n[k];
      if (t === void 0 || !Object.hasOwn(n, k)) continue;
      if (t === true) o[k] = src[k];
      else if (typeof t === "object") {
        const v = src[k];
        if (isObj(v) || Array.isArray(v)) o[k] = inc(v, t, c);
        else if (hasEv(t)) o[k] = inc({}, t, c);
      }
    }
    if (computed) for (const k of Object.keys(n)) {
      const t = n[k];
      if (typeof t === "function") {
        const v = t(c);
        if (v !== void 0) o[k] = v;
      } else if (typeof t === "object" && !(k in o) && hasEv(t) && !Array.isArray(src)) o[k] = inc({}, t, c);
    }
    return o;
  };
  // The exclusion side. Values that the tree doesn't mention are handed on without a copy, so the
  // output shares them with the stored document.
  const ex = (src, n) => {
    if (Array.isArray(src)) return src.map((e) => ex(e, n));
    if (!isObj(src)) return src;
    const o = {};
    for (const k of Object.keys(src)) {
      const t = Object.hasOwn(n, k) ? n[k] : void 0;
      if (t === true) continue;
      o[k] = t === void 0 ? src[k] : ex(src[k], t);
    }
    return o;
  };
  // An inclusion keeps the _id unless it was switched off, so it is added to the tree at the
  // front.
  if (inclusive && !exclId && !("_id" in tree)) {
    const rest = { ...tree };
    for (const k of Object.keys(tree)) delete tree[k];
    tree._id = true;
    Object.assign(tree, rest);
  }
  if (!inclusive && exclId) tree._id = true;
  return (d, vars = {}) => {
    const o = inclusive ? inc(d, tree, { root: d, cur: d, vars }) : ex(d, tree);
    for (const f of post) f(d, o);
    return o;
  };
}
var hasEv = (n) => Object.values(n).some((t) => typeof t === "function" || typeof t === "object" && hasEv(t));
/**
 * Replaces the value at a path by `f` of it, inside each element where the path meets an array.
 */
function each(o, ps, f, i = 0) {
  if (Array.isArray(o)) {
    o.forEach((e) => each(e, ps, f, i));
    return;
  }
  if (!isObj(o) || !(ps[i] in o)) return;
  if (i === ps.length - 1) o[ps[i]] = f(o[ps[i]]);
  else {
    // Copies the container before going into it. The output may still share it with the stored
    // document, which must not change.
    o[ps[i]] = Array.isArray(o[ps[i]]) ? [...o[ps[i]]] : { ...o[ps[i]] };
    each(o[ps[i]], ps, f, i + 1);
  }
}
/**
 * Finds which element of an array made the filter match, for "$" in updates and projections. It
 * gathers the conditions on that path and tries them on one element at a time; -1 means no such
 * condition or no match.
 */
function matchedIndex(doc, path2, filter) {
  const conds = [];
  (function gather(f) {
    for (const k of Object.keys(f)) {
      if (k === "$and") f[k].forEach(gather);
      else if (k === "$or") {
        const sub = f[k].filter((s) => Object.keys(s).some((x) => x === path2 || x.startsWith(path2 + ".")));
        if (sub.length) conds.push({ $or: sub });
      } else if (k === path2 || k.startsWith(path2 + ".")) conds.push({ [k]: f[k] });
    }
  })(filter);
  const ps = path2.split(".");
  let a = doc;
  for (const p3 of ps) a = a?.[p3];
  if (!Array.isArray(a) || !conds.length) return -1;
  const p = compile({ $and: conds });
  // Puts an element back where the conditions expect it: for the path "a.b" it builds { a: { b:
  // [e] } }.
  const wrap = (e) => ps.reduceRight((v, k) => ({ [k]: v }), [e]);
  return a.findIndex((e) => p(wrap(e)));
}
function positional(path2, filter) {
  return (src, out) => {
    const i = matchedIndex(src, path2, filter);
    if (i < 0) throw new DbError(51246, "Location51246", "Executor error during find command :: caused by :: positional operator '.$' couldn't find a matching element in the array");
    const ps = path2.split(".");
    each(out, ps, (a) => a.slice(i, i + 1));
  };
}

// update.ts
var fail = (code, name, m) => new DbError(code, name, m);
var typeMismatch = (m) => fail(14, "TypeMismatch", m);
/**
 * Compiles an update into a function from document to document. The result is the same object if
 * nothing changed, and callers rely on that to count changes and to skip the write. The input
 * document is left as it was.
 */
function compileUpdate(u, arrayFilters = []) {
  const keys = Object.keys(u);
  if (!keys.length || keys[0][0] !== "$") {
    if (keys.some((k) => k[0] === "$")) throw fail(52, "DollarPrefixedFieldName", `The dollar ($) prefixed field '${keys.find((k) => k[0] === "$")}' in '${keys[0]}' is not allowed in the context of an update's replacement document. Consider using an aggregation pipeline with $replaceWith.`);
    return (doc) => {
      if ("_id" in u && "_id" in doc && !eq(u._id, doc._id)) throw immutable();
      // In a replacement the _id goes first and keeps the stored value.
      const o = { _id: doc._id ?? u._id, ...u };
      if (o._id === void 0) delete o._id;
      else if (doc._id !== void 0) o._id = doc._id;
      return eq(o, doc) ? doc : o;
    };
  }
  // Array filters by the identifier they use: { "x.qty": 0 } belongs to "$[x]". Each has to name
  // exactly one.
  const af = /* @__PURE__ */ new Map();
  for (const f of arrayFilters) {
    const roots = /* @__PURE__ */ new Set();
    (function r(x) {
      for (const k of Object.keys(x)) if (k[0] === "$") x[k].forEach(r);
      else roots.add(k.split(".")[0]);
    })(f);
    if (roots.size !== 1) throw fail(9, "FailedToParse", `Error parsing array filter :: caused by :: Expected a single top-level field name, found '${[...roots].join("' and '")}'`);
    const id = [...roots][0];
    if (af.has(id)) throw fail(9, "FailedToParse", `Found multiple array filters with the same top-level field name ${id}`);
    const p = compile(f);
    af.set(id, (v) => p({ [id]: v }));
  }
  const ops = [];
  const used = /* @__PURE__ */ new Set();
  for (const op of keys) {
    if (!known.has(op)) throw fail(9, "FailedToParse", `Unknown modifier: ${op}. Expected a valid update modifier or pipeline-style update specified as an array`);
    if (!isObj(u[op])) throw fail(9, "FailedToParse", `Modifiers operate on fields but we found type ${tagOf(u[op]) === T.ARR ? "array" : typeof u[op]} instead. For example: {$mod: {<field>: ...}} not {${op}: ...}`);
    for (const path2 of Object.keys(u[op])) {
      if (path2 === "" || path2.split(".").includes("")) throw fail(56, "EmptyFieldName", `The update path '${path2}' contains an empty field name, which is not allowed.`);
      for (const p of op === "$rename" ? [path2, u[op][path2]] : [path2]) {
        // Two operators can't touch the same path or one inside the other, such as "a" and "a.b",
        // since the result would depend on their order. A `$rename` occupies both its names.
        for (const q of used) if (q === p || q.startsWith(p + ".") || p.startsWith(q + ".")) throw fail(40, "ConflictingUpdateOperators", `Updating the path '${p}' would create a conflict at '${q.length < p.length ? q : p}'`);
        used.add(p);
      }
      for (const m of path2.matchAll(/\$\[([^\]]+)\]/g)) if (!af.has(m[1])) throw badValue(`No array filter found for identifier '${m[1]}' in path '${path2}'`);
      ops.push({ op, path: path2, parts: path2.split("."), arg: u[op][path2] });
    }
  }
  for (const id of af.keys()) if (!ops.some((o) => o.path.includes(`$[${id}]`))) throw fail(9, "FailedToParse", `The array filter for identifier '${id}' was not used in the update ${JSON.stringify(u)}`);
  // Works through the paths in sorted order, so new fields are added in that order however the
  // command was written.
  ops.sort((a, b) => a.path < b.path ? -1 : a.path > b.path ? 1 : 0);
  return (doc, isInsert, filter) => {
    // Containers that this run has copied. `own` copies one the first time it is changed and
    // returns it as it is after that, so several operators on one document share a copy.
    const owned = /* @__PURE__ */ new Set();
    let changed = false;
    let root = doc;
    const own = (v) => {
      if (owned.has(v)) return v;
      const c = Array.isArray(v) ? [...v] : { ...v };
      owned.add(c);
      return c;
    };
    // Applies `f` to the value at a path and rebuilds the containers above it if it changed. `f`
    // may return the old value for no change, undefined to leave a missing field alone, or DEL to
    // remove it. `create` says whether missing parents are made.
    const write = (parts, f, create, path2) => {
      const go = (v, i) => {
        const p = parts[i];
        if (Array.isArray(v)) {
          let idx;
          if (p === "$") {
            // Uses the original `doc`, because the filter matched that one and earlier operators
            // may have changed `root`.
            const k = matchedIndex(doc, parts.slice(0, i).join("."), filter);
            if (k < 0) throw badValue("The positional operator did not find the match needed from the query.");
            idx = [k];
          } else if (p === "$[]") idx = v.map((_, k) => k);
          else if (p.startsWith("$[")) {
            const t = af.get(p.slice(2, -1));
            idx = v.flatMap((e, k) => t(e) ? [k] : []);
          } else if (/^\d+$/.test(p)) idx = [+p];
          else {
            if (!create) return v;
            throw fail(28, "PathNotViable", `Cannot create field '${p}' in element {${parts[i - 1]}: ${JSON.stringify(v).slice(0, 100)}}`);
          }
          let out = v;
          for (const k of idx) {
            const old2 = v[k], n2 = i === parts.length - 1 ? f(old2, path2) : step(old2, i + 1);
            if (n2 !== old2 || n2 === void 0 && k < v.length) {
              if (n2 === DEL) {
                if (k >= v.length) continue;
                out = own(out);
                // Removing an array element leaves null in its place, so that the later elements
                // keep their positions.
                out[k] = null;
              } else if (n2 === void 0) continue;
              else {
                out = own(out);
                // Writing beyond the end fills the gap: setting position 5 of a two-element array
                // adds three nulls first.
                while (out.length < k) out.push(null);
                out[k] = n2;
              }
              changed = true;
            }
          }
          return out;
        }
        if (p[0] === "$") {
          if (p.startsWith("$[")) throw badValue(`The path '${parts.slice(0, i).join(".")}' must exist in the document in order to apply array updates.`);
          throw badValue("The positional operator did not find the match needed from the query.");
        }
        const old = Object.hasOwn(v, p) ? v[p] : void 0, n = i === parts.length - 1 ? f(old, path2) : step(old, i + 1);
        if (n === DEL) {
          if (old === void 0) return v;
          const o2 = own(v);
          delete o2[p];
          changed = true;
          return o2;
        }
        if (n === old) return v;
        const o = own(v);
        if (p === "__proto__") throw badValue("field name not allowed");
        o[p] = n;
        changed = true;
        return o;
      };
      const step = (old, i) => {
        if (old === void 0) {
          if (!create) return void 0;
          const o = {};
          // The new document belongs to this run already, so `own` needn't copy it.
          owned.add(o);
          return go(o, i);
        }
        if (!isObj(old) && !Array.isArray(old)) {
          if (!create) return old;
          throw fail(28, "PathNotViable", `Cannot create field '${parts[i]}' in element {${parts[i - 1]}: ${JSON.stringify(old)}}`);
        }
        return go(old, i);
      };
      root = go(root, 0);
    };
    for (const { op, parts, path: path2, arg } of ops) {
      if (op === "$setOnInsert") {
        // Applies when the document is being inserted by an upsert, and is passed over in an
        // ordinary update.
        if (isInsert) write(parts, (old) => same(old, arg), true, path2);
        continue;
      }
      if (op === "$unset") {
        write(parts, (old) => old === void 0 ? void 0 : DEL, false, path2);
        continue;
      }
      if (op === "$rename") {
        let v;
        let from = root;
        for (const p of parts) from = isObj(from) ? from[p] : void 0;
        v = from;
        if (v === void 0) continue;
        // The value was read before this, so removing the old name first can't lose it.
        write(parts, () => DEL, false, path2);
        write(arg.split("."), () => v, true, arg);
        continue;
      }
      const f = apply[op];
      // The removing operators don't create missing parents: pulling from an absent array changes
      // nothing.
      write(parts, (old) => f(old, arg, path2), op !== "$pull" && op !== "$pullAll" && op !== "$pop", path2);
    }
    if (!isInsert && "_id" in doc && !eq(root._id, doc._id)) throw immutable();
    return changed ? root : doc;
  };
}
/**
 * Tells `write` to remove the field. Undefined can't say that, because it stands for a field to
 * leave alone.
 */
var DEL = /* @__PURE__ */ Symbol("delete");
var immutable = () => fail(66, "ImmutableField", "Performing an update on the path '_id' would modify the immutable field '_id'");
/**
 * Returns the old value if the new one equals it, so that the update counts as no change. Numbers
 * are replaced unless identical, because 5 and a Long of 5 are equal but of different types. The
 * clone keeps the command's value out of the document.
 */
var same = (old, v) => old !== void 0 && eq(old, v) && tagOf(old) !== T.NUM ? old : old !== void 0 && old === v ? old : clone(v);
var needNum2 = (op, path2, v, old) => {
  if (tagOf(v) !== T.NUM) throw typeMismatch(`Cannot ${op === "$inc" ? "increment" : "multiply"} with non-numeric argument: {${path2}: ${JSON.stringify(v)}}`);
  if (old !== void 0 && tagOf(old) !== T.NUM) throw typeMismatch(`Cannot apply ${op} to a value of non-numeric type. {${path2}: ${JSON.stringify(old)}}`);
};
var needArr = (op, path2, old) => {
  if (!Array.isArray(old)) throw op === "$push" || op === "$addToSet" ? badValue(`The field '${path2}' must be an array but is of type ${old === null ? "null" : typeof old} in document`) : badValue(`Cannot apply ${op} to a non-array value`);
  return old;
};
/**
 * The operators as functions of the old value, the argument and the path. Returning `old` itself
 * reports that nothing changed.
 */
var apply = {
  $set: (old, v) => same(old, v),
  $inc: (old, v, p) => {
    needNum2("$inc", p, v, old);
    // Adding 0 returns the old value, so it isn't written.
    return old === void 0 ? v : Number(v) === 0 ? old : add(old, v);
  },
  $mul: (old, v, p) => {
    needNum2("$mul", p, v, old);
    return old === void 0 ? 0 : mul(old, v);
  },
  $min: (old, v) => old === void 0 || cmp(v, old) < 0 ? v : old,
  $max: (old, v) => old === void 0 || cmp(v, old) > 0 ? v : old,
  $currentDate: (_, v) => v?.$type === "timestamp" ? new Timestamp({ t: Math.floor(Date.now() / 1e3), i: 1 }) : /* @__PURE__ */ new Date(),
  $push: (old, v, p) => {
    const a = old === void 0 ? [] : needArr("$push", p, old);
    const m = isObj(v) && "$each" in v ? v : { $each: [v] };
    if (!Array.isArray(m.$each)) throw badValue("The argument to $each in $push must be an array but it was of type: " + typeof m.$each);
    let r = [...a];
    const pos = m.$position ?? r.length;
    // The order is insert, sort, cut. Pushing 5 to [9, 1, 7] with `$sort: 1` and `$slice: -3`
    // gives [1, 5, 7, 9] and then [5, 7, 9].
    r.splice(pos, 0, ...m.$each.map(clone));
    if (m.$sort !== void 0) r.sort(isObj(m.$sort) ? sorter(m.$sort) : (x, y) => cmp(x, y) * m.$sort);
    if (m.$slice !== void 0) r = m.$slice < 0 ? r.slice(m.$slice) : r.slice(0, m.$slice);
    return old !== void 0 && eq(r, old) ? old : r;
  },
  $addToSet: (old, v, p) => {
    const a = old === void 0 ? [] : needArr("$addToSet", p, old);
    const r = [...a];
    // Compares with the growing result, so a value repeated inside `$each` is added once.
    for (const e of isObj(v) && "$each" in v ? v.$each : [v]) if (!r.some((x) => eq(x, e))) r.push(clone(e));
    return old !== void 0 && r.length === a.length ? old : r;
  },
  $pop: (old, v, p) => old === void 0 ? void 0 : needArr("$pop", p, old).length ? Number(v) < 0 ? old.slice(1) : old.slice(0, -1) : old,
  $pull: (old, v, p) => {
    if (old === void 0) return void 0;
    // The argument is a set of operators for the elements, a filter for elements that are
    // documents, or a plain value to remove.
    const t = isOps(v) ? compile({ v }) : null, o = !t && isObj(v) ? compile(v) : null;
    const r = needArr("$pull", p, old).filter((e) => !(t ? t({ v: e }) : o ? isObj(e) && o(e) : tagOf(v) === T.RE ? compile({ v })({ v: e }) : eq(e, v)));
    return r.length === old.length ? old : r;
  },
  $pullAll: (old, v, p) => {
    if (old === void 0) return void 0;
    const r = needArr("$pullAll", p, old).filter((e) => !v.some((x) => eq(x, e)));
    return r.length === old.length ? old : r;
  },
  $bit: (old, v) => {
    let n = Number(old ?? 0);
    if ("and" in v) n &= v.and;
    if ("or" in v) n |= v.or;
    if ("xor" in v) n ^= v.xor;
    return n;
  }
};
var known = /* @__PURE__ */ new Set([...Object.keys(apply), "$unset", "$rename", "$setOnInsert"]);
/**
 * Collects the fields an upsert can take from its filter: those with one certain value. { a: 1,
 * "b.c": 2, d: { $gt: 3 } } gives { a: 1, b: { c: 2 } }. An `$in` or `$or` counts if it has a
 * single entry.
 */
function seedOf(filter, out = {}) {
  const put = (path2, v) => {
    const ps = path2.split(".");
    let o = out;
    for (const p of ps.slice(0, -1)) o = o[p] ??= {};
    o[ps[ps.length - 1]] = clone(v);
  };
  for (const k of Object.keys(filter)) {
    const x = filter[k];
    if (k === "$and") x.forEach((f) => seedOf(f, out));
    else if (k === "$or") {
      if (x.length === 1) seedOf(x[0], out);
    } else if (k[0] === "$") continue;
    else if (!isOps(x)) {
      if (tagOf(x) !== T.RE) put(k, x);
    } else if ("$eq" in x) put(k, x.$eq);
    else if (Array.isArray(x.$in) && x.$in.length === 1) put(k, x.$in[0]);
    else if (Array.isArray(x.$all) && x.$all.length === 1 && !isObj(x.$all[0])) put(k, x.$all[0]);
  }
  return out;
}

// pipeline.ts
var num = (v) => Number(v);
/**
 * Returns a copy with the value at a path; the parts beside the path are shared. Undefined removes
 * the field, and an array gets the change in each element.
 */
var setPath = (o, ps, v, i = 0) => {
  if (Array.isArray(o)) return o.map((e) => setPath(e, ps, v, i));
  const c = isObj(o) ? { ...o } : {};
  const p = ps[i];
  if (i === ps.length - 1) {
    if (v === void 0) delete c[p];
    else c[p] = v;
  } else c[p] = setPath(c[p], ps, v, i + 1);
  return c;
};
/**
 * Turns nested fields into paths, { a: { b: 1 } } into "a.b", so that `$set` adds to a stored
 * document `a` and doesn't replace it. A document that starts with "$" is an expression and stays
 * whole.
 */
var flatten = (o, pre = "") => Object.keys(o).flatMap((k) => isObj(o[k]) && Object.keys(o[k]).length && Object.keys(o[k])[0][0] !== "$" ? flatten(o[k], pre + k + ".") : [[pre + k, o[k]]]);
/**
 * Compiles one output field of `$group`, `$bucket` or a window. The function takes the documents
 * of the group and `ctx`, which makes the expression context for a document.
 */
function groupAcc(name, spec) {
  const op = Object.keys(spec)[0], a = spec[op];
  if (["$firstN", "$lastN", "$minN", "$maxN", "$top", "$bottom", "$topN", "$bottomN"].includes(op)) {
    const e2 = compileExpr(a.output ?? a.input), n = a.n !== void 0 ? compileExpr(a.n) : () => 1;
    return (docs, ctx) => {
      const ds = a.sortBy ? sortDocs(docs, a.sortBy) : docs;
      let v = ds.map((d) => e2(ctx(d)) ?? null);
      // `n` is computed once for the group, from its first document.
      const k = num(n(ctx(docs[0])));
      if (op === "$minN") v = v.sort(cmp);
      if (op === "$maxN") v = v.sort((x, y) => cmp(y, x));
      const r = op === "$lastN" || op.startsWith("$bottom") ? v.slice(-k) : v.slice(0, k);
      return op === "$top" || op === "$bottom" ? r[0] : r;
    };
  }
  if (!accum[op]) throw new DbError(15952, "Location15952", `unknown group operator '${op}'`);
  if (op === "$count") return (docs) => docs.length;
  const e = compileExpr(a);
  return (docs, ctx) => accum[op](docs.map((d) => e(ctx(d))));
}
/**
 * Passes an array of documents through the stages in turn. The documents may be the stored ones,
 * so stages return new documents and don't change them. `env` supplies `read` for other
 * collections, the variables, the time check and, if writing is allowed, `out`.
 */
function run(docs, pipeline, env) {
  const ctx = (d) => ({ root: d, cur: d, vars: env.vars });
  for (const st of pipeline) {
    const ks = Object.keys(st ?? {});
    if (ks.length !== 1) throw new DbError(40323, "Location40323", "A pipeline stage specification object must contain exactly one field.");
    const op = ks[0], a = st[op];
    env.tick();
    switch (op) {
      case "$match": {
        const p = compile(a, env.vars);
        docs = docs.filter(p);
        break;
      }
      case "$sort":
        docs = sortDocs(docs, a);
        break;
      case "$skip":
        docs = docs.slice(num(a));
        break;
      case "$limit":
        docs = docs.slice(0, num(a));
        break;
      case "$count":
        docs = docs.length ? [{ [a]: docs.length }] : [];
        break;
      case "$project": {
        const p = compileProjection(a, false);
        docs = docs.map((d) => p(d, env.vars));
        break;
      }
      case "$set":
      case "$addFields": {
        const es = flatten(a).map(([k, x]) => [k.split("."), compileExpr(x)]);
        docs = docs.map((d) => {
          let o = d;
          const c = ctx(d);
          // Each expression sees the document as it entered the stage, so a field added here can't
          // be used by another one in the same stage.
          for (const [ps, e] of es) o = setPath(o, ps, e(c));
          return o;
        });
        break;
      }
      case "$unset": {
        const p = compileProjection(Object.fromEntries((Array.isArray(a) ? a : [a]).map((k) => [k, 0])), false);
        docs = docs.map((d) => p(d));
        break;
      }
      case "$replaceRoot":
      case "$replaceWith": {
        const e = compileExpr(op === "$replaceRoot" ? a.newRoot : a);
        docs = docs.map((d) => {
          const v = e(ctx(d));
          if (!isObj(v)) throw new DbError(40228, "Location40228", `'newRoot' expression must evaluate to an object, but resulting value was: ${JSON.stringify(v)}`);
          return v;
        });
        break;
      }
      case "$unwind": {
        const o = typeof a === "string" ? { path: a } : a, ps = o.path.slice(1).split("."), keep = o.preserveNullAndEmptyArrays, ix = o.includeArrayIndex;
        const out = [];
        for (const d of docs) {
          let v = d;
          for (const p of ps) v = isObj(v) ? v[p] : void 0;
          const put = (x, i) => {
            // A value that isn't an array keeps its document as it is; an element replaces the
            // array in a copy.
            let r = x === v ? d : setPath(d, ps, x);
            if (ix) r = setPath(r, ix.split("."), i);
            out.push(r);
          };
          if (Array.isArray(v)) {
            // One document for each element. An empty array gives none, unless
            // `preserveNullAndEmptyArrays` keeps the document without the field.
            if (v.length) v.forEach((e, i) => put(e, i));
            else if (keep) put(void 0, null);
          } else if (v === void 0 || v === null) {
            if (keep) put(v, null);
          } else put(v, null);
        }
        docs = out;
        break;
      }
      case "$group": {
        if (!("_id" in a)) throw new DbError(15955, "Location15955", "a group specification must include an _id");
        const idE = compileExpr(a._id), fs2 = Object.keys(a).filter((k) => k !== "_id").map((k) => [k, groupAcc(k, a[k])]);
        const g = /* @__PURE__ */ new Map();
        for (const d of docs) {
          // Groups are found by `key`, so equal numbers of different types fall together, and a
          // missing value joins the null group.
          const id = idE(ctx(d)) ?? null, k = key(id);
          let x = g.get(k);
          if (!x) g.set(k, x = { id, ds: [] });
          x.ds.push(d);
        }
        docs = [...g.values()].map(({ id, ds }) => {
          const o = { _id: id };
          for (const [k, f] of fs2) o[k] = f(ds, ctx);
          return o;
        });
        break;
      }
      case "$lookup": {
        const { from, localField: lf, foreignField: ff, as, let: lv, pipeline: pl } = a;
        const lets = Object.keys(lv ?? {}).map((k) => [k, compileExpr(lv[k])]);
        const aps = as.split("."), lps = lf?.split(".");
        // Runs the inner pipeline on the documents found. The variables of `let` are computed from
        // the outer document and added to a copy of the others.
        const sub = (d, base) => {
          if (!pl) return base;
          const vars = { ...env.vars };
          for (const [k, e] of lets) vars[k] = e(ctx(d));
          return run(base, pl, { ...env, vars });
        };
        docs = docs.map((d) => {
          env.tick();
          let base;
          if (lf !== void 0) {
            // An array matches a foreign document by one of its elements. A missing local field
            // counts as null and so matches foreign documents that lack theirs.
            const v = pathOf(d, lps);
            base = env.read(from, { [ff]: Array.isArray(v) ? { $in: v } : { $eq: v ?? null } });
          } else base = env.read(from, pl?.[0]?.$match && !("$expr" in pl[0].$match) ? pl[0].$match : {});
          return setPath(d, aps, sub(d, base));
        });
        break;
      }
      case "$facet": {
        const o = {};
        for (const k of Object.keys(a)) o[k] = run(docs, a[k], env);
        docs = [o];
        break;
      }
      case "$unionWith": {
        const { coll, pipeline: pl } = typeof a === "string" ? { coll: a, pipeline: [] } : a;
        docs = docs.concat(run(env.read(coll, {}), pl ?? [], env));
        break;
      }
      case "$sortByCount":
        docs = run(docs, [{ $group: { _id: a, count: { $sum: 1 } } }, { $sort: { count: -1 } }], env);
        break;
      case "$sample": {
        const r = [...docs];
        // Swaps each position, from the end down, with a random one up to itself, which gives each
        // order the same chance; the first `size` documents are then taken.
        for (let i = r.length - 1; i > 0; i--) {
          const j = Math.floor(Math.random() * (i + 1));
          [r[i], r[j]] = [r[j], r[i]];
        }
        docs = r.slice(0, num(a.size));
        break;
      }
      case "$bucket": {
        const e = compileExpr(a.groupBy), b = a.boundaries;
        const tag = (d) => {
          const v = e(ctx(d));
          // A bucket includes its lower boundary and excludes its upper one: with 0, 10, 20 the
          // value 10 falls in the second. It is named after its lower boundary.
          for (let i = 0; i < b.length - 1; i++) if (cmpX(v, b[i]) >= 0 && cmpX(v, b[i + 1]) < 0) return b[i];
          if (!("default" in a)) throw new DbError(40066, "Location40066", "$switch could not find a matching branch for an input, and no default was specified.");
          return a.default;
        };
        const m = /* @__PURE__ */ new Map();
        for (const d of docs) {
          const id = tag(d), k = key(id);
          if (!m.has(k)) m.set(k, { id, ds: [] });
          m.get(k).ds.push(d);
        }
        const out = a.output ?? { count: { $sum: 1 } };
        const fs2 = Object.keys(out).map((k) => [k, groupAcc(k, out[k])]);
        docs = [...m.values()].sort((x, y) => cmp(x.id, y.id)).map(({ id, ds }) => Object.fromEntries([["_id", id], ...fs2.map(([k, f]) => [k, f(ds, ctx)])]));
        break;
      }
      case "$redact": {
        const e = compileExpr(a);
        docs = docs.filter((d) => e({ ...ctx(d), vars: { ...env.vars, KEEP: "k", PRUNE: "p", DESCEND: "k" } }) === "k");
        break;
      }
      case "$setWindowFields": {
        const pe = a.partitionBy !== void 0 ? compileExpr(a.partitionBy) : () => null;
        const parts = /* @__PURE__ */ new Map();
        for (const d of docs) {
          const k = key(pe(ctx(d)) ?? null);
          if (!parts.has(k)) parts.set(k, []);
          parts.get(k).push(d);
        }
        const out = [];
        for (let ds of parts.values()) {
          if (a.sortBy) ds = sortDocs(ds, a.sortBy);
          ds.forEach((d, i) => {
            let r = d;
            for (const f of Object.keys(a.output)) {
              const { window: w, ...acc } = a.output[f];
              const op2 = Object.keys(acc)[0];
              let v;
              if (op2 === "$documentNumber") v = i + 1;
              else if (op2 === "$rank" || op2 === "$denseRank") {
                const s = Object.keys(a.sortBy)[0].split(".");
                const vs = ds.map((x) => pathOf(x, s));
                // The rank is the position of the first equal value, the dense rank the number of
                // distinct values so far: 10, 20, 20, 30 gives 1, 2, 2, 4 and 1, 2, 2, 3.
                v = op2 === "$rank" ? vs.findIndex((x) => cmpX(x, vs[i]) === 0) + 1 : uniq(vs.slice(0, i + 1)).length;
              } else if (op2 === "$shift") {
                const t = ds[i + acc.$shift.by];
                v = t ? compileExpr(acc.$shift.output)(ctx(t)) : acc.$shift.default ?? null;
              } else {
                if (w?.range) throw badValue("window ranges are not supported");
                const [lo, hi] = w?.documents ?? ["unbounded", "unbounded"];
                // Turns a window limit into an array position, relative to the current document
                // `i`. A window from -1 to 1 at position 2 covers positions 1 to 3.
                const at = (x, e) => x === "unbounded" ? e : x === "current" ? i : i + x;
                v = groupAcc(f, acc)(ds.slice(Math.max(0, at(lo, 0)), at(hi, ds.length - 1) + 1), ctx);
              }
              r = setPath(r, f.split("."), v);
            }
            out.push(r);
          });
        }
        docs = out;
        break;
      }
      case "$graphLookup": {
        const e = compileExpr(a.startWith);
        docs = docs.map((d) => {
          // Records found so far, by _id. A record reached again isn't followed again, so a loop
          // in the data comes to an end.
          const seen = /* @__PURE__ */ new Map();
          let front = [e(ctx(d))].flat(), depth = 0;
          // Each round looks up the values gathered in the one before. `maxDepth` 0 allows the
          // first round alone.
          while (front.length && (a.maxDepth === void 0 || depth <= a.maxDepth)) {
            const next = [];
            for (const r of env.read(a.from, { $and: [{ [a.connectToField]: { $in: front } }, a.restrictSearchWithMatch ?? {}] })) {
              const k = key(r._id);
              if (!seen.has(k)) {
                seen.set(k, a.depthField ? { ...r, [a.depthField]: depth } : r);
                next.push(...[pathOf(r, a.connectFromField.split("."))].flat().filter((x) => x !== void 0));
              }
            }
            front = next;
            depth++;
          }
          return { ...d, [a.as]: [...seen.values()] };
        });
        break;
      }
      case "$out":
      case "$merge":
        // Callers that allow no writing, such as `distinct`, leave `out` undefined.
        if (!env.out) throw badValue(`${op} is not allowed here`);
        env.out(st, docs);
        docs = [];
        break;
      default:
        throw new DbError(40324, "Location40324", `Unrecognized pipeline stage name: '${op}'`);
    }
  }
  return docs;
}

// auth.ts
import { createHash, createHmac, pbkdf2Sync, randomBytes, timingSafeEqual } from "crypto";
import { Binary as Binary2 } from "bson";
/**
 * `start` sends this number to the client, not the one stored with the user, so a change would
 * stop the passwords stored before it from working.
 */
var ITER = 4096;
var hmac = (k, s) => createHmac("sha256", k).update(s).digest();
/**
 * Derives what SCRAM-SHA-256 needs to check a password later: the salt, a hash of the client key,
 * and the server key. The password itself isn't stored.
 */
function credentials(pwd) {
  const salt = randomBytes(28), sp = pbkdf2Sync(pwd.normalize("NFKC"), salt, ITER, 32, "sha256");
  return { "SCRAM-SHA-256": { iterationCount: ITER, salt: salt.toString("base64"), storedKey: createHash("sha256").update(hmac(sp, "Client Key")).digest("base64"), serverKey: hmac(sp, "Server Key").toString("base64") } };
}
var failed = () => new DbError(18, "AuthenticationFailed", "Authentication failed.");
/**
 * One SCRAM sign-in on one connection. `start` answers the client's first message, `next` checks
 * its proof, and unless `skipEmpty` is set the client sends one more empty message before the
 * exchange is done.
 */
var Scram = class {
  constructor(db, look, skipEmpty) {
    this.db = db;
    this.look = look;
    this.skipEmpty = skipEmpty;
  }
  db;
  look;
  skipEmpty;
  first = "";
  bare = "";
  nonce = "";
  step = 0;
  user = null;
  start(payload) {
    const m = /^n,,(n=([^,]*),r=([^,]+))$/.exec(payload.toString());
    if (!m) throw failed();
    // In a SCRAM user name "," is sent as "=2C" and "=" as "=3D". The comma is decoded first, so
    // that a name with the text "=2C" in it, sent as "=3D2C", comes out right.
    this.user = this.look(this.db, m[2].replace(/=2C/g, ",").replace(/=3D/g, "="));
    const c = this.user?.credentials["SCRAM-SHA-256"];
    this.bare = m[1];
    this.nonce = m[3] + randomBytes(24).toString("base64");
    // An unknown user gets a salt computed from the name, the same on each try, and the sign-in
    // goes on until `next` rejects it. `first` is kept because the proof covers it.
    this.first = `r=${this.nonce},s=${c?.salt ?? hmac(SECRET, m[2]).subarray(0, 28).toString("base64")},i=${ITER}`;
    return Buffer.from(this.first);
  }
  next(payload) {
    if (this.step++ > 0) return { out: Buffer.alloc(0), done: true };
    const m = /^(c=biws,r=([^,]+)),p=(.+)$/.exec(payload.toString());
    const c = this.user?.credentials["SCRAM-SHA-256"];
    if (!m || !c || m[2] !== this.nonce) throw failed();
    // The signature covers the messages exchanged so far, so they must be kept byte for byte. XOR
    // with it turns the proof back into the client key, whose hash has to equal the stored one.
    const msg = `${this.bare},${this.first},${m[1]}`, sig = hmac(Buffer.from(c.storedKey, "base64"), msg), proof = Buffer.from(m[3], "base64");
    // A SHA-256 value has 32 bytes, and the comparison below throws if the lengths differ.
    if (proof.length !== 32) throw failed();
    const ck = Buffer.from(proof.map((b, i) => b ^ sig[i]));
    if (!timingSafeEqual(createHash("sha256").update(ck).digest(), Buffer.from(c.storedKey, "base64"))) throw failed();
    // The server's own signature, by which the client sees that the server knows the user's keys.
    return { out: Buffer.from("v=" + hmac(Buffer.from(c.serverKey, "base64"), msg).toString("base64")), done: this.skipEmpty };
  }
};
var SECRET = randomBytes(32);
/**
 * The order of these lists matters: `builtin` uses `R.slice(1)` to leave out "find" and
 * `W.slice(3)` to leave out "insert", "update" and "remove". That is how dbAdmin manages
 * collections without access to the documents.
 */
var R = ["find", "listCollections", "listIndexes", "collStats", "dbStats"];
var W = ["insert", "update", "remove", "createCollection", "dropCollection", "createIndex", "dropIndex", "convertToCapped", "renameCollectionSameDB"];
var A = ["collMod", "dropDatabase", "validate"];
var U = ["createUser", "dropUser", "createRole", "dropRole", "grantRole", "revokeRole", "viewUser", "viewRole", "changePassword"];
var builtin = { read: R, readWrite: [...R, ...W], dbAdmin: [...R.slice(1), ...W.slice(3), ...A], userAdmin: U, dbOwner: [...R, ...W, ...A, ...U], readAnyDatabase: [...R, "listDatabases"], readWriteAnyDatabase: [...R, ...W, "listDatabases"], dbAdminAnyDatabase: [...R.slice(1), ...W.slice(3), ...A, "listDatabases"], userAdminAnyDatabase: [...U, "listDatabases"], root: ["*"], clusterMonitor: ["listDatabases", "serverStatus"] };
var isBuiltin = (r) => r in builtin;
/**
 * Flattens roles into a list of privileges, following roles that contain roles. `seen` lets each
 * role count once, so roles that name each other don't recurse for ever.
 */
function privileges(roles, look, seen = /* @__PURE__ */ new Set()) {
  return roles.flatMap((r) => {
    const id = r.db + "." + r.role;
    if (seen.has(id)) return [];
    seen.add(id);
    // These names mark the built-in roles that hold for the whole server and not for the database
    // they were granted in.
    const any = /Any|root|cluster/.test(r.role);
    if (builtin[r.role]) return [{ db: any ? "" : r.db, coll: "", actions: builtin[r.role] }];
    const d = look(r.db, r.role);
    if (!d) return [];
    return [...d.privileges.map((p) => ({ db: p.resource.anyResource ? "" : p.resource.cluster ? "" : p.resource.db, coll: p.resource.collection ?? "", actions: p.actions })), ...privileges(d.roles, look, seen)];
  });
}
/**
 * Whether one of the privileges covers an action on a collection. A privilege for a whole database
 * leaves out the "system." collections, where users and roles are kept; they need the action "*"
 * or a privilege that names them.
 */
var allowed = (ps, action, db, coll) => ps.some((p) => (p.db === "" || p.db === db) && (p.coll === "" ? !coll.startsWith("system.") || p.actions[0] === "*" : p.coll === coll) && (p.actions[0] === "*" || p.actions.includes(action)));
var bin = (b) => new Binary2(b);

// commands.ts
var Raw = class {
  /**
   * An answer whose documents are BSON bytes already. `cursorDoc` copies them into the reply
   * without decoding; `batch` is the field name, "firstBatch" or "nextBatch".
   */
  constructor(batch, docs, id, ns) {
    this.batch = batch;
    this.docs = docs;
    this.id = id;
    this.ns = ns;
  }
  batch;
  docs;
  id;
  ns;
};
var nf = (m = "ns not found") => new DbError(26, "NamespaceNotFound", m);
/**
 * The whole database: collections and views by their full name "db.collection", open cursors, and
 * the state of the command being run. `exec` is the way in. A command runs from start to end
 * without waiting, so `deadline` can be one shared field.
 */
var Db = class _Db {
  constructor(store, opt = {}) {
    this.store = store;
    this.opt = opt;
    const specs = [];
    store.load((o) => {
      if (o.t === "m") {
        this.meta(o.ns, decode(o.raw), specs);
        return;
      }
      // Collections are created here without logging, as writing to the store while reading from
      // it would add the same entries again.
      const c = this.need(o.ns, false);
      if (o.t === "d") {
        c.recs.delete(o.k);
        return;
      }
      // Journal entries carry no key for a document, so it is taken from the _id in the bytes.
      const k = o.k ?? key(peekId(o.raw));
      const old = c.recs.get(k);
      if (old) {
        // A later entry for the same _id replaces the earlier one and keeps its place in the
        // order.
        old.raw = o.raw;
      } else c.recs.set(k, new Rec(k, void 0, store.cold ? void 0 : o.raw));
    });
    // Indexes are built after the last entry was read, so a document that was changed many times
    // is indexed once.
    for (const c of this.colls.values()) for (const s of c.options.indexes ?? []) c.buildIndex(s);
  }
  store;
  opt;
  colls = /* @__PURE__ */ new Map();
  views = /* @__PURE__ */ new Map();
  cursors = /* @__PURE__ */ new Map();
  nextCursor = 0n;
  authVer = 1;
  started = Date.now();
  deadline = 0;
  fail = null;
  meta(ns, m, _s) {
    if (m.drop) {
      this.colls.delete(ns);
      this.views.delete(ns);
    } else if (m.viewOn) this.views.set(ns, m);
    else {
      const c = this.need(ns, false);
      c.options = m;
    }
  }
  saveMeta(c) {
    // Index specs travel inside the collection's options, and the constructor reads them back from
    // there. The _id index is left out, since each collection creates its own.
    c.options.indexes = c.idx.slice(1).map((i) => i.spec);
    this.store.meta(c.ns, encode(c.options));
  }
  /**
   * Returns a collection and creates it if needed. A view throws, which commands also use to
   * refuse writing to one.
   */
  need(ns, log = true) {
    let c = this.colls.get(ns);
    if (!c) {
      if (this.views.has(ns)) throw new DbError(166, "CommandNotSupportedOnView", `Namespace ${ns} is a view, not a collection`);
      if (/[\0$]/.test(ns) || ns.length > 255 || ns.endsWith(".")) throw new DbError(73, "InvalidNamespace", `Invalid namespace specified '${ns}'`);
      this.colls.set(ns, c = new Coll(ns, this.store));
      if (log) this.saveMeta(c);
    }
    return c;
  }
  /**
   * Called in long loops; `exec` sets the deadline at the start of each command. An arrow
   * function, because it is passed around without its object.
   */
  tick = () => {
    if (this.deadline && Date.now() > this.deadline) throw new DbError(50, "MaxTimeMSExpired", "operation exceeded time limit");
  };
  /** Documents of a collection or a view. */
  read(db, name, filter) {
    const v = this.views.get(db + "." + name);
    // The filter is applied after the view's pipeline, where its fields exist. `pushDown` also
    // puts a copy of what it can in front, to read fewer documents.
    if (v) return this.agg(db, v.viewOn, [...pushDown(v.pipeline, filter), { $match: filter }]);
    const c = this.colls.get(db + "." + name);
    return c ? c.find(filter, { tick: this.tick }).map((r) => c.doc(r)) : [];
  }
  agg(db, name, pipeline) {
    let first = {}, rest = pipeline;
    const env = { read: (c2, f) => this.read(db, c2, f), vars: { NOW: /* @__PURE__ */ new Date() }, tick: this.tick, out: (s, docs) => this.out(db, s, docs) };
    const c = this.colls.get(db + "." + name);
    if (c) {
      const o = {};
      let i = 0;
      // The leading stages go to `find`, where an index can serve them. They are taken in the
      // order match, sort, skip, limit, which is the order in which `find` applies them; the rest
      // runs on the result.
      if (pipeline[i]?.$match) first = pipeline[i++].$match;
      if (pipeline[i]?.$sort) o.sort = pipeline[i++].$sort;
      if (pipeline[i]?.$skip !== void 0) o.skip = Number(pipeline[i++].$skip);
      if (pipeline[i]?.$limit !== void 0) o.limit = Number(pipeline[i++].$limit);
      rest = pipeline.slice(i);
      return run(c.find(first, { ...o, tick: this.tick }).map((r) => c.doc(r)), rest, env);
    }
    if (this.views.has(db + "." + name)) {
      if (pipeline[0]?.$match) {
        first = pipeline[0].$match;
        rest = pipeline.slice(1);
      }
      return run(this.read(db, name, first), rest, env);
    }
    return run([], pipeline, env);
  }
  out(db, s, docs) {
    if (s.$out) {
      const n = typeof s.$out === "string" ? `${db}.${s.$out}` : `${s.$out.db}.${s.$out.coll}`;
      const c2 = this.need(n);
      // `$out` replaces the content of the target. The documents were computed before this, so the
      // target may also be a source.
      for (const r of [...c2.recs.values()]) c2.remove(r);
      for (const d of docs) c2.insert(d._id === void 0 ? { _id: new ObjectId2(), ...d } : d);
      return;
    }
    const m = s.$merge;
    const into = typeof m === "string" ? m : m.into;
    const c = this.need(typeof into === "string" ? `${db}.${into}` : `${into.db}.${into.coll}`);
    const on2 = [m.on ?? "_id"].flat();
    for (const d of docs) {
      // Looks for a target document with the same values in the `on` fields; without `on` that is
      // the _id.
      const r = c.find(Object.fromEntries(on2.map((k) => [k, d[k] ?? null])), { limit: 1 })[0];
      if (r) {
        const w = m.whenMatched ?? "merge";
        if (w === "fail") throw new DbError(11e3, "DuplicateKey", "matched");
        if (w === "keepExisting") continue;
        const old = c.doc(r);
        c.replace(r, w === "replace" ? { ...d, _id: old._id } : Array.isArray(w) ? compilePipelineUpdate(w, { new: d })(old, false, {}) : { ...old, ...d });
      } else if ((m.whenNotMatched ?? "insert") === "insert") c.insert(d._id === void 0 ? { _id: new ObjectId2(), ...d } : d);
      else if (m.whenNotMatched === "fail") throw new DbError(13113, "MergeStageNoMatchingDocument", "$merge could not find a matching document in the target collection for at least one document in the source collection");
    }
  }
  /**
   * Returns the first batch and keeps the rest behind a cursor. `get(i)` encodes a document when
   * its turn comes, so a reader who stops early saves that work. `single` means that no cursor is
   * kept.
   */
  cursor(ns, batchKey, n, single, total, get, user) {
    let i = 0;
    const next = (k, bytes) => {
      const out = [];
      let b = 0;
      while (i < total && out.length < k) {
        const d = get(i);
        // A batch stays within the byte limit but holds at least one document, or a large one
        // could stop the cursor from moving on.
        if (out.length && b + d.length > bytes) break;
        b += d.length;
        out.push(d);
        i++;
      }
      return out;
    };
    const first = next(n ?? 101, 16 << 20);
    let id = 0n;
    if (i < total && !single) {
      // The result isn't 0, as 0 in a reply says that there is nothing more to fetch.
      id = ++this.nextCursor * 7919n + 1n;
      this.cursors.set(id, { ns, next, done: () => i >= total, at: Date.now(), user });
    }
    return new Raw(batchKey, first, id, ns);
  }
  /**
   * Removes documents that have outlived an `expireAfterSeconds` index. With 3600 seconds, those
   * dated an hour ago or earlier go. The range compares dates with dates, so a document without a
   * date in the field stays.
   */
  ttl(now = Date.now()) {
    let n = 0;
    for (const c of this.colls.values()) for (const ix of c.idx) {
      const s = ix.spec.expireAfterSeconds;
      if (s === void 0) continue;
      const f = ix.fields[0];
      const lim = new Date(now - Number(s) * 1e3);
      for (const r of c.find({ [f]: { $lte: lim } })) {
        c.remove(r);
        n++;
      }
    }
    // No command is running around this, so the removals are committed here.
    if (n) this.store.commit();
    return n;
  }
  update(c, u, hit) {
    if (u.multi && !Array.isArray(u.u) && Object.keys(u.u)[0]?.[0] !== "$") throw new DbError(9, "FailedToParse", "multi update is not supported for replacement-style update");
    const up = Array.isArray(u.u) ? compilePipelineUpdate(u.u, u.c) : compileUpdate(u.u, u.arrayFilters);
    // Limit 0 means no limit. The matches are listed before the first change, so a document that
    // moves within an index isn't updated twice.
    const rs = c.find(u.q, { limit: u.multi ? 0 : 1, tick: this.tick });
    for (const r of rs) {
      const old = c.doc(r), d = up(old, false, u.q);
      hit.n++;
      // The same object means that nothing changed: the document counts as matched but not as
      // modified, and nothing is written.
      if (d !== old) {
        c.replace(r, d);
        hit.mod++;
      }
    }
    if (!rs.length && u.upsert) {
      const d = this.upsert(c, u.q, up, !Array.isArray(u.u) && Object.keys(u.u)[0]?.[0] !== "$");
      hit.n++;
      hit.up = d._id;
    }
  }
  upsert(c, q, up, replace) {
    const seed = seedOf(q);
    // Operators start from the fields of the filter; a replacement takes over its _id alone.
    let d = up(replace ? seed._id !== void 0 ? { _id: seed._id } : {} : seed, true, q);
    // The _id goes to the front. `peekId` looks for it there first.
    if (d._id === void 0 || Object.keys(d)[0] !== "_id") {
      const { _id, ...r } = d;
      d = { _id: _id ?? new ObjectId2(), ...r };
    }
    c.insert(d);
    return d;
  }
  static writeErr(e, i) {
    // An unexpected error goes on to `handle`; a DbError becomes an entry for the statement at
    // position `i`.
    if (!(e instanceof DbError)) throw e;
    return { index: i, code: e.code, errmsg: e.message, ...e.extra };
  }
  /**
   * Runs one command, named by its first field. `raws` holds documents that came as separate
   * sections, still as bytes. The reply is a plain document or a Raw; errors are thrown.
   */
  exec(cmd, raws, conn) {
    const name = Object.keys(cmd)[0], db = cmd.$db ?? "test";
    const coll = typeof cmd[name] === "string" ? cmd[name] : "";
    const ns = db + "." + coll;
    const who = conn.user ? conn.user._id : null;
    if (cmd.startTransaction || cmd.autocommit === false || cmd.txnNumber !== void 0 && !this.opt.replSet) throw new DbError(20, "IllegalOperation", "Transaction numbers are only allowed on a replica set member or mongos");
    const need = ACTION[name];
    if (need === void 0) throw new DbError(59, "CommandNotFound", `no such command: '${name}'`);
    // Permissions are checked when sign-in is required, and also for a user who signed in although
    // it isn't.
    if (need && (conn.user || this.opt.auth)) this.authorize(need, name, cmd, db, coll, conn);
    if (this.fail && name !== "configureFailPoint" && this.fail.data.failCommands.includes(name)) {
      const f = this.fail, d = f.data;
      // Counts down the remaining failures and switches the fail point off with the last one.
      if (typeof f.mode === "object" && --f.mode.times <= 0) this.fail = null;
      if (d.closeConnection) throw new Error("closed by fail point");
      if (d.errorCode) throw new DbError(d.errorCode, d.errorCode === 11e3 ? "DuplicateKey" : "FailPoint", `Failing command via 'failCommand' failpoint`, d.errorLabels ? { errorLabels: d.errorLabels } : {});
    }
    this.deadline = Number(cmd.maxTimeMS ?? 0) ? Date.now() + Number(cmd.maxTimeMS) : 0;
    if (Number(cmd.maxTimeMS) < 0) throw badValue("maxTimeMS");
    switch (name) {
      case "hello":
      case "isMaster":
      case "ismaster": {
        const r = { helloOk: true, ...name === "hello" ? { isWritablePrimary: true } : { ismaster: true }, maxBsonObjectSize: 16777216, maxMessageSizeBytes: 48e6, maxWriteBatchSize: 1e5, localTime: /* @__PURE__ */ new Date(), logicalSessionTimeoutMinutes: 30, connectionId: conn.id, minWireVersion: 0, maxWireVersion: 17, readOnly: false };
        if (this.opt.replSet) Object.assign(r, { setName: this.opt.replSet, setVersion: 1, secondary: false, hosts: [this.opt.host], primary: this.opt.host, me: this.opt.host, electionId: new ObjectId2("7fffffff0000000000000001") });
        if (false) {
          const [d, ...u] = cmd.saslSupportedMechs.split(".");
          if (this.userOf(d, u.join("."))) r.saslSupportedMechs = ["SCRAM-SHA-256"];
        }
        return { ...r, ok: 1 };
      }
      case "ping":
      case "endSessions":
      case "killSessions":
      case "refreshSessions":
      case "setParameter":
        return { ok: 1 };
      case "buildInfo":
      case "buildinfo":
        return { version: "6.0.0", versionArray: [6, 0, 0, 0], gitVersion: "none", modules: [], bits: 64, debug: false, maxBsonObjectSize: 16777216, storageEngines: ["embedded"], ok: 1 };
      case "configureFailPoint":
        this.fail = cmd.mode === "off" ? null : { mode: cmd.mode, data: cmd.data };
        return { ok: 1 };
      case "connectionStatus":
        return { authInfo: { authenticatedUsers: conn.user ? [{ user: conn.user.user, db: conn.user.db }] : [], authenticatedUserRoles: conn.user?.roles ?? [] }, ok: 1 };
      case "serverStatus":
        return { version: "6.0.0", process: "docdb", uptime: (Date.now() - this.started) / 1e3, connections: { current: 1 }, ok: 1 };
      case "getParameter":
      case "getLog":
      case "hostInfo":
      case "getCmdLineOpts":
        return { ok: 1, log: [], parsed: {} };
      case "dbStats": {
        const cs = [...this.colls.values()].filter((c) => c.ns.startsWith(db + "."));
        return { db, collections: cs.length, objects: cs.reduce((a, c) => a + c.recs.size, 0), dataSize: 0, storageSize: 0, indexes: cs.reduce((a, c) => a + c.idx.length, 0), ok: 1 };
      }
      case "collStats": {
        const c = this.colls.get(ns);
        return { ns, count: c?.recs.size ?? 0, size: 0, nindexes: c?.idx.length ?? 0, ok: 1 };
      }
      case "insert": {
        const c = this.need(ns);
        const docs = raws.documents ?? cmd.documents;
        const errs = [];
        let n = 0;
        for (let i = 0; i < docs.length; i++) {
          try {
            let raw = Buffer.isBuffer(docs[i]) ? docs[i] : void 0;
            let d = raw ? decode(raw) : docs[i];
            // Puts a missing or misplaced _id in front. The received bytes no longer fit the
            // document then, so they are dropped and `insert` encodes it again.
            if (Object.keys(d)[0] !== "_id") {
              const { _id, ...r } = d;
              d = { _id: _id ?? new ObjectId2(), ...r };
              raw = void 0;
            }
            c.insert(d, raw);
            n++;
          } catch (e) {
            errs.push(_Db.writeErr(e, i));
            // In an ordered insert the first error ends the run, while the documents before it
            // stay.
            if (cmd.ordered !== false) break;
          }
        }
        return { n, ...errs.length ? { writeErrors: errs } : {}, ok: 1 };
      }
      case "update": {
        const us = raws.updates ? raws.updates.map(decode) : cmd.updates;
        const errs = [], ups = [];
        let n = 0, m = 0;
        // An upsert may create the collection; a plain update doesn't.
        const c = us.some((u) => u.upsert) ? this.need(ns) : this.colls.get(ns);
        if (!c && this.views.has(ns)) this.need(ns);
        for (let i = 0; i < us.length; i++) {
          const h = { n: 0, mod: 0, up: void 0 };
          try {
            if (c) this.update(c, us[i], h);
            else compileUpdateAny(us[i]);
          } catch (e) {
            errs.push(_Db.writeErr(e, i));
          }
          n += h.n;
          m += h.mod;
          if (h.up !== void 0) ups.push({ index: i, _id: h.up });
          if (errs.length && cmd.ordered !== false) break;
        }
        return { n, nModified: m, ...ups.length ? { upserted: ups } : {}, ...errs.length ? { writeErrors: errs } : {}, ok: 1 };
      }
      case "delete": {
        const ds = raws.deletes ? raws.deletes.map(decode) : cmd.deletes;
        const c = this.colls.get(ns);
        if (!c && this.views.has(ns)) this.need(ns);
        let n = 0;
        const errs = [];
        for (let i = 0; i < ds.length && c; i++) {
          try {
            // A limit of 0 deletes the matches and 1 deletes the first. `find` returns a finished
            // list, so removing records doesn't disturb it.
            for (const r of c.find(ds[i].q, { limit: Number(ds[i].limit), tick: this.tick })) {
              c.remove(r);
              n++;
            }
          } catch (e) {
            errs.push(_Db.writeErr(e, i));
            if (cmd.ordered !== false) break;
          }
        }
        return { n, ...errs.length ? { writeErrors: errs } : {}, ok: 1 };
      }
      case "findAndModify":
      case "findandmodify": {
        const q = cmd.query ?? {};
        const c = cmd.upsert || this.views.has(ns) ? this.need(ns) : this.colls.get(ns);
        const proj = cmd.fields && Object.keys(cmd.fields).length ? compileProjection(cmd.fields, true, q) : (d2) => d2;
        const r = c?.find(q, { sort: cmd.sort, limit: 1, tick: this.tick })[0];
        if (cmd.remove) {
          if (!r) return { lastErrorObject: { n: 0 }, value: null, ok: 1 };
          const d2 = c.doc(r);
          c.remove(r);
          return { lastErrorObject: { n: 1 }, value: proj(d2), ok: 1 };
        }
        const up = Array.isArray(cmd.update) ? compilePipelineUpdate(cmd.update, cmd.let) : compileUpdate(cmd.update, cmd.arrayFilters);
        if (r) {
          const old = c.doc(r), d2 = up(old, false, q);
          if (d2 !== old) c.replace(r, d2);
          // Returns the document from before the change unless `new` asks for the updated one.
          return { lastErrorObject: { n: 1, updatedExisting: true }, value: proj(cmd.new ? d2 : old), ok: 1 };
        }
        if (!cmd.upsert) return { lastErrorObject: { n: 0, updatedExisting: false }, value: null, ok: 1 };
        const d = this.upsert(c, q, up, !Array.isArray(cmd.update) && Object.keys(cmd.update)[0]?.[0] !== "$");
        return { lastErrorObject: { n: 1, updatedExisting: false, upserted: d._id }, value: cmd.new ? proj(d) : null, ok: 1 };
      }
      case "find": {
        const f = cmd.filter ?? {}, p = cmd.projection && Object.keys(cmd.projection).length ? compileProjection(cmd.projection, true, f) : null;
        // A negative limit means that number of documents in one batch, with no cursor.
        const lim = Math.abs(Number(cmd.limit ?? 0)), single = !!cmd.singleBatch || Number(cmd.limit) < 0;
        const bs = cmd.batchSize !== void 0 ? Number(cmd.batchSize) : void 0;
        const c = this.colls.get(ns);
        if (!c) {
          // Nothing will be searched, but a malformed filter should still be reported.
          compile(f);
          let ds = this.views.has(ns) ? this.read(db, coll, f) : [];
          if (cmd.sort && Object.keys(cmd.sort).length) ds = sortDocs(ds, cmd.sort);
          ds = ds.slice(Number(cmd.skip ?? 0), lim ? Number(cmd.skip ?? 0) + lim : void 0);
          return this.cursor(ns, "firstBatch", bs, single, ds.length, (i) => encode(p ? p(ds[i]) : ds[i]), who);
        }
        const rs = c.find(f, { sort: cmd.sort, skip: Number(cmd.skip ?? 0), limit: lim, tick: this.tick });
        // Without a projection the stored bytes are sent as they are, with no decoding or
        // encoding.
        return this.cursor(ns, "firstBatch", bs, single, rs.length, (i) => p ? encode(p(c.doc(rs[i]))) : c.raw(rs[i]), who);
      }
      case "aggregate": {
        if (!Array.isArray(cmd.pipeline)) throw new DbError(14, "TypeMismatch", "'pipeline' option must be specified as an array");
        const st = Object.keys(cmd.pipeline[0] ?? {})[0];
        if (st === "$changeStream") throw new DbError(40573, "Location40573", "The $changeStream stage is only supported on replica sets");
        if (st === "$currentOp" || st === "$listSessions") return this.cursor(ns, "firstBatch", void 0, false, 0, () => encode({}), who);
        let ds;
        // These stages describe the collection itself, so they become documents made here, and the
        // remaining stages run on them.
        if (st === "$collStats" || st === "$indexStats") ds = run(st === "$collStats" ? [{ ns, count: this.colls.get(ns)?.recs.size ?? 0 }] : (this.colls.get(ns)?.idx ?? []).map((i) => ({ name: i.name, key: i.spec.key })), cmd.pipeline.slice(1), { read: () => [], vars: {}, tick: this.tick });
        else ds = this.agg(db, coll, cmd.pipeline);
        if (cmd.explain) return { ok: 1 };
        return this.cursor(coll ? ns : db + ".$cmd.aggregate", "firstBatch", cmd.cursor?.batchSize !== void 0 ? Number(cmd.cursor.batchSize) : void 0, false, ds.length, (i) => encode(ds[i]), who);
      }
      case "getMore": {
        const id = BigInt(cmd.getMore.toString()), c = this.cursors.get(id);
        // A cursor belongs to the user who opened it; for others it doesn't exist.
        if (!c || c.user !== who) throw new DbError(43, "CursorNotFound", `cursor id ${id} not found`);
        c.at = Date.now();
        // Without a batch size the number of documents is open, and the limit of 16 MiB still
        // holds.
        const docs = c.next(Number(cmd.batchSize ?? 0) || Infinity, 16 << 20);
        const fin = c.done();
        if (fin) this.cursors.delete(id);
        return new Raw("nextBatch", docs, fin ? 0n : id, c.ns);
      }
      case "killCursors": {
        const k = [], nfd = [];
        for (const x of cmd.cursors) (this.cursors.delete(BigInt(x.toString())) ? k : nfd).push(x);
        return { cursorsKilled: k, cursorsNotFound: nfd, cursorsAlive: [], cursorsUnknown: [], ok: 1 };
      }
      case "count": {
        const o = { skip: Number(cmd.skip ?? 0), limit: Math.abs(Number(cmd.limit ?? 0)), tick: this.tick };
        const c = this.colls.get(ns);
        if (!c) return { n: this.read(db, coll, cmd.query ?? {}).length, ok: 1 };
        // Without a filter, skip or limit the size of the map is the answer.
        return { n: cmd.query && Object.keys(cmd.query).length || o.skip || o.limit ? c.find(cmd.query ?? {}, o).length : c.recs.size, ok: 1 };
      }
      case "distinct": {
        // Runs as a pipeline: `$unwind` makes the elements of arrays count as separate values, and
        // `$group` removes the repeats.
        const vals = run(this.read(db, coll, cmd.query ?? {}), [{ $project: { _id: 0, v: "$" + cmd.key } }, { $unwind: "$v" }, { $group: { _id: "$v" } }, { $sort: { _id: 1 } }], { read: () => [], vars: {}, tick: this.tick });
        return { values: vals.map((v) => v._id), ok: 1 };
      }
      case "explain": {
        const x = cmd.explain;
        const c = this.colls.get(db + "." + (x.find ?? x.aggregate ?? x.count ?? x.update ?? x.delete ?? x.findAndModify));
        const f = x.filter ?? x.query ?? x.pipeline?.[0]?.$match ?? x.updates?.[0]?.q ?? {};
        // Runs the query as a find and then reads the plan and the count of records that it left
        // on the collection.
        const n = c?.find(f, { sort: x.sort, limit: Number(x.limit ?? 0) }).length ?? 0;
        const plan = c?.plan ?? "EOF";
        return { queryPlanner: { namespace: ns, winningPlan: { stage: plan.split(" ")[0], indexName: plan.split(" ")[1] } }, executionStats: { nReturned: n, totalDocsExamined: c?.examined ?? 0 }, ok: 1 };
      }
      case "create": {
        if (this.colls.has(ns) || this.views.has(ns)) throw new DbError(48, "NamespaceExists", `Collection ${ns} already exists.`);
        if (cmd.viewOn) {
          const v = { viewOn: cmd.viewOn, pipeline: cmd.pipeline ?? [] };
          // Runs the pipeline on no documents, so that an unknown stage is reported when the view
          // is made and not when it is read.
          run([], v.pipeline, { read: () => [], vars: {}, tick() {
          } });
          this.views.set(ns, v);
          this.store.meta(ns, encode(v));
        } else {
          const c = this.need(ns);
          const o = {};
          for (const k of ["capped", "size", "max", "validator", "collation", "timeseries"]) if (cmd[k] !== void 0) o[k] = cmd[k];
          if (o.timeseries || o.validator) throw badValue("option not supported: " + Object.keys(o));
          c.options = o;
          this.saveMeta(c);
        }
        return { ok: 1 };
      }
      case "collMod": {
        if (cmd.viewOn) {
          if (!this.views.has(ns)) throw nf();
          const v = { viewOn: cmd.viewOn, pipeline: cmd.pipeline ?? [] };
          this.views.set(ns, v);
          this.store.meta(ns, encode(v));
          return { ok: 1 };
        }
        const c = this.colls.get(ns);
        if (!c) throw nf();
        if (cmd.index) {
          const ix = c.idx.find((i) => i.name === cmd.index.name || eq(i.spec.key, cmd.index.keyPattern));
          if (!ix) throw new DbError(27, "IndexNotFound", "cannot find index");
          for (const k of ["expireAfterSeconds", "hidden"]) if (k in cmd.index) ix.spec[k] = cmd.index[k];
          this.saveMeta(c);
        }
        return { ok: 1 };
      }
      case "drop": {
        if (!this.colls.delete(ns) && !this.views.delete(ns)) throw nf();
        // The store gets a note that the name was dropped, and `meta` removes the collection when
        // it reads it back.
        this.store.meta(ns, encode({ drop: true }));
        return { ns, nIndexesWas: 1, ok: 1 };
      }
      case "dropDatabase": {
        for (const m of [this.colls, this.views]) for (const k of [...m.keys()]) if (k.startsWith(db + ".") && !k.includes(".system.")) {
          m.delete(k);
          this.store.meta(k, encode({ drop: true }));
        }
        return { dropped: db, ok: 1 };
      }
      case "renameCollection": {
        const c = this.colls.get(cmd.renameCollection);
        if (!c) throw nf("Source collection " + cmd.renameCollection + " does not exist");
        if (this.colls.has(cmd.to)) {
          if (!cmd.dropTarget) throw new DbError(48, "NamespaceExists", "target namespace exists");
          this.colls.delete(cmd.to);
          this.store.meta(cmd.to, encode({ drop: true }));
        }
        // The old name is dropped in the store before the collection takes its new one.
        this.store.meta(c.ns, encode({ drop: true }));
        this.colls.delete(c.ns);
        c.ns = cmd.to;
        this.colls.set(c.ns, c);
        this.saveMeta(c);
        // Stored entries carry the collection's name, so each document is written again under the
        // new one.
        for (const r of c.recs.values()) this.store.put(c.ns, r.k, c.raw(r));
        return { ok: 1 };
      }
      case "listCollections": {
        const p = compile(cmd.filter ?? {});
        const ds = [];
        for (const c of this.colls.values()) if (c.ns.startsWith(db + ".")) {
          const n = c.ns.slice(db.length + 1);
          const { indexes, ...o } = c.options;
          ds.push({ name: n, type: "collection", options: o, info: { readOnly: false }, idIndex: c.idx[0].spec });
        }
        for (const [k, v] of this.views) if (k.startsWith(db + ".")) ds.push({ name: k.slice(db.length + 1), type: "view", options: v, info: { readOnly: true } });
        // With `authorizedCollections`, a signed-in user sees just the collections that they may
        // read.
        const r = ds.filter(p).filter((d) => !cmd.authorizedCollections || !conn.user || allowed(this.privsOf(conn), "find", db, d.name));
        return this.cursor(db + ".$cmd.listCollections", "firstBatch", void 0, false, r.length, (i) => encode(cmd.nameOnly ? { name: r[i].name, type: r[i].type } : r[i]), who);
      }
      case "listDatabases": {
        const m = /* @__PURE__ */ new Map();
        for (const c of this.colls.values()) {
          const d = c.ns.slice(0, c.ns.indexOf("."));
          m.set(d, (m.get(d) ?? 0) + c.recs.size);
        }
        const p = compile(cmd.filter ?? {});
        return { databases: [...m].map(([name2, n]) => ({ name: name2, sizeOnDisk: n, empty: false })).filter(p), totalSize: 0, ok: 1 };
      }
      case "createIndexes": {
        // Has to be asked before `need`, which creates the collection.
        const fresh = !this.colls.has(ns);
        const c = this.need(ns), was = c.idx.length;
        for (const s of cmd.indexes) c.createIndex(s);
        if (c.idx.length !== was) this.saveMeta(c);
        return { numIndexesBefore: was, numIndexesAfter: c.idx.length, createdCollectionAutomatically: fresh, ...c.idx.length === was ? { note: "all indexes already exist" } : {}, ok: 1 };
      }
      case "listIndexes": {
        const c = this.colls.get(ns);
        if (!c) throw nf(`ns does not exist: ${ns}`);
        return this.cursor(ns, "firstBatch", void 0, false, c.idx.length, (i) => encode(c.idx[i].spec), who);
      }
      case "dropIndexes": {
        const c = this.colls.get(ns);
        if (!c) throw nf();
        const was = c.idx.length;
        for (const w of [cmd.index].flat()) {
          if (w === "*") {
            // Cuts the list down to its first entry, the _id index.
            c.idx.length = 1;
            break;
          }
          const i = c.idx.findIndex((x) => isObj(w) ? eq(x.spec.key, w) : x.name === w);
          if (i === 0) throw new DbError(72, "InvalidOptions", "cannot drop _id index");
          if (i < 0) throw new DbError(27, "IndexNotFound", `index not found with name [${isObj(w) ? JSON.stringify(w) : w}]`);
          c.idx.splice(i, 1);
        }
        this.saveMeta(c);
        return { nIndexesWas: was, ok: 1 };
      }
      case "saslStart": {
        if (cmd.mechanism !== "SCRAM-SHA-256") throw new DbError(334, "MechanismUnavailable", `Received authentication for mechanism ${cmd.mechanism} which is not enabled`);
        conn.scram = new Scram(db, (d, u) => this.userOf(d, u), !!cmd.options?.skipEmptyExchange);
        return { conversationId: 1, done: false, payload: bin(conn.scram.start(Buffer.from(cmd.payload.value()))), ok: 1 };
      }
      case "saslContinue": {
        if (!conn.scram) throw new DbError(17, "ProtocolError", "No SASL session state found");
        const { out, done } = conn.scram.next(Buffer.from(cmd.payload.value()));
        // Reached when the proof was accepted, since `next` throws otherwise. Version 0 differs
        // from `authVer`, which starts at 1, so the privileges are worked out at the next check.
        conn.user = conn.scram.user;
        conn.ver = 0;
        if (done) conn.scram = null;
        return { conversationId: 1, done, payload: bin(out), ok: 1 };
      }
      case "logout":
        conn.user = null;
        return { ok: 1 };
      case "createUser":
      case "updateUser": {
        const c = this.need("admin.system.users"), id = `${db}.${coll}`, old = this.userOf(db, coll);
        if (name === "createUser" && old) throw new DbError(51003, "Location51003", `User "${coll}@${db}" already exists`);
        if (name === "updateUser" && !old) throw new DbError(11, "UserNotFound", `Could not find user "${coll}" for db "${db}"`);
        if (name === "createUser" && typeof cmd.pwd !== "string") throw badValue("Must provide a 'pwd' field");
        const roles = cmd.roles ? this.roleList(cmd.roles, db) : old.roles;
        // An update without a password or roles keeps the old ones.
        const d = { _id: id, user: coll, db, credentials: cmd.pwd ? credentials(cmd.pwd) : old.credentials, roles, ...cmd.customData ? { customData: cmd.customData } : {} };
        this.save(c, d);
        return { ok: 1 };
      }
      case "createRole":
      case "updateRole": {
        const c = this.need("admin.system.roles"), old = this.roleOf(db, coll);
        if (name === "createRole" && (old || isBuiltin(coll))) throw new DbError(51002, "Location51002", `Role "${coll}@${db}" already exists`);
        if (name === "updateRole" && !old) throw new DbError(31, "RoleNotFound", `Role "${coll}@${db}" not found`);
        this.save(c, { _id: `${db}.${coll}`, role: coll, db, privileges: cmd.privileges ?? old?.privileges ?? [], roles: cmd.roles ? this.roleList(cmd.roles, db) : old?.roles ?? [] });
        return { ok: 1 };
      }
      case "dropUser":
      case "dropRole": {
        const c = this.need(name === "dropUser" ? "admin.system.users" : "admin.system.roles"), r = c.find({ _id: `${db}.${coll}` })[0];
        if (!r) throw name === "dropUser" ? new DbError(11, "UserNotFound", `User '${coll}@${db}' not found`) : new DbError(31, "RoleNotFound", `Role '${coll}@${db}' not found`);
        c.remove(r);
        this.authVer++;
        return { ok: 1 };
      }
      case "grantRolesToUser":
      case "revokeRolesFromUser": {
        const u = this.userOf(db, coll);
        if (!u) throw new DbError(11, "UserNotFound", `Could not find user "${coll}" for db "${db}"`);
        const rs = this.roleList(cmd.roles, db);
        // Granting first removes the same roles and then appends them, so a role isn't listed
        // twice.
        this.save(this.need("admin.system.users"), { ...u, roles: name[0] === "g" ? [...u.roles.filter((r) => !rs.some((x) => eq(x, r))), ...rs] : u.roles.filter((r) => !rs.some((x) => eq(x, r))) });
        return { ok: 1 };
      }
      case "usersInfo": {
        const w = cmd.usersInfo;
        const us = this.read("admin", "system.users", {}).filter((u) => isObj(w) && w.forAllDBs || (w === 1 ? u.db === db : [w].flat().some((x) => typeof x === "string" ? u.user === x && u.db === db : u.user === x.user && u.db === x.db)));
        // The credentials are taken out of each user and returned if asked for; `mechanisms` lists
        // their names.
        return { users: us.map(({ credentials: c, ...u }) => ({ ...u, mechanisms: Object.keys(c), ...cmd.showCredentials ? { credentials: c } : {} })), ok: 1 };
      }
      case "rolesInfo": {
        const w = cmd.rolesInfo;
        const rs = this.read("admin", "system.roles", {}).filter((r) => w === 1 ? r.db === db : [w].flat().some((x) => typeof x === "string" ? r.role === x && r.db === db : r.role === x.role && r.db === x.db));
        return { roles: rs.map((r) => ({ role: r.role, db: r.db, isBuiltin: false, roles: r.roles, inheritedRoles: r.roles, ...cmd.showPrivileges ? { privileges: r.privileges } : {} })), ok: 1 };
      }
    }
    throw new DbError(59, "CommandNotFound", `no such command: '${name}'`);
  }
  save(c, d) {
    const r = c.recs.get(key(d._id));
    if (r) c.replace(r, d);
    else c.insert(d);
    // Tells the connections that their privileges may be out of date.
    this.authVer++;
  }
  userOf(db, u) {
    const c = this.colls.get("admin.system.users"), r = c?.recs.get(key(`${db}.${u}`));
    return r ? c.doc(r) : null;
  }
  roleOf(db, u) {
    const c = this.colls.get("admin.system.roles"), r = c?.recs.get(key(`${db}.${u}`));
    return r ? c.doc(r) : null;
  }
  /**
   * A plain name means a role of the current database. A role that is neither built in nor stored
   * is refused.
   */
  roleList(rs, db) {
    return rs.map((r) => {
      const x = typeof r === "string" ? { role: r, db } : { role: r.role, db: r.db };
      if (!isBuiltin(x.role) && !this.roleOf(x.db, x.role)) throw new DbError(31, "RoleNotFound", `Could not find role: ${x.role}@${x.db}`);
      return x;
    });
  }
  /**
   * The privileges of a connection, worked out again when `authVer` has moved on. The user is read
   * again as well, so one who was dropped is signed out here.
   */
  privsOf(conn) {
    if (conn.ver !== this.authVer) {
      conn.user = conn.user ? this.userOf(conn.user.db, conn.user.user) : null;
      conn.privs = conn.user ? privileges(conn.user.roles, (d, r) => this.roleOf(d, r)) : [];
      conn.ver = this.authVer;
    }
    return conn.privs;
  }
  /**
   * Gathers the permissions a command needs as action, database and collection, and throws at the
   * first that is missing.
   */
  authorize(need, name, cmd, db, coll, conn) {
    const ps = this.privsOf(conn);
    const ask = [];
    if (need === "update+") {
      const us = cmd.updates ?? [];
      ask.push(["update", db, coll]);
      if (us.some((u) => u.upsert) || cmd.upsert) ask.push(["insert", db, coll]);
      // Among the commands with this need, "f" marks findAndModify, which also reads. If it
      // removes, the first entry, "update", gives way to "remove".
      if (name[0] === "f") {
        ask.push(["find", db, coll]);
        if (cmd.remove) {
          ask.shift();
          ask.push(["remove", db, coll]);
        }
      }
    } else if (need === "agg") {
      ask.push(["find", db, coll]);
      // A pipeline can read other collections at any depth, so inner pipelines are searched too.
      // Each source needs "find", and a target of `$out` or `$merge` needs the right to write.
      (function walk(p) {
        for (const s of p ?? []) {
          const f = s.$lookup?.from ?? s.$graphLookup?.from ?? (typeof s.$unionWith === "string" ? s.$unionWith : s.$unionWith?.coll);
          if (f) ask.push(["find", db, f]);
          if (s.$lookup?.pipeline) walk(s.$lookup.pipeline);
          if (s.$unionWith?.pipeline) walk(s.$unionWith.pipeline);
          if (s.$facet) Object.values(s.$facet).forEach((x) => walk(x));
          const o = s.$out ?? s.$merge?.into ?? s.$merge;
          if (o) {
            const [d, c] = typeof o === "string" ? [db, o] : [o.db, o.coll];
            ask.push(["insert", d, c], [s.$out ? "remove" : "update", d, c]);
          }
        }
      })(cmd.pipeline);
    } else if (need === "explain") {
      const [k] = Object.keys(cmd.explain);
      ask.push(["find", db, cmd.explain[k]]);
    } else if (need === "renameCollection") {
      // Splits at the first dot, because a collection name may contain dots itself.
      const sp = (x) => [x.slice(0, x.indexOf(".")), x.slice(x.indexOf(".") + 1)];
      const [d, c] = sp(cmd.renameCollection), [d2, c2] = sp(cmd.to);
      ask.push(["dropCollection", d, c], ["insert", d2, c2]);
    } else ask.push([need, db, coll]);
    for (const [a, d, c] of ask) if (!allowed(ps, a, d, c)) {
      // A user without the right to list may still ask for names; the command then returns the
      // collections they may read.
      if (a === "listCollections" && cmd.nameOnly && cmd.authorizedCollections && conn.user) continue;
      throw conn.user ? new DbError(13, "Unauthorized", `not authorized on ${db} to execute command { ${name}: ${JSON.stringify(cmd[name])} }`) : new DbError(13, "Unauthorized", `Command ${name} requires authentication`);
    }
  }
};
/**
 * The action each command needs. "update+", "agg", "explain" and "renameCollection" aren't actions
 * but tell `authorize` to work out several. A command missing here is answered as unknown, so a
 * new one has to be entered.
 */
var ACTION = { hello: "", isMaster: "", ismaster: "", ping: "", buildInfo: "", buildinfo: "", endSessions: "", killSessions: "", refreshSessions: "", connectionStatus: "", saslStart: "", saslContinue: "", logout: "", getMore: "", killCursors: "", setParameter: "serverStatus", getParameter: "serverStatus", getLog: "serverStatus", hostInfo: "serverStatus", getCmdLineOpts: "serverStatus", serverStatus: "serverStatus", configureFailPoint: "serverStatus", dbStats: "dbStats", collStats: "collStats", insert: "insert", update: "update+", delete: "remove", findAndModify: "update+", findandmodify: "update+", find: "find", aggregate: "agg", count: "find", distinct: "find", explain: "explain", create: "createCollection", collMod: "collMod", drop: "dropCollection", dropDatabase: "dropDatabase", renameCollection: "renameCollection", listCollections: "listCollections", listDatabases: "listDatabases", createIndexes: "createIndex", listIndexes: "listIndexes", dropIndexes: "dropIndex", createUser: "createUser", updateUser: "createUser", dropUser: "dropUser", grantRolesToUser: "grantRole", revokeRolesFromUser: "revokeRole", createRole: "createRole", updateRole: "createRole", dropRole: "dropRole", usersInfo: "viewUser", rolesInfo: "viewRole" };
/**
 * Copies conditions of a filter to the front of a view's pipeline, where an index can serve them.
 * This is limited to fields that `$project` passes on unchanged, with nothing but `$lookup` before
 * it, and none that a lookup writes.
 */
function pushDown(pipeline, filter) {
  const ks = Object.keys(filter);
  const p = pipeline.find((s) => s.$project)?.$project;
  const i = pipeline.findIndex((s) => s.$project);
  if (!p || !ks.length || !pipeline.slice(0, i).every((s) => s.$lookup)) return pipeline;
  const down = {};
  for (const k of ks) if (k[0] !== "$" && (p[k] === 1 || p[k] === true || k === "_id" && p._id === void 0) && !pipeline.slice(0, i).some((s) => s.$lookup.as === k)) down[k] = filter[k];
  return Object.keys(down).length ? [{ $match: down }, ...pipeline] : pipeline;
}
/**
 * An update written as a pipeline, run on a single document. Stages are limited to those that turn
 * one document into one. As with `compileUpdate`, the same object comes back if nothing changed.
 */
function compilePipelineUpdate(p, vars = {}) {
  for (const s of p) if (!["$set", "$addFields", "$unset", "$project", "$replaceRoot", "$replaceWith"].includes(Object.keys(s)[0])) throw new DbError(72, "InvalidOptions", `${Object.keys(s)[0]} is not allowed to be used within an update`);
  return (doc) => {
    const d = run([doc], p, { read: () => [], vars: { NOW: /* @__PURE__ */ new Date(), ...vars }, tick() {
    } })[0];
    if (doc._id !== void 0 && !eq(d._id, doc._id)) throw new DbError(66, "ImmutableField", "Performing an update on the path '_id' would modify the immutable field '_id'");
    return eq(d, doc) ? doc : d;
  };
}
/**
 * Checks a statement for errors although there is no collection to apply it to.
 */
function compileUpdateAny(u) {
  compile(u.q);
  if (!Array.isArray(u.u)) compileUpdate(u.u, u.arrayFilters);
}
/**
 * Reads an ObjectId without decoding the document. After 4 bytes of length come the type 7 and the
 * name "_id" with its zero, so the 12 bytes start at 9. Other ids take the slow way.
 */
function peekId(b) {
  if (b[4] === 7 && b[5] === 95) return new ObjectId2(b.subarray(9, 21));
  return decode(b)._id;
}

// store.ts
import * as fs from "fs";
import * as path from "path";
import { crc32 } from "zlib";
/**
 * The store for a database without a directory. Its methods do nothing, because the records in
 * `Coll` hold the documents themselves.
 */
var MemStore = class {
  cold = false;
  read() {
    return null;
  }
  put() {
  }
  del() {
  }
  meta() {
  }
  commit() {
  }
  load() {
  }
  close() {
  }
};
/**
 * Keeps the changes in one file that grows at the end. `put`, `del` and `meta` queue entries and
 * `commit` writes them as one block: 4 bytes of length, 4 of checksum, then the entries. `load`
 * replays the blocks, so a block counts as a whole or not at all.
 */
var Journal = class {
  constructor(dir, sync = false) {
    this.dir = dir;
    this.sync = sync;
    fs.mkdirSync(dir, { recursive: true });
    this.file = path.join(dir, "journal");
    this.fd = fs.openSync(this.file, "a+");
  }
  dir;
  sync;
  cold = false;
  fd;
  parts = [];
  n = 0;
  size = 0;
  /**
   * The encoded start of an entry for each collection name: a place for the type, the length of
   * the name, and the name.
   */
  nsb = /* @__PURE__ */ new Map();
  file;
  read() {
    return null;
  }
  op(t, ns, body) {
    let h = this.nsb.get(ns);
    if (!h) {
      const b = Buffer.from(ns);
      h = Buffer.concat([Buffer.from([0, b.length]), b]);
      this.nsb.set(ns, h);
    }
    // Copied, because the type is written into it and the queue keeps it until the commit.
    const x = Buffer.from(h);
    x[0] = t;
    this.parts.push(x, body);
    this.n += x.length + body.length;
  }
  put(ns, _k, raw) {
    // The key isn't stored, as it can be worked out from the _id in the document.
    this.op(1, ns, raw);
  }
  del(ns, k) {
    const b = Buffer.from(k, "latin1");
    const l = Buffer.alloc(4);
    // The length counts its own 4 bytes, as in a BSON document, so `load` can step over keys and
    // documents alike.
    l.writeUInt32LE(b.length + 4);
    this.op(2, ns, Buffer.concat([l, b]));
  }
  meta(ns, raw) {
    this.op(3, ns, raw);
  }
  commit() {
    if (!this.n) return;
    const head = Buffer.allocUnsafe(8);
    let c = 0;
    // The checksum goes on from part to part, which gives the same value as one over the joined
    // block.
    for (const p of this.parts) c = crc32(p, c);
    head.writeUInt32LE(this.n, 0);
    head.writeUInt32LE(c >>> 0, 4);
    // Below 1 MiB the parts are joined and written in one call; a larger block is written in parts
    // to save the copy.
    const all = this.n < 1 << 20 ? [Buffer.concat([head, ...this.parts], this.n + 8)] : [head, ...this.parts];
    let want = this.n + 8;
    if (all.length === 1) {
      let o = 0;
      // A write may take fewer bytes than offered, so it is repeated from where it stopped.
      while (o < want) o += fs.writeSync(this.fd, all[0], o);
    } else for (const p of all) {
      let o = 0;
      while (o < p.length) o += fs.writeSync(this.fd, p, o);
    }
    this.size += want;
    this.parts = [];
    this.n = 0;
    // Without `sync` the data is left to the operating system, which may still lose it in a power
    // cut.
    if (this.sync) fs.fdatasyncSync(this.fd);
  }
  /**
   * Reads the file in pieces of 64 MiB and passes each entry to `f`. The documents are views into
   * these pieces, so the pieces stay in memory with them.
   */
  load(f) {
    const st = fs.fstatSync(this.fd).size;
    const CH = 64 << 20;
    let at = 0;
    while (at + 8 <= st) {
      let b = Buffer.allocUnsafeSlow(Math.min(CH, st - at));
      fs.readSync(this.fd, b, 0, b.length, at);
      let o = 0;
      while (o + 8 <= b.length) {
        const n = b.readUInt32LE(o);
        if (o + 8 + n > b.length) {
          // The block goes beyond this piece. If others came before it, the next piece starts with
          // it; if it is the first, it gets a buffer of its own size. If it goes beyond the file,
          // its writing was cut short.
          if (at + o + 8 + n > st || o > 0) break;
          b = Buffer.allocUnsafeSlow(8 + n);
          fs.readSync(this.fd, b, 0, b.length, at);
        }
        const body = b.subarray(o + 8, o + 8 + n);
        if (crc32(body) >>> 0 !== b.readUInt32LE(o + 4)) {
          // A wrong checksum in the last block means an unfinished write, which is cut off. With
          // more data behind it the file is damaged, and loading stops.
          if (at + o + 8 + n < st) throw new Error(`journal damaged at ${at + o}`);
          this.cut(at + o);
          return;
        }
        let i = 0;
        while (i < n) {
          const t = body[i], l = body[i + 1], ns = body.toString("latin1", i + 2, i + 2 + l);
          i += 2 + l;
          const m = body.readUInt32LE(i);
          const raw = body.subarray(i, i + m);
          i += m;
          f(t === 2 ? { t: "d", ns, k: raw.toString("latin1", 4) } : { t: t === 1 ? "p" : "m", ns, raw });
        }
        o += 8 + n;
      }
      // Not one whole block at this place, so the rest of the file is an unfinished write.
      if (o === 0) {
        this.cut(at);
        return;
      }
      at += o;
    }
    if (at < st) this.cut(at);
    this.size = at;
  }
  cut(at) {
    fs.ftruncateSync(this.fd, at);
    this.size = at;
  }
  rewrite(all) {
    const tmp = this.file + ".new", old = this.fd;
    this.fd = fs.openSync(tmp, "w+");
    this.size = 0;
    for (const o of all()) {
      if (o.t === "m") this.meta(o.ns, o.raw);
      else this.put(o.ns, "", o.raw);
      if (this.n > 4 << 20) this.commit();
    }
    this.commit();
    fs.fsyncSync(this.fd);
    fs.renameSync(tmp, this.file);
    fs.closeSync(old);
    fs.closeSync(this.fd);
    this.fd = fs.openSync(this.file, "a+");
  }
  close() {
    this.commit();
    fs.closeSync(this.fd);
  }
};
/**
 * Keeps documents in an SQLite table, by collection and key. With `cold` set, `Coll` doesn't hold
 * documents in memory and reads them from here at each use.
 */
var Sqlite = class {
  constructor(dir, cold, sync = false) {
    this.cold = cold;
    fs.mkdirSync(dir, { recursive: true });
    const D = __require("better-sqlite3");
    this.db = new D(path.join(dir, "data.db"));
    this.db.pragma("journal_mode=WAL");
    this.db.pragma("synchronous=" + (sync ? "FULL" : "OFF"));
    this.db.pragma("cache_size=-200000");
    this.db.exec("create table if not exists doc(ns text, k blob, bson blob, primary key(ns,k)) without rowid; create table if not exists meta(ns text primary key, bson blob)");
    this.ins = this.db.prepare("insert or replace into doc values(?,?,?)");
    this.rm = this.db.prepare("delete from doc where ns=? and k=?");
    this.get = this.db.prepare("select bson from doc where ns=? and k=?").pluck();
    this.mt = this.db.prepare("insert or replace into meta values(?,?)");
  }
  cold;
  db;
  ins;
  rm;
  get;
  open = false;
  mt;
  /**
   * Opens a transaction at the first write after a commit, so the writes of one command go in
   * together and a command that only reads opens none.
   */
  b() {
    if (!this.open) {
      this.db.exec("begin");
      this.open = true;
    }
  }
  read(ns, k) {
    // A key holds one byte in each character, so latin1 turns it into bytes and back without loss.
    return this.get.get(ns, Buffer.from(k, "latin1")) ?? null;
  }
  put(ns, k, raw) {
    this.b();
    this.ins.run(ns, Buffer.from(k, "latin1"), raw);
  }
  del(ns, k) {
    this.b();
    this.rm.run(ns, Buffer.from(k, "latin1"));
  }
  meta(ns, raw) {
    this.b();
    this.mt.run(ns, raw);
  }
  commit() {
    if (this.open) {
      this.db.exec("commit");
      this.open = false;
    }
  }
  load(f) {
    for (const r of this.db.prepare("select * from meta").iterate()) f({ t: "m", ns: r.ns, raw: r.bson });
    for (const r of this.db.prepare("select * from doc").iterate()) f({ t: "p", ns: r.ns, k: r.k.toString("latin1"), raw: r.bson });
  }
  close() {
    this.commit();
    this.db.close();
  }
};

// server.ts
var setImmediate = globalThis.setImmediate;
/**
 * The field `ok: 1` as bytes, without the length in front and the closing zero, ready to be copied
 * into `cursorDoc`.
 */
var OK = encode({ ok: 1 }).subarray(4, -1);
/**
 * Writes the reply for a batch directly as BSON, so that documents stored as bytes are copied and
 * not decoded and encoded again. A BSON array is a document with the names "0", "1" and so on.
 */
function cursorDoc(r) {
  let arr2 = 5;
  const keys = [];
  for (let i = 0; i < r.docs.length; i++) {
    const k = Buffer.from("" + i + "\0", "latin1");
    keys.push(k);
    arr2 += k.length + r.docs[i].length;
  }
  // The sizes are added up first, since BSON puts the length in front and the buffer is allocated
  // to fit. A new field has to be counted here as well as written below.
  const ns = Buffer.from(r.ns), cur = 4 + 1 + r.batch.length + 1 + arr2 + 1 + 3 + 8 + 1 + 3 + 4 + ns.length + 1 + 1;
  const total = 4 + 1 + 7 + cur + OK.length + 1;
  const b = Buffer.allocUnsafe(total);
  let o = b.writeInt32LE(total, 0);
  o += b.write("cursor\0", o, "latin1");
  o = b.writeInt32LE(cur, o);
  o += b.write("" + r.batch + "\0", o, "latin1");
  o = b.writeInt32LE(arr2, o);
  for (let i = 0; i < r.docs.length; i++) {
    keys[i].copy(b, o);
    o += keys[i].length;
    const d = r.docs[i];
    b.set(d, o);
    o += d.length;
  }
  b[o++] = 0;
  o += b.write("id\0", o, "latin1");
  o = b.writeBigInt64LE(r.id, o);
  o += b.write("ns\0", o, "latin1");
  o = b.writeInt32LE(ns.length + 1, o);
  o += ns.copy(b, o);
  b[o++] = 0;
  b[o++] = 0;
  OK.copy(b, o);
  o += OK.length;
  b[o] = 0;
  return b;
}
/**
 * Builds a message with its 16-byte header: length, own id, id of the request, and type. `pre` is
 * the room for the fixed fields between header and body, filled with zeros.
 */
function frame(op, id, to, pre, body) {
  const h = Buffer.alloc(16 + pre);
  h.writeInt32LE(16 + pre + body.length, 0);
  h.writeInt32LE(id, 4);
  h.writeInt32LE(to, 8);
  h.writeInt32LE(op, 12);
  // The old reply form has 20 bytes here; the flags and the number of documents, 1, are the ones
  // that aren't zero.
  if (op === 1) {
    h.writeInt32LE(8, 16);
    h.writeInt32LE(1, 32);
  }
  return Buffer.concat([h, body]);
}
async function start(o = {}) {
  const store = !o.dir ? new MemStore() : o.engine === "sqlite" ? new Sqlite(o.dir, false, o.sync) : o.engine === "sqlite-cold" ? new Sqlite(o.dir, true, o.sync) : new Journal(o.dir, o.sync);
  const db = new Db(store, { auth: o.auth, replSet: o.replSet });
  let ids = 0;
  const socks = /* @__PURE__ */ new Set();
  // Decodes one message, runs its command and returns the reply, or null if none is wanted. An
  // error in the command becomes a reply; a malformed message throws, and `runJob` then closes the
  // connection.
  const handle = (m, conn) => {
    const req = m.readInt32LE(4), op = m.readInt32LE(12);
    let cmd = {};
    const raws = {};
    let quiet = false, body;
    // Type 2004 is the old query message, accepted for the greeting by which a driver finds out
    // what the server can do.
    if (op === 2004) {
      let i = m.indexOf(0, 20);
      const ns = m.toString("latin1", 20, i);
      // Skips the zero after the name and two numbers of 4 bytes, the skip and the limit.
      i += 9;
      const n = m.readInt32LE(i);
      cmd = decode(m.subarray(i, i + n));
      cmd.$db = ns.slice(0, ns.indexOf("."));
      if (!/^(hello|ismaster)$/i.test(Object.keys(cmd)[0])) return frame(1, ++ids, req, 20, encode({ ok: 0, errmsg: "Unsupported OP_QUERY command: " + Object.keys(cmd)[0], code: 352, codeName: "UnsupportedOpQueryCommand" }));
    } else if (op === 2013) {
      const flags = m.readUInt32LE(16);
      // The client said that it doesn't wait for an answer.
      quiet = (flags & 2) !== 0;
      // The low 16 flag bits must be understood by the receiver. Bits 0 and 1 are, so another one
      // set there is refused.
      if (flags & 65532) throw new Error("unknown required flag");
      // With flag 1 the message ends in a 4-byte checksum, which isn't part of the sections.
      const end = m.length - (flags & 1 ? 4 : 0);
      let i = 20;
      while (i < end) {
        const kind = m[i++], n = m.readInt32LE(i);
        if (n < 5 || i + n > end) throw new Error("bad section");
        if (kind === 0) cmd = decode(m.subarray(i, i + n));
        else if (kind === 1) {
          // A section of kind 1 is a named list of documents, such as the `documents` of an
          // insert. They stay bytes, so an insert can store them as they came.
          const z = m.indexOf(0, i + 4);
          const name = m.toString("latin1", i + 4, z);
          const ds = [];
          let j = z + 1;
          while (j < i + n) {
            const l = m.readInt32LE(j);
            ds.push(m.subarray(j, j + l));
            j += l;
          }
          raws[name] = ds;
        } else throw new Error("bad section kind");
        i += n;
      }
    } else throw new Error("unsupported opcode " + op);
    o.trace?.(Object.keys(cmd)[0], cmd);
    try {
      const r = db.exec(cmd, raws, conn);
      body = r instanceof Raw ? cursorDoc(r) : encode(r);
    } catch (e) {
      if (e?.message === "closed by fail point") throw e;
      const d = e instanceof DbError ? e : new DbError(8, "UnknownError", String(e?.message ?? e));
      if (!(e instanceof DbError)) console.error(e);
      body = encode({ ok: 0, errmsg: d.message, code: d.code, codeName: d.codeName, ...d.extra });
    } finally {
      // Commits before the reply is returned, so a client doesn't hear of a write that wasn't
      // handed to the store. It also runs after an error, since part of the command may have been
      // done.
      db.store.commit();
    }
    // The length inside this frame doesn't count the body yet; `runJob` writes the full length
    // before sending.
    return quiet ? null : op === 2004 ? frame(1, ++ids, req, 20, body) : Buffer.concat([frame(2013, ++ids, req, 5, Buffer.alloc(0)), body]);
  };
  // Messages that wait for their turn. Work is done in slices of about 5 ms, so that a busy
  // connection doesn't keep the others and the timers waiting; `spent` is the time used in the
  // present slice.
  const line = [];
  let spent = 0, armed = false;
  const runJob = (j) => {
    const t = performance.now();
    try {
      // The connection may have closed while its message was waiting.
      if (!j.s.destroyed) {
        const r = handle(j.m, j.conn);
        if (r) {
          r.writeInt32LE(r.length, 0);
          j.s.write(r);
        }
      }
    } catch (e) {
      console.error("connection closed:", e.message);
      j.s.destroy();
    }
    spent += performance.now() - t;
  };
  const arm = () => {
    if (!armed) {
      armed = true;
      // Starts a new slice on the next turn of the event loop, and arms another if messages are
      // left. `armed` keeps it to one at a time.
      setImmediate(() => {
        armed = false;
        spent = 0;
        while (line.length && spent < 5) runJob(line.shift());
        if (line.length) arm();
      });
    }
  };
  // Recognises a greeting by its name near the start of the message. It may go ahead of the queue,
  // so that a busy server still answers new connections.
  const urgent = (m) => {
    const b = m.subarray(16, 80);
    return m.readInt32LE(12) === 2004 || b.includes("hello\0") || b.includes("ismaster\0") || b.includes("isMaster\0");
  };
  const srv = net.createServer((s) => {
    s.setNoDelay(true);
    socks.add(s);
    const conn = { id: ++ids, user: null, privs: [], ver: 0, scram: null };
    let buf = [], len = 0;
    s.on("data", (d) => {
      buf.push(d);
      len += d.length;
      while (len >= 16) {
        // The first chunk may hold part of the length alone, so the chunks are joined before it is
        // read.
        if (buf[0].length < 4) buf = [Buffer.concat(buf)];
        const n = buf[0].readInt32LE(0);
        // A message has at least its 16-byte header, and at most the 48,000,000 bytes announced in
        // `hello` plus 16 KiB.
        if (n < 16 || n > 48e6 + 16384) {
          s.destroy();
          return;
        }
        if (len < n) return;
        // The chunks are joined once the message is complete. Joining at each arrival would copy a
        // large message over and over.
        const all = buf.length > 1 ? Buffer.concat(buf) : buf[0];
        const j = { m: all.subarray(0, n), conn, s };
        buf = len > n ? [all.subarray(n)] : [];
        len -= n;
        // Runs at once if nothing waits and the slice has time left. An urgent message passes the
        // queue unless its own connection has one waiting, because replies must keep the order of
        // requests.
        if (spent < 5 && !line.length || urgent(j.m) && !line.some((x) => x.conn === conn)) {
          runJob(j);
          if (spent >= 5) arm();
        } else {
          line.push(j);
          arm();
        }
      }
    });
    // An error without a listener would end the process. The close event follows it and removes
    // the socket.
    s.on("error", () => {
    });
    s.on("close", () => socks.delete(s));
  });
  await new Promise((ok, no) => {
    srv.once("error", no);
    // Port 0 lets the system choose a free one, so the real port is read afterwards.
    srv.listen(o.port ?? 0, o.host ?? "127.0.0.1", () => ok());
  });
  const port = srv.address().port;
  db.opt.host = `127.0.0.1:${port}`;
  const ttl = setInterval(() => {
    db.ttl();
    // Drops cursors that nobody has read from for 10 minutes, with the results they hold.
    for (const [id, c] of db.cursors) if (Date.now() - c.at > 6e5) db.cursors.delete(id);
  }, o.ttlMs ?? 6e4);
  // The timer alone doesn't keep the process running.
  ttl.unref();
  return { db, port, uri: `mongodb://127.0.0.1:${port}/`, close: async () => {
    clearInterval(ttl);
    // `srv.close` waits for open connections to end, so they are closed first. The store goes
    // last, as it still writes what is queued.
    for (const s of socks) s.destroy();
    await new Promise((r) => srv.close(r));
    store.close();
  } };
}
// True when the file is run as a program and not imported. Options are given as "--port 27017".
if (process.argv[1] && import.meta.url === new URL("file://" + process.argv[1]).href) {
  const a = (n) => {
    const i = process.argv.indexOf("--" + n);
    return i < 0 ? void 0 : process.argv[i + 1];
  };
  const t = process.hrtime.bigint();
  start({ port: Number(a("port") ?? 27017), dir: a("dir"), engine: a("engine"), sync: a("sync") === "1", auth: a("auth") === "1", replSet: a("replSet") }).then((s) => {
    console.log(`ready ${s.port} ${(Number(process.hrtime.bigint() - t) / 1e6).toFixed(0)} ms`);
    // Ends the process after `close` has finished, so that queued entries reach the store.
    const end = () => s.close().then(() => process.exit(0));
    process.on("SIGTERM", end);
    process.on("SIGINT", end);
  });
}
export {
  start
};
