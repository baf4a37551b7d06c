/** Jobs that were discovered by the account's address, and leaving a company. */
import { mobileLinksApi as api } from "@quorvex/contracts/api/mobile/invites";
import { confirmDiscovered, discoveredCandidates } from "../../services/links/discovery.ts";
import { leaveLink } from "../../services/links/links.ts";
import { mobileAuth } from "../access/mobileAuth.ts";
import { accountIdOf } from "../access/session.ts";
import { mobileRouter } from "../frame/router.ts";

/**
 * `mobileAuth` runs ahead of each route's own guards, so the empty lists below still require a
 * session.
 */
export const linkRoutes = mobileRouter("/v1/links", {
  logPrefix: "[mobile server-error]",
  guards: [mobileAuth],
});
const { answer } = linkRoutes;
/**
 * The account comes from the session and not from the path or body, so a client can't name another
 * one.
 */
const caller = (req: object) => ({ account: { _id: accountIdOf(req) } });

answer(api.getDiscovered, [], async (req) => ({ items: await discoveredCandidates(caller(req)) }));
answer(api.confirmDiscovered, [], (req) =>
  confirmDiscovered({
    ...caller(req),
    candidateId: req.params.candidateId,
    answers: req.body.answers,
  }),
);
// Returns nothing, which the router sends as `data: {}`.
answer(api.leaveLink, [], async (req) => {
  await leaveLink({ ...caller(req), linkId: req.params.linkId });
});
