/*
 * Copies a company's name and reference numbers into a plain object, with an empty string for any
 * that is missing, so that readers of the archive needn't handle gaps.
 */
import type { CompanySnapshot } from "@quorvex/contracts/api/companyArchive";
import type { MovingCompany } from "../shared/companies.ts";

/** The company's name and references as the previous agent knew them. */
export function snapshotOf(company: MovingCompany): CompanySnapshot {
  return {
    name: company.companyName ?? "",
    companyType: company.companyType ?? "",
    payeReference1: company.payeReference1 ?? "",
    payeReference2: company.payeReference2 ?? "",
    accountOfficeReference: company.accountOfficeReference ?? "",
    utrNumber: company.utrNumber ?? "",
    companyNo: company.companyNo ?? "",
  };
}
