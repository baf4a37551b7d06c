/** The access checks that every employee handler runs first, in a fixed order. */
import type { EmployeeStatus } from "@quorvex/contracts/employee";
import { answersIn } from "@quorvex/rules/employment/typedAnswers";
import { textOf } from "@quorvex/rules/rti/fieldText";
import type { Request } from "express";
import { type Caller, checkCompanyAccess, getUserType } from "../../core/access/companyAccess.ts";
import { callerId } from "../../core/access/signedInRequest.ts";
import { Refused, refusedInWords } from "../../platform/requests/refused.ts";
import { Companies, type CompanyRecord } from "../../records/workforce/companies.ts";
import { type EmployeeRecord, Employees } from "../../records/workforce/employees.ts";

export interface CompanyScope {
  company: CompanyRecord;
  caller: Caller;
}

export interface EmployeeScope extends CompanyScope {
  employee: EmployeeRecord;
}

interface CompanyQuery {
  companyId: unknown;
  /** Also accept an inactive company. */
  anyCompany?: boolean;
  noCompany?: string;
  noCaller?: string;
  noAccess: string;
}

interface EmployeeQuery extends Omit<CompanyQuery, "companyId"> {
  /** Defaults to the id in the path. */
  id?: unknown;
  statuses?: readonly EmployeeStatus[];
  /** An extra condition on the record. */
  accepts?: (employee: EmployeeRecord) => boolean;
  noEmployee?: string;
}

/** Loads an active company and checks access. */
export async function ensureCompanyScope(
  req: Request,
  {
    companyId,
    anyCompany,
    noCompany = "Aktif şirket bulunamadı",
    noCaller = "Kullanıcı bulunamadı / User not found",
    noAccess,
  }: CompanyQuery,
): Promise<CompanyScope | Refused> {
  const company = await Companies.findById(companyId);
  if (!company || (!anyCompany && company.status !== "active")) {
    return refusedInWords(404, noCompany);
  }
  const caller = await getUserType(callerId(req));
  if (!caller) {
    return refusedInWords(404, noCaller);
  }
  if (!checkCompanyAccess(company, caller.user._id, caller.userType)) {
    return refusedInWords(403, noAccess);
  }
  return { company, caller };
}

/**
 * The company that an employee is added to. Only a string id is accepted: other types would find the company
 * but bypass the transfer lock.
 */
export function ensureCompanyOfBody(req: Request): Promise<CompanyScope | Refused> {
  const { companyId } = answersIn(req.body);
  return ensureCompanyScope(req, {
    companyId: companyId === undefined ? undefined : textOf(companyId),
    noAccess: "Bu şirkete erişim yetkiniz yok",
  });
}

/** Loads an employee of an active company and checks access. */
export async function ensureEmployeeScope(
  req: Request,
  {
    id = req.params["id"],
    statuses = ["active"],
    accepts = () => true,
    noEmployee = "Aktif çalışan bulunamadı",
    noCompany = "Çalışanın bağlı olduğu aktif şirket bulunamadı",
    ...rest
  }: EmployeeQuery,
): Promise<EmployeeScope | Refused> {
  const employee = await Employees.findById(id);
  if (!employee || !statuses.includes(employee.status) || !accepts(employee)) {
    return refusedInWords(404, noEmployee);
  }
  const { companyId } = employee;
  const scope = await ensureCompanyScope(req, { ...rest, companyId, noCompany });
  return scope instanceof Refused ? scope : { ...scope, employee };
}
