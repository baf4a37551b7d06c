/** Removes gateway passwords and sealed values from the snapshots of old audit rows. */
import type { mongo } from "mongoose";
import { isSealed } from "../../platform/secretBox.ts";

const MARK = "[redacted]";
const SNAPSHOT_FIELDS = ["before", "after", "meta", "changes", "diff"];
const NO_SECRET: readonly unknown[] = [null, undefined, "", MARK];

/** False for dates, ids and the database's number types, which must stay as they are. */
function isPlainObject(value: unknown): value is Record<string, unknown> {
  return typeof value === "object" && value !== null && value.constructor === Object;
}

/** A copy with every secret replaced, or the same value if it holds none. */
function redact(value: unknown, key = ""): unknown {
  if (isSealed(value)) return MARK;
  // A diff's keys are dotted paths.
  if (key.split(".").at(-1) === "agentGatewayPassword" && !NO_SECRET.includes(value)) return MARK;
  if (Array.isArray(value)) {
    const items = value.map((item) => redact(item));
    return items.some((item, index) => !Object.is(item, value[index])) ? items : value;
  }
  if (!isPlainObject(value)) return value;
  const entries = Object.entries(value).map(([name, item]) => [name, redact(item, name)] as const);
  const isChanged = entries.some(([name, item]) => !Object.is(item, value[name]));
  return isChanged ? Object.fromEntries(entries) : value;
}

/** Calls `onRow` for each row that holds a secret, saying whether the row was changed. */
export async function redactAuditRows(
  db: mongo.Db,
  write: boolean,
  onRow: (isChanged: boolean) => void,
): Promise<void> {
  const logs = db.collection("logs");
  const projection = Object.fromEntries(SNAPSHOT_FIELDS.map((field) => [field, 1]));
  // `promoteValues: false` keeps each number's stored type for when the field is written back.
  for await (const row of logs.find({}, { projection, promoteValues: false, batchSize: 200 })) {
    // Whole fields are written back, because no update path can reach a key that contains a dot.
    const changes = SNAPSHOT_FIELDS.map((field) => [field, redact(row[field])] as const).filter(
      ([field, value]) => !Object.is(value, row[field]),
    );
    if (changes.length === 0) continue;
    const $set = Object.fromEntries(changes);
    onRow(write && (await logs.updateOne({ _id: row._id }, { $set })).modifiedCount > 0);
  }
}
