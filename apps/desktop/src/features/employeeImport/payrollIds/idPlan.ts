/** Decides who is imported and with which payroll ID, and gathers the problems of each row. */
import type { ImportRowPreview } from "@quorvex/contracts/api/employees";
import type { BulkCheck, NumberingSettings, ShownOwner } from "@quorvex/contracts/payrollIds";
import type { Day } from "@quorvex/contracts/payPeriod";
import { taxYearOf } from "@quorvex/rules/calendar/taxCalendar";
import { payrollIdKey } from "@quorvex/rules/employment/payrollIdKey";
import { declarationOf, starterSetup } from "@quorvex/rules/employment/starterSetup";
import { toPenny } from "@quorvex/rules/money/pounds";
import { normaliseNino } from "@quorvex/rules/rti/nino";
import { validatePayrollId } from "@quorvex/rules/rti/payId";
import { foldText } from "@quorvex/rules/text/search";
import { NO_VALUE } from "../../../shared/formats/money.ts";
import type { ImportRow } from "../core/importRows.ts";
import { fieldLabel } from "../core/problemText.ts";
import { readDay } from "../core/readDay.ts";
import type { Payload } from "../core/rowValues.ts";
import type { ImportJob, PreparedRow } from "../core/runBulkImport.ts";
import { mayBeUnpaid } from "../core/toldOrigin.ts";
import type { T } from "../texts.ts";
import { type KnownPerson, NONE, type PlannedRow } from "./plannedRow.ts";
import { otherPayText, textsToEnter } from "./toEnter.ts";

/** What the server knows of the file's IDs and NI numbers. */
export interface KnownIds {
  /** By `payrollIdKey`. */
  taken: ReadonlyMap<string, ShownOwner | null>;
  /** The active employee who has the NI number, by the number as the file writes it. */
  existingNi: ReadonlyMap<string, KnownPerson>;
}

export interface IdChoices {
  /** True for a row that moves from the previous payroll software: HMRC knows its ID. */
  isExisting: (index: number) => boolean;
  /** New employees without an ID get an automatic one. */
  numbersMissing: boolean;
  /** The rows that the user ticked or unticked. Without a choice, whoever has left or is here already is left out. */
  included: ReadonlyMap<number, boolean>;
  today: Day;
}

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

/** John Smith with Mary Smith's NI number isn't her: his number is wrong, and he would be lost. */
function hasOtherInitial({ payload }: ImportRow, { name }: KnownPerson): boolean {
  const [own, known] = [payload.firstName, name].map((text) =>
    foldText(text ?? "")
      .trim()
      .charAt(0),
  );
  return Boolean(own && known) && own !== known;
}

/** Excel drops the zeros before a number. Only IDs that still have theirs, such as "0017", say that "8" had some. */
function mayLackZeros(rows: readonly ImportRow[]): (row: ImportRow) => boolean {
  const zeroLed = rows.filter(({ fileId }) => fileId.startsWith("0"));
  const digits = Math.max(0, ...new Set(zeroLed.map(({ fileId }) => fileId.length)));
  return ({ numericCell, fileId }) =>
    numericCell && (fileId.length < digits || !/^\d+$/u.test(fileId));
}

/** "9 staff" counts them. */
const TOTAL = /\b(?:sub-?)?totals?\b|\btoplam|^\d/iu;

function isPerson({ payload, isHeading }: ImportRow): boolean {
  if (isHeading) return false;
  const { firstName = "", lastName = "", nicNumber, dateOfBirth } = payload;
  const name = `${firstName} ${lastName}`.trim();
  return Boolean(nicNumber || dateOfBirth || (name && !TOTAL.test(name)));
}

function leftOutReason(
  row: ImportRow,
  here: KnownPerson | undefined,
  { included, today }: IdChoices,
  isNobody: boolean,
): PlannedRow["leftOut"] {
  const hasLeft = Boolean(row.leavingDate && row.leavingDate <= today);
  const isHere = here !== undefined && !hasOtherInitial(row, here);
  if (included.get(row.index) ?? !(isHere || hasLeft || isNobody)) return undefined;
  if (here) return "here";
  if (isNobody) return "nobody";
  return hasLeft ? "left" : "unticked";
}

/** How somebody came onto the payroll. A starter statement also gives the tax code that the file lacks. */
function withStarter(payload: Payload, isExisting: boolean, today: Day): Payload {
  const { starterType, ...others } = payload;
  if (isExisting) return { ...others, starter: { source: "existing", declaration: "", p45: {} } };
  const declaration = declarationOf(starterType);
  if (!declaration) return payload;
  const starter = { source: "checklist", declaration } as const;
  const { dateStarted: startDate, payrollType: payFreq } = payload;
  const setup = starterSetup({ ...starter, startDate, payFreq, refDate: today });
  // Without a start date, the server would refuse the statement.
  if (!setup.ok) return payload;
  const { taxCode, basisNonCumulative } = setup;
  return { ...others, starter, ...(!payload.taxCode && { taxCode, basisNonCumulative }) };
}

function uncheckedRow(
  row: ImportRow,
  choices: IdChoices,
  known: KnownIds,
  isNobody: boolean,
): PlannedRow {
  const { fileId } = row;
  const existing = choices.isExisting(row.index);
  const here = known.existingNi.get(row.nicNumber);
  const leftOut = leftOutReason(row, here, choices, isNobody);
  return {
    ...row,
    payload: withStarter(row.payload, existing, choices.today),
    existing,
    finalId: leftOut === "here" ? (here?.payrollId ?? "") : fileId,
    leftOut,
    here,
    others: 0,
    auto: !leftOut && !existing && fileId === "" && choices.numbersMissing,
    issues: NONE,
    warnings: NONE,
    toEnter: NONE,
    fields: NONE,
  };
}

/** What two rows of one person share. */
const keysOf = ({ nicNumber, fileId }: ImportRow) =>
  [`NI ${normaliseNino(nicNumber)}`, `ID ${payrollIdKey(fileId)}`].filter((key) => key.length > 3);

const payText = ({ payload: { fixedSalary, hourlyPrice, hoursTotal } }: ImportRow) =>
  [fixedSalary, hourlyPrice, hoursTotal].join();

/** An automatic row's `finalId` is empty until `withAutomaticIds` fills it. */
export function planIds(
  rows: readonly ImportRow[],
  choices: IdChoices,
  known: KnownIds,
  t: T,
): PlannedRow[] {
  // Without any name in the file, the column of the names is missing, not the people.
  const hasPeople = rows.some(isPerson);
  const planned = rows.map((row) => uncheckedRow(row, choices, known, hasPeople && !isPerson(row)));
  const sent = planned.filter(({ leftOut }) => !leftOut);
  const keys = sent.map(({ fileId }) => payrollIdKey(fileId));
  const ninos = sent.map(({ nicNumber }) => normaliseNino(nicNumber));
  const repeatedKeys = repeatedIn(keys);
  const firstByNino = new Map(
    ninos.map((nino, position) => [nino, position] as const).toReversed(),
  );

  const lacksZeros = mayLackZeros(sent);
  const unticked = planned.filter(({ leftOut }) => leftOut === "unticked");
  const untickedByKey = new Map(unticked.flatMap((row) => keysOf(row).map((key) => [key, row])));
  sent.forEach((row, position) => {
    const { fileId, existing, leaversHeading, hasMovedCells } = row;
    const issue = fileId
      ? idIssue(fileId, keys[position] ?? "", repeatedKeys, known, t)
      : existing && t("idStep.issues.required");
    if (issue) row.issues = [issue];
    if (hasMovedCells) row.issues = [...row.issues, t("idStep.issues.movedCells")];
    // Only one row of a person can be imported.
    const other = keysOf(row)
      .flatMap((key) => untickedByKey.get(key) ?? [])
      .find((one) => payText(one) !== payText(row));
    row.toEnter = textsToEnter(row, other, t);
    const nino = ninos[position];
    const isAgain = Boolean(nino) && firstByNino.get(nino ?? "") !== position;
    const warnings = [
      !fileId && !existing && !row.auto && t("idStep.warnings.noId"),
      lacksZeros(row) && t("idStep.warnings.numeric"),
      row.isHidden && t("idStep.warnings.hidden"),
      row.isCrossedOut && t("idStep.warnings.crossedOut"),
      isAgain && t("idStep.warnings.ninoTwice"),
      leaversHeading && t("idStep.warnings.belowLeavers", { heading: leaversHeading }),
      ...row.toEnter,
    ];
    row.warnings = warnings.filter((text) => typeof text === "string");
  });
  for (const row of planned) {
    const text = row.leftOut === "here" && otherPayText(row, t);
    if (text) [row.warnings, row.toEnter] = [[text], [text]];
  }
  return planned;
}

/**
 * Adds whom the server knows by name and birthday. Whoever has the same name is left out too, unless the user has
 * ticked the row.
 */
export function withKnownPeople(
  rows: readonly PlannedRow[],
  previews: ReadonlyMap<number, ImportRowPreview>,
  { included }: Pick<IdChoices, "included">,
): PlannedRow[] {
  return rows.map((row) => {
    const { others = 0, here } = previews.get(row.index) ?? {};
    if (row.leftOut || others === 0) return row;
    if (!here || included.has(row.index)) return { ...row, others };
    const { payrollId: finalId } = here;
    const leftOut = { leftOut: "here", here, finalId, auto: false } as const;
    return { ...row, others, ...leftOut, issues: NONE, warnings: NONE };
  });
}

/**
 * Without totals, and without "Kitchen" and other lines above people: the list of changes, or a remark beside each of them, has
 * named these.
 */
export function withoutOtherLines(rows: readonly PlannedRow[]): PlannedRow[] {
  return rows.filter(({ isHeading, isTotal, leftOut }, index) => {
    const isNamed = isHeading && !rows[index + 1]?.isHeading;
    return leftOut !== "nobody" || !(isTotal || isNamed);
  });
}

/** True if everybody is here already or has left. Whom the user ticks in spite of that doesn't count. */
export function hasNobodyNew(
  rows: readonly PlannedRow[],
  { included }: Pick<IdChoices, "included">,
): boolean {
  const isKnown = ({ index, leftOut, here }: PlannedRow) =>
    leftOut ? leftOut !== "unticked" : here !== undefined && included.has(index);
  return rows.length > 0 && rows.every(isKnown);
}

/** Hands out `next` in file order. Rows beyond the list get their number from the server, unseen. */
export function withAutomaticIds(
  rows: readonly PlannedRow[],
  next: readonly string[],
): PlannedRow[] {
  const ids = next.values();
  return rows.map((row) => (row.auto ? { ...row, finalId: ids.next().value ?? "" } : row));
}

/** Who moves from other software, but may have started too late for it to pay them: HMRC then doesn't know them yet. */
export function recentStarters(rows: readonly PlannedRow[], today: Day): PlannedRow[] {
  return rows.filter(({ existing, leftOut, payload }) => {
    const started = existing && !leftOut && readDay(payload.dateStarted ?? "");
    return started && mayBeUnpaid(started, payload.payrollType, today);
  });
}

/** How many "new" employees have worked here since an earlier tax year: most likely, HMRC knows them. */
export function countStartedEarlier(rows: readonly PlannedRow[], today: Day): number {
  const { start } = taxYearOf(today);
  return rows.filter(({ existing, leftOut, payload }) => {
    const started = !existing && !leftOut && payload.dateStarted;
    return started && (readDay(started) ?? start) < start;
  }).length;
}

/** Every reason why the row isn't imported, as one text; empty for none. */
export function refusalText({ issues, fields }: PlannedRow, t: T): string {
  const inFields = fields.flatMap(({ key, error }) =>
    error ? [`${fieldLabel(key, t)} — ${error}`] : [],
  );
  return [...issues, ...inFields].join("; ");
}

function preparedRow(row: PlannedRow): PreparedRow {
  const { index, auto, fileId, finalId, others } = row;
  const { hourlyPrice } = row.payload;
  const payload =
    typeof hourlyPrice === "number"
      ? { ...row.payload, hourlyPrice: toPenny(hourlyPrice) }
      : row.payload;
  return {
    key: index,
    others,
    payload: {
      ...payload,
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
      leftOut && leftOut !== "nobody" ? [{ key: index, name, payrollId: finalId, leftOut }] : [],
    ),
    missingSettings,
    saveAsCompanySetting: missingSettings !== null && saveNumbering,
    names: new Map(rows.map(({ index, name }) => [index, name])),
    toEnter: new Map(rows.map(({ index, toEnter }) => [index, toEnter.join(" ")])),
    rowNumbers: new Map(rows.map(({ index, rowNumber }) => [index, rowNumber])),
  };
}

/** What the server checks before the import: every row that isn't left out. */
export function rowsToPreview(rows: readonly PlannedRow[]): PreparedRow[] {
  return rows.filter(({ leftOut }) => !leftOut).map(preparedRow);
}
