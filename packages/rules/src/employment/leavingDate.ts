/** An employee's leaving date: validation, and which FPS reports it. */
import type { LeavingDetails, LeavingReason } from "@quorvex/contracts/employee";
import type { Day } from "@quorvex/contracts/payPeriod";
import { toYmd } from "../calendar/days.ts";
import { taxYearOf } from "../calendar/taxCalendar.ts";
import { isTooFarAhead } from "../rti/daysAhead.ts";

/** The FPS takes no leaving date from further back than this many tax years before the payment's. */
const OLDEST_TAX_YEARS = 6;

export type LeavingDateCheck =
  | { ok: true; day: Day }
  | {
      ok: false;
      code:
        | "LEAVING_DATE_INVALID"
        | "LEAVING_DATE_BEFORE_START"
        | "DEATH_DATE_FUTURE"
        | "LEAVING_DATE_TOO_FAR";
    };

export interface EnteredLeaving {
  date: unknown;
  dateStarted?: unknown;
  today: Day;
  reason?: LeavingReason;
}

export function validateLeavingDate(entered: EnteredLeaving): LeavingDateCheck {
  const { dateStarted, today, reason } = entered;
  const text = typeof entered.date === "string" ? entered.date.trim() : "";
  const day = toYmd(text);
  if (day === null || day !== text) return { ok: false, code: "LEAVING_DATE_INVALID" };
  const startDay = toYmd(dateStarted);
  if (startDay !== null && day < startDay) return { ok: false, code: "LEAVING_DATE_BEFORE_START" };
  // For an employee who died, the leaving date is the date of death.
  if (reason === "DTH" && day > today) return { ok: false, code: "DEATH_DATE_FUTURE" };
  return isTooFarAhead(day, today)
    ? { ok: false, code: "LEAVING_DATE_TOO_FAR" }
    : { ok: true, day };
}

/** A leaving in a later tax year than its final payment is reported on an FPS of that later year. */
export function deferLeavingDate(leavingDay: Day, payDay: Day): boolean {
  return taxYearOf(leavingDay).startYear > taxYearOf(payDay).startYear;
}

/** The leaving date to report on a payment's FPS. Uses the payday if the real date is too old for HMRC. */
export function palLeavingDateForFps(leavingDay: Day | null, payDay: Day): Day {
  if (leavingDay === null) return payDay;
  const earliest = taxYearOf(payDay).startYear - OLDEST_TAX_YEARS;
  return taxYearOf(leavingDay).startYear < earliest ? payDay : leavingDay;
}

export function isDeceased(employee: { leavingDetails?: LeavingDetails | null }): boolean {
  return employee.leavingDetails?.reasonForLeaving === "DTH";
}
