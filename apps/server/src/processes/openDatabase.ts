/** How every process that keeps sealed secrets opens its database. */
import mongoose from "mongoose";
import { CodedError } from "../platform/codedError.ts";
import { connectDatabase, connectInBackground, prepareCollections } from "../platform/database.ts";
import { verifyFingerprint } from "../platform/secretBox.ts";
import { giveUpStarting } from "./runProcess.ts";

/** A wrong key must end the process: what it would seal, nobody could open later. */
async function verifyKeys(): Promise<void> {
  const { db } = mongoose.connection;
  if (!db) throw new Error("the database is not open");
  await verifyFingerprint(db).catch((error: unknown) => {
    if (error instanceof CodedError) giveUpStarting(error);
    throw error;
  });
}

/** For a process that has nothing to do without its database, and is started again when it fails. */
export async function openDatabaseNow(uri: string): Promise<void> {
  await connectDatabase(uri);
  await verifyKeys();
  await prepareCollections();
}

/** Connects in the background, checks the keys, makes the indexes, and then calls `opened` once. */
export function openDatabase(uri: string, opened: () => Promise<void>): void {
  connectInBackground(uri, async () => {
    await verifyKeys();
    await prepareCollections();
    await opened();
  });
}
