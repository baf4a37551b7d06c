/*
 * Follows a holiday from the payroll that pays it to the figures read back later. A paid holiday
 * becomes one record or one for each leave year; `liveHolidays` then keeps the records whose
 * payroll is in the list, and the plans, the leave-year summary and the facts of a run are all
 * worked out from those. The cases share one weekly-paid employee, two payrolls and two
 * consecutive weeks of April 2026, so a changed date or id in these fixtures shifts expected
 * values in several suites.
 */
import { describe, expect, test } from "vitest";
import type { HolidayRecord } from "@quorvex/contracts/holiday";
import type { Day } from "@quorvex/contracts/payPeriod";
import { buildPeriodIdentity } from "../calendar/payPeriods.ts";
import { config, nmwBlocks } from "../taxYear/taxYearConfig.ts";
import { type HolidayEmployee, type HolidayFactsInput, infoFrom } from "./holidayFacts.ts";
import { plannedFrom, planWithoutSickDays } from "./holidayPlans.ts";
import { holidayRecordOf, holidayRecordsOf, liveHolidays } from "./holidayRecords.ts";
import { summaryFrom } from "./holidaySummary.ts";
import { dayHoursOf } from "./holidayTaken.ts";
import type { HolidayPayroll } from "./storedPay.ts";

/**
 * These are the runs that count. A record with any other `payrollId`, such as "run 3" or "gone"
 * below, is dropped by `liveHolidays`.
 */
const payrolls = [
  { _id: "run 1", multiPayrollId: "MP-1", payment: { paymentDate: "2026-04-17" } },
  { _id: "run 2", multiPayrollId: "MP-2", payment: { paymentDate: "2026-04-24" } },
];

/**
 * `fields` is spread last, so a test can replace any default, including the payroll, which is "run
 * 1" unless stated.
 */
function record(id: string, fields: Partial<HolidayRecord> & { day: Day }): HolidayRecord {
  return {
    _id: id,
    companyId: "company",
    employeeId: "ann",
    payrollId: "run 1",
    amountPence: 0,
    overridden: false,
    source: "manual",
    createdAt: "2026-04-17",
    updatedAt: "2026-04-17",
    ...fields,
  };
}

/** Two weeks of holiday, of which the payroll paid only the first. */
const fortnight = record("fortnight", {
  day: "2026-04-13",
  from: "2026-04-13",
  to: "2026-04-17",
  plannedTo: "2026-04-24",
  days: 5,
  hours: 37.5,
});
/**
 * Pays exactly the days that `fortnight` left planned, in the next run. With both records live,
 * nothing is left to plan.
 */
const secondWeek = record("second week", {
  day: "2026-04-20",
  from: "2026-04-20",
  to: "2026-04-24",
  days: 5,
  hours: 37.5,
  payrollId: "run 2",
});
const live = (...records: HolidayRecord[]) => liveHolidays(records, payrolls);

const ann = {
  _id: "ann",
  payrollType: "W1",
  salaryType: "hourly",
  hoursTotal: 37.5,
} satisfies HolidayEmployee;

// A day is the hours of a week divided by the days of a week. 162.5 hours a month are 162.5 × 12 /
// 52 = 37.5 a week, so 7.5 a day over five days. In the second row the average week of 3,750
// hundredths decides, not the 20 hours of the employee. A quarter gives hours only through an
// average week, and without any hours or any working days the result is null.
test.each([
  ["M1", 162.5, null, 5, 7.5],
  ["M1", 20, 3_750, 5, 7.5],
  ["W4", 120, null, 4, 7.5],
  ["M3", 487.5, null, 5, null],
  ["M3", 0, 3_750, 5, 7.5],
  ["W1", 0, null, 5, null],
  ["W1", 37.5, 3_750, 0, null],
] as const)(
  "%s, %s hours a period, %s in an average week of %i days: a day has %s",
  (freq, hoursTotal, avgWeekNormalCenti, daysPerWeek, hours) => {
    expect(
      dayHoursOf({ emp: { hoursTotal }, freq, rate: { avgWeekNormalCenti }, daysPerWeek }),
    ).toBe(hours);
  },
);

describe("what is recorded of a holiday", () => {
  // There is no company holiday year here, so leave years start on 10 April, the anniversary of
  // the start date. The pay period begins on 6 April, just before it, which lets the two tests
  // below land in different leave years.
  const paid = {
    companyId: "company",
    employeeId: "ann",
    payrollId: "run 1",
    period: { start: "2026-04-06", end: "2026-05-05" },
    dateStarted: new Date("2020-04-10"),
  };

  test("is its payroll's holiday in pence, in the leave year of its first day", () => {
    const holiday = {
      from: "2026-04-13",
      to: "2026-04-17",
      plannedTo: "2026-04-24",
      days: 5,
      hours: 37.5,
      amount: 457.88,
      calculated: 457.88,
      overridden: false,
      method: "weekly52",
      hourly: 12.21,
      floor: "nmw",
      weeksUsed: 52,
      salaryShare: 300.1,
      source: "manual",
    } as const;
    expect(holidayRecordOf({ ...paid, holiday })).toEqual({
      companyId: "company",
      employeeId: "ann",
      payrollId: "run 1",
      day: "2026-04-13",
      from: "2026-04-13",
      to: "2026-04-17",
      plannedTo: "2026-04-24",
      days: 5,
      hours: 37.5,
      amountPence: 45_788,
      calculatedPence: 45_788,
      salarySharePence: 30_010,
      overridden: false,
      method: "weekly52",
      hourlyPence: 1_221,
      floor: "nmw",
      weeksUsed: 52,
      leaveYearStart: "2026-04-10",
      source: "manual",
    });
  });

  test("counts from the first day of the pay period when it has no dates", () => {
    const holiday = {
      days: null,
      hours: 7.5,
      amount: 93.75,
      calculated: null,
      overridden: false,
      method: "import",
      source: "import",
    } as const;
    // Without `from`, the day is the period's first, 6 April 2026. That is four days before the
    // anniversary, so the record belongs to the leave year that began in 2025.
    expect(holidayRecordOf({ ...paid, holiday })).toMatchObject({
      day: "2026-04-06",
      plannedTo: null,
      days: null,
      calculatedPence: null,
      floor: null,
      leaveYearStart: "2025-04-10",
    });
  });
});

describe("a holiday over the start of a leave year", () => {
  // Monday 28 to Thursday 31 December are four working days, and 1, 4 and 5 January are three.
  // Their sum has to equal `days`, 7, or the holiday isn't split.
  const WINTER = {
    from: "2026-12-28",
    to: "2027-01-05",
    plannedTo: "2027-01-08",
    days: 7,
    hours: 52.5,
    amount: 700.01,
    calculated: 700.01,
    overridden: false,
    method: "monthly52",
    source: "manual",
  } as const;
  const paid = {
    companyId: "company",
    employeeId: "ann",
    payrollId: "run 1",
    period: { start: "2026-12-06", end: "2027-01-05" },
    holidayYearStart: { month: 1, day: 1 },
    dateStarted: "2020-04-10",
  };

  test("has a record for each year, which add up to what was paid", () => {
    // Shares are differences of rounded running totals, so no penny is lost: 70,001 × 4 / 7 rounds
    // to 40,001 and the second part gets the remaining 30,000. `plannedTo` goes to the last part
    // alone, because the planned days follow the end of the whole holiday.
    expect(holidayRecordsOf({ ...paid, holiday: WINTER }, {})).toMatchObject([
      {
        day: "2026-12-28",
        to: "2026-12-31",
        plannedTo: null,
        days: 4,
        hours: 30,
        amountPence: 40_001,
        leaveYearStart: "2026-01-01",
      },
      {
        day: "2027-01-01",
        to: "2027-01-05",
        plannedTo: "2027-01-08",
        days: 3,
        hours: 22.5,
        amountPence: 30_000,
        leaveYearStart: "2027-01-01",
      },
    ]);
    // `days` must be the working days without the sick ones, as the split is made only if both
    // agree.
    const whileIll = (days: number, start: Day, end: Day) => {
      const illness = { statutorySickPay: { absences: [{ start, end }] } };
      const records = holidayRecordsOf({ ...paid, holiday: { ...WINTER, days } }, illness);
      return records.map((one) => [one.from, one.to, one.days]);
    };
    // Sick on 30 and 31 December and 1 January leaves two days in each year. The dates of a part
    // still span its sick days, which is why the second starts on 1 January.
    expect(whileIll(4, "2026-12-30", "2027-01-01")).toEqual([
      ["2026-12-28", "2026-12-31", 2],
      ["2027-01-01", "2027-01-05", 2],
    ]);
    // All that is left of it belongs to the new year.
    expect(whileIll(3, "2026-12-28", "2026-12-31")).toEqual([["2027-01-01", "2027-01-05", 3]]);
  });

  // Three ways to miss the split: 3.5 days don't match the seven of the dates, a holiday without
  // dates has no working days to group, and without the company's January start all the days fall
  // in one leave year, which begins on 10 April.
  test.each<[string, object, object]>([
    ["half days", { days: 3.5 }, {}],
    ["hours alone", { days: null, from: undefined, to: undefined }, {}],
    ["another person's leave year", {}, { holidayYearStart: undefined }],
  ])("stays one record: %s", (_case, holiday, more) => {
    const whole = { ...paid, ...more, holiday: { ...WINTER, ...holiday } };
    expect(holidayRecordsOf(whole, {})).toEqual([holidayRecordOf(whole)]);
  });
});

describe("the days planned for a run", () => {
  // Undefined means that the employee has no entry in the map, as happens when no planned day is
  // left in the period or after it.
  const planned = (payDate: Day, ...records: HolidayRecord[]) =>
    plannedFrom({ employees: [ann], payDate, holidays: live(...records) }).get("ann");

  test("are those that the holiday's own payroll left, until a payroll pays them", () => {
    const week = { start: "2026-04-20", end: "2026-04-26" };
    const plan = { from: "2026-04-20", to: "2026-04-24", days: 5 };
    expect(planned("2026-04-24", fortnight)).toEqual({
      period: week,
      inPeriod: plan,
      later: 0,
      plans: [{ recordId: "fortnight", ...plan }],
    });
    expect(planned("2026-04-24", fortnight, secondWeek)).toBeUndefined();
    // The run that paid the second week was discarded.
    const discarded = { ...secondWeek, payrollId: "gone" };
    // No payroll has the id "gone", so the record isn't live and its five days no longer count as
    // paid.
    expect(planned("2026-04-24", fortnight, discarded)).toMatchObject({ inPeriod: plan });
  });

  test("don't count where the employee has been sick", () => {
    const plan = planned("2026-04-24", fortnight);
    const inPeriodOf = (start: Day) => {
      // An absence without an end is still going on, so it covers the planned days from `start`
      // onwards.
      const statutorySickPay = { absences: [{ start, end: null }] } as never;
      return plan && planWithoutSickDays(plan, { statutorySickPay }).inPeriod;
    };
    // Thursday and Friday are sick, which leaves 5 − 2 = 3 days. Only the count changes; the range
    // still ends on the 24th. When no day is left, `inPeriod` becomes null and the rest of the
    // plan stays.
    expect(inPeriodOf("2026-04-23")).toMatchObject({ to: "2026-04-24", days: 3 });
    expect(inPeriodOf("2026-04-20")).toBeNull();
  });

  test("lie in the run's period or after it, never before", () => {
    // The week of this payday ends on 19 April, so all five days are later. For the payday on the
    // 27th they lie before the period and are dropped, which leaves no plan at all.
    expect(planned("2026-04-17", fortnight)).toMatchObject({ inPeriod: null, later: 5 });
    expect(planned("2026-04-27", fortnight)).toBeUndefined();
  });

  test("of two records count once in the period, and once for each after it", () => {
    const twin = { ...fortnight, _id: "twin", plannedTo: "2026-04-28" };
    // Both records plan 20 to 24 April, which are five distinct days. The twin adds 27 and 28
    // April, so it has seven of its own and two of them fall after the period.
    expect(planned("2026-04-24", fortnight, twin)).toMatchObject({
      inPeriod: { days: 5 },
      later: 2,
      plans: [{ days: 5 }, { days: 7 }],
    });
    const later = { ...twin, plannedTo: "2026-04-24" };
    // After the period the shared days aren't merged: 5 + 5 = 10.
    expect(planned("2026-04-17", fortnight, later)).toMatchObject({ inPeriod: null, later: 10 });
  });
});

describe("the summary of a leave year", () => {
  const company = { holidayYearStart: { month: 4, day: 1 } };
  const employee = { ...ann, dateStarted: new Date("2025-09-01") };
  const inHours = record("hours", {
    day: "2026-04-06",
    hours: 12,
    amountPence: 15_000,
    payrollId: "run 2",
  });
  const lastYear = record("last year", { day: "2026-03-31", days: 1 });

  test("counts what was taken and what is planned", () => {
    const holidays = live(
      lastYear,
      fortnight,
      inHours,
      record("rejected", { day: "2026-05-01", days: 9, payrollId: "run 3" }),
    );
    const summary = summaryFrom({ company, employee, holidays, onDay: "2026-04-20" });
    // The 12 hours are 12 / 7.5 = 1.6 days, so 5 + 1.6 = 6.6 are taken, and 28 − 6.6 − 5 planned
    // leaves 16.4. The day in March belongs to the year before, and the nine days of "run 3"
    // aren't live.
    expect(summary).toMatchObject({
      leaveYear: { start: "2026-04-01", end: "2027-03-31", basis: "company" },
      entitlementDays: 28,
      statutoryDays: 28,
      accruedFirstYear: 19,
      firstYearEnd: "2026-08-31",
      taken: { days: 6.6, hours: 49.5 },
      planned: { days: 5 },
      remaining: 16.4,
    });
    // The latest day comes first. A record outside the leave year is still listed, with a flag
    // that says so.
    expect(summary.records.map(({ day, inLeaveYear }) => [day, inLeaveYear])).toEqual([
      ["2026-04-13", true],
      ["2026-04-06", true],
      ["2026-03-31", false],
    ]);
    expect(summary.records[1]).toEqual({
      day: "2026-04-06",
      from: null,
      to: null,
      plannedTo: null,
      days: 1.6,
      hours: 12,
      amount: 150,
      method: null,
      salaryShare: null,
      leaveYearStart: null,
      inLeaveYear: true,
      payrollId: "run 2",
      batchId: "MP-2",
      payDate: "2026-04-24",
    });
  });

  test("without a known leave year counts every planned day and none as taken", () => {
    // With no hours a day has no known length, so 12 hours can't become days and stay at 0. The
    // planned days are still deducted, which takes the remainder below zero: 4 − 0 − 5 = −1.
    const unknown = { ...ann, holidayDays: 4, hoursTotal: 0 };
    const holidays = live(fortnight, inHours);
    expect(
      summaryFrom({ company: {}, employee: unknown, holidays, onDay: "2026-04-20" }),
    ).toMatchObject({
      leaveYear: { basis: "unknown" },
      accruedFirstYear: null,
      taken: { days: 0 },
      planned: { days: 5 },
      remaining: -1,
      records: [{ days: 5 }, { days: 0, hours: 12 }],
    });
  });
});

describe("the facts of a run's employees", () => {
  const weekly: HolidayPayroll = {
    employee: "ann",
    salaryType: "hourly",
    workingHours: 37.5,
    hourlyPrice: 12,
    additions: { commission: 37.5 },
    payment: { payFreq: "W1", period: buildPeriodIdentity("2026-04-10", "W1") },
  };
  const monthly: HolidayPayroll = {
    ...weekly,
    payment: {
      payFreq: "M1",
      period: buildPeriodIdentity("2026-03-28", "M1"),
      hoursByDate: [{ date: "2026-03-09", centi: 750 }],
    },
  };
  // The employment starts on 20 April, so that date also starts each leave year. `fortnight`, on
  // 13 April, falls in the year before the default payday and `secondWeek` in its own.
  const factsOf = (employee: Partial<HolidayEmployee>, more: Partial<HolidayFactsInput> = {}) =>
    infoFrom({
      company: {},
      employees: [{ ...ann, dateStarted: "2020-04-20", ...employee }],
      payDate: "2026-04-24",
      payrolls: [weekly, monthly],
      history: [],
      holidays: live(fortnight, secondWeek),
      blocks: nmwBlocks(config),
      ...more,
    }).get("ann");

  test("include the rate, its minimums, the hours per day and the payday's leave year", () => {
    const employee = { includeExtrasInHoliday: true, hourlyPrice: 12.5, dateOfBirth: "2006-01-01" };
    // The one paid week gives 37.5 × 12 + 37.5 commission = 487.50, or 13 an hour with extras and
    // 12 without; the 12.5 is the employee's present price. `taken` holds the leave year of the
    // payday alone, whereas `takenEver` has both weeks.
    expect(factsOf(employee, { payrolls: [weekly] })).toEqual({
      method: "weekly52",
      freq: "W1",
      hourly: true,
      includeExtras: true,
      holidayHourly: 13,
      basicHourly: 12,
      recordHourly: 12.5,
      nmwHourly: 10.85,
      extrasWeekly: 37.5,
      annualSalary: null,
      weeksUsed: 1,
      complete: false,
      skipped: { noPay: 0, sick: 0, statutory: 0, multiPeriod: 0, holidayOnly: 0 },
      avgWeekHours: 37.5,
      pattern: [1, 2, 3, 4, 5],
      daysPerWeek: 5,
      dayHours: 7.5,
      normalPeriodHours: 37.5,
      leaveYear: { start: "2026-04-20", end: "2027-04-19", basis: "startDate" },
      entitlementDays: 28,
      statutoryDays: 28,
      taken: { days: 5, hours: 37.5, records: 1 },
      takenEver: [
        { day: "2026-04-13", days: 5, hours: 37.5 },
        { day: "2026-04-20", days: 5, hours: 37.5 },
      ],
    });
  });

  // The method follows from the employee, not from the payrolls: a fixed salary continues even on
  // a rolled-up basis, and it is averaged over past weeks here only when extras are included.
  test.each<[Partial<HolidayEmployee>, string, number]>([
    [{ payrollType: "M1" }, "monthly52", 1],
    [{ holidayBasis: "rolledUp" }, "rolledUp", 0],
    [{ holidayBasis: "rolledUp", salaryType: "fixed" }, "salaryContinues", 0],
    [{ salaryType: "fixed" }, "salaryContinues", 0],
    // Seven weeks, because the month before counts too.
    [{ salaryType: "fixed", includeExtrasInHoliday: true }, "fixedAddOn", 7],
    [{ payrollType: "M1", salaryType: "fixed", includeExtrasInHoliday: true }, "fixedAddOn", 5],
  ])("%j is paid by %s over %i weeks", (employee, method, weeksUsed) => {
    expect(factsOf(employee)).toMatchObject({ method, weeksUsed });
  });

  test("are of a leaver's last leave year, also on a payday after it", () => {
    const leavingDetails = { status: true, dateOfLeaving: "2026-04-17" } as const;
    // The leave year is the one that contains 17 April, the last day of employment, although the
    // payday is in the next. Only the first week was taken in it.
    expect(factsOf({ leavingDetails })).toMatchObject({
      leaveYear: { start: "2025-04-20", end: "2026-04-19" },
      taken: { days: 5 },
    });
  });

  test("name the last holiday pay of the leave year that has no days, unless it is rolled up", () => {
    const paidOn = (paymentDate: Day) => ({
      employee: "ann",
      payment: { paymentDate, period: buildPeriodIdentity(paymentDate, "W1") },
    });
    // Deliberately not in date order, with one payment in the leave year before, so neither the
    // last of the list nor the latest of all years would pass by chance.
    const undatedPay = [paidOn("2026-05-01"), paidOn("2026-05-08"), paidOn("2026-03-27")];
    const on = (payDate: Day, employee = {}, pay = undatedPay) =>
      factsOf(employee, { payDate, undatedPay: pay })?.paidWithoutDays;
    expect(on("2026-05-15")).toBe("2026-05-08");
    expect(on("2026-04-17")).toBe("2026-03-27");
    // By May 2027 a new leave year has begun, and none of these payments is in it.
    expect(on("2027-05-14")).toBeUndefined();
    expect(on("2026-05-15", { holidayBasis: "rolledUp" })).toBeUndefined();
    // Another payment of that week has the days.
    expect(on("2026-05-15", {}, [paidOn("2026-04-24")])).toBeUndefined();
    // Rolled-up pay isn't for the days that were taken in its period.
    const holidays = live({ ...secondWeek, method: "rolledUp" });
    const asSalary = { payDate: "2026-05-15", undatedPay: [paidOn("2026-04-24")], holidays };
    // The record of that week is rolled up, so it doesn't supply the days, and the payment of 24
    // April is still named.
    expect(factsOf({ salaryType: "fixed" }, asSalary)?.paidWithoutDays).toBe("2026-04-24");
  });

  test("fall back on the record before any week is paid, and are none without a pay frequency", () => {
    expect(factsOf({ jobTitle: "Director" }, { payrolls: [], holidays: [] })).toMatchObject({
      method: "recordRate",
      holidayHourly: null,
      nmwHourly: null,
      dayHours: 7.5,
      taken: { days: 0, hours: 0, records: 0 },
      takenEver: [],
    });
    // Without a pay frequency the employee gets no entry, rather than one with empty figures.
    expect(factsOf({ payrollType: undefined })).toBeUndefined();
  });
});
