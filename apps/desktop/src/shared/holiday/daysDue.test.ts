import type { HolidayFacts } from "@quorvex/contracts/holiday";
import type { Day } from "@quorvex/contracts/payPeriod";
import { expect, test } from "vitest";
import { daysDue, takenElsewhereText } from "./daysDue.ts";
import { texts } from "./texts.ts";

const YEAR = { basis: "startDate", start: "2026-01-07", end: "2027-01-06" } as const;
const salaried = {
  leaveYear: YEAR,
  method: "salaryContinues",
  entitlementDays: 28,
} as HolidayFacts;

type MoverFacts = Parameters<typeof takenElsewhereText>[1];
const moved = (change: object = {}): MoverFacts => ({
  starterType: { source: "existing" },
  dateStarted: "2020-01-07",
  openingYtd: { taxYearStart: 2026, lastPayDate: "2026-09-30" } as MoverFacts["openingYtd"],
  ...change,
});
const withoutFigures = (change: object = {}) => moved({ openingYtd: undefined, ...change });

test("whoever leaves after a change of software has taken more days than the window counts", () => {
  const leavingDetails = { status: true, dateOfLeaving: "2026-11-27" } as const;
  expect(daysDue(salaried, { dateStarted: "2020-01-07", leavingDetails })).toBe(24.93);
  expect(takenElsewhereText(salaried, moved(), ["2026-10-30"], texts.en)).toBe(
    "Holiday taken under the previous software, up to 30/09/2026, isn't counted here.",
  );
});

const nextYear = { leaveYear: { ...YEAR, start: "2027-01-07", end: "2028-01-06" } };

test.each<[string, MoverFacts, Day[], Partial<HolidayFacts>, string | null]>([
  ["paid from April", withoutFigures(), ["2026-11-30", "2026-04-30"], {}, "31/03/2026"],
  ["entered in March, and not paid yet", withoutFigures(), ["2026-04-06"], {}, "31/03/2026"],
  ["the same, while March goes on", withoutFigures(), ["2026-03-02"], {}, null],
  ["paid from January", withoutFigures(), ["2027-04-30", "2027-01-29"], nextYear, null],
  ["no earlier pay in the tax year", withoutFigures(), ["2026-10-30"], {}, null],
  ["moved last year", withoutFigures(), ["2025-04-30", "2026-04-30"], {}, null],
  ["the next holiday year", moved(), ["2027-01-29"], nextYear, null],
  [
    "began after the last payday there",
    withoutFigures({ dateStarted: "2026-04-01" }),
    ["2026-04-30"],
    {},
    null,
  ],
  ["rolled-up pay", moved(), ["2026-10-30"], { method: "rolledUp" }, null],
  ["never had other software", moved({ starterType: { source: "p45" } }), ["2026-10-30"], {}, null],
])(
  "holiday under other software is named in its holiday year: %s",
  (_, facts, paydays, info, day) => {
    const text = takenElsewhereText({ ...salaried, ...info }, facts, paydays, texts.en);
    expect(text && /up to (?<day>\S+),/u.exec(text)?.groups?.day).toBe(day);
  },
);
