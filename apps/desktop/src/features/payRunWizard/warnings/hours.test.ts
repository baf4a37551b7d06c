import type { ImportIssue } from "@quorvex/contracts/hoursImport";
import type { PayrollCreateRow } from "@quorvex/contracts/payrollCreateRow";
import { config } from "@quorvex/rules/taxYear/taxYearConfig";
import { paidBefore, payFacts } from "@quorvex/rules/test/payFacts";
import { expect, test } from "vitest";
import {
  asSent,
  leaveFrom,
  sickOn,
  warningTexts,
  workedPayment,
} from "../../../../test/wizardPayments.ts";
import { withLineTyped, withNormalLine } from "../payment/importedLines.ts";
import type { RunRow } from "../payment/runRow.ts";
import { workedRowsOf } from "../run/newPayRun.ts";
import { allToggled, hoursTaken, opened, rowsPrepared, typed } from "../run/runState.ts";
import type { RunState } from "../run/runState.ts";
import { texts } from "../texts.ts";
import { warningsOf as warnings } from "./warnings.ts";

const HOURLY = { salaryType: "hourly", hourlyPrice: 14, hoursTotal: 160 } as const;
const paidIn = (last: string, change: Partial<PayrollCreateRow> = {}) =>
  paidBefore(payFacts(change), [last, 1000]);

/** "Select all, Next, Next" on this payday. The people are called 0, 1 and so on. */
function prepared(payday: string, people: readonly PayrollCreateRow[]): RunState {
  const staff = people.map((facts, index) => ({ ...facts, _id: String(index) }));
  const state = opened(staff.map(asSent), payday);
  return rowsPrepared(allToggled(state, state.candidates));
}

function warningsOf(state: RunState): string[][] {
  const surroundings = { rates: config, today: state.paymentDate, t: texts.en };
  return workedRowsOf(state, surroundings).map((payment) => warningTexts(payment, texts.en));
}

test.each<[string, Partial<PayrollCreateRow>, boolean]>([
  ["at work", {}, true],
  ["sick for two days", sickOn("2026-10-12", "2026-10-13"), true],
  ["sick all the time", sickOn("2026-10-06", "2026-11-05"), false],
  [
    "on maternity leave since the summer",
    { statutoryMaternityPay: leaveFrom("2026-07-06", 39) },
    false,
  ],
])("hourly staff without any hours are named, unless nobody expects some: %s", (...row) => {
  const [_case, change, isNamed] = row;
  const facts = paidIn("2026-09-30", { ...HOURLY, hoursTotal: undefined });
  const state = prepared("2026-10-30", [{ ...facts, ...change }]);
  const noHours = (now: RunState) => warningsOf(now).join().startsWith("No hours were entered");
  expect(noHours(state)).toBe(isNamed);
  expect(noHours(typed(state, "0", { workingHours: 0 }))).toBe(false);
  expect(noHours(typed(state, "0", { bonus: 50 }))).toBe(false);
});

test("step 2 doesn't ask for hours that nobody could enter before, but for the rate of those that were", () => {
  const facts = paidIn("2026-09-30", { ...HOURLY, hoursTotal: undefined });
  const saidOn = (step: "details" | "openRow" | "review", row: Partial<RunRow>) =>
    warnings(workedPayment(facts, "2026-10-30", row), step, texts.en)
      .map(({ text }) => text)
      .filter((text) => /^No .* entered/u.test(text));
  const noRate = { workingHours: 100, hourlyPrice: null };
  for (const step of ["details", "openRow"] as const) {
    expect(saidOn(step, {})).toEqual([]);
    expect(saidOn(step, noRate)).toEqual([expect.stringContaining("No hourly rate")]);
  }
  expect(saidOn("review", {})).toEqual([expect.stringContaining("No hours")]);
  expect(saidOn("review", noRate)).toHaveLength(1);
});

test.each<[string, Partial<PayrollCreateRow>, Partial<RunRow>, boolean]>([
  ["a slip", {}, { workingHours: 670 }, true],
  ["a slip in a week", { payrollType: "W1" }, { workingHours: 370 }, true],
  ["overtime", {}, { workingHours: 260 }, false],
  ["a starter's two weeks", { payrollType: "W1" }, { workingHours: 80 }, false],
  ["two months before leaving", {}, { workingHours: 346 }, false],
  ["two periods", {}, { workingHours: 400, periodsCovered: 2 }, false],
])("hours that nobody can have worked are named: %s", (_case, change, row, isNamed) => {
  const facts = paidIn("2026-08-28", { ...HOURLY, ...change });
  const said = warningTexts(workedPayment(facts, "2026-10-30", row)).join();
  expect(said.includes("more than 12 on every day")).toBe(isNamed);
});

test("a salary that was emptied is asked about, and a typed 0 isn't", () => {
  const state = prepared("2026-10-30", [paidIn("2026-09-30", { fixedSalary: 12_000 })]);
  const asks = (salary: number | null) =>
    warningsOf(typed(state, "0", { salary }))
      .join()
      .includes("No salary was entered");
  expect(warningsOf(state)).toEqual([[]]);
  expect([null, 0, 500].map(asks)).toEqual([true, false, false]);
});

test.each([
  ["Sick on", "SICK_NO_ABSENCE"],
  ["Sick, but the dates aren't imported", "SICK_NO_DATES"],
  ["“Sick” isn't imported (12, 13)", "COLUMN_NOT_IMPORTED"],
  ["“Off sick” isn't imported (12, 13)", "COLUMN_NOT_IMPORTED"],
])("sickness in the file is named until the absence is recorded: %s", (start, code) => {
  const days = ["2026-10-12", "2026-10-13"];
  const params = {
    ...(code === "SICK_NO_ABSENCE" && { days }),
    ...(code === "COLUMN_NOT_IMPORTED" && { header: "12, 13", text: start.split(/[“”]/u)[1] }),
  };
  const sick = { code, level: "warning", params } as const;
  const ill = (first: string) => paidIn("2026-09-30", { ...HOURLY, ...sickOn(first, days[1]!) });
  const imported = {
    timesheetImportId: "i",
    hourLines: [{ kind: "normal", hours: 90, rate: 14, amount: 1260 } as const],
    additions: { overtimePay: 0, holidayPay: 0, bonus: 0, commission: 0 },
    doubts: [sick],
  };
  const state = hoursTaken(
    prepared("2026-10-30", days.map(ill)),
    ["0", "1"].map((employeeId) => ({ ...imported, employeeId })),
    { importId: "i", fileName: "october.csv", isFromPhone: false, skipped: [] },
  );
  const said = warningsOf(state).map((own) => own.some((text) => text.startsWith(start)));
  // One day of two isn't recorded for the second person.
  expect(said).toEqual([false, code !== "SICK_NO_DATES"]);
});

test("paid hours of sick days are named until the absence is recorded and they are lowered", () => {
  const days = ["2026-10-12", "2026-10-13"];
  const ill = paidIn("2026-09-30", { ...HOURLY, ...sickOn("2026-10-12", "2026-10-13") });
  const imported = {
    timesheetImportId: "i",
    hourLines: [{ kind: "normal", hours: 90, rate: 14, amount: 1260 } as const],
    additions: { overtimePay: 0, holidayPay: 0, bonus: 0, commission: 0 },
    leftOut: [{ code: "SICK_NO_ABSENCE", level: "warning", params: { days, hours: 16 } } as const],
  };
  const state = hoursTaken(
    prepared("2026-10-30", [ill, paidIn("2026-09-30", HOURLY)]),
    ["0", "1"].map((employeeId) => ({ ...imported, employeeId })),
    { importId: "i", fileName: "october.csv", isFromPhone: false, skipped: [] },
  );
  const said = (now: RunState) =>
    warningsOf(now).map((own) => own.find((one) => one.startsWith("Sick")));
  const paid = expect.stringContaining("but 16 hours of that time are paid as work");
  expect(said(state)).toEqual([paid, paid]);
  const lowered = ["0", "1"].reduce(
    (now, id) => typed(now, id, (row) => withLineTyped(row, 0, { hours: 74 })),
    state,
  );
  expect(said(lowered)).toEqual([undefined, expect.stringContaining("no absence is recorded")]);
});

test("whose hours in the file can't be read is named once, with the reason", () => {
  const usual = { ...HOURLY, hoursTotal: 160 };
  const file = {
    importId: "i",
    fileName: "october.csv",
    isFromPhone: false,
    skipped: [{ employeeId: "1", name: "", code: "HOURS_INVALID_TEXT", params: { text: "x7" } }],
  };
  const state = hoursTaken(
    prepared("2026-10-30", [paidIn("2026-09-30", usual), paidIn("2026-09-30", usual)]),
    [
      {
        employeeId: "0",
        timesheetImportId: "i",
        hourLines: [{ kind: "normal", hours: 160, rate: 14, amount: 2240 }],
        additions: { overtimePay: 0, holidayPay: 0, bonus: 0, commission: 0 },
      },
    ],
    file,
  );
  expect(warningsOf(state)).toEqual([
    [],
    [
      "“x7” isn't a number of hours. No hours were taken from october.csv, so the usual 160 are paid. Check them.",
    ],
  ]);
});

test("whoever was left out and is added by hand has a word for everything in the file until it is entered", () => {
  const person = { employeeId: "0", name: "" };
  const notImported = (params: Record<string, unknown>) => ({
    ...person,
    code: "COLUMN_NOT_IMPORTED",
    params,
  });
  const repaid = notImported({ header: "Expenses", areExpenses: true, number: 36.9 });
  const file = { importId: "i", fileName: "october.csv", isFromPhone: false };
  const state = hoursTaken(prepared("2026-10-30", [paidIn("2026-09-30", HOURLY)]), [], {
    ...file,
    skipped: [
      notImported({ header: "bonus", kind: "bonus", amount: 150 }),
      repaid,
      { ...person, code: "HOURS_INVALID_TEXT", params: { text: "x7" } },
    ],
  });
  const said = (typedSoFar: RunState) =>
    warningsOf(typedSoFar)[0]?.map((text) => text.slice(0, 24));
  const bonus = "“Bonus” of £150.00 isn't";
  const expenses = "“Expenses” isn't importe";
  expect(said(state)).toEqual([bonus, expenses, "“x7” isn't a number of h"]);
  const withHours = typed(state, "0", { workingHours: 150 });
  expect(said(withHours)).toEqual([bonus, expenses]);
  expect(said(typed(withHours, "0", { bonus: 150 }))).toEqual([expenses]);

  const corrected = {
    employeeId: "0",
    timesheetImportId: "j",
    hourLines: [
      { kind: "normal", hours: 150, rate: 14, amount: 2100 } as const,
      { kind: "bonus", amount: 150 } as const,
    ],
    additions: { overtimePay: 0, holidayPay: 0, bonus: 150, commission: 0 },
    leftOut: [{ ...repaid, level: "warning" } as ImportIssue],
  };
  const second = { ...file, importId: "j", fileName: "mended.csv", skipped: [] };
  expect(said(hoursTaken(state, [corrected], second))).toEqual([expenses]);
});

test("overtime without a rate is named until its pay is typed, whatever the normal hours are", () => {
  const overtime = { code: "NO_RATE", params: { kind: "overtime" } };
  const state = hoursTaken(prepared("2026-10-30", [paidIn("2026-09-30", HOURLY)]), [], {
    importId: "i",
    fileName: "october.csv",
    isFromPhone: false,
    skipped: [{ employeeId: "0", name: "", ...overtime }],
  });
  const withHours = typed(state, "0", { workingHours: 150 });
  expect(warningsOf(withHours)).toEqual([[expect.stringContaining("no hourly rate")]]);
  expect(warningsOf(typed(withHours, "0", { overtimePay: 60 }))).toEqual([[]]);
});

test("basic pay in pounds asks for the hours of somebody with an hourly rate until they are entered", () => {
  const basicPay = {
    code: "COLUMN_NOT_IMPORTED",
    level: "warning",
    params: { header: "Basic pay", isBasicPay: true, number: 840 },
  } as const;
  const noHours = {
    code: "NORMAL_HOURS_MISSING",
    level: "warning",
    params: { hours: 160 },
  } as const;
  const file = { importId: "i", fileName: "october.csv", isFromPhone: false };
  const state = prepared("2026-10-30", [paidIn("2026-09-30", HOURLY)]);
  const asked = "“Basic pay” isn't paid to people with an hourly rate";

  const skipped = [{ employeeId: "0", name: "", ...basicPay }];
  const leftOut = hoursTaken(state, [], { ...file, skipped });
  expect(warningsOf(leftOut)).toEqual([[expect.stringContaining(asked)]]);
  expect(warningsOf(typed(leftOut, "0", { workingHours: 60 }))).toEqual([[]]);

  const overtime = {
    employeeId: "0",
    timesheetImportId: "i",
    hourLines: [{ kind: "overtime", amount: 63 } as const],
    additions: { overtimePay: 63, holidayPay: 0, bonus: 0, commission: 0 },
    leftOut: [basicPay],
    doubts: [noHours],
  };
  const imported = hoursTaken(state, [overtime], { ...file, skipped: [] });
  expect(warningsOf(imported)[0]).toEqual([
    expect.stringContaining(asked),
    expect.stringContaining("no normal hours"),
  ]);
  const entered = typed(imported, "0", (row) =>
    withLineTyped(withNormalLine(row, {}), 0, { hours: 60 }),
  );
  expect(warningsOf(entered)).toEqual([[]]);
});

test.each<[header: string, number: number, isBasicPay: boolean, shown: string]>([
  ["This month", 306, true, "£306.00"],
  ["Holiday pay", 120, false, "£120.00"],
  ["Meals (£)", 36.9, false, "£36.90"],
  ["Mileage", 84, false, "84"],
  ["Days to pay", 3, false, "3"],
  ["Bonus %", 5, false, "5"],
])("only pay has a pound sign: %s of %s", (header, number, isBasicPay, shown) => {
  const params = { header, number, ...(isBasicPay && { isBasicPay }) };
  const skipped = [{ employeeId: "0", name: "", code: "COLUMN_NOT_IMPORTED", params }];
  const file = { importId: "i", fileName: "october.csv", isFromPhone: false, skipped };
  const state = hoursTaken(prepared("2026-10-30", [paidIn("2026-09-30", HOURLY)]), [], file);
  expect(warningsOf(state)[0]?.join()).toContain(`in the file: ${shown}.`);
});

test.each<[header: string, Partial<PayrollCreateRow>, Partial<RunRow>, isAnswered: boolean]>([
  ["Unpaid leave (days)", {}, { salary: 2800 }, true],
  ["Unpaid leave (days)", {}, { salary: 3100 }, false],
  ["Unpaid leave (days)", {}, { bonus: 50 }, false],
  ["Unpaid leave (days)", HOURLY, { workingHours: 144 }, true],
  // Still to be taken off the net pay.
  ["Uniform deduction", {}, { salary: 2800 }, false],
])("a lower basic pay answers unpaid time: “%s”, %o, %o: %s", (header, record, row, isAnswered) => {
  const params = { header, number: 2, isTakenOff: true };
  const skipped = [{ employeeId: "0", name: "", code: "COLUMN_NOT_IMPORTED", params }];
  const file = { importId: "i", fileName: "october.csv", isFromPhone: false, skipped };
  const state = hoursTaken(prepared("2026-10-30", [paidIn("2026-09-30", record)]), [], file);
  const isNamed = (now: RunState) =>
    warningsOf(now)
      .join()
      .match(/takes something off|isn't taken off/u) !== null;
  expect([isNamed(state), isNamed(typed(state, "0", row))]).toEqual([true, !isAnswered]);
});

test("another salary in the file is named until the clerk types one, or the record has it", () => {
  const params = { header: "Salary", file: 3100, pay: 3000, isSalary: true };
  const said = (facts: PayrollCreateRow, salary?: number) => {
    const state = hoursTaken(prepared("2026-10-30", [facts]), [], {
      importId: "i",
      fileName: "october.csv",
      isFromPhone: false,
      skipped: [{ employeeId: "0", name: "", code: "PAY_DIFFERS", params }],
    });
    const own = warningsOf(salary ? typed(state, "0", { salary }) : state).join();
    return own.includes("“Salary” is £3,100.00 in the file, but £3,000.00");
  };
  const record = (fixedSalary: number) => paidIn("2026-09-30", { fixedSalary });
  expect([said(record(36_000)), said(record(36_000), 3100), said(record(37_200))]).toEqual([
    true,
    false,
    false,
  ]);
});

test("other rates in the file are named once for everybody, until the clerk types them", () => {
  const differs = { code: "RATE_DIFFERS", level: "warning", params: { file: 14.5, record: 14 } };
  const state = hoursTaken(
    prepared("2026-10-30", [paidIn("2026-09-30", HOURLY), paidIn("2026-09-30", HOURLY)]),
    ["0", "1"].map((employeeId) => ({
      employeeId,
      timesheetImportId: "i",
      hourLines: [{ kind: "normal", hours: 90, rate: 14, amount: 1260 } as const],
      additions: { overtimePay: 0, holidayPay: 0, bonus: 0, commission: 0 },
      doubts: [differs as ImportIssue],
    })),
    { importId: "i", fileName: "october.csv", isFromPhone: false, skipped: [] },
  );
  const surroundings = { rates: config, today: state.paymentDate, t: texts.en };
  const partsOf = (now: RunState) =>
    workedRowsOf(now, surroundings)
      .flatMap((worked) => warnings(worked, "review", texts.en))
      .flatMap(({ parts }) => parts ?? []);
  const [first, second] = partsOf(state);
  expect(first).toEqual(second);
  expect(first?.detail).toBe("£14.50 in the file, £14.00 by the record");
  const [row] = state.rows;
  const typedRate = row && withLineTyped(row, 0, { hours: 90, rate: 14.5 });
  expect(partsOf(typed(state, "0", { ...typedRate }))).toEqual([second]);
});

test("what a column of the file says of several people takes one sentence in the review", () => {
  const remark = (text: string) =>
    ({ code: "COLUMN_NOT_IMPORTED", level: "warning", params: { header: "Notes", text } }) as const;
  const state = hoursTaken(
    prepared("2026-10-30", [paidIn("2026-09-30", HOURLY), paidIn("2026-09-30", HOURLY)]),
    ["on hold", "new rate"].map((text, index) => ({
      employeeId: String(index),
      timesheetImportId: "i",
      hourLines: [{ kind: "normal", hours: 90, rate: 14, amount: 1260 } as const],
      additions: { overtimePay: 0, holidayPay: 0, bonus: 0, commission: 0 },
      leftOut: [remark(text)],
    })),
    { importId: "i", fileName: "october.csv", isFromPhone: false, skipped: [] },
  );
  const surroundings = { rates: config, today: state.paymentDate, t: texts.en };
  const parts = workedRowsOf(state, surroundings)
    .flatMap((worked) => warnings(worked, "review", texts.en))
    .flatMap((warning) => (warning.name === "leftOut" ? (warning.parts ?? []) : []));
  expect(parts.map(({ detail }) => detail)).toEqual(["on hold", "new rate"]);
  expect(new Set(parts.map(({ advice }) => advice)).size).toBe(1);
});

test("the tick answers what asked for it", () => {
  const skipped = ["SALARY_NOT_ADDED", "NOT_SELECTABLE"].map((code) => {
    return { employeeId: "0", name: "", code, params: {} };
  });
  const file = { importId: "i", fileName: "december.xlsx", isFromPhone: false, skipped };
  const state = hoursTaken(prepared("2026-10-30", [paidIn("2026-09-30")]), [], file);
  expect(warningsOf(state)).toEqual([[]]);
});

test("who isn't in the file of hours is named, unless their kind of payday isn't in it", () => {
  const monthly = paidIn("2026-09-30", HOURLY);
  const weekly = paidIn("2026-10-23", { ...HOURLY, hoursTotal: 37, payrollType: "W1" });
  const salaried = paidIn("2026-09-30");
  const mother = { ...monthly, statutoryMaternityPay: leaveFrom("2026-10-06", 39) };
  const state = hoursTaken(
    prepared("2026-10-30", [monthly, monthly, weekly, salaried, mother]),
    [
      {
        employeeId: "0",
        timesheetImportId: "i",
        hourLines: [{ kind: "normal", hours: 90, rate: 14, amount: 1260 }],
        additions: { overtimePay: 0, holidayPay: 0, bonus: 0, commission: 0 },
      },
    ],
    { importId: "i", fileName: "october.csv", isFromPhone: false, skipped: [] },
  );
  expect(warningsOf(state)).toEqual([
    [],
    [expect.stringMatching(/october\.csv.* 160/u)],
    [],
    [],
    [expect.stringMatching(/^There is no basic pay for 06\/10–05\/11, because/u)],
  ]);
  expect(warningsOf(typed(state, "1", { workingHours: 80 }))[1]).toEqual([]);
});
