import type { Json } from "@quorvex/contracts/api/route";
import type { SettledHours } from "@quorvex/contracts/payroll";
import type { Day } from "@quorvex/contracts/payPeriod";

/**
 * What payments have settled of one period's hours from the phone, as the employer entered them, the last at the end. Undefined
 * if a single payment had them and no others: its own hours tell more.
 */
export function settledTogether(
  payments: readonly (readonly (SettledHours | Json<SettledHours>)[])[],
  start: Day,
): (number | undefined)[] | undefined {
  const own = payments.filter((settled) =>
    settled.some(({ periodStart }) => periodStart === start),
  );
  const all = own.flat();
  const isAlone = own.length === 1 && all.every(({ periodStart }) => periodStart === start);
  if (own.length === 0 || isAlone) return undefined;
  return all
    .filter(({ periodStart }) => periodStart === start)
    .toSorted((a, b) => Number(new Date(a.enteredAt)) - Number(new Date(b.enteredAt)))
    .map(({ hours }) => hours);
}
