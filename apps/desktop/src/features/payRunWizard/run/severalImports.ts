/** What several files, and hours from the phone, pay together in one run. */
import type { HourLine, HourLineKind } from "@quorvex/contracts/hourLine";
import type { ImportedPayRow } from "@quorvex/contracts/hoursImport";
import { isHoursKind, LINE_KINDS, linesTotals } from "@quorvex/rules/hours/hourLines";
import { poundsOf, sumPounds } from "@quorvex/rules/money/pounds";
import { groupBy } from "../../../shared/formats/lists.ts";
import { withRolledUpLine } from "../payment/rolledUpHoliday.ts";
import type { RunImport, TakenPay } from "./selection.ts";

export function additionsOf(hourLines: readonly HourLine[]): ImportedPayRow["additions"] {
  const totals = linesTotals(hourLines);
  return {
    overtimePay: poundsOf(totals.overtimePayPence),
    holidayPay: poundsOf(totals.holidayPayPence),
    bonus: poundsOf(totals.bonusPence),
    commission: poundsOf(totals.commissionPence),
  };
}

/** Rolled-up holiday pay follows from the other lines. */
const isOwn = ({ kind }: Pick<HourLine, "kind">) => kind !== "rolledUpHoliday";
/** An import replaces only the kinds of pay that it has. */
const KINDS = LINE_KINDS.filter((kind) => isOwn({ kind }));

const pays = ({ rows }: Pick<RunImport, "rows">, id: string, kind: HourLineKind) =>
  rows.get(id)?.hourLines.some((line) => line.kind === kind) === true;

/**
 * The people for whom an import says what they get of one kind, such as overtime. A file with bonuses also says who has none, but a
 * list of extras can have hours for one person and doesn't change those of the others.
 */
export function peopleIn(
  one: Pick<RunImport, "rows" | "salaries">,
  kind: HourLineKind,
): ReadonlySet<string> {
  const paid = [...one.rows.keys()].filter((id) => pays(one, id, kind));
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
  id: string;
  line: HourLine;
  from: RunImport;
}

/** Tells what takes the place of a line: this import, or a later one that corrects it. */
function replacersWith(now: RunImport, later: readonly RunImport[]) {
  const corrected = new Map(
    KINDS.map((kind) => [kind, later.findLast((one) => replaces(one, now, kind))]),
  );
  const people = new Map(
    KINDS.map((kind) => [kind, corrected.get(kind) ? undefined : peopleIn(now, kind)]),
  );
  return ({ id, line: { kind }, from }: PaidLine): RunImport | undefined => {
    if (from === now) return corrected.get(kind);
    const isIn = (own: HourLineKind) => people.get(own)?.has(id) === true;
    const isBesideHours = isHoursKind(kind) && pays(from, id, "normal");
    return isIn(kind) || (isBesideHours && isIn("normal")) ? now : undefined;
  };
}

/** The lines that the imports pay together, by employee id, and those that others have replaced. */
function settled(imports: readonly RunImport[]) {
  const paid = new Map<string, PaidLine[]>();
  const replaced: (PaidLine & { now: RunImport })[] = [];
  for (const [index, from] of imports.entries()) {
    const replacerOf = replacersWith(from, imports.slice(index + 1));
    for (const id of new Set([...paid.keys(), ...from.rows.keys()])) {
      const own = from.rows.get(id)?.hourLines.filter(isOwn) ?? [];
      const kept: PaidLine[] = [];
      for (const one of [...(paid.get(id) ?? []), ...own.map((line) => ({ id, line, from }))]) {
        const now = replacerOf(one);
        if (now) replaced.push({ ...one, now });
        else kept.push(one);
      }
      paid.set(id, kept);
    }
  }
  for (const [id, lines] of paid) {
    // Whoever is missing in a corrected file has the usual pay, and not a bonus alone.
    const isPaid = ({ from }: PaidLine) =>
      !pays(from, id, "normal") || lines.some(({ line }) => line.kind === "normal");
    paid.set(id, lines.filter(isPaid));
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
  const { replaced } = settled(imports);
  // Overtime is named with the hours beside which it stood.
  const keyOf = ({ id, from, now }: (typeof replaced)[number]) =>
    [id, from.importId, now.importId].join(" ");
  const hours = new Set(replaced.filter(({ line }) => line.kind === "normal").map(keyOf));
  const lost = replaced.map((one) => {
    const isInHours = isHoursKind(one.line.kind) && hours.has(keyOf(one));
    return { ...one, part: isInHours ? ("hours" as const) : ("amounts" as const) };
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
