/** For settings of a company that nobody but its account owner may change. */
import type { Request } from "express";
import { isSameId } from "../../platform/recordId.ts";
import type { Company } from "../../records/workforce/companies.ts";
import { type Caller, getUserType } from "./companyAccess.ts";
import { callerId } from "./signedInRequest.ts";

export type OwnerCaller = Exclude<Caller, { userType: "team" }>;

export type OwnerCheck =
  | { ok: true; info: OwnerCaller }
  /** 401 for nobody we know, 403 for anybody else. */
  | { ok: false; status: 401 | 403 };

/** Whether the signed-in caller is the account, agent or employer, that the company belongs to. */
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
