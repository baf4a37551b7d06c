import { KEPT_PAYMENT_FIELDS, KEPT_PAYROLL_FIELDS } from "@quorvex/contracts/keptPayRun";
import type { PayrollCreateRow } from "@quorvex/contracts/payrollCreateRow";
import { importIdsOf } from "@quorvex/rules/hoursImport/cells/importIds";
import { config } from "@quorvex/rules/taxYear/taxYearConfig";
import { paidBefore, payFacts } from "@quorvex/rules/test/payFacts";
import { describe, expect, test } from "vitest";
import { afterPayday, asSent, sickOn, warningTexts } from "../../../../test/wizardPayments.ts";
import { texts } from "../texts.ts";
import { withAdvice } from "../payment/advice.ts";
import { typeWeek } from "../payment/hoursByWeek.ts";
import { finalChoiceOf, workedRowsOf } from "./newPayRun.ts";
import { hoursDropped, madeAgain, paydayMoved, rowsPrepared, type RunState } from "./runState.ts";
import { type KeptRun, rowsOfKept, selectionOfKept } from "./madeAgain.ts";
import { type Facts, newRow, type RunRow, withImported, withLines } from "../payment/runRow.ts";
import { type WorkedRow, workRow } from "../payment/workRow.ts";

const PAYDAY = "2026-10-30";
const IMPORT_ID = "import-1";
const t = texts.en;

const factsWith = (change: Partial<PayrollCreateRow> = {}) => asSent(payFacts(change));
const HOURLY_PAY = { salaryType: "hourly", hourlyPrice: 14, hoursTotal: 160 } as const;
const HOURLY = factsWith(HOURLY_PAY);
const SALARY = { salaryType: "fixed", fixedSalary: 25_200 } as const;
const ROLLED_UP = factsWith({ ...HOURLY_PAY, holidayBasis: "rolledUp" });
const LEAVER = factsWith({
  leavingDetails: { status: true, dateOfLeaving: "2026-11-10", reasonForLeaving: "RES" },
});
const LEFT = {
  leavingDetails: { status: true, dateOfLeaving: "2026-09-30", reasonForLeaving: "RES" },
  palInfo: {
    leavingDateReported: true,
    finalAccepted: true,
    leavingDate: "2026-09-30",
    finalPayDate: "2026-09-30",
  },
} as Partial<PayrollCreateRow>;
const LEAVE = {
  statutoryMaternityPay: {
    status: true,
    startDate: "2026-10-12",
    relevantDate: "2026-11-01",
    awe: { num: 600, den: 1, pounds: 600, eligible: true },
  } as never,
};
const MOTHER = factsWith(LEAVE);
/** September's leave pay was for the days until 4 October, too. */
const BACK = asSent(
  afterPayday(
    payFacts({
      statutoryMaternityPay: {
        ...(LEAVE.statutoryMaternityPay as object),
        startDate: "2026-06-01",
        relevantDate: "2026-06-21",
        endDate: "2026-10-04",
      },
    }),
    "2026-09-30",
  ),
);
const HOURLY_MOTHER = factsWith({
  ...LEAVE,
  salaryType: "hourly",
  hourlyPrice: 14,
  hoursTotal: 160,
});

function work(row: RunRow, facts: Facts): WorkedRow {
  const factsById = new Map([[facts._id, facts]]);
  return workRow(row, { factsById, paymentDate: PAYDAY, rates: config, today: PAYDAY, t });
}

const pick = (source: object, fields: readonly string[]) =>
  Object.fromEntries(Object.entries(source).filter(([field]) => fields.includes(field)));

/** What the server keeps of the payroll that the row makes. */
function keptRunOf({ row, payment }: WorkedRow): KeptRun {
  if (!payment) throw new Error("the payment is refused");
  const { payroll } = payment;
  const imports = importIdsOf(row).map((importId) => ({
    importId,
    fileName: `${importId}.csv`,
    isFromPhone: false,
  }));
  return JSON.parse(
    JSON.stringify({
      _id: "run-1",
      payDate: PAYDAY,
      finalSubmissionChoice: "none",
      createdAt: PAYDAY,
      imports,
      payments: [
        {
          ...pick(payroll, KEPT_PAYROLL_FIELDS),
          employeeId: row.id,
          name: row.name,
          payment: pick(payroll.payment, KEPT_PAYMENT_FIELDS),
          timesheetImportId: row.timesheetImportId,
        },
      ],
    }),
  ) as KeptRun;
}

const LINES = [
  { kind: "normal" as const, hours: 90, rate: 14, multiplier: 1, amount: 1260 },
  { kind: "overtime" as const, hours: 4, rate: 14, multiplier: 1.5, amount: 84 },
];
const HOLIDAY = {
  mode: "dates" as const,
  from: "2026-10-12",
  to: "2026-10-16",
  days: 5,
  hours: 37.5,
  calculated: 525,
  method: "monthly52" as const,
  leaveYearStart: null,
};

test.each<[string, Facts, (row: RunRow) => RunRow]>([
  ["a salary", factsWith(), (row) => row],
  ["typed amounts", factsWith(), (row) => ({ ...row, salary: 1500, bonus: 250, commission: 40 })],
  ["overtime hours", factsWith(), (row) => ({ ...row, overtimePay: 90, overtimeHours: 6.5 })],
  ["typed hours", HOURLY, (row) => ({ ...row, workingHours: 90, hourlyPrice: 15 })],
  [
    "hours typed by week",
    HOURLY,
    (row) => {
      const typed = { ...row, workingHours: 100 };
      const { split } = work(typed, HOURLY);
      const [first = 0, second = 0] = split?.weeks.map(({ centi }) => centi) ?? [];
      const moved = split && typeWeek(typed, split, 0, String((first + 100) / 100));
      const next = { ...typed, ...moved };
      const again = work(next, HOURLY).split;
      return again ? { ...next, ...typeWeek(next, again, 1, String((second - 100) / 100)) } : next;
    },
  ],
  [
    "imported hours",
    HOURLY,
    (row) =>
      withImported(row, {
        employeeId: row.id,
        timesheetImportId: IMPORT_ID,
        hourLines: LINES,
        additions: { overtimePay: 84, holidayPay: 0, bonus: 0, commission: 0 },
      }),
  ],
  [
    "hours and a bonus of two files",
    HOURLY,
    (row) =>
      withImported(row, {
        employeeId: row.id,
        timesheetImportId: IMPORT_ID,
        hourLines: [...LINES, { kind: "bonus", amount: 50, importId: "bonuses" }],
        additions: { overtimePay: 84, holidayPay: 0, bonus: 50, commission: 0 },
      }),
  ],
  [
    "the hours of two files",
    HOURLY,
    (row) =>
      withImported(row, {
        employeeId: row.id,
        timesheetImportId: IMPORT_ID,
        hourLines: [
          ...LINES,
          { kind: "normal", hours: 60, rate: 14, multiplier: 1, amount: 840, importId: "late" },
        ],
        additions: { overtimePay: 84, holidayPay: 0, bonus: 0, commission: 0 },
      }),
  ],
  ["hours whose import is gone", HOURLY, (row) => withLines(row, LINES)],
  ["a holiday", HOURLY, (row) => ({ ...row, holiday: HOLIDAY, holidayPay: 525 })],
  ["rolled-up holiday pay", ROLLED_UP, (row) => row],
  ["another amount of it", ROLLED_UP, (row) => ({ ...row, holidayPay: 100 })],
  ["none of it", ROLLED_UP, (row) => ({ ...row, holidayPay: 0 })],
  [
    "adjustments and a strike",
    factsWith(),
    (row) => ({
      ...row,
      onStrike: true,
      adjustments: {
        nonTaxOrNIC: [{ key: 1, label: "Mileage", amount: 45 }],
        fromNetPay: [{ key: 1, label: "Union", amount: 12.5 }],
        payrollGiving: 10,
      },
    }),
  ],
  ["the final payment before leaving", LEAVER, (row) => ({ ...row, finalPayment: true })],
  [
    "missed periods",
    asSent(paidBefore(payFacts(), ["2026-08-28", 3000])),
    (row) => ({ ...row, periodsCovered: 2, salary: 6000 }),
  ],
  [
    "the dates of an irregular payment",
    factsWith({ payrollType: "IR" }),
    (row) => ({ ...row, salary: 800, irregularDates: { from: "2026-10-05", to: "2026-10-18" } }),
  ],
  ["a bonus after leaving", factsWith(LEFT), (row) => ({ ...row, bonus: 300 })],
  ["the salary that was owed then", factsWith(LEFT), (row) => ({ ...row, salary: 3000 })],
  [
    "the hours that were owed then",
    factsWith({ ...HOURLY_PAY, ...LEFT }),
    (row) => ({ ...row, workingHours: 20 }),
  ],
  ["maternity leave", MOTHER, (row) => row],
  ["a salary typed beside maternity leave", MOTHER, (row) => ({ ...row, salary: 1500 })],
  [
    "what a button has added",
    factsWith(),
    (row) => ({ ...row, ...withAdvice(row, factsWith(), { about: "late", salary: 504.27 }) }),
  ],
  ["the usual salary in the month in which a leave ended", BACK, (row) => row],
  ["the whole salary typed there", BACK, (row) => ({ ...row, salary: 3000 })],
  ["hours typed beside maternity leave", HOURLY_MOTHER, (row) => ({ ...row, workingHours: 98 })],
  [
    "hours that were reduced for sick days",
    HOURLY,
    (row) => ({ ...row, workingHours: 144, hoursBeforeReduce: 160 }),
  ],
  [
    "typed hours that were reduced for sick days",
    HOURLY,
    (row) => ({ ...row, workingHours: 144, hoursBeforeReduce: 170 }),
  ],
  [
    "hours that were reduced for days off in a month with maternity leave",
    HOURLY_MOTHER,
    (row) => ({ ...row, workingHours: 144, hoursBeforeReduce: 160 }),
  ],
])("made again on the same records, the payment is the same: %s", (_case, facts, edit) => {
  const before = work(edit(newRow(facts, PAYDAY)), facts);
  expect(before.refusal).toBeNull();
  const kept = keptRunOf(before);
  const [row] = rowsOfKept(kept, [facts]);
  const again = row && work(row, facts);
  expect(again?.refusal).toBeNull();
  const { holiday, ...request } = { holiday: null, ...before.request };
  expect(again?.request).toMatchObject(request);
  expect(again?.payment?.payroll).toEqual(before.payment?.payroll);
  expect(again?.row.holiday?.from).toBe(holiday ? HOLIDAY.from : undefined);
});

test("late hours that a button has added to imported ones go when these are dropped", () => {
  const additions = { overtimePay: 84, holidayPay: 0, bonus: 0, commission: 0 };
  const pay = { employeeId: HOURLY._id, hourLines: LINES, additions, timesheetImportId: IMPORT_ID };
  const imported = withImported(newRow(HOURLY, PAYDAY), pay);
  const late = { about: "late", workingHours: 20 };
  const kept = keptRunOf(work({ ...imported, ...withAdvice(imported, HOURLY, late) }, HOURLY));
  const again = madeAgain(kept, [HOURLY]);
  expect(again.rows).toMatchObject([{ workingHours: 110, advice: [late] }]);
  expect(rowsPrepared(again).rows).toMatchObject([{ workingHours: 110, advice: [late] }]);
  const dropped = rowsPrepared(hoursDropped(again, IMPORT_ID));
  expect(dropped.rows).toMatchObject([{ workingHours: 160, advice: [] }]);
});

test("it follows the changed record, and says where typed pay differs from it", () => {
  const facts = factsWith();
  const kept = keptRunOf(work({ ...newRow(facts, PAYDAY), bonus: 250 }, facts));
  const onNewRecord = (change: Partial<PayrollCreateRow>) => {
    const now = factsWith(change);
    const [row] = rowsOfKept(kept, [now]);
    return row && work(row, now);
  };
  const taxed = onNewRecord({ taxCode: "D0" });
  expect(taxed?.summary).toMatchObject({ grossSalaryForTax: 3250, incomeTax: 1300 });
  expect(taxed && warningTexts(taxed, t)).toEqual([]);
  const raised = onNewRecord({ fixedSalary: 42_000 });
  expect(raised?.row).toMatchObject({ salary: 3500, bonus: 250 });
  expect(raised && warningTexts(raised, t)).toEqual([]);
  const hourly = onNewRecord({ salaryType: "hourly", hourlyPrice: 14, hoursTotal: 160 });
  expect(hourly?.row).toMatchObject({ salaryType: "hourly", workingHours: 160, bonus: 250 });

  // After leaving, nobody is asked whether the new salary is right.
  const left = factsWith(LEFT);
  const afterLeaving = keptRunOf(work({ ...newRow(left, PAYDAY), bonus: 300 }, left));
  const leftRaised = factsWith({ ...LEFT, fixedSalary: 42_000 });
  expect(rowsOfKept(afterLeaving, [leftRaised])).toMatchObject([
    { salary: 0, bonus: 300, recordChanged: false },
  ]);

  // Another run has paid the period since.
  expect(rowsOfKept(kept, [asSent(paidBefore(payFacts(), ["2026-10-09", 3000]))])).toEqual([]);

  // Somebody who can no longer be paid stays in the run by name, until the user removes them.
  const [gone] = rowsOfKept(kept, []);
  expect(gone).toMatchObject({ name: "Ada Low", salary: 3000, bonus: 250 });
  expect(selectionOfKept(kept).ticks).toEqual(new Map([["ada", "normal"]]));
});

describe("for a payday before a new pay frequency starts", () => {
  const WEEKLY = { payrollType: "W1", salaryType: "hourly", hourlyPrice: 14, hoursTotal: 27 };
  const CHANGE = {
    from: "W1",
    to: "M1",
    effectiveFrom: "2026-11-06",
    firstPeriod: { taxYearStart: 2026, number: 8, start: "2026-11-06", end: "2026-12-05" },
    gapDays: 4,
    changedAt: "2026-10-30",
    reason: "",
    acknowledged: [],
  };
  const MONTHLY = { ...WEEKLY, payrollType: "M1", hoursTotal: 117, payrollTypeHistory: [CHANGE] };
  const back = { ...CHANGE, from: "M1", to: "W1", effectiveFrom: "2026-11-02" };

  test.each<[string, object, Partial<RunRow>]>([
    ["the usual hours", MONTHLY, {}],
    ["typed hours", MONTHLY, { workingHours: 31.25 }],
    ["hours of somebody who has a salary now", { ...MONTHLY, ...SALARY }, {}],
    [
      "typed hours and a bonus of theirs",
      { ...MONTHLY, ...SALARY },
      { workingHours: 9, bonus: 50 },
    ],
    [
      "after the change was taken back",
      { ...WEEKLY, payrollTypeHistory: [CHANGE, back] },
      { workingHours: 31.25 },
    ],
  ])("the same payment is made again: %s", (_case, now, typed) => {
    const weekly = factsWith(WEEKLY as never);
    const before = work({ ...newRow(weekly, PAYDAY), ...typed }, weekly);
    const state = madeAgain(keptRunOf(before), [factsWith(now)]);
    const [again] = workedRowsOf(state, { rates: config, today: PAYDAY, t });
    expect(again?.refusal).toBeNull();
    expect(again?.summary).toEqual(before.summary);
    expect(again?.payment?.payroll.payment.period).toEqual(before.payment?.payroll.payment.period);
    expect(again && warningTexts(again, t)).toEqual([]);
  });

  test("a later payday is one of the new frequency, with its usual pay", () => {
    const weekly = factsWith(WEEKLY as never);
    const kept = keptRunOf(work(newRow(weekly, PAYDAY), weekly));
    const moved = paydayMoved(madeAgain(kept, [factsWith(MONTHLY as never)]), "2026-11-27");
    const payrollTypes = (state: RunState) => state.candidates.map((one) => one.facts.payrollType);
    expect([payrollTypes(moved), moved.rows[0]?.workingHours]).toEqual([["M1"], 117]);
    // Typed hours were those of a week.
    const typed = keptRunOf(work({ ...newRow(weekly, PAYDAY), workingHours: 31.25 }, weekly));
    const later = paydayMoved(madeAgain(typed, [factsWith(MONTHLY as never)]), "2026-11-27");
    const [payment] = workedRowsOf(later, { rates: config, today: PAYDAY, t });
    expect(payment && warningTexts(payment, t).join()).toMatch(/record it is 117 hours/u);
    const movedBack = paydayMoved(moved, PAYDAY);
    expect([payrollTypes(movedBack), movedBack.rows[0]?.workingHours]).toEqual([["W1"], 27]);
  });
});

test.each([
  ["before a start", { dateStarted: "2026-10-19" }, [false, false, true, true, true]],
  ["of a sick week", sickOn("2026-10-12", "2026-10-16"), [true, false, true, true, true]],
])("hours that were spread over the days %s too are spread again", (_days, change, weeks) => {
  const kept = keptRunOf(work({ ...newRow(HOURLY, PAYDAY), workingHours: 120 }, HOURLY));
  // Runs of earlier releases don't tell.
  for (const week of kept.payments[0]?.payment.hoursByWeek ?? []) delete week.isSpread;
  const facts = factsWith({ ...HOURLY_PAY, ...change });
  const [row] = rowsOfKept(kept, [facts]);
  const split = row && work(row, facts).split;
  expect(split?.isEdited).toBe(false);
  expect(split?.weeks.map(({ centi }) => centi > 0)).toEqual(weeks);
});

test("rolled-up holiday pay goes on to follow the record, unless it was typed", () => {
  const grossOf = (before: Facts, typed: Partial<RunRow>) => {
    const kept = keptRunOf(work({ ...newRow(before, PAYDAY), ...typed }, before));
    const now = { ...ROLLED_UP, hourlyPrice: 15 };
    const [row] = rowsOfKept(kept, [now]);
    return row && work(row, now).summary?.grossSalaryForTax;
  };
  expect(grossOf(ROLLED_UP, {})).toBe(2689.68);
  expect(grossOf(HOURLY, {})).toBe(2689.68);
  expect(grossOf(ROLLED_UP, { holidayPay: 100 })).toBe(2500);
  expect(grossOf(ROLLED_UP, { holidayPay: 0 })).toBe(2400);
});

test("the review names again what the file has and the run leaves out", () => {
  const imported = { ...newRow(HOURLY, PAYDAY), timesheetImportId: IMPORT_ID };
  const kept = keptRunOf(work(withLines(imported, LINES.slice(0, 1)), HOURLY));
  const leftOut = [HOURLY._id, "ben"].map((employeeId) => ({
    employeeId,
    name: "",
    code: "COLUMN_NOT_IMPORTED",
    level: "warning" as const,
    params: { header: "Overtime" },
  }));
  const again = { ...kept, imports: kept.imports.map((one) => ({ ...one, leftOut })) };
  const [row] = rowsOfKept(again, [HOURLY]);
  expect(row && warningTexts(work(row, HOURLY), t)).toEqual([
    expect.stringContaining("“Overtime” has numbers"),
  ]);
  const { imports } = selectionOfKept(again);
  expect(imports[0]?.skipped).toMatchObject([{ employeeId: "ben" }]);
});

/** Runs that were discarded by an earlier release don't say what was typed. */
function withoutTypedPay(kept: KeptRun): KeptRun {
  const payments = kept.payments.map((one) => {
    const { typedPay: _typed, ...payment } = one.payment;
    return { ...one, payment };
  });
  return { ...kept, payments };
}

test.each<[string, Facts, Partial<RunRow>, Facts, Partial<RunRow>, RegExp]>([
  [
    "a typed salary",
    factsWith(),
    { salary: 1500 },
    factsWith({ fixedSalary: 42_000 }),
    { salary: 1500 },
    /record it is £3,500\.00/u,
  ],
  [
    "a typed salary on the same record",
    factsWith(),
    { salary: 1500 },
    factsWith(),
    { salary: 1500 },
    /^$/u,
  ],
  [
    "typed hours and a typed rate on the same record",
    HOURLY,
    { workingHours: 90, hourlyPrice: 20 },
    HOURLY,
    { workingHours: 90, hourlyPrice: 20 },
    /^$/u,
  ],
  [
    "typed hours at today's rate",
    HOURLY,
    { workingHours: 90 },
    factsWith({ salaryType: "hourly", hourlyPrice: 15, hoursTotal: 160 }),
    { workingHours: 90, hourlyPrice: 15 },
    /^$/u,
  ],
  [
    "typed hours of somebody who has a salary now",
    HOURLY,
    { workingHours: 90 },
    factsWith(),
    { salaryType: "hourly", workingHours: 90, hourlyPrice: 14 },
    /record it is £3,000\.00/u,
  ],
  [
    "imported hours at the rate of then",
    HOURLY,
    { ...withLines(newRow(HOURLY, PAYDAY), LINES), timesheetImportId: IMPORT_ID },
    factsWith({ salaryType: "hourly", hourlyPrice: 15, hoursTotal: 160 }),
    { workingHours: 90, hourlyPrice: 14 },
    /record it is 160 hours at £15\.00/u,
  ],
])("what was typed stays: %s", (_case, before, change, now, expected, warning) => {
  const kept = keptRunOf(work({ ...newRow(before, PAYDAY), ...change }, before));
  const [row] = rowsOfKept(kept, [now]);
  expect(row).toMatchObject(expected);
  expect(row && warningTexts(work(row, now), t).join()).toMatch(warning);
});

test("a run of an earlier release keeps its pay, and says where it differs from the record", () => {
  const kept = keptRunOf(work(newRow(factsWith(), PAYDAY), factsWith()));
  const raised = factsWith({ fixedSalary: 42_000 });
  const [row] = rowsOfKept(withoutTypedPay(kept), [raised]);
  expect(row?.salary).toBe(3000);
  expect(row && warningTexts(work(row, raised), t)).toEqual([expect.stringContaining("£3,500.00")]);
  const typed = keptRunOf(work({ ...newRow(MOTHER, PAYDAY), salary: 1500 }, MOTHER));
  const [again] = rowsOfKept(withoutTypedPay(typed), [MOTHER]);
  expect(again?.salary).toBe(1500);
  expect(again && warningTexts(work(again, MOTHER), t)).toEqual([
    expect.stringContaining("By the record it is £954.55"),
  ]);
});

test.each([
  ["a scheme that ceased this year", null, null, false, "ceased"],
  ["once HMRC knows", null, null, true, "none"],
  ["a run made again that said so by itself", "ceased", "ceased", true, "none"],
  ["what the user chooses", "ceased", null, true, "ceased"],
  ["the year's last run", "year", "year", true, "year"],
] as const)("the final submission of %s", (_case, finalChoice, stored, isEndReported, expected) => {
  const again = { finalSubmissionChoice: stored } as RunState["again"];
  const state = { finalChoice, paymentDate: "2026-12-18", again };
  const schemeCeased = { status: true, date: "2026-10-15" };
  expect(finalChoiceOf(state, { schemeCeased, isEndReported })).toBe(expected);
});
