/** Who was paid in a pay period, but only a bonus or the like: their basic pay is easily forgotten. */
import type { Day } from "@quorvex/contracts/payPeriod";
import { palOnly } from "@quorvex/rules/pay/guards/runEligibility";
import { earlierInSamePeriod } from "@quorvex/rules/pay/samePeriod";
import { type Earlier, hasBasicPayOn, PAID_ON_TOP } from "../payment/runRow.ts";
import type { Candidate } from "../run/selection.ts";
import type { T } from "../texts.ts";

function hadBasicPay({ typedPay, supplementary, ...paid }: Earlier): boolean {
  const hours = paid.hoursBeforeReduce ?? paid.workingHours;
  const amount = typedPay?.salary ?? typedPay?.workingHours ?? hours;
  // A salary that nobody typed is the usual one, and an extra payment has none.
  return amount === undefined ? !supplementary : amount > 0;
}

function isUnpaid({ facts, flags }: Candidate, paymentDate: Day): boolean {
  if (!flags.openPayrollBatch || palOnly(facts)) return false;
  const earlier = earlierInSamePeriod(facts.recentPayrolls, paymentDate, facts.payrollType);
  const isOnTop = earlier.some(({ extrasUsed }) =>
    extrasUsed.some((extra) => PAID_ON_TOP.includes(extra)),
  );
  return isOnTop && !earlier.some(hadBasicPay) && hasBasicPayOn(facts, paymentDate);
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
