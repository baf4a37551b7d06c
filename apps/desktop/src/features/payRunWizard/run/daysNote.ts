import { normaliseFreq } from "@quorvex/rules/calendar/payPeriods";
import type { DaysChoice } from "../payment/daysPaid.ts";
import type { OwedHours } from "../payment/owedHours.ts";
import { asksForDays, type WorkedRow } from "../payment/workRow.ts";
import type { RunState } from "./runState.ts";

interface Run extends Pick<RunState, "step" | "hoursWait"> {
  /** Empty on step 1. */
  worked: readonly WorkedRow[];
}

/**
 * How a step speaks of the hours that the payday pays: it asks for them, or names them in a line that can change them. Null where they
 * can't be wrong, so that firms which pay what was just worked read nothing.
 */
export function daysNoteOf(choice: DaysChoice, run: Run): "question" | "line" | null {
  const { freq, newest, paid } = choice;
  const { step, hoursWait, worked } = run;
  /** Whoever has answered in this run can take it back at once. */
  const isSaid = hoursWait?.[freq] !== undefined;
  if (step === "employees") {
    if (!paid) return "question";
    return isSaid || (newest && paid.start !== newest.start) ? "line" : null;
  }
  // Imported hours say their days.
  const typed = worked.filter(
    ({ row, facts, basis }) =>
      !row.hourLines && basis.entered?.has(row.id) && normaliseFreq(facts?.payrollType) === freq,
  );
  if (typed.length === 0) return null;
  if (!paid) return "question";
  if (isSaid) return "line";
  if (typed.some(asksForDays)) return step === "review" ? "question" : null;
  // The company's record can be wrong if the phone has other hours than somebody has typed, or some that no payday seems to have paid.
  const isDoubtful = ({ isOwn, paid: before }: OwedHours) => isOwn || !before;
  return typed.some(({ owedHours }) => owedHours.some(isDoubtful)) ? "line" : null;
}
