import type { Day } from "@quorvex/contracts/payPeriod";
import { isBankingDay, payByDay } from "@quorvex/rules/calendar/bankHolidays";
import { isEmployedOn, paydaysOf } from "../payment/openPayday.ts";
import type { Facts } from "../payment/runRow.ts";

/** A monthly payday can fall on two weekends in a row, in February and March, but never on three. */
const PAYDAYS_OF_HABIT = 2;

function isUsedToIt(facts: Facts, payday: Day): boolean {
  const last = paydaysOf(facts)
    .filter((day) => day < payday)
    .slice(-PAYDAYS_OF_HABIT);
  return last.length === PAYDAYS_OF_HABIT && !last.some(isBankingDay);
}

/**
 * The day by which people have to be paid, if no bank pays on the payday. Null where that is no news: whoever pays each Saturday
 * pays in cash, or knows it.
 */
export function payByBefore(
  employees: readonly Facts[],
  chosen: readonly Facts[],
  payday: Day,
  today: Day,
): Day | null {
  const payBy = payByDay(payday, today);
  if (payBy === payday) return null;
  const staff = chosen.length > 0 ? chosen : employees.filter((one) => isEmployedOn(one, payday));
  const used = staff.filter((facts) => isUsedToIt(facts, payday));
  return used.length > staff.length / 2 ? null : payBy;
}
