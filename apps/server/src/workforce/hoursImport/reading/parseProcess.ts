/** The process in which one hours file is read. */
import { readFile } from "node:fs/promises";
import { answerParent } from "../../../platform/childProcesses/answerParent.ts";
import { isDiskError } from "../../../platform/privateFolder.ts";
import { TimesheetError } from "../refusals.ts";
import type { ReadingLimits } from "./limits.ts";
import { type PackedRows, packRows } from "./packedRows.ts";
import { readTable } from "./readTable.ts";
import type { FileToRead, Table } from "./table.ts";

export interface ParseQuestion extends FileToRead {
  path: string;
  /** The file to create for the rows. */
  rowsPath: string;
  limits: ReadingLimits;
}

export type ParsedTable = Omit<Table, "rows"> & { rows: PackedRows };

export type ParseAnswer =
  | { ok: true; table: ParsedTable }
  | { ok: false; code: TimesheetError["code"]; params: TimesheetError["params"] }
  /** Nothing is wrong with the file. */
  | { ok: false; code: null; fault: string };

answerParent(async (question: ParseQuestion): Promise<ParseAnswer> => {
  const { path, rowsPath, limits, ...file } = question;
  try {
    const { rows, ...table } = readTable(await readFile(path), file, limits);
    return {
      ok: true,
      table: { ...table, rows: await packRows(rowsPath, rows, limits.maxUnpacked) },
    };
  } catch (error) {
    if (isDiskError(error)) return { ok: false, code: null, fault: error.message };
    const { code, params } =
      error instanceof TimesheetError ? error : new TimesheetError("TIMESHEET_PARSE");
    return { ok: false, code, params };
  }
});
