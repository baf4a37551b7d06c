/*
 * Checks through the driver which documents a filter finds, how values of different types sort,
 * and which filters and patterns are refused with which code. Most cases are rows of a table: a
 * row's documents go into a new collection, and the filter must find exactly those in its first
 * list. The sorting tests compare whole sequences, so a single misplaced value fails them.
 */
import mongoose from "mongoose";
import { describe, expect, test } from "vitest";
import {
  Decimal128,
  errorCode,
  Long,
  ObjectId,
  openTestDatabase,
  type StoredDocument,
} from "./testing/database.ts";

const { Binary, MaxKey, MinKey, Timestamp } = mongoose.mongo;
const { newCollection } = await openTestDatabase();

/**
 * Pads the hexadecimal number to the 24 digits of an id, so the ids compare like their numbers:
 * `id(4)` is less than `id(5)`.
 */
const id = (number: number) => new ObjectId(number.toString(16).padStart(24, "0"));
const at = (ms: number) => new Date(ms);

/** A filter, the documents it finds and those it doesn't. */
type Row = [filter: StoredDocument, found: StoredDocument[], others: StoredDocument[]];

/**
 * The second list matters as much as the first, because it holds near misses. For example, `{$gt:
 * 4, $lt: 2}` finds `[1, 5]`, where 5 meets one condition and 1 the other, but not `[3]`. With
 * `$elemMatch`, a single element has to meet both. Negations such as `$nin: [1]` also find
 * documents without the field.
 */
const tables: Record<string, Row[]> = {
  "null and missing fields": [
    [{ a: null }, [{}, { a: null }, { a: [null, 1] }], [{ a: [] }, { a: 0 }]],
    [{ a: undefined }, [{}], [{ a: 1 }]],
    [{ a: { $ne: null } }, [{ a: 0 }], [{}, { a: null }]],
    [{ a: { $in: [null, 5] } }, [{}, { a: 5 }], [{ a: 1 }]],
    [{ a: { $nin: [null] } }, [{ a: 1 }], [{}]],
    [{ a: { $gte: null } }, [{}, { a: null }], [{ a: 1 }]],
    [{ a: { $gt: null } }, [], [{ a: 1 }]],
    [{ a: { $lt: 5 } }, [{ a: 4 }], [{ a: null }, {}]],
    [
      { "a.b": null },
      [{ a: {} }, { a: 1 }, { a: [{ b: 1 }, {}] }],
      [{ a: [] }, { a: [1, 2] }, { a: [{ b: 1 }] }],
    ],
    [{ a: { $exists: true } }, [{ a: null }], [{}]],
    [{ a: { $exists: false } }, [{}], [{ a: null }]],
    [{ a: { $exists: 0 } }, [{}], [{ a: 1 }]],
    [{ "a.b": { $exists: true } }, [{ a: [{ c: 1 }, { b: 1 }] }], [{ a: [{ c: 1 }] }]],
    [{ "a.b": { $exists: false } }, [{ a: [] }], [{ a: [{ c: 1 }, { b: 1 }] }]],
    [{ "a.0": { $exists: true } }, [{ a: [1] }], [{ a: [] }]],
  ],

  arrays: [
    [{ a: 1 }, [{ a: [1, 2] }], [{ a: [[1]] }]],
    [{ a: [1, 2] }, [{ a: [1, 2] }, { a: [[1, 2], 3] }], [{ a: [2, 1] }]],
    [{ a: { $ne: 1 } }, [{ a: [2] }], [{ a: [1, 2] }]],
    [{ a: { $nin: [1] } }, [{ a: [2] }, {}], [{ a: [1, 2] }]],
    [{ a: { $gt: 4, $lt: 2 } }, [{ a: [1, 5] }], [{ a: [3] }]],
    [{ a: { $elemMatch: { $gt: 4, $lt: 6 } } }, [{ a: [1, 5] }], [{ a: [1, 7] }, { a: [[5]] }]],
    [
      { a: { $elemMatch: { x: 1, y: 2 } } },
      [{ a: [{ x: 0 }, { x: 1, y: 2 }] }],
      [
        {
          a: [
            { x: 1, y: 1 },
            { x: 2, y: 2 },
          ],
        },
        { a: { x: 1, y: 2 } },
      ],
    ],
    [{ a: { $not: { $elemMatch: { x: 1 } } } }, [{ a: [{ x: 2 }] }, {}], [{ a: [{ x: 1 }] }]],
    [{ a: { $all: [1, 2] } }, [{ a: [1, 2, 3] }], [{ a: [1] }]],
    [{ a: { $all: [1] } }, [{ a: 1 }], [{ a: 2 }]],
    [{ a: { $all: [] } }, [], [{ a: [1] }, {}]],
    [
      { a: { $all: [{ $elemMatch: { x: 1 } }, { $elemMatch: { x: 2 } }] } },
      [{ a: [{ x: 1 }, { x: 2 }] }],
      [{ a: [{ x: 1 }] }],
    ],
    [{ a: { $size: 2 } }, [{ a: [1, 2] }], [{ a: [1] }, { a: 2 }, { a: [[1, 2]] }]],
    [{ a: { $gt: [1] } }, [{ a: [2] }], [{ a: [0] }]],
  ],

  "paths through arrays": [
    [{ "a.x": 2 }, [{ a: [{ x: 1 }, { x: 2 }] }], [{ a: [[{ x: 2 }]] }]],
    [{ "a.b.x": 2 }, [{ a: [{ b: [{ x: 1 }, { x: 2 }] }] }], []],
    [{ "a.1.x": 2 }, [{ a: [{ x: 1 }, { x: 2 }] }], [{ a: [{ x: 2 }, { x: 1 }] }]],
    [{ "a.0": 2 }, [{ a: { 0: 2 } }, { a: [{ 0: 2 }] }, { a: [2] }], [{ a: [1, 2] }]],
  ],

  "values of other types": [
    [{ a: id(5) }, [{ a: id(5) }, { a: [id(4), id(5)] }], [{ a: id(5).toHexString() }]],
    [{ a: { $gt: id(4) } }, [{ a: id(5) }], [{ a: "5" }]],
    [{ a: { $in: [id(5)] } }, [{ a: id(5) }], [{ a: id(4) }]],
    [{ a: at(5) }, [{ a: at(5) }], [{ a: 5 }]],
    [{ a: { $gt: at(4) } }, [{ a: at(5) }], [{ a: 5 }, { a: at(4) }]],
    [{ a: { $gt: 4 } }, [{ a: Decimal128.fromString("5.5") }], [{ a: "5" }, { a: at(5) }]],
    [{ a: 1 }, [{ a: Long.fromNumber(1) }], [{ a: true }, { a: "1" }]],
    [{ a: Decimal128.fromString("5.0") }, [{ a: 5 }, { a: Decimal128.fromString("5") }], []],
    [
      { a: Long.fromString("9007199254740993") },
      [{ a: Long.fromString("9007199254740993") }],
      [{ a: Long.fromString("9007199254740992") }, { a: 2 ** 53 }],
    ],
    [{ a: { $lt: true } }, [{ a: false }], [{ a: 0 }]],
    [{ a: NaN }, [{ a: NaN }], [{ a: 0 }]],
    [
      { a: new Binary(Buffer.from("abc")) },
      [{ a: new Binary(Buffer.from("abc")) }],
      [{ a: "abc" }],
    ],
    [{ a: { $gt: new MinKey() } }, [{ a: 1 }, { a: "x" }, { a: null }], []],
  ],

  "sub-documents": [
    [{ a: { x: 1, y: 2 } }, [{ a: { x: 1, y: 2 } }], [{ a: { y: 2, x: 1 } }, { a: { x: 1 } }]],
    [{ a: { $gt: { x: 1 } } }, [{ a: { x: 2 } }], [{ a: { x: 1 } }]],
    [{ constructor: null }, [{}], [{ constructor: 1 }]],
  ],

  $type: [
    [{ a: { $type: "string" } }, [{ a: "x" }, { a: ["x"] }], [{ a: 1 }, {}]],
    [{ a: { $type: "array" } }, [{ a: [] }], [{ a: 1 }]],
    [{ a: { $type: ["string", "null"] } }, [{ a: null }], [{}]],
    [{ a: { $type: 7 } }, [{ a: id(1) }], [{ a: {} }]],
    [{ a: { $type: "number" } }, [{ a: 1.5 }, { a: Decimal128.fromString("1") }], [{ a: "1" }]],
    [{ a: { $type: "object" } }, [{ a: {} }], [{ a: id(1) }, { a: at(1) }]],
  ],

  patterns: [
    [{ a: /AB/i }, [{ a: "xabc" }, { a: ["q", "ab"] }], [{ a: 1 }, {}]],
    [{ a: { $regex: "^AB", $options: "i" } }, [{ a: "abc" }], [{ a: "xab" }]],
    [{ a: { $regex: "^a\\.b\\-c" } }, [{ a: "a.b-c" }], [{ a: "axb-c" }]],
    [{ a: { $regex: "^a[\\s_]\\sb" } }, [{ a: "a_ b" }], [{ a: "a_\u00A0b" }, { a: "a\u00A0 b" }]],
    [{ a: { $in: [/^ab/, "x"] } }, [{ a: "abc" }, { a: "x" }], [{ a: "xab" }]],
    [{ a: { $nin: [/^ab/] } }, [{ a: "x" }], [{ a: "abc" }]],
    [{ a: { $not: /^x/ } }, [{ a: "y" }, {}], [{ a: "xy" }]],
  ],

  "numbers and bits": [
    [{ a: { $mod: [4, 0] } }, [{ a: 8 }], [{ a: 9 }, { a: "8" }]],
    [{ a: { $bitsAllSet: 5 } }, [{ a: 7 }], [{ a: 4 }]],
  ],

  "$and, $or, $nor, $not": [
    [{ $or: [{ a: 1 }, { $and: [{ b: 2 }, { c: 3 }] }] }, [{ b: 2, c: 3 }, { a: 1 }], [{ b: 2 }]],
    [{ $nor: [{ a: 1 }, { b: 2 }] }, [{}], [{ a: 1 }, { b: 2 }]],
    [{ a: { $not: { $gt: 1 } } }, [{}, { a: "x" }], [{ a: 2 }]],
    [{ a: 1, $comment: "why" }, [{ a: 1 }], []],
  ],

  $expr: [
    [{ $expr: { $gt: ["$a", "$b"] } }, [{ a: 2, b: 1 }], [{ a: 1, b: 2 }]],
    [{ $expr: { $lt: ["$a", 1] } }, [{}, { a: 0 }], [{ a: 1 }]],
    [{ $expr: { $eq: ["$a", null] } }, [{ a: null }], [{}]],
    [
      { $expr: { $gte: [{ $indexOfCP: [{ $toString: "$pay" }, "34.5"] }, 0] } },
      [{ pay: 1234.5 }],
      [{ pay: 1235.4 }, {}],
    ],
  ],
};

// The titles are JSON, which can't show some values: a pattern appears as `{}`, and an undefined
// field is missing. Look at the row itself if such a case fails.
describe.each(Object.entries(tables))("%s", (_group, rows) => {
  test.each(rows.map((row) => [JSON.stringify(row[0]), row] as const))(
    "%s",
    async (_title, [filter, found, others]) => {
      const collection = newCollection();
      // The `_id` is the position in the joined list. With two documents to find and three others,
      // the ids are 0 to 4 and the expected result is 0 and 1. A row's document must not bring its
      // own `_id`, which would replace the position.
      const documents = [...found, ...others].map((document, _id) => ({ _id, ...document }));
      // The driver throws if `insertMany` gets an empty list.
      if (documents.length > 0) await collection.insertMany(documents);
      // Sorted so that the comparison doesn't depend on the order in which the server returns
      // matches.
      const results = await collection.find(filter).sort({ _id: 1 }).toArray();
      expect(results.map((document) => document._id)).toEqual([...found.keys()]);
    },
  );
});

test("values of all types sort in the same order for indexes and comparisons", async () => {
  const collection = newCollection();
  const inOrder = [
    new MinKey(),
    [],
    null,
    Decimal128.fromString("2.5"),
    3,
    Long.fromNumber(4),
    "Str",
    "a",
    "a\0",
    "a\0b",
    "a\u0001",
    "aa",
    "é",
    "\uffee",
    "😀",
    { a: 1 },
    new Binary(Buffer.from("a")),
    id(1),
    false,
    true,
    at(1),
    new Timestamp({ t: 1, i: 1 }),
    /x/,
    new MaxKey(),
  ];
  // Multiplying by 7 scatters the ids: places 0, 1, 2, 3 and 4 get 0, 7, 14, 21 and 4. They are
  // unique because 7 and the 24 values have no common factor, so the length must not become a
  // multiple of 7.
  const shuffled = inOrder.map((a, place) => ({ _id: (place * 7) % inOrder.length, a, place }));
  // Inserted by `_id`, so that neither the order of insertion nor that of the ids happens to be
  // the expected one.
  await collection.insertMany(shuffled.toSorted((x, y) => x._id - y._id));
  const places = async () =>
    (await collection.find({}).sort({ a: 1 }).toArray()).map(({ place }) => place);
  expect(await places()).toEqual([...inOrder.keys()]);
  // The first check had to compare the values themselves. The same sort can now follow the keys of
  // the index and must agree.
  await collection.createIndex({ a: 1 });
  expect(await places()).toEqual([...inOrder.keys()]);
});

test("an array sorts by its least element, or descending by its greatest", async () => {
  const collection = newCollection();
  await collection.insertMany([
    { _id: 1, a: [5, 1], b: [{ c: 9 }, { c: 1 }] },
    { _id: 2, a: [3], b: [{ c: 3 }] },
    { _id: 3, a: 4 },
  ]);
  const ids = async (order: Record<string, 1 | -1>) =>
    (await collection.find({}, { sort: order }).toArray()).map(({ _id }) => _id);
  // The least elements are 1, 3 and 4, which gives 1, 2, 3. Descending, the greatest count: 5, 3
  // and 4 give 1, 3, 2.
  expect(await ids({ a: 1 })).toEqual([1, 2, 3]);
  expect(await ids({ a: -1 })).toEqual([1, 3, 2]);
  // Document 3 has no `b` and sorts like null, so it comes first here and last in the descending
  // order.
  expect(await ids({ "b.c": 1 })).toEqual([3, 1, 2]);
  expect(await ids({ "b.c": -1 })).toEqual([1, 2, 3]);
});

// The number is the expected error code: 2 is `BadValue` and 168 `InvalidPipelineOperator`, while
// 51091 has no name in the table of codes.
test.each<[StoredDocument, number]>([
  [{ $where: "true" }, 2],
  [{ a: { $near: 1 } }, 2],
  [{ a: { $in: 5 } }, 2],
  [{ $or: [] }, 2],
  [{ a: { $type: "text" } }, 2],
  [{ a: { $regex: "(" } }, 51091],
  [{ a: { $regex: "a".repeat(32_765) } }, 2],
  [{ a: { $ne: /a/u } }, 2],
  [{ $expr: { $nope: 1 } }, 168],
])("refuses %o", async (filter, code) => {
  expect(await errorCode(newCollection().find(filter).toArray())).toBe(code);
});

test.each<[string, number | "matches"]>([
  ["a\0", 2],
  ["a\\u2028", 51091],
  ["a\\x{2028}", "matches"],
  ["\\\\u0041", "matches"],
])("the pattern %j: %s", async ($regex, expected) => {
  const collection = newCollection();
  // Holds a real U+2028 for the third pattern and, after the space, a literal backslash with
  // "u0041" for the fourth.
  await collection.insertOne({ text: "a\u2028 \\u0041" });
  const found = collection.findOne({ text: { $regex } });
  // `errorCode` gives undefined if the search succeeds, and then the result decides. Finding
  // nothing yields null, which equals neither a code nor "matches".
  expect((await errorCode(found)) ?? ((await found) && "matches")).toBe(expected);
});
