/** The access rules that documents, files and their folders have in common, as query filters. */
import type { Actor } from "../core/audit/actor.ts";
import { idOf } from "./input.ts";

export function isTeamMember(actor: Actor): boolean {
  return actor.ownerType === "team";
}

/** An account owner may change any record of its tenant, a team member only its own. */
export function buildMutationFilter(actor: Actor, id: unknown) {
  const { agentId, ownerId } = actor;
  return { _id: idOf(id), agentId, ...(isTeamMember(actor) && { ownerId }) };
}
