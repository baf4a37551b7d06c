/**
 * Creates a pay run, all or nothing. The run lock of all its employees is held from the first pay period
 * check to the last write.
 */
import type { TaxYearRates } from "@quorvex/contracts/taxYearConfig";
import { snapshotReportsLeaving } from "@quorvex/rules/employment/leavingReport";
import { Types } from "mongoose";
import {
  acquire,
  type HeldRunLock,
  renew,
  RUN_IN_PROGRESS,
  underLock,
} from "../../workforce/employees/employeeRunLock.ts";
import { firstRunsOf } from "../../workforce/employees/payrollCreate/noEarlierPay.ts";
import { Refused, refused } from "../../platform/requests/refused.ts";
import { decideRunFinal } from "../../hmrc/fps/finalSubmissionGuard.ts";
import type { AnyId } from "../../platform/database/recordId.ts";
import { pick } from "../../platform/database/pick.ts";
import { Companies, type Company } from "../../records/workforce/companies.ts";
import { Employees } from "../../records/workforce/employees.ts";
import { COMPANY_TRANSFERRING } from "../../core/transferLock/transferLock.ts";
import { peopleOfKeptRun } from "../again/keptRuns.ts";
import { finalSubmissionRefusal } from "../finalSubmissionRefusal.ts";
import { type CheckedRow, checkRows } from "./checkRows.ts";
import type { PayRunRequest } from "./payRunRequest.ts";
import { PhaseTimer } from "./phaseTimer.ts";
import { notPayable } from "./rowFacts.ts";
import { newRun } from "./runRecord.ts";
import { type StoredRun, storeRun } from "./storeRun.ts";
import { takenHours } from "./takenHours.ts";

export interface PayRunOrder {
  companyId: AnyId;
  userId: AnyId;
  request: PayRunRequest;
  /** Frozen for the whole run. */
  rates: TaxYearRates;
}

export type CreatedRun = StoredRun | Refused;

const inProgress = (): Refused => refused(409, RUN_IN_PROGRESS);

/** Somebody of another company can't be locked either, but for them it doesn't help to wait. */
async function notLocked(ids: readonly string[], companyId: AnyId): Promise<Refused> {
  const known = await pick(Employees, ["_id"]).find({ _id: { $in: ids }, companyId });
  const knownIds = new Set(known.map(({ _id }) => String(_id)));
  const stranger = ids.find((id) => !knownIds.has(id));
  return stranger === undefined ? inProgress() : notPayable(stranger, companyId);
}

async function finalRefusal(
  { request: { finalSubmissionChoice: choice, payDay } }: PayRunOrder,
  company: Company,
  rows: readonly CheckedRow[],
): Promise<Refused | null> {
  const { errors } = await decideRunFinal({
    companyId: company._id,
    company,
    choice,
    payDate: payDay,
    rows: rows.map(({ employee, entry, payment }) => ({
      employee,
      payDay: entry.paymentDate,
      reportsLeaving: snapshotReportsLeaving(payment.payroll),
    })),
    beingMade: rows.map(({ employee, payment: { payroll } }) => ({
      employee: employee._id,
      payment: payroll.payment,
    })),
  });
  const [issue] = errors;
  return issue ? finalSubmissionRefusal(issue) : null;
}

async function createUnderLock(
  order: PayRunOrder,
  { ids, token }: HeldRunLock,
  timer: PhaseTimer,
): Promise<CreatedRun> {
  const { companyId, userId, request, rates } = order;
  // Read after locking: either a company transfer sees the locks, or this run sees the transfer.
  const company = await Companies.findById(companyId).orFail().lean<Company>();
  if (company.transferState?.status === "completing") {
    return refused(423, COMPANY_TRANSFERRING);
  }
  const firstRunOf = firstRunsOf(company._id);
  const { entries, madeAgainFrom } = request;
  const madeAgain = await peopleOfKeptRun(company._id, madeAgainFrom);
  const rows = await checkRows({ company, entries, madeAgain, rates, timer, firstRunOf });
  if (rows instanceof Refused) return rows;
  const refusal =
    (await takenHours(company._id, rows)) ?? (await finalRefusal(order, company, rows));
  if (refusal) return refusal;
  const renewLock = () => renew(ids, token);
  if (!(await renewLock())) return inProgress();
  const createdBy = new Types.ObjectId(userId);
  const run = newRun(request, rows, { company: company._id, createdBy, token });
  return storeRun({ run, request, rows, company, rates, renewLock, timer });
}

export async function createPayRun(order: PayRunOrder): Promise<CreatedRun> {
  const { companyId, request } = order;
  const timer = new PhaseTimer();
  const ids = request.entries.map(({ employeeId }) => employeeId);
  const lock = await acquire(ids, companyId);
  if (!lock.ok) return notLocked(ids, companyId);
  return underLock(lock, () => createUnderLock(order, lock, timer));
}
