import mongoose from "mongoose";
import { afterAll } from "vitest";
import { type Options, start } from "../index.ts";

export const { Decimal128, Long, MongoClient, ObjectId } = mongoose.mongo;
export type Db = mongoose.mongo.Db;
export type Collection = mongoose.mongo.Collection<StoredDocument>;

/** Tests choose their own ids, most of them numbers. */
export interface StoredDocument {
  _id?: number | string;
  [field: string]: unknown;
}

/** With `DOCDB_TEST_URI` set the tests talk to that server: run on MongoDB, they show where we differ. */
export const givenUri = process.env["DOCDB_TEST_URI"];

export interface TestDatabase {
  db: Db;
  /** A collection that no other test uses. */
  newCollection: () => Collection;
  uri: string;
}

let collections = 0;

/** An empty database for one test file, dropped after the file's tests. */
export async function openTestDatabase(options: Options = {}): Promise<TestDatabase> {
  const server = givenUri === undefined ? await start(options) : undefined;
  const uri = server?.uri ?? givenUri ?? "";
  const client = await new MongoClient(uri).connect();
  const db = client.db(`docdb_test_${process.pid}`);
  await db.dropDatabase();
  afterAll(async () => {
    await db.dropDatabase();
    await client.close();
    await server?.close();
  });
  return { db, uri, newCollection: () => db.collection(`c${++collections}`) };
}

/** The result of a command, or its error code. */
export async function outcome(command: Promise<unknown>): Promise<unknown> {
  try {
    return await command;
  } catch (error) {
    return error instanceof mongoose.mongo.MongoServerError ? error.code : error;
  }
}

/** The error code of a command, or undefined if it succeeds. */
export async function errorCode(command: Promise<unknown>): Promise<unknown> {
  return outcome(command.then(() => undefined));
}

/** The name of the index that a search used, wherever `explain` shows it. */
export function indexIn(plan: unknown): string | undefined {
  if (typeof plan !== "object" || plan === null) return undefined;
  if ("indexName" in plan) return String(plan.indexName);
  if ("stage" in plan && plan.stage === "IDHACK") return "_id_";
  return Object.values(plan).map(indexIn).find(Boolean);
}
