/*
 * Pins the dates, labels and refusals that the calendar modules give for fixed input, mostly as
 * tables with one row per rule or edge case. The days that count as today are passed in as text,
 * so the results don't depend on the clock or on the order of the tests. The first groups cover
 * the text of pay periods and the tax years of a company record. The last goes from a company's
 * frequency through its current period to the day its run is due, and then to the paydays and bank
 * holidays behind that day.
 */
import { describe, expect, test } from "vitest";
import { isBankingDay } from "./bankHolidays.ts";
import {
  COMPANY_TAX_YEARS,
  companyTaxYearError,
  companyTaxYearFormValue,
  companyTaxYearOptions,
  companyTaxYearProblem,
  currentCompanyTaxYear,
  ratesMissingError,
} from "./companyTaxYear.ts";
import { companyFreq, currentPeriod, dueDateOf, nextPayday, nextRunDate } from "./payPeriodDue.ts";
import {
  formatPeriodLabel,
  payrollPeriodLabel,
  payrollPeriodShort,
  payrollPeriodTag,
  taxYearText,
} from "./periodLabels.ts";
import { buildPeriodIdentity } from "./payPeriods.ts";
import { nextPaydayOf } from "./usualPaydays.ts";
import { workingDaysBetween } from "./workingDays.ts";

describe("period labels", () => {
  // The year is printed once when both ends of the period share it, and twice when the period
  // crosses New Year. A language without its own wording, such as "de", gets the English label.
  test.each([
    ["2026-10-26", "M1", "en", "Month 7 · 6 Oct – 5 Nov 2026"],
    ["2026-10-26", "W1", "tr", "30. Hafta · 26 Eki – 1 Kas 2026"],
    ["2026-12-26", "M1", "en", "Month 9 · 6 Dec 2026 – 5 Jan 2027"],
    ["2026-12-26", "M1", "de", "Month 9 · 6 Dec 2026 – 5 Jan 2027"],
  ])("%s %s in %s: %s", (payday, freq, language, label) => {
    expect(formatPeriodLabel(buildPeriodIdentity(payday, freq), language)).toBe(label);
  });

  // Builds a payroll record that carries its period. The row with a `Date` and "weekly" is written
  // by hand without one, so there the titles must come from the payment date and the frequency
  // alone.
  const paid = (paymentDate: string, payFreq: string, supplementary = false) => ({
    payment: {
      period: buildPeriodIdentity(paymentDate, payFreq),
      paymentDate,
      payFreq,
      supplementary,
    },
  });
  // An extra payment keeps the number of the tax month it falls in: 3 December is before the 6th,
  // so it is still month 8. Its date is added so that its title and file name differ from those of
  // the month's ordinary run.
  test.each([
    [paid("2026-11-27", "M1"), "Month 8 · 2026/27", "8. Ay · 2026/27", "2026-27_M08"],
    [
      paid("2026-12-03", "M1", true),
      "Month 8 · 2026/27 · Extra 3 Dec",
      "8. Ay · 2026/27 · Ek ödeme 3 Ara",
      "2026-27_M08_EXTRA-20261203",
    ],
    [paid("2026-11-06", "W1"), "Week 31 · 2026/27", "31. Hafta · 2026/27", "2026-27_W31"],
    [
      { payment: { paymentDate: new Date("2026-11-06T00:00:00Z"), payFreq: "weekly" } },
      "Week 31 · 2026/27",
      "31. Hafta · 2026/27",
      "2026-27_W31",
    ],
    [{ payment: { payFreq: "M1" } }, "", "", ""],
    [null, "", "", ""],
  ])("titles and file-name tag %#", (payroll, english, turkish, tag) => {
    expect(payrollPeriodShort(payroll)).toBe(english);
    expect(payrollPeriodShort(payroll, "tr")).toBe(turkish);
    expect(payrollPeriodTag(payroll)).toBe(tag);
    // The long label is empty exactly where the tag is: a payroll without a payment date gets no
    // invented period.
    expect(payrollPeriodLabel(payroll) === "").toBe(tag === "");
  });

  test("tax years on screens", () => {
    expect([2026, "2026", 2099, "", "x", null].map(taxYearText)).toEqual([
      "2026/27",
      "2026/27",
      "2099/00",
      "",
      "",
      "",
    ]);
  });
});

describe("a company's tax year", () => {
  test("the offered years, and an older record's own", () => {
    // The list runs from the first supported year to 2040, so 2040 - 2025 + 1 = 16. Dropping or
    // adding a supported year at the start changes this number.
    expect(COMPANY_TAX_YEARS).toHaveLength(16);
    expect([COMPANY_TAX_YEARS[0], COMPANY_TAX_YEARS.at(-1)]).toEqual(["2025-26", "2040-41"]);
    const options = companyTaxYearOptions("2024-25", {
      ratesYears: [2025],
      noRatesNote: "no rates",
    });
    // The stored "2024-25" is well formed but not listed, so it is added and sorted to the front.
    // Without it, a form couldn't show the record's own year.
    expect(options).toHaveLength(17);
    expect(options.slice(0, 2)).toEqual([
      { value: "2024-25", label: "2024-25 — no rates", hasRates: false },
      { value: "2025-26", label: "2025-26", hasRates: true },
    ]);
    // "2026-28" has the right shape, but the label for 2026 is "2026-27", so it isn't added.
    expect(companyTaxYearOptions("2026-28")).toHaveLength(16);
  });

  test("what a form shows", () => {
    expect(currentCompanyTaxYear("2027-04-05")).toBe("2026-27");
    expect(currentCompanyTaxYear("2027-04-06")).toBe("2027-28");
    // A stored year is kept even beyond the last listed one, and the label of 2099 wraps to "00".
    expect(companyTaxYearFormValue("2099-00", "2027-04-06")).toBe("2099-00");
    for (const stored of ["unknown", "2024", "", undefined]) {
      expect(companyTaxYearFormValue(stored, "2027-04-06")).toBe("2027-28");
    }
  });

  // Spaces are trimmed before the lookup in the list, but the comparison with the stored value is
  // exact. An empty stored value excuses nothing, and a number is refused even when it names a
  // listed year.
  test.each([
    [" 2026-27 ", undefined, null],
    ["  ", undefined, null],
    [null, "2026-27", null],
    ["2041-42", undefined, "TAX_YEAR_UNSUPPORTED"],
    ["2041-42", "2041-42", null],
    ["unknown", "unknown", null],
    ["unknown", "", "TAX_YEAR_UNSUPPORTED"],
    [2026, undefined, "TAX_YEAR_UNSUPPORTED"],
  ])("%j sent to a record with %j: %s", (value, stored, problem) => {
    expect(companyTaxYearProblem(value, stored)).toBe(problem);
  });

  test("refusals name the year", () => {
    // The refused value is cut to its first 20 characters, which here end after "lot of".
    expect(companyTaxYearError("2041-42 and a lot of other text")).toEqual({
      code: "TAX_YEAR_UNSUPPORTED",
      field: "taxYear",
      tr: "Vergi yılı geçersiz: 2041-42 and a lot of. 2025-26 ile 2040-41 arasındaki yıllardan biri seçilmeli.",
      en: "Tax year not valid: 2041-42 and a lot of. Choose a tax year from 2025-26 to 2040-41.",
    });
    // Turning this object into text directly would throw, because its `toString` isn't a function.
    // It is shown as JSON instead.
    expect(companyTaxYearError({ toString: 1 })?.en).toContain('{"toString":1}');
    expect(ratesMissingError(2028)).toMatchObject({
      field: "paymentDate",
      data: { taxYear: "2028-29" },
    });
  });
});

describe("the pay period due", () => {
  // Irregular pay has no schedule, so its 40 employees don't outvote the 12 paid monthly. The two
  // rows with 3 against 3 differ in key order alone: weekly wins both, as the more frequent one.
  test.each([
    [{ M1: 12, W1: 3, IR: 40, "": 2 }, "M1"],
    [{ M1: 3, W1: 3 }, "W1"],
    [{ W1: 3, M1: 3 }, "W1"],
    [{ IR: 5 }, null],
    [{ M1: 0 }, null],
    [null, null],
  ])("%j employees make a company's frequency %s", (counts, freq) => {
    expect(companyFreq(counts)).toBe(freq);
  });

  test.each([
    ["2027-01-31", "M1", "2027-02-28"],
    ["2026-12-15", "M1", "2027-01-15"],
    ["2026-10-30", "W1", "2026-11-06"],
    ["2026-10-30", "W4", "2026-11-27"],
    ["2026-10-30", "M3", null],
    ["2026-10-30", "IR", null],
    [null, "M1", null],
  ])("after %s, %s pay comes on %s", (last, freq, next) => {
    expect(nextPayday(last, freq)).toBe(next);
  });

  // Just the latest payday is known here. A week after 9 October is the 16th, before the period of
  // 26 October to 1 November, so the period's last day is used. `nextRunDate` keeps that missed
  // 16th due in the table below.
  test.each([
    ["2026-10-26", "M1", "2026-09-28", "2026-10-28"],
    ["2026-10-26", "W1", "2026-10-23", "2026-10-30"],
    ["2026-10-26", "W1", "2026-10-09", "2026-11-01"],
    ["2026-11-10", "M1", "2026-10-07", "2026-11-07"],
    ["2026-10-26", "M3", "2026-09-28", "2027-01-05"],
    ["2026-10-26", "M1", null, "2026-11-05"],
    ["2026-10-26", "IR", "2026-10-23", null],
  ])("on %s, with %s pay last on %s, a run is due on %s", (today, freq, latest, due) => {
    expect(dueDateOf(currentPeriod(today, freq), latest)).toBe(due);
  });

  // From 27 September to 26 November is 60 days, which still counts as missed. One day later the
  // run falls back to the period's end, 5 December. A payday of 6 November with none in the week
  // before it also gives that week's last day.
  test.each([
    ["2026-10-26", "M1", "2026-09-28", "2026-10-28"],
    ["2026-10-26", "W1", "2026-10-23", "2026-10-30"],
    ["2026-10-26", "W1", "2026-10-30", "2026-11-06"],
    ["2026-10-26", "W1", "2026-11-06", "2026-11-01"],
    ["2026-11-10", "M1", "2026-10-07", "2026-11-07"],
    ["2026-10-26", "M3", "2026-09-28", "2027-01-05"],
    ["2026-10-26", "M1", "", "2026-11-05"],
    // Missed, until the company has evidently stopped paying.
    ["2026-10-26", "W1", "2026-10-09", "2026-10-16"],
    ["2026-11-26", "M1", "2026-08-27", "2026-09-27"],
    ["2026-11-27", "M1", "2026-08-27", "2026-12-05"],
    // One payday can be the 28th or the month's last working day.
    ["2026-09-28", "M1", "2026-08-28", "2026-09-28"],
    ["2026-09-29", "M1", "2026-08-28", "2026-09-30"],
    ["2026-10-02", "M1", "2026-08-28", "2026-09-30"],
    // The 30th is a Saturday.
    ["2026-05-26", "M1", "2026-04-30", "2026-05-29"],
    ["2026-09-10", "M1", "2026-07-06 2026-08-06 2026-09-06", "2026-10-06"],
    ["2026-10-26", "M1", "2026-9-28 2026-09-28T00:00:00.000Z", "2026-10-28"],
  ] as const)("on %s, the %s run after %s is due on %s", (today, freq, paydays, due) => {
    const period = currentPeriod(today, freq);
    // Splitting an empty text gives one empty string, so the filter is needed to get a list
    // without paydays.
    expect(period && nextRunDate(period, paydays.split(" ").filter(Boolean), today)).toBe(due);
  });

  // One more payday can change the rule. 25 September and 23 October suggest the 25th, but with 28
  // August before them the latest date is the 28th, a Saturday in November, so pay comes on Friday
  // the 27th. Dates from the 1st to the 5th count as 32 to 36: for 1 October and 30 October the
  // latest is 32, one day after the end of November.
  test.each([
    ["the month's end", "2026-04-30 2026-05-29 2026-06-30", "2026-07-31"],
    ["its last working day, before a bank holiday", "2026-08-28 2026-09-30", "2026-10-30"],
    ["the month's end, but for Christmas", "2027-10-29 2027-11-30 2027-12-23", "2028-01-31"],
    ["the month's end, which is a bank holiday", "2026-06-30 2026-07-31", "2026-08-28"],
    ["the last Friday", "2026-08-28 2026-09-25 2026-10-30", "2026-11-27"],
    [
      "the last Friday, which has twice been the last working day",
      "2026-09-25 2026-10-30 2026-11-27 2026-12-24 2027-01-29 2027-02-26",
      "2027-03-25",
    ],
    ["the fourth Friday", "2026-08-28 2026-09-25 2026-10-23", "2026-11-27"],
    ["the fourth Friday, or the 25th before a weekend", "2026-09-25 2026-10-23", "2026-11-25"],
    ["the 1st, once on the Friday before", "2026-09-01 2026-10-01 2026-10-30", "2026-12-01"],
    ["the 2nd, once before New Year", "2026-12-02 2026-12-31 2027-02-02", "2027-03-02"],
    ["the 6th, after a Friday in the tax month before", "2026-07-06 2026-08-06", "2026-09-06"],
    ["the 30th", "2026-07-30 2026-08-28 2026-09-30", "2026-10-30"],
    ["the 28th, on a Friday before a weekend", "2026-04-28 2026-05-28", "2026-06-26"],
    [
      "the 28th, reported also on a Sunday",
      "2026-06-28 2026-07-28 2026-08-28 2026-09-28 2026-10-28 2026-11-28",
      "2026-12-28",
    ],
    ["the 10th, reported also on a Saturday", "2026-10-10 2026-11-10 2026-12-10", "2027-01-10"],
    [
      "the 10th, after a bonus on a Saturday",
      "2027-03-10 2027-04-09 2027-05-10 2027-06-26",
      "2027-07-09",
    ],
    [
      "the 10th, late in the last two months",
      "2026-05-10 2026-06-10 2026-07-10 2026-08-10 2026-09-23 2026-10-18",
      "2026-11-10",
    ],
    [
      "the month's end, once forgotten until the 3rd",
      "2026-09-30 2026-10-30 2026-12-03",
      "2026-12-31",
    ],
    [
      "the month's end, after a payday that was forgotten until the 3rd",
      "2026-09-30 2026-10-30 2026-12-03 2026-12-31",
      "2027-01-29",
    ],
    [
      "the month's end, once forgotten until the next tax month",
      "2026-09-30 2026-10-30 2026-12-07",
      "2026-12-31",
    ],
    [
      "the month's end since two months",
      "2026-08-28 2026-09-28 2026-10-30 2026-11-30",
      "2026-12-31",
    ],
  ])("monthly pay on %s: after %s it comes on %s", (_, paydays, next) => {
    expect(nextPaydayOf(paydays.split(" "), "M1")?.payday).toBe(next);
  });

  // The paydays leave out their year, 2026, while the expected day is written in full because it
  // can fall in 2027. Several rows hold a late or early payday that must not shift the usual
  // weekday, whereas three Thursdays in a row after one Friday do.
  test.each([
    ["W1", "Fridays, after Thursdays before holidays", "12-11 12-18 12-24 12-31", "2027-01-08"],
    ["W1", "Fridays, before Christmas Day", "12-04 12-11 12-18", "2026-12-24"],
    ["W2", "Fridays, after Christmas Eve", "11-27 12-11 12-24", "2027-01-08"],
    ["W1", "Thursdays since a month", "11-13 11-19 11-26 12-03", "2026-12-10"],
    ["W1", "Mondays, where the Friday before is in a paid week", "08-17 08-24", "2026-08-31"],
    ["W1", "Saturdays", "12-12 12-19", "2026-12-26"],
    ["W1", "Fridays, once on a Thursday", "10-23 10-30 11-05", "2026-11-13"],
    ["W1", "Fridays, one of them forgotten until Monday", "10-23 10-30 11-09", "2026-11-13"],
    ["W1", "Fridays, the second forgotten until Tuesday", "10-30 11-10", "2026-11-13"],
    ["W1", "Fridays, after a Monday in the same week", "10-23 10-30 11-09 11-13", "2026-11-20"],
    ["W2", "Fridays, one of them forgotten for a week", "10-23 11-06 11-27", "2026-12-04"],
  ] as const)("%s pay on %s: after %s it comes on %s", (freq, _, paydays, next) => {
    const days = paydays.split(" ").map((day) => `2026-${day}`);
    expect(nextPaydayOf(days, freq)?.payday).toBe(next);
  });

  test("bank holidays of England and Wales, with their substitute days", () => {
    const weekdays = (year: number) => workingDaysBetween(`${year}-01-01`, `${year}-12-31`);
    // This relies on `workingDaysBetween` keeping bank holidays in its list, since the filter
    // picks them out of it. A holiday at a weekend shows up as its substitute: 26 December 2026 is
    // a Saturday, so Monday the 28th is listed.
    const holidays = [2026, 2027, 2028].flatMap((year) =>
      weekdays(year).filter((day) => !isBankingDay(day)),
    );
    expect(holidays.join(" ")).toBe(
      [
        "2026-01-01 2026-04-03 2026-04-06 2026-05-04 2026-05-25 2026-08-31 2026-12-25 2026-12-28",
        "2027-01-01 2027-03-26 2027-03-29 2027-05-03 2027-05-31 2027-08-30 2027-12-27 2027-12-28",
        "2028-01-03 2028-04-14 2028-04-17 2028-05-01 2028-05-29 2028-08-28 2028-12-25 2028-12-26",
      ].join(" "),
    );
  });
});
