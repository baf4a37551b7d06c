/** Decides each imported row's payroll ID, and finds what the server would refuse. */
import type { BulkCheck, NumberingSettings, ShownOwner } from "@quorvex/contracts/payrollIds";
import { payrollIdKey } from "@quorvex/rules/employment/payrollIdKey";
import { normaliseNino } from "@quorvex/rules/rti/nino";
import { validatePayrollId } from "@quorvex/rules/rti/payId";
import { NO_VALUE } from "../../../shared/formats/money.ts";
import type { ImportRow } from "../core/importRows.ts";
import type { ImportJob, PreparedRow } from "../core/runBulkImport.ts";
import type { T } from "../texts.ts";

/** What the server knows of the file's IDs and NI numbers. */
export interface KnownIds {
  /** By `payrollIdKey`. */
  taken: ReadonlyMap<string, ShownOwner | null>;
  /** The payroll ID of the active employee who has the NI number, by the number as the file writes it. */
  existingNi: ReadonlyMap<string, string>;
}

export interface IdChoices {
  /** True for a row that moves from the previous payroll software: HMRC knows its ID. */
  isExisting: (index: number) => boolean;
  edits: ReadonlyMap<number, string>;
  /** New employees without an ID get an automatic one. */
  numbersMissing: boolean;
}

export interface PlannedRow extends ImportRow {
  existing: boolean;
  /** The edit, or else the file's ID. */
  id: string;
  finalId: string;
  auto: boolean;
  skipped: boolean;
  issues: readonly string[];
  warnings: readonly string[];
}

/** Most rows have no issue and no warning, so they all share one empty list. */
const NONE: readonly string[] = [];

export function knownIds(checks: readonly BulkCheck[]): KnownIds {
  const taken = checks
    .flatMap(({ ids }) => ids)
    .flatMap((check) =>
      !check.ok && check.reason === "taken" ? [[payrollIdKey(check.id), check.owner] as const] : [],
    );
  const people = checks.flatMap(({ existingNi }) => Object.entries(existingNi));
  return {
    taken: new Map(taken),
    existingNi: new Map(people.map(([nino, { payrollId }]) => [nino, payrollId])),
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

function uncheckedRow(row: ImportRow, choices: IdChoices, known: KnownIds): PlannedRow {
  const { index, payload, fileId, numericCell, name, nicNumber } = row;
  const id = (choices.edits.get(index) ?? fileId).trim();
  const existing = choices.isExisting(index);
  const ownId = known.existingNi.get(nicNumber);
  const skipped = ownId !== undefined;
  // Not `...row`: spreading makes larger and slower objects, and this runs after every edit.
  return {
    index,
    payload,
    fileId,
    numericCell,
    name,
    nicNumber,
    existing,
    id,
    finalId: ownId ?? id,
    skipped,
    auto: !skipped && !existing && id === "" && choices.numbersMissing,
    issues: NONE,
    warnings: NONE,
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
  const sent = planned.filter(({ skipped }) => !skipped);
  const keys = sent.map(({ id }) => payrollIdKey(id));
  const ninos = sent.map(({ nicNumber }) => normaliseNino(nicNumber));
  const [repeatedKeys, repeatedNinos] = [repeatedIn(keys), repeatedIn(ninos)];

  function warn(row: PlannedRow, warning: "noId" | "numeric" | "ninoTwice") {
    row.warnings = [...row.warnings, t(`idStep.warnings.${warning}`)];
  }
  sent.forEach((row, position) => {
    const { index, id, existing } = row;
    const issue = id
      ? idIssue(id, keys[position] ?? "", repeatedKeys, known, t)
      : existing && t("idStep.issues.required");
    if (issue) row.issues = [issue];
    if (!id && !existing && !row.auto) warn(row, "noId");
    if (id && row.numericCell && !choices.edits.has(index)) warn(row, "numeric");
    if (repeatedNinos.has(ninos[position] ?? "")) warn(row, "ninoTwice");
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

function preparedRow({ index, payload, existing, auto, id, finalId }: PlannedRow): PreparedRow {
  const { starterType: _, ...withoutStarter } = payload;
  return {
    key: index,
    payload: {
      ...(existing
        ? { ...withoutStarter, starter: { source: "existing", declaration: "", p45: {} } }
        : payload),
      ...(auto
        ? { payrollIdMode: "auto", payrollIdPreview: finalId }
        : { payrollIdMode: "manual", payrollId: id }),
    },
  };
}

export function importJob(
  rows: readonly PlannedRow[],
  numbering: NumberingSettings | undefined,
  saveNumbering: boolean,
): ImportJob {
  const missingSettings = (rows.some(({ auto }) => auto) && numbering) || null;
  return {
    prepared: rows.filter(({ skipped }) => !skipped).map(preparedRow),
    skippedRows: rows
      .filter(({ skipped }) => skipped)
      .map(({ index, name, finalId }) => ({ key: index, name, payrollId: finalId })),
    missingSettings,
    saveAsCompanySetting: missingSettings !== null && saveNumbering,
    names: new Map(rows.map(({ index, name }) => [index, name])),
  };
}
