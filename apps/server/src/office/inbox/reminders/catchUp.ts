/** Writes the alerts of the last 24 hours whose job was lost, and resolves the items of records that are gone. */
import type { ReminderKind } from "@quorvex/contracts/queueJobs";
import { resolve } from "../../../core/notifications/notify.ts";
import { groupBy } from "../../../platform/groupBy.ts";
import { logFor } from "../../../platform/log.ts";
import { type AnyId, isRecordId } from "../../../platform/database/recordId.ts";
import { Notifications } from "../../../records/core/notifications.ts";
import { type Alert, KINDS, type Reminded, type ReminderItem, SOURCES } from "./reminderSources.ts";

/**
 * Compares open inbox items with the records they came from, in both directions. `scanReminders`
 * first resolves items that no longer fit a record, then collects the alerts due now from the
 * three sources and writes those without an open item. Records are streamed and visited one at a
 * time through `forEach`, which logs a failed visit and goes on.
 */
const log = logFor("notif-scan");
const ITEM_FIELDS = "agentId dedupeKey recipientId";

interface DueAlert {
  alert: Alert;
  agentId: AnyId;
}

/** One broken record must not end the run for every tenant. */
async function forEach(
  kind: ReminderKind,
  records: AsyncIterable<Reminded>,
  visit: (record: Reminded) => Promise<void> | void,
): Promise<void> {
  for await (const record of records) {
    try {
      await visit(record);
    } catch (error) {
      log.error(`reminder ${kind}:${record.id}`, error);
    }
  }
}

async function dueAlerts(now: number): Promise<DueAlert[]> {
  const due: DueAlert[] = [];
  for (const kind of KINDS) {
    await forEach(kind, SOURCES[kind].due(now), async (record) => {
      const alerts = record.dueAlerts(now);
      // The tenant is looked up just for records with something due, since for a team member's
      // note it costs a query. Without a tenant the alerts are dropped.
      const agentId = alerts.length > 0 ? await record.agentId() : null;
      if (agentId) due.push(...alerts.map((alert) => ({ alert, agentId })));
    });
  }
  return due;
}

async function writeMissing(due: readonly DueAlert[]): Promise<number> {
  if (due.length === 0) return 0;
  const items = await Notifications.find({
    // The tenants let the read use the unique index.
    agentId: { $in: [...new Set(due.map(({ agentId }) => String(agentId)))] },
    dedupeKey: { $in: due.map(({ alert }) => alert.key) },
    // A resolved item is written again: its record was changed, and changed back.
    resolvedAt: null,
  })
    .select("dedupeKey")
    .lean();
  const open = new Set(items.map(({ dedupeKey }) => dedupeKey));
  let fired = 0;
  for (const { alert } of due) {
    if (open.has(alert.key)) continue;
    const written = await alert.write();
    // An "unchanged" result or a refused write is not counted, and the loop goes on to the next
    // alert.
    if (written.ok && written.state !== "unchanged") fired += 1;
  }
  return fired;
}

async function resolveOutdated(kind: ReminderKind, items: readonly ReminderItem[]): Promise<void> {
  // Keys start with `kind:id:`, so part 1 is the record id. The map begins with all items as
  // outdated, and live records then take out those that still fit. A deleted record is never
  // visited, so its items stay in the map and are resolved below.
  const outdated = groupBy(items, ({ dedupeKey }) => dedupeKey.split(":")[1] ?? "");
  await forEach(kind, SOURCES[kind].byIds([...outdated.keys()].filter(isRecordId)), (record) => {
    if (!record.isLive) return;
    const own = outdated.get(record.id) ?? [];
    outdated.set(
      record.id,
      own.filter((item) => !record.isCurrent(item)),
    );
  });
  for (const { agentId, dedupeKey } of [...outdated.values()].flat()) {
    await resolve({ agentId, dedupeKey });
  }
}

async function cleanUp(): Promise<void> {
  const open = await Notifications.find({
    audience: "user",
    dedupeKey: /^(?:note|event|task):/u,
    resolvedAt: null,
  })
    .select(ITEM_FIELDS)
    .lean();
  for (const kind of KINDS) {
    const items = open.filter(({ dedupeKey }) => dedupeKey.startsWith(`${kind}:`));
    if (items.length > 0) await resolveOutdated(kind, items);
  }
}

export async function scanReminders({ now = Date.now() } = {}): Promise<{ fired: number }> {
  // Must finish before the open items are read. When a task changes hands, its key stays the same:
  // the old assignee's item is resolved here, so the key no longer counts as open and the new
  // assignee's item is written.
  await cleanUp();
  return { fired: await writeMissing(await dueAlerts(now)) };
}
