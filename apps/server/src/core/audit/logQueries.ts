/** Which audit rows a user may read, and how they are paged. */
import type { LogPage, LogRow, NamedLogRow } from "@quorvex/contracts/api/logs";
import type { PopulateOptions, Query, QueryFilter, Types } from "mongoose";
import type { Caller } from "../access/companyAccess.ts";
import type { Paging } from "../../platform/requests/paging.ts";
import { Companies } from "../../records/workforce/companies.ts";
import { type Log, Logs } from "../../records/core/logs.ts";
import { Teams } from "../../records/accounts/teams.ts";

export type LogFilter = QueryFilter<Log>;

/**
 * A company can move to another agent. Earlier rows name the previous agent's staff and reasons, so
 * only the current owner's rows (and rows without an owner) are readable.
 */
export function sinceOwnedBy(owner: Types.ObjectId | undefined): LogFilter {
  return { agentId: { $in: [owner ?? null, null] } };
}

export function idsOf(records: readonly { _id: Types.ObjectId }[]): Types.ObjectId[] {
  return records.map(({ _id }) => _id);
}

/** A filter for all rows that the caller may read. */
export async function visibleTo(caller: Caller): Promise<LogFilter> {
  const { _id } = caller.user;
  if (caller.userType === "employer") return { agentId: _id };
  if (caller.userType === "agent") {
    const teamId = { $in: idsOf(await Teams.find({ agentId: _id }, { _id: 1 }).lean()) };
    return { $or: [{ agentId: _id }, { teamId }] };
  }
  const companyId = { $in: idsOf(await Companies.find({ teamID: _id }, { _id: 1 }).lean()) };
  return { $or: [{ teamId: _id }, { companyId, ...sinceOwnedBy(caller.user.agentId) }] };
}

/** Drops conditions with a missing or empty value; undefined when none is left. */
function given(conditions: Readonly<Record<string, unknown>>): Record<string, unknown> | undefined {
  const asked = Object.entries(conditions).filter(([, value]) => value);
  return asked.length > 0 ? Object.fromEntries(asked) : undefined;
}

interface Conditions {
  category?: unknown;
  action?: unknown;
  startDate?: unknown;
  endDate?: unknown;
}

export function matching({ category, action, startDate, endDate }: Conditions): LogFilter {
  const createdAt = given({ $gte: startDate, $lte: endDate });
  return given({ category, action, createdAt }) ?? {};
}

/**
 * Populates the names behind a row's ids, for lists that span companies and people. A company that has
 * moved to another agent is left out, so that its previous agent doesn't learn its new name.
 */
export function withNames({ user, userType }: Caller, accountFields: string): PopulateOptions[] {
  const agentId = userType === "team" ? user.agentId : user._id;
  const employee = { path: "employeeId", select: "firstName lastName email" };
  return [
    { path: "agentId", select: accountFields },
    { path: "teamId", select: "email employeeId", populate: employee },
    { path: "companyId", select: "companyName", match: { agentId } },
  ];
}

/** A list leaves out larger details, so that a page of rows fits in memory. */
const MAX_LISTED_BYTES = 32 * 1024;
const MAX_REASON_LENGTH = 5_000;

/** An expression for a projection: whether these fields of a row are too large to be listed. */
export function isLarge(value: object) {
  return { $gt: [{ $bsonSize: value }, MAX_LISTED_BYTES] };
}

const HAS_LARGE_SNAPSHOTS = isLarge({ before: "$before", after: "$after", diff: "$diff" });
const HAS_LARGE_META = isLarge({ meta: "$meta" });

/** A projection of these two fields. */
export const SMALL_DETAILS = {
  diff: { $cond: [HAS_LARGE_SNAPSHOTS, "$$REMOVE", "$diff"] },
  meta: { $cond: [HAS_LARGE_META, {}, "$meta"] },
};

const LISTED_FIELDS = {
  ...Object.fromEntries(Object.keys(Logs.schema.paths).map((path) => [path, 1])),
  before: { $cond: [HAS_LARGE_SNAPSHOTS, null, "$before"] },
  after: { $cond: [HAS_LARGE_SNAPSHOTS, null, "$after"] },
  detailsOmitted: {
    $cond: [{ $or: ["$detailsOmitted", HAS_LARGE_SNAPSHOTS, HAS_LARGE_META] }, true, "$$REMOVE"],
  },
  reason: { $cond: ["$reason", { $substrCP: ["$reason", 0, MAX_REASON_LENGTH] }, "$$REMOVE"] },
  ...SMALL_DETAILS,
};

/** Newest first. */
export function newest(filter: LogFilter) {
  return Logs.find(filter)
    .select(LISTED_FIELDS)
    .sort({ createdAt: -1, _id: -1 })
    .allowDiskUse(true)
    .lean<LogRow[]>();
}

export function newestWithNames(filter: LogFilter, names: PopulateOptions[]) {
  return newest(filter).populate(names).lean<NamedLogRow[]>();
}

/** One page of `rows`, a query that was built from the same `filter`. */
export async function readPage<Row>(
  filter: LogFilter,
  { page, limit, skip }: Paging,
  rows: Query<Row[], unknown>,
): Promise<LogPage<Row>> {
  const [logs, totalLogs] = await Promise.all([
    rows.skip(skip).limit(limit),
    Logs.countDocuments(filter),
  ]);
  return {
    logs,
    pagination: {
      currentPage: page,
      totalPages: Math.ceil(totalLogs / limit),
      totalLogs,
      hasNext: page * limit < totalLogs,
      hasPrev: page > 1,
    },
  };
}
