import { closeDatabase, connectDatabase } from "../src/platform/database.ts";

const BUSY_MACHINE_TIMEOUT_MS = 30_000;

/** Writes what no customer's request can: platform content, staff answers, thousands of messages. */
export async function inDatabase<Written>(
  { databaseUri }: { databaseUri: string },
  write: () => Promise<Written>,
): Promise<Written> {
  await connectDatabase(databaseUri, BUSY_MACHINE_TIMEOUT_MS);
  try {
    return await write();
  } finally {
    await closeDatabase();
  }
}
