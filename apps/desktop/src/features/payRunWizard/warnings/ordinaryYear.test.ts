/**
 * What a monthly salary pays for is the employer's own: the calendar month, the month before, or HMRC's month. No sentence of
 * the review may be false for one of them, and an ordinary year has none.
 */
import type { PayrollCreateRow } from "@quorvex/contracts/payrollCreateRow";
import type { Day } from "@quorvex/contracts/payPeriod";
import { addDays } from "@quorvex/rules/calendar/days";
import { payFacts, recentPayrollOf } from "@quorvex/rules/test/payFacts";
import { expect, test } from "vitest";
import {
  afterPayday,
  asSent,
  leaveFrom,
  warningTexts,
  workedPayment,
} from "../../../../test/wizardPayments.ts";
import { withoutBasicPay } from "../employees/withoutBasicPay.ts";
import { candidateOf } from "../run/selection.ts";
import { texts } from "../texts.ts";

const HOURLY = { salaryType: "hourly", hourlyPrice: 15, hoursTotal: 160 } as const;
const DIRECTOR = { jobTitle: "Director", director: { code: "AN" } } as const;
const NEW = { starterType: { source: "checklist", declaration: "A" } } as const;
const leftOn = (dateOfLeaving: Day) =>
  ({
    leavingDetails: { status: true, dateOfLeaving, reasonForLeaving: "RES" },
  }) as Partial<PayrollCreateRow>;

/** After ordinary payments on these days. */
function paidOn(facts: PayrollCreateRow, ...paydays: Day[]): PayrollCreateRow {
  return paydays.reduce((before, payday) => {
    const { payment } = workedPayment(before, payday);
    const paid = payment ? [recentPayrollOf(payment)] : [];
    return { ...before, recentPayrolls: [...before.recentPayrolls, ...paid] };
  }, facts);
}

const reviewOf = (facts: PayrollCreateRow, payday: Day) =>
  warningTexts(workedPayment(facts, payday));

// Paydays on a weekend or a bank holiday come on the working day before them.
const YEARS: Record<string, string> = {
  "the calendar month, on its last working day, and before Christmas":
    "04-30 05-29 06-30 07-31 08-28 09-30 10-30 11-30 12-18 01-29 02-26 03-31 04-30",
  "the calendar month, on its last Friday":
    "04-24 05-29 06-26 07-31 08-28 09-25 10-30 11-27 12-24 01-29 02-26 03-26 04-30",
  "the month before, on the 10th":
    "04-10 05-08 06-10 07-10 08-10 09-10 10-09 11-10 12-10 01-08 02-10 03-10 04-09",
  "HMRC's month, on its last working day":
    "05-05 06-05 07-03 08-05 09-04 10-05 11-05 12-04 01-05 02-05 03-05 04-05 05-05",
};

function paydaysIn(days: string): Day[] {
  const all = days.split(" ");
  const newYear = all.findIndex((day) => day.startsWith("01"));
  return all.map((day, index) => `${index < newYear ? 2026 : 2027}-${day}`);
}

test.each(Object.entries(YEARS))(
  "an ordinary year has no warning: pay for %s",
  (_employer, days) => {
    const paydays = paydaysIn(days);
    for (const record of [payFacts(), payFacts(HOURLY), payFacts(DIRECTOR)]) {
      let staff = record;
      for (const payday of paydays) {
        expect([payday, reviewOf(staff, payday)]).toEqual([payday, []]);
        staff = paidOn(staff, payday);
      }
    }
  },
);

const CHANGES: readonly (Partial<PayrollCreateRow> & { from: Day })[] = [
  { from: "2026-07-20", studentLoan: "yes", studentLoanPlan: "02" },
  {
    from: "2026-09-20",
    workplacePension: "opt-in",
    employeeRate: 5,
    employerRate: 3,
    pensionReliefEffective: "net_pay",
  },
  // After the 21st birthday, as the bell asks.
  { from: "2026-11-20", nicCategory: "A" },
  // HMRC's notice for the new tax year, and the end of the loan.
  { from: "2027-04-06", taxCode: "1300L", studentLoan: "no" },
];

test.each(Object.entries(YEARS))(
  "what changes on a record in an ordinary year brings no warning: pay for %s",
  (_employer, days) => {
    const person = { dateOfBirth: "2005-10-12", nicCategory: "M", taxCode: "1257L" };
    for (const job of [{}, HOURLY, DIRECTOR, { ...DIRECTOR, director: { code: "AL" } as const }]) {
      let staff = payFacts({
        ...person,
        ...job,
        basisNonCumulative: false,
        noEarlierPayIn: [2026],
      });
      for (const payday of paydaysIn(days)) {
        for (const { from, ...change } of CHANGES)
          if (payday >= from) staff = { ...staff, ...change };
        expect([payday, reviewOf(staff, payday)]).toEqual([payday, []]);
        staff = paidOn(staff, payday);
      }
    }
  },
);

test.each(Object.entries(YEARS))(
  "runs for others, between the paydays, leave nobody unpaid: pay for %s",
  (_employer, days) => {
    const paydays = paydaysIn(days);
    // Many directors type another salary than the record's each month.
    for (const typed of [{}, { salary: 1047.5 }]) {
      let staff = payFacts(DIRECTOR);
      for (const [index, payday] of paydays.entries()) {
        expect([payday, warningTexts(workedPayment(staff, payday, typed))]).toEqual([payday, []]);
        staff = afterPayday(staff, payday, typed);
        const next = paydays[index + 1] ?? payday;
        // Also dated back, as for a starter who was forgotten.
        for (let day = addDays(payday, -5); day < next; day = addDays(day, 1)) {
          const named = withoutBasicPay([candidateOf(asSent(staff), day)], day, texts.en);
          expect([day, ...named]).toEqual([day]);
        }
      }
    }
  },
);

test.each([
  ["W1", 1],
  ["W2", 2],
  ["W4", 4],
] as const)(
  "an ordinary year has no warning: %s, on Fridays and on Mondays",
  (payrollType, weeks) => {
    const records = [
      payFacts({ payrollType }),
      payFacts({ payrollType, ...HOURLY, hoursTotal: 40 * weeks }),
    ];
    for (const [record, first] of records.flatMap((one) => [
      [one, "2026-04-10"] as const,
      [one, "2026-04-06"] as const,
    ])) {
      let staff = record;
      for (let payday: Day = first; payday < "2027-05-01"; payday = addDays(payday, 7 * weeks)) {
        expect([payday, reviewOf(staff, payday)]).toEqual([payday, []]);
        staff = paidOn(staff, payday);
      }
    }
  },
);

test.each([
  ["W1", "2027-03-01 2027-03-08 2027-03-15", "M1", "2027-04-28 2027-05-28 2027-06-28"],
  ["M1", "2026-04-20 2026-05-20 2026-06-19", "W1", "2026-07-03 2026-07-10 2026-07-17"],
] as const)(
  "a new pay frequency (%s on %s, then %s on %s) leaves nobody unpaid",
  (before, earlier, payrollType, paydays) => {
    const paid = paidOn(payFacts({ payrollType: before }), ...earlier.split(" "));
    let staff = { ...paid, payrollType };
    for (const payday of paydays.split(" ")) {
      expect([payday, reviewOf(staff, payday)]).toEqual([payday, []]);
      staff = { ...paidOn(staff, payday), payrollType };
      const later = addDays(payday, 4);
      const named = withoutBasicPay([candidateOf(asSent(staff), later)], later, texts.en);
      expect([later, ...named]).toEqual([later]);
    }
  },
);

test.each<[what: string, facts: PayrollCreateRow, payday: Day, said: RegExp[]]>([
  [
    "started on the first of the payday's month",
    payFacts({ ...NEW, dateStarted: "2026-09-01" }),
    "2026-09-30",
    [],
  ],
  [
    "started on its first working day",
    payFacts({ ...NEW, dateStarted: "2026-08-03" }),
    "2026-08-28",
    [],
  ],
  [
    "started in the month before, which is paid now",
    payFacts({ ...NEW, dateStarted: "2026-10-01" }),
    "2026-11-10",
    [],
  ],
  [
    "left on the last working day that was paid",
    { ...paidOn(payFacts(), "2026-09-30"), ...leftOn("2026-09-30") },
    "2026-10-30",
    [/^Last day 30\/09\/2026, and the last basic pay was paid on 30\/09/u],
  ],
  [
    "left at the end of the month that was paid on the 10th",
    { ...paidOn(payFacts(), "2026-10-09"), ...leftOn("2026-09-30") },
    "2026-11-10",
    [/^Last day 30\/09\/2026/u, /^If the payment of 09\/10\/2026 was also for days after 30\/09/u],
  ],
  [
    "maternity leave from the first",
    { ...paidOn(payFacts(), "2026-09-30"), statutoryMaternityPay: leaveFrom("2026-10-01", 39) },
    "2026-10-30",
    [],
  ],
  [
    "maternity leave from the first, after that month or the one before was paid",
    { ...paidOn(payFacts(), "2026-10-09"), statutoryMaternityPay: leaveFrom("2026-10-01", 39) },
    "2026-11-10",
    [/^Statutory Maternity Pay is due from 01\/10\/2026: check what the payment of 09\/10/u],
  ],
  ["Christmas on the 18th", paidOn(payFacts(), "2026-11-30"), "2026-12-18", []],
  ["Christmas on the 24th", paidOn(payFacts(), "2026-11-30"), "2026-12-24", []],
])("the review is silent or asks what is true for every employer: %s", (...row) => {
  const [_what, facts, payday, said] = row;
  expect(reviewOf(facts, payday)).toEqual(said.map((text) => expect.stringMatching(text)));
});
