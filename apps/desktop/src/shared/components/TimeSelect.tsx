/*
 * Splits a time into two selects and puts it together again at each change. It keeps no state, so
 * both halves come from `value`, and `onChange` gets a full time even if only one half was picked:
 * from an empty value, minute "15" gives "09:15" and hour "14" gives "14:00".
 */
import { CustomSelect } from "@quorvex/ui/CustomSelect";
import { useT } from "../i18n/language.tsx";
import { sharedTexts } from "../i18n/translate.ts";

interface TimeSelectProps {
  /** "HH:MM", or empty. */
  value: string;
  onChange: (time: string) => void;
  disabled?: boolean;
}

const steps = (count: number, step: number): string[] =>
  Array.from({ length: count }, (_, index) => String(index * step).padStart(2, "0"));
const toOptions = (values: readonly string[]) => values.map((value) => ({ value, label: value }));

/** An hour and a minute in steps of five. A stored minute between the steps stays selectable. */
export function TimeSelect({ value, onChange, disabled }: TimeSelectProps) {
  const t = useT(sharedTexts);
  const [hour = "", minute = ""] = value.split(":");
  // The set drops a minute that is already a step, and the filter an empty one. Two digits let the
  // text order match the number order: "09:07" offers "05", "07", "10".
  const minutes = [...new Set([...steps(12, 5), minute])].filter(Boolean).toSorted();
  return (
    <div className="grid grid-cols-2 gap-2">
      <CustomSelect
        label={t("common.hour")}
        placeholder="--"
        disabled={disabled}
        options={toOptions(steps(24, 1))}
        value={hour}
        onChange={(next) => onChange(`${next}:${minute || "00"}`)}
      />
      <CustomSelect
        label={t("common.minute")}
        placeholder="--"
        disabled={disabled}
        options={toOptions(minutes)}
        value={minute}
        onChange={(next) => onChange(`${hour || "09"}:${next}`)}
      />
    </div>
  );
}
