/*
 * Pins the calendar rules on which payroll periods rest, mostly with days next to a boundary: 5
 * and 6 April, clock changes, leap days and the short period at the end of a tax year. Plain days
 * come first, then the tax year, week and month, then the pay periods built on them. The last
 * group chooses the prior payroll and decides whether a payment history reaches back far enough;
 * its histories are made with buildPeriodIdentity, so they depend on the period rules tested
 * before.
 */
import { describe, expect, test } from "vitest";
import type { PayFrequency } from "@quorvex/contracts/payPeriod";
import { addDays, daysBetween, toYmd, ukToday } from "./days.ts";
import {
  buildPeriodIdentity,
  firstPeriodStartingOnOrAfter,
  fpsPeriodElement,
  normaliseFreq,
  periodDates,
  periodNumber,
  periodRange,
  periodsBetween,
  periodShareOfAnnual,
  remainingPeriodsInYear,
} from "./payPeriods.ts";
import { historyFromYearStart, pickPriorPayroll } from "./priorPayroll.ts";
import { taxMonth, taxWeek, taxYearOf } from "./taxCalendar.ts";

describe("days", () => {
  // A Date at local half past midnight must keep its local day: on UK summer time its UTC day
  // would be 30 June. A day that doesn't exist, such as 30 February, gives null instead of rolling
  // over into March.
  test.each([
    ["2026-04-06T00:00:00.000Z", "2026-04-06"],
    [new Date("2026-04-06T00:00:00.000Z"), "2026-04-06"],
    [new Date(2026, 6, 1, 0, 30), "2026-07-01"],
    [new Date(2026, 3, 6), "2026-04-06"],
    ["2026-02-30", null],
    ["2028-02-29", "2028-02-29"],
    ["nope", null],
    ["", null],
    [undefined, null],
  ])("%s is the day %s", (value, day) => {
    expect(toYmd(value)).toBe(day);
  });

  // British clocks go forward on 29 March 2026, so these two days last 47 hours; dividing elapsed
  // hours by 24 would fall short.
  test("days are counted over clock changes and leap days", () => {
    expect(addDays("2026-03-28", 2)).toBe("2026-03-30");
    expect(daysBetween("2028-02-28", "2028-03-01")).toBe(2);
  });

  // At 23:30 UTC on 5 April it is 00:30 on 6 April in London, already the next tax year. In
  // January both clocks agree, so the same hour stays on its day.
  test("today is London's day, also in the hour when UTC is still in yesterday", () => {
    expect(ukToday(new Date("2027-04-05T23:30:00Z"))).toBe("2027-04-06");
    expect(ukToday(new Date("2027-04-05T22:59:59.999Z"))).toBe("2027-04-05");
    expect(ukToday(new Date("2027-04-05T00:00:00Z"))).toBe("2027-04-05");
    expect(ukToday(new Date("2027-01-05T23:30:00Z"))).toBe("2027-01-05");
  });
});

describe("tax year, week and month", () => {
  // Weeks count in sevens from 6 April, whatever the weekday: 26 October 2026 is 203 days on, and
  // 203 / 7 + 1 = 30. Week 53 is what remains after 364 days, one day in most years but two when
  // the tax year holds a leap day, as 4 April 2028 shows. Tax months turn on the 6th, so 5 January
  // is still in month 9.
  test.each([
    ["2026-04-05", "25-26", 53, 12],
    ["2026-04-06", "26-27", 1, 1],
    ["2026-10-26", "26-27", 30, 7],
    ["2027-01-05", "26-27", 40, 9],
    ["2027-04-05", "26-27", 53, 12],
    ["2028-04-03", "27-28", 52, 12],
    ["2028-04-04", "27-28", 53, 12],
    ["2099-12-31", "99-00", 39, 9],
  ])("%s is in %s, week %i, month %i", (day, label, week, month) => {
    expect(taxYearOf(day).label).toBe(label);
    expect(taxWeek(day)).toBe(week);
    expect(taxMonth(day)).toBe(month);
  });

  test("an invalid date throws", () => {
    expect(() => taxWeek("bad")).toThrow("not a date");
    expect(() => periodNumber("2026-10-26", "xyz")).toThrow("not a pay frequency");
  });
});

describe("pay periods", () => {
  // The number is the last tax week or month of the period, so 20 April paid fortnightly is 4, not
  // 3. On 5 April 2027 the weekly kinds open a new period, 53, 54 or 56, which is cut to a single
  // day and marked extra. An irregular payment on that day stays at 52 and isn't extra.
  test.each<[string, PayFrequency, number, string, string, boolean]>([
    ["2026-10-26", "W1", 30, "2026-10-26", "2026-11-01", false],
    ["2026-10-26", "M1", 7, "2026-10-06", "2026-11-05", false],
    ["2026-04-19", "W2", 2, "2026-04-06", "2026-04-19", false],
    ["2026-04-20", "W2", 4, "2026-04-20", "2026-05-03", false],
    ["2027-04-04", "W4", 52, "2027-03-08", "2027-04-04", false],
    ["2027-04-05", "W1", 53, "2027-04-05", "2027-04-05", true],
    ["2027-04-05", "W2", 54, "2027-04-05", "2027-04-05", true],
    ["2027-04-05", "W4", 56, "2027-04-05", "2027-04-05", true],
    ["2028-04-05", "W1", 53, "2028-04-04", "2028-04-05", true],
    ["2027-04-05", "M1", 12, "2027-03-06", "2027-04-05", false],
    ["2027-02-01", "M3", 12, "2027-01-06", "2027-04-05", false],
    ["2026-10-06", "M6", 12, "2026-10-06", "2027-04-05", false],
    ["2026-10-26", "MA", 12, "2026-04-06", "2027-04-05", false],
    ["2027-04-05", "IR", 52, "2027-04-05", "2027-04-05", false],
  ])("%s paid %s is period %i", (day, freq, number, start, end, extra) => {
    expect(buildPeriodIdentity(day, freq)).toMatchObject({ number, start, end, extra });
  });

  test("the nth quarterly or half-yearly payment takes the nth table", () => {
    // By date, 15 July lies in the second quarter, which would give 6; the payment index overrides
    // that and gives 1 x 3 = 3.
    expect(periodNumber("2026-07-15", "M3", { paymentIndex: 1 })).toBe(3);
    // A fifth quarterly payment would reach 15, so the number is capped at 12.
    expect(periodNumber("2027-04-01", "M3", { paymentIndex: 5 })).toBe(12);
    expect(periodNumber("2026-12-01", "M6", { paymentIndex: 1 })).toBe(6);
  });

  test("irregular and one-off payments take the days that they cover", () => {
    const covered = { coveredFrom: "2026-10-20", coveredTo: "2026-10-22" };
    // The range starts with the covered days but ends on the payday, not on coveredTo.
    expect(periodRange("2026-10-26", "IR", covered)).toEqual({
      start: "2026-10-20",
      end: "2026-10-26",
    });
    // The employment ended in the previous tax year, so the payday's own week counts. In the next
    // case both days share a tax year, and the leaving day's week 9 is taken instead of the
    // payday's week 10.
    expect(periodNumber("2027-04-10", "IO", { employmentEndDate: "2027-04-02" })).toBe(1);
    expect(periodNumber("2026-06-08", "IO", { employmentEndDate: "2026-06-05" })).toBe(9);
  });

  // A null end stands for the end of the tax year. The two functions aren't interchangeable: on 5
  // April periodsBetween gives 0 weeks, while remainingPeriodsInYear still gives 1.
  test("counts of periods to the end of the year", () => {
    expect(periodsBetween("2026-10-26", null, "M1")).toBe(6);
    expect(periodsBetween("2026-10-26", null, "W1")).toBe(24);
    expect(periodsBetween("2026-10-26", null, "MA")).toBe(1);
    expect(periodsBetween("2026-10-26", "2026-11-05", "M1")).toBe(1);
    expect(periodsBetween("2026-10-26", "2026-12-01", "MA")).toBe(0);
    expect(periodsBetween("2027-04-05", null, "W1")).toBe(0);
    expect(remainingPeriodsInYear("2027-04-05", "W1")).toBe(1);
  });

  test("the first whole period from a day on", () => {
    // Tax weeks of 2026-27 begin on Mondays, so Friday 6 November moves on to the 9th. The same
    // Friday opens a tax month and is returned itself.
    expect(firstPeriodStartingOnOrAfter("2026-11-06", "W1").start).toBe("2026-11-09");
    expect(firstPeriodStartingOnOrAfter("2026-11-06", "M1").start).toBe("2026-11-06");
    expect(firstPeriodStartingOnOrAfter("2026-11-09", "M1").start).toBe("2026-12-06");
  });

  test("a period as local instants, its share of a salary, its FPS element", () => {
    // Months are zero-based in the Date constructor, so 9 is October. The end is the last
    // millisecond of 1 November.
    expect(periodDates("2026-10-26", "W1")).toEqual({
      periodStart: new Date(2026, 9, 26),
      periodEnd: new Date(2026, 10, 1, 23, 59, 59, 999),
    });
    expect(periodShareOfAnnual(27_000, "W1")).toBe(519.23);
    // Half of this salary is 82,200.025, so the case shows that half a penny rounds up.
    expect(periodShareOfAnnual(164_400.05, "M6")).toBe(82_200.03);
    expect(fpsPeriodElement(buildPeriodIdentity("2027-04-05", "W4"))).toEqual({ weekNo: 56 });
    expect(fpsPeriodElement(null)).toEqual({});
    // An unknown name gives null here, whereas periodNumber throws for one.
    expect(["Monthly", "w4", "Four-weekly", "xyz"].map(normaliseFreq)).toEqual([
      "M1",
      "W4",
      "W4",
      null,
    ]);
  });
});

describe("the prior payroll", () => {
  // Two payrolls share 5 April, so createdAt has to decide between them, and the one on 7 April
  // belongs to the next tax year.
  const payrolls = [
    { id: "march", paymentDate: "2027-03-29", createdAt: "2027-03-29T09:00:00Z" },
    { id: "early", paymentDate: "2027-04-05", createdAt: "2027-04-05T09:00:00Z" },
    { id: "late", paymentDate: "2027-04-05", createdAt: "2027-04-05T11:00:00Z" },
    { id: "next year", paymentDate: "2027-04-07", createdAt: "2027-04-07T09:00:00Z" },
  ];
  // A payment on 6 April finds nothing, although payrolls exist the day before: the search doesn't
  // cross into the old tax year.
  test.each([
    ["2027-04-05", "late"],
    ["2027-04-04", "march"],
    ["2027-04-10", "next year"],
    ["2027-04-06", undefined],
  ])("of a payment on %s is %s", (payday, id) => {
    expect(pickPriorPayroll(payrolls, payday)?.id).toBe(id);
  });

  const paid = (freq: PayFrequency, ...days: string[]) =>
    days.map((paymentDate) => ({ paymentDate, period: buildPeriodIdentity(paymentDate, freq) }));
  // What counts is where the history begins, not gaps within it: paydays in April and October are
  // complete for November. The first payment may come one period after that of the start date, as
  // with 10 October and 27 November, but not two, as with 10 September. Payments of an earlier tax
  // year are ignored, so a March payment doesn't help and a payday in the next April starts
  // afresh.
  test.each<[PayFrequency, string[], string, string, boolean]>([
    ["M1", [], "2026-11-27", "2019-01-01", true],
    ["M1", ["2026-04-28", "2026-05-28"], "2026-06-26", "2019-01-01", true],
    ["M1", ["2026-10-28"], "2026-11-27", "2019-01-01", false],
    ["M1", ["2026-10-28"], "2026-11-27", "2026-10-20", true],
    ["M1", ["2026-11-27"], "2026-11-27", "2026-10-10", true],
    ["M1", ["2026-10-30"], "2026-11-27", "2026-10-01", true],
    ["M1", ["2026-11-27"], "2026-12-28", "2026-09-10", false],
    ["M1", ["2026-03-27", "2026-10-28"], "2026-11-27", "2019-01-01", false],
    ["M1", ["2026-10-28"], "2027-04-28", "2019-01-01", true],
    ["W1", ["2026-10-02"], "2026-10-09", "2026-09-25", true],
    ["W1", ["2026-04-10", "2026-10-30"], "2026-11-06", "2020-01-01", true],
  ])("%s history %j before %s, started %s, is complete: %s", (freq, days, payday, start, whole) => {
    expect(historyFromYearStart(paid(freq, ...days), payday, start)).toBe(whole);
  });
});
