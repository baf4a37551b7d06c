import { formatDate } from "../../../shared/formats/dates.ts";
import { type CompanyRecord, storedText, typeText } from "../companyFields.ts";
import type { T } from "../texts.ts";

/** What "Copy all details" copies: one "Label: value" line for each value that is stored. */
export function detailsText(company: Partial<CompanyRecord>, t: T): string {
  const { status, establishmentDate } = company;
  const rows = [
    [t("companyCard.copyAll.companyName"), company.companyName],
    [t("companyCard.copyAll.type"), typeText(company, t)],
    [t("companyCard.copyAll.status"), status && t(`companies.status.${status}`)],
    [t("companyCard.companyInfo.companyNo"), company.companyNo],
    ["UTR", company.utrNumber],
    [t("companyCard.copyAll.taxNumber"), company.taxNumber],
    [t("companyCard.copyAll.payeRef1"), company.payeReference1],
    [t("companyCard.copyAll.payeRef2"), company.payeReference2],
    [t("companyCard.copyAll.accountsOfficeRef"), company.accountOfficeReference],
    [t("companyCard.contactInfo.phone"), company.companyTelephone],
    [t("companyCard.contactInfo.email"), company.companyEmail],
    [t("companyCard.contactInfo.website"), company.companyWebsites],
    [t("companyCard.contactInfo.location"), company.companyCity],
    [t("companyCard.copyAll.postcode"), company.companyPostcode],
    [t("companyCard.address.title"), company.companyFullAddress],
    [t("companyCard.companyInfo.founded"), establishmentDate && formatDate(establishmentDate)],
  ];
  return rows
    .filter(([, value]) => storedText(value))
    .map(([label, value]) => `${label}: ${storedText(value)}`)
    .join("\n");
}
