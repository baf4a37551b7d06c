/** Validates the holiday of a pay-run row and converts it to the form stored on the payroll. */
import type { HolidayFloor, HolidayMethod, PaymentHoliday } from "@quorvex/contracts/holiday";
import type { Day } from "@quorvex/contracts/payPeriod";
import { addDays } from "../calendar/days.ts";
import { isDay } from "../calendar/workingDays.ts";
import { linesTotals } from "../hours/hourLines.ts";
import { hundredths, pence } from "../hours/hourLinesPence.ts";
import type { HolidayRefusalCode } from "./holidayRefusals.ts";

const MOST_DAYS = 366;

/** The numeric fields of a holiday, each with its maximum. */
const NUMBERS = {
  days: MOST_DAYS,
  hours: 24 * MOST_DAYS,
  calculated: 10_000_000,
  hourly: 100_000,
  weeksUsed: 52,
  salaryShare: 10_000_000,
} as const;
type NumberField = keyof typeof NUMBERS;

/** A client can't say that a holiday came from an hours file. */
const METHODS: readonly HolidayMethod[] = [
  "weekly52",
  "monthly52",
  "salaryContinues",
  "fixedAddOn",
  "rolledUp",
  "recordRate",
  "manual",
];
const FLOORS: readonly HolidayFloor[] = ["nmw", "record"];

export type HolidayProblem = Extract<
  HolidayRefusalCode,
  "HOLIDAY_INVALID" | "HOLIDAY_DATES" | "HOLIDAY_NUMBERS" | "HOLIDAY_EMPTY"
>;

type SentHoliday = Readonly<Record<string, unknown>>;

function isGiven(value: unknown): boolean {
  return value !== undefined && value !== null && value !== "";
}

/** Whether a holiday paid up to `to` may go on to `plannedTo` in later runs. */
export function mayBePlannedTo(plannedTo: unknown, to: Day): plannedTo is Day {
  return isDay(plannedTo) && plannedTo > to && plannedTo <= addDays(to, MOST_DAYS);
}

type HolidayDates = Pick<PaymentHoliday, "from" | "to" | "plannedTo">;

function readDates({ from, to }: SentHoliday): HolidayDates | null {
  if (!isGiven(from) && !isGiven(to)) return {};
  if (!isDay(from) || !isDay(to)) return null;
  return to >= from && to <= addDays(from, MOST_DAYS) ? { from, to } : null;
}

function readPlannedTo({ plannedTo }: SentHoliday, { to }: HolidayDates): HolidayDates | null {
  if (!isGiven(plannedTo)) return {};
  return to !== undefined && mayBePlannedTo(plannedTo, to) ? { plannedTo } : null;
}

/** Two decimals; null when it is absent, undefined when it is no number or out of its range. */
function readNumber(value: unknown, most: number): number | null | undefined {
  if (!isGiven(value)) return null;
  const whole = hundredths(value);
  return whole !== null && whole >= 0 && whole <= most * 100 ? whole / 100 : undefined;
}

function readNumbers(holiday: SentHoliday): Record<NumberField, number | null> | null {
  const read = Object.entries(NUMBERS).map(
    ([field, most]) => [field, readNumber(holiday[field], most)] as const,
  );
  const isSound = read.every(([, number]) => number !== undefined);
  return isSound ? (Object.fromEntries(read) as Record<NumberField, number | null>) : null;
}

/** Builds a holiday from the holiday lines imported from an hours file. */
function holidayOfLines(hourLines: readonly unknown[]): PaymentHoliday | null {
  const lines = hourLines.filter((line) => (line as SentHoliday | null)?.kind === "holiday");
  if (lines.length === 0) return null;
  const { hours, holidayPayPence } = linesTotals(lines);
  return {
    days: null,
    hours: hours.holiday / 100,
    amount: holidayPayPence / 100,
    calculated: null,
    overridden: false,
    method: "import",
    source: "import",
  };
}

export interface RowHoliday {
  /** As the client sent it. */
  raw: unknown;
  /** The holiday pay of the row in pounds: what is paid, whatever was suggested. */
  holidayPay?: unknown;
  hourLines?: readonly unknown[] | null;
}

export function holidayOfRow({
  raw,
  holidayPay = 0,
  hourLines,
}: RowHoliday): { value: PaymentHoliday | null } | { error: HolidayProblem } {
  if (raw === undefined || raw === null) return { value: holidayOfLines(hourLines ?? []) };
  if (typeof raw !== "object" || Array.isArray(raw)) return { error: "HOLIDAY_INVALID" };
  const holiday = raw as SentHoliday;
  const dates = readDates(holiday);
  if (dates === null) return { error: "HOLIDAY_DATES" };
  const numbers = readNumbers(holiday);
  if (numbers === null) return { error: "HOLIDAY_NUMBERS" };
  const { days, hours, calculated, hourly, weeksUsed, salaryShare } = numbers;
  if (!days && !hours) return { error: "HOLIDAY_EMPTY" };
  const planned = readPlannedTo(holiday, dates);
  if (planned === null) return { error: "HOLIDAY_DATES" };

  const amountPence = pence(holidayPay) ?? 0;
  return {
    value: {
      ...dates,
      ...planned,
      days,
      hours,
      amount: amountPence / 100,
      calculated,
      overridden: calculated !== null && pence(calculated) !== amountPence,
      method: METHODS.find((method) => method === holiday.method) ?? "manual",
      hourly,
      floor: FLOORS.find((floor) => floor === holiday.floor) ?? null,
      weeksUsed: weeksUsed === null ? null : Math.round(weeksUsed),
      ...(salaryShare !== null && { salaryShare }),
      source: "manual",
    },
  };
}
