/** `/employees`. The order matters: "director-settings" and "company" would pass for an employee's id. */
import { type RequestHandler, Router } from "express";
import { requireClientRev } from "../../core/access/clientRevision.ts";
import { answerNotAvailable } from "../../platform/answers.ts";
import { cancelLeaver, markAsLeaver } from "./leaving/leaverController.ts";
import {
  approveEmployeeDeleteRequest,
  deleteEmployee,
  rejectEmployeeDeleteRequest,
} from "./leaving/removalController.ts";
import { restoreEmployee } from "./leaving/restoreController.ts";
import { getAllEmployees, getCompanyEmployees } from "./lists/employeeListController.ts";
import { getEmployeeById } from "./lists/employeeProfileController.ts";
import { putEmployeeAggregation } from "./niAggregationController.ts";
import { changePayFrequency, planPayFrequency } from "./payFrequency/payFrequencyController.ts";
import { getPayrollCreateEmployees } from "./payrollCreate/payrollCreateController.ts";
import {
  changePayrollId,
  confirmPayrollIdNotReceived,
  getNextPayrollId,
  getPayrollIdState,
} from "./payrollIds/payrollIdController.ts";
import { createEmployee, updateEmployee } from "./saving/employeeController.ts";
import { bulkImportEmployees } from "./saving/importEmployees.ts";
import { killProgress } from "./statutory/killProgressController.ts";
import {
  updatePartnerDetails,
  updateStatutoryAdoptionPay,
  updateStatutoryMaternityPay,
  updateStatutoryNeonatalCarePay,
  updateStatutoryParentalBereavementPay,
  updateStatutoryPaternityPay,
} from "./statutory/leaveController.ts";
import { updateStatutorySickPay } from "./statutory/sickPayController.ts";

type LaterHandler =
  | "getDirectorSettings"
  | "updateDirectorSettings"
  | "generateP45"
  | "downloadP45Pdf"
  | "getP60Data"
  | "downloadP60Pdf"
  | "generateP60"
  | "updatePensionSettings"
  | "updateAutoPensionPaid"
  | "updateCarBenefits"
  | "updateCompanyVans"
  | "updateTrivialCommutationPayments"
  | "updateFlexiblePensionPayments";

/** What features that build on this one do with an employee: the process that mounts the routes hands it in. */
export type LaterHandlers = Partial<Record<LaterHandler, RequestHandler>>;

export function employeeRoutes(later: LaterHandlers = {}): Router {
  const routes = Router();
  const handlerOf = (name: LaterHandler): RequestHandler => later[name] ?? answerNotAvailable;

  routes.get("/", getAllEmployees);
  routes.get("/company/:companyId/payroll-create", getPayrollCreateEmployees);
  routes.get("/company/:companyId/next-payroll-id", getNextPayrollId);
  routes.get("/company/:companyId", getCompanyEmployees);
  routes.get("/director-settings", handlerOf("getDirectorSettings"));
  routes.put("/director-settings", handlerOf("updateDirectorSettings"));
  routes.get("/:id", getEmployeeById);
  routes.post("/", createEmployee);
  routes.post("/bulk-import", bulkImportEmployees);
  routes.put("/:id", updateEmployee);
  routes.delete("/:id", deleteEmployee);
  routes.post("/:id/delete-request/approve", approveEmployeeDeleteRequest);
  routes.post("/:id/delete-request/reject", rejectEmployeeDeleteRequest);
  routes.get("/:id/pay-frequency/plan", planPayFrequency);
  routes.put("/:id/pay-frequency", requireClientRev, changePayFrequency);
  routes.get("/:id/payroll-id", getPayrollIdState);
  routes.put("/:id/payroll-id", changePayrollId);
  routes.post("/:id/payroll-id/not-received", confirmPayrollIdNotReceived);
  routes.post("/:id/restore", restoreEmployee);
  routes.put("/:id/mark-leaver", markAsLeaver);
  routes.put("/:id/cancel-leaver", cancelLeaver);
  routes.post("/:id/p45", handlerOf("generateP45"));
  routes.get("/:id/p45/pdf", handlerOf("downloadP45Pdf"));
  routes.get("/:id/p60", handlerOf("getP60Data"));
  routes.get("/:id/p60/pdf", handlerOf("downloadP60Pdf"));
  routes.post("/:id/p60", handlerOf("generateP60"));
  routes.put("/:id/pension-settings", handlerOf("updatePensionSettings"));
  routes.put("/:id/ni-aggregation", putEmployeeAggregation);
  routes.put("/:id/auto-pension-paid", handlerOf("updateAutoPensionPaid"));
  routes.put("/:id/partner-details", updatePartnerDetails);
  routes.put("/:id/statutory-maternity-pay", updateStatutoryMaternityPay);
  routes.put("/:id/statutory-adoption-pay", updateStatutoryAdoptionPay);
  routes.put("/:id/statutory-neonatal-care-pay", updateStatutoryNeonatalCarePay);
  routes.put("/:id/statutory-sick-pay", updateStatutorySickPay);
  routes.put("/:id/statutory-parental-bereavement-pay", updateStatutoryParentalBereavementPay);
  routes.put("/:id/statutory-paternity-pay", updateStatutoryPaternityPay);
  routes.put("/:id/car-benefits", handlerOf("updateCarBenefits"));
  routes.put("/:id/company-vans", handlerOf("updateCompanyVans"));
  routes.put("/:id/trivial-commutation-payments", handlerOf("updateTrivialCommutationPayments"));
  routes.put("/:id/flexible-pension-payments", handlerOf("updateFlexiblePensionPayments"));
  routes.post("/:id/kill-progress", killProgress);
  return routes;
}
