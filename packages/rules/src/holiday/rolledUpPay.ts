/** Rolled-up holiday pay: paid with the pay of each period (Working Time Regulations 1998 reg. 16A). */
import type { Day } from "@quorvex/contracts/payPeriod";

/** Basis points. The regulation gives 12.07 %, not the fraction 5.6 ÷ 46.4 behind it. */
export const ROLLED_UP_RATE_BP = 1207;
/** Rolled-up holiday pay is allowed for leave years that start on or after this day. */
export const ROLLED_UP_FROM: Day = "2024-04-01";

/** Half a penny goes up. */
export function rolledUpHolidayPence(payPence: number): number {
  const pay = Number.isFinite(payPence) ? Math.round(payPence) : 0;
  return pay > 0 ? Math.floor((pay * ROLLED_UP_RATE_BP + 5_000) / 10_000) : 0;
}
