import type { StarterSource } from "@quorvex/contracts/employee";
import { toast } from "@quorvex/ui/toast.ts";
import { useState } from "react";
import { useAction } from "../../shared/hooks/useAction.ts";
import { useT } from "../../shared/i18n/language.tsx";
import { type ImportJob, type ImportResult, runBulkImport } from "./core/runBulkImport.ts";
import { texts } from "./texts.ts";

export interface ImportProgress {
  percent: number;
  /** Undefined while the import runs. */
  result?: ImportResult;
  created: {
    /** How many are new without a starter statement, and how many moved from other software. */
    starters: number;
    existing: number;
  };
}

const FIRST_PERCENT = 5;
const STARTED: ImportProgress = {
  percent: FIRST_PERCENT,
  created: { starters: 0, existing: 0 },
};

function createdBy({ prepared }: ImportJob, { rows }: ImportResult): ImportProgress["created"] {
  const created = new Set(rows.flatMap(({ key, status }) => (status === "created" ? key : [])));
  const payloads = prepared.flatMap(({ key, payload }) => (created.has(key) ? payload : []));
  const count = (wanted?: StarterSource) =>
    payloads.filter(({ starter }) => starter?.source === wanted).length;
  return { starters: count(), existing: count("existing") };
}

export function useImportRun(companyId: string, onImported?: (result: ImportResult) => void) {
  const t = useT(texts);
  const [progress, setProgress] = useState(STARTED);

  const { run: start, pending } = useAction(async (job: ImportJob) => {
    const onProgress = (percent: number) =>
      setProgress({ ...STARTED, percent: Math.max(FIRST_PERCENT, percent) });
    const result = await runBulkImport({ ...job, companyId, onProgress });
    setProgress({ percent: 100, result, created: createdBy(job, result) });

    const { success, unknown, failed } = result;
    if (success > 0) toast.success(t("employeeImport.result.successToast", { count: success }));
    // A colleague may have imported the same file, so the list behind the dialog is old.
    const isOld = failed.some(({ code }) => code === "PERSON_ADDED_MEANWHILE");
    if (success + unknown > 0 || isOld) onImported?.(result);
    if (failed.length > 0)
      toast.error(t("employeeImport.result.failedToast", { count: failed.length }));
  });

  return { start, pending, progress };
}
