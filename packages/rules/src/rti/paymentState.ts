import type { HmrcFrequency } from "@quorvex/contracts/company";
import type { LiabilityMonth } from "@quorvex/contracts/hmrcLiability";
import type { Day } from "@quorvex/contracts/payPeriod";
import { taxMonthEnd } from "../calendar/taxCalendar.ts";

/** A quarter is paid with its last month. */
export function paidWith(month: number, frequency: HmrcFrequency | undefined): number {
  return frequency === "quarterly" ? Math.ceil(month / 3) * 3 : month;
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
