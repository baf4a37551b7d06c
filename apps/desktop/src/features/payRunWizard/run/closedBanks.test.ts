import type { PayrollCreateRow } from "@quorvex/contracts/payrollCreateRow";
import type { Day } from "@quorvex/contracts/payPeriod";
import { paidBefore, payFacts } from "@quorvex/rules/test/payFacts";
import { expect, test } from "vitest";
import { asSent } from "../../../../test/wizardPayments.ts";
import { payByBefore } from "./closedBanks.ts";

const paidOn = (payrollType: PayrollCreateRow["payrollType"], ...paydays: Day[]) =>
  asSent(
    paydays.reduce((paid, payday) => paidBefore(paid, [payday, 500]), payFacts({ payrollType })),
  );

const SATURDAYS = paidOn("W1", "2026-11-07", "2026-11-14", "2026-11-21");
const FRIDAYS = paidOn("W1", "2026-12-11", "2026-12-18");
const MONTHLY = paidOn("M1", "2026-09-28", "2026-10-28");
/** Sundays, both of them. */
const IN_SPRING = paidOn("M1", "2027-01-28", "2027-02-28");

test.each([
  ["each Saturday", [SATURDAYS], "2026-11-28", null],
  ["the second Saturday", [paidOn("W1", "2026-11-21")], "2026-11-28", "2026-11-27"],
  ["Christmas Day, after Fridays", [FRIDAYS], "2026-12-25", "2026-12-24"],
  ["the 28th, a Saturday", [MONTHLY], "2026-11-28", "2026-11-27"],
  ["the 28th, a Sunday once more", [IN_SPRING], "2027-03-28", "2027-03-25"],
  ["a manager who is paid by bank", [SATURDAYS, MONTHLY], "2026-11-28", "2026-11-27"],
  ["a working day", [MONTHLY], "2026-11-27", null],
] as const)("a payday without banks is named unless that is no news: %s", (...row) => {
  const [_case, staff, payday, payBy] = row;
  expect(payByBefore(staff, [], payday, payday.replace(/..$/u, "01"))).toBe(payBy);
  expect(payByBefore([], staff, payday, payday.replace(/..$/u, "01"))).toBe(payBy);
});
