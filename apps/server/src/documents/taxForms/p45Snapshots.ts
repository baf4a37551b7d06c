/** The P45 of a leaver: always shown from the figures that were stored when it was last given out. */
import type { P45Data } from "@quorvex/contracts/p45";
import { isDeceased } from "@quorvex/rules/employment/leavingDate";
import { buildP45Data, checkP45Readiness, selectP45Payroll } from "@quorvex/rules/employment/p45";
import { type Refused, refusedByCode, refusedInWords } from "../../platform/requests/refused.ts";
import { leaverRefused } from "../../workforce/employees/leaving/leaverRefused.ts";
import { retryDuplicate } from "../../platform/database/connection.ts";
import { type P45Document, P45Documents } from "../../records/documents/p45Documents.ts";
import { OCCUPYING } from "../../records/payRuns/payrollBatches.ts";
import {
  countingPayrolls,
  employeeNotFound,
  findSubject,
  type FormSubject,
  mayUse,
} from "./formSubject.ts";
import { announceIfNew } from "./formReady.ts";

export interface P45Snapshot extends FormSubject {
  doc: P45Document;
  data: P45Data;
}

const notReady = (reasons: readonly string[]): Refused =>
  refusedByCode(400, "P45_NOT_READY", { message: "P45 için gerekli veriler eksik", reasons });

function store({ employee, company }: FormSubject, data: P45Data, userId: string) {
  const key = { employee: employee._id, company: company._id };
  const fields = { companyName: company.companyName ?? "", data, createdBy: userId };
  return retryDuplicate(() =>
    P45Documents.findOneAndUpdate(
      key,
      { $set: fields },
      { upsert: true, returnDocument: "after" },
    ).lean<P45Document>(),
  );
}

/** Stores the figures afresh; or tells why there can be no P45. */
export async function ensureP45(
  employeeId: unknown,
  userId: string,
): Promise<P45Snapshot | Refused> {
  const found = await findSubject(employeeId);
  if (!found) return employeeNotFound;
  const { employee, company } = found;
  if (!company) {
    return refusedInWords(404, "Çalışanın şirketi bulunamadı / Employee company not found");
  }
  if (!(await mayUse(company, userId))) {
    return refusedInWords(403, "Bu çalışana erişim yok / No access to this employee");
  }
  if (isDeceased(employee)) return leaverRefused("P45_NOT_FOR_DECEASED");

  const subject = { employee, company };
  const finalPayroll = selectP45Payroll(employee, await countingPayrolls(subject, OCCUPYING));
  const { ready, reasons } = checkP45Readiness(employee, finalPayroll, company);
  if (!ready || !finalPayroll) return notReady(reasons);
  const data = buildP45Data(employee, finalPayroll, company, new Date());
  const doc = await store(subject, data, userId);
  announceIfNew("p45", doc);
  return { ...subject, doc, data };
}
