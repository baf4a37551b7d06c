/** The NI earnings period that a payment outside any schedule (IR, IO) is worked on. */
import type { Day } from "./payPeriod.ts";

export interface EarningsPeriod {
  kind: "weeks" | "months" | "days";
  /** How many weeks, months or days. */
  n: number;
  /** The length in days, first and last day included. */
  days: number;
  /** The dates it was built from; null where one was unusable. */
  from: Day | null;
  to: Day | null;
  /** No usable period was given and one week was taken instead. */
  defaulted: boolean;
}
