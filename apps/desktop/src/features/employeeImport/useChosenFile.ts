import { useState } from "react";
import { useT } from "../../shared/i18n/language.tsx";
import type { CountFields } from "./core/headers.ts";
import type { ImportTable } from "./core/table.ts";
import { type FileFormat, formatOf, readFile } from "./readFile.ts";
import { texts } from "./texts.ts";

/**
 * The file step's state. `progress` is set while the file is being read. Without a `wanted` format, every one that can be read is
 * accepted.
 */
export function useChosenFile(
  wanted: FileFormat | undefined,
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
    const format = formatOf(next.name);
    if (format && (!wanted || format === wanted)) setFile(next);
    else if (wanted === "Excel") setError(t("importWizard.invalidExcel"));
    else if (wanted) setError(t("importWizard.invalidFile", { format: wanted }));
    else setError(t("importWizard.invalidAny"));
  }

  async function read(): Promise<void> {
    const format = file && formatOf(file.name);
    if (!format) return;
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
