/** Leavers whose leave pay goes on. Nobody thinks of them, because "Select all" never ticks a leaver. */
import type { Day } from "@quorvex/contracts/payPeriod";
import { leavePayAfterLeaving } from "@quorvex/rules/pay/guards/leavePayAfterLeaving";
import { STAT_TYPES } from "@quorvex/rules/statutory/leaveTypes";
import { formatDate } from "../../../shared/formats/dates.ts";
import type { Candidate } from "../run/selection.ts";
import type { T } from "../texts.ts";
import { tooSoonAfter } from "../warnings/earlierPayments.ts";
import type { LeftOut } from "./leftOut.ts";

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

export function leavePayGoesOn(
  candidates: readonly Candidate[],
  paymentDate: Day,
  t: T,
): LeftOut[] {
  return candidates.flatMap((candidate) => {
    const { id, name } = candidate;
    return adviceOn(candidate, paymentDate, t).map((advice) => ({ id, name, advice }));
  });
}
