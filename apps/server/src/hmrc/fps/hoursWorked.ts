import { bandForWeeklyHours, type HoursBand, normaliseBand } from "@quorvex/rules/rti/hoursBand";

/**
 * The band of the normal weekly hours. Legacy payrolls store a number of hours; if that is missing or 0, the
 * band is E ("other"), not the lowest band.
 */
export function getValidHoursWorked(value: unknown): HoursBand {
  const chosen = normaliseBand(value);
  if (chosen.ok && chosen.value) return chosen.value;
  return Number(value) > 0 ? (bandForWeeklyHours(value) ?? "E") : "E";
}
