/** Holiday and sick pay are paid beside the hours worked, so the usual hours would pay those days twice. */
import { toPenny } from "@quorvex/rules/money/pounds";
import { formatMoney } from "../../../shared/formats/money.ts";
import type { RunRow } from "../payment/runRow.ts";
import type { WorkedRow } from "../payment/workRow.ts";
import type { T } from "../texts.ts";
import { sickHoursOf } from "./sickHours.ts";
import { EVERYWHERE, type Warnings } from "./warning.ts";

export type HoursNotice =
  | {
      kind: "over";
      worked: number;
      hol: number;
      sick: number;
      total: number;
      normal: number;
      target: number;
    }
  | { kind: "restore"; worked: number; before: number; target: number; isAbsent: boolean };

const warningKey = ({ workingHours, holiday }: RunRow, sick: number) =>
  [workingHours ?? 0, holiday?.hours ?? 0, ...(sick > 0 ? [sick] : [])].join("|");

export function hoursNoticeOf(payment: WorkedRow): HoursNotice | null {
  const { row, facts } = payment;
  if (row.salaryType !== "hourly" || row.hourLines) return null;
  const worked = row.workingHours ?? 0;
  const sick = sickHoursOf(payment);
  const hol = row.holiday?.hours ?? 0;
  const normal = row.holiday?.normalHours ?? (sick > 0 ? (facts?.hoursTotal ?? 0) : 0);
  const isAbsent = normal > 0 && hol + sick > 0;
  const room = isAbsent ? Math.max(0, toPenny(normal - hol - sick)) : Infinity;

  const before = row.hoursBeforeReduce ?? null;
  if (before !== null && Math.min(before, room) !== worked)
    return { kind: "restore", worked, before, target: Math.min(before, room), isAbsent };

  const total = toPenny(worked + hol + sick);
  const isOver =
    isAbsent &&
    worked > room &&
    !row.supplementary &&
    row.hoursWarnDismissed !== warningKey(row, sick);
  return isOver
    ? { kind: "over", worked, hol, sick, total, normal, target: Math.min(worked, room) }
    : null;
}

export function acceptNotice(row: RunRow, notice: HoursNotice): Partial<RunRow> {
  const { worked, target } = notice;
  const before =
    notice.kind === "over"
      ? (row.hoursBeforeReduce ?? worked)
      : notice.isAbsent
        ? row.hoursBeforeReduce
        : null;
  return { workingHours: target, hoursBeforeReduce: before };
}

export function keepHours(row: RunRow, notice: HoursNotice): Partial<RunRow> {
  return notice.kind === "over"
    ? { hoursWarnDismissed: warningKey(row, notice.sick) }
    : { hoursBeforeReduce: null };
}

export function hoursNoticeText(notice: HoursNotice, t: T): string {
  if (notice.kind === "restore") {
    const { worked, before, target } = notice;
    return t("createPayrollModal.holiday.hoursRestore", { worked, before, target });
  }
  const { hol, sick } = notice;
  const key = sick === 0 ? "hoursOver" : hol === 0 ? "sickHoursOver" : "sickHolidayHoursOver";
  return t(`createPayrollModal.holiday.${key}`, notice);
}

/** Earlier sick days that were paid as worked can have more hours than this payment. */
function hoursLeftToTakeOff(payment: WorkedRow, t: T): string | null {
  const { row, facts } = payment;
  const left = toPenny(sickHoursOf(payment) - (facts?.hoursTotal ?? 0));
  if (row.salaryType !== "hourly" || left <= 0) return null;
  const amount = formatMoney(left * (row.hourlyPrice ?? 0));
  return t("createPayrollModal.holiday.sickHoursLeft", { left, amount });
}

export const hoursWarnings = {
  hours: {
    steps: EVERYWHERE,
    textOf(payment, t) {
      const notice = hoursNoticeOf(payment);
      return notice && hoursNoticeText(notice, t);
    },
  },
  sickHoursLeft: { steps: EVERYWHERE, textOf: hoursLeftToTakeOff },
} satisfies Warnings;
