import { cn } from "@quorvex/ui/cn.ts";
import { FOCUS_FIRST } from "@quorvex/ui/formState.ts";
import { toast } from "@quorvex/ui/toast.ts";
import { useState } from "react";
import { serverErrorText } from "../../../shared/api/serverErrorText.ts";
import { useT } from "../../../shared/i18n/language.tsx";
import type { NinoOwner } from "../NinoOwnerLink.tsx";
import { texts } from "../texts.ts";
import { basisForCode, type SetBasis } from "./changes.ts";
import type { EmployeeForm, FieldName, FormOverrides } from "./employeeForm.ts";
import { firstStepOf, type Step } from "./fieldSteps.ts";
import type { FieldErrors } from "./identity.ts";
import { isFieldShown } from "./visibleFields.ts";
import { ninoOwnerOf, refusedField, type SaveRefusal } from "./refusal.ts";

type Labelled = Exclude<FieldName, "starter" | "offPayrollWorker" | "pensionPayee">;
type FlagName = {
  [Name in Labelled]: EmployeeForm[Name] extends boolean ? Name : never;
}[Labelled];

interface Options {
  initial: () => EmployeeForm;
  /** Undefined opens the wizard's first step. */
  step?: Step;
  /** The field that the user came to fix. */
  focusField?: string;
  /** Shown under their fields as the phone-app request's values. */
  requested?: FormOverrides;
}

const MARKED = "rounded-md ring-2 ring-accent/40 ring-offset-8 ring-offset-surface";

export type EmployeeFormState = ReturnType<typeof useEmployeeForm>;

/** The values, errors and current step of a wizard. An error stays until its field is edited. */
export function useEmployeeForm({ initial, focusField, requested = {}, ...options }: Options) {
  const t = useT(texts);
  const [values, setValues] = useState(initial);
  const [errors, setErrors] = useState<FieldErrors>({});
  const [step, setStep] = useState(options.step);
  const [ninoOwner, setNinoOwner] = useState<NinoOwner>();
  const [basisSet, setBasisSet] = useState<SetBasis>(values);

  function patch(changes: Partial<EmployeeForm>) {
    setValues((current) => ({ ...current, ...changes }));
    setErrors((current) =>
      Object.fromEntries(Object.entries(current).filter(([name]) => !(name in changes))),
    );
  }

  /** Shows the errors on the step of the first one. False if there are none. */
  function showErrors(found: FieldErrors): boolean {
    const faulty = firstStepOf(Object.keys(found));
    setErrors(found);
    if (faulty) setStep(faulty);
    return faulty !== undefined;
  }

  function common(name: Labelled, className?: string) {
    const asked = requested[name];
    const isShowable = (typeof asked === "string" && asked !== "") || typeof asked === "number";
    return {
      label: t(`fields.${name}`),
      help: t.find(`help.${name}`),
      hint: isShowable ? t("editEmployeeModal.requested", { value: asked }) : undefined,
      error: errors[name],
      className: cn(className, name === focusField && `${FOCUS_FIRST} ${MARKED}`),
    };
  }

  return {
    values,
    errors,
    step,
    setStep,
    patch,
    setValues,
    showErrors,
    ninoOwner: errors.nicNumber ? ninoOwner : undefined,
    /** Spread on an input or a select; has the label and the help text too. */
    field: <Name extends Labelled>(name: Name, className?: string) => ({
      ...common(name, className),
      value: values[name],
      onChange: (value: EmployeeForm[Name]) => patch({ [name]: value }),
    }),
    flag: (name: FlagName, className?: string) => ({
      ...common(name, className),
      checked: values[name],
      onChange: (checked: boolean) => {
        patch({ [name]: checked });
        if (name === "basisNonCumulative") {
          setBasisSet({ basisNonCumulative: checked, taxCode: null });
        }
      },
    }),
    typeTaxCode: (taxCode: string) => {
      const basisNonCumulative = basisForCode(taxCode, values.basisNonCumulative, basisSet);
      patch({ taxCode, basisNonCumulative });
    },
    /** True if a typed code has unticked Week 1 / month 1. */
    isMarkRemoved: basisSet.basisNonCumulative && !values.basisNonCumulative,
    applyTaxCode: ({
      taxCode,
      basisNonCumulative,
    }: Pick<EmployeeForm, "taxCode" | "basisNonCumulative">) => {
      setBasisSet({ taxCode, basisNonCumulative });
      patch({ taxCode, basisNonCumulative });
    },
    /** Under the field that the server names if that field is on screen, else as a toast. */
    showRefusal(refusal: SaveRefusal, fallback: string) {
      const text = serverErrorText(refusal, t, fallback);
      const name = refusedField(refusal);
      setNinoOwner(ninoOwnerOf(refusal));
      if (name && isFieldShown(name, values)) showErrors({ [name]: text });
      else toast.error(text);
    },
  };
}
