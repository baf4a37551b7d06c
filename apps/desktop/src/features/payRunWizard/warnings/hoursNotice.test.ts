import type { SicknessAbsence } from "@quorvex/contracts/employee";
import type { PayrollCreateRow } from "@quorvex/contracts/payrollCreateRow";
import { aboutLateHours } from "@quorvex/rules/hours/lateHours";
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
import { type Facts, newRow, type RunRow } from "../payment/runRow.ts";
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
  notWorked: PhoneImport[] = [],
  colleagues: Facts[] = [],
) {
  const pay = { salaryType: "hourly", hourlyPrice: 14, hoursTotal: 160, ...record } as const;
  const facts = asSent(payFacts(pay));
  const basis = { paymentDate: PAYDAY, rates: config, today: PAYDAY, t: texts.en };
  const entered = enteredByEmployee(phoneImports, notWorked);
  const factsById = new Map([facts, ...colleagues].map((one) => [one._id, one]));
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

test("hours from the phone warn until the payment has them, and newer ones wait for arrears", () => {
  const entered = (importId: string, start: string, end: string, hours: number) =>
    ({
      importId,
      period: { freq: "M1", start, end },
      people: [{ employeeId: "ada", name: "Ada Low", hours }],
    }) as unknown as PhoneImport;
  const september = entered("s", "2026-09-06", "2026-10-05", 80);
  const october = entered("o", "2026-10-06", "2026-11-05", 90);
  // A colleague who was paid August's hours at the end of September.
  const hourly = payFacts({ salaryType: "hourly", hourlyPrice: 14, hoursTotal: 160 });
  const august = { start: "2026-08-06", end: "2026-09-05" };
  const paidLate = recentPayrollOf(paymentOf(hourly, payEntry("2026-09-30", 0)), {
    hoursPeriod: august,
  });
  const inArrears = [asSent({ ...hourly, _id: "ben", recentPayrolls: [paidLate] })];
  const warnings = (
    change: Partial<RunRow>,
    imports = [september, october],
    colleagues: Facts[] = [],
  ) => warningTexts(worked(change, {}, imports, [], colleagues), texts.en);
  expect(warnings({}, [october])).toEqual([
    expect.stringMatching(/^The employer entered 90 hours .* 06\/10–05\/11, .* has 160\./u),
  ]);
  expect(warnings({ workingHours: 90 }, [october])).toEqual([]);
  // The employer says that she hasn't worked.
  const none = [entered("o", "2026-10-06", "2026-11-05", 0)];
  expect(worked({}, {}, [], none).unusedHours).toMatchObject([{ hours: 0 }]);
  expect(worked({ workingHours: null }, {}, [], none).unusedHours).toEqual([]);
  // For an earlier period, that matters if this payday pays it.
  const noneBefore = [entered("s", "2026-09-06", "2026-10-05", 0)];
  expect(worked({}, {}, [], noneBefore).unusedHours).toEqual([]);
  const [advised] = warningsOf(worked({}, {}, [], noneBefore, inArrears), "review", texts.en);
  expect(advised?.text).toMatch(/^The employer entered 0 hours .* 06\/09–05\/10, .* has 160\./u);
  expect(advised?.advice?.changes).toEqual([{ workingHours: -160 }]);
  expect(worked({}, {}, [], none, inArrears).unusedHours).toEqual([]);
  expect(warnings({})).toHaveLength(2);
  const paid = (timesheetImportId: string, hours: number) => ({
    timesheetImportId,
    workingHours: hours,
    hourLines: [{ kind: "normal" as const, hours, rate: 14, amount: hours * 14 }],
  });
  const ofSeptember = { start: "2026-09-06", end: "2026-10-05" };
  const late = { ...paid("s", 80), hoursPeriod: ofSeptember };
  expect(warnings(late, undefined, inArrears)).toEqual([]);
  // Nothing shows that the employer pays so late, or only one payment that was late itself.
  const asked = [expect.stringMatching(/^The employer also entered 90 hours/u)];
  expect(warnings(late)).toEqual(asked);
  const inTime = asSent({
    ...hourly,
    _id: "cal",
    recentPayrolls: [{ ...paidLate, hoursPeriod: ofSeptember }],
  });
  const once = worked(late, { recentPayrolls: [paidLate] }, [september, october], [], [inTime]);
  expect(once.unusedHours).toMatchObject([{ hours: 90 }]);
  expect(warnings(paid("o", 90))).toEqual([expect.stringContaining("80 hours")]);
  expect(warnings(paid("file", 80), [september])).toEqual([expect.stringContaining("80 hours")]);
  // The employer corrected the hours after they were taken over.
  expect(warnings(paid("o", 70), [october])).toEqual([expect.stringContaining("90 hours")]);
  expect(warnings({ ...paid("o", 70), linesEdited: true }, [october])).toEqual([]);
  // The user has added September's, as the warning advises.
  const advice = [{ about: aboutLateHours("2026-09-06", 80), workingHours: 80 }];
  expect(warnings({ workingHours: 170, advice })).toEqual([]);
  expect(warnings({ ...paid("o", 170), linesEdited: true, advice })).toEqual([]);
  expect(warnings({ workingHours: 100, advice })).toEqual([expect.stringMatching(/ has 20\./u)]);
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
      people: [{ employeeId: "ada", name: "Ada Low", hours: 80 }],
    },
  ] as unknown as PhoneImport[];
  const salaried = { salaryType: "fixed", fixedSalary: 36_000 } as const;
  const warningsAfter = (earlier: ReturnType<typeof paymentOf>) => {
    const record = { ...salaried, recentPayrolls: [recentPayrollOf(earlier)] };
    return warningTexts(worked({}, record, [], september));
  };
  const salaryDetails = { salaryType: "hourly", workingHours: 160, hourlyPrice: 14 };
  const hourly = payFacts({ salaryType: "hourly", hourlyPrice: 14, hoursTotal: 160 });
  const byTheHour = paymentOf(hourly, payEntry("2026-09-30", 0, { salaryDetails }));
  expect(warningsAfter(byTheHour)).toContainEqual(
    expect.stringMatching(/80 hours .* earlier period 06\/09–05\/10, .* had 160\./u),
  );
  const asSalary = paymentOf(payFacts(salaried), payEntry("2026-09-30", 3_000));
  expect(warningsAfter(asSalary)).toEqual([]);
  // October's usual hours don't pay them, even if they are as many.
  const usual = { hoursTotal: 80, recentPayrolls: [recentPayrollOf(byTheHour)] };
  expect(worked({}, usual, september).unusedHours).toMatchObject([{ hours: 80 }]);
  expect(worked({}, { hoursTotal: 80 }, september).unusedHours).toEqual([]);
});

test("hours from the phone ask whether typed hours have paid the same days, and a correction names the difference", () => {
  const late = [
    {
      importId: "o",
      period: { freq: "M1", start: "2026-09-06", end: "2026-10-05" },
      people: [{ employeeId: "ada", name: "Ada Low", hours: 150 }],
    },
  ] as unknown as PhoneImport[];
  const imported = {
    timesheetImportId: "o",
    workingHours: 150,
    hourLines: [{ kind: "normal" as const, hours: 150, rate: 14, amount: 2_100 }],
  };
  const hourly = payFacts({ salaryType: "hourly", hourlyPrice: 14, hoursTotal: 160 });
  const salaryDetails = { salaryType: "hourly", workingHours: 142.5, hourlyPrice: 14 };
  const september = paymentOf(hourly, payEntry("2026-09-30", 0, { salaryDetails }));
  const settled = (...starts: string[]) => ({
    settledHours: starts.map((periodStart) => ({ periodStart, enteredAt: new Date() })),
  });
  const saidAfter = (paid: object, row: Partial<RunRow>, notWorked: PhoneImport[] = []) => {
    const recentPayrolls = [recentPayrollOf(september, paid)];
    const phone = notWorked.length > 0 ? [] : late;
    return warningTexts(worked(row, { recentPayrolls }, phone, notWorked), texts.en);
  };
  expect(saidAfter({}, imported)).toEqual([
    expect.stringMatching(/^These 150 hours .* payment of 30\/09\/2026 had 142\.5 hours\. If/u),
  ]);
  expect(saidAfter({}, { ...imported, linesEdited: true })).toEqual([]);
  // The employer pays in arrears: that payment had August's hours.
  expect(saidAfter(settled("2026-08-06"), imported)).toEqual([]);
  const corrected = (hours: number) =>
    late.map((one) => ({ ...one, people: one.people.map((person) => ({ ...person, hours })) }));
  const own = settled("2026-09-06");
  expect(saidAfter(own, {}, corrected(150))).toEqual([
    expect.stringMatching(/add 7\.5 hours to this payment/u),
  ]);
  expect(saidAfter(own, {}, corrected(140))).toEqual([
    expect.stringMatching(/take 2\.5 hours off this payment/u),
  ]);
  // They can be additional hours, and not the total.
  expect(saidAfter(own, {}, corrected(20))).toEqual([
    expect.stringMatching(/^The .* had 142\.5\. Ask .* add 20 hours .* take 122\.5 hours off\.$/u),
  ]);
  const about = aboutLateHours("2026-09-06", 20);
  const isAdded = { workingHours: 180, advice: [{ about, workingHours: 20 }] };
  expect(saidAfter(own, isAdded, corrected(20))).toEqual([]);
  // Beside October's hours from a file, they can be typed as overtime. October may have had overtime of its own.
  const ofOctober = { start: "2026-10-06", end: "2026-11-05" };
  const fromFile = { ...imported, timesheetImportId: "file", hoursPeriod: ofOctober };
  const overtime = { overtimePay: 280, overtimeHours: 20 };
  expect(saidAfter(own, { ...fromFile, ...overtime }, corrected(20))).toHaveLength(1);
  const added = { ...fromFile, ...overtime, advice: [{ about }] };
  expect(saidAfter(own, added, corrected(20))).toEqual([]);
  // A payment that settled other hours too doesn't tell how many were September's, but the employer's earlier entries may.
  const august = { periodStart: "2026-08-06", enteredAt: new Date(0), hours: 160 };
  const afterEntries = (...hours: (number | undefined)[]) => ({
    settledHours: [
      august,
      ...hours.map((one, index) => ({
        periodStart: "2026-09-06",
        enteredAt: new Date(index + 1),
        hours: one,
      })),
    ],
  });
  for (const [earlier, advice] of [
    [[140], /150 hours .* and 140 before that\. If .* add 10 hours/u],
    [[160, 145], /and 145 before that\. If .* add 5 hours/u],
    [[160], /and 160 before that\. If .* take 10 hours off/u],
    // The 20 hours can have been additional ones, or the total.
    [[140, 20], /If some of them haven't been paid yet/u],
    // A payment of an earlier release.
    [[undefined, 140], /If some of them haven't been paid yet/u],
  ] as const)
    expect(saidAfter(afterEntries(...earlier), {}, corrected(150))).toEqual([
      expect.stringMatching(advice),
    ]);
  // October's typed hours can be as many, or more by the difference.
  for (const workingHours of [150, 167.5])
    expect(saidAfter(own, { workingHours }, corrected(150))).toHaveLength(1);
  // These were the usual hours, or those that were paid already.
  expect(saidAfter({}, {}, corrected(142.5))).toEqual([]);
  // The payment had hours of two periods, so nobody knows how many were September's.
  expect(saidAfter(settled("2026-08-06", "2026-09-06"), {}, corrected(150))).toEqual([
    expect.stringMatching(/^The employer entered 150 hours .* If some of them haven't been paid/u),
  ]);
});
