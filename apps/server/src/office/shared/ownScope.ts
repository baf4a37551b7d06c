import type { Actor } from "../../core/audit/actor.ts";

/** A filter: an account owner reaches every record of the tenant, a team member only those it created. */
export function scopeOf({ agentId, ownerId, ownerType }: Actor) {
  return ownerType === "team" ? { agentId, ownerId } : { agentId };
}
