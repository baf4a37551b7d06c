/** `/tax-config`: the published rates of a tax year. Needs no sign-in. */
import { taxConfigApi } from "@quorvex/contracts/api/taxConfig";
import { getCurrentTaxConfig, getTaxConfig } from "./taxConfigController.ts";
import { featureRouter } from "../../platform/requests/routes.ts";

export const taxConfigRoutes = featureRouter("/tax-config");

taxConfigRoutes.serve(taxConfigApi.current, getCurrentTaxConfig);
taxConfigRoutes.serve(taxConfigApi.ofYear, getTaxConfig);
