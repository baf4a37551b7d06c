/** Every router of the admin API, at its path below `/api/v1`. */
import { Router } from "express";
import { adminsRoutes } from "./admins/adminsRoutes.ts";
import { auditRoutes } from "./audit/auditRoutes.ts";
import { authRoutes } from "./auth/authRoutes.ts";
import { settingsRoutes } from "./settings/settingsRoutes.ts";
import { taxYearRoutes } from "./taxYears/taxYearRoutes.ts";
import { epsValidatorRoutes, fpsValidatorRoutes } from "./validator/validatorRoutes.ts";

export function adminRoutes(): Router {
  const router = Router();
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
  return router;
}
