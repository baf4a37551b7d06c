import { useState } from "react";
import { useT } from "../../shared/i18n/language.tsx";
import type { CountFields } from "./core/headers.ts";
import type { ImportTable } from "./core/table.ts";
import { type FileFormat, hasExtensionOf, readFile } from "./readFile.ts";
import { texts } from "./texts.ts";

/** The file step's state. `progress` is set while the file is being read. */
export function useChosenFile(
  format: FileFormat,
  onRead: (table: ImportTable) => void,
  fieldsIn?: CountFields,
) {
  const t = useT(texts);
  const [file, setFile] = useState<File>();
  const [error, setError] = useState("");
  const [progress, setProgress] = useState<number>();

  function choose(next: File | undefined): void {
    setError("");
    if (!next) return;
    if (hasExtensionOf(format, next.name)) setFile(next);
    else if (format === "Excel") setError(t("importWizard.invalidExcel"));
    else setError(t("importWizard.invalidFile", { format }));
  }

  async function read(): Promise<void> {
    if (!file) return;
    setError("");
    try {
      onRead(await readFile(format, file, setProgress, fieldsIn));
    } catch {
      setError(t("importWizard.readError", { format }));
    }
    setProgress(undefined);
  }

  return { file, error, progress, choose, read };
}

export type ChosenFile = ReturnType<typeof useChosenFile>;
