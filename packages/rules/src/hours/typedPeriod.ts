import type { SettledHours, TypedPay } from "@quorvex/contracts/payroll";
import type { Day } from "@quorvex/contracts/payPeriod";

interface TypedPayment {
  settledHours?: readonly Pick<SettledHours, "periodStart" | "hours">[];
  typedPay?: Pick<TypedPay, "workingHours">;
}

/**
 * On which day the period began whose hours somebody typed as the employer had entered them on the phone. Usual hours and 0 don't tell:
 * several periods can have had as many.
 */
export function typedPeriodStart({ settledHours = [], typedPay }: TypedPayment): Day | undefined {
  return settledHours.find(({ hours }) => hours && hours === typedPay?.workingHours)?.periodStart;
}
