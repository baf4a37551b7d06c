import type { Day, DayRange } from "@quorvex/contracts/payPeriod";
import type { TaxYearRates } from "@quorvex/contracts/taxYearConfig";
import { addDays } from "@quorvex/rules/calendar/days";
import { leavingDayOf } from "@quorvex/rules/calendar/leavingDay";
import { addYearsMonths, calendarMonths } from "@quorvex/rules/calendar/monthSteps";
import { nextPayday } from "@quorvex/rules/calendar/payPeriodDue";
import { normaliseFreq } from "@quorvex/rules/calendar/payPeriods";
import { taxYearFromStart, taxYearOf } from "@quorvex/rules/calendar/taxCalendar";
import { weekdayOf } from "@quorvex/rules/calendar/weeks";
import { startYearOf } from "../../../shared/formats/taxYears.ts";
import { type Facts, paydayPayrolls } from "../payment/runRow.ts";

/** A payday this many days ahead is more often a typing mistake than a plan, so the wizard asks. */
export const FUTURE_DATE_DAYS = 45;

/** The paydays that the wizard accepts: in years with rates, and not before the history that the rows contain. */
export function paydayRange(employees: readonly Facts[], rates: TaxYearRates): DayRange {
  const years = Object.keys(rates).map(startYearOf);
  const firstWithRates = taxYearFromStart(Math.min(...years)).start;
  const historyFrom = employees[0]?.historyFrom ?? firstWithRates;
  return {
    start: historyFrom > firstWithRates ? historyFrom : firstWithRates,
    end: taxYearFromStart(Math.max(...years)).end,
  };
}

/** A new run opens on the next payday if that is today or within these days. */
const DAYS_AHEAD = 6;

/**
 * Employers pay on the same day of each month, or before it: early for Christmas, on the last working day, or on the
 * Friday before a weekend. So the latest day of the last months is nearest to the rule.
 */
function nextMonthlyPayday(paydays: readonly Day[]): Day | null {
  const last = paydays.at(-1);
  if (!last) return null;
  const { start, end } = calendarMonths(addYearsMonths(last, 0, 1));
  const latest = Math.max(...paydays.slice(-3).map((day) => Number(day.slice(8))));
  const inMonth = addDays(start, latest - 1);
  const day = inMonth < end ? inMonth : end;
  return addDays(day, -({ 0: 2, 6: 1 }[weekdayOf(day)] ?? 0));
}

function nextDueOf(facts: Facts): Day | null {
  const paydays = paydayPayrolls(facts).map(({ paymentDate }) => paymentDate);
  return normaliseFreq(facts.payrollType) === "M1"
    ? nextMonthlyPayday(paydays)
    : nextPayday(paydays.at(-1), facts.payrollType);
}

/** The payday on which a new run opens: the next days' most usual one, or else today. */
export function openingPayday(
  employees: readonly Facts[],
  rates: TaxYearRates,
  today: Day,
  employeeId?: string,
): Day {
  const counts = new Map<Day, number>();
  for (const facts of employees) {
    const leavingDay = leavingDayOf(facts);
    const isMeant = employeeId ? facts._id === employeeId : !leavingDay || leavingDay >= today;
    const due = isMeant ? nextDueOf(facts) : null;
    if (
      due !== null &&
      due >= today &&
      due <= addDays(today, DAYS_AHEAD) &&
      rates[taxYearOf(due).label]
    )
      counts.set(due, (counts.get(due) ?? 0) + 1);
  }
  const [usual] = [...counts].toSorted(([a, many], [b, more]) => more - many || a.localeCompare(b));
  return usual?.[0] ?? today;
}
