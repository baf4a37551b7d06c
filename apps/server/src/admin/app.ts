/** The admin API's middleware, in the order in which a request passes it. */
import { ADMIN_API_PREFIX } from "@quorvex/contracts/api/admin/shared";
import { ADMIN_API } from "@quorvex/contracts/api/adminApi";
import compression from "compression";
import cors from "cors";
import express, { type Express, type RequestHandler } from "express";
import helmet from "helmet";
import { neverStored } from "../core/access/responseHeaders.ts";
import { publishThrough } from "../core/realtime/toRooms.ts";
import { trustProxySetting } from "../platform/requests/clientAddress.ts";
import { readBodies } from "../platform/requests/bodies/readBodies.ts";
import { settings } from "../platform/settings.ts";
import { authenticate } from "./auth/guards.ts";
import { cleanInput } from "./pipeline/cleanInput.ts";
import { errorHandler, notFound } from "./pipeline/errorHandler.ts";
import { isProd, logger } from "./pipeline/logger.ts";
import { apiLimiter, tokenAccount } from "./pipeline/rateLimiter.ts";
import { livePublisher } from "./pipeline/redis.ts";
import { adminRoutes } from "./routes.ts";

/**
 * Waits for `finish`, when the status and the headers are settled. The size is "-" if the answer
 * has no content length, as when it was compressed on the way out.
 */
const logRequest: RequestHandler = (req, res, next) => {
  const startedAt = performance.now();
  res.once("finish", () => {
    const elapsed = `${(performance.now() - startedAt).toFixed(1)} ms`;
    const size = res.get("content-length") ?? "-";
    logger.debug(
      `[admin-api] ${req.method} ${req.originalUrl} ${res.statusCode} ${elapsed} ${size}`,
    );
  });
  next();
};

export function createAdminApi(): Express {
  publishThrough(livePublisher);
  const app = express();
  // Decides how Express works out `req.ip`, which the audit log stores.
  app.set("trust proxy", trustProxySetting());
  app.use(helmet(), neverStored);
  // The refresh token travels in a cookie, so credentials must be allowed, and browsers then
  // insist on a named origin instead of a wildcard.
  app.use(cors({ origin: settings().ADMIN_FRONTEND_ORIGIN, credentials: true }));
  app.use(compression());
  if (!isProd()) app.use(logRequest);
  const readBody = readBodies({
    routes: ADMIN_API,
    accountOf: tokenAccount,
    authenticate,
    takesForms: true,
  });
  // The limiter stands before the body reader, so a refused request is not parsed; `cleanInput`
  // needs the body that has been read.
  app.use(ADMIN_API_PREFIX, apiLimiter(), readBody, cleanInput, adminRoutes());
  app.use(notFound);
  // Must stay last: Express hands an error only to handlers registered after the place where it
  // arose.
  app.use(errorHandler);
  return app;
}
