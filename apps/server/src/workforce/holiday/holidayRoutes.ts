/** `/holiday`: holiday in pay runs and on profiles, the company's holiday year, and the pay before its first run. */
import { holidayApi } from "@quorvex/contracts/api/holiday";
import { checkCompanyAccess } from "../../core/access/companyGuards.ts";
import { validateCompanyId } from "../../core/access/inputGuards.ts";
import { notMoving } from "../../core/transferLock/transferLock.ts";
import { featureRouter } from "../../platform/requests/routes.ts";
import { employeeInfo, employeeSummary } from "./employeeHolidayController.ts";
import { importHistory } from "./historyController.ts";
import { planned, putPlan } from "./holidayPlansController.ts";
import { getSettings, putSettings } from "./holidayYearController.ts";

/**
 * Ties each endpoint of the shared contract to its handler. The plan and settings handlers are
 * typed by the endpoint they serve, so pairing them with another one can fail to compile.
 */
export const holidayRoutes = featureRouter("/holiday");
// Stands before the endpoints because middleware runs in the order it is added. The id is
// validated first, since the access check and the transfer lock work on that company.
holidayRoutes.use("/company/:companyId", validateCompanyId, checkCompanyAccess, notMoving);
holidayRoutes.serve(holidayApi.employeeInfo, employeeInfo);
holidayRoutes.serve(holidayApi.employeeSummary, employeeSummary);
holidayRoutes.serve(holidayApi.getSettings, getSettings);
holidayRoutes.serve(holidayApi.putSettings, putSettings);
holidayRoutes.serve(holidayApi.importHistory, importHistory);
holidayRoutes.serve(holidayApi.planned, planned);
holidayRoutes.serve(holidayApi.putPlan, putPlan);
