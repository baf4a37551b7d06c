/*
 * Lets the user choose where a new employee comes from and asks for what that choice needs.
 * Changes go through code.changeStarter, which patches the form and may clear a tax code that came
 * from the starter rule. The values then return through the form to the rule note and to the
 * outcome at the bottom, which either confirms the code or offers to apply the rule's one.
 */
import { Banner } from "@quorvex/ui/Banner";
import { Button } from "@quorvex/ui/Button";
import { DateInput } from "@quorvex/ui/DateInput";
import { FormGrid, FormSection } from "@quorvex/ui/Form";
import type { ReactNode } from "react";
import { useT } from "../../../shared/i18n/language.tsx";
import { starterChoiceOf } from "../form/changes.ts";
import { hasDirectorTitle } from "../form/employeeForm.ts";
import type { EmployeeFormState } from "../form/useEmployeeForm.ts";
import { CodeSet, codeText } from "../starter/CodeSet.tsx";
import { StarterFields } from "../starter/StarterFields.tsx";
import { StarterRuleNote } from "../starter/StarterRuleNote.tsx";
import type { StarterTaxCode } from "../starter/useStarterTaxCode.ts";
import { ContinuingLoanField } from "../steps/TermsStep.tsx";
import { TaxCodeInput } from "../TaxCodeInput.tsx";
import { texts } from "../texts.ts";

type Props = { form: EmployeeFormState; code: StarterTaxCode };

/** Says which code goes on the record, because its field is on an earlier step. */
function CodeOutcome({ form: { values }, code }: Props) {
  const t = useT(texts);
  const { unapplied } = code;
  // Null means that the rule has no result or that the form already has its code and basis, so
  // there is nothing to offer.
  if (!unapplied) return <CodeSet values={values} code={code} />;
  const key = values.starter.source === "pension" ? "codeReplaced" : "codeKept";
  return (
    <Banner
      tone="warning"
      actions={
        <Button size="sm" onClick={() => code.apply(unapplied)}>
          {t("starterInfo.useCode", { code: unapplied.taxCode })}
        </Button>
      }
    >
      {t(`starterInfo.${key}`, { code: codeText(values, t) })}
    </Banner>
  );
}

/** Repeats the fields of the accounting step that the chosen source can't do without. */
export function StarterStep({ form, code, payrollIdInput }: Props & { payrollIdInput: ReactNode }) {
  const t = useT(texts);
  const { values, field } = form;
  const { source, p45 } = values.starter;
  // A P45 that continues a student loan asks for the loan only if the form has one: studentLoan
  // "yes" shows the field, while another answer with pgLoan false hides it.
  const asksForLoan =
    source === "p45" && p45.studentLoanContinue && (values.studentLoan === "yes" || values.pgLoan);

  // Nothing is asked below the choice until there is a source. The "existing" source needs the old
  // ID and code and skips the rule; the others need a start date, which the rule reads. For the
  // typed code, onChange stands after the spread so that form.typeTaxCode replaces the field's own
  // handler.
  return (
    <FormSection title={t("starterInfo.title")} description={t("starterInfo.stepIntro")}>
      <StarterFields
        value={starterChoiceOf(values)}
        onChange={code.changeStarter}
        isDirector={hasDirectorTitle(values)}
        holder={values}
      >
        {source === "existing" && (
          <FormGrid>
            {payrollIdInput}
            <TaxCodeInput {...field("taxCode")} required onChange={form.typeTaxCode} />
          </FormGrid>
        )}
        {source !== "existing" && source !== "" && (
          <>
            <FormGrid>
              <DateInput {...field("dateStarted")} required />
              {asksForLoan && <ContinuingLoanField form={form} />}
            </FormGrid>
            <StarterRuleNote
              value={values.starter}
              startDate={values.dateStarted}
              payFreq={values.payrollType}
              taxCode={values.taxCode}
              basisNonCumulative={values.basisNonCumulative}
            />
            <CodeOutcome form={form} code={code} />
          </>
        )}
      </StarterFields>
    </FormSection>
  );
}
