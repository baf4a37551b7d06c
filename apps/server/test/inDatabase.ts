import { closeDatabase, connectDatabase } from "../src/platform/database/connection.ts";

const BUSY_MACHINE_TIMEOUT_MS = 30_000;

/** Runs a direct database write, for data that no customer's request can create: platform content, staff answers. */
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
