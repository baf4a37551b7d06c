/** Rolled-up holiday pay: paid with the pay of each period (Working Time Regulations 1998 reg. 16A). */

/** Basis points. The regulation gives 12.07 %, not the fraction 5.6 ÷ 46.4 behind it. */
export const ROLLED_UP_RATE_BP = 1207;

/** Half a penny goes up. */
export function rolledUpHolidayPence(payPence: number): number {
  const pay = Number.isFinite(payPence) ? Math.round(payPence) : 0;
  return pay > 0 ? Math.floor((pay * ROLLED_UP_RATE_BP + 5_000) / 10_000) : 0;
}
