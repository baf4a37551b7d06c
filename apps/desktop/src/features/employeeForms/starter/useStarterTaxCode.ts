import type { Day } from "@quorvex/contracts/payPeriod";
import { isCodeOfRule } from "@quorvex/rules/employment/starterSetup";
import { useState } from "react";
import { starterChanges, takenAnswers, type TakenAnswers } from "../form/changes.ts";
import type { EmployeeForm } from "../form/employeeForm.ts";
import type { EmployeeFormState } from "../form/useEmployeeForm.ts";
import { type StarterDecision, starterResult } from "./starterChecks.ts";
import type { StarterChoice } from "./starterChoice.ts";

export type StarterTaxCode = ReturnType<typeof useStarterTaxCode>;

interface Options {
  /** True while the user sees what the rule gives: only then is an empty code filled. */
  isShown: boolean;
  /** The code without a starter rule. */
  before: Pick<EmployeeForm, "taxCode" | "basisNonCumulative">;
  /** See `ruleDayOf`. */
  ruleDay?: Day;
}

/**
 * Fills an empty tax code with the one of the starter rule, because the server doesn't, and keeps it in step with the answers. A
 * code from elsewhere, such as HMRC's, is replaced only on request.
 */
export function useStarterTaxCode(form: EmployeeFormState, { isShown, before, ruleDay }: Options) {
  const { values } = form;
  const { starter, taxCode } = values;
  const [applied, setApplied] = useState<StarterDecision | null>(null);
  const [taken, setTaken] = useState<TakenAnswers>({});
  const [lastMoment, setLastMoment] = useState("");
  const matches = (rule: StarterDecision | null) => rule !== null && isCodeOfRule(rule, values);
  const isFromRule = matches(applied);
  const result = starterResult(starter, values.dateStarted, values.payrollType, ruleDay);
  const rule = result?.ok ? result : null;

  function apply(decision: StarterDecision) {
    setApplied(decision);
    form.applyTaxCode(decision);
  }

  // Not whenever the code is empty: the user may be typing another one.
  const moment = `${rule?.taxCode}|${rule?.basisNonCumulative}|${isShown}`;
  if (moment !== lastMoment) {
    setLastMoment(moment);
    const isOpen = isFromRule || (isShown && taxCode.trim() === "");
    if (rule && isOpen && !matches(rule)) apply(rule);
  }

  return {
    apply,
    isFromRule,
    /** The rule's result, if the form has another code or basis. */
    unapplied: rule && !matches(rule) ? rule : null,
    changeStarter: (choice: StarterChoice) => {
      form.patch(starterChanges(values, choice, taken));
      setTaken(takenAnswers(values, choice, taken));
      // Somebody from previous software keeps their own code, never a starter's.
      if (choice.starter.source === "existing" && isFromRule) {
        setApplied(null);
        form.applyTaxCode(before);
      }
    },
  };
}
