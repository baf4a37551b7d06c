import type { SicknessAbsence } from "@quorvex/contracts/employee";
import type { PayrollCreateRow } from "@quorvex/contracts/payrollCreateRow";
import { config } from "@quorvex/rules/taxYear/taxYearConfig";
import {
  paid as paymentOf,
  paidBefore,
  payEntry,
  payFacts,
  recentPayrollOf,
} from "@quorvex/rules/test/payFacts";
import { describe, expect, test } from "vitest";
import {
  afterPayday,
  asSent,
  leaveFrom,
  sickOn,
  warningTexts,
  workedPayment,
} from "../../../../test/wizardPayments.ts";
import { enteredByEmployee, type PhoneImport } from "../payment/phoneHours.ts";
import { newRow, type RunRow } from "../payment/runRow.ts";
import { workRow } from "../payment/workRow.ts";
import { texts } from "../texts.ts";
import { acceptNotice, hoursNoticeOf, keepHours } from "./hoursNotice.ts";
import { warningsOf } from "./warnings.ts";

const PAYDAY = "2026-10-26";
const HOLIDAY = {
  mode: "hours",
  days: 2,
  hours: 16,
  calculated: 224,
  method: "recordRate",
  normalHours: 160,
  leaveYearStart: null,
} as const;

function worked(
  change: Partial<RunRow> = {},
  record: Partial<PayrollCreateRow> = {},
  phoneImports: PhoneImport[] = [],
) {
  const pay = { salaryType: "hourly", hourlyPrice: 14, hoursTotal: 160, ...record } as const;
  const facts = asSent(payFacts(pay));
  const hoursWait = { M1: 24 };
  const basis = { paymentDate: PAYDAY, rates: config, today: PAYDAY, t: texts.en, hoursWait };
  const entered = enteredByEmployee(phoneImports);
  const factsById = new Map([[facts._id, facts]]);
  return workRow({ ...newRow(facts, PAYDAY), ...change }, { ...basis, factsById, entered });
}

test("hours that were reduced for a holiday are offered back when it is removed", () => {
  const { row } = worked({ holiday: HOLIDAY });
  const over = hoursNoticeOf(worked(row));
  expect(over).toMatchObject({ kind: "over", total: 176, target: 144 });
  const twoPeriods = { ...row, periodsCovered: 2, workingHours: 320 };
  const august = paidBefore(payFacts(), ["2026-08-28", 1000]);
  expect(hoursNoticeOf(worked(twoPeriods, august))).toMatchObject({ kind: "over", target: 304 });
  const kept = { ...row, ...(over && keepHours(row, over)) };
  expect(hoursNoticeOf(worked(kept))).toBeNull();
  expect(hoursNoticeOf(worked({ ...kept, workingHours: 150 }))?.kind).toBe("over");
  const reduced = { ...row, ...(over && acceptNotice(row, over)) };
  expect(hoursNoticeOf(worked(reduced))).toBeNull();
  const restore = { kind: "restore", target: 160 };
  expect(hoursNoticeOf(worked({ ...reduced, holiday: null }))).toMatchObject(restore);
});

test("a planned holiday warns until the payment has it", () => {
  const inPeriod = { from: "2026-10-12", to: "2026-10-13", days: 2 };
  const period = { start: "2026-10-06", end: "2026-11-05" };
  const plan = { period, inPeriod, later: 0, plans: [] };
  const warningOf = (change: Partial<RunRow> = {}) =>
    warningTexts({ ...worked(change), plannedHoliday: plan }, texts.en).filter((text) =>
      text.startsWith("A holiday is planned"),
    );
  expect(warningOf()).toEqual([expect.stringContaining("12/10 – 13/10")]);
  expect(warningOf({ holiday: HOLIDAY })).toEqual([]);
});

const AWE = {
  num: 56_000,
  den: 1,
  pounds: 560,
  method: "manual",
  relevantStart: null,
  relevantEnd: null,
  earningsPence: null,
} as const;
const sickFrom = (start: string, end: string | null, more: Partial<SicknessAbsence> = {}) => ({
  statutorySickPay: {
    status: true,
    qualifyingDays: [1, 2, 3, 4, 5],
    absences: [{ start, end, awe: AWE, ...more }],
  },
});

test.each([
  // The period from 6 October to 5 November has 23 working days.
  ["a week", sickFrom("2026-10-12", "2026-10-16"), {}, 125.22],
  ["a week and a holiday", sickFrom("2026-10-12", "2026-10-16"), { holiday: HOLIDAY }, 109.22],
  ["the whole period", sickFrom("2026-10-01", "2026-11-30"), {}, 0],
  // SSP of 123.25 is a part of the usual pay: 8.8 hours at 14.00.
  [
    "a week on company pay",
    sickFrom("2026-10-12", "2026-10-16", { payMode: "company" }),
    {},
    151.2,
  ],
])("sick days aren't paid twice: %s", (_case, record, change, target) => {
  const payment = worked(change, record);
  const notice = hoursNoticeOf(payment);
  expect(notice).toMatchObject({ kind: "over", target });
  expect(warningTexts(payment, texts.en)).toHaveLength(1);
  const reduced = { ...payment.row, ...(notice && acceptNotice(payment.row, notice)) };
  expect(warningTexts(worked(reduced, record), texts.en)).toEqual([]);
  const back = worked({ ...reduced, holiday: null });
  expect(hoursNoticeOf(back)).toMatchObject({ kind: "restore", target: 160 });
});

const leftOn = (dateOfLeaving: string) => ({
  leavingDetails: { status: true, dateOfLeaving, reasonForLeaving: "RES" as const },
});

test("how much of the usual hours a starter or a leaver has worked is asked apart", () => {
  const record = { ...sickFrom("2026-10-12", "2026-11-30"), ...leftOn("2026-10-16") };
  // The sick days after the leaving don't count.
  expect(hoursNoticeOf(worked({}, record))).toMatchObject({ kind: "over", target: 125.22 });
  expect(warningTexts(worked({}, record))).toContainEqual(expect.stringMatching(/^Last day 16/u));
  // `leaver` asks somebody who left before the period for all of it.
  const gone = { ...sickFrom("2026-10-01", "2026-10-02"), ...leftOn("2026-10-05") };
  expect(hoursNoticeOf(worked({}, gone))).toBeNull();
});

// September's period has 21 working days.
test.each([
  ["the usual hours", 160, "2026-09-28", "2026-10-02", 121.9, false],
  ["hours without the sick days", 120, "2026-09-28", "2026-10-02", undefined, false],
  ["more than October can take off", 160, "2026-09-07", "2026-10-09", 0, true],
  // 105 hours at £10 for September: £50 a day, or 3.57 hours of today's.
  ["other usual hours", 105, "2026-09-28", "2026-10-02", 142.14, false, 105, 10],
] as const)("late sick days reduce the hours by what September paid: %s", (...row) => {
  const [_case, hours, start, end, target, isMore, hoursTotal = 160, hourlyPrice = 14] = row;
  const hourly = { salaryType: "hourly", hourlyPrice, hoursTotal } as const;
  const salaryDetails = { salaryType: "hourly", workingHours: hours, hourlyPrice };
  const september = paymentOf(payFacts(hourly), payEntry("2026-09-30", 0, { salaryDetails }));
  const record = {
    ...sickFrom(start, end),
    recentPayrolls: [recentPayrollOf(september)],
  };
  const payment = worked({}, record);
  expect(payment.summary).toMatchObject({ sspPeriod: isMore ? 616.25 : 123.25 });
  const notice = hoursNoticeOf(payment);
  expect(notice?.target).toBe(target);
  const reduced = notice && worked(acceptNotice(payment.row, notice), record);
  // Whoever has reduced the hours must not take them off again.
  for (const one of [payment, ...(reduced ? [reduced] : [])])
    expect(warningTexts(one).some((line) => /If hours were paid/u.test(line))).toBe(!notice);
  expect(hoursNoticeOf(worked({ workingHours: 0 }, record))).toBeNull();
});

describe("hours beside sick pay", () => {
  const hourly = { salaryType: "hourly", hourlyPrice: 14 } as const;
  const weekly = afterPayday(
    payFacts({ ...hourly, payrollType: "W1", hoursTotal: 37.5 }),
    "2026-10-02",
  );
  const reviewOf = (...payment: Parameters<typeof workedPayment>) =>
    warningTexts(workedPayment(...payment));
  const changeHours = (days: string, hours: string) =>
    `If this payment is for ${days}, change the hours from ${hours}: the sick days get sick pay. If it is for other days, enter the hours worked on those days.`;

  test("can be for other days, and typed ones are right", () => {
    const sick = { ...weekly, ...sickOn("2026-10-05", "2026-10-09") };
    expect(reviewOf(sick, "2026-10-09")).toEqual([changeHours("05/10–11/10", "37.5 to 0")]);
    expect(reviewOf(sick, "2026-10-09", { workingHours: 36 })).toEqual([]);
    // Paid for September, in the month of which she was sick on one day. The next days wait.
    const monthly = payFacts({ ...hourly, hoursTotal: 160 });
    const october = { ...afterPayday(monthly, "2026-09-10"), ...sickOn("2026-10-05", null) };
    expect(reviewOf(october, "2026-10-09")).toEqual([
      "Sickness from 06/10/2026 on counts in the next payment.",
      changeHours("06/09–05/10", "160 to 152.38"),
    ]);
    expect(reviewOf(afterPayday(october, "2026-10-09"), "2026-11-10")).toEqual([
      "Sickness from 06/11/2026 on counts in the next payment.",
      changeHours("06/10–05/11", "160 to 0"),
    ]);
  });

  test("that an earlier payment has had are named once, also on an early payday", () => {
    const monthly = payFacts({ ...hourly, hoursTotal: 160 });
    const sickSince = (typed = {}) => ({
      ...afterPayday(monthly, "2026-11-30", typed),
      ...sickOn("2026-11-09", "2026-11-12"),
    });
    expect(reviewOf(sickSince({ workingHours: 150 }), "2026-12-17")).toEqual([
      "SSP for 09/11–12/11 is paid now. If hours were paid for those days too, take them off.",
    ]);
    expect(reviewOf(sickSince(), "2026-12-17")).toEqual([
      "SSP for 09/11–12/11 is paid now. If hours are paid for those days too, here or in an earlier payment, change the hours from 160 to 129.52.",
    ]);
  });

  test("don't count for days that no payment has had since the last week", () => {
    const change = { from: "W1", to: "M1", effectiveFrom: "2026-11-06", gapDays: 32 } as const;
    const monthly = {
      ...weekly,
      payrollType: "M1",
      hoursTotal: 162.5,
      payrollTypeHistory: [{ ...change, changedAt: "2026-10-06" }],
      ...sickOn("2026-10-12", "2026-10-16"),
    } as const satisfies typeof weekly;
    expect(workedPayment(monthly, "2026-11-13").summary).toMatchObject({ sspPeriod: 123.25 });
    expect(reviewOf(monthly, "2026-11-13")).toEqual([
      "The last payment, on 02/10/2026, was at the old pay frequency. Check that no day is left out or paid twice.",
    ]);
    expect(reviewOf(afterPayday(monthly, "2026-11-13"), "2026-12-15")).toEqual([]);
  });

  const notAllOff = (days: string) =>
    `Check whether the hours of the sick days ${days} have all come off. If this payment or an earlier one is for those days, take off the rest.`;

  test("that were kept are asked about in the first payment that can take them off", () => {
    const sick = { ...weekly, ...sickOn("2026-10-05", "2026-10-09") };
    const kept = afterPayday(sick, "2026-10-09");
    // Hours that were reduced for a holiday are no answer, and neither is a week on leave.
    const holiday = { ...HOLIDAY, days: 1, hours: 7.5, calculated: 105, normalHours: 37.5 };
    const onHoliday = { holiday, holidayPay: 105, workingHours: 30, hoursBeforeReduce: 37.5 };
    expect(reviewOf(kept, "2026-10-16", onHoliday)).toEqual([notAllOff("05/10–09/10")]);
    const week = { ...HOLIDAY, days: 5, hours: 37.5, calculated: 525, normalHours: 37.5 };
    const allWeek = { holiday: week, holidayPay: 525, workingHours: 0, hoursBeforeReduce: 37.5 };
    const afterHoliday = afterPayday(kept, "2026-10-16", allWeek);
    expect(reviewOf(afterHoliday, "2026-10-23")).toEqual([notAllOff("05/10–09/10")]);
    const leave = { ...kept, statutoryMaternityPay: leaveFrom("2026-10-12", 1) };
    const afterLeave = afterPayday(leave, "2026-10-16", { workingHours: 0 });
    expect(reviewOf(afterLeave, "2026-10-23")).toContain(notAllOff("05/10–09/10"));
    const bonus = afterPayday(kept, "2026-10-16", { workingHours: 0, bonus: 100 });
    expect(reviewOf(bonus, "2026-10-23")).toContain(notAllOff("05/10–09/10"));
    // The absence was a mistake.
    const deleted = { ...kept, statutorySickPay: { ...sick.statutorySickPay, absences: [] } };
    expect(reviewOf(deleted, "2026-10-16")).toEqual([
      "This pay run no longer counts 05/10–09/10 as sickness: check their pay.",
    ]);
    // A payroll of an earlier release doesn't tell what it left.
    const recentPayrolls = kept.recentPayrolls.map(({ sickHoursLeft: _left, ...paid }) => paid);
    const older = { ...kept, recentPayrolls };
    expect(reviewOf(older, "2026-10-16")).toEqual([notAllOff("05/10–09/10")]);
    expect(reviewOf(afterPayday(older, "2026-10-16"), "2026-10-23")).toEqual([]);
    // One day was kept, and the hours typed a week later leave out that day and another.
    const twoDays = {
      ...older,
      recentPayrolls: older.recentPayrolls.map((paid) => ({
        ...paid,
        sickDays: paid.sickDays?.slice(-1),
      })),
      ...sickOn("2026-10-09", "2026-10-12"),
    };
    const bothOff = afterPayday(twoDays, "2026-10-16", { workingHours: 22.5 });
    expect(reviewOf(bothOff, "2026-10-23")).toEqual([]);
  });

  test("are asked about once more after the sickness, if the usual ones were kept", () => {
    const sick = { ...weekly, ...sickOn("2026-10-05", "2026-10-16") };
    const kept = afterPayday(sick, "2026-10-09");
    const second = afterPayday(kept, "2026-10-16", { workingHours: 0 });
    const rest = notAllOff("05/10–16/10");
    expect(reviewOf(second, "2026-10-23")).toEqual([rest]);
    expect(reviewOf(second, "2026-10-23", { workingHours: 0 })).toEqual([]);
    expect(reviewOf(afterPayday(second, "2026-10-23"), "2026-10-30")).toEqual([]);
    const reduced = afterPayday(sick, "2026-10-09", { workingHours: 0, hoursBeforeReduce: 37.5 });
    const none = afterPayday(reduced, "2026-10-16", { workingHours: 0, hoursBeforeReduce: 37.5 });
    expect(reviewOf(none, "2026-10-23")).toEqual([]);
  });

  const late = { ...afterPayday(weekly, "2026-10-09"), ...sickOn("2026-10-05", "2026-10-16") };

  test("that one payment couldn't take off are left to the next one", () => {
    // The note came after the first week, and the second had no hours left to take off for it.
    expect(reviewOf(late, "2026-10-16")).toEqual([
      "SSP for 05/10–16/10 is paid now. If hours are paid for those days too, here or in an earlier payment, change the hours from 37.5 to 0.",
    ]);
    const noted = afterPayday(late, "2026-10-16", { workingHours: 0, hoursBeforeReduce: 37.5 });
    expect(reviewOf(noted, "2026-10-23")).toEqual([notAllOff("05/10–16/10")]);
    // A file has the hours of the new week. Whoever edits them knows the others too.
    const hourLines = [{ kind: "normal" as const, hours: 30, rate: 14, amount: 420 }];
    expect(reviewOf(noted, "2026-10-23", { workingHours: 30, hourLines })).toEqual([
      notAllOff("05/10–16/10"),
    ]);
    const edited = { workingHours: 15, hourLines, linesEdited: true };
    expect(reviewOf(noted, "2026-10-23", edited)).toEqual([]);
    // Six days, noted after both weeks were paid.
    const both = ["2026-10-09", "2026-10-16"].reduce(
      (facts, day) => afterPayday(facts, day),
      weekly,
    );
    const longAgo = { ...both, ...sickOn("2026-10-05", "2026-10-12") };
    const off = afterPayday(longAgo, "2026-10-23", { workingHours: 0, hoursBeforeReduce: 37.5 });
    expect(reviewOf(off, "2026-10-30")).toEqual([notAllOff("05/10–12/10")]);
    // Three days, and a holiday of three: 7.5 hours are too many for this week.
    const three = { ...both, ...sickOn("2026-10-05", "2026-10-07") };
    const holiday = { ...HOLIDAY, days: 3, hours: 22.5, calculated: 315, normalHours: 37.5 };
    const withHoliday = { holiday, holidayPay: 315, workingHours: 0, hoursBeforeReduce: 37.5 };
    const noneLeft = afterPayday(three, "2026-10-23", withHoliday);
    expect(reviewOf(noneLeft, "2026-10-30")).toEqual([notAllOff("05/10–07/10")]);
    // Nobody works at the weekend, so a sickness then changes nothing.
    const { qualifyingDays, absences } = longAgo.statutorySickPay;
    const weekend = { start: "2026-10-24", end: "2026-10-25", awe: AWE };
    const noteOfWeekend = { qualifyingDays, absences: [...absences, weekend] };
    expect(reviewOf({ ...off, statutorySickPay: noteOfWeekend }, "2026-10-30")).toEqual([
      notAllOff("05/10–12/10"),
    ]);
    // A file has the hours of its own week, beside another late note.
    const again = { start: "2026-10-22", end: "2026-10-22", awe: AWE };
    const noteAgain = { qualifyingDays, absences: [...absences, again] };
    const file = afterPayday({ ...off, statutorySickPay: noteAgain }, "2026-10-30", {
      workingHours: 30,
      hourLines,
    });
    expect(reviewOf(file, "2026-11-06")).toEqual([notAllOff("05/10–12/10")]);
    // Four days of 7.5 hours, noted when the usual week had become shorter than that.
    const shorter = { ...afterPayday(weekly, "2026-10-09"), hoursTotal: 20 };
    const four = { ...shorter, ...sickOn("2026-10-05", "2026-10-08") };
    const none20 = afterPayday(four, "2026-10-16", { workingHours: 0, hoursBeforeReduce: 20 });
    expect(reviewOf(none20, "2026-10-23")).toEqual([notAllOff("05/10–08/10")]);
  });

  test("that were left over are asked about in the first hours that are typed during a leave", () => {
    const noted = afterPayday(late, "2026-10-16", { workingHours: 0, hoursBeforeReduce: 37.5 });
    const mother = { ...noted, statutoryMaternityPay: leaveFrom("2026-10-19", 39) };
    const rest = notAllOff("05/10–16/10");
    expect(reviewOf(mother, "2026-10-23")).not.toContain(rest);
    expect(reviewOf(mother, "2026-10-23", { workingHours: 20 })).toContain(rest);
    const paid = afterPayday(mother, "2026-10-23", { workingHours: 20 });
    expect(reviewOf(paid, "2026-10-30", { workingHours: 20 })).not.toContain(rest);
  });

  test("that were left over are asked about in the first salary", () => {
    const noted = afterPayday(late, "2026-10-16", { workingHours: 0, hoursBeforeReduce: 37.5 });
    const salaried = { ...noted, salaryType: "fixed", fixedSalary: 27_000 } as const;
    const rest = notAllOff("05/10–16/10");
    expect(reviewOf(salaried, "2026-10-23")).toContain(rest);
    expect(reviewOf(salaried, "2026-10-23", { salary: 100 })).not.toContain(rest);
    expect(reviewOf(afterPayday(salaried, "2026-10-23"), "2026-10-30")).toEqual([]);
    // Nothing came off a week without a salary.
    const bonus = afterPayday(salaried, "2026-10-23", { salary: 0, bonus: 100 });
    expect(reviewOf(bonus, "2026-10-30")).toContain(rest);
    // A new sickness comes off the salary by itself, and says nothing of the hours.
    const { qualifyingDays, absences } = late.statutorySickPay;
    const again = { start: "2026-10-21", end: "2026-10-21", awe: AWE };
    const sickAgain = { qualifyingDays, absences: [...absences, again] };
    expect(reviewOf({ ...salaried, statutorySickPay: sickAgain }, "2026-10-23")).toContain(rest);
  });

  test("that were typed aren't asked about again", () => {
    // The first week was paid a week behind, and the typed hours are those of its four sick days and a day's work.
    const sick = { ...weekly, ...sickOn("2026-10-06", "2026-10-12") };
    const kept = afterPayday(sick, "2026-10-09");
    const settled = afterPayday(kept, "2026-10-16", { workingHours: 7.5 });
    expect(reviewOf(settled, "2026-10-23")).toEqual([]);
    const overtime = afterPayday(kept, "2026-10-16", { workingHours: 40 });
    expect(reviewOf(overtime, "2026-10-23")).toEqual([notAllOff("06/10–12/10")]);
    const typed = afterPayday(late, "2026-10-16", { workingHours: 4 });
    expect(reviewOf(typed, "2026-10-23")).toEqual([]);
    // Typed hours may have left out the days, and the payment with their sick pay asks about that.
    const short = afterPayday(weekly, "2026-10-09", { workingHours: 30 });
    // A payroll of an earlier release doesn't tell whether its hours were typed.
    const { recentPayrolls, ...record } = afterPayday(weekly, "2026-10-09");
    const older = recentPayrolls.map(({ typedPay: _typedPay, ...payroll }) => payroll);
    for (const paid of [short, { ...record, recentPayrolls: older }]) {
      const unsure = { ...paid, ...sickOn("2026-10-05", "2026-10-06") };
      expect(reviewOf(unsure, "2026-10-16")).toEqual([
        "SSP for 05/10–06/10 is paid now. If hours were paid for those days too, take them off.",
      ]);
      expect(reviewOf(afterPayday(unsure, "2026-10-16"), "2026-10-23")).toEqual([]);
    }
  });

  test("stay open for the sick days that are left, if the sickness was shorter", () => {
    // Both weeks were taken for sick ones until she came back on the last day.
    const open = { ...afterPayday(weekly, "2026-10-09"), ...sickFrom("2026-10-05", null) };
    const back = {
      ...afterPayday(open, "2026-10-16", { workingHours: 0, hoursBeforeReduce: 37.5 }),
      ...sickOn("2026-10-05", "2026-10-15"),
    };
    expect(reviewOf(back, "2026-10-23")).toEqual([
      "This pay run no longer counts 16/10 as sickness: check their pay.",
      notAllOff("05/10–15/10"),
    ]);
    // The clerk settles the two days that weren't sick days. Friday's hours are still left.
    const friday = { ...afterPayday(weekly, "2026-10-09"), ...sickFrom("2026-10-09", null) };
    const sooner = {
      ...afterPayday(friday, "2026-10-16", { workingHours: 0, hoursBeforeReduce: 37.5 }),
      ...sickOn("2026-10-09", "2026-10-14"),
    };
    expect(reviewOf(sooner, "2026-10-23")).toEqual([
      "This pay run no longer counts 15/10–16/10 as sickness: check their pay.",
      notAllOff("09/10–14/10"),
    ]);
  });
});

test("a sickness that a leave ends leaves the days before both", () => {
  const record = {
    salaryType: "hourly",
    hourlyPrice: 14,
    hoursTotal: 160,
    ...sickFrom("2026-10-19", null),
    statutoryMaternityPay: { status: true, startDate: "2026-11-02", totalWeeks: 39, awe: AWE },
  } as const;
  const payment = worked({}, record);
  const notice = hoursNoticeOf(payment);
  // 9 of the 23 working days are worked, 10 are sick days, and 4 are on leave.
  const reduced = worked({ ...(notice && acceptNotice(payment.row, notice)) }, record);
  expect(reduced.summary?.basicPay).toBeCloseTo((160 * 14 * 9) / 23, 0);
});

test("an open row leaves the questions about its hours to its panel, which has their buttons", () => {
  const october = [
    {
      importId: "o",
      period: { freq: "M1", start: "2026-10-06", end: "2026-11-05" },
      people: [{ employeeId: "ada", name: "Ada Low", hours: 90 }],
    },
  ] as unknown as PhoneImport[];
  const payment = worked({ holiday: HOLIDAY }, {}, october);
  const asked = (step: "details" | "openRow") =>
    warningsOf(payment, step, texts.en).map(({ name }) => name);
  expect(asked("details")).toEqual(["hours", "phoneHours"]);
  expect(asked("openRow")).toEqual([]);
});

test("late hours from the phone are named for somebody who has a salary by now", () => {
  const september = [
    {
      importId: "s",
      period: { freq: "M1", start: "2026-09-06", end: "2026-10-05" },
      people: [{ employeeId: "ada", name: "Ada Low", hours: 180 }],
    },
  ] as unknown as PhoneImport[];
  const salaried = { salaryType: "fixed", fixedSalary: 36_000 } as const;
  const warningsAfter = (earlier: ReturnType<typeof paymentOf>) => {
    const days = { start: "2026-09-06", end: "2026-10-05" };
    const paidHours = [{ ...days, hours: earlier.payroll.workingHours ?? 0 }];
    const record = { ...salaried, recentPayrolls: [recentPayrollOf(earlier, { paidHours })] };
    return warningTexts(worked({}, record, september));
  };
  const salaryDetails = { salaryType: "hourly", workingHours: 160, hourlyPrice: 14 };
  const hourly = payFacts({ salaryType: "hourly", hourlyPrice: 14, hoursTotal: 160 });
  const byTheHour = paymentOf(hourly, payEntry("2026-09-30", 0, { salaryDetails }));
  expect(warningsAfter(byTheHour)).toContainEqual(
    "The employer entered 180 hours on the phone for the earlier period 06/09–05/10, and 160 were paid. Add 20 hours to this payment.",
  );
  const asSalary = paymentOf(payFacts(salaried), payEntry("2026-09-30", 3_000));
  expect(warningsAfter(asSalary)).toEqual([]);
});
