/** An employee's company cars and vans, under `/employees`. */
import type { CompanyCar, CompanyVan } from "../employee.ts";
import type { FormFields } from "../employeeInput.ts";
import { type LoadedDigest, route, type Success, type SuccessMessage } from "./route.ts";

export type CarInput = FormFields<
  Omit<CompanyCar, "_id" | "willSended" | "amendmentStatus" | "carCashEquiv" | "freeFuelCashEquiv">
>;

export const vehiclesApi = {
  /** Changes the car `carId`, or adds one. A car is never removed. */
  saveCar: route("PUT", "/employees/:id/car-benefits").typed<{
    body: { carId?: string | null; carBenefits: CarInput };
    response: Success<{ cars?: CompanyCar[] }> & SuccessMessage;
  }>(),
  /** Replaces the whole list; at most 20. `loadedDigest` is that of the list as it was loaded. */
  saveVans: route("PUT", "/employees/:id/company-vans").typed<{
    body: { vans: FormFields<CompanyVan>[] } & LoadedDigest;
    response: Success<{ companyVans?: CompanyVan[] }>;
  }>(),
};
