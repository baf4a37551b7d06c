/** Who is due on the payday and could be paid, but isn't ticked: a name is easily missed in a list. */
import type { Day, PayFrequency } from "@quorvex/contracts/payPeriod";
import { addDays, toYmd } from "@quorvex/rules/calendar/days";
import { normaliseFreq } from "@quorvex/rules/calendar/payPeriods";
import { isRolledUp } from "@quorvex/rules/holiday/rolledUpPay";
import { saidNoHours } from "../payment/daysPaid.ts";
import { hasBasicPayOn } from "../payment/payTimes.ts";
import {
  type Facts,
  newRow,
  ordinaryPayrolls,
  paydayPayrolls,
  type RunRow,
} from "../payment/runRow.ts";
import { type WorkedRow, workRow } from "../payment/workRow.ts";
import type { Candidate } from "../run/selection.ts";
import type { T } from "../texts.ts";
import { endedLeaveOf } from "../warnings/leave.ts";
import { isCalculated } from "../warnings/warning.ts";
import type { LeftOut } from "./leftOut.ts";
import { isDue, type PaidRun } from "./notPayable.ts";

/** So many paydays show who is usually paid together. */
const RECENT = 3;
/** Hours can well be none now and then, and a quarter of a year shows that. December's payday can come before Christmas. */
const REGULAR_SINCE_DAYS = 105;

interface Paid {
  freq: PayFrequency | null;
  /** The last ones. */
  paydays: readonly Day[];
}

const allPaydays = (facts: Facts) => paydayPayrolls(facts).map(({ paymentDate }) => paymentDate);

/** The last paydays, or all since a day. */
function paidLately(facts: Facts, since?: Day): Paid {
  const all = allPaydays(facts);
  const paydays = since ? all.filter((day) => day >= since) : all.slice(-RECENT);
  return { freq: normaliseFreq(facts.payrollType), paydays };
}

function isDueOn({ facts, flags }: Pick<Candidate, "facts" | "flags">, run: PaidRun): boolean {
  return !flags.hasOpenPayrollThisPeriod && isDue(facts, run);
}

/**
 * Whether somebody is usually paid together with the people in the run. Hours can well be none, so whoever is paid by the hour has
 * to have been paid each time, and often enough unless the record has usual hours.
 */
function isUsuallyAmong(colleagues: readonly Paid[], facts: Facts, from?: Day): boolean {
  const own = paidLately(facts, from);
  if (from && own.paydays.length < RECENT && !facts.hoursTotal) return false;
  // Whoever was paid in summer only is no starter.
  if (own.paydays.length === 0) return !from || paydayPayrolls(facts).length === 0;
  const startedOn = toYmd(facts.dateStarted) ?? "";
  const wasPaidOn = (day: Day) => own.paydays.includes(day);
  return colleagues.some(({ freq, paydays }) => {
    const since = paydays.filter((day) => day >= startedOn);
    const isEachTime = facts.salaryType !== "hourly" || since.every(wasPaidOn);
    return freq === own.freq && since.some(wasPaidOn) && isEachTime;
  });
}

/** Many people have the same paydays. */
function paydaysOf(people: readonly Facts[], from?: Day): Paid[] {
  const paid = people.map((facts) => paidLately(facts, from));
  return [...new Map(paid.map((one) => [JSON.stringify(one), one])).values()];
}

/**
 * Statutory pay can end before the leave does: then only the employer knows whether somebody is back. Without a director's NI
 * method, for example, there are no figures yet, and the pay run asks for it only once they are ticked.
 */
function isOwedPay(worked: WorkedRow): boolean {
  if (!isCalculated(worked)) {
    const { facts, basis } = worked;
    const hasUsualPay = facts?.salaryType !== "hourly" || Boolean(facts.hoursTotal);
    return facts !== undefined && hasUsualPay && hasBasicPayOn(facts, basis.paymentDate);
  }
  return (
    worked.summary.netSalary > 0 &&
    (worked.summary.statutoryLines.length > 0 || endedLeaveOf(worked) === null)
  );
}

/** Whether somebody is due on the payday, is owed pay, and is usually paid together with the people in the run. */
export function dueWith(
  people: readonly Facts[],
  run: PaidRun,
  calculator: (row: RunRow) => WorkedRow,
): (candidate: Candidate) => boolean {
  const colleagues = paydaysOf(people);
  return (candidate) =>
    isDueOn(candidate, run) &&
    isUsuallyAmong(colleagues, candidate.facts) &&
    isOwedPay(calculator(newRow(candidate.facts, run.paymentDate)));
}

/**
 * Two teams can have different paydays, which are the same ones now and then, as before a bank holiday. The last ones of somebody who
 * has been away for months tell theirs, unless all these people joined after them.
 */
function isOfOtherTeam(people: readonly Facts[]): (facts: Facts) => boolean {
  const paydays = new Set(people.flatMap(allPaydays));
  const [first] = [...paydays].toSorted();
  return (facts) => {
    const own = paidLately(facts).paydays.filter((day) => first !== undefined && day >= first);
    return own.filter((day) => paydays.has(day)).length * 2 < own.length;
  };
}

const hasNormalHours = ({ row }: WorkedRow) =>
  row.hourLines?.some(({ kind }) => kind === "normal") === true;

/** Of the hours that a payment has. Null if they usually come by file, and this file has none for them. */
function lastDayPaid(worked: WorkedRow, payday: Day): Day | null {
  if (hasNormalHours(worked)) return worked.row.hoursPeriod?.end ?? payday;
  const last = worked.facts && ordinaryPayrolls(worked.facts).at(-1);
  return last?.workingHours && !last.timesheetImportId ? payday : null;
}

/**
 * The last day whose hours the run pays, by pay frequency. With a week in hand, whoever began after it has their first hours in the
 * next file. Without known days it is the payday.
 */
function lastDaysPaid(worked: readonly WorkedRow[], payday: Day) {
  const days = new Map<PayFrequency | null, Day>();
  for (const one of worked) {
    const freq = normaliseFreq(one.facts?.payrollType);
    const day = lastDayPaid(one, payday);
    if (day !== null && day > (days.get(freq) ?? "")) days.set(freq, day);
  }
  return days;
}

export function notTicked(
  candidates: readonly Candidate[],
  worked: readonly WorkedRow[],
  run: PaidRun,
  t: T,
): LeftOut[] {
  const basis = worked[0]?.basis;
  if (!basis) return [];
  const inRun = worked.flatMap(({ facts }) => facts ?? []);
  // A file or the phone says who has worked, unless the file has nothing but extras.
  const areHoursGiven =
    (basis.context?.hoursFiles.length && worked.some(hasNormalHours)) ||
    (basis.entered?.size ?? 0) > 0;
  const from = addDays(run.paymentDate, -REGULAR_SINCE_DAYS);
  const regulars = paydaysOf(inRun, from);
  const calculator = (row: RunRow) => workRow(row, basis);
  const isOwed = (facts: Facts) => isOwedPay(calculator(newRow(facts, run.paymentDate)));
  const lastDays = lastDaysPaid(worked, run.paymentDate);
  const isForNextFile = ({ dateStarted, payrollType }: Facts) =>
    (toYmd(dateStarted) ?? "") > (lastDays.get(normaliseFreq(payrollType)) ?? run.paymentDate);
  /** The record often has no usual hours then. */
  const lacksHours = ({ facts }: Candidate) =>
    !isForNextFile(facts) &&
    isUsuallyAmong(regulars, facts, from) &&
    !saidNoHours(facts, basis) &&
    (hasBasicPayOn(facts, run.paymentDate) || isOwed(facts));
  const isForgotten = dueWith(inRun, run, calculator);
  const isOfOthers = isOfOtherTeam(inRun);
  /** Leave, sickness and planned holidays are paid without hours, so no file has them, however many paydays have left them out. */
  function isAway({ facts }: Candidate): boolean {
    if (isOfOthers(facts)) return false;
    const { summary, plannedHoliday } = calculator(newRow(facts, run.paymentDate));
    const hasHolidayPay = plannedHoliday?.inPeriod && !isRolledUp(facts);
    return Boolean(summary?.sspPeriod || summary?.statutoryLines.length || hasHolidayPay);
  }

  const due = candidates.filter((one) => isDueOn(one, run));
  const isByHours = ({ facts }: Candidate) =>
    facts.salaryType === "hourly" && (areHoursGiven || !facts.hoursTotal);
  const forgotten = due.filter((one) => isAway(one) || (!isByHours(one) && isForgotten(one)));
  const withoutHours = due.filter(
    (one) => !forgotten.includes(one) && isByHours(one) && lacksHours(one),
  );
  return [
    ...forgotten.map(({ id, name }) => ({
      id,
      name,
      advice: t("leftOut.notTicked"),
      canAdd: true,
    })),
    ...withoutHours.map(({ id, name }) => ({ id, name, advice: t("leftOut.noHours") })),
  ];
}
