/** Which company or employee a desktop user may manage. No access looks the same as no such record. */
import type { PhoneSwitches } from "@quorvex/contracts/phoneAccess";
import { idText } from "@quorvex/rules/rti/fieldText";
import { checkCompanyAccess, getUserType } from "../../../core/access/companyAccess.ts";
import { pick } from "../../../platform/database/pick.ts";
import { isRecordId } from "../../../platform/database/recordId.ts";
import { Companies, type Company } from "../../../records/workforce/companies.ts";
import { Employees } from "../../../records/workforce/employees.ts";
import type { Requester } from "../../services/links/relatedRecords.ts";
import { PhoneError, type PhoneRefusal } from "../../services/phoneError.ts";

const COMPANY_NOT_FOUND: PhoneRefusal = [
  404,
  "MOBILE_NOT_FOUND",
  "Şirket bulunamadı / Company not found",
];
const USER_NOT_FOUND: PhoneRefusal = [
  404,
  "MOBILE_NOT_FOUND",
  "Kullanıcı bulunamadı / User not found",
];
const EMPLOYEE_NOT_FOUND: PhoneRefusal = [
  404,
  "MOBILE_NOT_FOUND",
  "Çalışan bulunamadı / Employee not found",
];
const OWNER_ONLY: PhoneRefusal = [
  403,
  "MOBILE_FORBIDDEN",
  "Bu işlem yalnız hesap sahibinin / Only the account owner can do this",
];

/**
 * What a handler gets once the checks have passed: who is asking, the company, and its phone
 * switches with the defaults filled in.
 */
export interface CompanyScope {
  requester: Requester;
  company: Pick<Company, "_id" | "agentId" | "teamID" | "companyName" | "companyEmail">;
  switches: PhoneSwitches;
}

/**
 * Employees are read through this list of fields only. A handler that needs another field has to
 * add it here, and ScopedEmployee then changes with it.
 */
export const scopedEmployees = pick(Employees, [
  "companyId",
  "firstName",
  "lastName",
  "email",
  "nicNumber",
  "leavingDetails",
  "status",
]);

/**
 * Taken from what the query returns, so the type can't drift from the list of fields above.
 */
export type ScopedEmployee = Awaited<ReturnType<typeof scopedEmployees.find>>[number];

/**
 * Loads the company, then the caller, then compares the two, and throws at the first check that
 * fails. A handler that has the result needs no further access check for this company.
 */
export async function companyScope(
  userId: string,
  companyId: string,
  { ownerOnly = false } = {},
): Promise<CompanyScope> {
  // A malformed id makes this false without a query, and ends in the same 404 as an unknown one.
  const company =
    isRecordId(companyId) &&
    (await pick(Companies, [
      "agentId",
      "teamID",
      "companyName",
      "companyEmail",
      "mobileSettings",
    ]).findById(companyId));
  if (!company) throw new PhoneError(COMPANY_NOT_FOUND);
  const caller = await getUserType(userId);
  if (!caller) throw new PhoneError(USER_NOT_FOUND);
  const { userType } = caller;
  if (!checkCompanyAccess(company, userId, userType)) throw new PhoneError(COMPANY_NOT_FOUND);
  // Comes after the access check on purpose. A team member who can't see the company gets the 404
  // above; answering 403 first would tell them that it exists.
  if (ownerOnly && userType === "team") throw new PhoneError(OWNER_ONLY);
  // A company that has never saved phone settings gets both apps off, publishing on "auto" and
  // chat on.
  const {
    employeeApp = false,
    employerApp = false,
    payslipPublish = "auto",
    chat = true,
  } = company.mobileSettings ?? {};
  return {
    requester: { userId, userType },
    company,
    switches: { employeeApp, employerApp, payslipPublish, chat },
  };
}

/**
 * An employee has no access rule of their own: whoever may manage the company may manage the
 * employee. The record has to be read first to learn the company, but it is returned only if
 * companyScope doesn't throw. Team members with access pass, since ownerOnly is not set here.
 */
export async function employeeScope(
  userId: string,
  employeeId: string,
): Promise<CompanyScope & { employee: ScopedEmployee }> {
  const employee = isRecordId(employeeId) && (await scopedEmployees.findById(employeeId));
  if (!employee) throw new PhoneError(EMPLOYEE_NOT_FOUND);
  return { ...(await companyScope(userId, idText(employee.companyId))), employee };
}
