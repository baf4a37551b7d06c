import type { CompanyInput } from "@quorvex/contracts/api/companies";
import { companyTaxYearFormValue } from "@quorvex/rules/calendar/companyTaxYear";
import { isoDateInput } from "@quorvex/rules/rti/dateInput";
import { isCompanyType, normalizeRefs } from "@quorvex/rules/rti/employerRefs";
import {
  COMPANY_FIELDS,
  type CompanyField,
  type CompanyRecord,
  FIELD_GROUPS,
  storedText,
} from "../companyFields.ts";

export type CompanyForm = Record<CompanyField, string>;

export interface WizardStep {
  name: "type" | "company" | "tax" | "contact";
  fields: readonly CompanyField[];
}

const LATER_STEPS: WizardStep[] = [
  {
    name: "tax",
    fields: [
      "payeReference1",
      "payeReference2",
      "accountOfficeReference",
      "utrNumber",
      "taxNumber",
      "taxYear",
    ],
  },
  { name: "contact", fields: FIELD_GROUPS.contact },
];

export const CREATE_STEPS: WizardStep[] = [
  { name: "type", fields: ["companyType"] },
  { name: "company", fields: ["companyName", "companyNo", "establishmentDate"] },
  ...LATER_STEPS,
];

export const EDIT_STEPS: WizardStep[] = [
  { name: "company", fields: ["companyName", "companyType", "companyNo", "establishmentDate"] },
  ...LATER_STEPS,
];

/** The first step that shows one of the fields; -1 if none does. */
export function firstStepWith(steps: WizardStep[], fields: string[]): number {
  return steps.findIndex((step) => step.fields.some((field) => fields.includes(field)));
}

export function formOf(company: Partial<CompanyRecord>, today: string): CompanyForm {
  const stored = Object.fromEntries(
    COMPANY_FIELDS.map((field) => [field, storedText(company[field])]),
  ) as CompanyForm;
  return {
    ...stored,
    taxYear: companyTaxYearFormValue(company.taxYear, today),
    establishmentDate: isoDateInput(company.establishmentDate) ?? "",
  };
}

/** Empty fields go as null, which clears them; the references go in HMRC's form. */
export function inputOf(form: CompanyForm): CompanyInput {
  const { officeNo, payeRef, aoRef, utr } = normalizeRefs(form);
  return {
    ...Object.fromEntries(COMPANY_FIELDS.map((field) => [field, form[field] || null])),
    companyType: isCompanyType(form.companyType) ? form.companyType : "",
    payeReference1: officeNo,
    payeReference2: payeRef,
    accountOfficeReference: aoRef,
    utrNumber: utr,
  };
}
