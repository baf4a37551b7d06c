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
  /**
   * What is wrong with a day that can't be used. The text then stays and stops the form, like text that isn't a
   * date. Also called with "".
   */
  refuse?: (day: string) => string | false;
};

/** Shows dd/mm/yyyy on every system. The value is YYYY-MM-DD, or "" while empty or unreadable. */
export function DateInput({ value, onChange, min, max, refuse, ...rest }: Props) {
  const words = useWords();
  const picker = useRef<HTMLInputElement>(null);
  const { input, showProblem, discardDraft } = useTypedValue({
    value,
    onChange,
    empty: "",
    parse: (text) => {
      const parsed = parseDay(text);
      return parsed.ok && refuse?.(parsed.value) ? { ok: false } : parsed;
    },
    format: dayText,
  });
  const day = parseDay(input.value);
  const problem = (day.ok && refuse?.(day.value)) || words.dateInvalid;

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
      error={showProblem ? problem : rest.error}
      suffix={calendar}
      onBlur={(event) => {
        input.onBlur();
        rest.onBlur?.(event);
      }}
    />
  );
}
