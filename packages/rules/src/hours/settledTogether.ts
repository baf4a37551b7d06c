import type { Json } from "@quorvex/contracts/api/route";
import type { SettledHours } from "@quorvex/contracts/payroll";
import type { Day } from "@quorvex/contracts/payPeriod";

/**
 * What the employer had entered on the phone for the period that begins on `start`, each time that a payment settled it, the
 * latest entry last. Undefined if one payment settled this period alone, or none did: then a payment's own hours tell more.
 */
export function settledTogether(
  payments: readonly (readonly (SettledHours | Json<SettledHours>)[])[],
  start: Day,
): (number | undefined)[] | undefined {
  const isOfPeriod = ({ periodStart }: { periodStart: Day }) => periodStart === start;
  const own = payments.filter((settled) => settled.some(isOfPeriod));
  const isAlone = own.length === 1 && own.flat().every(isOfPeriod);
  if (own.length === 0 || isAlone) return undefined;
  return own
    .flat()
    .filter(isOfPeriod)
    .toSorted((a, b) => Number(new Date(a.enteredAt)) - Number(new Date(b.enteredAt)))
    .map(({ hours }) => hours);
}
