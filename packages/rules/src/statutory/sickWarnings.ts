import type { SickPayRecord } from "@quorvex/contracts/employee";
import type { Day } from "@quorvex/contracts/payPeriod";
import type { SickPayment, SickPayWarning } from "@quorvex/contracts/statutoryPay";
import { absencesFromRecord } from "./sickAbsences.ts";
import { assumesSickness } from "./sickPay.ts";
import { limitDays } from "./sickSchedule.ts";

/** The days up to the payment's period whose sick pay reaches the limit of 28 weeks. */
export function limitDaysUpTo({ period }: SickPayment, record: SickPayRecord | undefined): Day[] {
  const absences = absencesFromRecord(record);
  return limitDays({ absences, pattern: record?.qualifyingDays, upTo: period.end }).filter(
    (day) => day <= period.end,
  );
}

/**
 * The warnings to show with a payment. Adds the one about an open absence, which needs today's date and so
 * can't come from the calculation. An absence whose last day is known reaches the limit in its first payment already, so
 * that warning waits for its day.
 */
export function sickWarningsOn(
  today: Day,
  sick: SickPayment,
  record: SickPayRecord | undefined,
): SickPayWarning[] {
  const isAssumed =
    !sick.skipped && assumesSickness(absencesFromRecord(record), sick.period, today);
  const warnings = sick.warnings.filter(
    (code) => code !== "SSP_LIMIT_REACHED" || limitDaysUpTo(sick, record).length > 0,
  );
  return [...new Set([...warnings, ...(isAssumed ? ["SSP_OPEN_ABSENCE_ASSUMED" as const] : [])])];
}
