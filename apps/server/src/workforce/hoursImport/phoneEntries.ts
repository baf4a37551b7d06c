/** Hours that an employer enters on the phone. They wait in one import for each company and pay period. */
import type { Day } from "@quorvex/contracts/payPeriod";
import { addDays } from "@quorvex/rules/calendar/days";
import { periodRange } from "@quorvex/rules/calendar/payPeriods";
import type { Types } from "mongoose";
import { isDuplicateKey, retryDuplicate } from "../../platform/database/connection.ts";
import type { AnyId } from "../../platform/database/recordId.ts";
import {
  type HoursSend,
  type TimesheetImportEmployee,
  TimesheetImportEmployees,
} from "../../records/workforce/timesheetImportEmployees.ts";
import {
  importExpiry,
  type TimesheetImport,
  TimesheetImports,
} from "../../records/workforce/timesheetImports.ts";

export const WAITING_FROM_PHONE = { source: "mobile", status: "awaiting_review" } as const;

export function isWaitingFromPhone({
  source,
  status,
}: Pick<TimesheetImport, "source" | "status">): boolean {
  return source === WAITING_FROM_PHONE.source && status === WAITING_FROM_PHONE.status;
}

const MAX_SAVE_TRIES = 3;

export type EntryPeriod = Pick<TimesheetImport, "companyId" | "agentId" | "uploadedBy" | "period">;

export interface PhoneEntry {
  employeeId: Types.ObjectId;
  name: string;
  /** Hundredths of an hour. */
  centi: number;
  /** Only for hours that move from another import. They never replace a newer entry. */
  enteredAt?: Date;
  sends?: readonly HoursSend[];
}

const KEPT_DAYS = 30;
/** Of a person's sends for one period. A phone repeats a send within minutes. */
const KEPT_SENDS = 50;
/** Of a company's imports, newest first, those in which a repeated send is looked for. */
const SEARCHED_IMPORTS = 50;

const addSends = (sends: readonly HoursSend[] = []) => ({
  $push: { sends: { $each: [...sends], $slice: -KEPT_SENDS } },
});

/** An employer who pays in arrears pays the hours one period later, so they are kept for longer than a file. */
function phoneExpiry({ period }: Pick<TimesheetImport, "period">): Date {
  const soonest = importExpiry();
  if (!period?.end) return soonest;
  const nextPeriod = periodRange(addDays(period.end, 1), period.freq);
  const latest = new Date(addDays(nextPeriod.end, KEPT_DAYS));
  return latest > soonest ? latest : soonest;
}

type StoredEntry = TimesheetImportEmployee & { _id: Types.ObjectId };

export function enteredCenti({ entries }: Pick<TimesheetImportEmployee, "entries">): number {
  return entries.find(({ kind }) => kind === "normal")?.centi ?? 0;
}

/** Entries of earlier releases have no time of their own. */
export function entryTime({ _id, enteredAt }: Pick<StoredEntry, "_id" | "enteredAt">): Date {
  return enteredAt ?? _id.getTimestamp();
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
      $set: { expiresAt: phoneExpiry({ period }) },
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
  { employeeId, name, centi, enteredAt, sends }: PhoneEntry,
): Promise<boolean> {
  const importId = await retryDuplicate(() => waitingImportId(target));
  const key = { importId, employeeId };
  if (
    enteredAt &&
    (await TimesheetImportEmployees.findOneAndUpdate(
      { ...key, enteredAt: { $gt: enteredAt } },
      addSends(sends),
    ))
  )
    return true;
  const entry = {
    companyId: target.companyId,
    name,
    entries: [{ kind: "normal", centi }],
    applicable: centi > 0,
    issues: [],
    enteredAt: enteredAt ?? new Date(),
    expiresAt: phoneExpiry(target),
  };
  const before = await retryDuplicate(() =>
    TimesheetImportEmployees.findOneAndUpdate(
      key,
      { $set: entry, ...(sends?.length && addSends(sends)) },
      { upsert: true },
    ).lean(),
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

/**
 * What an earlier send with the same `clientId` has entered, and for which period. A later entry may have replaced it,
 * or a pay run taken it.
 */
export async function findSentHours(
  companyId: AnyId,
  employeeId: AnyId,
  clientId: string,
): Promise<{ start: Day; end: Day; centi: number } | null> {
  const imports = await TimesheetImports.find({ companyId, source: "mobile" })
    .select("period")
    .sort({ createdAt: -1 })
    .limit(SEARCHED_IMPORTS)
    .lean();
  const entry = await TimesheetImportEmployees.findOne({
    importId: { $in: imports.map(({ _id }) => _id) },
    employeeId,
    "sends.clientId": clientId,
  })
    .select("importId sends")
    .lean();
  const sent = entry?.sends?.find((send) => send.clientId === clientId);
  const { start, end } = imports.find(({ _id }) => _id.equals(entry?.importId))?.period ?? {};
  return sent && start && end ? { start, end, centi: sent.centi } : null;
}

/** Call before a pay run reads the entries of a phone import. */
export async function noteEntriesRead(importId: Types.ObjectId): Promise<void> {
  await TimesheetImports.updateOne(
    { _id: importId },
    { entriesReadAt: new Date() },
    { timestamps: false },
  );
}

const appliedPhoneImports = (companyId: AnyId, batchId: AnyId) =>
  TimesheetImports.find({
    companyId,
    appliedBatchId: batchId,
    source: "mobile",
    status: "applied",
  }).lean();

/** An employee whom a pay run has paid, and the import that the hours came from. */
export interface UsedHours {
  employeeId: unknown;
  timesheetImportId?: unknown;
  /** What is paid beside them can be from other imports. */
  hourLines?: unknown;
}

/**
 * An applied import is closed, so hours that the run didn't pay move to a new one: those of people who were left
 * out of the run, and those entered in the minutes between the run's reading of the import and its creation.
 */
export async function carryOverUnpaid(
  companyId: AnyId,
  batchId: AnyId,
  used: readonly UsedHours[],
): Promise<void> {
  const applied = await appliedPhoneImports(companyId, batchId);
  for (const imp of applied) {
    const paid = new Set(
      used
        .filter(({ timesheetImportId }) => String(timesheetImportId) === String(imp._id))
        .map(({ employeeId }) => String(employeeId)),
    );
    const entries = await TimesheetImportEmployees.find({ importId: imp._id }).lean<
      StoredEntry[]
    >();
    for (const entry of entries) {
      const { _id, employeeId, name, sends } = entry;
      const isLate = imp.entriesReadAt !== undefined && entryTime(entry) > imp.entriesReadAt;
      if (!isLate && (paid.has(String(employeeId)) || !entry.applicable)) continue;
      const centi = enteredCenti(entry);
      // A late entry counts as new: nobody has seen it yet.
      const enteredAt = isLate ? undefined : entryTime(entry);
      await savePhoneEntry(imp, { employeeId, name, centi, enteredAt, sends });
      await TimesheetImportEmployees.deleteOne({ _id });
    }
  }
}

/** Copies the entries that are newer than those of the other import, and the sends of all. */
async function copyNewer(from: Types.ObjectId, to: Types.ObjectId): Promise<void> {
  const [entries, known] = await Promise.all(
    [from, to].map((importId) => TimesheetImportEmployees.find({ importId }).lean<StoredEntry[]>()),
  );
  const timeOf = new Map(known?.map((entry) => [String(entry.employeeId), entryTime(entry)]));
  for (const stored of entries ?? []) {
    const { _id, employeeId, importId: _from, sends, ...entry } = stored;
    const time = timeOf.get(String(employeeId));
    const isNewer = !time || time < entryTime(stored);
    if (!isNewer && !sends?.length) continue;
    await TimesheetImportEmployees.updateOne(
      { importId: to, employeeId },
      { ...(isNewer && { $set: entry }), ...(sends?.length && addSends(sends)) },
      { upsert: true },
    );
  }
}

/** Takes over the entries of a waiting import for the same period: there can be only one. */
async function absorb(waiting: Types.ObjectId, into: Types.ObjectId): Promise<void> {
  await copyNewer(waiting, into);
  await TimesheetImports.updateOne({ _id: waiting, ...WAITING_FROM_PHONE }, { status: "replaced" });
  // Hours that were entered between the first copy and the change of status.
  await copyNewer(waiting, into);
  await TimesheetImportEmployees.deleteMany({ importId: waiting });
}

/** False if an employer has meanwhile begun a new import for the period. */
async function tryReopen({ _id, companyId, period }: TimesheetImport & { _id: Types.ObjectId }) {
  const waiting = await TimesheetImports.exists({
    companyId,
    ...WAITING_FROM_PHONE,
    "period.freq": period?.freq,
    "period.start": period?.start,
  });
  if (waiting) await absorb(waiting._id, _id);
  const expiresAt = phoneExpiry({ period });
  await TimesheetImportEmployees.updateMany({ importId: _id }, { expiresAt });
  const { employees, applicable } = await countEntries(_id);
  try {
    await TimesheetImports.updateOne(
      { _id, status: "applied" },
      {
        $set: {
          status: "awaiting_review",
          expiresAt,
          "summary.employees": employees,
          "summary.applicable": applicable,
        },
        // `entriesReadAt` stays: a run that is made again has the hours that were read for the first one.
        $unset: { appliedBatchId: 1, appliedAt: 1 },
      },
    );
    return true;
  } catch (error) {
    if (isDuplicateKey(error)) return false;
    throw error;
  }
}

/** The hours of a discarded pay run wait again for the next one. */
export async function reopenPhoneImports(companyId: AnyId, batchId: AnyId): Promise<void> {
  const applied = await appliedPhoneImports(companyId, batchId);
  for (const imp of applied) {
    let isOpen = false;
    for (let tries = 0; !isOpen && tries < MAX_SAVE_TRIES; tries += 1)
      isOpen = await tryReopen(imp);
    if (!isOpen) throw new Error("the hours import kept changing while it was reopened");
  }
}
