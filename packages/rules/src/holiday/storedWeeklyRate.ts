/** The 52-week holiday rates of employees paid weekly, from their payrolls and the weeks before the first of them. */
import type { Employee } from "@quorvex/contracts/employee";
import type { NoWeeklyRate, RateKind } from "@quorvex/contracts/holiday";
import type { Day, DayRange } from "@quorvex/contracts/payPeriod";
import { addDays, daysBetween, toYmd } from "../calendar/days.ts";
import { normaliseFreq } from "../calendar/payPeriods.ts";
import { idText } from "../rti/fieldText.ts";
import { byEmployee, groupBy } from "./groups.ts";
import type { PayHistory } from "./payHistory.ts";
import type { EarlierWeek } from "./periodWeeks.ts";
import { MOST_WEEKS_BACK } from "./referenceWeeks.ts";
import { isRolledUp } from "./rolledUpPay.ts";
import { type HolidayPayroll, isPayment, partOf, sickDaysPaidBy } from "./storedPay.ts";
import { type PeriodRatedEmployee, periodRatesFrom, rateKindOf } from "./storedPeriodRate.ts";
import type { WeekAverages } from "./weekAverages.ts";
import { type PayWeek, weeklyExtrasRate, weeklyHolidayRate } from "./weeklyRate.ts";

/** The days and absences of the record are needed only for people who were paid less often before. */
export type RatedEmployee = PeriodRatedEmployee &
  Pick<Employee, "payrollType" | "salaryType" | "holidayBasis" | "includeExtrasInHoliday">;

/** The averages, with the weeks left out by reason, and the last day of each week that counts. */
interface WeeklyFigures extends WeekAverages {
  skipped: Record<string, number>;
  used: Day[];
}

export type StoredWeeklyRate =
  | { eligible: false; reason: NoWeeklyRate }
  | ({ eligible: true; kind: RateKind; includeExtras: boolean } & WeeklyFigures);

/** Why an employee has no 52-week rate of weekly pay. */
export function whyNoWeeklyRate(employee: RatedEmployee): NoWeeklyRate | null {
  const freq = normaliseFreq(employee.payrollType);
  if (freq === null) return "NO_FREQUENCY";
  if (freq !== "W1") return "NOT_WEEKLY";
  if (isRolledUp(employee)) return "ROLLED_UP";
  const isSalaryAlone =
    rateKindOf(employee) === "fixedAddOn" && employee.includeExtrasInHoliday !== true;
  return isSalaryAlone ? "FIXED_NO_EXTRAS" : null;
}

/** The days of the pay week's hours. They are of an earlier week where people are paid a week in hand. */
function workedDaysOf(end: Day, payrolls: readonly HolidayPayroll[]): DayRange[] {
  const ofOthers = payrolls.flatMap(({ payment }) => payment.hoursPeriod ?? []);
  return ofOthers.length > 0 ? ofOthers : [{ start: addDays(end, -6), end }];
}

/** The payments of one pay week; an extra one is part of it. Another payroll can have paid the sick days of its hours. */
function payWeekOf(
  end: Day,
  payrolls: readonly HolidayPayroll[],
  sickDays: readonly Day[],
): PayWeek {
  const parts = payrolls.map(partOf);
  const worked = workedDaysOf(end, payrolls);
  const sumOf = (
    field: "basicPence" | "normalCenti" | "extrasPence" | "holidayPence" | "holidayCenti",
  ) => parts.reduce((sum, part) => sum + part[field], 0);
  return {
    end,
    basicPence: sumOf("basicPence"),
    normalCenti: sumOf("normalCenti"),
    extrasPence: sumOf("extrasPence"),
    holidayPence: sumOf("holidayPence"),
    holidayCenti: sumOf("holidayCenti"),
    sick:
      parts.some(({ sick }) => sick) ||
      worked.some((time) => sickDays.some((day) => time.start <= day && day <= time.end)),
    statutory: parts.some(({ statutory }) => statutory),
    multiPeriod: parts.some(({ multiPeriod }) => multiPeriod),
    salaried: parts.some(({ salaried }) => salaried),
  };
}

function earlierPayWeek({ excluded, ...week }: EarlierWeek): PayWeek {
  return {
    end: addDays(week.weekStart, 6),
    basicPence: week.payPence,
    normalCenti: week.hoursCenti,
    extrasPence: week.extrasPence,
    holidayPence: 0,
    holidayCenti: 0,
    sick: excluded === "sick",
    statutory: excluded === "statutory",
    multiPeriod: false,
  };
}

function newestFirst(weeks: readonly PayWeek[]): PayWeek[] {
  return weeks.toSorted((a, b) => daysBetween(a.end, b.end));
}

/** Weeks from previous software are used only before the first payroll here, never to fill a later gap. */
function payWeeksBefore(
  day: Day,
  payrolls: readonly HolidayPayroll[],
  history: readonly EarlierWeek[],
): PayWeek[] {
  const earliest = addDays(day, -7 * MOST_WEEKS_BACK);
  const paid = payrolls.filter((payroll) => {
    const { payFreq, period } = payroll.payment;
    const isRecent = period && period.end >= earliest && period.end < day;
    return isRecent && payFreq === "W1" && isPayment(payroll);
  });
  const own = groupBy(paid, ({ payment }) => payment.period?.end ?? "");
  const firstOwnDay = paid.reduce((first, { payment: { period } }) => {
    return period && period.start < first ? period.start : first;
  }, day);
  const sickDays = payrolls.flatMap(sickDaysPaidBy);
  const earlier = history
    .filter(({ weekStart }) => weekStart >= earliest)
    .map(earlierPayWeek)
    .filter(({ end }) => end < firstOwnDay);
  return [
    ...newestFirst(Array.from(own, ([end, week]) => payWeekOf(end, week, sickDays))),
    ...newestFirst(earlier),
  ];
}

/** True for a payment from before this day that wasn't weekly pay. */
export function isOfOtherFrequency(payroll: HolidayPayroll, day: Day): boolean {
  const { payFreq, period } = payroll.payment;
  return payFreq !== "W1" && (period?.start ?? day) < day && isPayment(payroll);
}

/** Calendar weeks can also take the pay of months. Null if none of them counts. */
function rateOfAllPay(employee: RatedEmployee, day: Day, pay: PayHistory): WeeklyFigures | null {
  const rates = periodRatesFrom({ employees: [employee], leaveStart: day, ...pay });
  const rate = rates.get(idText(employee._id));
  if (!rate || rate.weeksUsed === 0) return null;
  const none = weeklyExtrasRate([]);
  const used = rate.kind === "hourly" ? rate.weeks.map(({ end }) => end) : none.used;
  return { ...none, ...rate, skipped: { ...none.skipped, ...rate.skipped }, used };
}

function weeklyRateOf(employee: RatedEmployee, day: Day, pay: PayHistory): StoredWeeklyRate {
  const kind = rateKindOf(employee);
  const includeExtras = employee.includeExtrasInHoliday === true;
  const weeks = payWeeksBefore(day, pay.payrolls, pay.history);
  const ofWeeks =
    kind === "hourly" ? weeklyHolidayRate({ weeks, includeExtras }) : weeklyExtrasRate(weeks);
  const needsMore =
    !ofWeeks.complete && pay.payrolls.some((payroll) => isOfOtherFrequency(payroll, day));
  const rate = (needsMore && rateOfAllPay(employee, day, pay)) || ofWeeks;
  return { eligible: true, kind, includeExtras, ...rate };
}

/**
 * By employee id. Only pay weeks that end before `calcDate` count; without a date only the refusals are given. Until there are 52 of
 * them, the longer periods of a pay frequency before count too.
 */
export function holidayRatesFrom({
  employees,
  calcDate,
  payrolls,
  history,
}: { employees: readonly RatedEmployee[]; calcDate: unknown } & PayHistory): Map<
  string,
  StoredWeeklyRate
> {
  const day = toYmd(calcDate);
  const payrollsOf = groupBy(payrolls, ({ employee }) => idText(employee));
  const historyOf = byEmployee(history);
  const rates = new Map<string, StoredWeeklyRate>();
  for (const employee of employees) {
    const id = idText(employee._id);
    const reason = whyNoWeeklyRate(employee);
    if (reason) rates.set(id, { eligible: false, reason });
    else if (day !== null) {
      const own = { payrolls: payrollsOf.get(id) ?? [], history: historyOf.get(id) ?? [] };
      rates.set(id, weeklyRateOf(employee, day, own));
    }
  }
  return rates;
}
