/** Who sends a user's mail: the signed-in person, and the account whose name the mail carries. */
import type { Request } from "express";
import { CodedError } from "../../platform/codedError.ts";
import type { AnyId } from "../../platform/database/recordId.ts";
import { Users } from "../../records/accounts/users.ts";
import { type Actor, resolveActor } from "../audit/actor.ts";
import { oneLine } from "./recipients.ts";
import { quoteName } from "./transports/transport.ts";

export async function mailActorOf({ user }: Request): Promise<Actor> {
  if (!user) {
    throw new CodedError("ACTOR_NOT_FOUND", "Oturum gerekli / Authentication required", 401);
  }
  const actor = await resolveActor(user.userId);
  if (!actor) throw new CodedError("ACTOR_NOT_FOUND", "Hesap bulunamadı / Account not found", 401);
  return actor;
}

export async function accountOf(agentId: AnyId): Promise<{ name: string; email: string }> {
  const owner = await Users.findById(agentId)
    .select("type agentName companyName firstName lastName email")
    .lean();
  if (!owner) return { name: "Quorvex", email: "" };
  const { agentName, companyName, firstName = "", lastName = "", email = "" } = owner;
  const tradingNames = owner.type === "agent" ? [agentName, companyName] : [companyName, agentName];
  const name = [...tradingNames, `${firstName} ${lastName}`, email]
    .map((candidate) => oneLine(candidate).trim())
    .find(Boolean);
  return { name: name ?? "Quorvex", email };
}

/** The sender name of a user's mail on the system transport. Nobody may pose as us or as HMRC. */
export function viaName(accountName: string): string {
  const name = quoteName(accountName).slice(0, 60).trim();
  return !name || /quorvex|hmrc/iu.test(name) ? "Quorvex" : `${name} via Quorvex`;
}
