import { describe, expect, test } from "vitest";
import type {
  OpeningYtd,
  StatutoryLeaveRecord,
  StatutoryLeaveType,
} from "@quorvex/contracts/employee";
import { config } from "../taxYear/taxYearConfig.ts";
import { fractionOf } from "./fraction.ts";
import { leaveRange, leaveTouchesPeriod } from "./leaveDays.ts";
import { statutoryDue, weeklyRate } from "./leavePay.ts";
import { STAT_KEYS, STAT_TYPES } from "./leaveTypes.ts";
import { statutoryForPayroll } from "./statutoryPay.ts";
import { rateYearLabel, ratesFromConfigs, statutoryHistoryFrom } from "./statutoryRates.ts";

const rates = ratesFromConfigs(config);
/** Two monthly payments of £2,500: 57692.3077 pence a week. */
const awe = { num: 500_000 * 12, den: 104, eligible: true } as StatutoryLeaveRecord["awe"];

function leave(startDate: string, endDate: string | null, more: StatutoryLeaveRecord = {}) {
  return { status: true, startDate, endDate, awe, ...more };
}

function paidBy(type: StatutoryLeaveType, leaveStart: string, from: string, to: string) {
  return [{ statutoryPaid: { [type]: { leaveStart, from, to, pence: 1, childKey: null } } }];
}

function due(
  type: StatutoryLeaveType,
  record: StatutoryLeaveRecord,
  payDay: string,
  more: Partial<Parameters<typeof statutoryDue>[0]> = {},
) {
  return statutoryDue({ type, record, payDay, freq: "M1", rates, ...more });
}

describe("a leave in one monthly payment", () => {
  test("pays each whole pay week at its rate and the rest in sevenths, each rounded up to a penny", () => {
    expect(due("smp", leave("2026-10-06", null), "2026-10-28")).toMatchObject({
      pence: 4 * 51_924 + 22_253,
      pounds: 2299.49,
      from: "2026-10-06",
      to: "2026-11-05",
      days: 31,
      reason: null,
      weeks: [{ days: 7 }, { days: 7 }, { days: 7 }, { days: 7 }, { index: 4, days: 3 }],
    });
  });

  test("a record with Date values pays the same as one with date strings", () => {
    const stored = {
      startDate: new Date("2026-10-06T00:00:00Z"),
      endDate: new Date("2026-10-19T00:00:00Z"),
    };
    expect(due("smp", leave("2026-10-06", "2026-10-19"), "2026-10-28").pence).toBe(103_848);
    expect(due("smp", { ...leave("", null), ...stored }, "2026-10-28").pence).toBe(103_848);
  });

  test("a day that previous software paid for an earlier leave changes nothing", () => {
    const again = leave("2026-10-06", "2026-10-19", { paidBefore: "2026-03-01" });
    expect(due("smp", again, "2026-10-28")).toMatchObject({ pence: 103_848, from: "2026-10-06" });
  });

  test.each([
    // From the day after the last paid one, across the end of the weeks at 90 %.
    ["2026-10-11", "2026-10-24", "2026-10-28", 89_012],
    ["2026-08-30", "2026-10-05", "2026-10-28", 37_088 + 3 * 19_432 + 13_880],
  ])("from %s, paid to %s: the payday %s pays %i", (start, to, payDay, pence) => {
    const recentPayrolls = paidBy("smp", start, start, to);
    expect(due("smp", leave(start, null), payDay, { recentPayrolls }).pence).toBe(pence);
    const stored = recentPayrolls.map((payment) => ({ payment }));
    expect(due("smp", leave(start, null), payDay, { recentPayrolls: stored }).pence).toBe(pence);
    const paidBefore = leave(start, null, { paidBefore: to });
    expect(due("smp", paidBefore, payDay).pence).toBe(pence);
  });

  test.each<[StatutoryLeaveType, string, Partial<OpeningYtd>, string | null, string | null]>([
    ["smp", "2026-06-08", { smp: 4500 }, null, "2026-08-29"],
    ["sap", "2026-06-08", { sap: 4500 }, null, "2026-08-29"],
    ["shpp", "2026-06-08", { shpp: 900 }, null, "2026-08-29"],
    ["sncp", "2026-08-10", { sncp: 300 }, null, "2026-08-29"],
    ["spp", "2026-08-24", { spp: 90 }, null, "2026-08-29"],
    ["spbp", "2026-08-24", { spbpNIRE: 90 }, null, "2026-08-29"],
    // The whole leave.
    ["spp", "2026-08-10", { spp: 388 }, null, null],
    // Nothing of it, or only another leave.
    ["smp", "2026-08-24", { smp: 0, sap: 100 }, null, "2026-08-24"],
    ["smp", "2026-09-07", { smp: 100 }, null, "2026-09-07"],
    // As somebody entered it: up to a later day, or nothing of the leave.
    ["smp", "2026-06-08", { smp: 4500 }, "2026-08-31", "2026-09-01"],
    ["smp", "2026-08-24", { smp: 4500 }, "2026-08-23", "2026-08-24"],
  ])(
    "%s from %s goes on where other software stopped on 28 August: %j, entered %s",
    (type, start, paid, paidBefore, from) => {
      const figures = { smp: 0, sap: 0, shpp: 0, sncp: 0, spp: 0, spbp: 0, spbpNIRE: 0, ...paid };
      const openingYtd = { taxYearStart: 2026, lastPayDate: "2026-08-28", ...figures };
      const employee = { openingYtd: openingYtd as OpeningYtd };
      const record = leave(start, null, { paidBefore });
      expect(due(type, record, "2026-09-30", { employee }).from).toBe(from);
    },
  );

  test("a mother whose company changed its software gets September, and not the time since June again", () => {
    const opening = { taxYearStart: 2026, lastPayDate: "2026-08-28", smp: 4500 } as OpeningYtd;
    const paidSince = (openingYtd?: OpeningYtd) =>
      due("smp", leave("2026-06-08", null), "2026-09-30", { employee: { openingYtd } }).pence;
    // Six weeks at 90 % of the earnings, eleven at the standard rate and a day.
    expect(paidSince()).toBe(6 * 51_924 + 11 * 19_432 + 2_776);
    // Two days, five weeks and a day.
    expect(paidSince(opening)).toBe(5_552 + 5 * 19_432 + 2_776);
  });

  test("a payroll with an earlier payday never pays days that an existing payroll already paid", () => {
    const recentPayrolls = paidBy("smp", "2026-03-10", "2026-03-10", "2026-05-05");
    const again = due("smp", leave("2026-03-10", null), "2026-03-27", { recentPayrolls });
    expect(again).toMatchObject({ pence: 0, reason: "DONE", leaveStart: "2026-03-10" });
  });

  test.each<
    [StatutoryLeaveType, string, string, string, string | undefined, number, string | null]
  >([
    ["spp", "2025-05-05", "2025-05-18", "2027-05-25", undefined, 0, "DONE"],
    ["spp", "2026-05-05", "2026-05-18", "2027-05-25", undefined, 38_864, null],
    ["smp", "2026-01-05", "2026-05-10", "2027-04-28", "2026-04-06", 97_160, null],
    // A week at each year's rate: 187.18, and 194.32 from 5 April.
    ["spp", "2026-03-30", "2026-04-12", "2026-04-28", undefined, 38_150, null],
    ["spp", "2026-02-02", "2026-02-15", "2026-03-27", "2026-04-06", 0, "DONE"],
    ["spp", "2026-11-06", "2026-11-19", "2026-10-28", undefined, 0, "NOT_YET"],
  ])(
    "%s from %s to %s on %s, history from %s",
    (type, start, end, payDay, historyFrom, pence, reason) => {
      expect(due(type, leave(start, end), payDay, { historyFrom })).toMatchObject({
        pence,
        reason,
      });
    },
  );

  test("an irregular payment pays up to its payday", () => {
    const paid = due("smp", leave("2026-10-06", null), "2026-10-14", { freq: "IR" });
    expect(paid).toMatchObject({ to: "2026-10-14", days: 9 });
  });

  test.each<[string, StatutoryLeaveRecord, object]>([
    ["is off", { status: false }, { reason: "OFF", leaveStart: null }],
    ["has no start", { startDate: null }, { reason: "NO_LEAVE" }],
    ["is below the earnings limit", { awe: { ...awe!, eligible: false } }, { reason: "BELOW_LEL" }],
    [
      "waits for its earnings",
      { awe: null },
      { reason: "AWE_PENDING", from: "2026-10-06", to: "2026-11-05", days: 31 },
    ],
  ])("a leave that %s pays nothing", (_what, change, expected) => {
    const record = { ...leave("2026-10-06", null), ...change };
    expect(due("smp", record, "2026-10-28")).toMatchObject({ pence: 0, weeks: [], ...expected });
  });

  test("a week without a standard rate leaves the whole type unpaid", () => {
    const { "27-28": _unpublished, ...known } = rates;
    const record = leave("2026-12-06", null);
    const march = { recentPayrolls: paidBy("smp", "2026-12-06", "2026-12-06", "2027-03-05") };
    expect(due("smp", record, "2027-03-26", march).pence).toBe(4 * 19_432 + 8328);
    expect(due("smp", record, "2027-03-26", { ...march, rates: known }).reason).toBe("NO_RATE");
  });
});

test.each([
  ["2026-04-04", "25-26"],
  ["2026-04-05", "26-27"],
  ["2027-04-03", "26-27"],
  ["2027-04-04", "27-28"],
  ["2024-04-06", "23-24"],
  ["2024-04-07", "24-25"],
  ["2027-01-01", "26-27"],
])("a pay week that starts on %s takes the standard rate of %s", (weekStart, label) => {
  expect(rateYearLabel(weekStart)).toBe(label);
});

test("only the first six weeks of maternity and adoption pay go above the standard rate", () => {
  const pay = (type: StatutoryLeaveType, weekIndex: number, pence: number) => {
    const week = { type, weekIndex, weekStart: "2026-10-04", rates };
    const rate = weeklyRate({ ...week, awe: fractionOf({ num: pence, den: 1 })! });
    return Number(rate?.num) / Number(rate?.den);
  };
  expect(STAT_KEYS.map((type) => pay(type, 0, 100_000))).toEqual([
    90_000, 90_000, 19_432, 19_432, 19_432, 19_432,
  ]);
  expect(STAT_KEYS.map((type) => pay(type, 7, 100_000))).toEqual(STAT_KEYS.map(() => 19_432));
  expect(STAT_KEYS.map((type) => pay(type, 7, 19_800))).toEqual(STAT_KEYS.map(() => 17_820));
});

test.each<[StatutoryLeaveType, StatutoryLeaveRecord, string | undefined]>([
  ["smp", { totalWeeks: 4 }, "2026-11-02"],
  ["smp", { totalWeeks: 1e12 }, "2027-07-05"],
  ["smp", {}, "2027-07-05"],
  ["spp", { endDate: "2026-12-31" }, "2026-10-19"],
  ["spp", { endDate: "2026-10-01" }, undefined],
])("%s from 6 October with %j ends on %s", (type, record, end) => {
  expect(leaveRange(type, { startDate: "2026-10-06", ...record })?.end).toBe(end);
});

describe("all leaves of a payroll", () => {
  const fortnight = leave("2026-10-06", "2026-10-19", { relevantDate: "2027-01-10" });
  const payroll = { payDay: "2026-10-28", freq: "M1", rates };

  test("each type has its amount, its days and whether it replaces the salary", () => {
    const employee = {
      statutoryMaternityPay: fortnight,
      statutoryParentalBereavementPay: fortnight,
    };
    expect(statutoryForPayroll({ ...payroll, employee })).toMatchObject({
      periods: {
        smpPeriod: 1038.48,
        spbpPeriod: 388.64,
        sapPeriod: 0,
        sppPeriod: 0,
        shPPPeriod: 0,
        sncpPeriod: 0,
      },
      totalPence: 142_712,
      replacesSalary: true,
      paid: {
        smp: {
          leaveStart: "2026-10-06",
          from: "2026-10-06",
          to: "2026-10-19",
          pence: 103_848,
          childKey: "2027-01-10",
        },
        spbp: { pence: 38_864 },
      },
      problems: [],
    });
  });

  test.each<[StatutoryLeaveType, boolean]>([
    ["spp", false],
    ["sncp", true],
  ])("%s alone replaces the salary: %s", (type, replacesSalary) => {
    const { record, period } = STAT_TYPES[type];
    const pay = statutoryForPayroll({ ...payroll, employee: { [record]: fortnight } });
    expect(pay).toMatchObject({ periods: { [period]: 388.64 }, replacesSalary });
    expect(Object.keys(pay.paid)).toEqual([type]);
  });

  test("pending earnings block the payroll, earnings below the limit don't", () => {
    const employee = {
      statutoryMaternityPay: { ...fortnight, awe: null },
      statutoryPaternityPay: { ...fortnight, awe: { ...awe!, eligible: false } },
    };
    const pay = statutoryForPayroll({ ...payroll, employee });
    expect(pay.problems).toEqual([{ type: "smp", code: "STATUTORY_AWE_PENDING" }]);
    expect(pay.types.spp.reason).toBe("BELOW_LEL");
  });

  test("off-payroll workers and extra payments get none", () => {
    const employee = { statutoryMaternityPay: fortnight, offPayrollWorker: true };
    const offPayroll = statutoryForPayroll({ ...payroll, employee });
    expect(offPayroll).toMatchObject({ totalPence: 0, paid: {} });
    expect(offPayroll.types.smp.reason).toBe("OFF_PAYROLL");
    expect(leaveTouchesPeriod(employee, "2026-10-28", "M1")).toBe(false);
    const extra = { ...payroll, employee: { statutoryMaternityPay: fortnight } };
    const { types } = statutoryForPayroll({ ...extra, supplementary: true });
    expect(types.smp).toMatchObject({ pence: 0, reason: "SUPPLEMENTARY" });
  });

  test.each([
    ["2026-10-28", "M1", true],
    ["2026-11-06", "M1", false],
    ["2026-10-20", "IR", false],
    ["2026-10-19", "IO", true],
    ["2026-10-28", "no frequency", true],
    ["no day", "M1", false],
  ])("a leave from 6 to 19 October touches the payment of %s, %s: %s", (payDay, freq, touches) => {
    const employee = { statutoryPaternityPay: fortnight };
    expect(leaveTouchesPeriod(employee, payDay, freq)).toBe(touches);
  });
});

test("the rates table and the start date of the payroll history", () => {
  expect(rates["25-26"]).toEqual({ standardWeeklyPence: 18_718, lelWeeklyPence: 12_500 });
  expect(rates["26-27"]).toEqual({ standardWeeklyPence: 19_432, lelWeeklyPence: 12_900 });
  expect(["2026-04-05", "2026-04-06", "2027-04-05"].map(statutoryHistoryFrom)).toEqual([
    "2024-04-06",
    "2025-04-06",
    "2025-04-06",
  ]);
});
