/** An employee's cars and vans, under `/employees`. */
import { vehiclesApi } from "@quorvex/contracts/api/vehicles";
import { featureRouter } from "../../platform/requests/routes.ts";
import { updateCarBenefits } from "./companyCars.ts";
import { updateCompanyVans } from "./companyVans.ts";

/**
 * The contracts' paths are served below this prefix, as in `/employees/:id/car-benefits`.
 */
export const vehicleRoutes = featureRouter("/employees");

// The contract entry must be the one that types its handler.
vehicleRoutes.serve(vehiclesApi.saveCar, updateCarBenefits);
vehicleRoutes.serve(vehiclesApi.saveVans, updateCompanyVans);
