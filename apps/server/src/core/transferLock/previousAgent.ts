/** What a company's agent may see of the submissions that another agent sent for it before. */
import { textOf } from "@quorvex/rules/rti/fieldText";
import type { Company } from "../../records/workforce/companies.ts";
import { type User, Users } from "../../records/accounts/users.ts";

export type CurrentAgent = Pick<User, "email" | "payeAgentIdCode">;

/** The agent as an FPS or EPS names it. */
interface AgentOnMessage {
  agentId?: string;
  contact?: { email?: { address?: string } | null } | null;
}

export async function currentAgentOf(
  company: Pick<Company, "agentId"> | null | undefined,
): Promise<CurrentAgent | null> {
  if (!company?.agentId) return null;
  return Users.findById(company.agentId).select("email payeAgentIdCode").lean<CurrentAgent>();
}

/** Only two values that are there can differ. */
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

/** For an answer: the message data without another agent's contact person. What is stored stays as it was sent. */
export function withoutForeignContact<Json extends { agent?: AgentOnMessage }>(
  json: Json,
  agent: CurrentAgent | null,
): Json {
  if (!json.agent?.contact || !isForeign(json.agent, agent)) return json;
  const { contact: _contact, ...office } = json.agent;
  return { ...json, agent: office };
}
