/*
 * Appends one fixed staff reply to a stored support ticket and sets its status, times and assigned
 * admin in the same update, so that a reader never finds the reply without them.
 */
import type { TicketStatus } from "@quorvex/contracts/supportTicket";
import { Types } from "mongoose";
import { SupportTickets } from "../src/records/office/supportTickets.ts";

/** Stores a staff answer as the admin API does, still waiting for its delivery. */
export async function answerAsStaff(ticketId: string, status: TicketStatus = "answered") {
  // Each call makes a new admin, whose id is returned as a hex string.
  const admin = { id: new Types.ObjectId(), name: "Sam Admin" };
  const answer = {
    message: "Please send it again.",
    authorId: admin.id,
    authorType: "support",
    authorName: "Quorvex Support",
    isStaff: true,
    adminName: admin.name,
    delivery: { state: "pending" },
  };
  const now = new Date();
  await SupportTickets.updateOne(
    { _id: ticketId },
    {
      $push: { replies: answer },
      $set: { status, lastReplyAt: now, staffSeenAt: now, assignedTo: admin },
    },
  );
  return { adminId: admin.id.toHexString() };
}
