/** A customer's conversation with our support staff. */
import type { PersonType } from "./account.ts";
import type { Owned, Priority, Timestamps } from "./workspace.ts";

export const TICKET_CATEGORIES = [
  "payroll",
  "rti_fps",
  "pension",
  "tax_nic",
  "employees",
  "companies",
  "documents",
  "hmrc",
  "billing",
  "account",
  "feature_request",
  "technical",
  "other",
] as const;

/**
 * "open": new or reopened. "pending": the customer has answered the staff. "answered": the staff
 * has answered and waits for the customer.
 */
export const TICKET_STATUSES = ["open", "pending", "answered", "closed"] as const;
/** The statuses that a customer may set. */
export const CUSTOMER_STATUSES = ["open", "closed"] as const;

/** A longer subject is cut; a longer description or reply is refused. */
export const TICKET_LIMITS = {
  subject: 200,
  description: 10_000,
  message: 5_000,
  replies: 500,
} as const;
export const MAX_ATTACHMENTS = 10;

export type TicketCategory = (typeof TICKET_CATEGORIES)[number];
export type TicketStatus = (typeof TICKET_STATUSES)[number];
export type CustomerStatus = (typeof CUSTOMER_STATUSES)[number];

/** A copy of the file's details, which stays readable after the file is deleted. */
export interface TicketAttachment<Id = string> {
  fileId: Id;
  name: string;
  size: number;
  mime: string;
}

/** How far the notice and the mail about a staff answer have got. */
export interface ReplyDelivery<Instant = string> {
  state: "pending" | "sending" | "done";
  claimedAt?: Instant;
  at?: Instant;
  notified?: boolean;
  email?: "sent" | "failed" | "skipped";
}

export interface TicketReply<Id = string, Instant = string> extends Timestamps<Instant> {
  _id: Id;
  message: string;
  authorId: Id;
  authorType: PersonType | "support";
  authorName: string;
  isStaff: boolean;
  attachments: TicketAttachment<Id>[];
  /** Staff answers only: the administrator who wrote it. */
  adminName?: string;
  /** Staff answers only. */
  delivery?: ReplyDelivery<Instant>;
}

export interface SupportTicket<Id = string, Instant = string>
  extends Required<Owned<Id>>, Timestamps<Instant> {
  _id: Id;
  ownerEmail: string;
  /** The tenant. */
  agentId: Id;
  /** Such as "TKT-2026-0001"; unique within the tenant. */
  ticketNo: string;
  subject: string;
  description: string;
  category: TicketCategory;
  priority: Priority;
  status: TicketStatus;
  attachments: TicketAttachment<Id>[];
  /** Oldest first; only ever appended. */
  replies: TicketReply<Id, Instant>[];
  lastReplyAt: Instant | null;
  closedAt: Instant | null;
  /** The customer's or an administrator's id. */
  closedBy?: Id | null;
  /** When the customer last created, answered or reopened the ticket. */
  lastCustomerAt?: Instant;
  staffSeenAt?: Instant | null;
  assignedTo?: { id: Id; name: string } | null;
}

/** A staff answer has no `authorId`: customers never learn which administrator wrote it. */
export interface TicketReplyView extends Omit<TicketReply, "adminName" | "delivery" | "authorId"> {
  authorId?: string;
}

export interface TicketView extends Omit<
  SupportTicket,
  "staffSeenAt" | "assignedTo" | "lastCustomerAt" | "closedBy" | "replies"
> {
  replies: TicketReplyView[];
}
