import { pensionError, type PensionErrorCode } from "@quorvex/rules/pensions/pensionErrors";
import { type Refused, refusedApart } from "../../platform/requests/refused.ts";

/** `detail` names the field or item that is refused. */
export function pensionRefused(code: PensionErrorCode, detail?: string): Refused {
  const refusal = pensionError(code, detail);
  return refusedApart(refusal.status, refusal);
}
