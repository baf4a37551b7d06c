/** Holiday hours are paid beside the hours worked, so the usual hours would pay those days twice. */
import { toPenny } from "@quorvex/rules/money/pounds";
import type { RunRow } from "../run/runRow.ts";

export type HoursNotice =
  | { kind: "over"; worked: number; hol: number; total: number; normal: number; target: number }
  | { kind: "restore"; worked: number; before: number; target: number };

const warningKey = ({ workingHours, holiday }: RunRow) =>
  `${workingHours ?? 0}|${holiday?.hours ?? 0}`;

export function hoursNoticeOf(row: RunRow): HoursNotice | null {
  if (row.salaryType !== "hourly" || row.hourLines) return null;
  const worked = row.workingHours ?? 0;
  const [normal, hol] = [row.holiday?.normalHours ?? 0, row.holiday?.hours ?? 0];
  const room = normal > 0 && hol > 0 ? Math.max(0, toPenny(normal - hol)) : Infinity;

  const before = row.hoursBeforeReduce ?? null;
  if (before !== null && Math.min(before, room) !== worked)
    return { kind: "restore", worked, before, target: Math.min(before, room) };

  const total = toPenny(worked + hol);
  const isOver =
    room !== Infinity &&
    total > normal &&
    !row.supplementary &&
    row.hoursWarnDismissed !== warningKey(row);
  return isOver
    ? { kind: "over", worked, hol, total, normal, target: Math.min(worked, room) }
    : null;
}

export function acceptNotice(row: RunRow, { kind, worked, target }: HoursNotice): Partial<RunRow> {
  const before =
    kind === "over"
      ? (row.hoursBeforeReduce ?? worked)
      : row.holiday
        ? row.hoursBeforeReduce
        : null;
  return { workingHours: target, hoursBeforeReduce: before };
}

export function keepHours(row: RunRow, { kind }: HoursNotice): Partial<RunRow> {
  return kind === "over" ? { hoursWarnDismissed: warningKey(row) } : { hoursBeforeReduce: null };
}
