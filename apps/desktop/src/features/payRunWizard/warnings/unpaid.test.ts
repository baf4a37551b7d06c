import type { PayrollCreateRow } from "@quorvex/contracts/payrollCreateRow";
import { addDays } from "@quorvex/rules/calendar/days";
import { config } from "@quorvex/rules/taxYear/taxYearConfig";
import { paidBefore, payFacts } from "@quorvex/rules/test/payFacts";
import { expect, test } from "vitest";
import { asSent, leaveFrom, sickOn, warningTexts } from "../../../../test/wizardPayments.ts";
import { workedRowsOf } from "../run/newPayRun.ts";
import { allToggled, hoursTaken, opened, rowsPrepared, typed } from "../run/runState.ts";
import type { RunState } from "../run/runState.ts";
import { texts } from "../texts.ts";

const HOURLY = { salaryType: "hourly", hourlyPrice: 14, hoursTotal: 160 } as const;
const paidIn = (last: string, change: Partial<PayrollCreateRow> = {}) =>
  paidBefore(payFacts(change), [last, 1000]);
const left = (dateOfLeaving: string) => ({
  leavingDetails: { status: true, dateOfLeaving, reasonForLeaving: "RES" } as const,
});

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

test.each<[string, PayrollCreateRow, RegExp[]]>([
  ["on the payday", paidIn("2026-09-30", left("2026-10-30")), [/^Leaves on 30\/10/u, /holiday/u]],
  [
    "after it, but before the next period",
    paidIn("2026-09-30", left("2026-11-02")),
    [/^Leaves on 02\/11/u, /tick “This is the final payment before .*02\/11/u, /holiday/u],
  ],
  ["before it", paidIn("2026-09-30", left("2026-10-16")), [/^Left on 16\/10/u, /holiday/u]],
  ["on the period's last day", paidIn("2026-09-30", left("2026-11-05")), [/tick/u, /holiday/u]],
  ["in the next period", paidIn("2026-09-30", left("2026-11-20")), []],
  [
    // 2 of the 21 working days of the period to 5 October.
    "in the last period, entered after its payday",
    paidBefore(payFacts(left("2026-10-01")), ["2026-09-30", 3000]),
    [/^Left on 01\/10/u, /up to 05\/10\/2026\. About £285\.71/u, /holiday/u],
  ],
  [
    "in the last period, for which a part of the salary was typed",
    paidIn("2026-09-30", left("2026-10-01")),
    [/^Left on 01\/10/u, /holiday/u],
  ],
  [
    "with holiday pay in each payment",
    paidIn("2026-09-30", { ...left("2026-11-05"), holidayBasis: "rolledUp" }),
    [/tick/u],
  ],
])("somebody who leaves is named: %s", (_case, facts, expected) => {
  const state = prepared("2026-10-30", [facts]);
  expect(warningsOf(state)[0]).toEqual(expected.map((text) => expect.stringMatching(text)));
  const paid = typed(state, "0", { holidayPay: 200 });
  expect(warningsOf(paid)[0]?.join(" ")).not.toMatch(/holiday/u);
});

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
  const noHours = (now: RunState) => /£0\.00/u.test(warningsOf(now).join());
  expect(noHours(state)).toBe(isNamed);
  expect(noHours(typed(state, "0", { workingHours: 0 }))).toBe(false);
  expect(noHours(typed(state, "0", { bonus: 50 }))).toBe(false);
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
  const ofOthers = [[], [], []];
  expect(warningsOf(state)).toEqual([
    [],
    [expect.stringMatching(/october\.csv.* 160/u)],
    ...ofOthers,
  ]);
  expect(warningsOf(typed(state, "1", { workingHours: 80 }))[1]).toEqual([]);
});

test.each([
  [["2026-09-28"], "2026-10-23", true],
  // The 28th is their payday, also after a Friday.
  [["2026-08-28", "2026-09-28"], "2026-10-26", true],
  // A payday on a Saturday comes on the Friday before it.
  [["2026-09-24"], "2026-10-23", false],
  // The last Friday of each month.
  [["2026-09-25", "2026-10-30"], "2026-11-27", false],
] as const)(
  "monthly staff last paid on %s, in a run with weekly staff on %s: named: %s",
  (paydays, payday, isNamed) => {
    const monthly = paidBefore(
      payFacts(),
      ...paydays.map((day) => [day, 1000] as [string, number]),
    );
    const weekly = paidIn(addDays(payday, -7), { payrollType: "W1" });
    const [ofMonthly, ofWeekly] = warningsOf(prepared(payday, [monthly, weekly]));
    expect([ofMonthly?.length, ofWeekly]).toEqual([isNamed ? 1 : 0, []]);
  },
);

test("a run of monthly staff alone may be a few days early", () => {
  const early = prepared("2026-10-26", [paidIn("2026-09-28"), paidIn("2026-09-28")]);
  expect(warningsOf(early)).toEqual([[], []]);
});
