/** What a company owes HMRC, and how often it pays. */
import type { HmrcFrequency } from "../company.ts";
import type { HmrcLiability } from "../hmrcLiability.ts";
import { route, type Success } from "./route.ts";

export const hmrcPaymentsApi = {
  list: route("GET", "/companies/:companyId/hmrc-payments").typed<{
    /** The start year; the current tax year by default. */
    query: { taxYear?: number };
    response: Success<HmrcLiability>;
  }>(),
  setFrequency: route("PUT", "/companies/:companyId/hmrc-payment-frequency").typed<{
    body: { frequency: HmrcFrequency };
    response: Success<{ frequency: HmrcFrequency }>;
  }>(),
};
