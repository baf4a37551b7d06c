/** The signed-in person as the inbox and the dashboard see them. Nothing in a request can widen the scope. */
import type { PersonType } from "@quorvex/contracts/account";
import type { Refusal } from "@quorvex/contracts/refusal";
import type { Request, Response } from "express";
import type { Types } from "mongoose";
import { buildCompanyScopeFilter, getUserType } from "../core/access/companyAccess.ts";
import { callerId } from "../core/access/signedInRequest.ts";
import { refused } from "../platform/requests/refused.ts";
import { isRecordId } from "../platform/database/recordId.ts";
import { Companies } from "../records/workforce/companies.ts";

export const USER_NOT_FOUND: Refusal = {
  code: "USER_NOT_FOUND",
  tr: "Kullanıcı bulunamadı",
  en: "User not found",
};

/** The ids are object ids, so the scope also works in an aggregation, which doesn't cast. */
export interface Scope {
  userId: Types.ObjectId;
  userType: PersonType;
  /** The account owner; undefined for a team member without one. */
  tenantId: Types.ObjectId | undefined;
  /** The person's companies, of every status. */
  companyFilter: { agentId: Types.ObjectId } | { teamID: Types.ObjectId };
}

export async function scopeOf(id: string): Promise<Scope | null> {
  const caller = isRecordId(id) ? await getUserType(id) : null;
  if (!caller) return null;
  const { userType } = caller;
  const userId = caller.user._id;
  const tenantId = caller.userType === "team" ? caller.user.agentId : userId;
  return { userId, userType, tenantId, companyFilter: buildCompanyScopeFilter(userId, userType) };
}

export function companyIdsOf({ companyFilter }: Scope): Promise<Types.ObjectId[]> {
  return Companies.distinct("_id", companyFilter).exec();
}

/** Responds within the caller's scope, or answers 404 when the token's account no longer exists. */
export async function withScope(
  req: Request,
  res: Response,
  respond: (scope: Scope) => Promise<unknown>,
): Promise<unknown> {
  const scope = await scopeOf(callerId(req));
  return scope ? respond(scope) : refused(404, USER_NOT_FOUND);
}
