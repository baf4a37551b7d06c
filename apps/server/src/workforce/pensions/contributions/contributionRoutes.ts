/** `/api/pension-contributions`. Records are made by pay runs alone. */
import { Router } from "express";
import * as contributions from "./contributionController.ts";

export const pensionContributionRoutes = Router();
pensionContributionRoutes.get("/ytd/:employeeId", contributions.getYTDValues);
pensionContributionRoutes.post("/:contributionId/mark-paid", contributions.markAsPaid);
pensionContributionRoutes.post("/batch-payment/:companyId", contributions.batchPayment);
pensionContributionRoutes.get("/summary/:employeeId", contributions.getEmployeeSummary);
pensionContributionRoutes.get("/dashboard/:companyId", contributions.getCompanyDashboard);
pensionContributionRoutes.get("/pending/:companyId", contributions.getPendingPayments);
