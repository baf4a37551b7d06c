/** Imported lines that the user corrects in the payment. */
import type { HourLine } from "@quorvex/contracts/hourLine";
import { hasHours, makeHoursLine } from "@quorvex/rules/hours/hourLines";
import { withRolledUpLine } from "./rolledUpHoliday.ts";
import { type Facts, type RunRow, withLines, withLinesEdited } from "./runRow.ts";

/** The box that the user has emptied: that isn't an answer, and 0 is one. */
export function emptiedBox(line: HourLine): "hours" | "rate" | null {
  if (!hasHours(line)) return null;
  const { hours, rate } = line;
  if (hours === null) return "hours";
  return hours && rate === null ? "rate" : null;
}

/** The line as it is sent, where an empty box is 0. */
export function sentLine(line: HourLine): HourLine {
  return hasHours(line) ? { ...line, hours: line.hours ?? 0, rate: line.rate ?? 0 } : line;
}

/** What can be typed in a line: its hours and rate, or the amount of one without hours. */
export type TypedLine = Partial<Pick<HourLine, "hours" | "rate" | "amount">>;

/** An empty box pays nothing, and so does a line that has no price yet. */
function repriced(line: HourLine, typed: TypedLine): HourLine {
  if (!hasHours(line)) return { ...line, ...typed };
  const { kind, code, multiplier, hours, rate } = { ...line, ...typed };
  const made = makeHoursLine({
    kind,
    code,
    multiplier: multiplier ?? 1,
    hours: hours ?? 0,
    rate: rate ?? 0,
  });
  return { ...line, ...made, hours: hours ?? null, rate: rate ?? null, amount: made.amount ?? 0 };
}

/** A file can have extra pay alone. The usual hours are typed in a line of their own then, and rolled-up holiday pay follows them. */
export function withNormalLine(row: RunRow, { holidayBasis }: Pick<Facts, "holidayBasis">): RunRow {
  const { salaryType, hourLines = [], hourlyPrice, holidayPay } = row;
  const has = (wanted: HourLine["kind"]) => hourLines.some(({ kind }) => kind === wanted);
  if (salaryType !== "hourly" || has("normal")) return row;
  const lacksHolidayPay = holidayBasis === "rolledUp" && !has("rolledUpHoliday") && !holidayPay;
  const normal = makeHoursLine({ kind: "normal", hours: 0, rate: hourlyPrice });
  return withLines(row, [
    { ...normal, amount: 0 },
    ...hourLines,
    ...(lacksHolidayPay ? [{ kind: "rolledUpHoliday" as const, amount: 0 }] : []),
  ]);
}

const isNormal = ({ kind }: HourLine) => kind === "normal";

/** Imported hours are corrected in their lines. A file with extra pay alone leaves the usual hours to the payment. */
export function hasLockedHours({ hourLines = [], linesEdited }: RunRow): boolean {
  const { length } = hourLines.filter(isNormal);
  return length > 1 || (length === 1 && !linesEdited);
}

/** The row after something was typed in its line at `index`. */
export function withLineTyped(row: RunRow, index: number, typed: TypedLine): RunRow {
  const lines = (row.hourLines ?? []).map((line, at) =>
    at === index ? repriced(line, typed) : line,
  );
  return withLinesEdited(row, withRolledUpLine(lines));
}

/** Hours or a rate that were typed beside imported extra pay. */
export function withBasicTyped(row: RunRow, facts: Facts, typed: TypedLine): RunRow {
  const lined = withNormalLine(row, facts);
  return withLineTyped(lined, lined.hourLines?.findIndex(isNormal) ?? -1, typed);
}
