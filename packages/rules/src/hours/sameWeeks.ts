/** Which weeks or months hours are for. HMRC's begin on another day than most employers' do. */
import type { DayRange } from "@quorvex/contracts/payPeriod";
import { daysBetween } from "../calendar/days.ts";

const lengthOf = ({ start, end }: DayRange) => daysBetween(start, end) + 1;

/** True if the two share most of their days. A week from Sunday shares one with HMRC's week before it. */
export function areSameWeeks(
  a: DayRange | null | undefined,
  b: DayRange | null | undefined,
): boolean {
  if (!a || !b) return false;
  const shared = lengthOf({
    start: a.start > b.start ? a.start : b.start,
    end: a.end < b.end ? a.end : b.end,
  });
  return shared * 2 > Math.min(lengthOf(a), lengthOf(b));
}
