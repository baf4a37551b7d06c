/** Opens the database for a process that stores sealed secrets. */
import mongoose from "mongoose";
import { CodedError } from "../platform/codedError.ts";
import {
  buildIndexesInBackground,
  connectDatabase,
  connectInBackground,
  prepareUniqueIndexes,
} from "../platform/database/connection.ts";
import { settings } from "../platform/settings.ts";
import { verifyFingerprint } from "../platform/secretBox.ts";
import { loadEveryRecord } from "../records/everyRecord.ts";
import { giveUpStarting } from "./runProcess.ts";

/** A wrong key ends the process: secrets sealed with it could never be opened by the other processes. */
async function verifyKeys(): Promise<void> {
  const { db } = mongoose.connection;
  if (!db) throw new Error("the database is not open");
  await verifyFingerprint(db).catch((error: unknown) => {
    if (error instanceof CodedError) giveUpStarting(error);
    throw error;
  });
}

/** Waits for the connection and throws if it fails; the process manager then restarts the process. */
export async function openDatabaseNow(uri: string): Promise<void> {
  await connectDatabase(uri, settings().DATABASE_TIMEOUT_MS);
  await verifyKeys();
  await prepareUniqueIndexes();
  buildIndexesInBackground();
}

/** True once the database is open. While the process starts, waits for that, but not for long. */
export type IsOpen = () => Promise<boolean>;

/**
 * Connects in the background, verifies the keys, creates the unique indexes, and then calls `opened`. The process
 * manager sends requests to a new process as soon as it listens, so they wait here.
 */
export function openDatabase(uri: string, opened: () => Promise<void>): IsOpen {
  let isOpen = false;
  const opening = new Promise<void>((resolve) => {
    setTimeout(resolve, settings().STARTUP_WAIT_MS).unref();
    connectInBackground(uri, async () => {
      await verifyKeys();
      // Routes that are loaded later would bring their records too late for the indexes.
      if (settings().ROUTES_ON_DEMAND === "1") await loadEveryRecord();
      await prepareUniqueIndexes();
      await opened();
      isOpen = true;
      resolve();
      buildIndexesInBackground();
    });
  });
  return async () => {
    await opening;
    return isOpen;
  };
}
