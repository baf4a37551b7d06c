/** Reads the free text of transfer requests. */
import { TRANSFER_LIMITS } from "@quorvex/contracts/companyTransfer";
import { cleanText } from "../../office/chat/chatInput.ts";
import { refusal } from "./transferError.ts";

/** A note is never refused: it is cut to its limit. */
export function noteOf(value: unknown, maxLength: number = TRANSFER_LIMITS.reason): string {
  return cleanText(value).slice(0, maxLength);
}

export function optionalReasonOf(value: unknown): string {
  const reason = cleanText(value);
  if (typeof (value ?? "") !== "string" || reason.length > TRANSFER_LIMITS.reason)
    throw refusal.reason();
  return reason;
}

export function reasonOf(value: unknown): string {
  const reason = optionalReasonOf(value);
  if (!reason) throw refusal.reason();
  return reason;
}
