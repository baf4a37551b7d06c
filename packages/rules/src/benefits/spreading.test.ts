/*
 * Checks how a benefit's value in a tax year is divided among paydays. Tables first fix the
 * results of single calls: the paydays left, the share of one payment and the days an irregular
 * payment covers. The last group then plays through whole years, feeding each share into the
 * amount already done before the next is worked out. That order matters, because a later share
 * makes up for the pennies and changes of value that earlier ones left, and the year must end
 * exactly on the value.
 */
import type { Day, PayFrequency } from "@quorvex/contracts/payPeriod";
import { describe, expect, test } from "vitest";
import { addDays } from "../calendar/days.ts";
import { periodNumber } from "../calendar/payPeriods.ts";
import { taxMonthStart } from "../calendar/taxCalendar.ts";
import { addPounds } from "../money/pounds.ts";
import {
  type BenefitShare,
  irregularDaysSince,
  remainingPeriods,
  shareFor,
  spreadThisPeriod,
} from "./spreading.ts";

// The count includes the current payday, so monthly period 7 leaves 12 - 7 + 1 = 6. Four-weekly
// periods are numbered by week: (52 - 28) / 4 + 1 = 7. No period means a full year. A weekly
// payday on 2027-04-06 leaves 53, since the 53rd, on 2028-04-04, is still in that tax year.
test.each<[PayFrequency, number | null, Day | null, number]>([
  ["W1", 1, null, 52],
  ["W1", 52, null, 1],
  ["W1", 1, "2027-04-06", 53],
  ["W2", 2, null, 26],
  ["W2", 54, "2027-04-05", 1],
  ["W4", 28, null, 7],
  ["M1", 7, null, 6],
  ["M1", null, null, 12],
  ["M3", 3, null, 4],
  ["M6", 12, null, 1],
  ["MA", 1, null, 1],
])("%s in period %s, paid %s, has %i paydays left", (freq, period, payDay, left) => {
  expect(remainingPeriods(freq, period, { payDay })).toBe(left);
});

const monthly = { freq: "M1", startYear: 2026 } as const;
// A share is what is left of the value divided by the paydays left, cut to the penny: (1,500 -
// 500) / 7 gives 142.85, not 142.86. An irregular share goes by days, 2,000 × 56 / 365 = 306.84,
// but takes no more than what is left. Too much payrolled gives a negative share, spread for
// regular pay and whole for irregular pay.
test.each<[string, Omit<BenefitShare, "done"> & { payrolledToDate?: number }, number]>([
  ["a year's value", { ...monthly, annual: 2_100, periodNumber: 1 }, 175],
  [
    "a value that rose",
    { ...monthly, freq: "W4", annual: 2_800, payrolledToDate: 1_200, periodNumber: 28 },
    228.57,
  ],
  [
    "an estimate put right",
    { ...monthly, annual: 1_500, payrolledToDate: 500, periodNumber: 6 },
    142.85,
  ],
  ["the last period", { ...monthly, annual: 1_000, payrolledToDate: 900, periodNumber: 12 }, 100],
  [
    "a leaver's final payroll",
    { ...monthly, annual: 1_200, payrolledToDate: 300, periodNumber: 4, final: true },
    900,
  ],
  [
    "too much payrolled",
    { ...monthly, annual: 500, payrolledToDate: 600, periodNumber: 4 },
    -11.11,
  ],
  ["an irregular payment", { ...monthly, freq: "IR", annual: 2_000, irregularDays: 56 }, 306.84],
  [
    "an irregular payment of the last pounds",
    { ...monthly, freq: "IR", annual: 2_000, payrolledToDate: 1_900, irregularDays: 56 },
    100,
  ],
  [
    "an irregular payment after too much",
    { ...monthly, freq: "IO", annual: 100, payrolledToDate: 150 },
    -50,
  ],
])("%s", (_name, share, pounds) => {
  expect(spreadThisPeriod(share)).toBe(pounds);
});

test("late wages take the shares of the missed periods", () => {
  const late = { annual: 1_200, done: 0, ...monthly, periodNumber: 8, periodsCovered: 3 };
  expect(shareFor(late)).toBe(514.26);
  expect(shareFor({ ...late, periodNumber: 12 })).toBe(1_200);
});

// The last payday itself is not counted, so 30 June to 25 August is 31 + 25 = 56 days. Without one
// in this tax year the count starts on 6 April, that day included. A later start of the benefit
// shortens it to 31 days, and a second payment on the same day still counts one.
test.each([
  ["2026-06-30", "2026-08-25", null, 56],
  [null, "2026-05-31", null, 56],
  ["2026-04-02", "2026-05-31", null, 56],
  ["2026-04-20", "2026-05-31", "2026-05-01", 31],
  ["2026-05-31", "2026-05-31", null, 1],
])("last paid %s, paid %s, begun %s: %i days", (last, payDay, from, days) => {
  expect(irregularDaysSince(last, payDay, { from })).toBe(days);
});

interface Payday {
  payDay: Day;
  freq: PayFrequency;
}

/** The shares of a year of paydays, with the value on each. */
function sharesOf(paydays: readonly Payday[], annualOn: (index: number) => number): number[] {
  let done = 0;
  return paydays.map(({ payDay, freq }, index) => {
    const place = { payDay, freq, periodNumber: periodNumber(payDay, freq), startYear: 2026 };
    const share = shareFor({ annual: annualOn(index), done, ...place });
    // Must follow the share, because the next payday divides only what is still left after this
    // one.
    done = addPounds(done, share);
    return share;
  });
}

function totalOf(shares: readonly number[]): number {
  return shares.reduce(addPounds, 0);
}

const weeklyFrom = (first: Day, count: number): Payday[] =>
  Array.from({ length: count }, (_, week) => ({ payDay: addDays(first, 7 * week), freq: "W1" }));
/**
 * Tax months start on the 6th and are numbered from 1, so adding 21 days puts these paydays on the
 * 27th, from April to March.
 */
const monthsOf2026 = Array.from({ length: 12 }, (_, month): Payday => {
  return { payDay: addDays(taxMonthStart(2026, month + 1), 21), freq: "M1" };
});

describe("a year's shares add up to the value", () => {
  // 9,000 / 53 is 169.811, so the early shares are cut to 169.81 and the pennies left over raise
  // the last ones to 169.82. Dividing by 52 would leave nothing for the 53rd payday.
  test("over 53 weekly paydays", () => {
    const car = sharesOf(weeklyFrom("2027-04-06", 53), () => 9_000);
    expect([car[0], car[51], car[52], totalOf(car)]).toEqual([169.81, 169.82, 169.82, 9_000]);
    const phone = sharesOf(weeklyFrom("2026-04-06", 53), () => 520);
    expect([phone[0], totalOf(phone)]).toEqual([9.81, 520]);
  });

  // Six shares of 50 make 300, so when the value falls to 192.32 the extra 107.68 is given back
  // over six months. The cut goes towards zero, -17.946 to -17.94, and later shares take the
  // missing pennies. For the car, 2,250 - 2,114 = 136 goes back over nine months.
  test("after a benefit ended early", () => {
    const phone = sharesOf(monthsOf2026, (month) => (month < 6 ? 600 : 192.32));
    expect(phone.slice(5)).toEqual([50, -17.94, -17.94, -17.95, -17.95, -17.95, -17.95]);
    expect(totalOf(phone)).toBe(192.32);
    const car = sharesOf(monthsOf2026, (month) => (month < 3 ? 9_000 : 2_114));
    expect(car.slice(2)).toEqual([750, ...Array.from({ length: 8 }, () => -15.11), -15.12]);
    expect(totalOf(car)).toBe(2_114);
  });

  // Six months at 100 leave 600 for the 23 weekly paydays from 30 October, and 600 / 23 is cut to
  // 26.08. The minimum shows that the change of frequency causes no refund on the way to the
  // total.
  test("after a change from monthly to weekly pay", () => {
    const paydays = [...monthsOf2026.slice(0, 6), ...weeklyFrom("2026-10-30", 23)];
    const shares = sharesOf(paydays, () => 1_200);
    expect(shares[6]).toBe(26.08);
    expect(Math.min(...shares)).toBeGreaterThan(0);
    expect(totalOf(shares)).toBe(1_200);
  });
});
