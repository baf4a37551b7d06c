/** From what the user enters about a holiday to the holiday record of the row. */
import type { HolidayFacts, HolidayMethod, PlannedHoliday } from "@quorvex/contracts/holiday";
import type { Day, DayRange } from "@quorvex/contracts/payPeriod";
import { addDays } from "@quorvex/rules/calendar/days";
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
import type { WorkedRow } from "../payment/workRow.ts";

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
  /** A salary goes on during a holiday that is taken. One that isn't is owed on leaving. Null until the user has said which. */
  kind: "taken" | "owed" | null;
}

export interface PricedHoliday {
  holiday: RowHolidayRecord;
  price: HolidayPrice;
  /** Working days of the entered dates that fall before and after the pay period. */
  earlierDays: number;
  laterDays: number;
}

const PAID_IN_SALARY: readonly (HolidayMethod | null)[] = ["salaryContinues", "fixedAddOn"];

/** The last payment of a salary, and those after it, can have holiday of either kind. */
export function asksForKind(
  { method }: Pick<HolidayFacts, "method">,
  { row, payment }: Pick<WorkedRow, "row" | "payment">,
): boolean {
  const isLast = row.pal !== null || payment?.effects.isFinal === true;
  return isLast && PAID_IN_SALARY.includes(method);
}

/** Commission and overtime count for the first four weeks of a leave year (Working Time Regulations 1998, reg. 13). */
const WEEKS_WITH_EXTRAS = 4;

/**
 * The days whose holiday a payment can have: those of its pay period, and those on which its imported hours were worked, if all are
 * before it, as where a week is paid in hand. An earlier payment may have had the holiday of these already.
 */
export function holidayPeriod(
  { salaryType, hourLines, hoursPeriod }: RunRow,
  { recentPayrolls }: Pick<Facts, "recentPayrolls">,
  period: DayRange,
): DayRange {
  const { start, end } = hoursPeriod ?? period;
  // An employer's weeks, and calendar months, don't end with those of the tax year.
  const isJustBefore = end < period.start && addDays(end, 7) >= period.start;
  if (salaryType !== "hourly" || !hourLines || !isJustBefore) return period;
  const isPaid = recentPayrolls.some(({ holiday }) => (holiday?.to ?? "") >= start);
  return isPaid ? period : { start, end: period.end };
}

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

/** The pay for days that are owed on top of the salary, so the salary of a period doesn't limit it. */
function owedPence(days: number, { annualSalary, daysPerWeek }: HolidayFacts): number {
  const salary = { annualSalary, daysPerWeek, periodSalary: annualSalary };
  return salaryHolidayShare({ ...salary, holidayDays: days })?.holidayPence ?? 0;
}

/** Null while the draft has no holiday inside the pay period, or nobody has said of which kind it is. */
export function priceHoliday(
  draft: HolidayDraft,
  info: HolidayFacts,
  facts: Pick<Facts, "statutorySickPay">,
  row: RunRow,
  period: DayRange,
): PricedHoliday | null {
  const { days, hours, earlierDays, laterDays, dates } = lengthOf(draft, info, facts, period);
  if (draft.kind === null || (!days && !hours)) return null;
  const year = leaveYearOn(dates.from ?? period.start, info);
  const extrasDays = year && Math.max(0, WEEKS_WITH_EXTRAS * info.daysPerWeek - year.takenDays);
  const isOwed = draft.kind === "owed";
  const paid = holidayAmount({
    info: { ...info, dayHours: draft.dayHours ?? info.dayHours },
    days,
    hours,
    extrasDays,
  });
  const price = isOwed
    ? {
        ...paid,
        amountPence: paid.amountPence + owedPence(days ?? 0, info),
        needHours: days === null,
      }
    : paid;
  const share =
    !isOwed &&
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
    // Until the weekdays are known, nobody can say how many days the hours are.
    days: draft.weekdays.length > 0 ? days : null,
    hours,
    calculated: poundsOf(price.amountPence),
    method: isOwed ? "manual" : info.method,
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

/** A holiday that adds nothing leaves what somebody typed, but not what the holiday before it has added. */
export function applyHoliday(row: RunRow, holiday: RowHolidayRecord): Partial<RunRow> {
  const [before, now] = [row.holiday?.calculated, holiday.calculated];
  const isChanged = Boolean(now || (before && before === row.holidayPay));
  return { holiday, ...(isChanged && setExtra(row, "holidayPay", now || null)) };
}

/** Of a holiday that the payment has already. */
function kindOf({ method }: Pick<RowHolidayRecord, "method">): HolidayDraft["kind"] {
  return method === "manual" ? "owed" : "taken";
}

/** The length of a holiday that was taken isn't what is still owed. */
export function withKind(
  draft: HolidayDraft,
  kind: HolidayDraft["kind"],
  { holiday }: RunRow,
): HolidayDraft {
  const isOfOther =
    holiday &&
    kindOf(holiday) !== kind &&
    draft.days === (holiday.days ?? null) &&
    draft.hours === (holiday.hours ?? null);
  const mode = kind === "owed" && draft.mode === "dates" ? "days" : draft.mode;
  return { ...draft, kind, mode, ...(isOfOther && { days: null, hours: null }) };
}

type EarlierHoliday = Pick<RowHolidayRecord, "mode" | "from" | "to" | "days" | "hours"> &
  Partial<Pick<RowHolidayRecord, "method">>;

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

/**
 * Both holidays, as one length without dates. Null beside one in hours, if nobody knows how long a day is, and beside one that is
 * owed on leaving: a salary would go on for both.
 */
export function bothLengths(
  { holiday }: PricedHoliday,
  before: EarlierHoliday,
): Pick<HolidayDraft, "mode" | "days" | "hours"> | null {
  const mode = before.mode === "hours" ? "hours" : "days";
  if (!holiday[mode] || before.method === "manual") return null;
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
  isKindAsked = false,
): HolidayDraft {
  const holidayKind = holiday ? kindOf(holiday) : null;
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
    kind: isKindAsked ? holidayKind : "taken",
  };
}
