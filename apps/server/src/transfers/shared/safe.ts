/** Steps whose failure must not stop the steps after them. */
import type { Types } from "mongoose";
import { logFor } from "../../platform/log.ts";

/** Logs a failure under `label` and returns null for it. */
export async function safe<T>(label: string, step: () => Promise<T>): Promise<T | null> {
  try {
    return await step();
  } catch (error) {
    logFor(`companyTransfer.${label}`).error("failed:", error);
    return null;
  }
}

/** Handles the records one at a time, each on its own. Returns for how many the step returned true. */
export async function countEach<Item extends { _id: Types.ObjectId }>(
  label: string,
  items: readonly Item[],
  step: (item: Item) => Promise<boolean>,
): Promise<number> {
  let count = 0;
  for (const item of items) {
    try {
      // One at a time bounds the load, and copies share one quota.
      if (await step(item)) count += 1;
    } catch (error) {
      logFor(`companyTransfer.${label}`).error(`${item._id.toHexString()}:`, error);
    }
  }
  return count;
}
