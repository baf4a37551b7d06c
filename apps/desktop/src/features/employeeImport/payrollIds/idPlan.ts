/** Decides who is imported and with which payroll ID, and gathers the problems of each row. */
import type { ImportProblem, ImportRowPreview } from "@quorvex/contracts/api/employees";
import type { BulkCheck, NumberingSettings, ShownOwner } from "@quorvex/contracts/payrollIds";
import type { Day } from "@quorvex/contracts/payPeriod";
import { payrollIdKey } from "@quorvex/rules/employment/payrollIdKey";
import { normaliseNino } from "@quorvex/rules/rti/nino";
import { validatePayrollId } from "@quorvex/rules/rti/payId";
import { foldText } from "@quorvex/rules/text/search";
import { formatDate } from "../../../shared/formats/dates.ts";
import { NO_VALUE } from "../../../shared/formats/money.ts";
import { fullName } from "../../../shared/formats/names.ts";
import { EMPLOYEE_IMPORT_FIELDS, type FieldKey } from "../core/fields.ts";
import type { Corrections, ImportRow } from "../core/importRows.ts";
import { fieldLabel, problemText } from "../core/problemText.ts";
import type { ImportJob, LeftOut, PreparedRow } from "../core/runBulkImport.ts";
import type { T } from "../texts.ts";

/** What the server knows of the file's IDs and NI numbers. */
export interface KnownIds {
  /** By `payrollIdKey`. */
  taken: ReadonlyMap<string, ShownOwner | null>;
  /** The active employee who has the NI number, by the number as the file writes it. */
  existingNi: ReadonlyMap<string, BulkCheck["existingNi"][string]>;
}

export interface IdChoices {
  /** True for a row that moves from the previous payroll software: HMRC knows its ID. */
  isExisting: (index: number) => boolean;
  /** New employees without an ID get an automatic one. */
  numbersMissing: boolean;
  /** The rows that the user ticked or unticked. Without a choice, only those who have left are left out. */
  included: ReadonlyMap<number, boolean>;
  today: Day;
}

/** A field that has a problem, or had one until the user corrected it. */
export interface FieldToMend {
  key: FieldKey;
  error?: string;
  warning?: string;
}

export interface PlannedRow extends ImportRow {
  existing: boolean;
  finalId: string;
  auto: boolean;
  leftOut: LeftOut | undefined;
  issues: readonly string[];
  warnings: readonly string[];
  fields: readonly FieldToMend[];
}

/** Most rows have no issue and no warning, so they all share one empty list. */
const NONE: readonly never[] = [];

export function knownIds(checks: readonly BulkCheck[]): KnownIds {
  const taken = checks
    .flatMap(({ ids }) => ids)
    .flatMap((check) =>
      !check.ok && check.reason === "taken" ? [[payrollIdKey(check.id), check.owner] as const] : [],
    );
  const people = checks.flatMap(({ existingNi }) => Object.entries(existingNi));
  return {
    taken: new Map(taken),
    existingNi: new Map(people),
  };
}

/** The values that occur more than once. An empty value never counts. */
function repeatedIn(values: readonly string[]): Set<string> {
  const seen = new Set<string>();
  return new Set(values.filter((value) => value !== "" && (seen.has(value) || !seen.add(value))));
}

function idIssue(id: string, key: string, repeatedKeys: Set<string>, known: KnownIds, t: T) {
  const check = validatePayrollId(id);
  if (!check.ok) return t(`idStep.issues.${check.reason}`, { bad: check.bad ?? "" });
  if (repeatedKeys.has(key)) return t("idStep.issues.twice");
  if (!known.taken.has(key)) return undefined;
  const owner = known.taken.get(key);
  return t(owner?.left ? "idStep.issues.takenByLeaver" : "idStep.issues.taken", {
    name: owner?.name || NO_VALUE,
  });
}

/** Somebody with another name has a wrong NI number. The server refuses it, so the user sees it. */
function isHere({ payload, nicNumber }: ImportRow, { existingNi }: KnownIds): boolean {
  const holder = existingNi.get(nicNumber);
  const wordsOf = (name: string) =>
    foldText(name)
      .split(/[^\p{L}]+/u)
      .filter(Boolean);
  const names = wordsOf(fullName(payload));
  const known = wordsOf(holder?.name ?? "");
  if (!holder || names.length === 0 || known.length === 0) return Boolean(holder);
  return names.some((name) => known.includes(name));
}

function leftOutReason(row: ImportRow, choices: IdChoices, known: KnownIds): LeftOut | undefined {
  if (isHere(row, known)) return "here";
  const hasLeft = Boolean(row.leavingDate && row.leavingDate <= choices.today);
  if (choices.included.get(row.index) ?? !hasLeft) return undefined;
  return hasLeft ? "left" : "unticked";
}

function uncheckedRow(row: ImportRow, choices: IdChoices, known: KnownIds): PlannedRow {
  const { index, payload, fileId, numericCell, name, nicNumber, leavingDate } = row;
  const existing = choices.isExisting(index);
  const leftOut = leftOutReason(row, choices, known);
  // Not `...row`: spreading makes larger and slower objects, and this runs after every edit.
  return {
    index,
    payload,
    fileId,
    numericCell,
    name,
    nicNumber,
    leavingDate,
    existing,
    finalId: leftOut === "here" ? (known.existingNi.get(nicNumber)?.payrollId ?? "") : fileId,
    leftOut,
    auto: !leftOut && !existing && fileId === "" && choices.numbersMissing,
    issues: NONE,
    warnings: NONE,
    fields: NONE,
  };
}

/** An automatic row's `finalId` is empty until `withAutomaticIds` fills it. */
export function planIds(
  rows: readonly ImportRow[],
  choices: IdChoices,
  known: KnownIds,
  t: T,
): PlannedRow[] {
  const planned = rows.map((row) => uncheckedRow(row, choices, known));
  const sent = planned.filter(({ leftOut }) => !leftOut);
  const keys = sent.map(({ fileId }) => payrollIdKey(fileId));
  const ninos = sent.map(({ nicNumber }) => normaliseNino(nicNumber));
  const [repeatedKeys, repeatedNinos] = [repeatedIn(keys), repeatedIn(ninos)];

  function warn(row: PlannedRow, warning: "noId" | "numeric" | "ninoTwice") {
    row.warnings = [...row.warnings, t(`idStep.warnings.${warning}`)];
  }
  sent.forEach((row, position) => {
    const { fileId, existing, leavingDate } = row;
    const issue = fileId
      ? idIssue(fileId, keys[position] ?? "", repeatedKeys, known, t)
      : existing && t("idStep.issues.required");
    if (issue) row.issues = [issue];
    if (!fileId && !existing && !row.auto) warn(row, "noId");
    if (row.numericCell) warn(row, "numeric");
    if (repeatedNinos.has(ninos[position] ?? "")) warn(row, "ninoTwice");
    if (leavingDate) {
      const leaves = t("idStep.warnings.leaves", { date: formatDate(leavingDate) });
      row.warnings = [...row.warnings, leaves];
    }
  });
  return planned;
}

/** Hands out `next` in file order. Rows beyond the list get their number from the server, unseen. */
export function withAutomaticIds(
  rows: readonly PlannedRow[],
  next: readonly string[],
): PlannedRow[] {
  const ids = next.values();
  return rows.map((row) => (row.auto ? { ...row, finalId: ids.next().value ?? "" } : row));
}

const CELLS_TO_MEND = EMPLOYEE_IMPORT_FIELDS.map(({ key }) => key).filter(
  (key) => key !== "payrollId",
);
const MENDABLE: ReadonlySet<string> = new Set(CELLS_TO_MEND);
const PAY_WARNINGS: ReadonlySet<string> = new Set(["pay-missing", "PAY_UNLIKELY"]);
/** Whoever has no pay, or an odd one, needs one of the two amounts. */
const PAY_CELLS: ReadonlySet<FieldKey> = new Set(["salaryType", "fixedSalary", "hourlyPrice"]);

function textAt(problems: readonly ImportProblem[], key: FieldKey, t: T): string | undefined {
  const problem = problems.find(({ field }) => field === key);
  return problem && problemText(problem, t);
}

/** The problems that aren't in a cell. */
function otherTexts(problems: readonly ImportProblem[], t: T): string[] {
  return problems
    .filter(({ field = "" }) => !MENDABLE.has(field))
    .map((problem) => problemText(problem, t));
}

function fieldsToMend(
  { leavingDate }: PlannedRow,
  { refusals, warnings }: Pick<ImportRowPreview, "refusals" | "warnings">,
  corrected: Partial<Record<FieldKey, string>>,
  t: T,
): FieldToMend[] {
  const asksForPay = warnings.some(({ code }) => PAY_WARNINGS.has(code));
  return CELLS_TO_MEND.flatMap((key) => {
    const isUnreadable = key === "leavingDate" && leavingDate === null;
    const error = isUnreadable ? t("idStep.issues.leavingDate") : textAt(refusals, key, t);
    const warning = textAt(warnings, key, t);
    const isShown = error || warning || corrected[key] !== undefined;
    return isShown || (asksForPay && PAY_CELLS.has(key)) ? [{ key, error, warning }] : [];
  });
}

const SOUND: Pick<ImportRowPreview, "refusals" | "warnings"> = { refusals: [], warnings: [] };

/** Adds what the server said of each row, and the fields that the user has corrected. */
export function withPreview(
  rows: readonly PlannedRow[],
  previews: ReadonlyMap<number, ImportRowPreview>,
  corrections: Corrections,
  t: T,
): PlannedRow[] {
  return rows.map((row) => {
    const { index, leftOut, leavingDate, issues, warnings } = row;
    const preview = previews.get(index) ?? SOUND;
    const hasProblem = preview.refusals.length + preview.warnings.length > 0;
    const isOdd = hasProblem || leavingDate === null || corrections.has(index);
    if (leftOut || !isOdd) return row;
    return {
      ...row,
      // The plan has already said what is wrong with the payroll ID.
      issues: issues.length > 0 ? issues : otherTexts(preview.refusals, t),
      warnings: [...warnings, ...otherTexts(preview.warnings, t)],
      fields: fieldsToMend(row, preview, corrections.get(index) ?? {}, t),
    };
  });
}

/** Every reason why the row isn't imported, as one text; empty for none. */
export function refusalText({ issues, fields }: PlannedRow, t: T): string {
  const inFields = fields.flatMap(({ key, error }) =>
    error ? [`${fieldLabel(key, t)} — ${error}`] : [],
  );
  return [...issues, ...inFields].join("; ");
}

function preparedRow({ index, payload, existing, auto, fileId, finalId }: PlannedRow): PreparedRow {
  const { starterType: _, ...withoutStarter } = payload;
  return {
    key: index,
    payload: {
      ...(existing
        ? { ...withoutStarter, starter: { source: "existing", declaration: "", p45: {} } }
        : payload),
      ...(auto
        ? { payrollIdMode: "auto", payrollIdPreview: finalId }
        : { payrollIdMode: "manual", payrollId: fileId }),
    },
  };
}

export function importJob(
  rows: readonly PlannedRow[],
  numbering: NumberingSettings | undefined,
  saveNumbering: boolean,
  t: T,
): ImportJob {
  const asked = rows.filter(({ leftOut }) => !leftOut);
  const prepared = asked.filter((row) => refusalText(row, t) === "");
  const missingSettings = (prepared.some(({ auto }) => auto) && numbering) || null;
  return {
    prepared: prepared.map(preparedRow),
    refusedRows: asked
      .map((row) => ({ key: row.index, text: refusalText(row, t) }))
      .filter(({ text }) => text !== ""),
    skippedRows: rows.flatMap(({ index, name, finalId, leftOut }) =>
      leftOut ? [{ key: index, name, payrollId: finalId, leftOut }] : [],
    ),
    missingSettings,
    saveAsCompanySetting: missingSettings !== null && saveNumbering,
    names: new Map(rows.map(({ index, name }) => [index, name])),
  };
}

/** What the server checks before the import: every row that isn't left out. */
export function rowsToPreview(rows: readonly PlannedRow[]): PreparedRow[] {
  return rows.filter(({ leftOut }) => !leftOut).map(preparedRow);
}
