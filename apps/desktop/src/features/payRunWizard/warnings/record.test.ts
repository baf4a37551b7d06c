import type { Day } from "@quorvex/contracts/payPeriod";
import type { PayrollCreateRow } from "@quorvex/contracts/payrollCreateRow";
import { paidBefore, payFacts, recentPayrollOf } from "@quorvex/rules/test/payFacts";
import { expect, test } from "vitest";
import {
  afterPayday,
  leaveFrom,
  warningTexts,
  workedPayment,
} from "../../../../test/wizardPayments.ts";
import { type RunRow, withLine } from "../payment/runRow.ts";

const line = (label: string, amount: number) => ({ key: 1, label, amount });

test("deductions of the last payment are named until they are entered again, or were left out once", () => {
  const facts = paidBefore(payFacts(), ["2026-08-28", 3000]);
  const adjustments = {
    nonTaxOrNIC: [line("Mileage", 45)],
    fromNetPay: [line("Court order", 120.5)],
    payrollGiving: 10,
  };
  const september = workedPayment(facts, "2026-09-30", { adjustments }).payment;
  const recentPayrolls = september ? [...facts.recentPayrolls, recentPayrollOf(september)] : [];
  const paid = { ...facts, recentPayrolls };
  expect(warningTexts(workedPayment(paid, "2026-10-30"))).toEqual([
    expect.stringMatching(/took off £130\.50 \(Court order, Payroll giving\)/u),
  ]);
  expect(warningTexts(workedPayment(paid, "2026-10-30", { adjustments }))).toEqual([]);
  const withoutGiving = { ...adjustments, payrollGiving: null };
  expect(warningTexts(workedPayment(paid, "2026-10-30", { adjustments: withoutGiving }))).toEqual([
    expect.stringMatching(/took off £10\.00 \(Payroll giving\)/u),
  ]);
  const ended = paidBefore(paid, ["2026-10-30", 3000]);
  expect(warningTexts(workedPayment(ended, "2026-11-27"))).toEqual([]);
});

type Lines = Record<string, number | number[]>;

test.each<[before: Lines, now: Lines, missing: string[]]>([
  [{ "Child maintenance": 150 }, { Advance: 200 }, ["£150.00 (Child maintenance)"]],
  [{ "Council tax": [100, 60] }, {}, ["£160.00 (Council tax, Council tax)"]],
  [{ "Council tax": [100, 60] }, { "Council tax": 60 }, ["£100.00 (Council tax)"]],
  [{ CMS: 150, Union: 10 }, { "Child maintenance": 150 }, ["£10.00 (Union)"]],
  [{ "Loan 3 of 10": 142.1 }, { "Loan 4 of 10": 151.35 }, []],
  [{ "Loan 10 of 10": 142.1, "Loan 1 of 10": 50 }, {}, ["£50.00 (Loan 1 of 10)"]],
  [{ "Avans 2/2": 50, "Court order 2/2/26": 60 }, {}, ["£60.00 (Court order 2/2/26)"]],
  // One new loan can't stand for both.
  [{ "Loan 3 of 10": 50, "Loan 1 of 5": 80 }, { "Loan 4 of 10": 50 }, ["£80.00 (Loan 1 of 5)"]],
  [{ "Court order": 120 }, { "Council tax order": 90 }, ["£120.00 (Court order)"]],
  [{ "4711": 120 }, { "0815": 90 }, ["£120.00 (4711)"]],
])("each deduction is looked for by itself: %j, then %j", (before, now, missing) => {
  const typed = (lines: Lines) => ({
    adjustments: {
      nonTaxOrNIC: [],
      fromNetPay: Object.entries(lines).flatMap(([label, amounts]) =>
        [amounts].flat().map((amount) => line(label, amount)),
      ),
      payrollGiving: null,
    },
  });
  const june = afterPayday(payFacts(), "2026-06-25", typed(before));
  const said = warningTexts(workedPayment(june, "2026-07-24", typed(now)));
  expect(said.map((text) => /took off (.*), and/u.exec(text)?.[1])).toEqual(missing);
});

test.each<[name: string, lines: [label: string, pounds: number][], asked: string[]]>([
  [
    "an advance that is half paid back",
    [
      ["Advance", 300],
      ["Advance, repaid", -150],
    ],
    ["Advance, repaid"],
  ],
  [
    "its last instalment",
    [
      ["Advance", 300],
      ["Advance, repaid", -150],
      ["Advance, repaid", -150],
    ],
    [],
  ],
  [
    "a refund of a court order that goes on",
    [
      ["Court order", -60],
      ["Court order refund", 120],
      ["Court order", -60],
    ],
    ["Court order"],
  ],
  [
    "expenses with the first word of a loan",
    [
      ["Car parking", 50],
      ["Car loan", -50],
    ],
    ["Car loan"],
  ],
])("after %s, the next payment asks for it or not", (_name, lines, asked) => {
  const paydays = ["2026-05-29", "2026-06-26", "2026-07-31", "2026-08-28"];
  const paid = lines.reduce((facts, [label, amount], index) => {
    const adjustments = withLine(undefined, { label, amount });
    return afterPayday(facts, paydays[index] ?? "", { adjustments });
  }, payFacts());
  const said = warningTexts(workedPayment(paid, paydays[lines.length] ?? ""));
  expect(said.map((text) => /took off £\d+\.00 \((.*)\)/u.exec(text)?.[1])).toEqual(asked);
});

const paidOn = (facts: PayrollCreateRow, ...payments: [day: Day, typed?: Partial<RunRow>][]) =>
  payments.reduce((now, [day, typed]) => afterPayday(now, day, typed), facts);

test("a deduction is looked for in the whole pay period that had the salary last", () => {
  const order = (...amounts: number[]) => ({
    adjustments: {
      nonTaxOrNIC: [],
      fromNetPay: amounts.map((amount) => line("Court order", amount)),
      payrollGiving: null,
    },
  });
  const said = (facts: PayrollCreateRow, day: Day, typed: Partial<RunRow> = {}) =>
    warningTexts(workedPayment(facts, day, typed));
  const asked = (date: string) => [
    expect.stringContaining(`The payment of ${date} took off £120.00 (Court order)`),
  ];
  const SALARY = { supplementary: true, salary: 3000 };
  const june = paidOn(payFacts(), ["2026-06-25", order(120)]);

  const bonus = paidOn(june, ["2026-07-10", { salary: 0, bonus: 500 }]);
  expect(said(bonus, "2026-07-24", SALARY)).toEqual(asked("25/06/2026"));
  expect(said(bonus, "2026-07-24", { ...SALARY, ...order(120) })).toEqual([]);
  expect(said(bonus, "2026-07-24", { ...SALARY, salary: 0, bonus: 90 })).toEqual([]);
  const owed = paidOn(june, ["2026-07-10", { salary: 60 }]);
  expect(said(owed, "2026-07-24", SALARY)).toEqual(asked("25/06/2026"));
  // July's payday was missed, and only the money that was owed was paid then.
  const [missed] = said(owed, "2026-08-25");
  expect(missed).toMatch(/Not all of the usual basic pay/u);
  expect(said(owed, "2026-08-25")).toEqual([missed, ...asked("25/06/2026")]);
  expect(said(paidOn(owed, ["2026-08-25"]), "2026-09-25")).toEqual([]);
  // The order has ended, for somebody who works less than the record says.
  const hours = { workingHours: 60 };
  const byTheHour = payFacts({ salaryType: "hourly", hourlyPrice: 15, hoursTotal: 160 });
  const withOrder = paidOn(byTheHour, ["2026-06-25", { ...hours, ...order(120) }]);
  expect(said(withOrder, "2026-07-24", hours)).toEqual(asked("25/06/2026"));
  expect(said(paidOn(withOrder, ["2026-07-24", hours]), "2026-08-25", hours)).toEqual([]);
  // The bonus had the month's instalment, and the salary that followed was right without it.
  const withBonus = paidOn(june, ["2026-07-10", { salary: 0, bonus: 500, ...order(120) }]);
  expect(said(withBonus, "2026-07-24", SALARY)).toEqual([]);
  expect(said(paidOn(withBonus, ["2026-07-24", SALARY]), "2026-08-25")).toEqual(
    asked("10/07/2026"),
  );

  // Each of the two payments had one of two orders with the same name.
  const both = paidOn(payFacts(), ["2026-06-25", order(120, 60)]);
  const withFirst = paidOn(both, ["2026-07-10", { salary: 300, ...order(120) }]);
  expect(said(withFirst, "2026-07-24", { ...SALARY, ...order(60) })).toEqual([]);

  const sabbatical = paidOn(june, ["2026-07-24", { salary: 0 }]);
  expect(said(sabbatical, "2026-08-25")).toEqual([
    expect.stringMatching(/no basic pay/u),
    ...asked("25/06/2026"),
  ]);
  // Nothing can come off these.
  const { adjustments } = order(0);
  const expenses = { ...adjustments, fromNetPay: [], nonTaxOrNIC: [line("Expenses", 60)] };
  expect(said(june, "2026-07-24", { salary: 0 })).toEqual([]);
  expect(said(june, "2026-07-10", { salary: 0, adjustments: expenses })).toEqual([]);
  // Deductions go on during a leave.
  const mother = payFacts({ statutoryMaternityPay: leaveFrom("2026-05-04", 39) });
  const leave = paidOn(mother, ["2026-06-25"], ["2026-07-24", order(120)]);
  expect(said(leave, "2026-08-25")).toEqual(asked("24/07/2026"));
  // But a court order takes nothing off maternity pay, and goes on after it.
  const summer = payFacts({ statutoryMaternityPay: leaveFrom("2026-06-29", 10) });
  const back = paidOn(summer, ["2026-06-25", order(120)], ["2026-07-24"], ["2026-08-25"]);
  expect(said(back, "2026-09-25")).toEqual(expect.arrayContaining(asked("25/06/2026")));
  // Also if a bonus was paid during the leave.
  const bonuses: [Day, Partial<RunRow>?][] = [["2026-07-24"], ["2026-08-25", { bonus: 381 }]];
  const withBonuses = paidOn(summer, ["2026-06-25", order(120)], ...bonuses);
  expect(said(withBonuses, "2026-09-25")).toEqual(expect.arrayContaining(asked("25/06/2026")));
});

test("after a month without pay, each usual salary asks until one was paid", () => {
  const said = (facts: PayrollCreateRow, day: Day, typed: Partial<RunRow> = {}) =>
    warningTexts(workedPayment(facts, day, typed));
  const ZERO = { salary: 0 };
  const asked = (date: string) => [
    `The payment of ${date} had no basic pay, and this one has the usual pay again: check that it is due.`,
  ];
  const july = paidOn(payFacts(), ["2026-06-25"], ["2026-07-25", ZERO]);
  expect(said(july, "2026-08-25")).toEqual(asked("25/07/2026"));
  expect(said(july, "2026-08-25", ZERO)).toEqual([]);
  expect(said(july, "2026-08-25", { salary: 1200 })).toEqual([]);
  expect(said(paidOn(july, ["2026-08-25", ZERO]), "2026-09-25")).toEqual(asked("25/08/2026"));
  expect(said(paidOn(july, ["2026-08-25"]), "2026-09-25")).toEqual([]);

  // Another question is about the same pay.
  const bonus = paidOn(payFacts(), ["2026-06-25"], ["2026-07-25", { salary: 0, bonus: 90 }]);
  expect(said(bonus, "2026-08-25")).toEqual([expect.stringMatching(/If some is still owed/u)]);
  // Expenses after the payday don't open its pay again.
  const expenses = { key: 1, label: "Expenses", amount: 66 };
  const later = paidOn(july, [
    "2026-08-03",
    {
      ...ZERO,
      supplementary: true,
      adjustments: { nonTaxOrNIC: [expenses], fromNetPay: [], payrollGiving: null },
    },
  ]);
  expect(said(later, "2026-08-25")).toEqual(asked("25/07/2026"));
  const mother = payFacts({ statutoryMaternityPay: leaveFrom("2026-06-01", 39) });
  const atHome = paidOn(mother, ["2026-05-25"], ["2027-02-25"], ["2027-03-25", ZERO]);
  const afterLeave = said(atHome, "2027-04-23").filter((text) =>
    /check that it is due/u.test(text),
  );
  expect(afterLeave).toEqual([]);
  const hourly = payFacts({ salaryType: "hourly", hourlyPrice: 15, hoursTotal: 160 });
  const noHours = paidOn(hourly, ["2026-06-25"], ["2026-07-25", { workingHours: 0 }]);
  expect(said(noHours, "2026-08-25")).toEqual([]);
});

test.each<[who: string, before: number, now: number, Partial<PayrollCreateRow>, isDue: boolean]>([
  ["from £9,600 to £14,400", 9_600, 14_400, {}, true],
  ["from £10,000, paid weekly", 10_000, 10_400, { payrollType: "W1" }, true],
  ["to £9,900", 9_600, 9_900, {}, false],
  ["from £30,000", 30_000, 33_000, {}, false],
  ["of somebody aged 20", 9_600, 14_400, { dateOfBirth: "2006-02-01" }, false],
  ["of somebody in the pension", 9_600, 14_400, { workplacePension: "opt-in" }, false],
])("a rise %s: most people with the new pay must be in a pension", (...row) => {
  const [, before, now, change, isDue] = row;
  const pension = { workplacePension: "opt-out", pensionReliefEffective: "net_pay" } as const;
  const out = payFacts({ ...pension, fixedSalary: before, ...change });
  const risen = { ...paidOn(out, ["2026-06-26"]), fixedSalary: now };
  const [payday, next] =
    change.payrollType === "W1" ? ["2026-07-03", "2026-07-10"] : ["2026-07-24", "2026-08-25"];
  const due = isDue ? " By law, most people with this pay must be in a pension." : "";
  const named = expect.stringMatching(
    new RegExp(`^Usual pay: £\\S+ before, £\\S+ now\\.${due}$`, "u"),
  );
  expect(warningTexts(workedPayment(risen, payday))).toEqual([named]);
  expect(warningTexts(workedPayment(paidOn(risen, [payday]), next))).toEqual([]);
  // The clerk typed the new pay first, and changed the record a payday later.
  const { salary } = workedPayment(risen, payday).row;
  const typedFirst = paidOn({ ...risen, fixedSalary: before }, [payday, { salary }]);
  const afterwards = workedPayment({ ...typedFirst, fixedSalary: now }, next);
  expect(warningTexts(afterwards)).toEqual(isDue ? [named] : []);
});

test("a rise in a month of unpaid leave is named when the new salary is first paid", () => {
  const risen = { ...paidOn(payFacts(), ["2026-05-25"]), fixedSalary: 39_600 };
  const said = (facts: PayrollCreateRow, day: Day) => warningTexts(workedPayment(facts, day));
  const june = paidOn(risen, ["2026-06-25", { salary: 1500 }]);
  expect(said(june, "2026-07-24")).toEqual(["Usual pay: £3,000.00 before, £3,300.00 now."]);
  expect(said(paidOn(june, ["2026-07-24"]), "2026-08-25")).toEqual([]);
  // The new salary was seen when it came as an extra payment.
  const owed = paidOn(
    risen,
    ["2026-06-10", { salary: 60 }],
    ["2026-06-25", { supplementary: true, salary: 3300 }],
  );
  expect(said(owed, "2026-07-24")).toEqual([]);
  const mother = payFacts({ statutoryMaternityPay: leaveFrom("2026-06-29", 10) });
  const onLeave = paidOn(mother, ["2026-05-25"], ["2026-06-25"], ["2026-07-24"], ["2026-08-25"]);
  const back = { ...onLeave, fixedSalary: 39_600 };
  const rise = "Usual pay: £3,000.00 before, £3,300.00 now.";
  expect(said(back, "2026-09-25")).toContain(rise);
  expect(said(paidOn(back, ["2026-09-25"]), "2026-10-23")).not.toContain(rise);
  // The clerk typed what was due beside the leave.
  const typedPart = paidOn(back, ["2026-09-25", { salary: 2400 }]);
  expect(said(typedPart, "2026-10-23")).toContain(rise);
  expect(said(paidOn(typedPart, ["2026-10-23"]), "2026-11-25")).not.toContain(rise);
});

const HOURLY = { salaryType: "hourly", hourlyPrice: 15 } as const;
test.each<
  [
    string,
    Partial<PayrollCreateRow>,
    Partial<RunRow>,
    Partial<PayrollCreateRow>,
    Partial<RunRow>,
    string[],
  ]
>([
  [
    "a salary after unpaid leave",
    {},
    { salary: 1500 },
    { fixedSalary: 39_600 },
    {},
    ["Usual pay: £3,000.00 before, £3,300.00 now."],
  ],
  ["a salary that was typed already", {}, { salary: 3300 }, { fixedSalary: 39_600 }, {}, []],
  ["no rise after unpaid leave", {}, { salary: 1500 }, {}, {}, []],
  [
    "a rate beside hours that are typed each time",
    HOURLY,
    { workingHours: 90 },
    { hourlyPrice: 16 },
    { workingHours: 80 },
    ["Hourly rate: £15.00 before, £16.00 now."],
  ],
  [
    "a rate that was typed already",
    HOURLY,
    { workingHours: 90, hourlyPrice: 16 },
    { hourlyPrice: 16 },
    { workingHours: 80 },
    [],
  ],
  ["no new rate", HOURLY, { workingHours: 90 }, {}, { workingHours: 80 }, []],
])("new pay is named after a payment that was typed: %s", (...row) => {
  const [_what, record, typed, change, now, said] = row;
  const before = paidOn(payFacts(record), ["2026-06-25", typed]);
  expect(warningTexts(workedPayment({ ...before, ...change }, "2026-07-24", now))).toEqual(said);
});

const EARLIER_NI =
  " The NI of earlier payments stays as it was. If it was wrong, see “Correct a mistake” in the guide.";
const IN_PENSION = {
  workplacePension: "opt-in",
  employeeRate: 5,
  employerRate: 3,
  pensionReliefEffective: "relief_at_source",
} as const;

test.each<[string, Partial<PayrollCreateRow>, Partial<PayrollCreateRow>, string[]]>([
  ["a typing error", IN_PENSION, { employeeRate: 50 }, ["Employee's pension: 5% before, 50% now."]],
  [
    "both rates",
    IN_PENSION,
    { employeeRate: 6, employerRate: 4 },
    ["Employee's pension: 5% before, 6% now. Employer's pension: 3% before, 4% now."],
  ],
  ["a first rate", { ...IN_PENSION, employeeRate: 0 }, { employeeRate: 5 }, []],
  ["leaving the pension", IN_PENSION, { workplacePension: "opt-out", employeeRate: 50 }, []],
  [
    "joining it again",
    { ...IN_PENSION, workplacePension: "opt-out" },
    { ...IN_PENSION, employeeRate: 4 },
    [],
  ],
  ["another letter", {}, { nicCategory: "J" }, [`NI letter: A before, J now.${EARLIER_NI}`]],
  [
    "no NI any more",
    {},
    { niLiable: false },
    [`National Insurance: due before, not due now.${EARLIER_NI}`],
  ],
  [
    "NI from now on",
    { niLiable: false },
    { niLiable: true },
    [`National Insurance: not due before, due now.${EARLIER_NI}`],
  ],
  [
    "“Pension payee” ticked by mistake",
    { pensionPayee: true },
    { pensionPayee: false },
    [`National Insurance: not due before, due now.${EARLIER_NI}`],
  ],
  [
    "it is ticked now",
    {},
    { pensionPayee: true },
    [`National Insurance: due before, not due now.${EARLIER_NI}`],
  ],
  ["a pensioner's letter", { pensionPayee: true }, { nicCategory: "C" }, []],
  // Born in 1958, not in 1985.
  [
    "a birth year, with the letter",
    { dateOfBirth: "1985-05-17" },
    { dateOfBirth: "1958-05-17", nicCategory: "C" },
    [`NI letter: A before, C now.${EARLIER_NI}`],
  ],
  [
    "a birth year that makes somebody older than 21",
    { dateOfBirth: "2006-05-17", nicCategory: "M" },
    { dateOfBirth: "1996-05-17" },
    [`NI letter: M before, A now.${EARLIER_NI}`],
  ],
  ["M at 21", { dateOfBirth: "2005-10-12", nicCategory: "M" }, { nicCategory: "A" }, []],
  ["Z at 21", { dateOfBirth: "2005-10-12", nicCategory: "Z" }, { nicCategory: "J" }, []],
  ["H at 25", { dateOfBirth: "2001-10-12", nicCategory: "H" }, { nicCategory: "A" }, []],
  [
    "State Pension age some months ago",
    { dateOfBirth: "1960-04-20" },
    { nicCategory: "C" },
    [`NI letter: A before, C now.${EARLIER_NI}`],
  ],
  ["State Pension age in this month", { dateOfBirth: "1960-06-29" }, { nicCategory: "C" }, []],
  ["a veteran's first year", { nicCategory: "V" }, { nicCategory: "A" }, []],
  [
    "three years in a Freeport",
    { nicCategory: "L", workplacePostcode: "TS1 1AA" },
    { nicCategory: "J" },
    [],
  ],
  ["the 16th birthday", { dateOfBirth: "2010-10-12" }, {}, []],
  ["a new loan", {}, { studentLoan: "yes", studentLoanPlan: "02" }, []],
])("the record's deductions are compared with the last payment: %s", (_, before, change, said) => {
  const facts = afterPayday(payFacts(before), "2026-09-28");
  const reviewOf = (staff: PayrollCreateRow) => warningTexts(workedPayment(staff, "2026-10-28"));
  expect(reviewOf(facts)).toEqual([]);
  expect(reviewOf({ ...facts, ...change })).toEqual(said);
  const [last] = facts.recentPayrolls;
  const ofEarlierRelease = last ? [{ ...last, record: undefined }] : [];
  expect(reviewOf({ ...facts, ...change, recentPayrolls: ofEarlierRelease })).toEqual([]);
  const next = afterPayday({ ...facts, ...change }, "2026-10-28");
  expect(warningTexts(workedPayment(next, "2026-11-27"))).toEqual([]);
});

test("what a typing error takes is asked about on the next payday, or as soon as it is corrected", () => {
  const inPension = { ...IN_PENSION, pensionReliefEffective: "net_pay" } as const;
  const facts = payFacts({ ...inPension, fixedSalary: 30_000, dateOfBirth: "1985-03-02" });
  const september = afterPayday(facts, "2026-09-28");
  const mistyped = workedPayment({ ...september, employeeRate: 50 }, "2026-10-28");
  expect(mistyped.summary?.pension).toBe(990);
  expect(warningTexts(mistyped)).toEqual(["Employee's pension: 5% before, 50% now."]);

  const paid = paidOn(facts, ["2026-08-28"], ["2026-09-28"], ["2026-10-28"]);
  const taken = paid.recentPayrolls.map(({ inPeriod }) => inPeriod?.eeNIC);
  expect(taken).toEqual([116.16, 116.16, 116.16]);
  const corrected = { ...paid, dateOfBirth: "1958-03-02", nicCategory: "C" };
  expect(warningTexts(workedPayment(corrected, "2026-11-27"))).toEqual([
    `NI letter: A before, C now.${EARLIER_NI}`,
  ]);
});
