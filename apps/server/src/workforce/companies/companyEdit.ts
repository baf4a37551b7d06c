/** An edit of a company's details, made on the record in memory: one that is refused is never saved. */
import type { Refusal } from "@quorvex/contracts/refusal";
import { companyTaxYearError } from "@quorvex/rules/calendar/companyTaxYear";
import type { CompanyRecord } from "../../records/workforce/companies.ts";
import {
  COMPANY_EDITABLE_FIELDS,
  dateProblem,
  nameProblem,
  normalisedReferences,
  pickCompanyUpdates,
  REFERENCE_FIELDS,
  referencesProblem,
  type SentDetails,
  storedForm,
} from "./companyDetails.ts";

export interface CompanyEdit {
  problem: (Refusal & { field: string }) | null;
  before: SentDetails;
  after: SentDetails;
  updatedFields: string[];
}

function detailsOf(company: CompanyRecord): SentDetails {
  return Object.fromEntries(
    COMPANY_EDITABLE_FIELDS.map((field) => [field, company.get(field) ?? null]),
  );
}

function sentProblem(details: SentDetails, company: CompanyRecord): CompanyEdit["problem"] {
  return (
    ("companyName" in details ? nameProblem(details.companyName) : null) ??
    dateProblem(details.establishmentDate) ??
    companyTaxYearError(details.taxYear, company.taxYear)
  );
}

/** Where nothing was stored, nothing stays: an empty text would only look like a change. */
function settleReferences(company: CompanyRecord): void {
  for (const [field, value] of Object.entries(normalisedReferences(company))) {
    if (value !== "" || company.get(field)) company.set(field, value);
  }
}

/**
 * The references are judged together, sent or stored, but only when one of them is sent: an older record without
 * a company type can still get a new telephone number.
 */
export function editDetails(company: CompanyRecord, body: unknown): CompanyEdit {
  const details = pickCompanyUpdates(body);
  const before = detailsOf(company);
  let problem = sentProblem(details, company);
  if (!problem) company.set(storedForm(details));
  if (!problem && REFERENCE_FIELDS.some((field) => field in details)) {
    problem = referencesProblem(company);
    if (!problem) settleReferences(company);
  }
  const after = detailsOf(company);
  const updatedFields = COMPANY_EDITABLE_FIELDS.filter(
    (field) => JSON.stringify(before[field]) !== JSON.stringify(after[field]),
  );
  return { problem, before, after, updatedFields };
}
