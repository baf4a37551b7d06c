/** `/api/benefits`. The order matters: "employee" and "company" would pass for the id of a record. */
import { Router } from "express";
import {
  createBenefit,
  deleteBenefit,
  getBenefit,
  getCompanyBenefitSummary,
  getEmployeeBenefits,
  getEmployeeBenefitSummary,
  updateBenefit,
} from "./benefitController.ts";

export const benefitRoutes = Router();
benefitRoutes.get("/employee/:employeeId", getEmployeeBenefits);
benefitRoutes.get("/employee/:employeeId/summary", getEmployeeBenefitSummary);
benefitRoutes.get("/company/:companyId/summary", getCompanyBenefitSummary);
benefitRoutes.post("/:employeeId", createBenefit);
benefitRoutes.route("/:benefitId").get(getBenefit).put(updateBenefit).delete(deleteBenefit);
