/** Helpers shared by the pay run handlers: loading the run named in the path and checking its state. */
import type { Payroll } from "@quorvex/contracts/payroll";
import type { PayrollBatch } from "@quorvex/contracts/payRun";
import type { Request } from "express";
import type { Types } from "mongoose";
import { type AuditEntry, auditLog } from "../core/audit/auditLog.ts";
import { type CompanyScope, ensureCompanyScope } from "../workforce/employees/employeeScope.ts";
import type { StoredEmployee } from "../workforce/employees/employeeToClient.ts";
import { Refused, refused, refusedInWords } from "../platform/requests/refused.ts";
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

/** The limit for run and payroll notes: a list can hold the notes of 1,000 records. */
export const LONGEST_NOTES = 10_000;

/** Large fields that lists and checks don't need: the FPS, its validation result and HMRC's response. */
const MESSAGE_FIELDS = ["fpsJSON", "fpsValidation", "responseXML"] as const;

export type StoredRun = Omit<PayrollBatch, (typeof MESSAGE_FIELDS)[number] | "company"> & {
  _id: Types.ObjectId;
  company: Types.ObjectId;
};

/** Returns null for another company's run. Throws for a malformed id. */
export function findRun(company: CompanyRecord, id: unknown): Promise<StoredRun | null> {
  return PayrollBatches.findOne({ _id: id, company: company._id })
    .select(MESSAGE_FIELDS.map((field) => `-${field}`))
    .lean<StoredRun>()
    .exec();
}

/** Loads the company named in the path and checks access. */
export function scopeOfPath(req: Request, words: Words = TURKISH): Promise<CompanyScope | Refused> {
  const { companyId } = req.params;
  return ensureCompanyScope(req, { ...words, companyId, anyCompany: true });
}

export interface RunScope extends CompanyScope {
  run: StoredRun;
}

/** As `scopeOfPath`, with the run of the path. */
export async function runOfPath(req: Request, words: Words = TURKISH): Promise<RunScope | Refused> {
  const scope = await scopeOfPath(req, words);
  if (scope instanceof Refused) return scope;
  const run = await findRun(scope.company, req.params["batchId"]);
  if (run) return { ...scope, run };
  return refusedInWords(404, words.noRun);
}

export interface EmployeeScope extends CompanyScope {
  employee: StoredEmployee;
}

/** As `scopeOfPath`, with the employee of the path. */
export async function employeeOfPath(req: Request): Promise<EmployeeScope | Refused> {
  const scope = await scopeOfPath(req);
  if (scope instanceof Refused) return scope;
  const { employeeId } = req.params;
  const employee = await Employees.findOne({
    _id: employeeId,
    companyId: scope.company._id,
  }).lean<StoredEmployee>();
  if (employee) return { ...scope, employee };
  return refusedInWords(404, "Çalışan bulunamadı veya bu şirkete ait değil");
}

export type StoredPayroll = Omit<Payroll, "undo"> & { _id: Types.ObjectId };

export interface PayrollScope extends EmployeeScope {
  payroll: StoredPayroll;
}

/** As `employeeOfPath`, with the payroll of the path. */
export async function payrollOfPath(req: Request): Promise<PayrollScope | Refused> {
  const scope = await employeeOfPath(req);
  if (scope instanceof Refused) return scope;
  const payroll = await Payrolls.findOne({
    _id: req.params["payrollId"],
    employee: scope.employee._id,
    company: scope.company._id,
  }).lean<StoredPayroll>();
  if (payroll) return { ...scope, payroll };
  return refusedInWords(404, "Payroll bulunamadı");
}

type WithStatus = Pick<PayrollBatch, "submissionStatus">;

/** True if the run is being sent or HMRC has accepted it. */
export function isAtHmrc({ submissionStatus = "draft" }: WithStatus): boolean {
  return LOCKED.includes(submissionStatus);
}

/** Null unless the run is still being created or discarded. */
export function refusedAsUnfinished({ unfinished }: StoredRun): Refused | null {
  if (!unfinished) return null;
  return refused(409, {
    code: "BATCH_UNFINISHED",
    tr: "Bu bordro hâlâ oluşturuluyor ya da siliniyor. Birkaç dakika sonra da böyleyse “Yeniden yap”ı seçin. O da aynı yanıtı verirse silip yeniden oluşturun.",
    en: "This pay run is still being made or discarded. If it says so for more than a few minutes, choose “Make again”. If that gives the same answer, discard it and create it again.",
  });
}

/** The display name of a run: "10/2026". */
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
