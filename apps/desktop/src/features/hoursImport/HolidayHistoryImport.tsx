import type { HistoryImport } from "@quorvex/contracts/holiday";
import { Banner } from "@quorvex/ui/Banner";
import { Button } from "@quorvex/ui/Button";
import { Disclosure } from "@quorvex/ui/Disclosure";
import { FileDrop } from "@quorvex/ui/FileDrop";
import { Progress } from "@quorvex/ui/Progress";
import { useState } from "react";
import { holidayAPI } from "../../shared/api/services/hours.ts";
import { useAction } from "../../shared/hooks/useAction.ts";
import { useT } from "../../shared/i18n/language.tsx";
import { saveBlob } from "../../shared/saveBlob.ts";
import { dataOf } from "../../shared/state/lists.ts";
import { texts } from "./texts.ts";

const MAX_BYTES = 2 * 1024 * 1024;
const TEMPLATE = `Payroll ID,NINO,Week starting,Hours,Pay,Commission and overtime,Excluded
1001,,2026-09-06,37.5,476.63,0,
1001,,2026-08-30,0,0,0,sick
`;

type Outcome =
  | { status: "tooLarge" }
  | { status: "checked"; fileName: string; csv: string; check: HistoryImport }
  | { status: "saved"; result: HistoryImport };

function RowProblems({ check }: { check: HistoryImport }) {
  const t = useT(texts);
  return (
    <Banner tone="danger" title={t("timesheetImport.history.hasErrors", { n: check.errorCount })}>
      <ul>
        {check.errors.map(({ line, code }) => (
          <li key={line}>
            {t("timesheetImport.history.line", { line })}:{" "}
            {t(`timesheetImport.history.rowErrors.${code}`)}
          </li>
        ))}
      </ul>
    </Banner>
  );
}

/** The weekly pay of the previous payroll software, for the 52-week holiday rate. A file is saved whole or not at all. */
export function HolidayHistoryImport({ companyId }: { companyId: string }) {
  const t = useT(texts);
  const [outcome, setOutcome] = useState<Outcome | null>(null);
  const send = (csv: string, apply: boolean) =>
    dataOf(holidayAPI.importHistory(companyId, { csv, apply }));
  const request = useAction(async (step: () => Promise<Outcome>) => setOutcome(await step()), {
    onError: "inline",
  });

  async function checkFile(file: File): Promise<Outcome> {
    setOutcome(null);
    if (file.size > MAX_BYTES) return { status: "tooLarge" };
    const csv = await file.text();
    return { status: "checked", fileName: file.name, csv, check: await send(csv, false) };
  }

  const code =
    outcome?.status === "tooLarge"
      ? "HOLIDAY_HISTORY_TOO_LARGE"
      : request.error && (request.error.code ?? "generic");
  return (
    <Disclosure title={t("timesheetImport.history.title")}>
      <p className="text-sm text-muted">
        {t("timesheetImport.history.description")}{" "}
        <Button
          size="sm"
          variant="link"
          onClick={() =>
            saveBlob(
              new Blob([TEMPLATE], { type: "text/csv;charset=utf-8" }),
              "previous-52-weeks-template.csv",
            )
          }
        >
          {t("timesheetImport.history.template")}
        </Button>
      </p>
      {request.pending ? (
        <Progress label={t("common.loading")} value={null} />
      ) : (
        <FileDrop
          label={t("timesheetImport.history.label")}
          accept=".csv,.txt"
          onFiles={([file]) => file && request.run(() => checkFile(file))}
        >
          {t("timesheetImport.history.types")}
        </FileDrop>
      )}
      {code && (
        <Banner tone="danger">
          {t.find(`timesheetImport.history.errors.${code}`) ??
            t("timesheetImport.history.errors.generic")}
        </Banner>
      )}
      {outcome?.status === "checked" && (
        <>
          <p className="flex flex-wrap items-center gap-3 text-sm">
            <span className="font-semibold">{outcome.fileName}</span>
            {t("timesheetImport.history.counts", {
              weeks: outcome.check.weeks,
              employees: outcome.check.employees,
            })}
            {outcome.check.errorCount === 0 && outcome.check.weeks > 0 && (
              <Button
                size="sm"
                variant="primary"
                onClick={() =>
                  request.attempt(async () => ({
                    status: "saved",
                    result: await send(outcome.csv, true),
                  }))
                }
              >
                {t("timesheetImport.history.save", { n: outcome.check.weeks })}
              </Button>
            )}
          </p>
          {outcome.check.errorCount > 0 && <RowProblems check={outcome.check} />}
        </>
      )}
      {outcome?.status === "saved" && (
        <Banner tone="success">
          {t("timesheetImport.history.saved", {
            weeks: outcome.result.saved,
            employees: outcome.result.employees,
          })}
        </Banner>
      )}
    </Disclosure>
  );
}
