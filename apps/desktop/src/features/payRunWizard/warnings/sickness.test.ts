import type { AbsenceEarnings, OpeningYtd } from "@quorvex/contracts/employee";
import type { PayrollCreateRow } from "@quorvex/contracts/payrollCreateRow";
import type { Day } from "@quorvex/contracts/payPeriod";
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
import { changedRow, type RunRow } from "../payment/runRow.ts";
import { daysText } from "../payment/shortRange.ts";
import { type WorkedRow, workRow } from "../payment/workRow.ts";

const awe = { num: 69_231, den: 1, eligible: true } as unknown as AbsenceEarnings;
const HOURLY = { salaryType: "hourly", hourlyPrice: 15, hoursTotal: 160 } as const;
const left = (dateOfLeaving: Day) => ({
  leavingDetails: { status: true, dateOfLeaving, reasonForLeaving: "RES" } as const,
});

const reviewOf = (facts: PayrollCreateRow, payday: Day, typed: Partial<RunRow> = {}) =>
  warningTexts(workedPayment(facts, payday, typed));

/** Paid on 30 October, for HMRC's month to 5 November. */
const october = paidBefore(payFacts(), ["2026-10-30", 3000]);

describe("sick days that were noted after a payday", () => {
  test("come off a salary without a word", () => {
    const late = { ...october, ...sickOn("2026-10-28", "2026-11-04") };
    expect(workedPayment(late, "2026-11-27").summary).toMatchObject({ sspPeriod: 147.9 });
    expect(reviewOf(late, "2026-11-27")).toEqual([]);
  });

  test("are named with what they take off, if that is more than half of the salary", () => {
    const june = paidBefore(payFacts({ fixedSalary: 30_000 }), ["2026-06-26", 2500]);
    const late = { ...june, ...sickOn("2026-06-08", "2026-07-03") };
    expect(workedPayment(late, "2026-07-28").summary).toMatchObject({ grossSalaryForTax: 493 });
    expect(reviewOf(late, "2026-07-28")).toEqual([
      "£2,500.00 comes off this salary for the sick days 08/06–03/07, which were recorded late. Agree it with the employee first.",
    ]);
    expect(reviewOf({ ...june, ...sickOn("2026-06-22", "2026-07-03") }, "2026-07-28")).toEqual([]);
    // They began after June was paid, or waited for this payment.
    const early = paidBefore(payFacts(), ["2026-06-18", 3000]);
    expect(reviewOf({ ...early, ...sickOn("2026-06-19", "2026-07-05") }, "2026-07-20")).toEqual([]);
    const waited = afterPayday(
      { ...payFacts(), ...sickOn("2026-06-08", "2026-07-03") },
      "2026-06-10",
    );
    expect(reviewOf(waited, "2026-07-10")).toEqual([]);
  });

  test("are named in the same way after a leave, when the salary is a part that nobody typed", () => {
    const statutoryMaternityPay = { ...leaveFrom("2026-09-09", 8), endDate: "2026-11-03" };
    const mother = { ...afterPayday(payFacts(), "2026-08-28"), statutoryMaternityPay };
    const back = afterPayday(afterPayday(mother, "2026-09-30"), "2026-10-30");
    expect(reviewOf({ ...back, ...sickOn("2026-11-12", "2026-11-13") }, "2026-11-30")).toEqual([]);
    expect(reviewOf({ ...back, ...sickOn("2026-08-17", "2026-09-08") }, "2026-11-30")).toEqual([
      expect.stringMatching(/comes off this salary for the sick days 17\/08–08\/09, which were/u),
    ]);
  });

  test("ask about hours that were typed, since those may leave them out", () => {
    const asked = [
      expect.stringMatching(/^SSP for 28\/10–29\/10 is paid now\. If hours were paid/u),
    ];
    const sick = sickOn("2026-10-28", "2026-10-29");
    const paid = (typed: Partial<RunRow>) => ({
      ...afterPayday(payFacts(HOURLY), "2026-10-30", typed),
      ...sick,
    });
    expect(reviewOf(paid({ workingHours: 120 }), "2026-11-27")).toEqual(asked);
    expect(reviewOf(paid({}), "2026-11-27", { workingHours: 120 })).toEqual(asked);
    // After a bonus before the payday, the hours are an extra payment.
    const bonus = afterPayday(payFacts(HOURLY), "2026-10-15", { workingHours: 0, bonus: 500 });
    const extra = { supplementary: true, workingHours: 160 };
    const both = { ...afterPayday(bonus, "2026-10-30", extra), ...sick };
    expect(reviewOf(both, "2026-11-27", { workingHours: 120 })).toEqual(asked);
    // `hours` says by how much to lower them.
    expect(reviewOf(paid({}), "2026-11-27")).toEqual([
      expect.stringMatching(
        /^SSP for 28\/10–29\/10 is paid now\. .*, change the hours from 160 to /u,
      ),
    ]);
    // Before Christmas the payday is as early as one for the month before, and November has paid those hours.
    const november = {
      ...afterPayday(payFacts(HOURLY), "2026-11-30"),
      ...sickOn("2026-11-26", "2026-11-26"),
    };
    expect(reviewOf(november, "2026-12-17", { workingHours: 80 })).toEqual([
      expect.stringMatching(/^SSP for 26\/11 is paid now\. If hours were paid/u),
    ]);
    // A month on leave has no hours to lower.
    const mother = { ...paid({}), statutoryMaternityPay: leaveFrom("2026-11-06", 39) };
    expect(reviewOf(mother, "2026-11-27")).toEqual([
      expect.stringMatching(/^There is no basic pay/u),
      ...asked,
    ]);
    // Nobody had paid hours for days after the payday.
    const after = { ...paid({ workingHours: 120 }), ...sickOn("2026-11-02", "2026-11-03") };
    expect(reviewOf(after, "2026-11-27", { workingHours: 140 })).toEqual([]);
    // The usual hours were for the whole period, and a salary since then has no hours to lower.
    const salary = { salaryType: "fixed", fixedSalary: 27_000 } as const;
    const salaried = { ...paid({}), ...sickOn("2026-11-02", "2026-11-03"), ...salary };
    expect(reviewOf(salaried, "2026-11-27")).toContainEqual(
      expect.stringMatching(/^SSP for 02\/11–03\/11 is paid now\. If hours were paid/u),
    );
  });

  test("are named once if only the clerk can settle them, with their SSP", () => {
    const typed = paidBefore(payFacts(), ["2026-10-30", 2500]);
    const late = { ...typed, ...sickOn("2026-11-02", "2026-11-05") };
    expect(workedPayment(late, "2026-11-27").summary).toMatchObject({
      sspPeriod: 0,
      grossSalaryForTax: 3000,
    });
    expect(reviewOf(late, "2026-11-27")).toEqual([
      expect.stringMatching(/^SSP of £98\.60 for 02\/11–05\/11\. Settle these sick days by hand/u),
    ]);
    expect(reviewOf(afterPayday(late, "2026-11-27"), "2026-12-31")).toEqual([]);
    const typedBoth = workedPayment(late, "2026-11-27", { salary: 2600, sickPay: 98.6 });
    expect(warningTexts(typedBoth)).toHaveLength(1);
    expect(warningTexts(settled(typedBoth))).toEqual([]);
    // September had only a bonus, or no payment, and October's typed salary was for both.
    const august = afterPayday(payFacts(), "2026-08-28");
    const bonus = afterPayday(august, "2026-09-30", { salary: 0, bonus: 500 });
    for (const before of [august, bonus]) {
      const both = afterPayday(before, "2026-10-30", { salary: 6000 });
      expect(reviewOf({ ...both, ...sickOn("2026-09-14", "2026-09-17") }, "2026-11-27")).toEqual([
        expect.stringMatching(
          /^SSP of £98\.60 for 14\/09–17\/09\. Settle these sick days by hand/u,
        ),
      ]);
    }
  });

  test("and lie before the first payment of a starter are named once, however late the note came", () => {
    const starterType = { source: "checklist", declaration: "A" } as const;
    const starter = {
      ...payFacts({ dateStarted: "2026-11-02", starterType }),
      ...sickOn("2026-11-03", "2026-11-04"),
    };
    const named = [expect.stringMatching(/^SSP of £49\.30 for 03\/11–04\/11\./u)];
    expect(reviewOf(starter, "2026-11-27")).toEqual(named);
    const [absence] = starter.statutorySickPay.absences;
    const byCompany = { absences: [{ ...absence, payMode: "company" }] };
    const others: Partial<PayrollCreateRow>[] = [
      { starterType: { source: "existing" } },
      { payrollType: "IR" },
      { historyFrom: "2026-11-20" },
      { statutorySickPay: byCompany as PayrollCreateRow["statutorySickPay"] },
    ];
    for (const other of others)
      expect(reviewOf({ ...starter, ...other }, "2026-11-27").join()).not.toMatch(/SSP/u);
    const noted = { ...starter, statutorySickPay: undefined };
    expect(reviewOf(afterPayday(starter, "2026-11-27"), "2026-12-31")).toEqual([]);
    const late = {
      ...afterPayday(noted, "2026-11-27"),
      statutorySickPay: starter.statutorySickPay,
    };
    expect(reviewOf(late, "2026-12-31")).toEqual(named);
  });

  test("and lie after the last payday of other software are named once", () => {
    const openingYtd = { taxYearStart: 2026, lastPayDate: "2026-10-30" } as OpeningYtd;
    const moved = (start: Day, end: Day) => ({
      ...payFacts({ openingYtd }),
      ...sickOn(start, end),
    });
    const late = moved("2026-11-02", "2026-11-09");
    expect(reviewOf(late, "2026-11-27")).toEqual([
      expect.stringMatching(/^SSP of £98\.60 for 02\/11–05\/11\. Settle these sick days by hand/u),
    ]);
    expect(reviewOf(afterPayday(late, "2026-11-27"), "2026-12-31")).toEqual([]);
  });

  test("and began under other software are asked about once, because it may have paid them", () => {
    const openingYtd = { taxYearStart: 2026, lastPayDate: "2026-09-30" } as OpeningYtd;
    const moved = (start: Day, end: Day | null) => ({
      ...payFacts({ openingYtd }),
      ...sickOn(start, end),
    });
    const asked = /^If the previous software paid no SSP for 01\/10–05\/10, take off any pay/u;
    const late = moved("2026-09-21", "2026-10-09");
    expect(reviewOf(late, "2026-10-30")).toEqual([expect.stringMatching(asked)]);
    expect(reviewOf(moved("2026-09-21", null), "2026-10-30")[1]).toMatch(asked);
    expect(reviewOf(afterPayday(late, "2026-10-30"), "2026-11-27")).toEqual([]);
    // It ended by the last payday there, or the employer pays sick days as usual.
    expect(reviewOf(moved("2026-09-21", "2026-09-30"), "2026-10-30")).toEqual([]);
    const absences = [{ start: "2026-09-21", end: "2026-10-09", awe, payMode: "company" as const }];
    const asUsual = { ...late, statutorySickPay: { qualifyingDays: [1, 2, 3, 4, 5], absences } };
    expect(reviewOf(asUsual, "2026-10-30")).toEqual([]);
    // October's payday was missed. The previous software can't have paid the days of a period that began after its last payday.
    for (const end of ["2026-10-09", null]) {
      const review = reviewOf(moved("2026-09-21", end), "2026-11-30").join("\n");
      expect(review).toMatch(
        end ? /^SSP of £98\.60 for 06\/10–09\/10\./mu : /^SSP of .* for 06\/10–05\/11\./mu,
      );
      expect(review).toMatch(new RegExp(asked.source, "mu"));
    }
  });

  const [whole, short] = [
    [1, 2, 3, 4, 5],
    [1, 2, 3],
  ];
  test.each([
    ["hourly pay, worked then", HOURLY, whole, short],
    ["a salary, worked then", {}, whole, short],
    ["hourly pay, worked now", HOURLY, short, whole],
    ["a salary, worked now", {}, short, whole],
  ])(
    "on a weekday that was or is no working day have SSP once the absence says so: %s",
    (_pay, record, then, now) => {
      const before = payFacts({
        ...record,
        statutorySickPay: { qualifyingDays: then, absences: [] },
      });
      const { recentPayrolls } = afterPayday(before, "2026-10-30");
      const november = (pattern?: number[]) => {
        const absences = [
          { start: "2026-11-05", end: "2026-11-05", awe, ...(pattern && { pattern }) },
        ];
        const statutorySickPay = { qualifyingDays: now, absences };
        return { ...before, recentPayrolls, statutorySickPay };
      };
      expect(reviewOf(november(), "2026-11-27")).toEqual([
        expect.stringMatching(/^No SSP is paid for 05\/11: .* own qualifying days/u),
      ]);
      const corrected = workedPayment(november(whole), "2026-11-27");
      expect(corrected.summary).toMatchObject({ sspPeriod: 24.65 });
    },
  );

  test("on weekdays that are no working days any more are named without those between them", () => {
    const before = payFacts({ statutorySickPay: { qualifyingDays: whole, absences: [] } });
    const { absences } = sickOn("2026-10-26", "2026-11-05").statutorySickPay;
    const late = {
      ...afterPayday(before, "2026-10-30"),
      statutorySickPay: { qualifyingDays: short, absences },
    };
    expect(workedPayment(late, "2026-11-27").summary).toMatchObject({ sspPeriod: 147.9 });
    expect(reviewOf(late, "2026-11-27")).toEqual([
      expect.stringMatching(/^No SSP is paid for 29\/10–30\/10, 05\/11:/u),
    ]);
  });

  test("and don't fit in the last payment are named for a leaver only", () => {
    const late = { ...october, ...sickOn("2026-11-02", "2027-01-05") };
    const november = afterPayday(late, "2026-11-27");
    expect(reviewOf(november, "2026-12-31")).toEqual([]);
    const unpaid = expect.stringMatching(/^SSP of £98\.60 for 02\/11–05\/11 was never paid/u);
    const leaver = { ...november, ...left("2027-01-05") };
    const last = { finalPayment: true };
    expect(reviewOf(leaver, "2026-12-31", last)).toContainEqual(unpaid);
    expect(reviewOf(leaver, "2026-12-31", { ...last, sickPay: 98.6 })).not.toContainEqual(unpaid);
  });

  test("and don't fit beside a leave are named by the first payment that leaves them", () => {
    const may = paidBefore(payFacts({ fixedSalary: 30_000 }), ["2026-05-26", 2500]);
    const late = {
      ...may,
      ...sickOn("2026-05-11", "2026-06-21"),
      statutoryMaternityPay: leaveFrom("2026-06-22", 39),
    };
    expect(reviewOf(late, "2026-06-25")).toEqual([
      "The sick days 15/05–05/06 count in the next payment that has enough salary.",
    ]);
    const june = afterPayday(late, "2026-06-25");
    expect(reviewOf(june, "2026-07-28")).toEqual([]);
    // She doesn't come back. May's salary was paid for most of those days.
    const last = { ...june, ...left("2026-07-31") };
    expect(reviewOf(last, "2026-07-28", { finalPayment: true })).toContainEqual(
      expect.stringMatching(
        /^SSP of £394\.40 for 15\/05–05\/06 .* take off any pay for those days/u,
      ),
    );
  });

  test("and are missing in a payment after leaving are named with their SSP", () => {
    const leaver = {
      ...october,
      ...sickOn("2026-11-02", null),
      ...left("2026-11-04"),
      palInfo: {
        leavingDate: "2026-11-04",
        finalPayDate: "2026-10-30",
        finalAccepted: true,
        leavingDateReported: true,
        leaverFpsAvailable: true,
      },
    } as const satisfies PayrollCreateRow;
    const bonus = { salary: 0, bonus: 100 };
    expect(workedPayment(leaver, "2026-11-27", bonus).refusal).toBeNull();
    expect(reviewOf(leaver, "2026-11-27", bonus)).toEqual([
      expect.stringMatching(/^SSP of £73\.95 for 02\/11–04\/11 was never paid/u),
    ]);
    expect(reviewOf(leaver, "2026-11-27", { ...bonus, sickPay: 73.95 })).toEqual([]);
    // Sick pay ends where maternity pay begins.
    const mother = { ...leaver, statutoryMaternityPay: leaveFrom("2026-11-04", 39) };
    expect(reviewOf(mother, "2026-11-27", bonus)).toContainEqual(
      expect.stringMatching(/^SSP of £49\.30 for 02\/11–03\/11 was never paid/u),
    );
  });
});

test.each<[string, PayrollCreateRow]>([
  ["this month", { ...october, ...sickOn("2026-11-12", "2026-11-13") }],
  ["this month and the last", { ...october, ...sickOn("2026-10-28", "2026-11-09") }],
  [
    "this month, before maternity leave",
    {
      ...october,
      ...sickOn("2026-11-12", "2026-11-13"),
      statutoryMaternityPay: leaveFrom("2026-11-23", 39),
    },
  ],
  [
    "the month of the start",
    { ...payFacts({ dateStarted: "2026-11-10" }), ...sickOn("2026-11-12", "2026-11-13") },
  ],
])(
  "sick days come off a typed salary, and the review offers to pay it in full: %s",
  (_when, sent) => {
    const facts = asSent(sent);
    const paidIn = ({ summary }: WorkedRow) =>
      (summary?.basicPay ?? 0) - (summary?.sickDeduction ?? 0);
    const typed = workedPayment(facts, "2026-11-27", { salary: 1800 });
    const [text = ""] = warningTexts(typed);
    const [, rest = ""] = /and £([\d,.]+) is paid\. To pay £1,800\.00, add £/u.exec(text) ?? [];
    expect(paidIn(typed)).toBeCloseTo(Number(rest.replace(",", "")), 1);
    expect(paidIn(typed)).toBeLessThan(1700);
    const full = settled(typed);
    expect(paidIn(full)).toBeCloseTo(1800, 1);
    expect(warningTexts(full)).toEqual([]);
    // The next salary that is typed is another.
    const again = workRow(changedRow(full.row, { salary: 1700 }), full.basis);
    expect(warningTexts(again).join()).toMatch(/To pay £1,700\.00/u);
    expect(reviewOf(sent, "2026-11-27").join()).not.toMatch(/that was typed/u);
    // 3,000 and its share for 3 sick days, which somebody can type by accident.
    expect(reviewOf(sent, "2026-11-27", { salary: 3_500 }).join()).toMatch(/that was typed/u);
  },
);

test("a typed salary can be gone after the sick days", () => {
  const month = { ...october, ...sickOn("2026-11-06", "2026-12-05") };
  expect(reviewOf(month, "2026-11-27", { salary: 300 })).toContainEqual(
    expect.stringMatching(/£300\.00 off .* £0\.00 is paid\. .* add £300\.00\.$/u),
  );
});

describe("sickness without a last day", () => {
  const sick = { ...october, ...sickOn("2026-11-23", null) };

  test.each<[string, PayrollCreateRow, RegExp]>([
    ["to the end of the period", sick, /assumes it until 05\/12\/2026/u],
    ["to the leaving", { ...sick, ...left("2026-11-30") }, /assumes it until 30\/11\/2026/u],
    [
      "to a leave",
      { ...sick, statutoryMaternityPay: leaveFrom("2026-12-01", 39) },
      /assumes it until 30\/11\/2026/u,
    ],
  ])("is assumed %s", (_until, facts, said) => {
    expect(reviewOf(facts, "2026-11-27").join()).toMatch(said);
  });

  test("isn't assumed where the last day is known", () => {
    const closed = { ...october, ...sickOn("2026-11-23", "2026-11-25") };
    expect(reviewOf(closed, "2026-11-27")).toEqual([]);
    // Late sick pay, after an employment that ended in the last pay period.
    const gone = { ...october, ...sickOn("2026-11-02", null), ...left("2026-11-04") };
    expect(workedPayment(gone, "2026-11-27").summary).toMatchObject({ sspPeriod: 73.95 });
    expect(reviewOf(gone, "2026-11-27").join()).not.toMatch(/assumes/u);
  });
});

describe("days that were paid as sickness, and aren't sick days any more,", () => {
  /** Paid on 27 November as sick from the 23rd to 5 December. */
  const paidWhileSick = (change: Partial<PayrollCreateRow> = {}, typed: Partial<RunRow> = {}) =>
    afterPayday({ ...payFacts(change), ...sickOn("2026-11-23", null) }, "2026-11-27", typed);
  const back = sickOn("2026-11-23", "2026-11-25");

  test("are owed what was taken off for them, less their SSP, once", () => {
    const closed = { ...paidWhileSick(), ...back };
    // 7 of 21 working days of 3,000, and 7 days at 24.65.
    expect(reviewOf(closed, "2026-12-31")).toEqual([
      expect.stringMatching(
        /^This pay run no longer counts 26\/11–04\/12 as sickness\. .* £827\.45 is due on top of/u,
      ),
    ]);
    expect(reviewOf(afterPayday(closed, "2026-12-31"), "2027-01-29")).toEqual([]);
    const added = settled(workedPayment(closed, "2026-12-31"));
    expect(added.row.salary).toBe(3_827.45);
    expect(warningTexts(added)).toEqual([]);
    expect(reviewOf(closed, "2026-12-31", { salary: 3_827.45 })).toEqual([]);
    // A salary can be typed with this sum and less for something else, or without it.
    const typed = workedPayment(closed, "2026-12-31", { salary: 2_100 });
    expect(warningTexts(typed).join()).toMatch(/£827\.45 is due on top of the usual pay\.$/u);
    expect(settled(typed, true).row.salary).toBe(2_100);
    expect(warningTexts(settled(typed, true))).toEqual([]);
    // Sick again for a day.
    const [first] = back.statutorySickPay.absences;
    const [again] = sickOn("2026-11-30", "2026-11-30").statutorySickPay.absences;
    const twice = {
      ...back.statutorySickPay,
      absences: [first, again].flatMap((one) => one ?? []),
    };
    expect(reviewOf({ ...closed, statutorySickPay: twice }, "2026-12-31")).toEqual([
      expect.stringMatching(/no longer counts 26\/11–27\/11, 01\/12–04\/12 as sickness\./u),
    ]);
    // 10 days, if the whole absence was deleted.
    const deleted = { ...paidWhileSick(), statutorySickPay: undefined };
    expect(reviewOf(deleted, "2026-12-31")).toEqual([
      expect.stringMatching(/ 23\/11–.*£1,182\.07/u),
    ]);
  });

  const toCheck = (days: string) =>
    expect.stringMatching(
      new RegExp(`^This pay run no longer counts ${days} as sickness: check`, "u"),
    );

  test.each<[string, Partial<PayrollCreateRow>, Partial<RunRow>]>([
    ["reduced hours", HOURLY, { workingHours: 83.81, hoursBeforeReduce: 160 }],
    ["typed hours", HOURLY, { workingHours: 90 }],
    ["a typed salary", {}, { salary: 2500 }],
  ])("are left to the clerk after %s", (_pay, record, typed) => {
    const facts = { ...paidWhileSick(record, typed), ...back };
    expect(reviewOf(facts, "2026-12-31")).toEqual([toCheck("26/11–04/12")]);
  });

  test("are left to the clerk if they are days of a leave, or after the leaving", () => {
    const onLeave = {
      ...paidWhileSick(),
      ...sickOn("2026-11-23", "2026-11-30"),
      statutoryMaternityPay: leaveFrom("2026-12-01", 39),
    };
    expect(reviewOf(onLeave, "2026-12-31")).toContainEqual(toCheck("01/12–04/12"));
    const leaver = {
      ...paidWhileSick(),
      ...sickOn("2026-11-23", "2026-11-30"),
      ...left("2026-11-30"),
    };
    expect(reviewOf(leaver, "2026-12-31")).toContainEqual(toCheck("01/12–04/12"));
  });

  test("are left to the clerk if an earlier review had only asked to take them off", () => {
    const later = { ...october, ...sickOn("2026-10-28", "2026-11-04") };
    // Hours can't have days of a salary taken off.
    const named = afterPayday({ ...later, ...HOURLY }, "2026-11-27");
    const deleted = { ...named, statutorySickPay: undefined };
    expect(reviewOf(deleted, "2026-12-31")).toEqual([toCheck("28/10–04/11")]);
    expect(reviewOf(afterPayday(deleted, "2026-12-31"), "2027-01-29")).toEqual([]);
  });

  test("are settled if the sick pay was a part of the salary", () => {
    const onCompanyPay = (end: Day | null) => {
      const { statutorySickPay } = sickOn("2026-11-23", end);
      const absences = statutorySickPay.absences.map((one) => ({ ...one, payMode: "company" }));
      return { statutorySickPay: { ...statutorySickPay, absences } } as Partial<PayrollCreateRow>;
    };
    const paid = afterPayday({ ...payFacts(), ...onCompanyPay(null) }, "2026-11-27");
    expect(reviewOf({ ...paid, ...onCompanyPay("2026-11-25") }, "2026-12-31")).toEqual([]);
  });
});

test("days of the year before have their year", () => {
  const days = ["2025-11-03", "2025-11-04", "2026-11-02"];
  expect(daysText(days, "2026-11-27")).toBe("03/11–04/11/2025, 02/11");
});

test("the limit of 28 weeks is named once, with the payment that reaches it", () => {
  const paydays = ["2026-10-30", "2026-11-30", "2026-12-31", "2027-01-29", "2027-02-26"];
  const [cold] = sickOn("2027-03-01", "2027-03-05").statutorySickPay.absences;
  for (const end of ["2027-01-08", null]) {
    let facts: PayrollCreateRow = { ...payFacts(), ...sickOn("2026-05-07", end) };
    for (const payday of ["2026-05-29", "2026-06-30", "2026-07-31", "2026-08-28", "2026-09-30"])
      facts = afterPayday(facts, payday);
    const named = paydays.filter((payday) => {
      // A later cold has its own sick pay.
      if (end && payday > "2027-02")
        facts.statutorySickPay?.absences?.push(...(cold ? [cold] : []));
      const isNamed = reviewOf(facts, payday).join().includes("The limit of 28 weeks is reached.");
      facts = afterPayday(facts, payday);
      return isNamed;
    });
    expect(named).toEqual(["2026-11-30"]);
  }
});
