import { TimesheetImportEmployees } from "../../records/workforce/timesheetImportEmployees.ts";
import {
  type TimesheetImportRecord,
  TimesheetImports,
} from "../../records/workforce/timesheetImports.ts";
import { findImport, type ImportContext, OPEN } from "./importContext.ts";
import { notLocked } from "./importLock.ts";
import { removeRows } from "./importRows.ts";
import { TimesheetError } from "./refusals.ts";

/** An import that no pay run has used; what was read for it goes at once. */
export async function discard(
  ctx: ImportContext,
  importId: unknown,
): Promise<TimesheetImportRecord> {
  const { _id } = await findImport(ctx, importId);
  const discarded = await TimesheetImports.findOneAndUpdate(
    { _id, status: { $in: [...OPEN, "awaiting_review"] }, ...notLocked() },
    { status: "discarded" },
    { returnDocument: "after" },
  );
  if (!discarded) throw new TimesheetError("TIMESHEET_IMPORT_STATE");
  await Promise.all([removeRows(_id), TimesheetImportEmployees.deleteMany({ importId: _id })]);
  return discarded;
}
