/**
 * Assembles the main API: the guards in the order in which they run, then every router. To add a feature, add
 * an entry to a mount table: its path, how to load its router, and optionally a rate limiter for the whole router. The
 * limiter runs before the request's body is read.
 */
import express, { type Express, type RequestHandler } from "express";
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
import { crossOrigin, neverStored, securityHeaders } from "../core/access/responseHeaders.ts";
import { refused } from "../platform/requests/refused.ts";
import { trustProxySetting } from "../platform/requests/clientAddress.ts";
import { group, type LoadGroup, routesOf } from "../platform/requests/routeGroups.ts";
import { healthRoutes } from "../platform/requests/healthRoutes.ts";
import { taxConfigRoutes } from "../core/taxYears/taxConfigRoutes.ts";
import { guard as transferLock } from "../core/transferLock/transferLock.ts";
import type { IsOpen } from "./openDatabase.ts";
import { answerError, answerUnknownPath, needsDatabase, readBody } from "./requestFrame.ts";

/**
 * A path may have several entries. A limiter is mounted on the path and not on one router, so the
 * one on the first `/companies` entry also covers the second. Repeating it there would run it
 * twice for each request.
 */
type Mount = readonly [path: string, load: LoadGroup, limiter?: RequestHandler];

/**
 * The pay run routes use share links and phone publication, which belong to other features. They
 * are loaded here and handed over, so this is the place where those features are joined.
 */
async function loadPayRunRoutes() {
  const [{ payRunRoutes }, { shareLinks }, { publishBatch }] = await Promise.all([
    import("../payRuns/payRunRoutes.ts"),
    import("../documents/publicLinks/payslipShareLinks.ts"),
    import("../phone/services/publication/publish.ts"),
  ]);
  return payRunRoutes({ shareLinks, publishBatch });
}

/**
 * Joined in the same way: the team routes receive `passOnWork` from the tasks feature as an
 * argument.
 */
async function loadTeamRoutes() {
  const [{ teamRoutes }, { passOnWork }] = await Promise.all([
    import("../accounts/team/teamRoutes.ts"),
    import("../office/tasks/leftWork.ts"),
  ]);
  return teamRoutes(passOnWork);
}

async function loadMobileInternalRoutes() {
  const [{ mobileInternalRoutes }, { director }] = await Promise.all([
    import("../phone/desk/internal/mobileInternalRoutes.ts"),
    import("../transfers/director/directorOperations.ts"),
  ]);
  return mobileInternalRoutes(director);
}

/** Cheap checks come first, so that a flood of requests never reaches the body reader. */
const FRONT_GUARDS: readonly RequestHandler[] = [
  securityHeaders,
  crossOrigin,
  ipBlockingMiddleware,
  botDetectionMiddleware,
  clientVersion,
  generalLimiter,
];

/** These routers do their own authentication. The internal ones are called by our other processes. */
const WITHOUT_SIGN_IN: readonly Mount[] = [
  ["/auth", group(() => import("../accounts/authRoutes.ts"), "authRoutes"), authLimiter],
  [
    "/internal/public-links",
    group(() => import("../documents/documentSite/documentSiteRoutes.ts"), "documentSiteRoutes"),
  ],
  ["/internal/mobile", loadMobileInternalRoutes],
  [
    "/internal/mobile-admin",
    group(() => import("../phone/desk/admin/mobileAdminRoutes.ts"), "mobileAdminRoutes"),
  ],
  [
    "/internal/company-transfers",
    group(() => import("../transfers/casework/caseworkRoutes.ts"), "caseworkRoutes"),
  ],
  ["/demo", group(() => import("../hmrc/fps/demo/demoRoutes.ts"), "demoRoutes")],
];

/** No path here may contain one of the honeypot's bait words. */
const SIGNED_IN: readonly Mount[] = [
  [
    "/companies",
    group(() => import("../workforce/companies/companyRoutes.ts"), "companyRoutes"),
    apiLimiter,
  ],
  [
    "/companies",
    group(() => import("../hmrc/eps/payments/hmrcPaymentRoutes.ts"), "hmrcPaymentRoutes"),
  ],
  [
    "/employees",
    group(() => import("../workforce/pensions/employeePensionRoutes.ts"), "employeePensionRoutes"),
    apiLimiter,
  ],
  ["/employees", group(() => import("../workforce/employees/employeeRoutes.ts"), "employeeRoutes")],
  ["/employees", group(() => import("../workforce/benefits/vehicleRoutes.ts"), "vehicleRoutes")],
  ["/employees", group(() => import("../documents/taxForms/taxFormRoutes.ts"), "taxFormRoutes")],
  [
    "/dashboard",
    group(() => import("../office/dashboard/dashboardRoutes.ts"), "dashboardRoutes"),
    apiLimiter,
  ],
  [
    "/payroll",
    group(() => import("../hmrc/fps/leaverFps/leaverFpsRoutes.ts"), "leaverFpsRoutes"),
    payrollLimiter,
  ],
  ["/payroll", loadPayRunRoutes],
  ["/eps", group(() => import("../hmrc/eps/epsRoutes.ts"), "epsRoutes")],
  ["/api/benefits", group(() => import("../workforce/benefits/benefitRoutes.ts"), "benefitRoutes")],
  [
    "/api/pension-contributions",
    group(
      () => import("../workforce/pensions/contributions/contributionRoutes.ts"),
      "pensionContributionRoutes",
    ),
  ],
  ["/holiday", group(() => import("../workforce/holiday/holidayRoutes.ts"), "holidayRoutes")],
  [
    "/timesheet-imports",
    group(() => import("../workforce/hoursImport/timesheetRoutes.ts"), "timesheetRoutes"),
  ],
  ["/documents", group(() => import("../documents/library/libraryRoutes.ts"), "documentRoutes")],
  ["/folders", group(() => import("../documents/library/libraryRoutes.ts"), "libraryFolderRoutes")],
  ["/files", group(() => import("../documents/files/fileRoutes.ts"), "fileRoutes")],
  [
    "/file-folders",
    group(() => import("../documents/fileFolders/fileFolderRoutes.ts"), "fileFolderRoutes"),
  ],
  ["/pdfdownload", group(() => import("../documents/pdf/pdfRoutes.ts"), "pdfRoutes")],
  [
    "/public-links",
    group(() => import("../documents/publicLinks/publicLinkRoutes.ts"), "publicLinkRoutes"),
  ],
  ["/emails", group(() => import("../documents/email/emailRoutes.ts"), "emailRoutes")],
  [
    "/email-templates",
    group(() => import("../documents/email/drafts/draftRoutes.ts"), "draftRoutes"),
  ],
  [
    "/mail-settings",
    group(() => import("../documents/email/smtpSettings/smtpRoutes.ts"), "smtpRoutes"),
  ],
  ["/company-transfers", group(() => import("../transfers/transferRoutes.ts"), "transferRoutes")],
  [
    "/company-archive",
    group(() => import("../transfers/archive/archiveRoutes.ts"), "archiveRoutes"),
  ],
  [
    "/mobile-access",
    group(() => import("../phone/desk/access/mobileAccessRoutes.ts"), "mobileAccessRoutes"),
  ],
  ["/requests", group(() => import("../phone/desk/inbox/requestRoutes.ts"), "requestRoutes")],
  [
    "/chat/clients",
    group(() => import("../phone/desk/chats/clientChatRoutes.ts"), "clientChatRoutes"),
  ],
  ["/chat", group(() => import("../office/chat/chatRoutes.ts"), "chatRoutes")],
  ["/tasks", group(() => import("../office/tasks/taskRoutes.ts"), "taskRoutes")],
  ["/notes", group(() => import("../office/notes/noteRoutes.ts"), "noteRoutes")],
  ["/events", group(() => import("../office/events/eventRoutes.ts"), "eventRoutes")],
  ["/support", group(() => import("../office/support/supportRoutes.ts"), "supportRoutes")],
  ["/notifications", group(() => import("../office/inbox/inboxRoutes.ts"), "inboxRoutes")],
  [
    "/announcements",
    group(() => import("../office/announcements/announcementRoutes.ts"), "announcementRoutes"),
  ],
  ["/presence", group(() => import("../office/live/presence/presenceRoutes.ts"), "presenceRoutes")],
  ["/logs", group(() => import("../core/audit/logRoutes.ts"), "logRoutes")],
  ["/modules", group(() => import("../accounts/modules/moduleRoutes.ts"), "moduleRoutes")],
  ["/users", group(() => import("../accounts/modules/moduleRoutes.ts"), "ownModuleRoutes")],
  ["/team", loadTeamRoutes],
];

/**
 * Mounts only the limiters, apart from their routers, because they have to stand before the body
 * reader and the routers after it. Entries without a limiter are skipped.
 */
function limitAll(app: Express, mounts: readonly Mount[]): void {
  for (const [path, , limiter] of mounts) if (limiter) app.use(path, limiter);
}

/**
 * Loads the routers side by side but mounts them in the table's order, since `Promise.all` keeps
 * the order whichever finishes first. That order counts: Express matches by prefix, so
 * `/chat/clients` must come before `/chat` to see its requests first.
 */
async function mountAll(app: Express, mounts: readonly Mount[]): Promise<void> {
  const loaded = mounts.map(async ([path, load]) => [path, await routesOf(load)] as const);
  for (const [path, routes] of await Promise.all(loaded)) app.use(path, routes);
}

/** See `openDatabase` for `isOpen`. */
export async function createMainApi(
  isOpen: IsOpen = () => Promise.resolve(true),
): Promise<Express> {
  // Asks again on every request, so the routes behind it begin to work as soon as `isOpen` gives
  // true, without a restart. Until then callers get a 503 in both languages.
  const untilOpen: RequestHandler = async (_req, res, next) => {
    if (await isOpen()) {
      next();
      return;
    }
    refused(503, {
      code: "SERVER_STARTING",
      tr: "Sunucu başlatılıyor, lütfen biraz sonra tekrar deneyin.",
      en: "The server is starting, please try again shortly.",
    }).send(res);
  };

  // Waits for `isOpen` but ignores its result. Once the wait is over the rates are served even if
  // the database isn't open, which is what sets this apart from `untilOpen`.
  const ratesLoaded: RequestHandler = async (_req, _res, next) => {
    await isOpen();
    next();
  };

  const app = express();
  app.disable("x-powered-by");
  // Decides which address Express takes as the caller's when a proxy passes the request on.
  app.set("trust proxy", trustProxySetting());
  app.use(...FRONT_GUARDS);
  // The limiters of both tables are mounted here, so those for signed-in paths count requests
  // before anybody's token is checked, including requests that are later refused.
  limitAll(app, [...WITHOUT_SIGN_IN, ...SIGNED_IN]);
  // The order matters: `sanitizeInput` can only work on a body that has been read.
  app.use(readBody(), sanitizeInput);
  // These two work without the database. Clients compute pay with the rates, and keep them.
  app.use("/tax-config", ratesLoaded, taxConfigRoutes);
  app.use("/health-check", healthRoutes);
  // Applies to everything mounted from here on. The rates and the health check above are outside
  // it, so they may be stored and don't get the 503.
  app.use(neverStored, untilOpen);
  // Mounted before `authMiddleware`, or a sign-in request would be refused for lacking the token
  // it is asking for. The `await` is needed too: without it the guards below would be registered
  // before these routers.
  await mountAll(app, WITHOUT_SIGN_IN);
  // A request gets here if no router above has answered it. The honeypot looks at it before
  // sign-in, so bait paths are caught for anonymous callers too. An unknown path without a token
  // ends at `authMiddleware` with 401, and only a signed-in caller reaches the 404 at the end.
  app.use(honeypotRoutes, authMiddleware, needsDatabase, transferLock);
  await mountAll(app, SIGNED_IN);
  // These stay last. `answerUnknownPath` would otherwise answer for routers mounted after it, and
  // Express hands an error only to handlers registered later than the one that failed. A new
  // router therefore belongs in a table and not below this line.
  app.use(answerUnknownPath, answerError);
  return app;
}
