/** What the top of a file says: where its headings are, what its columns mean, and which days it is for. */
import type {
  ColumnMapping,
  ImportCells,
  ImportFile,
  ImportPeriod,
  ImportTarget,
  MappedPayCode,
  MappedPerson,
} from "@quorvex/contracts/hoursImport";
import { daysBetween } from "@quorvex/rules/calendar/days";
import { isBlank } from "@quorvex/rules/hoursImport/cells/cellValues";
import { areHeadingsAgain } from "@quorvex/rules/hoursImport/words/headingsAgain";
import { hasIdColumn, hasNameColumn } from "@quorvex/rules/hoursImport/columns/idColumn";
import {
  headerRowAbove,
  linesAbove,
  withMissingHeadings,
} from "@quorvex/rules/hoursImport/columns/missingHeadings";
import type { PaidPeriod } from "@quorvex/rules/hoursImport/period/namedPeriod";
import { isNobodysRow } from "@quorvex/rules/hoursImport/rows/normalizeRows";
import { withNamedCodes } from "@quorvex/rules/hoursImport/columns/namedCodes";
import { proposeMapping, withPaidColumns } from "@quorvex/rules/hoursImport/columns/proposeMapping";
import {
  clearHeadings,
  distinctHeadings,
} from "@quorvex/rules/hoursImport/columns/repeatedHeadings";
import {
  detectHeaderRow,
  type SuggestedMapping,
} from "@quorvex/rules/hoursImport/columns/suggestMapping";
import { remarksOnRates } from "@quorvex/rules/hoursImport/columns/textsOutside";
import type { ImportEmployee } from "@quorvex/rules/hoursImport/people/checkedHours";
import type { SuggestedPeriod } from "@quorvex/rules/hoursImport/period/importPeriod";
import { payCodeKey } from "@quorvex/rules/hoursImport/cells/vocabulary";
import { workPeriod } from "@quorvex/rules/hoursImport/period/workPeriod";
import { headersOf } from "../headerSignature.ts";
import { linesOutside, namesOf } from "./fileNames.ts";
import { type FileSurvey, surveyFile } from "./fileSurvey.ts";
import { firstRows, type PackedRows } from "./packedRows.ts";

const HEADER_ROWS_LOOKED_AT = 10;
const SAMPLE_ROWS = 5;
const MOST_EXAMPLES = 3;
const ID_ROWS_LOOKED_AT = 50;

/** A total is nobody's value. */
function isTotal(cells: ImportCells): boolean {
  const texts = cells.filter((cell) => typeof cell === "string" && cell.trim() !== "");
  return isNobodysRow(texts.map(String), { payrollId: null, nino: null });
}

function firstValuesIn(rows: readonly ImportCells[], column: number): string[] {
  const values = rows.flatMap((cells) => (isBlank(cells[column]) ? [] : String(cells[column])));
  // As a spreadsheet shows them: £536.40.
  return values.slice(0, MOST_EXAMPLES).map((text) => text.replace(/^£\d+\.\d$/u, "$&0"));
}

export interface Headings {
  headerRow: number;
  /** The file's own headings, and as they can be told apart. A choice can have been saved for any of these. */
  spellings: string[][];
}

const topOf = (rows: PackedRows) => firstRows(rows, HEADER_ROWS_LOOKED_AT + ID_ROWS_LOOKED_AT);

/** Without the headings of the next page. */
function rowsBelow(top: readonly ImportCells[], headerRow: number): ImportCells[] {
  const own = headersOf(top[headerRow - 1] ?? []);
  return top.slice(headerRow).filter((cells) => !areHeadingsAgain(cells, own));
}

export async function findHeadings({
  rows,
  employees,
}: {
  rows: PackedRows;
  employees: readonly ImportEmployee[];
}): Promise<Headings> {
  const top = await topOf(rows);
  const headerRow = headerRowAbove(detectHeaderRow(top), top, employees);
  const below = rowsBelow(top, headerRow);
  const own = headersOf(top[headerRow - 1] ?? []);
  const distinct = distinctHeadings(own, headersOf(top[headerRow - 2] ?? []), below);
  const clear = clearHeadings(distinct);
  return { headerRow, spellings: [own, distinct, clear, withMissingHeadings(clear, below)] };
}

type NamedFile = Pick<ImportFile, "sheet" | "name">;

export interface FileToDescribe {
  rows: PackedRows;
  file: NamedFile;
  headers: string[];
  headerRow: number;
  employees: readonly ImportEmployee[];
  companyName: string | undefined;
  asksPeople: boolean;
  saved: ColumnMapping | undefined;
  /** Whom the clerk has chosen for the names of earlier files. */
  known: MappedPerson[];
  /** What the clerk has chosen for the pay codes of an earlier file with these headings. */
  knownCodes: MappedPayCode[];
}

export interface DescribedFile {
  headers: string[];
  /** The lines above the headings. */
  above: readonly ImportCells[];
  sample: ImportCells[];
  firstValues: string[][];
  proposed: SuggestedMapping;
  survey: FileSurvey;
  remarks: string[];
}

export async function describeFile(question: FileToDescribe): Promise<DescribedFile> {
  const { rows, file, headers, headerRow, employees, companyName, asksPeople } = question;
  const { saved, known, knownCodes } = question;
  const top = await topOf(rows);
  const above = linesAbove(top, headerRow);
  const below = rowsBelow(top, headerRow);
  const people = below.filter((cells) => !isTotal(cells));
  const outside = linesOutside(above, file);
  const proposed = saved
    ? { template: saved.template, beta: false, mapping: saved }
    : proposeMapping(
        { headers, headerRow, rows: below, outside, companyName },
        employees,
        asksPeople,
      );
  const hasOnlyNames = hasNameColumn(proposed.mapping) && !hasIdColumn(proposed.mapping);
  const answered = new Set(knownCodes.map(({ source }) => payCodeKey(source)));
  const others = proposed.mapping.payCodes.filter(
    ({ source }) => !answered.has(payCodeKey(source)),
  );
  const mapping = {
    ...proposed.mapping,
    payCodes: [...knownCodes, ...others],
    ...(hasOnlyNames && known.length > 0 && { people: known }),
  };
  return {
    headers,
    above,
    sample: below.slice(0, SAMPLE_ROWS),
    firstValues: headers.map((_, column) => firstValuesIn(people, column)),
    proposed: { ...proposed, mapping },
    survey: await surveyFile({ rows, headers, mapping, employees }),
    remarks: remarksOnRates(outside, below),
  };
}

export interface FileToDate {
  file: NamedFile;
  described: Omit<DescribedFile, "firstValues">;
  payment: PaidPeriod;
  /** That of the last paid file. */
  last: ImportPeriod | undefined;
  isSaved: boolean;
}

export interface DatedFile {
  period: SuggestedPeriod | null;
  mapping: ColumnMapping;
}

/** How much somebody can have worked by then says what a column such as "Basic" has. */
export async function findPeriod(question: FileToDate): Promise<DatedFile> {
  const { file, described, payment, last, isSaved } = question;
  const { headers, above, sample: rows, survey, remarks, proposed } = described;
  const { mapping, beta } = proposed;
  const has = (wanted: ImportTarget) => mapping.columns.some(({ target }) => target === wanted);
  const dated = {
    dates: [...survey.dates],
    areWeekEnds: has("periodEnd") && !has("periodStart") && !has("date"),
    above,
    headers,
    names: namesOf(file),
  };
  const period = workPeriod(dated, payment, last);
  // Since it was saved, somebody can have had a holiday.
  if (isSaved) return { period, mapping: withNamedCodes(mapping, survey.codes) };
  if (beta) return { period, mapping };
  const days = period ? daysBetween(period.start, period.end) + 1 : 0;
  const found = { codes: survey.codes, remarks, days };
  return { period, mapping: withPaidColumns(mapping, { headers, rows }, found) };
}
