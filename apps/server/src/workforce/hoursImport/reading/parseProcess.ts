/** The process in which one hours file is parsed. */
import { readFile } from "node:fs/promises";
import { answerParent } from "../../../platform/childProcesses/answerParent.ts";
import { isDiskError } from "../../../platform/privateFolder.ts";
import { TimesheetError } from "../refusals.ts";
import { answerOf } from "./answers.ts";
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

async function parse({ path, rowsPath, limits, ...file }: ParseQuestion): Promise<ParsedTable> {
  try {
    const { rows, ...table } = readTable(await readFile(path), file, limits);
    return { ...table, rows: await packRows(rowsPath, rows, limits.maxUnpacked) };
  } catch (error) {
    // Whatever else a parser throws is the file's fault.
    throw error instanceof TimesheetError || isDiskError(error)
      ? error
      : new TimesheetError("TIMESHEET_PARSE");
  }
}

answerParent((question: ParseQuestion) => answerOf(() => parse(question)));
