/** What this room adds to `/employees`. */
import type { LaterHandlers } from "../employees/employeeRoutes.ts";
import { updateCarBenefits } from "./companyCars.ts";
import { updateCompanyVans } from "./companyVans.ts";

export const vehicleHandlers = { updateCarBenefits, updateCompanyVans } satisfies LaterHandlers;
