/** The rows of an import in the database: written and read in parts, and never all at once. */
import { join } from "node:path";
import type { FileCells, ImportCells, MatchedRow } from "@quorvex/contracts/hoursImport";
import { plainCells } from "@quorvex/rules/hoursImport/mergedCells";
import type { Types } from "mongoose";
import {
  type TimesheetImportRow,
  TimesheetImportRows,
} from "../../records/workforce/timesheetImportRows.ts";
import { importExpiry } from "../../records/workforce/timesheetImports.ts";
import { type PackedRows, packRows, type RowsPart, rowsInParts } from "./reading/packedRows.ts";
import { readingLimits } from "./reading/readingLimits.ts";

export interface ImportIds {
  importId: Types.ObjectId;
  companyId: Types.ObjectId;
}

type NewRow = Pick<TimesheetImportRow, "rowNo" | "cells" | "status">;

function rowsOfPart({ rows, firstRowNo }: RowsPart, headerRow: number): NewRow[] {
  return rows.map((cells, index) => {
    const rowNo = firstRowNo + index;
    return { rowNo, cells: [...cells], status: rowNo <= headerRow ? "header" : "raw" };
  });
}

/** Stores the rows of a new import as they were read. */
export async function storeRows(
  { importId, companyId }: ImportIds,
  rows: PackedRows,
  headerRow: number,
): Promise<void> {
  const expiresAt = importExpiry();
  for await (const part of rowsInParts(rows)) {
    const documents = rowsOfPart(part, headerRow).map(({ rowNo, cells, status }) => ({
      importId,
      companyId,
      rowNo,
      cells,
      status,
      expiresAt,
    }));
    // Uses the driver directly: we built these rows, and Mongoose casting would take ten times as long.
    await TimesheetImportRows.collection.insertMany(documents, { ordered: false });
  }
}

/** Rewrites each row with its mapping result. Rows without a result are raw or header rows. */
export async function storeMeanings(
  { importId, companyId }: ImportIds,
  part: RowsPart,
  { headerRow, matched }: { headerRow: number; matched: readonly MatchedRow[] },
): Promise<void> {
  const expiresAt = importExpiry();
  const meaningOf = new Map(matched.map((row) => [row.rowNo, row]));
  const writes = rowsOfPart(part, headerRow).map(({ rowNo, cells, status }) => ({
    replaceOne: {
      filter: { importId, rowNo },
      // Object spread would take forty times as long, for up to 150,000 rows.
      replacement: Object.assign(
        { importId, companyId, rowNo, cells, status, expiresAt },
        meaningOf.get(rowNo),
      ),
    },
  }));
  await TimesheetImportRows.collection.bulkWrite(writes, { ordered: false });
}

/** The table as it was uploaded, in a new file in `folder`. */
export async function loadRows(importId: Types.ObjectId, folder: string): Promise<PackedRows> {
  const stored = TimesheetImportRows.find({ importId })
    .select("cells")
    .sort({ rowNo: 1 })
    .lean<Pick<TimesheetImportRow, "cells">>()
    .cursor({ batchSize: 1_000 });
  async function* cellsOfEach(): AsyncGenerator<FileCells> {
    for await (const { cells } of stored) yield cells;
  }
  return packRows(join(folder, "rows"), cellsOfEach(), readingLimits().maxUnpacked);
}

export async function loadRow(importId: Types.ObjectId, rowNo: number): Promise<ImportCells> {
  const row = await TimesheetImportRows.findOne({ importId, rowNo }).select("cells").lean();
  return plainCells(row?.cells ?? []);
}

export async function removeRows(importId: Types.ObjectId): Promise<void> {
  await TimesheetImportRows.deleteMany({ importId });
}
