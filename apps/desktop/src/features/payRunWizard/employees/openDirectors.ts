/** Directors whose National Insurance nothing settles after a final submission, unless they are in it. */
import { normaliseFreq } from "@quorvex/rules/calendar/payPeriods";
import { taxYearOf } from "@quorvex/rules/calendar/taxCalendar";
import { settlesYear } from "@quorvex/rules/ni/directorPeriod";
import { directorToSettle, isSettledByPayment } from "../../../shared/directorToSettle.ts";
import type { RunBasis } from "../payment/workRow.ts";
import { type Candidate, rowSelectable } from "../run/selection.ts";
import type { T } from "../texts.ts";
import type { LeftOut } from "./leftOut.ts";

export function openDirectors(
  candidates: readonly Candidate[],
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
    return { id, name, advice: t("leftOut.openDirector"), canAdd: true, asksPay: true };
  });
}
