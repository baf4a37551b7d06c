/**
 * Numbering and ID checks under `/companies`. They are mounted before the other routes there, which would take
 * "payroll-id-defaults" for a company's id.
 */
import { Router } from "express";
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

export const payrollIdSettingsRoutes = Router();

payrollIdSettingsRoutes.route("/payroll-id-defaults").get(getDefaults).put(putDefaults);

const ofCompany = [validateCompanyId, checkCompanyAccess];
payrollIdSettingsRoutes
  .route("/:companyId/payroll-id-settings")
  .all(ofCompany)
  .get(getSettings)
  .put(putSettings)
  .delete(deleteSettings);
payrollIdSettingsRoutes.post("/:companyId/payroll-id-settings/preview", ofCompany, previewSettings);
payrollIdSettingsRoutes.get("/:companyId/payroll-id-check", ofCompany, checkId);
payrollIdSettingsRoutes.post("/:companyId/payroll-id-check-bulk", ofCompany, checkBulk);
