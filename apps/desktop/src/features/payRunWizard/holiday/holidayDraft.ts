/** From what the user enters about a holiday to the holiday record of the row. */
import type { HolidayFacts, PlannedHoliday } from "@quorvex/contracts/holiday";
import type { Day, DayRange } from "@quorvex/contracts/payPeriod";
import { workingDaysBetween } from "@quorvex/rules/calendar/workingDays";
import {
  daysFromHours,
  holidayAmount,
  type HolidayPrice,
  hoursFromDays,
} from "@quorvex/rules/holiday/holidayAmount";
import { holidayDaysBetween } from "@quorvex/rules/holiday/holidayDays";
import { leaveYearOf } from "@quorvex/rules/holiday/leaveYear";
import { salaryHolidayShare } from "@quorvex/rules/holiday/salaryShare";
import { poundsOf, toPenny } from "@quorvex/rules/money/pounds";
import { type Facts, type RowHolidayRecord, type RunRow, setExtra } from "../payment/runRow.ts";

export interface HolidayDraft {
  mode: RowHolidayRecord["mode"];
  from: Day;
  to: Day;
  days: number | null;
  hours: number | null;
  /** The hours of a normal working day, if the user typed them. */
  dayHours: number | null;
  /** The days of the week on which the employee works, 0 for Sunday. */
  weekdays: number[];
}

export interface PricedHoliday {
  holiday: RowHolidayRecord;
  price: HolidayPrice;
  /** Working days of the entered dates that fall before and after the pay period. */
  earlierDays: number;
  laterDays: number;
}

/** Commission and overtime count for the first four weeks of a leave year (Working Time Regulations 1998, reg. 13). */
const WEEKS_WITH_EXTRAS = 4;

/** The sick days that the entered dates have in the pay period. They aren't holiday. */
export function sickDaysIn(
  { mode, from, to }: HolidayDraft,
  { pattern }: Pick<HolidayFacts, "pattern">,
  facts: Pick<Facts, "statutorySickPay">,
  period: DayRange,
): Day[] {
  const { sick } = holidayDaysBetween(from, to, facts, pattern);
  return mode === "dates" ? sick.filter((day) => day >= period.start && day <= period.end) : [];
}

function lengthOf(
  draft: HolidayDraft,
  info: HolidayFacts,
  facts: Pick<Facts, "statutorySickPay">,
  period: DayRange,
) {
  const dayHours = draft.dayHours ?? info.dayHours;
  const noDates: Pick<RowHolidayRecord, "from" | "to" | "plannedTo"> = {};
  const withoutDates = { earlierDays: 0, laterDays: 0, dates: noDates };
  if (draft.mode === "hours")
    return {
      ...withoutDates,
      days: daysFromHours(draft.hours, dayHours),
      hours: draft.hours,
    };
  if (draft.mode === "days")
    return {
      ...withoutDates,
      days: draft.days,
      hours: hoursFromDays(draft.days, dayHours),
    };
  const entered = workingDaysBetween(draft.from, draft.to, info.pattern);
  const inPeriod = entered.filter((day) => day >= period.start && day <= period.end);
  const days = inPeriod.length - sickDaysIn(draft, info, facts, period).length;
  const laterDays = entered.filter((day) => day > period.end).length;
  const dates = {
    from: inPeriod[0],
    to: inPeriod.at(-1),
    ...(laterDays > 0 && { plannedTo: draft.to }),
  };
  return {
    days,
    hours: hoursFromDays(days, dayHours),
    earlierDays: entered.length - inPeriod.length - laterDays,
    laterDays,
    dates,
  };
}

/** The leave year of a day, and the days that were already taken in it. */
function leaveYearOn(day: Day, { leaveYear, takenEver }: HolidayFacts) {
  const { start } = leaveYear;
  const year = leaveYearOf({
    day,
    setting: start && { month: Number(start.slice(5, 7)), day: Number(start.slice(8)) },
  });
  if (year.basis === "unknown") return null;
  const taken = takenEver.filter((holiday) => holiday.day >= year.start && holiday.day <= year.end);
  return { start: year.start, takenDays: taken.reduce((sum, { days }) => sum + (days ?? 0), 0) };
}

/** Null while the draft has no holiday inside the pay period. */
export function priceHoliday(
  draft: HolidayDraft,
  info: HolidayFacts,
  facts: Pick<Facts, "statutorySickPay">,
  row: RunRow,
  period: DayRange,
): PricedHoliday | null {
  const { days, hours, earlierDays, laterDays, dates } = lengthOf(draft, info, facts, period);
  if (!days && !hours) return null;
  const year = leaveYearOn(dates.from ?? period.start, info);
  const extrasDays = year && Math.max(0, WEEKS_WITH_EXTRAS * info.daysPerWeek - year.takenDays);
  const price = holidayAmount({
    info: { ...info, dayHours: draft.dayHours ?? info.dayHours },
    days,
    hours,
    extrasDays,
  });
  const share =
    row.salaryType === "fixed" &&
    days !== null &&
    salaryHolidayShare({
      annualSalary: info.annualSalary,
      daysPerWeek: info.daysPerWeek,
      holidayDays: days,
      periodSalary: row.salary,
      periodWorkingDays: workingDaysBetween(period.start, period.end, info.pattern).length,
    });
  const holiday: RowHolidayRecord = {
    mode: draft.mode,
    ...dates,
    days,
    hours,
    calculated: poundsOf(price.amountPence),
    method: info.method,
    hourly: price.ratePence === null ? null : poundsOf(price.ratePence),
    floor: price.floor,
    weeksUsed: info.weeksUsed,
    leaveYearStart: year?.start ?? null,
    ...(share && { salaryShare: poundsOf(share.holidayPence) }),
    ...(info.hourly && info.normalPeriodHours !== null && { normalHours: info.normalPeriodHours }),
    ...(draft.dayHours !== null && { dayHoursTyped: draft.dayHours }),
  };
  return { holiday, price, earlierDays, laterDays };
}

const REGULAR_FROM = 3;

/** True if the holiday pay may have to include overtime and commission, and the record leaves them out. */
export function mayLackExtras({ method, includeExtras }: HolidayFacts, facts: Facts): boolean {
  const withExtras = facts.recentPayrolls.filter(
    ({ extrasUsed }) => extrasUsed.includes("overtimePay") || extrasUsed.includes("commission"),
  );
  return !includeExtras && method !== "rolledUp" && withExtras.length >= REGULAR_FROM;
}

export function applyHoliday(row: RunRow, holiday: RowHolidayRecord): Partial<RunRow> {
  return {
    holiday,
    ...(holiday.calculated ? setExtra(row, "holidayPay", holiday.calculated) : {}),
  };
}

type EarlierHoliday = Pick<RowHolidayRecord, "mode" | "from" | "to" | "days" | "hours">;

/** A payment has one holiday. This one, entered or planned before, isn't in it any more with the dates of another. */
export function leftOutHoliday(
  { mode }: HolidayDraft,
  { holiday: { from = "", to = "" } }: PricedHoliday,
  { holiday }: RunRow,
  plan: PlannedHoliday | null | undefined,
): EarlierHoliday | null {
  const planned = plan?.inPeriod && { mode: "dates" as const, hours: null, ...plan.inPeriod };
  const before = holiday ?? planned;
  if (mode !== "dates" || !before) return null;
  const isSame = before.from && before.to && from <= before.to && to >= before.from;
  return isSame ? null : before;
}

/** Both holidays, as one length without dates. Null beside one in hours, if nobody knows how long a day is. */
export function bothLengths(
  { holiday }: PricedHoliday,
  before: EarlierHoliday,
): Pick<HolidayDraft, "mode" | "days" | "hours"> | null {
  const mode = before.mode === "hours" ? "hours" : "days";
  if (!holiday[mode]) return null;
  const sum = toPenny((before[mode] ?? 0) + (holiday[mode] ?? 0));
  return { days: null, hours: null, mode, [mode]: sum };
}

/** Only a holiday with dates plans the days after the pay period. */
export function losesPlan(draft: HolidayDraft, { holiday }: RunRow, { end }: DayRange): boolean {
  return draft.mode !== "dates" && [draft.to, holiday?.plannedTo ?? ""].some((day) => day > end);
}

/** Starts from the row's holiday, or else from the days that an earlier run planned. */
export function initialDraft(
  { holiday }: RunRow,
  plan: PlannedHoliday | null | undefined,
  { pattern }: Pick<HolidayFacts, "pattern">,
): HolidayDraft {
  const plannedTo = plan?.later
    ? plan.plans.find(({ from }) => from <= (plan.inPeriod?.to ?? ""))?.to
    : undefined;
  return {
    mode: holiday?.mode ?? "dates",
    from: holiday?.from ?? plan?.inPeriod?.from ?? "",
    to: holiday?.plannedTo ?? holiday?.to ?? plannedTo ?? plan?.inPeriod?.to ?? "",
    days: holiday?.days ?? null,
    hours: holiday?.hours ?? null,
    dayHours: holiday?.dayHoursTyped ?? null,
    weekdays: [...pattern],
  };
}
