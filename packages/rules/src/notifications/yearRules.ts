/** Deadlines at the end of a tax year and tasks at the start of the next. */
import { addDays, daysBetween } from "../calendar/days.ts";
import { isExtraPeriod, WEEKS_IN_PERIOD } from "../calendar/payPeriods.ts";
import { taxMonth, taxYearOf } from "../calendar/taxCalendar.ts";
import { epsDueDate, taxYearStartOf, yearLabel } from "../rti/epsCalendar.ts";
import { isPaidAgain } from "../rti/schemeCeased.ts";
import {
  type CompanyFacts,
  type Finding,
  hasCeasedBefore,
  isInFirstQuarter,
  wasPaidIn,
  yearOf,
} from "./companyFacts.ts";
import type { EpsMonth } from "./monthRules.ts";
import { nextPaydays } from "./payRunRules.ts";
import { CRITICAL, INFO, WARNING } from "./ruleItem.ts";

/**
 * Counted from the ceased date itself: day 29 still gives a warning, day 30 is critical.
 */
const CEASED_CRITICAL_DAYS = 30;

/** Days are "MM-DD" in the calendar year in which the tax year ended. */
const YEAR_END_RETURNS = [
  { family: "p60", code: "p60Due", from: "04-06", warnFrom: "05-24", due: "05-31" },
  { family: "p11d", code: "p11dDue", from: "06-01", warnFrom: "06-29", due: "07-06" },
  { family: "class1a", code: "class1aDue", from: "07-07", warnFrom: "07-15", due: "07-22" },
] as const;

/**
 * `months` is expected to come from `epsMonthsOf`, which looks at last year only during the first
 * quarter. Later the list has no "final" reason for that year, so an unsent final submission is
 * named here instead.
 */
export function lastYearsFinalMissing(facts: CompanyFacts, months: readonly EpsMonth[]): Finding[] {
  const year = taxYearStartOf(facts.today) - 1;
  // "final" only ever joins another reason for month 12. If that month needs no EPS of its own,
  // nothing there asks for the final one and this item has to.
  const isOnEpsItem = months.some(
    (month) => month.year === year && month.reasons.includes("final"),
  );
  if (!wasPaidIn(facts, year) || yearOf(facts, year).finalSent || isOnEpsItem) return [];
  const due = epsDueDate(year, 12);
  // The due day itself is still in time.
  const step =
    facts.today <= due
      ? ({ code: "finalMissing", urgency: WARNING } as const)
      : ({ code: "finalMissingLate", urgency: CRITICAL } as const);
  const params = { taxYear: yearLabel(year), due };
  return [{ family: "final.missing", rest: year, ...step, params, dueDate: due }];
}

export function ceasedFinalMissing(facts: CompanyFacts): Finding[] {
  const date = facts.company.ceasedDate;
  const year = taxYearStartOf(facts.today);
  // A ceased date in an earlier tax year is not handled here; `lastYearsFinalMissing` looks at the
  // year before this one.
  if (!date || taxYearStartOf(date) !== year || yearOf(facts, year).finalSent) return [];
  if (isPaidAgain(date, facts.today, facts.paidOn)) return [];
  return [
    {
      family: "final.missing",
      rest: year,
      urgency: daysBetween(date, facts.today) < CEASED_CRITICAL_DAYS ? WARNING : CRITICAL,
      code: "finalMissingCeased",
      params: { taxYear: yearLabel(year), date },
    },
  ];
}

export function newYearTasks(facts: CompanyFacts): Finding[] {
  const { startYear, start, label } = taxYearOf(facts.today);
  if (!isInFirstQuarter(facts.today, startYear) || hasCeasedBefore(facts, start, facts.today))
    return [];
  const [before, year] = [yearOf(facts, startYear - 1), yearOf(facts, startYear)];
  // Each row is a family, a code and whether the task is still open. A finished task drops out by
  // itself: the codes task goes with the first FPS month of the new year.
  const tasks = [
    ["newyear.codes", "newYearCodes", year.anyFpsMonths.length === 0],
    ["ea.claim", "eaClaimReminder", before.eaClaimed && !year.eaClaimed],
    ["settings.newyear", "rtiSettingsNewYear", !year.serSet],
  ] as const;
  const common = { rest: startYear, urgency: INFO, params: { taxYear: label } };
  return tasks.flatMap(([family, code, isOpen]) => (isOpen ? [{ family, code, ...common }] : []));
}

export function yearEndReturns(facts: CompanyFacts): Finding[] {
  // On 10 June 2025 the current year starts in 2025, so `year` is 2024 and `inYear("07-06")` gives
  // 2025-07-06.
  const year = taxYearStartOf(facts.today) - 1;
  const inYear = (monthAndDate: string) => `${year + 1}-${monthAndDate}`;
  if (!wasPaidIn(facts, year) || hasCeasedBefore(facts, inYear("04-05"))) return [];
  const { today } = facts;
  // Days compare as text because they are all YYYY-MM-DD. The three windows don't overlap, so at
  // most one return is named at a time, and it disappears the day after it is due.
  return YEAR_END_RETURNS.filter(
    ({ family, from, due }) =>
      today >= inYear(from) &&
      today <= inYear(due) &&
      (family === "p60" || yearOf(facts, year).hasBenefits),
  ).map(({ family, code, warnFrom, due }) => ({
    family,
    rest: year,
    urgency: today < inYear(warnFrom) ? INFO : WARNING,
    code,
    params: { taxYear: yearLabel(year), due: inYear(due) },
    dueDate: inYear(due),
  }));
}

/** In tax month 1: each weekly pattern whose last payday of the year falls in week 53, 54 or 56. */
export function extraPaydays(facts: CompanyFacts): Finding[] {
  if (taxMonth(facts.today) !== 1) return [];
  const { startYear, end, label } = taxYearOf(facts.today);
  return nextPaydays(facts).flatMap(({ freq, payDate: next }): Finding[] => {
    const weeks = WEEKS_IN_PERIOD[freq];
    if (weeks === undefined) return [];
    const periodDays = 7 * weeks;
    // Whole periods are added up to the last payday within the tax year. A weekly payday on
    // 2025-04-06 is 364 days before 2026-04-05, so 52 steps reach that very day, which is in week
    // 53. Starting from 2025-04-20 takes 50 steps and ends on the same day.
    const payDate = addDays(next, Math.floor(daysBetween(next, end) / periodDays) * periodDays);
    if (!isExtraPeriod(payDate, freq)) return [];
    const params = { taxYear: label, freq, payDate };
    // The frequency is in the key so that two patterns in one company keep separate items.
    const rest = `${startYear}:${freq}`;
    return [{ family: "year.week53", rest, urgency: INFO, code: "extraWeekPayday", params }];
  });
}
