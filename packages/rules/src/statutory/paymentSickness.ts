/** The sickness of one payment, as each step of its sick pay reads it. */
import type { Day, DayRange } from "@quorvex/contracts/payPeriod";
import type { RecentPayroll } from "@quorvex/contracts/recentPayroll";
import type { LeaveRecords } from "./leaveTypes.ts";
import type { SickAbsence } from "./sickAbsences.ts";
import type { SickDay } from "./sickSchedule.ts";

/** What decides about the pay for sick days, beside the sickness itself. */
export interface SickPayContext {
  /** Set if buttons of the review have added to the salary, or taken something off: the salary without that. */
  ownSalary?: {
    /** For the whole period. Each sick day takes its share. */
    periodPence: number;
    /** What is still paid of it, beside a leave for example, so sick days can't take more. */
    leftPence: number;
  };
  /** Working days without salary, because statutory leave pay replaces it. */
  leaveDays?: number;
  /** The salary that was entered for the days outside the leave. */
  salaryPartPence?: number;
  /** The employee's earlier payrolls. With them, open days of earlier periods are settled too. */
  recentPayrolls?: readonly RecentPayroll[];
  /** The leaves of now: days that were paid as leave may have been worked after all. */
  leaveRecords?: LeaveRecords;
  /** Every earlier day that is still owed its sick pay, whatever this payment can take off. */
  onlyOwed?: boolean;
  /** The first day of an employment whose beginning lies before the first payroll. */
  unpaidFrom?: Day | null;
}

export interface PeriodSickness {
  /** All absences, not only this period's: earlier ones affect linking, waiting days and limits. */
  absences: readonly SickAbsence[];
  pattern: readonly number[] | null | undefined;
  period: Partial<DayRange> | null | undefined;
}

export interface PaymentSickness extends PeriodSickness, SickPayContext {
  period: DayRange;
  contractualPence: number;
  /** False for hourly pay, which doesn't include sick days. */
  deductAllowed?: boolean;
}

type Absences = Pick<PeriodSickness, "absences">;

/** True if the employer keeps paying the salary, and sick pay is a part of it. */
export function isPaidByCompany({ ai }: SickDay, { absences }: Absences): boolean {
  return absences[ai]?.payMode === "company";
}

/** True if the absence has qualifying days in place of the employee's own. */
export function hasOwnPattern({ ai }: SickDay, { absences }: Absences): boolean {
  return Boolean(absences[ai]?.pattern?.length);
}
