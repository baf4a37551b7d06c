/** Workbooks for tests: real ones, and hostile ones that are put together part by part. */
import * as XLSX from "@e965/xlsx";
import { unzipSync, type Zippable, zipSync } from "fflate";

export function workbook(sheets: Readonly<Record<string, XLSX.WorkSheet | unknown[][]>>): Buffer {
  const book = XLSX.utils.book_new();
  for (const [name, sheet] of Object.entries(sheets)) {
    const content = Array.isArray(sheet) ? XLSX.utils.aoa_to_sheet(sheet, { dense: true }) : sheet;
    XLSX.utils.book_append_sheet(book, content, name);
  }
  // With the table of texts that spreadsheets keep.
  const options = { type: "buffer", bookType: "xlsx", compression: true, bookSST: true } as const;
  return XLSX.write(book, options) as Buffer;
}

/** The same workbook with other parts, or with some of them changed. */
export function withParts(book: Buffer, parts: Zippable): Buffer {
  return Buffer.from(zipSync({ ...unzipSync(book), ...parts }));
}

/** Writes other bytes over a text of the file, from its last occurrence on or from its first. */
export function overwrite(
  file: Buffer,
  text: string | Buffer,
  by: Buffer | string,
  from: "first" | "last",
): Buffer {
  const changed = Buffer.from(file);
  const at = from === "last" ? changed.lastIndexOf(text) : changed.indexOf(text);
  if (at === -1) throw new Error(`not in the file: ${text.toString()}`);
  Buffer.from(by).copy(changed, at);
  return changed;
}
