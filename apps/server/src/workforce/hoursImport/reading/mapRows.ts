/** What the rows of a file pay, through their mapping. Runs in the reading process: any text of the file may be slow to read. */
import type {
  ColumnMapping,
  EmployeeTotals,
  ImportFile,
  MatchedRow,
} from "@quorvex/contracts/hoursImport";
import type { Day } from "@quorvex/contracts/payPeriod";
import { weekdayOf } from "@quorvex/rules/calendar/weeks";
import { linesAbove } from "@quorvex/rules/hoursImport/columns/missingHeadings";
import { chosenPeople } from "@quorvex/rules/hoursImport/people/namedPeople";
import { normalizeRows } from "@quorvex/rules/hoursImport/rows/normalizeRows";
import { purposeOfAmounts } from "@quorvex/rules/hoursImport/columns/textsOutside";
import {
  HoursValidation,
  type ValidationFacts,
} from "@quorvex/rules/hoursImport/totals/validateRecords";
import { linesOutside, namesOf } from "./fileNames.ts";
import { firstRows, type PackedRows, packParts, rowsInParts } from "./packedRows.ts";

export interface RowsToMap {
  rows: PackedRows;
  headers: readonly string[];
  mapping: ColumnMapping;
  /** Ids are texts here. */
  facts: ValidationFacts;
  /** On which the hours were worked. */
  dates: ReadonlySet<Day>;
  file: ImportFile | undefined;
  companyName: string | undefined;
  payDate: Day | undefined;
  maxBytes: number;
}

export interface MappedRows {
  /** The records of each part of the rows. */
  matched: PackedRows;
  rowCounts: HoursValidation["rowCounts"];
  totals: EmployeeTotals[];
}

export async function mapRows(question: RowsToMap): Promise<MappedRows> {
  const { rows, headers, mapping, facts, dates, file, companyName, payDate, maxBytes } = question;
  const { layout, columns, format } = mapping;
  const { headerRow = 1 } = format;
  const people = mapping.people && chosenPeople(mapping.people, facts.employees);
  const above = linesAbove(await firstRows(rows, headerRow), headerRow);
  const lines = linesOutside(above, file);
  const purpose = purposeOfAmounts(lines, { headers, columns, companyName });
  const areWeeks = new Set(Array.from(dates, weekdayOf)).size === 1;
  const validation = new HoursValidation({
    ...facts,
    people,
    layout,
    hasMultipliers: columns.some(({ target }) => target === "multiplier"),
    titles: [...above.flat(), ...namesOf(file)],
    linesAbove: lines,
    companyName,
    payDate,
    headers,
    columns,
  });
  async function* records() {
    for await (const part of rowsInParts(rows)) {
      const skipped = Math.max(0, headerRow - part.firstRowNo + 1);
      const below = {
        headers,
        rows: part.rows.slice(skipped),
        firstRowNo: part.firstRowNo + skipped,
        format: file?.format,
        period: facts.period,
        people,
        purpose,
        areWeeks,
      };
      const matched: MatchedRow[] = validation.validateRecords(normalizeRows(below, mapping));
      yield { text: JSON.stringify(matched), count: matched.length };
    }
  }
  const matched = await packParts(`${rows.file}.mapped`, records(), maxBytes);
  return { matched, rowCounts: validation.rowCounts, totals: [...validation.employeeTotals()] };
}
