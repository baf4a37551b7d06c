/** The state of the sick pay form, and what it shows and saves. */
import type { Json } from "@quorvex/contracts/api/route";
import type { EmployeeProfile, StatutoryPaidTo } from "@quorvex/contracts/api/employees";
import type { SickPayInput } from "@quorvex/contracts/api/statutoryPay";
import type {
  AbsenceEarnings,
  Employee,
  SicknessAbsence,
  SickPayMode,
} from "@quorvex/contracts/employee";
import type { Day, DayRange } from "@quorvex/contracts/payPeriod";
import { daysBetween } from "@quorvex/rules/calendar/days";
import { sicknessOn } from "@quorvex/rules/statutory/endedSickness";
import { asNumber } from "@quorvex/rules/statutory/fraction";
import type { LeaveRecords } from "@quorvex/rules/statutory/leaveTypes";
import type { SickAbsence } from "@quorvex/rules/statutory/sickAbsences";
import { sspForPeriod } from "@quorvex/rules/statutory/sickPeriodPay";
import { rulesForDay } from "@quorvex/rules/statutory/sickRules";
import { sspSchedule, type UnpaidDayReason } from "@quorvex/rules/statutory/sickSchedule";
import { toFailure } from "../../shared/api/failure.ts";
import { serverErrorText } from "../../shared/api/serverErrorText.ts";
import type { RowKind } from "../../shared/editing/mergeRows.ts";
import { formatDate } from "../../shared/formats/dates.ts";
import { formatMoney } from "../../shared/formats/money.ts";
import type { T } from "./texts.ts";

type SickEmployee = LeaveRecords &
  Pick<Employee, "statutorySickPay"> & { statutoryPaidTo?: StatutoryPaidTo };

/** As pay runs count it: a leave ends a sickness without a last day. */
export function countedSickness(employee: SickEmployee, today: Day) {
  return sicknessOn(today, employee, [{ statutoryPaid: employee.statutoryPaidTo }]);
}

export interface AbsenceDraft {
  key: number;
  start: Day;
  end: Day;
  /** The employee is still off sick. */
  open: boolean;
  /** Empty to use the employee's qualifying days. */
  pattern: number[];
  manual: boolean;
  manualAwe: number | null;
  awe: Json<AbsenceEarnings> | null;
  payMode: SickPayMode;
  ineligibleReason: string;
  note?: string;
}

/** What a file says of an absence. */
export interface AbsenceToAdd extends DayRange {
  payMode?: SickPayMode;
}

export function absenceDraft(
  key: number,
  stored: Partial<Json<SicknessAbsence>> = {},
): AbsenceDraft {
  const manual = stored.awe?.method === "manual";
  return {
    key,
    start: stored.start ?? "",
    end: stored.end ?? "",
    open: Boolean(stored.start) && !stored.end,
    pattern: stored.pattern ?? [],
    manual,
    manualAwe: manual ? (stored.awe?.pounds ?? null) : null,
    awe: stored.awe ?? null,
    payMode: stored.payMode ?? "deduct",
    ineligibleReason: stored.ineligibleReason ?? "",
    note: stored.note,
  };
}

export const ABSENCE_ROWS = {
  blank: absenceDraft(0),
  nameOf: ({ start }: AbsenceDraft) => start,
  workedOut: ["awe"],
  wholes: [
    ["open", "end"],
    ["manual", "manualAwe"],
  ],
} satisfies RowKind<AbsenceDraft>;

const endOf = ({ open, end }: AbsenceDraft) => (open ? null : end || null);
const typedAweOf = ({ manual, manualAwe }: AbsenceDraft) => (manual ? manualAwe : null);

export function absenceProblem(absence: AbsenceDraft): "start" | "end" | "order" | null {
  if (!absence.start) return "start";
  if (absence.open) return null;
  if (!absence.end) return "end";
  return absence.end < absence.start ? "order" : null;
}

/** The absences are one list, which a save replaces: it holds the stored ones too. */
export function sickRecordOf(
  qualifyingDays: number[],
  absences: readonly AbsenceDraft[],
): Required<SickPayInput> {
  return {
    qualifyingDays,
    absences: absences.map((absence) => ({
      start: absence.start,
      end: endOf(absence),
      payMode: absence.payMode,
      ineligibleReason: absence.ineligibleReason.trim() || null,
      note: absence.note,
      ...(absence.pattern.length > 0 && { pattern: absence.pattern }),
      ...(typedAweOf(absence) !== null && { manualAwe: absence.manualAwe }),
    })),
  };
}

export interface AbsenceBreakdown {
  /** False without average earnings, and for a sickness to come whose last day isn't known: the figures below are then 0. */
  isKnown: boolean;
  /** Without a last day, the figures are those up to today. */
  isOpen: boolean;
  sickDays: number;
  qds: number;
  waiting: number;
  paid: number;
  /** No day of the absence is in a period of incapacity for work. */
  notPiw: boolean;
  reasons: UnpaidDayReason[];
  weeklyPounds: number | null;
  regime: string;
  amountPence: number;
}

/** These have a figure or a line of their own. */
const UNLISTED_REASONS: readonly UnpaidDayReason[] = [
  "NOT_QUALIFYING_DAY",
  "WAITING_DAY",
  "NO_AWE",
];

export interface SickForm {
  drafts: readonly AbsenceDraft[];
  pattern: number[];
  payrolls: Json<EmployeeProfile>["payrolls"];
  today: Day;
}

function calculateBreakdown({ drafts, pattern, payrolls, today }: SickForm) {
  const paidTimes = payrolls.map(({ payment }) => ({
    period: payment.period ?? null,
    supplementary: payment.supplementary === true,
    weekdays: payment.weekdays,
    payment,
  }));
  const absences: SickAbsence[] = drafts.map((draft) => ({
    start: draft.start,
    end: endOf(draft),
    awe: typedAweOf(draft) ?? draft.awe,
    pattern: draft.pattern.length > 0 ? draft.pattern : null,
    payMode: draft.payMode,
    ineligibleReason: draft.ineligibleReason.trim() || null,
  }));
  const upTo = absences.reduce((latest, { end }) => (end && end > latest ? end : latest), today);
  const schedule = sspSchedule({ absences, pattern, upTo });
  const each = absences.map(({ start, end }, index): AbsenceBreakdown => {
    const days = schedule.days.filter(({ ai }) => ai === index);
    const paid = days.filter(({ payable }) => payable);
    const period = { start, end: end ?? today };
    const { segments } = sspForPeriod({ absences, pattern, period, paidTimes });
    const rate = paid[0]?.rate;
    return {
      isKnown: start <= upTo && days.every(({ reason }) => reason !== "NO_AWE"),
      isOpen: !end,
      sickDays: days.length,
      qds: days.filter(({ qd }) => qd).length,
      waiting: days.filter(({ waiting }) => waiting).length,
      paid: paid.length,
      notPiw: days.length === 0,
      reasons: [...new Set(days.flatMap(({ reason }) => reason ?? []))].filter(
        (reason) => !UNLISTED_REASONS.includes(reason),
      ),
      weeklyPounds: rate ? asNumber(rate) / 100 : null,
      regime: days[0]?.regime ?? rulesForDay(start).label,
      amountPence: segments.reduce(
        (sum, { ai, amountPence }) => sum + (ai === index ? amountPence : 0),
        0,
      ),
    };
  });
  // Saving calculates the average earnings, so only those that the user wants to enter can be missing.
  const isAweMissing = drafts.some(({ manual, manualAwe }) => manual && manualAwe === null);
  const warnings = schedule.warnings.filter((code) => code !== "SSP_AWE_MISSING" || isAweMissing);
  return { absences: each, warnings };
}

/** A mistyped year would make the schedule walk through centuries of days. */
const LONGEST_ABSENCE_DAYS = 3660;

/** Null while the dates are incomplete, or if the rules can't read them: the form stays usable. */
export function sickBreakdown(form: SickForm) {
  const { drafts, today } = form;
  const isUnusable = (draft: AbsenceDraft) =>
    absenceProblem(draft) !== null ||
    daysBetween(draft.start, endOf(draft) ?? today) > LONGEST_ABSENCE_DAYS;
  try {
    return drafts.length === 0 || drafts.some(isUnusable) ? null : calculateBreakdown(form);
  } catch {
    return null;
  }
}

export function aweText({ manual, awe }: AbsenceDraft, t: T): string {
  if (manual) return t("sspModal.awe.manual");
  if (typeof awe?.num !== "number" || !awe.den) return t("sspModal.awe.notYet");
  const method = awe.method ? t(`sspModal.awe.method.${awe.method}`) : "";
  const divisor = awe.divisorKind
    ? `, ${t(`sspModal.awe.divisor.${awe.divisorKind}`, { n: awe.divisorN ?? "" })}`
    : "";
  const period = awe.relevantStart
    ? ` · ${formatDate(awe.relevantStart)} → ${formatDate(awe.relevantEnd)}`
    : "";
  return `${formatMoney(awe.num / awe.den / 100)} (${method}${divisor}${period})`;
}

/** The server's text, with the absence that it is about. */
export function recordErrorText(error: unknown, t: T): string {
  if (!error) return "";
  const { start } = toFailure<{ start: Day }>(error);
  return (
    (start ? `${formatDate(start)}: ` : "") +
    serverErrorText(error, t, t("statutoryHmrc.saveFailed"))
  );
}
