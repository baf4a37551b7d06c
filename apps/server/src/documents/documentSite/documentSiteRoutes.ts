/** `/internal/public-links`: everything that the document site asks the main API. */
import { documentSiteApi as api } from "@quorvex/contracts/api/documentSite";
import type { Route } from "@quorvex/contracts/api/route";
import type { RequestHandler } from "express";
import * as confirmation from "../../accounts/emailVerification/confirmationController.ts";
import * as passwords from "../../accounts/passwords/passwordController.ts";
import { requireStringFields } from "../../core/access/inputGuards.ts";
import { sharedSecretAuth } from "../../core/access/sharedSecret.ts";
import { featureRouter } from "../../platform/requests/routes.ts";
import { download, render, unlock, view } from "./publicLinkController.ts";
import {
  guessLimit,
  perVisitor,
  readLimit,
  serveVisitor,
  viewLimit,
  withoutSecretLimit,
} from "./visitorLimits.ts";

const BASE_PATH = "/internal/public-links";

/**
 * Created once and given to both reset routes, so checking a token and setting the password draw
 * on the same 20 calls. A limiter for each route would double that.
 */
const resetLimit = perVisitor(20);
const verifyLimit = perVisitor(20);

export const documentSiteRoutes = featureRouter(BASE_PATH);
// The order matters. Calls without the secret are counted before the check turns them away, and
// `serveVisitor` reads the visitor's address from a header that means something only after that
// check.
documentSiteRoutes.use(
  withoutSecretLimit,
  sharedSecretAuth("PUBLIC_VIEWER_SECRET", { label: "public-viewer" }),
  serveVisitor,
);
documentSiteRoutes.serve(api.view, viewLimit, view);
// `guessLimit` comes first, so a connection that has guessed too often is refused without using up
// a read. `countAnswer` relies on `readLimit` having counted the call.
documentSiteRoutes.serve(api.unlock, guessLimit, readLimit, unlock);
documentSiteRoutes.serve(api.download, readLimit, download);
documentSiteRoutes.serve(api.render, render);

/** Serves a handler of `/auth` under the site's path too. */
function serveAgain(
  route: Route,
  limit: RequestHandler,
  fields: string[],
  handler: RequestHandler,
) {
  // The router adds `BASE_PATH` itself, so `/internal/public-links/password-reset/check` is
  // registered as `/password-reset/check`.
  const path = route.path.slice(BASE_PATH.length);
  documentSiteRoutes.post(path, limit, requireStringFields(fields, fields), handler);
}

serveAgain(api.checkResetToken, resetLimit, ["token"], passwords.check);
serveAgain(api.resetPassword, resetLimit, ["token", "newPassword"], passwords.reset);
serveAgain(api.checkEmailToken, verifyLimit, ["token"], confirmation.check);
serveAgain(api.verifyEmail, verifyLimit, ["token"], confirmation.verify);
