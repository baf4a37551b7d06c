import { createHash } from "node:crypto";
import type { ImportCells } from "@quorvex/contracts/hoursImport";
import { headerFingerprint } from "@quorvex/rules/hoursImport/cells/headers";

export function headersOf(cells: ImportCells): string[] {
  return cells.map((cell) => String(cell ?? ""));
}

/** Files of one layout have one signature, by which a saved mapping is found again. */
export function headerSignature(headers: readonly string[]): string {
  return createHash("sha256").update(headerFingerprint(headers)).digest("hex");
}
