/** HMRC's errors as people are told of them. */
import type { HmrcError } from "@quorvex/contracts/payRun";

/** HMRC's engine says with it only that there are errors in the message; those follow. */
const SEE_BELOW = "3001";

/** With those first that tell what is wrong. */
export function tellingFirst(errors: readonly HmrcError[]): HmrcError[] {
  const isTelling = ({ number }: HmrcError): boolean => number !== SEE_BELOW;
  return [...errors.filter(isTelling), ...errors.filter((error) => !isTelling(error))];
}
