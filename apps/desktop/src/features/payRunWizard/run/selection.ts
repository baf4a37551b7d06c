/** Step 1: who can be ticked, and who is. */
import type { HourLine, HourLineKind } from "@quorvex/contracts/hourLine";
import type { FileNotes, ImportApplied, ImportedPayRow } from "@quorvex/contracts/hoursImport";
import type { Day, DayRange } from "@quorvex/contracts/payPeriod";
import { isHoursKind, LINE_KINDS, linesTotals } from "@quorvex/rules/hours/hourLines";
import { poundsOf, sumPounds } from "@quorvex/rules/money/pounds";
import {
  extraPaymentInfo,
  type ExtraPaymentInfo,
  openRunFlags,
  palOnly,
  type RunFlags,
} from "@quorvex/rules/pay/guards/runEligibility";
import { groupBy } from "../../../shared/formats/lists.ts";
import { withRolledUpLine } from "../payment/rolledUpHoliday.ts";
import type { Facts } from "../payment/runRow.ts";
import { shownNameOf } from "../payment/shownNames.ts";

/** The server's default limit for one pay run. */
export const MAX_MULTI_EMPLOYEES = 1000;

/** By employee id. "extra" is an extra payment in a period that was already paid. */
export type Ticks = ReadonlyMap<string, "normal" | "extra">;

export interface Candidate {
  id: string;
  name: string;
  facts: Facts;
  flags: RunFlags;
  /** Null unless HMRC has accepted a payment for this period. */
  extraOffer: ExtraPaymentInfo | null;
}

export function candidateOf(facts: Facts, paymentDate: Day): Candidate {
  const flags = openRunFlags(facts, paymentDate);
  const isPaid =
    flags.openPayrollBatch?.submissionStatus === "accepted" && !palOnly(facts) && !flags.aggBlock;
  return {
    id: facts._id,
    name: shownNameOf(facts),
    facts,
    flags,
    extraOffer: isPaid ? extraPaymentInfo(facts, paymentDate) : null,
  };
}

/** A payment after leaving has to wait until HMRC has accepted the final payment. */
export function rowSelectable({ facts, flags }: Candidate): boolean {
  return (
    !flags.hasOpenPayrollThisPeriod && (!palOnly(facts) || facts.palInfo?.finalAccepted === true)
  );
}

/** "Select all" and imports never tick a leaver. */
export function isBulkSelectable(candidate: Candidate): boolean {
  return rowSelectable(candidate) && !palOnly(candidate.facts);
}

/** Whoever is ticked already, such as a leaver, takes the hours of an import too. An extra payment has none. */
export function canTakeHours(candidate: Candidate, ticks: Ticks): boolean {
  const isOrdinary = ticks.get(candidate.id) === "normal" && isTicked(candidate, ticks);
  return isOrdinary || isBulkSelectable(candidate);
}

/** A tick outlives a change of the payday, but counts only while the payday allows it. */
export function isTicked(candidate: Candidate, ticks: Ticks): boolean {
  const tick = ticks.get(candidate.id);
  return tick === "extra"
    ? candidate.extraOffer?.ok === true
    : tick === "normal" && rowSelectable(candidate);
}

/** True if no more of the listed employees can be ticked, because all are or the run has reached its limit. */
export function isSelectionFull(
  all: readonly Candidate[],
  listed: readonly Candidate[],
  ticks: Ticks,
): boolean {
  const isChosen = (candidate: Candidate) => isTicked(candidate, ticks);
  const selectable = listed.filter(isBulkSelectable);
  return (
    selectable.some(isChosen) &&
    (selectable.every(isChosen) || all.filter(isChosen).length >= MAX_MULTI_EMPLOYEES)
  );
}

/** Ticks the listed employees as far as the run limit allows, or unticks them if no more can be ticked. */
export function toggleSelectAll(
  all: readonly Candidate[],
  listed: readonly Candidate[],
  ticks: Ticks,
) {
  const next = new Map(ticks);
  for (const { id, facts } of listed) if (!palOnly(facts)) next.delete(id);
  if (isSelectionFull(all, listed, ticks)) return { ticks: next, isOverLimit: false };

  const room = Math.max(
    0,
    MAX_MULTI_EMPLOYEES - all.filter((candidate) => isTicked(candidate, next)).length,
  );
  const selectable = listed.filter(isBulkSelectable);
  for (const { id } of selectable.slice(0, room)) next.set(id, "normal");
  return { ticks: next, isOverLimit: selectable.length > room };
}

/** Imported pay with the record's hourly rate of that time. */
export interface TakenPay extends ImportedPayRow {
  recordRate?: number | undefined;
  /** The days on which the hours were worked. */
  hoursPeriod?: DayRange | undefined;
}

export function additionsOf(hourLines: readonly HourLine[]): ImportedPayRow["additions"] {
  const totals = linesTotals(hourLines);
  return {
    overtimePay: poundsOf(totals.overtimePayPence),
    holidayPay: poundsOf(totals.holidayPayPence),
    bonus: poundsOf(totals.bonusPence),
    commission: poundsOf(totals.commissionPence),
  };
}

/** True if the record has another rate since the hours were imported, which their pay doesn't have. */
export function hasOldRate({ recordRate, hourlyPrice }: TakenPay, { hourlyPrice: now }: Facts) {
  return recordRate !== undefined && now !== recordRate && now !== hourlyPrice;
}

/** Hours that were given to the run, from a file or from the phone. */
export interface RunImport {
  importId: string;
  /** Also names the hours from the phone. */
  fileName: string;
  isFromPhone: boolean;
  /** The same for each import of one sheet of one file. */
  fileKey?: string | undefined;
  /** The days on which the hours were worked. */
  period?: DayRange | undefined;
  /** By employee id. Somebody who can't be ticked with the others, such as a leaver, has them once ticked. */
  rows: ReadonlyMap<string, TakenPay>;
  skipped: ImportApplied["skipped"];
  /** Ids of people in the run whose salary is all that the file has for them. */
  salaries?: readonly string[] | undefined;
  /** People of the file without an employee's record. */
  withoutRecord?: readonly string[] | undefined;
  /** What the file says of people, and that needs no answer. */
  notes?: readonly FileNotes[] | undefined;
}

export type ImportSource = Omit<RunImport, "rows">;

/** An import's rows for the company's employees, and who of them is ticked for it. */
export function admitImport(
  { candidates, ticks }: { candidates: readonly Candidate[]; ticks: Ticks },
  imported: readonly ImportedPayRow[],
  hoursPeriod?: DayRange,
) {
  const byId = new Map(candidates.map((candidate) => [candidate.id, candidate]));
  const rows = new Map<string, TakenPay>();
  const tickable: string[] = [];
  const notSelectable: ImportApplied["skipped"] = [];
  for (const row of imported) {
    const { employeeId } = row;
    const candidate = byId.get(employeeId);
    if (candidate) {
      const recordRate = candidate.facts.hourlyPrice;
      rows.set(employeeId, { ...row, recordRate, hoursPeriod });
    }
    if (candidate && canTakeHours(candidate, ticks)) tickable.push(employeeId);
    else
      notSelectable.push({
        employeeId,
        name: candidate?.name ?? "",
        code: "NOT_SELECTABLE",
        params: {},
      });
  }
  return { rows, tickable, notSelectable };
}

/** An import of the same sheet takes the place of the one before. */
export function withImport(earlier: readonly RunImport[], latest: RunImport): RunImport[] {
  const isSame = ({ importId, fileKey }: RunImport) =>
    importId === latest.importId || (fileKey !== undefined && fileKey === latest.fileKey);
  return [...earlier.filter((one) => !isSame(one)), latest];
}

/** Rolled-up holiday pay follows from the other lines. */
const isOwn = ({ kind }: Pick<HourLine, "kind">) => kind !== "rolledUpHoliday";
/** An import replaces only the kinds of pay that it has. */
const KINDS = LINE_KINDS.filter((kind) => isOwn({ kind }));

const linesIn = ({ rows }: Pick<RunImport, "rows">, id: string, kind: HourLineKind) =>
  rows.get(id)?.hourLines.filter((line) => line.kind === kind) ?? [];

/**
 * The people for whom an import says what they get of one kind, such as overtime. A file with bonuses also says who has none, but a
 * list of extras can have hours for one person and doesn't change those of the others.
 */
export function peopleIn(
  one: Pick<RunImport, "rows" | "salaries">,
  kind: HourLineKind,
): ReadonlySet<string> {
  const paid = [...one.rows.keys()].filter((id) => linesIn(one, id, kind).length > 0);
  if (isHoursKind(kind) || paid.length === 0) return new Set(paid);
  return new Set([...one.rows.keys(), ...(one.salaries ?? [])]);
}

/**
 * True if a later file has this pay for more than half of an earlier one's people: it is mostly a corrected one. Overtime and
 * holidays go with the hours beside which they stood.
 */
function replaces(later: RunImport, earlier: RunImport, kind: HourLineKind): boolean {
  if (later.isFromPhone || earlier.isFromPhone) return false;
  const isBesideHours = isHoursKind(kind) && peopleIn(earlier, "normal").size > 0;
  const skipped = earlier.skipped.map(({ employeeId }) => employeeId);
  return [kind, ...(isBesideHours ? ["normal" as const] : [])].some((own) => {
    const now = peopleIn(later, own);
    const people = [...new Set([...peopleIn(earlier, own), ...skipped])];
    return people.filter((id) => now.has(id)).length * 2 > people.length;
  });
}

interface PaidLine {
  line: HourLine;
  from: RunImport;
}

const hasHours = ({ rows }: RunImport, id: string) =>
  rows.get(id)?.hourLines.some(({ kind }) => kind === "normal") === true;

/** Tells which earlier lines an import takes the place of. */
function replacedBy(now: RunImport, earlier: readonly RunImport[]) {
  const people = new Map(KINDS.map((kind) => [kind, peopleIn(now, kind)]));
  const corrected = new Map(
    earlier.map((one) => [one, KINDS.filter((kind) => replaces(now, one, kind))]),
  );
  return (id: string, { line: { kind }, from }: PaidLine) => {
    const isIn = (own: HourLineKind) =>
      people.get(own)?.has(id) === true || corrected.get(from)?.includes(own) === true;
    // Whoever is missing in a corrected file has the usual pay, and not a bonus alone.
    const isTied = isHoursKind(kind) || !hasHours(now, id);
    return isIn(kind) || (isTied && hasHours(from, id) && isIn("normal"));
  };
}

/** What the imports pay together, by employee id, and what later ones have replaced. */
function settled(imports: readonly RunImport[]) {
  const paid = new Map<string, PaidLine[]>();
  const replaced: { id: string; lines: PaidLine[]; now: RunImport }[] = [];
  for (const [index, now] of imports.entries()) {
    const isReplaced = replacedBy(now, imports.slice(0, index));
    for (const id of new Set([...paid.keys(), ...now.rows.keys()])) {
      const before = paid.get(id) ?? [];
      const lines = before.filter((one) => isReplaced(id, one));
      if (lines.length > 0) replaced.push({ id, lines, now });
      const own = now.rows.get(id)?.hourLines.filter(isOwn) ?? [];
      const kept = before.filter((one) => !lines.includes(one));
      paid.set(id, [...kept, ...own.map((line) => ({ line, from: now }))]);
    }
  }
  return { paid, replaced };
}

/** The imports that count, in the order in which they came. Some pay nobody, and only say why. */
export function standingImports(imports: readonly RunImport[]): RunImport[] {
  const paying = new Set([...settled(imports).paid.values()].flat().map(({ from }) => from));
  return imports.filter(
    (one, index) =>
      paying.has(one) ||
      !imports.slice(index + 1).some((now) => KINDS.some((kind) => replaces(now, one, kind))),
  );
}

type Lined = Partial<Pick<TakenPay, "hourLines" | "timesheetImportId" | "leftOut" | "doubts">>;

/** Imported pay with lines of other imports, whose remarks then count too. */
function joined(pay: TakenPay, others: readonly Lined[], lines: readonly HourLine[]): TakenPay {
  const all = [pay, ...others];
  const holiday = all.flatMap(({ hourLines = [] }) => hourLines).find((line) => !isOwn(line));
  const hourLines = withRolledUpLine(holiday ? [...lines, holiday] : lines);
  return {
    ...pay,
    hourLines,
    additions: additionsOf(hourLines),
    leftOut: all.flatMap(({ leftOut = [] }) => leftOut),
    doubts: all.flatMap(({ doubts = [] }) => doubts),
  };
}

/** By employee id: what the imports pay together. */
export function importedRowsOf({
  imports,
}: {
  imports: readonly RunImport[];
}): ReadonlyMap<string, TakenPay> {
  return new Map(
    [...settled(imports).paid].flatMap(([id, paid]) => {
      const first = (paid.find(({ line }) => line.kind === "normal") ?? paid[0])?.from;
      const pay = first?.rows.get(id);
      if (!pay) return [];
      const own = paid.flatMap(({ line, from }) => (from === first ? line : []));
      const others = paid.filter(({ from }) => from !== first);
      if (others.length === 0 && own.length === pay.hourLines.filter(isOwn).length)
        return [[id, pay] as const];
      const lines = others.map(({ line, from }) => ({ ...line, importId: from.importId }));
      const rows = [...new Set(others.map(({ from }) => from))].flatMap(
        ({ rows: theirs }) => theirs.get(id) ?? [],
      );
      return [[id, joined(pay, rows, [...own, ...lines])] as const];
    }),
  );
}

/** True for a line that other hours replace: also overtime and holidays of the same import. */
function goesWithHours({ hourLines = [], timesheetImportId }: Lined): (line: HourLine) => boolean {
  const sourceOf = ({ importId = timesheetImportId }: HourLine) => importId;
  const sources = new Set(hourLines.filter(({ kind }) => kind === "normal").map(sourceOf));
  return (line) => isHoursKind(line.kind) && sources.has(sourceOf(line));
}

/** Hours from the phone, with what a payment has from files beside its hours. */
export function withExtrasOf(row: Lined, pay: TakenPay): TakenPay {
  const { hourLines = [], timesheetImportId } = row;
  const isReplaced = goesWithHours(row);
  const kept = hourLines
    .filter((line) => isOwn(line) && !isReplaced(line))
    .map((line) => ({ importId: timesheetImportId, ...line }));
  return joined(pay, kept.length > 0 ? [row] : [], [...pay.hourLines.filter(isOwn), ...kept]);
}

/** Each line is rounded to a penny. */
const ROUNDING_POUNDS = 0.1;

/** People whose hours or extra pay from some files are replaced by those of a later one, or missing in it. */
export interface ReplacedPay {
  part: "hours" | "amounts";
  /** The names of the files. */
  before: string;
  now: string;
  employeeIds: string[];
}

/** Two weeks in two files look like a corrected file, so only the user knows whether both are owed. */
export function replacedPay(imports: readonly RunImport[]): ReplacedPay[] {
  const found = new Map<string, ReplacedPay>();
  const lost = settled(imports).replaced.flatMap(({ id, lines, now }) => {
    const areHours = lines.some(({ line }) => line.kind === "normal");
    return lines.map(({ line, from }) => {
      const part = areHours && isHoursKind(line.kind) ? ("hours" as const) : ("amounts" as const);
      return { id, part, line, from, now };
    });
  });
  for (const [, own] of groupBy(lost, ({ id, part }) => `${part} ${id}`)) {
    const [{ id, part, now } = {}] = own.slice(-1);
    // Whoever took the hours from the phone has seen both.
    const files = new Set(own.flatMap(({ from }) => (from.isFromPhone ? [] : from)));
    if (!id || !part || !now || now.isFromPhone || files.size === 0) continue;
    // After two files for two weeks, one file can have both.
    const kinds = new Set(own.map(({ line }) => line.kind));
    const lines = (now.rows.get(id)?.hourLines ?? []).filter(({ kind }) => kinds.has(kind));
    const pounds = sumPounds(own.map(({ line }) => line.amount));
    const hasAll = sumPounds(lines.map(({ amount }) => amount)) >= pounds - ROUNDING_POUNDS;
    if (files.size > 1 && hasAll) continue;
    const before = [...new Set([...files].map(({ fileName }) => fileName))].join(", ");
    const key = JSON.stringify([part, before, now.importId]);
    const same = found.get(key) ?? { part, before, now: now.fileName, employeeIds: [] };
    same.employeeIds.push(id);
    found.set(key, same);
  }
  return [...found.values()];
}

/** Overtime and holidays of a file, which the hours from the phone would replace: the phone has one number for each person. */
export function replacedExtras(
  imported: ReadonlyMap<string, Lined>,
  people: readonly { employeeId: string; name: string }[],
): { name: string; pounds: number }[] {
  return people.flatMap(({ employeeId, name }) => {
    const row = imported.get(employeeId) ?? {};
    const extras = (row.hourLines ?? []).filter(({ kind }) => kind !== "normal");
    const pounds = sumPounds(extras.filter(goesWithHours(row)).map(({ amount }) => amount));
    return pounds > 0 ? [{ name, pounds }] : [];
  });
}

export function needsDirectorSettings({ jobTitle, director }: Facts): boolean {
  return jobTitle === "Director" && !director?.code;
}
