/** `/employees`. The order matters: "company" would be taken for an employee's id. */
import { employeesApi } from "@quorvex/contracts/api/employees";
import { payrollIdsApi } from "@quorvex/contracts/api/payrollIds";
import { statutoryPayApi } from "@quorvex/contracts/api/statutoryPay";
import { requireClientRev } from "../../core/access/clientRevision.ts";
import { featureRouter } from "../../platform/requests/routes.ts";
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
import { bulkImportEmployees, previewBulkImport } from "./saving/importEmployees.ts";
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

/**
 * No path or method is spelled out here: each `serve` call pairs a contract with its handler, so a
 * route's address is changed in the contract.
 */
export const employeeRoutes = featureRouter("/employees");

employeeRoutes.serve(employeesApi.list, getAllEmployees);
employeeRoutes.serve(employeesApi.forPayRun, getPayrollCreateEmployees);
employeeRoutes.serve(payrollIdsApi.next, getNextPayrollId);
employeeRoutes.serve(employeesApi.ofCompany, getCompanyEmployees);
// Express tries routes in the order of registration, so below this line a GET with a single fixed
// word as its path would be answered as an employee with that id. Register such a route above.
employeeRoutes.serve(employeesApi.get, getEmployeeById);
// Create and bulk import name the company in the body, not in the path. While that company is
// being transferred, both are refused with 423.
employeeRoutes.serve(employeesApi.create, createEmployee);
employeeRoutes.serve(employeesApi.bulkImport, bulkImportEmployees);
employeeRoutes.serve(employeesApi.previewImport, previewBulkImport);
employeeRoutes.serve(employeesApi.update, updateEmployee);
employeeRoutes.serve(employeesApi.setNiAggregation, putEmployeeAggregation);
employeeRoutes.serve(employeesApi.planPayFrequency, planPayFrequency);
// Handlers run from left to right, so a client that states no revision gets 426 before
// `changePayFrequency` can write. Planning a change, one line up, has no such check.
employeeRoutes.serve(employeesApi.changePayFrequency, requireClientRev, changePayFrequency);

employeeRoutes.serve(employeesApi.remove, deleteEmployee);
employeeRoutes.serve(employeesApi.approveRemoval, approveEmployeeDeleteRequest);
employeeRoutes.serve(employeesApi.rejectRemoval, rejectEmployeeDeleteRequest);
// `ensureEmployeeScope` accepts only active employees unless told otherwise, so a handler that
// uses it for people of another status has to name that status in `statuses`.
employeeRoutes.serve(employeesApi.restore, restoreEmployee);
employeeRoutes.serve(employeesApi.markLeaver, markAsLeaver);
employeeRoutes.serve(employeesApi.cancelLeaver, cancelLeaver);

// These paths start with the employee's id. The `next` route of the same contract starts with
// "company", which is why it is registered further up.
employeeRoutes.serve(payrollIdsApi.state, getPayrollIdState);
employeeRoutes.serve(payrollIdsApi.change, changePayrollId);
employeeRoutes.serve(payrollIdsApi.confirmNotReceived, confirmPayrollIdNotReceived);

employeeRoutes.serve(statutoryPayApi.maternity, updateStatutoryMaternityPay);
employeeRoutes.serve(statutoryPayApi.adoption, updateStatutoryAdoptionPay);
employeeRoutes.serve(statutoryPayApi.paternity, updateStatutoryPaternityPay);
employeeRoutes.serve(statutoryPayApi.neonatalCare, updateStatutoryNeonatalCarePay);
employeeRoutes.serve(statutoryPayApi.bereavement, updateStatutoryParentalBereavementPay);
// Unlike its neighbours, this handler is named after the partner's details and not after the kind
// of pay.
employeeRoutes.serve(statutoryPayApi.sharedParental, updatePartnerDetails);
employeeRoutes.serve(statutoryPayApi.sickPay, updateStatutorySickPay);
employeeRoutes.serve(statutoryPayApi.end, killProgress);
