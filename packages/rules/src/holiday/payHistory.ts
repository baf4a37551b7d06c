/** The stored pay that the 52-week rates are worked on: read once for a whole run. */
import type { HolidayHistory } from "@quorvex/contracts/holiday";
import type { Day, DayRange } from "@quorvex/contracts/payPeriod";
import { addDays } from "../calendar/days.ts";
import type { EarlierWeek } from "./periodWeeks.ts";
import type { HolidayPayroll } from "./storedPay.ts";

export interface PayHistory {
  /** Only of runs that count. More than one rate needs may be given. */
  payrolls: readonly HolidayPayroll[];
  /** The weeks that earlier payroll software paid. */
  history: readonly (EarlierWeek & Pick<HolidayHistory, "employeeId">)[];
}

/** 104 weeks, and two more for a pay period that reaches over the first of them. */
const LOOKBACK_DAYS = 742;

/**
 * The days whose pay has to be read for leave that begins on one of these days: payrolls whose pay period overlaps
 * them, and earlier weeks that start in them. Null when there is no leave.
 */
export function payHistoryWindow(leaveStarts: readonly Day[]): DayRange | null {
  const sorted = leaveStarts.toSorted();
  const [first, last] = [sorted.at(0), sorted.at(-1)];
  if (first === undefined || last === undefined) return null;
  return { start: addDays(first, -LOOKBACK_DAYS), end: addDays(last, -1) };
}
