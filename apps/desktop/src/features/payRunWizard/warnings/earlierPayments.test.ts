import type { Day, PayFrequency } from "@quorvex/contracts/payPeriod";
import type { PayrollCreateRow } from "@quorvex/contracts/payrollCreateRow";
import { config } from "@quorvex/rules/taxYear/taxYearConfig";
import { paidBefore, payFacts } from "@quorvex/rules/test/payFacts";
import { describe, expect, test } from "vitest";
import {
  afterPayday,
  asSent,
  leaveFrom,
  settled,
  sickOn,
  warningTexts,
  workedPayment,
} from "../../../../test/wizardPayments.ts";
import { formatDate } from "../../../shared/formats/dates.ts";
import { workedRowsOf } from "../run/newPayRun.ts";
import { opened, rowsPrepared, ticked } from "../run/runState.ts";
import { changedRow, NO_ADJUSTMENTS, NO_BASIC_PAY, type RunRow } from "../payment/runRow.ts";
import { type WorkedRow, workRow } from "../payment/workRow.ts";
import { texts } from "../texts.ts";

const TO_MONTHLY = { from: "W1", to: "M1", effectiveFrom: "2026-10-06" } as const;

test.each([
  ["M1", "2026-09-28", "2026-10-09", true],
  ["M1", "2026-09-28", "2026-10-16", true],
  ["M1", "2026-09-28", "2026-10-23", true],
  // The payday before a weekend or a bank holiday, and the last Friday of a shorter month.
  ["M1", "2026-09-28", "2026-10-26", false],
  ["M1", "2026-07-31", "2026-08-28", false],
  ["M1", "2026-11-30", "2026-12-11", true],
  ["M1", "2026-11-30", "2026-12-18", false],
  ["M3", "2026-06-30", "2026-08-31", true],
  ["M3", "2026-06-30", "2026-09-30", false],
  ["W2", "2026-10-02", "2026-10-09", true],
  ["W2", "2026-12-11", "2026-12-18", true],
  ["W1", "2026-10-02", "2026-10-06", true],
  ["W1", "2026-10-02", "2026-10-08", false],
] as const)(
  "%s pay, last paid on %s and now on %s: warns of a payday that isn't theirs: %s",
  (payrollType, last, payday, warns) => {
    const facts = paidBefore(payFacts({ payrollType }), [last, 1000]);
    const payment = workedPayment(facts, payday);
    expect(payment.refusal).toBeNull();
    const warned = warningTexts(payment).some((text) => text.startsWith("Last paid on"));
    expect(warned).toBe(warns);
  },
);

test.each<[netChange: number, typed: Partial<RunRow>, said: string[]]>([
  [
    -200,
    {},
    [
      "The net pay of 28/10/2026 was £200.00 more before its pay run was made again. If that was paid, and isn't settled yet, take it off this net pay.",
    ],
  ],
  [
    80,
    {},
    [
      "The net pay of 28/10/2026 was £80.00 less before its pay run was made again. If only that was paid, and the rest isn't settled yet, add it to this net pay.",
    ],
  ],
  [
    -200,
    {
      adjustments: {
        nonTaxOrNIC: [],
        fromNetPay: [{ key: 1, label: "October", amount: 200 }],
        payrollGiving: null,
      },
    },
    [],
  ],
])("after a run was made again late, %d", (netChange, typed, said) => {
  const { recentPayrolls, ...facts } = paidBefore(
    payFacts(),
    ["2026-09-28", 3000],
    ["2026-10-28", 3000],
  );
  const [september, october] = recentPayrolls.map((paid) => ({ ...paid, netChange }));
  const saidAfter = (...paid: typeof recentPayrolls) =>
    warningTexts(workedPayment({ ...facts, recentPayrolls: paid }, "2026-11-27", typed)).filter(
      (text) => text.includes("made again"),
    );
  if (!september || !october) throw new Error("not paid");
  expect(saidAfter(september, october)).toEqual(said);
  const before = workedPayment({ ...facts, recentPayrolls: [september, october] }, "2026-11-27");
  const after = settled(before);
  expect(warningTexts(after)).toEqual([]);
  const netOf = ({ summary }: WorkedRow) => summary?.netSalary ?? 0;
  expect(netOf(after) - netOf(before)).toBeCloseTo(netChange);
  const removed = changedRow(after.row, { adjustments: NO_ADJUSTMENTS });
  expect(warningTexts(workRow(removed, after.basis))).toEqual(warningTexts(before));
  const { adjustments } = after.row;
  const paid = { ...facts, recentPayrolls: [september, october] };
  const november = afterPayday(paid, "2026-11-27", adjustments && { adjustments });
  expect(warningTexts(workedPayment(november, "2026-12-31"))).toEqual([]);
  // Only the next payday asks.
  expect(saidAfter(september, { ...october, netChange: 0 })).toEqual([]);
});

test.each<
  [
    paydays: Day[],
    payday: Day,
    frequencies: PayFrequency[],
    asked: string | null,
    own?: PayFrequency,
  ]
>([
  // "Select all" on a Friday of the weekly staff.
  [["2026-11-30"], "2026-12-18", ["M1", "W1"], "30/11/2026"],
  [["2026-10-30"], "2026-11-27", ["M1", "W1"], "30/10/2026"],
  [["2026-05-29"], "2026-06-26", ["M1", "W2"], "29/05/2026"],
  [["2026-11-30"], "2026-12-18", ["M1"], null],
  // The payday of both.
  [["2026-09-30"], "2026-10-30", ["M1", "W1"], null],
  [["2026-08-28"], "2026-09-28", ["M1", "W1"], null],
  // On the last Friday of each month.
  [["2026-08-28", "2026-09-25", "2026-10-30"], "2026-11-27", ["M1", "W1"], null],
  [["2026-04-24", "2026-05-29", "2026-06-26"], "2026-07-24", ["M1", "W1"], "26/06/2026"],
  [["2026-08-28", "2026-09-30", "2026-10-30"], "2026-11-27", ["M1", "W1"], "30/10/2026"],
  // On the fourth one.
  [["2026-04-24", "2026-05-22", "2026-06-26"], "2026-07-24", ["M1", "W1"], null],
  // "Select all" on a payday of the monthly staff, a day or two before the Friday of the weekly staff.
  [["2026-10-23"], "2026-10-28", ["M1", "W1"], "23/10/2026", "W1"],
  [["2027-01-22"], "2027-01-28", ["M1", "W1"], "22/01/2027", "W1"],
  [["2026-10-23"], "2026-10-28", ["W1"], null, "W1"],
  [["2026-10-23"], "2026-10-30", ["M1", "W1"], null, "W1"],
  // A Friday after one that was made up for on the Wednesday after.
  [["2026-07-31", "2026-08-14", "2026-09-02"], "2026-09-11", ["W2"], null, "W2"],
  [["2026-07-31", "2026-08-14", "2026-09-02"], "2026-09-09", ["W2"], "02/09/2026", "W2"],
  // The weekly staff's payday before Good Friday was missed, or had its run, and the next one is on 2 April.
  [["2027-03-12", "2027-03-19"], "2027-04-01", ["M1", "W1"], "19/03/2027", "W1"],
  [["2027-03-12", "2027-03-19"], "2027-04-02", ["M1", "W1"], null, "W1"],
  [["2027-03-12", "2027-03-19", "2027-03-25"], "2027-04-01", ["M1", "W1"], "25/03/2027", "W1"],
  // The Monday after a missed Friday.
  [["2026-10-09", "2026-10-16"], "2026-10-26", ["M1", "W1"], null, "W1"],
  // The monthly staff's payday in September was missed.
  [["2026-07-31", "2026-08-28"], "2026-10-16", ["M1", "W1"], "28/08/2026"],
  [["2026-07-31", "2026-08-28"], "2026-10-30", ["M1", "W1"], null],
  // The payday in June was made up for on a Saturday. The next one is before a weekend.
  [["2027-03-10", "2027-05-10", "2027-06-26"], "2027-07-09", ["M1"], null],
  // Before Good Friday, and everybody before Christmas.
  [["2027-03-19"], "2027-03-25", ["M1", "W1"], null, "W1"],
  [["2026-12-18"], "2026-12-23", ["M1", "W1"], null, "W1"],
])("staff last paid on %o are asked about on %s in a run for %o: %s", (...row) => {
  const [paydays, payday, frequencies, asked, payrollType = "M1"] = row;
  const facts = paidBefore(
    payFacts({ payrollType }),
    ...paydays.map((day) => [day, 3000] as [Day, number]),
  );
  const worked = workedPayment(facts, payday);
  const context = {
    frequencies,
    lastPaidPeriods: {},
    hoursFiles: [],
    replacedPay: [],
    leftOut: [],
    notes: [],
    paidTwice: [],
  };
  const said = warningTexts({ ...worked, basis: { ...worked.basis, context } });
  expect(said.filter((text) => !text.startsWith("No payment in"))).toEqual(
    asked ? [`Last paid on ${asked}: check the payment date, or remove this row.`] : [],
  );
});

test("after a bonus by itself, the last payday is that of the salary that followed", () => {
  const june = afterPayday(payFacts(), "2026-06-16", { salary: 0, bonus: 363 });
  const facts = afterPayday(june, "2026-06-26", { supplementary: true, salary: 3000 });
  const said = (payday: Day) => warningTexts(workedPayment(facts, payday));
  expect(said("2026-07-17")).toEqual([expect.stringMatching(/^Last paid on 26\/06\/2026/u)]);
  expect(said("2026-07-28")).toEqual([]);
});

test("without usual hours, a few extra hours are no payday", () => {
  const record = payFacts({ salaryType: "hourly", hourlyPrice: 14, hoursTotal: undefined });
  const september = afterPayday(record, "2026-09-30", { workingHours: 100 });
  const saidAfter = (workingHours: number, october: Partial<RunRow>) => {
    const paid = afterPayday(september, "2026-10-30", october);
    const extra = afterPayday(paid, "2026-11-04", { supplementary: true, workingHours });
    return warningTexts(workedPayment(extra, "2026-11-27", { workingHours: 100 }));
  };
  expect(saidAfter(5, { workingHours: 100 })).toEqual([]);
  expect(saidAfter(5, { workingHours: 8 })).toEqual([]);
  expect(saidAfter(96, { workingHours: 100 })).toEqual([
    expect.stringMatching(/^Last paid on 04\/11\/2026/u),
  ]);
});

test("after a missed payday that was paid late, the last payday is that of the next salary", () => {
  const missed = ["2026-10-30", "2026-12-01", "2027-01-11"] as const;
  const late = missed.reduce((now, day) => afterPayday(now, day), payFacts());
  const facts = afterPayday(late, "2027-02-01", { supplementary: true, salary: 3000 });
  const said = (payday: Day) => warningTexts(workedPayment(facts, payday));
  expect(said("2027-02-08")).toEqual([expect.stringMatching(/^Last paid on 01\/02\/2027/u)]);
  expect(said("2027-03-01")).toEqual([]);
});

test("after a bonus whose payday was skipped, the salary isn't too soon", () => {
  const may = afterPayday(payFacts(), "2027-05-10");
  const bonus = afterPayday(may, "2027-07-02", { salary: 0, bonus: 500 });
  expect(warningTexts(workedPayment(bonus, "2027-07-09"))).toEqual([
    "Not all of the usual basic pay was paid in 06/06–05/07. If some is still owed, add it here.",
  ]);
});

describe("the same bonus from two people", () => {
  const november = afterPayday(payFacts(), "2026-11-30", { bonus: 300 });
  const early = afterPayday(november, "2026-12-11", { salary: 0, bonus: 300 });
  const salary = { supplementary: true, salary: 3000 };
  const late = afterPayday(november, "2026-12-02", { supplementary: true, salary: 0, bonus: 45 });

  test.each<[string, PayrollCreateRow, Day, Partial<RunRow>, ...paidOn: string[]]>([
    ["on the payday, too", early, "2026-12-31", { ...salary, bonus: 300 }, "11/12/2026"],
    ["another sum", early, "2026-12-31", { ...salary, bonus: 250 }],
    ["another kind of pay", early, "2026-12-31", { ...salary, commission: 300 }],
    [
      "after the payday",
      november,
      "2026-12-02",
      { ...NO_BASIC_PAY, supplementary: true, bonus: 300 },
      "30/11/2026",
    ],
    ["in the next pay period", late, "2026-12-31", { bonus: 45 }, "02/12/2026"],
    ["each month", november, "2026-12-31", { bonus: 300 }],
    [
      "in two extra payments on one day, which have a warning of their own",
      late,
      "2026-12-02",
      { ...NO_BASIC_PAY, supplementary: true, bonus: 45 },
    ],
  ])("%s", (_when, facts, payday, typed, ...paidOn) => {
    const worked = workedPayment(facts, payday, typed);
    const saidOf = (one: WorkedRow) =>
      warningTexts(one).flatMap((text) => /already paid on (\S+)\./u.exec(text)?.[1] ?? []);
    expect(saidOf(worked)).toEqual(paidOn);
    expect(saidOf(settled(worked, true))).toEqual([]);
    expect(settled(worked).row.bonus).toBe(paidOn.length > 0 ? 0 : worked.row.bonus);
  });
});

test("a bonus with leave pay was paid on the month's payday", () => {
  const father = payFacts({ sharedParentalPay: leaveFrom("2027-05-03", 10) });
  const april = afterPayday(father, "2027-04-28");
  const may = afterPayday(april, "2027-05-28", { salary: 0, bonus: 1517 });
  const said = warningTexts(workedPayment(may, "2027-06-14", { salary: 0 }));
  expect(said).toContainEqual(expect.stringMatching(/^Last paid on 28\/05\/2027/u));
});

test("a salary that was missed is named, until the payment covers the periods", () => {
  const facts = paidBefore(payFacts(), ["2026-08-28", 3000]);
  const october = (typed = {}) => warningTexts(workedPayment(facts, "2026-10-30", typed));
  expect(october()).toEqual([expect.stringMatching(/^No payment in 06\/09–05\/10\./u)]);
  expect(october({ periodsCovered: 2, salary: 6000 })).toEqual([]);
  expect(october({ periodsCovered: 2 })).toEqual([
    expect.stringMatching(/it would be £6,000\.00/u),
  ]);
});

test.each<[string, Partial<PayrollCreateRow>, boolean]>([
  ["on maternity leave", { statutoryMaternityPay: leaveFrom("2026-12-07", 39) }, false],
  ["sick", sickOn("2026-12-07", null), false],
  ["at work in the month before", { statutoryMaternityPay: leaveFrom("2027-02-15", 39) }, true],
])("somebody who was %s can be owed pay for a missed payday: %s", (_who, record, isNamed) => {
  const saidOn = (payday: Day, ...paydays: Day[]) => {
    const facts = paydays.reduce((paid, day) => afterPayday(paid, day), payFacts(record));
    return warningTexts(workedPayment(facts, payday)).join("\n");
  };
  const thisYear = saidOn("2027-03-31", "2026-12-31", "2027-01-29");
  expect(thisYear.includes("No payment in 06/02–05/03")).toBe(isNamed);
  const lastYear = saidOn("2027-04-30", "2027-01-29", "2027-02-26");
  expect(lastYear.includes("1 pay period of last tax year")).toBe(isNamed);
});

describe("hours of a missed payday are asked about", () => {
  const hourly = (payrollType: PayFrequency, ...paydays: string[]) =>
    paydays.reduce(
      (facts, payday) => afterPayday(facts, `2026-${payday}`),
      payFacts({ payrollType, salaryType: "hourly", hourlyPrice: 15, hoursTotal: 40 }),
    );
  const JUNE = ["06-05", "06-12", "06-19", "06-26", "07-03"];
  const weekly = hourly("W1", ...JUNE);
  const casual = hourly("W1", "06-05", "06-19", "07-03");
  const forgotten = hourly("W1", "06-05", "06-19", "06-26", "07-03");
  const monthly = hourly("M1", "05-29", "06-30", "07-31");
  const withoutHours = afterPayday(hourly("W1", "06-26"), "2026-07-03", { workingHours: 0 });
  const withBonus = afterPayday(weekly, "2026-07-10", { workingHours: 0, bonus: 100 });

  function saidOn(payday: Day, asked: PayrollCreateRow, others: PayrollCreateRow[] = []): string {
    const staff = [asked, ...others].map((one, index) => asSent({ ...one, _id: `${index}` }));
    const state = rowsPrepared(ticked(opened(staff, payday), "0", "normal"));
    const [worked] = workedRowsOf(state, { rates: config, today: payday, t: texts.en });
    return worked ? warningTexts(worked).join("\n") : "";
  }

  test.each<[string, PayrollCreateRow, PayrollCreateRow[], Day, string | null]>([
    ["if nobody was paid", weekly, [], "2026-07-31", "06/07–26/07"],
    ["beside others who weren't", weekly, [casual], "2026-07-31", "06/07–26/07"],
    ["also if others had a bonus", weekly, [withBonus], "2026-07-31", "06/07–26/07"],
    ["for a month", monthly, [weekly], "2026-09-30", "06/08–05/09"],
    ["not if others were paid", weekly, [hourly("W1", ...JUNE, "07-10")], "2026-07-31", null],
    ["after the first payday of a company", hourly("W1", "06-05"), [], "2026-06-19", "08/06–14/06"],
    ["also of a starter", hourly("W1", "07-03"), [weekly], "2026-07-17", "06/07–12/07"],
    ["also if a week was forgotten before", forgotten, [], "2026-07-17", "06/07–12/07"],
    ["not of casual staff", casual, [], "2026-07-31", null],
    ["not of staff without hours", withoutHours, [weekly], "2026-07-17", null],
    ["not in the first payment of a starter", hourly("W1"), [weekly], "2026-07-17", null],
    ["not on the next payday", weekly, [], "2026-07-10", null],
    ["on the payday after it", weekly, [], "2026-07-17", "06/07–12/07"],
    ["not if the sentence beside the payment date does", weekly, [], "2026-07-13", null],
  ])("%s", (_when, asked, others, payday, range) => {
    expect(/No payment in (\S+)\./u.exec(saidOn(payday, asked, others))?.[1] ?? null).toBe(range);
  });

  test("between the paydays, with the payment date for it", () => {
    expect(saidOn("2026-07-20", weekly)).toContain(
      "No payment in 06/07–19/07. If pay is owed for that time, use 17/07/2026 as the payment date.",
    );
  });
});

describe("the first payday after a change of pay frequency", () => {
  const colleague = (payrollType: PayFrequency, ...paydays: Day[]) =>
    paydays.reduce((facts, day) => afterPayday(facts, day), payFacts({ payrollType, _id: "bea" }));
  const MONTHLY = colleague("M1", "2026-07-24", "2026-08-25", "2026-09-25");
  const ON_THE_10TH = colleague("M1", "2026-08-10", "2026-09-10");
  const ON_THE_15TH = colleague("M1", "2026-08-14", "2026-09-15");
  const WEEKLY = colleague("W1", "2026-10-02", "2026-10-09");

  test.each<
    [
      what: string,
      change: { from: PayFrequency; to: PayFrequency; effectiveFrom: Day },
      last: Day,
      colleagues: PayrollCreateRow[],
      payday: Day,
      asked: boolean,
    ]
  >([
    ["a weekly payday", TO_MONTHLY, "2026-10-02", [MONTHLY], "2026-10-09", true],
    ["a later weekly payday", TO_MONTHLY, "2026-10-02", [MONTHLY], "2026-10-16", true],
    ["the colleagues' payday", TO_MONTHLY, "2026-10-02", [MONTHLY], "2026-10-23", false],
    [
      "the colleagues' payday, after their run",
      TO_MONTHLY,
      "2026-10-02",
      [afterPayday(MONTHLY, "2026-10-23")],
      "2026-10-26",
      false,
    ],
    ["a month after theirs", TO_MONTHLY, "2026-10-02", [MONTHLY], "2026-11-25", false],
    // September's salary comes in October, and the wages for September were paid each week.
    ["a payday for the month before", TO_MONTHLY, "2026-10-02", [ON_THE_10TH], "2026-10-09", true],
    [
      "the next one for a month before",
      TO_MONTHLY,
      "2026-10-02",
      [ON_THE_10TH],
      "2026-11-10",
      false,
    ],
    [
      "the colleagues' payday on the 15th",
      TO_MONTHLY,
      "2026-10-02",
      [ON_THE_15TH],
      "2026-10-15",
      false,
    ],
    ["a weekly payday, alone", TO_MONTHLY, "2026-10-02", [], "2026-10-09", true],
    ["a month's end, alone", TO_MONTHLY, "2026-10-02", [], "2026-10-30", false],
    [
      "18 days later, alone",
      { ...TO_MONTHLY, effectiveFrom: "2026-11-06" },
      "2026-10-23",
      [],
      "2026-11-10",
      false,
    ],
    [
      "one week of two",
      { from: "W1", to: "W2", effectiveFrom: "2026-10-05" },
      "2026-10-02",
      [],
      "2026-10-09",
      true,
    ],
    [
      "the weekly payday after a month",
      { from: "M1", to: "W1", effectiveFrom: "2026-10-12" },
      "2026-09-25",
      [WEEKLY],
      "2026-10-16",
      false,
    ],
  ])("%s", (_what, change, last, colleagues, payday, asked) => {
    const before = paidBefore(payFacts({ payrollType: change.from }), [last, 700]);
    const changed = {
      ...before,
      payrollType: change.to,
      payrollTypeHistory: [{ ...change, gapDays: 0, changedAt: change.effectiveFrom }],
    };
    const worked = workedPayment(changed, payday);
    const staff = [changed, ...colleagues].map(asSent).map((one) => [one._id, one] as const);
    const basis = { ...worked.basis, factsById: new Map(staff) };
    expect(worked.refusal).toBeNull();
    expect(
      warningTexts({ ...worked, basis }).filter((text) => text.startsWith("Last paid on")),
    ).toEqual(
      asked
        ? [`Last paid on ${formatDate(last)}: check the payment date, or remove this row.`]
        : [],
    );
  });
});
