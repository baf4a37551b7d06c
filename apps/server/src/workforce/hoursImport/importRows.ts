/** The rows of an import in the database: written and read in parts, and never all at once. */
import { join } from "node:path";
import type { FileCells, ImportCells, MatchedRow } from "@quorvex/contracts/hoursImport";
import { plainCells } from "@quorvex/rules/hoursImport/cells/mergedCells";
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

function rowsOfPart(ids: ImportIds, { rows, firstRowNo }: RowsPart, headerRow: number) {
  const { importId, companyId } = ids;
  const expiresAt = importExpiry();
  return rows.map((cells, index) => {
    const rowNo = firstRowNo + index;
    const status = rowNo <= headerRow ? "header" : "raw";
    return { importId, companyId, rowNo, cells: [...cells], status, expiresAt };
  });
}

/** Stores the rows of a new import as they were read. */
export async function storeRows(
  ids: ImportIds,
  rows: PackedRows,
  headerRow: number,
): Promise<void> {
  for await (const part of rowsInParts(rows)) {
    const documents = rowsOfPart(ids, part, headerRow);
    // Uses the driver directly: we built these rows, and Mongoose casting would take ten times as long.
    await TimesheetImportRows.collection.insertMany(documents, { ordered: false });
  }
}

/** Rewrites each row with its mapping result. Rows without a result are raw or header rows. */
export async function storeMeanings(
  ids: ImportIds,
  part: RowsPart,
  { headerRow, matched }: { headerRow: number; matched: readonly MatchedRow[] },
): Promise<void> {
  const meaningOf = new Map(matched.map((row) => [row.rowNo, row]));
  const writes = rowsOfPart(ids, part, headerRow).map((row) => ({
    replaceOne: {
      filter: { importId: ids.importId, rowNo: row.rowNo },
      // Object spread would take forty times as long, for up to 150,000 rows.
      replacement: Object.assign(row, meaningOf.get(row.rowNo)),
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
