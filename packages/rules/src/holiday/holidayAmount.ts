/** The suggested holiday pay. The user can always override the amount. */
import type { HolidayFacts, HolidayFloor, HolidayMethod } from "@quorvex/contracts/holiday";
import { hundredths, pence, plainHoursPence } from "../hours/hourLinesPence.ts";
import { roundHolidayPay } from "./roundHolidayPay.ts";

/** The facts of the employee that a holiday is priced from; what is missing isn't known. */
export type HolidayPriceFacts = Partial<
  Pick<
    HolidayFacts,
    | "method"
    | "includeExtras"
    | "holidayHourly"
    | "basicHourly"
    | "recordHourly"
    | "nmwHourly"
    | "extrasWeekly"
    | "daysPerWeek"
    | "dayHours"
  >
>;

type Length = number | null | undefined;

export interface HolidayToPrice {
  info: HolidayPriceFacts;
  /** One of them gives the holiday's length. */
  hours?: Length;
  days?: Length;
  /** The days of the leave year that may still carry commission and overtime; null when every day may. */
  extrasDays?: Length;
}

/** The part of the holiday with commission and overtime and the part without. Rates are pence an hour. */
export interface HolidaySplit {
  daysWith: number;
  daysWithout: number;
  hoursWith?: number;
  hoursWithout?: number;
  rateWith?: number;
  rateWithout?: number;
}

export interface HolidayPrice {
  method: HolidayMethod | null;
  amountPence: number;
  ratePence: number | null;
  /** The minimum that raised the rate, if any. */
  floor: HolidayFloor | null;
  /** True if the price needs the holiday's hours, or the hours per day. */
  needHours: boolean;
  split?: HolidaySplit;
}

/** Rounds to two decimals. Null if the hours per day aren't known. */
function lengthOf(length: number, dayHours: Length): number | null {
  const whole = hundredths(length);
  return (dayHours ?? 0) > 0 && whole !== null && whole >= 0 ? whole / 100 : null;
}

/** Missing `days` count as 0. Null if the hours per day aren't known. */
export function hoursFromDays(days: Length, dayHours: Length): number | null {
  return lengthOf((days ?? 0) * (dayHours ?? 0), dayHours);
}

export function daysFromHours(hours: Length, dayHours: Length): number | null {
  return lengthOf((hours ?? 0) / (dayHours ?? 0), dayHours);
}

/** Null for a missing, zero or negative rate. */
function ratePenceOf(pounds: Length): number | null {
  const rate = pence(pounds);
  return rate !== null && rate > 0 ? rate : null;
}

interface FlooredRate {
  ratePence: number | null;
  floor: HolidayFloor | null;
}

/** An average never pays less than the employee's own rate, and nothing pays less than the minimum wage. */
function withFloors(averagePence: number | null, info: HolidayPriceFacts): FlooredRate {
  const own = ratePenceOf(info.recordHourly);
  const minimum = ratePenceOf(info.nmwHourly) ?? 0;
  const isBelowOwn = averagePence !== null && own !== null && own > averagePence;
  const rate = isBelowOwn ? own : (averagePence ?? own);
  if (minimum > (rate ?? 0)) return { ratePence: minimum, floor: "nmw" };
  return { ratePence: rate, floor: isBelowOwn ? "record" : null };
}

/** How many of the days carry commission and overtime. */
function daysWithExtras(days: number, extrasDays: Length): number {
  return Math.min(days, Math.max(0, extrasDays ?? days));
}

/** The salary continues; the average weekly extras are added for the holiday's share of a week. */
function priceAddOn({ info, hours, days, extrasDays }: HolidayToPrice): Partial<HolidayPrice> {
  const given = days ?? daysFromHours(hours, info.dayHours);
  const all = hundredths(given);
  if (given === null || all === null || all < 0) return { needHours: true };
  const week = hundredths(info.daysPerWeek) ?? 0;
  const extrasPence = pence(info.extrasWeekly);
  if (extrasPence === null || week <= 0) return {};
  const carrying = hundredths(daysWithExtras(given, extrasDays)) ?? 0;
  return {
    amountPence: roundHolidayPay((extrasPence * carrying) / week),
    ...(carrying < all && {
      split: { daysWith: carrying / 100, daysWithout: (all - carrying) / 100 },
    }),
  };
}

/** The 52-week rate, for the methods that take it. */
function averageRateOf({ method, holidayHourly }: HolidayPriceFacts): number | null {
  return method === "weekly52" || method === "monthly52" ? ratePenceOf(holidayHourly) : null;
}

/** The average rate without commission and overtime. Null unless extras are included and it is lower. */
function rateWithoutExtras(info: HolidayPriceFacts): number | null {
  const basic = info.includeExtras ? ratePenceOf(info.basicHourly) : null;
  return basic !== null && basic < (averageRateOf(info) ?? 0) ? basic : null;
}

/** Splits the hours in proportion to the days with and without extras, and prices each part. */
function priceInParts(
  { info, extrasDays }: HolidayToPrice,
  { centi, days, ratePence }: { centi: number; days: number; ratePence: number },
): Pick<HolidayPrice, "amountPence" | "split"> {
  const basicPence = rateWithoutExtras(info);
  const daysWith = daysWithExtras(days, extrasDays);
  if (basicPence === null || daysWith >= days) {
    return { amountPence: plainHoursPence(centi, ratePence) };
  }
  const centiWith = hundredths((centi * daysWith) / days / 100) ?? 0;
  const centiWithout = centi - centiWith;
  const rateWithout = withFloors(basicPence, info).ratePence ?? basicPence;
  return {
    amountPence: plainHoursPence(centiWith, ratePence) + plainHoursPence(centiWithout, rateWithout),
    split: {
      daysWith,
      daysWithout: (hundredths(days - daysWith) ?? 0) / 100,
      hoursWith: centiWith / 100,
      hoursWithout: centiWithout / 100,
      rateWith: ratePence,
      rateWithout,
    },
  };
}

function priceHours(holiday: HolidayToPrice): Partial<HolidayPrice> {
  const { info, hours } = holiday;
  const centi = hundredths(hours ?? hoursFromDays(holiday.days, info.dayHours));
  if (centi === null || centi < 0) return { needHours: true };
  const { ratePence, floor } = withFloors(averageRateOf(info), info);
  if (ratePence === null) return {};
  const days = holiday.days ?? daysFromHours(hours, info.dayHours) ?? 0;
  return { ratePence, floor, ...priceInParts(holiday, { centi, days, ratePence }) };
}

export function holidayAmount(holiday: HolidayToPrice): HolidayPrice {
  const method = holiday.info.method ?? null;
  const nothing = { method, amountPence: 0, ratePence: null, floor: null, needHours: false };
  if (method === null || method === "rolledUp" || method === "salaryContinues") return nothing;
  const price = method === "fixedAddOn" ? priceAddOn(holiday) : priceHours(holiday);
  return { ...nothing, ...price };
}
