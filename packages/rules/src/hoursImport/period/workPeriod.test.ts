import type { ImportFrequency, ImportPeriod } from "@quorvex/contracts/hoursImport";
import type { Day } from "@quorvex/contracts/payPeriod";
import { describe, expect, test } from "vitest";
import { addDays } from "../../calendar/days.ts";
import { type DatedFile, workPeriod } from "./workPeriod.ts";

/** A title can have several lines. */
type Named = Partial<Pick<DatedFile, "dates" | "headers">> & {
  title?: string;
  sheet?: string;
  name?: string;
};

function periodOf(
  { title = "Rota", sheet = "Sheet1", name = "hours", ...file }: Named,
  payment: { payDate: Day; freq: ImportFrequency; arrears?: 0 | 1 },
  last?: ImportPeriod,
) {
  const above = title.split("\n").map((line) => [null, ...line.split("|")]);
  const texts = { dates: [], areWeekEnds: false, headers: ["Name", "Hours"], ...file };
  const found = workPeriod(
    { ...texts, above, names: [sheet, name] },
    { arrears: 0, ...payment },
    last,
  );
  return found && `${found.start} ${found.end} ${found.source}`;
}

const weeks = (...days: string[]) => days.map((day) => `w/c ${day}`);
const DECEMBER = "2026-12-01 2026-12-31 file";

test.each<[ImportFrequency, Day, Named, string]>([
  // The month before the payday's.
  ["M1", "2027-01-15", { headers: weeks("30 Nov", "7 Dec", "14 Dec") }, DECEMBER],
  [
    "M1",
    "2027-01-15",
    { headers: weeks("30 Nov", "7 Dec", "14 Dec", "21 Dec", "28 Dec") },
    DECEMBER,
  ],
  ["M1", "2027-01-15", { title: "Hours for December 2026" }, DECEMBER],
  ["M1", "2027-01-15", { sheet: "December" }, DECEMBER],
  ["M1", "2027-01-15", { title: "Month ending 31/12/2026" }, DECEMBER],
  ["M1", "2027-01-15", { name: "Dec 2026 hours all schools" }, DECEMBER],
  ["M1", "2026-12-31", { sheet: "Dec 26" }, DECEMBER],
  ["M1", "2026-08-28", { title: "cinema payroll report july" }, "2026-07-01 2026-07-31 file"],
  ["M1", "2026-08-28", { title: "26 July to 25 August 2026" }, "2026-07-26 2026-08-25 file"],
  // What stands above the headings counts before the names.
  [
    "M1",
    "2026-12-31",
    { title: "6 Nov to 5 Dec", sheet: "December" },
    "2026-11-06 2026-12-05 file",
  ],
  ["W1", "2027-01-01", { title: "Inn|Week ending|27/12/2026" }, "2026-12-21 2026-12-27 file"],
  ["W1", "2027-01-15", { title: "Wages - week to 10 January 2027" }, "2027-01-04 2027-01-10 file"],
  ["W1", "2027-01-08", { name: "Plough hours we 27 Dec" }, "2026-12-21 2026-12-27 file"],
  ["W1", "2026-12-31", { name: "hours vans we 27-12" }, "2026-12-21 2026-12-27 file"],
  ["W1", "2026-12-31", { name: "payroll w-c 21 Dec" }, "2026-12-21 2026-12-27 file"],
  ["W1", "2026-12-31", { name: "Kitchen 21-27 Dec" }, "2026-12-21 2026-12-27 file"],
  ["W1", "2026-12-31", { title: "21st to 27th December" }, "2026-12-21 2026-12-27 file"],
  ["W1", "2027-01-01", { title: "Week starting 21/12/2026" }, "2026-12-21 2026-12-27 file"],
  ["W1", "2026-08-28", { title: "W/C 17/08/2026 W/E 23/08/2026" }, "2026-08-17 2026-08-23 file"],
  ["W1", "2026-08-28", { title: "Mon 17 Aug - Sun 23 Aug 2026" }, "2026-08-17 2026-08-23 file"],
  ["W1", "2026-08-28", { name: "timesheets 2026-08-17 2026-08-23" }, "2026-08-17 2026-08-23 file"],
  [
    "W1",
    "2026-08-28",
    { title: "Start date: 17/08/2026\nEnd date: 23/08/2026" },
    "2026-08-17 2026-08-23 file",
  ],
  [
    "W1",
    "2027-01-01",
    { headers: ["Mon 21 Dec", "Tue 22 Dec", "Wed 23 Dec", "Thu 24 Dec", "Fri 25 Dec"] },
    "2026-12-21 2026-12-27 file",
  ],
  ["W2", "2027-01-01", { headers: weeks("14 Dec", "21 Dec") }, "2026-12-14 2026-12-27 file"],
  ["W2", "2027-01-01", { title: "Fortnight ending 27 December" }, "2026-12-14 2026-12-27 file"],
  ["W4", "2026-08-28", { title: "Care: 4 weeks to 30 August 2026" }, "2026-08-03 2026-08-30 file"],
  ["W4", "2026-08-28", { title: "Period ending 23/08/2026" }, "2026-07-27 2026-08-23 file"],
])("%s, paid on %s: %j", (freq, payDate, file, expected) => {
  expect(periodOf(file, { payDate, freq })).toBe(expected);
});

describe("the payday's own period is proposed for a file", () => {
  test.each<[string, ImportFrequency, Day, Named]>([
    ["without a date", "W1", "2027-01-08", { name: "wages wk 40" }],
    ["of another frequency", "W1", "2026-08-28", { title: "4 weeks to 30 August 2026" }],
    ["with one week of a month", "M1", "2027-01-15", { title: "Week ending 20/12/2026" }],
    ["with one week of two", "W2", "2027-01-01", { title: "Week ending 20/12/2026" }],
    ["with two months", "M1", "2027-01-15", { title: "November 2026\nDecember 2026" }],
    ["from long ago", "W1", "2026-08-28", { title: "Week ending 02/08/2026" }],
    ["from long ago", "M1", "2027-01-15", { title: "October 2026" }],
    ["named after the month of an early payday", "M1", "2027-01-04", { sheet: "January" }],
    ["with the day of printing", "W1", "2026-08-28", { title: "Printed 23/08/2026" }],
    // 22 to 28 August would be a week.
    [
      "with its payday",
      "W1",
      "2026-08-28",
      { title: "Week ending 22/08/2026 Pay date 28/08/2026" },
    ],
    ["named after its payday", "M1", "2027-01-15", { name: "Payroll 15 Jan" }],
    ["for a bank holiday", "M1", "2026-08-28", { title: "August Bank Holiday hours" }],
  ])("%s (%s, %s)", (_file, freq, payDate, file) => {
    expect(periodOf(file, { payDate, freq })).toMatch(/ tax$/u);
  });
});

test("the clerk's choices count: the previous period, and the days of the last paid file", () => {
  const chosen = { payDate: "2026-12-31", freq: "M1", arrears: 1 } as const;
  expect(periodOf({ sheet: "December" }, chosen)).toBe("2026-11-06 2026-12-05 taxPrevious");
  expect(periodOf({ sheet: "November" }, chosen)).toBe("2026-11-01 2026-11-30 file");

  const month = { payDate: "2026-12-31", freq: "M1" } as const;
  const lastMonth = { payDate: "2026-11-30", freq: "M1", start: "2026-10-01", end: "2026-10-31" };
  // That employer's sheets have the names of the paydays.
  expect(periodOf({ sheet: "December" }, month, lastMonth as ImportPeriod)).toBe(
    "2026-11-01 2026-11-30 user",
  );
  const week = { payDate: "2027-01-01", freq: "W1" } as const;
  const lastWeek = { payDate: "2026-12-24", freq: "W1", start: "2026-12-12", end: "2026-12-18" };
  const last = lastWeek as ImportPeriod;
  expect(periodOf({}, week, last)).toBe("2026-12-19 2026-12-25 user");
  expect(periodOf({ title: "Week ending 01/01/2027" }, week, last)).toBe(
    "2026-12-26 2027-01-01 file",
  );
});

test.each<[payday: Day, last: Day | undefined, expected: string]>([
  ["2026-05-29", "2026-05-11", "2026-05-18 2026-05-24 user"],
  ["2026-05-29", undefined, "2026-05-18 2026-05-24 file"],
  // The payday before was missed.
  ["2026-05-22", "2026-05-04", "2026-05-11 2026-05-17 user"],
])("of a file with two weeks, the payday %s has its own after %s", (payDate, start, expected) => {
  const last = start && {
    payDate: addDays(start, 11),
    freq: "W1" as const,
    start,
    end: addDays(start, 6),
  };
  const dates = Array.from({ length: 14 }, (_, index) => addDays("2026-05-11", index));
  expect(periodOf({ dates }, { payDate, freq: "W1" }, last as ImportPeriod)).toBe(expected);
});

test("the days of the rows count before any name", () => {
  const dates: Day[] = ["2026-12-28", "2027-01-03"];
  const file = { dates, title: "Week ending 27/12/2026" };
  expect(periodOf(file, { payDate: "2027-01-08", freq: "W1" })).toBe("2026-12-28 2027-01-03 file");
});
