/** `/api/pension-contributions`. Records are made by pay runs alone. */
import { pensionContributionsApi as api } from "@quorvex/contracts/api/pensionContributions";
import { featureRouter } from "../../../platform/requests/routes.ts";
import * as contributions from "./contributionController.ts";

/**
 * Binds the endpoints of the pension contributions contract to the controller functions that
 * answer them, under one path prefix. Each call pairs one contract entry with one function, and no
 * figure is worked out here.
 */
export const pensionContributionRoutes = featureRouter("/api/pension-contributions");
pensionContributionRoutes.serve(api.yearToDate, contributions.getYTDValues);
pensionContributionRoutes.serve(api.markPaid, contributions.markAsPaid);
pensionContributionRoutes.serve(api.batchPayment, contributions.batchPayment);
pensionContributionRoutes.serve(api.employeeSummary, contributions.getEmployeeSummary);
pensionContributionRoutes.serve(api.dashboard, contributions.getCompanyDashboard);
pensionContributionRoutes.serve(api.pending, contributions.getPendingPayments);
