import type { CalculationError } from "@quorvex/contracts/paymentResult";

export const NO_ERRORS: readonly CalculationError[] = [];

/**
 * Builds a step's refusal. `field` names the input or rule area; clients and the pay run's response use it to
 * distinguish refusals.
 */
export function refused(
  field: string,
  code: string,
  details: Omit<CalculationError, "field" | "code"> = {},
): [CalculationError] {
  return [{ field, code, ...details }];
}
