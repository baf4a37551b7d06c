/** Each sick day is settled once, however late its sick note comes. */
import type { AbsenceEarnings, SicknessAbsence } from "@quorvex/contracts/employee";
import type { Day } from "@quorvex/contracts/payPeriod";
import type { PayrollCreateRow } from "@quorvex/contracts/payrollCreateRow";
import type { PayRunEntry } from "@quorvex/contracts/payRunEntry";
import type { RecentPayroll } from "@quorvex/contracts/recentPayroll";
import { describe, expect, test } from "vitest";
import { paid, payEntry, payFacts, recentPayrollOf } from "../../test/payFacts.ts";
import { numbersFrom } from "../../test/numbersFrom.ts";
import { addDays } from "../calendar/days.ts";
import { dayPayOf } from "./paidPeriods.ts";
import { absencesFromRecord, isSickIn } from "./sickAbsences.ts";

/**
 * The cast through `unknown` switches off the type check for this object, so a field that the type
 * gains won't be reported here.
 */
const awe = { num: 69_231, den: 1, eligible: true } as unknown as AbsenceEarnings;
const MONDAY_TO_FRIDAY = [1, 2, 3, 4, 5];
/** Sick pay of one day in a week of five. */
const SSP = 2465;

/**
 * States the whole sickness record. An absence that a later call leaves out is deleted by it, and
 * `more` comes last so that a test can take the earnings away.
 */
const sick = (start: Day, end: Day | null, more: Partial<SicknessAbsence> = {}) => ({
  statutorySickPay: { qualifyingDays: MONDAY_TO_FRIDAY, absences: [{ start, end, awe, ...more }] },
});

/**
 * Serves two purposes: it gives somebody working days before the first sickness, and it deletes
 * the absences while the working days stay.
 */
const working = (...qualifyingDays: number[]) => ({ qualifyingDays, absences: [] });

const maternityFrom = (startDate: Day): Partial<PayrollCreateRow> => ({
  statutoryMaternityPay: {
    status: true,
    startDate,
    totalWeeks: 39,
    relevantDate: startDate,
    awe,
  },
});

/**
 * Without the second number, the hours before the reduction count as the hours worked: 160 hours
 * at 15 pounds are 2,400 pounds.
 */
const hours = (workingHours: number, hoursBeforeReduce?: number): Partial<PayRunEntry> => ({
  salaryDetails: { salaryType: "hourly", workingHours, hoursBeforeReduce, hourlyPrice: 15 },
});

/** Pays somebody month by month, as an up-to-date desktop does. */
class Payee {
  /**
   * The state that the calls share. Payments are added to its `recentPayrolls`, and the next
   * payment reads there what happened to a day.
   */
  facts: PayrollCreateRow;

  constructor(change: Partial<PayrollCreateRow> = {}) {
    this.facts = payFacts(change);
  }

  /**
   * Merges one level deep: `statutorySickPay` is replaced as a whole, and a key set to undefined
   * clears a leave or a sickness.
   */
  set(change: Partial<PayrollCreateRow>): this {
    this.facts = { ...this.facts, ...change };
    return this;
  }

  /**
   * Adds the payment to the end of the history, so the history has the order of the calls, not of
   * the paydays. Some tests need that, to pay March after April.
   */
  pay(payDay: Day, salary = 3_000, entry: Partial<PayRunEntry> = {}) {
    // The entry is spread after `namesSickDays`, so an explicit undefined in it overrides the true
    // and stands for an older desktop.
    const payment = paid(this.facts, payEntry(payDay, salary, { namesSickDays: true, ...entry }));
    const { recentPayrolls } = this.facts;
    this.set({ recentPayrolls: [...recentPayrolls, recentPayrollOf(payment)] });
    const { sickPay, sickDays = [] } = payment.payroll.payment;
    // A missing amount reads as 0, so a test can't tell a payment without sick pay from one with
    // zero pence of it.
    return {
      ssp: sickPay?.sspPence ?? 0,
      taken: sickPay?.deductionPence ?? 0,
      gross: payment.payroll.grossSalary,
      days: sickDays.map(({ day, outcome }) => `${day} ${outcome}`),
      sickDays,
    };
  }

  /** The payrolls so far become those of an earlier release, which stored the paid days and the salary. */
  upgrade(): this {
    // Open, refused and named days are lost here, as are typed amounts. What is left is the paid
    // days and the salary in pounds, which is 0 for somebody paid by the hour.
    const recentPayrolls = this.facts.recentPayrolls.map(
      ({ sickDays = [], dayPay = { pence: 0 }, typedPay: _typed, ...payroll }): RecentPayroll => ({
        ...payroll,
        olderSickPay: {
          paidDays: sickDays.flatMap(({ day, outcome }) => (outcome === "paid" ? day : [])),
          salary: dayPay.pence / 100,
        },
      }),
    );
    return this.set({ recentPayrolls });
  }
}

/**
 * The empty list matters: toMatchObject compares the length of an array, so a day that is merely
 * open, named or refused fails the test too.
 */
const NOTHING = { ssp: 0, taken: 0, days: [] };

test("a day is settled by the next payment, however late its note comes, and only once", () => {
  const ada = new Payee();
  ada.pay("2026-08-28");
  ada.pay("2026-09-30");
  ada.pay("2026-10-30");
  // In September's period, which had 21 working days.
  ada.set(sick("2026-09-07", "2026-09-08"));
  // 300,000 pence * 2 / 21 is 28,571. Rounding each day alone would give 2 * 14,286 = 28,572,
  // which is why ofDay takes the difference of two rounded sums.
  expect(ada.pay("2026-11-27")).toMatchObject({
    ssp: 2 * SSP,
    taken: 28_571,
    days: ["2026-09-07 paid", "2026-09-08 paid"],
  });
  expect(ada.pay("2026-12-31")).toMatchObject(NOTHING);
  ada.set(sick("2026-09-07", "2026-09-09"));
  // The first two days are in the history as paid, so the longer note adds just its third day.
  expect(ada.pay("2027-01-29")).toMatchObject({ ssp: SSP, days: ["2026-09-09 paid"] });
});

test("a day with maternity pay has no sick pay, however late its note comes", () => {
  const ada = new Payee(maternityFrom("2026-09-21"));
  ada.pay("2026-09-30");
  // Clears the leave's record, so the refusal has to come from the span that September's payment
  // stored, which wasOnLeave searches.
  ada.set({ statutoryMaternityPay: undefined, ...sick("2026-09-28", "2026-09-28") });
  expect(ada.pay("2026-10-30")).toMatchObject({ ssp: 0, taken: 0, days: ["2026-09-28 refused"] });
});

test("sick pay ends where maternity pay begins, also without a last day of the sickness", () => {
  const ada = new Payee({ ...maternityFrom("2026-09-21"), ...sick("2026-09-14", null) });
  // The leave begins on Monday 21 September, so the sickness counts up to the 20th and five
  // working days are left, 14 to 18 September.
  expect(ada.pay("2026-09-30")).toMatchObject({ ssp: 5 * SSP });
  expect(ada.pay("2026-10-30")).toMatchObject(NOTHING);
});

test("a day that the rules refused stays refused", () => {
  const ada = new Payee(sick("2026-10-12", "2026-10-25"));
  expect(ada.pay("2026-10-30").ssp).toBe(10 * SSP);
  const { absences } = sick("2026-10-12", "2026-10-25").statutorySickPay;
  // Saturdays are working days from now on.
  ada.set({ statutorySickPay: { qualifyingDays: [2, 3, 4, 5, 6], absences } });
  // Saturday 17 and 24 October would qualify by the new working days, but October's payment has
  // already settled them.
  expect(ada.pay("2026-11-27")).toMatchObject(NOTHING);
});

describe("a day stays open", () => {
  test("while its earnings are missing, and comes off the salary once", () => {
    // Without earnings there is no sick pay yet, but the employer still takes the days off. They
    // stay open and carry a `takenPence`.
    const ada = new Payee(sick("2026-09-14", "2026-09-18", { awe: null }));
    // 5 of 21 working days.
    expect(ada.pay("2026-09-30")).toMatchObject({ ssp: 0, taken: 71_429 });
    ada.set(sick("2026-09-14", "2026-09-18"));
    // The stored `takenPence` puts the days among the taken ones, so ofDay finds nothing more to
    // take. The sick pay of 123.25 pounds comes on top of the full salary.
    expect(ada.pay("2026-10-30")).toMatchObject({ ssp: 5 * SSP, taken: 0, gross: 3_123.25 });
  });

  test("while the payment has too little salary to take it off", () => {
    const ada = new Payee();
    ada.pay("2026-10-30");
    // The last four days of October's period, and all of November's but one.
    ada.set(sick("2026-11-02", "2026-12-03"));
    // November's own sick days leave 14,286 pence of salary, for its one day of work. 2 November
    // is worth 300,000 / 23 = 13,043 and fits. The 1,243 left are too little for the next three
    // days, which wait.
    const november = ada.pay("2026-11-27");
    expect(november.days.slice(0, 5)).toEqual([
      "2026-11-02 paid",
      "2026-11-03 open",
      "2026-11-04 open",
      "2026-11-05 open",
      "2026-11-06 paid",
    ]);
    // With the day before, 4 of October's 23 working days.
    expect(november.taken + 39_131).toBe(300_000 - 14_286 + 52_174);
    // Three days at October's price: 52,174 for four days less the 13,043 already taken is 39,131.
    // December's own daily salary plays no part.
    expect(ada.pay("2026-12-31")).toMatchObject({ ssp: 3 * SSP, taken: 39_131 });
  });

  test("while leave pay takes the place of the salary", () => {
    const ada = new Payee();
    ada.pay("2026-09-30");
    // The salary of 4 of October's 23 days is left, and September's were worth a little more each.
    ada.set({ ...sick("2026-09-28", "2026-10-01"), ...maternityFrom("2026-10-12") });
    // 4 of 23 days leave 52,174 pence. Three September days cost 42,857 and fit, while four would
    // cost 57,143, so the last one waits for a later payment.
    expect(ada.pay("2026-10-30")).toMatchObject({
      ssp: 3 * SSP,
      days: ["2026-09-28 paid", "2026-09-29 paid", "2026-09-30 paid", "2026-10-01 open"],
    });
  });

  test("after a payment for several periods", () => {
    const ada = new Payee({ payrollType: "W1", fixedSalary: 52_000 });
    // A yearly salary of 52,000 makes 1,000 pounds a week, so a day of a five-day week is worth
    // 20,000 pence.
    ada.pay("2026-10-09", 1_000);
    // Two weeks were missed. The day's salary is a fifth of a week's, not of the payment.
    ada.pay("2026-10-30", 3_000, { periodsCovered: 3 });
    ada.set(sick("2026-10-14", "2026-10-14"));
    // coveredBy prefers the covered range to the period, which is how a day in a missed week finds
    // the payroll that paid for it.
    expect(ada.pay("2026-11-06", 1_000)).toMatchObject({ ssp: SSP, taken: 20_000 });
  });
});

describe("what comes off the salary is what was paid for the day", () => {
  // Four working days, Monday to Thursday. They lie in September's period, which runs to 5
  // October, so October's payment meets them as earlier days.
  const late = sick("2026-09-28", "2026-10-01");
  const hourly = { salaryType: "hourly", hourlyPrice: 15, hoursTotal: 160 } as const;
  const fixed = { salaryType: "fixed", fixedSalary: 36_000 } as const;

  test("after a rise", () => {
    const ada = new Payee({ fixedSalary: 24_000 });
    ada.pay("2026-09-30", 2_000);
    ada.set({ fixedSalary: 48_000, ...late });
    // 4 of September's 21 working days.
    expect(ada.pay("2026-10-30", 4_000)).toMatchObject({ ssp: 4 * SSP, taken: 38_095 });
  });

  test.each([
    ["that are entered with the first sickness", undefined, 5 * SSP, 30_000],
    ["of that time, if they have changed since", working(...MONDAY_TO_FRIDAY), 3 * SSP, 18_571],
  ])("by the working days %s", (_what, statutorySickPay, ssp, taken) => {
    // With undefined, the payroll doesn't tell any working days, and today's are used: 3 of 13
    // days are 30,000 pence and a whole week's sick pay. With Monday to Friday stored, 3 of 21
    // days are 18,571 and three fifths of the rate.
    const ada = new Payee({ fixedSalary: 15_600, statutorySickPay });
    // September had 13 days from Monday to Wednesday, and 21 to Friday.
    ada.pay("2026-09-30", 1_300);
    const { absences } = sick("2026-09-07", "2026-09-09").statutorySickPay;
    ada.set({ statutorySickPay: { qualifyingDays: [1, 2, 3], absences } });
    expect(ada.pay("2026-10-30", 1_300)).toMatchObject({ ssp, taken });
  });

  test.each([
    // A fifth and a half of a week, rounded up once.
    ["by those of both periods", MONDAY_TO_FRIDAY, [1, 2], 8_628],
    ["and never more than the weekly rate", [1], MONDAY_TO_FRIDAY, 12_325],
  ])("in a week in which the working days changed, %s", (_what, september, october, ssp) => {
    // In the second row Monday was the one working day of its week, so it takes the whole weekly
    // rate. Nothing is left for Tuesday to Friday, which would have added four fifths.
    const ada = new Payee({ statutorySickPay: working(...september) });
    ada.pay("2026-09-30");
    // October is paid before the note comes, so both halves of the week are earlier days, and each
    // goes by the working days that its own payroll stored.
    ada.set({ statutorySickPay: working(...october) }).pay("2026-10-30");
    // September's period ends on the Monday.
    const { absences } = sick("2026-10-05", "2026-10-09").statutorySickPay;
    ada.set({ statutorySickPay: { qualifyingDays: october, absences } });
    expect(ada.pay("2026-11-27")).toMatchObject({ ssp });
  });

  test("nothing for somebody who was paid by the hour", () => {
    const ada = new Payee(hourly);
    ada.pay("2026-09-30", 0, hours(160));
    ada.set({ ...fixed, ...late });
    // An hourly payroll stores no salary for its days, so nothing can be taken off, and the sick
    // pay of 98.60 pounds is added.
    expect(ada.pay("2026-10-30")).toMatchObject({ ssp: 4 * SSP, taken: 0, gross: 3_098.6 });
  });

  test("nothing if the employer keeps paying the salary", () => {
    const ada = new Payee();
    ada.pay("2026-09-30");
    // With this pay mode the salary already includes the sick pay. It is reported, but the gross
    // pay stays at 3,000.
    ada.set(sick("2026-09-28", "2026-10-01", { payMode: "company" }));
    expect(ada.pay("2026-10-30")).toMatchObject({ ssp: 4 * SSP, taken: 0, gross: 3_000 });
  });
});

test("a period that is paid after its sick pay has no salary for the sick days", () => {
  const ada = new Payee();
  // Somebody was forgotten in March, and is paid for it after April.
  ada.pay("2026-02-27");
  ada.set(sick("2026-03-09", "2026-03-20"));
  // No payroll covers March yet, so the seven days get their sick pay without any deduction,
  // although April's salary could bear one.
  const april = ada.pay("2026-04-30");
  // Three waiting days, and the rate of that year.
  expect(april).toMatchObject({ ssp: 7 * 2375, taken: 0 });
  // April has settled the sick pay, so none is paid again. The salary of ten days still comes off,
  // with the waiting days: 300,000 * 10 / 21 is 142,857.
  expect(ada.pay("2026-03-31")).toMatchObject({ ssp: 0, taken: 142_857 });
});

test("a period that is paid after its days were named leaves them to the clerk", () => {
  const ada = new Payee();
  ada.pay("2026-02-27");
  // The amount differs from the usual 3,000, so it counts as typed, and April can just name the
  // days.
  ada.pay("2026-03-31", 2_500);
  const [february] = ada.facts.recentPayrolls;
  ada.set(sick("2026-03-09", "2026-03-20"));
  expect(ada.pay("2026-04-30").days.filter((day) => day.endsWith("named"))).toHaveLength(7);
  // HMRC rejects March's run, and it is made again. Only the three waiting days come off.
  const april = ada.facts.recentPayrolls.slice(2);
  // Takes March's payroll out of the history and keeps April's, with the seven days that it named.
  // Those count as taken, so the new March run must not take them off again.
  ada.set({ recentPayrolls: [...(february ? [february] : []), ...april] });
  // 250,000 * 3 / 21 is 35,714.
  expect(ada.pay("2026-03-31", 2_500)).toMatchObject({ ssp: 0, taken: 35_714 });
});

describe("days that the record no longer has are named once", () => {
  /** Each day's amount. */
  const removed = ({ sickDays }: ReturnType<Payee["pay"]>) =>
    sickDays.flatMap(({ day, outcome, owedPence }) =>
      outcome === "removed" ? [[day, owedPence]] : [],
    );

  test("with what is owed for them, however late the record changes", () => {
    const ada = new Payee(sick("2026-09-14", "2026-09-16"));
    ada.pay("2026-09-30");
    ada.pay("2026-10-30");
    ada.set(sick("2026-09-14", "2026-09-15"));
    // The older desktop can't name the day. The payment must not record it as removed either, or
    // nobody would ever be told, so December still has it to report.
    const older = ada.pay("2026-11-27", 3_000, { namesSickDays: undefined });
    expect(removed(older)).toEqual([]);
    const december = ada.pay("2026-12-31");
    // The day cost 14,286 of salary and brought 2,465 of sick pay, so 11,821 pence are owed.
    expect(removed(december)).toEqual([["2026-09-16", 14_286 - SSP]]);
    // What is owed is just reported. The gross pay stays the same, because paying it back is left
    // to the clerk.
    expect(december).toMatchObject({ ssp: 0, taken: 0, gross: 3_000 });
    // If the day comes back, only the clerk knows what was corrected meanwhile.
    ada.set(sick("2026-09-14", "2026-09-16"));
    expect(ada.pay("2027-01-29")).toMatchObject({ ssp: 0, taken: 0, days: ["2026-09-16 named"] });
    // settledDays goes by the last outcome of a day. That is "named" by now and no longer
    // "removed", so the day doesn't come back a second time.
    expect(ada.pay("2027-02-26")).toMatchObject(NOTHING);
  });

  test("also if they came off the salary without any sick pay", () => {
    const ada = new Payee(sick("2026-09-14", "2026-09-14", { awe: null }));
    ada.pay("2026-09-30");
    ada.set({ statutorySickPay: working(...MONDAY_TO_FRIDAY) });
    // The day was still open, but it had a `takenPence`, and that is enough for removedSickDays to
    // count it. No sick pay is set against the 14,286.
    expect(removed(ada.pay("2026-10-30"))).toEqual([["2026-09-14", 14_286]]);
    expect(ada.pay("2026-11-27")).toMatchObject(NOTHING);
  });

  test("also if the clerk was told to settle them", () => {
    const ada = new Payee();
    ada.pay("2026-09-30", 2_428.57);
    ada.set(sick("2026-10-01", "2026-10-01")).pay("2026-10-30");
    ada.set({ statutorySickPay: working(...MONDAY_TO_FRIDAY) });
    // October named the day without an amount, because the salary was typed. With nothing known to
    // be taken, `owedPence` is left out instead of being 0.
    expect(removed(ada.pay("2026-11-27"))).toEqual([["2026-10-01", undefined]]);
    expect(ada.pay("2026-12-31")).toMatchObject(NOTHING);
  });

  test("but of an earlier release's payrolls only the last", () => {
    const ada = new Payee(sick("2026-09-14", "2026-09-14"));
    ada.pay("2026-09-30");
    // With no `sickDays` in the history, removedSickDays takes its other path: from the newest
    // payroll back, up to the first one without a removed day.
    ada.upgrade().set({ statutorySickPay: undefined });
    expect(removed(ada.pay("2026-10-30"))).toEqual([["2026-09-14", undefined]]);
    // October's payment has stored a list of its own with the removed day, so the search through
    // older payrolls isn't used any more.
    expect(ada.pay("2026-11-27")).toMatchObject(NOTHING);
  });
});

test("a sick day of a month that wasn't paid goes by the working days of the next payroll", () => {
  const ada = new Payee({ statutorySickPay: working(...MONDAY_TO_FRIDAY) });
  ada.pay("2026-08-28");
  // September is skipped, so no payroll covers 7 September, and weekdaysOn takes October's working
  // days. The day is worth a fifth of the week and not a third, as today's three days would make
  // it.
  ada.pay("2026-10-30");
  const { absences } = sick("2026-09-07", "2026-09-07").statutorySickPay;
  ada.set({ statutorySickPay: { qualifyingDays: [1, 2, 3], absences } });
  expect(ada.pay("2026-11-27")).toMatchObject({ ssp: SSP });
});

test("a week that two payrolls share has no more than the weekly rate after new working days", () => {
  const ada = new Payee(sick("2026-09-28", "2026-10-10"));
  // 5 October is a Monday and the last day of the period.
  expect(ada.pay("2026-09-30")).toMatchObject({ ssp: 12_325 + SSP });
  const { absences } = sick("2026-09-28", "2026-10-10").statutorySickPay;
  ada.set({ statutorySickPay: { qualifyingDays: [2, 3, 4, 5, 6], absences } });
  // Monday 5 October has used a fifth of its week. Tuesday to Saturday would be five more fifths,
  // so the last of them gets nothing.
  expect(ada.pay("2026-10-30")).toMatchObject({ ssp: 4 * SSP });
});

test("a day that waited has only the rest of its week's rate", () => {
  const ada = new Payee({ statutorySickPay: working(1) });
  ada.pay("2026-09-30");
  // Monday 5 October was the only working day of its week then. October has no salary to take it off.
  const october = ada.set(sick("2026-10-05", "2026-11-05")).pay("2026-10-30");
  expect(october).toMatchObject({ gross: october.ssp / 100 });
  // As the one working day of its week, the Monday would bring 12,325. After the 9,860 paid for
  // the other days, 2,465 are left.
  expect(ada.pay("2026-11-27")).toMatchObject({ ssp: 12_325 - 4 * SSP });
});

test("a day that is sick again leaves the others of its week their rate", () => {
  const ada = new Payee(sick("2026-09-28", null));
  ada.pay("2026-09-30");
  // The sickness now ends on 29 September, so the later days that September paid, 5 October among
  // them, are recorded as removed.
  ada.set(sick("2026-09-28", "2026-09-29")).pay("2026-10-30");
  const { absences } = sick("2026-09-28", "2026-09-29").statutorySickPay;
  const again = sick("2026-10-05", "2026-10-13").statutorySickPay;
  ada.set({ statutorySickPay: { ...again, absences: [...absences, ...again.absences] } });
  // 5 October is left to the clerk.
  expect(ada.pay("2026-11-27")).toMatchObject({ ssp: 6 * SSP });
});

test("people who were left out of a run because they were sick get their sick pay", () => {
  const ada = new Payee({ salaryType: "hourly", hourlyPrice: 15, hoursTotal: 160 });
  ada.pay("2026-09-30", 0, hours(160));
  ada.set(sick("2026-10-06", "2026-11-05"));
  // Three whole weeks and eight days.
  const november = ada.pay("2026-11-27", 0, hours(160));
  // October wasn't paid, so nothing comes off. The sick pay is 36,975 + 19,720 = 56,695 pence, on
  // top of 2,400 pounds for the hours.
  expect(november).toMatchObject({ ssp: 3 * 12_325 + 8 * SSP, gross: 2_966.95 });
});

test("named days that had no salary don't use up that of the others", () => {
  const ada = new Payee({ statutorySickPay: working(1, 2, 3, 4, 5) });
  ada.pay("2026-09-30");
  const { absences } = sick("2026-09-07", "2026-10-02").statutorySickPay;
  // Three kinds of days arise: Tuesdays to Fridays are paid, Mondays had a salary but don't
  // qualify now, and Saturdays qualify now but had no salary.
  ada.set({ statutorySickPay: { qualifyingDays: [2, 3, 4, 5, 6], absences } });
  // The first salary is too small for all of them. 20 of September's 21 working days were sick days.
  const settled = [ada.pay("2026-10-30", 1_500), ada.pay("2026-11-27")].flatMap(
    ({ sickDays }) => sickDays,
  );
  // The clerk settles the four Mondays.
  const taken = settled.reduce((sum, { takenPence = 0 }) => sum + takenPence, 0);
  // If the Saturdays counted as salaried days, the sum would reach the cap of 21 days too early,
  // and later days would come off for too little. The precision of -1 allows a difference of less
  // than 5 pence.
  expect(taken).toBeCloseTo((300_000 * 16) / 21, -1);
});

test.each<[string, Partial<PayRunEntry>, number | null]>([
  // September's period had 21 working days.
  ["a usual salary", {}, 14_286],
  ["the usual hours", hours(160), 11_429],
  ["the usual hours, all taken off for other sick days", hours(0, 160), 11_429],
  ["typed hours, which only the clerk knows", hours(150), null],
  ["no hours", hours(0), 0],
])("what was paid for a day of %s", (_what, entry, pence) => {
  const isHourly = "salaryDetails" in entry;
  // Hours other than the usual 160 count as typed. That makes 150 a case for the clerk, while 0 is
  // clear: nothing was paid for the day.
  const ada = new Payee(isHourly ? { salaryType: "hourly", hourlyPrice: 15, hoursTotal: 160 } : {});
  ada.pay("2026-09-30", 3_000, entry);
  const paidFor = (day: Day) => {
    const found = dayPayOf(day, ada.facts.recentPayrolls, MONDAY_TO_FRIDAY);
    // Passes null through, so that "nobody knows" stays apart from an amount of 0.
    return found && Math.round(found);
  };
  // No payroll covers 28 October, so nothing was paid for it, whatever is known of September.
  expect([paidFor("2026-09-28"), paidFor("2026-10-28")]).toEqual([pence, 0]);
  ada.upgrade();
  // Once the details are gone the answer is unknown in each row, also where it was an amount or 0
  // before.
  expect(paidFor("2026-09-28")).toBeNull();
});

test("the usual hours beside a leave were paid for the other days", () => {
  const hourly = { salaryType: "hourly", hourlyPrice: 15, hoursTotal: 160 } as const;
  const ada = new Payee({ ...hourly, ...maternityFrom("2026-09-21") });
  // 10 of 21 working days.
  const { salaryDetails } = hours(76.19);
  // 160 hours * 10 / 21 are 76.19 hours, or 1,142.85 pounds, which paid for 7 to 18 September.
  ada.pay("2026-09-30", 0, { salaryDetails: { ...salaryDetails, salaryPart: 1_142.85 } });
  const paidFor = (day: Day) => dayPayOf(day, ada.facts.recentPayrolls, MONDAY_TO_FRIDAY);
  // Shared among the 10 days before the leave, that is 114.285 pounds a day. Shared among 21 days,
  // it would be about half.
  expect(paidFor("2026-09-14")).toBeCloseTo(11_428.5);
  expect(paidFor("2026-09-28")).toBe(0);
});

describe("a day is only named", () => {
  const late = sick("2026-09-28", "2026-10-01");

  test("if its salary was typed: the clerk may have left the day out", () => {
    const ada = new Payee();
    // 3,000 * 17 / 21 is 2,428.57: the salary without the four sick days, as a clerk would type
    // it. Taking them off in October would deduct them twice.
    ada.pay("2026-09-30", 2_428.57);
    const { sickDays, ...october } = ada.set(late).pay("2026-10-30");
    expect(october).toMatchObject({ ssp: 0, taken: 0, gross: 3_000 });
    expect(sickDays).toHaveLength(4);
    // The clerk gets the sick pay of the day, but no amount of salary. toEqual would report a
    // `takenPence` here.
    expect(sickDays[0]).toEqual({ day: "2026-09-28", outcome: "named", sspPence: SSP });
    expect(ada.pay("2026-11-27")).toMatchObject(NOTHING);
  });

  test("if its salary came as an extra payment, after a bonus before the payday", () => {
    const ada = new Payee();
    ada.pay("2026-09-11", 0, { additionalFields: { bonus: 500 } });
    // coveredBy gives a supplementary payroll no range, so the days are matched to the bonus
    // payment before it and not to the payroll that brought the salary.
    ada.pay("2026-09-30", 3_000, { supplementary: true });
    const { sickDays, ...october } = ada.set(late).pay("2026-10-30");
    expect(october).toMatchObject({ ssp: 0, taken: 0, gross: 3_000 });
    expect(sickDays.map(({ outcome }) => outcome)).toEqual(Array(4).fill("named"));
    expect(ada.pay("2026-11-27")).toMatchObject(NOTHING);
  });

  test("if its salary can't come off, because the employee is paid by the hour now", () => {
    const ada = new Payee();
    ada.pay("2026-09-30");
    // There is no salary now to take the days off, so `salaryLeftPence` is null and name is used
    // in place of a deduction.
    ada.set({ salaryType: "hourly", hourlyPrice: 15, hoursTotal: 160, ...late });
    const { sickDays, ...october } = ada.pay("2026-10-30", 0, hours(160));
    expect(october).toMatchObject({ ssp: 0, gross: 2_400 });
    expect(sickDays.map(({ outcome }) => outcome)).toEqual(Array(4).fill("named"));
    expect(ada.pay("2026-11-27", 0, hours(160))).toMatchObject(NOTHING);
  });

  test("if the working days have changed since", () => {
    const statutorySickPay = working(2, 3, 4, 5, 6);
    // In this weekly payroll Tuesday to Saturday are five working days at 20,000 pence. The note
    // then brings Monday to Friday.
    const ada = new Payee({ payrollType: "W1", fixedSalary: 52_000, statutorySickPay });
    ada.pay("2026-09-11", 1_000);
    ada.set(sick("2026-09-07", "2026-09-12"));
    const { sickDays, ...next } = ada.pay("2026-09-18", 1_000);
    // Tuesday to Friday are working days by both patterns, so these four are settled without the
    // clerk.
    expect(next).toMatchObject({ ssp: 4 * SSP, taken: 80_000 });
    // The Monday had no salary, and the Saturday had.
    expect([sickDays[0], sickDays[5]]).toEqual([
      { day: "2026-09-07", outcome: "named" },
      { day: "2026-09-12", outcome: "named" },
    ]);
    expect(ada.pay("2026-09-25", 1_000)).toMatchObject(NOTHING);

    const ben = new Payee({ salaryType: "hourly", hourlyPrice: 15, hoursTotal: 160 });
    ben.set({ statutorySickPay: working(...MONDAY_TO_FRIDAY) });
    ben.pay("2026-09-30", 0, hours(160));
    const { absences } = sick("2026-09-09", "2026-09-10").statutorySickPay;
    ben.set({ statutorySickPay: { qualifyingDays: [1, 2, 3], absences } });
    // Wednesday is a working day then and now, and gets a fifth of the week as at that time.
    // Thursday was worked then and doesn't qualify now, so it is named.
    expect(ben.pay("2026-10-30", 0, hours(96))).toMatchObject({
      ssp: SSP,
      days: ["2026-09-09 paid", "2026-09-10 named"],
    });
    expect(ben.pay("2026-11-27", 0, hours(96))).toMatchObject(NOTHING);
  });

  test("if it was paid as holiday beside the hours", () => {
    const ada = new Payee({ salaryType: "hourly", hourlyPrice: 15, hoursTotal: 160 });
    // Both days are paid as holiday, but the sickness covers just the second. 144 hours of work
    // and 16 of holiday make the usual 160.
    const holiday = { mode: "dates", from: "2026-09-07", to: "2026-09-08", days: 2, hours: 16 };
    const holidayPay = { ...hours(144), additionalFields: { holidayPay: 240 }, holiday };
    ada.pay("2026-09-30", 0, holidayPay);
    ada.set(sick("2026-09-08", "2026-09-09"));
    expect(ada.pay("2026-10-30", 0, hours(160))).toMatchObject({
      ssp: SSP,
      days: ["2026-09-08 named", "2026-09-09 paid"],
    });
  });

  test("if only payrolls of an earlier release can have settled it", () => {
    const ada = new Payee(sick("2026-09-14", "2026-09-15"));
    ada.pay("2026-09-30");
    // The older payroll lists the 14th and 15th as paid. Of the 16th it says nothing, so its
    // salary may have been corrected by hand.
    ada.upgrade().set(sick("2026-09-14", "2026-09-16"));
    const { sickDays, ...october } = ada.pay("2026-10-30");
    expect(october).toMatchObject({ ssp: 0, gross: 3_000 });
    const day = "2026-09-16";
    expect(sickDays).toEqual([{ day, outcome: "named", sspPence: SSP }]);
    // Nothing is owed for a day whose salary the employer kept paying.
    const ben = new Payee();
    ben.pay("2026-09-30");
    ben.upgrade().set(sick("2026-09-14", "2026-09-16", { payMode: "company" }));
    // The salary that was kept already included the sick pay, so replace drops the days of an
    // older payroll without naming them.
    expect(ben.pay("2026-10-30")).toMatchObject(NOTHING);
    expect(ada.pay("2026-11-27")).toMatchObject(NOTHING);
  });

  test("and named again if the desktop is too old to name it", () => {
    const ada = new Payee();
    ada.pay("2026-09-30", 2_500);
    ada.set(late);
    const older = ada.pay("2026-10-30", 3_000, { namesSickDays: undefined });
    // Open days aren't settled, so the next payment looks at them again. If they were stored as
    // named here, the clerk would miss them.
    expect(older.days[0]).toBe("2026-09-28 open");
    expect(ada.pay("2026-11-27").days[0]).toBe("2026-09-28 named");
  });
});

const LATE_PAYDAYS = [
  "2026-04-30",
  "2026-05-29",
  "2026-06-30",
  "2026-07-31",
  "2026-08-28",
  "2026-09-30",
];
/**
 * One payday more than in the other list, as sick days that wait are paid a payment later.
 */
const EARLY_PAYDAYS = [
  "2026-04-10",
  "2026-05-08",
  "2026-06-10",
  "2026-07-10",
  "2026-08-10",
  "2026-09-10",
  "2026-10-09",
];

/**
 * Half a year of salaried payments. Notes come up to three months late, many without earnings, and some are deleted
 * again. Salaries change.
 */
function halfYear(seed: number, paydays: readonly Day[], entry: Partial<PayRunEntry>) {
  // The draws must keep their order and number. One draw more or less gives the same seed another
  // half-year, and shifts the totals that the test checks at its end.
  const next = numbersFrom(seed);
  const numberUpTo = (most: number) => Math.floor(next() * (most + 1));
  // Both bounds are indexes of paydays and count as known. A `knownTo` equal to the number of
  // paydays lies past the last index, so the note is kept to the end.
  const notes: { knownFrom: number; knownTo: number; absence: SicknessAbsence }[] = [];
  for (let day = addDays("2026-04-06", numberUpTo(20)); day < "2026-08-01";) {
    const end = addDays(day, numberUpTo(6));
    // The first payday after the day the sickness starts, or one of the two after it.
    const knownFrom = paydays.findIndex((payDay) => payDay > day) + numberUpTo(3);
    // A fifth of the notes are deleted again, after one to three paydays.
    const knownTo = next() < 0.2 ? knownFrom + numberUpTo(2) : paydays.length;
    notes.push({
      knownFrom,
      knownTo,
      absence: { start: day, end, awe: next() < 0.3 ? null : awe },
    });
    // Leaves at least one free day, so that two absences don't touch or overlap.
    day = addDays(end, 2 + numberUpTo(50));
  }
  const ada = new Payee();
  for (const [index, payDay] of paydays.entries()) {
    // Steps of 1,200 a year are whole steps of 100 pounds a month, from 2,000 to 4,000.
    if (next() < 0.2) ada.set({ fixedSalary: 24_000 + 1_200 * numberUpTo(20) });
    const absences = notes
      .filter(({ knownFrom, knownTo }) => knownFrom <= index && index <= knownTo)
      .map(({ absence }) => (index > 3 ? { ...absence, awe } : absence));
    ada.set({ statutorySickPay: { qualifyingDays: MONDAY_TO_FRIDAY, absences } });
    // A twelfth of the present salary is the usual amount. A differing one would count as typed,
    // and its days would be named instead of taken off.
    ada.pay(payDay, (ada.facts.fixedSalary ?? 0) / 12, entry);
  }
  const { recentPayrolls, statutorySickPay } = ada.facts;
  const settled = recentPayrolls.flatMap(({ sickDays = [] }) => sickDays);
  return { recentPayrolls, settled, absences: absencesFromRecord(statutorySickPay) };
}

test.each<[string, readonly Day[], Partial<PayRunEntry>]>([
  ["late in the month", LATE_PAYDAYS, {}],
  ["on the 10th, when sick days wait", EARLY_PAYDAYS, { sickDaysWait: true }],
])(
  "whatever is known when, no day is paid twice, and what comes off is what was paid: %s",
  (_when, paydays, entry) => {
    let days = 0;
    let removedDays = 0;
    for (let seed = 1; seed <= 60; seed += 1) {
      const { recentPayrolls, settled, absences } = halfYear(seed, paydays, entry);
      const paidDays = settled.filter(({ outcome }) => outcome === "paid").map(({ day }) => day);
      // The seed stands in both arrays so that a failure shows which half-year to run again.
      expect([seed, new Set(paidDays).size]).toEqual([seed, paidDays.length]);
      days += paidDays.length;
      // Follows the condition in removedSickDays: an open day counts as well once it has come off
      // a salary.
      const counted = settled.flatMap(({ day, outcome, takenPence }) =>
        outcome === "paid" || outcome === "named" || takenPence !== undefined ? day : [],
      );
      const gone = [...new Set(counted)].filter(
        (day) => !absences.some((one) => isSickIn({ start: day, end: day }, one)),
      );
      const removed = settled.filter(({ outcome }) => outcome === "removed").map(({ day }) => day);
      // `gone` has no duplicates but `removed` isn't reduced to a set, so a day that was named as
      // removed twice fails here.
      expect([seed, ...removed.toSorted()]).toEqual([seed, ...gone.toSorted()]);
      removedDays += removed.length;
      for (const { period, dayPay } of recentPayrolls) {
        // Goes by the payroll that paid for the day, whichever later payment took it off.
        // Deductions spread over several payments must add up to one rounded share.
        const taken = settled.filter(
          ({ day, takenPence }) =>
            takenPence !== undefined && day >= (period?.start ?? "") && day <= (period?.end ?? ""),
        );
        const sum = taken.reduce((pence, { takenPence = 0 }) => pence + takenPence, 0);
        const { pence = 0, days: workingDays = 1 } = dayPay ?? {};
        // Three of 21 days of 300,000 must come to 42,857, and not to three times 14,286.
        expect([seed, sum]).toEqual([seed, Math.round((pence * taken.length) / workingDays)]);
      }
    }
    // Guards the loop itself: if hardly any sick days were generated, the checks above would hold
    // for empty lists.
    expect(days).toBeGreaterThan(300);
    expect(removedDays).toBeGreaterThan(30);
  },
);

test("the sick pay of days that are left to the clerk keeps to the week's rate too", () => {
  const ada = new Payee({ statutorySickPay: working(1, 2, 3) });
  // Covers up to 5 November, so the sickness has three days in this period and two in the next.
  ada.pay("2026-10-28");
  const { absences } = sick("2026-11-03", "2026-11-07").statutorySickPay;
  ada.set({ statutorySickPay: { qualifyingDays: [2, 3, 4, 5, 6], absences } });
  const { days, sickDays } = ada.pay("2026-11-27");
  expect(days).toContain("2026-11-05 named");
  // By their own shares the days would be two thirds, for Tuesday and Wednesday, and three fifths,
  // together more than a week. The limit has to count the named Thursday to bring the sum down to
  // 12,325.
  expect(sickDays.reduce((sum, { sspPence = 0 }) => sum + sspPence, 0)).toBe(5 * SSP);
});
