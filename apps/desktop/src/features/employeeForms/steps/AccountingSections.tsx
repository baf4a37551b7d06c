/** The sections of the accounting step that both wizards share. */
import { DEFAULT_EMPLOYEE_RATE, DEFAULT_EMPLOYER_RATE } from "@quorvex/rules/pensions/pensionRates";
import { Checkbox } from "@quorvex/ui/Checkbox";
import { CustomSelect } from "@quorvex/ui/CustomSelect";
import { DateInput } from "@quorvex/ui/DateInput";
import { FormGrid, FormSection } from "@quorvex/ui/Form";
import { TextInput } from "@quorvex/ui/TextInput";
import type { ReactNode } from "react";
import { PensionRateInput } from "../../../shared/components/PensionRateInput.tsx";
import { useT } from "../../../shared/i18n/language.tsx";
import { type PensionStatus, taxRegimeOf } from "../form/changes.ts";
import { DIRECTOR_TITLE, hasDirectorTitle } from "../form/employeeForm.ts";
import { directorMethodOptions, niLetterOptions, withCurrent } from "../form/options.ts";
import type { EmployeeFormState } from "../form/useEmployeeForm.ts";
import { isFieldShown } from "../form/visibleFields.ts";
import { NinoOwnerLink } from "../NinoOwnerLink.tsx";
import { TaxCodeInput } from "../TaxCodeInput.tsx";
import { texts } from "../texts.ts";

type Props = { form: EmployeeFormState; children?: ReactNode };

const COUNTRIES = ["England", "Scotland", "Wales", "Northern Ireland"] as const;

/** `children` are the wizard's own pay frequency and payroll ID fields. */
export function JobSection({ form, wasDirector, children }: Props & { wasDirector?: boolean }) {
  const t = useT(texts);
  const { field, flag, values, patch } = form;
  const isDirector = hasDirectorTitle(values);

  return (
    <FormSection title={t("form.job")}>
      <FormGrid>
        <DateInput {...field("dateStarted")} />
        <TextInput
          {...field("jobTitle")}
          // The NIC rules recognise a director by this exact title.
          onBlur={() => isDirector && patch({ jobTitle: DIRECTOR_TITLE })}
        />
        {children}
        <Checkbox {...flag("irregularPayment")} />
        <Checkbox
          label={t("form.isDirector")}
          checked={isDirector}
          onChange={(checked) => patch({ jobTitle: checked ? DIRECTOR_TITLE : "" })}
        />
        {isDirector && (
          <>
            <CustomSelect {...field("directorCode")} options={directorMethodOptions(t)} />
            <DateInput {...field("appointedOn")} />
          </>
        )}
        {wasDirector && <DateInput {...field("ceasedOn")} required={!isDirector} />}
      </FormGrid>
    </FormSection>
  );
}

type TaxProps = Props & { taxCodeHint?: string; onClose: () => void };

export function TaxSection({ form, taxCodeHint, onClose, children }: TaxProps) {
  const t = useT(texts);
  const { field, flag, ninoOwner } = form;
  return (
    <FormSection title={t("form.tax")}>
      <FormGrid>
        <TextInput
          {...field("nicNumber")}
          spellCheck={false}
          inputClassName="uppercase"
          hint={ninoOwner && <NinoOwnerLink owner={ninoOwner} onOpenProfile={onClose} />}
        />
        <CustomSelect {...field("nicCategory")} options={niLetterOptions(t)} />
        <TaxCodeInput {...field("taxCode")} hint={taxCodeHint} onChange={form.typeTaxCode} />
        <div className="flex flex-col gap-2.5">
          <Checkbox {...flag("basisNonCumulative")} />
          <Checkbox {...flag("niLiable")} />
          <Checkbox {...flag("aggregatedEarnings")} />
        </div>
        {children}
      </FormGrid>
    </FormSection>
  );
}

export function TaxCountryField({ form }: Props) {
  const t = useT(texts);
  const { country } = form.values.taxRegime;
  const options = COUNTRIES.map((value) => ({ value, label: t(`form.countries.${value}`) }));
  return (
    <CustomSelect
      {...form.field("taxRegime")}
      hint={t("form.taxRegimeHint")}
      options={withCurrent(options, country)}
      value={country}
      onChange={(chosen) => form.patch({ taxRegime: taxRegimeOf(chosen) })}
    />
  );
}

export function PensionSection(props: Props & { onStatus: (status: PensionStatus) => void }) {
  const t = useT(texts);
  const { field, values } = props.form;
  const isExcluded = values.pensionPayee || values.offPayrollWorker;
  return (
    <FormSection title={t("form.pension")}>
      <FormGrid>
        <CustomSelect
          {...field("workplacePension")}
          hint={isExcluded && t("form.noAutoEnrolment")}
          onChange={props.onStatus}
          options={[
            { value: "opt-in", label: t("form.optIn"), disabled: isExcluded },
            { value: "opt-out", label: t("form.optOut") },
          ]}
        />
        {isFieldShown("employeeRate", values) && (
          <>
            <TextInput {...field("pensionOption")} />
            <PensionRateInput
              {...field("employeeRate")}
              placeholder={String(DEFAULT_EMPLOYEE_RATE)}
            />
            <PensionRateInput
              {...field("employerRate")}
              placeholder={String(DEFAULT_EMPLOYER_RATE)}
            />
          </>
        )}
      </FormGrid>
    </FormSection>
  );
}
