import mongoose from "mongoose";

/** How many commands this process sends to each collection while `work` runs. */
export async function countQueries(work: () => Promise<unknown>): Promise<Record<string, number>> {
  const counts: Record<string, number> = {};
  mongoose.set("debug", (collection: string) => {
    counts[collection] = (counts[collection] ?? 0) + 1;
  });
  try {
    await work();
  } finally {
    mongoose.set("debug", false);
  }
  return counts;
}
