import type { Day } from "@quorvex/contracts/payPeriod";
import { formatDate } from "../../../shared/formats/dates.ts";

/** "06/10" for one day, "06/10–10/10" for several. */
export function shortRange(from: Day, to: Day, separator = "–"): string {
  return [...new Set([from, to])].map((day) => formatDate(day).slice(0, 5)).join(separator);
}
