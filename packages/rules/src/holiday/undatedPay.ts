/** Holiday pay without a holiday: an amount that somebody typed, or rolled-up pay. No days are counted for it. */
import type { HolidayFacts, LeaveYear } from "@quorvex/contracts/holiday";
import type { Payroll } from "@quorvex/contracts/payroll";
import { toYmd } from "../calendar/days.ts";
import { idText } from "../rti/fieldText.ts";
import type { LiveHoliday } from "./holidayRecords.ts";
import { isInLeaveYear } from "./holidayTaken.ts";

export interface UndatedHolidayPay extends Pick<Payroll, "employee"> {
  payment: Pick<Payroll["payment"], "paymentDate" | "period">;
}

/** The last such payday of the leave year. None if a holiday of the same pay period has its days, as where it was paid in two parts. */
export function paidWithoutDays(
  employeeId: string,
  leaveYear: LeaveYear,
  undatedPay: readonly UndatedHolidayPay[],
  holidays: readonly LiveHoliday[],
): Pick<HolidayFacts, "paidWithoutDays"> {
  const daysTaken = holidays
    .filter(({ record }) => idText(record.employeeId) === employeeId)
    .filter(({ record }) => record.method !== "rolledUp")
    .map(({ record }) => record.day);
  const paydays = undatedPay
    .filter(({ employee }) => idText(employee) === employeeId)
    .flatMap(({ payment: { paymentDate, period } }) => {
      const hasDays = period && daysTaken.some((day) => day >= period.start && day <= period.end);
      return hasDays ? [] : (toYmd(paymentDate) ?? []);
    })
    .filter((payday) => isInLeaveYear(payday, leaveYear));
  const last = paydays.toSorted().at(-1);
  return last === undefined ? {} : { paidWithoutDays: last };
}
