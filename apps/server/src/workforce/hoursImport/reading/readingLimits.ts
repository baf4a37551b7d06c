/** Apart from `limits.ts`, so that the process that reads a file needn't load the settings. */
import { settings } from "../../../platform/settings.ts";
import type { ReadingLimits } from "./limits.ts";

export function readingLimits(): ReadingLimits {
  const { TIMESHEET_MAX_BYTES, TIMESHEET_XLSX_MAX_ENTRY, TIMESHEET_XLSX_MAX_UNPACKED } = settings();
  return {
    maxBytes: TIMESHEET_MAX_BYTES,
    maxEntry: TIMESHEET_XLSX_MAX_ENTRY,
    maxUnpacked: TIMESHEET_XLSX_MAX_UNPACKED,
  };
}
