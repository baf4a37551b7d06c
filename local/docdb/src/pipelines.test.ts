/*
 * Runs aggregation stages, find projections and distinct queries against a test database and
 * compares what comes back with literal expectations. Most cases are rows of one table: a shared
 * test body stores a row's documents, runs its stages and checks either the resulting documents or
 * an error code. Projections have a smaller table of their own, and two single tests follow it.
 * Tests take their main collection from `newCollection()`, but the second collection "others" has
 * a fixed name and is shared by the rows, so it is emptied before each of them.
 */
import { describe, expect, test } from "vitest";
import {
  Decimal128,
  errorCode,
  Long,
  ObjectId,
  openTestDatabase,
  outcome,
  type StoredDocument,
} from "./testing/database.ts";

/**
 * Top-level await opens the database before the tables are built and the tests are registered, so
 * a failure here stops the whole module from loading. `newCollection` supplies the collection
 * under test, while `db` is needed to reach "others" by its name.
 */
const { db, newCollection } = await openTestDatabase();

/**
 * Builds a predictable id: the number in hexadecimal, padded to the 24 digits that an ObjectId
 * takes as text. `id(10)` becomes 23 zeros followed by "a". Calling it twice with one number gives
 * two separate objects of equal value, so rows that group, collect or search by id show that ids
 * are matched by value and not by reference.
 */
const id = (number: number) => new ObjectId(number.toString(16).padStart(24, "0"));
/**
 * Takes milliseconds since 1970 or an ISO text, so `at(10)` minus `at(4)` is 6. The texts in the
 * table end in "Z", which keeps them independent of the machine's time zone. The London rows rely
 * on summer time being one hour ahead: 23:30Z on 31 July is already 00:30 on 1 August there, so
 * the month starts at 00:00 local time, which is 23:00Z on 31 July.
 */
const at = (time: number | string) => new Date(time);

/**
 * One case of the table. A row is plain data and must not depend on its neighbours, since the test
 * body sets up both collections anew for it.
 */
interface Row {
  /**
   * Becomes the test's name through the "$title" placeholder; the test body doesn't use it.
   */
  title: string;
  /**
   * Stored in this order before the stages run; may be empty. Documents without an `_id` get a
   * generated one that no expectation could predict. Such rows therefore have to drop or replace
   * it, as `groupAll` and `calculate` do with `_id: 0`, and rows that show the document's own
   * `_id` in the result have to set it here.
   */
  from: StoredDocument[];
  /** Documents of a second collection, called "others". */
  others?: StoredDocument[];
  /**
   * Run in the given order, each stage working on the output of the one before. In the sorting
   * row, `$sort` by descending `a` gives the ids 1, 3, 2, because 1 and 3 tie and keep their old
   * order; `$skip` then drops 1 and `$limit` leaves 3. The type is loose on purpose of the
   * refusals, which need malformed stages such as two operators in one object.
   */
  stages: StoredDocument[];
  /** The expected result, or the expected error code. */
  to: unknown[] | number;
}

/** Groups all documents into one and calculates a field `x`. */
const groupAll = (x: unknown): StoredDocument[] => [
  { $group: { _id: null, x } },
  { $project: { _id: 0 } },
];

/** Works out a single field `x` of each document. */
const calculate = (x: unknown): StoredDocument[] => [{ $project: { _id: 0, x } }];

/**
 * The keys become the names of the test groups. Some expectations hide a calculation. Ten times
 * 0.1 added naively in doubles gives 0.9999999999999999, so expecting 1 demands a more careful
 * sum. The double nearest to 2.345 lies slightly above the half, hence 2.35, whereas 2.5 is an
 * exact half and goes to 2. `{ b: "ğ" }` takes 15 bytes: 4 for the length, 1 for the type, 2 for
 * the name, 4 for the text's length, 3 for the text with its terminator, and 1 for the end. Text
 * positions count characters, so "ağ👍é" has length 4.
 */
const tables: Record<string, Row[]> = {
  $group: [
    {
      title: "by an id",
      from: [
        { k: id(1), v: 1 },
        { k: id(1), v: 2 },
      ],
      stages: [{ $group: { _id: "$k", total: { $sum: "$v" } } }],
      to: [{ _id: id(1), total: 3 }],
    },
    {
      title: "puts missing keys with null, but keeps them apart inside a compound key",
      from: [{ a: 1 }, { a: 1, b: null }],
      stages: [
        { $group: { _id: { a: "$a", b: "$b" } } },
        { $group: { _id: "$b", n: { $sum: 1 } } },
      ],
      to: [{ _id: null, n: 2 }],
    },
    {
      title: "keeps 1, true and '1' apart",
      from: [{ a: 1 }, { a: true }, { a: "1" }],
      stages: [{ $group: { _id: "$a", n: { $sum: 1 } } }, { $sort: { _id: 1 } }],
      to: [
        { _id: 1, n: 1 },
        { _id: "1", n: 1 },
        { _id: true, n: 1 },
      ],
    },
    { title: "of nothing is nothing", from: [], stages: groupAll({ $sum: 1 }), to: [] },
    {
      title: "adds decimals exactly",
      from: [{ v: Decimal128.fromString("1.10") }, { v: Decimal128.fromString("2.20") }],
      stages: groupAll({ $sum: "$v" }),
      to: [{ x: Decimal128.fromString("3.30") }],
    },
    {
      title: "adds pounds and pence without losing a penny",
      from: Array.from({ length: 10 }, () => ({ v: 0.1 })),
      stages: groupAll({ $sum: "$v" }),
      to: [{ x: 1 }],
    },
    {
      title: "adds integers of both sizes and no text",
      from: [{ v: Long.fromNumber(5) }, { v: 2 }, { v: "x" }],
      stages: groupAll({ $sum: "$v" }),
      to: [{ x: 7 }],
    },
    {
      title: "averages nothing to null",
      from: [{ v: "x" }],
      stages: groupAll({ $avg: "$v" }),
      to: [{ x: null }],
    },
    {
      title: "averages numbers only",
      from: [{ v: 1 }, { v: 4 }, {}],
      stages: groupAll({ $avg: "$v" }),
      to: [{ x: 2.5 }],
    },
    {
      title: "collects each value once",
      from: [{ v: id(1) }, { v: id(1) }],
      stages: groupAll({ $addToSet: "$v" }),
      to: [{ x: [id(1)] }],
    },
    {
      title: "pushes no missing values",
      from: [{ v: 1 }, {}],
      stages: groupAll({ $push: "$v" }),
      to: [{ x: [1] }],
    },
    {
      title: "takes a missing first as null",
      from: [{}, { v: 1 }],
      stages: groupAll({ $first: "$v" }),
      to: [{ x: null }],
    },
    {
      title: "finds the latest date among nulls",
      from: [{ v: at(5) }, { v: at(9) }, { v: null }, {}],
      stages: groupAll({ $max: "$v" }),
      to: [{ x: at(9) }],
    },
    {
      title: "finds the earliest",
      from: [{ v: at(5) }, { v: at(9) }, { v: null }],
      stages: groupAll({ $min: "$v" }),
      to: [{ x: at(5) }],
    },
  ],

  "$unwind, $project, $set, $unset": [
    {
      title: "unwinds arrays and takes single values as they are",
      from: [
        { _id: 1, a: [1, 2] },
        { _id: 2, a: [] },
        { _id: 3 },
        { _id: 4, a: 7 },
        { _id: 5, a: null },
      ],
      stages: [{ $unwind: "$a" }],
      to: [
        { _id: 1, a: 1 },
        { _id: 1, a: 2 },
        { _id: 4, a: 7 },
      ],
    },
    {
      title: "unwinds empty ones too if asked",
      from: [{ _id: 1, a: [1] }, { _id: 2, a: [] }, { _id: 3 }, { _id: 5, a: null }],
      stages: [
        { $unwind: { path: "$a", preserveNullAndEmptyArrays: true, includeArrayIndex: "i" } },
      ],
      to: [
        { _id: 1, a: 1, i: 0 },
        { _id: 2, i: null },
        { _id: 3, i: null },
        { _id: 5, a: null, i: null },
      ],
    },
    {
      title: "projects fields in the document's order",
      from: [{ _id: 1, a: 1, b: 2, c: 3 }],
      stages: [{ $project: { b: 1, a: 1 } }],
      to: [{ _id: 1, a: 1, b: 2 }],
    },
    {
      title: "projects into arrays",
      from: [{ _id: 1, a: [{ x: 1, y: 2 }, 5] }],
      stages: [{ $project: { "a.x": 1 } }],
      to: [{ _id: 1, a: [{ x: 1 }] }],
    },
    {
      title: "leaves out what is missing",
      from: [{ _id: 1 }],
      stages: [{ $project: { z: "$nope" } }],
      to: [{ _id: 1 }],
    },
    {
      title: "sets a field in each element",
      from: [{ _id: 1, a: [{ x: 1 }, { x: 2 }] }],
      stages: [{ $set: { "a.y": 5 } }],
      to: [
        {
          _id: 1,
          a: [
            { x: 1, y: 5 },
            { x: 2, y: 5 },
          ],
        },
      ],
    },
    {
      title: "unsets several fields",
      from: [{ _id: 1, a: 1, b: { c: 1, d: 1 } }],
      stages: [{ $unset: ["a", "b.c"] }],
      to: [{ _id: 1, b: { d: 1 } }],
    },
    {
      title: "puts a sub-document in the document's place",
      from: [{ a: { x: 1 } }],
      stages: [{ $replaceRoot: { newRoot: "$a" } }],
      to: [{ x: 1 }],
    },
  ],

  "$lookup, $unionWith, $facet": [
    {
      title: "joins by a field",
      from: [{ _id: 1, k: 2 }, { _id: 2 }],
      others: [{ _id: 2 }, { _id: 3 }],
      stages: [{ $lookup: { from: "others", localField: "k", foreignField: "_id", as: "j" } }],
      to: [
        { _id: 1, k: 2, j: [{ _id: 2 }] },
        { _id: 2, j: [] },
      ],
    },
    {
      title: "joins missing with missing",
      from: [{ _id: 2 }],
      others: [{ _id: 1 }, { _id: 3, f: 1 }],
      stages: [{ $lookup: { from: "others", localField: "k", foreignField: "f", as: "j" } }],
      to: [{ _id: 2, j: [{ _id: 1 }] }],
    },
    {
      title: "joins each element of an array",
      from: [{ _id: 2, k: [1, 3] }],
      others: [{ _id: 1 }, { _id: 2 }, { _id: 3 }],
      stages: [{ $lookup: { from: "others", localField: "k", foreignField: "_id", as: "j" } }],
      to: [{ _id: 2, k: [1, 3], j: [{ _id: 1 }, { _id: 3 }] }],
    },
    {
      title: "joins by a pipeline with variables",
      from: [{ _id: 2, k: 3 }],
      others: [{ _id: 1 }, { _id: 3 }],
      stages: [
        {
          $lookup: {
            from: "others",
            let: { wanted: "$k" },
            pipeline: [{ $match: { $expr: { $eq: ["$_id", "$$wanted"] } } }],
            as: "j",
          },
        },
      ],
      to: [{ _id: 2, k: 3, j: [{ _id: 3 }] }],
    },
    {
      title: "appends another collection",
      from: [{ _id: 1 }],
      others: [{ _id: 2 }, { _id: 3 }],
      stages: [{ $unionWith: { coll: "others", pipeline: [{ $match: { _id: 2 } }] } }],
      to: [{ _id: 1 }, { _id: 2 }],
    },
    {
      title: "answers several questions at once",
      from: [{ _id: 1 }, { _id: 2 }],
      stages: [{ $facet: { all: [{ $count: "n" }], second: [{ $match: { _id: 2 } }] } }],
      to: [{ all: [{ n: 2 }], second: [{ _id: 2 }] }],
    },
  ],

  "sorting, counting and windows": [
    {
      title: "sorts, skips and limits, equal ones in their old order",
      from: [
        { _id: 1, a: 2 },
        { _id: 2, a: 1 },
        { _id: 3, a: 2 },
      ],
      stages: [{ $sort: { a: -1 } }, { $skip: 1 }, { $limit: 1 }],
      to: [{ _id: 3, a: 2 }],
    },
    { title: "counts nothing as no document", from: [], stages: [{ $count: "n" }], to: [] },
    {
      title: "sorts by count",
      from: [{ a: 1 }, { a: 2 }, { a: 2 }],
      stages: [{ $sortByCount: "$a" }],
      to: [
        { _id: 2, count: 2 },
        { _id: 1, count: 1 },
      ],
    },
    {
      title: "puts values into ranges",
      from: [{ a: 12 }, { a: 1 }, { a: 10 }],
      stages: [{ $bucket: { groupBy: "$a", boundaries: [0, 10, 20], output: { n: { $sum: 1 } } } }],
      to: [
        { _id: 0, n: 1 },
        { _id: 10, n: 2 },
      ],
    },
    {
      title: "refuses a value outside all ranges",
      from: [{ a: 20 }],
      stages: [{ $bucket: { groupBy: "$a", boundaries: [0, 10, 20] } }],
      to: 40066,
    },
    {
      title: "keeps a running total",
      from: [
        { _id: 2, v: 6 },
        { _id: 1, v: 5 },
      ],
      stages: [
        {
          $setWindowFields: {
            sortBy: { _id: 1 },
            output: { total: { $sum: "$v", window: { documents: ["unbounded", "current"] } } },
          },
        },
      ],
      to: [
        { _id: 1, v: 5, total: 5 },
        { _id: 2, v: 6, total: 11 },
      ],
    },
  ],

  expressions: [
    {
      title: "paths through arrays",
      from: [{ a: [{ x: 1 }, {}, { x: 3 }] }],
      stages: calculate("$a.x"),
      to: [{ x: [1, 3] }],
    },
    {
      title: "dates in a time zone",
      from: [{ d: at("2026-07-01T23:30:00Z") }],
      stages: calculate({
        $dateToString: { format: "%Y-%m-%d %H", date: "$d", timezone: "Europe/London" },
      }),
      to: [{ x: "2026-07-02 00" }],
    },
    {
      title: "the start of the month in a time zone",
      from: [{ d: at("2026-07-31T23:30:00Z") }],
      stages: calculate({ $dateTrunc: { date: "$d", unit: "month", timezone: "Europe/London" } }),
      to: [{ x: at("2026-07-31T23:00:00Z") }],
    },
    {
      title: "ids as text",
      from: [{ d: id(10) }],
      stages: calculate({ $toString: "$d" }),
      to: [{ x: id(10).toHexString() }],
    },
    {
      title: "text as ids",
      from: [{ d: id(10).toHexString() }],
      stages: calculate({ $toObjectId: "$d" }),
      to: [{ x: id(10) }],
    },
    {
      title: "no ids from other text",
      from: [{ d: "x" }],
      stages: calculate({ $toObjectId: "$d" }),
      to: 241,
    },
    {
      title: "zero as no",
      from: [{ d: 0 }],
      stages: calculate({ $cond: ["$d", "y", "n"] }),
      to: [{ x: "n" }],
    },
    {
      title: "the first that is there",
      from: [{ a: null }],
      stages: calculate({ $ifNull: ["$a", "$b", 3] }),
      to: [{ x: 3 }],
    },
    {
      title: "rounding: exact halves to the even neighbour",
      from: [{}],
      stages: calculate([
        { $round: [2.5, 0] },
        { $round: [3.5] },
        { $round: [2.345, 2] },
        { $round: [-2.5] },
      ]),
      to: [{ x: [2, 4, 2.35, -2] }],
    },
    {
      title: "sums with null",
      from: [{}],
      stages: calculate([{ $add: [1, null] }, { $add: [1, "$x"] }]),
      to: [{ x: [null, null] }],
    },
    {
      title: "the time between dates",
      from: [{ a: at(10), b: at(4) }],
      stages: calculate({ $subtract: ["$a", "$b"] }),
      to: [{ x: 6 }],
    },
    {
      title: "loops over arrays",
      from: [{ a: [1, 2, 3] }],
      stages: calculate([
        { $filter: { input: "$a", as: "item", cond: { $gt: ["$$item", 1] } } },
        { $map: { input: "$a", in: { $multiply: ["$$this", 2] } } },
        { $reduce: { input: "$a", initialValue: 0, in: { $add: ["$$value", "$$this"] } } },
      ]),
      to: [{ x: [[2, 3], [2, 4, 6], 6] }],
    },
    {
      title: "ids in arrays",
      from: [{ a: [id(1)] }],
      stages: calculate({ $in: [id(1), "$a"] }),
      to: [{ x: true }],
    },
    {
      title: "objects as arrays",
      from: [{ a: { x: 1 } }],
      stages: calculate({ $objectToArray: "$a" }),
      to: [{ x: [{ k: "x", v: 1 }] }],
    },
    {
      title: "the largest item of one list",
      from: [{ a: [1, null, 3, 2] }, { a: [] }, { a: 4 }, {}],
      stages: calculate({ $max: "$a" }),
      to: [{ x: 3 }, { x: null }, { x: 4 }, { x: null }],
    },
    {
      title: "the largest of several values, where a list is one value",
      from: [{ a: 1, b: 2 }, { a: null, b: -2 }, { a: 9, b: [1] }, {}],
      stages: calculate({ $max: ["$a", "$b"] }),
      to: [{ x: 2 }, { x: -2 }, { x: [1] }, { x: null }],
    },
    {
      title: "no element behind the end",
      from: [{ a: [1] }],
      stages: calculate({ $arrayElemAt: ["$a", 3] }),
      to: [{}],
    },
    {
      title: "the type of what is missing",
      from: [{}],
      stages: calculate({ $type: "$a" }),
      to: [{ x: "missing" }],
    },
    {
      title: "text that looks like a path",
      from: [{}],
      stages: calculate({ $literal: "$a" }),
      to: [{ x: "$a" }],
    },
    {
      title: "lists joined one level deep, and null when one is missing",
      from: [{ a: [1, [2]] }, { a: [] }, {}],
      stages: calculate({ $concatArrays: ["$a", { $literal: ["$b"] }] }),
      to: [{ x: [1, [2], "$b"] }, { x: ["$b"] }, { x: null }],
    },
    {
      title: "no joining of a list with a number",
      from: [{ a: 1 }],
      stages: calculate({ $concatArrays: [[1], "$a"] }),
      to: 28664,
    },
    {
      title: "the start of a text in characters, and its length",
      from: [{ a: "ağ👍é" }, { a: "ab" }],
      stages: calculate({
        $concat: [{ $substrCP: ["$a", 1, 2] }, { $toString: { $strLenCP: "$a" } }],
      }),
      to: [{ x: "ğ👍4" }, { x: "b2" }],
    },
    {
      title: "nothing of a missing text",
      from: [{}],
      stages: calculate({ $substrCP: ["$a", 0, 2] }),
      to: [{ x: "" }],
    },
    {
      title: "the matches of a pattern, and nothing in a missing text",
      from: [{ a: "ş{x}{y}" }, {}],
      stages: calculate({ $regexFindAll: { input: "$a", regex: "\\{(\\w)\\}" } }),
      to: [
        {
          x: [
            { match: "{x}", idx: 1, captures: ["x"] },
            { match: "{y}", idx: 4, captures: ["y"] },
          ],
        },
        { x: [] },
      ],
    },
    {
      title: "the first and the last items of a list",
      from: [{ a: [1, 2, 3] }, { a: [1] }, {}],
      stages: calculate({ $concatArrays: [{ $slice: ["$a", 2] }, { $slice: ["$a", -2] }] }),
      to: [{ x: [1, 2, 2, 3] }, { x: [1, 1] }, { x: null }],
    },
    {
      title: "the stored size of a document",
      from: [{ a: { b: "ğ" } }, {}],
      stages: calculate({ $bsonSize: "$a" }),
      to: [{ x: 15 }, { x: null }],
    },
    {
      title: "the distinct items of lists",
      from: [{ a: [1, 2, 1] }, {}],
      stages: calculate({ $setUnion: ["$a", [2, 3]] }),
      to: [{ x: [1, 2, 3] }, { x: null }],
    },
    {
      title: "no size of what is missing",
      from: [{}],
      stages: calculate({ $size: "$a" }),
      to: 17124,
    },
    {
      title: "no operator with too few arguments",
      from: [{}],
      stages: calculate({ $eq: [1] }),
      to: 16020,
    },
  ],

  refusals: [
    { title: "an unknown stage", from: [], stages: [{ $nope: {} }], to: 40324 },
    { title: "an unknown calculation", from: [], stages: groupAll({ $median: "$v" }), to: 15952 },
    { title: "an unknown operator", from: [], stages: calculate({ $nope: 1 }), to: 168 },
    { title: "two stages in one", from: [], stages: [{ $match: {}, $limit: 1 }], to: 40323 },
  ],
};

// `Object.entries` yields pairs of name and rows, which `describe.each` spreads into the two
// parameters. "%s" takes the name from the first one, so the callback itself needs just the rows.
describe.each(Object.entries(tables))("%s", (_group, rows) => {
  // The steps in here are awaited one by one because their order matters: both collections must be
  // filled before the pipeline starts, and "others" must be emptied before it is filled.
  test.each(rows)("$title", async ({ from, others, stages, to }) => {
    // Rows reuse small ids such as 1 and 2, so each needs a collection without documents from
    // earlier rows; otherwise inserts would collide and results would contain strangers.
    const collection = newCollection();
    // The driver refuses to insert an empty list. Rows without input, such as the one that counts
    // nothing, therefore run on a collection into which nothing has been written.
    if (from.length > 0) await collection.insertMany(from);
    // Stages name this collection literally, so it can't be replaced by a new one for each row. It
    // is emptied even if the row has no `others`. Without this, the row that joins array elements
    // would insert `_id` 1 and 3 again after the row before it had stored them, and fail on
    // duplicate keys.
    await db.collection("others").deleteMany({});
    // An empty array would pass this check and reach `insertMany`, which refuses it. A row that
    // needs no second collection must leave `others` out instead.
    if (others) await db.collection<StoredDocument>("others").insertMany(others);
    // `outcome` lets one comparison serve both kinds of row: documents are compared with an array,
    // a refusal with its numeric code. A row that expects a code thus fails if the pipeline
    // succeeds, and the other way round. Arrays are compared in order, so a row with several
    // results also fixes their order.
    expect(await outcome(collection.aggregate(stages).toArray())).toEqual(to);
  });
});

// Each entry holds a document, a projection and the expected result. The test adds `_id: 1`, which
// stays in the result unless the projection has `_id: 0`. That key alone means exclusion and keeps
// all other fields, but next to `b: 1` the projection remains an inclusion. `$slice: [-2, 1]` on
// `[1, 2, 3]` starts two from the end and takes one item, giving `[2]`. Including "a.b" where `a`
// is a number leaves out `a` altogether.
test.each<[StoredDocument, StoredDocument, unknown]>([
  [{ a: 1, b: 2 }, { a: 1 }, { _id: 1, a: 1 }],
  [{ a: 1, b: 2 }, { a: 0 }, { _id: 1, b: 2 }],
  [{ a: 1, b: 2 }, { _id: 0 }, { a: 1, b: 2 }],
  [{ a: 1, b: 2 }, { _id: 0, b: 1 }, { b: 2 }],
  [{ a: 1, b: 2 }, { _id: 1 }, { _id: 1 }],
  [{ a: { x: 1, y: 2 } }, { "a.x": 1 }, { _id: 1, a: { x: 1 } }],
  [{ a: { x: 1, y: 2 } }, { a: { x: 1 } }, { _id: 1, a: { x: 1 } }],
  [{ a: 1 }, { "a.b": 1 }, { _id: 1 }],
  [{ a: [1, 2, 3] }, { a: { $slice: 2 } }, { _id: 1, a: [1, 2] }],
  [
    { a: [1, 2, 3], b: 1 },
    { a: { $slice: [-2, 1] }, b: 1 },
    { _id: 1, a: [2], b: 1 },
  ],
  [{ a: [{ x: 1 }, { x: 2 }], b: 1 }, { a: { $elemMatch: { x: 2 } } }, { _id: 1, a: [{ x: 2 }] }],
  [{ a: 1 }, { b: "$a", _id: 0 }, { b: 1 }],
])("of %o the projection %o gives %o", async (document, projection, expected) => {
  // Must start empty, because the query below has no condition and would otherwise be free to
  // return another document.
  const collection = newCollection();
  // The spread comes last, so an `_id` in a table entry would override the 1. None of the entries
  // has one.
  await collection.insertOne({ _id: 1, ...document });
  expect(await collection.findOne({}, { projection })).toEqual(expected);
});

// The collection is empty, so the refusal has to come from checking the projection itself, not
// from applying it to a document. The field `_id` is exempt from this rule, as the entry with
// `_id: 0` and `b: 1` above shows.
test("a projection can't mix inclusion and exclusion", async () => {
  // Deliberately not awaited: the pending promise goes to `errorCode`, which needs the rejection
  // itself. An await here would throw and end the test early.
  const find = newCollection().findOne({}, { projection: { a: 1, b: 0 } });
  expect(await errorCode(find)).toBe(31254);
});

// Array elements count as values of their own, one level deep.
test("distinct looks into arrays", async () => {
  const collection = newCollection();
  // The 2 occurs both inside an array and as a single value but is expected once. The empty
  // document must add nothing, not even null. The last one puts an object into an array, so that a
  // path can lead through the array to `b`.
  await collection.insertMany([{ a: [1, 2] }, { a: 2 }, {}, { a: [{ b: 1 }] }]);
  expect(await collection.distinct("a")).toEqual([1, 2, { b: 1 }]);
  // Just the last document has an object under `a`; the numbers in the others have no `b` and are
  // passed over without an error.
  expect(await collection.distinct("a.b")).toEqual([1]);
});
