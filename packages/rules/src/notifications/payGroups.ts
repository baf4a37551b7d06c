/** Which employees have paydays that the bell and the dashboard look for. */
import type { Employee } from "@quorvex/contracts/employee";
import type { Day, PayFrequency } from "@quorvex/contracts/payPeriod";
import { toYmd } from "../calendar/days.ts";
import { nextPayday } from "../calendar/payPeriodDue.ts";
import { normaliseFreq } from "../calendar/payPeriods.ts";
import { type DirectorFacts, isDirector } from "../ni/directorPeriod.ts";

export interface PaidGroup extends DirectorFacts {
  payrollType?: Employee["payrollType"] | null;
  irregularPayment?: boolean | null;
  /** So many employees are alike. */
  count: number;
}

interface EmployedGroup extends Pick<PaidGroup, "payrollType"> {
  /** The earliest of the group; without one, they count as always employed. */
  dateStarted?: unknown;
  /** The latest of the group, if they are leavers who still wait for their final payment. */
  dateOfLeaving?: unknown;
}

/** The last days are paid on the next payday, or on the one after it if people are paid a week or a month in hand. */
const lastPaydayBy = (dateOfLeaving: unknown, freq: unknown): Day | null =>
  nextPayday(nextPayday(dateOfLeaving, freq), freq);

/** For `paydaysOfGroups`: whether a payday had anybody to pay. The groups are without people who have had their final payment. */
export function staffedPaydays(groups: readonly EmployedGroup[]) {
  const spans = groups.map(({ payrollType, dateStarted, dateOfLeaving }) => ({
    freq: normaliseFreq(payrollType),
    start: toYmd(dateStarted),
    end: lastPaydayBy(dateOfLeaving, payrollType),
  }));
  return (freq: PayFrequency, payday: Day): boolean =>
    spans.some(
      (one) =>
        one.freq === freq &&
        (one.start === null || one.start <= payday) &&
        (one.end === null || one.end >= payday),
    );
}

/**
 * The number of employees with each pay frequency, for `paydaysOfGroups`. A director who is paid irregularly decides on each
 * payment, so no payday is missed: their frequency counts 0. In an annual scheme everybody is paid once a year, directors too.
 */
export function countsByFrequency(
  groups: readonly PaidGroup[],
  isAnnualScheme: boolean,
): Record<string, number> {
  const counts: Record<string, number> = {};
  for (const group of groups) {
    const freq = isAnnualScheme ? "MA" : group.payrollType;
    if (!freq) continue;
    const hasPaydays = isAnnualScheme || group.irregularPayment !== true || !isDirector(group);
    counts[freq] = (counts[freq] ?? 0) + (hasPaydays ? group.count : 0);
  }
  return counts;
}
