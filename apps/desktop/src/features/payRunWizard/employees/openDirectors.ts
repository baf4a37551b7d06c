/** Directors whose National Insurance nothing settles after a final submission, unless they are in it. */
import { normaliseFreq } from "@quorvex/rules/calendar/payPeriods";
import { taxYearOf } from "@quorvex/rules/calendar/taxCalendar";
import { settlesYear } from "@quorvex/rules/ni/directorPeriod";
import { directorToSettle, isSettledByPayment } from "../../../shared/directorToSettle.ts";
import { coverageOfRow } from "../payment/coverage.ts";
import { newRow } from "../payment/runRow.ts";
import type { RunBasis } from "../payment/workRow.ts";
import { type Candidate, rowSelectable } from "../run/selection.ts";
import type { T } from "../texts.ts";
import type { LeftOut } from "./leftOut.ts";

/** Those who are `forgotten` were paid until now, together with the people in the run, so they are added with their usual pay. */
export function openDirectors(
  candidates: readonly Candidate[],
  forgotten: readonly LeftOut[],
  { paymentDate: payDay, rates }: Pick<RunBasis, "paymentDate" | "rates">,
  t: T,
): LeftOut[] {
  const { startYear } = taxYearOf(payDay);
  return candidates.flatMap((candidate) => {
    const { id, name, facts } = candidate;
    const freq = normaliseFreq(facts.payrollType) ?? "M1";
    if (!rowSelectable(candidate) || !settlesYear({ employee: facts, payDay, freq })) return [];
    const director = directorToSettle(facts, startYear, rates);
    if (!director || !isSettledByPayment(director)) return [];
    const hasMissed = coverageOfRow(newRow(facts, payDay), facts, payDay)?.missed.length;
    const isForgotten = forgotten.some((one) => one.id === id && one.canAdd);
    const isUnpaid = !isForgotten || Boolean(hasMissed);
    const advice = t(`leftOut.${isUnpaid ? "unpaidDirector" : "openDirector"}`);
    return { id, name, advice, canAdd: true, isUnpaid };
  });
}
