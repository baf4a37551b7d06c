/** Warnings about what was paid before: a rejected run, missed periods, and a payday that comes too soon. */
import type { Day, DayRange, PayFrequency } from "@quorvex/contracts/payPeriod";
import { lastBankingDay } from "@quorvex/rules/calendar/bankHolidays";
import { addDays, daysBetween } from "@quorvex/rules/calendar/days";
import { leavingDayOf } from "@quorvex/rules/calendar/leavingDay";
import { addYearsMonths } from "@quorvex/rules/calendar/monthSteps";
import { nearestPayday, nextPayday } from "@quorvex/rules/calendar/payPeriodDue";
import {
  MONTHS_IN_PERIOD,
  normaliseFreq,
  WEEKS_IN_PERIOD,
} from "@quorvex/rules/calendar/payPeriods";
import { taxYearOf } from "@quorvex/rules/calendar/taxCalendar";
import { RECENT_PAYDAYS } from "@quorvex/rules/calendar/usualPaydays";
import { sumPounds, toPenny } from "@quorvex/rules/money/pounds";
import { lastPaidWithOpening } from "@quorvex/rules/employment/openingYtd";
import { employedDays, isOnLeave, isSickWithoutPay } from "@quorvex/rules/pay/payment/employedDays";
import { directorSettlement } from "@quorvex/rules/pay/directorSettlement";
import { ADDITIONAL_FIELD_KEYS } from "@quorvex/rules/pay/salaryInputs";
import { formatDate } from "../../../shared/formats/dates.ts";
import { formatMoney } from "../../../shared/formats/money.ts";
import { rejectedNote } from "../payment/blockingNote.ts";
import { coverageOfRow } from "../payment/coverage.ts";
import { paidOnTopOnly } from "../payment/onTopOnly.ts";
import { MOST_DAYS_EARLY, type Staff, staffOf } from "../payment/openPayday.ts";
import { hasHoursOfMissed } from "../payment/owedHours.ts";
import { payTimesOf, REPLACING } from "../payment/payTimes.ts";
import { isReplacedOn, rejectedBefore, replacedOn } from "../payment/rejectedPayments.ts";
import {
  carriedFields,
  type Earlier,
  type Facts,
  hadBasicPay,
  lastPeriodBefore,
  ordinaryPayrolls,
  paydayPayrolls,
} from "../payment/runRow.ts";
import { shortRange } from "../payment/shortRange.ts";
import type { T } from "../texts.ts";
import { onlyPaymentWarning } from "./basicPay.ts";
import { type CalculatedRow, EVERYWHERE, type Warnings, type WarningText } from "./warning.ts";

function netDifference(before: number, now: number, t: T) {
  const pounds = sumPounds([before, -now]);
  const amount = formatMoney(Math.abs(pounds));
  return {
    before: formatMoney(before),
    now: formatMoney(now),
    difference: t(pounds > 0 ? "warnings.moreThanNow" : "warnings.lessThanNow", { amount }),
  };
}

/** A rejected payment counts as unpaid, although the person may have the money. */
function rejectedWarning({ facts, summary, basis }: CalculatedRow, t: T): WarningText | null {
  const earlier = rejectedBefore(facts, basis.paymentDate);
  const toCount = earlier.find((one) => !isReplacedOn(one, facts, basis.paymentDate));
  if (toCount) {
    const { label, why } = rejectedNote(toCount, t);
    return { text: `${label}. ${why}` };
  }
  const replaced = replacedOn(facts, basis.paymentDate);
  if (!replaced) return null;
  const { paymentDate, netSalary = summary.netSalary } = replaced;
  if (paymentDate !== basis.paymentDate)
    return { text: t("warnings.rejectedThisPeriod", { date: formatDate(paymentDate) }) };
  if (toPenny(netSalary) === toPenny(summary.netSalary)) return null;
  const change = netDifference(netSalary, summary.netSalary, t);
  return {
    text: t("warnings.rejectedPayday", change),
    parts: { detail: t("warnings.newPayOf", change), advice: t("warnings.rejectedPaydayOfMany") },
  };
}

/** From the payday on, people can have the money of the run that was made again. */
function netBeforeWarning({ row, summary, basis }: CalculatedRow, t: T): WarningText | null {
  const { amount, payday } = row.netBefore ?? {};
  if (amount === undefined || !payday || payday > basis.today) return null;
  if (toPenny(amount) === toPenny(summary.netSalary)) return null;
  const change = netDifference(amount, summary.netSalary, t);
  return {
    text: t("warnings.netBefore", change),
    parts: { detail: t("warnings.newPayOf", change), advice: t("warnings.netBeforeOfMany") },
  };
}

/** The next payment can settle the money that people had before the run of the last payday was made again. */
function netToSettleWarning({ facts, payment, basis }: CalculatedRow, t: T): WarningText | null {
  const before = facts.recentPayrolls.filter((paid) => paid.paymentDate < basis.paymentDate);
  const lastPayday = before.findLastIndex(({ supplementary }) => !supplementary);
  const recent = before.slice(Math.max(0, lastPayday));
  const madeAgain = recent.find(({ netChange }) => netChange);
  if (!madeAgain?.netChange) return null;
  const pounds = Math.abs(madeAgain.netChange);
  const [name, list] =
    madeAgain.netChange < 0
      ? (["netToTakeOff", "fromNetPay"] as const)
      : (["netToAdd", "nonTaxOrNIC"] as const);
  const since = [...recent.filter((paid) => paid !== madeAgain), payment.payroll.payment];
  const lines = since.flatMap(({ adjustments }) => adjustments?.[list] ?? []);
  if (lines.some(({ amount }) => toPenny(amount) === pounds)) return null;
  const date = formatDate(madeAgain.paymentDate);
  const said = { date, amount: formatMoney(pounds) };
  const netPay = { amount: madeAgain.netChange, label: t("warnings.netPayOf", { date }) };
  return {
    text: t(`warnings.${name}`, said),
    parts: { detail: said.amount, advice: t(`warnings.${name}OfMany`, said) },
    advice: { about: `netToSettle ${madeAgain.paymentDate} ${pounds}`, changes: [{ netPay }] },
  };
}

/**
 * Two people can enter the same bonus: one on the payday, and the other in an extra payment before or after it. A bonus that comes with
 * each salary is none of these.
 */
function sameExtraWarning({ row, facts, summary, basis }: CalculatedRow, t: T): WarningText[] {
  const before = facts.recentPayrolls.filter((paid) => paid.paymentDate <= basis.paymentDate);
  const lastPayday = before.findLastIndex(({ supplementary }) => !supplementary);
  const isAlone = summary.basicPay === 0 && summary.statutoryLines.length === 0;
  const others = before.slice(Math.max(0, lastPayday)).filter((paid) => {
    const wasAlone = !hadBasicPay(paid) && !paid.statutoryPaid;
    // `paidSameDay` asks about two extra payments on one day.
    const isExtra =
      paid.paymentDate === basis.paymentDate
        ? row.supplementary !== paid.supplementary
        : row.supplementary || paid.supplementary;
    return isExtra && (isAlone || wasAlone);
  });
  const imported: readonly string[] = carriedFields(row.hourLines);
  return ADDITIONAL_FIELD_KEYS.flatMap((field) => {
    const amount = row[field];
    const same = others.find(({ additions }) => amount && additions?.[field] === amount);
    if (!amount || !same) return [];
    const date = formatDate(same.paymentDate);
    const said = { name: t(`fields.${field}`), amount: formatMoney(amount), date };
    const changes = imported.includes(field) ? [] : [{ removed: { field, amount } }];
    const about = `sameExtra ${field} ${amount} ${same.paymentDate}`;
    return { text: t("warnings.sameExtra", said), advice: { about, changes } };
  });
}

/** The last week of a tax year can be a day or two, which are seldom paid by themselves. */
const SHORT_WEEK_DAYS = 6;

/** One gap between the last paydays can be a payday that was forgotten, too. With two, the work comes and goes. */
const GAPS_OF_IRREGULAR_WORK = 2;

/**
 * Somebody on a salary is seldom unpaid for a whole period. The hours of others can well be none, unless nobody was paid since
 * their last ones.
 */
function isPayExpected({ row, facts, basis }: CalculatedRow): boolean {
  if (row.salaryType === "fixed") return true;
  const paid = ordinaryPayrolls(facts).flatMap((one) =>
    one.period && one.period.end < basis.paymentDate && hadBasicPay(one)
      ? { ...one.period, coveredFrom: (one.payment.coveredRange ?? one.period).start }
      : [],
  );
  const last = paid.at(-1);
  if (!last || last.start !== basis.context?.lastPaidPeriods[last.freq]) return false;
  const gaps = paid.slice(-RECENT_PAYDAYS).filter(({ coveredFrom }, index, recent) => {
    const before = recent[index - 1];
    return before && daysBetween(before.end, coveredFrom) > SHORT_WEEK_DAYS + 1;
  });
  return gaps.length < GAPS_OF_IRREGULAR_WORK;
}

/**
 * True if somebody may have worked in the time of a missed payment. The statutory pay of a leave or a sickness is in the next one by
 * itself.
 */
function mayHaveWorked(facts: Facts, { start, end }: DayRange): boolean {
  // Its payment could have been for the time before, too.
  const earliest = payTimesOf(start, facts).at(-1)?.start ?? start;
  const { employed } = employedDays(facts, { start: earliest, end });
  return employed.some((day) => !isOnLeave(day, facts, REPLACING) && !isSickWithoutPay(day, facts));
}

/** The time since the last paid period, up to the end of the last tax year. */
function missedLastYear(facts: Facts, payday: Day): DayRange | null {
  const last = lastPeriodBefore(facts, payday);
  return last && { start: addDays(last.end, 1), end: addDays(taxYearOf(payday).start, -1) };
}

/** Without pay, a director can be in the year's last run only because it settles their National Insurance. */
function onlySettlesYear({ facts, payment, summary, basis }: CalculatedRow): boolean {
  const settlement = summary.grossSalaryForTax
    ? null
    : directorSettlement(facts, payment, basis.rates);
  return settlement?.isSettled === true;
}

/** A payment can cover this year's missed periods, but never last year's. */
function missedWarning(worked: CalculatedRow, t: T): string[] {
  const { row, facts, usual, basis } = worked;
  const coverage = coverageOfRow(row, facts, basis.paymentDate);
  if (!coverage || !isPayExpected(worked) || onlySettlesYear(worked)) return [];
  if (rejectedBefore(facts, basis.paymentDate).length > 0) return [];
  const leavingDay = leavingDayOf(facts);
  const own = coverage.current;
  const missed = coverage.missed.filter(
    (one) =>
      (!leavingDay || one.start <= leavingDay) &&
      mayHaveWorked(facts, one) &&
      !(own && hasHoursOfMissed(worked, { missed: one, own })),
  );
  const [first, last] = [missed[0], missed.at(-1)];
  const named = basis.context?.missedPayday ?? "";
  const isNamed = missed.every(({ start, end }) => named >= start && named <= end);
  const isMissed = first && last && row.periodsCovered === 1 && !isNamed;
  const lastYear = missedLastYear(facts, basis.paymentDate);
  const isSettled =
    Boolean(row.closedYearArrears?.amount) || (lastYear && !mayHaveWorked(facts, lastYear));
  const count = isSettled ? 0 : coverage.priorYearMissed;
  // The salary may have been typed before the missed periods were added.
  const isTooLittle =
    row.salaryType === "fixed" &&
    row.periodsCovered > 1 &&
    !row.recordChanged &&
    (row.salary ?? 0) < usual.salary;
  const several = { count: row.periodsCovered, salary: formatMoney(usual.salary) };
  return [
    ...(isTooLittle ? [t("warnings.forSeveral", several)] : []),
    ...(isMissed
      ? [
          t(coverage.missedPayday ? "warnings.missedBetween" : "warnings.missed", {
            range: shortRange(first.start, last.end),
            date: formatDate(coverage.missedPayday),
          }),
        ]
      : []),
    ...(count > 0 ? [t("warnings.missedLastYear", { count })] : []),
  ];
}

/** "Select all" in a run for weekly staff ticks the monthly staff too, whose payday may come soon. */
const MOST_DAYS_EARLY_WITH_WEEKLY = 2;

/** Many employers pay December's salary before Christmas. */
const CHRISTMAS_PAYDAYS = { first: "12-15", last: "12-24" };

/** By the pay frequency alone. Null for pay without a schedule. */
function paydayAfter(last: Day, freq: PayFrequency): Day | null {
  const months = MONTHS_IN_PERIOD[freq];
  return months ? addYearsMonths(last, 0, months) : nextPayday(last, freq);
}

interface Run {
  paymentDate: Day;
  /** How often the people in the run are paid. */
  frequencies: readonly PayFrequency[];
}

/** True if the payday after the last one hasn't come yet. `paydays` are the last ones of this pay frequency. */
function isBeforeNext(
  last: Day,
  paydays: readonly Day[],
  freq: PayFrequency,
  { paymentDate, frequencies }: Run,
): boolean {
  const usual = nearestPayday(paymentDate, paydays, freq);
  // The money arrives on the same day, whichever date is reported.
  if (usual && lastBankingDay(usual) === lastBankingDay(paymentDate)) return false;
  const months = MONTHS_IN_PERIOD[freq];
  const isWithWeekly = months !== undefined && frequencies.some((one) => one in WEEKS_IN_PERIOD);
  const dayOfYear = paymentDate.slice(5);
  const isBeforeChristmas =
    dayOfYear >= CHRISTMAS_PAYDAYS.first && dayOfYear <= CHRISTMAS_PAYDAYS.last;
  // "Select all" in a run for monthly staff ticks the weekly staff too, who are paid early only for a bank holiday.
  const isWithMonthly =
    !months && !isBeforeChristmas && frequencies.some((one) => one in MONTHS_IN_PERIOD);
  const afterLast = paydayAfter(last, freq);
  // In a run for others the date isn't chosen for them, so their usual payday counts.
  const next = isWithWeekly || isWithMonthly ? (usual ?? afterLast) : afterLast;
  if (next === null || (months && isBeforeChristmas && !isWithWeekly)) return false;
  const mostDays = isWithWeekly ? MOST_DAYS_EARLY_WITH_WEEKLY : MOST_DAYS_EARLY;
  const daysEarly = Math.min(mostDays, Math.floor(daysBetween(last, next) / 3));
  const earliest = isWithMonthly ? lastBankingDay(next) : addDays(next, -daysEarly);
  return paymentDate < earliest;
}

/** Salaries that are paid from about the 15th on are for the month itself, so they are due soon after the last wages. */
const SOON_IN_A_MONTH = 0.3;
const SOON_IN_WEEKS = 0.5;

/**
 * The same after a change of pay frequency. The next payday is that of the colleagues who have the new frequency, but theirs can be
 * for a month that was still paid by the week: so soon after the last pay, a whole new one is too much in any case.
 */
function isBeforeFirst(
  facts: Facts,
  last: Day,
  freq: PayFrequency,
  { run, colleagues }: { run: Run; colleagues: readonly Day[] },
): boolean {
  const next = paydayAfter(last, freq);
  const soon = MONTHS_IN_PERIOD[freq] ? SOON_IN_A_MONTH : SOON_IN_WEEKS;
  if (next && daysBetween(last, run.paymentDate) <= soon * daysBetween(last, next)) return true;
  const firstDay = facts.payrollTypeHistory?.at(-1)?.effectiveFrom ?? last;
  const paydays = colleagues.filter((day) => day < firstDay);
  const lastPayday = paydays.at(-1);
  return lastPayday !== undefined && isBeforeNext(lastPayday, paydays, freq, run);
}

/**
 * The last payday, if the next one of this employee hasn't come yet. `frequencies` are those of the whole run, and `staff` tells
 * the paydays of a frequency that is new for the employee.
 */
export function tooSoonAfter(
  facts: Facts,
  paymentDate: Day,
  frequencies: readonly PayFrequency[] = [],
  staff?: Pick<Staff, "habits">,
): Day | null {
  const freq = normaliseFreq(facts.payrollType);
  // After a bonus by itself, the basic pay of its period can still be to come. Leave pay comes on a payday.
  const isPayday = ({ paymentDate: day, statutoryPaid }: Earlier) =>
    Boolean(statutoryPaid) || !paidOnTopOnly(facts, day);
  const paydays = paydayPayrolls(facts).filter(isPayday);
  const paidHere = paydays.at(-1) ?? null;
  const last = lastPaidWithOpening<{ paymentDate: Day }>(paidHere, facts, paymentDate)?.paymentDate;
  if (!freq || !last || last >= paymentDate) return null;
  const run = { paymentDate, frequencies };
  if (paidHere?.period && paidHere.period.freq !== freq) {
    const colleagues = staff?.habits.get(freq) ?? [];
    return isBeforeFirst(facts, last, freq, { run, colleagues }) ? last : null;
  }
  // The last payday may have made up for a missed one, and others may have been missed since.
  const ownPaydays = paydays.flatMap(({ paymentDate: day, period }) =>
    period && period.freq !== freq ? [] : day,
  );
  return isBeforeNext(last, ownPaydays, freq, run) ? last : null;
}

function tooSoonWarning(worked: CalculatedRow, t: T): string | null {
  const { row, facts, summary, basis } = worked;
  // Only a bonus, for example, may well be paid between the paydays.
  const isPeriodPay =
    summary.basicPay > 0 || summary.sspPeriod > 0 || summary.statutoryLines.length > 0;
  const last =
    isPeriodPay &&
    !row.supplementary &&
    // `onlyPayment` says more.
    !onlyPaymentWarning(worked, t) &&
    tooSoonAfter(
      facts,
      basis.paymentDate,
      basis.context?.frequencies,
      staffOf(basis.factsById, basis.paymentDate),
    );
  return last ? t("warnings.tooSoon", { date: formatDate(last) }) : null;
}

export const earlierPaymentWarnings = {
  rejected: { steps: EVERYWHERE, textOf: rejectedWarning },
  netBefore: { steps: EVERYWHERE, textOf: netBeforeWarning },
  netToSettle: { steps: EVERYWHERE, textOf: netToSettleWarning },
  missed: { steps: EVERYWHERE, textOf: missedWarning },
  tooSoon: { steps: EVERYWHERE, textOf: tooSoonWarning },
  sameExtra: { steps: EVERYWHERE, textOf: sameExtraWarning },
} satisfies Warnings;
