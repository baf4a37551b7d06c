import { closeDatabase, connectDatabase } from "../src/platform/database.ts";

/** Writes what no customer's request can: platform content, staff answers, thousands of messages. */
export async function inDatabase<Written>(
  { databaseUri }: { databaseUri: string },
  write: () => Promise<Written>,
): Promise<Written> {
  await connectDatabase(databaseUri);
  try {
    return await write();
  } finally {
    await closeDatabase();
  }
}
