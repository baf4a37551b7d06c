import type { ImportedRow } from "@quorvex/contracts/hoursImport";
import { hoursOf, sumOf } from "../cells/cellValues.ts";

export function hoursIn({ entries }: Pick<ImportedRow, "entries">): number {
  return sumOf(entries, hoursOf);
}
