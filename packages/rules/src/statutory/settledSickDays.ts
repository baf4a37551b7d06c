/** What earlier payrolls did with the sick days, so that each day is settled once. */
import type { SickPayRecord } from "@quorvex/contracts/employee";
import type { Day } from "@quorvex/contracts/payPeriod";
import type { RecentPayroll } from "@quorvex/contracts/recentPayroll";
import type { SettledSickDay, SickDayOutcome } from "@quorvex/contracts/statutoryPay";
import { absencesFromRecord, isSickIn } from "./sickAbsences.ts";

/** The days for which a payroll paid sick pay. */
export function sickDaysPaidBy({ sickDays, olderSickPay }: RecentPayroll): Day[] {
  if (!sickDays) return olderSickPay?.paidDays ?? [];
  return sickDays.flatMap(({ day, outcome }) => (outcome === "paid" ? day : []));
}

export interface SettledDays {
  /** No payment looks at them again. */
  settled: ReadonlySet<Day>;
  /** They were taken off a salary, also if their sick pay is still open, or the clerk was told to do so. */
  taken: ReadonlySet<Day>;
  /** The clerk was told that they aren't sick days any more, and may have corrected their pay. */
  removed: ReadonlySet<Day>;
}

export function settledDays(payrolls: readonly RecentPayroll[]): SettledDays {
  const known = payrolls.flatMap(({ sickDays = [] }) => sickDays);
  const settled = known.flatMap(({ day, outcome }) => (outcome === "open" ? [] : day));
  const taken = known.flatMap(({ day, outcome, takenPence }) =>
    takenPence === undefined && outcome !== "named" ? [] : day,
  );
  // An older desktop leaves a day open that came back.
  const ended = known.filter(({ outcome }) => outcome !== "open");
  const last = new Map(ended.map(({ day, outcome }) => [day, outcome]));
  const removed = [...last].flatMap(([day, outcome]) => (outcome === "removed" ? day : []));
  return {
    settled: new Set([...settled, ...payrolls.flatMap(sickDaysPaidBy)]),
    taken: new Set(taken),
    removed: new Set(removed),
  };
}

/** Payrolls of earlier releases don't tell what they took off. Only the last ones are looked at. */
function removedSinceOlder(
  payrolls: readonly RecentPayroll[],
  isSick: (day: Day) => boolean,
): Day[] {
  const removed: Day[] = [];
  for (const payroll of payrolls.toReversed()) {
    if (payroll.supplementary) continue;
    const days = sickDaysPaidBy(payroll).filter((day) => !isSick(day));
    if (days.length === 0) break;
    removed.push(...days);
  }
  return removed;
}

/**
 * Days that earlier payrolls counted as sickness, or left to the clerk, and that the record no longer has: the absence
 * was deleted, or was paid to the end of the period while it was open and ended earlier. Each is named once, however late
 * that was entered.
 */
export function removedSickDays(
  record: SickPayRecord | null | undefined,
  payrolls: readonly RecentPayroll[],
): SettledSickDay[] {
  const absences = absencesFromRecord(record);
  const isSick = (day: Day) => absences.some((one) => isSickIn({ start: day, end: day }, one));
  const known = payrolls.flatMap(({ sickDays = [] }) => sickDays);
  if (payrolls.every(({ sickDays }) => !sickDays)) {
    return removedSinceOlder(payrolls, isSick).map((day) => ({ day, outcome: "removed" }));
  }

  const daysOf = (wanted: SickDayOutcome) =>
    new Set(known.flatMap(({ day, outcome }) => (outcome === wanted ? day : [])));
  const [named, byHand] = [daysOf("removed"), daysOf("named")];
  const owed = new Map<Day, { taken: number; paid: number }>();
  for (const { day, outcome, takenPence, sspPence = 0 } of known) {
    const isSettled = outcome === "paid" || outcome === "named";
    if ((!isSettled && takenPence === undefined) || named.has(day) || isSick(day)) continue;
    const { taken, paid } = owed.get(day) ?? { taken: 0, paid: 0 };
    owed.set(day, { taken: taken + (takenPence ?? 0), paid: paid + (isSettled ? sspPence : 0) });
  }
  return Array.from(owed, ([day, { taken, paid }]): SettledSickDay => ({
    day,
    outcome: "removed",
    // What the clerk was only asked to take off may have been paid all the same.
    ...(taken > 0 && !byHand.has(day) && { owedPence: taken - paid }),
  }));
}
