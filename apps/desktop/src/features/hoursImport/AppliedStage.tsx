import { Banner } from "@quorvex/ui/Banner";
import { Card } from "@quorvex/ui/Card";
import { DialogCancel } from "@quorvex/ui/Dialog";
import { Table } from "@quorvex/ui/Table";
import { NO_VALUE } from "../../shared/formats/money.ts";
import { useT } from "../../shared/i18n/language.tsx";
import type { AppliedImport, PreviewedImport } from "./stageTypes.ts";
import { issueText } from "./importTexts.ts";
import { OtherSheets } from "./OtherSheets.tsx";
import { ProblemRows } from "./PreviewTables.tsx";
import { StageForm } from "./StageForm.tsx";
import { texts } from "./texts.ts";

interface Props {
  applied: AppliedImport;
  /** Absent for hours from the phone app, which have no rows. */
  file?: { companyId: string; previewed: PreviewedImport };
}

export function AppliedStage({ applied, file }: Props) {
  const t = useT(texts);
  const { selected, skipped, rateUpdates, replaced } = applied;
  const { unmatched = 0, errors = 0 } = file?.previewed.summary ?? {};
  const isComplete = selected > 0 && skipped.length + unmatched + errors + replaced.length === 0;
  return (
    <StageForm isChanged="never" footer={<DialogCancel>{t("common.done")}</DialogCancel>}>
      <Banner
        tone={isComplete ? "success" : "warning"}
        title={t("timesheetImport.applied.selected", { count: selected })}
      >
        {rateUpdates.length > 0 &&
          t("timesheetImport.applied.rates", { count: rateUpdates.length })}
        {replaced.map(({ before, now }) => (
          <p key={before}>{t("timesheetImport.replaced", { before, now })}</p>
        ))}
      </Banner>
      <OtherSheets file={file?.previewed.uploaded?.import.file} />
      {skipped.length > 0 && (
        <Card flush title={t("timesheetImport.applied.skipped")}>
          <Table
            label={t("timesheetImport.applied.skipped")}
            rows={skipped}
            rowKey={({ employeeId, code, params }) => JSON.stringify([employeeId, code, params])}
            pageSize={25}
            columns={[
              {
                key: "name",
                header: t("timesheetImport.preview.employee"),
                cell: ({ name }) => name || NO_VALUE,
              },
              {
                key: "why",
                header: t("timesheetImport.override.reason"),
                cell: (reason) => issueText(t, reason),
              },
            ]}
          />
        </Card>
      )}
      {file && <ProblemRows {...file} />}
    </StageForm>
  );
}
