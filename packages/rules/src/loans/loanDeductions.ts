/** The student and postgraduate loan deductions of one payment. */
import type { EarningsPeriod } from "@quorvex/contracts/earningsPeriod";
import type { PayFrequency } from "@quorvex/contracts/payPeriod";
import type { StudentLoanConfig } from "@quorvex/contracts/taxYearConfig";
import { loanPeriodThreshold } from "../ni/earningsPeriod.ts";
import { penceOf } from "../money/pounds.ts";
import { sumOverPeriods } from "../ni/severalPeriods.ts";
import type { LoanPlanName } from "./loanPlans.ts";

/** The key of each plan's annual threshold in `StudentLoanConfig`. */
export const PLAN_KEY = {
  "Plan 1": "plan1",
  "Plan 2": "plan2",
  "Plan 4": "plan4",
  "Plan 5": "plan5",
} as const satisfies Record<LoanPlanName, keyof StudentLoanConfig>;

/** A threshold in whole pence, rounded down. */
function thresholdPence(threshold: number): number {
  return Math.floor(Math.round(threshold * 1_000_000) / 10_000);
}

/** One earnings period's deduction: whole pounds, rounded down. */
export function loanDeduction(input: {
  earnings: number;
  threshold: number;
  /** 9 for 9 %. */
  ratePercent: number;
}): number {
  const above = penceOf(input.earnings) - thresholdPence(input.threshold);
  const basisPoints = Math.round(input.ratePercent * 100);
  return Math.floor((Math.max(0, above) * Math.max(0, basisPoints)) / 1_000_000);
}

export interface LoanPayment {
  /** The payment's Class 1 NIC earnings. */
  grossSalary: number;
  payFreq?: PayFrequency;
  /** The figures of the payment's tax year. */
  config: StudentLoanConfig;
  periodsCovered?: number;
  /** Of an irregular or one-off payment. */
  earningsPeriod?: EarningsPeriod | null;
}

export interface StudentLoanDeduction {
  plan: LoanPlanName;
  /** Of one pay period. */
  threshold: number;
  earnings: number;
  /** Whole pounds. */
  studentLoan: number;
  rate: number;
}

export interface PostgraduateLoanDeduction {
  threshold: number;
  earnings: number;
  /** Whole pounds. */
  pgLoan: number;
  rate: number;
}

/** Each earnings period uses its own threshold and is rounded down separately. */
function deductionOf(payment: LoanPayment, annualThreshold: number, rate: number) {
  const { grossSalary, payFreq = "M1", periodsCovered = 1, earningsPeriod } = payment;
  const threshold = loanPeriodThreshold(annualThreshold, payFreq, earningsPeriod);
  const ofOnePeriod = (earnings: number) =>
    loanDeduction({ earnings, threshold, ratePercent: rate * 100 });
  return { threshold, amount: sumOverPeriods(grossSalary, periodsCovered, ofOnePeriod) };
}

export function calculateStudentLoan(
  payment: LoanPayment & { plan?: LoanPlanName },
): StudentLoanDeduction {
  const { config, grossSalary, plan = "Plan 2" } = payment;
  const annualThreshold = config[PLAN_KEY[plan]];
  if (!annualThreshold) throw new RangeError(`Unknown student loan plan: ${plan}`);
  const { threshold, amount } = deductionOf(payment, annualThreshold, config.rate);
  return { plan, threshold, earnings: grossSalary, studentLoan: amount, rate: config.rate };
}

export function calculatePostgraduateLoan(payment: LoanPayment): PostgraduateLoanDeduction {
  const { config, grossSalary } = payment;
  const { threshold, amount } = deductionOf(payment, config.pgThreshold, config.pgRate);
  return { threshold, earnings: grossSalary, pgLoan: amount, rate: config.pgRate };
}
