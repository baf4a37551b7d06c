/** Holiday and sick pay are paid beside the hours worked, so the usual hours would pay those days twice. */
import { normaliseFreq } from "@quorvex/rules/calendar/payPeriods";
import { toPenny } from "@quorvex/rules/money/pounds";
import { workedDays } from "@quorvex/rules/pay/payment/absencePay";
import { leavePayOf } from "@quorvex/rules/pay/payment/leavePayOf";
import { usualPay } from "@quorvex/rules/pay/usualPay";
import { formatMoney } from "../../../shared/formats/money.ts";
import { employedDays } from "../payment/employedDays.ts";
import type { RunRow } from "../payment/runRow.ts";
import type { WorkedRow } from "../payment/workRow.ts";
import type { T } from "../texts.ts";
import { hasUsualPay } from "./overpay.ts";
import { owedBeforePeriod } from "./startedBefore.ts";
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
      isPartPeriod: boolean;
    }
  | { kind: "restore"; worked: number; before: number; target: number; isAbsent: boolean };

const warningKey = ({ workingHours, holiday }: RunRow, sick: number) =>
  [workingHours ?? 0, holiday?.hours ?? 0, ...(sick > 0 ? [sick] : [])].join("|");

/** Somebody who starts or leaves within the period has worked only a part of its usual hours. */
function employedShare({ facts, payment }: WorkedRow): number {
  const { period, coveredRange = period } = payment?.payroll.payment ?? {};
  if (!facts || !coveredRange) return 1;
  const { all, employed } = employedDays(facts, coveredRange);
  // Pay after leaving is for earlier periods.
  return employed.length === 0 ? 1 : employed.length / all.length;
}

export function hoursNoticeOf(payment: WorkedRow): HoursNotice | null {
  const { row, facts } = payment;
  if (row.salaryType !== "hourly" || row.hourLines || shareOutsideLeave(payment) === 0) return null;
  // `leftBefore` asks for no hours at all.
  if (facts && hasLeftBefore(payment) && hasUsualPay(row, facts)) return null;
  const worked = row.workingHours ?? 0;
  const sick = sickHoursOf(payment);
  const hol = row.holiday?.hours ?? 0;
  const usual = row.holiday?.normalHours ?? (sick > 0 ? (facts?.hoursTotal ?? 0) : 0);
  const share = employedShare(payment);
  const normal = toPenny(usual * row.periodsCovered * share);
  const isAbsent = normal > 0 && hol + sick > 0;
  const room = isAbsent ? Math.max(0, toPenny(normal - hol - sick)) : Infinity;

  const before = row.hoursBeforeReduce ?? null;
  if (before !== null && Math.min(before, room) !== worked)
    return { kind: "restore", worked, before, target: Math.min(before, room), isAbsent };

  const total = toPenny(worked + hol + sick);
  // Typed hours can include those before the first payment's period.
  const isTyped = facts !== undefined && !hasUsualPay(row, facts);
  const owedBefore = isTyped ? (owedBeforePeriod(payment)?.owed ?? 0) : 0;
  const earlier = owedBefore > 0 ? toPenny(owedBefore / (row.hourlyPrice ?? 1)) : 0;
  const isOver =
    isAbsent &&
    worked > toPenny(room + earlier) &&
    !row.supplementary &&
    row.hoursWarnDismissed !== warningKey(row, sick);
  const target = Math.min(worked, room);
  return isOver
    ? { kind: "over", worked, hol, sick, total, normal, target, isPartPeriod: share < 1 }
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

/** Typing the hours that the notice advises does what its button does. */
export function typedHours(payment: WorkedRow, workingHours: number | null): Partial<RunRow> {
  const { row, facts } = payment;
  const usual = facts && usualPay(facts, row.periodsCovered).workingHours;
  const usualRow = { ...row, workingHours: usual ?? null, hoursBeforeReduce: null };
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
  const { isPartPeriod, ...hours } = notice;
  const { hol, sick } = hours;
  const key = sick === 0 ? "hoursOver" : hol === 0 ? "sickHoursOver" : "sickHolidayHoursOver";
  const text = t(`createPayrollModal.holiday.${key}`, hours);
  return isPartPeriod ? `${text} ${t("createPayrollModal.holiday.partPeriod")}` : text;
}

/** The hours of the days on a leave aren't paid, so nothing can come off them. */
export function shareOutsideLeave({ row, facts, payment }: WorkedRow): number {
  const { paymentDate, period } = payment?.payroll.payment ?? {};
  const freq = normaliseFreq(facts?.payrollType);
  if (!facts || !freq || !paymentDate || !period) return 1;
  const leave = leavePayOf(facts, paymentDate, freq, row.supplementary);
  if (!leave?.replacesSalary) return 1;
  const { worked, all } = workedDays({ facts, period }, leave);
  return all === 0 ? 1 : worked / all;
}

/** True if the employment has no working day in the payment's period. */
function hasLeftBefore({ facts, payment }: WorkedRow): boolean {
  const { period, coveredRange = period } = payment?.payroll.payment ?? {};
  return Boolean(facts && coveredRange && employedDays(facts, coveredRange).employed.length === 0);
}

/** Earlier sick days that were paid as worked can have more hours than this payment. */
function hoursLeftToTakeOff(payment: WorkedRow, t: T): string | null {
  const { row, facts } = payment;
  // For a period after the leaving, hours are owed only if the clerk has typed them.
  const typed = facts && hasUsualPay(row, facts) ? 0 : (row.hoursBeforeReduce ?? row.workingHours);
  const hours = hasLeftBefore(payment)
    ? (typed ?? 0)
    : (facts?.hoursTotal ?? 0) * employedShare(payment);
  const left = toPenny(sickHoursOf(payment) - hours * shareOutsideLeave(payment));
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
