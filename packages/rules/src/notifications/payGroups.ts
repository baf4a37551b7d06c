/** Which employees have paydays that the bell and the dashboard look for. */
import type { Employee } from "@quorvex/contracts/employee";
import { type DirectorFacts, isDirector } from "../ni/directorPeriod.ts";

export interface PaidGroup extends DirectorFacts {
  payrollType?: Employee["payrollType"] | null;
  irregularPayment?: boolean | null;
  /** So many employees are alike. */
  count: number;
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
