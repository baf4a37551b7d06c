/** The inputs for pricing a new holiday, for each employee of a pay run. */
import type { Employee } from "@quorvex/contracts/employee";
import type { HolidayFacts, HolidayMethod } from "@quorvex/contracts/holiday";
import type { Day, PayFrequency } from "@quorvex/contracts/payPeriod";
import type { MinimumWageConfig } from "@quorvex/contracts/taxYearConfig";
import { toYmd } from "../calendar/days.ts";
import { leavingDayOf } from "../calendar/leavingDay.ts";
import { normaliseFreq, periodRange } from "../calendar/payPeriods.ts";
import { patternOf } from "../calendar/workingDays.ts";
import { poundsOf } from "../money/pounds.ts";
import { idText } from "../rti/fieldText.ts";
import { statutoryDays } from "./entitlement.ts";
import { groupBy } from "./groups.ts";
import type { LiveHoliday } from "./holidayRecords.ts";
import { entitlementOf, type SummaryEmployee } from "./holidaySummary.ts";
import { dayHoursOf, takenFrom } from "./holidayTaken.ts";
import { leaveYearOf } from "./leaveYear.ts";
import { type NmwEmployee, nmwExcludedReason, nmwRateFor } from "../hours/minimumWage.ts";
import type { PayHistory } from "./payHistory.ts";
import { isRolledUp } from "./rolledUpPay.ts";
import { type PeriodRatedEmployee, periodRatesFrom } from "./storedPeriodRate.ts";
import { holidayRatesFrom, type RatedEmployee } from "./storedWeeklyRate.ts";
import type { WeekAverages } from "./weekAverages.ts";
import { paidWithoutDays, type UndatedHolidayPay } from "./undatedPay.ts";

/**
 * The union of what the rate, summary and minimum wage modules read from an employee, plus the
 * fields read here. A new field read below has to be in one of these types.
 */
export type HolidayEmployee = RatedEmployee &
  PeriodRatedEmployee &
  SummaryEmployee &
  NmwEmployee &
  Pick<
    Employee,
    "hourlyPrice" | "fixedSalary" | "dateOfBirth" | "apprenticeStart" | "leavingDetails"
  >;

/** An employee with the pay period that holds the payday. */
interface PaidEmployee {
  /**
   * The id as text, the key of every map in this module.
   */
  id: string;
  employee: HolidayEmployee;
  freq: PayFrequency;
  /** Averages use the pay before this day, and the minimum wage in force on it applies. */
  periodStart: Day;
}

/** The figures that both kinds of 52-week rate have. */
type RateFigures = Partial<WeekAverages> &
  Pick<WeekAverages, "weeksUsed" | "complete"> & { skipped: Readonly<Record<string, number>> };

/**
 * Stands in for an employee without an average. `weeksUsed: 0` is what makes `methodOf` choose the
 * record rate for hourly staff.
 */
const NO_RATE: RateFigures = { weeksUsed: 0, complete: false, skipped: {} };

/** The first day of the pay period that holds a payday; null without a pay frequency. */
export function leaveStartOf(
  { payrollType }: Pick<Employee, "payrollType">,
  payDay: Day,
): Day | null {
  const freq = normaliseFreq(payrollType);
  return freq === null ? null : periodRange(payDay, freq).start;
}

/**
 * Gives a list of one or none, so that `infoFrom` can drop employees without a pay frequency
 * through `flatMap`.
 */
function paidOn(payDay: Day, employee: HolidayEmployee): PaidEmployee[] {
  const freq = normaliseFreq(employee.payrollType);
  const periodStart = leaveStartOf(employee, payDay);
  if (freq === null || periodStart === null) return [];
  return [{ id: idText(employee._id), employee, freq, periodStart }];
}

/**
 * Salaried staff need an average only for their extras. Everyone left out here ends up with
 * `NO_RATE`.
 */
function isPricedByAverage({ employee }: PaidEmployee): boolean {
  const { salaryType, includeExtrasInHoliday } = employee;
  return !isRolledUp(employee) && (salaryType === "hourly" || includeExtrasInHoliday === true);
}

/** The 52-week figures by employee id, calculated in one batch per pay frequency. */
function averagesFor(
  everybody: readonly PaidEmployee[],
  { payrolls, history }: PayHistory,
): Map<string, RateFigures> {
  const averages = new Map<string, RateFigures>();
  // The frequency decides which calculation runs, and each one takes a single start day for its
  // whole batch.
  const groups = groupBy(everybody.filter(isPricedByAverage), ({ freq }) => freq);
  for (const [freq, group] of groups) {
    const employees = group.map(({ employee }) => employee);
    // The first employee's start serves the whole group: it follows from the payday and the
    // frequency alone, and both are the same for everyone in it.
    const leaveStart = group[0]?.periodStart;
    const rates =
      freq === "W1"
        ? holidayRatesFrom({ employees, calcDate: leaveStart, payrolls, history })
        : periodRatesFrom({ employees, leaveStart, payrolls, history });
    // Results without `weeksUsed` carry no figures. Leaving them out of the map lets `infoFrom`
    // fall back to `NO_RATE`.
    for (const [id, rate] of rates) if ("weeksUsed" in rate) averages.set(id, rate);
  }
  return averages;
}

/** Falls back to the employee's own rate if no week counts towards the average yet. */
function methodOf({ employee, freq }: PaidEmployee, { weeksUsed }: RateFigures): HolidayMethod {
  // This has to come before the check of `weeksUsed`: rolled-up employees are never averaged, so
  // their 0 weeks would otherwise read as "recordRate".
  if (isRolledUp(employee)) return "rolledUp";
  if (employee.salaryType !== "hourly") {
    return employee.includeExtrasInHoliday === true ? "fixedAddOn" : "salaryContinues";
  }
  // With "recordRate" the pricing ignores `holidayHourly` and starts from `recordHourly`, raised
  // to the minimum wage if that is higher.
  if (weeksUsed === 0) return "recordRate";
  return freq === "W1" ? "weekly52" : "monthly52";
}

function minimumHourly(
  { employee, periodStart }: PaidEmployee,
  blocks: readonly MinimumWageConfig[],
): number | null {
  // Null means that no minimum applies or none was found. The pricing then sets no floor, rather
  // than a floor of zero.
  if (nmwExcludedReason(employee)) return null;
  const { dateOfBirth, apprenticeStart: apprenticeSince } = employee;
  const found = nmwRateFor({ blocks, periodStart, dateOfBirth, apprenticeSince });
  return "rate" in found ? found.rate : null;
}

/**
 * Keeps an unknown figure apart from a real 0, which a plain truthiness check would turn into
 * null.
 */
function inPounds(pence: number | null | undefined): number | null {
  return typeof pence === "number" ? poundsOf(pence) : null;
}

/**
 * Extends `PayHistory` so that `infoFrom` can hand its whole input to `averagesFor`.
 */
export interface HolidayFactsInput extends PayHistory {
  company: { holidayYearStart?: unknown };
  employees: readonly HolidayEmployee[];
  payDate: unknown;
  holidays: readonly LiveHoliday[];
  /** The minimum wages of every year. */
  blocks: readonly MinimumWageConfig[];
  /** The payments with holiday pay but no holiday. */
  undatedPay?: readonly UndatedHolidayPay[];
}

/** A payment after leaving still belongs to the last leave year of the employment. */
function leaveYearDay(employee: HolidayEmployee, payDay: Day): Day {
  // If the employee left on 5 March and is paid on 28 March, 5 March picks the leave year. A
  // leaving day on or after the payday changes nothing.
  const leavingDay = leavingDayOf(employee);
  return leavingDay !== null && leavingDay < payDay ? leavingDay : payDay;
}

function factsOf(
  paid: PaidEmployee,
  payDay: Day,
  rate: RateFigures,
  { company, blocks, holidays, undatedPay = [] }: HolidayFactsInput,
): Omit<HolidayFacts, "taken" | "takenEver"> {
  // Leaves out `taken` and `takenEver`, because counting them needs the leave year and day length
  // worked out here.
  const { employee, freq } = paid;
  const leaveYear = leaveYearOf({
    day: leaveYearDay(employee, payDay),
    setting: company.holidayYearStart,
    employmentStart: toYmd(employee.dateStarted),
  });
  const pattern = patternOf(employee);
  // The length of the pattern is the working week: five weekdays give 5. It sets the statutory
  // days and the day length, and the pricing divides the weekly extras by it.
  const daysPerWeek = pattern.length;
  const isHourly = employee.salaryType === "hourly";
  // Hourly staff get period hours and no salary, the others a salary and no period hours. Zero
  // hours become null, both for the average week and for the period; an average of 3,750
  // hundredths becomes 37.5. Rolled-up employees get no figures for pay without days, since
  // spreading `false` adds nothing.
  return {
    method: methodOf(paid, rate),
    freq,
    hourly: isHourly,
    includeExtras: employee.includeExtrasInHoliday === true,
    holidayHourly: inPounds(rate.holidayHourlyPence),
    basicHourly: inPounds(rate.basicHourlyPence),
    recordHourly: employee.hourlyPrice ?? null,
    nmwHourly: minimumHourly(paid, blocks),
    extrasWeekly: inPounds(rate.extrasWeeklyPence),
    annualSalary: isHourly ? null : (employee.fixedSalary ?? null),
    weeksUsed: rate.weeksUsed,
    complete: rate.complete,
    skipped: rate.skipped,
    avgWeekHours: rate.avgWeekNormalCenti ? rate.avgWeekNormalCenti / 100 : null,
    pattern,
    daysPerWeek,
    dayHours: dayHoursOf({ emp: employee, freq, rate, daysPerWeek }),
    normalPeriodHours: isHourly ? employee.hoursTotal || null : null,
    leaveYear,
    entitlementDays: entitlementOf(employee),
    statutoryDays: statutoryDays(daysPerWeek),
    ...(!isRolledUp(employee) && paidWithoutDays(paid.id, leaveYear, undatedPay, holidays)),
  };
}

/** By employee id; an employee without a pay frequency has no facts. */
export function infoFrom(input: HolidayFactsInput): Map<string, HolidayFacts> {
  // A pay date that can't be read gives an empty map, as no period or leave year can be found
  // without it.
  const payDay = toYmd(input.payDate);
  if (payDay === null) return new Map();
  const everybody = input.employees.flatMap((employee) => paidOn(payDay, employee));
  // Calculated once for the whole run, before any facts, so that each employee's facts only look
  // up a result.
  const averages = averagesFor(everybody, input);
  // All facts have to exist before the holidays are counted, because `takenFrom` needs everyone's
  // leave year and day length. The id is carried along only to build those maps.
  const facts = everybody.map((paid) => ({
    id: paid.id,
    ...factsOf(paid, payDay, averages.get(paid.id) ?? NO_RATE, input),
  }));
  const { taken, all } = takenFrom({
    holidays: input.holidays,
    yearOf: new Map(facts.map(({ id, leaveYear }) => [id, leaveYear])),
    dayHoursOfEmp: new Map(facts.map(({ id, dayHours }) => [id, dayHours])),
  });
  // One object shared by everyone without counted holidays, so callers must not change it.
  const noneTaken = { days: 0, hours: 0, records: 0 };
  // Drops the id from the facts, as it is now the key.
  return new Map(
    facts.map(({ id, ...fact }) => [
      id,
      { ...fact, taken: taken.get(id) ?? noneTaken, takenEver: all.get(id) ?? [] },
    ]),
  );
}
