/*
 * Builds the refusal for a leaver error code, taking the response status from the error itself.
 */
import { type LeaverErrorCode, leaverError } from "@quorvex/rules/employment/leaverErrors";
import { type Refused, refusedApart } from "../../../platform/requests/refused.ts";

export function leaverRefused(code: LeaverErrorCode, more?: object): Refused {
  const refusal = leaverError(code);
  return refusedApart(refusal.status, refusal, more);
}
