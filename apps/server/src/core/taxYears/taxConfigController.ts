/*
 * Answers with the figures of one tax year, taken from the path or from today's date, together
 * with the years on offer. Both handlers pass their label to `sendTaxYear`, where a year without
 * rates becomes a 404 and no other year is substituted.
 */
import type { taxConfigApi } from "@quorvex/contracts/api/taxConfig";
import type { Refusal } from "@quorvex/contracts/refusal";
import { getConfig, listTaxYears, resolveTaxYear } from "@quorvex/rules/taxYear/taxYearConfig";
import { refused } from "../../platform/requests/refused.ts";
import { clock } from "../../platform/clock.ts";
import { routeHandler, type RouteResponse } from "../../platform/requests/routes.ts";
import { currentRates } from "./taxYearRates.ts";

const TAX_YEAR_NOT_FOUND: Refusal = {
  code: "TAX_YEAR_NOT_FOUND",
  tr: "Vergi yılı ayarları bulunamadı",
  en: "Tax year settings not found",
};

function sendTaxYear(res: RouteResponse<typeof taxConfigApi.ofYear>, taxYear: string): void {
  const rates = currentRates();
  try {
    // Throws for a label that the table lacks, which the `catch` turns into the 404.
    const config = getConfig(taxYear, rates);
    res.json({ success: true, data: { taxYear, config, availableYears: listTaxYears(rates) } });
  } catch {
    refused(404, TAX_YEAR_NOT_FOUND).send(res);
  }
}

export const getCurrentTaxConfig = routeHandler<typeof taxConfigApi.current>(
  "getCurrentTaxConfig",
  (_req, res) => sendTaxYear(res, resolveTaxYear(clock.today())),
);

export const getTaxConfig = routeHandler<typeof taxConfigApi.ofYear>("getTaxConfig", (req, res) =>
  sendTaxYear(res, req.params.year),
);
