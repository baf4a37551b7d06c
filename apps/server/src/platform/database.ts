/** The process's single database connection. Every wait has a timeout. */
import { subscribe } from "node:diagnostics_channel";
import type { Socket } from "node:net";
import mongoose from "mongoose";
import { logFor } from "./log.ts";
import { settings } from "./settings.ts";
import { DATABASE_TIMEOUT_MS } from "./settings/process.ts";
import { within } from "./timeLimit.ts";

const log = logFor("database");
const RETRY_MS = 2_000;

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

const limits = (timeoutMs: number): mongoose.ConnectOptions => ({
  serverSelectionTimeoutMS: timeoutMs,
  waitQueueTimeoutMS: timeoutMs,
  // A missed heartbeat aborts all running operations, so the timeouts allow for a busy database.
  heartbeatFrequencyMS: 2_000,
  connectTimeoutMS: 2 * timeoutMs,
  socketTimeoutMS: 60_000,
  maxPoolSize: 50,
});

export function databaseIsReady(): boolean {
  return mongoose.connection.readyState === mongoose.ConnectionStates.connected;
}

let pendingPing: Promise<void> | undefined;

async function ping(): Promise<void> {
  const client = mongoose.connection.getClient();
  // Two pings fit into the timeout.
  const silenceMs = client.options.serverSelectionTimeoutMS / 2;
  await within(silenceMs, "database", client.db().command({ ping: 1 }));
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

/** Retries once after a version conflict. `change` must read the record again each time. */
export async function retryOvertaken<T>(change: () => Promise<T>): Promise<T> {
  try {
    return await change();
  } catch (error) {
    if (!(error instanceof mongoose.Error.VersionError)) throw error;
    return change();
  }
}

export async function connectDatabase(uri: string, timeoutMs = DATABASE_TIMEOUT_MS): Promise<void> {
  await mongoose.connect(uri, limits(timeoutMs));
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

/** An existing index with the same name or keys is kept: rebuilding it is the operators' decision. */
async function createIndexes<T>(model: mongoose.Model<T>): Promise<void> {
  try {
    await model.createIndexes();
    await (model as ConditionalIndexes).createConditionalIndexes?.();
  } catch (error) {
    const { code, message } = error as mongoose.mongo.MongoServerError;
    if (!INDEX_CLASHES.includes(code)) throw error;
    log.error(`${model.collection.name} has an index that is defined otherwise: ${message}`);
  }
}

/** Creates the collections and indexes of every record that this process has loaded. */
export async function prepareCollections(): Promise<void> {
  for (const model of Object.values(mongoose.models)) {
    // Sequentially, so that a fresh database is not flooded with index builds.
    // eslint-disable-next-line no-await-in-loop
    await createIndexes(model);
  }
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
  await mongoose.disconnect();
}
