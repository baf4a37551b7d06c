/**
 * The rooms of the desktop's live channel. An event about one company never goes to `agent:` or `all`,
 * because a team member is in those rooms but sees only the companies assigned to them.
 */
import type { PersonType } from "@quorvex/contracts/account";
import type { Notification } from "@quorvex/contracts/notification";
import { type AnyId, isRecordId, isSameId } from "../../platform/database/recordId.ts";
import { Teams } from "../../records/accounts/teams.ts";
import { Users } from "../../records/accounts/users.ts";
import type { AnnouncementTarget } from "../../records/office/announcements.ts";
import { Companies } from "../../records/workforce/companies.ts";

export const ROLES = ["agent", "employer", "team"] as const satisfies readonly PersonType[];

/** Other processes publish to these names, so they can't change. */
export const R = {
  user: (personId: AnyId) => `user:${String(personId)}`,
  agent: (ownerId: AnyId) => `agent:${String(ownerId)}`,
  company: (companyId: AnyId) => `company:${String(companyId)}`,
  role: (role: PersonType) => `role:${role}`,
  all: "all",
} as const;

type OwnerType = Exclude<PersonType, "team">;

export interface Identity {
  userId: string;
  role: PersonType;
  /** The account owner's id. An owner is their own tenant. */
  tenantId: string;
  /** Null when a team member's owner no longer exists. */
  ownerType: OwnerType | null;
}

async function ownerTypeOf(userId: AnyId): Promise<OwnerType | null> {
  const owner = await Users.findById(userId).select("type").lean();
  return owner && (owner.type === "employer" ? "employer" : "agent");
}

async function accountOf(userId: string): Promise<{ role: PersonType; tenantId?: AnyId } | null> {
  if (!isRecordId(userId)) return null;
  const ownerType = await ownerTypeOf(userId);
  if (ownerType) return { role: ownerType, tenantId: userId };
  const member = await Teams.findById(userId).select("agentId").lean();
  return member && { role: "team", tenantId: member.agentId };
}

/** Null when no account has this id. The account's status is not checked here. */
export async function roomsOf(userId: string): Promise<string[] | null> {
  const account = await accountOf(userId);
  if (!account) return null;
  const { role, tenantId } = account;
  const companies = await Companies.find(role === "team" ? { teamID: userId } : { agentId: userId })
    .select("_id")
    .lean();
  return [
    R.user(userId),
    ...(tenantId ? [R.agent(tenantId)] : []),
    ...companies.map(({ _id }) => R.company(_id)),
    R.role(role),
    R.all,
  ];
}

/** Null for an unknown id and for a team member without an agent. */
export async function identityOf(userId: AnyId): Promise<Identity | null> {
  const account = await accountOf(String(userId));
  if (!account?.tenantId) return null;
  const { role, tenantId } = account;
  const ownerType = role === "team" ? await ownerTypeOf(tenantId) : role;
  return { userId: String(userId), role, tenantId: String(tenantId), ownerType };
}

/** An agent's people see each other. An employer's people see only themselves. */
export function canSeeTeam(identity: Pick<Identity, "ownerType"> | null | undefined): boolean {
  return identity?.ownerType === "agent";
}

interface CompanyPeople {
  agentId?: AnyId | null;
  teamID?: AnyId | null;
}

/** The user rooms of a company's owner and of its assigned team member. */
export function companyPeopleRooms(company: CompanyPeople | null | undefined): string[] {
  if (!company?.agentId) return [];
  const { agentId, teamID } = company;
  return [...new Set([R.user(agentId), R.user(teamID ?? agentId)])];
}

/** The rooms of the people whose inbox shows the item. */
export function notificationRooms(
  {
    audience,
    agentId,
    recipientId,
  }: Pick<Notification<AnyId>, "audience" | "agentId" | "recipientId">,
  company: CompanyPeople | null,
  { recipientIsTeam = false } = {},
): string[] {
  if (audience === "company") return companyPeopleRooms({ agentId, teamID: company?.teamID });
  const isShown = recipientId && (recipientIsTeam || isSameId(recipientId, agentId));
  return isShown ? [R.user(recipientId)] : [];
}

export function announcementRooms({ target }: { target?: AnnouncementTarget<AnyId> }): string[] {
  if (target?.kind === "all") return [R.all];
  if (target?.kind === "agent" && target.agentId) return [R.agent(target.agentId)];
  const role = ROLES.find((known) => known === target?.role);
  return target?.kind === "role" && role ? [R.role(role)] : [];
}
