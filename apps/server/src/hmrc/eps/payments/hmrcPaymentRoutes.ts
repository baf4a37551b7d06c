/** Under `/companies`: a company's payments to HMRC, and how often it makes them. */
import { hmrcPaymentsApi } from "@quorvex/contracts/api/hmrcPayments";
import type { Refusal } from "@quorvex/contracts/refusal";
import { checkCompanyAccess } from "../../../core/access/companyGuards.ts";
import { validateCompanyId } from "../../../core/access/inputGuards.ts";
import { companyOf } from "../../../core/access/signedInRequest.ts";
import { COMPANY_NOT_FOUND } from "../../../workforce/companies/companyHandler.ts";
import { withShortFailure } from "../../../workforce/employees/shortFailure.ts";
import { bothLanguages, refused } from "../../../platform/requests/refused.ts";
import { featureRouter } from "../../../platform/requests/routes.ts";
import { Companies } from "../../../records/workforce/companies.ts";
import { askedTaxYear } from "../../../core/taxYears/askedTaxYear.ts";
import { buildLiabilityInput } from "./liabilityInput.ts";

const INVALID_FREQUENCY: Refusal = {
  code: "INVALID_FREQUENCY",
  tr: "Ödeme sıklığı aylık ya da üç aylık olmalı.",
  en: "The payment frequency must be monthly or quarterly.",
};
const PAYMENTS_FAILED = {
  success: false,
  code: "HMRC_PAYMENTS_FAILED",
  message: "HMRC ödeme görünümü hesaplanamadı. / Could not compute the HMRC payments view.",
};
const FREQUENCY_FAILED = {
  success: false,
  code: "HMRC_FREQUENCY_FAILED",
  message: bothLanguages({
    tr: "Ödeme sıklığı kaydedilemedi.",
    en: "Could not save the payment frequency.",
  }),
};

const listPayments = withShortFailure<typeof hmrcPaymentsApi.list>(
  "hmrc-payments list",
  async (req, res) => {
    const taxYearStart = askedTaxYear(req.query.taxYear);
    const data = await buildLiabilityInput({ company: companyOf(req), taxYearStart });
    return res.json({ success: true, data });
  },
  PAYMENTS_FAILED,
);

const setFrequency = withShortFailure<typeof hmrcPaymentsApi.setFrequency>(
  "hmrc-payment-frequency",
  async (req, res) => {
    const { frequency } = req.body;
    if (frequency !== "monthly" && frequency !== "quarterly") {
      return refused(400, INVALID_FREQUENCY);
    }
    const { _id, agentId } = companyOf(req);
    const settings = {
      "rtiSettings.hmrcPaymentFrequency": frequency,
      "rtiSettings.payePaymentFrequency": frequency,
    };
    const { matchedCount } = await Companies.updateOne(
      { _id, agentId },
      { $set: settings, $unset: { "rtiSettings.frequencyChanges": "" } },
    );
    if (matchedCount === 0) return refused(404, COMPANY_NOT_FOUND);
    return res.json({ success: true, data: { frequency } });
  },
  FREQUENCY_FAILED,
);

export const hmrcPaymentRoutes = featureRouter("/companies");
const ofCompany = [validateCompanyId, checkCompanyAccess] as const;
hmrcPaymentRoutes.serve(hmrcPaymentsApi.list, ...ofCompany, listPayments);
hmrcPaymentRoutes.serve(hmrcPaymentsApi.setFrequency, ...ofCompany, setFrequency);
