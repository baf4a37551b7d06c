/** The support staff's writes to a ticket. Each gives null when no ticket matched. */
import type { TicketStatus } from "@quorvex/contracts/supportTicket";
import { Types } from "mongoose";
import {
  type SupportTicket,
  SupportTickets,
  type TicketReply,
} from "../../records/office/supportTickets.ts";

/** The only author that a customer sees on a staff answer. */
export const STAFF_NAME = "Quorvex Support";

export type StaffMember = NonNullable<SupportTicket["assignedTo"]>;

const AFTER = { returnDocument: "after" } as const;

function closeSet(status: TicketStatus, by: StaffMember, now: Date) {
  return status === "closed"
    ? { status, closedAt: now, closedBy: by.id }
    : { status, closedAt: null, closedBy: null };
}

/** One conditional update, so an answer never lands on a ticket that the customer has just closed. */
export async function appendStaffReply(
  ticketId: string,
  { message, status }: { message: string; status: TicketStatus },
  by: StaffMember,
): Promise<{ ticket: SupportTicket; reply: TicketReply } | null> {
  const now = new Date();
  const reply: TicketReply = {
    _id: new Types.ObjectId(),
    message,
    authorId: by.id,
    authorType: "support",
    authorName: STAFF_NAME,
    isStaff: true,
    attachments: [],
    adminName: by.name,
    delivery: { state: "pending" },
    createdAt: now,
    updatedAt: now,
  };
  const ticket = await SupportTickets.findOneAndUpdate(
    { _id: ticketId, status: { $ne: "closed" } },
    {
      $push: { replies: reply },
      $set: { ...closeSet(status, by, now), lastReplyAt: now, staffSeenAt: now, updatedAt: now },
    },
    { ...AFTER, timestamps: false },
  ).lean();
  return ticket && { ticket, reply };
}

export function setStatusAsStaff(
  ticketId: string,
  status: TicketStatus,
  by: StaffMember,
): Promise<SupportTicket | null> {
  const changes = { $set: closeSet(status, by, new Date()) };
  return SupportTickets.findByIdAndUpdate(ticketId, changes, AFTER).lean();
}

export function setAssignee(
  ticketId: string,
  assignedTo: StaffMember | null,
): Promise<SupportTicket | null> {
  return SupportTickets.findByIdAndUpdate(ticketId, { $set: { assignedTo } }, AFTER).lean();
}

/** Leaves `updatedAt` alone: it orders the lists, and reading a ticket is not activity. */
export function markSeen(ticketId: string): Promise<Pick<SupportTicket, "_id"> | null> {
  const changes = { $set: { staffSeenAt: new Date() } };
  return SupportTickets.findByIdAndUpdate(ticketId, changes, { timestamps: false })
    .select("_id")
    .lean();
}
