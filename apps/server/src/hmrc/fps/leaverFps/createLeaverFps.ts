/**
 * Creates a run that reports only a leaver. It is created on a user's request and sent like any other run.
 */
import { LEAVER_RUN } from "@quorvex/contracts/payRun";
import { type LeaverFpsCode, leaverFpsState } from "@quorvex/rules/employment/leaverFps";
import { leavingDayOf } from "@quorvex/rules/calendar/leavingDay";
import type { LeaverFpsMode } from "@quorvex/rules/employment/leavingReport";
import { idText } from "@quorvex/rules/rti/fieldText";
import { leaverRowsFor } from "../../../workforce/payrollHistory/leaverRows.ts";
import { keptPaydays } from "../../../workforce/payrollHistory/openKeptRuns.ts";
import { clock } from "../../../platform/clock.ts";
import type { AnyId } from "../../../platform/database/recordId.ts";
import { type EmployeeRecord, Employees } from "../../../records/workforce/employees.ts";
import { Payrolls } from "../../../records/payRuns/payrolls.ts";
import type { StoredPayroll } from "../corrections/correctionPayroll.ts";
import { buildCorrectionFps, createNilRun } from "../corrections/nilRun.ts";
import { buildLeaverDoc } from "./leaverPayroll.ts";

export interface LeaverRequest {
  companyId: AnyId;
  employeeId: AnyId;
  userId: AnyId;
}

const YEAR_NAMES: Readonly<Record<LeaverFpsMode, string>> = {
  sameYear: "same tax year",
  nextYear: "next tax year",
};

/** Makes the employee inactive, as a final payroll does. */
async function retire(
  { _id }: EmployeeRecord,
  { companyId, userId }: LeaverRequest,
): Promise<void> {
  await Employees.updateOne(
    { _id, companyId, status: "active" },
    { $set: { status: "inactive", deletedAt: new Date(), deletedBy: String(userId) } },
  );
}

/** The caller must hold the employee's run lock. Returns a code if there is nothing to report, or not yet. */
export async function createLeaverFps(request: LeaverRequest) {
  const { companyId, employeeId, userId } = request;
  const employee = await Employees.findOne({ _id: employeeId, companyId });
  if (!employee) return { code: "EMPLOYEE_NOT_FOUND" } as const;
  const rows = (await leaverRowsFor(companyId, [employeeId])).get(employee.id) ?? [];
  const isWaiting = (await keptPaydays(companyId)).has(employee.id);
  const state = leaverFpsState({ employee, rows, isWaiting, today: clock.today() });
  if (state.code !== null) return { code: state.code satisfies LeaverFpsCode };
  const { mode, last } = state;
  const base = await Payrolls.findOne({
    _id: last.payrollId,
    company: companyId,
  }).lean<StoredPayroll>();
  const leavingDay = leavingDayOf(employee);
  if (!base || leavingDay === null) return { code: "LEAVER_FPS_NO_PAYROLL" } as const;

  const run = {
    companyId,
    keyPrefix: `${LEAVER_RUN}${idText(employeeId)}`,
    payDate: mode === "nextYear" ? leavingDay : base.payment.paymentDate,
    createdBy: userId,
    notes: `Leaver-only FPS: leaving date ${leavingDay} (${YEAR_NAMES[mode]})`,
  };
  const { batch, payroll } = await createNilRun(run, (links) =>
    buildLeaverDoc(base, { mode, employee, leavingDay, userId, ...links }),
  );
  await retire(employee, request);
  return { code: null, payroll, batch: await buildCorrectionFps(batch), mode, leavingDay };
}
