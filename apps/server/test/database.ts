/** An empty database for one test file: in memory, or on the server that `DOCDB_TEST_URI` names. */
import { randomBytes } from "node:crypto";
import { start } from "@quorvex/docdb";
import mongoose, { mongo } from "mongoose";
import {
  closeDatabase,
  connectDatabase,
  prepareCollections,
} from "../src/platform/database/connection.ts";
import { loadEveryRecord } from "../src/records/everyRecord.ts";

const GIVEN_URI = process.env["DOCDB_TEST_URI"];

/** MongoDB lets every user do everything unless authorization is on, and then the given address has a user. */
export const enforcesRoles = !GIVEN_URI || new URL(GIVEN_URI).username !== "";

export interface EmptyDatabase {
  uri: string;
  /** Removes the database and everything in it. */
  close: () => Promise<void>;
}

export interface TestDatabase {
  uri: string;
  /** Empties every collection and leaves the indexes. */
  clear(): Promise<void>;
  stop(): Promise<void>;
}

/** The address of another database on the same server. */
function uriOf(database: string, server: string): string {
  const uri = new URL(server);
  // Without `authSource`, the driver would look for the account in the new database.
  if (uri.username && !uri.searchParams.has("authSource"))
    uri.searchParams.set("authSource", uri.pathname.slice(1) || "admin");
  // Otherwise the driver asks a replica set for its addresses, and goes around a test's proxy.
  uri.searchParams.set("directConnection", "true");
  uri.port ||= "27017";
  uri.pathname = database;
  return uri.href;
}

async function drop(uri: string): Promise<void> {
  const client = await new mongo.MongoClient(uri).connect();
  const db = client.db();
  // Users and roles outlive their database.
  await db.command({ dropAllUsersFromDatabase: 1 });
  await db.command({ dropAllRolesFromDatabase: 1 });
  await db.dropDatabase();
  await client.close();
}

export async function openEmptyDatabase(): Promise<EmptyDatabase> {
  if (GIVEN_URI) {
    const uri = uriOf(`quorvex-test-${randomBytes(6).toString("hex")}`, GIVEN_URI);
    return { uri, close: () => drop(uri) };
  }
  const server = await start({ reversed: true });
  return { uri: `${server.uri}quorvex-test`, close: () => server.close() };
}

/** One after the other: on a busy machine, many at once wait too long for a connection. */
async function clear(): Promise<void> {
  for (const { name } of await mongoose.connection.listCollections())
    await mongoose.connection.collection(name).deleteMany({});
}

/** Connects this process to a new database, with the indexes of every record. */
export async function startTestDatabase(): Promise<TestDatabase> {
  const { uri, close } = await openEmptyDatabase();
  await connectDatabase(uri);
  await loadEveryRecord();
  await prepareCollections();
  return {
    uri,
    clear,
    stop: async () => {
      await closeDatabase();
      await close();
    },
  };
}
