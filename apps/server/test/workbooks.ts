/** Workbook fixtures: valid ones, and malicious ones built by editing the zip's entries. */
import * as XLSX from "@e965/xlsx";
import { unzipSync, type Zippable, zipSync } from "fflate";

export function workbook(
  sheets: Readonly<Record<string, XLSX.WorkSheet | unknown[][]>>,
  hidden: readonly string[] = [],
): Buffer {
  const book = XLSX.utils.book_new();
  for (const [name, sheet] of Object.entries(sheets)) {
    const content = Array.isArray(sheet) ? XLSX.utils.aoa_to_sheet(sheet, { dense: true }) : sheet;
    XLSX.utils.book_append_sheet(book, content, name);
  }
  const Sheets = book.SheetNames.map(
    (name) => ({ name, Hidden: hidden.includes(name) ? 1 : 0 }) as const,
  );
  book.Workbook = { Sheets };
  // `bookSST` writes a shared strings table, as spreadsheet programs do.
  const options = { type: "buffer", bookType: "xlsx", compression: true, bookSST: true } as const;
  return XLSX.write(book, options) as Buffer;
}

/** A sheet with merged cells, such as "A2:A5". */
export function mergedSheet(rows: unknown[][], merged: readonly string[]): XLSX.WorkSheet {
  const sheet = XLSX.utils.aoa_to_sheet(rows, { dense: true });
  sheet["!merges"] = merged.map((range) => XLSX.utils.decode_range(range));
  return sheet;
}

/** A copy of the workbook with these zip entries added or replaced. */
export function withParts(book: Buffer, parts: Zippable): Buffer {
  return Buffer.from(zipSync({ ...unzipSync(book), ...parts }));
}

/** A copy of `file` with `by` written over it, starting at the first or last occurrence of `text`. */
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
