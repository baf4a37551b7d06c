/** Who was paid in a pay period, but not the usual basic pay: it is easily forgotten. */
import type { Day } from "@quorvex/contracts/payPeriod";
import { normaliseFreq, periodRange } from "@quorvex/rules/calendar/payPeriods";
import { extraPaymentInfo, palOnly } from "@quorvex/rules/pay/guards/runEligibility";
import { earlierInSamePeriod } from "@quorvex/rules/pay/samePeriod";
import { formatDate } from "../../../shared/formats/dates.ts";
import { isPaydayOpen, staffOf } from "../payment/openPayday.ts";
import type { Facts } from "../payment/runRow.ts";
import { factsOf } from "../run/runState.ts";
import type { Candidate } from "../run/selection.ts";
import type { T } from "../texts.ts";
import type { LeftOut } from "./leftOut.ts";

/** The period's last payment date, if that is later than the run's: an extra payment can't come before it. */
function lastPaidInPeriod({ recentPayrolls, payrollType }: Facts, paymentDate: Day): Day {
  const freq = normaliseFreq(payrollType);
  const end = freq ? periodRange(paymentDate, freq).end : paymentDate;
  const last = earlierInSamePeriod(recentPayrolls, end, freq).at(-1)?.paymentDate ?? paymentDate;
  return last > paymentDate ? last : paymentDate;
}

/** `everybody` has all employees: a starter has their paydays. */
export function withoutBasicPay(
  candidates: readonly Candidate[],
  paymentDate: Day,
  t: T,
  everybody: readonly Candidate[] = candidates,
): LeftOut[] {
  const found: LeftOut[] = [];
  const staff = staffOf(factsOf({ candidates: everybody }), paymentDate);
  const label = t("createPayrollModal.extra.offer");
  for (const { id, name, facts, flags, extraOffer } of candidates) {
    if (!flags.openPayrollBatch || palOnly(facts)) continue;
    const day = lastPaidInPeriod(facts, paymentDate);
    if (!isPaydayOpen(facts, day, staff)) continue;
    const offer = extraOffer && day > paymentDate ? extraPaymentInfo(facts, day) : extraOffer;
    const { ok, reason } = offer ?? { ok: false, reason: "openRun" };
    const how = day > paymentDate ? "laterRun" : "extra";
    const advice = ok
      ? t(`unpaidBasicPay.${how}`, { label, date: formatDate(day) })
      : t(`createPayrollModal.extra.why.${reason}`);
    found.push({ id, name, advice });
  }
  return found;
}
