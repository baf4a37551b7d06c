/** "Select all, Next, Next, Send": each payment of an ordinary month is right as it stands, or carries a warning. */
import type { Day } from "@quorvex/contracts/payPeriod";
import type { PayrollCreateRow } from "@quorvex/contracts/payrollCreateRow";
import { paidBefore, payFacts, recentPayrollOf } from "@quorvex/rules/test/payFacts";
import { expect, test } from "vitest";
import {
  afterPayday,
  leaveFrom,
  sickOn,
  warningTexts,
  workedPayment,
} from "../../../../test/wizardPayments.ts";

const OCTOBER = "2026-10-30";

const staff = paidBefore(payFacts(), ["2026-09-30", 3000]);
const director = paidBefore(payFacts({ jobTitle: "Director", director: { code: "AN" } }), [
  "2026-09-30",
  3000,
]);
const BY_THE_HOUR = payFacts({ salaryType: "hourly", hourlyPrice: 15, hoursTotal: 160 });
const september = workedPayment(BY_THE_HOUR, "2026-09-30").payment;
const hourly = { ...BY_THE_HOUR, recentPayrolls: september ? [recentPayrollOf(september)] : [] };
const left = (dateOfLeaving: Day) => ({
  leavingDetails: { status: true, dateOfLeaving, reasonForLeaving: "RES" } as const,
});

type Case = [name: string, facts: PayrollCreateRow, gross: number, ...warnings: RegExp[]];
const cases: Case[] = [
  ["a salary", staff, 3000],
  ["hours", hourly, 2400],
  ["a second job", paidBefore(payFacts({ fixedSalary: 9600 }), ["2026-09-30", 800]), 800],
  [
    "a rise",
    { ...staff, fixedSalary: 39_000 },
    3250,
    /^Usual pay: £3,000.00 before, £3,250.00 now/u,
  ],
  ["fewer hours", { ...hourly, hoursTotal: 100 }, 1500, /£2,400.00 before, £1,500.00 now/u],
  ["a higher rate", { ...hourly, hourlyPrice: 16 }, 2560, /£2,400.00 before, £2,560.00 now/u],
  [
    "hours after a salary",
    { ...BY_THE_HOUR, recentPayrolls: staff.recentPayrolls },
    2400,
    /£3,000.00 before, £2,400.00 now/u,
  ],
  ["a director", director, 3000],
  ["a starter", payFacts({ dateStarted: "2026-10-19" }), 3000, /^Started on 19\/10/u],
  ["a leaver", { ...staff, ...left("2026-10-16") }, 3000, /^Last day 16\/10/u],
  // 2 of 23 working days at £24.65 in place of the salary.
  ["sickness", { ...staff, ...sickOn("2026-10-12", "2026-10-13") }, 2788.43],
  // September's salary was for 21 working days.
  ["sickness after the last payday", { ...staff, ...sickOn("2026-10-01", "2026-10-02") }, 2763.59],
  [
    "sickness of somebody paid by the hour",
    { ...hourly, ...sickOn("2026-10-12", "2026-10-13") },
    2449.3,
    /^If this payment is for .*, change the hours from 160 to 146\.09: /u,
  ],
  // 25 days of SMP, and 7 of October's 22 working days.
  ["maternity leave", { ...staff, statutoryMaternityPay: leaveFrom("2026-10-12", 39) }, 3179.84],
  [
    "maternity leave from before HMRC's month",
    { ...staff, statutoryMaternityPay: leaveFrom("2026-10-01", 39) },
    3204.42,
  ],
  [
    "paternity leave",
    {
      ...staff,
      statutoryPaternityPay: leaveFrom("2026-10-12", 2),
    },
    3388.64,
    /^SPP is added to the full pay/u,
  ],
];

test.each(cases)("%s", (_name, facts, gross, ...warnings) => {
  const payment = workedPayment(facts, OCTOBER);
  expect(payment.refusal).toBeNull();
  expect(payment.summary?.grossSalaryForTax).toBe(gross);
  expect(warningTexts(payment)).toEqual(warnings.map((text) => expect.stringMatching(text)));
});

test("who was left out in April pays no more NI, if the guide's answer is followed in May", () => {
  const olga = paidBefore(payFacts({ fixedSalary: 24_000 }), ["2026-03-31", 2000]);
  const missed = workedPayment(olga, "2026-04-30");
  const next = workedPayment(afterPayday(olga, "2026-04-30"), "2026-05-29");
  const nino = [missed, next].map(({ summary }) => summary?.nino);
  expect(nino).toEqual([76.16, 76.16]);
  expect([missed, next].flatMap((payment) => warningTexts(payment))).toEqual([]);
});
