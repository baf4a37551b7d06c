/*
 * Shows a new employee's payroll ID either as a read-only preview or as an editable field that
 * displays the result of a check. The numbering object passed in decides which, and the radio
 * buttons write the user's choice back to it through setChoseManual. The input is exported on its
 * own too, so it can appear without the buttons.
 */
import { RadioGroup } from "@quorvex/ui/RadioGroup";
import { TextInput } from "@quorvex/ui/TextInput";
import { useT } from "../../../shared/i18n/language.tsx";
import type { EmployeeFormState } from "../form/useEmployeeForm.ts";
import { idCheckText } from "../payrollId/idCheckText.ts";
import { SuggestIdButton } from "../payrollId/SuggestIdButton.tsx";
import { texts } from "../texts.ts";
import type { NewPayrollId } from "./useNewPayrollId.ts";

type Props = { form: EmployeeFormState; numbering: NewPayrollId; companyId: string };

export function NewPayrollIdInput({ form, numbering, companyId }: Props) {
  const t = useT(texts);
  const field = form.field("payrollId");
  // The preview only covers the form's value on screen; nothing here writes it into the form.
  if (numbering.isAutomatic) {
    return (
      <TextInput {...field} readOnly value={numbering.preview} hint={t("payrollId.preview")} />
    );
  }
  // An existing ID has to be typed, so the field is then required and offers no suggestion.
  return (
    <TextInput
      {...field}
      required={numbering.isExisting}
      spellCheck={false}
      error={idCheckText(numbering.check, t) ?? field.error}
      hint={numbering.check?.ok && t("payrollId.free")}
      suffix={
        !numbering.isExisting && (
          <SuggestIdButton companyId={companyId} onSuggested={field.onChange} />
        )
      }
    />
  );
}

export function NewPayrollIdField(props: Props) {
  const t = useT(texts);
  const { isAutomatic, canBeAutomatic, isExisting, ambiguous, setChoseManual } = props.numbering;
  // If both reasons hold, the existing ID is the one explained.
  const whyNot = isExisting ? t("payrollId.keepsOldId") : ambiguous && t("payrollId.twoPatterns");
  return (
    <div className="flex flex-col gap-2.5">
      <NewPayrollIdInput {...props} />
      <RadioGroup
        label={t("payrollId.numbering")}
        hideLabel
        layout="row"
        hint={whyNot}
        options={[
          { value: "auto", label: t("payrollId.automatic"), disabled: !canBeAutomatic },
          { value: "manual", label: t("payrollId.manual") },
        ]}
        value={isAutomatic ? "auto" : "manual"}
        onChange={(mode) => setChoseManual(mode === "manual")}
      />
    </div>
  );
}
