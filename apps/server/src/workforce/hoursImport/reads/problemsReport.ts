/** What went wrong with a file, row by row, as a CSV file to work through. */
import type { ImportIssue } from "@quorvex/contracts/hoursImport";
import {
  type TimesheetImportEmployee,
  TimesheetImportEmployees,
} from "../../../records/workforce/timesheetImportEmployees.ts";
import {
  type TimesheetImportRow,
  TimesheetImportRows,
} from "../../../records/workforce/timesheetImportRows.ts";
import type { TimesheetImportRecord } from "../../../records/workforce/timesheetImports.ts";
import { findImport, type ImportContext } from "../importContext.ts";
import { csvLine } from "./csvLine.ts";
import { type RowForReader, rowsForReader } from "./otherCompanies.ts";

const COLUMNS = [
  "Row",
  "Payroll ID",
  "NINO",
  "Name in file",
  "Status",
  "Problem",
  "Level",
  "Details",
];
/** The byte order mark. Without it a spreadsheet garbles non-ASCII names. */
const UTF_8_MARK = "\uFEFF";
const NO_ISSUE = [undefined];

function issueCells(issue: ImportIssue | undefined): (string | undefined)[] {
  const { code, level, params = {} } = issue ?? {};
  return [code, level, Object.keys(params ?? {}).length > 0 ? JSON.stringify(params) : ""];
}

function rowLines(row: TimesheetImportRow): string {
  const { rowNo, payrollId, nino, displayName, status, issues = [] } = row;
  const told = issues.filter(({ code, level }) => level !== "info" || code === "UNMATCHED");
  return (told.length > 0 ? told : NO_ISSUE)
    .map((issue) => csvLine([rowNo, payrollId, nino, displayName, status, ...issueCells(issue)]))
    .join("");
}

function employeeLines({ rowNos, payrollId, name, issues }: TimesheetImportEmployee): string {
  return issues
    .filter(({ level }) => level !== "info")
    .map((issue) =>
      csvLine([rowNos.join(" "), payrollId, "", name, "employee", ...issueCells(issue)]),
    )
    .join("");
}

/** Line by line: a file can have 150,000 problems. */
async function* reportLines(
  importId: TimesheetImportRecord["_id"],
  forReader: RowForReader,
): AsyncGenerator<string> {
  yield UTF_8_MARK + csvLine(COLUMNS);
  const rows = TimesheetImportRows.find({ importId, status: { $in: ["unmatched", "error"] } })
    .select("rowNo payrollId nino displayName status issues")
    .sort({ rowNo: 1 })
    .lean<TimesheetImportRow>()
    .cursor({ batchSize: 1_000 });
  for await (const row of rows) yield rowLines(forReader(row));
  const employees = TimesheetImportEmployees.find({ importId, "issues.0": { $exists: true } })
    .select("rowNos payrollId name issues")
    .sort({ name: 1, _id: 1 })
    .lean<TimesheetImportEmployee>()
    .cursor({ batchSize: 1_000 });
  for await (const employee of employees) yield employeeLines(employee);
}

function reportName({ file }: TimesheetImportRecord): string {
  const name = (file?.name ?? "").replace(/\.[a-z\d]+$/iu, "");
  return `${name}-problems.csv`.replace(/[^\w.-]+/gu, "_");
}

export async function reportCsv(
  ctx: ImportContext,
  importId: unknown,
): Promise<{ filename: string; csv: AsyncIterable<string> }> {
  const imp = await findImport(ctx, importId);
  return { filename: reportName(imp), csv: reportLines(imp._id, await rowsForReader(ctx)) };
}
