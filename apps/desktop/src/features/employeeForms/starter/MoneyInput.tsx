import type { FieldProps } from "@quorvex/ui/Field";
import { MoneyInput as AmountInput } from "@quorvex/ui/NumberInput";

type Props = FieldProps & {
  value: string;
  onChange: (value: string) => void;
  allowNegative?: boolean;
};

/** The kit's money input for an amount that is kept as text. */
export function MoneyInput({ value, onChange, ...rest }: Props) {
  return (
    <AmountInput
      {...rest}
      value={value === "" ? null : Number(value)}
      onChange={(pounds) => onChange(String(pounds ?? ""))}
    />
  );
}
