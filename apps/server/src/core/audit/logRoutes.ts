/** `/logs`: the audit log, for the people whom it is about. */
import { Router } from "express";
import { getAllLogs, getCompanyLogs, getLogStats, getTeamMemberLogs } from "./logController.ts";

export const logRoutes = Router();

logRoutes.get("/", getAllLogs);
logRoutes.get("/stats", getLogStats);
logRoutes.get("/company/:companyId", getCompanyLogs);
logRoutes.get("/team/:teamId", getTeamMemberLogs);
