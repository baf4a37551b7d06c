/** The 52-week holiday rates of employees paid weekly, from their payrolls and the weeks before the first of them. */
import type { Employee, RecordId } from "@quorvex/contracts/employee";
import type { NoWeeklyRate, RateKind } from "@quorvex/contracts/holiday";
import type { Day } from "@quorvex/contracts/payPeriod";
import { addDays, daysBetween, toYmd } from "../calendar/days.ts";
import { normaliseFreq } from "../calendar/payPeriods.ts";
import { idText } from "../rti/fieldText.ts";
import { byEmployee, groupBy } from "./groups.ts";
import type { PayHistory } from "./payHistory.ts";
import type { EarlierWeek } from "./periodWeeks.ts";
import { MOST_WEEKS_BACK } from "./referenceWeeks.ts";
import { type HolidayPayroll, isPayment, partOf, sickDaysPaidBy } from "./storedPay.ts";
import {
  type PayWeek,
  weeklyExtrasRate,
  type WeeklyHolidayRate,
  weeklyHolidayRate,
} from "./weeklyRate.ts";

export type RatedEmployee = { _id: RecordId } & Pick<
  Employee,
  "payrollType" | "salaryType" | "holidayBasis" | "includeExtrasInHoliday"
>;

export type StoredWeeklyRate =
  | { eligible: false; reason: NoWeeklyRate }
  | ({ eligible: true; kind: RateKind; includeExtras: boolean } & WeeklyHolidayRate);

export function rateKindOf({ salaryType }: Pick<Employee, "salaryType">): RateKind {
  return salaryType === "hourly" ? "hourly" : "fixedAddOn";
}

/** Why an employee has no 52-week rate of weekly pay. */
export function whyNoWeeklyRate(employee: RatedEmployee): NoWeeklyRate | null {
  const freq = normaliseFreq(employee.payrollType);
  if (freq === null) return "NO_FREQUENCY";
  if (freq !== "W1") return "NOT_WEEKLY";
  if (employee.holidayBasis === "rolledUp") return "ROLLED_UP";
  const isSalaryAlone =
    rateKindOf(employee) === "fixedAddOn" && employee.includeExtrasInHoliday !== true;
  return isSalaryAlone ? "FIXED_NO_EXTRAS" : null;
}

/** The payments of one pay week; an extra one is part of it. A later payroll can have paid its sick days. */
function payWeekOf(
  end: Day,
  payrolls: readonly HolidayPayroll[],
  sickDays: readonly Day[],
): PayWeek {
  const parts = payrolls.map(partOf);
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
      sickDays.some((day) => day <= end && daysBetween(day, end) < 7),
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

function weeklyRateOf(employee: RatedEmployee, weeks: readonly PayWeek[]): StoredWeeklyRate {
  const kind = rateKindOf(employee);
  const includeExtras = employee.includeExtrasInHoliday === true;
  const rate =
    kind === "hourly" ? weeklyHolidayRate({ weeks, includeExtras }) : weeklyExtrasRate(weeks);
  return { eligible: true, kind, includeExtras, ...rate };
}

/** By employee id. Only pay weeks that end before `calcDate` count; without a date only the refusals are given. */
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
      const weeks = payWeeksBefore(day, payrollsOf.get(id) ?? [], historyOf.get(id) ?? []);
      rates.set(id, weeklyRateOf(employee, weeks));
    }
  }
  return rates;
}
