/** Whose rows of a file all have errors, so that the import has no totals for them. */
import { setImmediate as nextTurn } from "node:timers/promises";
import type { ImportedRow, ImportIssue } from "@quorvex/contracts/hoursImport";
import { refusedPay } from "@quorvex/rules/hoursImport/totals/refusedRows";
import type { Types } from "mongoose";
import { groupBy } from "../../../platform/groupBy.ts";
import { TimesheetImportEmployees } from "../../../records/workforce/timesheetImportEmployees.ts";
import { TimesheetImportRows } from "../../../records/workforce/timesheetImportRows.ts";
import { importEmployees } from "../mapping/companyFacts.ts";

const MOST_ROWS = 2_000;
/** In one turn of the event loop. */
const PEOPLE_AT_ONCE = 50;

type RefusedRow = Pick<ImportedRow, "rowNo" | "date" | "entries" | "issues"> & {
  refusedFor: Types.ObjectId;
};

/** With what the file has for each of them, and why it isn't paid. */
export async function refusedPeople(
  companyId: Types.ObjectId,
  importId: Types.ObjectId,
): Promise<(ImportIssue & { employeeId: string; name: string })[]> {
  const rows = await TimesheetImportRows.find({
    importId,
    status: "error",
    refusedFor: { $exists: true },
  })
    .select("rowNo date entries issues refusedFor")
    .sort({ rowNo: 1 })
    .limit(MOST_ROWS)
    .lean<RefusedRow[]>();
  if (rows.length === 0) return [];
  const ofPerson = groupBy(rows, ({ refusedFor }) => String(refusedFor));
  const paid = await TimesheetImportEmployees.distinct("employeeId", { importId });
  for (const id of paid) ofPerson.delete(String(id));
  const ids = [...ofPerson.values()].flatMap(([first]) => first?.refusedFor ?? []);
  const employees = await importEmployees(companyId, ids);
  const found = [];
  for (const [index, employee] of employees.entries()) {
    // Each can have a hundred columns.
    if (index % PEOPLE_AT_ONCE === 0) await nextTurn();
    const employeeId = String(employee._id);
    const name = `${employee.firstName} ${employee.lastName}`.trim();
    const issues = refusedPay(ofPerson.get(employeeId) ?? [], employee);
    found.push(...issues.map((issue) => ({ employeeId, name, ...issue })));
  }
  return found;
}
