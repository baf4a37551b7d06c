/** "Today" for the payroll rules. Timestamps always come from the real clock. */
import type { Day } from "@quorvex/contracts/payPeriod";
import { ukToday } from "@quorvex/rules/calendar/days";
import { settings } from "./settings.ts";

export const clock = {
  /** Today's date in London, or `QUORVEX_TODAY` when that is set. */
  today(): Day {
    return settings().QUORVEX_TODAY || ukToday();
  },
};
