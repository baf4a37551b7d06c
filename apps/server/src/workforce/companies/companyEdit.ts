/** Applies an edit to the company record in memory. A refused edit is never saved. */
import type { Refusal } from "@quorvex/contracts/refusal";
import { companyTaxYearError } from "@quorvex/rules/calendar/companyTaxYear";
import type { CompanyRecord } from "../../records/workforce/companies.ts";
import {
  COMPANY_EDITABLE_FIELDS,
  dateProblem,
  lengthProblem,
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
    lengthProblem(details, detailsOf(company)) ??
    dateProblem(details.establishmentDate) ??
    companyTaxYearError(details.taxYear, company.taxYear)
  );
}

/** Leaves unset fields unset: writing empty text would look like a change. */
function settleReferences(company: CompanyRecord): void {
  for (const [field, value] of Object.entries(normalisedReferences(company))) {
    if (value !== "" || company.get(field)) company.set(field, value);
  }
}

/**
 * Validates submitted and stored references together, but only if one of them is submitted, so that a legacy
 * record without a company type can still get a new telephone number.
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
