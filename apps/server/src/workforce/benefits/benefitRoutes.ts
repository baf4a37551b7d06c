/** `/api/benefits`. The order matters: "employee" and "company" would otherwise match as a record id. */
import { benefitsApi } from "@quorvex/contracts/api/benefits";
import { featureRouter } from "../../platform/requests/routes.ts";
import {
  createBenefit,
  deleteBenefit,
  getBenefit,
  getCompanyBenefitSummary,
  getEmployeeBenefits,
  getEmployeeBenefitSummary,
  updateBenefit,
} from "./benefitController.ts";

/**
 * The prefix is given once; each entry of the shared contract is then tied to its handler.
 */
export const benefitRoutes = featureRouter("/api/benefits");
benefitRoutes.serve(benefitsApi.list, getEmployeeBenefits);
benefitRoutes.serve(benefitsApi.employeeSummary, getEmployeeBenefitSummary);
benefitRoutes.serve(benefitsApi.companySummary, getCompanyBenefitSummary);
// Takes an employee's id where get, update and remove take a benefit's id; the method tells them
// apart.
benefitRoutes.serve(benefitsApi.create, createBenefit);
benefitRoutes.serve(benefitsApi.get, getBenefit);
benefitRoutes.serve(benefitsApi.update, updateBenefit);
// The record is kept as inactive, and an update can restore it.
benefitRoutes.serve(benefitsApi.remove, deleteBenefit);
