/** The customer's reads and writes of support tickets. */
import type { CustomerStatus } from "@quorvex/contracts/supportTicket";
import { Types } from "mongoose";
import { type Actor, ownerFieldsOf } from "../../core/audit/actor.ts";
import { isDuplicateKey } from "../../platform/database/connection.ts";
import { isRecordId } from "../../platform/database/recordId.ts";
import {
  type SupportTicket,
  SupportTickets,
  type TicketReply,
} from "../../records/office/supportTickets.ts";
import { scopeOf } from "../shared/ownScope.ts";

const MAX_NUMBER_ATTEMPTS = 100;

/** Not `lean`: a ticket from elsewhere may lack its lists, and the schema adds them. */
export async function findTicket(actor: Actor, id: string): Promise<SupportTicket | null> {
  const ticket = isRecordId(id) && (await SupportTickets.findOne({ _id: id, ...scopeOf(actor) }));
  return ticket ? ticket.toObject() : null;
}

function publicReply({ adminName: _name, delivery: _delivery, authorId, ...reply }: TicketReply) {
  return reply.isStaff ? reply : { ...reply, authorId };
}

/** What a customer sees: nothing about which administrator read, answered, closed or handles the ticket. */
export function publicView(ticket: SupportTicket) {
  const {
    staffSeenAt: _staffSeenAt,
    assignedTo: _assignedTo,
    lastCustomerAt: _lastCustomerAt,
    closedBy: _closedBy,
    ...view
  } = ticket;
  return { ...view, replies: ticket.replies.map(publicReply) };
}

/** Numbers run for each tenant and calendar year. `skip` passes over numbers that were taken meanwhile. */
async function ticketNumbers(agentId: Types.ObjectId): Promise<(skip: number) => string> {
  const year = new Date().getFullYear();
  const createdAt = { $gte: new Date(Date.UTC(year, 0)), $lt: new Date(Date.UTC(year + 1, 0)) };
  const count = await SupportTickets.countDocuments({ agentId, createdAt });
  return (skip) => `TKT-${year}-${String(count + 1 + skip).padStart(4, "0")}`;
}

type TicketContent = Pick<
  SupportTicket,
  "_id" | "subject" | "description" | "category" | "priority" | "attachments"
>;

/** The unique index refuses a number that a simultaneous request took; the next number is tried then. */
export async function openTicket(actor: Actor, content: TicketContent): Promise<SupportTicket> {
  const generateTicketNo = await ticketNumbers(actor.agentId);
  for (let attempt = 0; ; attempt += 1) {
    try {
      const ticket = await SupportTickets.create({
        ...ownerFieldsOf(actor),
        ownerEmail: actor.ownerEmail,
        ticketNo: generateTicketNo(attempt),
        ...content,
        lastCustomerAt: new Date(),
      });
      return ticket.toObject();
    } catch (error) {
      if (!isDuplicateKey(error) || attempt >= MAX_NUMBER_ATTEMPTS) throw error;
      // The same send can be under way in another request.
      if (await SupportTickets.exists({ _id: content._id })) throw error;
    }
  }
}

/**
 * Appends a customer's reply and turns "answered" into "pending", in one atomic write. Null if the ticket is closed or
 * has the reply by then.
 */
export async function appendReply(
  actor: Actor,
  ticketId: Types.ObjectId,
  content: Pick<TicketReply, "_id" | "message" | "attachments">,
): Promise<SupportTicket | null> {
  const now = new Date();
  // Mongoose doesn't cast a pipeline update, so the reply must already be in its stored form.
  const reply: TicketReply = {
    ...content,
    authorId: actor.ownerId,
    authorType: actor.ownerType,
    authorName: actor.ownerName,
    isStaff: false,
    createdAt: now,
    updatedAt: now,
  };
  const changes = {
    // Without `$literal`, a text that begins with "$" would be read as a field path.
    replies: { $concatArrays: [{ $ifNull: ["$replies", []] }, { $literal: [reply] }] },
    status: { $cond: [{ $eq: ["$status", "answered"] }, "pending", "$status"] },
    lastReplyAt: now,
    lastCustomerAt: now,
    updatedAt: now,
  };
  const ticket = await SupportTickets.findOneAndUpdate(
    { _id: ticketId, status: { $ne: "closed" }, "replies._id": { $ne: content._id } },
    [{ $set: changes }],
    { updatePipeline: true, timestamps: false, returnDocument: "after" },
  );
  return ticket?.toObject() ?? null;
}

export async function setStatus(
  actor: Actor,
  ticketId: Types.ObjectId,
  status: CustomerStatus,
): Promise<SupportTicket> {
  const now = new Date();
  const changes =
    status === "closed"
      ? { status, closedAt: now, closedBy: actor.ownerId }
      : { status, closedAt: null, closedBy: null, lastCustomerAt: now };
  const after = { returnDocument: "after" } as const;
  const ticket = await SupportTickets.findByIdAndUpdate(
    ticketId,
    { $set: changes },
    after,
  ).orFail();
  return ticket.toObject();
}
