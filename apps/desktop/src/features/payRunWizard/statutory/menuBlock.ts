/** Whether the forms for sick pay and maternity pay can be opened from a payment. */
import type { Day, DayRange } from "@quorvex/contracts/payPeriod";
import { toYmd } from "@quorvex/rules/calendar/days";
import { leaveRange } from "@quorvex/rules/statutory/leaveDays";
import { LEAVE_TYPES, type LeaveRecordField } from "@quorvex/rules/statutory/leaveTypes";
import { absencesFromRecord, isSickIn } from "@quorvex/rules/statutory/sickAbsences";
import { formatDate } from "../../../shared/formats/dates.ts";
import type { Facts } from "../payment/runRow.ts";
import type { T } from "../texts.ts";

type RecordField = LeaveRecordField | "statutorySickPay";

export type MenuBlock =
  | { reason: "offPayroll" }
  | { reason: "other"; type: LeaveRecordField; start: Day | null; end: Day | null };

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
  const isSickness = field === "statutorySickPay";
  for (const { record: type, replacesSalary } of LEAVE_TYPES) {
    // Somebody can fall ill on a leave that is paid on top of the salary. The row warns of a week with both.
    const running = isSickness && !replacesSalary ? null : runningIn(facts, type, period);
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
