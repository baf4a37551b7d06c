/** Marking an employee as a leaver, and taking the mark back while HMRC has not been told. */
import type { employeesApi } from "@quorvex/contracts/api/employees";
import type { Route } from "@quorvex/contracts/api/route";
import { type LeavingDetails, REASON_CODES } from "@quorvex/contracts/employee";
import type { Day } from "@quorvex/contracts/payPeriod";
import type { LeaverRow } from "@quorvex/rules/employment/leaverFps";
import { validateLeavingDate } from "@quorvex/rules/employment/leavingDate";
import { leavingDayOf } from "@quorvex/rules/calendar/leavingDay";
import { finalPayrollOf } from "@quorvex/rules/employment/leavingReport";
import { ACTIONS } from "../../../core/audit/auditLog.ts";
import { leaverRowsFor } from "../../payrollHistory/leaverRows.ts";
import {
  Refused,
  refused,
  refusedByCode,
  refusedInWords,
} from "../../../platform/requests/refused.ts";
import { clock } from "../../../platform/clock.ts";
import type { RouteHandler, Responder } from "../../../platform/requests/routes.ts";
import { IN_FLIGHT } from "../../../records/payRuns/payrollBatches.ts";
import { _empAudit } from "../employeeAudit.ts";
import { employeeName } from "../employeeName.ts";
import { isLocked, noPayRunSince, RUN_IN_PROGRESS } from "../employeeRunLock.ts";
import { type EmployeeScope, ensureEmployeeScope } from "../employeeScope.ts";
import { saveWithNino } from "../input/ninoClash.ts";
import { CHANGED, saveIfUnchanged, untilUnchanged } from "../saveEmployee.ts";
import { withShortFailure } from "../shortFailure.ts";
import { leaverRefused } from "./leaverRefused.ts";
import { withdrawP45 } from "./storedP45.ts";

const NO_ACCESS = "Bu işlem için yetkiniz yok";

/** Retries on a concurrent change, because the checks apply only to the record as it was read. */
function leaverHandler<R extends Route>(name: string, attempt: Responder<R>): RouteHandler<R> {
  // The whole attempt is repeated, including the read of the employee. Anything that must happen
  // only once, such as the audit entry, therefore has to come after the successful save.
  return withShortFailure<R>(name, (req, res) => untilUnchanged(() => attempt(req, res)), {
    message: "Sunucu hatası",
  });
}

async function rowsOf({ employee, company }: EmployeeScope): Promise<readonly LeaverRow[]> {
  // An employee without payrolls has no entry in the map, which gives an empty list.
  const rows = await leaverRowsFor(company._id, [employee._id]);
  return rows.get(String(employee._id)) ?? [];
}

/** Unsent ordinary payrolls, on or after the leaving day, that were created without the leaving date. */
function contradicting(rows: readonly LeaverRow[], leavingDay: Day): LeaverRow[] {
  // With a leaving day of 2026-10-20, a draft paid on 2026-10-28 is returned and one paid on
  // 2026-10-02 is not. Pending and rejected payrolls count as well; only accepted ones are left
  // out by status.
  return rows.filter(
    (row) =>
      !row.pmtAfterLeaving &&
      !row.leaverOnly &&
      !row.leavingDateReported &&
      !row.oneOff &&
      row.paymentDate >= leavingDay &&
      row.submissionStatus !== "accepted",
  );
}

function contradictingRefused(rows: readonly LeaverRow[]): Refused {
  // One payroll in flight decides the code for the whole list: a draft and a pending one together
  // give `LEAVER_PAYROLL_PENDING`. The data still lists both.
  const isPending = rows.some(({ submissionStatus }) => IN_FLIGHT.includes(submissionStatus));
  const payrolls = rows.map(({ payrollId, paymentDate, submissionStatus }) => ({
    payrollId,
    paymentDate,
    submissionStatus,
  }));
  const code = isPending ? "LEAVER_PAYROLL_PENDING" : "LEAVER_PAYROLL_RECREATE";
  return leaverRefused(code, { data: { payrolls } });
}

function auditFacts({ employee, company }: EmployeeScope) {
  const { payrollId } = employee;
  return { employeeName: employeeName(employee), payrollId, companyName: company.companyName };
}

function typedReason({ reason }: { reason?: unknown }): string | undefined {
  // The body is unchecked input, so a reason that isn't text is left out of the audit entry.
  return typeof reason === "string" ? reason : undefined;
}

/**
 * Checks the date first, then the run lock, then the existing payrolls, and only then changes the
 * record. The employee stays active; only `leavingDetails` changes.
 */
export const markAsLeaver = leaverHandler<typeof employeesApi.markLeaver>(
  "markAsLeaver",
  async (req, res) => {
    const scope = await ensureEmployeeScope(req, { noAccess: NO_ACCESS });
    if (scope instanceof Refused) return scope;
    const { employee, company } = scope;
    const { body } = req;
    if (!body.dateOfLeaving) {
      return refusedInWords(400, "Ayrılış tarihi (dateOfLeaving) zorunludur");
    }
    // An unknown reason code is stored as "" and isn't refused.
    const reasonForLeaving = REASON_CODES.find((one) => one === body.reasonForLeaving) ?? "";
    const entered = validateLeavingDate({
      date: body.dateOfLeaving,
      dateStarted: employee.dateStarted,
      today: clock.today(),
      reason: reasonForLeaving,
    });
    if (!entered.ok) return leaverRefused(entered.code, { field: "dateOfLeaving" });
    // Catches a run that was already being created when the employee was read. One that starts
    // later is caught by the condition on the save.
    if (isLocked(employee)) return refused(409, RUN_IN_PROGRESS);
    const unfit = contradicting(await rowsOf(scope), entered.day);
    if (unfit.length > 0) return contradictingRefused(unfit);

    // Taken as a plain object before the assignment below, because the audit entry needs the old
    // details.
    const before = employee.toObject().leavingDetails;
    // Other stored details are kept. The day becomes midnight UTC, so 2026-10-20 is stored as
    // 2026-10-20T00:00:00.000Z.
    const leavingDetails: LeavingDetails = {
      ...before,
      status: true,
      dateOfLeaving: new Date(entered.day),
      reasonForLeaving,
      paymentAfterLeaving: false,
    };
    employee.leavingDetails = leavingDetails;
    // The payroll check above holds only if no pay run was created since. Without `noPayRunSince`,
    // a run made in between could lack the leaving date.
    if (!(await saveIfUnchanged(employee, noPayRunSince(employee)))) return CHANGED;
    const marked = { dateOfLeaving: entered.day, reasonForLeaving };
    await _empAudit({
      req,
      action: ACTIONS.EMPLOYEE_MARKED_LEAVER,
      employee,
      company,
      before: { leavingDetails: before },
      after: { leavingDetails: { status: true, ...marked } },
      reason: typedReason(body),
      meta: { ...auditFacts(scope), ...marked },
    });
    return res.json({
      success: true,
      message: "Çalışan ayrılış için işaretlendi",
      data: { leavingDetails: employee.leavingDetails },
    });
  },
);

/** Why the leaver mark can't be removed: a sent or unsent run already has the leaving date. */
function reportedIn(
  rows: readonly LeaverRow[],
  leavingDay: Day | null,
): "LEAVER_ALREADY_REPORTED" | "LEAVER_FINAL_DRAFT" | null {
  // Rejected runs are ignored, so they don't prevent removal of the mark from an active employee.
  const live = rows.filter(({ submissionStatus }) => submissionStatus !== "rejected");
  // Defined by exclusion, so that an unfamiliar or null status counts as sent and blocks the
  // removal.
  const sent = live.filter(
    ({ submissionStatus }) => submissionStatus !== "draft" && submissionStatus !== "ready",
  );
  // Sent runs must be tested first: `live` contains them too, so the reverse order would report a
  // sent payroll as a draft.
  if (finalPayrollOf(sent, leavingDay)) return "LEAVER_ALREADY_REPORTED";
  return finalPayrollOf(live, leavingDay) ? "LEAVER_FINAL_DRAFT" : null;
}

/**
 * Removes the mark only if no live payroll has the leaving date and the employee is active. The
 * P45 is withdrawn and the audit entry written after the save.
 */
export const cancelLeaver = leaverHandler<typeof employeesApi.cancelLeaver>(
  "cancelLeaver",
  async (req, res) => {
    // Inactive employees are let through so that the checks below can explain why their mark can't
    // be removed.
    const scope = await ensureEmployeeScope(req, {
      statuses: ["active", "inactive"],
      noAccess: NO_ACCESS,
    });
    if (scope instanceof Refused) return scope;
    const { employee, company } = scope;
    if (employee.leavingDetails?.status !== true) {
      return refusedInWords(400, "Bu çalışan ayrılış için işaretli değil");
    }
    const rows = await rowsOf(scope);
    const leavingDay = leavingDayOf(employee);
    const reported = reportedIn(rows, leavingDay);
    // Comes before the status check, so an inactive employee whose final payroll was sent gets
    // that reason, not a 404.
    if (reported) return leaverRefused(reported);
    if (employee.status !== "active") {
      // A rejected run with the leaving date has made the record inactive. Making it again takes that back.
      return finalPayrollOf(rows, leavingDay)
        ? leaverRefused("LEAVER_FINAL_DRAFT")
        : refusedInWords(404, "Aktif çalışan bulunamadı");
    }
    // The lock is checked on the record as read; `noPayRunSince` repeats the protection at the
    // moment of saving.
    if (isLocked(employee)) return refused(409, RUN_IN_PROGRESS);

    const before = employee.toObject().leavingDetails;
    const { nicNumber: nino, pensionPayee, _id: id, dateStarted: startDate } = employee;
    employee.leavingDetails = {
      ...before,
      status: false,
      dateOfLeaving: null,
      reasonForLeaving: "",
    };
    // Removing the mark resumes the employment, and the same person may have started another one since.
    const saved = await saveWithNino({ company, nino, pensionPayee, id, startDate }, () =>
      saveIfUnchanged(employee, noPayRunSince(employee)),
    );
    // `saved` has three outcomes: true when stored, false when the record changed meanwhile, and
    // otherwise a refusal because of the NI number. Compare with `true` and `false` explicitly,
    // since a refusal is truthy.
    if (saved === false) return CHANGED;
    if (saved !== true) {
      // The refusal's own code is replaced, so callers get `NINO_IN_USE` for any such clash, with
      // the other details kept.
      const { code: _code, ...rest } = saved.body;
      return refusedByCode(409, "NINO_IN_USE", rest);
    }
    // Must follow the save: if the removal is refused or retried, the employee is still a leaver
    // and the P45 has to stay.
    await withdrawP45(scope);
    await _empAudit({
      req,
      action: ACTIONS.EMPLOYEE_LEAVER_CANCELLED,
      employee,
      company,
      before: { leavingDetails: before },
      after: { leavingDetails: { status: false } },
      reason: typedReason(req.body),
      meta: auditFacts(scope),
    });
    return res.json({
      success: true,
      message: "Ayrılış işareti iptal edildi",
      data: { leavingDetails: employee.leavingDetails },
    });
  },
);
