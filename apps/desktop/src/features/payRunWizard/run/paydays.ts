import type { Day, DayRange, PayFrequency } from "@quorvex/contracts/payPeriod";
import type { TaxYearRates } from "@quorvex/contracts/taxYearConfig";
import { addDays, daysBetween } from "@quorvex/rules/calendar/days";
import { paydaysWithoutRun } from "@quorvex/rules/calendar/payPeriodDue";
import { normaliseFreq, periodRange } from "@quorvex/rules/calendar/payPeriods";
import { taxYearFromStart, taxYearOf } from "@quorvex/rules/calendar/taxCalendar";
import {
  isEarlyFor,
  isPaidForChristmas,
  type NextPayday,
  nextPaydayOf,
} from "@quorvex/rules/calendar/usualPaydays";
import { openingPaymentFor } from "@quorvex/rules/employment/openingYtd";
import { laterPaymentDate } from "@quorvex/rules/pay/guards/rowGuards";
import { startYearOf } from "../../../shared/formats/taxYears.ts";
import { keptPayday } from "../payment/keptPayday.ts";
import { betweenPaydays, habitsOf, isEmployedOn, paydaysOf } from "../payment/openPayday.ts";
import type { Facts } from "../payment/runRow.ts";

/** A payday this many days away is more often a typing mistake than a plan, so the wizard asks. */
const FAR_DAYS = 45;

/**
 * Whether a typed payday is likely to be a mistake. One long ago isn't, while it is in this tax year: whoever enters the months since
 * April would be asked each time.
 */
export function farPayday(day: Day, today: Day): "future" | "past" | null {
  const daysAhead = daysBetween(today, day);
  if (daysAhead >= FAR_DAYS) return "future";
  return -daysAhead >= FAR_DAYS && day < taxYearOf(today).start ? "past" : null;
}

/**
 * The paydays that the wizard accepts: in years with rates, and not before the history that the rows contain. The
 * server refuses others (`dateProblem` in `payRunRequest.ts`).
 */
export function paydayRange(employees: readonly Facts[], rates: TaxYearRates): DayRange {
  const years = Object.keys(rates).map(startYearOf);
  const firstWithRates = taxYearFromStart(Math.min(...years)).start;
  const historyFrom = employees[0]?.historyFrom ?? firstWithRates;
  return {
    start: historyFrom > firstWithRates ? historyFrom : firstWithRates,
    end: taxYearFromStart(Math.max(...years)).end,
  };
}

/** A payday is near if it is today or within these days. */
const DAYS_AHEAD = 6;

function isNear(day: Day, today: Day): boolean {
  return day >= today && day <= addDays(today, DAYS_AHEAD);
}

/** Payroll is often made well ahead, but after a payday a further run is more likely to add to it. */
function isNearer(next: Day, last: Day, today: Day): boolean {
  return next >= today && daysBetween(today, next) < daysBetween(last, today);
}

/** The commonest of these days, in a tie the earliest. */
function mostUsual(paydays: readonly { day: Day }[]): Day | undefined {
  const counts = new Map<Day, number>();
  for (const { day } of paydays) counts.set(day, (counts.get(day) ?? 0) + 1);
  const [usual] = [...counts].toSorted(([a, many], [b, more]) => more - many || a.localeCompare(b));
  return usual?.[0];
}

type Habits = ReturnType<typeof habitsOf>;

/** The last paydays. A starter's only one shows no habit yet, but those of the colleagues who were paid with them do. */
function lastPaydaysOf(facts: Facts, habits: Habits): readonly Day[] {
  const own = paydaysOf(facts);
  const [first, second] = own;
  const colleagues = habits.get(normaliseFreq(facts.payrollType)) ?? [];
  return first && !second && colleagues.includes(first)
    ? colleagues.filter((day) => day <= first)
    : own;
}

/** The date that HMRC wants. A weekly payday that comes early, before a bank holiday, is reported as it comes. */
function reportedDate({ payday, usual }: NextPayday, freq: PayFrequency): Day {
  return freq === "M1" ? usual : payday;
}

interface OpenedFor {
  employeeId?: string | undefined;
  /** The payday that a card of the dashboard or a notice names. */
  named?: Day | undefined;
  /** The company's paydays without a pay run, earliest first; null if they couldn't be read. */
  withoutRun?: readonly Day[] | null;
}

/**
 * The payday on which a new run opens: the one that was named, a missed one, the first that comes next, or else today. A run for
 * one employee opens on their own, if that is near.
 */
export function openingPayday(
  employees: readonly Facts[],
  rates: TaxYearRates,
  today: Day,
  { employeeId, named, withoutRun }: OpenedFor = {},
): Day {
  const { start, end } = paydayRange(employees, rates);
  const staff = employees.filter((facts) =>
    employeeId ? facts._id === employeeId : isEmployedOn(facts, today),
  );
  const habits = habitsOf(employees, today);
  const next = staff.flatMap((facts) => {
    const freq = normaliseFreq(facts.payrollType);
    const paydays = lastPaydaysOf(facts, habits);
    const day = freq && nextPaydayOf(paydays, freq, today)?.payday;
    if (!day || day < start || day > end) return [];
    const due = [day, ...(named ? paydaysWithoutRun([...paydays, day], freq, named) : [])];
    const reported = due.flatMap((one, index) => {
      const payday = nextPaydayOf([...paydays, ...due.slice(0, index)], freq, today);
      return payday ? [[one, reportedDate(payday, freq)] as const] : [];
    });
    return [{ day, last: paydays.at(-1) ?? today, reported: new Map(reported) }];
  });
  /** Cards and notices name the day on which the money leaves. */
  const asReported = (payday: Day) =>
    mostUsual(
      next.flatMap(({ reported }) => {
        const day = reported.get(payday);
        return day ? [{ day }] : [];
      }),
    ) ?? payday;
  const missed = (withoutRun ?? (named ? [named] : [])).filter((day) => day < today);
  if (named && (missed.includes(named) || next.some(({ reported }) => reported.has(named))))
    return asReported(named);
  // The money may have left yesterday, for a payday on Sunday.
  const near = next.filter(({ day, reported }) =>
    [day, reported.get(day) ?? day].some((one) => isNear(one, today)),
  );
  if (employeeId) return near[0] ? asReported(near[0].day) : today;
  const first = withoutRun?.find((day) => isNear(day, today));
  const nearer = next.filter(({ day, last }) => isNearer(day, last, today));
  const payday =
    missed[0] ??
    mostUsual(near.filter(({ day }) => !first || day <= first)) ??
    first ??
    (nearer.length > staff.length / 2 ? mostUsual(nearer) : undefined);
  return payday ? asReported(payday) : today;
}

/** The first payday that comes for anybody still employed then, if it is after this one and the wizard accepts it. */
export function paydayAfter(
  employees: readonly Facts[],
  rates: TaxYearRates,
  payday: Day,
): Day | undefined {
  const habits = habitsOf(employees, payday);
  const next = employees.flatMap((facts) => {
    const freq = normaliseFreq(facts.payrollType);
    const due = freq && nextPaydayOf(lastPaydaysOf(facts, habits), freq, payday);
    return due && isEmployedOn(facts, due.payday) ? reportedDate(due, freq) : [];
  });
  const [first] = next.toSorted();
  return first && first > payday && first <= paydayRange(employees, rates).end ? first : undefined;
}

/** A payday that the employer may rather mean than the chosen one, or the chosen one itself, to be kept. */
export type BetterPayday =
  /** It is still to come, in an earlier pay period. Once there is a run on the chosen date, it can't be paid any more. */
  | { reason: "skipped"; day: Day }
  /** No run was made for it, and one on the chosen date takes the pay period of the payday after it. */
  | { reason: "missed"; day: Day; next: Day }
  /** The chosen date comes early for it, before Christmas, a weekend or bank holiday. HMRC wants the usual date. */
  | { reason: "early"; day: Day }
  /** The chosen payday was missed. Pay counts as paid when it was due (ITEPA 2003, section 686), so the date stays. */
  | { reason: "late"; day: Day }
  /** The chosen payday was missed, perhaps because nobody had worked, and this one follows. */
  | { reason: "unpaid"; day: Day };

/** `paid` are the paydays here. After a move, the other software's last one tells the first. */
function skippedPayday(
  facts: Facts,
  freq: PayFrequency,
  paid: readonly Day[],
  { chosen, today }: { chosen: Day; today: Day },
): BetterPayday | null {
  const elsewhere = openingPaymentFor(facts, chosen)?.paymentDate;
  const next = nextPaydayOf(paid.length === 0 && elsewhere ? [elsewhere] : paid, freq, today);
  const day = next && reportedDate(next, freq);
  const isSkipped =
    day && day >= today && day >= taxYearOf(chosen).start && day < periodRange(chosen, freq).start;
  return isSkipped ? { reason: "skipped", day } : null;
}

function missedPayday(facts: Facts, chosen: Day): BetterPayday | null {
  const between = betweenPaydays(facts, chosen);
  return between && { reason: "missed", day: between.missed, next: between.next };
}

function betterPaydayOf(
  facts: Facts,
  habits: Habits,
  chosen: Day,
  { today, isOwedPay }: { today: Day; isOwedPay: boolean },
): BetterPayday | null {
  const freq = normaliseFreq(facts.payrollType);
  const paid = lastPaydaysOf(facts, habits);
  const paydays = paid.filter((day) => day < chosen);
  // This payday or the one after it has its run already.
  if (!freq || paid.some((day) => day >= chosen)) return null;
  const due = nextPaydayOf(paydays, freq, chosen);
  const earlier =
    skippedPayday(facts, freq, paydays, { chosen, today }) ??
    (due && due.payday < chosen ? missedPayday(facts, chosen) : null);
  // After a payment with a later date, also of a bonus, nobody can be paid for an earlier day.
  if (earlier) return laterPaymentDate(facts, earlier.day) ? null : earlier;
  if (!due || due.payday < chosen) return null;
  const isMissed = due.payday === chosen && chosen < today;
  if (isMissed && !isOwedPay && today > periodRange(chosen, freq).end) {
    const [next] = paydaysWithoutRun([...paydays, chosen], freq, addDays(today, DAYS_AHEAD));
    if (next) return { reason: "unpaid", day: next };
  }
  const isForChristmas =
    due.usual > chosen &&
    isPaidForChristmas(chosen) &&
    due.usual.slice(0, 7) === chosen.slice(0, 7);
  const isEarly = isForChristmas || isEarlyFor(due.usual, chosen);
  // Weekly paydays are reported as they come. After a single payday on the 30th, the usual one can be the month's end.
  if (isEarly && freq === "M1" && paydays.length > 1) return { reason: "early", day: due.usual };
  return isMissed ? { reason: "late", day: chosen } : null;
}

/** The better payday for more than half of the people in the run, or of all employees before any is chosen. */
export function betterPayday(
  employees: readonly Facts[],
  chosen: readonly Facts[],
  payday: Day,
  today = payday,
): BetterPayday | null {
  // A run that waits to be made again has its own “Go on”. A new one on its payday would pay nobody.
  const isPayable = (one: Facts) => isEmployedOn(one, payday) && !keptPayday(one, payday);
  const staff = chosen.length > 0 ? chosen : employees.filter(isPayable);
  const habits = habitsOf(staff, payday);
  const run = { today, isOwedPay: chosen.length > 0 };
  const better = staff.flatMap((facts) => betterPaydayOf(facts, habits, payday, run) ?? []);
  const day = mostUsual(better);
  const same = better.filter((one) => one.day === day);
  return same.length > staff.length / 2 ? (same[0] ?? null) : null;
}
