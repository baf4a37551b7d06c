import type { SickPayRecord } from "@quorvex/contracts/employee";
import type { Day } from "@quorvex/contracts/payPeriod";
import type { SickPayment, SickPayWarning } from "@quorvex/contracts/statutoryPay";
import { absencesFromRecord } from "./sickAbsences.ts";
import { assumesSickness } from "./sickPay.ts";

/**
 * The warnings to show with a payment. Adds the one about an open absence, which needs today's date and so
 * can't come from the calculation.
 */
export function sickWarningsOn(
  today: Day,
  sick: SickPayment,
  record: SickPayRecord | undefined,
): SickPayWarning[] {
  const isAssumed =
    !sick.skipped && assumesSickness(absencesFromRecord(record), sick.period, today);
  return [
    ...new Set([...sick.warnings, ...(isAssumed ? ["SSP_OPEN_ABSENCE_ASSUMED" as const] : [])]),
  ];
}
