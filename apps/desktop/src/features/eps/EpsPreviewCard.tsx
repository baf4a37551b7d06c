import type { EpsPreview } from "@quorvex/contracts/api/eps";
import { Banner } from "@quorvex/ui/Banner";
import { Button } from "@quorvex/ui/Button";
import { Card } from "@quorvex/ui/Card";
import { DataView } from "@quorvex/ui/DataView";
import { DescriptionList } from "@quorvex/ui/DescriptionList";
import { useT } from "../../shared/i18n/language.tsx";
import { epsErrorText, findingText, validationProblem } from "./epsTexts.ts";
import { previewLines } from "./previewLines.ts";
import { texts } from "./texts.ts";
import type { EpsController } from "./useEps.ts";

/** Stands inside the EPS form, which its button submits. */
export function EpsPreviewCard({ controller: { preview, busy } }: { controller: EpsController }) {
  const t = useT(texts);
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
      <DataView data={preview.data} error={epsErrorText(preview.error, t)} onRetry={preview.reload}>
        {(data) => <Findings preview={data} />}
      </DataView>
    </Card>
  );
}

function Findings({ preview }: { preview: EpsPreview }) {
  const t = useT(texts);
  const { check, epsValidation } = preview;
  const problem = validationProblem(epsValidation, t);
  return (
    <>
      <DescriptionList items={previewLines(preview, t)} />
      {check.errors.map((error) => (
        <Banner key={error.code} tone={error.code === "EPS_EMPTY" ? "info" : "danger"}>
          {findingText(error, t)}
        </Banner>
      ))}
      {check.warnings.map((warning) => (
        <Banner key={warning.code} tone="warning">
          {findingText(warning, t)}
        </Banner>
      ))}
      {epsValidation && (
        <Banner tone={problem ? "danger" : "success"}>{problem || t("eps.hmrcValid")}</Banner>
      )}
    </>
  );
}
