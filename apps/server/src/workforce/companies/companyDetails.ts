/** The fields that the company forms may set, and their validation. */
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
import { normaliseUkPostcode } from "@quorvex/rules/rti/postcode";
import { refError } from "@quorvex/rules/rti/refMessages";

type Detail = keyof CompanyDetails;

/** Complete by its type: the server drops a field that isn't named here. */
const EDITABLE: Record<Detail, true> = {
  companyType: true,
  companyName: true,
  taxYear: true,
  establishmentDate: true,
  utrNumber: true,
  companyNo: true,
  taxNumber: true,
  payeReference1: true,
  payeReference2: true,
  accountOfficeReference: true,
  companyTelephone: true,
  companyEmail: true,
  companyCity: true,
  companyPostcode: true,
  companyFullAddress: true,
  companyWebsites: true,
};
export const COMPANY_EDITABLE_FIELDS = Object.keys(EDITABLE) as readonly Detail[];

/** Sent to HMRC, and validated together. */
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

/** Picks the editable fields from a form and ignores all others. */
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

const LONGEST_TEXT = 500;

/** A text that the company has already passes, however long it is. */
export function lengthProblem(details: SentDetails, stored: SentDetails = {}): FieldRefusal | null {
  for (const [field, value] of Object.entries(details)) {
    const isStored = value === stored[field as Detail];
    if (typeof value === "string" && value.length > LONGEST_TEXT && !isStored) {
      const tr = `En fazla ${LONGEST_TEXT} karakter olabilir.`;
      return { code: "TEXT_TOO_LONG", field, tr, en: `Use at most ${LONGEST_TEXT} characters.` };
    }
  }
  return null;
}

function isGiven(value: unknown): boolean {
  return value !== undefined && value !== null && value !== "";
}

/** Accepts a day, or the timestamp that the desktop sends for one. */
export function dateProblem(date: unknown): FieldRefusal | null {
  const text = textOf(date).trim();
  const isDay = isoDateInput(text) !== null && !Number.isNaN(Date.parse(text));
  return isDay || !isGiven(date) ? null : refError("COMPANY_DATE_INVALID", "establishmentDate");
}

/** Checked details in the form in which they are stored. */
export function storedForm(details: SentDetails): SentDetails {
  const { companyName, companyPostcode: postcode, taxYear, establishmentDate: date } = details;
  return {
    ...details,
    ...(typeof companyName === "string" && { companyName: companyName.trim() }),
    ...(typeof postcode === "string" && {
      companyPostcode: normaliseUkPostcode(postcode) ?? postcode.trim(),
    }),
    ...(typeof taxYear === "string" && { taxYear: taxYear.trim() }),
    ...(date !== undefined && { establishmentDate: isGiven(date) ? isoDateInput(date) : null }),
  };
}

/** The first reference in a format that HMRC would reject. Empty ones are allowed until HMRC issues them. */
export function referencesProblem(company: SentDetails): FieldRefusal | null {
  if (!isCompanyType(company.companyType)) return refError("COMPANY_TYPE_REQUIRED", "companyType");
  const [problem] = validateRefs(normalizeRefs(company));
  if (problem) return problem;
  return emailProblem(company.companyEmail) ? refError("EMAIL_INVALID", "companyEmail") : null;
}

/** The references in stored form. A full PAYE reference entered in one field is split into its two parts. */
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
