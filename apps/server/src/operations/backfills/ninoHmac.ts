/** `p47-employee-nino-hmac`: gives each employee the keyed hash of their NI number, and removes stale hashes. */
import type { mongo } from "mongoose";
import { hasKey, ninoHmac } from "../../platform/mobileNino.ts";
import { connect, requireDatabaseUri, type Script, Stop } from "../script.ts";

/**
 * Brings each stored hash into line with the NI number that the employee has now. The key is
 * checked before the connection is opened; then a cursor supplies the candidates, and those whose
 * hash differs are queued and sent in batches. A dry run makes the same comparisons and drops the
 * batches, so its counts are what an apply run would attempt.
 */
interface OldEmployee {
  nicNumber?: string | null;
  ninoHmac?: string | null;
}

const BULK_SIZE = 500;
const HAS_NI_NUMBER = { nicNumber: { $type: "string", $ne: "" } } as const;
const NO_KEY =
  "MOBILE_HMAC_KEY is not set — cannot compute ninoHmac. Set it first (same value the app uses).";

async function fillHashes(employees: mongo.Collection<OldEmployee>, apply: boolean) {
  const counts = { scanned: 0, set: 0, cleared: 0, unchanged: 0, skipped: 0 };
  const pending: mongo.AnyBulkWriteOperation<OldEmployee>[] = [];
  const flush = async (): Promise<void> => {
    // Emptying the array before the write lets the loop start its next batch from zero, in a dry
    // run too.
    const updates = pending.splice(0);
    if (!apply || updates.length === 0) return;
    // Unordered, so one failing update doesn't keep the others in the batch from being tried.
    const { modifiedCount } = await employees.bulkWrite(updates, { ordered: false });
    // If 500 updates are sent and 498 modify a record, 2 are added here; they also stay counted
    // under `set` or `cleared`.
    counts.skipped += updates.length - modifiedCount;
  };
  // The second condition finds employees whose number is gone but whose hash remains.
  const candidates = employees.find(
    { $or: [HAS_NI_NUMBER, { ninoHmac: { $exists: true } }] },
    { projection: { nicNumber: 1, ninoHmac: 1 }, batchSize: BULK_SIZE },
  );
  for await (const { _id, nicNumber = null, ninoHmac: held = null } of candidates) {
    const wanted = ninoHmac(nicNumber);
    counts.scanned += 1;
    if (wanted === held) {
      counts.unchanged += 1;
      continue;
    }
    counts[wanted ? "set" : "cleared"] += 1;
    // The filter names the NI number, so that a concurrent edit keeps the hash that its save wrote.
    const update = wanted ? { $set: { ninoHmac: wanted } } : { $unset: { ninoHmac: "" as const } };
    // In a MongoDB filter, null also matches a missing field, so an employee without `nicNumber`
    // is still found.
    pending.push({ updateOne: { filter: { _id, nicNumber }, update } });
    if (pending.length === BULK_SIZE) await flush();
  }
  await flush();
  return counts;
}

export const backfillNinoHmac: Script = {
  async run(args) {
    const apply = args.includes("--apply");
    const uri = requireDatabaseUri();
    if (!hasKey()) throw new Stop(NO_KEY, 2);
    const employees = (await connect(uri)).collection<OldEmployee>("employees");
    const total = await employees.countDocuments();
    const withNumber = await employees.countDocuments(HAS_NI_NUMBER);
    console.log(`Employees: ${total} total, ${withNumber} with a NI number.`);

    const { scanned, set, cleared, unchanged, skipped } = await fillHashes(employees, apply);
    const changes = apply
      ? `Set ${set}, cleared ${cleared}`
      : `Would set ${set}, would clear ${cleared}`;
    console.log(`Scanned ${scanned}. ${changes}, unchanged ${unchanged}.`);
    if (skipped > 0) console.log(`Of these, ${skipped} changed meanwhile and were not written.`);
    console.log(apply ? "Applied." : "Dry run — nothing written. Re-run with --apply to write.");
    return 0;
  },
  onError(error) {
    console.error("Script error:", error instanceof Error ? error.stack : error);
    return 2;
  },
};
