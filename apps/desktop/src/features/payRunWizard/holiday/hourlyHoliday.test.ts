/*
 * Checks how the holiday step of a pay run counts, prices and words a holiday, mostly for staff
 * paid by the hour. A made-up record becomes the facts of an employee, infoOf adds the holiday
 * facts that follow from earlier payments, and initialDraft opens the panel on both. Entries laid
 * over that draft go to priceHoliday, which yields days, hours and pay for the pay period. Later
 * tests store a holiday in a whole payment instead, and read the hours notice and the warning
 * texts that come out. Expected amounts follow from the hours and rates in the constants, so
 * changing a constant moves many results.
 */
import type { PayrollCreateRow } from "@quorvex/contracts/payrollCreateRow";
import type { Day, DayRange } from "@quorvex/contracts/payPeriod";
import { buildPeriodIdentity, periodRange } from "@quorvex/rules/calendar/payPeriods";
import { type HolidayFactsInput, infoFrom } from "@quorvex/rules/holiday/holidayFacts";
import { config, nmwBlocks } from "@quorvex/rules/taxYear/taxYearConfig";
import { payFacts } from "@quorvex/rules/test/payFacts";
import { describe, expect, test } from "vitest";
import {
  afterPayday,
  asSent,
  leaveFrom,
  sickOn,
  warningTexts,
  workedPayment,
} from "../../../../test/wizardPayments.ts";
import { type Facts, newRow, type RowHolidayRecord, type RunRow } from "../payment/runRow.ts";
import type { WorkedRow } from "../payment/workRow.ts";
import { withoutDaysText } from "../../../shared/holiday/daysDue.ts";
import { texts } from "../../../shared/holiday/texts.ts";
import {
  firstWeekdays,
  legalHolidayOf,
  weekdaysOfRecord,
} from "../../../shared/holiday/workingWeek.ts";
import { hoursNoticeOf } from "../warnings/hoursNotice.ts";
import {
  bothLengths,
  type HolidayDraft,
  holidayPeriod,
  initialDraft,
  leftOutHoliday,
  losesPlan,
  mayLackExtras,
  priceHoliday,
} from "./holidayDraft.ts";
import { tooManyTaken } from "./tooManyTaken.ts";
import { longerDayOf, uncountedWeekday, withWeekdays } from "./workingWeek.ts";

const HOURLY = { salaryType: "hourly", hourlyPrice: 14 } as const;
/**
 * A month of 162.5 hours is 37.5 a week (162.5 × 12 ÷ 52), so a day of a five-day week is 7.5
 * hours, or £105. Most expected amounts below are multiples of that.
 */
const MONTHLY = { ...HOURLY, hoursTotal: 162.5 };
const WEEKLY = { ...HOURLY, payrollType: "W1", hoursTotal: 37.5 } as const;

/** 40 hours a week, with £105 of overtime. */
const WITH_OVERTIME = afterPayday(
  afterPayday(
    afterPayday(payFacts({ ...WEEKLY, hoursTotal: 40 }), "2026-08-07", { overtimePay: 105 }),
    "2026-08-14",
    { overtimePay: 105 },
  ),
  "2026-08-21",
  { overtimePay: 105 },
);

/** A payment as the server has stored it. */
const paidBy = ({ payment }: WorkedRow) => ({ employee: "ada", ...payment?.payroll }) as never;

/**
 * Derives the holiday facts of one employee. The history and the list of holidays are empty, so
 * the result rests on the record, the payday and the payrolls passed in. The lookup by _id can
 * come back empty, and throwing here stops a test from failing later for a less obvious reason.
 */
function infoOf(facts: Facts, payDate: Day, payrolls: HolidayFactsInput["payrolls"]) {
  const blocks = nmwBlocks(config);
  const input = { company: {}, employees: [facts], payDate, payrolls, history: [], holidays: [] };
  const info = infoFrom({ ...input, blocks }).get(facts._id);
  if (!info) throw new Error("no pay frequency");
  return info;
}

/** The panel of an employee, with what was entered in it. */
function enteredHoliday(
  record: Partial<PayrollCreateRow>,
  paymentDate: Day,
  typed: Partial<HolidayDraft>,
) {
  const facts = asSent(payFacts(record));
  // The holiday facts take earlier pay from payrolls, not from the record, so each recent payment
  // is turned into a weekly payroll here. All of them get £105 of overtime, the sum used in
  // WITH_OVERTIME.
  const payrolls = facts.recentPayrolls.map((paid) => ({
    employee: facts._id,
    salaryType: "hourly" as const,
    workingHours: paid.workingHours,
    hourlyPrice: paid.hourlyPrice,
    additions: { overtimePay: 105 },
    payment: { payFreq: "W1" as const, period: buildPeriodIdentity(paid.paymentDate, "W1") },
  }));
  const info = infoOf(facts, paymentDate, payrolls);
  const row = newRow(facts, paymentDate);
  // Entries are spread last so that they replace what the panel would open with. Weekdays are
  // among them, which is why the next pricing step takes them from the draft.
  const draft = { ...initialDraft(row, null, info), ...typed };
  const period = periodRange(paymentDate, info.freq);
  // Weekdays change the length of a day as well as the number of days, so they must be worked into
  // the info before pricing. A null price stands for a holiday without a payable day, and pay is
  // then undefined.
  const priced = priceHoliday(draft, withWeekdays(info, draft.weekdays, facts), facts, row, period);
  return {
    pay: priced?.holiday.calculated,
    earlierDays: priced?.earlierDays,
    ticked: firstWeekdays(info, facts),
    mayLackExtras: mayLackExtras(info, facts),
  };
}

test("a payment can have the holiday of the days on which its imported hours were worked", () => {
  // Weekly periods run from Monday to Sunday here, so this one is 24 to 30 August. The first range
  // below is the week directly before it, the second lies one week further back.
  const period = periodRange("2026-08-27", "W1");
  const [before, earlier] = [
    { start: "2026-08-17", end: "2026-08-23" },
    { start: "2026-08-10", end: "2026-08-16" },
  ];
  const daysOf = (row: Partial<RunRow>, facts = asSent(payFacts(WEEKLY))) =>
    holidayPeriod({ ...newRow(facts, "2026-08-27"), hourLines: [], ...row }, facts, period);
  const both = { start: before.start, end: period.end };
  // Hours imported for the week before stretch the range to both weeks, 17 to 30 August. Hours of
  // the period itself, hours from two weeks before and a fixed salary leave it at the pay period.
  expect(daysOf({ hoursPeriod: before })).toEqual(both);
  expect(daysOf({ hoursPeriod: period })).toEqual(period);
  expect(daysOf({ hoursPeriod: earlier })).toEqual(period);
  expect(daysOf({ hoursPeriod: before, salaryType: "fixed" })).toEqual(period);
  const [month, july] = [
    periodRange("2026-08-28", "M1"),
    { start: "2026-07-01", end: "2026-07-31" },
  ];
  const daysOfMonth = (hoursPeriod: DayRange) => {
    const facts = asSent(payFacts({ ...WEEKLY, payrollType: "M1" }));
    const row = { ...newRow(facts, "2026-08-28"), hourLines: [], hoursPeriod };
    return holidayPeriod(row, facts, month);
  };
  // The monthly period starts on 6 August. July's hours still bring the range back to 1 July, and
  // the gap of 1 to 5 August is covered too. Hours of 1 to 31 August overlap the period and don't
  // stretch it, although they begin earlier.
  expect(daysOfMonth(july)).toEqual({ start: july.start, end: month.end });
  expect(daysOfMonth({ start: "2026-08-01", end: "2026-08-31" })).toEqual(month);
  const facts = asSent(afterPayday(payFacts(WEEKLY), "2026-08-20"));
  const paidOn = (to: Day) => {
    const recentPayrolls = facts.recentPayrolls.map((paid) => ({
      ...paid,
      holiday: { from: to, to },
    }));
    return daysOf({ hoursPeriod: before }, { ...facts, recentPayrolls });
  };
  // A holiday already paid for 19 August lies within the imported week, so that week isn't opened
  // again. One on 14 August ended before the week began and changes nothing.
  expect([paidOn("2026-08-14"), paidOn("2026-08-19")]).toEqual([both, period]);
});

/**
 * Monday to Friday, across the start of a monthly period: 3 to 5 August come before it, 6 and 7
 * August are in it. For the weekly payday of 7 August the whole week is in the period.
 */
const AUGUST = { from: "2026-08-03", to: "2026-08-07" };
/**
 * Weekdays are numbered from 0 for Sunday, so these dates are the days 3, 4, 5, 6 and 0.
 */
const WEDNESDAY_TO_SUNDAY = { from: "2026-11-25", to: "2026-11-29" };

test.each<
  [
    string,
    Partial<PayrollCreateRow>,
    Day,
    Partial<HolidayDraft>,
    Partial<ReturnType<typeof enteredHoliday>>,
  ]
>([
  ["days before the pay period", MONTHLY, "2026-08-28", AUGUST, { pay: 210, earlierDays: 3 }],
  [
    "the same days without dates",
    MONTHLY,
    "2026-08-28",
    { mode: "days", days: 5 },
    { pay: 525, earlierDays: 0 },
  ],
  ["only days before it", MONTHLY, "2026-09-30", AUGUST, { pay: undefined }],
  [
    "regular overtime",
    WITH_OVERTIME,
    "2026-08-28",
    { mode: "days", days: 5 },
    { pay: 560, mayLackExtras: true },
  ],
  [
    "regular overtime that the record includes",
    { ...WITH_OVERTIME, includeExtrasInHoliday: true },
    "2026-08-28",
    { mode: "days", days: 5 },
    // £16.625 an hour, rounded to the penny.
    { pay: 665.2, mayLackExtras: false },
  ],
  [
    "overtime beside rolled-up holiday pay",
    { ...WITH_OVERTIME, holidayBasis: "rolledUp" },
    "2026-08-28",
    { mode: "days", days: 5 },
    { pay: 0, mayLackExtras: false },
  ],
  [
    "overtime that isn't regular yet",
    { ...WITH_OVERTIME, recentPayrolls: WITH_OVERTIME.recentPayrolls.slice(1) },
    "2026-08-28",
    { mode: "days", days: 5 },
    { mayLackExtras: false },
  ],
  [
    "three days a week",
    { ...WEEKLY, hoursTotal: 22.5 },
    "2026-08-07",
    { mode: "days", days: 3, weekdays: [1, 2, 3] },
    { pay: 315, ticked: [] },
  ],
  [
    "a week of three days",
    { ...WEEKLY, hoursTotal: 22.5 },
    "2026-08-07",
    { ...AUGUST, weekdays: [1, 2, 3] },
    { pay: 315 },
  ],
  ["with a weekend that isn't ticked", MONTHLY, "2026-11-27", WEDNESDAY_TO_SUNDAY, { pay: 315 }],
  [
    "with a weekend that is",
    MONTHLY,
    "2026-11-27",
    { ...WEDNESDAY_TO_SUNDAY, weekdays: [0, 3, 4, 5, 6] },
    { pay: 525 },
  ],
  [
    "a week with three sick days",
    { ...WEEKLY, ...sickOn("2026-08-04", "2026-08-06") },
    "2026-08-07",
    AUGUST,
    { pay: 210 },
  ],
  [
    "a week off sick",
    { ...WEEKLY, ...sickOn("2026-08-01", null) },
    "2026-08-07",
    AUGUST,
    { pay: undefined },
  ],
  [
    "holiday that somebody asked for while off sick",
    { ...WEEKLY, ...sickOn("2026-08-01", null) },
    "2026-08-07",
    { mode: "days", days: 5 },
    { pay: 525 },
  ],
])("the holiday of hourly staff: %s", (_case, record, paymentDate, typed, expected) => {
  // A partial match, so a case checks just the fields it names. Those with pay: undefined still do
  // need that result.
  expect(enteredHoliday(record, paymentDate, typed)).toMatchObject(expected);
});

const MONDAY_TO_FRIDAY = [1, 2, 3, 4, 5];
const PART_TIME = { hoursBand: "C", hoursBandEffective: "C" } as const;
const NO_FIXED_HOURS = { hoursBand: "E", hoursBandEffective: "E" } as const;
/**
 * Weekdays stored with the sick pay details double as the days normally worked. They can be out of
 * date, which the cases about somebody who now works three or four days cover.
 */
const ENTERED = { statutorySickPay: { qualifyingDays: MONDAY_TO_FRIDAY } };

// Ticking Monday to Friday for somebody who works fewer days would give a wrong day length, so
// doubtful records start with nothing ticked. The number of holiday days is a clue: 5.6 weeks make
// 16.8 days for three days a week, 22.4 for four and 28 for five. Stored Monday to Friday is
// therefore dropped for a part-timer with 22.4 days, but kept with 23.5 or 28.
test.each<[string, Partial<PayrollCreateRow>, number[]]>([
  ["a full-time salary", {}, MONDAY_TO_FRIDAY],
  ["a full-time salary with 25 days of holiday", { holidayDays: 25 }, MONDAY_TO_FRIDAY],
  ["less than 30 hours a week", PART_TIME, []],
  ["90 hours a month", { ...HOURLY, hoursTotal: 90 }, []],
  ["the holiday of three days a week", { holidayDays: 16.8 }, []],
  ["the holiday of four days a week", { holidayDays: 22.4 }, []],
  ["rolled-up holiday pay", { ...HOURLY, ...PART_TIME, holidayBasis: "rolledUp" }, []],
  ["an off-payroll worker", { ...PART_TIME, offPayrollWorker: true }, MONDAY_TO_FRIDAY],
  ["stored days", { ...PART_TIME, statutorySickPay: { qualifyingDays: [2, 3] } }, [2, 3]],
  [
    "sickness, by whose days the sick pay goes",
    { ...PART_TIME, ...sickOn("2026-07-01", "2026-07-02") },
    MONDAY_TO_FRIDAY,
  ],
  ["hourly pay without fixed hours", { ...MONTHLY, ...NO_FIXED_HOURS }, []],
  ["the same, once entered", { ...MONTHLY, ...NO_FIXED_HOURS, ...ENTERED }, MONDAY_TO_FRIDAY],
  ["a salary without fixed hours", NO_FIXED_HOURS, MONDAY_TO_FRIDAY],
  [
    "a full-time salary with the hours of a week in place of a month's",
    { hoursTotal: 37.5, hoursBand: "D" },
    MONDAY_TO_FRIDAY,
  ],
  [
    "five days of somebody who now works three",
    { hoursTotal: 97.5, holidayDays: 16.8, ...ENTERED },
    [],
  ],
  ["five days of somebody who now works four", { ...PART_TIME, holidayDays: 22.4, ...ENTERED }, []],
  ["five short days", { ...PART_TIME, holidayDays: 28, ...ENTERED }, MONDAY_TO_FRIDAY],
  [
    "five short days in term time",
    { ...PART_TIME, holidayDays: 23.5, ...ENTERED },
    MONDAY_TO_FRIDAY,
  ],
  [
    "five short days with rolled-up pay",
    { ...MONTHLY, ...PART_TIME, holidayBasis: "rolledUp", holidayDays: 0, ...ENTERED },
    MONDAY_TO_FRIDAY,
  ],
  ["five long days with little holiday", { holidayDays: 18, ...ENTERED }, MONDAY_TO_FRIDAY],
])("the days normally worked that are ticked at first: %s", (_case, record, ticked) => {
  const facts = asSent(payFacts(record));
  expect(firstWeekdays(infoOf(facts, "2026-08-28", []), facts)).toEqual(ticked);
  // The record alone must lead to the same weekdays as the record with its holiday facts, as long
  // as there are no earlier payrolls.
  expect(weekdaysOfRecord(facts)).toEqual(ticked);
});

// The number is the weekday to ask about, taken from the edge of the holiday. Wednesday to Sunday
// gives 0 for its last day, not 6 for the Saturday inside it; a start on Saturday 28 November
// gives 6. Null means there is nothing to ask.
test.each<[string, Partial<PayrollCreateRow>, Partial<HolidayDraft>, number | null]>([
  ["nobody has entered the weekdays", MONTHLY, {}, 0],
  ["the first day isn't ticked", MONTHLY, { from: "2026-11-28", to: "2026-12-01" }, 6],
  ["both days are ticked", MONTHLY, { weekdays: [0, 3, 4, 5, 6] }, null],
  ["it ends on a Friday", MONTHLY, { to: "2026-11-27" }, null],
  ["it has no dates", MONTHLY, { mode: "days", days: 3 }, null],
  ["the weekdays were entered before", { ...MONTHLY, ...ENTERED }, {}, null],
  ["the form has just asked for them", { ...MONTHLY, ...PART_TIME }, { weekdays: [3, 4] }, null],
  ["the salary goes on", {}, {}, null],
])("a holiday from Wednesday to Sunday asks about the weekend: %s", (_case, record, typed, day) => {
  const facts = asSent(payFacts(record));
  const info = infoOf(facts, "2026-11-27", []);
  const draft = initialDraft(newRow(facts, "2026-11-27"), null, info);
  // The case's own entries come last, so they can replace the dates or the mode of the shared
  // holiday.
  expect(uncountedWeekday({ ...draft, ...WEDNESDAY_TO_SUNDAY, ...typed }, info, facts)).toBe(day);
});

/** The record as it is at the holiday, and how the hours before it came. */
interface HolidayAfter extends Partial<PayrollCreateRow> {
  /**
   * These two steer the helper and aren't part of the record. They are split off before the
   * remaining fields are laid over it.
   */
  isFile?: boolean;
  payday?: Day;
}

describe("a week's holiday after hours at £14", () => {
  // Together £1,500 over 487.5 hours, which is £3.08 an hour on top of the £14. The three months
  // differ so that an average over fewer of them would give another rate.
  const COMMISSION: [Day, Partial<RunRow>][] = [
    ["2026-09-30", { workingHours: 162.5, commission: 500 }],
    ["2026-10-30", { workingHours: 162.5, commission: 400 }],
    ["2026-11-30", { workingHours: 162.5, commission: 600 }],
  ];
  /** As if the hours came from files, which have only the total. */
  const withoutWeeks = (paid: { payment: object }) =>
    ({ ...paid, payment: { ...paid.payment, hoursByWeek: undefined } }) as never;
  // Prices five days of holiday after the given paydays. Earlier payments are made from the
  // unchanged monthly record, while the facts at the holiday include the changes in now, so a new
  // pay frequency meets payments made under the old one.
  const holidayAfter = (
    paydays: [Day, Partial<RunRow>][],
    { isFile = false, payday = "2026-12-31", ...now }: HolidayAfter = {},
  ) => {
    const record = { ...MONTHLY, includeExtrasInHoliday: true };
    const payrolls = paydays.map(([day, typed]) => {
      const paid = paidBy(workedPayment(payFacts(record), day, typed));
      return isFile ? withoutWeeks(paid) : paid;
    });
    const facts = asSent(payFacts({ ...record, ...now }));
    const info = infoOf(facts, payday, payrolls);
    const row = newRow(facts, payday);
    const draft = { ...initialDraft(row, null, info), mode: "days" as const, days: 5 };
    const period = periodRange(payday, info.freq);
    // A null dayHours leaves the length of a day to the averages in info; a number replaces it.
    const payOf = (dayHours: number | null) =>
      priceHoliday({ ...draft, dayHours }, info, facts, row, period)?.holiday.calculated;
    return { pay: payOf(null), info, payOf, longerDay: longerDayOf(info, info.pattern, facts) };
  };

  test("has the same commission with typed hours, files and a new pay frequency", () => {
    const typed = holidayAfter(COMMISSION);
    const ofFiles = holidayAfter(COMMISSION, { isFile: true });
    const weekly = { payrollType: "W1", hoursTotal: 37.5, payday: "2026-12-11" } as const;
    // 37.5 hours × £17.08 = £640.50. The weekly case checks the hourly rate alone, which a change
    // of pay frequency must not move.
    expect([typed, ofFiles, holidayAfter(COMMISSION, weekly)]).toMatchObject([
      { pay: 640.5, info: { holidayHourly: 17.08 } },
      { pay: 640.5, info: { holidayHourly: 17.08 } },
      { info: { holidayHourly: 17.08 } },
    ]);
  });

  test("can have the record's hours if unpaid leave has made the average day short", () => {
    const afterJuly = (workingHours: number) =>
      holidayAfter([["2026-07-31", { workingHours }]], { payday: "2026-08-28" });
    const { pay, info, payOf, longerDay } = afterJuly(87.5);
    // The 87.5 hours average out at 3.8 a day, so five days come to 5 × 3.8 × £14 = £266. The
    // record's own 7.5 hours are offered beside that and bring £525.
    expect([pay, info.dayHours, longerDay]).toEqual([266, 3.8, 7.5]);
    expect(payOf(longerDay)).toBe(525);
    // 160 hours are barely below the usual 162.5, and so small a difference must not bring up the
    // offer.
    expect(afterJuly(160).longerDay).toBeNull();
  });
});

test("hours at an hourly rate are a holiday before anybody knows the weekdays", () => {
  const facts = asSent(payFacts(MONTHLY));
  const info = infoOf(facts, "2026-08-28", []);
  const row = newRow(facts, "2026-08-28");
  const draft = { ...initialDraft(row, null, info), mode: "hours" as const, hours: 10 };
  const period = periodRange("2026-08-28", "M1");
  // The hours go straight to the price, 10 × £14 = £140. Turning them into days needs weekdays, so
  // days stays null instead of becoming 0 or a guess.
  const priced = priceHoliday({ ...draft, weekdays: [] }, info, facts, row, period);
  expect(priced?.holiday).toMatchObject({ hours: 10, days: null, calculated: 140 });
});

describe("the days taken so far", () => {
  const facts = asSent(
    payFacts({
      holidayBasis: "rolledUp",
      leavingDetails: { status: true, dateOfLeaving: "2026-11-30" },
    }),
  );
  const year = { basis: "company", start: "2026-01-01", end: "2026-12-31" } as const;
  const info = { ...infoOf(facts, "2026-11-27", []), leaveYear: year };

  // The sentence about days due belongs to a salary, not to hourly pay. From 1 October to the
  // leaving date of 30 November are 61 days, and 28 × 61 ÷ 365 is 4.68.
  test("leave out holiday pay without days, and a new salary begins with new days", () => {
    const paid = { ...info, paidWithoutDays: "2026-09-30" };
    const text =
      "Holiday pay without days was paid up to 30/09/2026. “Taken so far” leaves it out.";
    expect(withoutDaysText(info, facts, texts.en)).toBeNull();
    expect(withoutDaysText({ ...paid, hourly: true }, facts, texts.en)).toBe(text);
    expect(withoutDaysText(paid, facts, texts.en)).toBe(
      `${text} For the time since then, 4.68 days are due.`,
    );
  });

  test("name a typing error", () => {
    const typed = (days: number, dates = {}) => {
      const priced = { holiday: { days, ...dates } } as never;
      // Five days are taken already, so 50 more make 55 of 28, while 23 more reach exactly 28 and
      // pass. The leaving date is removed so that the full year's holiday is what counts.
      const taken = { ...info.taken, days: 5 };
      return tooManyTaken(priced, { ...info, taken }, { ...facts, leavingDetails: undefined });
    };
    expect(typed(50)).toEqual({ taken: 55, all: 28 });
    expect(typed(23)).toBeNull();
    // Only the days of 2026 count.
    expect(typed(30, { from: "2026-12-07", to: "2027-01-15" })).toBeNull();
  });
});

test.each([
  [28, [6], 5.6],
  [33, [1, 2, 3, 4], 22.4],
  [28, [1, 2, 3, 4, 5], null],
  [33, [1, 2, 3, 4, 5], null],
  // More than the law gives, as agreed.
  [20, [1, 2, 3], null],
  [28, [], null],
])(
  "a record with %d days of holiday, for the weekdays %j: the law gives %s",
  (entitlementDays, weekdays, legal) => {
    // The law gives 5.6 weeks: 5.6 days for one weekday and 4 × 5.6 = 22.4 for four. Five weekdays
    // need no correction, and without weekdays there is nothing to reckon with.
    expect(legalHolidayOf({ entitlementDays, method: "monthly52" }, weekdays)).toBe(legal);
  },
);

test("a Saturday worker's first Saturday off is paid like a Saturday at work", () => {
  const starter = {
    ...HOURLY,
    hourlyPrice: 11,
    dateOfBirth: "2009-02-01",
    dateStarted: "2026-10-17",
  };
  // The 24 hours belong to three Saturdays from the starting date on: 17, 24 and 31 October. That
  // is 8 hours a week, all on one day.
  const october = workedPayment(payFacts(starter), "2026-10-30", { workingHours: 24 });
  const facts = asSent(payFacts(starter));
  const info = infoOf(facts, "2026-11-30", [paidBy(october)]);
  const row = newRow(facts, "2026-11-30");
  const draft = { ...initialDraft(row, null, info), from: "2026-11-14", to: "2026-11-14" };
  // Monday to Friday would make a day off 1.6 hours.
  expect(firstWeekdays(info, facts)).toEqual([]);
  // With a day of 4 hours Monday to Friday is plausible and gets ticked; at 1.6 hours it isn't,
  // and the weekdays stay open.
  expect(firstWeekdays({ ...info, dayHours: 4 }, facts)).toEqual([1, 2, 3, 4, 5]);
  // Once Saturday is the one working day, the week's 8 hours fall on it: 8 × £11 = £88.
  const saturdays = withWeekdays(info, [6], facts);
  const priced = priceHoliday(draft, saturdays, facts, row, periodRange("2026-11-30", "M1"));
  expect(priced?.holiday).toMatchObject({ hours: 8, calculated: 88 });
});

/** Five hours a day, Monday to Thursday. */
const IVY = { salaryType: "hourly", hourlyPrice: 13.5, hoursTotal: 87 } as const;
const offSick = (start: Day, end: Day | null, more = {}) => ({
  statutorySickPay: {
    qualifyingDays: [1, 2, 3, 4],
    absences: [{ start, end, ...more }],
  } as never,
});
/**
 * Monday to Thursday, a whole working week of four days or 20 hours.
 */
const SICK_WEEK = offSick("2026-10-12", "2026-10-15");
const WELL = { statutorySickPay: { qualifyingDays: [1, 2, 3, 4] } as never };
/**
 * The two weeks from Sunday 11 October take out eight working days, or 40 hours.
 */
const PATERNITY = { ...WELL, statutoryPaternityPay: leaveFrom("2026-10-11", 2) as never };
const WEEK_OFF: RowHolidayRecord = {
  from: "2026-10-12",
  to: "2026-10-15",
  days: 4,
  hours: 20,
  calculated: 270,
  mode: "dates",
  method: "monthly52",
  leaveYearStart: null,
};

// The October payday covers 6 October to 5 November, with 19 working days or 95 usual hours. A
// sick week leaves 75, two sick days 85, the paternity leave 55. Days off must leave the average
// together with their hours, or the day would come out too short. Where 95 hours were paid despite
// the absence, those days must stay in: 95 ÷ 15 would make a day of 6.33 hours, not 5.
test.each<[string, Partial<PayrollCreateRow>, Partial<PayrollCreateRow>, Partial<RunRow>]>([
  ["a sick week", SICK_WEEK, SICK_WEEK, { workingHours: 75 }],
  ["two sick days", offSick("2026-10-12", "2026-10-13"), {}, { workingHours: 85 }],
  ["a sick week beside the usual hours", SICK_WEEK, SICK_WEEK, { workingHours: 95 }],
  [
    "sickness that had no last day at the payday",
    offSick("2026-10-26", null),
    offSick("2026-10-26", "2026-10-29"),
    { workingHours: 75 },
  ],
  ["a sick week that is entered after the payday", WELL, SICK_WEEK, { workingHours: 75 }],
  ["the first sick week, which tells the weekdays", {}, SICK_WEEK, { workingHours: 75 }],
  [
    "a sick week that the company pays as usual",
    offSick("2026-10-12", "2026-10-15", { payMode: "company" }),
    {},
    { workingHours: 95 },
  ],
  ["a holiday", WELL, {}, { workingHours: 75, holiday: WEEK_OFF, holidayPay: 270 }],
  ["a paternity leave", PATERNITY, {}, { workingHours: 55 }],
  ["a paternity leave beside the usual hours", PATERNITY, {}, { workingHours: 95 }],
])("a week's holiday is 20 hours after %s", (_case, atPayday, later, typed) => {
  const paydays: [Day, Partial<RunRow>][] = [
    ["2026-08-28", { workingHours: 85 }],
    ["2026-09-30", { workingHours: 85 }],
    ["2026-10-30", typed],
  ];
  const payrolls = paydays.map(([payday, hours]) =>
    paidBy(workedPayment(payFacts({ ...IVY, ...atPayday }), payday, hours)),
  );
  // What was learnt after the payday replaces what was known then. Payrolls above are built
  // without it, so an end of sickness entered late reaches the average through these facts.
  const facts = asSent(payFacts({ ...IVY, ...WELL, ...atPayday, ...later }));
  const info = infoOf(facts, "2026-11-27", payrolls);
  const row = newRow(facts, "2026-11-27");
  // Friday is in the dates but isn't a working day, so four days of 5 hours count: 20 × £13.50 =
  // £270.
  const draft = { ...initialDraft(row, null, info), from: "2026-11-09", to: "2026-11-13" };
  const priced = priceHoliday(draft, info, facts, row, periodRange("2026-11-27", "M1"));
  expect(priced?.holiday).toMatchObject({ hours: 20, calculated: 270 });
});

describe("a second holiday", () => {
  // The tax month that the payday of 30 September falls in.
  const september = { start: "2026-09-06", end: "2026-10-05" };
  const facts = asSent(payFacts(MONTHLY));
  const info = infoOf(facts, "2026-09-30", []);
  const WEEK = {
    mode: "dates",
    from: "2026-09-14",
    to: "2026-09-18",
    days: 5,
    hours: 37.5,
  } as const;
  const plan = {
    period: september,
    inPeriod: { from: "2026-09-14", to: "2026-09-18", days: 5 },
    later: 0,
    plans: [],
  };
  const withHoliday = (holiday: Partial<RowHolidayRecord> | null) =>
    ({ ...newRow(facts, "2026-09-30"), holiday }) as RunRow;
  // Gives the length of both holidays together if saving the new one would leave out the one in
  // the row or the plan, and null if nothing is left out.
  const entered = (row: RunRow, from: Day, to: Day, planned: typeof plan | null = null) => {
    const draft = { ...initialDraft(row, planned, info), mode: "dates" as const, from, to };
    const priced = priceHoliday(draft, info, facts, row, september);
    const leftOut = priced && leftOutHoliday(draft, priced, row, planned);
    return leftOut ? bothLengths(priced, leftOut) : null;
  };

  test.each<[string, Partial<RowHolidayRecord>, Day, Day, object | null]>([
    ["another day", WEEK, "2026-09-28", "2026-09-28", { mode: "days", days: 6, hours: null }],
    ["other dates of the same holiday", WEEK, "2026-09-15", "2026-09-21", null],
    [
      "a day after one without dates",
      { mode: "days", days: 5 },
      "2026-09-28",
      "2026-09-28",
      { mode: "days", days: 6, hours: null },
    ],
    [
      "a day after one by hours",
      { mode: "hours", days: 1.33, hours: 10 },
      "2026-09-28",
      "2026-09-28",
      { mode: "hours", days: null, hours: 17.5 },
    ],
  ])("leaves out the first one unless both are paid: %s", (_case, holiday, from, to, both) => {
    // Dates that overlap count as a change to the same holiday, so 15 to 21 September against 14
    // to 18 gives null. Days add up as 5 + 1 = 6. If the first was entered by hours, the new day
    // is converted: 10 + 7.5 = 17.5 hours, and days becomes null.
    expect(entered(withHoliday(holiday), from, to)).toEqual(both);
  });

  test("in days can't be added to hours if nobody knows how long a day is", () => {
    const salaried = asSent(payFacts({ fixedSalary: 30_000 }));
    const ownInfo = infoOf(salaried, "2026-09-30", []);
    const row = newRow(salaried, "2026-09-30");
    const day = { from: "2026-09-28", to: "2026-09-28" };
    const draft = { ...initialDraft(row, null, ownInfo), ...day };
    const priced = priceHoliday(draft, ownInfo, salaried, row, september);
    const before = { mode: "hours", days: null, hours: 10 } as const;
    // The new day has a price in days, but without the hours of a day it can't join a holiday of
    // 10 hours. Null stands for a sum that can't be made.
    expect(priced && bothLengths(priced, before)).toBeNull();
    expect(priced?.holiday.days).toBe(1);
  });

  test("leaves out one that an earlier run planned", () => {
    const row = withHoliday(null);
    // The planned five days and the new one make six. Entering the planned dates themselves isn't
    // a second holiday, and without a plan there is nothing to leave out.
    expect(entered(row, "2026-09-28", "2026-09-28", plan)).toMatchObject({ days: 6 });
    expect(entered(row, "2026-09-14", "2026-09-18", plan)).toBeNull();
    expect(entered(row, "2026-09-28", "2026-09-28")).toBeNull();
  });

  test("by days plans nothing after the pay period", () => {
    // The plan runs to 9 October, past the period's end on 5 October. A number of days can't reach
    // beyond the period, so switching to that mode loses the rest.
    const row = withHoliday({ ...WEEK, plannedTo: "2026-10-09" });
    const draft = initialDraft(row, null, info);
    expect(losesPlan(draft, row, september)).toBe(false);
    expect(losesPlan({ ...draft, mode: "days" }, row, september)).toBe(true);
    // The draft was opened on the planned holiday and is enough by itself to show the loss, even
    // when the row holds no holiday.
    expect(losesPlan({ ...draft, mode: "days" }, withHoliday(null), september)).toBe(true);
    const within = withHoliday(WEEK);
    const days = { ...initialDraft(within, null, info), mode: "days" as const };
    expect(losesPlan(days, within, september)).toBe(false);
  });
});

test("a sick day in a holiday isn't a day of holiday, whichever was entered first", () => {
  const sick = payFacts({ ...MONTHLY, ...sickOn("2026-11-10", "2026-11-12") });
  const week = { ...WEEK_OFF, from: "2026-11-09", to: "2026-11-13" };
  const paymentWith = (change: Partial<RowHolidayRecord>, typed: Partial<RunRow> = {}) =>
    workedPayment(sick, "2026-11-30", { holiday: { ...week, ...change }, ...typed });
  // The sickness covers Tuesday to Thursday of the holiday week. This payment still stores all
  // five days; the next one stores the two that remain, Monday and Friday.
  const sickSecond = paymentWith({ days: 5, hours: 37.5 });
  const sickFirst = paymentWith({ days: 2, hours: 15 });
  // 162.5 hours for 21 working days, of which three are sick days.
  for (const payment of [sickSecond, sickFirst])
    expect(hoursNoticeOf(payment)).toMatchObject({ hol: 15, sick: 23.21, target: 124.29 });
  // Expected word for word: stored days stay as saved, and the user is asked to save the holiday
  // again.
  const question =
    "Without sick days, the holiday of 09/11–13/11 is 2 days, not 5. Choose “Change the holiday” and save it again.";
  expect(warningTexts(sickSecond)).toContain(question);
  // With hours typed in, the question about the holiday must be the sole warning left.
  expect(warningTexts(paymentWith({ days: 5, hours: 37.5 }, { workingHours: 120 }))).toEqual([
    question,
  ]);
  expect(warningTexts(sickFirst)).not.toContainEqual(expect.stringMatching(/holiday of/u));
  // Here no day of the holiday is left after the sickness, so changing it wouldn't help and the
  // text proposes removing it.
  const allSick = paymentWith({ from: "2026-11-10", to: "2026-11-12", days: 3, hours: 22.5 });
  expect(warningTexts(allSick)).toContainEqual(expect.stringMatching(/Choose “Remove holiday”/u));
});

test("weekdays that a later sickness brings don't shorten a holiday without sick days", () => {
  const { statutorySickPay } = sickOn("2026-11-23", "2026-11-25");
  const facts = payFacts({
    ...MONTHLY,
    statutorySickPay: { ...statutorySickPay, qualifyingDays: [1, 2, 3] },
  });
  const holiday = { ...WEEK_OFF, from: "2026-11-09", to: "2026-11-13", days: 5, hours: 37.5 };
  const payment = workedPayment(facts, "2026-11-30", { holiday });
  // Counted by the new Monday to Wednesday, the holiday would shrink to three days or 22.5 hours.
  // It has no sick day in it, so the stored 37.5 hours must stand.
  expect(hoursNoticeOf(payment)).toMatchObject({ hol: 37.5 });
  expect(warningTexts(payment)).not.toContainEqual(expect.stringMatching(/holiday of/u));
});

test("hours worked and a holiday that is owed are both paid to a leaver", () => {
  const leaver = payFacts({
    ...WEEKLY,
    leavingDetails: { status: true, dateOfLeaving: "2026-08-07", reasonForLeaving: "RES" },
  });
  const holiday: RowHolidayRecord = {
    mode: "days",
    days: 5,
    hours: 37.5,
    calculated: 525,
    method: "recordRate",
    leaveYearStart: null,
  };
  const reviewOf = (change: Partial<RowHolidayRecord>, facts = leaver) => {
    const typed = { holiday: { ...holiday, ...change }, holidayPay: 525 };
    const payment = workedPayment(facts, "2026-08-07", typed);
    // Both amounts stay in the payment in each case, 37.5 × £14 = £525 apiece. The warnings advise
    // on the hours but don't alter the pay.
    expect(payment.summary).toMatchObject({ basicPay: 525, extras: { holidayPay: 525 } });
    return warningTexts(payment);
  };
  expect(reviewOf({})).toContain(
    "37.5 hours worked and 37.5 of holiday. If the holiday is owed on leaving, keep the hours. If it was taken in the time that this payment is for, lower them to 0.",
  );
  const sick = { ...leaver, ...sickOn("2026-08-06", "2026-08-07") };
  // Two sick days take 15 hours off the 37.5, so the advice is 22.5 instead of 0.
  expect(reviewOf({}, sick)).toContainEqual(expect.stringMatching(/from 37.5 to 22.5/u));
  const usual = expect.stringMatching(/make 75, more than the usual 37.5. Lower/u);
  // Holiday dates within the pay period show that it was taken then, so even a leaver gets the
  // ordinary warning: 37.5 + 37.5 = 75. Somebody who isn't leaving gets it without dates too.
  expect(reviewOf(AUGUST)).toContainEqual(usual);
  expect(reviewOf({}, payFacts(WEEKLY))).toContainEqual(usual);
  // Typed hours can be those of a part of the week.
  const typed = { holiday, holidayPay: 525, workingHours: 22.5 };
  expect(warningTexts(workedPayment(leaver, "2026-08-07", typed)).join()).not.toMatch(/lower/iu);
});
