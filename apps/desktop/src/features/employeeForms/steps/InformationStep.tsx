import { needsTwoLines } from "@quorvex/rules/rti/address";
import { Checkbox } from "@quorvex/ui/Checkbox";
import { CustomSelect } from "@quorvex/ui/CustomSelect";
import { DateInput } from "@quorvex/ui/DateInput";
import { FormGrid, FormSection } from "@quorvex/ui/Form";
import { Textarea, TextInput } from "@quorvex/ui/TextInput";
import { useT } from "../../../shared/i18n/language.tsx";
import { ageFrom, AgeStatePension } from "../ages.ts";
import { withCurrent } from "../form/options.ts";
import type { EmployeeFormState } from "../form/useEmployeeForm.ts";
import { type T, texts } from "../texts.ts";

const TITLES = ["Mr", "Mrs", "Miss", "Ms", "Mx", "Dr", "Prof", "Rev"];

function ageHint(dateOfBirth: string, t: T): string | undefined {
  const age = ageFrom(dateOfBirth);
  if (age === null || age < 0) return undefined;
  return t(AgeStatePension(dateOfBirth) ? "form.ageStatePension" : "form.age", { age });
}

interface Props {
  form: EmployeeFormState;
  /** For a leaver, whose tax step is closed. */
  hasNino?: boolean;
}

export function InformationStep({ form, hasNino }: Props) {
  const t = useT(texts);
  const { field, flag, values } = form;
  const titles = TITLES.map((title) => ({ value: title, label: title }));

  return (
    <>
      <FormSection title={t("form.person")}>
        <FormGrid columns={3}>
          <TextInput {...field("firstName")} required />
          <TextInput {...field("middleName")} />
          <TextInput {...field("lastName")} required />
          <CustomSelect
            {...field("title")}
            options={withCurrent([{ value: "", label: t("common.none") }, ...titles], values.title)}
          />
          <CustomSelect
            {...field("gender")}
            required
            options={[
              { value: "female", label: t("form.female") },
              { value: "male", label: t("form.male") },
            ]}
          />
          <DateInput
            {...field("dateOfBirth")}
            required={!values.paymentToANonIndividual}
            hint={ageHint(values.dateOfBirth, t)}
          />
          {hasNino && (
            <TextInput {...field("nicNumber")} spellCheck={false} inputClassName="uppercase" />
          )}
        </FormGrid>
      </FormSection>
      <FormSection title={t("form.address")}>
        <FormGrid>
          <Textarea
            {...field("fullAddress", "row-span-2")}
            required={needsTwoLines(values, values.starter.source)}
            rows={4}
          />
          <TextInput {...field("city")} />
          {values.addressAbroad ? (
            <TextInput {...field("foreignCountry")} required />
          ) : (
            <TextInput {...field("postcode")} />
          )}
        </FormGrid>
        <Checkbox {...flag("addressAbroad")} />
      </FormSection>
      <FormSection title={t("form.contact")}>
        <FormGrid>
          <TextInput {...field("email")} type="email" />
          <TextInput {...field("mobilePhone")} type="tel" />
          <TextInput {...field("phone")} type="tel" />
          <TextInput {...field("passportNo")} />
        </FormGrid>
        <Checkbox {...flag("paymentToANonIndividual")} />
      </FormSection>
    </>
  );
}
