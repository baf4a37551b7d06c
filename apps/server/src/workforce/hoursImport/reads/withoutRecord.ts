/** Whom a file has hours for, and the company no employee, such as a new starter. */
import type { ImportedRow } from "@quorvex/contracts/hoursImport";
import type { Types } from "mongoose";
import { TimesheetImportRows } from "../../../records/workforce/timesheetImportRows.ts";

/** The others have the same cause. */
const MOST_ROWS = 500;

type Row = Pick<ImportedRow, "displayName" | "payrollId" | "nino" | "entries" | "issues">;

/** Somebody who works at another of the user's companies is paid there. */
function isElsewhere({ issues = [] }: Partial<Row>): boolean {
  return issues.some(({ params }) => params["company"] !== undefined);
}

/** Their names, or else their payroll IDs or NI numbers, as the file has them. */
export async function peopleWithoutRecord(importId: Types.ObjectId): Promise<string[]> {
  const rows = await TimesheetImportRows.find({ importId, status: "unmatched" })
    .select("displayName payrollId nino entries.centi entries.minutes entries.amountPence issues")
    .sort({ rowNo: 1 })
    .limit(MOST_ROWS)
    .lean<Partial<Row>[]>();
  const names = rows.flatMap((row) => {
    const hasPay = row.entries?.some(
      ({ centi, minutes, amountPence }) => (centi ?? minutes ?? amountPence ?? 0) > 0,
    );
    const name = row.displayName ?? row.payrollId ?? row.nino;
    return hasPay && name && !isElsewhere(row) ? [name] : [];
  });
  return [...new Set(names)];
}
