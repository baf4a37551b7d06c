import { bandForWeeklyHours, type HoursBand, normaliseBand } from "@quorvex/rules/rti/hoursBand";

/**
 * The band of the normal weekly hours. Older payrolls hold the hours themselves; where those say nothing the band is
 * E, "other", and never the lowest.
 */
export function getValidHoursWorked(value: unknown): HoursBand {
  const chosen = normaliseBand(value);
  if (chosen.ok && chosen.value) return chosen.value;
  return Number(value) > 0 ? (bandForWeeklyHours(value) ?? "E") : "E";
}
