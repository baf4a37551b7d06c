/** The average weekly earnings of a leave: when they can be calculated, and whether they qualify for pay. */
import type {
  Employee,
  LeaveEarnings,
  StatutoryLeaveRecord,
  StatutoryLeaveType,
} from "@quorvex/contracts/employee";
import type { Day } from "@quorvex/contracts/payPeriod";
import type { StatutoryRates } from "@quorvex/contracts/statutoryPay";
import { addDays } from "../calendar/days.ts";
import { penceOf } from "../money/pounds.ts";
import { appropriateDate } from "./appropriateDate.ts";
import { aweFromPayments, type EarningsFigure, statedEarnings } from "./averageEarnings.ts";
import { type LeaveRefusal, leaveRefusal } from "./leaveRefusals.ts";
import type { LeaveRecords } from "./leaveTypes.ts";
import type { PaymentInHistory } from "./paymentHistory.ts";
import { lelWeeklyPenceOn } from "./statutoryRates.ts";

export interface LeaveEarningsInput {
  type: StatutoryLeaveType;
  record: StatutoryLeaveRecord;
  employee: LeaveRecords & Pick<Employee, "payrollType" | "dateStarted">;
  payments: readonly PaymentInHistory[];
  rates: StatutoryRates;
  today: Day;
  /** The timestamp stored as `computedAt`. */
  now: Date;
}

/** `awe` is null until the relevant period has ended. A refusal includes `awe` if it is below the LEL. */
export type LeaveEarningsResult =
  | { ok: true; awe: LeaveEarnings | null }
  | { ok: false; refusal: LeaveRefusal; awe?: LeaveEarnings };

function warningsOf({ method }: EarningsFigure, eligible: boolean | null): string[] {
  const warnings = method === "history-short" ? ["AWE_HISTORY_SHORT"] : [];
  return eligible === false ? [...warnings, "STATUTORY_BELOW_LEL"] : warnings;
}

/** The earnings at a leave's appropriate date: the user's own figure, or that of the payments before it. */
export function aweForStatutory(date: Day, input: LeaveEarningsInput): LeaveEarnings | null {
  const { manualAwe } = input.record;
  const figure =
    typeof manualAwe === "number"
      ? statedEarnings(penceOf(manualAwe), "manual")
      : aweFromPayments({
          payments: input.payments,
          freq: input.employee.payrollType,
          criticalDate: date,
          employmentStart: input.employee.dateStarted,
        });
  if (figure === null) return null;
  const lelWeeklyPence = lelWeeklyPenceOn(input.rates, addDays(date, -1));
  const eligible = lelWeeklyPence === null ? null : figure.num >= figure.den * lelWeeklyPence;
  return {
    ...figure,
    appropriateDate: date,
    lelWeeklyPence,
    eligible,
    warnings: warningsOf(figure, eligible),
    computedAt: input.now,
  };
}

/** An estimate from the first pay here can't decide that nothing is due. */
export function isLowEstimate(awe: LeaveEarnings | null | undefined): boolean {
  return awe?.eligible === false && awe.method === "history-short";
}

/** The earnings to store with an active leave, or the reason why the leave can't be stored. */
export function computeAwe(input: LeaveEarningsInput): LeaveEarningsResult {
  const { type, record, employee, today } = input;
  const date = appropriateDate(type, record, employee);
  if (date === null) {
    return { ok: false, refusal: leaveRefusal("STATUTORY_RELEVANT_DATE_REQUIRED") };
  }
  // Until the relevant period is over, another payday may fall into it.
  if (date > today && typeof record.manualAwe !== "number") return { ok: true, awe: null };
  const awe = aweForStatutory(date, input);
  if (awe === null || isLowEstimate(awe)) {
    return { ok: false, refusal: leaveRefusal("STATUTORY_AWE_NEEDED") };
  }
  return awe.eligible === false
    ? { ok: false, refusal: leaveRefusal("STATUTORY_BELOW_LEL"), awe }
    : { ok: true, awe };
}
