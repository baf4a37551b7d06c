/** What will be taken off a person's pay, for the user to compare with the file. */
import type { NewEmployeeFields } from "@quorvex/contracts/employeeInput";
import { withImpliedAnswers } from "@quorvex/rules/employment/impliedAnswers";
import { PLANS } from "@quorvex/rules/loans/loanPlans";
import { normaliseTaxCode } from "@quorvex/rules/paye/taxCode";
import { DEFAULT_EMPLOYEE_RATE } from "@quorvex/rules/pensions/pensionRates";

export interface Deductions {
  /** "1257L W1/M1". Undefined if the file has no code that can be read; so are the others. */
  taxCode?: string;
  niLetter?: string;
  /** "Plan 2"; empty for a student loan whose plan isn't known. */
  studentLoan?: string;
  hasPgLoan: boolean;
  /** The employee's rate in percent; null for nobody in the pension. */
  pensionRate?: number | null;
}

function pensionRateOf(answer: unknown, rate: unknown = DEFAULT_EMPLOYEE_RATE) {
  if (!answer || answer === "opt-out") return null;
  return answer === "opt-in" && typeof rate === "number" ? rate : undefined;
}

export function deductionsOf(payload: NewEmployeeFields): Deductions {
  const stored: { [Field in keyof NewEmployeeFields]?: unknown } = withImpliedAnswers({
    ...payload,
  });
  const { nicCategory: letter = "A", studentLoan, studentLoanPlan: plan } = stored;
  const code = normaliseTaxCode(stored.taxCode);
  const isWeek1 = code.ok && (code.basisNonCumulative || stored.basisNonCumulative === true);
  return {
    ...(code.ok && { taxCode: isWeek1 ? `${code.code} W1/M1` : code.code }),
    ...(/^[A-Z]$/u.test(String(letter)) && { niLetter: String(letter) }),
    ...(studentLoan === "yes" && { studentLoan: PLANS[plan as keyof typeof PLANS] ?? "" }),
    hasPgLoan: stored.pgLoan === true,
    pensionRate: pensionRateOf(stored.workplacePension, stored.employeeRate),
  };
}
