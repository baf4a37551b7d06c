/** Turns the list's query into a database filter. Ids are object ids, because an aggregation casts nothing. */
import type { TicketQuery } from "@quorvex/contracts/api/admin/support";
import { TICKET_STATUSES } from "@quorvex/contracts/supportTicket";
import { PRIORITIES } from "@quorvex/contracts/workspace";
import { toYmd } from "@quorvex/rules/calendar/days";
import { Types } from "mongoose";
import { isRecordId } from "../../platform/database/recordId.ts";
import type { Untrusted } from "../../platform/requests/routes.ts";
import { containing } from "../../platform/database/searchPattern.ts";
import { ApiError } from "../pipeline/ApiError.ts";
import { accountIdsMatching } from "./ticketAccounts.ts";
import { textIn } from "../../platform/requests/texts.ts";

export type TicketFilter = Record<string, unknown>;

export const STATUS_MESSAGE = "Status: open, pending, answered, closed";
/**
 * A longer search text is cut to this length, not refused.
 */
const MAX_SEARCH = 100;
const DAY_MS = 86_400_000;

/**
 * `$size` fails on a missing field, so a ticket without replies must count as having an empty
 * list.
 */
export const REPLIES = { $ifNull: ["$replies", []] };

/**
 * A reply counts as the customer's unless isStaff is exactly true, which includes replies that
 * lack the field.
 */
const CUSTOMER_REPLIES = { $filter: { input: REPLIES, cond: { $ne: ["$$this.isStaff", true] } } };

/** When the customer last wrote. The replies count too: older ones didn't set `lastCustomerAt`. */
const CUSTOMER_AT = {
  $max: [
    { $ifNull: ["$lastCustomerAt", "$createdAt"] },
    { $max: { $map: { input: CUSTOMER_REPLIES, in: "$$this.createdAt" } } },
  ],
};

/** The one unread rule, for filters, counts and list items. A missing `staffSeenAt` sorts before every date. */
export const IS_UNREAD = {
  $and: [{ $ne: ["$status", "closed"] }, { $lt: ["$staffSeenAt", CUSTOMER_AT] }],
};

export const NOT_CLOSED: TicketFilter = { status: { $ne: "closed" } };
/**
 * IS_UNREAD holds the status test as well, because the list projects that expression on its own
 * for each row.
 */
export const UNREAD: TicketFilter = { ...NOT_CLOSED, $expr: IS_UNREAD };
export const WAITING: TicketFilter = { status: { $in: ["open", "pending"] } };

const invalid = (message: string) => ApiError.badRequest(message, "VALIDATION_ERROR");
/**
 * Query flags arrive as text, so "0" and "false" would be truthy. Only these two spellings switch
 * a flag on.
 */
const isOn = (flag: unknown) => flag === "1" || flag === "true";

/**
 * The comparison is strict, so an array or object from the query string is refused and can't reach
 * the filter as an operator.
 */
function choice(options: readonly unknown[], value: unknown, message: string): unknown {
  if (!options.includes(value)) throw invalid(message);
  return value;
}

function oid(value: unknown): Types.ObjectId {
  if (!isRecordId(value)) throw ApiError.badRequest("Invalid id", "INVALID_ID");
  return new Types.ObjectId(value);
}

/** The start of the day in UTC, in milliseconds. */
function parseDay(value: unknown, label: string): number {
  const day = textIn(value);
  if (!/^\d{4}-\d\d-\d\d$/u.test(day) || !toYmd(day)) {
    throw invalid(`${label}: a date as YYYY-MM-DD`);
  }
  // JavaScript reads a date without a time as midnight UTC, so the server's time zone has no
  // effect.
  return Date.parse(day);
}

function assigneeFilter(assignee: unknown, adminId: Types.ObjectId): TicketFilter {
  // Matching null in MongoDB also finds tickets that have no assignedTo at all.
  if (assignee === "none") return { "assignedTo.id": null };
  return { "assignedTo.id": assignee === "me" ? adminId : oid(assignee) };
}

async function searchFilter(text: string): Promise<TicketFilter> {
  const pattern = containing(text);
  // The ticket is matched on its own text fields, while accounts are searched first and matched
  // through their ids. With no matching account that branch is left out.
  const accountIds = await accountIdsMatching(pattern);
  return {
    $or: [
      ...["subject", "ticketNo", "ownerName", "ownerEmail"].map((field) => ({ [field]: pattern })),
      ...(accountIds.length > 0 ? [{ agentId: { $in: accountIds } }] : []),
    ],
  };
}

export async function filterOf(
  query: Untrusted<TicketQuery>,
  adminId: Types.ObjectId,
): Promise<TicketFilter> {
  const { status, priority, agentId, assignee, from, to } = query;
  // Trimmed before the cut, so leading blanks use up none of the length, and a text of blanks
  // means no search.
  const search = textIn(query.q).trim().slice(0, MAX_SEARCH);
  // The entries are evaluated in order, so an invalid value throws before the account search runs.
  // An end date of 2024-03-31 becomes "before 2024-04-01 00:00 UTC", which keeps the whole last
  // day in.
  const conditions = [
    status && { status: choice(TICKET_STATUSES, status, STATUS_MESSAGE) },
    priority && { priority: choice(PRIORITIES, priority, "Priority: low, medium, high") },
    agentId && { agentId: oid(agentId) },
    assignee && assigneeFilter(assignee, adminId),
    from && { createdAt: { $gte: new Date(parseDay(from, "From")) } },
    to && { createdAt: { $lt: new Date(parseDay(to, "To") + DAY_MS) } },
    isOn(query.unread) && UNREAD,
    isOn(query.waiting) && WAITING,
    search && (await searchFilter(search)),
  ].filter(Boolean);
  // The conditions stay separate under `$and` because some share a key: merged into one object,
  // the end date would overwrite the start date, and the waiting flag a chosen status. MongoDB
  // refuses an empty `$and`, hence the plain empty filter.
  return conditions.length > 0 ? { $and: conditions } : {};
}
