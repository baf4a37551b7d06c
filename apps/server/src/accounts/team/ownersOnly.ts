/** The wrapper for every team handler: only account owners manage a team. */
import type { Route } from "@quorvex/contracts/api/route";
import { getUserType } from "../../core/access/companyAccess.ts";
import { callerId } from "../../core/access/signedInRequest.ts";
import { refusedInWords } from "../../platform/requests/refused.ts";
import {
  routeHandler,
  type RouteRequest,
  type RouteResponse,
  type RouteHandler,
} from "../../platform/requests/routes.ts";
import type { UserRecord } from "../../records/accounts/users.ts";

export function forOwners<R extends Route>(
  name: string,
  answer: (req: RouteRequest<R>, res: RouteResponse<R>, owner: UserRecord) => Promise<unknown>,
  refusal = "Yetkiniz yok",
): RouteHandler<R> {
  return routeHandler<R>(`teamController ${name}`, async (req, res) => {
    const caller = await getUserType(callerId(req));
    if (!caller) return refusedInWords(404, "Kullanıcı bulunamadı");
    if (caller.userType === "team") return refusedInWords(403, refusal);
    return answer(req, res, caller.user);
  });
}
