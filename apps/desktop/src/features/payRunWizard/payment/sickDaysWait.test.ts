/** Salaries that are paid on the 10th, for the month before. */
import type { PayrollCreateRow } from "@quorvex/contracts/payrollCreateRow";
import type { Day } from "@quorvex/contracts/payPeriod";
import { paid, payEntry, payFacts, recentPayrollOf } from "@quorvex/rules/test/payFacts";
import { describe, expect, test } from "vitest";
import {
  afterPayday,
  leaveFrom,
  sickOn,
  warningTexts,
  workedPayment,
} from "../../../../test/wizardPayments.ts";

type Change = Partial<PayrollCreateRow>;

/** 30,000 a year, with a payslip for June. */
const ada = afterPayday(payFacts({ fixedSalary: 30_000 }), "2026-07-10");
const figuresOf = (facts: PayrollCreateRow, payday: Day) => {
  const { grossSalaryForTax, sspPeriod } = workedPayment(facts, payday).summary ?? {};
  return [grossSalaryForTax, sspPeriod];
};
const onCompanyPay = (start: Day, end: Day | null): Change => {
  const { statutorySickPay } = sickOn(start, end);
  const absences = statutorySickPay.absences.map((one) => ({
    ...one,
    payMode: "company" as const,
  }));
  return { statutorySickPay: { ...statutorySickPay, absences } };
};
const WAITS = "Sickness from 06/08/2026 on counts in the next payment.";

test.each<[string, Change, Change, number[], number[]]>([
  [
    "since the 6th",
    sickOn("2026-08-06", null),
    {},
    [2500, 0],
    // All 22 working days of HMRC's month.
    [542.3, 542.3],
  ],
  [
    "from the 5th, and back on the 12th",
    sickOn("2026-08-05", null),
    sickOn("2026-08-05", "2026-08-11"),
    [2415.95, 24.65],
    [2144.05, 98.6],
  ],
  ["on the 6th and 7th", sickOn("2026-08-06", "2026-08-07"), {}, [2500, 0], [2322.03, 49.3]],
  [
    "from the 5th to the 21st, paid by the company as usual",
    onCompanyPay("2026-08-05", "2026-08-21"),
    {},
    [2500, 24.65],
    [2500, 295.8],
  ],
])(
  "sick days after the 5th come off the next salary: %s",
  (_when, known, later, august, september) => {
    const sick = { ...ada, ...known };
    expect(figuresOf(sick, "2026-08-10")).toEqual(august);
    expect(warningTexts(workedPayment(sick, "2026-08-10"))).toEqual([WAITS]);
    const back = { ...afterPayday(sick, "2026-08-10"), ...later };
    expect(figuresOf(back, "2026-09-10")).toEqual(september);
  },
);

test("sick days before a leave wait until there is a salary again, and the review says so once", () => {
  let facts: PayrollCreateRow = {
    ...ada,
    ...sickOn("2026-08-06", "2026-08-14"),
    statutoryMaternityPay: leaveFrom("2026-08-17", 20),
  };
  const said = ["2026-08-10", "2026-09-10", "2026-10-09", "2026-11-10", "2026-12-10"].map((day) => {
    const worked = workedPayment(facts, day);
    facts = afterPayday(facts, day);
    expect(worked.summary?.sickDeduction).toBe(0);
    return warningTexts(worked).find((text) => /^Sickness from|^The sick days/u.test(text));
  });
  const forSalary = "The sick days 06/08–14/08 count in the next payment that has enough salary.";
  expect(said).toEqual([WAITS, forSalary, undefined, undefined, undefined]);
  // 7 of 22 working days.
  expect(workedPayment(facts, "2027-01-08").summary?.sickDeduction).toBe(795.45);
});

describe("the sick days of its own HMRC month come off a payment", () => {
  const sick = { ...ada, ...sickOn("2026-08-06", null) };
  const leaver = {
    ...sick,
    leavingDetails: { status: true, dateOfLeaving: "2026-08-14", reasonForLeaving: "RES" },
  } as PayrollCreateRow;
  const older = (facts: PayrollCreateRow, payday: Day) =>
    paid(facts, payEntry(payday, 2_500, { namesSickDays: true }));

  test("that an older desktop asks for, and go on so until the employee is back", () => {
    const august = older(sick, "2026-08-10");
    expect(august.payroll.grossSalary).toBe(542.3);
    const begun = { ...sick, recentPayrolls: [...sick.recentPayrolls, recentPayrollOf(august)] };
    expect(figuresOf(begun, "2026-09-10")).toEqual([517.65, 517.65]);
    const back = { ...afterPayday(begun, "2026-09-10"), ...sickOn("2026-08-06", "2026-10-05") };
    const again = sickOn("2026-11-09", "2026-11-13").statutorySickPay.absences;
    const absences = [...back.statutorySickPay.absences, ...again];
    const later = {
      ...afterPayday(back, "2026-10-09"),
      statutorySickPay: { ...back.statutorySickPay, absences },
    };
    expect(figuresOf(later, "2026-11-10")).toEqual([2500, 0]);
  });

  test("that is the last one", () => {
    const { summary } = workedPayment(leaver, "2026-08-10", { finalPayment: true });
    // 7 of 22 working days.
    expect(summary?.sickDeduction).toBe(795.45);
  });

  test.each<[string, PayrollCreateRow, Day]>([
    ["on the 18th or later", sick, "2026-08-18"],
    ["before the 6th, when most of that month is over", sick, "2026-09-04"],
    ["of a week", { ...sick, payrollType: "W1" }, "2026-08-10"],
  ])("%s", (_when, facts, payday) => {
    expect(workedPayment(facts, payday).summary?.sickDeduction).toBeGreaterThan(400);
  });
});
