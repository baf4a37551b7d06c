/**
 * Which price belongs to which hours. The only column of rates is that of all hours, unless its heading names some of them:
 * "OT rate" beside "OT". Among several, each belongs to the hours that it names, or that it stands beside.
 */
import type { ImportMultiplier, MappedColumn } from "@quorvex/contracts/hoursImport";
import { isTimeHeading } from "../words/dayHeadings.ts";
import { paysNothing } from "../words/harmlessColumns.ts";
import { normHeader, saysHours, withoutLetter } from "../cells/headers.ts";
import { namedKind, namedMultiplier, OTHER_TIMES, withoutKind } from "../words/namedKind.ts";
import { isPlainHours } from "../words/plainHours.ts";
import type { PlacedColumn } from "./rowCells.ts";
import { BASIC } from "./wholeHours.ts";

const RATE = /^(?:(?:hourly|pay) )*rate(?: (?:of pay|per hour))?$/u;

/** "£/hour", "Pay per hour" and "£ an hour", which say "hour", too. */
const PER_HOUR = /^(?:£|gbp|pay|pounds|wages?)\s*(?:£\s*)?(?:\/|\ban?\b|\bper\b)\s*(?:hour|hr)$/iu;

/** "Overtime @" of "4 hours @ £25". */
const AT = /@\s?£?$/u;

/** True for "Overtime rate" and "Rate of pay", but not for "Commission rate". */
export function isRate(source: string): boolean {
  if (PER_HOUR.test(source.trim()) || AT.test(source.trim())) return true;
  const rest = normHeader(withoutKind(source)).replace(BASIC, "").trim();
  return RATE.test(rest) && namedKind(source) !== "commission";
}

const withoutHours = (heading: string) => heading.replace(/ ?\b(?:hours|hrs)\b/u, "").trim();

/** "Weekend hours" of "Weekend rate": the file says how they are paid. */
export function hoursOfRate(rate: string, headers: readonly string[]): string | undefined {
  const [, name] = /^(.+) rate$/u.exec(normHeader(rate)) ?? [];
  const isOwn = (source: string) => withoutHours(normHeader(source)) === name && saysHours(source);
  return paysNothing(normHeader(rate)) ? undefined : headers.find(isOwn);
}

const PRICE_OF_EACH = /@\s?£\s?(\d+(?:\.\d{1,2})?)/u;
/** Nobody is on call more often in a month. */
export const MOST_COUNTED = 31;

/** In pounds: 45 for "On call @ £45". 0 if the heading has no price. */
export function priceOfEach(heading: string): number {
  return Number(PRICE_OF_EACH.exec(heading)?.[1] ?? 0);
}

/** In pounds: 90 for 2 below "On call @ £45". Less than the price of one is a count, and more can be the whole sum. */
export function payOfCounted(heading: string, number: number): number {
  const price = priceOfEach(heading);
  const isCount = Number.isInteger(number) && number <= MOST_COUNTED && number < price;
  return isCount ? number * price : number;
}

/** A column of hours, or a pay code. */
export interface PricedHours extends Pick<MappedColumn, "source" | "kind"> {
  multiplier?: ImportMultiplier | null;
  index?: number;
}

/** Hours that come from the start and the end of a shift. */
export const CLOCKED: PricedHours = { source: "", kind: "normal" };

/** What can be priced in a row without a pay code. */
export function pricedIn(columns: readonly PlacedColumn[]): PricedHours[] {
  const hours = columns.filter(({ target }) => target === "hours");
  return columns.some(({ target }) => target === "start") ? [CLOCKED, ...hours] : hours;
}

const GENERAL = new Set(
  "and, at, hour, hourly, hours, hrs, of, paid, pay, per, rate, rates, time, total, worked".split(
    ", ",
  ),
);
const SPECIAL = new RegExp(`\\b(?:${OTHER_TIMES}|late|twilight|w\\/e(?!\\W*\\d))\\b`, "iu");
const SECOND = /\b(?:2nd|other|second)\b|\brate 2\b/iu;
/** "Rate incl. holiday" is no rate of holidays. */
const CONTAINS = /[%+]|\b(?:ex|inc|plus)/iu;

/** True for nights, weekends and the like: nobody usually has their price. */
export function areSpecial({ source }: PricedHours): boolean {
  return SPECIAL.test(source);
}

/** "OT2" is "ot" and "2", and "T1/2" has nothing to do with "Rate 2". */
function ownWords(heading: string): string[] {
  const words = normHeader(withoutLetter(heading).replace(/\d\/\d/u, "")).match(/[a-z]{2,}|\d+/gu);
  return words?.filter((word) => !GENERAL.has(word)) ?? [];
}

const kindOfRate = (source: string) => (CONTAINS.test(source) ? undefined : namedKind(source));

function namesOf(source: string, kind: PricedHours["kind"]): Set<string> {
  const words = ownWords(source).filter((word) => namedKind(word) === undefined);
  return new Set([
    ...words.map((word) => word.replace(/s$/u, "")),
    // "Double rate" is that of "OT2".
    String(namedMultiplier(source) ?? ""),
    ...(kind === undefined || kind === "normal" ? [] : [kind]),
  ]);
}

function inCommon({ source }: PlacedColumn, hours: PricedHours): number {
  const ofKind = kindOfRate(source);
  const { kind = namedKind(hours.source) ?? "normal" } = hours;
  // 1 only says that the rate is the whole one.
  const chosen = Number(hours.multiplier ?? 1);
  const times = [
    CONTAINS.test(source) ? undefined : namedMultiplier(source),
    namedMultiplier(hours.source) ?? (chosen > 1 ? chosen : undefined),
  ];
  const areTimes = times.every((one) => one !== undefined);
  const isSame = areTimes && times[0] === times[1];
  if ((areTimes && !isSame) || (ofKind !== undefined && ofKind !== kind)) return 0;
  const names = namesOf(hours.source, kind);
  const common = [...namesOf(source, ofKind)].filter((name) => name !== "" && names.has(name));
  return common.length + (isSame ? 2 : 0);
}

type Rates = Map<PricedHours, readonly PlacedColumn[]>;

/** The rates that name their hours. */
function namedRates(hours: readonly PricedHours[], rates: readonly PlacedColumn[]): Rates {
  const of: Rates = new Map();
  const taken = new Set<PlacedColumn>();
  const choices = hours.map((one) => {
    const scored = rates.map((rate) => ({ rate, score: inCommon(rate, one) }));
    const fitting = scored.filter(({ score }) => score > 0).toSorted((a, b) => b.score - a.score);
    return { one, fitting: fitting.map(({ rate }) => rate), most: fitting[0]?.score ?? 0 };
  });
  // "OT" can only have "OT rate", so "DT rate" is left for "OT2".
  const inTurn = choices.toSorted((a, b) => a.fitting.length - b.fitting.length || b.most - a.most);
  for (const { one, fitting } of inTurn) {
    const { kind = "normal" } = one;
    const shared = fitting.find(({ source }) => kind === "normal" || kindOfRate(source) === kind);
    const rate = fitting.find((column) => !taken.has(column)) ?? shared;
    if (rate) {
      of.set(one, [rate]);
      taken.add(rate);
    }
  }
  return of;
}

/** True for "Night rate" and "Rate 2": the price of some hours only, though the file may have another name for them. */
function isOfSome({ source }: PlacedColumn): boolean {
  return SECOND.test(source) || areSpecial({ source }) || kindOfRate(source) !== undefined;
}

/** Files have each rate behind its hours, or each in front of them. */
function stepToRate(hours: readonly PricedHours[], rates: readonly PlacedColumn[]): number {
  const first = hours.find(({ index }) => index !== undefined);
  return (rates[0]?.index ?? 0) < (first?.index ?? 0) ? -1 : 1;
}

interface PlacedRates {
  /** The first that is filled counts. */
  of: Rates;
  /** Normal hours whose price isn't the usual one. */
  special: readonly PricedHours[];
  /** Nobody can say which hours these are the price of. */
  unplaced: readonly PlacedColumn[];
}

export function placeRates(
  hours: readonly PricedHours[],
  rates: readonly PlacedColumn[],
): PlacedRates {
  if (hours.length < 2 && rates.length < 2) return { of: new Map(), special: [], unplaced: [] };
  const isRota = hours.filter(({ source }) => isTimeHeading(source)).length > 1;
  const isBasic = ({ source, kind = "normal" }: PricedHours) =>
    kind === "normal" && isPlainHours(source, isRota);
  const of = namedRates(
    hours.filter((one) => !isBasic(one) || areSpecial(one)),
    rates,
  );
  const named = new Set([...of.values()].flat());
  const left = rates.filter((rate) => !named.has(rate));
  const step = stepToRate(hours, rates);
  const special = hours.filter((one) => {
    return of.has(one) && !isBasic(one) && (areSpecial(one) || hours.some(isBasic));
  });
  const usual = left.filter((rate) => !isOfSome(rate));
  for (const one of hours.filter((column) => !of.has(column))) {
    // "OT rate" isn't that of the hours behind it.
    const { kind = "normal", index = Number.NaN } = one;
    const fitting = left.filter(({ source }) => (kindOfRate(source) ?? kind) === kind);
    const beside = fitting.find((rate) => rates.length > 1 && rate.index === index + step);
    of.set(one, beside ? [beside] : usual);
  }
  const placed = new Set([...of.values()].flat());
  // A second "Rate" belongs to a second "Hours", which is named if it isn't imported.
  const isCopy = ({ source }: PlacedColumn) => withoutLetter(source) !== source;
  return { of, special, unplaced: rates.filter((rate) => !placed.has(rate) && !isCopy(rate)) };
}
