/** What a company's agent may see of the submissions that a previous agent sent. */
import { textOf } from "@quorvex/rules/rti/fieldText";
import { pick } from "../../platform/database/pick.ts";
import type { Company } from "../../records/workforce/companies.ts";
import { type User, Users } from "../../records/accounts/users.ts";

export type CurrentAgent = Pick<User, "email" | "payeAgentIdCode">;

/** The agent block of an FPS or EPS. */
interface AgentOnMessage {
  agentId?: string;
  contact?: { email?: { address?: string } | null } | null;
}

export async function currentAgentOf(
  company: Pick<Company, "agentId"> | null | undefined,
): Promise<CurrentAgent | null> {
  if (!company?.agentId) return null;
  return pick(Users, ["email", "payeAgentIdCode"]).findById(company.agentId);
}

/** False when either value is empty. */
function differ(one: unknown, other: unknown): boolean {
  const [a, b] = [one, other].map((value) => textOf(value).trim().toLowerCase());
  return Boolean(a) && Boolean(b) && a !== b;
}

export function isForeign(
  block: AgentOnMessage | null | undefined,
  agent: CurrentAgent | null | undefined,
): boolean {
  if (!block || !agent) return false;
  return (
    differ(block.agentId, agent.payeAgentIdCode) ||
    differ(block.contact?.email?.address, agent.email)
  );
}

/** The message data for a response, without another agent's contact details. The stored data is unchanged. */
export function withoutForeignContact<Json extends { agent?: AgentOnMessage }>(
  json: Json,
  agent: CurrentAgent | null,
): Json {
  if (!json.agent?.contact || !isForeign(json.agent, agent)) return json;
  const { contact: _contact, ...office } = json.agent;
  return { ...json, agent: office };
}
