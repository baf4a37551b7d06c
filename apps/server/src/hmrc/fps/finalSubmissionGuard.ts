/**
 * Database checks for a final submission: whether one was already sent, which runs of the year are unsent,
 * and who has no leaving date. Runs on every FPS build, so that sending uses current data.
 */
import type { Employee } from "@quorvex/contracts/employee";
import type { OpenEmployee, UnsentBatch } from "@quorvex/contracts/finalSubmission";
import type { FpsJson } from "@quorvex/contracts/fps";
import type { Day } from "@quorvex/contracts/payPeriod";
import { toYmd } from "@quorvex/rules/calendar/days";
import { taxYearOf } from "@quorvex/rules/calendar/taxCalendar";
import { leavingDayOf } from "@quorvex/rules/calendar/leavingDay";
import { idText } from "@quorvex/rules/rti/fieldText";
import { finalMessage } from "@quorvex/rules/rti/finalMessages";
import {
  decideFpsFinal,
  type FinalDecision,
  normaliseFinalChoice,
  yearOfBatch,
} from "@quorvex/rules/rti/finalSubmission";
import { ceasedDayOf } from "@quorvex/rules/rti/schemeCeased";
import mongoose, { Types } from "mongoose";
import { employeeName } from "../../workforce/employees/employeeName.ts";
import { type NewPayment, replacedRuns } from "../../workforce/payrollHistory/replacedPayrolls.ts";
import { clock } from "../../platform/clock.ts";
import type { AnyId } from "../../platform/database/recordId.ts";
import { pick } from "../../platform/database/pick.ts";
import type { Company } from "../../records/workforce/companies.ts";
import { Employees } from "../../records/workforce/employees.ts";
import { EDITABLE, LOCKED, PayrollBatches } from "../../records/payRuns/payrollBatches.ts";

/** A projection: the full FPS is large, and a legacy run's year can only be derived from its paydays. */
const YEAR_FIELDS = [
  "taxYearStart",
  "payDate",
  "fpsJSON.employeeData.payment.paymentDate",
] as const;
const YES = { $in: ["yes", true] };

/** The tax year's runs, and the legacy runs that don't state one. */
function otherRuns(companyId: AnyId, startYear: number, excludeId: unknown) {
  return {
    company: companyId,
    taxYearStart: { $in: [startYear, null] },
    ...(excludeId ? { _id: { $ne: excludeId } } : {}),
  };
}

/** The final-submission indicators of the year's in-flight or accepted final FPSs. */
export async function finalFpssSent(
  companyId: AnyId,
  startYear: number,
  excludeId?: unknown,
): Promise<FpsJson["finalSubmission"][]> {
  const runs = await pick(PayrollBatches, [...YEAR_FIELDS, "fpsJSON.finalSubmission"]).find({
    ...otherRuns(companyId, startYear, excludeId),
    submissionStatus: { $in: LOCKED },
    $or: [
      { "fpsJSON.finalSubmission.forYear": YES },
      { "fpsJSON.finalSubmission.becauseSchemeCeased": YES },
    ],
  });
  return runs
    .filter((run) => yearOfBatch(run) === startYear)
    .flatMap(({ fpsJSON }) => fpsJSON?.finalSubmission ?? []);
}

/** True if a final FPS or EPS is in flight or accepted. */
export async function finalAlreadySent(
  companyId: AnyId,
  startYear: number,
  excludeId?: unknown,
): Promise<boolean> {
  if ((await finalFpssSent(companyId, startYear, excludeId)).length > 0) return true;
  const summary = await mongoose.connection.collection("epssubmissions").findOne(
    {
      company: new Types.ObjectId(companyId),
      taxYearStart: startYear,
      submissionStatus: { $in: LOCKED },
      $or: [{ "content.final.forYear": true }, { "content.final.schemeCeased": true }],
    },
    { projection: { _id: 1 } },
  );
  return summary !== null;
}

/** A rejected run counts as unsent, unless all its people are paid again. */
export async function unsentBatches(
  companyId: AnyId,
  startYear: number,
  { excludeId, beingMade }: Pick<RunToDecide, "excludeId" | "beingMade"> = {},
): Promise<UnsentBatch[]> {
  const runs = await pick(PayrollBatches, YEAR_FIELDS).find({
    ...otherRuns(companyId, startYear, excludeId),
    submissionStatus: { $in: EDITABLE },
  });
  const ofYear = runs.filter((run) => yearOfBatch(run) === startYear);
  const ids = ofYear.map(({ _id }) => _id);
  const replaced = await replacedRuns(companyId, ids, beingMade);
  return ofYear
    .filter(({ _id }) => !replaced.has(idText(_id)))
    .map(({ _id, payDate }) => ({ id: idText(_id), payDate: toYmd(payDate) }));
}

type Leaver = Partial<Pick<Employee, "firstName" | "lastName" | "leavingDetails">> & {
  _id: AnyId;
};

export interface FinalRow {
  /** The record, or its id alone. */
  employee: Leaver;
  payDay: Day | null;
  /** The run's own FPS carries the leaving date. */
  reportsLeaving: boolean;
}

/** A ceased scheme has no employees left, so each of them needs a leaving date (RTI data item 108). */
export async function openEmployees(
  companyId: AnyId,
  rows: readonly FinalRow[],
): Promise<OpenEmployee[]> {
  const paid = rows.filter(({ employee, payDay, reportsLeaving }) => {
    const leftOn = leavingDayOf(employee);
    return !reportsLeaving && (leftOn === null || payDay === null || leftOn > payDay);
  });
  const inRun = new Set(rows.map(({ employee }) => String(employee._id)));
  const current = await pick(Employees, ["firstName", "lastName", "leavingDetails"]).find({
    companyId,
    deletedAt: null,
    status: { $ne: "inactive" },
  });
  const others = current.filter(
    (employee) => !inRun.has(String(employee._id)) && leavingDayOf(employee) === null,
  );
  return [...paid.map(({ employee }) => employee), ...others].map((employee) => ({
    id: String(employee._id),
    name: employeeName(employee),
  }));
}

export interface RunToDecide {
  companyId: AnyId;
  company: Pick<Company, "schemeCeased">;
  /** Unvalidated: from the stored run or the request. */
  choice: unknown;
  payDate: unknown;
  rows: readonly FinalRow[];
  /** The run's own record id, once it has one. */
  excludeId?: unknown;
  /** The payments of a run that isn't completely stored yet: the database doesn't show yet which rejected ones they replace. */
  beingMade?: readonly NewPayment[];
  closedYearCorrection?: boolean;
  today?: Day;
}

/** The final-submission indicators for the run's FPS, or the refusal with its messages. */
export async function decideRunFinal(run: RunToDecide): Promise<FinalDecision> {
  const { companyId, company, excludeId, rows, closedYearCorrection } = run;
  const { status = false, date = null } = company.schemeCeased ?? {};
  const schemeCeased = { status, date };
  const choice = normaliseFinalChoice(run.choice);
  const payday = toYmd(run.payDate);
  const year = payday === null ? null : taxYearOf(payday).startYear;
  const mayBeMissing = choice === "none" && ceasedDayOf(schemeCeased) !== null;
  const isFinal = choice === "year" || choice === "ceased";

  const decision = decideFpsFinal({
    choice: run.choice,
    payDate: payday,
    today: run.today ?? clock.today(),
    schemeCeased,
    closedYearCorrection,
    finalAlreadySent:
      year !== null &&
      (isFinal || mayBeMissing) &&
      (await finalAlreadySent(companyId, year, excludeId)),
    unsentBatches:
      year !== null && choice === "year" ? await unsentBatches(companyId, year, run) : [],
    openEmployees: choice === "ceased" ? await openEmployees(companyId, rows) : [],
  });
  const withMessage = (issue: FinalDecision["errors"][number]) => ({
    ...issue,
    message: finalMessage(issue),
  });
  return {
    ...decision,
    errors: decision.errors.map(withMessage),
    warnings: decision.warnings.map(withMessage),
  };
}
