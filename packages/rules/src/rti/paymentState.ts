import type { HmrcFrequency, RtiSettings } from "@quorvex/contracts/company";
import type { LiabilityMonth } from "@quorvex/contracts/hmrcLiability";
import type { Day } from "@quorvex/contracts/payPeriod";
import { addDays } from "../calendar/days.ts";
import { taxMonth, taxMonthEnd, taxYearOf } from "../calendar/taxCalendar.ts";
import { dayPaidNext } from "./epsCalendar.ts";

/** A quarter is paid with its last month. */
export function paidWith(month: number, frequency: HmrcFrequency | undefined): number {
  return frequency === "quarterly" ? Math.ceil(month / 3) * 3 : month;
}

export interface FrequencySetting {
  frequency: HmrcFrequency | undefined;
  /** `frequencyChanges` of the company's settings. */
  changes: readonly Day[] | undefined;
}

/** How a tax month is paid, by one of its days. */
export function frequencyOn(day: Day, { frequency, changes = [] }: FrequencySetting) {
  const isOld = changes.filter((from) => from > day).length % 2 === 1;
  return (frequency === "quarterly") === isOld ? "monthly" : "quarterly";
}

/** Whether the payment to HMRC that is due next is a quarter's. */
export function paysQuarterly(settings: RtiSettings | null | undefined, today: Day): boolean {
  const { payePaymentFrequency: frequency, frequencyChanges: changes } = settings ?? {};
  return frequencyOn(dayPaidNext(today), { frequency, changes }) === "quarterly";
}

/** The `changes` once the setting is `chosen`: a payment that has begun goes on in the old way. */
export function changesWith(chosen: HmrcFrequency, setting: FrequencySetting, today: Day): Day[] {
  const begun = (setting.changes ?? []).filter((from) => from <= today);
  if (frequencyOn(today, setting) === chosen) return begun;
  const quarterEnd = paidWith(taxMonth(today), "quarterly");
  return [...begun, addDays(taxMonthEnd(taxYearOf(today).startYear, quarterEnd), 1)];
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
