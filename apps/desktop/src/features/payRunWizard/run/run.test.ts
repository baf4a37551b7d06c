import type { HourLine } from "@quorvex/contracts/hourLine";
import type { PayrollCreateRow } from "@quorvex/contracts/payrollCreateRow";
import { periodRange } from "@quorvex/rules/calendar/payPeriods";
import { config } from "@quorvex/rules/taxYear/taxYearConfig";
import { paidBefore, payFacts } from "@quorvex/rules/test/payFacts";
import { describe, expect, test } from "vitest";
import { overpayWarning } from "../details/overpayWarning.ts";
import { dayPeriodText } from "../periodText.ts";
import { rowWarnings } from "../review/rowWarnings.ts";
import { runTotals } from "../review/runTotals.ts";
import { lateReportingText } from "../review/submissionTexts.ts";
import { statutoryMenuBlock } from "../statutory/statutoryView.ts";
import { maternityTopUp } from "../statutory/topUp.ts";
import { createRefusalOf, sendOutcomeOf } from "../submit/submitOutcome.ts";
import { texts } from "../texts.ts";
import { coverageOfRow, followCoverage, withPeriodsCovered } from "./coverage.ts";
import { entryOf } from "./entry.ts";
import { hoursByWeekOf, typeWeek } from "./hoursByWeek.ts";
import { changedRow, type Facts, newRow, type RunRow, withImported, withLines } from "./runRow.ts";
import { candidateOf, toggleSelectAll } from "./selection.ts";
import { workRow } from "./workRow.ts";

const PAYDAY = "2026-10-26";
const t = texts.en;

/** As the API sends it. */
const asSent = (facts: PayrollCreateRow) => JSON.parse(JSON.stringify(facts)) as Facts;
const factsWith = (change: Partial<PayrollCreateRow> = {}) =>
  asSent(payFacts({ salaryType: "fixed", fixedSalary: 36_000, ...change }));
const HOURLY = factsWith({ salaryType: "hourly", hourlyPrice: 14, hoursTotal: 160 });

function worked(facts: Facts, change: Partial<RunRow> = {}, paymentDate = PAYDAY) {
  const basis = {
    factsById: new Map([[facts._id, facts]]),
    paymentDate,
    rates: config,
    today: PAYDAY,
    t,
  };
  return workRow({ ...newRow(facts, paymentDate), ...change }, basis);
}

test("select all stops at the run limit, counting ticks outside the list", () => {
  const all = Array.from({ length: 1002 }, (_, index) =>
    candidateOf({ ...HOURLY, _id: `e${index}` }, PAYDAY),
  );
  const first = toggleSelectAll(all, all.slice(0, 999), new Map());
  expect([first.ticks.size, first.isOverLimit]).toEqual([999, false]);
  const second = toggleSelectAll(all, all.slice(999), first.ticks);
  expect([second.ticks.size, second.isOverLimit]).toEqual([1000, true]);
  expect(toggleSelectAll(all, all.slice(0, 10), second.ticks).ticks.size).toBe(990);
});

test("a payday moved into a paid period refuses the row, and the totals say so", () => {
  const facts = asSent(paidBefore(payFacts({ fixedSalary: 36_000 }), ["2026-09-28", 3000]));
  const [sound, moved] = [worked(facts), worked(facts, {}, "2026-09-30")];
  expect(moved.refusal?.text).toMatch(/this period/u);
  expect(runTotals([sound.summary, moved.summary])).toMatchObject({ gross: 3000, refused: 1 });
});

test("the salary follows the missed periods and the payday, unless it was typed", () => {
  const facts = asSent(paidBefore(payFacts({ fixedSalary: 24_000 }), ["2026-07-28", 2000]));
  const row = newRow(facts, PAYDAY);
  expect(rowWarnings(worked(facts), t)).toEqual([
    "Not paid for 06/08–05/10. If that is owed, add it to this payment or pay it separately.",
  ]);
  const unpaidInMarch = asSent(paidBefore(payFacts(), ["2026-02-27", 3000]));
  expect(rowWarnings(worked(unpaidInMarch, {}, "2026-04-28"), t)).toEqual([
    "1 period of last tax year wasn't paid.",
  ]);
  const withMissed = withPeriodsCovered(row, facts, 3);
  expect(worked(facts, withMissed).summary?.grossSalaryForTax).toBe(6000);
  expect(rowWarnings(worked(facts, withMissed), t)).toEqual([]);
  expect(followCoverage(withMissed, facts, "2026-09-28")).toMatchObject({
    periodsCovered: 2,
    salary: 4000,
  });
  expect(withPeriodsCovered({ ...row, salary: 2100 }, facts, 3).salary).toBe(2100);
});

test("a period that a rejected run has paid isn't offered as missed, and the warning stays to the end", () => {
  const range = periodRange("2026-09-28", "M1");
  const facts: Facts = {
    ...asSent(paidBefore(payFacts(), ["2026-08-28", 3000])),
    rejectedPayments: [{ paymentDate: "2026-09-28", range }],
  };
  const row = newRow(facts, PAYDAY);
  expect(coverageOfRow(row, facts, PAYDAY)).toMatchObject({
    missed: [range],
    allowMulti: false,
    reason: "rejected",
  });
  expect(rowWarnings(worked(facts), t)).toEqual([expect.stringMatching(/rejected.*28\/09\/2026/u)]);
  // A new run for the same period replaces the rejected one. On another payday the money could be paid twice.
  expect(rowWarnings(worked(facts, {}, "2026-09-28"), t)).toEqual([]);
  expect(rowWarnings(worked(facts, {}, "2026-09-30"), t)).toEqual([
    expect.stringMatching(/this one replaces it/u),
  ]);
});

test("a first or last payment warns while it pays a whole period for a part of it", () => {
  const starter = factsWith({ dateStarted: "2026-10-15" });
  const leaver = factsWith({
    leavingDetails: { status: true, dateOfLeaving: "2026-10-16", reasonForLeaving: "RES" },
  });
  expect(overpayWarning(worked(starter), t)).toMatch(/^Started on 15/u);
  expect(overpayWarning(worked(leaver), t)).toMatch(/^Left on 16/u);
  const sound = [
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
    const warned = rowWarnings(payment, t).some((text) => text.startsWith("Already paid on"));
    expect(warned).toBe(warns);
  },
);

const NO_IMPORTED = { overtimePay: 0, holidayPay: 0, bonus: 0, commission: 0 };

test("an extra payment starts empty and takes no imported hours", () => {
  const row = newRow(HOURLY, PAYDAY, true);
  const hourLines = [{ kind: "normal" as const, hours: 10, rate: 14, amount: 140 }];
  const additions = NO_IMPORTED;
  expect(
    withImported(row, { employeeId: row.id, hourLines, additions, timesheetImportId: "i" }),
  ).toBe(row);
  expect(JSON.stringify(entryOf(row, PAYDAY, null, PAYDAY).salaryDetails)).toBe(
    '{"salaryType":"hourly","hourlyPrice":14}',
  );
});

test("lines at two rates pay their own totals", () => {
  const row = withLines(newRow(HOURLY, PAYDAY), [
    { kind: "normal", hours: 10, rate: 14, amount: 140 },
    { kind: "normal", hours: 5, rate: 20, amount: 100 },
    { kind: "bonus", amount: 30 },
  ]);
  expect(worked(HOURLY, row).summary).toMatchObject({ basicPay: 240, grossSalaryForTax: 270 });
});

test("newly imported hours replace everything that earlier ones paid, but no typed item", () => {
  const importing = (row: RunRow, timesheetImportId: string, hourLines: HourLine[]) =>
    withImported(row, { employeeId: row.id, hourLines, additions: NO_IMPORTED, timesheetImportId });
  const normal = { kind: "normal", hours: 10, rate: 14, amount: 140 } as const;
  const overtime = { kind: "overtime", hours: 2, rate: 14, multiplier: 1.5, amount: 42 } as const;
  const first = importing({ ...newRow(HOURLY, PAYDAY), bonus: 5 }, "file", [normal, overtime]);
  expect(first).toMatchObject({ overtimePay: 42, bonus: 5 });
  const second = importing({ ...first, linesEdited: true }, "phone", [normal]);
  expect(second).toMatchObject({ overtimePay: null, bonus: 5, linesEdited: undefined });
});

test("overtime hours belong to the amount that they were typed for", () => {
  const typed = { ...newRow(HOURLY, PAYDAY), overtimePay: 90, overtimeHours: 6.5 };
  expect(changedRow(typed, { overtimePay: 95 }).overtimeHours).toBe(6.5);
  const removed = changedRow(typed, { overtimePay: null });
  expect(changedRow(removed, { overtimePay: 1250 }).overtimeHours).toBeNull();
});

test("a typed split of the hours stays until the pay period changes", () => {
  const { row, split } = worked(HOURLY);
  const typed = { ...row, ...(split && typeWeek(row, split, 0, "0")) };
  expect(split?.mismatch).toBeNull();
  expect(hoursByWeekOf(typed, HOURLY, PAYDAY)?.mismatch?.hours).toBe(16_000);
  expect(hoursByWeekOf(typed, HOURLY, "2026-11-26")).toMatchObject({
    isEdited: false,
    mismatch: null,
  });
});

test.for([
  ["37,5", 3750],
  ["7.25", 725],
  ["15.000", 0],
  ["abc", 0],
] as const)("%j in a week's box counts as %i hundredths of an hour", ([text, centi]) => {
  const { row, split } = worked(HOURLY);
  const typed = split && typeWeek(row, split, 0, text);
  expect(typed?.hoursByWeek?.[0]?.centi).toBe(centi);
  expect(typed?.hoursByWeekTyped).toEqual({ 0: text });
});

describe("statutory pay", () => {
  const awe = {
    num: 69_231,
    den: 1,
    pounds: 692.31,
    method: "manual",
    relevantStart: null,
    relevantEnd: null,
    earningsPence: null,
  } as const;
  const onLeave = factsWith({
    statutoryMaternityPay: {
      status: true,
      startDate: "2026-10-26",
      totalWeeks: 39,
      relevantDate: "2026-11-20",
      awe,
    },
  });

  test("the full maternity top-up restores the usual pay and no more", () => {
    const offer = maternityTopUp(worked(onLeave), PAYDAY);
    const maternity = offer.status === "sum" ? offer.full / 100 : null;
    expect(worked(onLeave, { maternity }).summary?.grossSalaryForTax).toBe(3000);
  });

  test("a row warns while it holds basic pay that may not be owed", () => {
    const paternity = factsWith({
      statutoryPaternityPay: {
        status: true,
        startDate: "2026-10-12",
        totalWeeks: 2,
        relevantDate: "2026-10-10",
        awe,
      },
    });
    const afterLeaving = (change: Partial<RunRow>) => {
      const payment = worked(factsWith(), change);
      return { ...payment, row: { ...payment.row, pal: { type: "irregular" as const } } };
    };
    expect(overpayWarning(worked(paternity), t)).toMatch(/^SPP is added on top/u);
    expect(overpayWarning(afterLeaving({}), t)).toMatch(/has left/u);
    const sound = [
      worked(factsWith()),
      worked(onLeave),
      worked(paternity, { salary: 0 }),
      afterLeaving({ salary: 0, bonus: 300 }),
    ];
    expect(sound.map((payment) => [payment.refusal, overpayWarning(payment, t)])).toEqual(
      sound.map(() => [null, null]),
    );
  });

  test("a row warns of sickness that runs into a leave paid in the same run", () => {
    const sickUntil = (end: string) =>
      factsWith({
        ...onLeave,
        statutorySickPay: {
          absences: [{ start: "2026-10-05", end, awe, pattern: [1, 2, 3, 4, 5] }],
        },
      });
    expect(overpayWarning(worked(sickUntil("2026-10-25")), t)).toBeNull();
    expect(overpayWarning(worked(sickUntil("2026-10-26")), t)).toMatch(/began on 26/u);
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
  });
});

test.each([
  [{ statusCode: 409, data: { submissionStatus: "submitting" } }, "sent"],
  [{ statusCode: 409 }, "sent"],
  [{ statusCode: 409, data: { submissionStatus: "draft" } }, "refused"],
  [{ statusCode: 409, code: "BATCH_CORRECTION_WAITS" }, "refused"],
  [{ statusCode: 503, code: "SUBMIT_QUEUE_UNAVAILABLE" }, "retry"],
  [{ statusCode: 0, code: "TIMEOUT" }, "retry"],
])("handing over the FPS fails with %j: %s", (failure, outcome) => {
  expect(sendOutcomeOf(failure)).toBe(outcome);
});

test.for([
  ["2026-10-26", ["G"], "On time"],
  ["2026-10-25", ["G"], "Ann: G – Reasonable excuse"],
  ["2026-10-25", ["G", "G"], "Everybody: G – Reasonable excuse"],
  ["2026-10-25", ["G", ""], "Ann: G – Reasonable excuse"],
  ["2026-10-25", ["", ""], "Late, with no reason given"],
] as const)("late reporting of a run paid on %s for %j", ([paymentDate, reasons, text]) => {
  const payrollDetails = reasons.map((lateReason, index) => {
    const name = ["Ann", "Ben"][index] ?? "";
    return { id: name, name, lateReason, summary: null, payFreq: "M1" };
  });
  expect(lateReportingText({ payrollDetails, paymentDate, finalChoice: "none" }, PAYDAY, t)).toBe(
    text,
  );
});

test("a create without an answer leads to the Payroll page, and a refusal names the employee", () => {
  expect(createRefusalOf({ statusCode: 0, code: "TIMEOUT", message: "" }, t)).toMatchObject({
    isUncertain: true,
    leadsToPayroll: true,
  });
  const refusal = {
    statusCode: 409,
    code: "X",
    message: "Olmaz. / Not allowed.",
    details: { employee: "Ada Low" },
  };
  expect(createRefusalOf(refusal, t)).toMatchObject({
    error: "Ada Low: Not allowed.",
    leadsToPayroll: false,
  });
});

test.each([
  ["2026-10-01", "M3", 1, /^Months 4–6 · quarterly · /u],
  [PAYDAY, "W1", 3, /^Weeks 28–30 · \d/u],
])("the period of %s at %s", (day, freq, covered, text) => {
  expect(dayPeriodText(day, freq, "en", covered)).toMatch(text);
});
