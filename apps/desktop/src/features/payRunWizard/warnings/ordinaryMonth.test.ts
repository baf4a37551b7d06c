/** "Select all, Next, Next, Send": each payment of an ordinary month is right as it stands, or carries a warning. */
import type { Day } from "@quorvex/contracts/payPeriod";
import type { PayrollCreateRow } from "@quorvex/contracts/payrollCreateRow";
import { paidBefore, payFacts } from "@quorvex/rules/test/payFacts";
import { expect, test } from "vitest";
import { leaveFrom, sickOn, warningTexts, workedPayment } from "../../../../test/wizardPayments.ts";

const OCTOBER = "2026-10-30";

const staff = paidBefore(payFacts(), ["2026-09-30", 3000]);
const hourly = { ...staff, salaryType: "hourly", hourlyPrice: 15, hoursTotal: 160 } as const;
const left = (dateOfLeaving: Day) => ({
  leavingDetails: { status: true, dateOfLeaving, reasonForLeaving: "RES" } as const,
});

type Case = [name: string, facts: PayrollCreateRow, gross: number, ...warnings: RegExp[]];
const cases: Case[] = [
  ["a salary", staff, 3000],
  ["hours", hourly, 2400],
  ["a second job", { ...staff, taxCode: "BR", fixedSalary: 9600 }, 800],
  ["a director", { ...staff, jobTitle: "Director", director: { code: "AN" } }, 3000],
  ["a starter", payFacts({ dateStarted: "2026-10-19" }), 3000, /^Started on 19\/10/u],
  ["a leaver", { ...staff, ...left("2026-10-16") }, 3000, /^Left on 16\/10/u, /holiday/u],
  // 2 of 23 working days at £24.65 in place of the salary.
  ["sickness", { ...staff, ...sickOn("2026-10-12", "2026-10-13") }, 2788.43],
  // September's salary was for 21 working days.
  [
    "sickness after the last payday",
    { ...staff, ...sickOn("2026-10-01", "2026-10-02") },
    2763.59,
    /^SSP for 01\/10–02\/10 is paid now/u,
  ],
  [
    "sickness of somebody paid by the hour",
    { ...hourly, ...sickOn("2026-10-12", "2026-10-13") },
    2449.3,
    /hours are paid beside the sick pay/u,
  ],
  // 25 days of SMP, and 4 of 23 working days.
  ["maternity leave", { ...staff, statutoryMaternityPay: leaveFrom("2026-10-12", 39) }, 2747.03],
  [
    "maternity leave from a day whose salary was paid",
    { ...staff, statutoryMaternityPay: leaveFrom("2026-10-01", 39) },
    3204.42,
    /^Statutory Maternity Pay for 01\/10–05\/10 is paid now/u,
  ],
  [
    "paternity leave",
    {
      ...staff,
      statutoryPaternityPay: leaveFrom("2026-10-12", 2),
    },
    3388.64,
    /^SPP is added on top/u,
  ],
];

test.each(cases)("%s", (_name, facts, gross, ...warnings) => {
  const payment = workedPayment(facts, OCTOBER);
  expect(payment.refusal).toBeNull();
  expect(payment.summary?.grossSalaryForTax).toBe(gross);
  expect(warningTexts(payment)).toEqual(warnings.map((text) => expect.stringMatching(text)));
});
