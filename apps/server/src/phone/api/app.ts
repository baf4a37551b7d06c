/** The mobile API's request pipeline. An earlier step answers before a later one runs. */
import { mobileMetaApi } from "@quorvex/contracts/api/mobile/auth";
import { MOBILE_API } from "@quorvex/contracts/api/mobileApi";
import express, { type Express } from "express";
import helmet from "helmet";
import { neverStored } from "../../core/access/responseHeaders.ts";
import { readBodies } from "../../platform/requests/bodies/readBodies.ts";
import { mobileAuth } from "./access/mobileAuth.ts";
import { tokenAccount } from "./access/tokens.ts";
import { authRoutes } from "./auth/authRoutes.ts";
import type { MobileConfig } from "./config.ts";
import { chatRoutes } from "./conversations/chatRoutes.ts";
import { requestRoutes } from "./conversations/requestRoutes.ts";
import { downloadRoutes } from "./documents/downloads.ts";
import { employeeRoutes } from "./employee/employeeRoutes.ts";
import { employerRoutes } from "./employer/employerRoutes.ts";
import { transferRoutes } from "./employer/transferRoutes.ts";
import { errorHandler, notFound, unreadableBody } from "./frame/errors.ts";
import { minVersion } from "./frame/minVersion.ts";
import { limiters } from "./frame/rateLimits.ts";
import { requestLog } from "./frame/requestLog.ts";
import { guard, type MobileRouter, mobileRouter } from "./frame/router.ts";
import { inviteRoutes } from "./joining/inviteRoutes.ts";
import { linkRoutes } from "./joining/linkRoutes.ts";
import { meRoutes } from "./me/meRoutes.ts";
import { notificationRoutes } from "./me/notificationRoutes.ts";

const ROUTERS = [
  authRoutes,
  inviteRoutes,
  linkRoutes,
  meRoutes,
  employeeRoutes,
  employerRoutes,
  requestRoutes,
  notificationRoutes,
  transferRoutes,
  downloadRoutes,
  chatRoutes,
];

function metaRoutes({
  minAppVersion,
  latestAppVersion,
  privacyUrl,
  termsUrl,
}: MobileConfig): MobileRouter {
  const router = mobileRouter("/v1/meta", { logPrefix: "[mobile server-error]" });
  router.answer(mobileMetaApi.meta, [], () => ({
    minAppVersion,
    latestAppVersion,
    serverTime: new Date(),
    privacyUrl,
    termsUrl,
  }));
  return router;
}

const emptyBodyByDefault = guard((req) => {
  req.body ??= {};
});

export function createApp(config: MobileConfig): Express {
  const app = express();
  // Only the reverse proxy on this machine may say where a request comes from.
  app.set("trust proxy", "loopback");
  app.use(helmet(), neverStored, requestLog);
  // Before the gate and the limit: an outdated app must learn the lowest version, and a health probe must pass.
  metaRoutes(config).mountOn(app);
  app.use(minVersion(config.minAppVersion), limiters.general);
  const readBody = readBodies({
    routes: MOBILE_API,
    accountOf: tokenAccount,
    authenticate: mobileAuth,
  });
  app.use(readBody, unreadableBody, emptyBodyByDefault);
  for (const router of ROUTERS) router.mountOn(app);
  // Only a signed-in caller learns that a path doesn't exist.
  app.use("/v1", mobileAuth);
  app.use(notFound, errorHandler);
  return app;
}
