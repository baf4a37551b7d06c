/** The phone's inbox. */
import { mobileNotificationsApi as api } from "@quorvex/contracts/api/mobile/notifications";
import { isRecordId } from "../../../platform/database/recordId.ts";
import {
  type MobileNotification,
  MobileNotifications,
} from "../../../records/phone/mobileNotifications.ts";
import { mobileAuth } from "../access/mobileAuth.ts";
import { accountIdOf } from "../access/session.ts";
import { refusal } from "../frame/refusals.ts";
import { mobileRouter } from "../frame/router.ts";
import { textIn } from "../../../platform/requests/texts.ts";

const PAGE = { byDefault: 30, max: 50 };
const MAX_MARKED_IDS = 200;

function itemOf({
  _id,
  type,
  role,
  linkId,
  refKind,
  refId,
  params,
  important,
  readAt,
  createdAt,
}: MobileNotification) {
  return {
    id: _id,
    type,
    role: role ?? null,
    linkId: linkId ?? null,
    refKind: refKind ?? null,
    refId: refId ?? null,
    params: params ?? null,
    important,
    readAt: readAt ?? null,
    createdAt,
  };
}

export const notificationRoutes = mobileRouter("/v1/notifications", {
  logPrefix: "[mobile notifications]",
  unexpected: "shortServerError",
  guards: [mobileAuth],
});

notificationRoutes.answer(api.getNotifications, [], async (req) => {
  const accountId = accountIdOf(req);
  const { cursor, limit: asked } = req.query;
  const limit = Math.min(
    Math.max(Number.parseInt(textIn(asked), 10) || PAGE.byDefault, 1),
    PAGE.max,
  );
  const [rows, unread] = await Promise.all([
    MobileNotifications.find({ accountId, ...(isRecordId(cursor) && { _id: { $lt: cursor } }) })
      .sort({ _id: -1 })
      .limit(limit + 1)
      .lean(),
    MobileNotifications.countDocuments({ accountId, readAt: null }),
  ]);
  const items = rows.slice(0, limit).map(itemOf);
  return { items, nextCursor: rows.length > limit ? (items.at(-1)?.id ?? null) : null, unread };
});

notificationRoutes.answer(api.markRead, [], async (req) => {
  const ids: unknown[] = Array.isArray(req.body.ids) ? req.body.ids : [];
  if (req.body.all !== true && ids.length === 0) throw refusal("nothingToMark");
  const chosen =
    req.body.all === true ? {} : { _id: { $in: ids.filter(isRecordId).slice(0, MAX_MARKED_IDS) } };
  await MobileNotifications.updateMany(
    { accountId: accountIdOf(req), readAt: null, ...chosen },
    { readAt: new Date() },
  );
});
