/** The properties that middleware adds to a request for later handlers. */
import type { Request as AnyRequest } from "express";
import type { CompanyRecord } from "../../records/workforce/companies.ts";
import type { EmployeeRecord } from "../../records/workforce/employees.ts";

/** The verified claims of a sign-in token. */
export interface SignInClaims {
  /** An account owner or a team member. */
  userId: string;
  /** The account's token version when the token was issued. */
  tv?: number;
  iat?: number;
  exp?: number;
}

declare module "express-serve-static-core" {
  interface Request {
    user?: SignInClaims;
    /** The desktop's calculation revision, from `X-Client-Rev`. */
    clientRev?: number;
    clientVersion?: string;
    /**
     * The body before `sanitizeInput`. Only for rejecting a key by name, or reading a password
     * verbatim. Never pass it to a query or a record.
     */
    unsanitizedBody?: unknown;
    company?: CompanyRecord;
    employee?: EmployeeRecord;
    /** The caller is one of our own processes, authenticated by its shared secret. */
    publicViewer?: boolean;
    /** On transfer routes: the account that the caller works for. */
    transferTenantId?: string;
  }
}

/** A missing value means that the route was mounted without its middleware: a programming error. */
function guarded<T>(value: T | undefined, guard: string): T {
  if (value === undefined) throw new Error(`a route lacks its guard: ${guard}`);
  return value;
}

/** The id of the signed-in person. */
export function callerId(req: AnyRequest): string {
  return guarded(req.user, "authMiddleware").userId;
}

/** The company of `:companyId`, loaded by `checkCompanyAccess`. */
export function companyOf(req: AnyRequest): CompanyRecord {
  return guarded(req.company, "checkCompanyAccess");
}

/** The employee of `:employeeId`, loaded by `checkEmployeeAccess`. */
export function employeeOf(req: AnyRequest): EmployeeRecord {
  return guarded(req.employee, "checkEmployeeAccess");
}
