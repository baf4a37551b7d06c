import type { ImportCell, ImportDateFormat } from "@quorvex/contracts/hoursImport";
import { describe, expect, test } from "vitest";
import {
  parseDate,
  parseHours,
  parseId,
  parseNumber,
  parseShiftTime,
  parseTime,
  parseYesNo,
  UNREADABLE,
} from "./cellValues.ts";

const no = UNREADABLE;

test.each([
  ["£1,234.50", "dot", 1234.5],
  ["-£62.50", "dot", -62.5],
  ["1 234", "dot", 1234],
  ["-12.50", "dot", -12.5],
  ["7,5", "comma", 7.5],
  ["1.500", "comma", 1500],
  ["1.5", "comma", 1.5],
  ["0.500", "comma", 0.5],
  ["0,500", "dot", no],
  ["7 5", "dot", no],
  ["7\n500", "dot", no],
  ["  ", "dot", null],
  ["1,50", "dot", no],
  [".5", "dot", no],
  ["5.", "dot", no],
  ["+5", "dot", no],
  ["1e3", "dot", no],
  ["12£", "dot", no],
  [true, "dot", no],
] as const)("the number %s with a decimal %s", (cell, decimal, number) => {
  expect(parseNumber(cell, decimal)).toBe(number);
});

test.each([
  ["7:30", "decimal", { minutes: 450 }],
  ["7:30", "hhmm", { minutes: 450 }],
  ["1:30:30", "minutes", { minutes: 90.5 }],
  ["37:30", "decimal", { minutes: 2250 }],
  [7.5, "hhmm", no],
  [450, "minutes", { minutes: 450 }],
  [8.3, "decimal", { centi: 830 }],
  [1.005, "decimal", { centi: 101 }],
  [0.1 + 0.2, "decimal", { centi: 30 }],
  [7.0625, "decimal", { minutes: 423.75 }],
  ["7,5", "decimal", no],
  ["£400", "decimal", no],
  ["7.5 hrs", "decimal", { centi: 750 }],
  ["1h 30m", "decimal", { minutes: 90 }],
  ["½", "decimal", { centi: 50 }],
  ["45 mins", "hhmm", { minutes: 45 }],
  ["37 1/2 hrs", "hhmm", { centi: 3750 }],
  ["2 days", "decimal", no],
  ["7:75", "decimal", no],
  // Read as a whole: a call for each fraction would exceed the stack.
  ["½".repeat(20_000), "decimal", no],
  [null, "decimal", null],
] as const)("the hours %s as %s", (cell, format, hours) => {
  expect(parseHours(cell, format)).toEqual(hours);
});

describe("a date", () => {
  const uk: ImportDateFormat = "DD/MM/YYYY";
  test.each<[ImportCell, ImportDateFormat, string | typeof no | null]>([
    ["06/04/2026", uk, "2026-04-06"],
    ["06/04/2026", "MM/DD/YYYY", "2026-06-04"],
    ["06/04/2026", "YYYY-MM-DD", no],
    ["2026-04-06", "MM/DD/YYYY", "2026-04-06"],
    ["2026-04-06T09:30:00.000Z", uk, "2026-04-06"],
    ["6.4.26", uk, "2026-04-06"],
    [46_118, uk, "2026-04-06"],
    [20_000, uk, no],
    [46_118.5, uk, no],
    ["31/02/2026", uk, no],
    ["Tue 06/10/26", uk, "2026-10-06"],
    ["Tuesday, 6 October 2026", uk, "2026-10-06"],
    ["06-Oct-26", "MM/DD/YYYY", "2026-10-06"],
    // 6 October is a Tuesday, so the month must come first.
    ["Wed 06/10/26", uk, no],
    ["Late 06/10/26", uk, no],
    ["01/01/1899", uk, no],
    ["", uk, null],
  ])("%s as %s", (cell, format, day) => {
    const read = parseDate(cell, format);
    expect(typeof read === "object" && read ? read.date : read).toBe(day);
  });

  test("keeps the time beside it", () => {
    expect(parseDate("06/04/2026 9:05", uk)).toEqual({ date: "2026-04-06", time: 545 });
  });
});

test.each([
  ["09:00", 540],
  ["9:00 pm", 1260],
  ["12:30 AM", 30],
  ["5pm", 1020],
  ["2026-04-06 09:00", 540],
  ["24:00", no],
  ["13:00 pm", no],
  ["0930", no],
  [0.375, no],
])("the time %s", (cell, minutes) => {
  expect(parseTime(cell)).toBe(minutes);
});

test.each([
  ["9.00", 540],
  ["17.30", 1_050],
  [17.3, 1_050],
  [9, 540],
  ["5.30pm", 1_050],
  ["0730", 450],
  [730, no],
  ["2460", no],
  ["9:05", 545],
  ["", null],
  // These may be decimal hours, or parts of a day.
  ["17.50", no],
  [17.5, no],
  [17.25, no],
  [17.333, no],
  [0.375, no],
  ["25.00", no],
  [-9, no],
  [true, no],
])("%s as the start of a shift", (cell, minutes) => {
  expect(parseShiftTime(cell)).toBe(minutes);
});

test.each([
  [1001, "1001"],
  [" 00123 ", "00123"],
  ["unreadable", "unreadable"],
  ['="0012"', "0012"],
  ["'0012", "0012"],
  ['=""', null],
  ["1.23E+05", no],
  [1.5, no],
  [-1, no],
  ["x".repeat(36), no],
])("the payroll ID %s", (cell, id) => {
  expect(parseId(cell)).toBe(id);
});

test("yes and no are read in every usual form, and nothing else is", () => {
  expect(["Y", "yes", true, 1, "1"].map(parseYesNo)).toEqual([true, true, true, true, true]);
  expect(["N", "No", false, 0].map(parseYesNo)).toEqual([false, false, false, false]);
  expect([null, "maybe"].map(parseYesNo)).toEqual([null, null]);
});
