import { Banner } from "@quorvex/ui/Banner";
import { Button } from "@quorvex/ui/Button";
import { IconTile } from "@quorvex/ui/IconTile";
import { Progress } from "@quorvex/ui/Progress";
import { Spinner } from "@quorvex/ui/Spinner";
import { Check, Download, Info, X } from "lucide-react";
import { Link } from "react-router";
import { useT } from "../../shared/i18n/language.tsx";
import { saveBlob } from "../../shared/saveBlob.ts";
import {
  errorLines,
  importFailText,
  importStatus,
  remarkLines,
  resultsToCsv,
} from "./core/results.ts";
import type { FailedRow, ImportResult } from "./core/runBulkImport.ts";
import type { ImportTable } from "./core/table.ts";
import { OtherSheets } from "./OtherSheets.tsx";
import type { IdPlan } from "./payrollIds/useIdPlan.ts";
import { MOST_LINES_SHOWN, peopleText } from "./peopleText.ts";
import { texts } from "./texts.ts";
import type { ImportProgress } from "./useImportRun.ts";

const LOOKS = {
  success: { icon: Check, tone: "success", title: "done" },
  partial: { icon: Check, tone: "warning", title: "partial" },
  nothing: { icon: Info, tone: "neutral", title: "error" },
  error: { icon: X, tone: "danger", title: "error" },
} as const;

type RefusedFile = (failed: readonly FailedRow[]) => string;

function saveCsv(text: string, name: string) {
  saveBlob(new Blob([text], { type: "text/csv;charset=utf-8" }), name);
}

/** The downloaded result has the others. */
function shortened(lines: readonly string[]): string[] {
  const others = lines.length - MOST_LINES_SHOWN;
  return [...lines.slice(0, MOST_LINES_SHOWN), ...(others > 0 ? [`+${others}…`] : [])];
}

function Lines({ lines }: { lines: readonly string[] }) {
  return (
    <ul className="mt-1 list-disc space-y-1 pl-4">
      {lines.map((line, index) => (
        <li key={index} title={line}>
          {line}
        </li>
      ))}
    </ul>
  );
}

function Failures({ failed, refusedFile }: { failed: FailedRow[]; refusedFile: RefusedFile }) {
  const t = useT(texts);
  return (
    <Banner
      tone="danger"
      title={t("employeeImport.result.failedTitle")}
      actions={
        <Button
          size="sm"
          icon={Download}
          onClick={() => saveCsv(refusedFile(failed), "employees-to-correct.csv")}
        >
          {t("employeeImport.result.downloadRefused")}
        </Button>
      }
    >
      <Lines lines={shortened(failed.map((row) => `${row.name}: ${importFailText(row, t)}`))} />
    </Banner>
  );
}

function Outcome({ result }: { result: ImportResult }) {
  const t = useT(texts);
  const status = importStatus(result);
  const { icon, tone, title } = LOOKS[status];
  const { success, total, rows } = result;
  const skipped = (["ALREADY_HERE", "HAS_LEFT", "UNTICKED"] as const).map((code) => {
    const count = rows.filter((row) => row.code === code).length;
    return count > 0 && t(`employeeImport.result.skipped.${code}`, { count });
  });

  return (
    <div className="flex flex-wrap items-center gap-4">
      <IconTile icon={icon} tone={tone} />
      <div className="grow" aria-live="polite">
        <h3 className="text-lg font-semibold">{t(`employeeImport.result.${title}`)}</h3>
        <p className="text-muted">
          {status === "nothing"
            ? t("employeeImport.result.nothing")
            : t("employeeImport.result.summary", { success, total })}{" "}
          {skipped.filter(Boolean).join(" ")}
        </p>
      </div>
      {rows.length > 0 && (
        <Button
          icon={Download}
          onClick={() => saveCsv(resultsToCsv(rows, t.language), "payroll-ids-import.csv")}
        >
          {t("employeeImport.result.download")}
        </Button>
      )}
    </div>
  );
}

interface Props {
  companyId: string;
  run: ImportProgress;
  refusedFile: RefusedFile;
  otherSheets: ImportTable["otherSheets"];
  changes: Pick<IdPlan["changes"], "unusedPay" | "outside" | "withoutDays">;
  onClose: () => void;
}

export function ResultStep({ companyId, run, refusedFile, otherSheets, changes, onClose }: Props) {
  const t = useT(texts);
  const { percent, result, created } = run;
  const { unusedPay, outside } = changes;
  if (!result) {
    return (
      <div className="mx-auto flex w-full max-w-sm items-center gap-4 py-12">
        <Spinner />
        <div className="grow">
          <Progress
            label={t("employeeImport.result.processing")}
            value={percent}
            detail={`${percent}%`}
          />
        </div>
      </div>
    );
  }
  const added = new Set(result.rows.map(({ key, status }) => status === "created" && key));
  const withoutDays = changes.withoutDays.filter(({ index }) => added.has(index));
  const ofAdded = [
    created.starters > 0 && t("employeeImport.result.toDoStarters", { count: created.starters }),
    created.existing > 0 && t("employeeImport.result.toDoExisting", { count: created.existing }),
    // The check says it above the list, out of sight of whoever chooses an hours band there.
    withoutDays.length > 0 &&
      t("idStep.changes.fullWeekHoliday", { people: peopleText(withoutDays, t) }),
    unusedPay.length > 0 && t("idStep.changes.unusedPay", { columns: unusedPay.join(", ") }),
    outside.length > 0 && t("idStep.changes.outside", { texts: outside.join("”, “") }),
  ].filter((text) => typeof text === "string");
  const toDo = [
    ...shortened(errorLines(result.rows, t)),
    ...(result.success > 0 ? ofAdded : []),
    ...shortened(remarkLines(result.rows, t)),
  ];
  const employeesLink = (
    <Link className="link" to={`/employees/${companyId}`} onClick={onClose}>
      {t("employeeImport.result.openEmployees")}
    </Link>
  );
  return (
    <>
      <Outcome result={result} />
      {importStatus(result) === "nothing" && (
        <Banner actions={employeesLink}>{t("employeeImport.result.unchanged")}</Banner>
      )}
      <OtherSheets sheets={otherSheets} />
      {result.unknown > 0 && (
        <Banner
          tone="warning"
          actions={employeesLink}
          title={t("employeeImport.result.unknownTitle", { count: result.unknown })}
        >
          {t("employeeImport.result.unknownText")}
        </Banner>
      )}
      {result.failed.length > 0 && <Failures failed={result.failed} refusedFile={refusedFile} />}
      {toDo.length > 0 && (
        <Banner tone="info" title={t("employeeImport.result.toDo")} actions={employeesLink}>
          <Lines lines={toDo} />
        </Banner>
      )}
    </>
  );
}
