/*
 * Builds the option lists of the form's selects, with labels from the translated texts and values
 * from fixed lists, the pay rules or the text keys.
 */
import { FREQS } from "@quorvex/rules/calendar/payPeriods";
import type { SelectOption } from "@quorvex/ui/CustomSelect";
import { en } from "../en.ts";
import type { T } from "../texts.ts";

const NI_LETTERS = Object.keys(en.niLetters) as (keyof typeof en.niLetters)[];

export function niLetterOptions(t: T): SelectOption[] {
  return NI_LETTERS.map((letter) => ({
    value: letter,
    label: `${letter} · ${t(`niLetters.${letter}`)}`,
  }));
}

export function frequencyOptions(t: T) {
  return FREQS.map((value) => ({ value, label: t(`frequency.${value}`) }));
}

export function directorMethodOptions(t: T) {
  return (["AN", "AL"] as const).map((value) => ({
    value,
    label: t(`directorEditModal.methods.${value}`),
    description: t(`directorEditModal.methodHints.${value}`),
  }));
}

/** Adds a stored value that isn't on the list, such as one from an import, so that it stays visible. */
export function withCurrent(options: SelectOption[], value: string): SelectOption[] {
  // An empty value counts as listed, so no blank option is added. An unlisted "Z" is appended to a
  // copy with "Z" as its label, and `options` itself stays unchanged.
  const isListed = value === "" || options.some((option) => option.value === value);
  return isListed ? options : [...options, { value, label: value }];
}
