/**
 * Pension and director settings, under `/employees`. Mount this router before `employeeRoutes`, which
 * would take "director-settings" for an employee's id.
 */
import { employeePensionsApi as api } from "@quorvex/contracts/api/employeePensions";
import { featureRouter } from "../../platform/requests/routes.ts";
import { getDirectorSettings, updateDirectorSettings } from "./directorSettings.ts";
import {
  updateFlexiblePensionPayments,
  updateTrivialCommutationPayments,
} from "./payeePayments.ts";
import { updateAutoPensionPaid, updatePensionSettings } from "./pensionSettings.ts";

/**
 * The contract entries describe the routes, and this router pairs each of them with its handler
 * under one prefix.
 */
export const employeePensionRoutes = featureRouter("/employees");

employeePensionRoutes.serve(api.directors, getDirectorSettings);
employeePensionRoutes.serve(api.setDirector, updateDirectorSettings);
employeePensionRoutes.serve(api.setSettings, updatePensionSettings);
employeePensionRoutes.serve(api.setAutoPaid, updateAutoPensionPaid);
// This handler and the next are built by the same factory in payeePayments.ts and differ only in
// their payment kind, so a change to the factory affects both routes.
employeePensionRoutes.serve(api.changeLumpSums, updateTrivialCommutationPayments);
employeePensionRoutes.serve(api.changeFlexiblePayments, updateFlexiblePensionPayments);
