/** The frame of every team handler: only account owners manage a team. */
import type { Request, RequestHandler, Response } from "express";
import { getUserType } from "../../core/access/companyAccess.ts";
import { callerId } from "../../core/access/signedInRequest.ts";
import { handler, refuseInWords } from "../../platform/answers.ts";
import type { UserRecord } from "../../records/accounts/users.ts";

export function forOwners(
  name: string,
  answer: (req: Request, res: Response, owner: UserRecord) => Promise<unknown>,
  refusal = "Yetkiniz yok",
): RequestHandler {
  return handler(`teamController ${name}`, async (req, res) => {
    const caller = await getUserType(callerId(req));
    if (!caller) return refuseInWords(res, 404, "Kullanıcı bulunamadı");
    if (caller.userType === "team") return refuseInWords(res, 403, refusal);
    return answer(req, res, caller.user);
  });
}
