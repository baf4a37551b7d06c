import { describe, expect, test } from "vitest";
import type { SickPayRecord, SicknessAbsence } from "@quorvex/contracts/employee";
import type { Day } from "@quorvex/contracts/payPeriod";
import { addDays } from "../calendar/days.ts";
import {
  normalisePattern,
  sickActiveOn,
  type SickAbsence,
  sspTouchesPeriod,
} from "./sickAbsences.ts";
import { sickPayForPayroll, type SickPayInput } from "./sickPay.ts";
import { payWithSickness, sspForPeriod } from "./sickPeriodPay.ts";
import { criticalDatesFor } from "./sickPeriods.ts";
import { rulesForDay } from "./sickRules.ts";
import { sspSchedule } from "./sickSchedule.ts";

const WEEKDAYS = [1, 2, 3, 4, 5];

function sick(start: Day, end: Day | null, awe: number | null = 1000, more = {}): SickAbsence {
  return { start, end, awe, ...more };
}

function schedule(absences: SickAbsence[], pattern = WEEKDAYS) {
  const { days, warnings } = sspSchedule({ absences, pattern, upTo: "2026-12-31" });
  const paid = days.filter(({ payable }) => payable).map(({ ymd }) => ymd);
  const reasonOn = (day: Day) => days.find(({ ymd }) => ymd === day)?.reason;
  return { days, warnings, paid, reasonOn };
}

function pay(absences: SickAbsence[], start: Day, end: Day, pattern = WEEKDAYS) {
  return sspForPeriod({ absences, pattern, period: { start, end } });
}

test.each([
  [
    [5, 1, 1, 9],
    [1, 5],
  ],
  [[], [3]],
  [undefined, [3]],
])("the pattern %j is %j", (pattern, days) => {
  expect(normalisePattern(pattern)).toEqual(days);
});

test.each([
  ["2026-04-05", "25-26", false],
  ["2026-04-06", "26-27", false],
  ["2027-05-01", "26-27", true],
  ["2025-04-05", "25-26", true],
])("%s takes the rules of %s, estimated: %s", (day, label, estimated) => {
  expect(rulesForDay(day)).toMatchObject({ label, estimated });
});

describe("when the law changes on 6 April 2026", () => {
  test("remaining waiting days no longer apply", () => {
    const { paid, reasonOn } = schedule([sick("2026-04-02", "2026-04-10")]);
    expect(["2026-04-02", "2026-04-03"].map(reasonOn)).toEqual(["WAITING_DAY", "WAITING_DAY"]);
    expect(paid[0]).toBe("2026-04-06");
  });

  test("of three sick days across the change, only the day under the new rules is a PIW", () => {
    const { days } = schedule([sick("2026-04-04", "2026-04-06")]);
    expect(days).toMatchObject([{ ymd: "2026-04-06", payable: true, regime: "26-27" }]);
    expect(schedule([sick("2026-03-03", "2026-03-05")]).days).toEqual([]);
  });

  test.each([
    [140, "2026-04-12", 12_325, "protected"],
    [200, "2026-04-12", 12_325, "flat"],
    [{ num: 1_540_550, den: 100 }, "2026-04-12", 12_325, "awe"],
    // A later linked sickness isn't protected.
    [140, "2026-05-03", 11_200, "awe"],
  ])("earnings of %j, the week of %s: %i, %s", (awe, weekStart, pence, rateBasis) => {
    const absences = [
      { ...sick("2026-03-23", "2026-04-17"), awe },
      { ...sick("2026-05-04", "2026-05-08"), awe },
    ];
    const { segments } = pay(absences, "2026-04-06", "2026-05-31");
    expect(segments.find((segment) => segment.weekStart === weekStart)).toMatchObject({
      amountPence: pence,
      rateBasis,
    });
  });

  test("earnings below the old limit pay from the change on, unless the sickness is too old", () => {
    const autumn = [sick("2025-10-01", "2026-04-30", 100)];
    const { reasonOn, paid, warnings } = schedule(autumn);
    expect(reasonOn("2026-04-03")).toBe("BELOW_LEL");
    expect(paid[0]).toBe("2026-04-06");
    expect(warnings).toEqual(["SSP_LEL_BEFORE_6_APRIL_2026"]);
    expect(pay(autumn, "2026-03-29", "2026-04-18").totalPence).toBe(16_000);

    const older = schedule([sick("2025-09-15", "2026-04-30", 100)]);
    expect(older).toMatchObject({ paid: [], warnings: ["SSP_REG5_EXCLUDED"] });
    expect(older.reasonOn("2026-04-06")).toBe("REG5_EXCLUDED");
  });

  test("the change of rate begins a new week of the 28", () => {
    const { paid, reasonOn, warnings } = schedule([sick("2026-01-05", "2026-08-31")]);
    expect(paid.at(-1)).toBe("2026-07-17");
    expect(reasonOn("2026-07-20")).toBe("LIMIT_REACHED");
    expect(warnings).toEqual(["SSP_LIMIT_REACHED"]);
  });
});

describe("sick pay of a period", () => {
  test("a week takes the pattern of its first absence and pays no more than its rate", () => {
    const weekend = { pattern: [0, 6] };
    const own = pay([sick("2026-06-08", "2026-06-14", 1000, weekend)], "2026-06-07", "2026-06-13");
    expect(own).toMatchObject({ totalPence: 6163, segments: [{ days: ["2026-06-13"] }] });
    const second = sick("2026-06-11", "2026-06-13", 1000, { pattern: [4, 5, 6] });
    const both = pay([sick("2026-06-08", "2026-06-09"), second], "2026-06-07", "2026-06-13");
    expect(both.totalPence).toBe(4 * 2465);
    expect(both.segments).toMatchObject([{ ai: 0, ais: [0, 1], qdsInWeek: 5 }]);
  });

  test("the days of a week are added up before they are rounded", () => {
    const absences = [sick("2026-06-08", "2026-06-08"), sick("2026-06-10", "2026-06-10")];
    const { segments } = pay(absences, "2026-06-06", "2026-07-05", [1, 2, 3, 4, 5, 6]);
    expect(segments).toMatchObject([{ amountPence: 4109, weeklyRate: 123.25 }]);
  });

  test("without earnings nothing is paid, not even the flat rate", () => {
    const { totalPence, warnings } = pay(
      [sick("2026-06-08", null, null)],
      "2026-06-06",
      "2026-07-05",
    );
    expect({ totalPence, warnings }).toEqual({ totalPence: 0, warnings: ["SSP_AWE_MISSING"] });
    const barred = { ineligibleReason: "Has a right to maternity pay" };
    const { reasonOn } = schedule([sick("2026-06-08", "2026-06-12", 500, barred)]);
    expect(reasonOn("2026-06-08")).toBe("INELIGIBLE");
    expect(sspForPeriod({ absences: [], pattern: [], period: null }).warnings).toEqual([
      "SSP_NO_PERIOD",
    ]);
  });

  test("a series is paid for three years at most, counted from a leap day too", () => {
    const starts = Array.from({ length: 22 }, (_, i) => addDays("2028-02-29", 50 * i));
    const linked = starts.map((start) => sick(start, start));
    const absences = [...linked, sick("2031-02-28", "2031-03-01")];
    const pattern = [0, 1, 2, 3, 4, 5, 6];
    const { days } = sspSchedule({ absences, pattern, upTo: "2031-03-31" });
    expect(days.slice(-2)).toMatchObject([
      { ymd: "2031-02-28", payable: true },
      { ymd: "2031-03-01", reason: "THREE_YEARS" },
    ]);
  });

  test("an end date far in the future pays the same as an open absence", () => {
    const [far, open] = ["9999-12-31", null].map((end) =>
      pay([sick("2026-06-08", end)], "2026-06-06", "2026-07-05"),
    );
    expect(far?.segments).toEqual(open?.segments);
  });

  test("a record full of such absences doesn't fill the memory", () => {
    const absences = Array.from({ length: 100 }, (_, i) => sick(`${1000 + 30 * i}-01-01`, null));
    const { days } = sspSchedule({ absences, pattern: WEEKDAYS, upTo: "9999-12-31" });
    expect(days.length).toBeLessThan(15_000);
  });
});

describe("the effect of sickness on contractual pay", () => {
  const period = { start: "2026-06-01", end: "2026-06-30" };
  test.each([
    ["deduct", "2026-06-08", "2026-06-10", 220_000, [3, 30_000, 7395, 197_395, 190_000]],
    ["company", "2026-06-08", "2026-06-10", 220_000, [0, 0, 7395, 220_000, 212_605]],
    ["company", "2026-06-01", "2026-06-30", 10_000, [0, 0, 54_230, 54_230, 0]],
    ["deduct", "2026-06-01", "2026-06-30", 220_000, [22, 220_000, 54_230, 54_230, 0]],
  ])("%s, %s to %s on %i", (payMode, start, end, contractualPence, figures) => {
    const absences = [sick(start, end, 500, { payMode })];
    const result = payWithSickness({ absences, pattern: WEEKDAYS, period, contractualPence });
    const { sickQdsDeduct, deductionPence, sspPence, grossPence, salaryShownPence } = result;
    expect([sickQdsDeduct, deductionPence, sspPence, grossPence, salaryShownPence]).toEqual(
      figures,
    );
    expect(result.periodQds).toBe(22);
  });
});

describe("sick pay of a payroll", () => {
  const absence: SicknessAbsence = {
    start: "2026-06-08",
    end: "2026-06-10",
    payMode: "deduct",
    awe: { num: 50_000, den: 1 } as SicknessAbsence["awe"],
  };
  const recordOf = (...absences: SicknessAbsence[]): SickPayRecord => {
    return { qualifyingDays: WEEKDAYS, absences };
  };
  const payroll = (change: Partial<SickPayInput> = {}) =>
    sickPayForPayroll({
      sickRecord: recordOf(absence),
      salaryDetails: { salaryType: "fixed", fixedSalary: 2200 },
      payDay: "2026-06-26",
      freq: "M1",
      ...change,
    });

  test("takes the sick days off the salary of the tax period and adds the sick pay", () => {
    expect(payroll()).toMatchObject({
      period: { start: "2026-06-06", end: "2026-07-05" },
      periodQds: 20,
      sspPence: 7395,
      deductionPence: 33_000,
      grossAdjustPence: -25_605,
      paidDays: ["2026-06-08", "2026-06-09", "2026-06-10"],
    });
    const hourly = payroll({ salaryDetails: { salaryType: "hourly" } });
    expect(hourly).toMatchObject({ deductionPence: 0, grossAdjustPence: 7395, sspPence: 7395 });
  });

  test("an extra payment and a payment for several periods include no sick pay", () => {
    const skipped = { skipped: true, sspPence: 0, warnings: ["SSP_NOT_IN_THIS_PAYMENT"] };
    expect(payroll({ supplementary: true })).toMatchObject(skipped);
    expect(payroll({ periodsCovered: 2 })).toMatchObject(skipped);
  });

  test("there is none without sickness in the period, or for an off-payroll worker", () => {
    const march = { ...absence, start: "2026-03-02", end: "2026-03-04" };
    expect(payroll({ sickRecord: recordOf(march) })).toBeNull();
    expect(payroll({ sickRecord: recordOf() })).toBeNull();
    expect(payroll({ sickRecord: undefined })).toBeNull();
    expect(payroll({ offPayrollWorker: true })).toBeNull();
    expect(sspTouchesPeriod(recordOf(march), "2026-03-01", "M1")).toBe(true);
    expect(sspTouchesPeriod(recordOf(march), "2026-06-26", "M1")).toBe(false);
    expect(["2026-03-03", "2026-03-05"].map((day) => sickActiveOn(recordOf(march), day))).toEqual([
      true,
      false,
    ]);
    expect(sickActiveOn(recordOf({ ...march, end: null }), "2026-12-01")).toBe(true);
  });

  test("an open absence is taken to last to the end of the period, with a warning", () => {
    const sickRecord = recordOf({ ...absence, end: null });
    expect(payroll({ sickRecord, today: "2026-06-20" })?.warnings).toEqual([
      "SSP_OPEN_ABSENCE_ASSUMED",
    ]);
    expect(payroll({ sickRecord, today: "2026-07-05" })?.warnings).toEqual([]);
    expect(payroll({ sickRecord })?.sspPence).toBe(4 * 12_325);
  });

  test.each([
    ["M1", "2026-06-26"],
    ["W1", "2026-06-12"],
    ["W2", "2026-06-12"],
  ])("Date values and date strings give the same result, %s", (freq, payDay) => {
    const instants = {
      start: new Date("2026-06-08T00:00:00Z") as unknown as Day,
      end: new Date("2026-06-10T00:00:00Z") as unknown as Day,
    };
    const stored = payroll({ sickRecord: recordOf({ ...absence, ...instants }), freq, payDay });
    expect(stored?.sspPence).toBe(7395);
    expect(payroll({ freq, payDay })).toEqual(stored);
  });
});

test.each<[SickAbsence[], Day[]]>([
  [
    [sick("2026-06-08", "2026-06-09"), sick("2026-07-20", "2026-07-22")],
    ["2026-06-08", "2026-06-08"],
  ],
  // 56 clear days still link, 57 don't.
  [
    [sick("2026-06-08", "2026-06-09"), sick("2026-08-05", "2026-08-05")],
    ["2026-06-08", "2026-06-08"],
  ],
  [
    [sick("2026-06-08", "2026-06-09"), sick("2026-08-06", null)],
    ["2026-06-08", "2026-08-06"],
  ],
  [
    [sick("2026-06-08", "2026-06-09"), sick("2026-07-20", null)],
    ["2026-06-08", "2026-06-08"],
  ],
  // Two days were no PIW before April 2026, and link nothing.
  [
    [sick("2026-03-02", "2026-03-03"), sick("2026-04-07", "2026-04-08")],
    ["2026-03-02", "2026-04-07"],
  ],
])("the critical dates of %j are %j", (absences, days) => {
  expect(criticalDatesFor(absences)).toEqual(days);
});
