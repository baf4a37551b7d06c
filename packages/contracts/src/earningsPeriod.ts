/** The NI earnings period of a payment that has no regular schedule (frequency IR or IO). */
import type { Day } from "./payPeriod.ts";

export interface EarningsPeriod {
  kind: "weeks" | "months" | "days";
  /** How many weeks, months or days. */
  n: number;
  /** The length in days, first and last day included. */
  days: number;
  /** The dates that the period was built from; null where a date was invalid. */
  from: Day | null;
  to: Day | null;
  /** No usable period was given and one week was taken instead. */
  defaulted: boolean;
}
