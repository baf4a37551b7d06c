/** The student and postgraduate loan deductions of a payment, which follow its NICs. */
import type { PayFrequency } from "@quorvex/contracts/payPeriod";
import type { CalculationError } from "@quorvex/contracts/paymentResult";
import type { Refusal } from "@quorvex/contracts/refusal";
import type { StudentLoanPlan } from "@quorvex/contracts/studentLoan";
import { calculatePostgraduateLoan, calculateStudentLoan } from "../../loans/loanDeductions.ts";
import { normalisePlan, planName, plansForTaxYear } from "../../loans/loanPlans.ts";
import { sumPounds } from "../../money/pounds.ts";
import { loanBasisDirector } from "../../ni/aggregatedLoan.ts";
import { dueNow } from "../samePeriod.ts";
import type { CoveredPeriods } from "./coveredPeriods.ts";
import type { ExtraPayment } from "./extraPayment.ts";
import type { PaymentNic } from "./nationalInsurance.ts";
import type { PaymentSetup } from "./paymentSetup.ts";
import { NO_ERRORS, refused } from "./refused.ts";

export const loanPlanRefusals = {
  STUDENT_LOAN_PLAN_INVALID: {
    code: "STUDENT_LOAN_PLAN_INVALID",
    tr: "öğrenim kredisi planı geçersiz; çalışan kaydında Plan 1, 2, 4 ya da 5 seçin.",
    en: "the student loan plan is not valid; choose Plan 1, 2, 4 or 5 on the employee record.",
  },
  STUDENT_LOAN_PLAN_NOT_IN_YEAR: {
    code: "STUDENT_LOAN_PLAN_NOT_IN_YEAR",
    tr: "öğrenim kredisi planı bu ödemenin vergi yılında yok; Plan 5 kesintisi 6 Nisan 2026'da başlar.",
    en: "the student loan plan does not exist in the tax year of this payment; Plan 5 deductions begin on 6 April 2026.",
  },
} as const satisfies Record<string, Refusal>;

export interface LoanRepayments {
  /** Empty if no student loan is deducted. */
  plan: StudentLoanPlan | "";
  hasPostgraduateLoan: boolean;
  /** Whole pounds. */
  studentLoan: number;
  pgLoan: number;
  errors: readonly CalculationError[];
}

const NO_LOANS: LoanRepayments = {
  plan: "",
  hasPostgraduateLoan: false,
  studentLoan: 0,
  pgLoan: 0,
  errors: NO_ERRORS,
};

/** Earlier earnings that count towards this payment's loan deductions, and the amounts already deducted. */
interface Earlier {
  freq: PayFrequency;
  earnings: number;
  studentLoan: number;
  pgLoan: number;
}

function earlierOf(
  { facts, payDay, freq, pal }: PaymentSetup,
  extra: ExtraPayment | null,
  { aggregated }: PaymentNic,
): Earlier {
  const linked = aggregated?.loan;
  if (linked) {
    const own = loanBasisDirector(facts.recentPayrolls, payDay, linked.freq);
    return {
      freq: linked.freq,
      earnings: sumPounds([linked.earnings, own?.earnings]),
      studentLoan: sumPounds([linked.studentLoan, own?.studentLoan]),
      pgLoan: sumPounds([linked.pgLoan, own?.pgLoan]),
    };
  }
  return {
    freq: pal?.nicFreq ?? freq,
    earnings: extra?.totals.loanEarnings ?? 0,
    studentLoan: extra?.totals.studentLoan ?? 0,
    pgLoan: extra?.totals.pgLoan ?? 0,
  };
}

export function loanRepayments(
  setup: PaymentSetup,
  periods: CoveredPeriods,
  extra: ExtraPayment | null,
  nic: PaymentNic,
  earnings: number,
): LoanRepayments {
  const { facts, config, period, earningsPeriod } = setup;
  const hasStudentLoan = facts.studentLoan === "yes";
  const hasPostgraduateLoan = facts.pgLoan === true;
  const bearsLoans = setup.isNiLiable && !setup.isOffPayroll;
  if (!bearsLoans || !(hasStudentLoan || hasPostgraduateLoan)) return NO_LOANS;

  const plan = normalisePlan(facts.studentLoan, facts.studentLoanPlan, period.taxYear);
  const name = planName(plan);
  if (hasStudentLoan && (plan === "" || name === null)) {
    return { ...NO_LOANS, errors: refused("studentLoanPlan", "STUDENT_LOAN_PLAN_INVALID") };
  }
  if (plan !== "" && !plansForTaxYear(period.taxYear).includes(plan)) {
    return { ...NO_LOANS, errors: refused("studentLoanPlan", "STUDENT_LOAN_PLAN_NOT_IN_YEAR") };
  }
  const earlier = earlierOf(setup, extra, nic);
  const payment = {
    grossSalary: Math.max(0, sumPounds([earlier.earnings, earnings])),
    payFreq: earlier.freq,
    config: config.studentLoan,
    periodsCovered: periods.count,
    earningsPeriod,
  };
  const studentLoan = name ? calculateStudentLoan({ ...payment, plan: name }).studentLoan : 0;
  const pgLoan = hasPostgraduateLoan ? calculatePostgraduateLoan(payment).pgLoan : 0;
  return {
    plan,
    hasPostgraduateLoan,
    studentLoan: dueNow(studentLoan, earlier.studentLoan),
    pgLoan: dueNow(pgLoan, earlier.pgLoan),
    errors: NO_ERRORS,
  };
}
