import type { PayrollCreateRow } from "@quorvex/contracts/payrollCreateRow";
import {
  paid,
  paidBefore,
  payEntry,
  payFacts,
  recentPayrollOf,
} from "@quorvex/rules/test/payFacts";
import { expect, test } from "vitest";
import { asSent, leaveFrom, warningTexts, workedPayment } from "../../../../test/wizardPayments.ts";
import { blockingNote } from "../payment/blockingNote.ts";
import { withoutBasicPay } from "../employees/withoutBasicPay.ts";
import { candidateOf } from "../run/selection.ts";
import { texts } from "../texts.ts";

const t = texts.en;
const BONUS_DAY = "2026-05-15";
const PAYDAY = "2026-05-29";
const DIRECTOR = payFacts({ jobTitle: "Director", director: { code: "AN" } });
/** Without usual hours: they are different each month. */
const HOURLY = payFacts({ salaryType: "hourly", hourlyPrice: 14 });

test("a bonus alone says who can't have the salary afterwards", () => {
  const said = (facts: PayrollCreateRow, typed = {}) =>
    warningTexts(workedPayment(facts, BONUS_DAY, { salary: 0, bonus: 500, ...typed })).join();
  const onMaternityLeave = payFacts({ statutoryMaternityPay: leaveFrom("2026-05-25", 39) });
  expect(said(DIRECTOR)).toMatch(/until 05\/06\/2026, can't have a second payment/u);
  expect(said(onMaternityLeave)).toMatch(/can't have a second payment/u);
  const leaveOf = (start: string) => ({ statutoryMaternityPay: leaveFrom(start, 39) });
  const noHours = { workingHours: 0 };
  expect(said({ ...HOURLY, ...leaveOf("2026-05-25") }, noHours)).toMatch(/a second payment/u);
  expect(said({ ...HOURLY, ...leaveOf("2026-04-06") }, noHours)).toBe("");
  expect(said(payFacts())).toBe("");
  expect(said(DIRECTOR, { salary: 3000 })).toBe("");
  expect(said(DIRECTOR, { bonus: 0 })).toBe("");
  expect(said(onMaternityLeave, { bonus: 0 })).toBe("");
  const leaving = { status: true, dateOfLeaving: "2026-05-13", reasonForLeaving: "RES" } as const;
  expect(said(payFacts({ leavingDetails: leaving }))).toMatch(/this is the final payment/u);
  // A director who lives on bonuses.
  expect(said({ ...DIRECTOR, fixedSalary: 0 })).toBe("");
});

test("a bonus after the last salary says so if that was for the time before", () => {
  const leaving = { status: true, dateOfLeaving: "2026-08-11", reasonForLeaving: "RES" } as const;
  const said = (payday: string, bonusDay: string, dateOfLeaving: string) => {
    const facts = paidBefore(payFacts(), [payday, 3000]);
    const left = { ...facts, leavingDetails: { ...leaving, dateOfLeaving } };
    const typed = { supplementary: true, salary: 0, bonus: 500 };
    return warningTexts(workedPayment(left, bonusDay, typed)).join();
  };
  expect(said("2026-08-10", "2026-08-14", "2026-08-11")).toMatch(/this is the final payment/u);
  expect(said("2026-08-10", "2026-08-28", "2026-08-11")).toMatch(/this is the final payment/u);
  expect(said("2026-08-10", "2026-08-28", "2026-07-31")).not.toMatch(/final payment/u);
  expect(said("2026-08-28", "2026-09-02", "2026-08-31")).not.toMatch(/final payment/u);
});

test("a bonus during a leave says so too if the salary of the month before may be due", () => {
  const mother = paidBefore(payFacts({ statutoryMaternityPay: leaveFrom("2026-10-21", 39) }), [
    "2026-10-09",
    3000,
  ]);
  const said = (payday: string) =>
    warningTexts(workedPayment(mother, payday, { salary: 0, bonus: 223 }));
  expect(said("2026-11-06")).toEqual([
    expect.stringMatching(/until 05\/12\/2026, can't have a second payment/u),
  ]);
  expect(said("2026-11-18")).toEqual([]);
  // Nothing was lowered by mistake in a month of shared parental leave.
  const father = payFacts({ sharedParentalPay: leaveFrom("2026-10-21", 12) });
  const lowered = workedPayment(father, "2026-11-27", { salary: 0, bonus: 223 });
  expect(warningTexts(lowered)).toEqual([]);

  // The leave was entered after the last payday.
  const { recentPayrolls } = paidBefore(payFacts(), ["2026-10-09", 3000]);
  const late = workedPayment({ ...mother, recentPayrolls }, "2026-11-10", {
    salary: 0,
    bonus: 223,
  });
  expect(warningTexts(late)).toEqual([
    expect.stringMatching(/can't have a second payment/u),
    expect.stringMatching(/check what the payment of 09\/10\/2026 has paid for the leave/u),
  ]);

  // Nobody would ask on the payday, when the leave pay is paid already.
  const child = { statutoryNeonatalCarePay: leaveFrom("2026-09-07", 4) };
  const back = workedPayment({ ...payFacts(child), recentPayrolls }, "2026-11-06", {
    salary: 0,
    bonus: 223,
  });
  expect(warningTexts(back).join()).toMatch(/check what the payment of 09\/10\/2026 has paid/u);
});

test("an extra payment without an amount is named, because the list of unpaid people leaves it out", () => {
  const bonus = payEntry(BONUS_DAY, 0, { additionalFields: { bonus: 500 } });
  const facts = { ...payFacts(), recentPayrolls: [recentPayrollOf(paid(payFacts(), bonus))] };
  const said = (salary: number) =>
    warningTexts(workedPayment(facts, PAYDAY, { supplementary: true, salary })).join();
  expect([said(0), said(2500)]).toEqual([t("warnings.emptyExtra"), ""]);
});

test("the next period's payment says that a bonus before it came without the salary", () => {
  const said = (facts: PayrollCreateRow, salary: number, typed = {}) => {
    const entry = payEntry(BONUS_DAY, salary, { additionalFields: { bonus: 500 } });
    const recentPayrolls = [recentPayrollOf(paid(facts, entry))];
    return warningTexts(workedPayment({ ...facts, recentPayrolls }, "2026-06-30", typed)).join();
  };
  expect(said(DIRECTOR, 0)).toBe(
    "The payment of 15/05/2026 had no basic pay. If it is still owed, add it here.",
  );
  expect(said(payFacts(), 0)).toMatch(/no basic pay/u);
  expect(said(DIRECTOR, 0, { salary: 5000 })).toBe("");
  expect(said(DIRECTOR, 2500)).toBe("");
  expect(said({ ...DIRECTOR, fixedSalary: 0 }, 0)).toBe("");
});

test("later runs of the period name whoever has had a bonus and no salary, and how to pay it", () => {
  const named = (facts: PayrollCreateRow) => [
    ...withoutBasicPay([candidateOf(asSent(facts), PAYDAY)], PAYDAY, t),
  ];
  const after = (facts: PayrollCreateRow, salary: number, bonus: number, change = {}) => {
    const entry = payEntry(BONUS_DAY, salary, { additionalFields: { bonus } });
    return { ...facts, recentPayrolls: [recentPayrollOf(paid(facts, entry), change)] };
  };
  const withBonus = after(payFacts(), 0, 500);
  expect(named(withBonus)).toEqual([[expect.stringMatching(/“Extra payment”/u), ["Ada Low"]]]);
  expect(named(after(DIRECTOR, 0, 500))[0]?.[0]).toMatch(/for a director/u);
  const waiting = after(payFacts(), 0, 500, { submissionStatus: "pending" });
  expect(named(waiting)[0]?.[0]).toMatch(/until HMRC has accepted/u);
  expect(blockingNote(candidateOf(asSent(waiting), PAYDAY).flags, t)?.label).toMatch(
    /waiting for/u,
  );

  const { payment } = workedPayment(HOURLY, BONUS_DAY, { workingHours: 0, bonus: 500 });
  const recentPayrolls = payment ? [recentPayrollOf(payment)] : [];
  expect(named({ ...HOURLY, recentPayrolls })).toHaveLength(1);

  expect(named(payFacts())).toEqual([]);
  expect(named(after(payFacts(), 3000, 500))).toEqual([]);
  // Unpaid leave.
  expect(named(after(payFacts(), 0, 0))).toEqual([]);
  const salary = paid(withBonus, payEntry("2026-05-28", 3000, { supplementary: true }));
  const both = [...withBonus.recentPayrolls, recentPayrollOf(salary)];
  expect(named({ ...withBonus, recentPayrolls: both })).toEqual([]);
});
