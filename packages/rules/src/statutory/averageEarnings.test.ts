/*
 * Checks how average weekly earnings are worked out from past payments, and which date a leave
 * counts back from. Most cases build payment entries by hand and pass them to `aweFromPayments`
 * with a critical date; others start from payroll records, so that `paymentHistory` first decides
 * which payments count and which payday ends the period. Averages are compared as pence per week,
 * through the fraction `num / den` rather than the rounded `pounds`. The last table tests
 * `appropriateDate` by itself, with no payments involved.
 */
import { describe, expect, test } from "vitest";
import type { StatutoryLeaveRecord, StatutoryLeaveType } from "@quorvex/contracts/employee";
import type { Day, PayFrequency, PeriodIdentity } from "@quorvex/contracts/payPeriod";
import { addDays } from "../calendar/days.ts";
import { periodRange } from "../calendar/payPeriods.ts";
import { appropriateDate } from "./appropriateDate.ts";
import { aweFromPayments } from "./averageEarnings.ts";
import { type PaymentInHistory, paymentHistory } from "./paymentHistory.ts";

/**
 * `more` overrides the defaults that `history` fills in, such as `extra` or `periodsCovered`.
 */
type Paid = [payday: Day, pounds: number, more?: Partial<PaymentInHistory>];

function history(freq: PayFrequency, ...paid: Paid[]): PaymentInHistory[] {
  return paid.map(([payday, pounds, more]) => {
    // The spread comes last so that `more` wins. Every entry gets its own `freq`, so the default
    // passed to `aweFromPayments` decides nothing in these cases.
    return { payday, niablePence: pounds * 100, extra: false, freq, ...more };
  });
}

function weekly(from: Day, count: number, pounds = 500): Paid[] {
  // Paydays are exactly 7 days apart and `from` is the first, so `count` of 12 ends 77 days after
  // it.
  return Array.from({ length: count }, (_, week) => [addDays(from, week * 7), pounds]);
}

/**
 * The March and April paydays lie outside the period for 2026-07-13, which starts on 2026-05-01.
 * Only 2100 + 2200 count: 430,000 pence over 2 months.
 */
const MONTHLY = history(
  "M1",
  ["2026-03-31", 2000],
  ["2026-04-30", 2000],
  ["2026-05-29", 2100],
  ["2026-06-30", 2200],
);
/**
 * Runs to 2026-06-05. With that day as the critical date the last payday drops out, and the period
 * moves back a week, from 2026-04-11 to 2026-04-04.
 */
const FRIDAYS = history("W1", ...weekly("2026-03-20", 12));

// Each row holds a label, the payments, the critical date and the employment start, then the
// expected method, period start and pence per week. An extra payment doesn't end the period but
// counts inside it: (8 × 500 + 800) / 8 = 600 pounds. A month without pay still counts in the
// divisor. In the changed pattern, 6500 / 3 a month equals 500 a week, so 4 weeks and 1 month
// together still average 500. A starter's 1300 over the 17 days from 15 to 31 May gives 130,000 ×
// 7 / 17 pence.
test.each<[string, PaymentInHistory[], Day, Day | undefined, string, string | null, number]>([
  ["monthly", MONTHLY, "2026-07-13", undefined, "monthly", "2026-05-01", (430_000 * 12) / 2 / 52],
  ["weekly", FRIDAYS, "2026-06-11", undefined, "weekly", "2026-04-11", 50_000],
  [
    "a payday on the critical date",
    FRIDAYS,
    "2026-06-05",
    undefined,
    "weekly",
    "2026-04-04",
    50_000,
  ],
  [
    "an extra payment after the last payday",
    [...FRIDAYS, ...history("W1", ["2026-06-09", 1000, { extra: true }])],
    "2026-06-11",
    undefined,
    "weekly",
    "2026-04-11",
    50_000,
  ],
  [
    "an extra payment inside the period",
    [...FRIDAYS, ...history("W1", ["2026-06-03", 800, { extra: true }])],
    "2026-06-11",
    undefined,
    "weekly",
    "2026-04-11",
    60_000,
  ],
  [
    "two payrolls of one payday",
    [...MONTHLY, ...history("M1", ["2026-06-30", 100])],
    "2026-07-13",
    undefined,
    "monthly",
    "2026-05-01",
    (440_000 * 12) / 2 / 52,
  ],
  [
    "December paid before Christmas",
    history(
      "M1",
      ["2026-09-30", 2000],
      ["2026-10-30", 2000],
      ["2026-11-30", 2000],
      ["2026-12-15", 2000],
    ),
    "2026-12-20",
    undefined,
    "monthly",
    "2026-10-01",
    (200_000 * 12) / 52,
  ],
  [
    "one payment for two months",
    history("M1", ["2026-04-30", 2000], ["2026-06-30", 4000, { periodsCovered: 2 }]),
    "2026-07-13",
    undefined,
    "monthly",
    "2026-05-01",
    (400_000 * 12) / 2 / 52,
  ],
  [
    "a month without pay",
    history("M1", ["2026-09-30", 840], ["2026-10-30", 840], ["2026-12-31", 840]),
    "2027-01-03",
    undefined,
    "monthly",
    "2026-10-31",
    (84_000 * 12) / 2 / 52,
  ],
  [
    "a month without pay before the last 8 weeks",
    history("M1", ["2026-08-28", 840], ["2026-10-28", 840], ["2026-11-27", 840]),
    "2026-12-06",
    undefined,
    "monthly",
    "2026-08-29",
    (84_000 * 12) / 52,
  ],
  [
    "quarterly",
    history("M3", ["2026-03-31", 6000], ["2026-06-30", 6000]),
    "2026-07-13",
    undefined,
    "monthly",
    "2026-04-01",
    (600_000 * 12) / 3 / 52,
  ],
  [
    "weekly, then monthly",
    [...history("W1", ...weekly("2026-07-03", 9)), ...history("M1", ["2026-09-30", 6500 / 3])],
    "2026-10-04",
    undefined,
    "changed-pattern",
    "2026-08-01",
    50_000,
  ],
  [
    "a starter paid weekly",
    history("W1", ...weekly("2026-05-08", 5).map(([day], i): Paid => [day, 400 + 10 * i])),
    "2026-06-11",
    undefined,
    "new-starter-weeks",
    "2026-05-08",
    42_000,
  ],
  [
    "a starter whose start is known",
    history("M1", ["2026-05-31", 1300]),
    "2026-06-03",
    "2026-05-15",
    "new-starter-days",
    "2026-05-15",
    910_000 / 17,
  ],
  [
    "a start that was entered after the pay",
    history("M1", ["2026-05-31", 1300]),
    "2026-07-03",
    "2026-06-15",
    "new-starter-months",
    "2026-05-31",
    30_000,
  ],
  [
    "somebody paid elsewhere before",
    history("W1", ...weekly("2026-10-23", 3, 600)),
    "2026-11-09",
    "2022-06-15",
    "history-short",
    "2026-10-23",
    60_000,
  ],
  [
    "monthly pay that was paid elsewhere before",
    history("M1", ["2026-07-28", 2500], ["2026-08-28", 2500]),
    "2026-09-13",
    "2019-05-01",
    "history-short",
    "2026-07-28",
    (500_000 * 6) / 52,
  ],
])("average weekly earnings: %s", (_what, payments, criticalDate, employmentStart, ...expected) => {
  const [method, relevantStart, pence] = expected;
  const awe = aweFromPayments({ payments, freq: "M1", criticalDate, employmentStart });
  expect(awe).toMatchObject({ method, relevantStart });
  // The matcher above has already failed if the result is null, so the assertions hold here. The
  // comparison is approximate because the expected values are floating-point quotients.
  expect(awe!.num / awe!.den).toBeCloseTo(pence, 8);
});

test("the divisor is described for display", () => {
  const divisor = (payments: PaymentInHistory[], criticalDate: Day, employmentStart?: Day) =>
    aweFromPayments({ payments, freq: "M1", criticalDate, employmentStart })?.divisor;
  expect(divisor(MONTHLY, "2026-07-13")).toBe("2 months");
  expect(divisor(FRIDAYS, "2026-06-11")).toBe("8 weeks");
  // Both ends count: 15 to 31 March is 17 days.
  expect(divisor(MONTHLY.slice(0, 1), "2026-04-03", "2026-03-15")).toBe("17 days");
});

test("without an earlier payment, only contractual pay can give the earnings", () => {
  // The critical date is the first payday itself. Only paydays strictly before it count, so no
  // payment is left and the contractual pay is the sole source.
  const input = { payments: MONTHLY, freq: "M1", criticalDate: "2026-03-31" };
  expect(aweFromPayments({ ...input, contractualWeeklyPence: 45_000 })).toMatchObject({
    num: 45_000,
    den: 1,
    pounds: 450,
    method: "contractual",
    relevantEnd: null,
  });
  expect(aweFromPayments(input)).toBeNull();
});

describe("the payment history", () => {
  test("holds the NI earnings of real payments only", () => {
    // The last three payrolls must disappear: a correction of the year to date, a leaver-only
    // record and one without a payment date. Of the others, the gross salary of 1 shows that NI
    // earnings come first when they are present; the supplementary payment has none and falls back
    // to its gross 12.34.
    const paymentDate = "2026-06-30";
    const inPeriod = { nicEarnings: 2200.5 } as never;
    const payrolls = [
      { payment: { paymentDate, payFreq: "M1" as const, inPeriod }, grossSalary: 1 },
      { payment: { paymentDate, supplementary: true }, grossSalary: 12.34 },
      {
        payment: { paymentDate },
        NIlettersAndValues: { grossEarningsForNICsInPd: 99 },
        grossSalary: 1,
      },
      { payment: { paymentDate, ytdCorrection: { reason: "arrears" } }, grossSalary: 500 },
      { payment: { paymentDate, leaverOnly: true }, grossSalary: 0 },
      { payment: {}, grossSalary: 500 },
    ];
    // Matching an array also checks its length, so a payroll that wrongly stayed in would fail
    // here.
    expect(paymentHistory(payrolls)).toMatchObject([
      { payday: paymentDate, niablePence: 220_050, extra: false, freq: "M1" },
      { payday: paymentDate, niablePence: 1234, extra: true, freq: null },
      { payday: paymentDate, niablePence: 9900, extra: false },
    ]);
  });
});

// The numbers are the salary paid on 15 May, beside a bonus of 600, and the salary in the
// supplementary payment of 29 May. The later day ends the period only if the first payment had no
// salary and the second has one.
test.each<[string, number, number, Day]>([
  ["a bonus before the payday leaves the payday where the salary is", 0, 2000, "2026-05-29"],
  ["an unpaid month keeps its payday", 0, 0, "2026-05-15"],
  ["a salary paid too low keeps its payday", 1500, 500, "2026-05-15"],
])("%s", (_what, salary, extraSalary, relevantEnd) => {
  const pay = (paymentDate: Day, basic: number, bonus = 0, supplementary = false) => {
    // Cut to the month, so that both May payments share one period.
    const period = { start: paymentDate.slice(0, 7) } as PeriodIdentity;
    const payment = { paymentDate, payFreq: "M1" as const, period, supplementary };
    return { payment, salary: basic, grossSalary: basic + bonus };
  };
  const payments = paymentHistory([
    pay("2026-02-27", 2000),
    pay("2026-03-31", 2000),
    pay("2026-04-30", 2000),
    pay("2026-05-15", salary, 600),
    pay("2026-05-29", extraSalary, 0, true),
  ]);
  const awe = aweFromPayments({ payments, freq: "M1", criticalDate: "2026-06-14" });
  expect(awe).toMatchObject({ relevantEnd });
});

// The employee was last paid on 28 October. The company's November payday ends the period only for
// somebody paid by the hour whose own paydays match the company's; in the other rows the end stays
// at 28 October.
test.each<[string, "workingHours" | "salary", Day[], Day]>([
  [
    "of somebody paid by the hour counts",
    "workingHours",
    ["2026-10-28", "2026-11-27"],
    "2026-11-27",
  ],
  ["of others doesn't", "workingHours", ["2026-10-09", "2026-11-10"], "2026-10-28"],
  ["is a salary that was forgotten", "salary", ["2026-10-28", "2026-11-27"], "2026-10-28"],
])("a payday without pay: %s", (_what, basicPay, companyPaydays, relevantEnd) => {
  const payrolls = ["2026-08-28", "2026-09-28", "2026-10-28"].map((paymentDate) => {
    const period = periodRange(paymentDate, "M1") as PeriodIdentity;
    const payment = { paymentDate, payFreq: "M1" as const, period };
    // The 60 only marks how the person is paid; the earnings come from the gross 840.
    return { payment, [basicPay]: 60, grossSalary: 840 };
  });
  const payments = paymentHistory(payrolls, { M1: companyPaydays });
  const awe = aweFromPayments({ payments, freq: "M1", criticalDate: "2026-12-06" });
  expect(awe).toMatchObject({ relevantEnd });
  // A period ending on 27 November holds just the October pay, yet is still divided by 2 months,
  // which halves the average.
  const paidMonths = relevantEnd === "2026-11-27" ? 1 : 2;
  expect(awe!.num / awe!.den).toBeCloseTo((84_000 * paidMonths * 12) / 2 / 52, 8);
});

// A birth on 2026-09-30 falls before the usual date of 2026-10-04, so the Sunday of its week is
// taken; one in December changes nothing. For adoption the date is the Sunday after the matching
// week: 2026-09-09 gives 2026-09-13.
test.each<[StatutoryLeaveType, StatutoryLeaveRecord, Day | null]>([
  ["smp", { relevantDate: "2027-01-10" }, "2026-10-04"],
  ["smp", { relevantDate: "2027-02-07" }, "2026-11-01"],
  ["smp", { relevantDate: "2027-01-10", birthDate: "2026-12-20" }, "2026-10-04"],
  ["smp", { relevantDate: "2027-01-10", birthDate: "2026-09-30" }, "2026-09-27"],
  ["sap", { relevantDate: "2026-09-09" }, "2026-09-13"],
  ["spp", { relevantDate: "2026-09-09", basis: "adoption" }, "2026-09-13"],
  ["shpp", { relevantDate: "2027-01-10", basis: "birth" }, "2026-10-04"],
  ["spbp", { relevantDate: "2026-09-09" }, "2026-09-06"],
  ["sncp", { relevantDate: "2026-09-09" }, "2026-09-06"],
  ["sncp", { relevantDate: "2026-09-09", sameAs: "smp" }, "2026-06-28"],
  ["sncp", { relevantDate: "2026-09-09", sameAs: "sap" }, null],
  ["smp", {}, null],
])("the appropriate date of %s with %j is %s", (type, record, date) => {
  // Only maternity pay is on record, so neonatal care with `sameAs` "smp" takes its date, 98 days
  // before Sunday 2026-10-04, while "sap" finds no record and gives null.
  const employee = { statutoryMaternityPay: { relevantDate: "2026-10-06" } };
  expect(appropriateDate(type, record, employee)).toBe(date);
});
