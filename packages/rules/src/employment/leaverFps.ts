/** Whether a leaving date still has to be reported on an FPS of its own, which pays nothing. */
import type { LeavingDetails, RecordId, StoredDate } from "@quorvex/contracts/employee";
import type { LeaverInfo } from "@quorvex/contracts/leaverInfo";
import type { Day } from "@quorvex/contracts/payPeriod";
import type { Payroll } from "@quorvex/contracts/payroll";
import { LEAVER_RUN, type SubmissionStatus } from "@quorvex/contracts/payRun";
import { toYmd } from "../calendar/days.ts";
import { leavingDayOf } from "../calendar/leavingDay.ts";
import { idText } from "../rti/fieldText.ts";
import {
  finalPayrollOf,
  latestPayroll,
  type LeaverFpsMode,
  leaverFpsMode,
  snapshotReportsLeaving,
} from "./leavingReport.ts";

/** True for a run that only reports a leaving date. It pays nobody. */
export function isLeaverRun({ batchId }: { batchId?: string | undefined }): boolean {
  return batchId?.startsWith(LEAVER_RUN) === true;
}

/** The fields that are read from each of a leaver's payrolls. */
export interface LeaverRow {
  payrollId: string;
  paymentDate: Day;
  createdAt: StoredDate;
  pmtAfterLeaving: boolean;
  leaverOnly: boolean;
  leavingDateReported: boolean;
  /** Null for a run created before this field existed. */
  submissionStatus: SubmissionStatus | null;
  oneOff: boolean;
}

export type LeaverFpsCode =
  | "LEAVER_NOT_MARKED"
  | "LEAVER_FPS_NOT_NEEDED"
  | "LEAVER_FPS_NO_PAYROLL"
  | "LEAVER_FPS_TOO_EARLY"
  | "LEAVER_FPS_PREV_NOT_ACCEPTED";

/** `last` is the payroll that a leaver-only FPS copies. */
export type LeaverFpsState =
  | { code: null; mode: LeaverFpsMode; last: LeaverRow }
  | { code: LeaverFpsCode };

interface LeaverFacts {
  employee: { leavingDetails?: LeavingDetails | null };
  rows: readonly LeaverRow[];
  /** A discarded run with this person waits to be made again. */
  isWaiting?: boolean;
  today: Day;
}

export function leaverRowOf(
  payroll: Pick<Payroll, "payment" | "leavingDetails" | "createdAt"> & { _id: RecordId },
  batch: { submissionStatus?: SubmissionStatus | null },
): LeaverRow {
  const { payment, createdAt } = payroll;
  return {
    payrollId: idText(payroll._id),
    paymentDate: payment.paymentDate,
    createdAt,
    pmtAfterLeaving: payment.pmtAfterLeaving === true,
    leaverOnly: payment.leaverOnly === true,
    leavingDateReported: snapshotReportsLeaving(payroll),
    submissionStatus: batch.submissionStatus ?? null,
    oneOff: payment.payFreq?.toUpperCase() === "IO",
  };
}

function isLive(row: LeaverRow): boolean {
  return row.submissionStatus !== "rejected";
}

/** Whether a leaver-only FPS can be made now, or why not. */
export function leaverFpsState({ employee, rows, isWaiting, today }: LeaverFacts): LeaverFpsState {
  const leavingDay = leavingDayOf(employee);
  if (leavingDay === null) return { code: "LEAVER_NOT_MARKED" };
  const reported = rows.some(
    (row) => isLive(row) && row.leavingDateReported && !row.pmtAfterLeaving,
  );
  if (reported) return { code: "LEAVER_FPS_NOT_NEEDED" };
  const ordinary = rows.filter((row) => !row.pmtAfterLeaving && !row.leaverOnly);
  const last = latestPayroll(ordinary);
  const lastPayDay = toYmd(last?.paymentDate);
  const mode = leaverFpsMode({ leavingDay, lastPayDay, today });
  if (typeof mode !== "string") return { code: mode.error };
  return last?.submissionStatus === "accepted" && !isWaiting
    ? { code: null, mode, last }
    : { code: "LEAVER_FPS_PREV_NOT_ACCEPTED" };
}

/** Null for somebody who isn't marked as a leaver. */
export function leaverInfoOf({ employee, rows, isWaiting, today }: LeaverFacts): LeaverInfo | null {
  const leavingDate = leavingDayOf(employee);
  if (leavingDate === null) return null;
  const final = finalPayrollOf(rows.filter(isLive), leavingDate);
  const leavingDateReported = final !== null;
  const leaverFpsAvailable =
    !leavingDateReported && leaverFpsState({ employee, rows, isWaiting, today }).code === null;
  const finalPayDate = toYmd(final?.paymentDate);
  const finalAccepted = final?.submissionStatus === "accepted";
  return {
    leavingDateReported,
    leaverFpsAvailable,
    palInfo: { leavingDate, finalPayDate, finalAccepted, leavingDateReported, leaverFpsAvailable },
  };
}
