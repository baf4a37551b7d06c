import { Checkbox } from "@quorvex/ui/Checkbox";
import { RadioGroup } from "@quorvex/ui/RadioGroup";
import { useT } from "../../../shared/i18n/language.tsx";
import { NumberingFields } from "../../companySettings/NumberingFields.tsx";
import { texts } from "../texts.ts";
import type { IdPlan, MissingIds } from "./useIdPlan.ts";

const CHOICES: MissingIds[] = ["company", "own", "empty"];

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
        <NumberingFields
          value={settings}
          onChange={numbering.setOwnSettings}
          disabled={false}
          prefixFromName={numbering.prefixFromName}
        />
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
