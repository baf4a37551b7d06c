/** Deadlines of pay runs: runs that are not sent, and runs that are not made yet. */
import type { Day, PayFrequency } from "@quorvex/contracts/payPeriod";
import { lastBankingDay } from "../calendar/bankHolidays.ts";
import { addDays, daysBetween } from "../calendar/days.ts";
import {
  lateFrom,
  MISSED_PAYDAY_DAYS,
  nextPayday,
  paydaysWithoutRun,
  withDeclared,
} from "../calendar/payPeriodDue.ts";
import { FREQS } from "../calendar/payPeriods.ts";
import { taxMonth, taxMonthEnd } from "../calendar/taxCalendar.ts";
import { nextPaydayOf } from "../calendar/usualPaydays.ts";
import { taxYearStartOf, yearLabel } from "../rti/epsCalendar.ts";
import {
  type CompanyFacts,
  type Finding,
  hasCeasedBefore,
  type RunFacts,
  yearOf,
} from "./companyFacts.ts";
import { CRITICAL, INFO, STANDING_WARNING, type Urgency, WARNING } from "./ruleItem.ts";

const FPS_NOTICE_DAYS = 2;
/** HMRC charges no penalty for an FPS that arrives within three days of payday. */
const EASEMENT_DAYS = 3;
/** So long before a payday, its pay run is named in the bell and on the dashboard. */
export const SOON_DAYS = 3;
const SKIPPED_DAYS = 14;

function unsentRuns({ batches }: CompanyFacts): RunFacts[] {
  return batches.filter(({ status }) => status === "draft" || status === "ready");
}

/** The money has to leave by then: the payday itself can be a day on which no bank pays. */
const payBy = (payDate: Day) => lastBankingDay(payDate);

/** Also on the last working day before: over a weekend nobody reads it. */
function fpsNoticeFrom(payDate: Day): Day {
  const workingDay = lastBankingDay(addDays(payBy(payDate), -1));
  const usual = addDays(payBy(payDate), -FPS_NOTICE_DAYS);
  return workingDay < usual ? workingDay : usual;
}

function lateStep(today: Day, payDate: Day) {
  const daysLate = daysBetween(payDate, today);
  if (daysLate <= 0) return { code: "fpsDueSoon", urgency: INFO } as const;
  return daysLate <= EASEMENT_DAYS
    ? ({ code: "fpsLate", urgency: WARNING } as const)
    : ({ code: "fpsLateEasement", urgency: CRITICAL } as const);
}

function chaseRun(today: Day, { _id, payDate, correction }: RunFacts): Finding[] {
  const item = { family: "fps.late", rest: _id } as const;
  if (correction) {
    // Its payday is last year's, so it is never late. The worker sends it when its source run is accepted.
    const { sourceAcceptedOn, taxYear } = correction;
    if (sourceAcceptedOn === null || today <= sourceAcceptedOn) return [];
    return [{ ...item, urgency: STANDING_WARNING, code: "correctionNotSent", params: { taxYear } }];
  }
  if (today < fpsNoticeFrom(payDate)) return [];
  return [{ ...item, ...lateStep(today, payDate), params: { payDate }, dueDate: payDate }];
}

/** A rejected run is left to its HMRC rejection notice. */
export function runsNotSent(facts: CompanyFacts): Finding[] {
  return unsentRuns(facts).flatMap((run) => chaseRun(facts.today, run));
}

const isDeclaredIn = (facts: CompanyFacts) => (payday: Day) =>
  yearOf(facts, taxYearStartOf(payday)).epsCover.includes(taxMonth(payday));

/**
 * The next usual payday of each regular pay frequency, unless the scheme has ceased by then. People may be paid before it, if
 * banks are closed.
 */
export function nextPaydays(facts: CompanyFacts): { freq: PayFrequency; payDate: Day }[] {
  return FREQS.flatMap((freq) => {
    const paydays = withDeclared(facts.paydays[freq] ?? [], freq, isDeclaredIn(facts));
    const payDate = nextPaydayOf(paydays, freq)?.usual ?? null;
    return payDate === null || hasCeasedBefore(facts, payDate) ? [] : [{ freq, payDate }];
  });
}

/** More urgent than a run that isn't sent: on the payday it is a warning, because nobody can be paid without one. */
function urgencyOfMissing(today: Day, payDate: Day, freq: PayFrequency, paydays: readonly Day[]) {
  const late = lateFrom(payDate, freq, paydays);
  // After a single payday the next one is a guess, which may be some days early.
  if (today < (paydays.length > 1 ? payBy(payDate) : late)) return INFO;
  return daysBetween(late, today) < EASEMENT_DAYS ? WARNING : CRITICAL;
}

interface MissingRun {
  payDate: Day;
  urgency: Urgency;
}

/** A missed payday is named until an EPS says that nobody was paid, or the company has evidently stopped paying. */
function missingRuns(facts: CompanyFacts, freq: PayFrequency): MissingRun[] {
  const { today } = facts;
  const paydays = facts.paydays[freq] ?? [];
  const until = addDays(today, SOON_DAYS);
  const due = paydaysWithoutRun(paydays, freq, until, isDeclaredIn(facts), today);
  if (due[0] && daysBetween(due[0], today) > MISSED_PAYDAY_DAYS) return [];
  return due.map((payDate) => ({
    payDate,
    urgency: urgencyOfMissing(today, payDate, freq, paydays),
  }));
}

/** When only the last payday is known, the one after it may have been skipped: it is named for two weeks. */
function missingAfterLast({ today, paydays }: CompanyFacts, freq: PayFrequency): MissingRun[] {
  const payDate = nextPayday(paydays[freq]?.[0], freq);
  if (payDate === null) return [];
  const daysLate = daysBetween(payDate, today);
  const isNamed = daysLate >= -SOON_DAYS && daysLate <= SKIPPED_DAYS;
  return isNamed ? [{ payDate, urgency: daysLate > 0 ? WARNING : INFO }] : [];
}

export function runsDue(facts: CompanyFacts): Finding[] {
  const missingOf = facts.isLastOnly ? missingAfterLast : missingRuns;
  return FREQS.flatMap((freq) =>
    missingOf(facts, freq)
      .filter(({ payDate }) => !hasCeasedBefore(facts, payDate))
      .map(({ payDate, urgency }): Finding => ({
        family: "payroll.due",
        rest: `${freq}:${payDate}`,
        urgency,
        code: "payrollRunDue",
        params: { payDate, freq },
        dueDate: payDate,
      })),
  );
}

/** An annual scheme pays on any day of one tax month. What is missing after that month is left to its EPS. */
export function annualRunDue(facts: CompanyFacts): Finding[] {
  const { today, company, paydays } = facts;
  const month = taxMonth(today);
  const year = taxYearStartOf(today);
  const { anyFpsMonths, epsCover } = yearOf(facts, year);
  const isSettled = [...anyFpsMonths, ...epsCover].includes(month);
  const hasStaff = Object.keys(paydays).length > 0;
  if (month !== company.annualPayMonth || !hasStaff || isSettled) return [];
  if (hasCeasedBefore(facts, today)) return [];
  const payDate = taxMonthEnd(year, month);
  return [
    {
      family: "payroll.due",
      rest: `MA:${payDate}`,
      urgency: today < addDays(payBy(payDate), -SOON_DAYS) ? INFO : WARNING,
      code: "payrollRunDue",
      params: { payDate, freq: "MA" },
      dueDate: payDate,
    },
  ];
}

/** One prompt a tax year, naming its last unsent run. */
export function finalPrompts(facts: CompanyFacts): Finding[] {
  const paydays = unsentRuns(facts)
    .filter(({ payDate, correction }) => !correction && taxMonth(payDate) === 12)
    .map(({ payDate }) => payDate);
  const lastByYear = new Map(paydays.toSorted().map((day) => [taxYearStartOf(day), day]));
  return [...lastByYear]
    .filter(([year]) => !yearOf(facts, year).finalSent)
    .map(([year, payDate]) => ({
      family: "final.prompt",
      rest: year,
      urgency: INFO,
      code: "finalPrompt",
      params: { taxYear: yearLabel(year), payDate },
    }));
}
