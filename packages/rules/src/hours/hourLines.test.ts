import { describe, expect, test } from "vitest";
import { linesTotals, makeHoursLine } from "./hourLines.ts";
import { type BreakdownRow, checkBreakdown, lineProblems } from "./hourLinesCheck.ts";
import { centiHours, hoursLinePence, multiplierFraction, pence } from "./hourLinesPence.ts";

test.each([
  [1.005, 101],
  [-1.005, -101],
  ["12.50", 1250],
  ["", 0],
  [-0.001, 0],
  ["12,50", null],
  [Number.NaN, null],
  [1e300, null],
  [null, null],
  [true, null],
])("%s is %s hundredths", (value, whole) => {
  expect([centiHours(value), pence(value)]).toEqual([whole, whole]);
});

describe("multipliers", () => {
  test.each([
    ["4/3", { n: 4, d: 3 }],
    [" 4 / 3 ", { n: 4, d: 3 }],
    ["8/6", { n: 8, d: 6 }],
    [1.3333, { n: 4, d: 3 }],
    ["1.333", { n: 4, d: 3 }],
    [1.6667, { n: 5, d: 3 }],
    [1.332, { n: 13_320, d: 10_000 }],
    [1.33, { n: 13_300, d: 10_000 }],
    [2, { n: 20_000, d: 10_000 }],
    ["3/0", null],
    ["0/3", null],
    ["1.5x", null],
    ["", null],
    [0, null],
    [-1.3333, null],
    [0.000_01, null],
    [Number.POSITIVE_INFINITY, null],
    [`${"9".repeat(400)}/3`, null],
  ])("%s is %j", (multiplier, fraction) => {
    expect(multiplierFraction(multiplier)).toEqual(fraction);
  });

  test.each([
    [1.333, 12_422],
    ["4/3", 12_422],
    [1.33, 12_391],
    [undefined, 9_316],
  ])("7.33 hours at 12.71 times %s pay %i pence", (multiplier, amount) => {
    expect(hoursLinePence({ hours: 7.33, rate: 12.71, multiplier })).toBe(amount);
  });
});

test("a draft line has no amount until it can be priced", () => {
  const line = { kind: "overtime", code: "OT1", hours: "7.5", multiplier: "4/3" } as const;
  expect(makeHoursLine({ ...line, rate: 12 })).toEqual({
    ...line,
    hours: 7.5,
    rate: 12,
    amount: 120,
  });
  expect(makeHoursLine({ ...line, rate: "12.x" })).toMatchObject({ rate: null, amount: null });
  expect(makeHoursLine({ kind: "normal", code: "", hours: 0, rate: 12 })).toEqual({
    kind: "normal",
    hours: 0,
    rate: 12,
    multiplier: 1,
    amount: 0,
  });
});

test.each<[string, unknown, string[]]>([
  ["no line", null, ["LINE_INVALID"]],
  ["a list", [], ["LINE_INVALID"]],
  [
    "an unknown kind",
    { kind: "constructor", amount: -1, hours: 1 },
    ["LINE_KIND", "LINE_AMOUNT", "LINE_HOURS_NOT_ALLOWED"],
  ],
  [
    "no figures",
    { kind: "normal", multiplier: 0 },
    ["LINE_AMOUNT", "LINE_HOURS", "LINE_RATE", "LINE_MULTIPLIER"],
  ],
  ["five times the rate", { kind: "overtime", hours: 1, rate: 10, multiplier: 5, amount: 50 }, []],
  [
    "more than that",
    { kind: "overtime", hours: 1, rate: 10, multiplier: 5.0001, amount: 50 },
    ["LINE_MULTIPLIER"],
  ],
  [
    "sixteen thirds",
    { kind: "overtime", hours: 1, rate: 10, multiplier: "16/3", amount: 50 },
    ["LINE_MULTIPLIER"],
  ],
  [
    "a penny too much",
    { kind: "normal", hours: 3.33, rate: 12.71, amount: 42.33 },
    ["LINE_AMOUNT_MISMATCH"],
  ],
  ["a bonus without hours", { kind: "bonus", hours: null, amount: "12.50" }, []],
  ["overtime of which only the pay is known", { kind: "overtime", amount: 60 }, []],
  ["an emptied box", { kind: "overtime", hours: null, amount: 60 }, ["LINE_HOURS", "LINE_RATE"]],
  ["a bonus of no hours", { kind: "bonus", hours: 0, amount: 12.5 }, ["LINE_HOURS_NOT_ALLOWED"]],
])("%s: %j gives %j", (_name, line, problems) => {
  expect(lineProblems(line)).toEqual(problems);
});

const normal = { kind: "normal", hours: 3.33, rate: 12.71, amount: 42.32 };
const dearer = { kind: "normal", hours: 1, rate: 14, amount: 14 };
const overtime = { kind: "overtime", hours: 2, rate: 12, multiplier: 1.5, amount: 36 };
const holiday = { kind: "holiday", hours: 7.5, rate: 12.5, amount: 93.75 };
const rolledUp = { kind: "rolledUpHoliday", amount: 6.25 };
const bonus = { kind: "bonus", amount: 10 };

describe("the breakdown of a row", () => {
  const row = { salaryType: "hourly", workingHours: 6.66, hourlyPrice: 12.71 };

  test("takes its basic pay from the lines, each of them rounded", () => {
    expect(checkBreakdown({ ...row, lines: [normal, normal] })).toMatchObject({
      basicPence: 8_464,
    });
    expect(hoursLinePence({ hours: 6.66, rate: 12.71 })).toBe(8_465);
  });

  test("converts numeric strings to numbers", () => {
    const lines = [
      { ...normal, hours: "3.33", amount: "42.32" },
      { ...bonus, hours: null },
    ];
    const additions = { bonus: "10" };
    expect(checkBreakdown({ ...row, workingHours: "3.33", lines, additions })).toEqual({
      ok: true,
      basicPence: 4_232,
      lines: [{ ...normal, multiplier: 1 }, bonus],
    });
  });

  test.each<[string, Partial<BreakdownRow>, string]>([
    ["no list", { lines: null }, "LINES"],
    ["an empty list", { lines: [] }, "LINES"],
    ["61 lines", { lines: Array.from({ length: 61 }, () => null) }, "LINES"],
    ["a line without a sound amount", { lines: [bonus, { kind: "bonus" }] }, "LINE_AMOUNT"],
    ["a code of 101 letters", { lines: [{ ...bonus, code: "x".repeat(101) }] }, "LINE_CODE"],
    ["a code of null", { lines: [{ ...bonus, code: null }] }, "LINE_CODE"],
    ["a further field", { lines: [{ ...bonus, note: "" }] }, "LINE_FIELDS"],
    ["an import without a readable id", { lines: [{ ...bonus, importId: {} }] }, "LINE_CODE"],
    ["holiday in a salary", { salaryType: "fixed", lines: [holiday] }, "FIXED_SALARY_LINES"],
    ["other hours", { lines: [normal] }, "HOURS"],
    ["overtime alone with hours", { lines: [overtime] }, "HOURS"],
    ["several rates", { workingHours: 4.33, lines: [normal, dearer] }, "RATES"],
    ["another rate", { hourlyPrice: 12.7, lines: [normal, normal] }, "RATE"],
  ])("is refused for %s", (_name, fields, reason) => {
    expect(checkBreakdown({ ...row, lines: [], ...fields })).toEqual({ ok: false, reason });
  });

  test.each<[string, Partial<BreakdownRow>, number]>([
    [
      "several rates that make the basic pay",
      { workingHours: 4.33, basicFromLines: true, lines: [normal, dearer] },
      5_632,
    ],
    ["overtime alone", { workingHours: 0, lines: [overtime], additions: { overtimePay: 36 } }, 0],
    [
      "overtime beside a salary",
      { salaryType: "fixed", lines: [overtime], additions: { overtimePay: 36 } },
      0,
    ],
    [
      "an addition of the user's own",
      { workingHours: 0, lines: [{ ...bonus, amount: 0 }], additions: { commission: 5 } },
      0,
    ],
    [
      "both kinds of holiday pay",
      { workingHours: 0, lines: [holiday, rolledUp], additions: { holidayPay: 100 } },
      0,
    ],
  ])("passes with %s", (_name, fields, basicPence) => {
    expect(checkBreakdown({ ...row, lines: [], ...fields })).toMatchObject({
      ok: true,
      basicPence,
    });
  });

  test("names the addition that differs from the total of its lines", () => {
    const lines = [overtime, holiday, rolledUp];
    const additions = { overtimePay: 36, holidayPay: 93.75 };
    expect(checkBreakdown({ ...row, workingHours: 0, lines, additions })).toEqual({
      ok: false,
      reason: "TOTALS",
      field: "holidayPay",
    });
  });
});

test("totals ignore invalid values", () => {
  expect(
    linesTotals([
      normal,
      overtime,
      holiday,
      rolledUp,
      bonus,
      null,
      { kind: "x", amount: 1 },
      { kind: "bonus", amount: "x" },
    ]),
  ).toEqual({
    basicPence: 4_232,
    overtimePayPence: 3_600,
    holidayPayPence: 10_000,
    bonusPence: 1_000,
    commissionPence: 0,
    hours: { normal: 333, overtime: 200, holiday: 750 },
  });
});
