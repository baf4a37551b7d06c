/** Who is due on the payday, and can't be paid, such as a starter without a tax code. "Select all" leaves them out. */
import type { Day, PayFrequency } from "@quorvex/contracts/payPeriod";
import { toYmd } from "@quorvex/rules/calendar/days";
import { normaliseFreq } from "@quorvex/rules/calendar/payPeriods";
import { openingBlocksPayday } from "@quorvex/rules/employment/openingYtd";
import { firstPeriodBlock } from "@quorvex/rules/employment/payFrequencyChange";
import { palOnly } from "@quorvex/rules/pay/guards/runEligibility";
import { takenBy } from "@quorvex/rules/pay/guards/takenPeriod";
import { employedDays } from "@quorvex/rules/pay/payment/employedDays";
import { blockingNote } from "../payment/blockingNote.ts";
import { payTimesOf } from "../payment/payTimes.ts";
import type { Facts } from "../payment/runRow.ts";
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

export function notPayable(candidates: readonly Candidate[], run: PaidRun, t: T): LeftOut[] {
  return candidates.flatMap(({ id, name, facts, flags }) => {
    const note = blockingNote(flags, t);
    return note && isDue(facts, run) ? { id, name, advice: note.why } : [];
  });
}
