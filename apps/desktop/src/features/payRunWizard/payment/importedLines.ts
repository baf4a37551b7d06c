/** Imported lines that the user corrects in the payment. */
import type { HourLine } from "@quorvex/contracts/hourLine";
import { isHoursKind, makeHoursLine } from "@quorvex/rules/hours/hourLines";
import { withRolledUpLine } from "./rolledUpHoliday.ts";
import { type RunRow, withLinesEdited } from "./runRow.ts";

/** The box that the user has emptied: that isn't an answer, and 0 is one. */
export function emptiedBox({ kind, hours, rate }: HourLine): "hours" | "rate" | null {
  if (!isHoursKind(kind)) return null;
  if (hours === null) return "hours";
  return hours && rate === null ? "rate" : null;
}

/** The line as it is sent, where an empty box is 0. */
export function sentLine(line: HourLine): HourLine {
  return isHoursKind(line.kind) ? { ...line, hours: line.hours ?? 0, rate: line.rate ?? 0 } : line;
}

/** An empty box pays nothing, and so does a line that has no price yet. */
function repriced(line: HourLine, typed: Pick<HourLine, "hours" | "rate">): HourLine {
  const { kind, code, multiplier, hours, rate } = { ...line, ...typed };
  if (!isHoursKind(kind)) return line;
  const made = makeHoursLine({
    kind,
    code,
    multiplier: multiplier ?? 1,
    hours: hours ?? 0,
    rate: rate ?? 0,
  });
  return { ...made, hours: hours ?? null, rate: rate ?? null, amount: made.amount ?? 0 };
}

/** The row after its line at `index` was given other hours or another rate. */
export function withLineTyped(
  row: RunRow,
  index: number,
  typed: Pick<HourLine, "hours" | "rate">,
): RunRow {
  const lines = (row.hourLines ?? []).map((line, at) =>
    at === index ? repriced(line, typed) : line,
  );
  return withLinesEdited(row, withRolledUpLine(lines));
}
