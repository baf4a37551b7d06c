/** What the handlers of a company's pay runs share: finding the run of the path, and telling what state it is in. */
import type { Payroll } from "@quorvex/contracts/payroll";
import type { PayrollBatch } from "@quorvex/contracts/payRun";
import type { Request, Response } from "express";
import type { Types } from "mongoose";
import { type AuditEntry, auditLog } from "../core/audit/auditLog.ts";
import { type CompanyScope, ensureCompanyScope } from "../workforce/employees/employeeScope.ts";
import type { StoredEmployee } from "../workforce/employees/employeeToClient.ts";
import { refuse, refuseInWords } from "../platform/answers.ts";
import type { CompanyRecord } from "../records/workforce/companies.ts";
import { Employees } from "../records/workforce/employees.ts";
import { LOCKED, PayrollBatches } from "../records/payRuns/payrollBatches.ts";
import { Payrolls } from "../records/payRuns/payrolls.ts";

interface Words {
  noCompany: string;
  noCaller: string;
  noAccess: string;
  noRun: string;
}

const TURKISH: Words = {
  noCompany: "Şirket bulunamadı",
  noCaller: "Kullanıcı bulunamadı",
  noAccess: "Bu şirkete erişim yetkiniz yok",
  noRun: "Batch bulunamadı",
};

export const BOTH_LANGUAGES: Words = {
  noCompany: "Şirket bulunamadı / Company not found",
  noCaller: "Kullanıcı bulunamadı / User not found",
  noAccess: "Bu şirkete erişim yetkiniz yok / No access to this company",
  noRun: "Batch bulunamadı / Run not found",
};

/** On a run and on a payroll: lists hold those of a thousand. */
export const LONGEST_NOTES = 10_000;

/** Long, and of no use to a list or a decision: the message to HMRC, what its check said, and HMRC's answer. */
const MESSAGE_FIELDS = ["fpsJSON", "fpsValidation", "responseXML"] as const;

export type StoredRun = Omit<PayrollBatch, (typeof MESSAGE_FIELDS)[number] | "company"> & {
  _id: Types.ObjectId;
  company: Types.ObjectId;
};

/** A run of another company isn't found, as if there were none. A malformed id fails. */
export function findRun(company: CompanyRecord, id: unknown): Promise<StoredRun | null> {
  return PayrollBatches.findOne({ _id: id, company: company._id })
    .select(MESSAGE_FIELDS.map((field) => `-${field}`))
    .lean<StoredRun>()
    .exec();
}

/** The company of the path, for callers who may use it; null once the refusal is answered. */
export function scopeOfPath(
  req: Request,
  res: Response,
  words: Words = TURKISH,
): Promise<CompanyScope | null> {
  const { companyId } = req.params;
  return ensureCompanyScope(req, res, { ...words, companyId, anyCompany: true });
}

export interface RunScope extends CompanyScope {
  run: StoredRun;
}

/** As `scopeOfPath`, with the run of the path. */
export async function runOfPath(
  req: Request,
  res: Response,
  words: Words = TURKISH,
): Promise<RunScope | null> {
  const scope = await scopeOfPath(req, res, words);
  if (!scope) return null;
  const run = await findRun(scope.company, req.params["batchId"]);
  if (run) return { ...scope, run };
  refuseInWords(res, 404, words.noRun);
  return null;
}

export interface EmployeeScope extends CompanyScope {
  employee: StoredEmployee;
}

/** As `scopeOfPath`, with the employee of the path. */
export async function employeeOfPath(req: Request, res: Response): Promise<EmployeeScope | null> {
  const scope = await scopeOfPath(req, res);
  if (!scope) return null;
  const { employeeId } = req.params;
  const employee = await Employees.findOne({
    _id: employeeId,
    companyId: scope.company._id,
  }).lean<StoredEmployee>();
  if (employee) return { ...scope, employee };
  refuseInWords(res, 404, "Çalışan bulunamadı veya bu şirkete ait değil");
  return null;
}

export type StoredPayroll = Omit<Payroll, "undo"> & { _id: Types.ObjectId };

export interface PayrollScope extends EmployeeScope {
  payroll: StoredPayroll;
}

/** As `employeeOfPath`, with the payroll of the path. */
export async function payrollOfPath(req: Request, res: Response): Promise<PayrollScope | null> {
  const scope = await employeeOfPath(req, res);
  if (!scope) return null;
  const payroll = await Payrolls.findOne({
    _id: req.params["payrollId"],
    employee: scope.employee._id,
    company: scope.company._id,
  }).lean<StoredPayroll>();
  if (payroll) return { ...scope, payroll };
  refuseInWords(res, 404, "Payroll bulunamadı");
  return null;
}

type WithStatus = Pick<PayrollBatch, "submissionStatus">;

/** It is on its way to HMRC, or HMRC has accepted it. */
export function isAtHmrc({ submissionStatus = "draft" }: WithStatus): boolean {
  return LOCKED.includes(submissionStatus);
}

/** A run whose payrolls are still being written or taken back. True once that is answered. */
export function refusedAsUnfinished(res: Response, { unfinished }: StoredRun): boolean {
  if (!unfinished) return false;
  refuse(res, 409, {
    code: "BATCH_UNFINISHED",
    tr: "Bu bordro hâlâ oluşturuluyor ya da siliniyor. Birkaç dakika sonra da böyleyse silip yeniden oluşturun.",
    en: "This pay run is still being made or discarded. If it says so for more than a few minutes, discard it and create it again.",
  });
  return true;
}

/** How people call a run: "10/2026". */
export function runName({ month, year }: Pick<PayrollBatch, "month" | "year">): string {
  return month ? `${month}/${year}` : String(year);
}

export function auditRun(
  req: Request,
  run: Pick<StoredRun, "_id" | "company" | "month" | "year">,
  entry: Pick<AuditEntry, "action" | "before" | "after" | "meta">,
): Promise<void> {
  const entity = { type: "PayrollBatch", id: run._id, name: runName(run) };
  return auditLog({ req, entity, companyId: run.company, ...entry });
}
