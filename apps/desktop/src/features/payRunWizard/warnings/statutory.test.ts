/*
 * Checks what the payment wizard warns about sickness and leave that overlap days an earlier
 * payroll has covered or that change a typed salary. Each warning test builds the facts of an
 * employee, works a payment for one payday and compares the texts that `statutoryWarnings` gives.
 * Monthly pay periods run from the 6th to the 5th, so sickness on 2 to 5 November lies in
 * October's period although it follows the payday of 30 October. Several tests turn a worked
 * payment into a recent payroll and work the next month from it, to show that a warning isn't
 * repeated. Others enter the advised salary and check what is left after the deduction.
 */
import type { AbsenceEarnings } from "@quorvex/contracts/employee";
import type { PayrollCreateRow } from "@quorvex/contracts/payrollCreateRow";
import type { Day } from "@quorvex/contracts/payPeriod";
import { paidBefore, payFacts, recentPayrollOf } from "@quorvex/rules/test/payFacts";
import { describe, expect, test } from "vitest";
import { leaveFrom, sickOn, workedPayment } from "../../../../test/wizardPayments.ts";
import { daysText } from "../payment/shortRange.ts";
import { texts } from "../texts.ts";
import { statutoryWarnings } from "./statutory.ts";

const t = texts.en;
/**
 * The double cast lets these three fields stand for the whole type, so the compiler won't tell
 * when the rules come to need another one.
 */
const awe = { num: 69_231, den: 1, eligible: true } as unknown as AbsenceEarnings;

/**
 * Runs all the statutory warnings on one worked payment, with the arguments of `workedPayment`. A
 * null gives no entry, and of a text with advice only the detail is kept. A `toEqual` on the
 * result therefore also proves that no other warning of this group appears, while `toContainEqual`
 * allows for others.
 */
const warningsOf = (...payment: Parameters<typeof workedPayment>) =>
  Object.values(statutoryWarnings)
    .flatMap(({ textOf }) => textOf(workedPayment(...payment), t) ?? [])
    .map((text) => (typeof text === "string" ? text : text.detail));

/** Paid on 30 October, for the period up to 5 November. */
const october = paidBefore(payFacts(), ["2026-10-30", 3000]);

describe("sickness", () => {
  test("after the last payday is named in the payment that pays it, and only there", () => {
    const facts = { ...october, ...sickOn("2026-11-02", "2026-11-05") };
    const november = workedPayment(facts, "2026-11-27");
    // Four days, 2 to 5 November, at £24.65 each. Their salary in October was 3000 × 4 / 23 =
    // £521.74, which is what comes off in the text below.
    expect(november.summary).toMatchObject({ sspPeriod: 98.6 });
    expect(warningsOf(facts, "2026-11-27")).toEqual([
      expect.stringMatching(
        /^SSP for 02\/11–05\/11 is paid now, and £521\.74 comes off.* by hand/u,
      ),
    ]);
    // With nothing paid in October there is no salary to take back, so the deduction is zero and
    // the other wording is chosen.
    const unpaid = paidBefore(payFacts(), ["2026-10-30", 0]);
    expect(warningsOf({ ...unpaid, ...sickOn("2026-11-02", "2026-11-05") }, "2026-11-27")).toEqual([
      expect.stringMatching(/on top of the pay/u),
    ]);
    // The worked November payment becomes a recent payroll, and its record of the settled days is
    // what keeps December from paying or naming them again.
    const paid = november.payment && recentPayrollOf(november.payment);
    const later = { ...facts, recentPayrolls: [...facts.recentPayrolls, ...(paid ? [paid] : [])] };
    expect(workedPayment(later, "2026-12-31").summary).toMatchObject({ sspPeriod: 0 });
    expect(warningsOf(later, "2026-12-31")).toEqual([]);
  });

  test("that a payment can't pay yet is named", () => {
    const late = { ...october, ...sickOn("2026-11-02", null) };
    const notYet = [expect.stringMatching(/^SSP for 02\/11–05\/11 isn't paid yet/u)];
    expect(warningsOf(late, "2026-11-27")).toEqual(notYet);
    // The November payroll already lists these days with their SSP, and waiting days are named
    // only when one of them is new since the last payroll.
    const december = paidBefore(late, ["2026-11-27", 3000]);
    expect(warningsOf(december, "2026-12-31")).toEqual([]);
    // 4 of October's 23 working days, less their SSP of £98.60.
    const owed = [
      expect.stringMatching(/^The sick days 02\/11–05\/11 .* about £423\.14 more than/u),
    ];
    // A final payment skips the check for days already named, because it is the last chance to
    // settle them. It gives the excess: 521.74 − 98.60 = £423.14.
    expect(warningsOf(december, "2026-12-31", { finalPayment: true })).toEqual(owed);
    // Leaving on 8 December, within the period of this payment, has the same effect without the
    // `finalPayment` flag.
    const leavingDetails = { status: true, dateOfLeaving: "2026-12-08", reasonForLeaving: "RES" };
    const leaver = { ...december, leavingDetails } as PayrollCreateRow;
    expect(warningsOf(leaver, "2026-12-31", { salary: 100 })).toContainEqual(owed[0]);
  });

  test("before the first payroll of a starter is named once, however late the note came", () => {
    const starterType = { source: "checklist", declaration: "A" } as const;
    const starter = {
      ...payFacts({ dateStarted: "2026-11-02", starterType }),
      ...sickOn("2026-11-03", "2026-11-04"),
    };
    // Two days at £24.65. The pattern ends right after the amount, since no earlier payroll paid a
    // salary for these days and the text has none to mention.
    const named = [
      expect.stringMatching(/^The SSP for the sick days 03\/11–04\/11 is £49\.30\.$/u),
    ];
    expect(warningsOf(starter, "2026-11-27")).toEqual(named);
    const [absence] = starter.statutorySickPay.absences;
    const byCompany = { absences: [{ ...absence, payMode: "company" }] };
    // Each of these changes alone is enough to silence the warning, so they are applied one at a
    // time to the same starter.
    const others: Partial<PayrollCreateRow>[] = [
      { starterType: { source: "existing" } },
      { payrollType: "IR" },
      { historyFrom: "2026-11-20" },
      { statutorySickPay: byCompany as PayrollCreateRow["statutorySickPay"] },
    ];
    for (const other of others) {
      expect(warningsOf({ ...starter, ...other }, "2026-11-27")).toEqual([]);
    }
    // Works November from the given facts, but December always from the starter's own, sickness
    // included. Leaving the sickness out of November thus plays a note that arrived after that
    // payroll, and December is then the first to name the days.
    const decemberAfter = (november: PayrollCreateRow) => {
      const { payment } = workedPayment(november, "2026-11-27");
      const recentPayrolls = payment ? [recentPayrollOf(payment)] : [];
      return warningsOf({ ...starter, recentPayrolls }, "2026-12-31");
    };
    expect(decemberAfter(starter)).toEqual([]);
    expect(decemberAfter({ ...starter, statutorySickPay: undefined })).toEqual(named);
  });

  test("that may have been settled by hand is named once, with its amounts", () => {
    const late = sickOn("2026-11-02", "2026-11-05");
    const typed = paidBefore(payFacts(), ["2026-10-30", 2500]);
    // October paid 2500 rather than the usual 3000. November then neither pays the SSP nor lowers
    // its own salary, and the text gives both amounts instead: 4 × 24.65 = £98.60 and 2500 × 4 /
    // 23 = £434.78.
    const november = workedPayment({ ...typed, ...late }, "2026-11-27");
    expect(november.summary).toMatchObject({ sspPeriod: 0, grossSalaryForTax: 3000 });
    expect(warningsOf({ ...typed, ...late }, "2026-11-27")).toEqual([
      expect.stringMatching(
        /^The SSP for the sick days 02\/11–05\/11 is £98\.60, .* about £434\.78/u,
      ),
    ]);
    const paid = november.payment && recentPayrollOf(november.payment);
    const recentPayrolls = [...typed.recentPayrolls, ...(paid ? [paid] : [])];
    expect(warningsOf({ ...typed, ...late, recentPayrolls }, "2026-12-31")).toEqual([]);
  });

  test("in hours and in a salary are named apart, since only the salary comes off by itself", () => {
    // The hourly payroll of 30 September covers up to 5 October and the salaried one starts on 6
    // October, so the two sick days fall on either side of the change and share one warning.
    const hourly = payFacts({ salaryType: "hourly", hourlyPrice: 15, hoursTotal: 160 });
    const { payment } = workedPayment(hourly, "2026-09-30");
    const recentPayrolls = payment ? [recentPayrollOf(payment)] : [];
    const salaried = paidBefore({ ...payFacts(), recentPayrolls }, ["2026-10-30", 3000]);
    expect(
      warningsOf({ ...salaried, ...sickOn("2026-10-05", "2026-10-06") }, "2026-11-27"),
    ).toEqual([
      expect.stringMatching(/^SSP for 06\/10 is .* comes off.* SSP for 05\/10 .* hours were paid/u),
    ]);
  });

  test.each([
    ["hourly pay", { salaryType: "hourly", hourlyPrice: 15, hoursTotal: 160 }],
    ["a salary", {}],
  ] as const)(
    "on a weekday that isn't worked any more has SSP once the absence says so: %s",
    (_pay, record) => {
      const before = payFacts({
        ...record,
        statutorySickPay: { qualifyingDays: [1, 2, 3, 4, 5], absences: [] },
      });
      const { payment } = workedPayment(before, "2026-10-30");
      const recentPayrolls = payment ? [recentPayrollOf(payment)] : [];
      // 5 November is a Thursday, which was a working day when October was paid but is missing
      // from the new Monday to Wednesday pattern. Only an absence with its own `pattern` still
      // counts it, and then it has one day's SSP.
      const november = (pattern?: number[]) => {
        const absences = [
          { start: "2026-11-05", end: "2026-11-05", awe, ...(pattern && { pattern }) },
        ];
        return {
          ...before,
          recentPayrolls,
          statutorySickPay: { qualifyingDays: [1, 2, 3], absences },
        };
      };
      expect(warningsOf(november(), "2026-11-27")).toEqual([
        expect.stringMatching(
          /^No SSP is paid for the sickness on 05\/11: .* own qualifying days/u,
        ),
      ]);
      const corrected = workedPayment(november([1, 2, 3, 4, 5]), "2026-11-27");
      expect(corrected.summary).toMatchObject({ sspPeriod: 24.65 });
    },
  );

  test("comes off a typed salary too, which may have left it out", () => {
    const facts = { ...october, ...sickOn("2026-11-09", "2026-11-10") };
    // Two of the period's 21 working days come off: 2800 × 2 / 21 = £266.67. To be left with 2800,
    // the salary must be 2800 × 21 / 19 = £3,094.74, as the deduction grows with it.
    expect(warningsOf(facts, "2026-11-27", { salary: 2800 })).toEqual([
      expect.stringMatching(
        /^The sick days take £266\.67 off .* £2,533\.33 is .* enter £3,094\.74/u,
      ),
    ]);
    const advised = workedPayment(facts, "2026-11-27", { salary: 3094.74 });
    // With two days of SSP.
    expect(advised.payment?.payroll.grossSalary).toBeCloseTo(2800 + 49.3, 1);
    expect(warningsOf(facts, "2026-11-27")).toEqual([]);
    // Every working day of the period is a sick day here, so the deduction takes the whole typed
    // salary and no higher amount could be advised.
    const month = { ...october, ...sickOn("2026-11-02", "2026-12-05") };
    expect(warningsOf(month, "2026-11-27", { salary: 300 })).toContainEqual(
      expect.stringMatching(/£300\.00 off .* nothing is left/u),
    );
  });

  // The number is the days' pay owed. Of 21 working days, 5 are on leave and 4 are sick, which
  // leaves 12. Starting on 10 November loses 2 more, and leaving on 2 December loses none, since
  // the leave already covers those days.
  test.each<[string, Partial<PayrollCreateRow>, number]>([
    ["the whole month", {}, 12],
    ["a start within it", { dateStarted: "2026-11-10" }, 10],
    [
      "a leaving within it",
      { leavingDetails: { status: true, dateOfLeaving: "2026-12-02", reasonForLeaving: "RES" } },
      12,
    ],
  ])("beside maternity pay says what salary pays the days worked: %s", (_what, record, days) => {
    const facts = {
      ...october,
      ...sickOn("2026-11-12", "2026-11-17"),
      statutoryMaternityPay: leaveFrom("2026-11-30", 39),
      ...record,
    };
    // Of November's period with 21 working days.
    const owed = Math.round((300_000 * days) / 21) / 100;
    const [text = ""] = warningsOf(facts, "2026-11-27", { salary: owed });
    // The advice has two wordings, and the last `\d` keeps a full stop out of the amount. Entering
    // that amount must leave the pay owed: for 12 days £1,714.29, with four days of £142.86 added
    // on top.
    const [, amount = ""] = /enter (?:a salary of about )?£([\d,.]+\d)/u.exec(text) ?? [];
    const salary = Number(amount.replace(",", ""));
    const { payment } = workedPayment(facts, "2026-11-27", { salary });
    const { deductionPence = 0 } = payment?.payroll.payment.sickPay ?? {};
    expect(salary - deductionPence / 100).toBeCloseTo(owed, 1);
  });

  test("in a part of a period warns while the salary is for that part alone", () => {
    const facts = {
      ...payFacts({ dateStarted: "2026-10-19" }),
      ...sickOn("2026-10-26", "2026-10-27"),
    };
    // From 19 October there are 14 working days. The 12 that aren't sick earn 3000 × 12 / 23 =
    // £1,565.22, and × 23 / 21 makes up for the deduction: £1,714.29.
    expect(warningsOf(facts, "2026-10-30", { salary: 1500 })).toEqual([
      // Less the two sick days, that leaves 12 of the 23 days' pay.
      expect.stringMatching(/^The sick days .* all 23 .* only 14\..* £1,714\.29/u),
    ]);
    expect(warningsOf(facts, "2026-10-30", { salary: 1714.29 })).toEqual([]);
    expect(warningsOf(facts, "2026-10-30")).toEqual([]);
  });

  test("beside a leave that is paid on top warns while the salary is lowered for the leave alone", () => {
    const facts = {
      ...october,
      ...sickOn("2026-11-09", "2026-11-10"),
      statutoryPaternityPay: leaveFrom("2026-11-16", 2),
    };
    // 10 of the 21 working days are on leave, and 2 are sick days: 9 days' pay is owed.
    expect(warningsOf(facts, "2026-11-27", { salary: 1571.43 })).toEqual([
      expect.stringMatching(/^The sick days .* all 21 .* only 11\..* £1,421\.05/u),
    ]);
    const advised = workedPayment(facts, "2026-11-27", { salary: 1421.05 });
    const { deductionPence = 0 } = advised.payment?.payroll.payment.sickPay ?? {};
    expect(1421.05 - deductionPence / 100).toBeCloseTo((3000 * 9) / 21, 1);
    // 2 of the 7 sick days are on leave too: 6 days' pay is owed, and 7 of the 21 days come off.
    const longer = { ...facts, ...sickOn("2026-11-09", "2026-11-17") };
    // Six days' pay is £857.14, and × 21 / 14 gives £1,285.71.
    expect(warningsOf(longer, "2026-11-27", { salary: 1571.43 })).toContainEqual(
      expect.stringMatching(/^The sick days .* £1,285\.71/u),
    );
  });

  test("of a leaver that no payroll paid is named with its amount", () => {
    const leaver = {
      ...october,
      ...sickOn("2026-11-02", null),
      leavingDetails: { status: true, dateOfLeaving: "2026-11-04", reasonForLeaving: "RES" },
      palInfo: {
        leavingDate: "2026-11-04",
        finalPayDate: "2026-10-30",
        finalAccepted: true,
        leavingDateReported: true,
        leaverFpsAvailable: true,
      },
    } as const satisfies PayrollCreateRow;
    const bonus = { salary: 0, bonus: 100 };
    // Makes sure that the payment after leaving is accepted at all, so the warning belongs to one
    // that can be made.
    expect(workedPayment(leaver, "2026-11-27", bonus).refusal).toBeNull();
    expect(warningsOf(leaver, "2026-11-27", bonus)).toEqual([
      expect.stringMatching(/^SSP of £73\.95 for 02\/11–04\/11 was never paid/u),
    ]);
    // Any sick pay entered by hand silences the warning. The absence has no end, yet only the days
    // up to the last day of employment count: 3 × 24.65 = £73.95.
    expect(warningsOf(leaver, "2026-11-27", { ...bonus, sickPay: 73.95 })).toEqual([]);
    // Sick pay ends where maternity pay begins.
    const mother = { ...leaver, statutoryMaternityPay: leaveFrom("2026-11-04", 39) };
    expect(warningsOf(mother, "2026-11-27", bonus)).toContainEqual(
      expect.stringMatching(/^SSP of £49\.30 for 02\/11–03\/11 was never paid/u),
    );
  });
});

test("days of the year before have their year", () => {
  const days = ["2025-11-03", "2025-11-04", "2026-11-02"];
  // Days in a row are joined into a range, which has the year once at its end. The year of the
  // payment date is left out.
  expect(daysText(days, "2026-11-27")).toBe("03/11–04/11/2025, 02/11");
});

test("leave pay for days that already had their salary warns", () => {
  const leave = { status: true, totalWeeks: 39, relevantDate: "2026-11-20", awe };
  const from = (startDate: Day) => ({
    ...october,
    statutoryMaternityPay: { ...leave, startDate } as PayrollCreateRow["statutoryMaternityPay"],
  });
  expect(warningsOf(from("2026-11-02"), "2026-11-27")).toEqual([
    // 4 of October's 23 working days.
    expect.stringMatching(/^Statutory Maternity Pay for 02\/11–05\/11 is paid .* £521\.74 was/u),
  ]);
  // 6 November is the first day of the payment's own period, so no leave day has had its salary
  // before.
  expect(warningsOf(from("2026-11-06"), "2026-11-27")).toEqual([]);

  // Week 53 of that year was the Sunday alone.
  const weekly = payFacts({ payrollType: "W1", salaryType: "fixed", fixedSalary: 26_000 });
  const { payment } = workedPayment(weekly, "2026-04-05");
  const mother = {
    ...weekly,
    recentPayrolls: payment ? [recentPayrollOf(payment)] : [],
    statutoryMaternityPay: leaveFrom("2026-04-03", 39),
  };
  // A salary of 26,000 a year is £500 a week. The range stops on 5 April, the day before the new
  // payment's period, and the whole pay of that one-day week is counted.
  expect(warningsOf(mother, "2026-04-10")).toEqual([
    expect.stringMatching(/^Statutory Maternity Pay for 03\/04–05\/04 .* £500\.00 was/u),
  ]);
});
