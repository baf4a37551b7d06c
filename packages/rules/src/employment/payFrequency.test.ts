import type { Employee, PayFrequencyChange } from "@quorvex/contracts/employee";
import type { PayFrequency } from "@quorvex/contracts/payPeriod";
import { describe, expect, test } from "vitest";
import { buildPeriodIdentity } from "../calendar/payPeriods.ts";
import {
  atEarlierFrequency,
  expectedRevOf,
  firstPeriodBlock,
  frequencyEntry,
  frequencyObjection,
} from "./payFrequencyChange.ts";
import { type FrequencyFacts, planPayFrequency } from "./payFrequencyPlan.ts";

const paid = (paymentDate: string, payFreq: PayFrequency) => ({
  paymentDate,
  payFreq,
  period: buildPeriodIdentity(paymentDate, payFreq),
});
const plan = (
  from: PayFrequency,
  to: PayFrequency,
  payments: FrequencyFacts["payments"],
  change: Partial<FrequencyFacts> = {},
) =>
  planPayFrequency({
    employee: { payrollType: from },
    to,
    payments,
    statutoryActive: false,
    annualBenefitYears: [],
    today: "2026-11-10",
    ...change,
  });
const week31 = [paid("2026-10-30", "W1"), paid("2026-11-06", "W1")];

describe("the first period at the new frequency", () => {
  test.each<[PayFrequency, PayFrequency, FrequencyFacts["payments"], string, string[]]>([
    ["W1", "M1", week31, "9 from 2026-12-06, 27 left out", ["3 to 2026-11-29, then 9 with 6"]],
    ["W1", "W2", week31, "34 from 2026-11-16, 7 left out", ["1 to 2026-11-15, then 34 with 0"]],
    ["M1", "W1", [paid("2026-10-28", "M1")], "32 from 2026-11-09, 3 left out", []],
    [
      "M1",
      "W1",
      [{ paymentDate: "2026-10-28", payFreq: "M1" }],
      "32 from 2026-11-09, 3 left out",
      [],
    ],
    ["W1", "M1", [paid("2026-03-20", "W1")], "1 from 2026-04-06, 15 left out", []],
    ["W1", "IR", week31, "32 from 2026-11-09, 0 left out", []],
    // Back to irregular pay, in the week of the last payment.
    ["M1", "IR", [paid("2026-11-10", "IR")], "32 from 2026-11-09, 0 left out", []],
    ["M1", "IR", [paid("2026-11-10", "IO")], "32 from 2026-11-09, 0 left out", []],
    ["MA", "W1", [paid("2026-04-30", "MA")], "1 from 2027-04-06, 0 left out", []],
    // Changed already, and nothing paid at the new frequency since.
    ["W1", "M1", [paid("2026-11-06", "W4")], "9 from 2026-12-06, 20 left out", []],
    ["W1", "M1", [], "8 from 2026-11-06, 0 left out", []],
  ])("%s to %s after %j: %s", (from, to, payments, first, better) => {
    const { firstPeriod, gap, betterSwitchPoints } = plan(from, to, payments);
    const { number, start } = firstPeriod;
    expect(`${number} from ${start}, ${gap?.days ?? 0} left out`).toBe(first);
    const points = betterSwitchPoints.map(
      ({ oldPayments, oldTo, firstPeriod: next, gapDays }) =>
        `${oldPayments} to ${oldTo.end}, then ${next.number} with ${gapDays}`,
    );
    expect(points).toEqual(better);
  });

  test("is never the stub at the end of a tax year", () => {
    const march = [paid("2027-04-02", "M1")];
    const { firstPeriod } = plan("M1", "W1", march, { today: "2027-04-02" });
    expect(firstPeriod).toMatchObject({ start: "2027-04-06", number: 1, taxYearStart: 2027 });
    const week52 = [paid("2027-04-02", "W1")];
    expect(plan("W1", "W4", week52, { today: "2027-04-02" })).toMatchObject({
      firstPeriod: { start: "2027-04-06" },
      gap: { start: "2027-04-05", end: "2027-04-05", days: 1 },
    });
  });
});

describe("a plan", () => {
  test("warns of what changes with it", () => {
    const employee: FrequencyFacts["employee"] = {
      payrollType: "W1",
      payrollRev: 3,
      salaryType: "fixed",
      fixedSalary: 31_000,
      workplacePension: "opt-in",
    };
    const facts = { employee, statutoryActive: true, annualBenefitYears: [2026, 2025, 2026] };
    const { warnings, rev } = plan("W1", "W4", week31, facts);
    expect(rev).toBe(3);
    expect(warnings).toEqual([
      { code: "GAP", mustAck: true, start: "2026-11-09", end: "2026-11-15", days: 7 },
      { code: "LESS_OFTEN", mustAck: false },
      { code: "STATUTORY_ACTIVE", mustAck: false },
      { code: "SAME_RECORD", mustAck: false },
      { code: "ANNUAL_SALARY", mustAck: false, annual: 31_000, perPeriod: 2384.62 },
      { code: "W2W4_MIDYEAR", mustAck: false },
      { code: "ANNUAL_BENEFITS_RESPREAD", mustAck: false, count: 2 },
      { code: "ANNUAL_BENEFITS_OTHER_YEAR", mustAck: false, count: 1 },
      { code: "PENSION_PRP", mustAck: false },
    ]);
    expect(plan("W1", "M1", []).warnings).toEqual([]);
  });

  test.each<[PayFrequency, PayFrequency, number, number | undefined]>([
    ["W1", "W4", 40, 160],
    ["W4", "M1", 160, 173.33],
    ["W1", "IR", 40, undefined],
  ])("from %s to %s turns %d hours into %s", (payrollType, to, hoursTotal, after) => {
    const employee = { payrollType, hoursTotal, salaryType: "hourly" } as const;
    const { warnings } = plan(payrollType, to, [], { employee });
    const rescaled = warnings.find((warning) => warning.code === "HOURS_RESCALED");
    expect(rescaled?.after).toBe(after);
  });

  test("is refused for the same frequency, and for one-off pay once the year has a payment", () => {
    expect(plan("W1", "W1", week31)).toMatchObject({ allowed: false, blockedBy: "SAME_FREQUENCY" });
    expect(plan("W1", "IO", week31).blockedBy).toBe("ONE_OFF_AFTER_PAYMENT");
    expect(plan("W1", "IO", [paid("2026-03-27", "W1")]).allowed).toBe(true);
  });
});

describe("making the change", () => {
  const changed = (payrollType: PayFrequency, last: PayFrequencyChange): Partial<Employee> => ({
    payrollType,
    payrollTypeHistory: [last],
  });
  const monthly = plan("W1", "M1", week31);
  test.each<[object, object | null]>([
    [{ expectedRev: "0", acknowledged: ["GAP", "OTHER"] }, null],
    [
      { expectedRev: 0, acknowledged: "GAP" },
      { code: "ACK_REQUIRED", missing: ["GAP"] },
    ],
    [{ expectedRev: 1, acknowledged: ["GAP"] }, { code: "STALE_PLAN" }],
  ])("%j gives the objection %j", (request, objection) => {
    expect(frequencyObjection(monthly, request)).toEqual(objection);
    const blocked = frequencyObjection(plan("W1", "W1", week31), request);
    expect(blocked?.code).toBe("PAY_FREQUENCY_BLOCKED");
  });

  test("a revision is a whole number", () => {
    const revs = ["3", 3, "3.5", 1.5, "", null, undefined, -1, "abc"];
    expect(revs.map((expectedRev) => expectedRevOf({ expectedRev }))).toEqual([
      3,
      3,
      ...Array.from({ length: 7 }, () => null),
    ]);
  });

  test("is recorded, and keeps payrolls out of the periods before it", () => {
    const request = { acknowledged: ["GAP", "OTHER"], reason: "x".repeat(600) };
    const at = { changedAt: "2026-11-10T09:00:00Z", changedBy: "clerk" };
    const entry = frequencyEntry(monthly, request, at);
    expect(entry).toMatchObject({
      from: "W1",
      to: "M1",
      effectiveFrom: "2026-12-06",
      firstPeriod: { taxYearStart: 2026, number: 9, start: "2026-12-06", end: "2027-01-05" },
      gapDays: 27,
      acknowledged: ["GAP"],
      reason: "x".repeat(500),
    });
    expect(firstPeriodBlock(changed("M1", entry), "2026-12-05")).toBe("2026-12-06");
    expect(firstPeriodBlock(changed("M1", entry), "2026-12-06")).toBeNull();
    expect(firstPeriodBlock(changed("W1", entry), "2026-12-05")).toBeNull();
    const neverPaid = frequencyEntry(plan("W1", "M1", []), request, at);
    expect(neverPaid.effectiveFrom).toBeNull();
    expect(firstPeriodBlock(changed("M1", neverPaid), "2026-11-28")).toBeNull();
  });

  // 10 November is a Tuesday. A weekly payment pays from Monday on, an irregular one from its own day on.
  test.each<[PayFrequency, string, string | null]>([
    ["W1", "2026-11-12", "2026-11-10"],
    ["W1", "2026-11-16", null],
    ["IR", "2026-11-09", "2026-11-10"],
    ["IR", "2026-11-10", null],
    ["W1", "", null],
  ])("from 10 November to %s, a payday on %s must wait until %s", (to, payDay, from) => {
    const entry = frequencyEntry(plan("M1", to, week31), {}, { changedAt: "2026-11-10T09:00:00Z" });
    const change = { ...entry, effectiveFrom: "2026-11-10" };
    expect(firstPeriodBlock(changed(to, change), payDay)).toBe(from);
  });

  // The second change was made before anything was paid after the first one.
  const afterTwo = [
    ["W1", "M1", "2026-12-06"],
    ["M1", "W2", "2026-11-16"],
    ["W2", "M1", "2027-01-06"],
  ];
  test.each<[string, string[][], string]>([
    ["2026-11-13", afterTwo, "W1"],
    ["2026-12-11", afterTwo, "W2"],
    ["2027-01-08", afterTwo, "M1"],
    ["2026-10-30", [["M1", "W1", "2026-11-09"]], "M1"],
    // Its month would keep the first weeks from being paid.
    ["2026-11-06", [["M1", "W1", "2026-11-09"]], "W1"],
    ["2026-12-04", [["W1", "M1", "2026-12-06"]], "M1"],
  ])("a payment for %s that is made again goes by the frequency of then", (day, changes, freq) => {
    const payrollTypeHistory = changes.map(([from, to, effectiveFrom]) => ({
      ...frequencyEntry(monthly, {}, { changedAt: "2026-11-10T09:00:00Z" }),
      from: from as PayFrequency,
      to: to as PayFrequency,
      effectiveFrom: effectiveFrom ?? null,
    }));
    const payrollType = payrollTypeHistory.at(-1)?.to ?? "M1";
    const { payrollType: then } = atEarlierFrequency({ payrollType, payrollTypeHistory }, day);
    expect(then).toBe(freq);
  });
});
