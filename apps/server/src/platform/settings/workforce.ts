/** Size limits of pay runs and of imported hours files. */
import { aboveZero } from "./fields.ts";

export const workforceSettings = {
  /** The maximum number of employees in one pay run. */
  MAX_MULTI_EMPLOYEES: aboveZero(1_000),

  /** Maximum sizes: the uploaded file, one unpacked workbook entry, and all entries together. */
  TIMESHEET_MAX_BYTES: aboveZero(30 * 1024 ** 2),
  TIMESHEET_XLSX_MAX_ENTRY: aboveZero(128 * 1024 ** 2),
  TIMESHEET_XLSX_MAX_UNPACKED: aboveZero(160 * 1024 ** 2),
  TIMESHEET_PARSE_TIMEOUT_MS: aboveZero(20_000),
  /** For working out what each row pays: 150,000 rows take 6 seconds. */
  TIMESHEET_MAP_TIMEOUT_MS: aboveZero(120_000),
  TIMESHEET_WORKER_HEAP_MB: aboveZero(512),
};
