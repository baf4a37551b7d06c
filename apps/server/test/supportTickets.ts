import { Types } from "mongoose";
import {
  type SupportTicket,
  SupportTickets,
  type TicketReply,
} from "../src/records/office/supportTickets.ts";

/** An agent's ticket with one staff answer for each delivery state, as the admin panel stores them. */
export function answeredTicket(
  agentId: Types.ObjectId,
  deliveries: readonly TicketReply["delivery"][],
  fields: Partial<SupportTicket> = {},
) {
  const staff = { authorId: new Types.ObjectId(), authorType: "support", isStaff: true } as const;
  return SupportTickets.create({
    agentId,
    ownerId: agentId,
    ownerType: "agent",
    subject: "A payslip is missing",
    description: "Since Friday.",
    replies: deliveries.map((delivery) => ({ ...staff, message: "It is back.", delivery })),
    ...fields,
  });
}
