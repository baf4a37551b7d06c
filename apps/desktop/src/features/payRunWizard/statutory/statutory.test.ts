import type { PayrollCreateRow } from "@quorvex/contracts/payrollCreateRow";
import { periodRange } from "@quorvex/rules/calendar/payPeriods";
import { payFacts } from "@quorvex/rules/test/payFacts";
import { expect, test } from "vitest";
import { asSent, leaveFrom, workedPayment } from "../../../../test/wizardPayments.ts";
import { statutoryMenuBlock } from "./menuBlock.ts";
import { maternityTopUp } from "./topUp.ts";

const PAYDAY = "2026-10-26";
const factsWith = (change: Partial<PayrollCreateRow> = {}) =>
  asSent(payFacts({ salaryType: "fixed", fixedSalary: 36_000, ...change }));

const onLeave = factsWith({ statutoryMaternityPay: leaveFrom("2026-10-26", 39) });

test("the full maternity top-up restores the usual pay and no more", () => {
  const facts = { ...onLeave, fixedSalary: 60_000 };
  const offer = maternityTopUp(workedPayment(facts, PAYDAY), PAYDAY);
  const maternity = offer.status === "sum" ? offer.full / 100 : null;
  expect(maternity).toBeGreaterThan(0);
  expect(workedPayment(facts, PAYDAY, { maternity }).summary?.grossSalaryForTax).toBe(5000);
});

test("a running leave keeps the sick pay form shut until its weeks run out, but never its own", () => {
  const period = periodRange(PAYDAY, "M1");
  expect(statutoryMenuBlock(onLeave, "statutorySickPay", period)).toMatchObject({
    type: "statutoryMaternityPay",
    start: "2026-10-26",
  });
  expect(statutoryMenuBlock(onLeave, "statutoryMaternityPay", period)).toBeNull();
  const sick = factsWith({
    statutorySickPay: { absences: [{ start: "2026-10-12", end: null }] },
  });
  expect(statutoryMenuBlock(sick, "statutoryMaternityPay", period)).toBeNull();
  expect(
    statutoryMenuBlock(onLeave, "statutorySickPay", periodRange("2027-09-28", "M1")),
  ).toBeNull();
  const father = factsWith({ statutoryPaternityPay: leaveFrom("2026-10-19", 2) });
  expect(statutoryMenuBlock(father, "statutorySickPay", period)).toBeNull();
});
