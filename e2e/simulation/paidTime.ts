/** Which days a payment pays for, as only the employer knows. */
import type { Day, DayRange } from "@quorvex/contracts/payPeriod";
import { addDays } from "@quorvex/rules/calendar/days";
import { type Employer, firstOfMonth, weekdayOf } from "./employer.ts";
import type { BasicPay, Group } from "./story.ts";

/** What somebody is paid by, and the pay period or periods of a payment. */
interface PaidTime {
  group: Group;
  pay: BasicPay;
  range: DayRange;
  payday: Day;
}

/** True if the pay is for the time before the payday's own. Its hours are then known when it is paid. */
export const isPaidBehind = (
  { salaryFor, weekInHand }: Employer,
  { group }: Pick<PaidTime, "group">,
) => (group === "W1" ? weekInHand : salaryFor === "last month");

/** The days that a payment's usual pay is for. Hours are those of the pay period, unless they are paid behind. */
export function daysPaidBy(employer: Employer, { group, pay, range, payday }: PaidTime): DayRange {
  const isBehind = isPaidBehind(employer, { group });
  if (group === "W1") {
    if (!isBehind) return range;
    const monday = addDays(payday, -((weekdayOf(payday) + 6) % 7));
    return { start: addDays(monday, -7), end: addDays(monday, -1) };
  }
  const isOwnPeriod = pay.type === "fixed" ? employer.salaryFor === "tax month" : !isBehind;
  if (isOwnPeriod) return range;
  // Up to the 5th, the payday lies in the calendar month in which HMRC's month ends.
  const isAtEnd = typeof employer.payday === "number" && employer.payday <= 5;
  const months = (isBehind ? -1 : 0) + (isAtEnd ? 1 : 0);
  const { start, end } = range;
  return { start: firstOfMonth(start, months), end: addDays(firstOfMonth(end, months), -1) };
}
