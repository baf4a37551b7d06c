/** The people who can be assigned a task or mentioned in a comment. */
import type { Actor } from "../../core/audit/actor.ts";
import { Refused, refused } from "../../platform/requests/refused.ts";
import { fieldsOf } from "../shared/input.ts";
import { tenantPeople } from "../shared/tenantPeople.ts";
import type { StoredPerson } from "./taskAccess.ts";

const ASSIGNEE_INVALID = refused(400, {
  code: "ASSIGNEE_INVALID",
  tr: "Seçilen kişi ekibinizde değil",
  en: "The chosen person is not in your team",
});

export async function assignableUsers({ agentId }: Actor) {
  return (await tenantPeople(agentId))
    .filter(({ name }) => name)
    .map(({ id, type, name, email }) => ({ userId: id, userType: type, userName: name, email }));
}

/**
 * The people that these references name; a reference without a `userId` is skipped. Type and name
 * come from our records, never from the reference, because the type decides who may see a task.
 */
export async function resolvePeople(
  actor: Actor,
  references: readonly unknown[],
): Promise<StoredPerson[] | Refused> {
  const ids = references.map((reference) => fieldsOf(reference)["userId"]).filter(Boolean);
  if (ids.length === 0) return [];
  const assignable = await assignableUsers(actor);
  const byId = new Map(
    assignable.map(({ email: _email, ...person }) => [person.userId.toHexString(), person]),
  );
  const people = ids.flatMap((id) => (typeof id === "string" && byId.get(id.toLowerCase())) || []);
  return people.length === ids.length ? people : ASSIGNEE_INVALID;
}

/** Null when the reference names nobody. */
export async function resolveAssignee(
  actor: Actor,
  reference: unknown,
): Promise<StoredPerson | null | Refused> {
  const people = await resolvePeople(actor, [reference]);
  return people instanceof Refused ? people : (people[0] ?? null);
}
