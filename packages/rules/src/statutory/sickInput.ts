/** Parses and validates a sick record sent by a client: each absence first, then the list as a whole. */
import type { SicknessAbsence, SickPayRecord } from "@quorvex/contracts/employee";
import { daysBetween, toYmd } from "../calendar/days.ts";
import { textOf } from "../rti/fieldText.ts";
import { readManualEarnings } from "./leaveInput.ts";
import { type SickRefusal, sickRefusal, type SickRefusalCode } from "./sickRefusals.ts";

const MAX_ABSENCES = 100;
const MAX_REASON = 200;
const MAX_NOTE = 500;
const WEEKDAYS: readonly string[] = ["0", "1", "2", "3", "4", "5", "6"];

/** An absence before its earnings are known, and the user's own figure for them in pounds. */
export interface ReadAbsence {
  absence: Omit<SicknessAbsence, "awe">;
  manualAwe: number | null;
}

/** The stored absences as a client sends them: without the earnings that the server worked out. */
export function enteredAbsences(record: Pick<SickPayRecord, "absences"> | null | undefined) {
  return (record?.absences ?? []).map(({ awe, ...absence }) => ({
    ...absence,
    manualAwe: awe?.method === "manual" ? awe.pounds : null,
  }));
}

/** Sorted, unique weekdays. Null if no list was sent, undefined if the list is invalid. */
export function cleanPattern(value: unknown): number[] | null | undefined {
  if (value === undefined || value === null) return null;
  if (!Array.isArray(value)) return undefined;
  const sent = value.map((day) => textOf(day).trim());
  if (!sent.every((day) => WEEKDAYS.includes(day))) return undefined;
  return [...new Set(sent.map(Number))].toSorted((a, b) => a - b);
}

function readAbsence(sent: unknown): ReadAbsence | SickRefusalCode {
  const fields: Readonly<Record<string, unknown>> = { ...(sent as object | null) };
  const start = toYmd(fields.start);
  const isOpen = fields.end === undefined || fields.end === null || fields.end === "";
  const end = toYmd(fields.end);
  if (start === null || (!isOpen && (end === null || end < start))) return "SSP_BAD_DATES";
  const pattern = cleanPattern(fields.pattern);
  if (pattern === undefined) return "SSP_BAD_PATTERN";
  const manualAwe = readManualEarnings(fields.manualAwe);
  if (manualAwe === undefined) return "SSP_BAD_AWE";
  const absence = {
    start,
    end,
    ...(pattern?.length && { pattern }),
    payMode: fields.payMode === "company" ? "company" : "deduct",
    ineligibleReason: textOf(fields.ineligibleReason).trim().slice(0, MAX_REASON) || null,
    note: textOf(fields.note).trim().slice(0, MAX_NOTE),
  } as const;
  return { absence, manualAwe };
}

/** The index of the first absence that overlaps the previous one, or -1. An open absence has no last day. */
function firstOverlap(sorted: readonly ReadAbsence[]): number {
  return sorted.findIndex(({ absence }, index) => {
    const before = sorted[index - 1]?.absence;
    return before !== undefined && (before.end === null || before.end >= absence.start);
  });
}

/** The absences sorted by start date, or the first validation error. */
export function readAbsences(
  sent: unknown,
): { ok: true; absences: ReadAbsence[] } | { ok: false; refusal: SickRefusal } {
  const list: unknown[] = Array.isArray(sent) ? sent : [];
  if (list.length > MAX_ABSENCES) return { ok: false, refusal: sickRefusal("SSP_TOO_MANY") };
  const absences: ReadAbsence[] = [];
  for (const [index, one] of list.entries()) {
    const absence = readAbsence(one);
    if (typeof absence === "string") return { ok: false, refusal: sickRefusal(absence, index) };
    absences.push(absence);
  }
  const sorted = absences.toSorted((a, b) => daysBetween(b.absence.start, a.absence.start));
  const overlap = firstOverlap(sorted);
  return overlap === -1
    ? { ok: true, absences: sorted }
    : { ok: false, refusal: sickRefusal("SSP_OVERLAP", overlap) };
}
