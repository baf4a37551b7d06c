import { PAYSLIP_COMPANY_FIELDS, type PayslipCompany } from "@quorvex/contracts/payRunViews";

/** The part of a company that its payslips show. */
export function payslipCompany(company: PayslipCompany): PayslipCompany {
  return Object.fromEntries(PAYSLIP_COMPANY_FIELDS.map((field) => [field, company[field]]));
}
