/** What the top of a file says: where its headings are, what its columns mean, and which days it is for. */
import type { PeopleInFile } from "@quorvex/contracts/api/timesheetImports";
import type {
  ColumnMapping,
  ImportCells,
  ImportFile,
  ImportPeriod,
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
import { type DatedFile, workPeriod } from "@quorvex/rules/hoursImport/period/workPeriod";
import { linesOutside } from "../fileNames.ts";
import { type FileSurvey, surveyFile } from "../fileSurvey.ts";
import { headersOf } from "../headerSignature.ts";
import type { StoredImportEmployee } from "../mapping/companyFacts.ts";
import { peopleInFile } from "../mapping/peopleInFile.ts";
import { firstRows, type PackedRows } from "./packedRows.ts";

const HEADER_ROWS_LOOKED_AT = 10;
const SAMPLE_ROWS = 5;
const MOST_EXAMPLES = 3;
const ID_ROWS_LOOKED_AT = 50;

type Employees = readonly StoredImportEmployee[];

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

interface Top extends Headings {
  above: readonly ImportCells[];
  below: readonly ImportCells[];
}

async function topOf(rows: PackedRows, employees: Employees): Promise<Top> {
  const top = await firstRows(rows, HEADER_ROWS_LOOKED_AT + ID_ROWS_LOOKED_AT);
  const headerRow = headerRowAbove(detectHeaderRow(top), top, employees);
  const own = headersOf(top[headerRow - 1] ?? []);
  const below = top.slice(headerRow).filter((cells) => !areHeadingsAgain(cells, own));
  const distinct = distinctHeadings(own, headersOf(top[headerRow - 2] ?? []), below);
  const clear = clearHeadings(distinct);
  const spellings = [own, distinct, clear, withMissingHeadings(clear, below)];
  return { headerRow, spellings, above: linesAbove(top, headerRow), below };
}

export async function findHeadings({
  rows,
  employees,
}: {
  rows: PackedRows;
  employees: Employees;
}): Promise<Headings> {
  const { headerRow, spellings } = await topOf(rows, employees);
  return { headerRow, spellings };
}

export interface FileToDescribe {
  rows: PackedRows;
  file: Pick<ImportFile, "sheet" | "name">;
  employees: Employees;
  companyName: string | undefined;
  asksPeople: boolean;
  saved: { headers: string[]; mapping: ColumnMapping } | null;
  /** Whom the clerk has chosen for the names of earlier files. */
  known: MappedPerson[];
}

export interface DescribedFile {
  headers: string[];
  above: readonly ImportCells[];
  sample: ImportCells[];
  firstValues: string[][];
  proposed: SuggestedMapping;
  survey: FileSurvey;
  remarks: string[];
  people: PeopleInFile | undefined;
}

export async function describeFile(question: FileToDescribe): Promise<DescribedFile> {
  const { rows, file, employees, companyName, asksPeople, saved, known } = question;
  const { headerRow, spellings, above, below } = await topOf(rows, employees);
  const people = below.filter((cells) => !isTotal(cells));
  const headers = saved?.headers ?? spellings.at(-1) ?? [];
  const outside = linesOutside(above, file);
  const top = { headers, headerRow, rows: below, outside, companyName };
  const proposed = saved
    ? { template: saved.mapping.template, beta: false, mapping: saved.mapping }
    : proposeMapping(top, employees, asksPeople);
  const survey = await surveyFile(rows, headers, proposed.mapping);
  const hasOnlyNames = hasNameColumn(proposed.mapping) && !hasIdColumn(proposed.mapping);
  const mapping =
    hasOnlyNames && known.length > 0 ? { ...proposed.mapping, people: known } : proposed.mapping;
  return {
    headers,
    above,
    sample: below.slice(0, SAMPLE_ROWS),
    firstValues: headers.map((_, column) => firstValuesIn(people, column)),
    proposed: { ...proposed, mapping },
    survey,
    remarks: remarksOnRates(outside, below),
    people: peopleInFile(survey, mapping, employees),
  };
}

export interface FileToDate {
  file: DatedFile;
  payment: PaidPeriod;
  last: ImportPeriod | undefined;
  described: Pick<DescribedFile, "headers" | "sample" | "survey" | "remarks" | "proposed">;
  isSaved: boolean;
}

/** How much somebody can have worked by then says what a column such as "Basic" has. */
export async function findPeriod({ file, payment, last, described, isSaved }: FileToDate) {
  const period = workPeriod(file, payment, last);
  const { headers, sample: rows, survey, remarks, proposed } = described;
  const days = period ? daysBetween(period.start, period.end) + 1 : 0;
  const mapping =
    isSaved || proposed.beta
      ? proposed.mapping
      : withPaidColumns(
          proposed.mapping,
          { headers, rows },
          { codes: survey.codes, remarks, days },
        );
  return { period, mapping };
}
