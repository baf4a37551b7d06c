/** Who is due on the payday, but something comes before their payment, such as a starter's tax code or a rejected pay run. */
import type { Day, PayFrequency } from "@quorvex/contracts/payPeriod";
import { nextDay, toYmd } from "@quorvex/rules/calendar/days";
import { normaliseFreq, periodRange } from "@quorvex/rules/calendar/payPeriods";
import { openingBlocksPayday } from "@quorvex/rules/employment/openingYtd";
import { firstPeriodBlock } from "@quorvex/rules/employment/payFrequencyChange";
import { palOnly } from "@quorvex/rules/pay/guards/runEligibility";
import { takenBy } from "@quorvex/rules/pay/guards/takenPeriod";
import { employedDays } from "@quorvex/rules/pay/payment/employedDays";
import { blockingNote, rejectedAdvice } from "../payment/blockingNote.ts";
import { payTimesOf } from "../payment/payTimes.ts";
import { replacedOn } from "../payment/rejectedPayments.ts";
import { type Facts, ordinaryPayrolls } from "../payment/runRow.ts";
import type { Candidate } from "../run/selection.ts";
import type { T } from "../texts.ts";
import { tooSoonAfter } from "../warnings/earlierPayments.ts";
import type { LeftOut } from "./leftOut.ts";

export interface PaidRun {
  paymentDate: Day;
  /** How often the people in the run are paid. */
  frequencies: readonly PayFrequency[];
}

export function isDue(facts: Facts, { paymentDate, frequencies }: PaidRun): boolean {
  const freq = normaliseFreq(facts.payrollType);
  const startedOn = toYmd(facts.dateStarted) ?? paymentDate;
  if (palOnly(facts) || startedOn > paymentDate || frequencies.length === 0) return false;
  const payday = { start: paymentDate, end: paymentDate };
  const times = freq ? payTimesOf(paymentDate, facts) : [payday];
  return (
    times.some((time) => employedDays(facts, time).employed.length > 0) &&
    (freq === null || frequencies.includes(freq)) &&
    !takenBy(facts, paymentDate) &&
    !openingBlocksPayday(facts, paymentDate) &&
    !firstPeriodBlock(facts, paymentDate) &&
    !tooSoonAfter(facts, paymentDate, frequencies)
  );
}

function whyNotPayable(
  { facts, flags }: Candidate,
  { paymentDate }: PaidRun,
  t: T,
): Pick<LeftOut, "advice" | "field"> | null {
  const note = blockingNote(flags, t);
  if (note) return { advice: note.why, field: note.field };
  // They can be paid anew, but the rejected run has what was entered for them.
  const rejected = replacedOn(facts, paymentDate);
  return rejected && !rejected.isOvertaken ? { advice: rejectedAdvice(rejected, t) } : null;
}

/** The last period at the earlier pay frequency, if the new one starts after the payday. */
function lastBeforeChange({ facts, extraOffer }: Candidate) {
  const isBetween = extraOffer?.reason === "changeBack";
  return isBetween ? ordinaryPayrolls(facts).at(-1)?.period : undefined;
}

/** True if a whole period of the earlier pay frequency has passed without pay. */
function isLeftBetween(candidate: Candidate, run: PaidRun): boolean {
  const freq = normaliseFreq(candidate.facts.payrollType);
  const last = lastBeforeChange(candidate);
  if (!freq || !last) return false;
  const next = periodRange(nextDay(last.end), last.freq);
  const isPassed =
    next.end <= run.paymentDate && employedDays(candidate.facts, next).employed.length > 0;
  return isPassed && run.frequencies.includes(freq);
}

/** True if this would still be a payday of theirs at the earlier pay frequency: it has the hours of a file for them. */
export function isDueAtEarlierFrequency(candidate: Candidate, run: PaidRun): boolean {
  const last = lastBeforeChange(candidate);
  return Boolean(last && last.end < run.paymentDate && run.frequencies.includes(last.freq));
}

export function notPayable(candidates: readonly Candidate[], run: PaidRun, t: T): LeftOut[] {
  return candidates.flatMap((candidate) => {
    const { id, name, facts } = candidate;
    if (isLeftBetween(candidate, run))
      return { id, name, advice: t("createPayrollModal.extra.why.changeBack") };
    const why = whyNotPayable(candidate, run, t);
    return why && isDue(facts, run) ? { id, name, ...why } : [];
  });
}
