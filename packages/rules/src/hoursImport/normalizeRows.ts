/** Converts the rows of an hours file to records using its mapping. Employees are matched in a later step. */
import type {
  ColumnMapping,
  FileCells,
  ImportedRow,
  ImportFile,
  ImportTarget,
} from "@quorvex/contracts/hoursImport";
import { isBlank } from "./cellValues.ts";
import { isHiddenRow, plainCells } from "./mergedCells.ts";
import { type PlacedColumn, placeColumns, RowCells } from "./rowCells.ts";
import { type EntryPlan, planEntries, rowEntries } from "./rowEntries.ts";
import { type UnreadColumns, unreadColumns, unreadIssues } from "./unreadColumns.ts";

/** A stretch of the rows below the header. */
export interface RowsToRead {
  headers: readonly string[];
  rows: readonly FileCells[];
  /** The number of the first of them; the first row of the file is 1. */
  firstRowNo: number;
  format?: ImportFile["format"];
}

interface Plan {
  format: ColumnMapping["format"];
  column: (target: ImportTarget) => PlacedColumn | undefined;
  names: PlacedColumn[];
  entries: EntryPlan;
  /** An extra comma in a text file shifts the rest of the row: "7,5" hours would be paid as 7. */
  mostCells: number;
  unread: UnreadColumns;
}

function planOf(mapping: ColumnMapping, { headers, format }: RowsToRead): Plan {
  const columns = placeColumns(mapping.columns, headers);
  const byTarget = new Map(columns.toReversed().map((column) => [column.target, column]));
  return {
    format: mapping.format,
    column: (target) => byTarget.get(target),
    names: columns.filter(({ target }) => target === "displayName"),
    entries: planEntries(mapping, columns),
    mostCells: format === "csv" ? headers.length : Infinity,
    unread: unreadColumns(mapping, headers),
  };
}

function readRow(read: FileCells, rowNo: number, plan: Plan): ImportedRow {
  const { column } = plan;
  const row = new RowCells(read, plan.format);
  const cells = plainCells(read);
  if (!cells.slice(plan.mostCells).every(isBlank)) {
    row.report("ROW_TOO_LONG", { columns: plan.mostCells });
  }
  const clock = row.shift(column("start"), column("end"));
  const date = row.date(column("date"));
  const columns = {
    start: column("start"),
    end: column("end"),
    breakMinutes: column("breakMinutes"),
  };
  const entries = rowEntries(row, plan.entries, { ...clock, columns });
  row.issues.push(...unreadIssues(cells, plan.unread, plan.format, entries));
  const payrollId = row.payrollId(column("payrollId"));
  const nino = row.nino(column("nino"));
  // Total rows at the end of an export have no employee, so they don't need a date.
  const needsDate = plan.entries.layout === "shift" && entries.length > 0 && (payrollId ?? nino);
  if (needsDate && row.cell(column("date")) === null) {
    row.report("DATE_MISSING", { column: column("date")?.source });
  }
  return {
    rowNo,
    payrollId,
    nino,
    displayName: plan.names.flatMap((name) => row.text(name) ?? []).join(" ") || null,
    date,
    start: clock.start,
    end: clock.end,
    periodStart: row.date(column("periodStart")),
    periodEnd: row.date(column("periodEnd")),
    entries,
    issues: row.issues,
    ...(isHiddenRow(read) && { isHidden: true }),
  };
}

/** Empty rows have no record. */
export function normalizeRows(table: RowsToRead, mapping: ColumnMapping): ImportedRow[] {
  const plan = planOf(mapping, table);
  return table.rows.flatMap((cells, index) =>
    plainCells(cells).every(isBlank) ? [] : [readRow(cells, table.firstRowNo + index, plan)],
  );
}
