/** The announcements that a person may see. The audience always comes from the account, never from a request. */
import { ANNOUNCEMENT_LEVELS, type AnnouncementView } from "@quorvex/contracts/api/announcements";
import { safeLink } from "@quorvex/rules/links/safeLink";
import type { QueryFilter } from "mongoose";
import { announcementRooms, type Identity } from "../../core/realtime/rooms.ts";
import { toRooms } from "../../core/realtime/toRooms.ts";
import { retryDuplicate } from "../../platform/database/connection.ts";
import { isoOrNull } from "../../platform/isoTime.ts";
import { isRecordId } from "../../platform/database/recordId.ts";
import { AnnouncementReads } from "../../records/office/announcementReads.ts";
import { type Announcement, Announcements } from "../../records/office/announcements.ts";
import { notExpired } from "../notExpired.ts";

/** Shown for at most this long after its creation, whatever its end date. */
export const WINDOW_DAYS = 90;
export const LIMIT = 50;

type Filter = QueryFilter<Announcement>;

function visibleQuery({ role, tenantId }: Identity, now: Date): Filter {
  const aimedAtPerson: Filter[] = [
    { "target.kind": "all" },
    { "target.kind": "role", "target.role": role },
    { "target.kind": "agent", "target.agentId": tenantId },
  ];
  return {
    cancelledAt: null,
    createdAt: { $gte: new Date(now.getTime() - WINDOW_DAYS * 86_400_000), $lte: now },
    $and: [notExpired(now), { $or: aimedAtPerson }],
  };
}

/** Applies the limits again: the record may have been written outside this model. */
function view(record: Announcement, read: boolean): AnnouncementView {
  return {
    id: String(record._id),
    title: (record.title ?? "").slice(0, 120),
    body: (record.body ?? "").slice(0, 2_000),
    level: ANNOUNCEMENT_LEVELS.includes(record.level) ? record.level : "info",
    link: safeLink(record.link),
    createdAt: isoOrNull(record.createdAt),
    expiresAt: isoOrNull(record.expiresAt),
    read,
  };
}

export async function listFor(identity: Identity, now = new Date()): Promise<AnnouncementView[]> {
  const newest = (filter: Filter) =>
    Announcements.find({ ...visibleQuery(identity, now), ...filter })
      .sort({ createdAt: -1, _id: -1 })
      .limit(LIMIT)
      .lean();
  // An urgent announcement stays in the list behind any number of newer ones, so that its strip can show.
  const found = (await Promise.all([newest({}), newest({ level: "urgent" })])).flat();
  // The urgent ones that the first list lacks are older than all of it, so the order is kept.
  const records = [...new Map(found.map((record) => [String(record._id), record])).values()];
  if (records.length === 0) return [];
  const marked = await AnnouncementReads.distinct("announcementId", {
    userId: identity.userId,
    announcementId: { $in: records.map(({ _id }) => _id) },
  });
  const readIds = new Set(marked.map(String));
  return records.map((record) => view(record, readIds.has(String(record._id))));
}

/** False when the person can't see the announcement now. A repeated mark keeps the first one's time. */
export async function markRead(identity: Identity, id: string, now = new Date()): Promise<boolean> {
  if (!isRecordId(id)) return false;
  if (!(await Announcements.exists({ _id: id, ...visibleQuery(identity, now) }))) return false;
  const { userId, role, tenantId } = identity;
  await retryDuplicate(() =>
    AnnouncementReads.updateOne(
      { announcementId: id, userId },
      { $setOnInsert: { role, tenantId, readAt: now } },
      { upsert: true },
    ),
  );
  return true;
}

/** Sends only the id: the desktop then reads the list, which checks the audience again. */
export async function publish(
  record: Pick<Announcement, "_id" | "target" | "cancelledAt" | "expiresAt">,
): Promise<boolean> {
  if (record.cancelledAt || (record.expiresAt && record.expiresAt <= new Date())) return false;
  return toRooms(announcementRooms(record), "announcement:new", { id: record._id });
}
