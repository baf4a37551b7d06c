import type { PayrollCreateRow } from "@quorvex/contracts/payrollCreateRow";
import type { Day } from "@quorvex/contracts/payPeriod";
import { payFacts } from "@quorvex/rules/test/payFacts";
import { describe, expect, test } from "vitest";
import {
  afterPayday,
  asSent,
  leaveFrom,
  sickOn,
  warningTexts,
  workedPayment,
} from "../../../../test/wizardPayments.ts";
import { weekdaysOfRecord } from "../../../shared/holiday/workingWeek.ts";
import type { RunRow } from "../payment/runRow.ts";

const MONDAY_TO_FRIDAY = [1, 2, 3, 4, 5];
/** Monday to Wednesday, which nobody has entered. */
const PART_TIME = { fixedSalary: 15_600, hoursTotal: 97.5, hoursBand: "B", holidayDays: 16.8 };
const ASKED = /^The basic pay beside the leave counts Monday to Friday\./u;

const reviewOf = (facts: PayrollCreateRow, payday: Day, typed: Partial<RunRow> = {}) =>
  warningTexts(workedPayment(facts, payday, typed)).join("\n");

test("three sick days of three days a week are a whole week, once the days are ticked", () => {
  const { absences } = sickOn("2026-11-09", "2026-11-11").statutorySickPay;
  const paidFor = (qualifyingDays: number[]) => {
    const record = { ...payFacts(PART_TIME), statutorySickPay: { qualifyingDays, absences } };
    const { sickPay } = workedPayment(record, "2026-11-27").payment?.payroll.payment ?? {};
    return [sickPay?.sspPence, sickPay?.deductionPence];
  };
  expect(weekdaysOfRecord(asSent(payFacts(PART_TIME)))).toEqual([]);
  expect(paidFor([1, 2, 3])).toEqual([123_25, 325_00]);
  // What Monday to Friday would pay.
  expect(paidFor(MONDAY_TO_FRIDAY)).toEqual([73_95, 185_71]);
});

describe("the basic pay beside a leave", () => {
  const SMP = { statutoryMaternityPay: leaveFrom("2026-11-12", 39) };
  const guessed = { statutorySickPay: { qualifyingDays: MONDAY_TO_FRIDAY } };
  const entered = { statutorySickPay: { qualifyingDays: [1, 2, 3] } };
  const salaryOf = (facts: PayrollCreateRow) => workedPayment(facts, "2026-11-27").row.salary;

  test("asks for the working days until they are entered", () => {
    const mother = payFacts({ ...PART_TIME, ...SMP });
    expect(salaryOf(mother)).toBe(495.24);
    expect(reviewOf(mother, "2026-11-27")).toMatch(new RegExp(ASKED, "mu"));
    expect(salaryOf({ ...mother, ...entered })).toBe(600);
    expect(reviewOf({ ...mother, ...entered }, "2026-11-27")).not.toMatch(/Monday to Friday/u);
    // Whoever types the pay has counted the days.
    expect(reviewOf(mother, "2026-11-27", { salary: 600 })).not.toMatch(/Monday to Friday/u);
    // A whole month of leave has no days to count.
    expect(reviewOf(afterPayday(mother, "2026-11-27"), "2026-12-31")).not.toMatch(/Monday/u);
  });

  test.each<[string, Partial<PayrollCreateRow>, Day, boolean]>([
    ["back part-time, with the days of the full-time week", guessed, "2027-08-27", true],
    ["back part-time, with the new days", entered, "2027-08-27", false],
    [
      "full-time",
      { fixedSalary: 36_000, holidayDays: 28, hoursTotal: 162.5, hoursBand: "D" },
      "2026-11-27",
      false,
    ],
    ["by the hour", { salaryType: "hourly", hourlyPrice: 14 }, "2026-11-27", true],
    // Only Sunday the 1st lies before the leave.
    ["at weekends", { statutoryMaternityPay: leaveFrom("2026-11-02", 39) }, "2026-11-27", true],
  ])("%s", (_who, record, payday, isAsked) => {
    const facts = payFacts({ ...PART_TIME, ...SMP, ...record });
    expect(/Monday to Friday/u.test(reviewOf(facts, payday))).toBe(isAsked);
  });
});
