/** Limits for each person, counted in the database so that they hold across all API processes. */
import type { Actor } from "../../core/audit/actor.ts";
import { settings } from "../../platform/settings.ts";
import { SupportTickets } from "../../records/office/supportTickets.ts";

const HOUR_MS = 3_600_000;
const TEN_MINUTES_MS = 600_000;

export async function mayOpenTicket({ agentId, ownerId }: Actor): Promise<boolean> {
  const createdAt = { $gte: new Date(Date.now() - HOUR_MS) };
  const opened = await SupportTickets.countDocuments({ agentId, ownerId, createdAt });
  return opened < settings().SUPPORT_TICKETS_PER_HOUR;
}

async function repliesLast10Min({ agentId, ownerId }: Actor): Promise<number> {
  const recent = { $gte: new Date(Date.now() - TEN_MINUTES_MS) };
  const [result] = await SupportTickets.aggregate<{ count: number }>([
    { $match: { agentId, lastReplyAt: recent } },
    { $unwind: "$replies" },
    { $match: { "replies.authorId": ownerId, "replies.createdAt": recent } },
    { $count: "count" },
  ]);
  return result?.count ?? 0;
}

export async function mayReply(actor: Actor): Promise<boolean> {
  return (await repliesLast10Min(actor)) < settings().SUPPORT_REPLIES_PER_10MIN;
}
