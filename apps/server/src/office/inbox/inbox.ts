/** One person's inbox. Who sees an item is decided at read time, so reassigning a company moves its items at once. */
import type {
  InboxCounts,
  InboxPage,
  InboxSync,
  NotificationView,
} from "@quorvex/contracts/api/notifications";
import type { QueryFilter, Types } from "mongoose";
import { isSameId } from "../../platform/database/recordId.ts";
import type { Serialisable } from "../../platform/requests/routes.ts";
import { type Notification, Notifications } from "../../records/core/notifications.ts";
import { beyond, cursorOf, type Position } from "../timeIdCursor.ts";
import { companyIdsOf, type Scope } from "../viewer.ts";

export const MAX_LIMIT = 50;
const FIRST_SYNC_MS = 24 * 3_600_000;
/**
 * The smallest possible id. In a cursor made from a time alone it places every item of that
 * millisecond after the cursor.
 */
const LOWEST_ID = "0".repeat(24);

type Filter = QueryFilter<Notification>;
export type Mark = "readBy" | "dismissedBy";

export interface Inbox {
  userId: Types.ObjectId;
  /** Every item that the person may see, in any state. */
  visible: Filter;
}

/**
 * Builds the filter that the rest of this module starts from. Someone outside a team sees all
 * company items of the tenant, a team member only those of assigned companies, and personal items
 * go to their recipient alone. Without a tenant, `$in` gets an empty list and nothing is visible.
 */
export async function inboxOf(scope: Scope): Promise<Inbox> {
  const { userId, userType, tenantId } = scope;
  const ofCompanies: Filter = { audience: "company" };
  if (userType === "team") ofCompanies.companyId = { $in: await companyIdsOf(scope) };
  // The tenant matters for a team member too: a transferred company's old items stay with its old agent.
  const agentId = { $in: tenantId ? [tenantId] : [] };
  const visible: Filter = {
    agentId,
    $or: [ofCompanies, { audience: "user", recipientId: userId }],
  };
  return { userId, visible };
}

/**
 * On an array of marks, `$ne` means that no element has this user. Items without marks match too,
 * and marks by other people make no difference.
 */
function without(mark: Mark, { userId }: Inbox): Filter {
  return { [`${mark}.userId`]: { $ne: userId } };
}

/** The items that are neither resolved nor dismissed by this person, and meet the conditions. */
function open(inbox: Inbox, ...conditions: Filter[]): Filter {
  // The parts are separate `$and` entries because several have an `$or` of their own, such as
  // `visible` and `needsWork`. Spread into one object, the later `$or` would replace the earlier
  // one and with it the limits on who sees what.
  return {
    $and: [inbox.visible, { resolvedAt: null }, without("dismissedBy", inbox), ...conditions],
  };
}

export function unreadCountOf(inbox: Inbox): Promise<number> {
  return Notifications.countDocuments(open(inbox, without("readBy", inbox))).exec();
}

async function countsOf(inbox: Inbox): Promise<InboxCounts> {
  // Deadline items count at any severity, HMRC ones only above "info". An accepted submission with
  // severity "info" is therefore left out, and a rejected one with "critical" is included.
  const needsWork: Filter = {
    $or: [{ channel: /^deadline\./u }, { channel: /^hmrc\./u, severity: { $ne: "info" } }],
  };
  // Grouping by company and severity together lets one query supply all three counts.
  const groups = await Notifications.aggregate<{
    _id: Pick<Notification, "companyId" | "severity">;
    count: number;
  }>([
    { $match: open(inbox, needsWork) },
    { $group: { _id: { companyId: "$companyId", severity: "$severity" }, count: { $sum: 1 } } },
  ]);
  const total = (rows: typeof groups) => rows.reduce((sum, { count }) => sum + count, 0);
  // Items without a company count as open work but add nothing to `companies`, since `flatMap`
  // drops the empty array.
  return {
    open: total(groups),
    urgent: total(groups.filter(({ _id }) => _id.severity === "critical")),
    companies: new Set(groups.flatMap(({ _id }) => _id.companyId?.toString() ?? [])).size,
  };
}

/**
 * The marks of other people stay on the server; the view only says whether this person has read
 * the item.
 */
function viewOf(item: Notification, { userId }: Inbox): Serialisable<NotificationView> {
  const { _id, channel, severity, stage, code, link, dueDate, companyId, raisedAt, seq } = item;
  return {
    _id,
    channel,
    severity,
    stage,
    code,
    params: item.params ?? {},
    link,
    dueDate,
    companyId,
    raisedAt,
    seq,
    actorId: item.actorId ?? null,
    read: item.readBy.some((mark) => isSameId(mark.userId, userId)),
  };
}

/** The counts always describe the whole open inbox, whatever the conditions. */
async function readPage(inbox: Inbox, conditions: Filter[], order: 1 | -1, limit: number) {
  // Items of the same millisecond are ordered by `_id`, the second half of the cursor. Without it,
  // a page could skip or repeat some of them.
  const [items, unreadCount, counts] = await Promise.all([
    Notifications.find(open(inbox, ...conditions))
      .sort({ raisedAt: order, _id: order })
      .limit(limit)
      .lean(),
    unreadCountOf(inbox),
    countsOf(inbox),
  ]);
  const last = items.at(-1);
  // `isFull` can't tell whether anything follows. When exactly 50 items are left and the limit is
  // 50, it is true and the next page is empty.
  return {
    page: { items: items.map((item) => viewOf(item, inbox)), unreadCount, counts },
    lastCursor: last && cursorOf(last.raisedAt, last._id),
    isFull: items.length === limit,
  };
}

export async function syncInbox(inbox: Inbox, since?: Position): Promise<Serialisable<InboxSync>> {
  // Taken before the query. If nothing is found, this time can become the next cursor, and an item
  // raised while the query runs is still later than it.
  const serverTime = new Date();
  const isNew = since
    ? beyond("raisedAt", "$gt", since)
    : { raisedAt: { $gt: new Date(serverTime.getTime() - FIRST_SYNC_MS) } };
  const { page, lastCursor, isFull } = await readPage(inbox, [isNew], 1, MAX_LIMIT);
  // An empty page keeps the position that the client sent. On a first sync there is none, so the
  // cursor starts from the server's time with the lowest id.
  const nextCursor = lastCursor ?? cursorOf(since?.at ?? serverTime, since?.id ?? LOWEST_ID);
  return { ...page, serverTime, nextCursor, more: isFull };
}

export interface ListOptions {
  companyId?: string;
  unreadOnly: boolean;
  before?: Position;
  limit: number;
}

export async function listInbox(
  inbox: Inbox,
  { companyId, unreadOnly, before, limit }: ListOptions,
): Promise<Serialisable<InboxPage>> {
  // Each condition is added only when asked for, and narrows the items alone.
  const conditions = [
    ...(companyId ? [{ companyId }] : []),
    ...(unreadOnly ? [without("readBy", inbox)] : []),
    ...(before ? [beyond("raisedAt", "$lt", before)] : []),
  ];
  const { page, lastCursor, isFull } = await readPage(inbox, conditions, -1, limit);
  // A page that isn't full is the last one, so it gets no cursor.
  return { ...page, nextCursor: isFull && lastCursor ? lastCursor : null };
}

function addMark(mark: Mark, { userId }: Inbox) {
  return { $push: { [mark]: { userId, at: new Date() } } };
}

/** False when the person can't see the item. The filter makes a repeated or concurrent call add no second mark. */
export async function markItem(inbox: Inbox, id: string, mark: Mark): Promise<boolean> {
  // Visibility is checked on its own because the update below also matches nothing when the mark
  // is already there. That case must still return true.
  if (!(await Notifications.exists({ _id: id, ...inbox.visible }))) return false;
  await Notifications.updateOne({ _id: id, ...without(mark, inbox) }, addMark(mark, inbox));
  return true;
}

/**
 * `$lte` includes the item at the position itself. Newer items, which the person may not have seen
 * yet, stay unread; without a position every open item is marked. Resolved and dismissed items are
 * left alone.
 */
export async function markAllRead(inbox: Inbox, upTo?: Position): Promise<void> {
  const range = upTo ? [beyond("raisedAt", "$lte", upTo)] : [];
  const unread = open(inbox, without("readBy", inbox), ...range);
  await Notifications.updateMany(unread, addMark("readBy", inbox));
}
