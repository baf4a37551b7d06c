/** `/presence`. The office always comes from the caller's account, never from the request. */
import type { PersonType } from "@quorvex/contracts/account";
import { presenceApi } from "@quorvex/contracts/api/presence";
import type { QueryFilter } from "mongoose";
import { callerId } from "../../../core/access/signedInRequest.ts";
import { fullName } from "../../../core/audit/actor.ts";
import { canSeeTeam, type Identity, identityOf } from "../../../core/realtime/rooms.ts";
import { refused } from "../../../platform/requests/refused.ts";
import { isoOrNull } from "../../../platform/isoTime.ts";
import { featureRouter, routeHandler } from "../../../platform/requests/routes.ts";
import { type TeamMember, Teams } from "../../../records/accounts/teams.ts";
import { Users } from "../../../records/accounts/users.ts";
import { memberNames } from "../../memberNames.ts";
import { USER_NOT_FOUND } from "../../viewer.ts";
import { statesOf } from "./presence.ts";

/**
 * One row before live presence is merged in; `lastSeenAt` here is the value stored in the
 * database.
 */
interface Person {
  id: string;
  role: PersonType;
  name: string;
  lastSeenAt?: Date | null;
}

/**
 * Gives a list of one or none, so that a missing account simply adds nobody to the result.
 */
async function readOwner(id: string, role: PersonType): Promise<Person[]> {
  const owner = await Users.findById(id).select("firstName lastName email lastSeenAt").lean();
  if (!owner) return [];
  return [{ id, role, name: fullName(owner) || (owner.email ?? ""), lastSeenAt: owner.lastSeenAt }];
}

/**
 * The filter alone decides who is returned, so callers must limit it to the caller's own office or
 * own id. Sorting by `_id` keeps the order stable between requests.
 */
async function readMembers(filter: QueryFilter<TeamMember>): Promise<Person[]> {
  const members = await Teams.find(filter)
    .select("email employeeId lastSeenAt")
    .sort({ _id: 1 })
    .lean();
  const names = await memberNames(members);
  return members.map(({ _id, email, lastSeenAt }) => {
    const id = String(_id);
    return { id, role: "team", name: names.get(id) || (email ?? ""), lastSeenAt };
  });
}

/**
 * Someone who may not see the team gets only their own row, read from the collection that fits
 * their role. Everyone else gets the agent first, then the members.
 */
async function visiblePeople(identity: Identity): Promise<Person[]> {
  const { userId, role, tenantId } = identity;
  if (!canSeeTeam(identity)) {
    return role === "team" ? readMembers({ _id: userId }) : readOwner(userId, role);
  }
  // Removed and inactive members are hidden here, while a presence sample leaves out only the
  // removed ones.
  const [owner, members] = await Promise.all([
    readOwner(tenantId, "agent"),
    readMembers({ agentId: tenantId, status: { $nin: ["removed", "inactive"] } }),
  ]);
  return [...owner, ...members];
}

const team = routeHandler<typeof presenceApi.team>("presenceController team", async (req, res) => {
  const identity = await identityOf(callerId(req));
  if (!identity) return refused(404, USER_NOT_FOUND);
  const visible = await visiblePeople(identity);
  // One call covers the whole list, and it never rejects: with Redis down, the answer still holds
  // the connections of this process.
  const states = await statesOf(visible.map(({ id }) => id));
  const people = visible.map(({ id, role, name, lastSeenAt }) => {
    const live = states.get(id);
    // The database value can lag, since it is written at most every five minutes while a person
    // stays connected; Redis is written at every touch. Either can be missing, so the later one
    // wins: with 10:00 stored and 10:04 in Redis, the answer is 10:04.
    const times = [isoOrNull(lastSeenAt), live?.lastSeenAt].filter(
      (time) => typeof time === "string",
    );
    // ISO times in UTC sort as text in the order of time, so the last one is the latest. With no
    // time at all the result is null.
    const latest = times.toSorted().at(-1) ?? null;
    return { id, role, name, lastSeenAt: latest, state: live?.state ?? ("offline" as const) };
  });
  // `canSeeTeam` lets the client tell a team of one from a list that was limited to the caller.
  const data = { canSeeTeam: canSeeTeam(identity), me: identity.userId, people };
  return res.json({ success: true, data });
});

export const presenceRoutes = featureRouter("/presence");
presenceRoutes.serve(presenceApi.team, team);
