/** What one choice changes in other fields. */
import { DEFAULT_EMPLOYEE_RATE, DEFAULT_EMPLOYER_RATE } from "@quorvex/rules/pensions/pensionRates";
import { normaliseTaxCode } from "@quorvex/rules/paye/taxCode";
import type { StarterChoice } from "../starter/starterChoice.ts";
import type { EmployeeForm } from "./employeeForm.ts";

type Changes = Partial<EmployeeForm>;
export type PensionStatus = EmployeeForm["workplacePension"];

const NO_RATES = { employeeRate: null, employerRate: null };

/** Empty rates let the server apply the minimum of the new status. */
export function newEmployeePension(form: EmployeeForm, workplacePension: PensionStatus): Changes {
  return workplacePension === form.workplacePension ? {} : { workplacePension, ...NO_RATES };
}

export function editedPension(form: EmployeeForm, workplacePension: PensionStatus): Changes {
  if (workplacePension !== "opt-in") return { workplacePension };
  return {
    workplacePension,
    employeeRate: form.employeeRate ?? DEFAULT_EMPLOYEE_RATE,
    employerRate: form.employerRate ?? DEFAULT_EMPLOYER_RATE,
  };
}

type LoanAnswers = Pick<EmployeeForm, "studentLoan" | "studentLoanPlan" | "pgLoan">;
type PensionAnswers = Pick<EmployeeForm, "workplacePension" | "employeeRate" | "employerRate">;

/** The answers that ticking a box has taken away in this form, to give them back when it is unticked. */
export interface TakenAnswers {
  loans?: LoanAnswers;
  pension?: PensionAnswers;
}

/** Nobody knows the answers from before a box that was saved ticked. */
const NO_ANSWERS = {
  loans: { studentLoan: "", studentLoanPlan: "", pgLoan: false },
  pension: { workplacePension: "", ...NO_RATES },
} as const satisfies Required<TakenAnswers>;

export function hasNoPension(choice: Omit<StarterChoice, "starter">): boolean {
  return choice.offPayrollWorker || choice.pensionPayee;
}

/** Before the change that `starterChanges` makes. */
export function takenAnswers(
  form: EmployeeForm,
  choice: StarterChoice,
  taken: TakenAnswers,
): TakenAnswers {
  const { studentLoan, studentLoanPlan, pgLoan } = form;
  const { workplacePension, employeeRate, employerRate } = form;
  const takesLoans = choice.offPayrollWorker && !form.offPayrollWorker;
  const takesPension = hasNoPension(choice) && !hasNoPension(form);
  return {
    ...taken,
    ...(takesLoans && { loans: { studentLoan, studentLoanPlan, pgLoan } }),
    ...(takesPension && { pension: { workplacePension, employeeRate, employerRate } }),
  };
}

/** Neither a pension payee nor an off-payroll worker is auto-enrolled; the latter has no loans (RTI item 208). */
export function starterChanges(
  form: EmployeeForm,
  choice: StarterChoice,
  taken: TakenAnswers = {},
): Changes {
  const loanContinues = ({ starter }: StarterChoice) =>
    starter.source === "p45" && starter.p45.studentLoanContinue;
  const startsLoan = loanContinues(choice) && !loanContinues(form) && !choice.offPayrollWorker;
  const becomesPayee = choice.pensionPayee && !form.pensionPayee;
  const becomesOffPayroll = choice.offPayrollWorker && !form.offPayrollWorker;
  const givesLoans = form.offPayrollWorker && (!choice.offPayrollWorker || becomesPayee);
  const givesPension = hasNoPension(form) && !hasNoPension(choice);
  return {
    ...choice,
    ...(givesLoans && (taken.loans ?? NO_ANSWERS.loans)),
    ...(givesPension && (taken.pension ?? NO_ANSWERS.pension)),
    ...(startsLoan && { studentLoan: "yes" }),
    ...(becomesPayee && { offPayrollWorker: false, workplacePension: "opt-out", ...NO_RATES }),
    ...(becomesOffPayroll && {
      studentLoan: "no",
      studentLoanPlan: "",
      pgLoan: false,
      workplacePension: "opt-out",
    }),
  };
}

export function starterChoiceOf(form: EmployeeForm): StarterChoice {
  const { starter, offPayrollWorker, pensionPayee } = form;
  return { starter, offPayrollWorker, pensionPayee };
}

/** The basis that was set last, other than by typing a code. */
export interface SetBasis {
  basisNonCumulative: boolean;
  /** The code that it came with; null if the user has set it for whatever code is typed. */
  taxCode: string | null;
}

/**
 * A W1, M1 or X at the end of the code switches the basis on; without one, a new code is cumulative, like HMRC's notice. `basis`
 * is the present one, which stays while the code is being typed.
 */
export function basisForCode(typed: string, basis: boolean, set: SetBasis): boolean {
  const code = normaliseTaxCode(typed);
  if (!code.ok) return basis;
  const before = normaliseTaxCode(set.taxCode ?? typed);
  const isSame = before.ok && before.code === code.code;
  return code.basisNonCumulative || (isSame && set.basisNonCumulative);
}

export function taxRegimeOf(country: string): EmployeeForm["taxRegime"] {
  const letters: Partial<Record<string, string>> = { Scotland: "S", Wales: "C" };
  return { country, regime: letters[country] ?? "" };
}
