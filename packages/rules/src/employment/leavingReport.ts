/** Which payroll told HMRC that somebody has left, and which tax year's FPS can still do so. */
import type { StoredDate } from "@quorvex/contracts/employee";
import type { Day } from "@quorvex/contracts/payPeriod";
import type { Payroll } from "@quorvex/contracts/payroll";
import { toYmd } from "../calendar/days.ts";
import { taxYearOf } from "../calendar/taxCalendar.ts";
import { isTooFarAhead } from "../rti/daysAhead.ts";

export type LeaverFpsMode = "sameYear" | "nextYear";

export interface LeaverFpsRefused {
  error: "LEAVER_FPS_NO_PAYROLL" | "LEAVER_FPS_TOO_EARLY";
}

/** Whether a leaving goes on an FPS of the last payment's tax year or on one of its own, later year. */
export function leaverFpsMode(leaver: {
  leavingDay: Day;
  lastPayDay: Day | null;
  today: Day;
}): LeaverFpsMode | LeaverFpsRefused {
  const { leavingDay, lastPayDay, today } = leaver;
  if (lastPayDay === null) return { error: "LEAVER_FPS_NO_PAYROLL" };
  if (isTooFarAhead(leavingDay, today)) return { error: "LEAVER_FPS_TOO_EARLY" };
  return taxYearOf(leavingDay).startYear > taxYearOf(lastPayDay).startYear
    ? "nextYear"
    : "sameYear";
}

/** Whether the FPS of a payroll carries the leaving date; that of a one-off payment never does. */
export function snapshotReportsLeaving(payroll: {
  leavingDetails?: Payroll["leavingDetails"] | null;
  payment?: { payFreq?: string | null } | null;
}): boolean {
  const { dateOfLeaving, leavingDateDeferred } = payroll.leavingDetails ?? {};
  const oneOff = payroll.payment?.payFreq?.toUpperCase() === "IO";
  return Boolean(dateOfLeaving) && leavingDateDeferred !== true && !oneOff;
}

interface MadePayroll {
  paymentDate?: unknown;
  createdAt?: StoredDate | null;
}

function madeAt(payroll: MadePayroll): number {
  return new Date(payroll.createdAt ?? 0).getTime();
}

/** The payroll with the latest payday, and of one payday the one made last. */
export function latestPayroll<T extends MadePayroll>(payrolls: readonly T[]): T | null {
  return payrolls.reduce<T | null>((latest, next) => {
    const [paidOn, latestPaidOn] = [toYmd(next.paymentDate), toYmd(latest?.paymentDate)];
    if (paidOn === null) return latest;
    if (latest === null || latestPaidOn === null || paidOn > latestPaidOn) return next;
    return paidOn === latestPaidOn && madeAt(next) > madeAt(latest) ? next : latest;
  }, null);
}

export interface ReportedPayroll extends MadePayroll {
  pmtAfterLeaving?: boolean;
  leavingDateReported?: boolean;
}

/** The payroll that reported the leaving date. No other payroll counts as final, whatever its payday. */
export function finalPayrollOf<T extends ReportedPayroll>(
  payrolls: readonly (T | null)[] | null | undefined,
  leavingDay: unknown,
): T | null {
  const list: readonly (T | null)[] = Array.isArray(payrolls) ? payrolls : [];
  if (toYmd(leavingDay) === null) return null;
  const reporting = list.filter(
    (payroll): payroll is T =>
      payroll?.leavingDateReported === true && payroll.pmtAfterLeaving !== true,
  );
  return latestPayroll(reporting);
}
