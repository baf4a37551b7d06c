/**
 * Delivers each answer of the support staff once, as an inbox item and an e-mail. The admin panel only stores
 * the answer as "pending" and signals on `CHANNEL`; the minute job covers signals that the worker missed.
 */
import type { ReplyDelivery } from "@quorvex/contracts/supportTicket";
import type { Redis } from "ioredis";
import { sendSystem } from "../../core/mail/mailService.ts";
import { raise } from "../../core/notifications/notify.ts";
import { codeOf, logFor } from "../../platform/log.ts";
import { Teams } from "../../records/accounts/teams.ts";
import { Users } from "../../records/accounts/users.ts";
import {
  type SupportTicket,
  SupportTickets,
  type TicketReply,
} from "../../records/office/supportTickets.ts";
import { Employees } from "../../records/workforce/employees.ts";

const log = logFor("supportDelivery");

export const CHANNEL = "quorvex:support-deliver";
/** A claim this old was left by a worker that stopped. */
const STALE_MS = 10 * 60_000;
const FIELDS =
  "agentId ownerId ownerType ownerEmail ticketNo subject status " +
  "replies._id replies.isStaff replies.message replies.delivery";

type Delivery = ReplyDelivery<Date>;

/** Matches a staff answer that no process is delivering. */
function waiting(now: number) {
  const abandoned = {
    "delivery.state": "sending",
    "delivery.claimedAt": { $lt: new Date(now - STALE_MS) },
  };
  return { isStaff: true, $or: [{ "delivery.state": "pending" }, abandoned] };
}

/** Delivery is not activity: the ticket's update time, which orders the desktop's list, stays. */
async function updateReply(ticket: SupportTicket, match: object, fields: Record<string, unknown>) {
  const paths = Object.entries(fields).map(
    ([path, value]) => [`replies.$.${path}`, value] as const,
  );
  const { matchedCount } = await SupportTickets.updateOne(
    { _id: ticket._id, replies: { $elemMatch: match } },
    { $set: Object.fromEntries(paths) },
    { timestamps: false },
  );
  return matchedCount > 0;
}

async function notifyOwner(ticket: SupportTicket, reply: TicketReply): Promise<boolean> {
  const { ok } = await raise({
    agentId: ticket.agentId,
    audience: "user",
    recipientId: ticket.ownerId,
    recipientType: ticket.ownerType,
    channel: "support.reply",
    code: "supportReply",
    params: { ticketNo: ticket.ticketNo ?? "", subject: ticket.subject.slice(0, 120) },
    link: `/support?ticket=${String(ticket._id)}`,
    dedupeKey: `support.reply:${String(ticket._id)}:${String(reply._id)}`,
    ttlDays: 60,
  });
  return ok;
}

/** The owner's address of today, not the one stored when the ticket was opened. */
async function contactOf({ ownerId, ownerType, ownerEmail }: SupportTicket) {
  if (ownerType !== "team") {
    const owner = await Users.findById(ownerId).select("email firstName").lean();
    return { to: owner?.email || ownerEmail, firstName: owner?.firstName };
  }
  const member = await Teams.findById(ownerId).select("email employeeId status").lean();
  if (!member) return { to: ownerEmail };
  if (member.status === "removed") return {};
  const employee = await Employees.findById(member.employeeId).select("firstName").lean();
  return { to: member.email, firstName: employee?.firstName };
}

async function mailOwner(ticket: SupportTicket, reply: TicketReply): Promise<Delivery["email"]> {
  if (reply.delivery?.email === "sent") return "sent";
  const { to, firstName = "" } = await contactOf(ticket);
  if (!to) return "skipped";
  const id = String(ticket._id);
  try {
    await sendSystem({
      template: "support-reply",
      to,
      vars: {
        firstName,
        ticketNo: ticket.ticketNo || id.slice(-6),
        subject: ticket.subject,
        message: reply.message,
        closed: ticket.status === "closed",
      },
      account: { model: ticket.ownerType === "team" ? "Teams" : "Users", id: ticket.ownerId },
      source: "support.reply",
    });
  } catch (error) {
    log.error(`mail for ticket ${id} not sent: ${codeOf(error)}`);
    return "failed";
  }
  // At once, so that a crash before the end of the delivery can't send the mail twice.
  await updateReply(ticket, { _id: reply._id }, { "delivery.email": "sent" }).catch(
    (error: unknown) => log.error(`ticket ${id}: mail mark not saved:`, error),
  );
  return "sent";
}

/** False when the answer is not waiting, or another pass has claimed it. */
async function deliver(ticket: SupportTicket, reply: TicketReply, now: number): Promise<boolean> {
  if (!reply.delivery || reply.delivery.state === "done") return false;
  const claim = { "delivery.state": "sending", "delivery.claimedAt": new Date() };
  if (!(await updateReply(ticket, { _id: reply._id, ...waiting(now) }, claim))) return false;
  const notified = await notifyOwner(ticket, reply);
  const email = await mailOwner(ticket, reply);
  const delivery: Delivery = { state: "done", at: new Date(), notified, email };
  await updateReply(ticket, { _id: reply._id }, { delivery });
  return true;
}

/** An answer whose delivery throws stays claimed, and is taken again once the claim is stale. */
export async function deliverPending({ limit = 50, now = Date.now() } = {}) {
  const tickets = await SupportTickets.find({
    "replies.delivery.state": { $in: ["pending", "sending"] },
    replies: { $elemMatch: waiting(now) },
  })
    .select(FIELDS)
    .limit(limit)
    .lean();
  const counts = { delivered: 0, failed: 0 };
  for (const ticket of tickets) {
    for (const reply of ticket.replies) {
      try {
        if (await deliver(ticket, reply, now)) counts.delivered += 1;
      } catch (error) {
        counts.failed += 1;
        log.error(`ticket ${String(ticket._id)} answer ${String(reply._id)}:`, error);
      }
    }
  }
  return counts;
}

let passes: Promise<void> | undefined;
let isPassWanted = false;

async function runPasses(): Promise<void> {
  while (isPassWanted) {
    isPassWanted = false;
    try {
      const counts = await deliverPending();
      if (counts.delivered + counts.failed > 0) log.info(`now ${JSON.stringify(counts)}`);
    } catch (error) {
      log.error("immediate pass:", error);
    }
  }
  passes = undefined;
}

/** Signals that arrive during a pass collapse into one more pass. */
export function kick(): Promise<void> {
  isPassWanted = true;
  passes ??= runPasses();
  return passes;
}

/** `connection` is used only for subscribing. Returns the function that stops listening and ends the pass. */
export function listen(connection: Redis): () => Promise<void> {
  connection.on("message", (channel: string) => {
    if (channel === CHANNEL) void kick();
  });
  connection.subscribe(CHANNEL).catch((error: unknown) => log.error("subscribe:", error));
  return async () => {
    connection.disconnect();
    await passes;
  };
}
