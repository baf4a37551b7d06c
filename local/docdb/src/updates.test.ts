/*
 * Sends update commands through the MongoDB driver and checks both the reply and the document left
 * in the collection. Cases with a single document are rows of a table, all run by the same test
 * body: insert, update, compare the error code, then compare what is stored. Behaviour that takes
 * several documents, calls or replies, such as upserts, races and batches, has tests of its own
 * further down. The tests share one database but take fresh collections from it, so they can reuse
 * `_id` 1 and don't depend on their order.
 */
import { describe, expect, test } from "vitest";
import { errorCode, Long, openTestDatabase, type StoredDocument } from "./testing/database.ts";

/**
 * Awaited at the top level, so the database is open and empty before the first test is registered.
 */
const { newCollection } = await openTestDatabase();

/**
 * Loose on purpose of the tables: it has to admit operators that don't exist, such as `$foo`,
 * whose refusal is tested too.
 */
type Update = Record<string, unknown>;

/**
 * One case: a document, an update to it, and what must come of it.
 */
interface Row {
  /**
   * Written without `_id`, which the test adds as 1 to both this and the expected document.
   */
  from: StoredDocument;
  update: Update;
  /** Filter conditions in addition to `_id`. */
  filter?: StoredDocument;
  /**
   * Conditions for the `$[e]` placeholders in the update's paths. Left out, the command is sent
   * without options.
   */
  arrayFilters?: StoredDocument[];
  /** The expected document after the update, or the expected error code. */
  to: StoredDocument | number;
}

/**
 * Each key becomes the title of a group of tests. The order of fields in `to` counts: setting `b`
 * and `a` on `{ z: 1 }` must give `z`, `a`, `b`, so new fields are added in the order of their
 * names and not as the update lists them.
 */
const tables: Record<string, Row[]> = {
  "fields and paths": [
    { from: { a: 1 }, update: { $set: { "b.c": 2 } }, to: { a: 1, b: { c: 2 } } },
    { from: { z: 1 }, update: { $set: { b: 1, a: 1 } }, to: { z: 1, a: 1, b: 1 } },
    { from: { a: [1, 2] }, update: { $set: { "a.4": 9 } }, to: { a: [1, 2, null, null, 9] } },
    { from: { a: 1 }, update: { $set: { "a.c": 2 } }, to: 28 },
    { from: { a: null }, update: { $set: { "a.c": 2 } }, to: 28 },
    { from: { a: [1] }, update: { $set: { "a.x": 9 } }, to: 28 },
    { from: { a: [1] }, update: { $set: { "a.9999999": 9 } }, to: 2 },
    { from: { a: 1, b: 2 }, update: { $unset: { a: "", "c.d": "" } }, to: { b: 2 } },
    { from: { a: [1, 2] }, update: { $unset: { "a.0": "" } }, to: { a: [null, 2] } },
    { from: { a: 1 }, update: { $rename: { a: "c.d" } }, to: { c: { d: 1 } } },
    { from: { b: 1 }, update: { $rename: { a: "c" } }, to: { b: 1 } },
    { from: { a: 1 }, update: { $setOnInsert: { a: 2 } }, to: { a: 1 } },
  ],

  numbers: [
    { from: {}, update: { $inc: { n: 2 } }, to: { n: 2 } },
    {
      from: { n: Long.fromString("9007199254740993") },
      update: { $inc: { n: 2 } },
      to: { n: 9007199254740995n },
    },
    { from: { n: "x" }, update: { $inc: { n: 2 } }, to: 14 },
    { from: { n: null }, update: { $inc: { n: 2 } }, to: 14 },
    { from: { n: 1 }, update: { $inc: { n: "2" } }, to: 14 },
    { from: { n: 3 }, update: { $mul: { n: 2, m: 2 } }, to: { n: 6, m: 0 } },
    { from: { n: 3 }, update: { $min: { n: 2 }, $max: { m: 4 } }, to: { n: 2, m: 4 } },
    { from: { n: 3 }, update: { $max: { n: 2 } }, to: { n: 3 } },
    { from: { a: 5 }, update: { $bit: { a: { and: 4 } } }, to: { a: 4 } },
  ],

  arrays: [
    { from: { a: [1, 2] }, update: { $push: { a: 3 } }, to: { a: [1, 2, 3] } },
    { from: { a: 1 }, update: { $push: { a: 3 } }, to: 2 },
    {
      from: {},
      update: { $push: { "b.c": { $each: [3, 1, 2], $sort: 1, $slice: -2 } } },
      to: { b: { c: [2, 3] } },
    },
    {
      from: { a: [1] },
      update: { $push: { a: { $each: [8, 9], $position: 0 } } },
      to: { a: [8, 9, 1] },
    },
    {
      from: { a: [{ s: 2 }] },
      update: { $push: { a: { $each: [{ s: 1 }], $sort: { s: 1 } } } },
      to: { a: [{ s: 1 }, { s: 2 }] },
    },
    { from: { a: [] }, update: { $push: { a: { $each: [1], $odd: 1 } } }, to: 2 },
    {
      from: { a: [1, 2] },
      update: { $addToSet: { a: { $each: [2, 3, 3] } } },
      to: { a: [1, 2, 3] },
    },
    {
      from: { a: [{ x: 1, y: 1 }] },
      update: { $addToSet: { a: { y: 1, x: 1 } } },
      to: {
        a: [
          { x: 1, y: 1 },
          { y: 1, x: 1 },
        ],
      },
    },
    { from: { a: [1, 2, 3, 2] }, update: { $pull: { a: 2 } }, to: { a: [1, 3] } },
    { from: { a: [1, 5, 9] }, update: { $pull: { a: { $gte: 5 } } }, to: { a: [1] } },
    {
      from: { a: [{ x: 1, y: 1 }, { x: 2 }] },
      update: { $pull: { a: { x: 1 } } },
      to: { a: [{ x: 2 }] },
    },
    {
      from: { a: [{ b: [1, 2] }, { b: [2] }] },
      update: { $pull: { "a.$[].b": 2 } },
      to: { a: [{ b: [1] }, { b: [] }] },
    },
    { from: {}, update: { $pull: { a: 2 } }, to: {} },
    { from: { a: [1, 2] }, update: { $pop: { a: -1 } }, to: { a: [2] } },
    { from: { a: [1, 2, 1] }, update: { $pullAll: { a: [1] } }, to: { a: [2] } },
  ],

  "chosen elements": [
    {
      from: { a: [1, 5] },
      filter: { a: { $gt: 2 } },
      update: { $set: { "a.$": 0 } },
      to: { a: [1, 0] },
    },
    {
      from: { a: [{ x: 1 }, { x: 2 }] },
      filter: { "a.x": 2 },
      update: { $set: { "a.$.y": 7 } },
      to: { a: [{ x: 1 }, { x: 2, y: 7 }] },
    },
    {
      from: { a: [{ x: 1 }, { x: 2 }] },
      filter: { a: { $elemMatch: { x: 2 } } },
      update: { $set: { "a.$.y": 7 } },
      to: { a: [{ x: 1 }, { x: 2, y: 7 }] },
    },
    { from: { a: [1] }, update: { $set: { "a.$": 0 } }, to: 2 },
    {
      from: { a: [1, 5, 9] },
      update: { $inc: { "a.$[e]": 1 } },
      arrayFilters: [{ e: { $gte: 5 } }],
      to: { a: [1, 6, 10] },
    },
    {
      from: { a: [{ b: [{ k: 1 }, { k: 2 }] }] },
      update: { $set: { "a.$[].b.$[e].z": 1 } },
      arrayFilters: [{ "e.k": 2 }],
      to: { a: [{ b: [{ k: 1 }, { k: 2, z: 1 }] }] },
    },
    { from: { a: [1] }, update: { $set: { "a.$[e]": 1 } }, to: 2 },
    { from: { a: [1] }, update: { $set: { b: 1 } }, arrayFilters: [{ e: 1 }], to: 9 },
    { from: { b: 1 }, update: { $unset: { "a.$[].b": "" } }, to: 2 },
    { from: { a: 5 }, update: { $pull: { "a.$[].b": 1 } }, to: 2 },
  ],

  refusals: [
    { from: { a: 1 }, update: { $set: { a: 1 }, $inc: { a: 1 } }, to: 40 },
    { from: { a: 1 }, update: { $set: { a: {}, "a.b": 1 } }, to: 40 },
    { from: { a: 1 }, update: { $set: { _id: 2 } }, to: 66 },
    { from: { a: 1 }, update: { $foo: { a: 1 } }, to: 9 },
    { from: { a: 1 }, update: { $set: { "a..b": 1 } }, to: 56 },
  ],
};

describe.each(Object.entries(tables))("%s", (_group, rows) => {
  // The first two texts only fill the `%s` places of the title; the test works with the row
  // itself. `to` stays out of the title, and couldn't go through a plain `JSON.stringify` anyway,
  // which throws on the bigint that one row expects.
  test.each(
    rows.map((row) => [JSON.stringify(row.from), JSON.stringify(row.update), row] as const),
  )("%s %s", async (_from, _update, { from, update, filter, arrayFilters, to }) => {
    const collection = newCollection();
    await collection.insertOne({ _id: 1, ...from });
    // Not awaited here, because `errorCode` has to receive the promise to turn a rejection into a
    // code.
    const command = collection.updateOne(
      { _id: 1, ...filter },
      update,
      arrayFilters && { arrayFilters },
    );
    // A row with a document in `to` expects undefined, so an unexpected error fails here and shows
    // its code.
    expect(await errorCode(command)).toBe(typeof to === "number" ? to : undefined);
    // A refused update must leave the document just as it was inserted, with no part of the update
    // applied.
    const expected = typeof to === "number" ? from : to;
    // 64-bit integers are read as bigint, because 9007199254740995 lies above 2^53 and has no
    // exact form as a JavaScript number.
    const stored = await collection.findOne({}, { useBigInt64: true });
    // Compared as text, because the order of the fields matters.
    expect(shown(stored)).toBe(shown({ _id: 1, ...expected }));
  });
});

/**
 * Writes a bigint as its decimal digits in quotes, since JSON has no form for it. A 64-bit integer
 * therefore looks like a text with the same digits, but never like a plain number.
 */
function shown(value: unknown): string {
  return JSON.stringify(value, (_name, part: unknown) =>
    typeof part === "bigint" ? `${part}` : part,
  );
}

test("tells how many documents matched and how many changed", async () => {
  const collection = newCollection();
  await collection.insertMany([{ a: 1 }, { a: 2 }, { a: 2 }]);
  // All three documents match, but two already hold 2, and setting an equal value doesn't count as
  // a change.
  const update = await collection.updateMany({}, { $set: { a: 2 } });
  expect(update).toMatchObject({ matchedCount: 3, modifiedCount: 1 });
  // No document has `a: 1` any more, and without `upsert` nothing is inserted in its place.
  const missed = await collection.updateOne({ a: 1 }, { $set: { a: 2 } });
  expect(missed).toMatchObject({ matchedCount: 0, modifiedCount: 0, upsertedCount: 0 });
});

test("$pull takes a filter with $or, as mongoose sends for subdocuments without an id", async () => {
  const collection = newCollection();
  await collection.insertOne({ _id: 1, list: [{ a: 1 }, { a: 2 }, { a: 3 }, 1] });
  // The condition is applied to each element as if it were a document. The bare 1 at the end of
  // the list has no field `a`, so it stays.
  const update: Update = { $pull: { list: { $or: [{ a: 1 }, { a: 3 }] } } };
  await collection.updateOne({}, update);
  expect(await collection.findOne()).toEqual({ _id: 1, list: [{ a: 2 }, 1] });
});

test("an upsert sets a field that its filter compares with null", async () => {
  const collection = newCollection();
  await collection.updateOne({ _id: 1, a: { $eq: null } }, { $set: { b: 1 } }, { upsert: true });
  // `toEqual` tells null from a missing field, so this fails if the upsert leaves `a` out.
  expect(await collection.findOne()).toEqual({ _id: 1, a: null, b: 1 });
});

test("a replacement keeps the _id and no other field", async () => {
  const collection = newCollection();
  await collection.insertOne({ _id: 1, a: 1 });
  await collection.replaceOne({ a: 1 }, { b: 1 });
  expect(await collection.findOne()).toEqual({ _id: 1, b: 1 });
  // A replacement may repeat the `_id` but not change it; the code is the same as for a `$set` of
  // `_id`.
  expect(await errorCode(collection.replaceOne({}, { _id: 2 }))).toBe(66);
});

test("a pipeline computes fields from other fields", async () => {
  const collection = newCollection();
  await collection.insertOne({ _id: 1, net: 5, name: "Ann" });
  // The stages run in order: `gross` becomes 5 + 5 = 10 while `net` is still there, and only then
  // is `net` removed.
  await collection.updateOne({}, [
    { $set: { gross: { $add: ["$net", 5] }, label: { $concat: ["$name", "!"] } } },
    { $unset: "net" },
  ]);
  expect(await collection.findOne()).toEqual({ _id: 1, name: "Ann", gross: 10, label: "Ann!" });
  // `$group` is a stage of aggregations, but one that an update can't use.
  expect(await errorCode(collection.updateOne({}, [{ $group: { _id: 1 } }]))).toBe(72);
});

// Filter, update and the document inserted. Equality conditions become fields, also inside `$and`,
// and a dotted path becomes a nested document, while `$gt` contributes nothing. The update is
// applied on top, so in the last row `$set` turns the filter's 5 into 6.
test.each<[StoredDocument, Update, StoredDocument]>([
  [{ _id: 1, a: 5, b: { $gt: 1 } }, { $set: { c: 1 } }, { _id: 1, a: 5, c: 1 }],
  [{ _id: 1, "a.b": 5 }, { $setOnInsert: { c: 1 } }, { _id: 1, a: { b: 5 }, c: 1 }],
  [{ _id: 1, $and: [{ a: { $eq: 1 } }] }, { $inc: { n: 1 } }, { _id: 1, a: 1, n: 1 }],
  [{ _id: 1, a: 5 }, { $set: { a: 6 } }, { _id: 1, a: 6 }],
])("an upsert of %o with %o", async (filter, update, expected) => {
  const collection = newCollection();
  const result = await collection.updateOne(filter, update, { upsert: true });
  // An inserted document counts as upserted and not as matched, and its id is the one from the
  // filter.
  expect(result).toMatchObject({ matchedCount: 0, upsertedCount: 1, upsertedId: 1 });
  expect(await collection.findOne()).toEqual(expected);
});

test("an upsert is refused if its filter sets both a field and a path inside it", async () => {
  // Every call gets an empty collection, so the filter can't match and the upsert has to build a
  // document from it.
  const upsert = (filter: StoredDocument) =>
    errorCode(newCollection().updateOne(filter, { $set: { b: 1 } }, { upsert: true }));
  expect(await upsert({ "a.x": 1, a: {} })).toBe(54);
  // `a.xy` begins with the same characters as `a.x` but is a sibling and not a path inside it, so
  // the two don't conflict.
  expect(await upsert({ "a.x": 1, "a.xy": 1 })).toBeUndefined();
});

test("racing writes: one conditional update wins, and an upsert makes one document", async () => {
  const collection = newCollection();
  await collection.insertOne({ _id: 1, owner: null });
  const claims = await Promise.all(
    Array.from({ length: 30 }, async (_, owner) =>
      collection.updateOne({ _id: 1, owner: null }, { $set: { owner } }),
    ),
  );
  // The first update to run replaces the null with a number, after which the filter matches
  // nothing for the other 29.
  expect(claims.filter(({ modifiedCount }) => modifiedCount === 1)).toHaveLength(1);

  // The document already there has no `key` and is indexed as null once, which doesn't clash with
  // "k".
  await collection.createIndex({ key: 1 }, { unique: true }, undefined);
  const hit: Update = { $inc: { hits: 1 } };
  const hits = await Promise.all(
    Array.from({ length: 30 }, async () =>
      collection.findOneAndUpdate({ key: "k" }, hit, { upsert: true, returnDocument: "after" }),
    ),
  );
  // If all calls hit the same document, they see 1 to 30 once each; a second document would bring
  // a second 1. The replies are in the order of the calls, which needn't be the order of
  // execution, hence the sort. It compares numbers, since the default would put 10 before 2.
  expect(hits.map((after) => after?.["hits"]).toSorted((a, b) => Number(a) - Number(b))).toEqual(
    Array.from({ length: 30 }, (_, i) => i + 1),
  );
});

test("findOneAndUpdate and related commands return the document before or after the change", async () => {
  const collection = newCollection();
  await collection.insertMany([
    { _id: 1, n: 1 },
    { _id: 2, n: 2 },
  ]);
  // Picks the document with `_id` 2 throughout, as its `n` is the highest and only grows.
  const newest = { sort: { n: -1 } } as const;
  const increment: Update = { $inc: { n: 1 } };
  expect(await collection.findOneAndUpdate({}, increment, newest)).toEqual({ _id: 2, n: 2 });
  const after = { ...newest, returnDocument: "after", projection: { _id: 0 } } as const;
  // The second increment: the call before returned 2 but left 3, so this one makes it 4.
  expect(await collection.findOneAndUpdate({}, increment, after)).toEqual({ n: 4 });
  expect(await collection.findOneAndReplace({ _id: 1 }, { m: 1 })).toEqual({ _id: 1, n: 1 });
  // The replacement took `n` from the other document, and a missing field sorts last in descending
  // order.
  expect(await collection.findOneAndDelete({}, newest)).toEqual({ _id: 2, n: 4 });
  expect(await collection.findOneAndDelete({ _id: 2 })).toBeNull();
});

test("an unordered batch goes on after a refused statement, an ordered one stops", async () => {
  const collection = newCollection();
  // The second document repeats an `_id` and is refused. Unordered, the third is still inserted,
  // which makes two; ordered, the batch ends there with one. The error code is the same both ways,
  // so only the count tells them apart.
  const documents = [{ _id: 1 }, { _id: 1 }, { _id: 2 }];
  expect(await errorCode(collection.insertMany(documents, { ordered: false }))).toBe(11000);
  expect(await collection.countDocuments()).toBe(2);
  await collection.deleteMany({});
  expect(await errorCode(collection.insertMany(documents))).toBe(11000);
  expect(await collection.countDocuments()).toBe(1);
});
