/** The Benefits group that an FPS carries from 2027-28. A key that is absent writes no element. */
import type { CarFuelCode } from "./benefitInKind.ts";
import type { Day } from "./payPeriod.ts";

export interface FpsCar {
  make: string;
  firstRegd: Day | null;
  co2: number;
  zeroEmissionsMileage?: number;
  fuel: CarFuelCode;
  id?: string;
  amendment: "yes" | "no";
  /** The price that the benefit is worked out on. */
  price: number;
  priceOfAccs?: number;
  capContribn?: number;
  privUseContribn?: number;
  availFrom: Day;
  /** For the whole tax year. */
  cashEquiv: number;
  availTo?: Day;
  engineSize?: number;
  freeFuel?: { provided: Day; cashEquiv: number; withdrawn?: Day };
}

export interface FpsVehicleAmounts {
  cashEquiv?: number;
  cashEquivYTD: number;
  cashEquivFuel?: number;
  cashEquivFuelYTD?: number;
}

export interface FpsBenefits {
  cars?: FpsVehicleAmounts & { list: FpsCar[] };
  vans?: FpsVehicleAmounts;
  privateMedical?: { costToEmployer?: number; cashEquiv?: number; cashEquivYTD: number };
  other?: { period?: number; ytd: number };
  class1A?: { period?: number; ytd: number };
  /** The payment's BenefitsTaxedViaPayroll. */
  periodTotal?: number;
}
