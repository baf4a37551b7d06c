/** The Week1/Month1 mark of an employee's record, and the tax year for which it was made. */
import type { Employee, StoredDate } from "@quorvex/contracts/employee";
import type { Day } from "@quorvex/contracts/payPeriod";
import { toYmd, ukToday } from "../calendar/days.ts";
import { taxYearOf } from "../calendar/taxCalendar.ts";

type MarkedEmployee = Partial<
  Pick<Employee, "basisNonCumulative" | "basisNonCumulativeSetAt" | "createdAt" | "dateStarted">
>;

export function dayOfInstant(instant: StoredDate | null | undefined): Day | null {
  return instant ? ukToday(new Date(instant)) : null;
}

/** Only changes to the mark are dated. One that was never changed is as old as the record. */
export function markSetOn({ basisNonCumulativeSetAt, createdAt }: MarkedEmployee): Day | null {
  return dayOfInstant(basisNonCumulativeSetAt) ?? dayOfInstant(createdAt);
}

/** HMRC doesn't carry a mark into the next tax year. A starter's mark can be set before the year and the job begin. */
export function isMarkOver(employee: MarkedEmployee, today: Day): boolean {
  if (employee.basisNonCumulative !== true) return false;
  const { start } = taxYearOf(today);
  const startedOn = toYmd(employee.dateStarted);
  const setOn = markSetOn(employee);
  return startedOn !== null && startedOn < start && setOn !== null && setOn < start;
}

/** "1257L W1/M1", as HMRC's notice has it. */
export function taxCodeText(
  employee: MarkedEmployee & Pick<Employee, "taxCode">,
  day: Day,
): string {
  const isMarked = employee.basisNonCumulative && !isMarkOver(employee, day);
  return [employee.taxCode, isMarked && "W1/M1"].filter(Boolean).join(" ");
}
