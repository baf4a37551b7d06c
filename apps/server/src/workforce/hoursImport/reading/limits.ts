/** Size limits for hours files. A full file of 150,000 rows passes; a zip bomb doesn't. */
import { settings } from "../../../platform/settings.ts";

export const MAX_ROWS = 150_000;
export const MAX_COLS = 100;
export const MAX_CELL_CHARS = 1_000;
export const MAX_NAME_CHARS = 120;
export const XLSX_MAX_ENTRIES = 200;
export const JSON_MAX_DEPTH = 5;
/** Files that are read at once; each may take its whole heap. */
export const WORKERS = 2;

/** The configurable limits. They are passed to the worker threads, which can't read the settings. */
export interface ReadingLimits {
  maxBytes: number;
  /** Unpacked bytes of one part of a workbook, and of all together. */
  maxEntry: number;
  maxUnpacked: number;
}

export function readingLimits(): ReadingLimits {
  const { TIMESHEET_MAX_BYTES, TIMESHEET_XLSX_MAX_ENTRY, TIMESHEET_XLSX_MAX_UNPACKED } = settings();
  return {
    maxBytes: TIMESHEET_MAX_BYTES,
    maxEntry: TIMESHEET_XLSX_MAX_ENTRY,
    maxUnpacked: TIMESHEET_XLSX_MAX_UNPACKED,
  };
}
