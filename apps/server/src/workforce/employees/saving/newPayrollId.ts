/** The payroll ID of somebody who isn't stored yet: typed, or the next of the company's numbering. */
import type { PayrollIdAtHmrc } from "@quorvex/contracts/employee";
import type { NumberingSettings } from "@quorvex/contracts/payrollIds";
import type { Refusal } from "@quorvex/contracts/refusal";
import { companyPayeRef } from "@quorvex/rules/employment/payrollIdAtHmrc";
import type { Answers } from "@quorvex/rules/employment/typedAnswers";
import { refText } from "@quorvex/rules/rti/fieldText";
import type { Types } from "mongoose";
import { Companies, type CompanyRecord } from "../../../records/workforce/companies.ts";
import { isBlank } from "../input/employeeInput.ts";
import { claimForNew, type GivenId } from "../payrollIds/claims.ts";
import { reserveNext } from "../payrollIds/numbering.ts";
import {
  adoptAgentDefaults,
  effectiveSettings,
  patternFor,
} from "../payrollIds/numberingSettings.ts";
import { payrollIdError } from "../payrollIds/payrollIdError.ts";
import type { UsedIds } from "../payrollIds/usedIds.ts";
import { type Refused, refused } from "../../../platform/requests/refused.ts";

const REQUIRED_EXISTING: Refusal = {
  code: "PAYROLL_ID_REQUIRED_EXISTING",
  field: "payrollId",
  tr: "Önceki yazılımdan gelen çalışanın oradaki bordro numarası zorunlu; HMRC çalışanı onunla tanır.",
  en: "An employee from previous software needs the payroll ID used there: HMRC knows the employee by it.",
};
const AUTO_EXISTING: Refusal = {
  code: "PAYROLL_ID_AUTO_EXISTING",
  field: "payrollId",
  tr: "Önceki yazılımdan gelen çalışana otomatik numara verilmez; oradaki numarasını yazın.",
  en: "An employee from previous software gets no automatic ID; enter the one used there.",
};
const AUTO_OFF: Refusal = {
  code: "PAYROLL_ID_AUTO_OFF",
  field: "payrollId",
  tr: "Bu şirkette otomatik numaralandırma kapalı; numarayı yazın ya da boş bırakın.",
  en: "Automatic numbering is off for this company; type the ID or leave it empty.",
};

export const idRequiredExisting = refused(400, REQUIRED_EXISTING);

/** The ID that HMRC knows from the payroll software before this one. */
export function idFromPreviousSoftware(
  id: string,
  company: Parameters<typeof companyPayeRef>[0],
): PayrollIdAtHmrc {
  return { source: "previous-software", id, payeRef: companyPayeRef(company), at: new Date() };
}

export interface NewIdRequest {
  company: CompanyRecord;
  employeeId: Types.ObjectId;
  /** The request's own keys: `payrollId`, `payrollIdMode`. */
  body: Answers;
  /** The employee comes from other payroll software. */
  isExisting: boolean;
  /** Overrides the company's settings. */
  numbering?: NumberingSettings;
  /** For requests that create several employees. */
  used?: UsedIds;
}

export function isAutomatic({ payrollIdMode, payrollId }: Answers): boolean {
  return payrollIdMode === "auto" && isBlank(payrollId);
}

type AskedId = Pick<NewIdRequest, "body" | "isExisting">;

/** What can be refused before anything is claimed: a missing ID, or an automatic one that isn't given here. */
export function askedIdRefusal(
  { body, isExisting }: AskedId,
  settings: NumberingSettings,
): Refused | null {
  if (!isAutomatic(body)) {
    return isExisting && refText(body["payrollId"]) === "" ? idRequiredExisting : null;
  }
  if (isExisting) return refused(400, AUTO_EXISTING);
  return settings.auto ? null : refused(400, AUTO_OFF);
}

async function nextId(request: NewIdRequest): Promise<GivenId | Refused> {
  const { company, employeeId, numbering, used } = request;
  const settings = numbering ?? (await effectiveSettings(company)).settings;
  const refusal = askedIdRefusal(request, settings);
  if (refusal) return refusal;
  const { pattern } = await patternFor(company, settings, used?.ids);
  const companyId = company._id;
  const payeRef = companyPayeRef(company);
  const given = await reserveNext({ companyId, payeRef, employeeId, pattern, used });
  return given.ok ? given : payrollIdError(given);
}

/** With a company's first employee, the account's defaults become the company's settings. */
async function settleNumbering({ company, used }: NewIdRequest): Promise<void> {
  if (used?.ids.length || !(await adoptAgentDefaults(company))) return;
  const stored = await Companies.findById(company._id).select("payrollIdSettings").lean();
  company.payrollIdSettings = stored?.payrollIdSettings;
}

/** Claims the ID; the caller releases it if the employee can't be stored. A new starter may have no ID. */
export async function payrollIdForNew(request: NewIdRequest): Promise<GivenId | Refused> {
  const { company, employeeId, body, isExisting, used } = request;
  await settleNumbering(request);
  if (isAutomatic(body)) return nextId(request);
  const id = refText(body["payrollId"]);
  if (isExisting && id === "") return idRequiredExisting;
  const companyId = company._id;
  const given = await claimForNew({
    companyId,
    payeRef: companyPayeRef(company),
    employeeId,
    isMoving: isExisting,
    id,
    used,
  });
  return given.ok ? given : payrollIdError(given);
}
