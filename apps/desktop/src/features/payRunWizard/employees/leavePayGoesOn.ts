/** Leavers whose leave pay goes on. Nobody thinks of them, because "Select all" never ticks a leaver. */
import type { Day } from "@quorvex/contracts/payPeriod";
import { leavePayAfterLeaving } from "@quorvex/rules/pay/guards/leavePayAfterLeaving";
import { STAT_TYPES } from "@quorvex/rules/statutory/leaveTypes";
import { formatDate } from "../../../shared/formats/dates.ts";
import type { Candidate } from "../run/selection.ts";
import type { T } from "../texts.ts";
import { tooSoonAfter } from "../warnings/earlierPayments.ts";

/** What is said of somebody who is owed leave pay on this payday. */
function adviceOn({ facts, flags }: Candidate, paymentDate: Day, t: T): string[] {
  const owed = leavePayAfterLeaving(facts, paymentDate);
  if (owed.length === 0 || flags.hasOpenPayrollThisPeriod || tooSoonAfter(facts, paymentDate))
    return [];
  const { palInfo } = facts;
  if (!palInfo?.finalAccepted) {
    const final = formatDate(palInfo?.finalPayDate);
    return [t("createPayrollModal.pal.badgeNotSentWhy", { final })];
  }
  return owed.map((key) => {
    const type = t(`createPayrollModal.statMenu.types.${STAT_TYPES[key].record}`);
    return t(`leavePayGoesOn.${key === "smp" ? "maternity" : "other"}`, { type });
  });
}

/** Their names, by what is said of them. */
export function leavePayGoesOn(
  candidates: readonly Candidate[],
  paymentDate: Day,
  t: T,
): ReadonlyMap<string, string[]> {
  const names = new Map<string, string[]>();
  for (const candidate of candidates)
    for (const advice of adviceOn(candidate, paymentDate, t))
      names.set(advice, [...(names.get(advice) ?? []), candidate.name]);
  return names;
}
