/** Size limits for hours files. A full file of 150,000 rows passes; a zip bomb doesn't. */
export const MAX_ROWS = 150_000;
export const MAX_COLS = 100;
export const MAX_CELL_CHARS = 1_000;
export const MAX_NAME_CHARS = 120;
/** As in Excel. */
export const MAX_SHEET_NAME_CHARS = 31;
export const XLSX_MAX_ENTRIES = 200;
/** Notes on cells: 110,000 of them took 557 MB. */
export const XLSX_MAX_NOTES = 20_000;
export const JSON_MAX_DEPTH = 5;
/** Files that are read at once; each may take its whole heap. */
export const PROCESSES = 2;

/** The configurable limits. They are passed to the child processes, which have no settings. */
export interface ReadingLimits {
  maxBytes: number;
  /** Unpacked bytes of one part of a workbook, and of all together. */
  maxEntry: number;
  maxUnpacked: number;
}
