/** `/companies`: the PAYE schemes of an account, their life and their settings. */
import { Router } from "express";
import { checkCompanyAccess } from "../../core/access/companyGuards.ts";
import { validateCompanyId } from "../../core/access/inputGuards.ts";
import { payrollIdSettingsRoutes } from "../employees/payrollIds/payrollIdSettingsRoutes.ts";
import * as companies from "./companyController.ts";
import { getAssociation, putAssociation } from "./niAssociationController.ts";
import { getScheme, putScheme } from "./pensionSchemeController.ts";
import { deleteCompany } from "./removalController.ts";
import { resetSchemeCeased, updateSchemeCeased } from "./schemeCeasedController.ts";
import { updateCompanyStatus } from "./statusController.ts";

export const companyRoutes = Router();

// They come first: what follows would take "payroll-id-defaults" for a company's id.
companyRoutes.use(payrollIdSettingsRoutes);

const ofCompany = [validateCompanyId, checkCompanyAccess];
companyRoutes.route("/:companyId/pension-scheme").all(ofCompany).get(getScheme).put(putScheme);
companyRoutes
  .route("/:companyId/ni-association")
  .all(ofCompany)
  .get(getAssociation)
  .put(putAssociation);

companyRoutes.route("/").get(companies.getAllCompanies).post(companies.createCompany);
companyRoutes
  .route("/:id")
  .get(companies.getCompanyById)
  .put(companies.updateCompany)
  .delete(deleteCompany);
companyRoutes.route("/:id/scheme-ceased").put(updateSchemeCeased).delete(resetSchemeCeased);
companyRoutes.put("/:id/status", updateCompanyStatus);
