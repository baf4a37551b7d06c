/** What the company forms may set, and what they may not put there. */
import type { CompanyDetails } from "@quorvex/contracts/company";
import type { Refusal } from "@quorvex/contracts/refusal";
import { isoDateInput } from "@quorvex/rules/rti/dateInput";
import { emailProblem } from "@quorvex/rules/rti/email";
import {
  isCompanyType,
  normalizeRefs,
  REF_FIELD,
  validateRefs,
} from "@quorvex/rules/rti/employerRefs";
import { textOf } from "@quorvex/rules/rti/fieldText";
import { refError } from "@quorvex/rules/rti/refMessages";

type Detail = keyof CompanyDetails;

export const COMPANY_EDITABLE_FIELDS = [
  "companyType",
  "companyName",
  "taxYear",
  "establishmentDate",
  "utrNumber",
  "companyNo",
  "taxNumber",
  "payeReference1",
  "payeReference2",
  "accountOfficeReference",
  "companyTelephone",
  "companyEmail",
  "companyCity",
  "companyPostcode",
  "companyFullAddress",
  "companyWebsites",
] as const satisfies readonly Detail[];

/** They go to HMRC, and are right or wrong together. */
export const REFERENCE_FIELDS = [
  "companyType",
  ...Object.values(REF_FIELD),
  "companyEmail",
] as const satisfies readonly Detail[];

export type SentDetails = Partial<Record<Detail, unknown>>;
type FieldRefusal = Refusal & { field: string };

const LONGEST_WEBSITE = 200;

export function normaliseWebsite(value: unknown): string {
  const address = textOf(value).trim().slice(0, LONGEST_WEBSITE);
  return address === "" || /^https?:\/\//iu.test(address) ? address : `https://${address}`;
}

/** The details in a form; no other field of a company is ever taken from one. */
export function pickCompanyUpdates(body: unknown): SentDetails {
  const form = (typeof body === "object" ? body : null) ?? {};
  const details: SentDetails = Object.fromEntries(
    COMPANY_EDITABLE_FIELDS.filter((field) => Object.hasOwn(form, field)).map((field) => [
      field,
      (form as SentDetails)[field],
    ]),
  );
  const { companyWebsites, ...others } = details;
  return typeof companyWebsites === "string"
    ? { ...others, companyWebsites: normaliseWebsite(companyWebsites) }
    : others;
}

export function nameProblem(name: unknown): FieldRefusal | null {
  return textOf(name).trim() === "" ? refError("COMPANY_NAME_REQUIRED", "companyName") : null;
}

function isGiven(value: unknown): boolean {
  return value !== undefined && value !== null && value !== "";
}

/** A day, or the desktop's time stamp of one. */
export function dateProblem(date: unknown): FieldRefusal | null {
  const text = textOf(date).trim();
  const isDay = isoDateInput(text) !== null && !Number.isNaN(Date.parse(text));
  return isDay || !isGiven(date) ? null : refError("COMPANY_DATE_INVALID", "establishmentDate");
}

/** Checked details in the form in which they are stored. */
export function storedForm(details: SentDetails): SentDetails {
  const { companyName, taxYear, establishmentDate: date } = details;
  return {
    ...details,
    ...(typeof companyName === "string" && { companyName: companyName.trim() }),
    ...(typeof taxYear === "string" && { taxYear: taxYear.trim() }),
    ...(date !== undefined && { establishmentDate: isGiven(date) ? isoDateInput(date) : null }),
  };
}

/** The first reference that HMRC's forms would not take; empty ones wait for HMRC's letter. */
export function referencesProblem(company: SentDetails): FieldRefusal | null {
  if (!isCompanyType(company.companyType)) return refError("COMPANY_TYPE_REQUIRED", "companyType");
  const [problem] = validateRefs(normalizeRefs(company));
  if (problem) return problem;
  return emailProblem(company.companyEmail) ? refError("EMAIL_INVALID", "companyEmail") : null;
}

/** The references as they are stored, a whole one from a single box split into its two. */
export function normalisedReferences(company: SentDetails) {
  const { officeNo, payeRef, aoRef, utr } = normalizeRefs(company);
  const { companyEmail } = company;
  return {
    [REF_FIELD.officeNo]: officeNo,
    [REF_FIELD.payeRef]: payeRef,
    [REF_FIELD.aoRef]: aoRef,
    [REF_FIELD.utr]: utr,
    ...(typeof companyEmail === "string" && { companyEmail: companyEmail.trim() }),
  };
}
