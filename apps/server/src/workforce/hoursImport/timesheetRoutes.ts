/**
 * `/timesheet-imports`. The order matters: fixed paths such as "mappings" would otherwise match as an import
 * id.
 */
import { timesheetImportsApi as api } from "@quorvex/contracts/api/timesheetImports";
import { checkCompanyAccess } from "../../core/access/companyGuards.ts";
import { validateCompanyId } from "../../core/access/inputGuards.ts";
import { MongoRateStore } from "../../core/access/mongoRateStore.ts";
import { createAdvancedRateLimit, dailyLimit } from "../../core/access/rateLimits.ts";
import { callerId, companyOf } from "../../core/access/signedInRequest.ts";
import { notMoving } from "../../core/transferLock/transferLock.ts";
import { featureRouter } from "../../platform/requests/routes.ts";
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

const TOO_MANY_FILES = "TIMESHEET_TOO_MANY_FILES";

/** A bureau may have forty companies to run in a morning, and some of their files come twice. */
const userUploads = createAdvancedRateLimit({
  windowMs: QUARTER_HOUR_MS,
  max: 100,
  message:
    "Çok fazla dosya yüklendi; 15 dakika sonra yeniden deneyin / Too many files were uploaded; try again in 15 minutes",
  code: TOO_MANY_FILES,
  store: new MongoRateStore("hours-user"),
  keyOf: callerId,
});

const companyUploads = createAdvancedRateLimit({
  windowMs: DAY_MS,
  max: 200,
  message:
    "Bu şirket için bugün çok fazla dosya yüklendi / Too many files were uploaded for this company today",
  code: TOO_MANY_FILES,
  store: new MongoRateStore("hours-company"),
  keyOf: (req) => String(companyOf(req)._id),
});

/** The last of the three, so that it counts only what the others let pass. */
const dailyUploads = dailyLimit(new MongoRateStore("hours-user-day"), {
  max: 500,
  message:
    "Bugün çok fazla dosya yüklediniz; 24 saat sonra yeniden deneyin / You have uploaded too many files today; try again in 24 hours",
  code: TOO_MANY_FILES,
});

export const timesheetRoutes = featureRouter("/timesheet-imports");
timesheetRoutes.serve(api.templates, getTemplates);
timesheetRoutes.serve(api.sample, getSample);
timesheetRoutes.use("/company/:companyId", validateCompanyId, checkCompanyAccess, notMoving);
timesheetRoutes.serve(api.upload, userUploads, companyUploads, ...dailyUploads, uploadImport);
timesheetRoutes.serve(api.mappings, getMappings);
timesheetRoutes.serve(api.renameMapping, putMapping);
timesheetRoutes.serve(api.deleteMapping, removeMapping);
timesheetRoutes.serve(api.holidayRates, getHolidayRates);
timesheetRoutes.serve(api.mobileHours, getMobileHours);
timesheetRoutes.serve(api.get, getImport);
timesheetRoutes.serve(api.discard, discardImport);
timesheetRoutes.serve(api.map, mapImport);
timesheetRoutes.serve(api.apply, applyImport);
timesheetRoutes.serve(api.rows, getRows);
timesheetRoutes.serve(api.employees, getEmployees);
timesheetRoutes.serve(api.report, getReport);
