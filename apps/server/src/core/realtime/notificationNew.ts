/** Signals a new or escalated inbox item to the people who see it. */
import { logFor } from "../../platform/log.ts";
import { type AnyId, isSameId } from "../../platform/database/recordId.ts";
import { Teams } from "../../records/accounts/teams.ts";
import { type Notification, Notifications } from "../../records/core/notifications.ts";
import { Companies } from "../../records/workforce/companies.ts";
import { notificationRooms } from "./rooms.ts";
import { toRooms } from "./toRooms.ts";

async function roomsFor(item: Notification): Promise<string[]> {
  const { audience, agentId, companyId, recipientId, recipientType } = item;
  if (audience === "company") {
    // After a transfer the company's team member works for another agent.
    const company =
      companyId && (await Companies.findOne({ _id: companyId, agentId }).select("teamID").lean());
    return notificationRooms(item, company);
  }
  const mayBeMember = recipientId !== null && !isSameId(recipientId, agentId);
  const recipientIsTeam =
    recipientType === "team" ||
    (mayBeMember && (await Teams.exists({ _id: recipientId })) !== null);
  return notificationRooms(item, null, { recipientIsTeam });
}

/** False when the item is resolved or missing. Never rejects. */
export async function notificationNew(
  agentId: AnyId,
  dedupeKey: string,
  send = toRooms,
): Promise<boolean> {
  try {
    const item = await Notifications.findOne({ agentId, dedupeKey, resolvedAt: null })
      .select("seq agentId audience recipientId recipientType companyId")
      .lean();
    if (!item) return false;
    const payload = { item: { _id: item._id, seq: item.seq ?? 1 } };
    return await send(await roomsFor(item), "notification:new", payload);
  } catch (error) {
    logFor("realtime.notificationNew").error(dedupeKey, error);
    return false;
  }
}
