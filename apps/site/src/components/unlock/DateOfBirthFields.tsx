/*
 * Asks for a date of birth in three numeric fields and shows one error beneath them. The date
 * lives with the caller: each edit hands back a new `DateParts` object, in which the changed part
 * has lost everything but its digits. Whether the parts make a date is left to `dateAnswer`, which
 * returns an empty string if they don't.
 */
import type { Messages } from "../../lib/i18n/catalogue.ts";
import { dateAnswer, type DateParts } from "../../lib/unlockAnswer.ts";
import { TextField } from "../TextField.tsx";

const PARTS = [
  { part: "day", label: "dobDay", digits: 2, autoComplete: "bday-day" },
  { part: "month", label: "dobMonth", digits: 2, autoComplete: "bday-month" },
  { part: "year", label: "dobYear", digits: 4, autoComplete: "bday-year" },
] as const;

interface DateOfBirthFieldsProps {
  value: DateParts;
  onChange: (value: DateParts) => void;
  /** Says what is wrong with an unfinished date too, such as a year of two digits. */
  isRefused: boolean;
  texts: Messages["unlock"];
}

export function DateOfBirthFields({ value, onChange, isRefused, texts }: DateOfBirthFieldsProps) {
  // A year counts only at four digits, so 2, 7, 19 shows no error midway through typing, while 31,
  // 2, 1991 shows it at once.
  const isComplete = value.day !== "" && value.month !== "" && value.year.length === 4;
  const isInvalid = (isComplete || isRefused) && dateAnswer(value) === "";
  return (
    <fieldset className="min-w-0">
      <legend className="mb-2 font-semibold">{texts.dobLabel}</legend>
      <div className="grid grid-cols-[1fr_1fr_1.5fr] gap-3">
        {PARTS.map(({ part, label, digits, autoComplete }) => (
          <TextField
            key={part}
            label={texts[label]}
            value={value[part]}
            onChange={(typed) => onChange({ ...value, [part]: typed.replaceAll(/\D/gu, "") })}
            inputMode="numeric"
            maxLength={digits}
            autoComplete={autoComplete}
            aria-invalid={isInvalid}
          />
        ))}
      </div>
      {isInvalid && (
        <p role="alert" className="mt-1.5 text-sm text-danger">
          {texts.dobInvalid}
        </p>
      )}
    </fieldset>
  );
}
