/** `/announcements`: the read side. The admin panel writes them. */
import { announcementsApi } from "@quorvex/contracts/api/announcements";
import { callerId } from "../../core/access/signedInRequest.ts";
import { identityOf } from "../../core/realtime/rooms.ts";
import { refused } from "../../platform/requests/refused.ts";
import { featureRouter, routeHandler } from "../../platform/requests/routes.ts";
import { USER_NOT_FOUND } from "../viewer.ts";
import { listFor, markRead } from "./announcements.ts";

/**
 * Answers for an id that is malformed, unknown or outside the caller's audience alike, so the
 * reply doesn't reveal that a hidden announcement exists.
 */
const NOT_FOUND = {
  code: "ANNOUNCEMENT_NOT_FOUND",
  tr: "Duyuru bulunamadı",
  en: "Announcement not found",
};

const list = routeHandler<typeof announcementsApi.list>(
  "announcementsController list",
  async (req, res) => {
    // Both handlers look the identity up anew for each request, and a caller without one gets a
    // 404 before any announcement is read.
    const identity = await identityOf(callerId(req));
    if (!identity) return refused(404, USER_NOT_FOUND);
    return res.json({ success: true, data: { items: await listFor(identity) } });
  },
);

const read = routeHandler<typeof announcementsApi.read>(
  "announcementsController read",
  async (req, res) => {
    const identity = await identityOf(callerId(req));
    if (!identity) return refused(404, USER_NOT_FOUND);
    // A repeated mark also returns true, so a client can send the same request again and still
    // gets a success.
    if (!(await markRead(identity, req.params.id))) return refused(404, NOT_FOUND);
    return res.json({ success: true, data: { read: true } });
  },
);

export const announcementRoutes = featureRouter("/announcements");
announcementRoutes.serve(announcementsApi.list, list);
announcementRoutes.serve(announcementsApi.read, read);
