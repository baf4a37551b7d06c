/** What the phone's servers see of accounts and companies. They never get a field that isn't named here. */
import { PAYSLIP_COMPANY_FIELDS } from "@quorvex/contracts/payRunViews";
import type { User } from "./accounts/users.ts";
import type { Company } from "./workforce/companies.ts";

export const USER_VIEW_FIELDS = [
  "firstName",
  "lastName",
  "type",
  "status",
  "agentName",
  "agentCode",
] as const satisfies readonly (keyof User)[];

export const COMPANY_VIEW_FIELDS = [
  ...PAYSLIP_COMPANY_FIELDS,
  "agentId",
  "owner",
  "teamID",
  "status",
  "createdAt",
  "companyNo",
  "utrNumber",
  "companyEmail",
  "mobileSettings",
] as const satisfies readonly (keyof Company)[];

/** What the calculation of HMRC's payments reads. */
export const RTI_VIEW_FIELDS = [
  "hmrcPaymentFrequency",
  "frequencyChanges",
  "accountsOfficeReference",
  "serByYear",
  "levy",
  "epsBroughtForward",
] as const satisfies readonly (keyof NonNullable<Company["rtiSettings"]>)[];
