import type { Query, Schema } from "mongoose";
import { reserveRecord } from "../platform/requests/requestMemory.ts";

type AnyQuery = Query<unknown, unknown>;

/** A projection either names the fields to read or those to leave out. */
function reads(path: string, query: AnyQuery): boolean {
  const fields: Readonly<Record<string, unknown>> = query.projection() ?? {};
  const leavesOut = Object.entries(fields).every(([name, value]) => name === "_id" || value === 0);
  return leavesOut ? fields[path] !== 0 : path in fields;
}

async function storedBytes(query: AnyQuery): Promise<number> {
  const { sort } = query.getOptions() as { sort?: unknown };
  const [found] = (await query.model
    .find(query.getFilter())
    .select({ bytes: { $bsonSize: "$$ROOT" } })
    .setOptions({ sort, limit: 1 })
    .lean()) as unknown as { bytes: number }[];
  return found?.bytes ?? 0;
}

/**
 * For a schema whose `path` holds a whole page as HTML, of up to 16 MB. A request that reads such a record first waits
 * until the process has memory for it.
 */
export function holdsPage(schema: Schema, { path }: { path: string }): void {
  schema.pre(["findOne", "findOneAndUpdate", "findOneAndDelete"], async function reserve() {
    const query = this as unknown as AnyQuery;
    if (reads(path, query)) await reserveRecord(() => storedBytes(query));
  });
}
