/**
 * A director's part in a company transfer. This process checks the sign-in, the link, the authenticator and the
 * step-up. The main API refuses everybody but an Owner, and applies the rules.
 */
import type { StepUpAction } from "@quorvex/contracts/api/mobile/auth";
import { mobileTransfersApi as api } from "@quorvex/contracts/api/mobile/transfers";
import type { DirectorAction } from "@quorvex/contracts/api/mobileInternal";
import type { Route } from "@quorvex/contracts/api/route";
import { officeName } from "../../../core/transferLock/officeName.ts";
import { clientIp } from "../../../platform/requests/clientAddress.ts";
import type { RouteRequest } from "../../../platform/requests/routes.ts";
import type { MobileLink } from "../../../records/phone/mobileLinks.ts";
import { companyReadModel } from "../../../records/readModels.ts";
import { CompanyTransfers } from "../../../records/transfers/companyTransfers.ts";
import { requireLink, requireMfa, stepUp } from "../access/guards.ts";
import { mobileAuth } from "../access/mobileAuth.ts";
import { linkOf, sessionOf } from "../access/session.ts";
import { limiters } from "../frame/rateLimits.ts";
import { mobileRouter } from "../frame/router.ts";
import { callTransfer, type TransferCall } from "../mainApiCalls.ts";
import { textIn } from "../../../platform/requests/texts.ts";

async function agentCard({ companyId, linkedAt }: MobileLink) {
  const company = await companyReadModel().findById(companyId).select("agentId createdAt").lean();
  const toAgentId = company?.agentId;
  // The latest completed transfer to the office the company has now; earlier moves to other
  // offices don't match. A company without an agent skips the query.
  const move =
    toAgentId &&
    (await CompanyTransfers.findOne({ companyId, toAgentId, status: "completed" })
      .sort({ completedAt: -1 })
      .select("completedAt")
      .lean());
  // The first date known wins: the completed move, then the day this account was linked, then the
  // company's creation. A company that never moved therefore shows the date of the link.
  return {
    officeName: await officeName(toAgentId),
    since: move?.completedAt ?? linkedAt ?? company?.createdAt ?? null,
  };
}

/**
 * The handlers below take the session and the link from the request without checks of their own,
 * so these guards have to stay in front of them.
 */
export const transferRoutes = mobileRouter("/v1/employer", {
  logPrefix: "[mobile transfers]",
  guards: [mobileAuth, requireLink("employer", ["query", "body"]), requireMfa],
});

interface Forwarding<R extends Route> {
  /** The step-up that a writing action needs. */
  confirmedBy?: StepUpAction;
  /**
   * Picks what goes on to the main API; other fields of the request are dropped. Without it the
   * body sent is empty.
   */
  bodyOf?: (req: RouteRequest<R>) => TransferCall["body"];
}

/** Responds with the main API's `data` unchanged. */
function forward<R extends Route>(
  route: R,
  action: DirectorAction,
  { confirmedBy, bodyOf }: Forwarding<R> = {},
): void {
  // `confirmedBy` does two things: it puts the step-up guard in front of the handler, and it makes
  // the call report a step-up. As both hang on one option, a call can't claim a confirmation that
  // wasn't asked for. The rate limit comes before the step-up.
  transferRoutes.serve(
    route,
    [limiters.mainApi, ...(confirmedBy ? [stepUp(confirmedBy)] : [])],
    async (req, res) => {
      // Account, device and link come from the signed-in request, never from the body, so a caller
      // can't name somebody else's.
      const { accountId, deviceId } = sessionOf(req);
      const data = await callTransfer({
        action,
        dir: { accountId, linkId: String(linkOf(req)._id) },
        body: bodyOf?.(req as unknown as RouteRequest<R>) ?? {},
        opts: confirmedBy
          ? { stepUp: true, ip: clientIp(req), device: deviceId }
          : { stepUp: false },
      });
      // Reached only when the call succeeded. A failure leaves the handler as a rejection, before
      // a response is written.
      res.json({ success: true, data });
    },
  );
}

const byId = ({ params }: { params: { id: string } }) => ({ id: params.id });

// Answered from this process's own reads, so it doesn't use up the limit on main API calls.
transferRoutes.answer(api.getAgent, [], (req) => agentCard(linkOf(req)));
forward(api.listTransfers, "list");
forward(api.getTransfer, "get", { bodyOf: byId });
forward(api.lookupAgent, "lookupAgent", { bodyOf: ({ body }) => ({ code: textIn(body.code) }) });
forward(api.startTransfer, "start", {
  confirmedBy: "transfer_start",
  // Either field name is accepted. If both hold text, `toAgentCode` wins, and a blank one falls
  // through to `agentCode`.
  bodyOf: ({ body }) => ({
    agentCode: textIn(body.toAgentCode) || textIn(body.agentCode),
    note: textIn(body.note),
  }),
});
// Shares the step-up of starting a transfer, so a confirmation for that action is what this route
// asks for too.
forward(api.createTransferCode, "createCode", { confirmedBy: "transfer_start" });
forward(api.revokeTransferCode, "revokeCode", { confirmedBy: "transfer_code_revoke" });
forward(api.approveTransfer, "approve", { confirmedBy: "transfer_approve", bodyOf: byId });
forward(api.rejectTransfer, "reject", {
  confirmedBy: "transfer_reject",
  // The id comes from the path and only the reason from the body, so an id in the body has no
  // effect.
  bodyOf: (req) => ({ ...byId(req), reason: textIn(req.body.reason) }),
});
forward(api.cancelTransfer, "cancel", { confirmedBy: "transfer_cancel", bodyOf: byId });
forward(api.endArchiveAccess, "revokeArchive", {
  confirmedBy: "transfer_archive_revoke",
  bodyOf: byId,
});
