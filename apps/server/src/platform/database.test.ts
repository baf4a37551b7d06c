/*
 * Exercises connecting, write durability and index creation against a real server that each test
 * starts for itself. The tests share mongoose's default connection and its model registry, so they
 * must run one after another and leave both empty. That is why each closes the connection before
 * its server, and why those that register a model delete it again.
 */
import { setTimeout as delay } from "node:timers/promises";
import { start } from "@quorvex/docdb";
import mongoose from "mongoose";
import { expect, test, vi } from "vitest";
import { startLine } from "../../test/line.ts";
import { eventually } from "../../test/eventually.ts";
import { connect as connectScript } from "../operations/script.ts";
import { closeDatabase, connectDatabase, prepareCollections } from "./database.ts";

test("a process whose connections all break at the same moment finds its database again", async () => {
  const server = await start();
  const line = await startLine(server.port);
  await connectDatabase(`mongodb://127.0.0.1:${line.port}/quorvex-test`);
  const ask = () => mongoose.connection.collection("any").countDocuments();
  // Three counts at once make the pool open several connections, so that more than one can break.
  await Promise.all([ask(), ask(), ask()]);
  // The driver checks the server right after a failure, unless it checked very recently.
  await delay(600);
  line.slow(5_000);
  // A count that fails is asked once more, and `allSettled` lets the test go on whatever becomes
  // of these.
  const asked = Promise.allSettled([ask(), ask(), ask()].map((answer) => answer.catch(ask)));
  await delay(50);
  line.cut();
  line.mend();
  await asked;
  await eventually(ask);
  expect(await ask()).toBe(0);
  await closeDatabase();
  line.stop();
  await server.close();
});

test.each([
  ["server", connectDatabase],
  ["script", connectScript],
])("a %s's writes wait for the journal, whatever the address says", async (_who, open) => {
  const server = await start();
  await open(`${server.uri}quorvex-test?w=1&journal=false`);
  const { db } = mongoose.connection;
  // Profiling level 2 records every operation, however fast, so the update's write concern can be
  // read back.
  await db?.command({ profile: 2 });
  await db?.collection("runs").updateOne({ a: 1 }, { $set: { a: 2 } });
  const [write] = (await db?.collection("system.profile").find().toArray()) ?? [];
  expect(write).toMatchObject({ command: { writeConcern: { w: "majority", j: true } } });
  await closeDatabase();
  await server.close();
});

test("an index that the database has otherwise, or duplicates, keep nobody from working", async () => {
  const server = await start();
  await connectDatabase(`${server.uri}quorvex-test`);
  const indexes = mongoose.connection.collection("people");
  // This index is not sparse, but the schema's index on the same key is, and both get the name
  // `email_1`.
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
  await prepareCollections();
  // The "s" flag lets the dots match line breaks within the joined messages.
  expect(log.mock.calls.join()).toMatch(/people has an index.*people has duplicates.*phone_1/su);
  expect(log.mock.calls.join()).not.toContain(phone);
  log.mockRestore();
  // `toMatchObject` compares the length of an array too, so `phone_1` must be absent.
  expect(await indexes.indexes()).toMatchObject([
    { name: "_id_" },
    { name: "email_1", unique: true },
    { name: "town_1" },
  ]);
  mongoose.deleteModel("Person");
  await closeDatabase();
  await server.close();
});

test("an index may take longer to build than any other command", async () => {
  const server = await start();
  // Connects directly, since `connectDatabase` would set a socket timeout of 60 s.
  await mongoose.connect(`${server.uri}quorvex-test`, { socketTimeoutMS: 300 });
  const schema = new mongoose.Schema({}, { collection: "people" });
  schema.index({ town: 1 });
  mongoose.model("Person", schema);
  const admin = mongoose.connection.getClient().db("admin");
  /** The driver sends a read twice. */
  const delayNext = (command: string, times: number) => {
    // 900 ms is three times the socket timeout of this connection.
    const data = { failCommands: [command], blockConnection: true, blockTimeMS: 900 };
    return admin.command({ configureFailPoint: "failCommand", mode: { times }, data });
  };
  const people = mongoose.connection.collection("people");
  // With one delay instead of two, the driver's second attempt would get its answer.
  await delayNext("find", 2);
  await expect(people.findOne()).rejects.toThrow(/timed out/u);
  await delayNext("createIndexes", 1);
  await prepareCollections();
  expect(await people.indexes()).toMatchObject([{ name: "_id_" }, { name: "town_1" }]);
  mongoose.deleteModel("Person");
  await closeDatabase();
  await server.close();
});
