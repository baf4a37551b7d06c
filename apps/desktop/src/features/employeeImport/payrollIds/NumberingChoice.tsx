import type { NumberingFormat, NumberingSettings } from "@quorvex/contracts/payrollIds";
import { Checkbox } from "@quorvex/ui/Checkbox";
import { CustomSelect } from "@quorvex/ui/CustomSelect";
import { FormGrid } from "@quorvex/ui/Form";
import { RadioGroup } from "@quorvex/ui/RadioGroup";
import { TextInput } from "@quorvex/ui/TextInput";
import { useT } from "../../../shared/i18n/language.tsx";
import { texts } from "../texts.ts";
import type { IdPlan, MissingIds } from "./useIdPlan.ts";

const CHOICES: MissingIds[] = ["company", "own", "empty"];
const FORMATS: NumberingFormat[] = ["detected", "numbers", "initials", "custom"];
const SEPARATORS = ["-", "/", "."];

const asOptions = (values: string[]) => values.map((value) => ({ value, label: value }));

/** What happens to new employees whose row has no payroll ID. */
export function NumberingChoice({
  numbering,
  count,
}: {
  numbering: IdPlan["numbering"];
  count: number;
}) {
  const t = useT(texts);
  const { missing, settings } = numbering;
  return (
    <>
      <RadioGroup
        layout="row"
        label={t("idStep.missing.label", { count })}
        options={CHOICES.map((value) => ({ value, label: t(`idStep.missing.${value}`) }))}
        value={missing}
        onChange={numbering.setMissing}
      />
      {missing === "own" && settings && (
        <OwnNumbering settings={settings} onChange={numbering.setOwnSettings} />
      )}
      {numbering.canSave && (
        <Checkbox
          label={t("idStep.own.save")}
          checked={numbering.saveOwn}
          onChange={numbering.setSaveOwn}
        />
      )}
    </>
  );
}

interface OwnProps {
  settings: NumberingSettings;
  onChange: (settings: NumberingSettings) => void;
}

function OwnNumbering({ settings, onChange }: OwnProps) {
  const t = useT(texts);
  const { format } = settings;
  const change = (part: Partial<NumberingSettings>) => onChange({ ...settings, ...part });
  return (
    <FormGrid columns={4}>
      <CustomSelect
        label={t("idStep.own.format")}
        options={FORMATS.map((value) => ({ value, label: t(`idStep.own.formats.${value}`) }))}
        value={format}
        onChange={(chosen) =>
          // The server refuses a custom format without a prefix.
          change({
            format: chosen,
            prefix: chosen === "custom" ? settings.prefix || "E" : settings.prefix,
          })
        }
      />
      {format === "custom" && (
        <TextInput
          label={t("idStep.own.prefix")}
          value={settings.prefix}
          onChange={(prefix) => change({ prefix })}
        />
      )}
      {format === "initials" && (
        <CustomSelect
          label={t("idStep.own.letters")}
          options={asOptions(["2", "3"])}
          value={String(settings.letters)}
          onChange={(letters) => change({ letters: letters === "2" ? 2 : 3 })}
        />
      )}
      {(format === "custom" || format === "initials") && (
        <CustomSelect
          label={t("idStep.own.separator")}
          options={[{ value: "none", label: t("common.none") }, ...asOptions(SEPARATORS)]}
          value={settings.separator || "none"}
          onChange={(separator) => change({ separator: separator === "none" ? "" : separator })}
        />
      )}
      <CustomSelect
        label={t("idStep.own.digits")}
        options={asOptions(["1", "2", "3", "4"])}
        value={String(settings.digits)}
        onChange={(digits) => change({ digits: Number(digits) })}
      />
    </FormGrid>
  );
}
