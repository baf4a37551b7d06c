import { CalendarDays } from "lucide-react";
import { useRef } from "react";
import { dayText, parseDay } from "./parsing.ts";
import { InputButton, TextInput, type TextInputProps } from "./TextInput.tsx";
import { useTypedValue } from "./useTypedValue.ts";
import { useWords } from "./words.ts";

type Props = Omit<TextInputProps, "type" | "suffix" | "min" | "max"> & {
  /** These limit the calendar only. The form checks a typed date, with its own message. */
  min?: string;
  max?: string;
};

/** Shows dd/mm/yyyy on every system. The value is YYYY-MM-DD, or "" while empty or unreadable. */
export function DateInput({ value, onChange, min, max, ...rest }: Props) {
  const words = useWords();
  const picker = useRef<HTMLInputElement>(null);
  const { input, showProblem, discardDraft } = useTypedValue({
    value,
    onChange,
    empty: "",
    parse: parseDay,
    format: dayText,
  });

  const calendar = !rest.disabled && !rest.readOnly && (
    <>
      <InputButton
        aria-label={words.openCalendar}
        icon={CalendarDays}
        // Typing is quicker than the calendar, so Tab goes straight to the next field.
        tabIndex={-1}
        onClick={() => picker.current?.showPicker()}
      />
      <input
        ref={picker}
        type="date"
        aria-hidden
        tabIndex={-1}
        min={min}
        max={max}
        value={value.slice(0, 10)}
        onChange={(event) => {
          discardDraft();
          onChange?.(event.target.value);
        }}
        className="invisible absolute right-0 bottom-0 size-0"
      />
    </>
  );

  return (
    <TextInput
      placeholder={words.datePlaceholder}
      inputClassName="tabular-nums"
      {...rest}
      {...input}
      error={showProblem ? words.dateInvalid : rest.error}
      suffix={calendar}
      onBlur={(event) => {
        input.onBlur();
        rest.onBlur?.(event);
      }}
    />
  );
}
