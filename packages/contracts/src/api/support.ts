/** The customer's side of support tickets. */
import type { CustomerStatus, TicketCategory, TicketStatus, TicketView } from "../supportTicket.ts";
import type { Priority } from "../workspace.ts";
import { route, type SentOnce, type Success } from "./route.ts";

/** Files that were uploaded to the pool "support". */
export type AttachmentInput = ({ fileId: string } | string)[];

export interface NewTicket {
  subject: string;
  description: string;
  category?: TicketCategory;
  priority?: Priority;
  attachments?: AttachmentInput;
}

type OneTicket = Success<TicketView>;

export const supportApi = {
  list: route("GET", "/support/tickets").typed<{
    query: { status?: TicketStatus; category?: TicketCategory; search?: string };
    response: Success<{ tickets: TicketView[]; count: number }>;
  }>(),
  create: route("POST", "/support/tickets").typed<{
    body: NewTicket & SentOnce;
    response: OneTicket;
  }>(),
  get: route("GET", "/support/tickets/:id").typed<{ response: OneTicket }>(),
  reply: route("POST", "/support/tickets/:id/reply").typed<{
    body: SentOnce & { message: string; attachments?: AttachmentInput };
    response: OneTicket;
  }>(),
  changeStatus: route("PATCH", "/support/tickets/:id/status").typed<{
    body: { status: CustomerStatus; reason?: string };
    response: OneTicket & { unchanged?: true };
  }>(),
};
