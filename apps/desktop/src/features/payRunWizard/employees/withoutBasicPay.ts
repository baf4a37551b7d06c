/** Who was paid in a pay period, but only a bonus or the like: their basic pay is easily forgotten. */
import type { Day } from "@quorvex/contracts/payPeriod";
import { palOnly } from "@quorvex/rules/pay/guards/runEligibility";
import { paidOnTopOnly } from "../payment/onTopOnly.ts";
import type { Candidate } from "../run/selection.ts";
import type { T } from "../texts.ts";

function isUnpaid({ facts, flags }: Candidate, paymentDate: Day): boolean {
  return Boolean(flags.openPayrollBatch) && !palOnly(facts) && paidOnTopOnly(facts, paymentDate);
}

/** Their names, by what to do about it. */
export function withoutBasicPay(
  candidates: readonly Candidate[],
  paymentDate: Day,
  t: T,
): ReadonlyMap<string, string[]> {
  const names = new Map<string, string[]>();
  for (const candidate of candidates) {
    if (!isUnpaid(candidate, paymentDate)) continue;
    const { ok, reason } = candidate.extraOffer ?? { ok: false, reason: "openRun" };
    const advice = ok
      ? t("unpaidBasicPay.extra", { label: t("createPayrollModal.extra.offer") })
      : t(`createPayrollModal.extra.why.${reason}`);
    names.set(advice, [...(names.get(advice) ?? []), candidate.name]);
  }
  return names;
}
