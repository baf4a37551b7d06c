/** How the steps of a payment say that a rule refuses it. */
import type { CalculationError } from "@quorvex/contracts/paymentResult";

export const NO_ERRORS: readonly CalculationError[] = [];

/** `field` is the input or the area of the rule, by which clients and the pay run's answer tell refusals apart. */
export function refused(
  field: string,
  code: string,
  details: Omit<CalculationError, "field" | "code"> = {},
): [CalculationError] {
  return [{ field, code, ...details }];
}
