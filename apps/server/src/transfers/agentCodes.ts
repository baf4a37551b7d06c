/** The code by which agents address each other. */
import { randomBytes } from "node:crypto";
import type { AgentByCode } from "@quorvex/contracts/api/companyTransfers";
import { CODE_BYTES, makeAgentCode, readAgentCode } from "@quorvex/rules/transfers/references";
import type { Types } from "mongoose";
import { officeName } from "../core/transferLock/officeName.ts";
import { isDuplicateKey } from "../platform/database/connection.ts";
import { type AnyId, isSameId } from "../platform/database/recordId.ts";
import { sameText } from "../records/accounts/accountFields.ts";
import { Users } from "../records/accounts/users.ts";
import { type Actor, assertAgentSide, assertOwner } from "./shared/actors.ts";
import { countLookup } from "./shared/limits.ts";
import { refusal } from "./shared/transferError.ts";

const MAX_DRAWS = 5;

async function storedOrNewCode(_id: Types.ObjectId, drawsLeft: number): Promise<string> {
  const stored = (await Users.findById(_id).select("agentCode").lean())?.agentCode;
  if (stored) return stored;
  if (drawsLeft === 0) throw refusal.codeFailed();
  const agentCode = makeAgentCode(randomBytes(CODE_BYTES));
  try {
    await Users.updateOne({ _id, agentCode: null }, { $set: { agentCode } });
  } catch (error) {
    if (!isDuplicateKey(error)) throw error;
  }
  return storedOrNewCode(_id, drawsLeft - 1);
}

/** An agent gets its code when it first asks, and keeps it. */
export async function agentCodeOf(actor: Actor): Promise<string> {
  assertOwner(actor);
  return storedOrNewCode(actor.id, MAX_DRAWS);
}

/** The agent that a company would move to. Refuses an unknown code, and the current agent's own. */
export async function findAgentByCode(typed: unknown, currentAgentId: AnyId | null) {
  const agentCode = readAgentCode(typed);
  const agent =
    agentCode && (await Users.exists({ agentCode: sameText(agentCode), type: "agent" }));
  if (!agentCode || !agent) throw refusal.target();
  if (isSameId(agent._id, currentAgentId)) throw refusal.self();
  return { id: agent._id, agentCode };
}

/** `caller.agentId` is the agent who must not be found: the caller's own. */
export async function lookUpFor(
  caller: Pick<Actor, "id" | "agentId">,
  code: unknown,
): Promise<AgentByCode> {
  countLookup(caller.id);
  const { id, agentCode } = await findAgentByCode(code, caller.agentId);
  return { agentCode, officeName: await officeName(id) };
}

export async function lookupAgent(actor: Actor, code: unknown): Promise<AgentByCode> {
  assertAgentSide(actor);
  return lookUpFor(actor, code);
}
