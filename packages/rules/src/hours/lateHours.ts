import type { Day } from "@quorvex/contracts/payPeriod";
import { toYmd } from "../calendar/days.ts";

/**
 * The `about` of an advice about late hours from the phone. `start` is the first day of the period in which they were worked. It has no
 * time of entry, because saving the same number again changes nothing.
 */
export const aboutLateHours = (start: Day, hours: number) => `lateHours ${start} ${hours}`;

/** Reads an `about` again. Null for other advice. */
export function lateHoursIn(about: string): { start: Day; hours: number } | null {
  const [, day, hours] = /^lateHours (\S+) (\d+(?:\.\d+)?)$/u.exec(about) ?? [];
  const start = toYmd(day);
  return start === null ? null : { start, hours: Number(hours) };
}
