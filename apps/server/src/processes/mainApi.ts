/**
 * Assembles the main API: the guards in the order in which they run, then every router. To add a feature, add
 * one line to a mount table: its path, its router, and optionally a rate limiter for the whole router. It runs before
 * the request's body is read.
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
import { authRoutes } from "../accounts/authRoutes.ts";
import { moduleRoutes, ownModuleRoutes } from "../accounts/modules/moduleRoutes.ts";
import { teamRoutes } from "../accounts/team/teamRoutes.ts";
import { logRoutes } from "../core/audit/logRoutes.ts";
import { benefitRoutes } from "../workforce/benefits/benefitRoutes.ts";
import { companyRoutes } from "../workforce/companies/companyRoutes.ts";
import { draftRoutes } from "../documents/email/drafts/draftRoutes.ts";
import { emailRoutes } from "../documents/email/emailRoutes.ts";
import { smtpRoutes } from "../documents/email/smtpSettings/smtpRoutes.ts";
import { employeeRoutes } from "../workforce/employees/employeeRoutes.ts";
import { epsRoutes } from "../hmrc/eps/epsRoutes.ts";
import { hmrcPaymentRoutes } from "../hmrc/eps/payments/hmrcPaymentRoutes.ts";
import { demoRoutes } from "../hmrc/fps/demo/demoRoutes.ts";
import { leaverFpsRoutes } from "../hmrc/fps/leaverFps/leaverFpsRoutes.ts";
import { holidayRoutes } from "../workforce/holiday/holidayRoutes.ts";
import { timesheetRoutes } from "../workforce/hoursImport/timesheetRoutes.ts";
import { chatRoutes } from "../office/chat/chatRoutes.ts";
import { eventRoutes } from "../office/events/eventRoutes.ts";
import { noteRoutes } from "../office/notes/noteRoutes.ts";
import { supportRoutes } from "../office/support/supportRoutes.ts";
import { taskRoutes } from "../office/tasks/taskRoutes.ts";
import { payRunRoutes } from "../payRuns/payRunRoutes.ts";
import { pensionContributionRoutes } from "../workforce/pensions/contributions/contributionRoutes.ts";
import { refused } from "../platform/requests/refused.ts";
import { trustProxySetting } from "../platform/requests/clientAddress.ts";
import { healthRoutes } from "../platform/requests/healthRoutes.ts";
import { taxConfigRoutes } from "../core/taxYears/taxConfigRoutes.ts";
import { guard as transferLock } from "../core/transferLock/transferLock.ts";
import { announcementRoutes } from "../office/announcements/announcementRoutes.ts";
import { dashboardRoutes } from "../office/dashboard/dashboardRoutes.ts";
import { inboxRoutes } from "../office/inbox/inboxRoutes.ts";
import { presenceRoutes } from "../office/live/presence/presenceRoutes.ts";
import type { IsOpen } from "./openDatabase.ts";
import { answerError, answerUnknownPath, needsDatabase, readBody } from "./requestFrame.ts";
import { employeePensionRoutes } from "../workforce/pensions/employeePensionRoutes.ts";
import { vehicleRoutes } from "../workforce/benefits/vehicleRoutes.ts";
import { documentSiteRoutes } from "../documents/documentSite/documentSiteRoutes.ts";
import { fileFolderRoutes } from "../documents/fileFolders/fileFolderRoutes.ts";
import { fileRoutes } from "../documents/files/fileRoutes.ts";
import { documentRoutes, libraryFolderRoutes } from "../documents/library/libraryRoutes.ts";
import { pdfRoutes } from "../documents/pdf/pdfRoutes.ts";
import { shareLinks } from "../documents/publicLinks/payslipShareLinks.ts";
import { publicLinkRoutes } from "../documents/publicLinks/publicLinkRoutes.ts";
import { archiveRoutes } from "../transfers/archive/archiveRoutes.ts";
import { caseworkRoutes } from "../transfers/casework/caseworkRoutes.ts";
import { director } from "../transfers/director/directorOperations.ts";
import { transferRoutes } from "../transfers/transferRoutes.ts";
import { taxFormRoutes } from "../documents/taxForms/taxFormRoutes.ts";
import { mobileAccessRoutes } from "../phone/desk/access/mobileAccessRoutes.ts";
import { mobileAdminRoutes } from "../phone/desk/admin/mobileAdminRoutes.ts";
import { clientChatRoutes } from "../phone/desk/chats/clientChatRoutes.ts";
import { requestRoutes } from "../phone/desk/inbox/requestRoutes.ts";
import { mobileInternalRoutes } from "../phone/desk/internal/mobileInternalRoutes.ts";
import { publishBatch } from "../phone/services/publication/publish.ts";

type Mount = readonly [path: string, router: RequestHandler, limiter?: RequestHandler];

/** Cheap checks come first, so that a flood of requests never reaches the body reader. */
const FRONT_GUARDS: readonly RequestHandler[] = [
  securityHeaders,
  crossOrigin,
  ipBlockingMiddleware,
  botDetectionMiddleware,
  clientVersion,
  generalLimiter,
];

const WITHOUT_DATABASE: readonly Mount[] = [
  ["/tax-config", taxConfigRoutes],
  ["/health-check", healthRoutes],
];

/** These routers do their own authentication. The internal ones are called by our other processes. */
const WITHOUT_SIGN_IN: readonly Mount[] = [
  ["/auth", authRoutes, authLimiter],
  ["/internal/public-links", documentSiteRoutes],
  ["/internal/mobile", mobileInternalRoutes(director)],
  ["/internal/mobile-admin", mobileAdminRoutes],
  ["/internal/company-transfers", caseworkRoutes],
  ["/demo", demoRoutes],
];

/** No path here may contain one of the honeypot's bait words. */
const SIGNED_IN: readonly Mount[] = [
  ["/companies", companyRoutes, apiLimiter],
  ["/companies", hmrcPaymentRoutes],
  ["/employees", employeePensionRoutes, apiLimiter],
  ["/employees", employeeRoutes],
  ["/employees", vehicleRoutes],
  ["/employees", taxFormRoutes],
  ["/dashboard", dashboardRoutes, apiLimiter],
  ["/payroll", leaverFpsRoutes, payrollLimiter],
  ["/payroll", payRunRoutes({ shareLinks, publishBatch })],
  ["/eps", epsRoutes],
  ["/api/benefits", benefitRoutes],
  ["/api/pension-contributions", pensionContributionRoutes],
  ["/holiday", holidayRoutes],
  ["/timesheet-imports", timesheetRoutes],
  ["/documents", documentRoutes],
  ["/folders", libraryFolderRoutes],
  ["/files", fileRoutes],
  ["/file-folders", fileFolderRoutes],
  ["/pdfdownload", pdfRoutes],
  ["/public-links", publicLinkRoutes],
  ["/emails", emailRoutes],
  ["/email-templates", draftRoutes],
  ["/mail-settings", smtpRoutes],
  ["/company-transfers", transferRoutes],
  ["/company-archive", archiveRoutes],
  ["/mobile-access", mobileAccessRoutes],
  ["/requests", requestRoutes],
  ["/chat/clients", clientChatRoutes],
  ["/chat", chatRoutes],
  ["/tasks", taskRoutes],
  ["/notes", noteRoutes],
  ["/events", eventRoutes],
  ["/support", supportRoutes],
  ["/notifications", inboxRoutes],
  ["/announcements", announcementRoutes],
  ["/presence", presenceRoutes],
  ["/logs", logRoutes],
  ["/modules", moduleRoutes],
  ["/users", ownModuleRoutes],
  ["/team", teamRoutes],
];

function limitAll(app: Express, mounts: readonly Mount[]): void {
  for (const [path, , limiter] of mounts) if (limiter) app.use(path, limiter);
}

function mountAll(app: Express, mounts: readonly Mount[]): void {
  for (const [path, router] of mounts) app.use(path, router);
}

/** See `openDatabase` for `isOpen`. */
export function createMainApi(isOpen: IsOpen = () => Promise.resolve(true)): Express {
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

  const ratesLoaded: RequestHandler = async (_req, _res, next) => {
    await isOpen();
    next();
  };

  const app = express();
  app.disable("x-powered-by");
  app.set("trust proxy", trustProxySetting());
  app.use(...FRONT_GUARDS);
  limitAll(app, [...WITHOUT_SIGN_IN, ...SIGNED_IN]);
  app.use(readBody(), sanitizeInput);
  // Clients compute pay with these rates, and keep them.
  app.use("/tax-config", ratesLoaded);
  mountAll(app, WITHOUT_DATABASE);
  app.use(neverStored, untilOpen);
  mountAll(app, WITHOUT_SIGN_IN);
  app.use(honeypotRoutes, authMiddleware, needsDatabase, transferLock);
  mountAll(app, SIGNED_IN);
  app.use(answerUnknownPath, answerError);
  return app;
}
