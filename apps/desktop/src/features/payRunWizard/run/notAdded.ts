/** Why an import doesn't add somebody to the pay run. */
import { IRREGULAR, normaliseFreq } from "@quorvex/rules/calendar/payPeriods";
import { formatDate } from "../../../shared/formats/dates.ts";
import { blockingNote, type RunNote } from "../payment/blockingNote.ts";
import type { Facts } from "../payment/runRow.ts";
import type { T } from "../texts.ts";
import { type Candidate, canTakeHours, type Ticks } from "./selection.ts";

export function leaverNote({ palInfo, payrollType }: Facts, t: T): RunNote | null {
  if (!palInfo?.leavingDateReported) return null;
  const key = `createPayrollModal.pal.${palInfo.finalAccepted ? "badge" : "badgeNotSent"}` as const;
  const dates = { date: formatDate(palInfo.leavingDate), final: formatDate(palInfo.finalPayDate) };
  const freq = normaliseFreq(payrollType);
  const isCasual = palInfo.finalAccepted && freq !== null && IRREGULAR.includes(freq);
  const why = isCasual ? "createPayrollModal.pal.badgeWhyCasual" : (`${key}Why` as const);
  return { tone: "rose", label: t(key, dates), why: t(why, dates) };
}

/** Null if an import adds them. */
export function notAddedNote(candidate: Candidate, ticks: Ticks, t: T): RunNote | null {
  if (canTakeHours(candidate, ticks)) return null;
  return leaverNote(candidate.facts, t) ?? blockingNote(candidate.flags, t);
}

/** The same by the employee's id, as the preview of an import asks. */
export function notAddedReasons(
  { candidates, ticks }: { candidates: readonly Candidate[]; ticks: Ticks },
  t: T,
): ReadonlyMap<string, string> {
  return new Map(
    candidates.flatMap((one) => {
      const note = notAddedNote(one, ticks, t);
      return note ? [[one.id, note.label] as const] : [];
    }),
  );
}
