/** Which student loan plan is collected, kept on a record and reported. */
import type { TaxYearLabel } from "@quorvex/contracts/payPeriod";
import type { StudentLoanPlan } from "@quorvex/contracts/studentLoan";
import { toYmd } from "../calendar/days.ts";
import { taxYearOf } from "../calendar/taxCalendar.ts";

export const PLANS = Object.freeze({
  "01": "Plan 1",
  "02": "Plan 2",
  "04": "Plan 4",
  "05": "Plan 5",
} as const satisfies Record<StudentLoanPlan, string>);

export type LoanPlanName = (typeof PLANS)[StudentLoanPlan];

function isPlan(plan: unknown): plan is StudentLoanPlan {
  return typeof plan === "string" && Object.hasOwn(PLANS, plan);
}

/** An employee with a loan whose plan no start notice has named yet. */
function isUnknown(plan: string | null | undefined): plan is "" | "00" | null | undefined {
  return !plan || plan === "00";
}

/** The plans that the FPS of a tax year ("26-27" or "2026-27") knows: Plan 5 is collected from April 2026. */
export function plansForTaxYear(label: string): StudentLoanPlan[] {
  const start = /^(?:20)?(\d{2})/.exec(label)?.[1];
  return start !== undefined && Number(start) < 26 ? ["01", "02", "04"] : ["01", "02", "04", "05"];
}

/** The plan that HMRC tells employers to use until the real one is known (CSLM10016, CSLM10017). */
function defaultPlan(taxYear: TaxYearLabel): StudentLoanPlan {
  return plansForTaxYear(taxYear).includes("05") ? "05" : "01";
}

/** The plan to operate in a payment of the tax year; empty for none. */
export function normalisePlan(
  studentLoan: string | null | undefined,
  plan: string | null | undefined,
  taxYear: TaxYearLabel,
): StudentLoanPlan | "" {
  if (studentLoan !== "yes") return "";
  if (isUnknown(plan)) return defaultPlan(taxYear);
  return isPlan(plan) ? plan : "";
}

/**
 * The plan to store on an employee's record, for future payments. It stays empty until somebody chooses one, so that the data
 * check goes on asking; only old records have "00". An invalid plan is returned unchanged, so that record validation refuses
 * it instead of the loan being dropped silently.
 */
export function recordPlan(
  studentLoan: string | null | undefined,
  plan: string | null | undefined,
): string {
  if (studentLoan !== "yes") return "";
  return plan === "00" ? "05" : (plan ?? "");
}

export function planName(code: unknown): LoanPlanName | null {
  return isPlan(code) ? PLANS[code] : null;
}

export interface PayrollWithLoan {
  paymentDate?: unknown;
  payment?: { studentLoanRecovered?: { planType?: unknown } | null } | null;
}

export interface EmployeeWithLoan {
  studentLoan?: string | null;
  studentLoanPlan?: string | null;
}

/** The plan that a payroll's FPS reports: the one operated then, not what the record says by now. */
export function fpsPlanOf(
  payroll: PayrollWithLoan,
  employee: EmployeeWithLoan | null | undefined,
): string {
  const operated = payroll.payment?.studentLoanRecovered?.planType;
  if (typeof operated === "string") return operated;
  const paidOn = toYmd(payroll.paymentDate);
  const taxYear = paidOn === null ? "" : taxYearOf(paidOn).label;
  return normalisePlan(employee?.studentLoan, employee?.studentLoanPlan, taxYear);
}
