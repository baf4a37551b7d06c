/** Who may use the chat. Nothing is cached, so a removal takes effect at once. */
import type { ChatPerson } from "@quorvex/contracts/chat";
import { type Identity, identityOf } from "../../core/realtime/rooms.ts";
import { type AnyId, isSameId } from "../../platform/database/recordId.ts";
import { Teams } from "../../records/accounts/teams.ts";
import { Users } from "../../records/accounts/users.ts";
import { userReadModel } from "../../records/readModels.ts";
import { tenantPeople } from "../shared/tenantPeople.ts";

export interface ChatIdentity extends Identity {
  canChat: boolean;
}

export async function isActiveMember(tenantId: AnyId, userId: AnyId): Promise<boolean> {
  const found = isSameId(tenantId, userId)
    ? await Users.exists({ _id: userId, status: { $ne: "inactive" } })
    : await Teams.exists({
        _id: userId,
        agentId: tenantId,
        status: { $nin: ["removed", "inactive"] },
      });
  return found !== null;
}

/** The accounts whose people can open a chat: those of agents, while the owner is active. The phone's processes ask it too. */
export async function officesWithChat(ownerIds: readonly AnyId[]): Promise<AnyId[]> {
  const offices = await userReadModel()
    .find({ _id: { $in: ownerIds }, type: { $ne: "employer" }, status: { $ne: "inactive" } })
    .select("_id")
    .lean();
  return offices.map(({ _id }) => _id);
}

/** Null for an unknown account. */
export async function chatIdentity(userId: AnyId): Promise<ChatIdentity | null> {
  const identity = await identityOf(userId);
  if (!identity) return null;
  const { tenantId, role } = identity;
  const canChat =
    (await officesWithChat([tenantId])).length > 0 &&
    (role !== "team" || (await isActiveMember(tenantId, userId)));
  return { ...identity, canChat };
}

/** The tenant's people who may chat now, the owner first. */
export async function people(tenantId: AnyId): Promise<ChatPerson[]> {
  return (await tenantPeople(tenantId))
    .filter(({ status }) => status !== "inactive")
    .map(({ id, type, name }) => ({
      id: String(id),
      role: type === "team" ? type : "agent",
      name,
    }));
}
