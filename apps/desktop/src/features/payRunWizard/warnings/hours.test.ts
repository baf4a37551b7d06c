import type { PayrollCreateRow } from "@quorvex/contracts/payrollCreateRow";
import { config } from "@quorvex/rules/taxYear/taxYearConfig";
import { paidBefore, payFacts } from "@quorvex/rules/test/payFacts";
import { expect, test } from "vitest";
import { asSent, leaveFrom, sickOn, warningTexts } from "../../../../test/wizardPayments.ts";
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
  ["Sick hours without dates", "SICK_NO_DATES"],
])("sickness in the file is named until the absence is recorded: %s", (start, code) => {
  const days = ["2026-10-12", "2026-10-13"];
  const params = code === "SICK_NO_ABSENCE" ? { days } : {};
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
  expect(said).toEqual([false, code === "SICK_NO_ABSENCE"]);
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
