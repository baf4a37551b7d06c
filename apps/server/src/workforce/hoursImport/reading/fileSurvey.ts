/** Surveys a file for its pay codes (which the user must map), dates, employees and empty columns. */
import type { PeopleInFile } from "@quorvex/contracts/api/timesheetImports";
import type {
  ColumnMapping,
  ImportCell,
  ImportFrequency,
  ImportTarget,
  PayCodeFound,
} from "@quorvex/contracts/hoursImport";
import type { Day } from "@quorvex/contracts/payPeriod";
import {
  isBlank,
  isWorkday,
  parseDate,
  parseId,
  parseNumber,
  UNREADABLE,
} from "@quorvex/rules/hoursImport/cells/cellValues";
import { areHeadingsAgain } from "@quorvex/rules/hoursImport/words/headingsAgain";
import { hasIdColumn } from "@quorvex/rules/hoursImport/columns/idColumn";
import type { ImportEmployee } from "@quorvex/rules/hoursImport/people/checkedHours";
import { commonFrequency } from "@quorvex/rules/hoursImport/people/commonFrequency";
import { ninoKey } from "@quorvex/rules/hoursImport/people/matchEmployees";
import { plainCells } from "@quorvex/rules/hoursImport/cells/mergedCells";
import {
  chosenPeople,
  LONGEST_NAME,
  MOST_PEOPLE,
  personKey,
} from "@quorvex/rules/hoursImport/people/namedPeople";
import { isNobodysRow } from "@quorvex/rules/hoursImport/rows/normalizeRows";
import { areMultiplied } from "@quorvex/rules/hoursImport/people/overtimeRates";
import {
  type PlacedColumn,
  placeColumns,
  RowCells,
} from "@quorvex/rules/hoursImport/rows/rowCells";
import { MAX_PAY_CODE, payCodeKey } from "@quorvex/rules/hoursImport/cells/vocabulary";
import { type PackedRows, rowsInParts } from "./packedRows.ts";
import { type NameInFile, peopleInFile } from "./peopleInFile.ts";

/** One more than a mapping's limit, to detect too many. */
const MOST_CODES = 201;
/** Of one pay code. */
const MOST_RATES = 100;

export interface FileToSurvey {
  rows: PackedRows;
  headers: readonly string[];
  mapping: ColumnMapping;
  employees: readonly ImportEmployee[];
}

export interface FileSurvey {
  codes: PayCodeFound[];
  dates: ReadonlySet<Day>;
  /** As `ninoKey` gives them. */
  ninos: ReadonlySet<string>;
  /** The headings of columns without any figure but 0. */
  emptyColumns: string[];
  /** Whom its names can mean, if it has no payroll IDs. */
  people: PeopleInFile | undefined;
  /** How often everybody in it is paid. */
  freq: ImportFrequency | undefined;
}

const FIGURE = /[^\P{N}0]/u;

class Names {
  readonly #found = new Map<string, NameInFile>();

  add(cells: readonly ImportCell[], row: RowCells, columns: readonly PlacedColumn[]): void {
    const name = row.name(columns) ?? "";
    // Somebody can work at "Total Fitness".
    const isNobody = isNobodysRow([name], { payrollId: null, nino: null });
    if (name === "" || name.length > LONGEST_NAME || isNobody) return;
    const key = personKey(name);
    const known = this.#found.get(key);
    if (known?.hasFigures || (!known && this.#found.size === MOST_PEOPLE)) return;
    const hasFigures = cells.some(
      (cell, at) => columns.every(({ index }) => index !== at) && FIGURE.test(String(cell ?? "")),
    );
    this.#found.set(key, { name: known?.name ?? name, hasFigures });
  }

  list(): NameInFile[] {
    return [...this.#found.values()];
  }
}

class PayCodes {
  readonly #found = new Map<string, PayCodeFound & { rates: Set<number> }>();

  add(value: unknown, rate: ImportCell | undefined): void {
    if (this.#found.size === MOST_CODES) return;
    const source = String(value).trim().slice(0, MAX_PAY_CODE);
    const { rows, rates } = this.#found.get(payCodeKey(source)) ?? { rows: 0, rates: new Set() };
    const pounds = parseNumber(rate);
    // A row without a rate has 0, which is no multiple.
    if (rates.size < MOST_RATES)
      rates.add(typeof pounds === "number" ? Math.round(pounds * 100) : 0);
    this.#found.set(payCodeKey(source), { source, rows: rows + 1, rates });
  }

  list(): PayCodeFound[] {
    const found = [...this.#found.values()];
    return found.map(({ rates, ...code }) => {
      const others = found.filter(
        (other) => other.rates !== rates && other.rates.size < MOST_RATES,
      );
      const basic = others.flatMap((other) => [...other.rates]).filter((rate) => rate > 0);
      const isKnown = rates.size < MOST_RATES && areMultiplied([...rates], basic);
      return { ...code, ...(isKnown && { areRatesMultiplied: true as const }) };
    });
  }
}

/** Weekly people aren't paid with a file that has only monthly ones, though the company has both. */
function freqOf(
  people: PeopleInFile | undefined,
  payrollIds: ReadonlySet<string>,
  ninos: ReadonlySet<string>,
  employees: readonly ImportEmployee[],
): ImportFrequency | undefined {
  const chosen = chosenPeople(people?.names ?? [], employees);
  const ofNames = Array.from(chosen.values(), ({ payrollId }) => payrollId ?? "");
  return commonFrequency({ payrollIds: people ? ofNames : payrollIds, ninos }, employees);
}

export async function surveyFile({
  rows,
  headers,
  mapping,
  employees,
}: FileToSurvey): Promise<FileSurvey> {
  const { dateFormat, headerRow = 1 } = mapping.format;
  const columns = placeColumns(mapping.columns, headers);
  const indexesOf = (...targets: ImportTarget[]) =>
    columns.flatMap(({ target, slot, index }) => (targets.includes(target) && !slot ? index : []));
  const [codeAt, [rateAt = -1], datesAt, idAt, ninoAt] = [
    indexesOf("payCode"),
    indexesOf("rate"),
    indexesOf("date", "periodStart", "periodEnd", "start"),
    indexesOf("payrollId"),
    indexesOf("nino"),
  ];
  const named = hasIdColumn(mapping)
    ? []
    : columns.filter(({ target }) => target === "displayName");
  const names = new Names();
  const codes = new PayCodes();
  const dates = new Set<Day>();
  const payrollIds = new Set<string>();
  const ninos = new Set<string>();
  const withoutFigure = new Set(headers.keys());
  for await (const part of rowsInParts(rows)) {
    for (const read of part.rows.slice(Math.max(0, headerRow - part.firstRowNo + 1))) {
      const cells = plainCells(read);
      if (areHeadingsAgain(cells, headers)) continue;
      if (named.length > 0) names.add(cells, new RowCells(read, mapping.format), named);
      for (const at of codeAt) if (!isBlank(cells[at])) codes.add(cells[at], cells[rateAt]);
      for (const at of datesAt) {
        const found = parseDate(cells[at], dateFormat);
        if (found !== null && found !== UNREADABLE && isWorkday(found.date)) dates.add(found.date);
      }
      for (const at of idAt) {
        const id = parseId(cells[at]);
        if (id !== null && id !== UNREADABLE) payrollIds.add(id);
      }
      for (const at of ninoAt) {
        const key = ninoKey(cells[at]);
        if (key !== null) ninos.add(key);
      }
      for (const at of withoutFigure) {
        if (FIGURE.test(String(cells[at] ?? ""))) withoutFigure.delete(at);
      }
    }
  }
  // Two columns can have the same heading.
  const filled = new Set(headers.filter((_, at) => !withoutFigure.has(at)));
  const emptyColumns = headers.filter((header) => !filled.has(header));
  const people = peopleInFile(names.list(), mapping, employees);
  const freq = freqOf(people, payrollIds, ninos, employees);
  return { codes: codes.list(), dates, ninos, emptyColumns, people, freq };
}
