import type { Day, DayRange } from "@quorvex/contracts/payPeriod";
import type { TaxYearRates } from "@quorvex/contracts/taxYearConfig";
import { isBankingDay } from "@quorvex/rules/calendar/bankHolidays";
import { addDays } from "@quorvex/rules/calendar/days";
import { leavingDayOf } from "@quorvex/rules/calendar/leavingDay";
import { nextMonthlyPayday, usualMonthlyPayday } from "@quorvex/rules/calendar/monthlyPaydays";
import { usualNextPayday } from "@quorvex/rules/calendar/payPeriodDue";
import { normaliseFreq } from "@quorvex/rules/calendar/payPeriods";
import { taxYearFromStart, taxYearOf } from "@quorvex/rules/calendar/taxCalendar";
import { startYearOf } from "../../../shared/formats/taxYears.ts";
import { isOnTopOnly } from "../payment/onTopOnly.ts";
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

const paydaysOf = (facts: Facts) =>
  paydayPayrolls(facts).flatMap((paid) => (isOnTopOnly(paid) ? [] : paid.paymentDate));
const isMonthly = ({ payrollType }: Facts) => normaliseFreq(payrollType) === "M1";

function isEmployedOn(facts: Facts, day: Day): boolean {
  const leavingDay = leavingDayOf(facts);
  return !leavingDay || leavingDay >= day;
}

function nextDueOf(facts: Facts): Day | null {
  const paydays = paydaysOf(facts);
  if (isMonthly(facts)) return nextMonthlyPayday(paydays);
  const freq = normaliseFreq(facts.payrollType);
  return freq && usualNextPayday(paydays, freq);
}

interface OpenedFor {
  employeeId?: string;
  /** The payday that the dashboard calls due. */
  duePayday?: Day;
}

/** The payday on which a new run opens: the one it was opened for, the next days' most usual one, or else today. */
export function openingPayday(
  employees: readonly Facts[],
  rates: TaxYearRates,
  today: Day,
  { employeeId, duePayday }: OpenedFor = {},
): Day {
  const counts = new Map<Day, number>();
  for (const facts of employees) {
    const isMeant = employeeId ? facts._id === employeeId : isEmployedOn(facts, today);
    const due = isMeant ? nextDueOf(facts) : null;
    if (
      due !== null &&
      due >= today &&
      due <= addDays(today, DAYS_AHEAD) &&
      rates[taxYearOf(due).label]
    )
      counts.set(due, (counts.get(due) ?? 0) + 1);
  }
  if (duePayday && (duePayday < today || counts.has(duePayday))) return duePayday;
  const [usual] = [...counts].toSorted(([a, many], [b, more]) => more - many || a.localeCompare(b));
  return usual?.[0] ?? today;
}

/**
 * Whether the date can be that of money which is paid early because the usual payday is no banking day. HMRC wants the
 * usual date. Weekly paydays are reported as they come.
 */
export function isPerhapsEarly(
  employees: readonly Facts[],
  chosen: readonly Facts[],
  payday: Day,
): boolean {
  if (!isBankingDay(payday) || isBankingDay(addDays(payday, 1))) return false;
  const staff = chosen.length > 0 ? chosen : employees.filter((one) => isEmployedOn(one, payday));
  const isUsual = (facts: Facts) =>
    usualMonthlyPayday(paydaysOf(facts).filter((day) => day < payday)) === payday;
  return staff.every(isMonthly) && !staff.some(isUsual);
}
