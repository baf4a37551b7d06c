/** What follows in a leave form when somebody changes one of its dates. */
import type { Day } from "@quorvex/contracts/payPeriod";
import { daysBetween } from "@quorvex/rules/calendar/days";
import { useState } from "react";

type Dates = Record<"startDate" | "endDate" | "relevantDate", Day>;
type Figures = Record<"totalWeeks" | "manualAwe", number | null>;

interface LeaveEditsInput {
  form: {
    values: Dates & Figures;
    set: ((name: keyof Dates, value: Day) => void) &
      ((name: keyof Figures, value: number | null) => void);
  };
  weeksBetween: (startDate: Day, endDate: Day) => number | null;
  /** The weeks of a leave without a last day, if the form opened with one. */
  fullWeeks: number | null;
}

/** Two children of one mother are born further apart. */
const OTHER_CHILD_DAYS = 20 * 7;

export function useLeaveEdits({ form, weeksBetween, fullWeeks }: LeaveEditsInput) {
  const { values, set } = form;
  const [opening] = useState(values);
  /** Without a last day, the leave has these weeks. */
  const [ownWeeks, setOwnWeeks] = useState(values.endDate ? fullWeeks : values.totalWeeks);
  const [isAverageEmptied, setAverageEmptied] = useState(false);

  function setDate(field: "startDate" | "endDate", day: Day) {
    const next: Dates = { ...values, [field]: day };
    const { startDate, endDate } = next;
    set(field, day);
    set("totalWeeks", weeksBetween(startDate, endDate) ?? (endDate ? values.totalWeeks : ownWeeks));
  }

  function setWeeks(totalWeeks: number | null) {
    setOwnWeeks(totalWeeks);
    set("totalWeeks", totalWeeks);
  }

  /** The average that the form opened with is that of one child. A half-typed date can look like that of another. */
  function setRelevantDate(day: Day) {
    set("relevantDate", day);
    if (!day || !opening.relevantDate || opening.manualAwe === null) return;
    const isOther = Math.abs(daysBetween(opening.relevantDate, day)) > OTHER_CHILD_DAYS;
    if (isOther === isAverageEmptied) return;
    if (values.manualAwe !== (isOther ? opening.manualAwe : null)) return;
    set("manualAwe", isOther ? null : opening.manualAwe);
    setAverageEmptied(isOther);
  }

  return { setDate, setWeeks, setRelevantDate };
}
