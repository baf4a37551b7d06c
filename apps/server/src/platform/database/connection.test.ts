/*
 * Checks the connection module against real databases: recovery from broken connections, the write
 * concern on the wire, and index creation despite obstacles and slow builds. Each test gets an
 * empty database from `newDatabase`, which also registers the cleanup, so that it runs even when
 * an assertion fails. Mongoose's default connection and model registry are shared by the process,
 * so the tests can't overlap.
 */
import { setTimeout as delay } from "node:timers/promises";
import mongoose from "mongoose";
import { expect, onTestFinished, test, vi } from "vitest";
import { openEmptyDatabase } from "../../../test/database.ts";
import { eventually } from "../../../test/eventually.ts";
import { causeFault } from "../../../test/failPoint.ts";
import { startDatabaseLine } from "../../../test/line.ts";
import { connect as connectScript } from "../../operations/script.ts";
import { closeDatabase, connectDatabase, prepareCollections } from "./connection.ts";

/** The address of a new database. The test's connection is closed at its end. */
async function newDatabase(): Promise<string> {
  const { uri, close } = await openEmptyDatabase();
  onTestFinished(async () => {
    // A pattern that matches no model is fine, whereas deleting by name throws when a test has not
    // registered `Person`.
    mongoose.deleteModel(/^Person$/u);
    await closeDatabase();
    await close();
  });
  return uri;
}

test("a process whose connections all break at the same moment finds its database again", async () => {
  const line = await startDatabaseLine(await newDatabase());
  onTestFinished(() => line.stop());
  await connectDatabase(line.uri);
  const ask = () => mongoose.connection.collection("any").countDocuments();
  await Promise.all([ask(), ask(), ask()]);
  // The driver checks the server right after a failure, unless it checked very recently.
  await delay(600);
  line.slow(5_000);
  // The failed counts are asked again; their outcome doesn't matter, only that the process
  // recovers afterwards.
  const asked = Promise.allSettled([ask(), ask(), ask()].map((answer) => answer.catch(ask)));
  await delay(50);
  line.cut();
  line.mend();
  await asked;
  await eventually(ask);
  expect(await ask()).toBe(0);
});

test.each([
  ["server", connectDatabase],
  ["script", connectScript],
])("a %s's writes wait for the journal, whatever the address says", async (_who, open) => {
  const careless = new URL(await newDatabase());
  // The leading "&" suits an address with or without a query. Command events are off by default in
  // the driver, hence `monitorCommands`.
  careless.search += "&w=1&journal=false&monitorCommands=true";
  await open(careless.href);
  const sent: mongoose.mongo.Document[] = [];
  // Listening starts after the connection is open, so the update is the only command in `sent`.
  mongoose.connection.getClient().on("commandStarted", ({ command }) => sent.push(command));
  await mongoose.connection.collection("runs").updateOne({ a: 1 }, { $set: { a: 2 } });
  expect(sent).toMatchObject([{ update: "runs", writeConcern: { w: "majority", j: true } }]);
});

test("an index that the database has otherwise, or duplicates, keep nobody from working", async () => {
  await connectDatabase(await newDatabase());
  const indexes = mongoose.connection.collection("people");
  await indexes.createIndex({ email: 1 }, { unique: true }, undefined);
  const schema = new mongoose.Schema({}, { collection: "people" });
  schema.index({ email: 1 }, { unique: true, sparse: true });
  schema.index({ phone: 1 }, { unique: true });
  schema.index({ town: 1 });
  mongoose.model("Person", schema);
  const phone = "07700 900123";
  await indexes.insertMany([
    { email: "a", phone },
    { email: "b", phone },
  ]);
  const log = vi.spyOn(console, "error").mockImplementation(() => {});
  // The email and phone indexes are sent together and refused, then tried singly, which logs one
  // obstacle each. The town index follows in the second pass.
  await prepareCollections();
  expect(log.mock.calls.join()).toMatch(/people has an index.*people has duplicates.*phone_1/su);
  // The server's message quotes the duplicate value, so `obstacleOf` cuts it off before logging.
  expect(log.mock.calls.join()).not.toContain(phone);
  log.mockRestore();
  expect(await indexes.indexes()).toMatchObject([
    { name: "_id_" },
    { name: "email_1", unique: true },
    { name: "town_1" },
  ]);
});

test("an index may take longer to build than any other command", async () => {
  await mongoose.connect(await newDatabase(), { socketTimeoutMS: 300 });
  const schema = new mongoose.Schema({}, { collection: "people" });
  schema.index({ town: 1 });
  mongoose.model("Person", schema);
  const people = mongoose.connection.collection("people");
  const delay900Ms = { blockConnection: true, blockTimeMS: 900 } as const;
  // Outlasts the 300 ms limit, which `createIndexes` lifts with a `socketTimeoutMS` of 0.
  await causeFault(["createIndexes"], delay900Ms, { times: 1 });
  await prepareCollections();
  expect(await people.indexes()).toMatchObject([{ name: "_id_" }, { name: "town_1" }]);
  // The driver sends a read twice.
  await causeFault(["find"], delay900Ms, { times: 2 });
  // Proves that the short limit does apply to other commands.
  await expect(people.findOne()).rejects.toThrow(/timed out/u);
});
