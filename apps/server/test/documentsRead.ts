/** What the database reads to answer queries, as its own profiler counts it. Counts don't depend on the machine. */
import mongoose from "mongoose";

export interface QueryRead {
  /** "database.collection". */
  ns: string;
  command: Record<string, unknown>;
  planSummary: string;
  docsExamined: number;
  /** What the best index would have read. Only the local database knows it. */
  fewestDocsExamined?: number;
  /** Missing for a command that doesn't return documents, such as a count. */
  nreturned?: number;
  /** The size of the returned documents in bytes. */
  responseLength?: number;
  /** False while the rest of a long answer is still to be fetched. */
  cursorExhausted?: boolean;
}

/**
 * The rest of MongoDB's entry says how an index was used. For a search that ignores case, some versions put texts into it
 * that aren't valid UTF-8, and the driver refuses these.
 */
const READ = {
  ns: 1,
  command: 1,
  planSummary: 1,
  docsExamined: 1,
  fewestDocsExamined: 1,
  nreturned: 1,
  responseLength: 1,
  cursorExhausted: 1,
} satisfies Record<keyof QueryRead, 1>;

/** By default, MongoDB keeps only the newest megabyte of a profile. */
const PROFILE_BYTES = 256 * 1024 * 1024;

/** The queries that reach the database while `work` runs, with the documents that each has examined. */
export async function queriesDuring(work: () => Promise<unknown>): Promise<QueryRead[]> {
  const db = mongoose.connection.getClient().db();
  const profile = await db.createCollection<QueryRead>("system.profile", {
    capped: true,
    size: PROFILE_BYTES,
  });
  await db.command({ profile: 2 });
  try {
    await work().finally(() => db.command({ profile: 0 }));
    // MongoDB also lists commands that look for nothing. They have no plan.
    return await profile.find({ planSummary: { $exists: true } }, { projection: READ }).toArray();
  } finally {
    await profile.drop();
  }
}

/** A query in one line, for a failure message. */
export function shownQuery({
  ns,
  command,
  planSummary,
  docsExamined,
  nreturned,
}: QueryRead): string {
  const { filter, query, pipeline, updates, deletes, sort, limit } = command;
  const asked = JSON.stringify(
    { filter, query, pipeline, updates, deletes, sort, limit },
    (name, value: unknown) =>
      name.startsWith("$") && Array.isArray(value) && value.length > 5
        ? `[${value.length} items]`
        : value,
  );
  return `${ns.split(".")[1]} examined ${docsExamined}, returned ${nreturned}: ${planSummary}: ${asked.slice(0, 600)}`;
}
