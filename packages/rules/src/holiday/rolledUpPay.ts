/** Rolled-up holiday pay: paid with the pay of each period (Working Time Regulations 1998 reg. 16A). */
import type { Employee } from "@quorvex/contracts/employee";
import type { HourLine } from "@quorvex/contracts/hourLine";
import { pence } from "../hours/hourLinesPence.ts";

/** A salary has no holiday pay in it, whatever the record says from an earlier hourly rate. */
export function isRolledUp({
  holidayBasis,
  salaryType,
}: Pick<Employee, "holidayBasis" | "salaryType">): boolean {
  return holidayBasis === "rolledUp" && salaryType === "hourly";
}

/** Basis points. The regulation gives 12.07 %, not the fraction 5.6 ÷ 46.4 behind it. */
export const ROLLED_UP_RATE_BP = 1207;

/** Half a penny goes up. */
export function rolledUpHolidayPence(payPence: number): number {
  const pay = Number.isFinite(payPence) ? Math.round(payPence) : 0;
  return pay > 0 ? Math.floor((pay * ROLLED_UP_RATE_BP + 5_000) / 10_000) : 0;
}

/** It is a part of all pay for work done (reg. 16A(2)), commission included. */
const WORK_DONE: readonly HourLine["kind"][] = ["normal", "overtime", "commission"];

export function rolledUpPenceOf(
  lines: readonly { kind: HourLine["kind"]; amount: number | null }[],
): number {
  const worked = lines.filter(({ kind }) => WORK_DONE.includes(kind));
  return rolledUpHolidayPence(worked.reduce((sum, { amount }) => sum + (pence(amount) ?? 0), 0));
}
