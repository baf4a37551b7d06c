/** An in-memory database for one test file, with the indexes of every loaded model. */
import { start } from "@quorvex/docdb";
import mongoose from "mongoose";
import { closeDatabase, connectDatabase, prepareCollections } from "../src/platform/database.ts";

export interface TestDatabase {
  uri: string;
  /** Empties every collection and leaves the indexes. */
  clear(): Promise<void>;
  stop(): Promise<void>;
}

/** One after the other: on a busy machine, many at once wait too long for a connection. */
async function clear(): Promise<void> {
  for (const { name } of await mongoose.connection.listCollections())
    await mongoose.connection.collection(name).deleteMany({});
}

export async function startTestDatabase(): Promise<TestDatabase> {
  const server = await start();
  const uri = `${server.uri}quorvex-test`;
  await connectDatabase(uri);
  await prepareCollections();
  return {
    uri,
    clear,
    stop: async () => {
      await closeDatabase();
      await server.close();
    },
  };
}
