import type { EpsPreview } from "@quorvex/contracts/api/eps";
import { Banner } from "@quorvex/ui/Banner";
import { Button } from "@quorvex/ui/Button";
import { Card } from "@quorvex/ui/Card";
import { DataView } from "@quorvex/ui/DataView";
import { DescriptionList } from "@quorvex/ui/DescriptionList";
import { useT } from "../../shared/i18n/language.tsx";
import { epsErrorText, findingText, validationProblem } from "./epsTexts.ts";
import { settleFirst } from "./openDirectors.ts";
import { previewLines, reliefReminder } from "./previewLines.ts";
import { texts } from "./texts.ts";
import type { EpsController } from "./useEps.ts";

type Props = { controller: EpsController; year: number; onMonthChange: (month: number) => void };

/** These ask for a choice that is still to be made. */
const OPEN_CHOICES = ["EPS_EMPTY", "EPS_STATE_AID_MISSING"];

/** Stands inside the EPS form, which its button submits. */
export function EpsPreviewCard({ controller, year, onMonthChange }: Props) {
  const t = useT(texts);
  const { preview, openDirectors, busy } = controller;
  const first = settleFirst(openDirectors, year, t);
  const canCreate = preview.isCurrent && preview.data?.check.ok === true && !busy;
  return (
    <Card
      title={t("eps.preview.title")}
      footer={
        <Button type="submit" variant="primary" disabled={!canCreate}>
          {t("eps.create")}
        </Button>
      }
    >
      {first && <Banner tone="warning">{first}</Banner>}
      <DataView data={preview.data} error={epsErrorText(preview.error, t)} onRetry={preview.reload}>
        {(data) => <Findings preview={data} onMonthChange={onMonthChange} />}
      </DataView>
    </Card>
  );
}

function Findings({
  preview,
  onMonthChange,
}: Pick<Props, "onMonthChange"> & { preview: EpsPreview }) {
  const t = useT(texts);
  const { check, epsValidation } = preview;
  const problem = validationProblem(epsValidation, t);
  const relief = reliefReminder(preview, t);
  return (
    <>
      <DescriptionList items={previewLines(preview, t)} />
      {check.errors.map((error) => (
        <Banner
          key={findingText(error, t)}
          tone={OPEN_CHOICES.includes(error.code) ? "info" : "danger"}
          actions={
            error.openMonth && (
              <Button size="sm" onClick={() => onMonthChange(error.openMonth ?? 0)}>
                {t("eps.actions.useMonth", { n: error.openMonth })}
              </Button>
            )
          }
        >
          {findingText(error, t)}
        </Banner>
      ))}
      {check.warnings.map((warning) => (
        <Banner key={warning.code} tone="warning">
          {findingText(warning, t)}
        </Banner>
      ))}
      {relief && <Banner tone="warning">{relief}</Banner>}
      {epsValidation && (
        <Banner tone={problem ? "danger" : "success"}>{problem || t("eps.hmrcValid")}</Banner>
      )}
    </>
  );
}
