/*
 * Turns a company record into plain text for the clipboard. Each field becomes a labelled row in a
 * table keyed by field name, then rows without a stored value are dropped and the rest are joined
 * with line breaks. Since the table's type demands every key of the company details, a newly added
 * field won't compile until someone decides whether it is copied.
 */
import type { CompanyDetails } from "@quorvex/contracts/company";
import { formatDate } from "../../../shared/formats/dates.ts";
import { type CompanyRecord, storedText, typeText } from "../companyFields.ts";
import type { T } from "../texts.ts";

type Row = [label: string, value: string | null | undefined];

/** What "Copy all details" copies: one "Label: value" line for each value that is stored. */
export function detailsText(company: Partial<CompanyRecord>, t: T): string {
  // Both values are guarded with && below, so a missing status or date stays empty and is dropped,
  // instead of being translated or formatted.
  const { status, establishmentDate } = company;
  // Complete by its type. Null: not copied.
  const rows: Record<keyof CompanyDetails | "status", Row | null> = {
    companyName: [t("companyCard.copyAll.companyName"), company.companyName],
    companyType: [t("companyCard.copyAll.type"), typeText(company, t)],
    status: [t("companyCard.copyAll.status"), status && t(`companies.status.${status}`)],
    companyNo: [t("companyCard.companyInfo.companyNo"), company.companyNo],
    utrNumber: ["UTR", company.utrNumber],
    taxNumber: [t("companyCard.copyAll.taxNumber"), company.taxNumber],
    payeReference1: [t("companyCard.copyAll.payeRef1"), company.payeReference1],
    payeReference2: [t("companyCard.copyAll.payeRef2"), company.payeReference2],
    accountOfficeReference: [
      t("companyCard.copyAll.accountsOfficeRef"),
      company.accountOfficeReference,
    ],
    companyTelephone: [t("companyCard.contactInfo.phone"), company.companyTelephone],
    companyEmail: [t("companyCard.contactInfo.email"), company.companyEmail],
    companyWebsites: [t("companyCard.contactInfo.website"), company.companyWebsites],
    companyCity: [t("companyCard.contactInfo.location"), company.companyCity],
    companyPostcode: [t("companyCard.copyAll.postcode"), company.companyPostcode],
    companyFullAddress: [t("companyCard.address.title"), company.companyFullAddress],
    establishmentDate: [
      t("companyCard.companyInfo.founded"),
      establishmentDate && formatDate(establishmentDate),
    ],
    taxYear: null,
  };
  // Lines come out in the order the keys are written above. Null rows must go first, because the
  // next filter destructures each row and would throw on null.
  return Object.values(rows)
    .filter((row) => row !== null)
    .filter(([, value]) => storedText(value))
    .map(([label, value]) => `${label}: ${storedText(value)}`)
    .join("\n");
}
