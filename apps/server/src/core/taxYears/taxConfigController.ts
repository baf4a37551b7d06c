import type { Refusal } from "@quorvex/contracts/refusal";
import { getConfig, listTaxYears, resolveTaxYear } from "@quorvex/rules/taxYear/taxYearConfig";
import type { Request, Response } from "express";
import { refuse } from "../../platform/answers.ts";
import { clock } from "../../platform/clock.ts";
import { currentRates } from "./taxYearRates.ts";

const TAX_YEAR_NOT_FOUND: Refusal = {
  code: "TAX_YEAR_NOT_FOUND",
  tr: "Vergi yılı ayarları bulunamadı",
  en: "Tax year settings not found",
};

export function getTaxConfig(req: Request<{ year?: string }>, res: Response): void {
  const rates = currentRates();
  const taxYear = req.params.year ?? resolveTaxYear(clock.today());
  try {
    const config = getConfig(taxYear, rates);
    res.json({ success: true, data: { taxYear, config, availableYears: listTaxYears(rates) } });
  } catch {
    refuse(res, 404, TAX_YEAR_NOT_FOUND);
  }
}
