/** What this room adds to `/employees`. */
import type { LaterHandlers } from "../employees/employeeRoutes.ts";
import { getDirectorSettings, updateDirectorSettings } from "./directorSettings.ts";
import {
  updateFlexiblePensionPayments,
  updateTrivialCommutationPayments,
} from "./payeePayments.ts";
import { updateAutoPensionPaid, updatePensionSettings } from "./pensionSettings.ts";

/**
 * The keys are the handlers' own names, so renaming a handler renames its key. The satisfies
 * clause checks the object against LaterHandlers, yet each handler keeps its specific type.
 */
export const pensionHandlers = {
  getDirectorSettings,
  updateDirectorSettings,
  updatePensionSettings,
  updateAutoPensionPaid,
  updateTrivialCommutationPayments,
  updateFlexiblePensionPayments,
} satisfies LaterHandlers;
