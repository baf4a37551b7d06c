import { normaliseTaxCode } from "@quorvex/rules/paye/taxCode";
import { useState } from "react";
import { starterChanges } from "../form/changes.ts";
import type { EmployeeFormState } from "../form/useEmployeeForm.ts";
import type { StarterDecision } from "../starter/starterChecks.ts";
import type { StarterChoice } from "../starter/starterChoice.ts";
import { useStarterAutoApply } from "../starter/useStarterAutoApply.ts";

export type StarterTaxCode = ReturnType<typeof useStarterTaxCode>;

/**
 * Keeps the form's tax code in step with the starter rule, because the server doesn't. A code that
 * the user typed is replaced only on request.
 */
export function useStarterTaxCode(form: EmployeeFormState) {
  const { values } = form;
  const { starter, taxCode, basisNonCumulative } = values;
  const [applied, setApplied] = useState<StarterDecision | null>(null);
  const matches = (rule: StarterDecision | null) => {
    const typed = normaliseTaxCode(taxCode);
    return (
      typed.ok && typed.code === rule?.taxCode && basisNonCumulative === rule.basisNonCumulative
    );
  };
  const isFromRule = matches(applied);

  function apply(rule: StarterDecision) {
    setApplied(rule);
    form.applyTaxCode(rule);
  }

  // Only on the starter step can an empty code be filled: elsewhere the user may be retyping it.
  const isOpenToRule = isFromRule || (taxCode === "" && form.step === "starter");
  const result = useStarterAutoApply(
    starter,
    values.dateStarted,
    values.payrollType,
    isOpenToRule && starter.source !== "existing",
    apply,
  );
  const rule = result?.ok ? result : null;

  return {
    apply,
    isFromRule,
    /** The rule's result, if the form has another code or basis. */
    unapplied: rule && !matches(rule) ? rule : null,
    changeStarter: (choice: StarterChoice) => {
      form.patch(starterChanges(values, choice));
      // Somebody from previous software keeps their own code, never a starter's.
      if (choice.starter.source === "existing" && isFromRule) {
        setApplied(null);
        form.applyTaxCode({ taxCode: "", basisNonCumulative: false });
      }
    },
  };
}
