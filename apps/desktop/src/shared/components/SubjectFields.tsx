/*
 * Lets the user pick one of `TEMPLATES` and shows a company picker only while the pick is
 * "company". Neither value is held here: the caller passes each as a bound field, which is spread
 * over its control. The children appear only together with the picker, in one grid with it.
 */
import { type Template, TEMPLATES } from "@quorvex/contracts/workspace";
import { FormGrid } from "@quorvex/ui/Form";
import { RadioGroup } from "@quorvex/ui/RadioGroup";
import type { ComponentProps, ReactNode } from "react";
import { useT } from "../i18n/language.tsx";
import { sharedTexts } from "../i18n/translate.ts";
import { CompanyCombobox } from "./CompanyCombobox.tsx";

/** What `useForm` gives for a field. */
interface BoundField<Value> {
  value: Value;
  onChange: (value: Value) => void;
  error?: string | false | null;
}

interface SubjectFieldsProps {
  template: BoundField<Template>;
  company: BoundField<string>;
  current: ComponentProps<typeof CompanyCombobox>["current"];
  /** Stands beside the company. */
  children?: ReactNode;
}

/** Whether a note, a task or an event is about a client company, and about which. */
export function SubjectFields({ template, company, current, children }: SubjectFieldsProps) {
  const t = useT(sharedTexts);
  // Built at each render but mounted only for "company". Switching away leaves `company.value` as
  // it was, so the caller decides what a hidden company means when it saves.
  const picker = (
    <CompanyCombobox required label={t("subject.companyLabel")} current={current} {...company} />
  );
  return (
    <>
      <RadioGroup
        label={t("subject.label")}
        layout="row"
        options={TEMPLATES.map((value) => ({ value, label: t(`subject.${value}`) }))}
        {...template}
      />
      {template.value === "company" &&
        (children ? (
          <FormGrid>
            {picker}
            {children}
          </FormGrid>
        ) : (
          picker
        ))}
    </>
  );
}
