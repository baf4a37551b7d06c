/** When a notification gets no push. It stays in the inbox, and its live event has gone out. */
import { SECURITY_TYPES } from "../../core/notifications/pushTexts.ts";
import {
  type MobileNotification,
  MobileNotifications,
} from "../../records/phone/mobileNotifications.ts";
import { MobilePushLogs } from "../../records/phone/mobilePushLogs.ts";
import { isOnline } from "./onlineMarker.ts";

const CHAT_COLLAPSE_MS = 60_000;
const RATES = [
  { windowMs: 10 * 60_000, max: 30 },
  { windowMs: 24 * 3_600_000, max: 200 },
];

export type Skip = "skipped_rate" | "skipped_online" | "skipped_collapse";

const inLast = (ms: number) => ({ createdAt: { $gte: new Date(Date.now() - ms) } });

async function overRate({ accountId }: MobileNotification): Promise<boolean> {
  const over = RATES.map(
    async ({ windowMs, max }) =>
      (await MobileNotifications.countDocuments({ accountId, ...inLast(windowMs) })) > max,
  );
  return (await Promise.all(over)).includes(true);
}

/** Only a push that was really sent holds the next one back. */
async function recentChatPushSent({ _id, accountId, refId }: MobileNotification): Promise<boolean> {
  if (!refId) return false;
  const others = await MobileNotifications.distinct("_id", {
    accountId,
    type: "chat_message",
    refId,
    _id: { $ne: _id },
    ...inLast(CHAT_COLLAPSE_MS),
  });
  return Boolean(await MobilePushLogs.exists({ notificationId: { $in: others }, result: "sent" }));
}

/** A security warning is never skipped. */
export async function skipOf(notification: MobileNotification): Promise<Skip | null> {
  if (SECURITY_TYPES.has(notification.type)) return null;
  if (await overRate(notification)) return "skipped_rate";
  if (notification.type !== "chat_message") return null;
  if (await isOnline(notification.accountId)) return "skipped_online";
  return (await recentChatPushSent(notification)) ? "skipped_collapse" : null;
}
