/** `/logs`: reading the audit log. */
import { logsApi } from "@quorvex/contracts/api/logs";
import { getAllLogs, getCompanyLogs, getLogStats, getTeamMemberLogs } from "./logController.ts";
import { featureRouter } from "../../platform/requests/routes.ts";

export const logRoutes = featureRouter("/logs");

// The tests reach these four as `/logs`, `/logs/stats`, `/logs/company/<id>` and
// `/logs/team/<id>`; only the shared prefix is written in this module.
logRoutes.serve(logsApi.list, getAllLogs);
logRoutes.serve(logsApi.stats, getLogStats);
logRoutes.serve(logsApi.ofCompany, getCompanyLogs);
logRoutes.serve(logsApi.ofTeamMember, getTeamMemberLogs);
