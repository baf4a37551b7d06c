/** Support tickets: every role reads them, admins and super admins work on them. */
import { adminSupportApi as api, MAX_NOTE } from "@quorvex/contracts/api/admin/support";
import { TICKET_LIMITS, TICKET_STATUSES } from "@quorvex/contracts/supportTicket";
import type { Router } from "express";
import { z } from "zod";
import { markSeen } from "../../office/support/staffWrites.ts";
import { audit } from "../audit/auditWriter.ts";
import { adminOrAbove, callerOf, guardedRouter } from "../auth/guards.ts";
import { adminHandler, created, ok } from "../pipeline/apiResponse.ts";
import { databaseGuard } from "../pipeline/database.ts";
import { idParam, recordId, trimmedText, validate } from "../pipeline/validate.ts";
import {
  answerTicket,
  assignTicket,
  changeStatus,
  findTicket,
  found,
  listAssignees,
  noteOnTicket,
} from "./ticketActions.ts";
import { STATUS_MESSAGE } from "./ticketFilter.ts";
import { listTickets, ticketDetail, ticketSummary } from "./ticketViews.ts";

const entity = "SupportTicket";
/**
 * Keeps the audit log to the first 80 UTF-16 units of a text, not the whole message.
 */
const previewOf = (text: string) => text.slice(0, 80);

/**
 * The length is measured after trimming but before the line breaks are changed, so "\r\n" counts
 * as two characters: " $a\r\nb " is measured as 5 and stored as 4.
 */
function cleanText(label: string, max: number) {
  return trimmedText(`${label} is required`, `${label}: 1–${max} characters`, max).transform(
    (text) => text.replaceAll("\r\n", "\n"),
  );
}

const ticketStatus = z.enum(TICKET_STATUSES, STATUS_MESSAGE);
/**
 * An empty or null `status` becomes undefined and passes as not given, so the handler's default
 * applies. Any other value must be one of the ticket statuses.
 */
const replyRules = idParam.extend({
  message: cleanText("Message", TICKET_LIMITS.message),
  status: z.preprocess((value) => value || undefined, ticketStatus.optional()).optional(),
});
const statusRules = idParam.extend({ status: ticketStatus });
/**
 * A missing, null or empty `adminId` all come out as null, which clears the assignee. Anything
 * else must be a record id.
 */
const assignRules = idParam.extend({
  adminId: z.preprocess((value) => value || null, recordId("Assignee id").nullable()).default(null),
});
const noteRules = idParam.extend({ text: cleanText("Note", MAX_NOTE) });

const summary = adminHandler<typeof api.summary>(async (_req, res) => {
  ok(res, await ticketSummary());
});

const assignees = adminHandler<typeof api.assignees>(async (_req, res) => {
  ok(res, await listAssignees());
});

const list = adminHandler<typeof api.list>(async (req, res) => {
  ok(res, await listTickets(req.query, callerOf(req)._id));
});

const get = adminHandler<typeof api.get>(async (req, res) => {
  ok(res, await ticketDetail(await findTicket(validate(idParam, req.params).id)));
});

/** A call of its own, so that the page's periodic read never marks what nobody looked at. */
const seen = adminHandler<typeof api.markSeen>(async (req, res) => {
  // Without `found`, an id that matches no ticket would still be answered with `seen: true`.
  found(await markSeen(validate(idParam, req.params).id));
  ok(res, { seen: true });
});

const reply = adminHandler<typeof api.reply>(async (req, res) => {
  // The path's id is spread last and wins over one in the body. The status is stored together with
  // the answer, so one request can reply and close.
  const { id, message, status = "answered" } = validate(replyRules, { ...req.body, ...req.params });
  const { ticket, reply: answer } = await answerTicket(id, { message, status }, callerOf(req));
  const { ticketNo } = ticket;
  const after = { ticketNo, replyId: answer._id, status, preview: previewOf(message) };
  await audit(req, { action: "reply", entity, entityId: id, after });
  created(res, ticket);
});

const setStatus = adminHandler<typeof api.setStatus>(async (req, res) => {
  const { id, status } = validate(statusRules, { ...req.body, ...req.params });
  const { before, after } = await changeStatus(id, status, callerOf(req));
  // `before` is the ticket as it was ahead of the change. Setting "open" on an open ticket still
  // returns it, but leaves no audit row.
  if (before.status !== status) {
    await audit(req, {
      action: "update",
      entity,
      entityId: id,
      before: { status: before.status },
      after: { status, ticketNo: after.ticketNo },
    });
  }
  ok(res, after);
});

const assign = adminHandler<typeof api.assign>(async (req, res) => {
  const { id, adminId } = validate(assignRules, { ...req.body, ...req.params });
  const { before, after } = await assignTicket(id, adminId);
  // Unlike a status, an assignment is audited even if it repeats the present one. A ticket that
  // never had an assignee may lack the field, and null makes the row say so.
  await audit(req, {
    action: "assign",
    entity,
    entityId: id,
    before: { assignedTo: before.assignedTo ?? null },
    after: { assignedTo: after.assignedTo ?? null, ticketNo: after.ticketNo },
  });
  ok(res, after);
});

const addNote = adminHandler<typeof api.addNote>(async (req, res) => {
  // The preview below is cut from this validated text, so it is already trimmed and matches what
  // was stored.
  const { id, text } = validate(noteRules, { ...req.body, ...req.params });
  const note = await noteOnTicket(id, text, callerOf(req));
  const after = { noteId: note._id, preview: previewOf(text) };
  await audit(req, { action: "note", entity, entityId: id, after });
  created(res, note);
});

/**
 * The four reads name no guard of their own and rely on what `guardedRouter` applies. Whatever
 * changes a ticket names `adminOrAbove`, marking it seen included, so a new write route must name
 * it too.
 */
export function supportRoutes(): Router {
  const router = guardedRouter("/support", databaseGuard);
  router.serve(api.summary, summary);
  router.serve(api.assignees, assignees);
  router.serve(api.list, list);
  router.serve(api.get, get);
  router.serve(api.markSeen, adminOrAbove, seen);
  router.serve(api.reply, adminOrAbove, reply);
  router.serve(api.setStatus, adminOrAbove, setStatus);
  router.serve(api.assign, adminOrAbove, assign);
  router.serve(api.addNote, adminOrAbove, addNote);
  return router;
}
