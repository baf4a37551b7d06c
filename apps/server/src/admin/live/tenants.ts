/** The accounts that were active in the last day, and the people of one account. */
import type { LivePerson, LiveTenant, LiveTenantPeople } from "@quorvex/contracts/api/admin/live";
import { DAY_MS } from "@quorvex/rules/reminders/londonTime";
import { Types } from "mongoose";
import { PRESENCE_KEYS } from "../../office/live/presence/presenceStore.ts";
import { groupBy } from "../../platform/groupBy.ts";
import { isoOrNull } from "../../platform/isoTime.ts";
import { isRecordId } from "../../platform/database/recordId.ts";
import { logged } from "../../platform/log.ts";
import { Teams } from "../../records/accounts/teams.ts";
import { Users } from "../../records/accounts/users.ts";
import { Employees } from "../../records/workforce/employees.ts";
import { accountNames } from "../accountNames.ts";
import { countBy } from "../../platform/countBy.ts";
import { ApiError } from "../pipeline/ApiError.ts";
import { requireDatabase } from "../pipeline/database.ts";
import { assertConnected, ready } from "../pipeline/redis.ts";
import {
  activePeople,
  type ActivePerson,
  OFFLINE,
  statesOf,
  withAccounts,
} from "./presenceReader.ts";

/**
 * The cut comes after the sort in tenants(), so beyond 500 accounts it drops those that are
 * offline or have been quiet the longest.
 */
const MAX_TENANTS = 500;
/**
 * Both reads of Users select just these fields, so a field that nameOf or typeOf starts to use has
 * to be added here too.
 */
const OWNER_FIELDS = "firstName lastName email type lastSeenAt";
/**
 * The team count and the member list share this filter, so managersTotal agrees with the people
 * shown for an account. `$ne` also matches a record without a status, which membersOf then reports
 * as "active".
 */
const NOT_REMOVED = { status: { $ne: "removed" } } as const;

interface Named {
  firstName?: string | null;
  lastName?: string | null;
}

/**
 * Trimming lets a single name stand alone: "Ann" without a last name gives "Ann". When both names
 * are missing or blank the email takes over, and without an email the result is "".
 */
function nameOf(person: Named | undefined, email: string | null | undefined): string {
  return `${person?.firstName ?? ""} ${person?.lastName ?? ""}`.trim() || email || "";
}

/**
 * Any type other than "employer", a missing one included, counts as "agent".
 */
const typeOf = ({ type }: { type?: string }) => (type === "employer" ? "employer" : "agent");

/**
 * Whoever doesn't have the role "team" is taken for the owner. With the owner away, two members
 * online and one offline, this gives ownerState "away", managersOnline 2, managersAway 0 and
 * connected true; an owner without presence counts as offline.
 */
function activityOf(people: ActivePerson[]) {
  const members = people.filter(({ role }) => role === "team");
  return {
    ownerState: people.find(({ role }) => role !== "team")?.state ?? "offline",
    managersOnline: members.filter(({ state }) => state === "online").length,
    managersAway: members.filter(({ state }) => state === "away").length,
    connected: people.some(({ state }) => state !== "offline"),
    lastActivity: isoOrNull(Math.max(...people.map(({ lastActivityMs }) => lastActivityMs))),
  };
}

/**
 * Connected accounts come first: for a connected `b` and an offline `a` the difference is 1, which
 * puts `b` ahead. Two alike give 0, and the later activity decides. An account without a time
 * counts as 1970 and so ends its group.
 */
function connectedThenLatest(a: LiveTenant, b: LiveTenant): number {
  const timeOf = ({ lastActivity }: LiveTenant) => new Date(lastActivity ?? 0).getTime();
  return Number(b.connected) - Number(a.connected) || timeOf(b) - timeOf(a);
}

/**
 * Presence decides which accounts are listed, and the database only adds names, types and team
 * sizes. Hence a missing Redis is a refusal here, while tenantPeople can still answer from the
 * records.
 */
export async function tenants(): Promise<LiveTenant[]> {
  const redis = await ready();
  if (!redis) throw ApiError.badRequest("Redis not configured (REDIS_URL)", "REDIS_NOT_CONFIGURED");
  requireDatabase();
  assertConnected(redis);
  const people = await withAccounts(await activePeople(redis, DAY_MS, Date.now()));
  const peopleByAccount = groupBy(people, ({ tenantId }) => tenantId);
  // The ObjectId constructor throws on a malformed id, so the filter has to run first; otherwise
  // one bad id would fail the whole list.
  const ids = [...peopleByAccount.keys()].filter(isRecordId).map((id) => new Types.ObjectId(id));
  const [owners, names, teamSizeOf] = await Promise.all([
    Users.find({ _id: { $in: ids } })
      .select(OWNER_FIELDS)
      .lean(),
    accountNames(ids),
    countBy(Teams, { agentId: { $in: ids }, ...NOT_REMOVED }, "agentId"),
  ]);
  // Rows are built from the owners that were found, so an account that has presence but no user
  // record drops out.
  const rows = owners.map((owner): LiveTenant => {
    const tenantId = String(owner._id);
    const ownerName = nameOf(owner, owner.email);
    return {
      tenantId,
      name: names.get(tenantId) || ownerName,
      ownerName,
      type: typeOf(owner),
      managersTotal: teamSizeOf(tenantId),
      ...activityOf(peopleByAccount.get(tenantId) ?? []),
    };
  });
  return rows.toSorted(connectedThenLatest).slice(0, MAX_TENANTS);
}

/**
 * Joins two reads in memory: the team records give the order, and the employees only supply names.
 * Sorting by `_id` keeps the order the same from one request to the next.
 */
async function membersOf(agentId: Types.ObjectId): Promise<LivePerson[]> {
  const members = await Teams.find({ agentId, ...NOT_REMOVED })
    .sort({ _id: 1 })
    .select("employeeId email status lastSeenAt")
    .lean();
  // An empty array adds nothing to a flatMap, so members without an employee are left out of the
  // second query.
  const employeeIds = members.flatMap(({ employeeId }) => employeeId ?? []);
  const employees = await Employees.find({ _id: { $in: employeeIds } })
    .select("firstName lastName")
    .lean();
  // Two ObjectIds with the same value are different Map keys, so the ids are compared as strings.
  // A member without an employee finds no entry, and nameOf falls back to the email.
  const employeeWithId = new Map(employees.map((employee) => [String(employee._id), employee]));
  return members.map(({ _id, employeeId, email, status, lastSeenAt }) => ({
    id: String(_id),
    role: "team",
    name: nameOf(employeeWithId.get(String(employeeId)), email),
    email: email ?? "",
    status: status || "active",
    lastSeenAt: isoOrNull(lastSeenAt),
    ...OFFLINE,
  }));
}

/** The records' `lastSeenAt` is written only every few minutes, so Redis usually has a later time. */
async function withPresence(people: LivePerson[]): Promise<LivePerson[]> {
  const redis = await ready();
  if (!redis) return people;
  const ids = people.map(({ id }) => id);
  // Both answers are matched to people by position, so `ids` must keep the order of `people`. MGET
  // needs at least one key, which the owner at the head of the list provides.
  const [states, seenAt] = await Promise.all([
    statesOf(redis, ids, Date.now()),
    redis.mget(ids.map(PRESENCE_KEYS.seen)),
  ]);
  return people.map((person, index) => {
    const storedMs = new Date(person.lastSeenAt ?? 0).getTime();
    // A missing key gives Number(null), which is 0, and `|| 0` also catches NaN, which would spoil
    // the maximum. Stored 1000 and Redis 4000 give 4000; if both are 0 the person gets null, not a
    // date in 1970.
    const latestMs = Math.max(storedMs, Number(seenAt[index]) || 0);
    return { ...person, ...states[index], lastSeenAt: isoOrNull(latestMs || null) };
  });
}

/** Without Redis everybody is offline, with the times of their records. */
export async function tenantPeople(id: string): Promise<LiveTenantPeople> {
  // Without this check Mongoose would raise a cast error for a malformed id, and the caller would
  // miss the 400.
  if (!isRecordId(id)) throw ApiError.badRequest("Invalid id", "INVALID_ID");
  requireDatabase();
  const account = await Users.findById(id).select(OWNER_FIELDS).lean();
  if (!account) throw ApiError.notFound("Account not found", "NOT_FOUND");
  const [tenantId, type] = [String(account._id), typeOf(account)] as const;
  // The owner's role is the account type, which sets this entry apart from the members with their
  // "team". OFFLINE is the starting state that withPresence overwrites.
  const owner: LivePerson = {
    id: tenantId,
    role: type,
    name: nameOf(account, account.email),
    email: account.email ?? "",
    status: "active",
    lastSeenAt: isoOrNull(account.lastSeenAt),
    ...OFFLINE,
  };
  const people = [owner, ...(await membersOf(account._id))];
  // A failed presence read is logged and costs only the live states: the people then go out as
  // their records describe them.
  return {
    tenantId,
    type,
    people: await withPresence(people).catch(logged("admin live", "presence not read:", people)),
  };
}
