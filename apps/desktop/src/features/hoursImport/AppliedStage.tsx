import { isLeftOut } from "@quorvex/rules/hoursImport/totals/buildApply";
import { Banner } from "@quorvex/ui/Banner";
import { Card } from "@quorvex/ui/Card";
import { DialogCancel } from "@quorvex/ui/Dialog";
import { Table } from "@quorvex/ui/Table";
import { NO_VALUE } from "../../shared/formats/money.ts";
import { groupBy } from "../../shared/formats/lists.ts";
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
  const { selected, rateUpdates, replaced } = applied;
  // Of people who aren't due now, nothing else in the file matters yet.
  const notDue = new Set(
    applied.skipped.flatMap((one) => (one.code === "OTHER_FREQUENCY" ? one.employeeId : [])),
  );
  // What is wrong in a column stands beside its row below.
  const shown = applied.skipped.filter(
    ({ employeeId, code, params }) =>
      !(file && params["column"]) && (code === "OTHER_FREQUENCY" || !notDue.has(employeeId)),
  );
  // Why somebody isn't paid comes first, and then what else the file has for them.
  const skipped = shown.toSorted(
    (a, b) => a.name.localeCompare(b.name) || Number(isLeftOut(a)) - Number(isLeftOut(b)),
  );
  const people = groupBy(skipped, ({ employeeId }) => employeeId);
  const { unmatched = 0, errors = 0 } = file?.previewed.summary ?? {};
  // Of people with a salary, too, who have no row.
  const hasMore = [applied, ...applied.rows].some(({ leftOut = [] }) => leftOut.length > 0);
  const isComplete =
    selected > 0 && !hasMore && skipped.length + unmatched + errors + replaced.length === 0;
  return (
    <StageForm isChanged="never" footer={<DialogCancel>{t("common.done")}</DialogCancel>}>
      <Banner
        tone={isComplete ? "success" : "warning"}
        title={t("timesheetImport.applied.selected", { count: selected })}
      >
        {rateUpdates.length > 0 &&
          t("timesheetImport.applied.rates", { count: rateUpdates.length })}
        {hasMore && <p>{t("timesheetImport.applied.more")}</p>}
        {replaced.map(({ part, before, now }) => (
          <p key={part + before}>{t(`timesheetImport.replaced.${part}`, { before, now })}</p>
        ))}
      </Banner>
      <OtherSheets file={file?.previewed.uploaded?.import.file} />
      {skipped.length > 0 && (
        <Card flush title={t("timesheetImport.applied.skipped")}>
          <Table
            label={t("timesheetImport.applied.skipped")}
            rows={people}
            rowKey={([employeeId]) => employeeId}
            pageSize={25}
            columns={[
              {
                key: "name",
                header: t("timesheetImport.preview.employee"),
                cell: ([, [first]]) => first?.name || NO_VALUE,
              },
              {
                key: "why",
                header: t("timesheetImport.override.reason"),
                // There are no columns to choose any more, but the file can still be corrected.
                cell: ([, reasons]) =>
                  reasons.map((one) => (
                    <p key={JSON.stringify(one)}>
                      {issueText(t, one, isLeftOut(one) ? "review" : "import")}
                    </p>
                  )),
              },
            ]}
          />
        </Card>
      )}
      {file && <ProblemRows {...file} />}
    </StageForm>
  );
}
