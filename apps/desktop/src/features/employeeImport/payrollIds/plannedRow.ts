/** A person of the file as the import plans to store them. */
import type { BulkCheck } from "@quorvex/contracts/payrollIds";
import type { FieldKey } from "../core/fields.ts";
import type { ImportRow } from "../core/importRows.ts";
import type { LeftOut } from "../core/runBulkImport.ts";

/** An employee of the company. */
export type KnownPerson = BulkCheck["existingNi"][string];

/** A field that has a problem, or had one until the user corrected it. */
export interface FieldToMend {
  key: FieldKey;
  error?: string;
  warning?: string;
}

export interface PlannedRow extends ImportRow {
  existing: boolean;
  finalId: string;
  auto: boolean;
  /** "nobody": a total or a remark below the people. */
  leftOut: LeftOut | "nobody" | undefined;
  /** Who has this NI number already, or the same name and birthday. */
  here: KnownPerson | undefined;
  /** How many employees have this birthday and a similar name. */
  others: number;
  issues: readonly string[];
  warnings: readonly string[];
  /** What the file says and the import can't store. The result says it again, or nobody would enter it. */
  toEnter: readonly string[];
  fields: readonly FieldToMend[];
}

/** Most rows have no issue and no warning, so they all share one empty list. */
export const NONE: readonly never[] = [];
