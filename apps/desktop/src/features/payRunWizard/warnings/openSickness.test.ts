import type { PayrollCreateRow } from "@quorvex/contracts/payrollCreateRow";
import type { Day } from "@quorvex/contracts/payPeriod";
import { paidBefore, payFacts } from "@quorvex/rules/test/payFacts";
import { expect, test } from "vitest";
import { sickOn, warningTexts, workedPayment } from "../../../../test/wizardPayments.ts";

const warningsOf = (facts: PayrollCreateRow, payday: Day) =>
  warningTexts(workedPayment(facts, payday));

/** Paid on 27 November for the period up to 5 December. */
const paidWhileSick = (change: Partial<PayrollCreateRow> = {}) => {
  const october = paidBefore(payFacts(change), ["2026-10-30", 3000]);
  return paidBefore({ ...october, ...sickOn("2026-11-23", null) }, ["2026-11-27", 3000]);
};

test("the review says how long it takes an open sickness to last", () => {
  const october = paidBefore(payFacts(), ["2026-10-30", 3000]);
  expect(warningsOf({ ...october, ...sickOn("2026-11-23", null) }, "2026-11-27")).toEqual([
    expect.stringMatching(/assumes it until 05\/12\/2026/u),
  ]);
  expect(warningsOf({ ...october, ...sickOn("2026-11-23", "2026-11-25") }, "2026-11-27")).toEqual(
    [],
  );
  const leavingDetails = { status: true, dateOfLeaving: "2026-11-30", reasonForLeaving: "RES" };
  const leaver = { ...october, ...sickOn("2026-11-23", null), leavingDetails } as PayrollCreateRow;
  expect(warningsOf(leaver, "2026-11-27").join()).toMatch(/assumes it until 30\/11\/2026/u);
});

test("somebody who came back earlier is owed the salary for those days, less their SSP, once", () => {
  const closed = { ...paidWhileSick(), ...sickOn("2026-11-23", "2026-11-25") };
  // 7 of 21 working days of 3,000, and 7 days at 24.65.
  expect(warningsOf(closed, "2026-12-31")).toEqual([
    expect.stringMatching(
      /^The days 26\/11–04\/12 were paid as sickness, but .* £827\.45 of salary/u,
    ),
  ]);
  expect(warningsOf(paidBefore(closed, ["2026-12-31", 3000]), "2027-01-29")).toEqual([]);
});

test("without any absence on the record only the sick pay is named", () => {
  const deleted = { ...paidWhileSick(), statutorySickPay: undefined };
  // 10 days at 24.65.
  expect(warningsOf(deleted, "2026-12-31")).toEqual([
    expect.stringMatching(/^The days 23\/11–04\/12 .* If they were worked, .* SSP of £246\.50/u),
  ]);
});
