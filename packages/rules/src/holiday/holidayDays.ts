/** Which days of a holiday count. Whoever is ill isn't on holiday on that day. */
import type { Employee } from "@quorvex/contracts/employee";
import type { Day } from "@quorvex/contracts/payPeriod";
import { patternOf, type WorkingPattern, workingDaysBetween } from "../calendar/workingDays.ts";
import { sickActiveOn } from "../statutory/sickAbsences.ts";

export interface HolidayDays {
  taken: Day[];
  sick: Day[];
}

/** The working days of a holiday with dates, both ends included. */
export function holidayDaysBetween(
  from: Day | undefined,
  to: Day | undefined,
  employee: Pick<Employee, "statutorySickPay">,
  pattern: WorkingPattern = patternOf(employee),
): HolidayDays {
  const days = workingDaysBetween(from, to, pattern);
  const isSick = (day: Day) => sickActiveOn(employee.statutorySickPay, day);
  return { taken: days.filter((day) => !isSick(day)), sick: days.filter(isSick) };
}
