/** The company's fields as the wizards, the import and the export know them. */
import type { Json } from "@quorvex/contracts/api/route";
import type { Company, CompanyDetails } from "@quorvex/contracts/company";
import { companyTaxYearOptions } from "@quorvex/rules/calendar/companyTaxYear";
import { COMPANY_TYPES, normalizeRefs } from "@quorvex/rules/rti/employerRefs";
import { ratesTaxYears } from "../../shared/taxConfig/taxConfig.ts";
import type { T } from "./texts.ts";

export type CompanyRecord = Json<Company>;

/** The company's page alone has the website. */
export type CompanyField = Exclude<keyof CompanyDetails, "companyWebsites">;
type Group = "company" | "tax" | "contact";

/** Complete by its type, and in the order of the import and the export. */
const GROUP_OF: Record<CompanyField, Group> = {
  companyType: "company",
  companyName: "company",
  establishmentDate: "company",
  companyNo: "company",
  taxYear: "tax",
  utrNumber: "tax",
  taxNumber: "tax",
  payeReference1: "tax",
  payeReference2: "tax",
  accountOfficeReference: "tax",
  companyTelephone: "contact",
  companyEmail: "contact",
  companyCity: "contact",
  companyPostcode: "contact",
  companyFullAddress: "contact",
};

export const COMPANY_FIELDS = Object.keys(GROUP_OF) as CompanyField[];

const fieldsOf = (group: Group) => COMPANY_FIELDS.filter((field) => GROUP_OF[field] === group);

export const FIELD_GROUPS = {
  company: fieldsOf("company"),
  tax: fieldsOf("tax"),
  contact: fieldsOf("contact"),
};

export function fieldLabel(field: CompanyField | "payeReferenceFull", t: T): string {
  return t(`importWizard.companyFields.${field}`);
}

export function typeOptions(t: T) {
  return COMPANY_TYPES.map((value) => ({ value, label: t(`companyTypes.${value}`) }));
}

export function typeText({ companyType }: Pick<CompanyRecord, "companyType">, t: T): string {
  return t.find(`companyTypes.${companyType}`) ?? "";
}

export function taxYearOptions(stored: string | undefined, t: T) {
  return companyTaxYearOptions(stored, {
    ratesYears: ratesTaxYears(),
    noRatesNote: t("companyWizard.noRates"),
  });
}

/** Registration stores "unknown" in the fields that it didn't ask for. */
export function storedText(value: string | null | undefined): string {
  const text = value?.trim() ?? "";
  return text === "unknown" ? "" : text;
}

/** The two parts of one reference. */
export const PAYE_REFERENCE = ["payeReference1", "payeReference2"] as const;

/** "123/AB456", or "" if neither part is known yet. */
export function payeReferenceOf(
  company: Pick<CompanyRecord, "payeReference1" | "payeReference2">,
): string {
  const { officeNo, payeRef } = normalizeRefs(company);
  return officeNo || payeRef ? `${officeNo}/${payeRef}` : "";
}
