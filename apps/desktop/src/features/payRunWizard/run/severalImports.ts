/**
 * What several files, and hours from the phone, pay together in one run. The user can say that a file is paid on top of the
 * earlier ones. Otherwise, each kind of pay, such as overtime, is settled by itself:
 * - A later file that has it for most of an earlier one's people is a corrected one, and nothing of the earlier one is paid.
 * - Of the other imports, the latest one that has it for somebody counts.
 */
import type { HourLine, HourLineKind } from "@quorvex/contracts/hourLine";
import type { ImportedPayRow, ImportIssue } from "@quorvex/contracts/hoursImport";
import { spanOf } from "@quorvex/rules/calendar/dayRanges";
import { isHoursKind, LINE_KINDS, linesTotals } from "@quorvex/rules/hours/hourLines";
import { areExtraHours } from "@quorvex/rules/hoursImport/words/extraHours";
import { hoursImportIdsOf } from "@quorvex/rules/hoursImport/cells/importIds";
import { poundsOf, sumPounds } from "@quorvex/rules/money/pounds";
import { groupBy } from "../../../shared/formats/lists.ts";
import { withRolledUpLine } from "../payment/rolledUpHoliday.ts";
import { shortRange } from "../payment/shortRange.ts";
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

/** The people whom an import pays one kind, such as overtime. Whoever was off sick has a line with 0 hours. */
export function peopleIn({ rows }: Pick<RunImport, "rows">, kind: HourLineKind): Set<string> {
  const isPaid = (line: HourLine) => line.kind === kind && line.hours !== 0;
  const paid = [...rows].filter(([, pay]) => pay.hourLines.some(isPaid));
  return new Set(paid.map(([id]) => id));
}

type People = ReadonlySet<string>;

/** True if more than half of the people in a file are also in a later one. Hours from the phone correct no file. */
function isCorrected(from: RunImport, now: RunImport, before: People, later: People): boolean {
  const both = [...before].filter((id) => later.has(id));
  return !from.isFromPhone && !now.isFromPhone && both.length * 2 > before.size;
}

/** What a later import does to one kind of pay of an earlier one: corrects all of it, or replaces that of some people. */
function comparedIn(kind: HourLineKind, from: RunImport, now: RunImport) {
  const later = peopleIn(now, kind);
  const hours = { before: peopleIn(from, "normal"), later: peopleIn(now, "normal") };
  const areHoursCorrected = isCorrected(from, now, hours.before, hours.later);
  // Overtime and holidays go with the hours beside which they stood. A bonus does if the later import has bonuses too.
  const followsHours = isHoursKind(kind) || later.size > 0;
  // Whoever has only a salary in a file with bonuses gets none.
  if (!isHoursKind(kind) && later.size > 0) for (const id of now.salaries ?? []) later.add(id);
  return {
    now,
    isCorrected:
      isCorrected(from, now, peopleIn(from, kind), later) || (followsHours && areHoursCorrected),
    replaces: (id: string) =>
      later.has(id) ||
      (followsHours && hours.before.has(id) && hours.later.has(id)) ||
      // Whoever is missing in corrected hours has the usual pay, and not a bonus alone.
      (areHoursCorrected && hours.before.has(id) && !hours.later.has(id)),
  };
}

interface SettledLine {
  id: string;
  line: HourLine;
  from: RunImport;
  /** The later import that replaces the line. Without one, the line is paid. */
  now: RunImport | undefined;
}

/** The lines of all imports, by their kind. */
function settled(imports: readonly RunImport[]): SettledLine[] {
  return LINE_KINDS.filter((kind) => isOwn({ kind })).flatMap((kind) => {
    const compared = imports.map((from, index) => {
      const others = imports.slice(index + 1).filter(({ isAdded }) => !isAdded);
      const later = others.map((now) => comparedIn(kind, from, now));
      return { from, later, correction: later.findLast((one) => one.isCorrected)?.now };
    });
    const corrected = new Set(compared.flatMap(({ from, correction }) => (correction ? from : [])));
    return compared.flatMap(({ from, later, correction }) => {
      const others = later.filter(({ now }) => !corrected.has(now));
      return [...from.rows].flatMap(([id, { hourLines }]) => {
        const now = correction ?? others.findLast(({ replaces }) => replaces(id))?.now;
        return hourLines.flatMap((line) => (line.kind === kind ? { id, line, from, now } : []));
      });
    });
  });
}

/**
 * True if the last import would only replace what other lists have, although it is no corrected one: "Extra shifts.csv" after the
 * week's hours, and tips after a "Christmas bonus". Both are paid then, until the user says otherwise. A list with the same headings,
 * or with an amount again, may be a corrected one.
 */
export function isAnotherList(imports: readonly RunImport[]): boolean {
  const last = imports.at(-1);
  const areExtra = areExtraHours(last?.fileName.replace(/\.\w+$/u, "") ?? "");
  const lost = settled(imports).filter(({ now }) => now !== undefined && now === last);
  return (
    lost.length > 0 &&
    lost.every(({ id, line: { kind, amount }, from }) => {
      const lines = last?.rows.get(id)?.hourLines ?? [];
      const isRepeated = lines.some((one) => one.kind === kind && one.amount === amount);
      const areHeadingsOther = from.headings !== undefined && from.headings !== last?.headings;
      return areHeadingsOther && !isRepeated && (areExtra || !isHoursKind(kind));
    })
  );
}

/** The imports that count, in the order in which they came. Some pay nobody, and only say why. */
export function standingImports(imports: readonly RunImport[]): RunImport[] {
  const paying = new Set(settled(imports).flatMap(({ from, now }) => (now ? [] : from)));
  return imports.filter((one, index) => {
    const named = new Set([...one.rows.keys(), ...one.skipped.map(({ employeeId }) => employeeId)]);
    const salaries = new Set(one.rows.size === 0 ? one.salaries : []);
    const later = imports.slice(index + 1);
    return (
      paying.has(one) ||
      !later.some((now) =>
        // Bonuses don't correct a list of salaries: a rise that it names is still to be entered.
        salaries.size > 0
          ? isCorrected(one, now, salaries, new Set(now.salaries))
          : isCorrected(one, now, named, new Set(now.rows.keys())),
      )
    );
  });
}

type Lined = Partial<
  Pick<TakenPay, "hourLines" | "timesheetImportId" | "leftOut" | "doubts" | "hoursPeriod">
>;

/** Imported pay with lines of other imports, whose remarks then count too. */
function joined(pay: TakenPay, others: readonly Lined[], lines: readonly HourLine[]): TakenPay {
  const all = [pay, ...others];
  const holiday = all.flatMap(({ hourLines = [] }) => hourLines).find((line) => !isOwn(line));
  const hourLines = withRolledUpLine(holiday ? [...lines, holiday] : lines);
  const hoursIds = hoursImportIdsOf({ ...pay, hourLines });
  const isOfHours = ({ timesheetImportId = "" }: Lined) => hoursIds.includes(timesheetImportId);
  return {
    ...pay,
    hourLines,
    hoursPeriod: spanOf(all.flatMap((one) => (isOfHours(one) && one.hoursPeriod) || [])),
    additions: additionsOf(hourLines),
    leftOut: all.flatMap(({ leftOut = [] }) => leftOut),
    doubts: all.flatMap(({ doubts = [] }) => doubts),
  };
}

const sheetOf = ({ fileKey, fileName }: RunImport) => fileKey ?? fileName;

/** What an import has for somebody, without the rows of another week that another import of the same sheet pays. */
function payIn(from: RunImport, id: string, paying: readonly RunImport[]): TakenPay | undefined {
  const pay = from.rows.get(id);
  const weeks = paying.flatMap((one) =>
    one !== from && sheetOf(one) === sheetOf(from) ? (one.period ?? []) : [],
  );
  const isPaid = ({ code, params: { days } }: Pick<ImportIssue, "code" | "params">) =>
    code === "ROWS_LEFT_OUT" &&
    Array.isArray(days) &&
    days.every((day) => weeks.some(({ start, end }) => start <= day && day <= end));
  if (!pay?.leftOut?.some(isPaid)) return pay;
  return { ...pay, leftOut: pay.leftOut.filter((issue) => !isPaid(issue)) };
}

/** By employee id: what the imports pay together. */
export function importedRowsOf({
  imports,
}: {
  imports: readonly RunImport[];
}): ReadonlyMap<string, TakenPay> {
  const paidLines = settled(imports).filter(({ now }) => !now);
  return new Map(
    groupBy(paidLines, ({ id }) => id).flatMap(([id, paid]) => {
      // The hours come first.
      const paying = [...new Set(paid.map(({ from }) => from))];
      const [first] = paying;
      const pay = first && payIn(first, id, paying);
      if (!pay) return [];
      const own = paid.flatMap(({ line, from }) => (from === first ? line : []));
      const others = paid.filter(({ from }) => from !== first);
      if (others.length === 0 && own.length === pay.hourLines.filter(isOwn).length)
        return [[id, pay] as const];
      const lines = others.map(({ line, from }) => ({ ...line, importId: from.importId }));
      const rows = paying.slice(1).flatMap((from) => payIn(from, id, paying) ?? []);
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
  /** The later one. */
  importId: string;
  employeeIds: string[];
}

/** One file can have two weeks. */
function nameIn(imports: readonly RunImport[], { fileName, period }: RunImport): string {
  const isOtherWeek = imports.some(
    (one) => one.fileName === fileName && one.period?.start !== period?.start,
  );
  return period && isOtherWeek ? `${fileName} (${shortRange(period.start, period.end)})` : fileName;
}

/** Two weeks in two files look like a corrected file, so only the user knows whether both are owed. */
export function replacedPay(imports: readonly RunImport[]): ReplacedPay[] {
  const found = new Map<string, ReplacedPay>();
  const lost = settled(imports).flatMap(({ now, ...one }) =>
    now && one.line.amount > 0 ? { ...one, now } : [],
  );
  // Overtime is named with the hours beside which it stood.
  const keyOf = ({ id, from }: SettledLine) => `${id} ${from.importId}`;
  const hours = new Set(lost.filter(({ line }) => line.kind === "normal").map(keyOf));
  const partOf = (one: SettledLine) =>
    isHoursKind(one.line.kind) && hours.has(keyOf(one)) ? "hours" : "amounts";
  for (const [, own] of groupBy(lost, (one) => `${partOf(one)} ${one.id} ${one.now.importId}`)) {
    const [first] = own;
    // Whoever took the hours from the phone has seen both.
    const files = new Set(own.flatMap(({ from }) => (from.isFromPhone ? [] : from)));
    if (!first || first.now.isFromPhone || files.size === 0) continue;
    const { id, now } = first;
    const part = partOf(first);
    // After two files for two weeks, one file can have both.
    const kinds = new Set(own.map(({ line }) => line.kind));
    const lines = (now.rows.get(id)?.hourLines ?? []).filter(({ kind }) => kinds.has(kind));
    const pounds = sumPounds(own.map(({ line }) => line.amount));
    const hasAll = sumPounds(lines.map(({ amount }) => amount)) >= pounds - ROUNDING_POUNDS;
    if (files.size > 1 && hasAll) continue;
    const before = [...new Set([...files].map((one) => nameIn(imports, one)))].join(", ");
    const key = JSON.stringify([part, before, now.importId]);
    const { importId } = now;
    const name = nameIn(imports, now);
    const same = found.get(key) ?? { part, before, now: name, importId, employeeIds: [] };
    same.employeeIds.push(id);
    found.set(key, same);
  }
  return [...found.values()];
}

/** The earlier files whose pay the user can add to that of a later one, or has added. */
export function filesBefore(imports: readonly RunImport[], { importId }: RunImport): string[] {
  const asked = imports.map((one) =>
    one.importId === importId ? { ...one, isAdded: false } : one,
  );
  const own = replacedPay(asked).filter((one) => one.importId === importId);
  return [...new Set(own.map(({ before }) => before))];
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
