import { describe, expect, test } from "vitest";
import type { Day, PayFrequency } from "@quorvex/contracts/payPeriod";
import { addDays } from "../calendar/days.ts";
import { buildPeriodIdentity } from "../calendar/payPeriods.ts";
import { excludedDaysOf } from "./excludedDays.ts";
import { payHistoryWindow } from "./payHistory.ts";
import { type HolidayPayroll, periodOf } from "./storedPay.ts";
import { type PeriodRatedEmployee, periodRatesFrom } from "./storedPeriodRate.ts";
import { holidayRatesFrom, type RatedEmployee } from "./storedWeeklyRate.ts";

/** A payroll of somebody paid by the hour: 40 hours at £12. */
function payroll(
  payday: Day,
  freq: PayFrequency,
  { payment, ...fields }: Partial<HolidayPayroll> = {},
): HolidayPayroll {
  return {
    employee: "ann",
    salaryType: "hourly",
    workingHours: 40,
    hourlyPrice: 12,
    ...fields,
    payment: { payFreq: freq, period: buildPeriodIdentity(payday, freq), ...payment },
  };
}

const earlierWeek = (weekStart: Day, payPence = 36_000) => ({
  employeeId: "ann",
  weekStart,
  hoursCenti: 4_000,
  payPence,
  extrasPence: 0,
});

describe("the rate of weekly pay", () => {
  const ann: RatedEmployee = { _id: "ann", payrollType: "W1", salaryType: "hourly" };
  /** The pay week from 1 June 2026. */
  const calcDate = "2026-06-01";
  const rateOf = (
    payrolls: HolidayPayroll[],
    {
      history = [],
      ...employee
    }: Partial<RatedEmployee> & { history?: ReturnType<typeof earlierWeek>[] } = {},
  ) =>
    holidayRatesFrom({ employees: [{ ...ann, ...employee }], calcDate, payrolls, history }).get(
      "ann",
    );

  test.each<[Partial<RatedEmployee>, string]>([
    [{ payrollType: "M1" }, "NOT_WEEKLY"],
    [{ payrollType: undefined }, "NO_FREQUENCY"],
    [{ holidayBasis: "rolledUp" }, "ROLLED_UP"],
    [{ salaryType: "fixed" }, "FIXED_NO_EXTRAS"],
    [{ holidayBasis: "rolledUp", salaryType: "fixed" }, "FIXED_NO_EXTRAS"],
  ])("isn't worked out for %j: %s", (employee, reason) => {
    const answer = new Map([["ann", { eligible: false, reason }]]);
    const employees = [
      { ...ann, ...employee },
      { ...ann, _id: "bob" },
    ];
    expect(holidayRatesFrom({ employees, calcDate: null, payrolls: [], history: [] })).toEqual(
      answer,
    );
  });

  test("an extra payment is part of its pay week", () => {
    const extra = payroll("2026-05-28", "W1", { workingHours: 0, additions: { commission: 52 } });
    expect(
      rateOf([payroll("2026-05-27", "W1"), extra], { includeExtrasInHoliday: true }),
    ).toMatchObject({
      kind: "hourly",
      weeksUsed: 1,
      basicHourlyPence: 1_200,
      extrasWeeklyPence: 5_200,
      holidayHourlyPence: 1_330,
    });
  });

  test("only real payments of finished pay weeks count, 104 weeks back", () => {
    const others = [
      payroll("2026-06-02", "W1"),
      payroll("2024-05-28", "W1"),
      payroll("2026-05-13", "W1", { payment: { leaverOnly: true } }),
      payroll("2026-05-13", "W1", { payment: { ytdCorrection: { reason: "closedYear" } } }),
      payroll("2026-05-13", "W1", { employee: "bob" }),
    ];
    expect(rateOf([payroll("2026-05-20", "W1"), ...others])).toMatchObject({
      used: ["2026-05-24"],
    });
  });

  test("the months before a change to weekly pay count until there are 52 weeks", () => {
    const april = payroll("2026-04-28", "M1", {
      workingHours: 160,
      additions: { commission: 240 },
    });
    const weeks = Array.from({ length: 52 }, (_, back) =>
      payroll(addDays("2026-05-27", -7 * back), "W1"),
    );
    const withExtras = { includeExtrasInHoliday: true };
    expect(rateOf([april], withExtras)).toMatchObject({
      eligible: true,
      basicHourlyPence: 1_200,
      // £8 of commission a day.
      holidayHourlyPence: 1_349,
      skipped: { multiPeriod: 0, holidayOnly: 0 },
    });
    expect(rateOf([april, ...weeks], withExtras)).toEqual(rateOf(weeks, withExtras));
  });

  test("absences and payments of several periods leave their week out", () => {
    const sickPay = {
      sspPence: 0,
      deductionPence: 0,
      segments: [],
      paidDays: [],
      warnings: [],
      grossAdjustPence: 0,
      salaryShownPence: null,
      period: { start: "", end: "" },
    };
    const rate = rateOf([
      payroll("2026-05-06", "W1", { payment: { smpPeriod: 100, periodsCovered: 2 } }),
      payroll("2026-05-13", "W1", { payment: { periodsCovered: 2 } }),
      payroll("2026-05-20", "W1", { payment: { sickPay: { ...sickPay, sspPence: 1 } } }),
      payroll("2026-05-27", "W1", {
        payment: { sickPay: { ...sickPay, sspPence: 1, skipped: true } },
      }),
    ]);
    expect(rate).toMatchObject({
      weeksUsed: 1,
      skipped: { statutory: 1, sick: 1, multiPeriod: 1 },
    });
  });

  test("sick days that a later payment paid leave their own week out, not that payment's", () => {
    const sickPay = {
      period: { start: "2026-05-18", end: "2026-05-24" },
      sspPence: 2465,
      deductionPence: 0,
      grossAdjustPence: 2465,
      salaryShownPence: 0,
      segments: [],
      paidDays: ["2026-05-15"],
      warnings: [],
    };
    const rate = rateOf([
      payroll("2026-05-13", "W1"),
      payroll("2026-05-20", "W1", { payment: { sickPay } }),
    ]);
    expect(rate).toMatchObject({ used: ["2026-05-24"], skipped: { sick: 1 } });

    // Paid a week in hand, the few hours of that week come with the next payment.
    const workedFrom = (start: Day) => ({ hoursPeriod: { start, end: addDays(start, 6) } });
    const inHand = rateOf([
      payroll("2026-05-13", "W1", { payment: workedFrom("2026-05-04") }),
      payroll("2026-05-20", "W1", { payment: { ...workedFrom("2026-05-11"), sickPay } }),
      payroll("2026-05-27", "W1", { payment: workedFrom("2026-05-18") }),
    ]);
    expect(inHand).toMatchObject({ used: ["2026-05-31", "2026-05-17"], skipped: { sick: 1 } });
  });

  test("weeks from previous software count only before the first payroll, and fill no gaps", () => {
    const history = ["2026-05-10", "2026-04-26", "2026-04-19", "2024-05-26"].map((week) =>
      earlierWeek(week),
    );
    const own = [payroll("2026-05-27", "W1"), payroll("2026-05-06", "W1")];
    expect(rateOf(own, { history })).toMatchObject({
      used: ["2026-05-31", "2026-05-10", "2026-05-02", "2026-04-25"],
      basicHourlyPence: 1_050,
    });
    expect(rateOf([], { history })).toMatchObject({ weeksUsed: 3 });
  });

  test("a holiday entered by hand still adds to the week's hours when lines were imported", () => {
    const hourLines = [{ kind: "normal" as const, hours: 32, rate: 12, amount: 384 }];
    const holiday = {
      hours: 8,
      days: 1,
      amount: 96,
      calculated: 96,
      overridden: false,
      method: "weekly52",
      source: "manual",
    } as const;
    const additions = { holidayPay: 96 };
    expect(
      rateOf([payroll("2026-05-27", "W1", { additions, payment: { hourLines, holiday } })]),
    ).toMatchObject({
      basicHourlyPence: 1_200,
      avgWeekNormalCenti: 4_000,
    });
  });

  test("a salaried worker's extras are averaged over every week without an absence", () => {
    const salaried = { salaryType: "fixed", workingHours: undefined } as const;
    const payrolls = [
      payroll("2026-05-27", "W1", { ...salaried, additions: { commission: 90 } }),
      payroll("2026-05-20", "W1", salaried),
      payroll("2026-05-13", "W1", { ...salaried, additions: { overtimePay: 30 } }),
      payroll("2026-05-06", "W1", {
        ...salaried,
        additions: { commission: 500 },
        payment: { sppPeriod: 1 },
      }),
    ];
    expect(rateOf(payrolls, { salaryType: "fixed", includeExtrasInHoliday: true })).toMatchObject({
      eligible: true,
      kind: "fixedAddOn",
      weeksUsed: 3,
      extrasWeeklyPence: 4_000,
      holidayHourlyPence: null,
      skipped: { statutory: 1, holidayOnly: 0 },
    });
  });
});

describe("the rate of monthly pay", () => {
  const ann: PeriodRatedEmployee = { _id: "ann", salaryType: "hourly" };
  const leaveStart = "2026-06-06";
  /** 6 April to 5 May and 6 May to 5 June. */
  const april = payroll("2026-04-28", "M1", {
    workingHours: 160,
    payment: {
      hoursByDate: [
        { date: "2026-05-04", centi: 800 },
        { date: "2026-05-05", centi: 800 },
      ],
    },
  });
  const may = payroll("2026-05-28", "M1", {
    workingHours: 160,
    hourlyPrice: 13,
    payment: { hoursByWeek: [{ start: "2026-05-06", end: "2026-05-09", centi: 2_400 }] },
  });
  const rateOf = (payrolls: HolidayPayroll[], employee: Partial<PeriodRatedEmployee> = {}) =>
    periodRatesFrom({
      employees: [{ ...ann, ...employee }],
      leaveStart,
      payrolls,
      history: [earlierWeek("2026-03-29")],
    }).get("ann");

  test("is worked on the hours by day and by week, and on earlier weeks", () => {
    expect(rateOf([april, may])).toMatchObject({
      kind: "hourly",
      weeks: [
        { start: "2026-05-03", hoursCenti: 4_000, payPence: 50_400, source: "payroll" },
        { start: "2026-03-29", payPence: 36_000, source: "history" },
      ],
    });
  });

  test("payments of one period are merged, and those for several periods are left out", () => {
    const bonus = payroll("2026-05-29", "M1", { workingHours: 0, additions: { commission: 31 } });
    expect(rateOf([april, may, bonus])).toMatchObject({ extrasWeeklyPence: 200, weeksUsed: 2 });
    const more = payroll("2026-05-29", "M1", { workingHours: 8, payment: { periodsCovered: 2 } });
    expect(rateOf([april, may, more])).toMatchObject({
      weeksUsed: 1,
      skipped: { missingHours: 4 },
    });
  });

  test("takes hours of which only the total is known, spread over the days at work", () => {
    const rateFrom = (paid: HolidayPayroll, hoursTotal?: number) =>
      periodRatesFrom({
        employees: [{ ...ann, includeExtrasInHoliday: true, hoursTotal }],
        leaveStart,
        payrolls: [paid],
        history: [],
      }).get("ann");
    const ofFile = payroll("2026-05-28", "M1", {
      additions: { commission: 310 },
      payment: { hourLines: [{ kind: "normal", hours: 184, rate: 14, amount: 2_576 }] },
    });
    // Eight hours on each of 23 days, and £10 of commission on each of 31.
    const rate = { weeksUsed: 3, basicHourlyPence: 1_400, holidayHourlyPence: 1_575 };
    expect(rateFrom(ofFile)).toMatchObject({ ...rate, avgWeekNormalCenti: 4_000 });
    // The record knows better how long a usual week is.
    expect(rateFrom(ofFile, 162.5)).toMatchObject({ ...rate, avgWeekNormalCenti: null });

    // Eight hours since a payment 200 days ago aren't a week of 17 minutes.
    const period = { ...buildPeriodIdentity("2026-05-28", "IR"), start: "2025-11-10" };
    const casual = payroll("2026-05-28", "IR", { workingHours: 8, payment: { period } });
    expect(rateFrom(casual)).toMatchObject({ basicHourlyPence: 1_200, avgWeekNormalCenti: null });
  });

  test("of a salary is the average of its extras; nothing is calculated without a date", () => {
    const salaried = { salaryType: "fixed" } as const;
    const paid = payroll("2026-05-28", "M1", { ...salaried, additions: { overtimePay: 310 } });
    expect(rateOf([paid], salaried)).toEqual({
      kind: "fixedAddOn",
      weeksUsed: 5,
      complete: false,
      // 25 of the period's 31 days lie in its four weeks up to 30 May.
      extrasWeeklyPence: 5_000,
      skipped: { noPay: 0, sick: 0, statutory: 0, none: 99 },
    });
    const none = { employees: [ann], payrolls: [], history: [] };
    expect(periodRatesFrom({ ...none, leaveStart: undefined }).size).toBe(0);
  });

  test("an undated holiday is spread over the working days of its period", () => {
    const holiday = {
      hours: 15,
      days: 2,
      amount: 180,
      calculated: null,
      overridden: false,
      method: "manual",
      source: "manual",
    } as const;
    const june = payroll("2026-06-01", "W4", { payment: { holiday } });
    const period = periodOf(june, [1, 2, 3, 4, 5]);
    expect(period).toMatchObject({ start: "2026-06-01", end: "2026-06-28", segments: null });
    expect(period?.holidaySegments).toHaveLength(20);
    expect(period?.holidaySegments[0]).toEqual({
      start: "2026-06-01",
      end: "2026-06-01",
      centi: 75,
    });
    const dated = { ...holiday, from: "2026-06-05", to: "2026-06-08" };
    const hoursPeriod = { start: "2026-05-01", end: "2026-05-28" };
    expect(
      periodOf(payroll("2026-06-01", "W4", { payment: { holiday: dated, hoursPeriod } }), [1, 5]),
    ).toMatchObject({
      ...hoursPeriod,
      holidaySegments: [
        { start: "2026-06-05", centi: 750 },
        { start: "2026-06-08", centi: 750 },
      ],
    });
    expect(periodOf({ ...june, payment: {} }, [1])).toBeNull();
  });
});

describe("days excluded from averages", () => {
  const upTo = "2026-06-05";
  const daysOf = (
    employee: Parameters<typeof excludedDaysOf>[0],
    payrolls: HolidayPayroll[] = [],
  ) => Object.fromEntries(excludedDaysOf(employee, payrolls, upTo));

  test("come from the records, and statutory leave takes precedence over sickness", () => {
    expect(
      daysOf({
        statutorySickPay: {
          absences: [
            { start: "2026-05-01", end: "2026-05-02" },
            { start: "2026-06-04", end: null },
          ],
        },
        statutoryPaternityPay: {
          startDate: new Date("2026-05-02"),
          endDate: "2026-05-15",
          finishDate: "2026-05-03",
        },
      }),
    ).toEqual({
      "2026-05-01": "sick",
      "2026-05-02": "statutory",
      "2026-05-03": "statutory",
      "2026-06-04": "sick",
      "2026-06-05": "sick",
    });
  });

  test("cover a whole period if it paid leave whose record no longer exists", () => {
    const paid = payroll("2026-05-27", "W1", { payment: { smpPeriod: 100 } });
    expect(Object.keys(daysOf({}, [paid]))).toHaveLength(7);
    const record = { startDate: "2026-05-31", endDate: "2026-05-31" };
    expect(daysOf({ statutoryMaternityPay: record }, [paid])).toEqual({
      "2026-05-31": "statutory",
    });
  });

  test("reach up to the leave however long ago an open absence began", () => {
    const absences = [{ start: "2020-01-01", end: null }];
    const days = Object.keys(daysOf({ statutorySickPay: { absences } }));
    expect([days.length, days[0], days.at(-1)]).toEqual([801, addDays(upTo, -800), upTo]);
  });
});

test("the pay history window runs from before the earliest leave to the day before the latest", () => {
  const { start, end } = payHistoryWindow(["2026-06-06", "2026-05-25"]) ?? {};
  expect([start, end]).toEqual([addDays("2026-05-25", -742), "2026-06-05"]);
  expect(payHistoryWindow([])).toBeNull();
});
