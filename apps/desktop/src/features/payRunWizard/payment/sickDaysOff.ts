/** Over which days the salary was divided for what the sick days take off it. */
import { patternOf } from "@quorvex/rules/calendar/workingDays";
import { coveredBy, payrollOf, salaryOf } from "@quorvex/rules/statutory/paidPeriods";
import type { T } from "../texts.ts";
import { shortRange } from "./shortRange.ts";
import type { WorkedRow } from "./workRow.ts";

/** "17 of 20 working days, 06/06–05/07". Late sick days are a part of the salary that was paid for them. */
export function sickDaysOffText({ facts, payment }: WorkedRow, t: T): string {
  const { sickPay, sickDays = [] } = payment?.payroll.payment ?? {};
  if (!facts || !sickPay || sickPay.deductionPence === 0) return "";
  const daysOf = new Map<string, { days: number; all: number }>();
  for (const { day } of sickDays.filter(({ takenPence }) => takenPence !== undefined)) {
    const payer = day < sickPay.period.start && payrollOf(day, facts.recentPayrolls);
    const { start, end } = (payer && coveredBy(payer)) || sickPay.period;
    const all = payer ? salaryOf(payer, patternOf(facts))?.days : sickPay.periodQds;
    const range = shortRange(start, end);
    daysOf.set(range, { days: (daysOf.get(range)?.days ?? 0) + 1, all: all ?? 0 });
  }
  return [...daysOf]
    .map(([range, { days, all }]) => t("sspCards.daysOff", { days, all, range }))
    .join("; ");
}
