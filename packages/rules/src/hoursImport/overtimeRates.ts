/** What the rate of overtime in an hours file means: £19.50 can be the whole rate of somebody who has £13.00 an hour. */
import type { EmployeeEntry, ImportMultiplier } from "@quorvex/contracts/hoursImport";
import { multiplierFraction } from "../hours/hourLinesPence.ts";
import { LOWEST_RATE } from "./namedKind.ts";

/** Tried in this order where neither the file nor its mapping has a multiplier. */
const USUAL: readonly ImportMultiplier[] = [1.5, 2, "4/3", 1.25, 1.75, 2.5, 3];

/** The basic rates that the employee has for certain, in pence. */
function basicRates(entries: readonly EmployeeEntry[], recordRate: number | null): number[] {
  const inFile = entries.map(({ kind, ratePence }) => (kind === "normal" ? ratePence : null));
  return [recordRate, ...inFile].filter((rate) => typeof rate === "number" && rate > 0) as number[];
}

function isProduct(whole: number, basic: number, multiplier: ImportMultiplier): boolean {
  const times = multiplierFraction(multiplier);
  // The file has rounded it to the penny.
  return times !== null && Math.abs((basic * times.n) / times.d - whole) < 1;
}

/** True if each of a pay code's rates is one of the `others` times a usual multiplier. In pence. */
export function areMultiplied(rates: readonly number[], others: readonly number[]): boolean {
  const isMultiplied = (rate: number) =>
    others.some((other) => USUAL.some((multiplier) => isProduct(rate, other, multiplier)));
  return rates.length > 0 && rates.every(isMultiplied);
}

/** Rates that include the multiplier become the basic rate with its multiplier, so that it isn't paid twice. */
export function withBasicRates(
  entries: readonly EmployeeEntry[],
  recordRate: number | null,
): EmployeeEntry[] {
  const basic = basicRates(entries, recordRate);
  return entries.map((entry) => {
    const { kind, ratePence, multiplier } = entry;
    if (kind !== "overtime" || !ratePence || basic.includes(ratePence)) return entry;
    // Beside a salary, a rate of overtime can only be the whole one. But 1.5 is how often it counts.
    const isWhole = entry.isOwnRate && !multiplier && ratePence >= LOWEST_RATE * 100;
    if (basic.length === 0 && isWhole) return { ...entry, multiplier: 1 };
    for (const rate of basic) {
      const found = (multiplier ? [multiplier] : USUAL).find((one) =>
        isProduct(ratePence, rate, one),
      );
      if (found !== undefined) return { ...entry, ratePence: rate, multiplier: found };
    }
    return entry;
  });
}

/** Overtime whose rate may be the basic one or include the multiplier: nothing else in the file or the record says. */
export function unclearOvertime(
  entries: readonly EmployeeEntry[],
  recordRate: number | null,
): { ratePence: number; times: number } | undefined {
  const basic = basicRates(entries, recordRate);
  for (const { kind, dropped, ratePence, multiplier } of entries) {
    const { n, d } = multiplierFraction(multiplier) ?? { n: 1, d: 1 };
    const isUnclear = ratePence && n > d && !basic.includes(ratePence);
    if (kind === "overtime" && !dropped && isUnclear) return { ratePence, times: n / d };
  }
  return undefined;
}
