import { payrollOf } from "@quorvex/rules/statutory/earlierSickDays";
import type { EnteredHours } from "../payment/phoneHours.ts";
import { shortRange } from "../payment/shortRange.ts";
import type { WorkedRow } from "../payment/workRow.ts";
import type { T } from "../texts.ts";
import { EVERYWHERE, type Warnings } from "./warning.ts";

/** Hours of an earlier period can be late or corrected, or the employer pays in arrears: only the user knows what is owed. */
export function phoneHoursText(
  { hours, start, end }: EnteredHours,
  { row, facts, basis }: WorkedRow,
  t: T,
): string {
  const params = { hours, range: shortRange(start, end) };
  if (end >= basis.paymentDate)
    return t("phoneHours.unused", { ...params, paid: row.workingHours ?? 0 });
  const paid = payrollOf(start, facts?.recentPayrolls ?? [])?.workingHours;
  return paid === undefined
    ? t("phoneHours.unusedEarlier", params)
    : t("phoneHours.unusedPaid", { ...params, paid });
}

export const phoneHoursWarnings = {
  phoneHours: {
    steps: EVERYWHERE,
    textOf: (worked, t) => worked.unusedHours.map((entered) => phoneHoursText(entered, worked, t)),
  },
} satisfies Warnings;
