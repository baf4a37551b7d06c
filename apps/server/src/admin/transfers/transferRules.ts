/** The shape of each action's input. The main API decides whether the transfer's state allows the action. */
import {
  EVIDENCE_MAX,
  MAX_BAN_DAYS,
  MAX_EXTENSION_DAYS,
} from "@quorvex/contracts/api/transferCasework";
import { TRANSFER_LIMITS } from "@quorvex/contracts/companyTransfer";
import { z } from "zod";
import { idParam, recordId, trimmedText } from "../pipeline/validate.ts";

const reason = trimmedText(
  "A reason is required",
  "Reason: 1–500 characters",
  TRANSFER_LIMITS.reason,
);
const days = (min: number, max: number, message: string) =>
  z.int(message).min(min, message).max(max, message);
const EVIDENCE = "Evidence: 3–300 characters";

export const reasonRules = idParam.extend({ reason });
export const extendRules = reasonRules.extend({ days: days(1, MAX_EXTENSION_DAYS, "Days: 1–14") });
export const assignRules = reasonRules.extend({ companyId: recordId("Company id") });
export const decideRules = reasonRules.extend({
  decision: z.enum(["approve", "reject"], "Decision: approve or reject"),
});
export const disputeRules = reasonRules.extend({
  outcome: z.enum(["continue", "close"], "Outcome: continue or close"),
});
export const forceRules = reasonRules.extend({
  evidenceNote: trimmedText(EVIDENCE, EVIDENCE, EVIDENCE_MAX, 3),
});
export const banRules = z.object({
  agentId: recordId("Invalid agent id"),
  reason,
  days: days(0, MAX_BAN_DAYS, "Days: 0–365 (0 lifts the ban)"),
});
