import type { PaidHours } from "@quorvex/contracts/payroll";
import { aboutLateHours } from "@quorvex/rules/hours/lateHours";
import { expect, test } from "vitest";
import { paidHoursOf } from "./paidHours.ts";

type Payment = Parameters<typeof paidHoursOf>[0]["payment"];

const week = { start: "2026-09-14", end: "2026-09-20" };
const weekBefore = { start: "2026-09-07", end: "2026-09-13" };
const answered = (hours: number, { start }: typeof week, workingHours?: number) => ({
  advice: [{ about: aboutLateHours(start, hours), ...(workingHours && { workingHours }) }],
});
const settled = (hours: number, { start: periodStart }: typeof week) => ({
  settledHours: [{ periodStart, hours, enteredAt: new Date("2026-09-17") }],
});

test.each<[what: string, Payment, workingHours: number, paid: PaidHours[] | undefined]>([
  [
    "what this release stores",
    { paidHours: [{ ...week, hours: 30 }] },
    35,
    [{ ...week, hours: 30 }],
  ],
  [
    "imported hours, and what a button took off for the week before",
    { hoursPeriod: week, ...answered(22, weekBefore, -10) },
    8,
    [
      { ...week, hours: 18 },
      { ...weekBefore, hours: -10, entered: 22 },
    ],
  ],
  [
    "late hours that were imported, and those of the payday from a button",
    { hoursPeriod: weekBefore, ...answered(30, week, 30) },
    56,
    [
      { ...week, hours: 30, entered: 30 },
      { ...weekBefore, hours: 26 },
    ],
  ],
  [
    "imported hours of the payday's own week",
    { paymentDate: "2026-09-18", timesheetImportId: "i", ...answered(22, weekBefore) },
    18,
    [
      { ...week, hours: 18 },
      { ...weekBefore, hours: 0, entered: 22 },
    ],
  ],
  [
    "usual hours, and what a button added for the week before",
    { paymentDate: "2026-09-18", ...answered(35, weekBefore, 5) },
    35,
    [
      { ...week, hours: 30 },
      { ...weekBefore, hours: 5, entered: 35 },
    ],
  ],
  [
    "all that could be taken off, so that a rest can be open",
    { paymentDate: "2026-09-18", ...answered(22, weekBefore, -10) },
    0,
    [
      { ...week, hours: 10 },
      { ...weekBefore, hours: -10 },
    ],
  ],
  [
    "a month, and a week of the weekly pay before it",
    { payFreq: "M1", paymentDate: "2026-10-02", ...answered(22, week, 22) },
    122,
    [
      { start: "2026-09-06", end: "2026-10-05", hours: 100 },
      { ...week, hours: 22, entered: 22 },
    ],
  ],
  [
    "hours that were typed as on the phone",
    settled(26, weekBefore),
    26,
    [{ ...weekBefore, hours: 26 }],
  ],
  ["other hours than on the phone", settled(26, weekBefore), 30, undefined],
  ["usual hours", {}, 30, undefined],
])("an earlier payment: %s", (_what, payment, workingHours, paid) => {
  expect(paidHoursOf({ payment: { payFreq: "W1", ...payment }, workingHours })).toEqual(paid);
});
