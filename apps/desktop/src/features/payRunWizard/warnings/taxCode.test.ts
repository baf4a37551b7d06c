import type { Day } from "@quorvex/contracts/payPeriod";
import { payFacts, recentPayrollOf } from "@quorvex/rules/test/payFacts";
import { expect, test } from "vitest";
import { warningTexts, workedPayment } from "../../../../test/wizardPayments.ts";

const facts = payFacts({ taxCode: "1257L" });

test.each<[last: Day, payday: Day, code: string, isNamed: boolean]>([
  ["2027-02-26", "2027-03-26", "1100L", true],
  ["2027-02-26", "2027-03-26", "1257L", false],
  // The first payday for which a P9 notice is meant, and a change in the middle of a year.
  ["2027-03-26", "2027-04-28", "1100L", false],
  ["2026-09-28", "2026-10-28", "1100L", false],
])("last paid on %s, and now on %s with %s: named as an early code: %s", (...row) => {
  const [last, payday, taxCode, isNamed] = row;
  const { payment } = workedPayment(facts, last);
  const recentPayrolls = payment ? [recentPayrollOf(payment)] : [];
  const texts = warningTexts(workedPayment({ ...facts, taxCode, recentPayrolls }, payday));
  expect(texts).toEqual(
    isNamed ? [expect.stringMatching(/was 1257L .* paydays from 06\/04\/2027/u)] : [],
  );
});
