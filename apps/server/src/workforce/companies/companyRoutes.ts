/** `/companies`: an account's PAYE schemes, their lifecycle and their settings. */
import { companiesApi } from "@quorvex/contracts/api/companies";
import { checkCompanyAccess } from "../../core/access/companyGuards.ts";
import { validateCompanyId } from "../../core/access/inputGuards.ts";
import { payrollIdSettingsRoutes } from "../employees/payrollIds/payrollIdSettingsRoutes.ts";
import * as companies from "./companyController.ts";
import { getAssociation, putAssociation } from "./niAssociationController.ts";
import { getScheme, putScheme } from "./pensionSchemeController.ts";
import { deleteCompany } from "./removalController.ts";
import { resetSchemeCeased, updateSchemeCeased } from "./schemeCeasedController.ts";
import { updateCompanyStatus } from "./statusController.ts";
import { featureRouter } from "../../platform/requests/routes.ts";

export const companyRoutes = featureRouter("/companies");

// Mounted first: the later routes would match "payroll-id-defaults" as a company id.
companyRoutes.use(payrollIdSettingsRoutes);

/**
 * The guards run in list order, so the id is validated before the access check uses it. The
 * handlers of the next four routes take the company from the request with companyOf instead of
 * looking it up by id first, so both guards must stay in front of them.
 */
const ofCompany = [validateCompanyId, checkCompanyAccess];
companyRoutes.serve(companiesApi.pensionScheme, ...ofCompany, getScheme);
companyRoutes.serve(companiesApi.setPensionScheme, ...ofCompany, putScheme);
companyRoutes.serve(companiesApi.niAssociation, ...ofCompany, getAssociation);
companyRoutes.serve(companiesApi.setNiAssociation, ...ofCompany, putAssociation);

// From here on no guard is listed with the route.
companyRoutes.serve(companiesApi.list, companies.getAllCompanies);
companyRoutes.serve(companiesApi.create, companies.createCompany);
companyRoutes.serve(companiesApi.get, companies.getCompanyById);
companyRoutes.serve(companiesApi.update, companies.updateCompany);
// deleteCompany finds the company itself and lets only its owning agent go on.
companyRoutes.serve(companiesApi.remove, deleteCompany);
// This handler and the reset below are wrapped in forCompany, which hands them the company.
companyRoutes.serve(companiesApi.setSchemeCeased, updateSchemeCeased);
companyRoutes.serve(companiesApi.resetSchemeCeased, resetSchemeCeased);
// updateCompanyStatus does its own lookup and access check.
companyRoutes.serve(companiesApi.setStatus, updateCompanyStatus);
