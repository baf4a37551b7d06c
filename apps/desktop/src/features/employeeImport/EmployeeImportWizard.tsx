import { Button } from "@quorvex/ui/Button";
import { useConfirm } from "@quorvex/ui/ConfirmDialog";
import { toast } from "@quorvex/ui/toast.ts";
import { useState } from "react";
import { useAction } from "../../shared/hooks/useAction.ts";
import { useT } from "../../shared/i18n/language.tsx";
import type { Matches } from "./core/fields.ts";
import { chooseColumn, firstMatches, openColumnMemory } from "./core/columnMemory.ts";
import { hasNames, withOnePayColumn } from "./core/matchedTable.ts";
import type { ImportResult } from "./core/runBulkImport.ts";
import type { ImportTable } from "./core/table.ts";
import { FileStep } from "./FileStep.tsx";
import { MappingStep } from "./MappingStep.tsx";
import { ImportPayrollIdStep } from "./payrollIds/ImportPayrollIdStep.tsx";
import { useIdPlan } from "./payrollIds/useIdPlan.ts";
import { PreviewStep } from "./PreviewStep.tsx";
import { ResultStep } from "./ResultStep.tsx";
import { texts } from "./texts.ts";
import { useChosenFile } from "./useChosenFile.ts";
import { useImportRun } from "./useImportRun.ts";
import { useSettled } from "./useSettled.ts";
import { type Step, STEPS, WizardFrame } from "./WizardFrame.tsx";

interface Props {
  companyId: string;
  /** Runs when the company has new employees, or may have. */
  onImported?: (result: ImportResult) => void;
  onClose: () => void;
}

export function EmployeeImportWizard({ companyId, onImported, onClose }: Props) {
  const t = useT(texts);
  const [step, setStep] = useState<Step>("file");
  const [table, setTable] = useState<ImportTable>({ headers: [], rows: [] });
  const [matches, setMatches] = useState<Matches>({});
  const ids = useIdPlan(companyId);
  const confirm = useConfirm();
  const checkedIds = useSettled(ids, !ids.isChecking);
  const run = useImportRun(companyId, onImported);
  const chosen = useChosenFile(undefined, (read) => {
    setTable(read);
    openColumnMemory(companyId);
    setMatches(firstMatches(read, (key) => t(`employeeImport.fields.${key}`)));
    setStep("preview");
  });

  function finishMapping(chosenMatches: Matches) {
    setMatches(chosenMatches);
    ids.begin({ ...table, matches: withOnePayColumn(chosenMatches) });
    setStep("ids");
  }

  const startImport = useAction(async () => {
    const { failure, job: jobOf } = await checkedIds();
    if (failure) return undefined;
    const job = jobOf();
    const refused = job.refusedRows?.length ?? 0;
    if (refused > 0 && job.prepared.length === 0) return toast.error(t("idStep.noneReady"));
    const question = {
      title: t("idStep.without.title", { count: refused }),
      message: t("idStep.without.text"),
      confirmLabel: t("idStep.without.confirm", { count: job.prepared.length }),
    };
    if (refused > 0 && !(await confirm(question))) return undefined;
    run.start(job);
    return setStep("result");
  });

  const next = t("common.next");
  const mainButton = {
    file: { children: next, disabled: !chosen.file, onClick: chosen.read },
    preview: {
      children: next,
      disabled: table.rows.length === 0,
      onClick: () => setStep("mapping"),
    },
    mapping: {
      children: next,
      disabled: !hasNames({ ...table, matches }),
      onClick: () => finishMapping(matches),
    },
    ids: {
      children: t("importWizard.start"),
      disabled: !ids.isReady,
      busy: startImport.pending,
      onClick: startImport.attempt,
    },
    result: { children: t("common.done"), disabled: run.pending, onClick: onClose },
  }[step];
  const previous = step === "result" ? undefined : STEPS[STEPS.indexOf(step) - 1];

  return (
    <WizardFrame
      step={step}
      busy={run.pending || chosen.progress !== undefined}
      next={<Button variant="primary" {...mainButton} />}
      onBack={previous && (() => setStep(previous))}
      onClose={onClose}
    >
      {step === "file" && <FileStep chosen={chosen} />}
      {step === "preview" && <PreviewStep table={table} />}
      {step === "mapping" && <MappingStep table={table} matches={matches} onChange={setMatches} />}
      {step === "ids" && (
        <ImportPayrollIdStep
          ids={ids}
          onIdColumn={(header) => finishMapping(chooseColumn(matches, "payrollId", header))}
        />
      )}
      {step === "result" && (
        <ResultStep
          companyId={companyId}
          run={run.progress}
          refusedFile={ids.refusedFile}
          otherSheets={table.otherSheets}
          changes={ids.changes}
          onClose={onClose}
        />
      )}
    </WizardFrame>
  );
}
