import type { RecordRefusal } from "@quorvex/rules/benefits/recordRefusals";
import { type Refused, refused } from "../../platform/requests/refused.ts";

/** Says which field of a benefit, a car or a van is wrong, and how. */
export function recordRefused(refusal: RecordRefusal): Refused {
  return refused(400, refusal, { reason: refusal.reason });
}
