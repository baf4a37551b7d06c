/** `/tax-config`: the published rates and thresholds of a tax year. Needs no sign-in. */
import type { TaxYearConfig } from "../taxYearConfig.ts";
import { route, type Success } from "./route.ts";

export interface PublishedTaxYear {
  taxYear: string;
  config: TaxYearConfig;
  availableYears: string[];
}

export const taxConfigApi = {
  current: route("GET", "/tax-config").typed<{ response: Success<PublishedTaxYear> }>(),
  ofYear: route("GET", "/tax-config/:year").typed<{ response: Success<PublishedTaxYear> }>(),
};
