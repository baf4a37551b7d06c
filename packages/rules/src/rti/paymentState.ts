import type { HmrcFrequency, RtiSettings } from "@quorvex/contracts/company";
import type { LiabilityMonth } from "@quorvex/contracts/hmrcLiability";
import type { Day } from "@quorvex/contracts/payPeriod";
import { taxMonth, taxMonthEnd, taxMonthStart, taxYearOf } from "../calendar/taxCalendar.ts";
import { dayPaidNext } from "./epsCalendar.ts";

/** A quarter is paid with its last month. */
export function paidWith(month: number, frequency: HmrcFrequency | undefined): number {
  return frequency === "quarterly" ? Math.ceil(month / 3) * 3 : month;
}

type Settings = RtiSettings | null | undefined;

/** What the company has chosen last. Some records have one of the two fields alone. */
export function chosenFrequency(settings: Settings): HmrcFrequency {
  return settings?.hmrcPaymentFrequency ?? settings?.payePaymentFrequency ?? "monthly";
}

/** How a tax month is paid, by one of its days. */
export function frequencyOn(day: Day, settings: Settings): HmrcFrequency {
  const changes = settings?.frequencyChanges ?? [];
  const isOld = changes.filter((from) => from > day).length % 2 === 1;
  return (chosenFrequency(settings) === "quarterly") === isOld ? "monthly" : "quarterly";
}

/** Whether the payment to HMRC that is due next is a quarter's. */
export function paysQuarterly(settings: Settings, today: Day): boolean {
  return frequencyOn(dayPaidNext(today), settings) === "quarterly";
}

/**
 * The `frequencyChanges` once the frequency is `chosen`. "monthly" holds from the start of the running quarter, as HMRC charges
 * interest on late payments. "quarterly" waits for the next quarter, unless "monthly" was chosen in the running one.
 */
export function changesWith(chosen: HmrcFrequency, settings: Settings, today: Day): Day[] {
  const begun = (settings?.frequencyChanges ?? []).filter((from) => from <= today);
  if (frequencyOn(today, settings) === chosen) return begun;
  const { startYear } = taxYearOf(today);
  const lastMonth = paidWith(taxMonth(today), "quarterly");
  const quarterStart = taxMonthStart(startYear, lastMonth - 2);
  // Also if "quarterly" holds from the same day: going back to it has to find that.
  if (chosen === "monthly") return [...begun, quarterStart];
  return begun.at(-1) === quarterStart
    ? begun.slice(0, -1)
    : [...begun, taxMonthStart(startYear, lastMonth + 1)];
}

interface Payment extends Pick<LiabilityMonth, "month" | "state"> {
  /** The start year. */
  taxYear: number;
  frequency: HmrcFrequency;
}

/** The state to show: until the month or quarter is over, another payday can change its payment. */
export function stateOn(today: Day, payment: Payment): LiabilityMonth["state"] {
  const { taxYear, month, frequency, state } = payment;
  return taxMonthEnd(taxYear, paidWith(month, frequency)) < today ? state : "estimate";
}
