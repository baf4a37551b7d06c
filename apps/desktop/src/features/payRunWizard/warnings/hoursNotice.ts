/** Holiday and sick pay are paid beside the hours worked, so the usual hours would pay those days twice. */
import { leavingDayOf } from "@quorvex/rules/calendar/leavingDay";
import { toPenny } from "@quorvex/rules/money/pounds";
import { formatPence } from "../../../shared/formats/money.ts";
import { hasUsualPay } from "../payment/followRecord.ts";
import type { RunRow } from "../payment/runRow.ts";
import { daysText } from "../payment/shortRange.ts";
import type { WorkedRow } from "../payment/workRow.ts";
import type { T } from "../texts.ts";
import { sickHoursOf } from "./sickHours.ts";
import {
  type CalculatedRow,
  EVERYWHERE,
  isCalculated,
  type Warnings,
  type WarningText,
} from "./warning.ts";

export type HoursNotice =
  | {
      kind: "over";
      worked: number;
      hol: number;
      sick: number;
      total: number;
      normal: number;
      target: number;
      /** Sick days that an earlier payment has paid as worked. */
      earlier: string;
    }
  | { kind: "restore"; worked: number; before: number; target: number; isAbsent: boolean };

const warningKey = ({ workingHours, holiday }: RunRow, sick: number) =>
  [workingHours ?? 0, holiday?.hours ?? 0, ...(sick > 0 ? [sick] : [])].join("|");

/** `leaver` asks how much is owed at all. */
function hasLeftBefore({ facts, payment }: CalculatedRow): boolean {
  const leavingDay = leavingDayOf(facts);
  return leavingDay !== null && leavingDay < (payment.payroll.payment.period?.start ?? "");
}

export function hoursNoticeOf(payment: WorkedRow): HoursNotice | null {
  const { row, usual } = payment;
  if (row.salaryType !== "hourly" || row.hourLines || !isCalculated(payment)) return null;
  if (hasLeftBefore(payment)) return null;
  const worked = row.workingHours ?? 0;
  const { all: sick, daysPaidBefore } = sickHoursOf(payment);
  const hol = row.holiday?.hours ?? 0;
  const normal = usual.workingHours ?? 0;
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
  if (!isOver) return null;
  const earlier = daysText(daysPaidBefore, payment.basis.paymentDate);
  return { kind: "over", worked, hol, sick, total, normal, target: room, earlier };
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

/** Typing the hours that the notice advises does what its button does. */
export function typedHours(payment: WorkedRow, workingHours: number | null): Partial<RunRow> {
  const { workingHours: usual } = payment.usual;
  const usualRow = { ...payment.row, workingHours: usual, hoursBeforeReduce: null };
  const notice = hoursNoticeOf({ ...payment, row: usualRow });
  const isAdvised = notice?.kind === "over" && notice.target === workingHours;
  return isAdvised ? acceptNotice(usualRow, notice) : { workingHours };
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
  const { hol, sick, earlier } = notice;
  const sickKey = earlier ? "earlierSickHoursOver" : "sickHoursOver";
  const key = sick === 0 ? "hoursOver" : hol === 0 ? sickKey : "sickHolidayHoursOver";
  return t(`createPayrollModal.holiday.${key}`, notice);
}

/** Sick days that were noted after they had been paid as worked can have more hours than this payment. */
function hoursLeftToTakeOff(worked: CalculatedRow, t: T): WarningText | null {
  const { row, usual } = worked;
  // `lateSickHours` asks about typed hours.
  if (row.salaryType !== "hourly" || !hasUsualPay(worked) || hasLeftBefore(worked)) return null;
  const { all, paidBefore } = sickHoursOf(worked);
  const left = toPenny(Math.min(paidBefore, all - (usual.workingHours ?? 0)));
  if (left <= 0) return null;
  const pence = Math.round(left * (row.hourlyPrice ?? 0) * 100);
  const text = t("createPayrollModal.holiday.sickHoursLeft", { left, amount: formatPence(pence) });
  return { text, pence };
}

export const hoursNoticeWarnings = {
  hours: {
    steps: EVERYWHERE,
    textOf(payment, t) {
      const notice = hoursNoticeOf(payment);
      return notice && hoursNoticeText(notice, t);
    },
  },
  sickHoursLeft: { steps: EVERYWHERE, textOf: hoursLeftToTakeOff },
} satisfies Warnings;
