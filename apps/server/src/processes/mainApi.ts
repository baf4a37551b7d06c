/**
 * The main API, put together: the guards in the order in which a request meets them, and every router.
 * A feature joins with one line in its table: path, router, and the limiter that counts the whole router.
 */
import express, { type Express, type RequestHandler, Router } from "express";
import { authMiddleware } from "../core/access/authMiddleware.ts";
import { clientVersion } from "../core/access/clientRevision.ts";
import { honeypotRoutes } from "../core/access/honeypotRoutes.ts";
import { sanitizeInput } from "../core/access/inputGuards.ts";
import { botDetectionMiddleware, ipBlockingMiddleware } from "../core/access/probeDefence.ts";
import {
  apiLimiter,
  authLimiter,
  generalLimiter,
  payrollLimiter,
} from "../core/access/rateLimits.ts";
import { crossOrigin, securityHeaders } from "../core/access/responseHeaders.ts";
import { authRoutes } from "../accounts/authRoutes.ts";
import { moduleRoutes, ownModuleRoutes } from "../accounts/modules/moduleRoutes.ts";
import { teamRoutes } from "../accounts/team/teamRoutes.ts";
import { logRoutes } from "../core/audit/logRoutes.ts";
import { benefitRoutes } from "../workforce/benefits/benefitRoutes.ts";
import { vehicleHandlers } from "../workforce/benefits/vehicleHandlers.ts";
import { companyRoutes } from "../workforce/companies/companyRoutes.ts";
import { taxFormHandlers } from "../documents/taxForms/taxFormHandlers.ts";
import { employeeRoutes } from "../workforce/employees/employeeRoutes.ts";
import { epsRoutes } from "../hmrc/eps/epsRoutes.ts";
import { hmrcPaymentRoutes } from "../hmrc/eps/payments/hmrcPaymentRoutes.ts";
import { demoRoutes } from "../hmrc/fps/demo/demoRoutes.ts";
import { leaverFpsRoutes } from "../hmrc/fps/leaverFps/leaverFpsRoutes.ts";
import { holidayRoutes } from "../workforce/holiday/holidayRoutes.ts";
import { timesheetRoutes } from "../workforce/hoursImport/timesheetRoutes.ts";
import { payRunRoutes } from "../payRuns/payRunRoutes.ts";
import { pensionContributionRoutes } from "../workforce/pensions/contributions/contributionRoutes.ts";
import { pensionHandlers } from "../workforce/pensions/pensionHandlers.ts";
import { answerNotAvailable, refuse } from "../platform/answers.ts";
import { trustProxySetting } from "../platform/clientAddress.ts";
import { healthRoutes } from "../platform/healthRoutes.ts";
import { taxConfigRoutes } from "../core/taxYears/taxConfigRoutes.ts";
import { guard as transferLock } from "../core/transferLock/transferLock.ts";
import { answerError, answerUnknownPath, needsDatabase, parseBody } from "./requestFrame.ts";

/** Stands for the router of a feature that isn't there yet. */
const notBuilt = Router().use(answerNotAvailable);

type Mount = readonly [path: string, router: RequestHandler, limiter?: RequestHandler];

/** What is cheap comes first, so that a flood never reaches the body parser. */
const FRONT_GUARDS: readonly RequestHandler[] = [
  securityHeaders,
  crossOrigin,
  ipBlockingMiddleware,
  botDetectionMiddleware,
  clientVersion,
  generalLimiter,
  parseBody,
  sanitizeInput,
];

const WITHOUT_DATABASE: readonly Mount[] = [
  ["/tax-config", taxConfigRoutes],
  ["/health-check", healthRoutes],
];

/** They bring their own checks; the internal ones are for our other processes. */
const WITHOUT_SIGN_IN: readonly Mount[] = [
  ["/auth", authRoutes, authLimiter],
  ["/internal/public-links", notBuilt],
  ["/internal/mobile", notBuilt],
  ["/internal/mobile-admin", notBuilt],
  ["/internal/company-transfers", notBuilt],
  ["/demo", demoRoutes],
];

/** No path in here may hold a bait word of the honeypot. */
const SIGNED_IN: readonly Mount[] = [
  ["/companies", companyRoutes, apiLimiter],
  ["/companies", hmrcPaymentRoutes],
  [
    "/employees",
    employeeRoutes({ ...vehicleHandlers, ...pensionHandlers, ...taxFormHandlers }),
    apiLimiter,
  ],
  ["/dashboard", notBuilt, apiLimiter],
  ["/payroll", leaverFpsRoutes, payrollLimiter],
  ["/payroll", payRunRoutes()],
  ["/eps", epsRoutes],
  ["/api/benefits", benefitRoutes],
  ["/api/pension-contributions", pensionContributionRoutes],
  ["/holiday", holidayRoutes],
  ["/timesheet-imports", timesheetRoutes],
  ["/documents", notBuilt],
  ["/folders", notBuilt],
  ["/files", notBuilt],
  ["/file-folders", notBuilt],
  ["/pdfdownload", notBuilt],
  ["/public-links", notBuilt],
  ["/emails", notBuilt],
  ["/email-templates", notBuilt],
  ["/mail-settings", notBuilt],
  ["/company-transfers", notBuilt],
  ["/company-archive", notBuilt],
  ["/mobile-access", notBuilt],
  ["/requests", notBuilt],
  ["/chat", notBuilt],
  ["/tasks", notBuilt],
  ["/notes", notBuilt],
  ["/events", notBuilt],
  ["/support", notBuilt],
  ["/notifications", notBuilt],
  ["/announcements", notBuilt],
  ["/presence", notBuilt],
  ["/logs", logRoutes],
  ["/modules", moduleRoutes],
  ["/users", ownModuleRoutes],
  ["/team", teamRoutes],
];

function mountAll(app: Express, mounts: readonly Mount[]): void {
  for (const [path, router, limiter] of mounts) {
    app.use(path, ...(limiter ? [limiter, router] : [router]));
  }
}

/** `isOpen` tells whether the database has been opened and found to fit this process's keys. */
export function createMainApi(isOpen: () => boolean = () => true): Express {
  const untilOpen: RequestHandler = (_req, res, next) => {
    if (isOpen()) return next();
    refuse(res, 503, {
      code: "SERVER_STARTING",
      tr: "Sunucu başlatılıyor, lütfen biraz sonra tekrar deneyin.",
      en: "The server is starting, please try again shortly.",
    });
  };

  const app = express();
  app.disable("x-powered-by");
  app.set("trust proxy", trustProxySetting());
  app.use(...FRONT_GUARDS);
  mountAll(app, WITHOUT_DATABASE);
  app.use(untilOpen);
  mountAll(app, WITHOUT_SIGN_IN);
  app.use(honeypotRoutes, authMiddleware, needsDatabase, transferLock);
  mountAll(app, SIGNED_IN);
  app.use(answerUnknownPath, answerError);
  return app;
}
