/** The thread in which one hours file is read. */
import { answerQuestions } from "../../../platform/workerThread.ts";
import { TimesheetError } from "../refusals.ts";
import type { ReadingLimits } from "./limits.ts";
import { type PackedRows, RowPacker } from "./packedRows.ts";
import { type FileToRead, readTable } from "./readTable.ts";
import type { Table } from "./table.ts";

export interface ParseQuestion extends FileToRead {
  bytes: Uint8Array;
  limits: ReadingLimits;
}

export type ParsedTable = Omit<Table, "rows"> & { rows: PackedRows };

export type ParseAnswer =
  | { ok: true; table: ParsedTable }
  | { ok: false; code: TimesheetError["code"]; params: TimesheetError["params"] };

answerQuestions(({ bytes, limits, ...file }: ParseQuestion): ParseAnswer => {
  try {
    const { rows, ...table } = readTable(bytes, file, limits);
    const packer = new RowPacker(limits.maxUnpacked);
    for (const cells of rows) packer.add(cells);
    return { ok: true, table: { ...table, rows: packer.finish() } };
  } catch (error) {
    const { code, params } =
      error instanceof TimesheetError ? error : new TimesheetError("TIMESHEET_PARSE");
    return { ok: false, code, params };
  }
});
