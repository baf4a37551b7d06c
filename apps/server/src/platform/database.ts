/** The process's one connection to the document database, with limits on every wait. */
import mongoose from "mongoose";
import { logFor } from "./log.ts";

const log = logFor("database");
const RETRY_MS = 2_000;

// A request must fail within a moment when the database is away, so nothing waits in line for it,
// and collections and indexes are made by prepareCollections, not on the side.
mongoose.set("bufferCommands", false);
mongoose.set("autoCreate", false);
mongoose.set("autoIndex", false);
mongoose.set("strictQuery", false);

const LIMITS: mongoose.ConnectOptions = {
  // A database that is silent, not closed, is known by its heartbeat alone: what waits for it fails then.
  heartbeatFrequencyMS: 500,
  connectTimeoutMS: 1_000,
  serverSelectionTimeoutMS: 700,
  // Shorter than a connection's own limit, after which a second one would be tried.
  waitQueueTimeoutMS: 900,
  socketTimeoutMS: 60_000,
  maxPoolSize: 50,
};

export function databaseIsReady(): boolean {
  return mongoose.connection.readyState === mongoose.ConnectionStates.connected;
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

/** Creates the collections and indexes of every record that this process has loaded. */
export async function prepareCollections(): Promise<void> {
  for (const model of Object.values(mongoose.models)) {
    // One after another: a fresh database must not meet all of them at once.
    // eslint-disable-next-line no-await-in-loop
    await model.createIndexes();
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
