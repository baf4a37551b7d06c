/**
 * Blocks writes to a company while its transfer to another agent is completing. Reads are allowed, and
 * the transfer's own writes don't pass through here. The lock is the company's `transferState`.
 */
import type { Request, RequestHandler } from "express";
import mongoose, { Types } from "mongoose";
import { refused } from "../../platform/requests/refused.ts";
import { databaseIsReady } from "../../platform/database/connection.ts";
import { logFor } from "../../platform/log.ts";
import { isRecordId } from "../../platform/database/recordId.ts";
import { requestPath } from "../../platform/requests/requestPath.ts";
import { Companies } from "../../records/workforce/companies.ts";

const log = logFor("transferLock");
const WRITES = new Set(["POST", "PUT", "PATCH", "DELETE"]);

export const COMPANY_TRANSFERRING = {
  code: "COMPANY_TRANSFERRING",
  tr: "Bu şirket başka bir agent'a taşınıyor; değişiklikler kısa bir süre durduruldu",
  en: "This company is being moved to another agent; changes are paused for a moment",
};

type CompanyId = string | null;
type Finder = (id: string, req: Request) => CompanyId | Promise<CompanyId>;

/** A finder that loads a record and reads the company id from `field`. */
function companyOf(collection: string, field: string): Finder {
  return async (id) => {
    const record = await mongoose.connection
      .collection(collection)
      .findOne({ _id: new Types.ObjectId(id) }, { projection: { [field]: 1 }, maxTimeMS: 2_000 });
    const company: unknown = record?.[field];
    return company instanceof Types.ObjectId ? company.toHexString() : null;
  };
}

const itself: Finder = (id) => id;
const companyOfEmployee = companyOf("employees", "companyId");
const companyOfBenefit = companyOf("employeebenefits", "company");
const companyInBody: Finder = (_id, req) => {
  const { companyId } = (req.body ?? {}) as { companyId?: unknown };
  return isRecordId(companyId) ? companyId : null;
};

/** Path patterns, each with the way to find the company that the request is about. */
const PATHS: readonly (readonly [RegExp, Finder])[] = [
  [/^\/companies\/([\da-f]{24})(?:\/|$)/iu, itself],
  [/^\/payroll\/company\/([\da-f]{24})(?:\/|$)/iu, itself],
  [/^\/eps\/company\/([\da-f]{24})(?:\/|$)/iu, itself],
  [/^\/api\/pension-contributions\/batch-payment\/([\da-f]{24})$/iu, itself],
  [
    /^\/api\/pension-contributions\/([\da-f]{24})\/mark-paid$/iu,
    companyOf("pensioncontributions", "company"),
  ],
  [/^\/employees\/([\da-f]{24})(?:\/|$)/iu, companyOfEmployee],
  [
    // The id is the employee's when creating a benefit, and the benefit's when changing one.
    /^\/api\/benefits\/([\da-f]{24})$/iu,
    async (id, req) => (await companyOfBenefit(id, req)) ?? companyOfEmployee(id, req),
  ],
  [/^\/employees(?:\/bulk-import(?:\/preview)?)?$/iu, companyInBody],
];

export async function companyOfRequest(req: Request, path: string): Promise<CompanyId> {
  for (const [pattern, find] of PATHS) {
    const match = pattern.exec(path);
    if (match) return find(match[1] ?? "", req);
  }
  return null;
}

export async function isCompanyLocked(companyId: unknown): Promise<boolean> {
  if (!isRecordId(companyId)) return false;
  const locked = { _id: companyId, "transferState.status": "completing" };
  return (await Companies.exists(locked)) !== null;
}

/**
 * For routers with a checked `:companyId` whose paths aren't in `PATHS`. Fails closed: an error in this
 * check fails the request.
 */
export const notMoving: RequestHandler = async (req, res, next) => {
  const locked = WRITES.has(req.method) && (await isCompanyLocked(req.params["companyId"]));
  if (locked) refused(423, COMPANY_TRANSFERRING).send(res);
  else next();
};

async function isAboutLockedCompany(req: Request): Promise<boolean> {
  // Fast path: usually no transfer is completing at all.
  if (!(await Companies.exists({ "transferState.status": "completing" }))) return false;
  // Express decodes route parameters, so an encoded id must not bypass the lock.
  return isCompanyLocked(await companyOfRequest(req, decodeURIComponent(requestPath(req))));
}

/** Runs after `authMiddleware`. Fails open: an error in this check lets the request pass. */
export const guard: RequestHandler = async (req, res, next) => {
  const locked =
    WRITES.has(req.method) &&
    databaseIsReady() &&
    (await isAboutLockedCompany(req).catch((error: unknown) => {
      log.error("not checked:", error);
      return false;
    }));
  if (locked) refused(423, COMPANY_TRANSFERRING).send(res);
  else next();
};
