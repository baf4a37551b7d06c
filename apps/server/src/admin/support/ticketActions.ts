/** What administrators do to a ticket. */
import { ROLES } from "@quorvex/contracts/api/admin/shared";
import type { TicketStatus } from "@quorvex/contracts/supportTicket";
import { CHANNEL } from "../../office/inbox/supportDelivery.ts";
import {
  appendStaffReply,
  setAssignee,
  setStatusAsStaff,
  type StaffMember,
} from "../../office/support/staffWrites.ts";
import { messageOf } from "../../platform/log.ts";
import { AdminSupportNotes } from "../../records/admin/adminSupportNotes.ts";
import { type AdminUser, AdminUsers } from "../../records/admin/adminUsers.ts";
import { type SupportTicket, SupportTickets } from "../../records/office/supportTickets.ts";
import { ApiError } from "../pipeline/ApiError.ts";
import { logger } from "../pipeline/logger.ts";
import * as redis from "../pipeline/redis.ts";

/**
 * The assignee list and the check in findAssignee share this filter, so an administrator offered
 * in the list passes the check for as long as the role and status stay the same.
 */
const ASSIGNABLE = { role: { $in: [ROLES.ADMIN, ROLES.SUPER_ADMIN] }, status: "active" as const };

/**
 * Serves reads and writes alike: a write that returns null because the ticket vanished after the
 * first read ends in the same not-found error.
 */
export function found<Ticket>(ticket: Ticket | null): Ticket {
  if (!ticket) throw ApiError.notFound("Ticket not found", "NOT_FOUND");
  return ticket;
}

export async function findTicket(id: string): Promise<SupportTicket> {
  return found(await SupportTickets.findById(id).lean());
}

/**
 * An empty name counts as missing, because `||` falls through to the email and then to "Admin".
 */
function asStaff({ _id, name, email }: AdminUser): StaffMember {
  return { id: _id, name: name || email || "Admin" };
}

/** Asks the worker to deliver now. Never throws: the worker's minute job covers a lost signal. */
async function signalDelivery(ticketId: string): Promise<void> {
  try {
    await (await redis.ready())?.publish(CHANNEL, ticketId);
  } catch (error) {
    logger.warn(`[support] delivery signal: ${messageOf(error)}`);
  }
}

export async function answerTicket(
  id: string,
  answer: { message: string; status: TicketStatus },
  admin: AdminUser,
) {
  const answered = await appendStaffReply(id, answer, asStaff(admin));
  // A null result is taken as missing or closed. The extra lookup tells them apart: a missing
  // ticket throws inside found, and one that exists is reported as closed.
  if (!answered) {
    found(await SupportTickets.exists({ _id: id }));
    throw ApiError.conflict("The ticket is closed — reopen it first", "TICKET_CLOSED");
  }
  // Not awaited, because the reply is already stored and the response need not wait for Redis. The
  // function catches its own errors, so no rejection is left unhandled.
  void signalDelivery(String(answered.ticket._id));
  return answered;
}

/** Of two simultaneous changes the later write wins. */
export async function changeStatus(id: string, status: TicketStatus, admin: AdminUser) {
  const before = await findTicket(id);
  // Nothing is written when the status is already right, and the same object serves as both sides.
  if (before.status === status) return { before, after: before };
  return { before, after: found(await setStatusAsStaff(id, status, asStaff(admin))) };
}

export function listAssignees() {
  return AdminUsers.find(ASSIGNABLE).select("name email role").sort({ name: 1 }).lean();
}

async function findAssignee(adminId: string): Promise<StaffMember> {
  const admin = await AdminUsers.findOne({ _id: adminId, ...ASSIGNABLE }).lean();
  if (!admin) {
    throw ApiError.badRequest("Assignee: an active admin or super admin", "INVALID_ASSIGNEE");
  }
  return asStaff(admin);
}

export async function assignTicket(id: string, adminId: string | null) {
  // The ticket is looked up before the assignee, so a missing ticket is reported first. A null or
  // empty adminId clears the assignment.
  const before = await findTicket(id);
  const assignee = adminId ? await findAssignee(adminId) : null;
  return { before, after: found(await setAssignee(id, assignee)) };
}

export async function noteOnTicket(id: string, text: string, admin: AdminUser) {
  // The note takes its ticketId from the found record, not from the text in the request.
  const { _id: ticketId } = found(await SupportTickets.exists({ _id: id }));
  const { id: authorId, name: authorName } = asStaff(admin);
  return (await AdminSupportNotes.create({ ticketId, text, authorId, authorName })).toObject();
}
