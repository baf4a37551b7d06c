/** `/notifications`: the signed-in person's inbox and alert preferences. */
import { notificationsApi } from "@quorvex/contracts/api/notifications";
import type { Route } from "@quorvex/contracts/api/route";
import type { Response } from "express";
import { callerId } from "../../core/access/signedInRequest.ts";
import { refused } from "../../platform/requests/refused.ts";
import { logFor } from "../../platform/log.ts";
import { wholeNumber } from "../../platform/requests/paging.ts";
import { isRecordId } from "../../platform/database/recordId.ts";
import { featureRouter, type Responder, routeHandler } from "../../platform/requests/routes.ts";
import { parseCursor, type Position } from "../timeIdCursor.ts";
import { withScope } from "../viewer.ts";
import {
  inboxOf,
  listInbox,
  type Mark,
  markAllRead,
  markItem,
  MAX_LIMIT,
  syncInbox,
  unreadCountOf,
} from "./inbox.ts";
import { changePreferences, preferenceChange, preferencesOf } from "./preferences.ts";

/**
 * Turns HTTP calls into calls on the inbox and on the caller's alert preferences. A request passes
 * through `inboxHandler`, which sends failures to `sendInboxError`, and then mostly through
 * `withScope`, whose scope gives the inbox to work on. Input is checked before the inbox is looked
 * up, so a malformed cursor or id costs no inbox query. Refusals are returned as values, while
 * unexpected errors are thrown and end as a logged 500.
 */
type Api = typeof notificationsApi;

const DEFAULT_LIMIT = 30;
const BAD_CURSOR = { code: "NOTIF_BAD_CURSOR", tr: "Geçersiz imleç", en: "Invalid cursor" };
const BAD_COMPANY = { code: "NOTIF_BAD_COMPANY", tr: "Geçersiz şirket", en: "Invalid company" };
const BAD_PREFS = { code: "NOTIF_BAD_PREFS", tr: "Geçersiz tercih", en: "Invalid preference" };
const NOT_FOUND = {
  code: "NOTIF_NOT_FOUND",
  tr: "Bildirim bulunamadı",
  en: "Notification not found",
};

function sendInboxError(res: Response, error: unknown, name: string): void {
  // Logged before the check below, so an error that comes after the response has begun still
  // leaves a trace.
  logFor("notifications").error(`${name}:`, error);
  // The status and headers are already out, and Node throws on an attempt to set them again.
  if (res.headersSent) return;
  refused(500, { code: "SERVER_ERROR", tr: "Sunucu hatası", en: "Server error" }).send(res);
}

function inboxHandler<R extends Route>(name: string, respond: Responder<R>) {
  return routeHandler<R>(name, respond, sendInboxError);
}

/** Undefined when no cursor is given, null when it is malformed. */
function optionalCursor(text: unknown): Position | null | undefined {
  return text === undefined ? undefined : parseCursor(text);
}

const sync = inboxHandler<Api["sync"]>("sync", (req, res) =>
  withScope(req, res, async (scope) => {
    const since = optionalCursor(req.query.since);
    // Compare with null, not for falsiness: undefined means that no cursor was given, and that
    // request must go through.
    if (since === null) return refused(400, BAD_CURSOR);
    return res.json({ success: true, data: await syncInbox(await inboxOf(scope), since) });
  }),
);

const list = inboxHandler<Api["list"]>("list", (req, res) =>
  withScope(req, res, async (scope) => {
    const { companyId, unread } = req.query;
    if (companyId !== undefined && !isRecordId(companyId)) return refused(400, BAD_COMPANY);
    const before = optionalCursor(req.query.before);
    if (before === null) return refused(400, BAD_CURSOR);
    const limit = wholeNumber(req.query.limit, DEFAULT_LIMIT, MAX_LIMIT);
    // Just the exact text "1" turns the filter on; `unread=true` or `unread=0` lists read items
    // too and is not refused.
    const options = { companyId, unreadOnly: unread === "1", before, limit };
    return res.json({ success: true, data: await listInbox(await inboxOf(scope), options) });
  }),
);

const readAll = inboxHandler<Api["readAll"]>("readAll", (req, res) =>
  withScope(req, res, async (scope) => {
    // The body field is called `before`, but it is the position up to which items are marked.
    // Without it, `markAllRead` gets undefined.
    const upTo = optionalCursor(req.body.before);
    if (upTo === null) return refused(400, BAD_CURSOR);
    const inbox = await inboxOf(scope);
    await markAllRead(inbox, upTo);
    // Counted after the marking has finished, so the client gets the new number without a second
    // request.
    return res.json({ success: true, data: { unreadCount: await unreadCountOf(inbox) } });
  }),
);

/**
 * Builds the handler for both marks, so the two routes must keep the same parameters and response
 * shape. A malformed id gets the same 404 as an id that `markItem` does not find.
 */
function markHandler(mark: Mark): Responder<Api["read"]> {
  return (req, res) => {
    const { id } = req.params;
    if (!isRecordId(id)) return refused(404, NOT_FOUND);
    return withScope(req, res, async (scope) => {
      const inbox = await inboxOf(scope);
      // The inner `await` matters: a bare promise is truthy, and the 404 would never be sent.
      if (!(await markItem(inbox, id, mark))) return refused(404, NOT_FOUND);
      return res.json({ success: true, data: { unreadCount: await unreadCountOf(inbox) } });
    });
  };
}

const read = inboxHandler<Api["read"]>("read", markHandler("readBy"));
const dismiss = inboxHandler<Api["dismiss"]>("dismiss", markHandler("dismissedBy"));

/**
 * Reading needs just the caller's id. Saving goes through `withScope` because `changePreferences`
 * also stores the user type.
 */
const preferences = inboxHandler<Api["preferences"]>("preferences", async (req, res) =>
  res.json({ success: true, data: await preferencesOf(callerId(req)) }),
);

const setPreferences = inboxHandler<Api["setPreferences"]>("setPreferences", (req, res) =>
  withScope(req, res, async (scope) => {
    // `safeParse` returns its failure instead of throwing, so a bad body becomes a 400 and not a
    // 500.
    const change = preferenceChange.safeParse(req.body);
    if (!change.success) return refused(400, BAD_PREFS);
    return res.json({ success: true, data: await changePreferences(scope, change.data) });
  }),
);

export const inboxRoutes = featureRouter("/notifications");
inboxRoutes.serve(notificationsApi.sync, sync);
inboxRoutes.serve(notificationsApi.preferences, preferences);
inboxRoutes.serve(notificationsApi.setPreferences, setPreferences);
inboxRoutes.serve(notificationsApi.readAll, readAll);
inboxRoutes.serve(notificationsApi.list, list);
inboxRoutes.serve(notificationsApi.read, read);
inboxRoutes.serve(notificationsApi.dismiss, dismiss);
