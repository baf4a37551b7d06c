import { Button } from "@quorvex/ui/Button";
import { useState } from "react";
import { useT } from "../../shared/i18n/language.tsx";
import type { Matches } from "./core/fields.ts";
import { autoMatchHeaders } from "./core/headers.ts";
import { buildImportRows, type ImportRow } from "./core/importRows.ts";
import type { ImportResult } from "./core/runBulkImport.ts";
import type { ImportTable } from "./core/table.ts";
import { FileStep } from "./FileStep.tsx";
import { MappingStep } from "./MappingStep.tsx";
import { ImportPayrollIdStep } from "./payrollIds/ImportPayrollIdStep.tsx";
import { useIdPlan } from "./payrollIds/useIdPlan.ts";
import { PreviewStep } from "./PreviewStep.tsx";
import type { FileFormat } from "./readFile.ts";
import { ResultStep } from "./ResultStep.tsx";
import { texts } from "./texts.ts";
import { useChosenFile } from "./useChosenFile.ts";
import { useImportRun } from "./useImportRun.ts";
import { type Step, STEPS, WizardFrame } from "./WizardFrame.tsx";

interface Props {
  companyId: string;
  /** Runs when at least one employee was created, or may have been. */
  onImported?: (result: ImportResult) => void;
  onClose: () => void;
}

export function EmployeeImportWizard({
  format,
  companyId,
  onImported,
  onClose,
}: Props & { format: FileFormat }) {
  const t = useT(texts);
  const [step, setStep] = useState<Step>("file");
  const [table, setTable] = useState<ImportTable>({ headers: [], rows: [] });
  const [matches, setMatches] = useState<Matches>({});
  const [rows, setRows] = useState<ImportRow[]>([]);
  const ids = useIdPlan(companyId, rows);
  const run = useImportRun(companyId, onImported);
  const chosen = useChosenFile(format, (read) => {
    setTable(read);
    setMatches(autoMatchHeaders(read.headers, (key) => t(`employeeImport.fields.${key}`)));
    setStep("preview");
  });

  function finishMapping() {
    setRows(buildImportRows({ ...table, matches, companyId, idColumn: matches.payrollId }));
    ids.restart();
    setStep("ids");
  }

  function startImport() {
    run.start(ids.job());
    setStep("result");
  }

  const next = t("common.next");
  const mainButton = {
    file: { children: next, disabled: !chosen.file, onClick: chosen.read },
    preview: {
      children: next,
      disabled: table.rows.length === 0,
      onClick: () => setStep("mapping"),
    },
    mapping: { children: next, onClick: finishMapping },
    ids: {
      children: t("importWizard.start"),
      disabled: !ids.canImport,
      busy: ids.isChecking,
      onClick: startImport,
    },
    result: { children: t("common.done"), disabled: run.pending, onClick: onClose },
  }[step];
  const previous = step === "result" ? undefined : STEPS[STEPS.indexOf(step) - 1];

  return (
    <WizardFrame
      format={format}
      step={step}
      busy={run.pending || chosen.progress !== undefined}
      next={<Button variant="primary" {...mainButton} />}
      onBack={previous && (() => setStep(previous))}
      onClose={onClose}
    >
      {step === "file" && <FileStep format={format} chosen={chosen} />}
      {step === "preview" && <PreviewStep table={table} />}
      {step === "mapping" && <MappingStep table={table} matches={matches} onChange={setMatches} />}
      {step === "ids" && <ImportPayrollIdStep ids={ids} />}
      {step === "result" && (
        <ResultStep companyId={companyId} run={run.progress} onClose={onClose} />
      )}
    </WizardFrame>
  );
}
