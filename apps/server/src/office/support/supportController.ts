/** The customer's side of support. Staff answer through the admin API, and the worker delivers their answers. */
import type { supportApi } from "@quorvex/contracts/api/support";
import {
  CUSTOMER_STATUSES,
  TICKET_LIMITS,
  TICKET_CATEGORIES,
  TICKET_STATUSES,
} from "@quorvex/contracts/supportTicket";
import { PRIORITIES } from "@quorvex/contracts/workspace";
import type { Request } from "express";
import { ACTIONS, type AuditEntry, auditLog } from "../../core/audit/auditLog.ts";
import { Refused } from "../../platform/requests/refused.ts";
import { containing } from "../../platform/database/searchPattern.ts";
import { type SupportTicket, SupportTickets } from "../../records/office/supportTickets.ts";
import { actorHandler, success } from "../shared/actorHandler.ts";
import { oneOf } from "../../platform/oneOf.ts";
import { definedFields } from "../shared/input.ts";
import { scopeOf } from "../shared/ownScope.ts";
import { sentRecordId } from "../shared/sentOnce.ts";
import { resolveAttachments } from "./attachments.ts";
import { mayOpenTicket, mayReply } from "./supportLimits.ts";
import { REFUSALS } from "./supportRefusals.ts";
import { readTickets } from "./ticketList.ts";
import { appendReply, findTicket, openTicket, publicView, setStatus } from "./tickets.ts";
import { trimmed } from "../../platform/requests/texts.ts";

const MAX_LISTED = 500;
const MAX_SEARCH_LENGTH = 100;
const PREVIEW_LENGTH = 80;

const noActor = REFUSALS.unauthorized;

function audit(
  req: Request,
  { _id, ticketNo, subject }: SupportTicket,
  entry: Pick<AuditEntry, "action" | "meta" | "reason">,
): Promise<void> {
  return auditLog({
    ...entry,
    req,
    entity: { type: "SupportTicket", id: _id, name: ticketNo },
    meta: { ticketId: _id, ticketNo, subject, ...entry.meta },
  });
}

export const listTickets = actorHandler<typeof supportApi.list>(
  "supportController.listTickets",
  async (actor, req) => {
    const { query } = req;
    const search = typeof query.search === "string" ? query.search.slice(0, MAX_SEARCH_LENGTH) : "";
    const filter = definedFields({
      status: oneOf(TICKET_STATUSES, query.status),
      category: oneOf(TICKET_CATEGORIES, query.category),
      subject: search ? containing(search) : undefined,
    });
    const found = SupportTickets.find({ ...scopeOf(actor), ...filter })
      .sort({ updatedAt: -1 })
      .limit(MAX_LISTED);
    const tickets = await readTickets(req, found);
    return success({ tickets, count: tickets.length });
  },
  { noActor },
);

export const createTicket = actorHandler<typeof supportApi.create>(
  "supportController.createTicket",
  async (actor, req) => {
    const { body } = req;
    const _id = sentRecordId(actor, body.clientId);
    const sent = await findTicket(actor, String(_id));
    if (sent) return success(publicView(sent));
    const subject = trimmed(body.subject)?.slice(0, TICKET_LIMITS.subject);
    if (!subject) return REFUSALS.subjectRequired;
    const description = trimmed(body.description);
    if (!description) return REFUSALS.descriptionRequired;
    if (description.length > TICKET_LIMITS.description) return REFUSALS.descriptionTooLong;
    const category = oneOf(TICKET_CATEGORIES, body.category) ?? "other";
    const priority = oneOf(PRIORITIES, body.priority) ?? "medium";
    if (!(await mayOpenTicket(actor))) return REFUSALS.rateLimited;
    const attachments = await resolveAttachments(actor, body.attachments);
    if (attachments instanceof Refused) return attachments;
    const ticket = await openTicket(actor, {
      _id,
      subject,
      description,
      category,
      priority,
      attachments,
    });
    await audit(req, ticket, {
      action: ACTIONS.SUPPORT_TICKET_CREATED,
      meta: { category, priority },
    });
    return success(publicView(ticket));
  },
  { noActor, status: 201 },
);

export const getTicket = actorHandler<typeof supportApi.get>(
  "supportController.getTicket",
  async (actor, { params }) => {
    const ticket = await findTicket(actor, params.id);
    return ticket ? success(publicView(ticket)) : REFUSALS.notFound;
  },
  { noActor },
);

export const replyTicket = actorHandler<typeof supportApi.reply>(
  "supportController.replyTicket",
  async (actor, req) => {
    const message = trimmed(req.body.message);
    if (!message) return REFUSALS.messageRequired;
    if (message.length > TICKET_LIMITS.message) return REFUSALS.messageTooLong;
    const stored = await findTicket(actor, req.params.id);
    if (!stored) return REFUSALS.notFound;
    const _id = sentRecordId(actor, req.body.clientId);
    const isSent = ({ replies }: SupportTicket) => replies.some((reply) => reply._id.equals(_id));
    if (isSent(stored)) return success(publicView(stored));
    if (stored.status === "closed") return REFUSALS.closed;
    if (stored.replies.length >= TICKET_LIMITS.replies) return REFUSALS.tooManyReplies;
    if (!(await mayReply(actor))) return REFUSALS.rateLimited;
    const attachments = await resolveAttachments(actor, req.body.attachments);
    if (attachments instanceof Refused) return attachments;
    const ticket = await appendReply(actor, stored._id, { _id, message, attachments });
    if (!ticket) {
      const current = await findTicket(actor, req.params.id);
      return current && isSent(current) ? success(publicView(current)) : REFUSALS.closed;
    }
    const messagePreview = message.slice(0, PREVIEW_LENGTH);
    await audit(req, ticket, {
      action: ACTIONS.SUPPORT_TICKET_REPLIED,
      meta: { replyBy: actor.ownerId, isStaff: false, messagePreview },
    });
    return success(publicView(ticket));
  },
  { noActor },
);

export const updateStatus = actorHandler<typeof supportApi.changeStatus>(
  "supportController.updateStatus",
  async (actor, req) => {
    const status = oneOf(CUSTOMER_STATUSES, req.body.status);
    if (!status) return REFUSALS.statusInvalid;
    const stored = await findTicket(actor, req.params.id);
    if (!stored) return REFUSALS.notFound;
    const closing = status === "closed";
    // A pending or answered ticket is already open as far as the customer is concerned.
    if (closing === (stored.status === "closed")) {
      return { ...success(publicView(stored)), unchanged: true } as const;
    }
    const ticket = await setStatus(actor, stored._id, status);
    await audit(req, ticket, {
      action: closing ? ACTIONS.SUPPORT_TICKET_CLOSED : ACTIONS.SUPPORT_TICKET_STATUS_CHANGED,
      reason: trimmed(req.body.reason),
      meta: { from: stored.status, to: status },
    });
    return success(publicView(ticket));
  },
  { noActor },
);
