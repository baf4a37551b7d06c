/*
 * Checks what indexes enforce, which one a search uses and how many documents it reads, mostly
 * through the driver's `explain` and the entries of the profiler. The profiler is switched on just
 * around the searches in question, because it changes the choice of the index. The expected counts
 * follow from how the test data is made up, so a change to the data changes them too. At the end,
 * random searches compare a collection that has indexes with a copy that has none.
 */
import { beforeAll, describe, expect, test } from "vitest";
import {
  type Collection,
  errorCode,
  indexIn,
  Long,
  ObjectId,
  openTestDatabase,
  type StoredDocument,
} from "./testing/database.ts";

/**
 * Looks for expired documents every 20 ms, as the default of a minute would hold up the TTL test.
 */
const { newCollection } = await openTestDatabase({ ttlMs: 20 });

describe("unique indexes", () => {
  test("a duplicate key error names the index and the values", async () => {
    const collection = newCollection();
    await collection.createIndex(
      { email: 1, team: 1 },
      { unique: true, name: "one_a_team" },
      undefined,
    );
    const team = new ObjectId();
    await collection.insertOne({ _id: 1, email: "a@x", team });
    const { namespace } = collection;
    // One expectation serves three commands. Insert and update report the error among their write
    // errors, while `findAndModify` fails as a whole, and the client must see the same details
    // either way.
    const details = {
      code: 11000,
      message: `E11000 duplicate key error collection: ${namespace} index: one_a_team dup key: { email: "a@x", team: ObjectId('${team.toHexString()}') }`,
      keyPattern: { email: 1, team: 1 },
      keyValue: { email: "a@x", team },
    };
    await expect(collection.insertOne({ email: "a@x", team })).rejects.toMatchObject(details);
    await collection.insertOne({ _id: 2, email: "b@x", team });
    const set = { $set: { email: "a@x" } };
    await expect(collection.updateOne({ _id: 2 }, set)).rejects.toMatchObject(details);
    await expect(collection.findOneAndUpdate({ _id: 2 }, set)).rejects.toMatchObject(details);
    // Setting the value that the document already has must not collide with its own index entry.
    const again = { $set: { email: "b@x" } };
    expect(await collection.updateOne({ _id: 2 }, again)).toMatchObject({ matchedCount: 1 });
    // The `_id` is unique without an index having been requested.
    expect(await errorCode(collection.insertOne({ _id: 1 }))).toBe(11000);
  });

  test("the option can be given as the number 1", async () => {
    const collection = newCollection();
    const indexes = [{ key: { a: 1 }, name: "a_1", unique: 1 }];
    // Sent as a plain command, so that the number 1 goes to the server as it is.
    await collection.db.command({ createIndexes: collection.collectionName, indexes });
    expect(await errorCode(collection.insertMany([{ a: 1 }, { a: 1 }]))).toBe(11000);
  });

  test("each element of an array counts", async () => {
    const collection = newCollection();
    await collection.createIndex({ "ids.n": 1 }, { unique: true }, undefined);
    // The repeated 1 lies within one document and is no conflict. The next insert fails over its
    // 2, which this document holds, and not over its 3.
    await collection.insertOne({ ids: [{ n: 1 }, { n: 1 }, { n: 2 }] });
    await expect(collection.insertOne({ ids: [{ n: 3 }, { n: 2 }] })).rejects.toMatchObject({
      keyValue: { "ids.n": 2 },
    });
    // An index over two fields can take an array in one of them only. With arrays in both, the
    // insert fails with `CannotIndexParallelArrays`.
    await collection.createIndex({ a: 1, b: 1 });
    expect(await errorCode(collection.insertOne({ a: [1], b: [1] }))).toBe(171);
  });

  test("a missing value must be unique too, unless the index is sparse or partial", async () => {
    const plain = newCollection();
    await plain.createIndex({ a: 1 }, { unique: true }, undefined);
    await plain.insertOne({});
    // A missing field is indexed like null, so the second empty document is a duplicate.
    expect(await errorCode(plain.insertOne({}))).toBe(11000);

    const sparse = newCollection();
    await sparse.createIndex({ a: 1 }, { unique: true, sparse: true }, undefined);
    // The sparse index leaves out the two documents without the field but contains the explicit
    // null, so another null collides.
    await sparse.insertMany([{}, {}, { a: null }]);
    expect(await errorCode(sparse.insertOne({ a: null }))).toBe(11000);

    const partial = newCollection();
    const partialFilterExpression = { email: { $type: "string", $gt: "" }, open: true };
    await partial.createIndex({ email: 1 }, { unique: true, partialFilterExpression }, undefined);
    // Only the last of these is in the index: the others have an empty email or aren't open. That
    // is why equal emails are accepted.
    await partial.insertMany([
      { email: "", open: true },
      { email: "", open: true },
      { email: "a", open: false },
      { _id: 1, email: "a", open: false },
      { email: "a", open: true },
    ]);
    // The update brings document 1 into the index, where its email "a" is already taken.
    expect(await errorCode(partial.updateOne({ _id: 1 }, { $set: { open: true } }))).toBe(11000);
  });

  test("can't be built over duplicates, and leaves no index then", async () => {
    const collection = newCollection();
    await collection.insertMany([{ a: 1 }, { a: 1 }]);
    expect(await errorCode(collection.createIndex({ a: 1 }, { unique: true }, undefined))).toBe(
      11000,
    );
    // The one that remains is the index on `_id`.
    expect(await collection.indexes()).toHaveLength(1);
  });
});

test("indexes are created once, listed and dropped", async () => {
  const collection = newCollection();
  // Gives undefined if the index was created or was there already, and otherwise the error code.
  const create = async (key: Record<string, 1 | -1>, options: object) =>
    errorCode(collection.createIndex(key, options, undefined));
  expect(await create({ a: 1 }, { unique: true })).toBeUndefined();
  expect(await create({ a: 1 }, { unique: true })).toBeUndefined();
  // The generated name `a_1` is taken by an index with other options, which is code 86. Below, the
  // same index under another name is 85.
  expect(await create({ a: 1 }, {})).toBe(86);
  expect(await create({ a: 1 }, { unique: true, name: "other" })).toBe(85);
  // A partial filter makes this a different index, so it may have the same key as `a_1`.
  expect(
    await create({ a: 1 }, { name: "part", partialFilterExpression: { b: 1 } }),
  ).toBeUndefined();
  expect(await create({ a: 1 }, { name: "c", partialFilterExpression: { b: { $ne: 1 } } })).toBe(
    67,
  );
  expect(await create({ a: 1 }, { name: "c", weights: {} })).toBe(197);
  expect((await collection.indexes()).map(({ name }) => name)).toEqual(["_id_", "a_1", "part"]);
  expect(await create({ at: 1 }, { expireAfterSeconds: 5 })).toBeUndefined();
  // Differs from the index just created only in the expiry time, which is a conflict and doesn't
  // change the index.
  expect(await create({ at: 1 }, { expireAfterSeconds: 6 })).toBe(85);
  await collection.dropIndex("part");
  expect(await errorCode(collection.dropIndex("part"))).toBe(27);
  // The index on `_id` can't be dropped.
  expect(await errorCode(collection.dropIndex("_id_"))).toBe(72);
});

test("a TTL index removes expired documents", async () => {
  const collection = newCollection();
  await collection.createIndex({ at: 1 }, { expireAfterSeconds: 60 }, undefined);
  const ago = (seconds: number) => new Date(Date.now() - seconds * 1000);
  // Document 1 is past the limit of 60 seconds and document 2 is not. Null, a number and a missing
  // field never expire. In an array the oldest date counts, so the 70 seconds remove document 6.
  await collection.insertMany([
    { _id: 1, at: ago(61) },
    { _id: 2, at: ago(50) },
    { _id: 3, at: null },
    { _id: 4, at: 5 },
    { _id: 5 },
    { _id: 6, at: [ago(0), ago(70)] },
  ]);
  // The long timeout leaves room for a server that removes expired documents only once a minute.
  await expect.poll(async () => collection.countDocuments(), { timeout: 120_000 }).toBe(4);
  expect(await collection.distinct("_id")).toEqual([2, 3, 4, 5]);
}, 130_000);

describe("the index that a search uses", () => {
  // Gives the name of the index in the query plan, or undefined if the search reads the collection
  // without one.
  const used = async (collection: Collection, filter: StoredDocument, sort: object = {}) =>
    indexIn(
      await collection
        .find(filter)
        .sort({ ...sort })
        .explain("queryPlanner"),
    );

  test("is the most selective one", async () => {
    const collection = newCollection();
    await collection.insertMany([{ a: 1, b: 1 }, { a: 1, b: 2 }, { c: 1 }]);
    const keys: Record<string, 1 | -1>[] = [{ a: 1 }, { a: 1, b: -1 }, { c: 1 }];
    for (const key of keys) await collection.createIndex(key);
    expect(await used(collection, { _id: 1 })).toBe("_id_");
    expect(await used(collection, { a: 1, b: 1 })).toBe("a_1_b_-1");
    expect(await used(collection, { a: 1, b: { $gt: 1 } })).toBe("a_1_b_-1");
    // With `a` fixed, the second field of the longer index also provides the order.
    expect(await used(collection, { a: 1 }, { b: -1 })).toBe("a_1_b_-1");
    expect(await used(collection, { b: 1 })).toBeUndefined();
    // An `$or` can use indexes only if all its branches have one. The branch on `d` below has
    // none, so the whole collection must be read anyway.
    expect(await used(collection, { $or: [{ a: 1 }, { c: 1 }] })).toBeDefined();
    expect(await used(collection, { $or: [{ a: 1 }, { d: 1 }] })).toBeUndefined();
    // The condition excludes too little to call for an index, but the sort makes this one useful.
    expect(await used(collection, { c: { $ne: 1 } }, { c: 1 })).toBe("c_1");
  });

  test("contains every document that the search can match", async () => {
    const collection = newCollection();
    await collection.insertMany([{ a: 1, b: 1 }, { a: 1 }, { b: 2 }]);
    await collection.createIndex({ a: 1 }, { sparse: true }, undefined);
    await collection.createIndex(
      { b: 1 },
      { partialFilterExpression: { a: { $exists: true } } },
      undefined,
    );
    expect(await used(collection, { a: 1 })).toBe("a_1");
    // Documents without `a` match null but aren't in the sparse index, so using it would lose
    // them.
    expect(await used(collection, { a: null })).toBeUndefined();
    // `a: 1` implies that `a` exists, as the partial filter demands. Either index would do, so the
    // name is left open.
    expect(await used(collection, { b: 1, a: 1 })).toBeDefined();
    expect(await used(collection, { b: 1 })).toBeUndefined();
    // Null also matches documents in which `a` is missing, and the partial index doesn't contain
    // those.
    expect(await used(collection, { b: 1, a: null })).toBeUndefined();
  });

  // A partial index may serve a query only if the query's own conditions imply the filter. `$gte:
  // 5` also finds the 5 that `$gt: 5` leaves out, while `$gte: 6` doesn't. `$ne: null` rules out a
  // missing field, but `$ne: 1` does not. An `$or` implies the filter only if both of its branches
  // do. A plain `a: "x"` isn't taken as proof of the type: the query has to state `$type`.
  test.each<[condition: object, query: StoredDocument, isUsed: boolean]>([
    [{ a: { $type: "string" } }, { a: "x" }, false],
    [{ a: { $type: "string" } }, { a: { $eq: "x", $type: "string" } }, true],
    [{ a: { $type: "string" } }, { $and: [{ a: "x" }, { a: { $type: "string" } }] }, true],
    [{ a: { $type: "string", $gt: "" } }, { a: { $eq: "x", $type: "string" } }, true],
    [{ a: { $type: "string", $gt: "" } }, { a: { $eq: "", $type: "string" } }, false],
    [{ a: { $type: "string", $gt: "" } }, { a: { $regex: "x", $type: "string" } }, false],
    [{ a: { $type: "string", $gt: "" } }, { a: { $regex: "x", $type: "string", $gt: "" } }, true],
    [{ a: { $gt: 5 } }, { a: { $gte: 5 } }, false],
    [{ a: { $gt: 5 } }, { a: { $gte: 6 } }, true],
    [{ a: { $gt: 5 } }, { a: { $in: [6, 5] } }, false],
    [{ a: { $exists: true } }, { a: { $ne: null } }, true],
    [{ a: { $exists: true } }, { a: { $ne: 1 } }, false],
    [{ b: { $type: "null" } }, { a: 1, b: null }, false],
    [
      { b: true },
      {
        a: 1,
        $or: [
          { b: true, c: 1 },
          { b: true, c: 2 },
        ],
      },
      true,
    ],
    [{ b: true }, { a: 1, $or: [{ b: true }, { c: 2 }] }, false],
  ])("with the partial filter %j and the query %j: %s", async (condition, query, isUsed) => {
    const collection = newCollection();
    await collection.insertOne({ a: "x" });
    await collection.createIndex({ a: 1 }, { partialFilterExpression: condition }, undefined);
    // There is no other index that fits, so undefined means that the partial one was rejected.
    expect(await used(collection, query)).toBe(isUsed ? "a_1" : undefined);
  });

  test("gives an order only if all its directions agree with the sort, or all disagree", async () => {
    const collection = newCollection();
    await collection.insertMany([{ a: 1, b: 1 }, { a: 1, b: 2 }, { a: 2 }]);
    await collection.createIndex({ a: 1, b: -1 });
    // Tells whether the plan has a separate sorting stage. The quotes in the search text keep out
    // stages whose names merely contain the word.
    const sorts = async (sort: Record<string, 1 | -1>, filter = {}) =>
      JSON.stringify(await collection.find(filter, { sort }).explain()).includes('"SORT"');
    expect(await sorts({ a: 1, b: 1 })).toBe(true);
    // The index is read backwards. The equality on `a` in the next check leaves `b` as the only
    // order, so that is possible there too.
    expect(await sorts({ a: -1 })).toBe(false);
    expect(await sorts({ b: 1 }, { a: 1 })).toBe(false);
    expect(await sorts({ a: -1, b: 1 }, { a: 1 })).toBe(false);
    // `b` is in order only within one value of `a`, and this range can span several.
    expect(await sorts({ b: 1 }, { a: { $gt: 1 } })).toBe(true);
  });
});

describe("the documents that a search reads", () => {
  const collection = newCollection();
  // Counts the documents fetched and not the index keys, so a search that is answered from the
  // keys alone gives 0.
  const read = async (filter: StoredDocument, projection: object = {}) => {
    const { executionStats } = await collection.find(filter, { projection }).explain();
    return (executionStats as { totalDocsExamined: number }).totalDocsExamined;
  };
  beforeAll(async () => {
    // Each agent has 100 companies and each run has 10. Because 20 is even, a run belongs to one
    // agent: run 3 holds companies 3, 23, 43 and so on, all of agent 1.
    const companies = Array.from({ length: 200 }, (_, i) => ({
      agent: i % 2,
      name: `Company ${i}`,
      run: i % 20,
      city: "Leeds",
    }));
    await collection.insertMany(companies);
    await collection.createIndex({ agent: 1, name: 1 });
    await collection.createIndex({ run: 1 });
  });

  test("are those whose index keys pass: also a pattern is tested on the keys", async () => {
    expect(await read({ agent: 1 })).toBe(100);
    // The pattern fits companies 10 to 19, and five of those are odd and so belong to agent 1. The
    // other 95 are ruled out by their keys.
    expect(await read({ agent: 1, name: /ny 1\d$/u })).toBe(5);
    expect(await read({ agent: { $gt: 0 }, name: /ny 1\d$/u })).toBe(5);
    // Without a condition on `agent`, the first field of the index, all documents are read.
    expect(await read({ name: /ny 1\d$/u })).toBe(200);
    // One document for the name plus ten for the run.
    expect(await read({ $or: [{ agent: 1, name: "Company 1" }, { run: 3 }] })).toBe(11);
  });

  test("are none if the index has all the fields that are needed", async () => {
    expect(await read({ agent: 1 }, { name: 1, _id: 0 })).toBe(0);
    // The `_id` is returned unless it is excluded, and the index doesn't have it.
    expect(await read({ agent: 1 }, { name: 1 })).toBe(100);
    expect(await read({ agent: 1, city: "Leeds" }, { name: 1, _id: 0 })).toBe(100);
    // The grouping needs nothing but the name, so the keys are enough here too.
    const count = [{ $match: { agent: 1 } }, { $group: { _id: "$name", count: { $sum: 1 } } }];
    expect(await collection.aggregate(count).explain()).toMatchObject({
      executionStats: { totalDocsExamined: 0 },
    });
    // A key can't tell whether the field is null or missing.
    await collection.insertOne({ agent: 2 });
    expect(await read({ agent: 2 }, { name: 1, _id: 0 })).toBe(0);
    expect(await read({ agent: 2, name: null }, { name: 1, _id: 0 })).toBe(1);
    // The tests of this group share the collection, and a later one expects 200 documents.
    await collection.deleteOne({ agent: 2 });
  });

  test("are few if one of the indexes leads to few", async () => {
    // The index on `agent` would lead to 100 documents, the one on `run` to 10.
    expect(await read({ agent: 1, run: 3 })).toBe(10);
    expect(await read({ agent: 1, $or: [{ run: 3 }, { name: "Company 1" }] })).toBe(11);
  });

  test("are those of the page if an index has the order, also for several values", async () => {
    const readPage = async (filter: StoredDocument, name: 1 | -1) => {
      const page = collection.find(filter).sort({ name }).limit(5);
      // Works on a copy, because the cursor itself is still needed to fetch the page.
      const { executionStats } = await page.clone().explain();
      const names = (await page.toArray()).map((one) => one["name"]);
      return [(executionStats as { totalDocsExamined: number }).totalDocsExamined, names[4]];
    };
    // Names sort as text: after "Company 1" come 101, 103, 105 and 107.
    expect(await readPage({ agent: 1 }, 1)).toEqual([5, "Company 107"]);
    // The entries of both agents have to be merged by name while reading. Finishing one agent
    // before the other, or sorting afterwards, would read more than five.
    expect(await readPage({ agent: { $in: [0, 1] } }, 1)).toEqual([5, "Company 101"]);
    expect(await readPage({ agent: { $in: [0, 1] } }, -1)).toEqual([5, "Company 95"]);
    expect(await readPage({ $or: [{ agent: 0 }, { agent: 1 }] }, 1)).toEqual([5, "Company 101"]);
  });

  test("are listed by the profiler, once it is switched on", async () => {
    const { db, collectionName, namespace } = collection;
    expect(await db.command({ profile: 2 })).toMatchObject({ was: 0 });
    await collection.find({ agent: 1, city: "Leeds" }).limit(7).toArray();
    // No company is in York, so the search goes through all 200 documents and changes none of
    // them.
    await collection.updateOne({ city: "York" }, { $set: { run: 1 } });
    expect(await db.command({ profile: 0 })).toMatchObject({ was: 2 });
    // Runs after the profiler was switched off and must leave no entry.
    await collection.findOne({ agent: 1 });
    // The profile covers the whole database, so it is narrowed down to this collection.
    const entries = await db.collection("system.profile").find({ ns: namespace }).toArray();
    expect(entries).toMatchObject([
      {
        command: { find: collectionName },
        planSummary: "IXSCAN { agent: 1, name: 1 }",
        docsExamined: 7,
        nreturned: 7,
      },
      { planSummary: "COLLSCAN", docsExamined: 200 },
    ]);
  });
});

test("while the profiler runs, the slowest of the indexes that MongoDB may choose is taken", async () => {
  const payments = newCollection();
  // 360 payments in order of time, 120 a year, with `made` counting up from 0 to 359.
  const years = [2021, 2022, 2023].flatMap((year) => Array.from({ length: 120 }, () => year));
  await payments.insertMany(years.map((year, made) => ({ team: 1, made, day: `${year}-05-01` })));
  await payments.createIndex({ team: 1, made: -1 });
  await payments.createIndex({ team: 1, day: 1 });
  await payments.db.command({ profile: 2 });
  // The index by day leads to the 120 payments of 2023. The one by `made` knows nothing of the day
  // and leads to all 360 of the team.
  const lastYear = payments.find({ team: 1, day: { $gte: "2023-01-01" } });
  await lastYear.clone().toArray();
  // Only the index by day provides this order, so it is taken, and the count falls to 120.
  await lastYear.clone().sort({ day: 1 }).toArray();
  // In a short search, the first to find enough has read enough.
  await lastYear.clone().limit(5).toArray();
  await payments.db.command({ profile: 0 });
  const ofPayments = { "command.find": payments.collectionName };
  const profile = payments.db.collection("system.profile").find(ofPayments);
  // Newest first, the one finds its first matches as quickly as the other. Then it goes on to the oldest.
  expect(await profile.toArray()).toMatchObject([
    { planSummary: "IXSCAN { team: 1, made: -1 }", docsExamined: 360, fewestDocsExamined: 120 },
    { planSummary: "IXSCAN { team: 1, day: 1 }", docsExamined: 120, fewestDocsExamined: 120 },
    { docsExamined: 5, fewestDocsExamined: 5 },
  ]);
});

describe("while the profiler runs, of a large run among many", () => {
  const payslips = newCollection();
  beforeAll(async () => {
    const runs = ["a", "b", "c", "d"].flatMap((run) => Array.from({ length: 120 }, () => run));
    // `batch` repeats `run`, so both branches of an `$or` over them find the same documents, and
    // these must be counted once.
    await payslips.insertMany(
      runs.map((run, made) => ({ _id: made, team: 1, made, run, batch: run })),
    );
    const keys: Record<string, 1 | -1>[] = [{ team: 1, made: -1 }, { run: 1 }, { batch: 1 }];
    for (const key of keys) await payslips.createIndex(key);
  });
  const { db } = payslips;
  const either = { $or: [{ run: "b" }, { batch: "b" }] };

  // The number is what the search must read. 480 is the whole team, by way of the index on `team`,
  // though the one on `run` would lead to 120. Sorting by `run` settles the choice of that index:
  // 120 for one run and 240 for two. A single `_id` leads straight to its document, but a list of
  // 120 ids doesn't prevent the long way.
  test.each<[title: string, examined: number, search: () => Promise<unknown>]>([
    ["a find", 480, () => payslips.find({ team: 1, run: "b" }).toArray()],
    ["a find by run", 120, () => payslips.find({ team: 1, run: "b" }).sort({ run: 1 }).toArray()],
    [
      "a find of few",
      240,
      () =>
        payslips
          .find({ team: 1, run: { $in: ["b", "c"] } })
          .sort({ run: 1 })
          .toArray(),
    ],
    ["a find by time", 480, () => payslips.find({ team: 1, run: "b" }).sort({ made: 1 }).toArray()],
    ["a count", 480, () => payslips.countDocuments({ team: 1, run: "b" })],
    ["a list of values", 480, () => payslips.distinct("made", { team: 1, run: "b" })],
    ["an $or", 480, () => payslips.find({ team: 1, ...either }).toArray()],
    ["an $or without the team", 120, () => payslips.find(either).sort({ made: 1 }).toArray()],
    [
      "ids",
      480,
      () =>
        payslips
          .find({ team: 1, _id: { $in: Array.from({ length: 120 }, (_, i) => i) } })
          .toArray(),
    ],
    ["one id", 1, () => payslips.find({ team: 1, _id: 5 }).toArray()],
  ])("%s reads %i", async (_title, docsExamined, search) => {
    await db.command({ profile: 2 });
    await search();
    await db.command({ profile: 0 });
    // The rest of a long answer has an entry of its own.
    const first = { ns: payslips.namespace, "command.getMore": null };
    const profile = await db.collection("system.profile").find(first).toArray();
    // Entries of earlier cases are still there, so the last one is checked.
    expect(profile.at(-1)).toMatchObject({ docsExamined });
  });
});

test("a search can ignore case, with an index of its own", async () => {
  const collection = newCollection();
  // Strength 2 ignores case but not accents, so "nía" stays out. The soft hyphen in the fourth
  // address carries no weight in the comparison, so that one is found.
  const collation = { locale: "en", strength: 2 } as const;
  const addresses = ["Nia@x.uk", "nia@x.uk", "NIA@X.UK", "ni\u00ADa@x.uk", "nía@x.uk", "nib@x.uk"];
  await collection.insertMany(addresses.map((email, _id) => ({ _id, email })));
  const search = collection.find({ email: "nia@X.uk" }, { collation });
  const found = async () => (await search.clone().toArray()).map(({ _id }) => _id);
  expect(await found()).toEqual([0, 1, 2, 3]);
  await collection.createIndex({ email: 1, team: 1 }, { collation }, undefined);
  expect(await found()).toEqual([0, 1, 2, 3]);
  // This search has no collation and distinguishes case, so the index can't serve it.
  expect(indexIn(await collection.find({ email: "nia@x.uk" }).explain())).toBeUndefined();
  const { db, namespace } = collection;
  await db.command({ profile: 2 });
  await found();
  await db.command({ profile: 0 });
  // In some versions of MongoDB, the driver can't read the whole entry: it holds texts that aren't valid UTF-8.
  const projection = { docsExamined: 1 };
  const profile = db.collection("system.profile").find({ ns: namespace }, { projection });
  // The four matches are read, and the two other addresses are not.
  expect(await profile.toArray()).toMatchObject([{ docsExamined: 4 }]);
});

test("a sort of more than 100 MB needs an index, or allowDiskUse", async () => {
  const collection = newCollection();
  // Seven of these are 105,000,000 characters, just over 100 MB even if a megabyte is counted as
  // 1,048,576 bytes.
  const text = "x".repeat(15_000_000);
  for (let n = 0; n < 7; n++) await collection.insertOne({ n, text });
  const stages = [{ $sort: { n: -1 } }, { $project: { n: 1 } }];
  const sorted = collection.find({}, { projection: { n: 1 } }).sort({ n: -1 });
  expect(await errorCode(sorted.clone().toArray())).toBe(292);
  expect(await errorCode(collection.aggregate(stages).toArray())).toBe(292);
  // With a limit, the sort has to keep only the best six, which are 90,000,000 characters.
  expect(await sorted.clone().limit(6).toArray()).toHaveLength(6);
  expect(await sorted.clone().allowDiskUse().toArray()).toHaveLength(7);
  expect(await collection.aggregate(stages, { allowDiskUse: true }).toArray()).toHaveLength(7);
  await collection.createIndex({ n: 1 });
  // The index delivers the order, so nothing has to be collected for sorting.
  expect(await sorted.toArray()).toHaveLength(7);
  await collection.drop();
});

/** More rounds make a thorough check: 400 are 24,000 searches. */
const ROUNDS = Number(process.env["DOCDB_RANDOM_ROUNDS"] ?? 20);

test("random searches find the same with indexes as without", { timeout: 600_000 }, async () => {
  const { db } = newCollection();
  for (let seed = 1; seed <= ROUNDS; seed++) {
    // The profiler changes the choice of the index.
    await db.command({ profile: seed % 2 === 0 ? 2 : 0 });
    const random = new RandomData(seed);
    const indexed = newCollection();
    const plain = newCollection();
    // Each kind of index is included with a chance of one half, so the rounds cover various
    // combinations.
    for (const { key, ...options } of indexKinds.filter(() => random.below(2) === 0)) {
      await indexed.createIndex(key, options, undefined);
    }
    // The indexes reject some documents, so the other collection gets a copy of those that were inserted.
    const documents = Array.from({ length: 60 }, (_, _id) => ({ _id, ...random.document() }));
    // With `ordered: false`, the documents after a rejected one are still inserted. `errorCode`
    // absorbs the error, which is expected here.
    await errorCode(indexed.insertMany(documents, { ordered: false }));
    // Replacing and deleting checks that the indexes are kept up to date, and not just filled.
    for (let i = 0; i < 10; i++) {
      await errorCode(indexed.replaceOne({ _id: random.below(60) }, random.document()));
      await indexed.deleteOne({ _id: random.below(60) });
    }
    await plain.insertMany(await indexed.find().toArray());

    // Drawn before the searches start, so the seed alone determines them, whatever the timing.
    const searches = Array.from({ length: 60 }, () => [random.filter(), random.order()] as const);
    const outcomes = searches.map(async ([filter, order]) => {
      const find = async (collection: Collection) =>
        (await collection.find(filter, { sort: order }).toArray()).map(({ _id }) => _id);
      const [found, expected] = await Promise.all([find(indexed), find(plain)]);
      // The message has the seed and the query, which is what it takes to repeat a failure.
      expect(found, `seed ${seed}: ${JSON.stringify([filter, order])}`).toEqual(expected);
    });
    await Promise.all(outcomes);
  }
  // Rounds with an even seed leave the profiler on, and so would the last of the default 20.
  await db.command({ profile: 0 });
});

/**
 * Between them these cover nested fields, mixed directions, sparse indexes and partial filters.
 * Some end with the `_id`, which completes the order that the random sorts ask for.
 */
const indexKinds = [
  { key: { a: 1 } },
  { key: { a: 1, _id: 1 } },
  { key: { b: 1, a: -1 } },
  { key: { "a.x": 1, c: 1, _id: 1 } },
  { key: { c: 1, _id: 1 }, sparse: true },
  { key: { "b.x": 1 }, sparse: true },
  { key: { b: 1, c: 1 }, partialFilterExpression: { b: { $type: "string", $gt: "" } } },
  { key: { c: 1, b: 1 }, partialFilterExpression: { c: { $exists: true }, a: 1 } },
  { key: { b: 1, _id: 1 }, partialFilterExpression: { c: null } },
] as const;

/**
 * Seeded random documents and queries, with few fields and values so that they often match. The same seed
 * reproduces a failure.
 */
class RandomData {
  private state: number;

  constructor(seed: number) {
    this.state = seed;
  }

  below(limit: number): number {
    // `Math.imul` multiplies in 32 bits, where ordinary numbers would lose the low digits. The
    // mask then clears the sign, so the state is never negative.
    this.state = (Math.imul(this.state, 1_103_515_245) + 12_345) & 0x7fffffff;
    // Drops the lowest bits, which repeat after a few steps in such a generator. Seed 1 gives the
    // state 1103527590, shifted 4310654, which is 0 for a limit of 2: the first kind of index is
    // included.
    return (this.state >> 8) % limit;
  }

  private one<Item>(items: readonly Item[]): Item {
    const [first, ...others] = items;
    return (others[this.below(items.length) - 1] ?? first) as Item;
  }

  private scalar(): unknown {
    const ids = [0, 1, 2].map((end) => new ObjectId(`00000000000000000000000${end}`));
    const texts = ["a", "b", "ab", "", "é"];
    const dates = [new Date(5), new Date(9)];
    return this.one([
      0,
      1,
      2,
      3,
      1.5,
      -1,
      Long.fromNumber(2),
      null,
      true,
      false,
      ...texts,
      ...dates,
      ...ids,
    ]);
  }

  private value(depth = 0): unknown {
    // Below three levels of nesting the kind is 0, a scalar, so the recursion ends. Otherwise, six
    // of ten values are scalars, two are arrays of up to three values and two are objects with
    // `x`, `y`, both or neither.
    const kind = depth > 2 ? 0 : this.below(10);
    if (kind < 6) return this.scalar();
    if (kind < 8) return Array.from({ length: this.below(4) }, () => this.value(depth + 1));
    return Object.fromEntries(
      ["x", "y"].filter(() => this.below(2)).map((name) => [name, this.value(depth + 1)]),
    );
  }

  document(): StoredDocument {
    // Leaves out a field in one of eight cases, to have documents in which it is missing.
    const names = ["a", "b", "c"].filter(() => this.below(8) > 0);
    return Object.fromEntries(names.map((name) => [name, this.value()]));
  }

  private path(): string {
    return this.one(["a", "b", "c", "a.x", "b.x", "a.y", "a.0", "_id"]);
  }

  private condition(): unknown {
    const value = this.scalar();
    // Plain equality is listed three times to make it more frequent. All alternatives are built
    // before one is picked, so a call draws equally many numbers whichever it returns.
    return this.one([
      value,
      value,
      value,
      { $gt: value },
      { $gte: value },
      { $lt: value },
      { $gt: 0, $lt: 3 },
      { $gte: value, $lte: this.scalar() },
      { $in: [value, this.scalar()] },
      { $ne: value },
      { $exists: this.below(2) === 0 },
      { $elemMatch: { $gt: 0 } },
      { $type: "string" },
      { $type: "string", $gt: "" },
      { $eq: value, $type: "string" },
      { $regex: "[ab]" },
      { $regex: "^a" },
    ]);
  }

  filter(depth = 0): StoredDocument {
    // One to three conditions. If a path is drawn twice, the later condition replaces the earlier.
    const fields = Array.from({ length: this.below(3) + 1 }, () => [this.path(), this.condition()]);
    const filter = Object.fromEntries(fields) as StoredDocument;
    // The inner filters get depth 1 and add no further `$or` or `$and`, which ends the recursion.
    if (depth === 0 && this.below(5) === 0) filter["$or"] = [this.filter(1), this.filter(1)];
    if (depth === 0 && this.below(6) === 0) filter["$and"] = [this.filter(1), this.filter(1)];
    return filter;
  }

  /** Ends with the `_id`, so that no two documents are equal. */
  order(): Record<string, 1 | -1> {
    const direction = this.below(2) === 0 ? 1 : -1;
    // In one of three cases the spread value is `false`, which adds nothing, and the order is by
    // `_id` alone.
    return { ...(this.below(3) > 0 && { [this.path()]: direction }), _id: direction };
  }
}
