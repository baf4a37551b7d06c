/**
 * Numbering and ID checks under `/companies`. They are mounted before the other routes there, which would take
 * "payroll-id-defaults" for a company's id.
 */
import { payrollIdsApi } from "@quorvex/contracts/api/payrollIds";
import { checkCompanyAccess } from "../../../core/access/companyGuards.ts";
import { validateCompanyId } from "../../../core/access/inputGuards.ts";
import { getDefaults, putDefaults } from "./payrollIdDefaultsController.ts";
import {
  checkBulk,
  checkId,
  deleteSettings,
  getSettings,
  previewSettings,
  putSettings,
} from "./payrollIdSettingsController.ts";
import { featureRouter } from "../../../platform/requests/routes.ts";

export const payrollIdSettingsRoutes = featureRouter("/companies");

payrollIdSettingsRoutes.serve(payrollIdsApi.defaults, getDefaults);
payrollIdSettingsRoutes.serve(payrollIdsApi.setDefaults, putDefaults);

const ofCompany = [validateCompanyId, checkCompanyAccess];
payrollIdSettingsRoutes.serve(payrollIdsApi.settings, ...ofCompany, getSettings);
payrollIdSettingsRoutes.serve(payrollIdsApi.setSettings, ...ofCompany, putSettings);
payrollIdSettingsRoutes.serve(payrollIdsApi.resetSettings, ...ofCompany, deleteSettings);
payrollIdSettingsRoutes.serve(payrollIdsApi.preview, ...ofCompany, previewSettings);
payrollIdSettingsRoutes.serve(payrollIdsApi.check, ...ofCompany, checkId);
payrollIdSettingsRoutes.serve(payrollIdsApi.checkBulk, ...ofCompany, checkBulk);
