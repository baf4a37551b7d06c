import type { EmployeeForm } from "../form/employeeForm.ts";
import type { Step } from "../form/fieldSteps.ts";
import {
  addressProblems,
  errorsOfStep,
  type FieldErrors,
  identityErrors,
  payFreqProblems,
  taxCodeProblems,
} from "../form/identity.ts";
import { starterProblemText } from "../starter/starterChecks.ts";
import type { T } from "../texts.ts";

export function createErrors(form: EmployeeForm, t: T): FieldErrors {
  return {
    ...identityErrors(form, t),
    ...addressProblems(form, t),
    ...payFreqProblems(form, t),
    ...taxCodeProblems(form, t),
  };
}

/**
 * The problems that keep the user on a step. Whether HMRC needs an address at all is known after the starter step, so an empty
 * one is a problem only there.
 */
export function stepErrors(form: EmployeeForm, step: Step, t: T): FieldErrors {
  if (step === "starter") return addressProblems(form, t);
  const errors = errorsOfStep(createErrors(form, t), step);
  if (`${form.fullAddress}${form.city}`.trim() === "") delete errors.fullAddress;
  return errors;
}

/** A problem that is shown as a toast, and the step on which it is fixed. */
export interface Obstacle {
  text: string;
  step: Step;
}

export function starterObstacle(form: EmployeeForm, noSource: string, t: T): Obstacle | null {
  const text = form.starter.source ? starterProblemText(form.starter, form, t) : noSource;
  return text === null ? null : { text, step: "starter" };
}

export function typedIdObstacle(form: EmployeeForm, isRefused: boolean, t: T): Obstacle | null {
  if (form.starter.source === "existing" && form.payrollId.trim() === "") {
    return { text: t("payrollId.requiredExisting"), step: "accounting" };
  }
  return isRefused ? { text: t("payrollId.fixFirst"), step: "accounting" } : null;
}
