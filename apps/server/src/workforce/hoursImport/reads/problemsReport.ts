/** What went wrong with a file, row by row, as a CSV file to work through. */
import type { ImportIssue } from "@quorvex/contracts/hoursImport";
import { readPart } from "../../../platform/requests/requestMemory.ts";
import type { Write } from "../../../platform/requests/rowByRow.ts";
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
const READ_AT_ONCE = 200;

interface Cursor<Found> {
  next(): Promise<Found | null>;
  close(): Promise<void>;
}

function issueCells(issue: ImportIssue | undefined): (string | undefined)[] {
  const { code, level, params = {} } = issue ?? {};
  return [code, level, Object.keys(params ?? {}).length > 0 ? JSON.stringify(params) : ""];
}

function rowLines(row: TimesheetImportRow): string[] {
  const { rowNo, payrollId, nino, displayName, status, issues = [] } = row;
  const told = issues.filter(({ code, level }) => level !== "info" || code === "UNMATCHED");
  return (told.length > 0 ? told : NO_ISSUE).map((issue) =>
    csvLine([rowNo, payrollId, nino, displayName, status, ...issueCells(issue)]),
  );
}

/** One by one: each names all the employee's rows, which can take a megabyte. */
function* employeeLines(employee: TimesheetImportEmployee): Generator<string> {
  const { payrollId, name } = employee;
  const rowNos = employee.rowNos.join(" ");
  for (const issue of employee.issues) {
    if (issue.level === "info") continue;
    yield csvLine([rowNos, payrollId, "", name, "employee", ...issueCells(issue)]);
  }
}

async function nextRecords<Found>(cursor: Cursor<Found>): Promise<Found[]> {
  const records: Found[] = [];
  while (records.length < READ_AT_ONCE) {
    const record = await cursor.next();
    if (!record) break;
    records.push(record);
  }
  return records;
}

/** A file can have 150,000 problems. */
async function writeRecords<Found>(
  write: Write,
  cursor: Cursor<Found>,
  linesOf: (record: Found) => Iterable<string>,
): Promise<void> {
  try {
    for (;;) {
      const records = await readPart(() => nextRecords(cursor));
      if (records.length === 0) return;
      for (const record of records) for (const line of linesOf(record)) await write(line);
    }
  } finally {
    await cursor.close();
  }
}

async function writeReport(
  write: Write,
  importId: TimesheetImportRecord["_id"],
  forReader: RowForReader,
): Promise<void> {
  await write(UTF_8_MARK + csvLine(COLUMNS));
  const rows = TimesheetImportRows.find({ importId, status: { $in: ["unmatched", "error"] } })
    .select("rowNo payrollId nino displayName status issues")
    .sort({ rowNo: 1 })
    .lean<TimesheetImportRow>()
    .cursor({ batchSize: READ_AT_ONCE });
  await writeRecords(write, rows, (row) => rowLines(forReader(row)));
  const employees = TimesheetImportEmployees.find({ importId, "issues.0": { $exists: true } })
    .select("rowNos payrollId name issues")
    .sort({ name: 1, _id: 1 })
    .lean<TimesheetImportEmployee>()
    .cursor({ batchSize: READ_AT_ONCE });
  await writeRecords(write, employees, employeeLines);
}

function reportName({ file }: TimesheetImportRecord): string {
  const name = (file?.name ?? "").replace(/\.[a-z\d]+$/iu, "");
  return `${name}-problems.csv`.replace(/[^\w.-]+/gu, "_");
}

export async function reportCsv(
  ctx: ImportContext,
  importId: unknown,
): Promise<{ filename: string; writeCsv: (write: Write) => Promise<void> }> {
  const imp = await findImport(ctx, importId);
  const forReader = await rowsForReader(ctx);
  return {
    filename: reportName(imp),
    writeCsv: (write) => writeReport(write, imp._id, forReader),
  };
}
