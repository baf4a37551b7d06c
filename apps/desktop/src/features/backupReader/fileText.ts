/*
 * Puts the outcome of a file's analysis into words: a failure, or one line that depends on the
 * kind of preview. Failures are told apart by comparing the error text with the processor's own
 * constant.
 */
import { formatFileSize } from "../../shared/formats/numbers.ts";
import { type Analysis, MAX_FILE_BYTES, TOO_LARGE } from "./reader/pbuProcessor.ts";
import type { T } from "./texts.ts";

export const SIZE_LIMIT = formatFileSize(MAX_FILE_BYTES);

export function failureText(error: string, t: T): string {
  return error === TOO_LARGE
    ? t("backup.tooLarge", { limit: SIZE_LIMIT })
    : t("backup.failed", { error });
}

/** One line about a listed file. */
export function previewLine(analysis: Analysis, t: T): string {
  if (!analysis.success) return failureText(analysis.error, t);
  const { preview } = analysis;
  if (preview.type === "binary") return preview.asciiPreview;
  if (preview.type === "json") return preview.sample;
  // A GZIP has no entries, so its line is just "GZIP"; a ZIP might give "ZIP · a.txt · b.txt".
  if (preview.type === "compressed") return [preview.container, ...preview.entries].join(" · ");
  if (preview.type === "xml") {
    return t("backup.xmlPreview", { root: preview.rootElement, children: preview.childCount });
  }
  // Only the workbook preview is left here, and it carries an error when the workbook couldn't be
  // read.
  if (preview.error !== undefined) return failureText(preview.error, t);
  const { sheetNames, rowCount: rows, colCount: columns } = preview;
  return t("backup.excelPreview", { sheets: sheetNames.join(", "), rows, columns });
}
