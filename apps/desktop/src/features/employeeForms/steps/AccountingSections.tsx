/** The sections of the accounting step that both wizards share. */
import { mayBeDirector } from "@quorvex/rules/employment/directorTitle";
import { DEFAULT_EMPLOYEE_RATE, DEFAULT_EMPLOYER_RATE } from "@quorvex/rules/pensions/pensionRates";
import { Checkbox } from "@quorvex/ui/Checkbox";
import { CustomSelect } from "@quorvex/ui/CustomSelect";
import { DateInput } from "@quorvex/ui/DateInput";
import { FormGrid, FormSection } from "@quorvex/ui/Form";
import { TextInput } from "@quorvex/ui/TextInput";
import { type ReactNode, useState } from "react";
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

/**
 * The job title, and the box that marks a director. The NIC rules recognise a director by the title "Director", so a director's
 * title is closed: only the box can end the directorship.
 */
function useDirectorFields({ field, values, patch }: EmployeeFormState) {
  const t = useT(texts);
  const [isTyping, setTyping] = useState(false);
  const [ownTitle, setOwnTitle] = useState("");
  const [isTickedByTitle, setTickedByTitle] = useState(false);
  const isDirector = hasDirectorTitle(values);
  const { hint: requested, ...title } = field("jobTitle");
  const question = mayBeDirector(values.jobTitle) && t("form.mayBeDirector");
  const hint = isDirector ? t("form.directorTitle") : question;

  function mark(checked: boolean) {
    setTickedByTitle(false);
    // Whoever has typed "Director" clicks the box to tick it, not to clear the title.
    if (isTickedByTitle && !checked) return;
    setOwnTitle(checked ? values.jobTitle : "");
    patch({ jobTitle: checked ? DIRECTOR_TITLE : ownTitle });
  }

  return {
    isDirector,
    title: (
      <TextInput
        {...title}
        hint={requested ?? hint}
        // Open while it is typed in: "Director" may become "Director of music".
        readOnly={isDirector && !isTyping}
        onFocus={() => setTyping(!isDirector)}
        onBlur={() => {
          setTyping(false);
          if (!isDirector) return;
          if (isTyping) setTickedByTitle(true);
          patch({ jobTitle: DIRECTOR_TITLE });
        }}
      />
    ),
    box: <Checkbox label={t("form.isDirector")} checked={isDirector} onChange={mark} />,
  };
}

/** `children` are the wizard's own pay frequency and payroll ID fields. */
export function JobSection({ form, wasDirector, children }: Props & { wasDirector?: boolean }) {
  const t = useT(texts);
  const { field, flag } = form;
  const { isDirector, title, box } = useDirectorFields(form);
  const ceasedOn = field("ceasedOn");

  return (
    <FormSection title={t("form.job")}>
      <FormGrid>
        <DateInput {...field("dateStarted")} />
        {title}
        {children}
        <Checkbox {...flag("irregularPayment")} />
        {box}
        {isDirector && (
          <>
            <CustomSelect {...field("directorCode")} required options={directorMethodOptions(t)} />
            <DateInput {...field("appointedOn")} />
          </>
        )}
        {wasDirector && (
          <DateInput
            {...ceasedOn}
            // A refusal says that the date is needed.
            hint={!isDirector && !ceasedOn.error && t("form.neverDirector")}
          />
        )}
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
          <Checkbox
            {...flag("basisNonCumulative")}
            hint={form.isMarkRemoved && t("form.markRemoved")}
          />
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
  const isOut = values.workplacePension === "opt-out";
  return (
    <FormSection title={t("form.pension")}>
      <FormGrid>
        <CustomSelect
          {...field("workplacePension")}
          hint={isExcluded ? t("form.noAutoEnrolment") : isOut && t("form.enrolmentDuty")}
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
              isEmployeeRate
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
