/*
 * Draws the inputs for payroll ID numbering, for a company's own settings as well as for the
 * account's defaults. It keeps no state: the caller passes the settings in, and an edit hands back
 * a complete new object through onChange. The chosen format decides which inputs appear, and
 * prefixFromName tells whether a prefix can be set at all.
 */
import type { NumberingPreview, NumberingSettings } from "@quorvex/contracts/payrollIds";
import { DIGIT_COUNTS, FORMATS, SEPARATORS } from "@quorvex/rules/employment/numberingChoices";
import { Checkbox } from "@quorvex/ui/Checkbox";
import { CustomSelect } from "@quorvex/ui/CustomSelect";
import { TextInput } from "@quorvex/ui/TextInput";
import { useT } from "../../shared/i18n/language.tsx";
import { texts } from "./texts.ts";

type Props = {
  value: NumberingSettings;
  onChange: (settings: NumberingSettings) => void;
  disabled: boolean;
  /** Given for a company. An account's defaults have no prefix and no custom format. */
  prefixFromName?: NumberingPreview["prefixFromName"];
};

/**
 * The stored settings use "" for no separator, while the select uses this value for that option.
 * It is translated on the way in and back to "" on the way out, so "none" must not reach the
 * settings.
 */
const NO_SEPARATOR = "none";

const numberOptions = (numbers: readonly number[]) =>
  numbers.map((number) => ({ value: String(number), label: String(number) }));

export function NumberingFields({ value, onChange, disabled, prefixFromName }: Props) {
  const t = useT(texts);
  // Lays the edited fields over the current settings, so fields whose inputs are hidden keep their
  // values unless the patch names them.
  const change = (patch: Partial<NumberingSettings>) => onChange({ ...value, ...patch });
  const { format } = value;
  // Both formats take a separator, but the prefix input also needs prefixFromName. In the
  // account's defaults, "initials" therefore shows letters, separator and digits without a prefix.
  const hasPrefix = format === "initials" || format === "custom";
  // The comparison binds tighter than ??, so this reads as prefixFromName ?? (one !== "custom").
  // An object is truthy and lets all formats through; without it, "custom" is filtered out.
  const formats = FORMATS.filter((one) => prefixFromName ?? one !== "custom").map((one) => ({
    value: one,
    label: t(`numbering.formats.${one}`),
  }));
  const separators = SEPARATORS.map((one) => ({
    value: one || NO_SEPARATOR,
    label: one || t("numbering.separators.none"),
  }));

  // Changing the format or the number of letters also empties the prefix, because a typed one
  // belonged to the former choice. With "initials" the placeholder then shows the prefix derived
  // from the name for that number of letters. Under "detected" the inputs for the parts of an ID
  // are hidden altogether.
  return (
    <>
      <Checkbox
        label={t("numbering.auto")}
        hint={t("numbering.autoHint")}
        checked={value.auto}
        disabled={disabled}
        onChange={(auto) => change({ auto })}
      />
      <CustomSelect
        label={t("numbering.format")}
        className="max-w-sm"
        options={formats}
        value={format}
        disabled={disabled}
        onChange={(chosen) => change({ format: chosen, prefix: "" })}
      />
      {format !== "detected" && (
        <div className="flex flex-wrap gap-4 *:w-32">
          {format === "initials" && (
            <CustomSelect
              label={t("numbering.letters")}
              options={numberOptions([2, 3])}
              value={String(value.letters)}
              disabled={disabled}
              onChange={(letters) => change({ letters: letters === "2" ? 2 : 3, prefix: "" })}
            />
          )}
          {hasPrefix && prefixFromName && (
            <TextInput
              label={t("numbering.prefix")}
              maxLength={10}
              placeholder={format === "initials" ? prefixFromName[value.letters] : ""}
              value={value.prefix}
              disabled={disabled}
              onChange={(prefix) => change({ prefix })}
            />
          )}
          {hasPrefix && (
            <CustomSelect
              label={t("numbering.separator")}
              options={separators}
              value={value.separator || NO_SEPARATOR}
              disabled={disabled}
              onChange={(chosen) => change({ separator: chosen === NO_SEPARATOR ? "" : chosen })}
            />
          )}
          <CustomSelect
            label={t("numbering.digits")}
            options={numberOptions(DIGIT_COUNTS)}
            value={String(value.digits)}
            disabled={disabled}
            onChange={(digits) => change({ digits: Number(digits) })}
          />
        </div>
      )}
    </>
  );
}
