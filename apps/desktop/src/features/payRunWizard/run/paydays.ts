import type { Day, DayRange } from "@quorvex/contracts/payPeriod";
import type { TaxYearRates } from "@quorvex/contracts/taxYearConfig";
import { addDays } from "@quorvex/rules/calendar/days";
import { leavingDayOf } from "@quorvex/rules/calendar/leavingDay";
import { normaliseFreq, periodRange } from "@quorvex/rules/calendar/payPeriods";
import { taxYearFromStart, taxYearOf } from "@quorvex/rules/calendar/taxCalendar";
import { nextPaydayOf } from "@quorvex/rules/calendar/usualPaydays";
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

/** A cache: every keystroke asks for the paydays of everybody in the run. */
const known = new WeakMap<Facts, readonly Day[]>();

function paydaysOf(facts: Facts): readonly Day[] {
  const found = known.get(facts);
  if (found) return found;
  const paid = paydayPayrolls(facts).filter((one) => !isOnTopOnly(one));
  const paydays = paid.map(({ paymentDate }) => paymentDate);
  known.set(facts, paydays);
  return paydays;
}

function isEmployedOn(facts: Facts, day: Day): boolean {
  const leavingDay = leavingDayOf(facts);
  return !leavingDay || leavingDay >= day;
}

/** The commonest of these days, in a tie the earliest. */
function mostUsual(days: readonly Day[]): Day | undefined {
  const counts = new Map<Day, number>();
  for (const day of days) counts.set(day, (counts.get(day) ?? 0) + 1);
  const [usual] = [...counts].toSorted(([a, many], [b, more]) => more - many || a.localeCompare(b));
  return usual?.[0];
}

interface OpenedFor {
  employeeId?: string | undefined;
  /** The payday that a card of the dashboard or a notice names. */
  named?: Day | undefined;
  /** The company's paydays without a pay run, earliest first; null if they couldn't be read. */
  withoutRun?: readonly Day[] | null;
}

/**
 * The payday on which a new run opens: the one that was named, a missed one, the next days' most usual one, or else today. A
 * run for one employee opens on their own.
 */
export function openingPayday(
  employees: readonly Facts[],
  rates: TaxYearRates,
  today: Day,
  { employeeId, named, withoutRun }: OpenedFor = {},
): Day {
  const isSoon = (day: Day) => day >= today && day <= addDays(today, DAYS_AHEAD);
  const next = employees.flatMap((facts) => {
    const isMeant = employeeId ? facts._id === employeeId : isEmployedOn(facts, today);
    const freq = normaliseFreq(facts.payrollType);
    const payday = isMeant && freq && nextPaydayOf(paydaysOf(facts), freq)?.payday;
    return payday && rates[taxYearOf(payday).label] ? [payday] : [];
  });
  const due = next.filter(isSoon);
  const missed = (withoutRun ?? (named ? [named] : [])).filter((day) => day < today);
  if (named && (missed.includes(named) || next.includes(named))) return named;
  if (employeeId) return due[0] ?? today;
  return missed[0] ?? mostUsual(due) ?? withoutRun?.find(isSoon) ?? today;
}

/** A payday that the employer may rather mean than the chosen one. */
export type BetterPayday =
  /** No run was made for it, and one on the chosen date takes the pay period of the payday after it. */
  | { reason: "missed"; day: Day; next: Day }
  /** The chosen date comes early for it, before a weekend or bank holiday. HMRC wants the usual date. */
  | { reason: "early"; day: Day };

function betterPaydayOf(facts: Facts, chosen: Day): BetterPayday | null {
  const freq = normaliseFreq(facts.payrollType);
  const paydays = paydaysOf(facts).filter((day) => day < chosen);
  const due = freq && nextPaydayOf(paydays, freq);
  if (!due) return null;
  if (due.payday < chosen) {
    const next = nextPaydayOf([...paydays, due.payday], freq)?.payday;
    const isTaken =
      next && chosen < next && periodRange(chosen, freq).start === periodRange(next, freq).start;
    return isTaken ? { reason: "missed", day: due.payday, next } : null;
  }
  // Weekly paydays are reported as they come. Others are asked about until the employer has chosen once.
  const isAsked = freq === "M1" && due.payday === chosen && !due.isHabitKnown;
  return isAsked && due.usual > chosen ? { reason: "early", day: due.usual } : null;
}

/** The better payday for more than half of the people in the run, or of all employees before any is chosen. */
export function betterPayday(
  employees: readonly Facts[],
  chosen: readonly Facts[],
  payday: Day,
): BetterPayday | null {
  const staff = chosen.length > 0 ? chosen : employees.filter((one) => isEmployedOn(one, payday));
  const better = staff.flatMap((facts) => betterPaydayOf(facts, payday) ?? []);
  const day = mostUsual(better.map((one) => one.day));
  const same = better.filter((one) => one.day === day);
  return same.length > staff.length / 2 ? (same[0] ?? null) : null;
}
