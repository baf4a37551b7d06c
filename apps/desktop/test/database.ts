import { closeDatabase, connectDatabase } from "@quorvex/server/platform/database";

/** Writes what no customer's request can: platform content, staff answers, thousands of messages. */
export async function inDatabase(
  { databaseUri }: { databaseUri: string },
  write: () => Promise<unknown>,
): Promise<void> {
  await connectDatabase(databaseUri);
  try {
    await write();
  } finally {
    await closeDatabase();
  }
}
