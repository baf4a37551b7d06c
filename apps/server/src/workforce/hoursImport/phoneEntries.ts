/** Hours that an employer enters on the phone. They wait in one import for each company and pay period. */
import type { Types } from "mongoose";
import { retryDuplicate } from "../../platform/database.ts";
import type { AnyId } from "../../platform/recordId.ts";
import { TimesheetImportEmployees } from "../../records/workforce/timesheetImportEmployees.ts";
import {
  importExpiry,
  type TimesheetImport,
  TimesheetImports,
} from "../../records/workforce/timesheetImports.ts";

export const WAITING_FROM_PHONE = { source: "mobile", status: "awaiting_review" } as const;

const MAX_SAVE_TRIES = 3;

export type EntryPeriod = Pick<TimesheetImport, "companyId" | "agentId" | "uploadedBy" | "period">;

export interface PhoneEntry {
  employeeId: Types.ObjectId;
  name: string;
  /** Hundredths of an hour. */
  centi: number;
}

async function waitingImportId({
  companyId,
  agentId,
  uploadedBy,
  period,
}: EntryPeriod): Promise<Types.ObjectId> {
  const { _id } = await TimesheetImports.findOneAndUpdate(
    {
      companyId,
      ...WAITING_FROM_PHONE,
      "period.freq": period?.freq,
      "period.start": period?.start,
    },
    {
      $set: { expiresAt: importExpiry() },
      $setOnInsert: {
        agentId: agentId ?? null,
        uploadedBy,
        trigger: "manual",
        file: { name: "Mobile hours entry" },
        "period.end": period?.end,
        "period.arrears": period?.arrears,
        "period.source": period?.source,
      },
    },
    { upsert: true, returnDocument: "after" },
  )
    .select("_id")
    .lean()
    .orFail();
  return _id;
}

export async function countEntries(importId: Types.ObjectId) {
  const [employees, applicable] = await Promise.all([
    TimesheetImportEmployees.countDocuments({ importId }),
    TimesheetImportEmployees.countDocuments({ importId, applicable: true }),
  ]);
  return { employees, applicable };
}

/** False if the import stopped waiting meanwhile. The entry is then taken out of it again. */
async function trySave(
  target: EntryPeriod,
  { employeeId, name, centi }: PhoneEntry,
): Promise<boolean> {
  const importId = await retryDuplicate(() => waitingImportId(target));
  const key = { importId, employeeId };
  const entry = {
    companyId: target.companyId,
    name,
    entries: [{ kind: "normal", centi }],
    applicable: centi > 0,
    issues: [],
    enteredAt: new Date(),
    expiresAt: importExpiry(),
  };
  const before = await retryDuplicate(() =>
    TimesheetImportEmployees.findOneAndUpdate(key, { $set: entry }, { upsert: true }).lean(),
  );
  const { employees, applicable } = await countEntries(importId);
  const { matchedCount } = await TimesheetImports.updateOne(
    { _id: importId, ...WAITING_FROM_PHONE },
    { "summary.employees": employees, "summary.applicable": applicable },
  );
  if (matchedCount > 0) return true;
  await (before
    ? TimesheetImportEmployees.replaceOne(key, before)
    : TimesheetImportEmployees.deleteOne(key));
  return false;
}

/** A later entry for the same employee and period replaces the earlier one. */
export async function savePhoneEntry(target: EntryPeriod, entry: PhoneEntry): Promise<void> {
  for (let tries = 0; tries < MAX_SAVE_TRIES; tries += 1) {
    if (await trySave(target, entry)) return;
  }
  throw new Error("the hours import kept changing while an entry was saved");
}

/** Call before a pay run reads the entries of a phone import. */
export async function noteEntriesRead(importId: Types.ObjectId): Promise<void> {
  await TimesheetImports.updateOne(
    { _id: importId },
    { entriesReadAt: new Date() },
    { timestamps: false },
  );
}

/**
 * Minutes can pass between a pay run's reading of an import and the run's creation. Hours entered in between
 * are not in the run, so they move to a new import instead of staying unseen in the applied one.
 */
export async function carryOverLateEntries(
  companyId: AnyId,
  importIds: readonly string[],
): Promise<void> {
  const applied = await TimesheetImports.find({
    _id: { $in: importIds },
    companyId,
    status: "applied",
    entriesReadAt: { $exists: true },
  }).lean();
  for (const imp of applied) {
    const late = await TimesheetImportEmployees.find({
      importId: imp._id,
      enteredAt: { $gt: imp.entriesReadAt },
    }).lean();
    for (const { _id, employeeId, name, entries } of late) {
      await savePhoneEntry(imp, { employeeId, name, centi: entries[0]?.centi ?? 0 });
      await TimesheetImportEmployees.deleteOne({ _id });
    }
  }
}
