/** Records who is connected, for the admin panel's chart. */
import { type AnyId, isRecordId } from "../../../platform/database/recordId.ts";
import { Teams } from "../../../records/accounts/teams.ts";
import { AdminPresenceStats, type PresenceStat } from "../../../records/office/presenceStats.ts";
import { type ConnectedPerson, snapshot } from "./presence.ts";

/**
 * Five minutes, the width of one point in the stored series.
 */
export const SLOT_MS = 300_000;

type Figures = Omit<PresenceStat<string>, "at">;
type Members = ReadonlyMap<string, { agentId?: AnyId; status?: string }>;

/**
 * Maps each role to the total it raises; a team member counts as a manager.
 */
const COUNTER = { agent: "agents", employer: "employers", team: "managers" } as const;

/**
 * An agent or employer is their own tenant, and a team member belongs to their agent. Undefined
 * means that the person is not counted.
 */
function tenantOf({ id, role }: ConnectedPerson, teams: Members): string | undefined {
  if (role !== "team") return id;
  const member = teams.get(id);
  return member?.status === "removed" ? undefined : member?.agentId?.toString();
}

export function summarise(people: readonly ConnectedPerson[], teams: Members): Figures {
  const totals = { agents: 0, employers: 0, managers: 0, sockets: 0 };
  const tenants = new Map<string, Figures["byTenant"][number]>();
  for (const person of people) {
    const tenantId = tenantOf(person, teams);
    // Skipping here keeps the person out of the totals too, sockets included.
    if (!tenantId) continue;
    totals[COUNTER[person.role]] += 1;
    totals.sockets += person.sockets;
    // The row may be started by a member before the owner turns up, or without the owner at all,
    // so `owner` starts as false.
    const row = tenants.get(tenantId) ?? { tenantId, owner: false, managers: 0 };
    if (person.role === "team") row.managers += 1;
    else row.owner = true;
    tenants.set(tenantId, row);
  }
  // Applied after the totals, so a person under a malformed tenant id still counts there but gets
  // no row.
  const byTenant = [...tenants.values()].filter(({ tenantId }) => isRecordId(tenantId));
  return { ...totals, byTenant };
}

/** A second run in the same slot overwrites the first. */
export async function sample(now = Date.now()) {
  // A rejection from here ends the run before anything is written, so a Redis outage leaves a gap
  // and not a zero.
  const people = await snapshot(now);
  // Mongoose can't cast a malformed id, and one of them would make the whole query fail.
  const ids = people
    .filter(({ id, role }) => role === "team" && isRecordId(id))
    .map(({ id }) => id);
  const members = await Teams.find({ _id: { $in: ids } })
    .select("agentId status")
    .lean();
  const figures = summarise(people, new Map(members.map((one) => [String(one._id), one])));
  // Rounds down to the start of the slot: 1,000,000 becomes 900,000. Every run within a slot
  // therefore addresses the same record.
  const at = new Date(now - (now % SLOT_MS));
  await AdminPresenceStats.updateOne({ at }, { $set: figures }, { upsert: true });
  return { at, ...figures, byTenant: figures.byTenant.length };
}
