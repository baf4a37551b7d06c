/** Prepares HMRC's errors for display. */
import type { HmrcError } from "@quorvex/contracts/payRun";

/** HMRC's generic error, which only says that specific errors follow. */
const SEE_BELOW = "3001";

/** Sorts the specific errors before the generic one. */
export function tellingFirst(errors: readonly HmrcError[]): HmrcError[] {
  const isTelling = ({ number }: HmrcError): boolean => number !== SEE_BELOW;
  return [...errors.filter(isTelling), ...errors.filter((error) => !isTelling(error))];
}
