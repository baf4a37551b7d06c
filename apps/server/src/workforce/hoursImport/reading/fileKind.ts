/** Detects the file type. The extension and the magic bytes must agree. */
import { beginsWith, UTF_16_BE, UTF_16_LE } from "@quorvex/rules/hoursImport/cells/decodeText";
import { TimesheetError } from "../refusals.ts";

export type FileKind = "csv" | "json" | "xlsx";

const EXTENSION = /\.([a-z\d]{1,5})$/iu;
/** An old .xls, or an .xlsx with a password. */
const OLE = [0xd0, 0xcf, 0x11, 0xe0, 0xa1, 0xb1, 0x1a, 0xe1];
const ZIP = [0x50, 0x4b, 0x03, 0x04];

const KIND_OF: ReadonlyMap<string, FileKind> = new Map([
  ["csv", "csv"],
  ["txt", "csv"],
  ["tsv", "csv"],
  ["json", "json"],
  ["xlsx", "xlsx"],
]);

export function sniff(bytes: Uint8Array, name: string): FileKind {
  const ext = EXTENSION.exec(name)?.[1]?.toLowerCase() ?? "";
  if (beginsWith(bytes, OLE)) {
    throw new TimesheetError(ext === "xlsx" ? "TIMESHEET_ENCRYPTED" : "TIMESHEET_TYPE", { ext });
  }
  const kind = KIND_OF.get(ext);
  const isZip = beginsWith(bytes, ZIP);
  const isUtf16 = beginsWith(bytes, UTF_16_LE) || beginsWith(bytes, UTF_16_BE);
  const isText = !isZip && (isUtf16 || !bytes.includes(0));
  if (kind && (kind === "xlsx" ? isZip : isText)) return kind;
  throw new TimesheetError("TIMESHEET_TYPE", { ext });
}
