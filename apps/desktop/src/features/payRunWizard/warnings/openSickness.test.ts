import type { PayrollCreateRow } from "@quorvex/contracts/payrollCreateRow";
import type { Day } from "@quorvex/contracts/payPeriod";
import { paidBefore, payFacts, recentPayrollOf } from "@quorvex/rules/test/payFacts";
import { expect, test } from "vitest";
import { leaveFrom, sickOn, warningTexts, workedPayment } from "../../../../test/wizardPayments.ts";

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
  // Late sick pay, after an employment that ended in the last pay period.
  const gone = { ...leaver, ...sickOn("2026-11-02", null) } as PayrollCreateRow;
  gone.leavingDetails = {
    ...leavingDetails,
    dateOfLeaving: "2026-11-04",
  } as typeof gone.leavingDetails;
  const texts = warningsOf(gone, "2026-11-27").join();
  expect(texts).toMatch(/SSP for 02\/11–04\/11 is paid now/u);
  expect(texts).not.toMatch(/assumes/u);
  const mother = {
    ...october,
    ...sickOn("2026-11-23", null),
    statutoryMaternityPay: leaveFrom("2026-12-01", 39),
  };
  expect(warningsOf(mother, "2026-11-27").join()).toMatch(/assumes it until 30\/11\/2026/u);
});

test("somebody who came back earlier is owed the salary for those days, less their SSP, once", () => {
  const closed = { ...paidWhileSick(), ...sickOn("2026-11-23", "2026-11-25") };
  // 7 of 21 working days of 3,000, and 7 days at 24.65.
  expect(warningsOf(closed, "2026-12-31")).toEqual([
    expect.stringMatching(
      /^The days 26\/11–04\/12 were paid as sickness, but .* £827\.45 is still owed/u,
    ),
  ]);
  expect(warningsOf(paidBefore(closed, ["2026-12-31", 3000]), "2027-01-29")).toEqual([]);
});

test("without any absence on the record, the days may still have been sick days", () => {
  const deleted = { ...paidWhileSick(), statutorySickPay: undefined };
  // 10 of 21 working days of 3,000, and 10 days at 24.65.
  expect(warningsOf(deleted, "2026-12-31")).toEqual([
    expect.stringMatching(/^The days 23\/11–04\/12 .* If they were worked, £1,182\.07 is still/u),
  ]);
});

test.each([
  // 7 of 21 working days of 160 hours at 14.00 are 746.67, and 7 days at 24.65 are 172.55.
  ["reduced", { workingHours: 83.81, hoursBeforeReduce: 160 }, /: add it/u, "£574.12"],
  ["usual", {}, /hours were paid too: .* take their SSP/u, "£172.55"],
  ["typed", { workingHours: 90 }, /add the pay that was left out/u, "£172.55"],
])("whoever came back earlier and had %s hours is owed the rest", (_case, typed, text, amount) => {
  const hourly = payFacts({ salaryType: "hourly", hourlyPrice: 14, hoursTotal: 160 });
  const { payment } = workedPayment(
    { ...hourly, ...sickOn("2026-11-23", null) },
    "2026-11-27",
    typed,
  );
  const recentPayrolls = payment ? [recentPayrollOf(payment)] : [];
  const back = { ...hourly, ...sickOn("2026-11-23", "2026-11-25"), recentPayrolls };
  const [warning, ...others] = warningsOf(back, "2026-12-31");
  expect(warning).toMatch(text);
  expect(warning).toContain(amount);
  expect(others).toEqual([]);
});

test.each([
  // 4 days at 24.65.
  ["a salary", {}, {}, /^Left on 30\/11\/2026, but .* £98\.60 was paid/u],
  [
    "typed hours",
    { salaryType: "hourly", hourlyPrice: 14, hoursTotal: 160 },
    { workingHours: 90 },
    /^SSP of £98\.60 was paid for 01\/12–04\/12, after the leaving/u,
  ],
] as const)("whoever left while sick is owed nothing for later days: %s", (...row) => {
  const [_case, record, typed, text] = row;
  const facts = payFacts(record);
  const sick = { ...facts, ...sickOn("2026-11-23", null) };
  const { payment } = workedPayment(sick, "2026-11-27", typed);
  const leaver = {
    ...facts,
    ...sickOn("2026-11-23", "2026-11-30"),
    recentPayrolls: payment ? [recentPayrollOf(payment)] : [],
    leavingDetails: { status: true, dateOfLeaving: "2026-11-30", reasonForLeaving: "RES" },
  } as PayrollCreateRow;
  const warnings = warningsOf(leaver, "2026-12-31");
  expect(warnings).toContainEqual(expect.stringMatching(text));
  expect(warnings.join()).not.toMatch(/paid as sickness/u);
});

test("sick pay that was a part of the salary leaves nothing to settle", () => {
  const onCompanyPay = (end: Day | null) => {
    const { statutorySickPay } = sickOn("2026-11-23", end);
    const absences = statutorySickPay.absences.map((one) => ({ ...one, payMode: "company" }));
    return { statutorySickPay: { ...statutorySickPay, absences } } as Partial<PayrollCreateRow>;
  };
  const paid = paidBefore({ ...payFacts(), ...onCompanyPay(null) }, ["2026-11-27", 3000]);
  expect(warningsOf({ ...paid, ...onCompanyPay("2026-11-25") }, "2026-12-31")).toEqual([]);
});

test("sick days that are days of a leave now are owed nothing, and their SSP comes off", () => {
  const onLeave = (end: Day | null, type: "statutoryMaternityPay" | "statutoryPaternityPay") =>
    warningsOf(
      { ...paidWhileSick({ [type]: undefined }), ...sickOn("2026-11-23", end), [type]: leave },
      "2026-12-28",
    );
  const leave = leaveFrom("2026-11-30", 2);
  // 5 days at 24.65.
  const sickPay = expect.stringMatching(/^SSP of £123\.25 was paid for 30\/11–04\/12/u);
  expect(onLeave("2026-11-29", "statutoryMaternityPay")).toEqual([sickPay]);
  expect(onLeave("2026-11-29", "statutoryPaternityPay")).toContainEqual(sickPay);
  expect(onLeave(null, "statutoryMaternityPay").join()).toMatch(/about £123\.25 was already paid/u);
  // The SSP of days after a leaving is in the amount for those days.
  const leavingDetails = { status: true, dateOfLeaving: "2026-12-02", reasonForLeaving: "RES" };
  const mother = {
    ...paidWhileSick(),
    ...sickOn("2026-11-23", "2026-11-29"),
    statutoryMaternityPay: leave,
    leavingDetails,
  } as PayrollCreateRow;
  expect(warningsOf(mother, "2026-12-28").filter((text) => text.includes("was paid for"))).toEqual([
    expect.stringMatching(/£49\.30 was paid for the days after leaving/u),
    expect.stringMatching(/^SSP of £73\.95 was paid for 30\/11–02\/12/u),
  ]);
  // A leave that was switched off keeps its dates.
  const off = { ...leave, status: false };
  const back = { ...paidWhileSick(), ...sickOn("2026-11-23", "2026-11-29") };
  expect(warningsOf({ ...back, statutoryAdoptionPay: off }, "2026-12-28")).toEqual([
    expect.stringMatching(/^The days 30\/11–04\/12 .* £591\.03 is still owed/u),
  ]);
});
