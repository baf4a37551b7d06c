import { isOneOf } from "@quorvex/rules/hoursImport/cells/vocabulary";
import { CustomSelect } from "@quorvex/ui/CustomSelect";
import { NO_VALUE } from "../../shared/formats/money.ts";

interface Props<Value extends string> {
  label: string;
  hideLabel?: boolean;
  error?: string | false;
  values: readonly Value[];
  value: Value | undefined;
  labelOf: (value: Value) => string;
  onChange: (value: Value) => void;
}

/** A select over a fixed list of codes. */
export function Choice<Value extends string>({
  values,
  value,
  labelOf,
  onChange,
  ...field
}: Props<Value>) {
  return (
    <CustomSelect
      {...field}
      {...(field.hideLabel && { size: "sm", className: "w-44" })}
      placeholder={NO_VALUE}
      value={value ?? ""}
      options={values.map((one) => ({ value: one, label: labelOf(one) }))}
      onChange={(chosen) => isOneOf(values, chosen) && onChange(chosen)}
    />
  );
}
