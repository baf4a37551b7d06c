import type { Day } from "@quorvex/contracts/payPeriod";
import { payFacts, recentPayrollOf } from "@quorvex/rules/test/payFacts";
import { expect, test } from "vitest";
import { warningTexts, workedPayment } from "../../../../test/wizardPayments.ts";

const facts = payFacts({ taxCode: "1257L" });

const EARLY = [expect.stringMatching(/was 1257L .* paydays from 06\/04\/2027/u)];

test.each<[last: Day, payday: Day, code: string, expected: unknown[]]>([
  ["2027-02-26", "2027-03-26", "1100L", EARLY],
  ["2027-02-26", "2027-03-26", "1257L", []],
  // The first payday for which a P9 notice is meant, and a change in the middle of a year.
  ["2027-03-26", "2027-04-28", "1100L", []],
  ["2026-09-28", "2026-10-28", "1100L", []],
])("a code that may be next year's is named: paid on %s, then on %s with %s", (...row) => {
  const [last, payday, taxCode, expected] = row;
  const { payment } = workedPayment(facts, last);
  const recentPayrolls = payment ? [recentPayrollOf(payment)] : [];
  const now = workedPayment({ ...facts, taxCode, recentPayrolls }, payday);
  expect(warningTexts(now)).toEqual(expected);
});
