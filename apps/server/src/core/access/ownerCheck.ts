/** For company settings that only the account owner may change. */
import type { Request } from "express";
import { isSameId } from "../../platform/database/recordId.ts";
import type { Company } from "../../records/workforce/companies.ts";
import { type Caller, getUserType } from "./companyAccess.ts";
import { callerId } from "./signedInRequest.ts";

export type OwnerCaller = Exclude<Caller, { userType: "team" }>;

export type OwnerCheck =
  | { ok: true; info: OwnerCaller }
  /** 401 when the caller's account doesn't exist, 403 when the caller isn't the owner. */
  | { ok: false; status: 401 | 403 };

/** Checks that the signed-in caller is the agent or employer that owns the company. */
export async function ownerCheck(
  req: Request,
  company: Pick<Company, "agentId">,
): Promise<OwnerCheck> {
  const info = await getUserType(callerId(req));
  if (!info) return { ok: false, status: 401 };
  return info.userType !== "team" && isSameId(company.agentId, info.user._id)
    ? { ok: true, info }
    : { ok: false, status: 403 };
}
