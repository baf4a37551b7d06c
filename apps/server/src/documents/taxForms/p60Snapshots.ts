/** The P60 of a tax year, which agrees with the last FPS of that year. */
import type { P60Figures } from "@quorvex/contracts/p60";
import { buildP60Data, checkP60, p60Refusal } from "@quorvex/rules/employment/p60";
import { Refused, refused } from "../../platform/requests/refused.ts";
import { clock } from "../../platform/clock.ts";
import { retryDuplicate } from "../../platform/database/connection.ts";
import { type P60Document, P60Documents } from "../../records/documents/p60Documents.ts";
import { LOCKED } from "../../records/payRuns/payrollBatches.ts";
import {
  countingPayrolls,
  employeeNotFound,
  findSubject,
  type FormSubject,
  mayUse,
} from "./formSubject.ts";
import { announceIfNew } from "./formReady.ts";

export interface P60Loaded extends FormSubject {
  data: P60Figures;
}

export interface P60Snapshot extends P60Loaded {
  doc: P60Document;
}

/** The figures of the tax year that starts in `startYear`, without storing them; or why there is no P60. */
export async function loadP60(
  employeeId: unknown,
  userId: string,
  startYear: number,
): Promise<P60Loaded | Refused> {
  const found = await findSubject(employeeId);
  const company = found?.company;
  if (!company || !(await mayUse(company, userId))) return employeeNotFound;
  const { employee } = found;
  const payrolls = await countingPayrolls({ employee, company }, LOCKED);
  const check = checkP60(employee, company, payrolls, startYear, clock.today());
  if (!check.ok) {
    const refusal = p60Refusal(check.code);
    return refused(refusal.status, refusal);
  }
  const data = buildP60Data(employee, company, check.finalPayroll, startYear);
  return { employee, company, data };
}

/** Stores the figures of the year afresh, under the record that it has had from the first time on. */
export async function ensureP60(
  employeeId: unknown,
  userId: string,
  startYear: number,
): Promise<P60Snapshot | Refused> {
  const loaded = await loadP60(employeeId, userId, startYear);
  if (loaded instanceof Refused) return loaded;
  const { employee, company, data } = loaded;
  const key = { employee: employee._id, company: company._id, taxYear: startYear };
  const fields = { companyName: company.companyName ?? "", data, createdBy: userId };
  const doc = await retryDuplicate(() =>
    P60Documents.findOneAndUpdate(
      key,
      { $set: fields },
      { upsert: true, returnDocument: "after" },
    ).lean<P60Document>(),
  );
  announceIfNew("p60", doc);
  return { ...loaded, doc };
}
