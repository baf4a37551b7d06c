/** The checks of the company form. The server applies the same reference rules on save. */
import { type EmailProblem, emailProblem } from "./email.ts";
import {
  type CompanyRefFields,
  isCompanyType,
  normalizeRefs,
  validateRefs,
} from "./employerRefs.ts";
import { textOf } from "./fieldText.ts";

export interface CompanyFormValues extends CompanyRefFields {
  companyType?: unknown;
  companyName?: unknown;
  taxYear?: unknown;
  companyEmail?: unknown;
}

/** The reason for each refusal code of a reference, whether the form or the server found it. */
export const COMPANY_REF_REASONS = {
  COMPANY_OFFICE_NO_INVALID: "officeNoInvalid",
  COMPANY_PAYE_REF_INVALID: "payeRefInvalid",
  COMPANY_AO_REF_INVALID: "aoRefInvalid",
  COMPANY_UTR_INVALID: "utrInvalid",
} as const;

type RefCode = keyof typeof COMPANY_REF_REASONS;

export type CompanyFormReason =
  | "companyTypeRequired"
  | "companyNameRequired"
  | "taxYearRequired"
  | (typeof COMPANY_REF_REASONS)[RefCode]
  | `email.${EmailProblem}`;

export type CompanyFormProblems = Partial<Record<keyof CompanyFormValues, CompanyFormReason>>;

export function isCompanyRefCode(code: string | undefined): code is RefCode {
  return code !== undefined && Object.hasOwn(COMPANY_REF_REASONS, code);
}

/** One reason for each field at fault. With `keep`, only the problems of those fields. */
export function companyFormProblems(
  values: CompanyFormValues,
  keep?: readonly string[],
): CompanyFormProblems {
  const email = emailProblem(values.companyEmail);
  const checks: (readonly [field: string, reason: CompanyFormReason | false])[] = [
    ["companyType", !isCompanyType(values.companyType) && "companyTypeRequired"],
    ["companyName", textOf(values.companyName).trim() === "" && "companyNameRequired"],
    ["taxYear", textOf(values.taxYear).trim() === "" && "taxYearRequired"],
    ...validateRefs(normalizeRefs(values)).map(
      ({ field, code }) => [field, isCompanyRefCode(code) && COMPANY_REF_REASONS[code]] as const,
    ),
    ["companyEmail", email !== null && `email.${email}`],
  ];
  return Object.fromEntries(
    checks.filter(([field, reason]) => reason !== false && (keep?.includes(field) ?? true)),
  );
}
