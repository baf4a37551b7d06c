import { Banner } from "@quorvex/ui/Banner";
import { Button } from "@quorvex/ui/Button";
import { Checkbox } from "@quorvex/ui/Checkbox";
import { RadioGroup } from "@quorvex/ui/RadioGroup";
import { useState } from "react";
import { serverErrorText } from "../../../shared/api/serverErrorText.ts";
import { useT } from "../../../shared/i18n/language.tsx";
import { texts } from "../texts.ts";
import { NumberingChoice } from "./NumberingChoice.tsx";
import { PlanTable } from "./PlanTable.tsx";
import type { PlannedRow } from "./idPlan.ts";
import type { IdPlan, Origin } from "./useIdPlan.ts";

const ORIGINS: Origin[] = ["new", "existing", "mixed"];

/** Excel stores nearly all IDs as numbers. Counting that remark would hide the rows with a real problem. */
function needsALook(numericRemark: string) {
  return ({ issues, warnings, fields }: PlannedRow) =>
    issues.length + fields.length > 0 || warnings.some((warning) => warning !== numericRemark);
}

export function ImportPayrollIdStep({ ids }: { ids: IdPlan }) {
  const t = useT(texts);
  const [onlyToMend, setOnlyToMend] = useState(false);
  const { plan, refusedCount, failure } = ids;
  const withoutId = plan.filter((row) => !row.fileId && !row.existing && !row.leftOut).length;
  const toMend = plan.filter(needsALook(t("idStep.warnings.numeric")));
  const warned = toMend.length - refusedCount;
  const numericIds = plan.filter((row) => row.existing && row.numericCell && !row.leftOut).length;

  return (
    <>
      <RadioGroup
        layout="cards"
        label={t("idStep.origin.label")}
        options={ORIGINS.map((value) => ({
          value,
          label: t(`idStep.origin.${value}`),
          description: t(`idStep.origin.${value}Text`),
        }))}
        value={ids.origin}
        onChange={ids.setOrigin}
      />
      {ids.origin && withoutId > 0 && (
        <NumberingChoice numbering={ids.numbering} count={withoutId} />
      )}
      {failure && (
        <Banner
          tone="warning"
          title={t("idStep.checkFailed")}
          actions={
            <Button size="sm" onClick={ids.retry}>
              {t("common.retry")}
            </Button>
          }
        >
          {serverErrorText(failure, t)}
        </Banner>
      )}
      {ids.origin && toMend.length > 0 && (
        <Banner
          tone={refusedCount > 0 ? "danger" : "warning"}
          actions={
            <Checkbox
              label={t("idStep.onlyToMend")}
              checked={onlyToMend}
              onChange={setOnlyToMend}
            />
          }
        >
          {refusedCount > 0
            ? t("idStep.refusedCount", { count: refusedCount })
            : t("idStep.warningCount", { count: toMend.length })}
          {refusedCount > 0 && warned > 0 && ` ${t("idStep.moreWarnings", { count: warned })}`}
        </Banner>
      )}
      {numericIds > 0 && (
        <Banner tone="warning">{t("idStep.numericIds", { count: numericIds })}</Banner>
      )}
      {ids.origin && <PlanTable ids={ids} rows={onlyToMend && toMend.length > 0 ? toMend : plan} />}
    </>
  );
}
