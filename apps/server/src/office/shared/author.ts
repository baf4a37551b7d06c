/** The writer of a task comment or an event note. */
import type { Authored } from "@quorvex/contracts/workspace";
import type { Types } from "mongoose";
import type { Actor } from "../../core/audit/actor.ts";

export function authorFieldsOf(actor: Actor): Authored<Types.ObjectId> {
  return {
    authorId: actor.ownerId,
    authorType: actor.ownerType,
    authorName: actor.ownerName,
    authorEmail: actor.ownerEmail,
  };
}

/** The account owner may delete anything in the tenant, a team member only what it wrote or created. */
export function mayDelete(actor: Actor, authorId: Types.ObjectId): boolean {
  return actor.ownerType !== "team" || actor.ownerId.equals(authorId);
}
