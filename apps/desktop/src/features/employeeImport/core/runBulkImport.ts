import type { ImportProblem } from "@quorvex/contracts/api/employees";
import type { NumberingSettings } from "@quorvex/contracts/payrollIds";
import { personKey } from "@quorvex/rules/employment/samePerson";
import { type Failure, toFailure } from "../../../shared/api/failure.ts";
import { serverErrorText } from "../../../shared/api/serverErrorText.ts";
import { employeesAPI } from "../../../shared/api/services/employees.ts";
import { type T, texts } from "../texts.ts";
import type { Payload } from "./rowValues.ts";

export interface PreparedRow {
  key: number;
  payload: Payload;
  /** How many employees with this birthday and a similar name the preview has shown. */
  others?: number;
}

/** Why a row isn't sent: the person is an employee of the company already, has left, or was unticked. */
export type LeftOut = "here" | "left" | "unticked";

export interface SkippedRow {
  key: number;
  name: string;
  payrollId: string;
  leftOut: LeftOut;
}

/** Not sent, because the preview found that the server would refuse it. */
export interface RefusedRow {
  key: number;
  /** In the user's language. */
  text: string;
}

const SKIP_CODES = { here: "ALREADY_HERE", left: "HAS_LEFT", unticked: "UNTICKED" } as const;

export interface ResultRow {
  key: number;
  /** "unknown": the row was sent and no answer came, so the employee may exist. */
  status: "created" | "failed" | "skipped" | "unknown";
  code?: string;
  field?: string;
  /** "Türkçe / English". */
  message?: string;
  /** What is shown instead of the message. */
  text?: string;
  payrollId?: string;
  /** The automatic ID differs from `previewed`. */
  changed?: boolean;
  previewed?: string;
  /** What stops or spoils the first pay run with a created employee. */
  errors?: readonly ImportProblem[];
}

export interface NamedResult extends ResultRow {
  name: string;
  /** The row as a spreadsheet shows it. */
  rowNumber: number;
  /** What the user has to enter in the new record. */
  toEnter?: string;
}

export interface FailedRow extends Pick<ResultRow, "code" | "field" | "text"> {
  index: number;
  name: string;
  error: string;
}

export interface ImportResult {
  total: number;
  success: number;
  skipped: number;
  unknown: number;
  failed: FailedRow[];
  rows: NamedResult[];
}

export interface ImportJob {
  prepared: PreparedRow[];
  skippedRows?: SkippedRow[];
  refusedRows?: RefusedRow[];
  missingSettings?: NumberingSettings | null;
  saveAsCompanySetting?: boolean;
  names: ReadonlyMap<number, string>;
  toEnter?: ReadonlyMap<number, string>;
  rowNumbers: ReadonlyMap<number, number>;
}

interface ImportRun extends ImportJob {
  companyId: string;
  onProgress?: (percent: number) => void;
}

const CHUNK_SIZE = 50;

function inBothLanguages(textOf: (t: T) => string): string {
  return `${textOf(texts.tr)} / ${textOf(texts.en)}`;
}

/** The results of the chunk that failed and of all the rows after it, which were never sent. */
function resultsAfter(failure: Failure, remaining: PreparedRow[]): ResultRow[] {
  const isUnknown = failure.unconfirmed !== undefined;
  const advice = inBothLanguages((t) => t("employeeImport.result.unknownRow"));
  const message = inBothLanguages((t) =>
    isUnknown ? t("employeeImport.result.notSent") : serverErrorText(failure, t),
  );
  return remaining.map(({ key }, index) =>
    isUnknown && index < CHUNK_SIZE
      ? { key, status: "unknown", message: advice }
      : { key, status: "failed", message },
  );
}

/** By the time of a later row the earlier ones are stored, so twins know of each other. */
function countingEarlierRows(rows: readonly PreparedRow[]): PreparedRow[] {
  const sent = new Map<string, number>();
  return rows.map((row) => {
    const person = personKey(row.payload);
    const earlier = sent.get(person) ?? 0;
    if (person) sent.set(person, earlier + 1);
    return { ...row, others: (row.others ?? 0) + earlier };
  });
}

async function sendChunks(run: ImportRun): Promise<ResultRow[]> {
  const { companyId, prepared, missingSettings } = run;
  // Typed IDs go first, so that no automatic number takes one of them.
  const isAuto = ({ payload }: PreparedRow) => payload.payrollIdMode === "auto";
  const ordered = countingEarlierRows([
    ...prepared.filter((row) => !isAuto(row)),
    ...prepared.filter(isAuto),
  ]);
  const results: ResultRow[] = [];
  for (let sent = 0; sent < ordered.length; sent += CHUNK_SIZE) {
    const rows = ordered.slice(sent, sent + CHUNK_SIZE);
    const saveAsCompanySetting = sent === 0 && run.saveAsCompanySetting === true;
    try {
      // The server numbers rows in the order they arrive.
      const { data } = await employeesAPI.bulkImport({
        companyId,
        rows,
        missingSettings,
        saveAsCompanySetting,
      });
      results.push(...data.results.map((result) => ({ ...result, key: Number(result.key) })));
    } catch (error) {
      return [...results, ...resultsAfter(toFailure(error), ordered.slice(sent))];
    }
    run.onProgress?.(Math.round(((sent + rows.length) / ordered.length) * 100));
  }
  return results;
}

export function mergeSkippedRows(results: ResultRow[], skippedRows: SkippedRow[]): ResultRow[] {
  const skipped = skippedRows.map(({ key, payrollId, leftOut }): ResultRow => ({
    key,
    status: "skipped",
    code: SKIP_CODES[leftOut],
    payrollId,
  }));
  return [...results, ...skipped].toSorted((a, b) => a.key - b.key);
}

const isStored = ({ status, code }: ResultRow) => status === "created" || code === SKIP_CODES.here;

/** Sends the rows in chunks, one request at a time. Never rejects and never retries. */
export async function runBulkImport(run: ImportRun): Promise<ImportResult> {
  const { prepared, skippedRows = [], refusedRows = [], names, rowNumbers, toEnter } = run;
  const refused = refusedRows.map((row): ResultRow => ({ ...row, status: "failed" }));
  const sent = await sendChunks(run);
  const rows = mergeSkippedRows([...sent, ...refused], skippedRows).map((row) => ({
    ...row,
    name: names.get(row.key) ?? `#${row.key}`,
    rowNumber: rowNumbers.get(row.key) ?? row.key,
    ...(isStored(row) && toEnter?.get(row.key) && { toEnter: toEnter.get(row.key) }),
  }));
  const having = (status: ResultRow["status"]) => rows.filter((row) => row.status === status);
  return {
    total: prepared.length + skippedRows.length + refusedRows.length,
    success: having("created").length,
    skipped: having("skipped").length,
    unknown: having("unknown").length,
    failed: having("failed").map(({ key, name, message, code, field, text }) => ({
      index: key,
      name,
      error: message || code || "error",
      code,
      field,
      text,
    })),
    rows,
  };
}
