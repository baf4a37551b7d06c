/** Validates an hours breakdown and checks that it matches its payroll row. */
import type { HourLine, HourLineKind } from "@quorvex/contracts/hourLine";
import type { Refusal } from "@quorvex/contracts/refusal";
import { poundsOf } from "../money/pounds.ts";
import {
  type CarriedAddition,
  hasHours,
  isLineKind,
  KIND_TARGET,
  linesTotals,
  type LinesTotals,
  makeHoursLine,
  MAX_LINES,
  MAX_MULTIPLIER,
} from "./hourLines.ts";
import { centiHours, hoursLinePence, multiplierFraction, pence } from "./hourLinesPence.ts";

export type LineProblem =
  | "LINE_INVALID"
  | "LINE_KIND"
  | "LINE_AMOUNT"
  | "LINE_HOURS"
  | "LINE_RATE"
  | "LINE_MULTIPLIER"
  | "LINE_AMOUNT_MISMATCH"
  | "LINE_HOURS_NOT_ALLOWED";

export type BreakdownProblem =
  | LineProblem
  | "LINES"
  | "LINE_CODE"
  | "LINE_FIELDS"
  | "FIXED_SALARY_LINES"
  | "HOURS"
  | "RATES"
  | "RATE"
  | "TOTALS";

/** `SentLine` is unvalidated client input. `SoundLine` has passed `lineProblems`. */
type SentLine = Readonly<Record<string, unknown>>;
type SoundLine = SentLine & Pick<HourLine, "kind" | "multiplier" | "code" | "importId">;

const LINE_FIELDS = ["kind", "code", "hours", "rate", "multiplier", "amount", "importId"];
const MAX_CODE = 100;
const ADDITIONS: readonly CarriedAddition[] = ["overtimePay", "holidayPay", "bonus", "commission"];
/** A fixed salary pays these already. */
const IN_THE_SALARY: readonly HourLineKind[] = ["normal", "holiday", "rolledUpHoliday"];

function isLine(line: unknown): line is SentLine {
  return typeof line === "object" && line !== null && !Array.isArray(line);
}

function isFromZero(whole: number | null): boolean {
  return whole !== null && whole >= 0;
}

function isGiven(value: unknown): boolean {
  return value !== undefined && value !== null;
}

export function isAllowedMultiplier(multiplier: unknown): boolean {
  const times = multiplierFraction(multiplier);
  return times !== null && times.n <= MAX_MULTIPLIER * times.d;
}

function hoursProblems({ hours, rate, multiplier }: SentLine): LineProblem[] {
  return [
    ...(isFromZero(centiHours(hours)) ? [] : ["LINE_HOURS" as const]),
    ...(isFromZero(pence(rate)) ? [] : ["LINE_RATE" as const]),
    ...(isAllowedMultiplier(multiplier ?? 1) ? [] : ["LINE_MULTIPLIER" as const]),
  ];
}

export function lineProblems(line: unknown): LineProblem[] {
  if (!isLine(line)) return ["LINE_INVALID"];
  const amountPence = pence(line.amount);
  const problems: LineProblem[] = [
    ...(isLineKind(line.kind) ? [] : ["LINE_KIND" as const]),
    ...(isFromZero(amountPence) ? [] : ["LINE_AMOUNT" as const]),
  ];
  if (!hasHours(line)) {
    const areGiven = isGiven(line.hours) || isGiven(line.rate);
    return areGiven ? [...problems, "LINE_HOURS_NOT_ALLOWED"] : problems;
  }
  problems.push(...hoursProblems(line));
  // The amount can only be checked if the other fields are valid.
  if (problems.length > 0) return problems;
  const { hours, rate, multiplier } = line;
  return hoursLinePence({ hours, rate, multiplier }) === amountPence
    ? []
    : ["LINE_AMOUNT_MISMATCH"];
}

/** The validated line, or its first problem. */
function readLine(line: unknown): HourLine | BreakdownProblem {
  const [problem] = lineProblems(line);
  if (problem) return problem;
  const sound = line as SoundLine;
  const { kind, code, hours, rate, multiplier, amount, importId } = sound;
  const isShort = (text: unknown) => typeof text === "string" && text.length <= MAX_CODE;
  if ([code, importId].some((text) => text !== undefined && !isShort(text))) return "LINE_CODE";
  if (!Object.keys(line as object).every((field) => LINE_FIELDS.includes(field))) {
    return "LINE_FIELDS";
  }
  const fields = hasHours(sound)
    ? makeHoursLine({ kind: sound.kind, code, hours, rate, multiplier })
    : { kind, ...(code && { code }) };
  return { ...fields, amount: poundsOf(pence(amount) ?? 0), ...(importId && { importId }) };
}

/** The payroll row that a breakdown came with, as a client sent it. */
export interface BreakdownRow {
  lines: unknown;
  salaryType?: string | null;
  workingHours?: unknown;
  hourlyPrice?: unknown;
  /** The normal hours have several rates, so that the basic pay is their lines' total. */
  basicFromLines?: boolean;
  additions?: Readonly<Partial<Record<CarriedAddition, unknown>>>;
}

export type BreakdownCheck =
  | {
      ok: true;
      basicPence: number;
      /** As the payroll keeps them: numbers, also where the client sent their text. */
      lines: HourLine[];
    }
  | { ok: false; reason: BreakdownProblem; field?: CarriedAddition };

function hourlyRowProblem(
  row: BreakdownRow,
  lines: readonly HourLine[],
  totals: LinesTotals,
): BreakdownProblem | null {
  if (centiHours(row.workingHours) !== totals.hours.normal) return "HOURS";
  if (row.basicFromLines) return null;
  const normal = lines.filter(({ kind }) => kind === "normal");
  const [rate, ...others] = new Set(normal.map((line) => pence(line.rate)));
  if (others.length > 0) return "RATES";
  return rate === undefined || rate === pence(row.hourlyPrice) ? null : "RATE";
}

/**
 * The first addition that differs from its lines' total. Additions without lines are manual and not checked.
 */
function differingAddition(
  { additions = {} }: BreakdownRow,
  lines: readonly HourLine[],
  totals: LinesTotals,
): CarriedAddition | undefined {
  const carried = new Set(lines.map(({ kind }) => KIND_TARGET[kind]));
  return ADDITIONS.find(
    (field) => carried.has(field) && pence(additions[field] ?? 0) !== totals[`${field}Pence`],
  );
}

/** The basic pay of an hourly row is the total of its normal lines, each of which was rounded. */
export function checkBreakdown(row: BreakdownRow): BreakdownCheck {
  const sent: unknown[] = Array.isArray(row.lines) ? row.lines : [];
  if (sent.length === 0 || sent.length > MAX_LINES) return { ok: false, reason: "LINES" };
  const lines: HourLine[] = [];
  for (const line of sent) {
    const read = readLine(line);
    if (typeof read === "string") return { ok: false, reason: read };
    lines.push(read);
  }
  const totals = linesTotals(lines);
  const isHourly = row.salaryType === "hourly";
  if (!isHourly && lines.some(({ kind }) => IN_THE_SALARY.includes(kind))) {
    return { ok: false, reason: "FIXED_SALARY_LINES" };
  }
  const reason = isHourly ? hourlyRowProblem(row, lines, totals) : null;
  if (reason) return { ok: false, reason };
  const field = differingAddition(row, lines, totals);
  if (field) return { ok: false, reason: "TOTALS", field };
  return { ok: true, basicPence: totals.basicPence, lines };
}

export interface HourLinesRefusal extends Refusal {
  reason: BreakdownProblem;
}

export function hourLinesRefusal(reason: BreakdownProblem): HourLinesRefusal {
  return {
    code: "HOUR_LINES_INVALID",
    field: "hourLines",
    reason,
    tr: "Saat dökümü bordro satırıyla uyuşmuyor",
    en: "The hours breakdown does not match the payroll row",
  };
}
