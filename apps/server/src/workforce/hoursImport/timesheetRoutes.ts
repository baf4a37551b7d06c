/** `/timesheet-imports`. The order matters: "mappings" and its like would pass for the id of an import. */
import { Router } from "express";
import { checkCompanyAccess } from "../../core/access/companyGuards.ts";
import { validateCompanyId } from "../../core/access/inputGuards.ts";
import { MongoRateStore } from "../../core/access/mongoRateStore.ts";
import { createAdvancedRateLimit } from "../../core/access/rateLimits.ts";
import { callerId, companyOf } from "../../core/access/signedInRequest.ts";
import { notMoving } from "../../core/transferLock/transferLock.ts";
import {
  applyImport,
  discardImport,
  getEmployees,
  getHolidayRates,
  getImport,
  getMappings,
  getMobileHours,
  getReport,
  getRows,
  getSample,
  getTemplates,
  mapImport,
  putMapping,
  removeMapping,
  uploadImport,
} from "./timesheetController.ts";

const QUARTER_HOUR_MS = 15 * 60_000;
const DAY_MS = 24 * 60 * 60_000;

const userUploads = createAdvancedRateLimit({
  windowMs: QUARTER_HOUR_MS,
  max: 20,
  message:
    "Çok fazla dosya yüklendi; 15 dakika sonra yeniden deneyin / Too many files were uploaded; try again in 15 minutes",
  store: new MongoRateStore("hours-user"),
  keyOf: callerId,
});

const companyUploads = createAdvancedRateLimit({
  windowMs: DAY_MS,
  max: 200,
  message:
    "Bu şirket için bugün çok fazla dosya yüklendi / Too many files were uploaded for this company today",
  store: new MongoRateStore("hours-company"),
  keyOf: (req) => String(companyOf(req)._id),
});

export const timesheetRoutes = Router();
timesheetRoutes.get("/templates", getTemplates);
timesheetRoutes.get("/templates/:key/sample.csv", getSample);
timesheetRoutes.use("/company/:companyId", validateCompanyId, checkCompanyAccess, notMoving);
timesheetRoutes.post("/company/:companyId", userUploads, companyUploads, uploadImport);
timesheetRoutes.get("/company/:companyId/mappings", getMappings);
timesheetRoutes
  .route("/company/:companyId/mappings/:mappingId")
  .put(putMapping)
  .delete(removeMapping);
timesheetRoutes.get("/company/:companyId/holiday-rates", getHolidayRates);
timesheetRoutes.get("/company/:companyId/mobile/pending", getMobileHours);
timesheetRoutes.route("/company/:companyId/:importId").get(getImport).delete(discardImport);
timesheetRoutes.post("/company/:companyId/:importId/map", mapImport);
timesheetRoutes.post("/company/:companyId/:importId/apply", applyImport);
timesheetRoutes.get("/company/:companyId/:importId/rows", getRows);
timesheetRoutes.get("/company/:companyId/:importId/employees", getEmployees);
timesheetRoutes.get("/company/:companyId/:importId/report.csv", getReport);
