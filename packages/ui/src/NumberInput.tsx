import { cn } from "./cn.ts";
import { parseNumber } from "./parsing.ts";
import { TextInput, type TextInputProps } from "./TextInput.tsx";
import { useTypedValue } from "./useTypedValue.ts";
import { useWords } from "./words.ts";

type Props = Omit<TextInputProps, "value" | "onChange" | "type" | "min" | "max" | "step"> & {
  /** Null while the input is empty or can't be read. */
  value: number | null;
  onChange?: (value: number | null) => void;
  /** The most decimal places allowed; 2 by default. */
  decimals?: number;
  allowNegative?: boolean;
};

function NumericInput(props: Props & { format: (value: number) => string; problem: string }) {
  const { value, onChange, decimals = 2, allowNegative, format, problem, ...rest } = props;
  const words = useWords();
  const isRefusedNegative = (text: string) => !allowNegative && /[-−]/.test(text);
  const { input, showProblem } = useTypedValue({
    value,
    onChange,
    empty: null,
    parse: (text) => (isRefusedNegative(text) ? { ok: false } : parseNumber(text, decimals)),
    format: (number) => (number === null ? "" : format(number)),
  });
  const message = isRefusedNegative(input.value) ? words.negativeInvalid : problem;

  return (
    <TextInput
      inputMode="decimal"
      {...rest}
      {...input}
      error={showProblem ? message : rest.error}
      inputClassName={cn("text-right tabular-nums", rest.inputClassName)}
      onBlur={(event) => {
        input.onBlur();
        rest.onBlur?.(event);
      }}
    />
  );
}

export function NumberInput(props: Props) {
  const words = useWords();
  const { decimals = 2 } = props;
  const problem = decimals === 0 ? words.wholeNumberInvalid : words.numberInvalid(decimals);
  const format = (value: number) => String(Number(value.toFixed(decimals)));
  return <NumericInput {...props} format={format} problem={problem} />;
}

type MoneyProps = Omit<Props, "prefix"> & {
  /** The most decimal places shown, if stored amounts may have more than can be typed. */
  shownDecimals?: number;
};

/** An amount in pounds. */
export function MoneyInput({ shownDecimals, ...props }: MoneyProps) {
  const words = useWords();
  const digits = {
    minimumFractionDigits: Math.min(2, props.decimals ?? 2),
    maximumFractionDigits: shownDecimals ?? props.decimals ?? 2,
  };
  return (
    <NumericInput
      {...props}
      prefix="£"
      inputClassName={cn(props.size === "sm" ? "pl-5" : "pl-7", props.inputClassName)}
      format={(value) => value.toLocaleString("en-GB", digits)}
      problem={words.amountInvalid}
    />
  );
}
