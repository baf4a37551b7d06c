import type { HourLine } from "@quorvex/contracts/hourLine";
import type { PayrollCreateRow } from "@quorvex/contracts/payrollCreateRow";
import type { Day } from "@quorvex/contracts/payPeriod";
import { periodRange } from "@quorvex/rules/calendar/payPeriods";
import { paidBefore, payFacts } from "@quorvex/rules/test/payFacts";
import { expect, test } from "vitest";
import { asSent, leaveFrom, warningTexts, workedPayment } from "../../../../test/wizardPayments.ts";
import { texts } from "../texts.ts";
import { coverageOfRow, followCoverage, withPeriodsCovered } from "./coverage.ts";
import { entryOf } from "./entry.ts";
import { hoursByWeekOf, typeWeek } from "./hoursByWeek.ts";
import { dayPeriodText } from "./periodText.ts";
import { changedRow, type Facts, newRow, type RunRow, withImported, withLines } from "./runRow.ts";

const PAYDAY = "2026-10-26";
const t = texts.en;
const factsWith = (change: Partial<PayrollCreateRow> = {}) =>
  asSent(payFacts({ salaryType: "fixed", fixedSalary: 36_000, ...change }));
const HOURLY = factsWith({ salaryType: "hourly", hourlyPrice: 14, hoursTotal: 160 });
const worked = (facts: Facts, typed: Partial<RunRow> = {}, payday: Day = PAYDAY) =>
  workedPayment(facts, payday, typed);

test("the salary follows the missed periods and the payday, unless it was typed", () => {
  const facts = asSent(paidBefore(payFacts({ fixedSalary: 24_000 }), ["2026-07-28", 2000]));
  const row = newRow(facts, PAYDAY);
  expect(warningTexts(worked(facts), t)).toEqual([
    "No payment in 06/08–05/10. If pay is owed for that time, add it here or make its pay run first.",
  ]);
  const leavingDetails = { status: true, dateOfLeaving: "2026-08-20", reasonForLeaving: "RES" };
  expect(warningTexts(worked({ ...facts, leavingDetails } as Facts), t)).toEqual([
    expect.stringMatching(/^No payment in 06\/08–05\/09/u),
    expect.stringMatching(/^Last day 20\/08/u),
  ]);
  const unpaidInMarch = asSent(paidBefore(payFacts(), ["2026-02-27", 3000]));
  expect(warningTexts(worked(unpaidInMarch, {}, "2026-04-28"), t)).toEqual([
    expect.stringMatching(/^1 pay period of last tax year/u),
  ]);
  // This year's missed month is paid, and last year's is still named.
  const inBothYears = asSent(paidBefore(payFacts(), ["2026-02-27", 3000]));
  const covering = withPeriodsCovered(
    newRow(inBothYears, "2026-05-28"),
    inBothYears,
    "2026-05-28",
    2,
  );
  expect(warningTexts(worked(inBothYears, covering, "2026-05-28"), t)).toEqual([
    expect.stringMatching(/^1 pay period of last tax year/u),
  ]);
  const withMissed = withPeriodsCovered(row, facts, PAYDAY, 3);
  expect(worked(facts, withMissed).summary?.grossSalaryForTax).toBe(6000);
  expect(warningTexts(worked(facts, withMissed), t)).toEqual([]);
  expect(followCoverage(withMissed, facts, "2026-09-28")).toMatchObject({
    periodsCovered: 2,
    salary: 4000,
  });
  const typed = withPeriodsCovered({ ...row, salary: 2100 }, facts, PAYDAY, 3);
  expect(typed.salary).toBe(2100);
  expect(warningTexts(worked(facts, typed), t)).toEqual([
    "The salary entered is for 3 pay periods together. By the record it would be £6,000.00: correct it if more is owed.",
  ]);
});

test("hours that were lowered for days off stay so with a missed period", () => {
  const facts = asSent(paidBefore(HOURLY, ["2026-08-28", 2240]));
  const lowered = { ...newRow(facts, PAYDAY), workingHours: 144, hoursBeforeReduce: 160 };
  const both = withPeriodsCovered(lowered, facts, PAYDAY, 2);
  expect(both).toMatchObject({ workingHours: 304, hoursBeforeReduce: 320 });
  expect(withPeriodsCovered(both, facts, PAYDAY, 1)).toMatchObject(lowered);
});

test("a period that a rejected run has paid isn't offered as missed, and the warning stays to the end", () => {
  const range = periodRange("2026-09-28", "M1");
  const facts: Facts = {
    ...asSent(paidBefore(payFacts(), ["2026-08-28", 3000])),
    rejectedPayments: [{ paymentDate: "2026-09-28", range }],
  };
  const row = newRow(facts, PAYDAY);
  expect(coverageOfRow(row, facts, PAYDAY)).toMatchObject({
    missed: [range],
    allowMulti: false,
    reason: "rejected",
  });
  expect(warningTexts(worked(facts), t)).toEqual([
    expect.stringMatching(/rejected.*28\/09\/2026/u),
  ]);
  // A new run for the same period replaces the rejected one. On another payday the money could be paid twice.
  expect(warningTexts(worked(facts, {}, "2026-09-28"), t)).toEqual([]);
  // The rejected run of this payday paid September too, and so must the new one.
  const again = { ...facts, rejectedPayments: [{ paymentDate: PAYDAY, range }] };
  expect(coverageOfRow(row, again, PAYDAY)).toMatchObject({ allowMulti: true });
  expect(warningTexts(worked(again), t)).toEqual([expect.stringMatching(/^No payment in 06\/09/u)]);
  expect(warningTexts(worked(facts, {}, "2026-09-30"), t)).toEqual([
    expect.stringMatching(/this one replaces it/u),
  ]);
});

test("between the paydays, missed periods aren't paid together with the period of the next payday", () => {
  const hourly = {
    salaryType: "hourly",
    payrollType: "W1",
    hoursTotal: 40,
    hourlyPrice: 13,
  } as const;
  const facts = asSent(paidBefore(payFacts(hourly), ["2026-10-23", 520], ["2026-10-30", 520]));
  const on = (payday: Day, one = facts) => coverageOfRow(newRow(one, payday), one, payday);
  expect(on("2026-11-16")).toMatchObject({
    allowMulti: false,
    reason: "between",
    missedPayday: "2026-11-13",
    nextPayday: "2026-11-20",
  });
  // On the last payday that was missed, both are paid, and NICs are due on each.
  const both = withPeriodsCovered(newRow(facts, "2026-11-13"), facts, "2026-11-13", 2);
  expect(worked(facts, both, "2026-11-13").summary).toMatchObject({ nino: 44.48 });
  const moved = followCoverage(both, facts, "2026-11-16");
  expect(moved).toMatchObject({ periodsCovered: 1, workingHours: 40 });
  // The next payday and a final payment can pay for everything.
  expect(on("2026-11-20")).toMatchObject({ allowMulti: true, maxPeriodsCovered: 3 });
  const leavingDetails = { status: true, dateOfLeaving: "2026-11-17", reasonForLeaving: "RES" };
  expect(on("2026-11-16", { ...facts, leavingDetails } as Facts)).toMatchObject({ reason: "ok" });
});

const NO_IMPORTED = { overtimePay: 0, holidayPay: 0, bonus: 0, commission: 0 };

test("an extra payment starts empty and takes no imported hours", () => {
  const row = newRow(HOURLY, PAYDAY, true);
  const hourLines = [{ kind: "normal" as const, hours: 10, rate: 14, amount: 140 }];
  const additions = NO_IMPORTED;
  expect(
    withImported(row, { employeeId: row.id, hourLines, additions, timesheetImportId: "i" }),
  ).toBe(row);
  expect(
    JSON.stringify(
      entryOf(row, HOURLY, null, { paymentDate: PAYDAY, today: PAYDAY }).salaryDetails,
    ),
  ).toBe('{"salaryType":"hourly","hourlyPrice":14}');
});

test("lines at two rates pay their own totals", () => {
  const row = withLines(newRow(HOURLY, PAYDAY), [
    { kind: "normal", hours: 10, rate: 14, amount: 140 },
    { kind: "normal", hours: 5, rate: 20, amount: 100 },
    { kind: "bonus", amount: 30 },
  ]);
  expect(worked(HOURLY, row).summary).toMatchObject({ basicPay: 240, grossSalaryForTax: 270 });
});

test("newly imported hours replace everything that earlier ones paid, but no typed item", () => {
  const importing = (row: RunRow, timesheetImportId: string, hourLines: HourLine[]) =>
    withImported(row, { employeeId: row.id, hourLines, additions: NO_IMPORTED, timesheetImportId });
  const normal = { kind: "normal", hours: 10, rate: 14, amount: 140 } as const;
  const overtime = { kind: "overtime", hours: 2, rate: 14, multiplier: 1.5, amount: 42 } as const;
  const first = importing({ ...newRow(HOURLY, PAYDAY), bonus: 5 }, "file", [normal, overtime]);
  expect(first).toMatchObject({ overtimePay: 42, bonus: 5 });
  const second = importing({ ...first, linesEdited: true }, "phone", [normal]);
  expect(second).toMatchObject({ overtimePay: null, bonus: 5, linesEdited: undefined });
});

test.each<[Partial<PayrollCreateRow>, string]>([
  [
    { hoursBandEffective: null },
    "There is no band of normal weekly hours; choose it on the employee record.",
  ],
  [
    { gender: undefined },
    "There is no gender; HMRC needs it, so choose it on the employee record.",
  ],
])("a refusal leaves out the name, which stands above it", (change, text) => {
  expect(worked(factsWith(change)).refusal?.text).toBe(text);
});

test("overtime hours belong to the amount that they were typed for", () => {
  const typed = { ...newRow(HOURLY, PAYDAY), overtimePay: 90, overtimeHours: 6.5 };
  expect(changedRow(typed, { overtimePay: 95 }).overtimeHours).toBe(6.5);
  const removed = changedRow(typed, { overtimePay: null });
  expect(changedRow(removed, { overtimePay: 1250 }).overtimeHours).toBeNull();
});

test.each<[string, Partial<PayrollCreateRow>, number, Day, number[]]>([
  ["on a Wednesday", { dateStarted: "2026-10-14" }, 144, PAYDAY, [0, 2541, 4235, 4235, 3389]],
  [
    "on a Saturday, for Saturdays",
    { dateStarted: "2026-10-17" },
    24,
    PAYDAY,
    [0, 800, 800, 800, 0],
  ],
  [
    "on a Saturday, for weekdays",
    { dateStarted: "2026-10-17" },
    112,
    PAYDAY,
    [0, 0, 4000, 4000, 3200],
  ],
  [
    "on a Saturday, with entered working days",
    { dateStarted: "2026-10-17", statutorySickPay: { qualifyingDays: [1, 2] } },
    24,
    PAYDAY,
    [0, 0, 800, 800, 800],
  ],
  [
    "on the last Saturday of a fortnight",
    { dateStarted: "2026-10-31", payrollType: "W2" },
    8,
    "2026-10-31",
    [0, 800, 0],
  ],
  ["before the period", { dateStarted: "2026-10-05" }, 160, PAYDAY, [2782, 3478, 3478, 3478, 2784]],
  [
    "after it, paid in advance",
    { dateStarted: "2026-11-09" },
    23,
    PAYDAY,
    [400, 500, 500, 500, 400],
  ],
])("the hours of somebody who starts %s", (_case, change, workingHours, payday, weeks) => {
  const { split } = worked(
    { ...HOURLY, ...asSent(payFacts(change)), salaryType: "hourly" },
    { workingHours },
    payday,
  );
  expect(split?.weeks.map(({ centi }) => centi)).toEqual(weeks);
});

test("a typed split of the hours stays until the pay period changes", () => {
  const { row, split } = worked(HOURLY);
  const typed = { ...row, ...(split && typeWeek(row, split, 0, "0")) };
  expect(split?.mismatch).toBeNull();
  expect(hoursByWeekOf(typed, HOURLY, PAYDAY)?.mismatch?.hours).toBe(16_000);
  expect(hoursByWeekOf(typed, HOURLY, "2026-11-26")).toMatchObject({
    isEdited: false,
    mismatch: null,
  });
});

test.for([
  ["37,5", 3750],
  ["7.25", 725],
  ["15.000", 0],
  ["abc", 0],
] as const)("%j in a week's box counts as %i hundredths of an hour", ([text, centi]) => {
  const { row, split } = worked(HOURLY);
  const typed = split && typeWeek(row, split, 0, text);
  expect(typed?.hoursByWeek?.[0]?.centi).toBe(centi);
  expect(typed?.hoursByWeekTyped).toEqual({ 0: text });
});

test.each([
  ["2026-10-01", "M3", 1, /^Months 4–6 · quarterly · /u],
  [PAYDAY, "W1", 3, /^Weeks 28–30 · 12 Oct/u],
])("the period of %s at %s", (day, freq, covered, text) => {
  expect(dayPeriodText(day, freq, "en", covered)).toMatch(text);
});

test("the usual hours of a month with maternity leave are those of the other days", () => {
  const mother = {
    ...HOURLY,
    ...asSent(payFacts({ statutoryMaternityPay: leaveFrom("2026-10-12", 39) })),
  };
  const facts = { ...mother, salaryType: "hourly" } as const;
  // 4 of 23 working days of 160 hours at 14.00.
  expect(worked(facts).summary).toMatchObject({
    basicPay: 389.62,
    hours: { count: 27.83, rate: 14 },
  });
  // Those days are in the first week. A week's hours count for holiday pay.
  expect(worked(facts).split?.weeks.map(({ centi }) => centi)).toEqual([2783, 0, 0, 0, 0]);
});
