/** The process's one connection to the document database, with limits on every wait. */
import { subscribe } from "node:diagnostics_channel";
import type { Socket } from "node:net";
import mongoose from "mongoose";
import { logFor } from "./log.ts";
import { within } from "./timeLimit.ts";

const log = logFor("database");
const RETRY_MS = 2_000;

// A request must fail within a moment when the database is away, so nothing waits in line for it,
// and collections and indexes are made by prepareCollections, not on the side.
mongoose.set("bufferCommands", false);
mongoose.set("autoCreate", false);
mongoose.set("autoIndex", false);
mongoose.set("strictQuery", false);

/**
 * When many connections close at the same moment, the driver may write on one that is just closing, and waits for room
 * on it for ever. A heartbeat that does so leaves the process without its database until somebody starts it again.
 */
subscribe("net.client.socket", (message) => {
  const { socket } = message as { socket: Socket };
  socket.once("close", () => socket.emit("drain"));
});

const LIMITS: mongoose.ConnectOptions = {
  serverSelectionTimeoutMS: 1_500,
  waitQueueTimeoutMS: 1_500,
  // A heartbeat that stays away breaks off all that runs, so a database that is only busy gets its time.
  heartbeatFrequencyMS: 2_000,
  connectTimeoutMS: 3_000,
  socketTimeoutMS: 60_000,
  maxPoolSize: 50,
};

export function databaseIsReady(): boolean {
  return mongoose.connection.readyState === mongoose.ConnectionStates.connected;
}

const SILENCE_MS = 700;
let hearing: Promise<void> | undefined;

async function ping(): Promise<void> {
  await within(SILENCE_MS, "database", mongoose.connection.getClient().db().command({ ping: 1 }));
}

/**
 * Fails soon when the database is away or says nothing, so that no work begins which could only get stuck. It is asked
 * twice, because it may have been this process that was busy, and once for all who want to know.
 */
export async function hearDatabase(): Promise<void> {
  hearing ??= ping()
    .catch(ping)
    .finally(() => {
      hearing = undefined;
    });
  await hearing;
}

/** Another record already has a value that must be unique. */
export function isDuplicateKey(error: unknown): boolean {
  return error instanceof mongoose.mongo.MongoServerError && error.code === 11_000;
}

/** Two that make the same row at once collide; on its second try the later one finds the row there. */
export async function retryDuplicate<T>(write: () => Promise<T>): Promise<T> {
  try {
    return await write();
  } catch (error) {
    if (!isDuplicateKey(error)) throw error;
    return write();
  }
}

/** A record that somebody else saved since it was read is read, judged and saved once more. */
export async function retryOvertaken<T>(change: () => Promise<T>): Promise<T> {
  try {
    return await change();
  } catch (error) {
    if (!(error instanceof mongoose.Error.VersionError)) throw error;
    return change();
  }
}

export async function connectDatabase(uri: string): Promise<void> {
  await mongoose.connect(uri, LIMITS);
}

const INDEX_CLASHES: readonly unknown[] = [85, 86];

/** The database keeps an index that it has by the same name or keys: to rebuild it is its operators' decision. */
async function createIndexes<T>(model: mongoose.Model<T>): Promise<void> {
  try {
    await model.createIndexes();
  } catch (error) {
    const { code, message } = error as mongoose.mongo.MongoServerError;
    if (!INDEX_CLASHES.includes(code)) throw error;
    log.error(`${model.collection.name} has an index that is defined otherwise: ${message}`);
  }
}

/** Creates the collections and indexes of every record that this process has loaded. */
export async function prepareCollections(): Promise<void> {
  for (const model of Object.values(mongoose.models)) {
    // One after another: a fresh database must not meet all of them at once.
    // eslint-disable-next-line no-await-in-loop
    await createIndexes(model);
  }
}

/** Goes on trying until the database answers, then calls `opened` once. The process serves meanwhile. */
export function connectInBackground(uri: string, opened: () => Promise<void>): void {
  const attempt = (): void => {
    connectDatabase(uri)
      .then(opened)
      .catch((error: unknown) => {
        log.error("not connected, trying again:", error);
        setTimeout(attempt, RETRY_MS).unref();
      });
  };
  attempt();
}

export async function closeDatabase(): Promise<void> {
  await mongoose.disconnect();
}
