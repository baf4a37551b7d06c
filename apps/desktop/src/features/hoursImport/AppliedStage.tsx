import { Banner } from "@quorvex/ui/Banner";
import { Card } from "@quorvex/ui/Card";
import { DialogCancel } from "@quorvex/ui/Dialog";
import { Table } from "@quorvex/ui/Table";
import { NO_VALUE } from "../../shared/formats/money.ts";
import { useT } from "../../shared/i18n/language.tsx";
import type { AppliedImport } from "./stageTypes.ts";
import { issueText } from "./importTexts.ts";
import { StageForm } from "./StageForm.tsx";
import { texts } from "./texts.ts";

export function AppliedStage({
  applied: { selected, skipped, rateUpdates },
}: {
  applied: AppliedImport;
}) {
  const t = useT(texts);
  return (
    <StageForm isChanged="never" footer={<DialogCancel>{t("common.done")}</DialogCancel>}>
      <Banner
        tone={selected > 0 ? "success" : "warning"}
        title={t("timesheetImport.applied.selected", { count: selected })}
      >
        {rateUpdates.length > 0 &&
          t("timesheetImport.applied.rates", { count: rateUpdates.length })}
      </Banner>
      {skipped.length > 0 && (
        <Card flush title={t("timesheetImport.applied.skipped")}>
          <Table
            label={t("timesheetImport.applied.skipped")}
            rows={skipped}
            rowKey={({ employeeId }) => employeeId}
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
    </StageForm>
  );
}
