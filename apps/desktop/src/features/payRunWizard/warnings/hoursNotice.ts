/** Holiday and sick pay are paid beside the hours worked, so the usual hours would pay those days twice. */
import { leavingDayOf } from "@quorvex/rules/calendar/leavingDay";
import { toPenny } from "@quorvex/rules/money/pounds";
import {
  hasSickDays,
  openSickHours,
  sickHoursOf,
  sickTimeOf,
} from "@quorvex/rules/pay/payment/sickHours";
import { daysByRecord } from "../payment/daysByRecord.ts";
import { hasUsualPay } from "../payment/followRecord.ts";
import type { RunRow } from "../payment/runRow.ts";
import { shortRange, sickDaysText } from "../payment/shortRange.ts";
import type { WorkedRow } from "../payment/workRow.ts";
import type { T } from "../texts.ts";
import {
  type CalculatedRow,
  EVERYWHERE,
  isCalculated,
  OUTSIDE_PANEL,
  type Warnings,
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
      /** The time whose sick days are paid now, or the sick days if there are earlier ones. */
      days: string;
      hasEarlier: boolean;
      /** The holiday may be one that wasn't taken and is owed on leaving, on top of the hours. */
      mayBeOwed: boolean;
    }
  | { kind: "restore"; worked: number; before: number; target: number; isAbsent: boolean };

const warningKey = ({ workingHours, holiday }: RunRow, sick: number) =>
  [workingHours ?? 0, holiday?.hours ?? 0, ...(sick > 0 ? [sick] : [])].join("|");

/** Its sick days come off the hours as such. */
function holidayHoursOf({ row, facts }: CalculatedRow): number {
  const { hours, days } = row.holiday ?? {};
  const byRecord = daysByRecord(row, facts);
  return byRecord === null || !days ? (hours ?? 0) : toPenny(((hours ?? 0) * byRecord) / days);
}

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
  // Whoever types the hours knows of the sick days.
  const { payment: calculated } = payment.payment.payroll;
  const sickness = hasUsualPay(payment)
    ? sickHoursOf(payment.facts, calculated, row.hourlyPrice ?? 0)
    : null;
  const sick = sickness?.hours ?? 0;
  const isUndated = !row.holiday?.from && row.holiday?.method !== "rolledUp";
  const mayBeOwed = isUndated && payment.payment.effects.isFinal;
  // Beside sickness there is no second question: such a holiday is mostly one that wasn't taken. Typed hours can be those of
  // a part of the period, so the usual ones tell nothing of them.
  const isKnown = sick > 0 || !hasUsualPay(payment);
  const hol = mayBeOwed && isKnown ? 0 : holidayHoursOf(payment);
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
  const { days: sickDays = [], earlierHours = 0 } = sickness ?? {};
  const hasEarlier = earlierHours > 0;
  const { start = "", end = "" } = sickTimeOf(calculated) ?? {};
  const days = hasEarlier ? sickDaysText(sickDays, payment) : shortRange(start, end);
  const hours = { worked, hol, sick, total, normal, target: room };
  return { kind: "over", ...hours, days, hasEarlier, mayBeOwed };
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
  const { hasEarlier, mayBeOwed, ...params } = notice;
  const { hol, sick } = params;
  const sickKey = hasEarlier ? "earlierSickHoursOver" : "sickHoursOver";
  const holidayKey = mayBeOwed ? "owedHoursOver" : "hoursOver";
  const key = sick === 0 ? holidayKey : hol === 0 ? sickKey : "sickHolidayHoursOver";
  return t(`createPayrollModal.holiday.${key}`, params);
}

/**
 * Asked once the employee is back. Until then, `hours` asks about each payment by the hour. Typing the hours, or the salary that
 * has taken their place, answers it.
 */
function keptHoursWarning(worked: CalculatedRow, t: T): string | null {
  const { row, facts, payment } = worked;
  const isHourly = row.salaryType === "hourly";
  if (!(isHourly ? row.workingHours : row.salary) || row.supplementary || row.pal) return null;
  // A file has the hours of its own payment, and says nothing of earlier ones.
  const isFromFile = isHourly && Boolean(row.hourLines) && !row.linesEdited;
  // A payment of a whole month on leave asks nothing until some pay is typed.
  const wasAsked = Boolean(isHourly ? worked.usual.workingHours : worked.usual.salary);
  const isAnswered = wasAsked && !hasUsualPay(worked) && !isFromFile;
  if (isAnswered || (isHourly && hasSickDays(facts, payment.payroll.payment))) return null;
  const { days } = openSickHours(facts);
  return days.length > 0 ? t("sickness.keptHours", { days: sickDaysText(days, worked) }) : null;
}

export const hoursNoticeWarnings = {
  hours: {
    steps: OUTSIDE_PANEL,
    textOf(payment, t) {
      const notice = hoursNoticeOf(payment);
      return notice && hoursNoticeText(notice, t);
    },
  },
  keptHours: { steps: EVERYWHERE, textOf: keptHoursWarning },
} satisfies Warnings;
