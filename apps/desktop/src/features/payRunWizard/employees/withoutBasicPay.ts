/** Who was paid in a pay period, but not the usual basic pay: it is easily forgotten. */
import type { Day } from "@quorvex/contracts/payPeriod";
import { palOnly } from "@quorvex/rules/pay/guards/runEligibility";
import { isPaydayOpen, type Staff, staffOf } from "../payment/openPayday.ts";
import { factsOf } from "../run/runState.ts";
import type { Candidate } from "../run/selection.ts";
import type { T } from "../texts.ts";

function isUnpaid({ facts, flags }: Candidate, paymentDate: Day, staff: Staff): boolean {
  return (
    Boolean(flags.openPayrollBatch) && !palOnly(facts) && isPaydayOpen(facts, paymentDate, staff)
  );
}

/** Their names, by what to do about it. `everybody` has all employees: a starter has their paydays. */
export function withoutBasicPay(
  candidates: readonly Candidate[],
  paymentDate: Day,
  t: T,
  everybody: readonly Candidate[] = candidates,
): ReadonlyMap<string, string[]> {
  const names = new Map<string, string[]>();
  const staff = staffOf(factsOf({ candidates: everybody }), paymentDate);
  for (const candidate of candidates) {
    if (!isUnpaid(candidate, paymentDate, staff)) continue;
    const { ok, reason } = candidate.extraOffer ?? { ok: false, reason: "openRun" };
    const advice = ok
      ? t("unpaidBasicPay.extra", { label: t("createPayrollModal.extra.offer") })
      : t(`createPayrollModal.extra.why.${reason}`);
    names.set(advice, [...(names.get(advice) ?? []), candidate.name]);
  }
  return names;
}
