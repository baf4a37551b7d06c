/** Which rows of the audit log a person may read, and how a page of them is read. */
import type { PopulateOptions, QueryFilter, Types } from "mongoose";
import type { Caller } from "../access/companyAccess.ts";
import type { Paging } from "../../platform/paging.ts";
import { Companies } from "../../records/workforce/companies.ts";
import { type Log, Logs } from "../../records/core/logs.ts";
import { Teams } from "../../records/accounts/teams.ts";

export type LogFilter = QueryFilter<Log>;

/**
 * Companies change hands. The rows of an earlier owner name that office's staff and reasons,
 * so a company's log is read only as far as it is the present owner's.
 */
export function sinceOwnedBy(owner: Types.ObjectId | undefined): LogFilter {
  return { agentId: { $in: [owner ?? null, null] } };
}

export function idsOf(records: readonly { _id: Types.ObjectId }[]): Types.ObjectId[] {
  return records.map(({ _id }) => _id);
}

/** Everything that the caller may read. */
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

/** What was asked for of it; a parameter that is missing or empty asks for nothing. */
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
 * The names behind a row's ids, for lists over many companies and people. How a company is called since it has moved to
 * another office, its earlier one is not told.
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

/** Newest first. */
export function newest(filter: LogFilter, names: PopulateOptions[] = []) {
  return Logs.find(filter).sort({ createdAt: -1, _id: -1 }).populate(names).lean();
}

export async function readPage(
  filter: LogFilter,
  { page, limit, skip }: Paging,
  names?: PopulateOptions[],
) {
  const [logs, totalLogs] = await Promise.all([
    newest(filter, names).skip(skip).limit(limit),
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
