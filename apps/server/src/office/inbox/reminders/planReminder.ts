/** Plans the next alert of a note, an event or a task. Handlers call `syncSoon` after every save and delete. */
import type { PersonType } from "@quorvex/contracts/account";
import type { ReminderAlertJob, ReminderKind } from "@quorvex/contracts/queueJobs";
import type { NextTaskOptions } from "@quorvex/rules/reminders/reminderNext";
import { resolve } from "../../../core/notifications/notify.ts";
import { escapePattern } from "../../../platform/database/literalPattern.ts";
import { logFor } from "../../../platform/log.ts";
import { type AnyId, isRecordId } from "../../../platform/database/recordId.ts";
import { Notifications } from "../../../records/core/notifications.ts";
import { agentOfOwner } from "./reminderItems.ts";
import { replaceJob } from "./reminderQueue.ts";
import { readReminded, type Reminded } from "./reminderSources.ts";

const log = logFor("reminders.sync");

export interface SyncOptions extends NextTaskOptions {
  /** The record was deleted; `doc` then says whose inbox holds its items. */
  gone?: boolean;
  doc?: { agentId: AnyId } | { ownerId: AnyId; ownerType: PersonType };
  /** Plan the first alert after this time; the default is now. */
  after?: number;
  /** The id of the job that is running this sync. */
  fromJob?: string;
}

/** The last sync started for each record. */
const chains = new Map<string, Promise<unknown>>();

async function agentOf(record: Reminded | null, { doc }: SyncOptions): Promise<AnyId | null> {
  if (record) return record.agentId();
  if (!doc) return null;
  return "agentId" in doc ? doc.agentId : agentOfOwner(doc.ownerId, doc.ownerType);
}

/** All open items of a record that is not live; of a live one, those that no longer describe it. */
async function resolveOutdated(prefix: string, record: Reminded | null, options: SyncOptions) {
  const agentId = await agentOf(record, options);
  if (!agentId) return;
  if (!record?.isLive) {
    await resolve({ agentId, prefix });
    return;
  }
  const ofRecord = new RegExp(`^${escapePattern(prefix)}`, "u");
  const items = await Notifications.find({ agentId, dedupeKey: ofRecord, resolvedAt: null })
    .select("agentId dedupeKey recipientId")
    .lean();
  for (const item of items) {
    if (!record.isCurrent(item)) await resolve({ agentId, dedupeKey: item.dedupeKey });
  }
}

async function plan(kind: ReminderKind, id: string, options: SyncOptions) {
  const record = options.gone ? null : await readReminded(kind, id);
  // Before the job is added: it may run at once, and must reopen the item for a task's new assignee.
  await resolveOutdated(`${kind}:${id}:`, record, options);
  const next = record?.nextAlert(options.after ?? Date.now(), options)?.job ?? null;
  await replaceJob(kind, id, next, options.fromJob);
  return next;
}

/**
 * Returns the planned alert, or null when there is none or planning failed; the reconciler then adds the job.
 * Never rejects. Syncs of one record run one after another, so the last save wins.
 */
export async function sync(
  kind: ReminderKind,
  recordId: AnyId,
  options: SyncOptions = {},
): Promise<ReminderAlertJob | null> {
  const id = String(recordId).toLowerCase();
  if (!isRecordId(id)) return null;
  const name = `${kind}:${id}`;
  const planned = Promise.resolve(chains.get(name))
    .then(() => plan(kind, id, options))
    .catch((error: unknown) => {
      log.error(name, error);
      return null;
    });
  chains.set(name, planned);
  const next = await planned;
  if (chains.get(name) === planned) chains.delete(name);
  return next;
}

export function syncSoon(kind: ReminderKind, id: AnyId, options?: SyncOptions): void {
  void sync(kind, id, options);
}

/** For a process that stops: resolves when the syncs under way have ended. */
export async function syncsFinished(): Promise<void> {
  await Promise.all(chains.values());
}
