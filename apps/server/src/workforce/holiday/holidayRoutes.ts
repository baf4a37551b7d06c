/** `/holiday`: holiday in pay runs and on profiles, the company's holiday year, and the pay before its first run. */
import { Router } from "express";
import { checkCompanyAccess } from "../../core/access/companyGuards.ts";
import { validateCompanyId } from "../../core/access/inputGuards.ts";
import { notMoving } from "../../core/transferLock/transferLock.ts";
import { employeeInfo, employeeSummary } from "./employeeHolidayController.ts";
import { importHistory } from "./historyController.ts";
import { planned, putPlan } from "./holidayPlansController.ts";
import { getSettings, putSettings } from "./holidayYearController.ts";

const ofCompany = Router();
ofCompany.get("/employees/:employeeId", employeeInfo);
ofCompany.get("/employees/:employeeId/summary", employeeSummary);
ofCompany.route("/settings").get(getSettings).put(putSettings);
ofCompany.post("/history", importHistory);
ofCompany.post("/planned", planned);
ofCompany.put("/plans/:recordId", putPlan);

export const holidayRoutes = Router();
holidayRoutes.use(
  "/company/:companyId",
  validateCompanyId,
  checkCompanyAccess,
  notMoving,
  ofCompany,
);
