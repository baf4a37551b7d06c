/**
 * The company access rule: an account owner may use the account's companies, a team member those
 * assigned to them. Access to a company's records always follows from access to the company.
 */
import type { PersonType } from "@quorvex/contracts/account";
import type { Request } from "express";
import type { Model } from "mongoose";
import { Refused, refusedInWords } from "../../platform/requests/refused.ts";
import { type AnyId, isRecordId, isSameId } from "../../platform/database/recordId.ts";
import { Companies, type Company, type CompanyRecord } from "../../records/workforce/companies.ts";
import { type EmployeeRecord, Employees } from "../../records/workforce/employees.ts";
import { type TeamMemberRecord, Teams } from "../../records/accounts/teams.ts";
import { type UserRecord, Users } from "../../records/accounts/users.ts";
import { callerId } from "./signedInRequest.ts";

export type Caller =
  | { user: UserRecord; userType: "agent" }
  | { user: UserRecord; userType: "employer" }
  | { user: TeamMemberRecord; userType: "team" };

/** The owner or team member with this id. Doesn't check the account's status: `authMiddleware` has. */
export async function getUserType(userId: unknown): Promise<Caller | null> {
  const owner = await Users.findById(userId);
  if (owner) return { user: owner, userType: owner.type };
  const member = await Teams.findById(userId);
  return member && { user: member, userType: "team" };
}

/** For each user type, the company field that holds the id of the user who may use it. */
const FIELD_OF = {
  agent: "agentId",
  employer: "agentId",
  team: "teamID",
} as const satisfies Record<PersonType, keyof Company>;

type Ownership = Partial<Pick<Company, "agentId" | "teamID">>;

export function checkCompanyAccess(
  company: Ownership,
  userId: unknown,
  userType: PersonType,
): boolean {
  return isSameId(company[FIELD_OF[userType]], userId);
}

/** The access rule as a `Companies` filter. For an aggregation, pass an ObjectId: pipelines aren't cast. */
export function buildCompanyScopeFilter<Id>(
  userId: Id,
  userType: PersonType,
): { agentId: Id } | { teamID: Id } {
  return FIELD_OF[userType] === "agentId" ? { agentId: userId } : { teamID: userId };
}

export interface ScopeQuery {
  companyId?: unknown;
  employeeId?: unknown;
  userId: unknown;
  userType: PersonType;
}

export type Scope =
  | { ok: true; company: CompanyRecord | null; employee: EmployeeRecord | null }
  | { ok: false; status: number; message: string };

const refusal = (status: number, message: string): Scope => ({ ok: false, status, message });

/** `$eq` matches exactly one id: Mongoose would turn a list of ids into `$in`. */
const withId = (id: unknown) => ({ _id: { $eq: id as AnyId } });

/** Checks that the caller may attach a record to this company and its employee. Both ids are optional. */
export async function verifyCompanyAndEmployeeScope(query: ScopeQuery): Promise<Scope> {
  const { companyId, employeeId, userId, userType } = query;
  if (!companyId) {
    return employeeId
      ? refusal(
          400,
          "Çalışan yalnız şirketle birlikte verilebilir / An employee can be given only with a company",
        )
      : { ok: true, company: null, employee: null };
  }
  const company = await Companies.findOne(withId(companyId)).select("agentId teamID companyName");
  if (!company) return refusal(404, "Şirket bulunamadı / Company not found");
  if (!checkCompanyAccess(company, userId, userType)) {
    return refusal(403, "Bu şirkete erişim yetkiniz yok / You have no access to this company");
  }
  if (!employeeId) return { ok: true, company, employee: null };
  const employee = await Employees.findOne(withId(employeeId)).select(
    "companyId firstName lastName",
  );
  if (!employee) return refusal(404, "Çalışan bulunamadı / Employee not found");
  if (!isSameId(employee.companyId, company._id)) {
    return refusal(
      400,
      "Çalışan seçilen şirkete ait değil / The employee does not belong to the chosen company",
    );
  }
  return { ok: true, company, employee };
}

/** Returns the company if the caller may use it, otherwise the refusal. */
export async function ensureCompanyAccess(
  req: Request,
  companyId: unknown,
): Promise<CompanyRecord | Refused> {
  const company = isRecordId(String(companyId))
    ? await Companies.findById(companyId).select("agentId teamID")
    : null;
  if (!company) {
    return refusedInWords(404, "Şirket bulunamadı");
  }
  const caller = await getUserType(callerId(req));
  if (!caller) {
    return refusedInWords(404, "Kullanıcı bulunamadı");
  }
  if (!checkCompanyAccess(company, caller.user._id, caller.userType)) {
    return refusedInWords(403, "Bu şirkete erişim yetkiniz yok");
  }
  return company;
}

export interface RecordQuery<T, Methods> {
  model: Model<T, object, Methods>;
  id: unknown;
  /** The field that holds the record's company id. */
  companyField: keyof T & string;
  notFoundMessage: string;
  /** More fields to select, separated by spaces. */
  fields?: string;
}

/** Returns the record if the caller may use its company, otherwise the refusal. */
export async function ensureRecordAccess<T, Methods>(
  req: Request,
  { model, id, companyField, notFoundMessage, fields = "" }: RecordQuery<T, Methods>,
) {
  const record = isRecordId(String(id))
    ? await model.findById(id).select(`${companyField} ${fields}`)
    : null;
  if (!record) {
    return refusedInWords(404, notFoundMessage);
  }
  const company = await ensureCompanyAccess(req, record.get(companyField));
  return company instanceof Refused ? company : record;
}

export function ensureEmployeeAccess(
  req: Request,
  employeeId: unknown,
): Promise<EmployeeRecord | Refused> {
  return ensureRecordAccess(req, {
    model: Employees,
    id: employeeId,
    companyField: "companyId",
    notFoundMessage: "Çalışan bulunamadı",
  });
}
