/** What the account list and the account detail share. */
import type { Company } from "../../records/workforce/companies.ts";

export const NOT_REMOVED = { status: { $ne: "removed" } } as const;

export const COMPANY_FIELDS =
  "owner agentId registryType companyName companyNo companyType companyCity companyEmail email status createdAt";

export function fullName(person: { firstName?: string; lastName?: string } | undefined) {
  return `${person?.firstName ?? ""} ${person?.lastName ?? ""}`.trim() || null;
}

export function companySummary(company: Company) {
  return {
    _id: company._id,
    companyName: company.companyName || null,
    companyNo: company.companyNo || null,
    city: company.companyCity || null,
    companyType: company.companyType || null,
    status: company.status ?? "active",
  };
}
