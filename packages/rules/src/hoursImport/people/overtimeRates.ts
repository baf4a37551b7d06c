/** What the rate of overtime in an hours file means: £19.50 can be the whole rate of somebody who has £13.00 an hour. */
import type { EmployeeEntry, ImportMultiplier, RowEntry } from "@quorvex/contracts/hoursImport";
import { isAllowedMultiplier } from "../../hours/hourLinesCheck.ts";
import { hoursLinePence, multiplierFraction } from "../../hours/hourLinesPence.ts";
import { hoursOf } from "../cells/cellValues.ts";
import { roundingPence } from "./importPay.ts";
import { LOWEST_RATE } from "../words/namedKind.ts";

/** Tried in this order where neither the file nor its mapping has a multiplier. */
const USUAL: readonly ImportMultiplier[] = [1.5, 2, "4/3", 1.25, 1.75, 2.5, 3];

/** 1.5 for "3/2", and 1 without a multiplier. */
export function timesOf(multiplier: ImportMultiplier | null | undefined): number {
  const { n, d } = multiplierFraction(multiplier) ?? { n: 1, d: 1 };
  return n / d;
}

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

/** Hours and their pay, as lines with a rate in whole pence. £100.00 for 7 hours are 3 at £14.28 and 4 at £14.29. */
function atOwnRate(centi: number, amountPence: number): { centi: number; ratePence: number }[] {
  const ratePence = Math.floor((amountPence * 100) / centi);
  const pay = hoursLinePence({ hours: centi / 100, rate: ratePence / 100, multiplier: 1 });
  if (pay === amountPence) return [{ centi, ratePence }];
  const exact = amountPence * 100 - centi * ratePence;
  // Two halves of a penny would both be rounded up.
  const dearer = exact - ((exact * (ratePence + 1)) % 100 === 50 ? 1 : 0);
  return [
    { centi: centi - dearer, ratePence },
    { centi: dearer, ratePence: ratePence + 1 },
  ].filter((line) => line.centi > 0);
}

/** How often overtime counts that comes to this. Null if no payment could have it. */
function timesIn(amountPence: number, hours: number, rate: number): ImportMultiplier | null {
  const isExact = (multiplier: ImportMultiplier) =>
    hoursLinePence({ hours, rate, multiplier }) === amountPence;
  const times = Math.round((amountPence * 100) / (hours * rate)) / 10_000;
  const exact = `${amountPence * 100}/${Math.round(hours * 100) * Math.round(rate * 100)}`;
  return isAllowedMultiplier(exact) ? ([1, ...USUAL, times].find(isExact) ?? exact) : null;
}

/** What somebody paid by the hour gets for overtime, if the file has its pay. */
function atRecordRate(overtime: RowEntry, amountPence: number, recordRate: number): RowEntry {
  const { multiplier } = overtime;
  const hours = hoursOf(overtime);
  const { n, d } = multiplierFraction(multiplier) ?? { n: 1, d: 1 };
  const ratePence = Math.round((amountPence * d) / (hours * n));
  if (multiplier === null && ratePence >= recordRate) {
    const times = timesIn(amountPence, hours, recordRate / 100);
    return { ...overtime, ratePence: null, multiplier: times };
  }
  // The record's rate counts, and the preview names the other one.
  const isPaidAt = (rate: number) => {
    const pay = hoursLinePence({ hours, rate: rate / 100, multiplier }) ?? 0;
    return Math.abs(pay - amountPence) <= roundingPence(1, rate);
  };
  const isKnown = [recordRate, overtime.ratePence ?? recordRate].some(isPaidAt);
  const own = isKnown ? overtime.ratePence : ratePence;
  return { ...overtime, ratePence: own, multiplier: multiplier ?? 1 };
}

/**
 * Overtime whose pay stands beside it in the file is paid to the penny, unless the record and a multiplier say how much it is.
 * `isAlone` is true for a file without normal hours.
 */
export function atGivenPay(
  entry: RowEntry,
  recordRate: number | null,
  isAlone: boolean,
): RowEntry[] {
  const { minutes: _minutes, amountPence, ...others } = entry;
  if (entry.kind !== "overtime" || !amountPence) return [entry];
  const overtime = { ...others, centi: Math.round(hoursOf(entry) * 100), amountPence: null };
  // The rate beside it counts, so that another pay or another rate than the record's is named. But it can be rounded.
  const rate = (entry.isOwnRate && entry.ratePence) || 0;
  const isRounded = Math.abs(amountPence / hoursOf(entry) - rate) < 1;
  // Without a multiplier, only the pay says how often the record's rate counts.
  const isOpen = !entry.multiplier && (rate === recordRate || (isAlone && isRounded));
  const isSettled = recordRate === null ? isRounded : isOpen;
  if (rate >= LOWEST_RATE * 100 && !isSettled) return [overtime];
  return recordRate === null
    ? atOwnRate(overtime.centi, amountPence).map((own) => ({ ...overtime, ...own, multiplier: 1 }))
    : [atRecordRate(overtime, amountPence, recordRate)];
}

/** Rates that include the multiplier become the basic rate with its multiplier, so that it isn't paid twice. */
export function withBasicRates<Entry extends EmployeeEntry>(
  entries: readonly Entry[],
  recordRate: number | null,
): Entry[] {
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
    const times = timesOf(multiplier);
    const isUnclear = ratePence && times > 1 && !basic.includes(ratePence);
    if (kind === "overtime" && !dropped && isUnclear) return { ratePence, times };
  }
  return undefined;
}
