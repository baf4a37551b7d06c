/*
 * Checks the student and postgraduate loan deductions against the 2026-27 configuration, and then
 * how a plan code is chosen, stored, named and reported. The deduction tests share one
 * configuration and use plan names, while the plan tests work with two-digit codes. Expected
 * amounts are written out as literals, so a change to the thresholds or rates of 26-27 has to be
 * made here too.
 */
import type { PayFrequency } from "@quorvex/contracts/payPeriod";
import { describe, expect, test } from "vitest";
import { config, getConfig } from "../taxYear/taxYearConfig.ts";
import { calculatePostgraduateLoan, calculateStudentLoan } from "./loanDeductions.ts";
import {
  fpsPlanOf,
  type LoanPlanName,
  normalisePlan,
  planName,
  plansForTaxYear,
  recordPlan,
} from "./loanPlans.ts";

const loans = getConfig("26-27", config).studentLoan;

describe("deductions of 2026-27", () => {
  // The columns are plan, frequency, gross pay, threshold and deduction. The deduction is 9% of
  // the pay above the threshold, rounded down to whole pounds: 2,459.86 is 11.11 over, which gives
  // 0.9999 and so 0, while a penny more gives 1.0008 and so 1.
  test.each<[LoanPlanName, PayFrequency, number, number, number]>([
    ["Plan 1", "W1", 8_217.3, 517.3, 693],
    ["Plan 1", "W2", 1_034.61, 1_034.61, 0],
    ["Plan 1", "W4", 4_169.23, 2_069.23, 189],
    ["Plan 2", "W1", 1_065.09, 565.09, 45],
    ["Plan 2", "W2", 4_130.19, 1_130.19, 270],
    ["Plan 2", "W4", 8_260.38, 2_260.38, 540],
    ["Plan 2", "M1", 2_459.86, 2_448.75, 0],
    ["Plan 2", "M1", 2_459.87, 2_448.75, 1],
    ["Plan 2", "M1", 2_500, 2_448.75, 4],
    ["Plan 2", "M1", 3_200, 2_448.75, 67],
    ["Plan 2", "M1", 3_500, 2_448.75, 94],
    ["Plan 4", "W1", 4_149.9, 649.9, 315],
    ["Plan 4", "W2", 8_199.8, 1_299.8, 621],
    ["Plan 4", "W4", 4_099.61, 2_599.61, 135],
    ["Plan 5", "W1", 16_480.76, 480.76, 1_440],
    ["Plan 5", "W2", 16_461.53, 961.53, 1_395],
    ["Plan 5", "M1", 2_083.33, 2_083.33, 0],
    ["Plan 5", "M1", 2_083.34, 2_083.33, 0],
    ["Plan 5", "M1", 3_200, 2_083.33, 100],
  ])("%s %s on %d", (plan, payFreq, grossSalary, threshold, studentLoan) => {
    expect(calculateStudentLoan({ plan, payFreq, grossSalary, config: loans })).toEqual({
      plan,
      threshold,
      earnings: grossSalary,
      studentLoan,
      rate: 0.09,
    });
  });

  test.each<[PayFrequency, number, number, number]>([
    ["W2", 4_107.69, 807.69, 198],
    ["W4", 8_215.38, 1_615.38, 396],
    ["M1", 2_500, 1_750, 45],
    ["M1", 3_200, 1_750, 87],
  ])("postgraduate %s on %d", (payFreq, grossSalary, threshold, pgLoan) => {
    const deduction = calculatePostgraduateLoan({ payFreq, grossSalary, config: loans });
    expect(deduction).toEqual({ threshold, earnings: grossSalary, pgLoan, rate: 0.06 });
  });

  // Pay of 9,000 for three periods is 3,000 each. That is 551.25 over the threshold, 9% is 49.61,
  // and three times 49 is 147; rounding once at the end would give 148.
  test("several periods are rounded down one by one", () => {
    const payment = { plan: "Plan 2", grossSalary: 9_000, config: loans } as const;
    expect(calculateStudentLoan({ ...payment, periodsCovered: 3 }).studentLoan).toBe(147);
    expect(calculateStudentLoan(payment).studentLoan).toBe(589);
  });

  test("an irregular payment uses the threshold for the days that it covers", () => {
    const earningsPeriod = {
      kind: "days",
      n: 40,
      days: 40,
      from: null,
      to: null,
      defaulted: false,
    } as const;
    const payment = { plan: "Plan 1", payFreq: "IR", grossSalary: 4_000, config: loans } as const;
    expect(calculateStudentLoan({ ...payment, earningsPeriod })).toMatchObject({
      threshold: 2_947.94,
      studentLoan: 94,
    });
    // Without an earnings period, irregular pay falls back to the threshold of a weekly Plan 1
    // payment.
    expect(calculateStudentLoan(payment).threshold).toBe(517.3);
  });

  // The cast gets a plan past the type checker that the configuration lacks. It has to throw,
  // because a deduction of 0 would go unnoticed.
  test("a plan that has no threshold stops the calculation", () => {
    const plan = "Plan 3" as LoanPlanName;
    expect(() => calculateStudentLoan({ plan, grossSalary: 1, config: loans })).toThrow(
      "Unknown student loan plan: Plan 3",
    );
  });
});

describe("the plan", () => {
  // An empty, "00" or null plan is still open and takes the default of the year, whereas the
  // unlisted "03" gives no plan at all.
  test.each([
    ["yes", "02", "26-27", "02"],
    ["yes", "", "26-27", "05"],
    ["yes", "00", "27-28", "05"],
    ["yes", null, "25-26", "01"],
    ["yes", "03", "26-27", ""],
    ["no", "02", "26-27", ""],
    [undefined, "02", "26-27", ""],
  ])("answer %s with plan %j operates in %s as %j", (studentLoan, plan, taxYear, operated) => {
    expect(normalisePlan(studentLoan, plan, taxYear)).toBe(operated);
  });

  test("a record keeps an open plan open, and an invalid one for its own check to refuse", () => {
    expect(recordPlan("yes", "03")).toBe("03");
    // No tax year is passed here, so "00" becomes "05" whatever the year, unlike in
    // `normalisePlan`.
    expect(recordPlan("yes", "00")).toBe("05");
    expect([recordPlan("yes", ""), recordPlan("yes", undefined)]).toEqual(["", ""]);
    expect(recordPlan("no", "02")).toBe("");
  });

  test("Plan 5 exists from 2026-27", () => {
    // In "20-21" the 20 is the year and not a century: the pattern gives up its optional prefix
    // when no two digits follow.
    for (const label of ["25-26", "2025-26", "20-21"]) {
      expect(plansForTaxYear(label)).toEqual(["01", "02", "04"]);
    }
    for (const label of ["26-27", "2027-28", ""]) {
      expect(plansForTaxYear(label)).toEqual(["01", "02", "04", "05"]);
    }
    // "toString" is inherited by the plan table, so a lookup that ignored ownership would find a
    // function.
    expect([planName("05"), planName("03"), planName("toString")]).toEqual(["Plan 5", null, null]);
  });

  test("the FPS reports what was operated, whatever the record says now", () => {
    const employee = { studentLoan: "yes", studentLoanPlan: "" };
    const paidWith = (planType: unknown) => ({ payment: { studentLoanRecovered: { planType } } });
    // An empty string still counts as operated, so the record's "02" must not replace it.
    expect(fpsPlanOf(paidWith(""), { studentLoan: "yes", studentLoanPlan: "02" })).toBe("");
    expect(fpsPlanOf(paidWith("04"), employee)).toBe("04");
    // With no operated plan, the payment date picks the tax year: 5 April 2026 still belongs to
    // 2025-26, and the next day starts 2026-27.
    expect(fpsPlanOf({ paymentDate: "2026-04-05" }, employee)).toBe("01");
    expect(fpsPlanOf({ paymentDate: "2026-04-06" }, employee)).toBe("05");
  });
});
