/** What the guards put on a request for the handlers behind them. */
import type { Request as AnyRequest } from "express";
import type { CompanyRecord } from "../../records/workforce/companies.ts";
import type { EmployeeRecord } from "../../records/workforce/employees.ts";

/** The verified claims of a sign-in token. */
export interface SignInClaims {
  /** An account owner or a team member. */
  userId: string;
  /** The account's token version when the token was made. */
  tv?: number;
  iat?: number;
  exp?: number;
}

declare module "express-serve-static-core" {
  interface Request {
    user?: SignInClaims;
    /** The calculation revision that the desktop states. */
    clientRev?: number;
    clientVersion?: string;
    /** The body as it came. Only for checks that refuse a key by its name: never store or query it. */
    unsanitizedBody?: unknown;
    company?: CompanyRecord;
    employee?: EmployeeRecord;
    /** The caller is one of our own processes and has proved it. */
    publicViewer?: boolean;
  }
}

/** A handler that stands behind its guard always finds the value; anything else is a fault in the routes. */
function guarded<T>(value: T | undefined, guard: string): T {
  if (value === undefined) throw new Error(`a route lacks its guard: ${guard}`);
  return value;
}

/** The id of the signed-in person. */
export function callerId(req: AnyRequest): string {
  return guarded(req.user, "authMiddleware").userId;
}

/** The company of the path, which the caller may use. */
export function companyOf(req: AnyRequest): CompanyRecord {
  return guarded(req.company, "checkCompanyAccess");
}

/** The employee of the path, who works for the path's company. */
export function employeeOf(req: AnyRequest): EmployeeRecord {
  return guarded(req.employee, "checkEmployeeAccess");
}
