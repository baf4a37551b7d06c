/** The process's single database connection. Every wait has a timeout. */
import { subscribe } from "node:diagnostics_channel";
import type { Socket } from "node:net";
import { setTimeout as delay } from "node:timers/promises";
import mongoose from "mongoose";
import { logFor } from "../log.ts";
import { settings } from "../settings.ts";
import { DATABASE_TIMEOUT_MS } from "../settings/process.ts";
import { within } from "../limits/timeLimit.ts";

const log = logFor("database");
const RETRY_MS = 2_000;
/** How long a query waits while all of this process's connections are busy. Phones give up after 20 s. */
const POOL_TIMEOUT_MS = 10_000;
const INDEX_RETRY_MS = 60_000;

// Requests must fail fast when the database is unavailable, so commands aren't buffered. Collections and
// indexes are created by `prepareCollections`, not implicitly.
mongoose.set("bufferCommands", false);
mongoose.set("autoCreate", false);
mongoose.set("autoIndex", false);
mongoose.set("strictQuery", false);

/**
 * Driver workaround: when many connections close at once, it can write to a closing socket and wait for
 * "drain" forever. If that hits the heartbeat, the process has no database until it is restarted.
 */
subscribe("net.client.socket", (message) => {
  const { socket } = message as { socket: Socket };
  socket.once("close", () => socket.emit("drain"));
});

/**
 * A standalone server acknowledges a write before its journal has it, so a crash would lose acknowledged records.
 * These are options of their own because `journal=false` in the address would win over `writeConcern`.
 */
export const DURABLE_WRITES = { w: "majority", journal: true } as const;

const limits = (timeoutMs: number): mongoose.ConnectOptions => ({
  ...DURABLE_WRITES,
  serverSelectionTimeoutMS: timeoutMs,
  waitQueueTimeoutMS: Math.max(POOL_TIMEOUT_MS, timeoutMs),
  // A missed heartbeat aborts all running operations, so the timeouts allow for a busy database.
  heartbeatFrequencyMS: 2_000,
  connectTimeoutMS: 2 * timeoutMs,
  socketTimeoutMS: 60_000,
  maxPoolSize: 50,
});

export function databaseIsReady(): boolean {
  return mongoose.connection.readyState === mongoose.ConnectionStates.connected;
}

/** Has a connection of its own: the others can all be busy while the database answers well. */
let pingClient: mongoose.mongo.MongoClient | undefined;
let pendingPing: Promise<void> | undefined;

async function ping(): Promise<void> {
  if (!pingClient) throw new Error("the database is not open");
  // Two pings fit into the timeout.
  const silenceMs = pingClient.options.serverSelectionTimeoutMS / 2;
  await within(silenceMs, "database", pingClient.db().command({ ping: 1 }));
}

/**
 * Pings the database and fails fast if it doesn't answer, so that no work starts that would hang.
 * Retries once, since this process may have been the busy one. Concurrent callers share one ping.
 */
export async function pingDatabase(): Promise<void> {
  pendingPing ??= ping()
    .catch(ping)
    .finally(() => {
      pendingPing = undefined;
    });
  await pendingPing;
}

let lostAt = Number.NEGATIVE_INFINITY;
mongoose.connection.on("disconnected", () => {
  lostAt = Date.now();
});

/** Whether the database has been away since then. If so, work that failed meanwhile is worth repeating. */
export async function hasDatabaseBeenAway(since: Date): Promise<boolean> {
  // The connection notices an outage only after a while.
  const answers = await pingDatabase().then(
    () => true,
    () => false,
  );
  return !answers || lostAt >= since.getTime();
}

/** True for a violation of a unique index. */
export function isDuplicateKey(error: unknown): boolean {
  return error instanceof mongoose.mongo.MongoServerError && error.code === 11_000;
}

/** Retries once after a duplicate-key error: of two concurrent upserts, the loser then finds the row. */
export async function retryDuplicate<T>(write: () => Promise<T>): Promise<T> {
  try {
    return await write();
  } catch (error) {
    if (!isDuplicateKey(error)) throw error;
    return write();
  }
}

const MOST_ATTEMPTS = 20;
const RETRY_DELAY_MS = 20;

/** Retries after a version conflict. `change` must read the record again each time. */
export async function retryOvertaken<T>(change: () => Promise<T>): Promise<T> {
  for (let attempt = 1; ; attempt += 1) {
    try {
      return await change();
    } catch (error) {
      const isOvertaken = error instanceof mongoose.Error.VersionError;
      if (!isOvertaken || attempt === MOST_ATTEMPTS) throw error;
    }
    // Random, so that many changes of one record don't collide again.
    await delay(Math.random() * attempt * RETRY_DELAY_MS);
  }
}

let isClosed = true;

export async function connectDatabase(uri: string, timeoutMs = DATABASE_TIMEOUT_MS): Promise<void> {
  isClosed = false;
  // A ping that got no answer gives its connection back soon.
  const pingLimits = { ...limits(timeoutMs), socketTimeoutMS: timeoutMs };
  pingClient ??= new mongoose.mongo.MongoClient(uri, pingLimits);
  await Promise.all([mongoose.connect(uri, limits(timeoutMs)), pingClient.connect()]);
}

const NAMESPACE_NOT_FOUND = 26;

/** A collection that doesn't exist yet has no indexes. */
export async function listIndexes(
  collection: mongoose.mongo.Collection,
): Promise<mongoose.mongo.IndexDescriptionInfo[]> {
  try {
    return await collection.indexes();
  } catch (error) {
    if ((error as mongoose.mongo.MongoServerError).code === NAMESPACE_NOT_FOUND) return [];
    throw error;
  }
}

/** A model may define this static for indexes that depend on what the database already has. */
interface ConditionalIndexes {
  createConditionalIndexes?: () => Promise<void>;
}

const INDEX_CLASHES: readonly unknown[] = [85, 86];

type Index = mongoose.mongo.IndexDescription;

/** Why an index can't be built before an operator has looked at the collection; null for any other error. */
function obstacleOf(error: unknown): string | null {
  const { code, message } = error as mongoose.mongo.MongoServerError;
  if (INDEX_CLASHES.includes(code)) return `has an index that is defined otherwise: ${message}`;
  if (!isDuplicateKey(error)) return null;
  // The message ends with the duplicate value, which may be somebody's address.
  const [index] = message.split(" dup key");
  return `has duplicates and lacks a unique index: ${index}`;
}

/**
 * An existing index with the same name or keys is kept, and so are duplicates that prevent a unique index: what
 * becomes of them is the operators' decision, and a restart would change nothing.
 */
async function unlessPrevented<T>(
  { collection }: mongoose.Model<T>,
  create: () => Promise<unknown>,
): Promise<void> {
  try {
    await create();
  } catch (error) {
    const obstacle = obstacleOf(error);
    if (obstacle === null) throw error;
    log.error(`${collection.name} ${obstacle}`);
  }
}

async function createIndexes<T>(model: mongoose.Model<T>, indexes: Index[]): Promise<void> {
  // Building the indexes of a large collection takes longer than any other command may.
  const withoutTimeout: object = { socketTimeoutMS: 0 };
  const create = (some: Index[]) => model.collection.createIndexes(some, withoutTimeout);
  try {
    if (indexes.length > 0) await create(indexes);
  } catch (error) {
    if (obstacleOf(error) === null) throw error;
    // One index that can't be built refuses the whole command.
    for (const index of indexes) await unlessPrevented(model, () => create([index]));
  }
}

/** Sequentially, so that a fresh database is not flooded with index builds. */
async function createIndexesOfEveryModel(isWanted: (index: Index) => boolean): Promise<void> {
  for (const model of Object.values(mongoose.models)) {
    const indexes = model.schema
      .indexes()
      .map(([key, options]) => ({ ...options, key }) as Index)
      .filter(isWanted);
    await createIndexes(model, indexes);
  }
}

/** Without a unique index wrong data could be stored, so no work may begin before those that can be built are. */
export async function prepareUniqueIndexes(): Promise<void> {
  await createIndexesOfEveryModel(({ unique }) => unique === true);
  for (const model of Object.values(mongoose.models)) {
    const { createConditionalIndexes } = model as ConditionalIndexes;
    if (createConditionalIndexes) await unlessPrevented(model, createConditionalIndexes);
  }
}

async function buildOtherIndexes(): Promise<void> {
  await createIndexesOfEveryModel(({ unique }) => unique !== true);
}

/** Creates the collections and indexes of every record that this process has loaded. */
export async function prepareCollections(): Promise<void> {
  await prepareUniqueIndexes();
  await buildOtherIndexes();
}

/**
 * Builds the indexes that only make queries fast, while the process works already: after an upgrade this can take
 * minutes. Retries until it succeeds.
 */
export function buildIndexesInBackground(): void {
  buildOtherIndexes().catch((error: unknown) => {
    if (isClosed) return;
    log.error("indexes not built, trying again:", error);
    setTimeout(buildIndexesInBackground, INDEX_RETRY_MS).unref();
  });
}

/** Retries until the database connects, then calls `opened` once. The process keeps serving meanwhile. */
export function connectInBackground(
  uri: string,
  opened: () => Promise<void>,
  failed = (error: unknown): void => log.error("not connected, trying again:", error),
): void {
  const attempt = (): void => {
    connectDatabase(uri, settings().DATABASE_TIMEOUT_MS)
      .then(opened)
      .catch((error: unknown) => {
        failed(error);
        setTimeout(attempt, RETRY_MS).unref();
      });
  };
  attempt();
}

export async function closeDatabase(): Promise<void> {
  isClosed = true;
  const pinging = pingClient;
  pingClient = undefined;
  await Promise.all([mongoose.disconnect(), pinging?.close()]);
}
