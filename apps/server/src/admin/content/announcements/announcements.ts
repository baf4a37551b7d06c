/** The only writer of announcements. The main API decides on every read who sees which. */
import type { AnnouncementState } from "@quorvex/contracts/api/admin/announcements";
import { DAY_MS } from "@quorvex/rules/reminders/londonTime";
import type { Types } from "mongoose";
import { publish, WINDOW_DAYS } from "../../../office/announcements/announcements.ts";
import { AnnouncementReads } from "../../../records/office/announcementReads.ts";
import { type Announcement, Announcements } from "../../../records/office/announcements.ts";
import { accountNames } from "../../accountNames.ts";
import { countBy } from "../../../platform/countBy.ts";
import { ApiError } from "../../pipeline/ApiError.ts";
import { requireDatabase } from "../../pipeline/database.ts";
import { logger } from "../../pipeline/logger.ts";
import * as redis from "../../pipeline/redis.ts";
import { type Draft, normalise } from "./announcementRules.ts";
import { audienceSizes } from "./audience.ts";

/** True when the signal was handed to a connected Redis client. */
async function signalDesktops(announcement: Announcement): Promise<boolean> {
  const client = await redis.ready();
  if (client?.status === "ready") return publish(announcement);
  if (client) logger.warn("[announcements] live send failed: Redis is not connected");
  return false;
}

/** Stores first, so that a desktop that reacts to the signal at once finds the record. */
export async function create(draft: Draft, createdBy: Types.ObjectId) {
  const fields = await normalise(draft, new Date());
  const announcement = (await Announcements.create({ ...fields, createdBy })).toObject();
  return { ...announcement, live: await signalDesktops(announcement) };
}

export function stateOf(
  { cancelledAt, expiresAt, createdAt }: Announcement,
  now: Date,
): AnnouncementState {
  if (cancelledAt) return "cancelled";
  const isTooOld = now.getTime() - createdAt.getTime() > WINDOW_DAYS * DAY_MS;
  return isTooOld || (expiresAt && expiresAt <= now) ? "ended" : "open";
}

/** The number of reads is the same however many announcements there are. */
export async function list(limit: number) {
  requireDatabase();
  const records = await Announcements.find().sort({ createdAt: -1, _id: -1 }).limit(limit).lean();
  if (records.length === 0) return [];
  const ids = records.map(({ _id }) => _id);
  const accountIds = records.flatMap(({ target }) => target.agentId ?? []);
  const [readsOf, names, audienceSize] = await Promise.all([
    countBy(AnnouncementReads, { announcementId: { $in: ids } }, "announcementId"),
    accountNames(accountIds),
    audienceSizes(accountIds),
  ]);
  const now = new Date();
  return records.map((record) => {
    const [read, audience] = [readsOf(record._id), audienceSize(record.target)];
    return {
      ...record,
      targetName: names.get(String(record.target.agentId)) ?? null,
      state: stateOf(record, now),
      read,
      audience,
      // A read stays counted when its reader leaves the audience.
      readRate: audience === 0 ? 0 : Math.min(read / audience, 1),
    };
  });
}

/** Idempotent. No signal is sent: a desktop drops the announcement at its next read. */
export async function cancel(id: string): Promise<{ after: Announcement; changed: boolean }> {
  const { modifiedCount } = await Announcements.updateOne(
    { _id: id, cancelledAt: null },
    { cancelledAt: new Date() },
  );
  const after = await Announcements.findById(id).lean();
  if (!after) throw ApiError.notFound("Announcement not found", "NOT_FOUND");
  return { after, changed: modifiedCount > 0 };
}
