/*
 * The module plays two parts: `benchDatabase` starts a server and forks this same script as
 * clients, and a process started with the argument "client" runs `runClient`. `measure` sends each
 * client a server address, an operation and a number of connections; the client repeats the
 * operation for one round and sends back the number of documents it processed. The answers of a
 * round are added up into a rate, and the median round is reported. `fill` has to run before the
 * first round, since the operations look up its documents.
 */
import { fork } from "node:child_process";
import { mkdtempSync, rmSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { fileURLToPath } from "node:url";
import { setTimeout as wait } from "node:timers/promises";
import mongoose from "mongoose";
import { start } from "../src/index.ts";

/**
 * Measures our server (with a journal) under load, and beside it the one at `DOCDB_TEST_URI`, if set.
 * Every measurement visits the servers in turn, several times, so that machine load affects both alike.
 */
const DOCUMENTS = 100_000;
const CLIENTS = 5;
/**
 * With 5 client processes, a server has 5 * 10 = 50 operations in flight.
 */
const CONNECTIONS = 10;
/**
 * An odd number, so that the sorted rates have one middle element: index 2 of 5.
 */
const ROUNDS = 5;
const ROUND_MS = 1000;
/**
 * `fill` inserts in steps of this size, so DOCUMENTS should stay a multiple of it.
 */
const BULK = 1000;

type Collection = mongoose.mongo.Collection<ReturnType<typeof employee>>;

/**
 * Builds the same document for the same id. Id 1230 gives company 230, "First230", "Last1230" and,
 * being a multiple of 10, the status "leaver".
 */
function employee(id: number) {
  return {
    _id: id,
    companyId: id % 500,
    email: `person${id}@example.com`,
    firstName: `First${id % 1000}`,
    lastName: `Last${id % 3000}`,
    status: id % 10 === 0 ? "leaver" : "active",
    createdAt: new Date(1.7e12 + id * 1000),
    revision: 0,
    address: { line1: "12 Long Street", city: "Leeds", postcode: "LS1 4AP" },
    bank: { sortCode: "12-34-56", accountNumber: String(10_000_000 + id) },
    history: [
      { from: "2024-04-06", to: "2025-04-05", salary: 28_000 + id },
      { from: "2025-04-06", to: null, salary: 29_500 + id },
    ],
    notes: "x".repeat(220),
  };
}

const anyId = () => Math.floor(Math.random() * DOCUMENTS);
/**
 * Each client moves this to a range of its own before it inserts.
 */
let nextId = 0;

/** The operations that a connection repeats. Each returns the number of documents it processed. */
const operations: Record<string, (employees: Collection, others: Collection) => Promise<number>> = {
  "insert one": async (_employees, others) => {
    await others.insertOne(employee(nextId++));
    return 1;
  },
  "insert 1,000 a command": async (_employees, others) => {
    const documents = Array.from({ length: BULK }, () => employee(nextId++));
    await others.insertMany(documents);
    return BULK;
  },
  "find by _id": async (employees) => {
    await employees.findOne({ _id: anyId() });
    return 1;
  },
  "find by index": async (employees) => {
    await employees.findOne({ email: `person${anyId()}@example.com` });
    return 1;
  },
  "find and update": async (employees) => {
    await employees.findOneAndUpdate({ _id: anyId() }, { $inc: { revision: 1 } });
    return 1;
  },
  "search without index": async (employees) => {
    // `fill` stores digits in this field, so "none" matches nothing and the search has to look at
    // the whole collection.
    await employees.findOne({ "bank.accountNumber": "none" });
    return 1;
  },
  "newest 30 of 90,000, no index": async (employees) => {
    await employees.find({ status: "active" }).sort({ createdAt: -1 }).limit(30).toArray();
    return 1;
  },
};

/** Runs in processes of its own, so that the clients don't share the processor of the server. */
async function runClient(): Promise<void> {
  const clients = new Map<string, mongoose.mongo.MongoClient>();
  // The clients insert into one collection, so their ids must not meet: process 4321 counts up
  // from 4,321,000,000,000.
  nextId = process.pid * 1e9;
  process.on("message", (message: { uri: string; operation: string; connections: number }) => {
    void (async () => {
      const { uri, operation, connections } = message;
      const client =
        clients.get(uri) ?? new mongoose.mongo.MongoClient(uri, { maxPoolSize: CONNECTIONS });
      clients.set(uri, client);
      const database = client.db("bench");
      const run = operations[operation] ?? (async () => 0);
      const end = performance.now() + ROUND_MS;
      let count = 0;
      const work = async () => {
        // The clock is read between operations, so the last one may end a little after the round.
        while (performance.now() < end) {
          const done = await run(database.collection("employees"), database.collection("others"));
          count += done;
        }
      };
      await Promise.all(Array.from({ length: connections }, work));
      process.send?.(count);
    })();
  });
}

async function measure(
  uris: string[],
  report: (what: string, figure: string) => void,
): Promise<void> {
  const clients = Array.from({ length: CLIENTS }, () =>
    fork(fileURLToPath(import.meta.url), ["client"]),
  );
  const answer = (client: (typeof clients)[number]) =>
    new Promise<number>((resolve) => {
      client.once("message", (count) => resolve(Number(count)));
    });

  for (const uri of uris) await fill(uri);
  for (const operation of Object.keys(operations)) {
    const rates = uris.map((): number[] => []);
    for (let round = 0; round < ROUNDS; round++) {
      for (const [i, uri] of uris.entries()) {
        // The listeners are set before the commands go out, so that a quick answer isn't missed.
        const counts = clients.map(answer);
        for (const client of clients) client.send({ uri, operation, connections: CONNECTIONS });
        const total = (await Promise.all(counts)).reduce((sum, count) => sum + count, 0);
        rates[i]?.push(total / (ROUND_MS / 1000));
        // Inserts land in `others`; dropping it lets the next visit begin without them.
        await new mongoose.mongo.MongoClient(uri).db("bench").collection("others").drop();
        await wait(100);
      }
    }
    const medians = rates.map(
      (each) => each.toSorted((a, b) => a - b)[Math.floor(ROUNDS / 2)] ?? 0,
    );
    const figures = medians.map((rate) => Math.round(rate).toLocaleString("en-GB"));
    report(operation, `${figures.join(" against ")} a second`);
  }
  for (const client of clients) client.kill();
}

async function fill(uri: string): Promise<void> {
  const client = await new mongoose.mongo.MongoClient(uri).connect();
  const employees: Collection = client.db("bench").collection("employees");
  // Removes what an earlier run left, which would otherwise clash with the same ids.
  await client.db("bench").dropDatabase();
  await client.db("bench").createCollection("others");
  await employees.createIndex({ email: 1 }, { unique: true }, undefined);
  await employees.createIndex({ companyId: 1, lastName: 1 });
  for (let id = 0; id < DOCUMENTS; id += BULK) {
    await employees.insertMany(Array.from({ length: BULK }, (_, i) => employee(id + i)));
  }
  await client.close();
}

export default async function benchDatabase(
  report: (what: string, figure: string) => void,
): Promise<void> {
  const dir = mkdtempSync(join(tmpdir(), "docdb-bench-"));
  const server = await start({ dir });
  const other = process.env["DOCDB_TEST_URI"];
  try {
    await measure(other ? [server.uri, other] : [server.uri], report);
  } finally {
    // The server must have closed its files before the directory is removed.
    await server.close();
    rmSync(dir, { recursive: true });
  }
}

if (process.argv[2] === "client") await runClient();
