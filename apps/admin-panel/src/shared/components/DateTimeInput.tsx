import { TextInput, type TextInputProps } from "@quorvex/ui/TextInput";
import { type SyntheticEvent, useState } from "react";

/**
 * A local date and time, as `shared/localTime.ts` converts it. The browser reports a half-typed value
 * as empty, so such a value stops the form from submitting.
 */
export function DateTimeInput({ error, ...props }: Omit<TextInputProps, "type" | "max">) {
  const [isPartial, setPartial] = useState(false);
  const [wasLeft, setLeft] = useState(false);
  const check = ({ currentTarget }: SyntheticEvent<HTMLInputElement>) =>
    setPartial(currentTarget.validity.badInput);
  const isUnreadable = isPartial && props.value === "";

  return (
    <TextInput
      {...props}
      type="datetime-local"
      // Limits the year to four digits.
      max="9999-12-31T23:59"
      data-unreadable={isUnreadable || undefined}
      error={isUnreadable && wasLeft ? "Enter both a date and a time, or clear the field." : error}
      onKeyUp={check}
      onBlur={(event) => {
        check(event);
        setLeft(event.currentTarget.validity.badInput);
      }}
    />
  );
}
