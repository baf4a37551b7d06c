/** Comparing the headers of hours files: only letters a to z and digits count, in no matter which case. */
import { textOf } from "../rti/fieldText.ts";

/**
 * "payrollId", "Payroll ID" and "payroll_id" all become "payroll id". Locale-independent, so it is stable.
 */
export function normHeader(header: unknown): string {
  return textOf(header)
    .replace(/([a-z])(?=[A-Z])/gu, "$1 ")
    .replace(/[^A-Za-z0-9]+/gu, " ")
    .trim()
    .toLowerCase();
}

/** Identifies a file layout by its headers, regardless of column order. */
export function headerFingerprint(headers: readonly string[]): string {
  return headers.map(normHeader).filter(Boolean).toSorted().join("\n");
}
