import { CustomSelect, type SelectOption } from "@quorvex/ui/CustomSelect";
import { StatTile } from "@quorvex/ui/StatTile";
import { SearchInput } from "@quorvex/ui/TextInput";
import type { Tone } from "@quorvex/ui/tone.ts";
import { useEffect, useEffectEvent, useState } from "react";

const TYPING_PAUSE_MS = 300;
const ANY = "any";

interface FilterProps {
  label: string;
  value: string | undefined;
  onChange: (value: string) => void;
  className?: string;
}

/** Reports the trimmed text after a pause in typing, and follows `value` when something else changes it. */
export function FilterSearch({ value = "", onChange, ...props }: FilterProps) {
  const [text, setText] = useState(value);
  const [known, setKnown] = useState({ value, reported: value });
  if (value !== known.value) {
    if (value !== known.reported) setText(value);
    setKnown({ value, reported: value });
  }

  const report = useEffectEvent((trimmed: string) => {
    if (trimmed === value) return;
    setKnown({ value, reported: trimmed });
    onChange(trimmed);
  });
  useEffect(() => {
    const timer = setTimeout(() => report(text.trim()), TYPING_PAUSE_MS);
    return () => clearTimeout(timer);
  }, [text]);

  return <SearchInput {...props} value={text} onChange={setText} />;
}

/** Its first choice, `any`, stands for no filter and is reported as "". */
export function FilterSelect(props: FilterProps & { any: string; options: SelectOption[] }) {
  return (
    <CustomSelect
      label={props.label}
      hideLabel
      className={props.className ?? "w-44"}
      options={[{ value: ANY, label: props.any }, ...props.options]}
      value={props.value || ANY}
      onChange={(chosen) => props.onChange(chosen === ANY ? "" : chosen)}
    />
  );
}

interface CountProps {
  label: string;
  value: number | undefined;
  /** The count could not be read. */
  failed: boolean;
  /** Colours a count above zero. */
  tone?: Tone;
  selected: boolean;
  onClick: () => void;
}

/** A count that sets its filter. */
export function Count({ value, failed, tone, ...props }: CountProps) {
  if (failed) return <StatTile {...props} value="—" />;
  return <StatTile {...props} value={value ?? "…"} tone={value ? tone : undefined} />;
}
