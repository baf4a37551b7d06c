/** The 52-week rate beside imported holiday hours: the user may pay it in place of the usual one. */
import type {
  EmployeeTotals,
  ImportHolidayRate,
  ImportIssue,
} from "@quorvex/contracts/hoursImport";
import type { Day } from "@quorvex/contracts/payPeriod";
import { periodRange } from "@quorvex/rules/calendar/payPeriods";
import type { StoredWeeklyRate } from "@quorvex/rules/holiday/storedWeeklyRate";
import { rateOf, recordRateOf } from "@quorvex/rules/hoursImport/importPay";
import { poundsOf } from "@quorvex/rules/money/pounds";
import type { ImportEmployee } from "@quorvex/rules/hoursImport/employeeIssues";

/** The pay week of a payday: only the weeks before it count in an average. */
export function holidayRateDay(payDate: Day): Day {
  return periodRange(payDate, "W1").start;
}

function keptRate(rate: StoredWeeklyRate | undefined): ImportHolidayRate | null {
  if (!rate?.eligible) return null;
  const { holidayHourlyPence, weeksUsed, complete, includeExtras } = rate;
  const { basicHourlyPence, extrasWeeklyPence } = rate;
  return {
    ratePence: holidayHourlyPence,
    weeksUsed,
    complete,
    includeExtras,
    basicHourlyPence,
    extrasWeeklyPence,
  };
}

/** Holiday must not be paid below the average rate, so the clerk is warned if the usual rate is lower. */
function rateIssues(
  { entries }: EmployeeTotals,
  employee: ImportEmployee,
  { ratePence, weeksUsed, complete }: ImportHolidayRate,
): ImportIssue[] {
  const holiday = entries.find(({ kind, dropped }) => kind === "holiday" && !dropped);
  if (!holiday || !ratePence) return [];
  const used = rateOf(holiday, recordRateOf(employee), false);
  const rate = poundsOf(ratePence);
  const isBelow = used === null || used < ratePence;
  return [
    { code: "HOLIDAY_RATE", level: "info", params: { rate, weeksUsed, complete } },
    ...(isBelow
      ? [
          {
            code: "HOLIDAY_RATE_CHECK",
            level: "warning" as const,
            params: { rate, used: used === null ? null : poundsOf(used) },
          },
        ]
      : []),
  ];
}

export function withHolidayRate(
  totals: EmployeeTotals,
  employee: ImportEmployee,
  rate: StoredWeeklyRate | undefined,
): EmployeeTotals {
  const holidayRate = keptRate(rate);
  if (!holidayRate) return totals;
  const issues = [...totals.issues, ...rateIssues(totals, employee, holidayRate)];
  return { ...totals, issues, holidayRate };
}
