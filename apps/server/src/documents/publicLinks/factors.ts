/** A link's second factor: choosing it, and checking an answer against the live records. */
import { randomBytes, timingSafeEqual } from "node:crypto";
import type { Company } from "@quorvex/contracts/company";
import type { Employee } from "@quorvex/contracts/employee";
import {
  COMPANY_FACTORS,
  type CompanyFactor,
  type EmployeeMethod,
  type UnlockMethod,
} from "@quorvex/contracts/publicLink";
import {
  isValidCode,
  niAnswer,
  normCode,
  normCompanyNo,
  normNi,
  normUtr,
} from "@quorvex/rules/links/answers";
import type { LinkFactor, PublicLink } from "../../records/documents/publicLinks.ts";
import { Companies } from "../../records/workforce/companies.ts";
import { Employees } from "../../records/workforce/employees.ts";
import { oneOf } from "../../platform/oneOf.ts";
import { hashCode } from "../../platform/passwordHash.ts";
import { objectsIn } from "../input.ts";
import { LinkError } from "./linkError.ts";

export type EmployeeDetails = Pick<Employee, "nicNumber" | "dateOfBirth">;
export type CompanyDetails = Pick<Company, "companyNo" | "utrNumber">;
type Maybe<T> = T | null | undefined;

const HASH_BYTES = 32;

/** "YYYY-MM-DD", or empty. A date of birth is stored at midnight UTC. */
export function dobYmd(dateOfBirth: EmployeeDetails["dateOfBirth"]): string {
  const date = new Date(dateOfBirth ?? Number.NaN);
  return Number.isNaN(date.getTime()) ? "" : date.toISOString().slice(0, 10);
}

export function employeeMethods(employee: Maybe<EmployeeDetails>): EmployeeMethod[] {
  const stored = { ni: normNi(employee?.nicNumber), dob: dobYmd(employee?.dateOfBirth) };
  return (["ni", "dob"] as const).filter((method) => stored[method]);
}

/** Normalised; empty if the company has none on record. */
export function companyDetail(company: Maybe<CompanyDetails>, type: "companyNumber" | "utr") {
  return type === "utr" ? normUtr(company?.utrNumber) : normCompanyNo(company?.companyNo);
}

export function companyFactorOptions(company: Maybe<CompanyDetails>): CompanyFactor[] {
  return COMPANY_FACTORS.filter((type) => type === "code" || companyDetail(company, type));
}

/** Reads a `LinkProtection` as a client sent it. */
export function readProtection(protection: unknown): { type?: CompanyFactor; code: unknown } {
  const [fields] = objectsIn([protection]);
  return { type: oneOf(COMPANY_FACTORS, fields?.["type"]), code: fields?.["code"] };
}

async function codeHashOf(code: unknown, salt: string): Promise<string> {
  return (await hashCode(normCode(code), salt, HASH_BYTES)).toString("hex");
}

/** An employee's document always opens with the employee's details, whatever protection is sent. */
export async function buildFactor(of: {
  employee?: Maybe<EmployeeDetails>;
  company?: Maybe<CompanyDetails>;
  protection?: unknown;
}): Promise<LinkFactor> {
  const noCode = { codeHash: null, codeSalt: null };
  if (of.employee) {
    if (employeeMethods(of.employee).length === 0) throw new LinkError("NO_EMPLOYEE_FACTOR");
    return { type: "employee", ...noCode };
  }
  const { type, code } = readProtection(of.protection);
  if (!type) throw new LinkError("FACTOR_REQUIRED");
  if (type !== "code") {
    if (!companyDetail(of.company, type)) throw new LinkError("FACTOR_UNAVAILABLE");
    return { type, ...noCode };
  }
  if (!isValidCode(code)) throw new LinkError("CODE_INVALID");
  const codeSalt = randomBytes(16).toString("hex");
  return { type, codeSalt, codeHash: await codeHashOf(code, codeSalt) };
}

function employeeOf({ employeeId, companyId }: PublicLink): Promise<EmployeeDetails | null> {
  return Employees.findOne({ _id: employeeId, companyId }, "nicNumber dateOfBirth").lean();
}

/** The methods that the link accepts now. */
export async function unlockMethods(link: PublicLink): Promise<UnlockMethod[]> {
  const { type } = link.factor;
  return type === "employee" ? employeeMethods(await employeeOf(link)) : [type];
}

/** In constant time. An empty value never matches, so a detail that was cleared opens nothing. */
function matches(answer: string, expected: string): boolean {
  const [one, other] = [Buffer.from(answer), Buffer.from(expected)];
  return one.length > 0 && one.length === other.length && timingSafeEqual(one, other);
}

export async function checkAnswer(
  link: PublicLink,
  method: string,
  value: string,
): Promise<boolean> {
  const { type, codeHash, codeSalt } = link.factor;
  if (type === "employee") {
    const employee = await employeeOf(link);
    const ni = employee?.nicNumber;
    if (method === "ni") return matches(niAnswer(value, ni), normNi(ni));
    return method === "dob" && matches(value.trim(), dobYmd(employee?.dateOfBirth));
  }
  if (method !== type) return false;
  if (type === "code") {
    if (!codeHash || !codeSalt || !isValidCode(value)) return false;
    return matches(await codeHashOf(value, codeSalt), codeHash);
  }
  const ofTenant = { _id: link.companyId, agentId: link.agentId };
  const company = await Companies.findOne(ofTenant, "companyNo utrNumber").lean();
  const answer = type === "utr" ? normUtr(value) : normCompanyNo(value);
  return matches(answer, companyDetail(company, type));
}
