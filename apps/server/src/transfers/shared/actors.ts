/** Who is calling, and which side of a transfer they are on. */
import type { PersonType } from "@quorvex/contracts/account";
import type { TransferRole } from "@quorvex/contracts/companyTransfer";
import { isUnsentDraft } from "@quorvex/rules/transfers/transferRules";
import type { Types } from "mongoose";
import { checkCompanyAccess } from "../../core/access/companyAccess.ts";
import { type AnyId, isRecordId, isSameId } from "../../platform/database/recordId.ts";
import { Teams } from "../../records/accounts/teams.ts";
import { Users } from "../../records/accounts/users.ts";
import type { CompanyTransfer } from "../../records/transfers/companyTransfers.ts";
import { type MovingCompany, readCompany } from "./companies.ts";
import { findTransfer } from "./state.ts";
import { refusal } from "./transferError.ts";

/** Somebody signed in to the desktop. */
export interface Actor {
  id: Types.ObjectId;
  type: PersonType;
  /** The account that the actor works for: an owner's own id. */
  agentId: Types.ObjectId | null;
}

/** An agent's owner or team member. An employer account takes no part in transfers. */
export interface AgentActor extends Actor {
  type: "agent" | "team";
}

export interface Side {
  t: CompanyTransfer;
  role: TransferRole;
}

const LIVE_MEMBER = { status: { $nin: ["removed", "inactive"] } } as const;

export async function actorOf(userId: string | undefined): Promise<Actor | null> {
  if (!isRecordId(userId)) return null;
  const owner = await Users.findById(userId).select("type").lean();
  if (owner) return { id: owner._id, type: owner.type ?? "agent", agentId: owner._id };
  const member = await Teams.findOne({ _id: userId, ...LIVE_MEMBER })
    .select("agentId")
    .lean();
  return member && { id: member._id, type: "team", agentId: member.agentId ?? null };
}

export function isOwner(actor: Actor): boolean {
  return actor.type === "agent";
}

export function assertOwner(actor: Actor): asserts actor is AgentActor {
  if (!isOwner(actor)) throw refusal.forbidden();
}

export function assertAgentSide(actor: Actor): asserts actor is AgentActor {
  if (actor.type === "employer") throw refusal.forbidden();
}

/** The member's id if they still work for this agent, else null. */
export async function liveMemberId(
  agentId: AnyId | null,
  memberId: AnyId | null,
): Promise<Types.ObjectId | null> {
  if (!agentId || !memberId) return null;
  return (await Teams.exists({ _id: memberId, agentId, ...LIVE_MEMBER }))?._id ?? null;
}

/** Another agent's company is refused like one that doesn't exist. */
export async function companyForFrom(actor: Actor, companyId: unknown): Promise<MovingCompany> {
  if (!isRecordId(companyId)) throw refusal.notFound();
  assertAgentSide(actor);
  const company = await readCompany(companyId);
  if (!company || !isSameId(company.agentId, actor.agentId)) throw refusal.notFound();
  if (!checkCompanyAccess(company, actor.id, actor.type)) throw refusal.notFound();
  return company;
}

export function roleIn(t: CompanyTransfer, { id, type }: Actor): TransferRole | null {
  if (type === "team")
    return t.status === "draft" && isSameId(t.initiatedBy.id, id) ? "from" : null;
  if (type !== "agent") return null;
  if (isSameId(t.fromAgentId, id)) return "from";
  return isSameId(t.toAgentId, id) && !isUnsentDraft(t) ? "to" : null;
}

/** Only an account owner gets a transfer; with `teamDraftOk` a team member gets its own draft too. */
export async function loadFor(
  actor: Actor,
  id: unknown,
  { teamDraftOk = false } = {},
): Promise<Side> {
  if (!teamDraftOk) assertOwner(actor);
  const t = await findTransfer(id);
  const role = t && roleIn(t, actor);
  if (t && role) return { t, role };
  throw isOwner(actor) ? refusal.notFound() : refusal.forbidden();
}

/** The transfer, for a step that only the owner of this side may take. */
export async function loadAs(
  side: TransferRole,
  actor: Actor,
  id: unknown,
): Promise<CompanyTransfer> {
  const { t, role } = await loadFor(actor, id);
  if (role !== side) throw refusal.forbidden();
  return t;
}
