import type { PayFrequencyPlan } from "@quorvex/contracts/payFrequencyPlan";
import type { Failure } from "../../../shared/api/failure.ts";
import { serverErrorText } from "../../../shared/api/serverErrorText.ts";
import type { T } from "../texts.ts";

export type ChangeRefusal = Failure<{ plan: PayFrequencyPlan }>;

interface Effect {
  error: string;
  /** Replaces the plan, whose warnings must then be confirmed again. Undefined keeps the plan. */
  plan?: PayFrequencyPlan | null;
}

export function refusalEffect(refusal: ChangeRefusal, t: T): Effect {
  const { code = "", plan } = refusal;
  // The plan itself says why it is blocked.
  if (code === "PAY_FREQUENCY_BLOCKED") return { error: "", plan: plan ?? null };
  const error =
    t.find(`payFrequency.refusals.${code}`) ??
    serverErrorText(refusal, t, t("payFrequency.saveFailed"));
  if (code === "STALE_PLAN") return { error, plan: plan ?? null };
  return code === "ACK_REQUIRED" ? { error, plan } : { error };
}
