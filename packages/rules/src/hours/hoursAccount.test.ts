import type { PaidHours } from "@quorvex/contracts/payroll";
import { describe, expect, test } from "vitest";
import { hoursOwed } from "./hoursAccount.ts";

const week = { start: "2026-09-07", end: "2026-09-13" };
const weekBefore = { start: "2026-08-31", end: "2026-09-06" };
const paid = (hours: number, entered?: number): PaidHours => ({
  ...week,
  hours,
  ...(entered !== undefined && { entered }),
});

test.each<[what: string, entered: number, paid: PaidHours[], owed: number]>([
  ["a week that nobody has paid", 26, [], 26],
  ["no work", 0, [], 0],
  ["another week's pay", 26, [{ ...weekBefore, hours: 26 }], 26],
  ["the same hours", 26, [paid(26)], 0],
  ["the usual hours in place of those of a late employer", 26, [paid(30)], -4],
  ["a correction that was paid", 30, [paid(26), paid(4)], 0],
  ["the next correction", 31.5, [paid(26), paid(4)], 1.5],
  ["a correction that was taken back", 26, [paid(26), paid(4, 30)], -4],
  ["the rest of what is to be taken off", 0, [paid(30), paid(-20)], -10],
  ["an answer that nothing is due", 26, [paid(30), paid(0, 26)], 0],
  ["other hours after that answer", 28, [paid(30), paid(0, 26)], -2],
  ["other hours than those that were paid elsewhere", 28, [paid(0, 26)], 2],
  ["settled without pay, and then taken back", 0, [paid(0, 26)], 0],
  ["the next ones after these", 29, [paid(0, 26), paid(2, 28)], 1],
  ["additional hours that came on top", 8, [paid(30), paid(8, 8)], 0],
  ["a week that begins on Sunday", 26, [{ start: "2026-09-06", end: "2026-09-12", hours: 26 }], 0],
  ["a file for four weeks", 26, [{ start: "2026-08-31", end: "2026-09-27", hours: 104 }], 26],
])("%s", (_what, hours, payments, owed) => {
  expect(hoursOwed({ ...week, hours }, payments)).toBe(owed);
});

test("the last day of a tax year isn't paid with the next week", () => {
  const lastDay = { start: "2027-04-05", end: "2027-04-05", hours: 8 };
  const next = { start: "2027-04-04", end: "2027-04-10", hours: 40 };
  expect(hoursOwed(lastDay, [next])).toBe(8);
  expect(hoursOwed(lastDay, [next, { ...lastDay, hours: 8 }])).toBe(0);
});

describe("somebody was paid weekly, and monthly from now on", () => {
  const month = { start: "2026-09-06", end: "2026-10-05" };

  test.each<[what: string, entered: number, paid: PaidHours[], owed: number]>([
    ["weeks that were paid before their month are a part of it", 140, [paid(30)], 110],
    ["a late week comes on top of the month", 110, [{ ...month, hours: 110 }, paid(30)], 0],
    [
      "and it doesn't answer for the month",
      110,
      [{ ...month, hours: 0, entered: 110 }, paid(30, 30)],
      0,
    ],
    [
      "four late weeks",
      110,
      [
        { ...month, hours: 110 },
        { start: "2026-08-24", end: "2026-09-20", hours: 128, entered: 128 },
      ],
      0,
    ],
    ["a correction of the month", 115, [{ ...month, hours: 110 }, paid(30)], 5],
  ])("%s", (_what, hours, payments, owed) => {
    expect(hoursOwed({ ...month, hours }, payments)).toBe(owed);
  });
});
