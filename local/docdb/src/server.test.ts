/*
 * Exercises the running server from outside, mostly through the MongoDB driver and, for malformed
 * messages, through a bare TCP socket. All tests share one database and connection, and each works
 * in collections of its own, so they don't see each other's documents. The fail point is the
 * exception: it belongs to the whole server and has to be switched off after use. Several tests
 * depend on timing and are built so that one command is still busy while another is sent.
 */
import { connect, type Socket } from "node:net";
import { setTimeout as wait } from "node:timers/promises";
import { afterEach, describe, expect, test, vi } from "vitest";
import {
  errorCode,
  givenUri,
  MongoClient,
  openTestDatabase,
  type StoredDocument,
} from "./testing/database.ts";

const { db, uri, newCollection } = await openTestDatabase();
const admin = db.admin();

describe("a fail point", () => {
  const failNext = async (data: object, mode: object | string = { times: 1 }) =>
    admin.command({ configureFailPoint: "failCommand", mode, data });
  // A fail point that a failed test left unused would otherwise hit a command of the next test.
  afterEach(async () => {
    await failNext({}, "off");
  });

  test("returns an error instead of running the command, the configured number of times", async () => {
    const collection = newCollection();
    const errorExtraInfo = { keyPattern: { a: 1 }, keyValue: { a: 5 } };
    await failNext({ failCommands: ["insert"], errorCode: 11000, errorExtraInfo });
    await expect(collection.insertOne({})).rejects.toMatchObject({
      code: 11000,
      keyValue: { a: 5 },
    });
    // A count of zero shows that the failing insert was stopped before it stored anything.
    expect(await collection.countDocuments()).toBe(0);
    // The single configured failure is used up, so the same command now succeeds.
    await collection.insertOne({});
    await failNext({ failCommands: ["insert"], errorCode: 11000 });
    // The same fail point without errorExtraInfo answers with a different code than the configured
    // one.
    expect(await errorCode(collection.insertOne({}))).toBe(40671);
  });

  test("breaks the connection of commands on one collection", async () => {
    const [hit, spared] = [newCollection(), newCollection()];
    const { namespace } = hit;
    await failNext({ failCommands: ["update"], namespace, closeConnection: true });
    // An update elsewhere must neither fail nor use up the one failure meant for `hit`.
    await spared.updateOne({}, { $set: { a: 1 } });
    await expect(hit.updateOne({}, { $set: { a: 1 } })).rejects.toThrow(/connection.*closed/);
    // Works again because the failure was configured for one time only; the driver opens a new
    // connection by itself.
    await hit.updateOne({}, { $set: { a: 1 } });
  });

  test("delays a command so that another one overtakes it", async () => {
    const collection = newCollection();
    await collection.insertOne({ owner: null });
    // Only `update` is delayed. The findOneAndUpdate below is sent as a `findAndModify` command
    // and passes at once.
    await failNext({ failCommands: ["update"], blockConnection: true, blockTimeMS: 3_000 });
    // Not awaited, so that the next command is sent while this one is held back.
    const late = collection.updateOne({ owner: null }, { $set: { owner: "late" } });
    await collection.findOneAndUpdate({ owner: null }, { $set: { owner: "quick" } });
    // The delay comes before the search: by the time the late update looks for a null owner, the
    // quick one has set it, so nothing matches.
    expect(await late).toMatchObject({ matchedCount: 0 });
  });
});

test("unknown commands and options are refused, never ignored", async () => {
  const { collectionName: name } = newCollection();
  const command = async (document: object) => errorCode(db.command(document));
  expect(await command({ fly: 1 })).toBe(59);
  expect(await command({ find: name, returnKeys: true })).toBe(40415);
  // Only requires that the command fails with some code, without fixing which one.
  expect(await command({ find: 5 })).toBeDefined();
  expect(await command({ find: name, filter: 5 })).toBe(14);
  expect(await command({ insert: name, documents: [] })).toBeDefined();
  expect(await command({ create: "a$b" })).toBe(73);
});

// Runs only when no URI was given for the tests.
test.skipIf(givenUri)("collations are refused, but for a search that ignores case", async () => {
  const collection = newCollection();
  const collation = { locale: "tr" };
  expect(await errorCode(collection.find({}, { collation }).toArray())).toBe(2);
  expect(await errorCode(collection.updateOne({}, { $set: { a: 1 } }, { collation }))).toBe(40415);
});

test("a field named __proto__ is refused", async () => {
  const collection = newCollection();
  // JSON.parse creates a real field of this name. In an object literal, `__proto__` would set the
  // prototype instead, and the driver would have no such field to send.
  const hostile = JSON.parse('{"a": {"__proto__": {"admin": true}}}') as StoredDocument;
  expect(await errorCode(collection.insertOne(hostile))).toBe(2);
  expect(await errorCode(collection.updateOne({}, { $set: { "__proto__.admin": true } }))).toBe(2);
  // As a value the text is harmless and must be accepted; only the field name is refused.
  await collection.insertOne({ name: "__proto__" });
  // A fresh object would show the property if one of the calls above had reached Object.prototype.
  expect(({} as { admin?: boolean }).admin).toBeUndefined();
});

test("a command fails when it exceeds maxTimeMS", async () => {
  const collection = newCollection();
  await collection.insertMany(Array.from({ length: 600 }, () => ({ a: [...Array(500).keys()] })));
  const add = { $add: ["$$value", "$$this"] };
  // Adds up 500 numbers in each of 600 documents, 300,000 additions in all, which should take well
  // over the 10 ms allowed. Each sum is 124,750, so every document would match.
  const slow = { $expr: { $gt: [{ $reduce: { input: "$a", initialValue: 0, in: add } }, -1] } };
  await expect(collection.find(slow).maxTimeMS(10).toArray()).rejects.toMatchObject({
    code: 50,
    codeName: "MaxTimeMSExpired",
  });
});

test("unacknowledged writes are still applied", async () => {
  const collection = newCollection();
  // With `w: 0` the driver doesn't wait for the server's answer, so the document may not be stored
  // yet when this line is done.
  await collection.insertOne({ a: 1 }, { writeConcern: { w: 0 } });
  await collection.insertOne({ a: 2 }, { writeConcern: { w: "majority", journal: true } });
  // Polls because the first insert may arrive later than the call returns.
  await expect.poll(async () => collection.countDocuments()).toBe(2);
});

test("a large result comes in batches, all from a snapshot taken when the search began", async () => {
  const collection = newCollection();
  const text = "x".repeat(4_000_000);
  // Nine texts of four million characters make about 36 MB, more than the 16 MB that MongoDB puts
  // into a batch, so the cursor has to ask for more.
  await collection.insertMany(Array.from({ length: 9 }, (_, _id) => ({ _id, text })));
  const cursor = collection.find().sort({ _id: 1 });
  expect(await cursor.next()).toMatchObject({ _id: 0 });
  // Changes every document while the cursor is open. The remaining eight must still arrive
  // completely and in order.
  await collection.updateMany({}, { $set: { text: "" } });
  const rest = await cursor.toArray();
  expect(rest.map(({ _id }) => _id)).toEqual([1, 2, 3, 4, 5, 6, 7, 8]);
  // No cursor has this id. The bigint makes the driver send it as a 64-bit integer, the type of a
  // cursor id.
  expect(await errorCode(db.command({ getMore: 12345n, collection: "x" }))).toBe(43);
});

test("a cursor skips documents that were deleted before their batch was read", async () => {
  const collection = newCollection();
  await collection.insertMany([0, 1, 2, 3, 4].map((_id) => ({ _id })));
  // The first batch holds 0 and 1, so 1 is still returned although it is deleted afterwards. 2 and
  // 4 disappear before their batches are read, which leaves 3.
  const cursor = collection.find().sort({ _id: 1 }).batchSize(2);
  await cursor.next();
  await collection.deleteMany({ _id: { $in: [1, 2, 4] } });
  expect(await cursor.toArray()).toEqual([{ _id: 1 }, { _id: 3 }]);
});

describe.skipIf(givenUri)("on the wire", () => {
  const open = async (): Promise<Socket> => {
    const socket = connect(Number(new URL(uri).port), "127.0.0.1");
    await new Promise((resolve) => {
      socket.once("connect", resolve);
    });
    return socket;
  };

  /** Builds an OP_MSG message: header, flags and the bytes in `rest`. */
  const message = (rest: number[], length = 20 + rest.length) => {
    // The 20 bytes are the 16 of the header and 4 of flags. The length goes to offset 0 and the
    // operation code, 2013 for OP_MSG, to offset 12; the rest stays zero.
    const bytes = Buffer.concat([Buffer.alloc(20), Buffer.from(rest)]);
    bytes.writeInt32LE(length, 0);
    bytes.writeInt32LE(2013, 12);
    return bytes;
  };

  test.each([
    ["an impossible length", message([], 5)],
    ["a huge length", message([], 1e9)],
    ["no command", message([])],
    ["an unknown section", message([7, 5, 0, 0, 0, 0])],
    ["a document longer than the message", message([0, 99, 0, 0, 0, 0])],
    ["a list of documents without length", message([1, 11, 0, 0, 0, 97, 0, 0, 0, 0, 0, 0])],
  ])("%s closes that connection only", async (_title, bytes) => {
    // Keeps the expected warning out of the test output and counts it.
    const warn = vi.spyOn(console, "warn").mockImplementation(() => {});
    const socket = await open();
    // Listens before anything is written, so that a quick close can't be missed.
    const closed = new Promise((resolve) => {
      socket.once("close", resolve);
    });
    socket.write(bytes);
    await closed;
    expect(warn).toHaveBeenCalledOnce();
    warn.mockRestore();
    // The driver's own connection must still be served after the broken one was closed.
    expect(await admin.ping()).toMatchObject({ ok: 1 });
  });

  test("heartbeats are answered between slow searches", async () => {
    const collection = newCollection();
    await collection.insertMany(Array.from({ length: 200 }, () => ({ a: [...Array(500).keys()] })));
    const add = { $add: ["$$value", "$$this"] };
    // No sum is below -1, so each search works through all 200 documents and returns nothing,
    // which keeps the time in the computation and not in the transfer.
    const slow = { $expr: { $lt: [{ $reduce: { input: "$a", initialValue: 0, in: add } }, -1] } };
    // The searches get a client of their own. In the shared client's pool they could hold up
    // `hello` before it even reached the server.
    const crowd = await new MongoClient(uri, { maxPoolSize: 30 }).connect();
    const same = crowd.db(db.databaseName).collection(collection.collectionName);
    let running = 60;
    const searches = Array.from({ length: 60 }, async () => {
      await same.find(slow).toArray();
      running--;
    });
    // Gives the searches time to reach the server before the heartbeat is sent.
    await wait(50);
    await db.command({ hello: 1 });
    // If `hello` had to wait for the queue, hardly any search would still be running. More than 20
    // of 60 must be unfinished when it is answered.
    expect(running).toBeGreaterThan(20);
    await Promise.all(searches);
    await crowd.close();
  });
});
