/** A one-off belongs to the tax year of its date, so it is never paid once that year's last payday is. */
import type { Day } from "@quorvex/contracts/payPeriod";
import { IRREGULAR, normaliseFreq, periodNumber } from "../calendar/payPeriods.ts";
import { taxYearFromStart, taxYearOf } from "../calendar/taxCalendar.ts";
import type { RecordRefusal } from "./recordRefusals.ts";
import { remainingPeriods } from "./spreading.ts";

export interface PaidOn {
  paymentDate: Day;
  /** Older payrolls have none. */
  payFreq?: unknown;
}

/** An irregular payment can always be followed by another. */
function isLastOfYear({ paymentDate, payFreq }: PaidOn): boolean {
  const freq = normaliseFreq(payFreq);
  if (freq === null || IRREGULAR.includes(freq)) return false;
  return remainingPeriods(freq, periodNumber(paymentDate, freq), { payDay: paymentDate }) === 1;
}

/** The first day from which a payment can still include the one-off. Null if it can on its own day. */
export function nextOpenYear(day: Day, paid: readonly PaidOn[]): Day | null {
  const done = new Set(
    paid.filter(isLastOfYear).map(({ paymentDate }) => taxYearOf(paymentDate).startYear),
  );
  const { startYear } = taxYearOf(day);
  let open = startYear;
  while (done.has(open)) open += 1;
  return open === startYear ? null : taxYearFromStart(open).start;
}

export function yearPaidRefusal(openFrom: Day): RecordRefusal {
  const date = openFrom.split("-").toReversed().join("/");
  return {
    code: "BENEFIT_YEAR_PAID",
    field: "effectiveDate",
    reason: "yearPaid",
    tr: `O vergi yılının bordroları tamamlandı. ${date} veya sonrasını girin.`,
    en: `The pay runs of that tax year are done. Enter ${date} or later.`,
  };
}
