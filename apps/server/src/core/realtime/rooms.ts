/** The rooms of the desktop's live channel. */
import type { AnyId } from "../../platform/recordId.ts";

/** Those of the people who see a company: its owner, and the team member who looks after it. */
export function companyPeopleRooms(
  company: { agentId?: AnyId; teamID?: AnyId } | null | undefined,
): string[] {
  if (!company?.agentId) return [];
  const people = new Set([company.agentId, company.teamID].filter(Boolean).map(String));
  return [...people].map((id) => `user:${id}`);
}
