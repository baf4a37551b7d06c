import { useState } from "react";
import { hasChanges } from "./changedValues.ts";

export type FormErrors<Values> = { [Name in keyof Values]?: string | false | null };

/**
 * The values and errors of a flat form. Errors appear at the first submit and then follow what is
 * typed. Pair it with `Form` or a `Dialog` with `onSubmit`, which move the focus to the first one.
 */
export function useForm<Values extends object>(
  initial: Values | (() => Values),
  validate: (values: Values) => FormErrors<Values> = () => ({}),
) {
  const [values, setValues] = useState(initial);
  const [opening] = useState(values);
  const [submitted, setSubmitted] = useState(false);
  const [serverErrors, setErrors] = useState<FormErrors<Values>>({});
  const ownErrors: FormErrors<Values> = submitted ? validate(values) : {};
  const errorOf = (name: keyof Values) => ownErrors[name] || serverErrors[name] || undefined;

  function set<Name extends keyof Values>(name: Name, value: Values[Name]) {
    setValues((current) => ({ ...current, [name]: value }));
    setErrors((current) => ({ ...current, [name]: undefined }));
  }

  return {
    values,
    /** True while the values differ from the first ones. For the `isChanged` of a `Dialog` or `Form`. */
    isChanged: hasChanges(values, opening),
    set,
    /** Shows the server's refusals at their fields, each until its field is edited. */
    setErrors,
    /** Spread on an input, a select or a radio group. */
    field: <Name extends keyof Values>(name: Name) => ({
      value: values[name],
      onChange: (value: Values[Name]) => set(name, value),
      error: errorOf(name),
    }),
    /** Spread on a checkbox or a switch. */
    flag: (name: keyof Values) => ({
      checked: values[name] === true,
      onChange: (checked: boolean) => set(name, checked as Values[keyof Values]),
      error: errorOf(name),
    }),
    /** Makes an `onSubmit` that calls `send` only with valid values. */
    submit: (send: (values: Values) => unknown) => () => {
      setSubmitted(true);
      setErrors({});
      return Object.values(validate(values)).some(Boolean) ? undefined : send(values);
    },
    /** Replaces the values and hides the errors. */
    reset: (next: Values) => {
      setValues(next);
      setSubmitted(false);
      setErrors({});
    },
  };
}
