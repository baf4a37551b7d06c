/** Changes a payroll ID that HMRC may already have, so that the next FPS reports the change correctly. */
import type { Employee } from "@quorvex/contracts/employee";
import type { FpsPayId, PayrollIdState } from "@quorvex/contracts/payrollIds";
import { companyPayeRef } from "@quorvex/rules/employment/payrollIdAtHmrc";
import { textOf } from "@quorvex/rules/rti/fieldText";
import { fpsPayIdFields, validatePayrollId } from "@quorvex/rules/rti/payId";
import type { QueryFilter } from "mongoose";
import { claimForEdit } from "../../payrollHistory/claimForEdit.ts";
import { runsOf } from "../../payrollHistory/runLink.ts";
import type { AnyId } from "../../../platform/database/recordId.ts";
import { Employees } from "../../../records/workforce/employees.ts";
import { Payrolls } from "../../../records/payRuns/payrolls.ts";
import { setPayrollId, type SetPayrollId, writeWithId } from "./claims.ts";
import { NOTHING_SENT } from "./inFlight.ts";
import { lockState, type SchemeCompany } from "./lockState.ts";
import type { PayrollIdRefusal } from "./payrollIdError.ts";
import { idOwner, takenBy } from "./usedIds.ts";

const LEAST_REASON = 3;

export function isReason(reason: unknown): reason is string {
  return typeof reason === "string" && reason.trim().length >= LEAST_REASON;
}

export interface ChangeRequest {
  newId?: unknown;
  /**
   * change: a real change; correctPrevious: the ID that was typed from earlier software was wrong, and this is the one
   * HMRC holds; unknownPrevious: HMRC holds an ID that is lost.
   */
  mode?: unknown;
  reason?: unknown;
  confirmFirstMonth?: boolean;
  /** The ID that the user saw. */
  expectedId?: unknown;
}

export interface IdChangeResult {
  ok: true;
  id: string;
  before: string;
  state: PayrollIdState;
  nextFps: FpsPayId;
  /** How many pay runs have to be checked again before they are sent. */
  draftedRuns: number;
}

type Code = PayrollIdRefusal["code"];
const refused = (code: Exclude<Code, "PAYROLL_ID_TAKEN" | "PAYROLL_ID_INVALID">) =>
  ({ ok: false, code }) as const;

/** Why the change is refused, given the request and the ID that HMRC holds; null if it is allowed. */
function objection(
  state: PayrollIdState,
  { mode, reason, confirmFirstMonth, expectedId }: ChangeRequest,
): PayrollIdRefusal | null {
  if (expectedId !== undefined && textOf(expectedId) !== state.payrollId) {
    return refused("PAYROLL_ID_CHANGED_MEANWHILE");
  }
  if (state.state === "leaver") return refused("PAYROLL_ID_LEAVER_REPORTED");
  if (state.state === "inFlight") {
    return { ...refused("PAYROLL_ID_IN_FLIGHT"), inFlight: state.inFlight };
  }
  if (state.state === "maybeSent") {
    return { ...refused("PAYROLL_ID_MAYBE_SENT"), maybeSent: state.maybeSent };
  }
  if (!isReason(reason)) return refused("PAYROLL_ID_REASON_REQUIRED");
  const isPrevious = mode === "correctPrevious" || mode === "unknownPrevious";
  if (isPrevious ? !state.previousSoftware : mode !== "change") {
    return refused("PAYROLL_ID_MODE_NOT_ALLOWED");
  }
  return mode === "unknownPrevious" && state.firstMonth && confirmFirstMonth !== true
    ? refused("PAYROLL_ID_FIRST_MONTH_CONFIRM")
    : null;
}

/** Resets ready runs that were validated with the old ID to draft, so that none is sent during the change. */
async function takeBackReadyRuns(employee: AnyId, company: AnyId): Promise<number> {
  const payrolls = await Payrolls.find({ employee, company, "hmrc.submitted": { $ne: true } })
    .select("multiPayrollId batchId")
    .lean();
  const runOf = await runsOf(payrolls, company);
  const ready = new Set(payrolls.map(runOf).filter((run) => run?.submissionStatus === "ready"));
  const claimed = await Promise.all([...ready].map((run) => claimForEdit(run ?? null, company)));
  return claimed.filter(Boolean).length;
}

type Write = Pick<SetPayrollId, "extraFilter" | "extraSet" | "extraUnset">;

/** Each mode's update to `payrollIdHmrc`. A real change leaves it as it is until HMRC accepts the FPS. */
function writeFor(id: string, { mode, confirmFirstMonth }: ChangeRequest): Write {
  if (mode === "change") return { extraFilter: NOTHING_SENT };
  const extraFilter: QueryFilter<Employee> = {
    ...NOTHING_SENT,
    "payrollIdHmrc.source": "previous-software",
  };
  const at = { "payrollIdHmrc.at": new Date() };
  return mode === "correctPrevious"
    ? {
        extraFilter,
        extraSet: { ...at, "payrollIdHmrc.id": id },
        extraUnset: { "payrollIdHmrc.unknownOld": 1, "payrollIdHmrc.firstMonthAck": 1 },
      }
    : {
        extraFilter,
        extraSet: {
          ...at,
          "payrollIdHmrc.id": "",
          "payrollIdHmrc.unknownOld": true,
          ...(confirmFirstMonth && { "payrollIdHmrc.firstMonthAck": true }),
        },
      };
}

interface Target {
  ok: true;
  id: string;
  isUnchanged: boolean;
}

/** The ID that the employee will have. */
async function targetOf(
  state: PayrollIdState,
  company: SchemeCompany,
  { newId, mode }: ChangeRequest,
): Promise<Target | PayrollIdRefusal> {
  const typed = textOf(newId).trim();
  const keeps = mode === "unknownPrevious" && (typed === "" || typed === state.payrollId);
  if (keeps) return { ok: true, id: state.payrollId, isUnchanged: true };
  const isUnchanged = typed === state.payrollId;
  if (isUnchanged && mode === "change") return refused("PAYROLL_ID_UNCHANGED");
  const valid = validatePayrollId(typed);
  if (!valid.ok) return { ...valid, code: "PAYROLL_ID_INVALID" };
  const holder = isUnchanged
    ? null
    : await takenBy(company._id, state.employeeId, typed, mode === "correctPrevious");
  if (holder === null) return { ok: true, id: typed, isUnchanged };
  const owner = holder === true ? null : await idOwner(holder);
  return { ok: false, code: "PAYROLL_ID_TAKEN", owner };
}

export async function changeLocked({
  company,
  employeeId,
  ...sent
}: ChangeRequest & { company: SchemeCompany; employeeId: AnyId }): Promise<
  IdChangeResult | PayrollIdRefusal
> {
  const request = { ...sent, mode: sent.mode ?? "change" };
  const before = await lockState(employeeId, company);
  if (!before || before.deleted) return refused("EMPLOYEE_NOT_FOUND");
  const problem = objection(before, request);
  if (problem) return problem;
  const target = await targetOf(before, company, request);
  if (!target.ok) return target;

  const companyId = company._id;
  const payeRef = companyPayeRef(company);
  const draftedRuns = await takeBackReadyRuns(employeeId, companyId);
  const change = {
    companyId,
    payeRef,
    employeeId,
    isMoving: request.mode === "correctPrevious",
    expectedOld: before.payrollId,
    ...writeFor(target.id, request),
  };
  const written = target.isUnchanged
    ? await writeWithId(target.id, change)
    : await setPayrollId({ ...change, newId: target.id });
  if (written === false) return refused("PAYROLL_ID_CHANGED_MEANWHILE");
  if (written !== true && !written.ok) return written;

  const employee = await Employees.findById(employeeId).select("payrollId payrollIdHmrc").lean();
  return {
    ok: true,
    id: target.id,
    before: before.payrollId,
    state: (await lockState(employeeId, company)) ?? before,
    nextFps: fpsPayIdFields(employee ?? {}, {}, payeRef),
    draftedRuns,
  };
}
