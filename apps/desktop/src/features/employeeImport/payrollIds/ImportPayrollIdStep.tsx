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
import type { IdPlan, Origin } from "./useIdPlan.ts";

const ORIGINS: Origin[] = ["new", "existing", "mixed"];

export function ImportPayrollIdStep({ ids }: { ids: IdPlan }) {
  const t = useT(texts);
  const [onlyIssues, setOnlyIssues] = useState(false);
  const { plan, issueCount, failure } = ids;
  const withoutId = plan.filter(({ id, existing, skipped }) => !id && !existing && !skipped).length;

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
      {issueCount > 0 && (
        <Banner
          tone="danger"
          actions={
            <Checkbox
              label={t("idStep.onlyIssues")}
              checked={onlyIssues}
              onChange={setOnlyIssues}
            />
          }
        >
          {t("idStep.issueCount", { count: issueCount })}
        </Banner>
      )}
      {ids.origin && (
        <PlanTable
          ids={ids}
          rows={
            onlyIssues && issueCount > 0 ? plan.filter(({ issues }) => issues.length > 0) : plan
          }
        />
      )}
    </>
  );
}
