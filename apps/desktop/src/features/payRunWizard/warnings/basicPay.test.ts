import type { OpeningYtd } from "@quorvex/contracts/employee";
import type { Day } from "@quorvex/contracts/payPeriod";
import type { PayrollCreateRow } from "@quorvex/contracts/payrollCreateRow";
import {
  paid,
  paidBefore,
  payEntry,
  payFacts,
  recentPayrollOf,
} from "@quorvex/rules/test/payFacts";
import { expect, test } from "vitest";
import {
  afterPayday,
  asSent,
  leaveFrom,
  warningTexts,
  workedPayment,
} from "../../../../test/wizardPayments.ts";
import { blockingNote } from "../payment/blockingNote.ts";
import { namesByAdvice } from "../employees/leftOut.ts";
import { withoutBasicPay } from "../employees/withoutBasicPay.ts";
import type { RunRow } from "../payment/runRow.ts";
import { candidateOf } from "../run/selection.ts";
import { texts } from "../texts.ts";

const t = texts.en;
const BONUS_DAY = "2026-05-15";
const PAYDAY = "2026-05-29";
const DIRECTOR = payFacts({ jobTitle: "Director", director: { code: "AN" } });
const NOT_ALL = (range: string) =>
  `Not all of the usual basic pay was paid in ${range}. If some is still owed, add it here.`;
/** Without usual hours: they are different each month. */
const HOURLY = payFacts({ salaryType: "hourly", hourlyPrice: 14 });

test("a bonus alone says who can't have the salary afterwards", () => {
  const said = (facts: PayrollCreateRow, typed = {}) =>
    warningTexts(workedPayment(facts, BONUS_DAY, { salary: 0, bonus: 500, ...typed })).join();
  const onMaternityLeave = payFacts({ statutoryMaternityPay: leaveFrom("2026-05-25", 39) });
  expect(said(DIRECTOR)).toMatch(/until 05\/06\/2026, can't have a second payment/u);
  expect(said(onMaternityLeave)).toMatch(/can't have a second payment/u);
  const leaveOf = (start: string) => ({ statutoryMaternityPay: leaveFrom(start, 39) });
  const noHours = { workingHours: 0 };
  expect(said({ ...HOURLY, ...leaveOf("2026-05-25") }, noHours)).toMatch(/a second payment/u);
  expect(said({ ...HOURLY, ...leaveOf("2026-04-06") }, noHours)).toBe("");
  expect(said(payFacts())).toBe("");
  expect(said(DIRECTOR, { salary: 3000 })).toBe("");
  expect(said(DIRECTOR, { bonus: 0 })).toBe("");
  expect(said(onMaternityLeave, { bonus: 0 })).toBe("");
  const leaving = { status: true, dateOfLeaving: "2026-05-13", reasonForLeaving: "RES" } as const;
  expect(said(payFacts({ leavingDetails: leaving }))).toMatch(/this is the final payment/u);
  expect(said(DIRECTOR, { bonus: 0, ...TAX_FREE(120) })).toMatch(/a second payment/u);
  expect(said(payFacts(), { bonus: 0, ...TAX_FREE(120) })).toBe("");
  // A director who lives on bonuses.
  expect(said({ ...DIRECTOR, fixedSalary: 0 })).toBe("");
});

test("a director's £60 before the payday asks about the salary, in place of the date", () => {
  const said = (facts: PayrollCreateRow, typed: Partial<RunRow>, day: Day = "2026-06-10") =>
    warningTexts(workedPayment(afterPayday(facts, "2026-05-25"), day, typed));
  expect(said(DIRECTOR, { salary: 60 })).toEqual([
    "This pay period, until 05/07/2026, can't have a second payment. If more pay is due by then, add it here.",
  ]);
  const date = [expect.stringMatching(/^Last paid on 25\/05\/2026/u)];
  expect(said(DIRECTOR, {})).toEqual(date);
  // The usual pay is a part of the salary here.
  const back = { ...DIRECTOR, statutoryMaternityPay: leaveFrom("2026-05-01", 5) };
  expect(said(back, {})).toEqual(expect.arrayContaining(date));
  expect(said(payFacts(), { salary: 60 })).toEqual(date);
  // Two days before the payday, the date is no question.
  expect(said(DIRECTOR, { salary: 60 }, "2026-06-23")).toEqual([
    expect.stringMatching(/can't have a second payment/u),
  ]);
  expect(said(DIRECTOR, {}, "2026-06-23")).toEqual([]);
  expect(said(DIRECTOR, { salary: 60 }, "2026-06-25")).toEqual([]);
});

test("a director's missed payday that is paid late asks about the next one, before it and after it", () => {
  const missed = paidUntil("07-31 08-31", DIRECTOR);
  const said = (facts: PayrollCreateRow, day: Day, typed = {}) =>
    warningTexts(workedPayment(facts, day, typed));
  expect(said(missed, "2026-10-12")).toEqual([
    expect.stringMatching(/^No payment in/u),
    expect.stringMatching(/until 05\/11\/2026, can't have a second payment/u),
  ]);
  expect(said(missed, "2026-10-12", { salary: 6000 })).toHaveLength(1);
  const late = afterPayday(missed, "2026-10-12");
  expect(said(late, "2026-11-30")).toEqual([NOT_ALL("06/10–05/11")]);
  expect(said(late, "2026-11-30", { salary: 6000 })).toEqual([]);
  expect(said(afterPayday(late, "2026-11-30"), "2026-12-31")).toEqual([]);
});

test("a bonus after the last salary says so if that was for the time before", () => {
  const leaving = { status: true, dateOfLeaving: "2026-08-11", reasonForLeaving: "RES" } as const;
  const said = (payday: string, bonusDay: string, dateOfLeaving: string) => {
    const facts = paidBefore(payFacts(), [payday, 3000]);
    const left = { ...facts, leavingDetails: { ...leaving, dateOfLeaving } };
    const typed = { supplementary: true, salary: 0, bonus: 500 };
    return warningTexts(workedPayment(left, bonusDay, typed)).join();
  };
  expect(said("2026-08-10", "2026-08-14", "2026-08-11")).toMatch(/this is the final payment/u);
  expect(said("2026-08-10", "2026-08-28", "2026-08-11")).toMatch(/this is the final payment/u);
  expect(said("2026-08-10", "2026-08-28", "2026-07-31")).not.toMatch(/final payment/u);
  expect(said("2026-08-28", "2026-09-02", "2026-08-31")).not.toMatch(/final payment/u);
});

test("a bonus during a leave says so too if the salary of the month before may be due", () => {
  const mother = paidBefore(payFacts({ statutoryMaternityPay: leaveFrom("2026-10-21", 39) }), [
    "2026-10-09",
    3000,
  ]);
  const said = (payday: string) =>
    warningTexts(workedPayment(mother, payday, { salary: 0, bonus: 223 }));
  expect(said("2026-11-06")).toEqual([
    expect.stringMatching(/until 05\/12\/2026, can't have a second payment/u),
  ]);
  expect(said("2026-11-18")).toEqual([]);
  // Nothing was lowered by mistake in a month of shared parental leave.
  const father = payFacts({ sharedParentalPay: leaveFrom("2026-10-21", 12) });
  const lowered = workedPayment(father, "2026-11-27", { salary: 0, bonus: 223 });
  expect(warningTexts(lowered)).toEqual([]);

  // The leave was entered after the last payday.
  const { recentPayrolls } = paidBefore(payFacts(), ["2026-10-09", 3000]);
  const late = workedPayment({ ...mother, recentPayrolls }, "2026-11-10", {
    salary: 0,
    bonus: 223,
  });
  expect(warningTexts(late)).toEqual([
    expect.stringMatching(/can't have a second payment/u),
    expect.stringMatching(/check what the payment of 09\/10\/2026 has paid for the leave/u),
  ]);

  // Nobody would ask on the payday, when the leave pay is paid already.
  const child = { statutoryNeonatalCarePay: leaveFrom("2026-09-07", 4) };
  const back = workedPayment({ ...payFacts(child), recentPayrolls }, "2026-11-06", {
    salary: 0,
    bonus: 223,
  });
  expect(warningTexts(back).join()).toMatch(/check what the payment of 09\/10\/2026 has paid/u);
});

test("an extra payment without an amount is named, because the list of unpaid people leaves it out", () => {
  const bonus = payEntry(BONUS_DAY, 0, { additionalFields: { bonus: 500 } });
  const facts = { ...payFacts(), recentPayrolls: [recentPayrollOf(paid(payFacts(), bonus))] };
  const said = (salary: number) =>
    warningTexts(workedPayment(facts, PAYDAY, { supplementary: true, salary })).join();
  expect([said(0), said(2500)]).toEqual([t("warnings.emptyExtra"), ""]);
});

test("the next period's payment says that a bonus before it came without the salary", () => {
  const said = (facts: PayrollCreateRow, salary: number, typed = {}) => {
    const entry = payEntry(BONUS_DAY, salary, { additionalFields: { bonus: 500 } });
    const recentPayrolls = [recentPayrollOf(paid(facts, entry))];
    return warningTexts(workedPayment({ ...facts, recentPayrolls }, "2026-06-30", typed)).join();
  };
  expect(said(DIRECTOR, 0)).toBe(NOT_ALL("06/05–05/06"));
  expect(said(payFacts(), 0)).toBe(NOT_ALL("06/05–05/06"));
  expect(said(DIRECTOR, 0, { salary: 5000 })).toBe("");
  expect(said(DIRECTOR, 2500)).toBe("");
  expect(said({ ...DIRECTOR, fixedSalary: 0 }, 0)).toBe("");
});

test.each<[what: string, hoursTotal: number | undefined, pounds: Partial<RunRow>, asks: boolean]>([
  ["the pay for the hours", 100, { bonus: 1306 }, false],
  ["the pay for the hours, and a holiday", 100, { bonus: 706, holidayPay: 600 }, false],
  ["the pay of somebody without usual hours", undefined, { bonus: 1306 }, false],
  ["a bonus", 100, { bonus: 100 }, true],
  ["a bonus of somebody without usual hours", undefined, { bonus: 100 }, true],
])("pounds without hours, from a file, were %s", (_what, hoursTotal, pounds, asks) => {
  const facts = { ...HOURLY, hoursTotal };
  const february = afterPayday(facts, "2027-02-26", { workingHours: 0, ...pounds });
  const said = warningTexts(workedPayment(february, "2027-03-31", { workingHours: 90 }));
  expect(said).toEqual(asks ? [NOT_ALL("06/02–05/03")] : []);
});

test("late hours of a missed payday leave the next one open", () => {
  const missed = paidUntil("07-31 08-31", { ...HOURLY, hoursTotal: 100 });
  const late = afterPayday(missed, "2026-10-12");
  expect(warningTexts(workedPayment(late, "2026-11-30"))).toEqual([NOT_ALL("06/10–05/11")]);
});

const TAX_FREE = (amount: number) => ({
  adjustments: {
    nonTaxOrNIC: [{ key: 1, label: "Expenses", amount }],
    fromNetPay: [],
    payrollGiving: null,
  },
});

/** Paid on these days as usual. */
const paidUntil = (days: string, record: Partial<PayrollCreateRow> = {}) =>
  days.split(" ").reduce((staff, day) => afterPayday(staff, `2026-${day}`), payFacts(record));

test.each<[what: string, before: PayrollCreateRow, ...[day: string, typed: Partial<RunRow>][]]>([
  ["£60 that was owed", paidUntil("04-24 05-25"), ["06-10", { salary: 60 }]],
  [
    "two sums that were owed",
    paidUntil("04-24 05-25"),
    ["06-10", { salary: 60 }],
    ["06-12", { salary: 40, supplementary: true }],
  ],
  ["May's forgotten salary", paidUntil("03-25 04-24"), ["06-08", {}]],
  ["expenses", paidUntil("04-24 05-25"), ["06-10", { salary: 0, ...TAX_FREE(120) }]],
  ["what a starter was owed", payFacts({ dateStarted: "2026-05-27" }), ["06-10", { salary: 300 }]],
  [
    "£60 after a move from other software",
    payFacts({ openingYtd: { taxYearStart: 2026, lastPayDate: "2026-05-25" } as OpeningYtd }),
    ["06-10", { salary: 60 }],
  ],
])(
  "the payday names whoever has had just this in its pay period: %s",
  (_what, before, ...payments) => {
    const staff = payments.reduce(
      (now, [day, typed]) => afterPayday(now, `2026-${day}`, typed),
      before,
    );
    const colleague = paidUntil("03-25 04-24 05-25", { _id: "ben" });
    const namedOn = (day: Day, facts = staff) =>
      withoutBasicPay([candidateOf(asSent(facts), day)], day, t, [
        candidateOf(asSent(colleague), day),
      ]).map(({ name }) => name);
    expect(namedOn("2026-06-25")).toEqual(["Ada Low"]);
    // Pay that follows as an extra payment settles it, also with unpaid leave.
    const settled = afterPayday(staff, "2026-06-25", { salary: 2000, supplementary: true });
    expect(namedOn("2026-06-30", settled)).toEqual([]);
  },
);

const BY_THE_HOUR = { salaryType: "hourly", hourlyPrice: 15, hoursTotal: 20 } as const;
test.each<[what: string, record: Partial<PayrollCreateRow>, paydays: string, owedOn: Day]>([
  ["weekly, on Sundays", { payrollType: "W1", ...BY_THE_HOUR }, "06-20 06-27 07-04", "2027-07-02"],
  ["weekly, on a bank holiday", { payrollType: "W1" }, "05-17 05-24 05-31", "2027-05-28"],
  ["monthly, on a Saturday", {}, "05-10 06-10 07-10", "2027-07-09"],
  ["monthly, on a first Saturday", {}, "06-10 07-10", "2027-07-09"],
])("money that was owed, before closed banks, isn't the pay of the payday: %s", (...row) => {
  const [_what, record, days, owedOn] = row;
  const paydays = days.split(" ").map((day) => `2027-${day}`);
  const payday = paydays.pop() ?? "";
  const facts = paydays.reduce((now, day) => afterPayday(now, day), payFacts(record));
  const ben = candidateOf(asSent({ ...facts, _id: "ben" }), payday);
  const owed = { salary: 60, workingHours: 4 };
  const ada = candidateOf(asSent(afterPayday(facts, owedOn, owed)), payday);
  expect(withoutBasicPay([ada], payday, t, [ada, ben])).toMatchObject([{ name: "Ada Low" }]);
  // Everybody else had the payday's pay then, and unpaid leave can lower it.
  const early = candidateOf(asSent(afterPayday(ben.facts, owedOn)), payday);
  expect(withoutBasicPay([ada], payday, t, [ada, early])).toEqual([]);
});

test("money that was owed, after a missed payday, isn't the pay of the payday either", () => {
  const before = paidUntil("04-24 05-25");
  const owed = afterPayday(before, "2026-07-01", { salary: 60 });
  const saidAfter = (facts: PayrollCreateRow) => warningTexts(workedPayment(facts, "2026-07-24"));
  expect(saidAfter(owed)).toEqual([NOT_ALL("06/06–05/07")]);
  // June's salary came late, and was lower for unpaid leave.
  expect(saidAfter(afterPayday(before, "2026-07-01", { salary: 2000 }))).toEqual([]);
  const namedBeside = (colleague: PayrollCreateRow) => {
    const [ada, ben] = [owed, { ...colleague, _id: "ben" }].map((one) =>
      candidateOf(asSent(one), "2026-07-03"),
    );
    return ada && ben ? withoutBasicPay([ada], "2026-07-03", t, [ada, ben]) : null;
  };
  expect(namedBeside(before)).toMatchObject([{ name: "Ada Low" }]);
  // Everybody was paid late, and unpaid leave can lower that.
  expect(namedBeside(afterPayday(before, "2026-07-01"))).toEqual([]);
});

test("a missed payday names whoever has had a bonus since, and the date on which the salary can follow", () => {
  const salary = { fixedSalary: 30_000 };
  const bonus = { salary: 0, bonus: 300 };
  const withBonus = afterPayday(paidUntil("08-28 09-30", salary), "2026-11-03", bonus);
  const namedIn = (staff: PayrollCreateRow) => {
    const candidate = candidateOf(asSent(staff), "2026-10-30");
    return [...namesByAdvice(withoutBasicPay([candidate], "2026-10-30", t))];
  };
  expect(namedIn(withBonus)).toEqual([
    ["Make another pay run, dated 03/11/2026, and tick “Extra payment”.", ["Ada Low"]],
  ]);
  expect(candidateOf(asSent(withBonus), "2026-11-03").extraOffer).toEqual({
    ok: true,
    reason: "ok",
  });
  const followed = afterPayday(withBonus, "2026-11-03", { salary: 2500, supplementary: true });
  expect(namedIn(followed)).toEqual([]);
  // November's salary came next, so there is no way back.
  expect(namedIn(afterPayday(withBonus, "2026-11-30"))[0]?.[0]).toMatch(
    /a later payment in this tax/u,
  );
});

test.each<[what: string, before: string, day: Day, typed: Partial<RunRow>, payday: Day]>([
  ["£60 before Christmas", "10-30 11-30", "2026-12-17", { salary: 60 }, "2026-12-31"],
  ["November's salary, paid before Christmas", "09-04 10-05 11-05", "2026-12-18", {}, "2027-01-05"],
])("December's pay is still due after %s", (_what, before, day, typed, payday) => {
  const staff = asSent(afterPayday(paidUntil(before), day, typed));
  expect(withoutBasicPay([candidateOf(staff, payday)], payday, t)).toHaveLength(1);
});

test.each<[what: string, before: PayrollCreateRow, day: Day, typed: Partial<RunRow>, payday: Day]>([
  [
    "unpaid leave on the payday",
    paidUntil("04-24 05-25"),
    "2026-06-25",
    { salary: 1500 },
    "2026-06-30",
  ],
  [
    "June's whole salary, before a holiday",
    paidUntil("04-24 05-25"),
    "2026-06-10",
    {},
    "2026-06-25",
  ],
  [
    "two months together",
    paidUntil("03-25 04-24"),
    "2026-06-08",
    { salary: 6000, periodsCovered: 2 },
    "2026-06-25",
  ],
  [
    "two months' salary that was typed",
    paidUntil("03-25 04-24"),
    "2026-06-08",
    { salary: 6000 },
    "2026-06-25",
  ],
  [
    "another run before the payday",
    paidUntil("04-24 05-25"),
    "2026-06-10",
    { salary: 60 },
    "2026-06-12",
  ],
  [
    "December with unpaid leave, before Christmas",
    paidUntil("10-30 11-30"),
    "2026-12-18",
    { salary: 1500 },
    "2026-12-31",
  ],
  [
    "unpaid leave on the last Friday, soon after a move from other software",
    payFacts({ openingYtd: { taxYearStart: 2026, lastPayDate: "2026-05-29" } as OpeningYtd }),
    "2026-06-26",
    { salary: 1500 },
    "2026-06-30",
  ],
  [
    "December's salary, before Christmas and after a month without work",
    paidUntil("09-30 10-30"),
    "2026-12-18",
    {},
    "2026-12-31",
  ],
  [
    "fewer hours on a Friday",
    paidUntil("06-05 06-12", {
      payrollType: "W1",
      salaryType: "hourly",
      hourlyPrice: 15,
      hoursTotal: 40,
    }),
    "2026-06-19",
    { workingHours: 30 },
    "2026-06-20",
  ],
  [
    "nearly all hours, a day before the early payday",
    paidUntil("12-04 12-11 12-18", {
      payrollType: "W1",
      salaryType: "hourly",
      hourlyPrice: 15,
      hoursTotal: 37.5,
    }),
    "2026-12-23",
    { workingHours: 35 },
    "2026-12-24",
  ],
  [
    "expenses, before the payday",
    paidUntil("04-24 05-25"),
    "2026-06-10",
    { salary: 0, ...TAX_FREE(120) },
    "2026-06-12",
  ],
  [
    "the last day, on which the final payment came",
    paidUntil("04-24 05-25", {
      leavingDetails: { status: true, dateOfLeaving: "2026-06-12", reasonForLeaving: "RES" },
    }),
    "2026-06-12",
    { salary: 1200 },
    "2026-06-25",
  ],
])("the payday names nobody after %s", (_what, before, day, typed, payday) => {
  const staff = asSent(afterPayday(before, day, typed));
  const colleague = asSent(afterPayday({ ...before, _id: "ben" }, day));
  const left = { status: true, dateOfLeaving: "2026-01-30", reasonForLeaving: "RES" } as const;
  const leavers = ["cy", "dan"].map((_id) =>
    asSent({ ...payFacts({ ...before, leavingDetails: left }), _id, recentPayrolls: [] }),
  );
  const everybody = [staff, colleague, ...leavers].map((one) => candidateOf(one, payday));
  expect(withoutBasicPay(everybody.slice(0, 1), payday, t, everybody)).toEqual([]);
});

test("later runs of the period name whoever has had a bonus and no salary, and how to pay it", () => {
  const named = (facts: PayrollCreateRow) => [
    ...namesByAdvice(withoutBasicPay([candidateOf(asSent(facts), PAYDAY)], PAYDAY, t)),
  ];
  const after = (facts: PayrollCreateRow, salary: number, bonus: number, change = {}) => {
    const entry = payEntry(BONUS_DAY, salary, { additionalFields: { bonus } });
    return { ...facts, recentPayrolls: [recentPayrollOf(paid(facts, entry), change)] };
  };
  const withBonus = after(payFacts(), 0, 500);
  expect(named(withBonus)).toEqual([[expect.stringMatching(/“Extra payment”/u), ["Ada Low"]]]);
  expect(named(after(DIRECTOR, 0, 500))[0]?.[0]).toMatch(/for a director/u);
  const waiting = after(payFacts(), 0, 500, { submissionStatus: "pending" });
  expect(named(waiting)[0]?.[0]).toMatch(/until HMRC has accepted/u);
  expect(blockingNote(candidateOf(asSent(waiting), PAYDAY).flags, t)?.label).toMatch(
    /waiting for/u,
  );

  const { payment } = workedPayment(HOURLY, BONUS_DAY, { workingHours: 0, bonus: 500 });
  const recentPayrolls = payment ? [recentPayrollOf(payment)] : [];
  expect(named({ ...HOURLY, recentPayrolls })).toHaveLength(1);

  expect(named(payFacts())).toEqual([]);
  expect(named(after(payFacts(), 3000, 500))).toEqual([]);
  // Unpaid leave.
  expect(named(after(payFacts(), 0, 0))).toEqual([]);
  const salary = paid(withBonus, payEntry("2026-05-28", 3000, { supplementary: true }));
  const both = [...withBonus.recentPayrolls, recentPayrollOf(salary)];
  expect(named({ ...withBonus, recentPayrolls: both })).toEqual([]);
});
