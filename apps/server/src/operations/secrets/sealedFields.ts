/** Seals the plain values of a secret field, or re-seals those that an older key sealed. */
import type { mongo, Types } from "mongoose";
import { aadFor, isSealed, needsRotation, open, seal } from "../../platform/secretBox.ts";

/** Every sealed field, by collection. One that is missing here would be lost when its old key is retired. */
export const SEALED_FIELDS = {
  users: "agentGatewayPassword",
  companies: "agentGatewayPassword",
  tenantsmtp: "passwordEnc",
  mobile_devices: "pushTokenSealed",
  mobile_accounts: "totp.secretSealed",
} as const;

export type SealedCollection = keyof typeof SEALED_FIELDS;
export type Counters = Record<"plain" | "sealed" | "empty" | "rotated" | "skipped", number>;

export interface SealingRun {
  apply: boolean;
  rotate: boolean;
  changed: number;
  /** Problems that don't end the run, but give it exit code 1. */
  stopNotes: string[];
  counters: Record<SealedCollection, Counters>;
}

interface Place {
  records: mongo.Collection;
  name: SealedCollection;
  _id: Types.ObjectId;
}

const MAX_LISTED_IDS = 50;

function valueAt(record: unknown, path: string): unknown {
  return path
    .split(".")
    .reduce((value, key) => (value as Record<string, unknown> | null | undefined)?.[key], record);
}

function tryOpen(value: unknown, aad: string): string | null {
  try {
    return isSealed(value) ? open(value, aad) : null;
  } catch {
    return null;
  }
}

/** Replaces the stored value, plain or sealed, with a fresh sealing. Returns true if that succeeded. */
async function reseal(run: SealingRun, place: Place, stored: string): Promise<boolean> {
  const { records, name, _id } = place;
  const field = SEALED_FIELDS[name];
  const aad = aadFor(name, field, _id);
  const noteProblem = (problem: string): false => {
    run.stopNotes.push(`${name}:${_id.toHexString()} ${problem}`);
    return false;
  };
  const plain = isSealed(stored) ? tryOpen(stored, aad) : stored;
  if (plain === null) return noteProblem("does not open");

  // Conditional on the value read: a password that its user has just changed is never overwritten.
  const updated = await records.findOneAndUpdate(
    { _id, [field]: stored },
    { $set: { [field]: seal(plain, aad) } },
    { returnDocument: "after", projection: { [field]: 1 } },
  );
  if (!updated) {
    run.counters[name].skipped += 1;
    return false;
  }
  if (tryOpen(valueAt(updated, field), aad) !== plain) return noteProblem("check failed");
  run.changed += 1;
  return true;
}

/** Counts one value and does the run's work on it. Returns true if the record's id should be listed. */
async function visit(run: SealingRun, place: Place, value: unknown): Promise<boolean> {
  const counters = run.counters[place.name];
  if (value === null || value === undefined || value === "") {
    counters.empty += 1;
    return false;
  }
  if (isSealed(value)) {
    counters.sealed += 1;
    if (!run.rotate || !needsRotation(value)) return false;
    if (!run.apply || (await reseal(run, place, value))) counters.rotated += 1;
    return true;
  }
  if (typeof value !== "string") {
    counters.skipped += 1;
    return false;
  }
  counters.plain += 1;
  if (run.apply && !run.rotate) await reseal(run, place, value);
  return true;
}

function printCollection(run: SealingRun, name: SealedCollection, ids: readonly string[]): void {
  const { plain, sealed, empty, rotated, skipped } = run.counters[name];
  const counts = [`plain ${plain}`, `sealed ${sealed}`, `empty ${empty}`];
  if (run.rotate) counts.push(`${run.apply ? "rotated" : "to rotate"} ${rotated}`);
  if (skipped > 0) counts.push(`skipped ${skipped}`);
  console.log(`${name}: ${counts.join(", ")}`);
  if (ids.length === 0) return;
  const more = ids.length > MAX_LISTED_IDS ? ` … (+${ids.length - MAX_LISTED_IDS})` : "";
  console.log(`  ${name} _ids: ${ids.slice(0, MAX_LISTED_IDS).join(", ")}${more}`);
}

export async function sealCollection(
  db: mongo.Db,
  run: SealingRun,
  name: SealedCollection,
): Promise<void> {
  const field = SEALED_FIELDS[name];
  const records = db.collection(name);
  const ids: string[] = [];
  for await (const record of records.find({}, { projection: { [field]: 1 } })) {
    const { _id } = record;
    if (await visit(run, { records, name, _id }, valueAt(record, field))) ids.push(String(_id));
  }
  printCollection(run, name, ids);
}
