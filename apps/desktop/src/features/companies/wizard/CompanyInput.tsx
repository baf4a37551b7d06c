import { CustomSelect } from "@quorvex/ui/CustomSelect";
import { DateInput } from "@quorvex/ui/DateInput";
import { RadioGroup } from "@quorvex/ui/RadioGroup";
import { Textarea, TextInput } from "@quorvex/ui/TextInput";
import { useT } from "../../../shared/i18n/language.tsx";
import { type CompanyField, fieldLabel, taxYearOptions, typeOptions } from "../companyFields.ts";
import { texts } from "../texts.ts";

type Props = {
  field: CompanyField;
  value: string;
  error: string | undefined;
  /** The type has a step to itself, so it is shown as cards. */
  isAlone: boolean;
  onChange: (value: string) => void;
  onBlur: () => void;
};

export function CompanyInput({ field, isAlone, onBlur, ...input }: Props) {
  const t = useT(texts);
  const control = {
    ...input,
    label: fieldLabel(field, t),
    hint: t.find(`companyWizard.hints.${field}`),
  };
  if (field === "companyType") {
    const cards = typeOptions(t).map(({ value, label }) => ({
      value,
      label,
      description: t(`companyWizard.typeHints.${value}`),
    }));
    return isAlone ? (
      <RadioGroup {...control} layout="cards" className="col-span-full" options={cards} />
    ) : (
      <CustomSelect {...control} required options={typeOptions(t)} />
    );
  }
  if (field === "taxYear")
    return <CustomSelect {...control} required options={taxYearOptions(input.value, t)} />;
  if (field === "establishmentDate") return <DateInput {...control} />;
  if (field === "companyName") return <TextInput {...control} required className="col-span-full" />;
  if (field === "companyFullAddress")
    return <Textarea {...control} rows={3} className="col-span-full" />;
  return <TextInput {...control} onBlur={onBlur} />;
}
