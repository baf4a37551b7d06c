/*
 * Answers requests to read the audit log: a list, statistics, and the timelines of one company or
 * one team member. The list and the statistics put the access rule into the query, through the
 * filter from `visibleTo`. The two timelines load the record first and refuse with 403 if the
 * caller has no right to it. The paged handlers give the same filter to the row query and to
 * `readPage`, which counts with it, so that the totals fit the rows.
 */
import type { logsApi } from "@quorvex/contracts/api/logs";
import type { Types } from "mongoose";
import { type Caller, checkCompanyAccess, getUserType } from "../access/companyAccess.ts";
import { callerId } from "../access/signedInRequest.ts";
import { refusedInWords } from "../../platform/requests/refused.ts";
import { readPaging } from "../../platform/requests/paging.ts";
import { isSameId } from "../../platform/database/recordId.ts";
import { routeHandler } from "../../platform/requests/routes.ts";
import { Companies } from "../../records/workforce/companies.ts";
import { Logs } from "../../records/core/logs.ts";
import { Teams } from "../../records/accounts/teams.ts";
import {
  idsOf,
  matching,
  newest,
  newestWithNames,
  readPage,
  sinceOwnedBy,
  visibleTo,
  withNames,
} from "./logQueries.ts";

const ACCOUNT_NOT_FOUND = "Kullanıcı bulunamadı";
const TOP_ACTIONS = 10;
const RECENT_ROWS = 5;
const MAX_ROWS = 200;

export const getAllLogs = routeHandler<typeof logsApi.list>(
  "logController getAllLogs",
  async (req, res) => {
    const caller = await getUserType(callerId(req));
    if (!caller) return refusedInWords(404, ACCOUNT_NOT_FOUND);
    const { logType: category, logTitle: action, startDate, endDate } = req.query;
    // The access rule uses `agentId` or `$or`, the caller's conditions `category`, `action` and
    // `createdAt`. The keys must stay distinct: a later spread with the same key would replace the
    // access rule.
    const filter = {
      ...(await visibleTo(caller)),
      ...matching({ category, action, startDate, endDate }),
    };
    const names = withNames(caller, "firstName lastName email type");
    return res.json({
      success: true,
      data: await readPage(
        filter,
        readPaging(req.query, 50, MAX_ROWS),
        newestWithNames(filter, names),
      ),
    });
  },
);

export const getLogStats = routeHandler<typeof logsApi.stats>(
  "logController getLogStats",
  async (req, res) => {
    const caller = await getUserType(callerId(req));
    if (!caller) return refusedInWords(404, ACCOUNT_NOT_FOUND);
    const filter = await visibleTo(caller);
    // Mongoose doesn't cast values in an aggregation's `$match` as it does in `find`. The ids in
    // this filter come from records; a date or id taken as text from the query would have to be
    // converted first.
    const countBy = (field: string) =>
      Logs.aggregate<{ _id: string; count: number }>([
        { $match: filter },
        { $group: { _id: field, count: { $sum: 1 } } },
        { $sort: { count: -1 } },
      ]);
    // The limit is added after the sort, so it keeps the ten most frequent actions. Categories are
    // not limited.
    const [totalLogs, logsByType, logsByTitle, recentLogs] = await Promise.all([
      Logs.countDocuments(filter),
      countBy("$category"),
      countBy("$action").limit(TOP_ACTIONS),
      newestWithNames(filter, withNames(caller, "firstName lastName email")).limit(RECENT_ROWS),
    ]);
    return res.json({ success: true, data: { totalLogs, logsByType, logsByTitle, recentLogs } });
  },
);

export const getCompanyLogs = routeHandler<typeof logsApi.ofCompany>(
  "logController getCompanyLogs",
  async (req, res) => {
    const company = await Companies.findById(req.params.companyId).lean();
    if (!company) return refusedInWords(404, "Şirket bulunamadı");
    const caller = await getUserType(callerId(req));
    if (!caller) return refusedInWords(404, ACCOUNT_NOT_FOUND);
    if (!checkCompanyAccess(company, caller.user._id, caller.userType)) {
      return refusedInWords(403, "Bu şirkete ait loglara erişim yetkiniz yok");
    }
    const { _id, companyName, companyType, status, agentId } = company;
    const { startDate, endDate } = req.query;
    // Matching `companyId` alone would include rows from a previous agent's time. If the company
    // moved from agent A to B, B gets the rows of B and those without an owner.
    const filter = {
      companyId: _id,
      ...sinceOwnedBy(agentId),
      ...matching({ startDate, endDate }),
    };
    const page = await readPage(filter, readPaging(req.query, 50, MAX_ROWS), newest(filter));
    return res.json({
      success: true,
      data: { company: { _id, companyName, companyType, status }, ...page },
    });
  },
);

interface Member {
  _id: Types.ObjectId;
  agentId?: Types.ObjectId;
  employeeId?: Types.ObjectId;
}

/** An owner may read the timelines of the account's members; a member only their own. */
function mayReadTimeline({ user, userType }: Caller, { _id, agentId }: Member): boolean {
  // With members M and N of owner O, O may read both timelines. M may read only M's, although N
  // has the same `agentId`.
  return isSameId(userType === "team" ? _id : agentId, user._id);
}

/** A person who was removed and added again has several team records, but one timeline. */
async function recordsOfPerson({ _id, agentId, employeeId }: Member): Promise<Types.ObjectId[]> {
  // The search stays within one account, so the same employee's team records under another owner
  // don't count. Without a linked employee there is nothing to join records by, and the member's
  // own id is used.
  return employeeId ? idsOf(await Teams.find({ agentId, employeeId }, { _id: 1 }).lean()) : [_id];
}

export const getTeamMemberLogs = routeHandler<typeof logsApi.ofTeamMember>(
  "logController getTeamMemberLogs",
  async (req, res) => {
    const member = await Teams.findById(req.params.teamId).lean();
    if (!member) return refusedInWords(404, "Team member bulunamadı");
    const caller = await getUserType(callerId(req));
    if (!caller) return refusedInWords(404, ACCOUNT_NOT_FOUND);
    if (!mayReadTimeline(caller, member)) {
      return refusedInWords(403, "Bu team member'ın loglarına erişim yetkiniz yok");
    }
    const { _id, email, status, agentId } = member;
    // `teamId` is set on what a member did and also on an owner's actions about that member, so
    // the timeline shows both. `matching` picks its four conditions from the query and ignores the
    // paging values.
    const filter = { teamId: { $in: await recordsOfPerson(member) }, ...matching(req.query) };
    const page = await readPage(filter, readPaging(req.query, 100, MAX_ROWS), newest(filter));
    return res.json({
      success: true,
      data: { teamMember: { _id, email, status, agentId }, ...page },
    });
  },
);
