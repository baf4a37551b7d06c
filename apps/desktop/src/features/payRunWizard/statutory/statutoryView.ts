/** What step 2 shows of a payment's statutory pay. The amounts are the shared calculation's. */
import type { StatutoryLeaveType } from "@quorvex/contracts/employee";
import type { Day, DayRange } from "@quorvex/contracts/payPeriod";
import { daysBetween, toYmd } from "@quorvex/rules/calendar/days";
import { leavePayOf } from "@quorvex/rules/pay/payment/leavePayOf";
import { leaveRange } from "@quorvex/rules/statutory/leaveDays";
import type { StatutoryDue } from "@quorvex/rules/statutory/leavePay";
import {
  LEAVE_TYPES,
  type LeaveRecordField,
  type LeaveType,
} from "@quorvex/rules/statutory/leaveTypes";
import { absencesFromRecord, isSickIn } from "@quorvex/rules/statutory/sickAbsences";
import { formatDate } from "../../../shared/formats/dates.ts";
import { formatPence } from "../../../shared/formats/money.ts";
import type { Facts } from "../run/runRow.ts";
import type { WorkedRow } from "../run/workRow.ts";
import type { T } from "../texts.ts";

export interface LeaveCard {
  key: StatutoryLeaveType;
  due: StatutoryDue;
  weeksInPeriod: number;
  /** The part that is paid at 90% of average earnings: the first six weeks of maternity and adoption pay. */
  first6Pence: number;
  /** The last paid week's rate, rounded up to the penny as a full week pays it. */
  weeklyPence: number;
  usedWeeks: number;
  totalWeeks: number;
  remainingWeeks: number;
  awePounds: number | null;
}

/** Keeps a rate of whole pence from being rounded up by a binary error. */
const TOLERANCE = 1e-9;

export const fullWeekPence = (weeklyPence: number) => Math.ceil(weeklyPence - TOLERANCE);

const inWeeks = (days: number) => Math.max(0, Math.round((days / 7) * 10) / 10);

export function adaptStatutory(
  { key, record, earningsWeeks }: LeaveType,
  facts: Facts,
  due: StatutoryDue,
): LeaveCard {
  const range = leaveRange(key, facts[record]);
  const totalDays = range ? daysBetween(range.start, range.end) + 1 : 0;
  const usedDays = range && due.from ? daysBetween(range.start, due.from) : 0;
  const { num, den } = facts[record]?.awe ?? {};
  return {
    key,
    due,
    weeksInPeriod: Math.round((due.days / 7) * 100) / 100,
    first6Pence: due.weeks.reduce(
      (sum, week) => sum + (week.index < earningsWeeks ? week.pence : 0),
      0,
    ),
    weeklyPence: fullWeekPence(due.weeks.at(-1)?.weeklyPence ?? 0),
    usedWeeks: inWeeks(usedDays),
    totalWeeks: inWeeks(totalDays),
    remainingWeeks: inWeeks(totalDays - usedDays),
    awePounds: typeof num === "number" && den ? num / den / 100 : null,
  };
}

/** One card for each leave that this payment pays. A refused payment has none: its row says why. */
export function leaveCardsOf({ row, facts, payment }: WorkedRow, paymentDate: Day): LeaveCard[] {
  if (!facts || !payment) return [];
  const leave = leavePayOf(facts, paymentDate, payment.payroll.payment.payFreq, row.supplementary);
  if (!leave) return [];
  return LEAVE_TYPES.map((type) => adaptStatutory(type, facts, leave.types[type.key])).filter(
    ({ due }) => due.pence > 0,
  );
}

export function leaveCalculationText(
  { due, first6Pence, weeklyPence, weeksInPeriod }: LeaveCard,
  t: T,
): string {
  if (first6Pence === 0)
    return t("leaveCards.standard", { weekly: formatPence(weeklyPence), weeks: weeksInPeriod });
  return t("leaveCards.split", {
    first: formatPence(first6Pence),
    standard: formatPence(due.pence - first6Pence),
  });
}

type RecordField = LeaveRecordField | "statutorySickPay";

export type MenuBlock =
  | { reason: "offPayroll" }
  | { reason: "other"; type: RecordField; start: Day | null; end: Day | null };

/** The dates of a record that is running in the period; null if it isn't. */
function runningIn(
  facts: Facts,
  field: RecordField,
  period: DayRange,
): { start: Day | null; end: Day | null } | null {
  if (field === "statutorySickPay") {
    const absences = absencesFromRecord(facts.statutorySickPay).filter((absence) =>
      isSickIn(period, absence),
    );
    const latest = absences.toSorted((a, b) => a.start.localeCompare(b.start)).at(-1);
    return latest ? { start: latest.start, end: latest.end ?? null } : null;
  }
  const record = facts[field];
  if (!record?.status) return null;
  const key = LEAVE_TYPES.find((type) => type.record === field)?.key;
  const start = toYmd(record.startDate);
  // A leave without a last day still ends when its weeks run out.
  const end = toYmd(record.finishDate) ?? (key && leaveRange(key, record)?.end) ?? null;
  return start === null || isSickIn(period, { start, end }) ? { start, end } : null;
}

/** Why the sick pay or maternity pay form can't be opened; null if it can. A running record can always be edited. */
export function statutoryMenuBlock(
  facts: Facts,
  field: RecordField,
  period: DayRange,
): MenuBlock | null {
  if (runningIn(facts, field, period)) return null;
  if (facts.offPayrollWorker === true) return { reason: "offPayroll" };
  // Sickness doesn't keep a maternity leave from beginning. Days that both cover are warned of in the row.
  const isMaternity = field === "statutoryMaternityPay";
  const others = LEAVE_TYPES.map(({ record }) => record);
  for (const type of isMaternity ? others : ["statutorySickPay" as const, ...others]) {
    const running = runningIn(facts, type, period);
    if (running) return { reason: "other", type, ...running };
  }
  return null;
}

export function menuBlockText(block: MenuBlock, t: T): string {
  if (block.reason === "offPayroll") return t("createPayrollModal.statMenu.offPayroll");
  const [from, to] = [
    block.start ? formatDate(block.start) : "…",
    block.end ? formatDate(block.end) : "…",
  ];
  return t("createPayrollModal.statMenu.otherActiveNamed", {
    what: t(`createPayrollModal.statMenu.types.${block.type}`),
    from,
    to,
  });
}
