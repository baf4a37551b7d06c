import type { HolidayFacts, HolidayRecord, PaymentHoliday } from "@quorvex/contracts/holiday";
import type { Day } from "@quorvex/contracts/payPeriod";
import type { PayrollCreateRow } from "@quorvex/contracts/payrollCreateRow";
import { periodRange } from "@quorvex/rules/calendar/payPeriods";
import { infoFrom } from "@quorvex/rules/holiday/holidayFacts";
import { holidayOfRow } from "@quorvex/rules/holiday/holidayOfRow";
import {
  holidayRecordsOf,
  type LiveHoliday,
  liveHolidays,
} from "@quorvex/rules/holiday/holidayRecords";
import { paidBefore, payFacts } from "@quorvex/rules/test/payFacts";
import { expect, test } from "vitest";
import { asSent, workedPayment } from "../../../../test/wizardPayments.ts";
import { type Facts, newRow, type RunRow } from "../payment/runRow.ts";
import { daysDue } from "../../../shared/holiday/daysDue.ts";
import { firstWeekdays } from "../../../shared/holiday/workingWeek.ts";
import {
  applyHoliday,
  asksForKind,
  bothLengths,
  type HolidayDraft,
  initialDraft,
  leftOutHoliday,
  priceHoliday,
  withKind,
} from "./holidayDraft.ts";
import { withWeekdays } from "./workingWeek.ts";

const OCTOBER = "2026-10-30";
const left = (dateOfLeaving: string): Partial<PayrollCreateRow> => ({
  leavingDetails: { status: true, dateOfLeaving, reasonForLeaving: "RES" },
});

/** October's payment of £28,800 a year, and what its holiday panel does. */
function salaried(change: Partial<PayrollCreateRow>, row: Partial<RunRow> = {}) {
  const record = { fixedSalary: 28_800, ...change };
  const facts = asSent(paidBefore(payFacts(record), ["2026-09-30", 2400]));
  const history = { payrolls: [], history: [], holidays: [] };
  const input = { company: {}, employees: [facts], payDate: OCTOBER, blocks: [], ...history };
  const info = infoFrom(input).get(facts._id)!;
  const worked = workedPayment(facts, OCTOBER, row);
  const isAsked = asksForKind(info, worked);
  return {
    isAsked,
    firstKind: initialDraft(worked.row, null, info, isAsked).kind,
    chosen: (kind: HolidayDraft["kind"]) =>
      withKind(initialDraft(worked.row, null, info, isAsked), kind, worked.row),
    /** What "Pay both" would enter. */
    both(typed: Partial<HolidayDraft>) {
      const draft = { ...initialDraft(worked.row, null, info, isAsked), ...typed };
      const priced = priceHoliday(draft, info, facts, worked.row, periodRange(OCTOBER, "M1"));
      const before = priced && leftOutHoliday(draft, priced, worked.row, null);
      return before && bothLengths(priced, before);
    },
    with(typed: Partial<HolidayDraft>) {
      const draft = { ...initialDraft(worked.row, null, info, isAsked), ...typed };
      const priced = priceHoliday(draft, info, facts, worked.row, periodRange(OCTOBER, "M1"));
      return priced && { ...worked.row, ...applyHoliday(worked.row, priced.holiday) };
    },
  };
}

test.each<[string, Partial<PayrollCreateRow>, boolean]>([
  ["somebody who stays", {}, false],
  ["somebody who leaves later", left("2026-11-20"), false],
  ["a final payment", left("2026-10-23"), true],
  ["a final payment by the hour", { ...left("2026-10-23"), salaryType: "hourly" }, false],
])("only the last payment of a salary asks whether a holiday was taken: %s", (...row) => {
  const [_case, change, isAsked] = row;
  expect(salaried(change)).toMatchObject({ isAsked, firstKind: isAsked ? null : "taken" });
});

test("holiday that a leaver hasn't taken is paid on top of the salary", () => {
  const leaver = salaried(left("2026-10-23"));
  const owed = leaver.with({ kind: "owed", mode: "days", days: 1.29 });
  // £28,800 ÷ 260 a day.
  expect(owed).toMatchObject({ salary: 2400, holidayPay: 142.89, holiday: { method: "manual" } });
  expect(owed?.holiday).not.toHaveProperty("salaryShare");
  // A salary of 0, as after leaving, doesn't limit it.
  const afterwards = salaried(left("2026-09-18"), { salary: 0, pal: { type: "irregular" } });
  const month = afterwards.with({ kind: "owed", mode: "days", days: 30 });
  expect(month?.holidayPay).toBe(3323.08);

  const taken = { kind: "taken", mode: "days", days: 2 } as const;
  const asTaken = { holidayPay: null, holiday: { method: "salaryContinues", salaryShare: 221.54 } };
  expect(leaver.with(taken)).toMatchObject(asTaken);
  const opened = salaried(left("2026-10-23"), owed ?? {});
  expect(opened.firstKind).toBe("owed");
  expect(opened.with(taken)).toMatchObject(asTaken);
  const typed = salaried(left("2026-10-23"), { ...owed, holidayPay: 150 });
  expect(typed.with(taken)?.holidayPay).toBe(150);
});

test("days that were taken and days that are owed are never taken for each other", () => {
  const record = left("2026-10-23");
  const [monday, tuesday] = ["2026-10-12", "2026-10-13"];
  const dates = { mode: "dates", from: monday, to: tuesday } as const;
  const taken = salaried(record).with({ kind: "taken", ...dates }) ?? {};
  expect(salaried(record, taken).chosen("owed")).toMatchObject({ mode: "days", days: null });
  expect(salaried(record, taken).chosen("taken")).toMatchObject({ ...dates, days: 2 });
  const other = { ...dates, from: "2026-10-20", to: "2026-10-20" };
  expect(salaried(record, taken).both({ kind: "taken", ...other })).toMatchObject({ days: 3 });

  // As taken days, the sum of both would pay nothing.
  const owed = salaried(record).with({ kind: "owed", mode: "days", days: 1.29 }) ?? {};
  expect(salaried(record, owed).both({ kind: "taken", ...dates })).toBeNull();
  // What was typed before the question was answered stays.
  expect(salaried(record).chosen("owed")).toMatchObject({ kind: "owed", mode: "days" });
});

test("a leaver of three days a week is owed what a week of holiday has left", () => {
  const record = { fixedSalary: 15_600, holidayDays: 16.8, dateStarted: "2025-04-07" };
  const weekdays = [1, 2, 3];
  const infoOn = (payDate: Day, facts: Facts, holidays: LiveHoliday[] = []) => {
    const input = { company: {}, employees: [facts], payDate, holidays, blocks: [] };
    return infoFrom({ ...input, payrolls: [], history: [] }).get(facts._id)!;
  };
  const holidayOn = (
    payday: Day,
    facts: Facts,
    info: HolidayFacts,
    typed: Partial<HolidayDraft>,
  ) => {
    const row = newRow(facts, payday);
    const draft = { ...initialDraft(row, null, info), weekdays, ...typed };
    const ofWeek = withWeekdays(info, weekdays, facts);
    return priceHoliday(draft, ofWeek, facts, row, periodRange(payday, "M1"))!.holiday;
  };

  const facts = asSent(payFacts(record));
  const before = infoOn("2026-08-28", facts);
  expect(firstWeekdays(before, facts)).toEqual([]);
  const week = { from: "2026-08-10", to: "2026-08-14" };
  const raw = holidayOn("2026-08-28", facts, before, week);
  const { value: holiday } = holidayOfRow({ raw }) as { value: PaymentHoliday };
  const statutorySickPay = { qualifyingDays: weekdays };
  const paid = { companyId: "company", employeeId: facts._id, payrollId: "august", holiday };
  const period = periodRange("2026-08-28", "M1");
  const records = holidayRecordsOf({ ...paid, period, ...record }, { statutorySickPay });
  const live = liveHolidays(records as HolidayRecord[], [{ _id: "august" }]);

  const leaver = asSent(payFacts({ ...record, ...left("2026-11-27"), statutorySickPay }));
  const info = infoOn("2026-11-27", leaver, live);
  expect([daysDue(info, leaver), info.taken.days]).toEqual([10.82, 3]);
  const owed = { kind: "owed", mode: "days", days: 7.82 } as const;
  expect(holidayOn("2026-11-27", leaver, info, owed).calculated).toBe(782);
});
