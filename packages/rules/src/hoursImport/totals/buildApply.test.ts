import type { EmployeeEntry, EmployeeTotals } from "@quorvex/contracts/hoursImport";
import { describe, expect, test } from "vitest";
import { checkBreakdown } from "../../hours/hourLinesCheck.ts";
import { config, nmwBlocks } from "../../taxYear/taxYearConfig.ts";
import { type ApplyQuery, buildApply, type BuiltRow, rateChoicesOf } from "./buildApply.ts";
import type { ImportEmployee } from "../people/checkedHours.ts";

const emp: ImportEmployee = {
  _id: "joan",
  firstName: "Joan",
  lastName: "Baker",
  dateOfBirth: "1990-01-01",
  salaryType: "hourly",
  hourlyPrice: 15,
};
const normal = (centi: number, ratePence?: number): EmployeeEntry => ({
  kind: "normal",
  centi,
  ratePence,
});
const overtime: EmployeeEntry = { kind: "overtime", centi: 200, multiplier: 1.5 };
const HOLIDAY = {
  weeksUsed: 52,
  complete: true,
  includeExtras: false,
  basicHourlyPence: 1300,
  extrasWeeklyPence: 0,
};

function build(
  entries: EmployeeEntry[],
  employee: Partial<ImportEmployee> = {},
  {
    holidayRate,
    ...choices
  }: Partial<ApplyQuery> & Pick<Partial<EmployeeTotals>, "holidayRate"> = {},
): BuiltRow {
  return buildApply({
    agg: { entries, applicable: true, ...(holidayRate && { holidayRate }) },
    emp: { ...emp, ...employee },
    period: { start: "2026-10-19" },
    nmwBlocks: nmwBlocks(config),
    ...choices,
  });
}

function rowOf(...query: Parameters<typeof build>) {
  const built = build(...query);
  if (!built.ok) throw new Error(built.code);
  const { row } = built;
  // The pay run makes the same check.
  expect(checkBreakdown({ ...row, lines: row.hourLines })).toMatchObject({ ok: true });
  return row;
}

test("hours of an hourly employee are paid at the record's rate unless the file's is chosen", () => {
  const entries = [normal(2000, 1250), overtime];
  expect(rowOf(entries)).toEqual({
    employeeId: "joan",
    salaryType: "hourly",
    workingHours: 20,
    hourlyPrice: 15,
    additions: { overtimePay: 45, holidayPay: 0, bonus: 0, commission: 0 },
    hourLines: [
      { kind: "normal", hours: 20, rate: 15, multiplier: 1, amount: 300 },
      { kind: "overtime", hours: 2, rate: 15, multiplier: 1.5, amount: 45 },
    ],
  });
  const atFileRates = { useFileRates: true, nmwBlocks: [] };
  expect(rowOf(entries, {}, atFileRates)).toMatchObject({ hourlyPrice: 12.5 });
  const mixed = rowOf([normal(2000, 1250), normal(800, 1400)], {}, atFileRates);
  expect(mixed).toMatchObject({ workingHours: 28, hourlyPrice: 15, basicFromLines: true });
  expect(rowOf([overtime])).toMatchObject({ workingHours: 0, hourlyPrice: 15 });
});

test("the review repeats what may be missing or paid by mistake, and no other note", () => {
  const codes = ["COLUMN_NOT_IMPORTED", "REMARK", "OPEN_PAYROLL", "RATE_DIFFERS", "NAME_DIFFERS"];
  const issues = codes.map((code) => ({ code, level: "warning" as const, params: {} }));
  const agg = { entries: [normal(2000)], applicable: true, issues };
  const told = [false, true].map((useFileRates) => {
    const { leftOut, doubts } = rowOf([], {}, { agg, useFileRates });
    return [leftOut, doubts].map((some) => some?.map(({ code }) => code));
  });
  expect(told).toEqual([
    [["COLUMN_NOT_IMPORTED"], ["REMARK", "OPEN_PAYROLL", "RATE_DIFFERS"]],
    [["COLUMN_NOT_IMPORTED"], ["REMARK", "OPEN_PAYROLL"]],
  ]);
});

test("the file's total pay is compared at the rates that are paid", () => {
  const differs = (params: object) =>
    [false, true].map((useFileRates) => {
      const issue = { code: "PAY_DIFFERS", level: "warning" as const, params: { ...params } };
      const agg = { entries: [normal(2000)], applicable: true, issues: [issue] };
      return rowOf([], {}, { agg, useFileRates }).doubts?.map((doubt) => doubt.params["pay"]);
    });
  expect(differs({ pay: 300, payAtFileRates: 320 })).toEqual([[300], [320]]);
  expect(differs({ payAtFileRates: 320 })).toEqual([undefined, [320]]);
  expect(differs({ pay: 300 })).toEqual([[300], [300]]);
});

test("a salaried employee gets only the items paid in addition to the salary", () => {
  const entries: EmployeeEntry[] = [
    { ...normal(3750), dropped: true },
    { ...overtime, ratePence: 2000 },
    { kind: "bonus", code: "Xmas", amountPence: 5000 },
    { kind: "sick", centi: 750 },
  ];
  const row = rowOf(entries, { salaryType: "fixed", holidayBasis: "rolledUp" });
  expect(row).not.toHaveProperty("workingHours");
  expect(row.hourLines).toEqual([
    { kind: "overtime", hours: 2, rate: 20, multiplier: 1.5, amount: 60 },
    { kind: "bonus", code: "Xmas", amount: 50 },
  ]);
});

test("rolled-up holiday pay is 12.07% of all pay for work done", () => {
  const rolledUp = { holidayBasis: "rolledUp" as const };
  const row = rowOf([normal(2000), overtime], rolledUp);
  expect(row.hourLines.at(-1)).toEqual({ kind: "rolledUpHoliday", amount: 41.64 });
  expect(row.additions.holidayPay).toBe(41.64);
  const commission = { kind: "commission", amountPence: 10_000 } as const;
  expect(rowOf([normal(2000), overtime, commission], rolledUp).additions.holidayPay).toBe(53.71);
});

test("holiday hours take the 52-week rate only where it is the higher one", () => {
  const holiday: EmployeeEntry = { kind: "holiday", centi: 1000 };
  const holidayRate = { ...HOLIDAY, ratePence: 1300 };
  const paid = (hourlyPrice: number, useHolidayRate: boolean) =>
    rowOf([holiday], { hourlyPrice }, { holidayRate, useHolidayRate }).additions.holidayPay;
  expect([paid(12.5, true), paid(14, true), paid(12.5, false)]).toEqual([130, 140, 125]);
});

test.each<[string, EmployeeEntry, Partial<ImportEmployee>, object]>([
  ["the record's rate", normal(100, 1500), {}, {}],
  ["another rate", normal(100, 1600), {}, { hasOtherRates: true }],
  ["a rate that the record lacks", normal(100, 1500), { hourlyPrice: 0 }, { hasOtherRates: true }],
  ["overtime beside a salary", { ...overtime, ratePence: 1600 }, { salaryType: "fixed" }, {}],
  ["a holiday at the usual rate", { kind: "holiday", centi: 800 }, {}, {}],
  [
    "a holiday below the average",
    { kind: "holiday", centi: 800 },
    { hourlyPrice: 14 },
    { hasHolidayRates: true },
  ],
  [
    "a holiday that only the file's rate pays below it",
    { kind: "holiday", centi: 800, ratePence: 1400 },
    {},
    { hasOtherRates: true, hasHolidayRates: true },
  ],
])(
  "there are rates to choose from only where they differ: %s",
  (_case, entry, record, expected) => {
    const agg = {
      entries: [entry],
      applicable: true,
      holidayRate: { ...HOLIDAY, ratePence: 1500 },
    };
    expect(rateChoicesOf([{ agg, emp: { ...emp, ...record } }])).toEqual({
      hasOtherRates: false,
      hasHolidayRates: false,
      ...expected,
    });
  },
);

test("the file's rate is kept only when it is the one that is paid", () => {
  const choices = { useFileRates: true, saveRates: true };
  expect(build([normal(100, 1600)], {}, choices)).toMatchObject({
    rateUpdate: { from: 15, to: 16 },
  });
  expect(build([normal(100, 1600)], { hourlyPrice: 0 }, choices)).toMatchObject({
    rateUpdate: { from: null, to: 16 },
  });
  expect(build([normal(100, 1500)], {}, choices)).toMatchObject({ rateUpdate: null });
  expect(build([normal(100, 1600), normal(100, 1700)], {}, choices)).toMatchObject({
    rateUpdate: null,
  });
  expect(build([normal(100, 1600)], {}, { saveRates: true })).toMatchObject({ rateUpdate: null });
  // Nobody has the rate of nights on the record.
  const nights = { ...normal(100, 1800), isOwnRate: true };
  expect(build([nights], {}, choices)).toMatchObject({ rateUpdate: null });
  expect(build([normal(100, 1600), nights], {}, choices)).toMatchObject({ rateUpdate: { to: 16 } });
});

test.each<[string, EmployeeEntry[], object]>([
  ["NO_RATE", [normal(100)], { kind: "normal" }],
  [
    "MULTIPLIER_MISSING",
    [normal(100, 1500), { kind: "overtime", centi: 100, ratePence: 1500 }],
    {},
  ],
  [
    "NO_HOURS",
    [
      { kind: "bonus", amountPence: 0 },
      { kind: "sick", centi: 800 },
    ],
    {},
  ],
])("%s", (code, entries, params) => {
  expect(build(entries, { hourlyPrice: 0 })).toEqual({ ok: false, code, params });
});

describe("pay below the minimum wage", () => {
  const below = (override: ApplyQuery["override"], changes: Partial<ApplyQuery> = {}) =>
    build([normal(1000)], { hourlyPrice: 12.7 }, { override, ...changes });

  test("needs a reason", () => {
    expect(below(null)).toEqual({
      ok: false,
      code: "BELOW_NMW",
      params: {
        short: 0.1,
        rate: 12.71,
        band: "21+",
        override: "NMW_OVERRIDE_MISSING",
      },
    });
    expect(below({ reason: "FAMILY_WORKER" })).toMatchObject({ ok: true, isOverridden: true });
    expect(below({ reason: "OTHER", note: " long enough " }).ok).toBe(true);
  });

  test.each([
    [{ reason: "BECAUSE" }, "NMW_OVERRIDE_REASON"],
    [{ reason: "OTHER", note: "  nine char   " }, "NMW_OVERRIDE_NOTE"],
    [{ reason: "FAMILY_WORKER", note: "x".repeat(501) }, "NMW_OVERRIDE_NOTE"],
  ])("%j is not a valid reason", (override, problem) => {
    expect(below(override)).toMatchObject({ params: { override: problem } });
  });

  test("isn't meant by the penny that rounding 38.75 hours at the minimum rate leaves out", () => {
    expect(build([normal(3875)], { hourlyPrice: 12.71 }).ok).toBe(true);
  });

  test("isn't checked without rates for the period", () => {
    expect(below(null, { nmwBlocks: [] }).ok).toBe(true);
    expect(below(null, { period: { start: "2030-01-01" } }).ok).toBe(true);
  });
});
