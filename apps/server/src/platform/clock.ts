/** The day that payroll rules call today. Instants come from the real clock everywhere. */
import type { Day } from "@quorvex/contracts/payPeriod";
import { ukToday } from "@quorvex/rules/calendar/days";
import { settings } from "./settings.ts";

export const clock = {
  /** London's day, or the rehearsed one. */
  today(): Day {
    return settings().QUORVEX_TODAY || ukToday();
  },
};
