import type { PayrollCreateRow } from "@quorvex/contracts/payrollCreateRow";
import type { Day } from "@quorvex/contracts/payPeriod";
import { paidBefore, payFacts, recentPayrollOf } from "@quorvex/rules/test/payFacts";
import { expect, test } from "vitest";
import {
  asSent,
  leaveFrom,
  sickOn,
  warningTexts,
  workedPayment,
} from "../../../../test/wizardPayments.ts";
import type { Facts, RunRow } from "../payment/runRow.ts";
import { texts } from "../texts.ts";
import { overpayWarnings } from "./overpay.ts";

const PAYDAY = "2026-10-26";
const t = texts.en;
const factsWith = (change: Partial<PayrollCreateRow> = {}) =>
  asSent(payFacts({ salaryType: "fixed", fixedSalary: 36_000, ...change }));
const worked = (facts: Facts, typed: Partial<RunRow> = {}, payday: Day = PAYDAY) =>
  workedPayment(facts, payday, typed);
const overpayWarning = overpayWarnings.overpay.textOf;

test("a first or last payment warns while it pays a whole period for a part of it", () => {
  const starter = factsWith({ dateStarted: "2026-10-15" });
  const leaver = factsWith({
    leavingDetails: { status: true, dateOfLeaving: "2026-10-16", reasonForLeaving: "RES" },
  });
  expect(overpayWarning(worked(starter), t)).toMatch(/^Started on 15/u);
  expect(overpayWarning(worked(leaver), t)).toMatch(/^Left on 16/u);
  const leftOn = (dateOfLeaving: Day, payrollType: "W1" | "M1") =>
    factsWith({
      payrollType,
      leavingDetails: { status: true, dateOfLeaving, reasonForLeaving: "RES" },
    });
  expect(overpayWarning(worked(leftOn("2026-10-02", "M1")), t)).toMatch(/^Left on 02.* before/u);
  expect(overpayWarning(worked(leftOn("2026-10-22", "W1"), {}, "2026-10-23"), t)).toMatch(/^Left/u);
  // Week 53 of that year was the Sunday alone.
  const sunday = worked(leftOn("2026-04-03", "W1"), {}, "2026-04-05");
  expect(overpayWarning(sunday, t)).toMatch(/^Left on 03.* before/u);
  const sound = [
    // The last day of a week is a Friday.
    worked(leftOn("2026-10-23", "W1"), {}, "2026-10-23"),
    worked(starter, { salary: 1500 }),
    worked(leaver, { salary: 1500 }),
    worked(starter, {}, "2026-11-26"),
    worked(factsWith({ dateStarted: "2026-10-01" })),
  ];
  expect(sound.map((payment) => [payment.refusal, overpayWarning(payment, t)])).toEqual(
    sound.map(() => [null, null]),
  );
});

test.each([
  ["M1", "2026-09-28", "2026-10-09", true],
  ["M1", "2026-09-28", "2026-10-16", true],
  ["M1", "2026-09-28", "2026-10-23", true],
  // The payday before a weekend or a bank holiday, and the last Friday of a shorter month.
  ["M1", "2026-09-28", "2026-10-26", false],
  ["M1", "2026-07-31", "2026-08-28", false],
  ["M3", "2026-06-30", "2026-08-31", true],
  ["M3", "2026-06-30", "2026-09-30", false],
  ["W2", "2026-10-02", "2026-10-09", true],
  ["W1", "2026-10-02", "2026-10-08", false],
] as const)(
  "%s pay, last paid on %s and now on %s: warns of a payday that isn't theirs: %s",
  (payrollType, last, payday, warns) => {
    const facts = asSent(paidBefore(payFacts({ payrollType }), [last, 1000]));
    const payment = worked(facts, {}, payday);
    expect(payment.refusal).toBeNull();
    const warned = warningTexts(payment, t).some((text) => text.startsWith("Already paid on"));
    expect(warned).toBe(warns);
  },
);

const HOURLY = { salaryType: "hourly", hourlyPrice: 15, hoursTotal: 147 } as const;
const MOTHER = { statutoryMaternityPay: leaveFrom("2026-11-09", 39) };

// November's period has 21 working days, and the last of them is after the leaving.
test.each<[string, Partial<PayrollCreateRow>, Partial<RunRow>, RegExp]>([
  ["the usual hours", HOURLY, {}, /£105\.00 was paid/u],
  ["fewer typed hours", HOURLY, { workingHours: 126 }, /^nothing$/u],
  ["more typed hours", HOURLY, { workingHours: 160 }, /If the salary or hours entered there inc/u],
  ["a typed rate", HOURLY, { hourlyPrice: 30 }, /£210\.00 was paid/u],
  [
    "hours that were reduced for two sick days",
    { ...HOURLY, ...sickOn("2026-11-18", "2026-11-19") },
    { workingHours: 133, hoursBeforeReduce: 147 },
    /£105\.00 was paid/u,
  ],
  [
    "hours that were reduced to none for an earlier sickness",
    { ...HOURLY, ...sickOn("2026-10-01", "2026-11-05") },
    { workingHours: 0, hoursBeforeReduce: 147 },
    /£105\.00 was paid/u,
  ],
  [
    "hours that were reduced for sickness to the end",
    { ...HOURLY, ...sickOn("2026-11-30", null) },
    { workingHours: 112, hoursBeforeReduce: 147 },
    /£24\.65 was paid/u,
  ],
  [
    "the usual hours beside sickness to the end",
    { ...HOURLY, ...sickOn("2026-11-30", null) },
    {},
    /£129\.65 was paid/u,
  ],
  ["a salary", {}, {}, /£142\.86 was paid/u],
  ["a salary with sickness to the end", sickOn("2026-11-30", null), {}, /£24\.65 was paid/u],
  ["maternity pay", MOTHER, {}, /^nothing$/u],
])("what a leaving that is entered late says after %s", (_what, record, typed, text) => {
  const november = factsWith(record);
  const { payment } = worked(november, typed, "2026-11-27");
  const leaver = {
    ...november,
    recentPayrolls: payment ? [recentPayrollOf(payment)] : [],
    leavingDetails: { status: true, dateOfLeaving: "2026-12-03", reasonForLeaving: "RES" },
  };
  const december = worked(asSent(leaver as unknown as Facts), {}, "2026-12-28");
  expect(overpayWarnings.paidAfterLeaving.textOf(december, t) ?? "nothing").toMatch(text);
});

test("every payment after a leaving that is entered late is named", () => {
  const paid = paidBefore(payFacts(), ["2026-10-28", 3_000], ["2026-11-27", 3_000]);
  const leavingDetails = { status: true, dateOfLeaving: "2026-11-04", reasonForLeaving: "RES" };
  const december = worked({ ...asSent(paid), leavingDetails } as Facts, {}, "2026-12-28");
  // The last of October's 23 working days, and November.
  expect(overpayWarnings.paidAfterLeaving.textOf(december, t)).toMatch(/£3,130\.43 was paid/u);
});

test("hours reduced for late sick days are still too many for whoever left before the period", () => {
  const { payment } = worked(factsWith(HOURLY), {}, "2026-10-28");
  const leaver = {
    ...factsWith({ ...HOURLY, ...sickOn("2026-10-12", "2026-10-16") }),
    recentPayrolls: payment ? [recentPayrollOf(payment)] : [],
    leavingDetails: { status: true, dateOfLeaving: "2026-11-05", reasonForLeaving: "RES" },
  } as unknown as Facts;
  const textsAfter = (typed: Partial<RunRow>) => warningTexts(worked(leaver, typed, "2026-11-27"));
  expect(textsAfter({ workingHours: 115.04, hoursBeforeReduce: 147 })).toContainEqual(
    expect.stringMatching(/^Left on 05.* before/u),
  );
  expect(textsAfter({ workingHours: 0 })).toContainEqual(
    expect.stringMatching(/31\.96 more hours \(£479\.40\)/u),
  );
});

const onLeave = factsWith({ statutoryMaternityPay: leaveFrom("2026-10-26", 39) });

test("hours that were all taken off for sick days may still pay a leave", () => {
  const paternity = { ...HOURLY, statutoryPaternityPay: leaveFrom("2026-10-12", 2) };
  const reduced = worked(factsWith(paternity), { workingHours: 0, hoursBeforeReduce: 147 });
  expect(overpayWarning(reduced, t)).toMatch(/^SPP is added on top/u);
  expect(overpayWarning(worked(factsWith(paternity), { workingHours: 0 }), t)).toBeNull();
});

test("a row warns while it holds basic pay that may not be owed", () => {
  const paternity = factsWith({ statutoryPaternityPay: leaveFrom("2026-10-12", 2) });
  const afterLeaving = (change: Partial<RunRow>) => {
    const payment = worked(factsWith(), change);
    return { ...payment, row: { ...payment.row, pal: { type: "irregular" as const } } };
  };
  // 10 of October's 23 working days.
  expect(overpayWarning(worked(paternity), t)).toMatch(/^SPP .* 12\/10–23\/10, .* £1,304\.35/u);
  // It was entered after a payday: with 4 of September's 21 working days.
  const late = factsWith({ statutoryPaternityPay: leaveFrom("2026-09-30", 2) });
  const paid = asSent(paidBefore(payFacts(), ["2026-09-28", 3000]));
  expect(overpayWarning(worked({ ...late, recentPayrolls: paid.recentPayrolls }), t)).toMatch(
    /30\/09–13\/10, .* £1,354\.04/u,
  );
  expect(overpayWarning(worked(paternity, { salary: 2500 }), t)).toMatch(/^SPP .* lower them/u);
  // The whole leave lies in October, whose salary was paid as usual.
  const lastMonth = asSent(paidBefore(payFacts(), [PAYDAY, 3000]));
  const november = { ...paternity, recentPayrolls: lastMonth.recentPayrolls };
  expect(overpayWarning(worked(november, {}, "2026-11-27"), t)).toMatch(
    /12\/10–25\/10, .* £1,304\.35/u,
  );
  expect(overpayWarning(afterLeaving({}), t)).toMatch(/has left/u);
  // Nobody has paid the salary of the missed periods.
  const missed = factsWith({ statutoryPaternityPay: leaveFrom("2026-08-10", 2) });
  const july = asSent(paidBefore(payFacts(), ["2026-07-28", 3000]));
  const sound = [
    worked(factsWith()),
    worked({ ...missed, recentPayrolls: july.recentPayrolls }),
    worked(onLeave),
    worked(paternity, { salary: 0 }),
    // As the warning says.
    worked(paternity, { salary: 1695.65 }),
    afterLeaving({ salary: 0, bonus: 300 }),
  ];
  expect(sound.map((payment) => [payment.refusal, overpayWarning(payment, t)])).toEqual(
    sound.map(() => [null, null]),
  );
});

test("a row warns of sickness that runs into a leave paid on top of it", () => {
  const paternity = { statutoryPaternityPay: leaveFrom("2026-10-26", 2) };
  const sickUntil = (end: string, leave: Parameters<typeof factsWith>[0] = paternity) =>
    overpayWarning(worked(factsWith({ ...leave, ...sickOn("2026-10-05", end) })), t);
  expect(sickUntil("2026-10-25")).toMatch(/^SPP/u);
  expect(sickUntil("2026-10-26")).toMatch(/began on 26/u);
  // Maternity pay ends the sick pay.
  expect(sickUntil("2026-10-26", onLeave)).toBeNull();
});
