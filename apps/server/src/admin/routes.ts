/** Every router of the admin API, at its path below `/api/v1`. */
import { Router } from "express";
import { adminsRoutes } from "./admins/adminsRoutes.ts";
import { auditRoutes } from "./audit/auditRoutes.ts";
import { authRoutes } from "./auth/authRoutes.ts";
import { companyRoutes } from "./companies/companyRoutes.ts";
import { mobileAccessRoutes } from "./mobileAccess/mobileAccessRoutes.ts";
import { supportRoutes } from "./support/supportRoutes.ts";
import { transferRoutes } from "./transfers/transferRoutes.ts";
import { announcementRoutes } from "./content/announcements/announcementRoutes.ts";
import { newsRoutes } from "./content/news/newsRoutes.ts";
import { pollRoutes } from "./content/polls/pollRoutes.ts";
import { liveRoutes } from "./live/liveRoutes.ts";
import { settingsRoutes } from "./settings/settingsRoutes.ts";
import { taxYearRoutes } from "./taxYears/taxYearRoutes.ts";
import { epsValidatorRoutes, fpsValidatorRoutes } from "./validator/validatorRoutes.ts";

/**
 * Builds a new router with each call. Each mounted router is made here, so an error in one of
 * these factories stops the whole API from being built. `/settings` and `/support` are also passed
 * to `guardedRouter` in their own route files, so a changed path has to be changed in both places.
 */
export function adminRoutes(): Router {
  const router = Router();
  // Registered on the plain router and ahead of the mounts, so none of the routers below sees the
  // request. It reads no database and no Redis: "ok" means only that the process answers, even
  // while either of them is down.
  router.get("/health", (_req, res) => {
    res.json({ success: true, data: { status: "ok", time: new Date().toISOString() } });
  });
  router.use("/auth", authRoutes());
  router.use("/tax-years", taxYearRoutes());
  router.use("/admins", adminsRoutes());
  router.use("/audit-logs", auditRoutes());
  router.use("/fps-validator", fpsValidatorRoutes());
  router.use("/eps-validator", epsValidatorRoutes());
  router.use("/settings", settingsRoutes());
  router.use("/companies", companyRoutes());
  router.use("/transfers", transferRoutes());
  router.use("/support", supportRoutes());
  router.use("/mobile-access", mobileAccessRoutes());
  router.use("/announcements", announcementRoutes());
  router.use("/news", newsRoutes());
  router.use("/polls", pollRoutes());
  router.use("/live", liveRoutes());
  return router;
}
