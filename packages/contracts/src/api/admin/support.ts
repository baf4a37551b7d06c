/** Every customer's support tickets. */
import type { PersonType } from "../../account.ts";
import type { SupportTicket, TicketStatus } from "../../supportTicket.ts";
import { type PageQuery, route, type Success } from "../route.ts";
import type { AccountType } from "./companies.ts";
import type { AdminView, PageMeta } from "./shared.ts";

export const MAX_NOTE = 2_000;

export interface SupportSummary {
  /** Not closed, and the customer has written since an administrator last opened the ticket. */
  unread: number;
  /** Open or pending. */
  awaiting: number;
  /** Not closed. */
  open: number;
  total: number;
}

export interface TicketQuery extends PageQuery {
  status?: string;
  priority?: string;
  agentId?: string;
  /** "none", "me" or an administrator's id. */
  assignee?: string;
  /** Days of creation in UTC, as YYYY-MM-DD. Both are included. */
  from?: string;
  to?: string;
  /** "1" or "true", like `waiting`. */
  unread?: string;
  waiting?: string;
  q?: string;
}

/** A row of the list. It has no message text. */
export interface TicketItem<Id = string, Instant = string> extends Omit<
  SupportTicket<Id, Instant>,
  "description" | "attachments" | "replies" | "closedAt" | "closedBy"
> {
  replyCount: number;
  /** The files of the first message. */
  attachmentCount: number;
  accountName: string | null;
  accountType: AccountType | null;
  lastFrom: "staff" | "customer";
  unread: boolean;
}

/** Only administrators see a note. */
export interface SupportNote<Id = string, Instant = string> {
  _id: Id;
  ticketId: Id;
  text: string;
  authorId: Id;
  authorName: string;
  createdAt: Instant;
}

export interface TicketDetail {
  ticket: SupportTicket;
  /** Null when the account no longer exists. */
  account: {
    id: string;
    type: AccountType | null;
    name: string | null;
    email: string | null;
    phone: string | null;
    status: string;
    /** The account's self company. */
    companyId: string | null;
    ticketCount: number;
  } | null;
  /** The person who opened the ticket. `status` is "deleted" when they no longer exist. */
  owner: {
    id: string;
    type: PersonType;
    name: string | null;
    email: string | null;
    status: string;
  };
  notes: SupportNote[];
}

export type Assignee = Pick<AdminView, "_id" | "name" | "email" | "role">;

export const adminSupportApi = {
  summary: route("GET", "/support/summary").typed<{ response: Success<SupportSummary> }>(),
  assignees: route("GET", "/support/assignees").typed<{ response: Success<Assignee[]> }>(),
  list: route("GET", "/support/tickets").typed<{
    query: TicketQuery;
    response: Success<PageMeta & { items: TicketItem[] }>;
  }>(),
  get: route("GET", "/support/tickets/:id").typed<{ response: Success<TicketDetail> }>(),
  markSeen: route("POST", "/support/tickets/:id/seen").typed<{
    response: Success<{ seen: true }>;
  }>(),
  /** 201. `status` is the ticket's state afterwards: "answered" by default. */
  reply: route("POST", "/support/tickets/:id/replies").typed<{
    body: { message: string; status?: TicketStatus };
    response: Success<SupportTicket>;
  }>(),
  setStatus: route("PATCH", "/support/tickets/:id/status").typed<{
    body: { status: TicketStatus };
    response: Success<SupportTicket>;
  }>(),
  assign: route("PATCH", "/support/tickets/:id/assignee").typed<{
    body: { adminId: string | null };
    response: Success<SupportTicket>;
  }>(),
  /** 201. */
  addNote: route("POST", "/support/tickets/:id/notes").typed<{
    body: { text: string };
    response: Success<SupportNote>;
  }>(),
};
