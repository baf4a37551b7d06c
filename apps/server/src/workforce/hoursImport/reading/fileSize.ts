/** Apart from `readTable.ts`, so that the API needn't load what reads workbooks. */
import { TimesheetError } from "../refusals.ts";
import type { ReadingLimits } from "./limits.ts";

export function checkSize(bytes: number, { maxBytes }: ReadingLimits): void {
  if (bytes === 0) throw new TimesheetError("TIMESHEET_EMPTY");
  if (bytes > maxBytes) throw new TimesheetError("TIMESHEET_TOO_LARGE", { max: maxBytes });
}
