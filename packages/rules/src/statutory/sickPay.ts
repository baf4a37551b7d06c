/**
 * Statutory sick pay of one payroll, from the employee's sick record. The way of a sick day:
 *
 * 1. It is noted. `sickRecord.ts` stores the absence with the average earnings before it. Without a last day, a maternity
 *    leave ends it (`endedSickness.ts`).
 * 2. It is judged. `sickSchedule.ts` says whether sick pay is due for the day, at what rate, or why it isn't. That
 *    depends on the days before it: waiting days, and the 28 weeks that linked absences share.
 * 3. It is paid. `sickPeriodPay.ts` adds the sick pay of the payment's period, and takes the days off the salary.
 * 4. It is settled. The payment stores what it did with the day (`SettledSickDay`), and no later payment pays it again.
 *
 * A day can be noted after its salary was paid, or stay open because its earnings were missing. Then the next payment
 * settles it (`lateSickDays.ts`). If the record loses a day that was settled, the next payment names it
 * (`settledSickDays.ts`). Extra payments and payments after leaving settle no day.
 */
import type { SickPayRecord } from "@quorvex/contracts/employee";
import type { Day, DayRange } from "@quorvex/contracts/payPeriod";
import type { SettledSickDay, SickPayment, SickPayWarning } from "@quorvex/contracts/statutoryPay";
import { toYmd } from "../calendar/days.ts";
import { penceOf } from "../money/pounds.ts";
import type { SickPayContext } from "./paymentSickness.ts";
import { absencesFromRecord, isSickIn, type SickAbsence, sickPayPeriod } from "./sickAbsences.ts";
import { payWithSickness } from "./sickPeriodPay.ts";

export interface SickPayInput extends SickPayContext {
  sickRecord: SickPayRecord | null | undefined;
  /**
   * `fixedSalary` is this period's contractual pay. Hourly pay doesn't include sick days, so none are
   * deducted.
   */
  salaryDetails?: { salaryType?: string; fixedSalary?: number } | null;
  payDay: unknown;
  freq: unknown;
  periodsCovered?: number;
  /** An extra payment in a period that was paid already. */
  supplementary?: boolean;
  /** Used only for the warning that an open absence is assumed to continue. */
  today?: Day | null;
  offPayrollWorker?: boolean;
}

export interface SettledSickness {
  /** Null when no absence touches the tax period of the payment, and it pays no earlier day. */
  sickPay: SickPayment | null;
  /** What the payment does with each sick day. */
  sickDays: SettledSickDay[];
}

const NO_SICKNESS: SettledSickness = { sickPay: null, sickDays: [] };

/** The result for an extra payment or a payment for several periods: no sick pay. */
function skippedPayment(period: DayRange): SickPayment {
  return {
    period,
    sspPence: 0,
    segments: [],
    deductionPence: 0,
    grossAdjustPence: 0,
    salaryShownPence: null,
    paidDays: [],
    warnings: ["SSP_NOT_IN_THIS_PAYMENT"],
    skipped: true,
  };
}

export function assumesSickness(
  absences: readonly SickAbsence[],
  period: DayRange,
  today: Day | null | undefined,
): boolean {
  return (
    Boolean(today) &&
    period.end > (today ?? "") &&
    absences.some(({ start, end }) => !end && start <= period.end)
  );
}

export function settleSickness(input: SickPayInput): SettledSickness {
  const { sickRecord, salaryDetails, freq, periodsCovered = 1, today, ...context } = input;
  const absences = input.offPayrollWorker === true ? [] : absencesFromRecord(sickRecord);
  const payDay = toYmd(input.payDay);
  if (absences.length === 0 || payDay === null) return NO_SICKNESS;
  const period = sickPayPeriod(payDay, freq);
  const isSickNow = absences.some((absence) => isSickIn(period, absence));
  if (input.supplementary || periodsCovered > 1) {
    return isSickNow ? { sickPay: skippedPayment(period), sickDays: [] } : NO_SICKNESS;
  }
  if (!isSickNow && !input.recentPayrolls?.length && !input.unpaidFrom) return NO_SICKNESS;

  const deductAllowed = (salaryDetails?.salaryType ?? "fixed") === "fixed";
  const contractualPence = deductAllowed ? penceOf(salaryDetails?.fixedSalary) : 0;
  const { days, sickDays, ...figures } = payWithSickness({
    ...context,
    absences,
    pattern: sickRecord?.qualifyingDays,
    period,
    contractualPence,
    deductAllowed,
  });
  const paidDays = days.filter(({ payable }) => payable).map(({ ymd }) => ymd);
  if (!isSickNow && paidDays.length === 0) return { sickPay: null, sickDays };
  const assumed: SickPayWarning[] = assumesSickness(absences, period, today)
    ? ["SSP_OPEN_ABSENCE_ASSUMED"]
    : [];
  const sickPay = {
    ...figures,
    period,
    grossAdjustPence: figures.grossPence - contractualPence,
    paidDays,
    warnings: [...figures.warnings, ...assumed],
  };
  return { sickPay, sickDays };
}

export function sickPayForPayroll(input: SickPayInput): SickPayment | null {
  return settleSickness(input).sickPay;
}
