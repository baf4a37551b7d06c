/*
 * Checks that data written to a docdb folder survives restarts, kills and failed writes. Every
 * test gets a temporary folder of its own, writes through one server, then opens the same folder
 * with another and compares what came back. `withServer` runs a server inside the test process and
 * closes it normally, while `startProcess` runs one in a child process that can be killed, limited
 * or signalled. Both read the shared `dir`, so tests here can't run concurrently.
 */
import { type ChildProcess, spawn } from "node:child_process";
import { once } from "node:events";
import { existsSync, readFileSync, statSync, writeFileSync } from "node:fs";
import { mkdtemp, rm } from "node:fs/promises";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { setTimeout } from "node:timers/promises";
import { fileURLToPath } from "node:url";
import { afterEach, beforeEach, describe, expect, test, vi } from "vitest";
import { type RunningServer, start } from "./index.ts";
import { type Collection, MongoClient, outcome, type StoredDocument } from "./testing/database.ts";

let dir = "";
let journal = "";
const children: ChildProcess[] = [];

beforeEach(async () => {
  dir = await mkdtemp(join(tmpdir(), "docdb-test-"));
  journal = join(dir, "journal");
});
afterEach(async () => {
  // `splice(0)` empties the list while handing over its children, so the next test starts with
  // none.
  for (const child of children.splice(0)) child.kill("SIGKILL");
  await rm(dir, { recursive: true });
  vi.restoreAllMocks();
});

/** Runs the server of the command line in a process of its own, as `./dev start` does. */
async function startProcess({ maxFileKb = 0 } = {}): Promise<{ child: ChildProcess; uri: string }> {
  const main = fileURLToPath(new URL("main.ts", import.meta.url));
  // `exec` replaces bash with the server, so `child.pid` and signals belong to the server itself.
  // Port 0 lets the system choose a free port, which is why the address is read from the output.
  const command = `exec "${process.execPath}" --conditions=quorvex "${main}" --port 0 --dir "${dir}"`;
  // Bash counts this limit in units of 1024 bytes, so 500 stops a file from growing past 512,000
  // bytes.
  const limit = maxFileKb > 0 ? `ulimit -f ${maxFileKb}; ` : "";
  const child = spawn("bash", ["-c", limit + command]);
  children.push(child);
  const [line] = (await once(child.stdout, "data")) as [Buffer];
  return { child, uri: line.toString().trim() };
}

async function withServer<Result>(
  work: (collection: Collection, server: RunningServer) => Promise<Result>,
): Promise<Result> {
  const server = await start({ dir });
  const client = await new MongoClient(server.uri).connect();
  try {
    return await work(client.db("test").collection<StoredDocument>("a"), server);
  } finally {
    await client.close();
    // May be a second close, as one test closes the server inside `work`.
    await server.close();
  }
}

test("all data is restored after a restart", async () => {
  await withServer(async (collection) => {
    await collection.createIndex({ email: 1 }, { unique: true }, undefined);
    await collection.insertMany([
      { _id: 1, email: "a" },
      { _id: 2, email: "b" },
      { _id: 3, email: "c" },
    ]);
    await collection.updateOne({ _id: 1 }, { $set: { email: "new" } });
    await collection.deleteOne({ _id: 2 });
    const { db } = collection;
    await db.collection("gone").insertOne({});
    await db.dropCollection("gone");
    await db.createCollection("view", { viewOn: "a", pipeline: [{ $project: { _id: 1 } }] });
  });
  await withServer(async (collection) => {
    const documents = await collection.find().toArray();
    expect(documents).toEqual([
      { _id: 1, email: "new" },
      { _id: 3, email: "c" },
    ]);
    // The refusal shows that the unique index came back too, and that it holds the updated value
    // of document 1.
    await expect(collection.insertOne({ email: "new" })).rejects.toMatchObject({ code: 11000 });
    expect(await collection.db.collection("view").countDocuments()).toBe(2);
    const names = (await collection.db.listCollections().toArray()).map(({ name }) => name);
    expect(names.toSorted()).toEqual(["a", "view"]);
  });
});

test("no acknowledged write is lost when the server is repeatedly killed during writes", async () => {
  // Maps the first `_id` of each pair to the highest `n` confirmed for it.
  const acknowledged = new Map<number, number>();
  let next = 0;
  for (let kill = 0; kill < KILLS; kill++) {
    const { child, uri } = await startProcess();
    const client = new MongoClient(uri, { serverSelectionTimeoutMS: 500 });
    const collection = client.db("test").collection<StoredDocument>("a");
    const documents = await collection.find().toArray();
    const stored = new Map(documents.map(({ _id, n }) => [_id, n]));
    // The stored value may be ahead: a kill can come after an update was stored but before its
    // reply arrived. It must never be behind.
    for (const [_id, n] of acknowledged) expect(stored.get(_id)).toBeGreaterThanOrEqual(n);
    // Both documents of a pair go into one insert, so an odd count would mean that half an insert
    // was restored.
    expect(stored.size % PAIR).toBe(0);

    const write = async () => {
      for (;;) {
        // There is no await between reading and advancing `next`, so the five writers never share
        // an `_id`.
        const _id = next;
        next += PAIR;
        await collection.insertMany([
          { _id, n: 0 },
          { _id: _id + 1, n: 0 },
        ]);
        acknowledged.set(_id, 0);
        await collection.updateOne({ _id }, { $set: { n: 1, text: "x".repeat(_id % 5000) } });
        acknowledged.set(_id, 1);
      }
    };
    const before = acknowledged.size;
    // The writers loop forever; the kill ends them by making their pending calls fail.
    const writers = Array.from({ length: 5 }, async () => write().catch(() => {}));
    await expect.poll(() => acknowledged.size).toBeGreaterThan(before + 1);
    // Varies the moment of the kill: 30, 67 and 104 ms for the first three rounds.
    await setTimeout(30 + ((kill * 37) % 100));
    child.kill("SIGKILL");
    await Promise.all([once(child, "exit"), ...writers]);
    await client.close();
  }
  expect(acknowledged.size).toBeGreaterThan(KILLS);
}, 300_000);

/** Set `DOCDB_KILLS=20` for a thorough check. */
const KILLS = Number(process.env["DOCDB_KILLS"] ?? 3);
/**
 * Must equal the number of documents in the insert above, as it is also the step between first
 * ids.
 */
const PAIR = 2;

describe("a journal", () => {
  test("that ends in a partial record is truncated before that record", async () => {
    vi.spyOn(console, "warn").mockImplementation(() => {});
    await withServer(async (collection) => collection.insertOne({ _id: 1 }));
    // Whatever lies beyond this size was added by the second insert.
    const { size } = statSync(journal);
    await withServer(async (collection) => collection.insertMany([{ _id: 2 }, { _id: 3 }]));
    const whole = readFileSync(journal);
    // Starts one byte into the added part and stops short of the whole file. Each cut must lose
    // documents 2 and 3 together, leaving a count of 1.
    for (let length = size + 1; length < whole.length; length += 7) {
      writeFileSync(journal, whole.subarray(0, length));
      expect(await withServer(async (collection) => collection.countDocuments())).toBe(1);
      expect(statSync(journal).size).toBe(size);
    }
    expect(console.warn).toHaveBeenCalledWith(expect.stringContaining("cut off an unfinished"));
  });

  test("that is corrupt before its end prevents the server from starting", async () => {
    await withServer(async (collection) => {
      for (let _id = 0; _id < 5; _id++) await collection.insertOne({ _id });
    });
    const whole = readFileSync(journal);
    for (let place = 0; place < whole.length - 60; place += 11) {
      const damaged = Buffer.from(whole);
      // Flipping the lowest bit guarantees a changed byte, for example 0x41 becomes 0x40.
      damaged.writeUInt8(damaged.readUInt8(place) ^ 1, place);
      writeFileSync(journal, damaged);
      await expect(start({ dir }), `byte ${place}`).rejects.toThrow(/is damaged|is not a journal/);
    }
    expect(existsSync(join(dir, "lock"))).toBe(false);
  });

  test("is rewritten when most of it is outdated", async () => {
    const text = "x".repeat(1_000_000);
    await withServer(async (collection) => {
      await collection.createIndex({ n: 1 });
      await collection.insertMany([{ _id: 1 }, { _id: 2 }]);
      // Writes 40 million characters of text in total, of which only the last million is current,
      // so a file below 20 MB must have dropped old versions.
      for (let n = 0; n < 40; n++) await collection.updateOne({ _id: 1 }, { $set: { n, text } });
    });
    expect(statSync(journal).size).toBeLessThan(20_000_000);
    await withServer(async (collection) => {
      expect(await collection.findOne({ n: 39 })).toEqual({ _id: 1, n: 39, text });
      expect(await collection.indexes()).toHaveLength(2);
      // Document 2 was not touched after its insert, so a rewrite has to carry it over as well.
      expect(await collection.countDocuments()).toBe(2);
    });
  });
});

test("a command still queued when the server closes is not run", async () => {
  await withServer(async (collection, server) => {
    const data = { failCommands: ["insert"], blockConnection: true, blockTimeMS: 50 };
    const failPoint = { configureFailPoint: "failCommand", mode: { times: 1 }, data };
    await collection.db.admin().command(failPoint);
    // Not awaited: the fail point holds this insert for 50 ms, and the close comes after about 20
    // ms, while it still waits.
    const late = outcome(collection.insertOne({}));
    await setTimeout(20);
    await server.close();
    expect(await late).toBeInstanceOf(Error);
    // Outlasts the 50 ms block, so an insert that ran after all would show in the count below.
    await setTimeout(50);
  });
  expect(await withServer(async (collection) => collection.countDocuments())).toBe(0);
});

describe("a folder", () => {
  test("is locked by one server at a time, and can be reused after that server is killed", async () => {
    const { child } = await startProcess();
    await expect(start({ dir })).rejects.toThrow(`another server (process ${child.pid})`);
    child.kill("SIGKILL");
    await once(child, "exit");
    await withServer(async (collection) => {
      await collection.insertOne({});
      await expect(start({ dir })).rejects.toThrow("another server");
    });
  });
});

test("a server that can't write its journal exits, and keeps every acknowledged write", async () => {
  // With 5000 characters per document, the limit is reached after roughly 100 inserts, well before
  // the loop ends at 1000.
  const { child, uri } = await startProcess({ maxFileKb: 500 });
  const client = new MongoClient(uri, { serverSelectionTimeoutMS: 500 });
  const collection = client.db("test").collection<StoredDocument>("a");
  // Listens before the writes begin, because the exit could otherwise happen unheard.
  const ended = once(child, "exit");
  let acknowledged = 0;
  const fill = async () => {
    // Advances only after a confirmed insert, so it is both the next `_id` and the number of
    // confirmed documents.
    for (; acknowledged < 1000; acknowledged++) {
      await collection.insertOne({ _id: acknowledged, text: "x".repeat(5000) });
    }
  };
  await expect(fill()).rejects.toThrow(/connection|connect/);
  expect(await ended).toEqual([1, null]);
  await client.close();
  vi.spyOn(console, "warn").mockImplementation(() => {});
  expect(await withServer(async (again) => again.countDocuments())).toBe(acknowledged);
});

test("the command line exits cleanly on SIGTERM and releases its lock", async () => {
  const { child, uri } = await startProcess();
  const client = await new MongoClient(uri).connect();
  await client.db("test").collection("a").insertOne({});
  child.kill("SIGTERM");
  // Code 0 with no signal means that the process ended by itself, though a client was still
  // connected.
  expect(await once(child, "exit")).toEqual([0, null]);
  await client.close();
  expect(existsSync(join(dir, "lock"))).toBe(false);
});
